#pragma once

#include <functional>

#include "base/object/object.h"
#include "base/text/string.h"
#include "base/value/value.h"
#include "resources/loading/reference_key.h"
#include "resources/loading/res_type.h"

namespace rail {

namespace engine {
class AssetLoad;
}

// A request to preload an asset. Requests are compared by identity.
class PreloadOrder final : public Object {
public:
    // For a missing asset, the load's asset is null.
    using Callback = std::function<void(PreloadOrder& order, engine::AssetLoad& request)>;

    PreloadOrder(const String& resPath, ResType kind, const ResKey& key, const Class* specificType = nullptr,
                 Callback whenLoaded = {}, const Value& args = {})
        : path(resPath),
          resType(kind),
          gcKey(key.ToSoftRecord()),
          callback(std::move(whenLoaded)),
          callbackArgs(args),
          type(specificType) {}

    String path;
    ResType resType;
    GCKeyStruct gcKey;
    Callback callback;
    Value callbackArgs;  // user data
    const Class* type;   // null matches any type
    bool isGuideFile = false;
};

}  // namespace rail
