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

// An asset that is wanted soon. Whoever ordered it knows it again by its identity.
class PreloadOrder final : public Object {
public:
    // A missing asset comes as a load without one.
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
    Value callbackArgs;  // the ordering side's own
    const Class* type;   // null for any of the name
    bool isGuideFile = false;
};

}  // namespace rail
