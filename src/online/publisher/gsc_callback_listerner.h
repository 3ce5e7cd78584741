#pragma once

#include "base/text/string.h"
#include "engine/scene/behaviour.h"

namespace rail::online {

// Receives the results of the publisher's native SDK, shows them as toasts, and passes on those that the game needs.
class GSCCallbackListerner final : public engine::Behaviour {
public:
    static constexpr std::int32_t StatusCode_Success = 10010;

    static void Ensure();  // the native SDK sends its results to the object "GSCCallbackListerner"

    // Takes {"callbackType": "login", "code": 10010, "data": …}. Ignores unknown types and throws for malformed ones.
    void OnGSCSdkCallback(const String& jsonstr);
};

}  // namespace rail::online
