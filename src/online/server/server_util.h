#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/value/value.h"

namespace rail::online {

// Only integers and strings can be sent. The keys' byte order is part of the signature.
using RequestParams = std::map<std::string, Value>;
using RequestForm = std::vector<std::pair<std::string, std::string>>;

// Signs requests to the game server, which repeats every step to check them. The two salts are game settings.
class ServerUtil {
public:
    // Adds the standard fields and the signature to `paramDic`, replacing any of the same name. `rty` is the request's
    // creation time in milliseconds, which stays the same when it is resent.
    static RequestForm GetData(RequestParams& paramDic, const String& pid, const String& platform, double rty,
                               const String& methodName);
    static RequestForm Sign(RequestParams& paramDic, std::int32_t timestamp);  // adds "timestamp", "arg" and "sig"
    static std::string Signature(const RequestParams& paramDic);
    static RequestForm BuildFormFromDic(const RequestParams& paramDic);  // throws for a value that can't be sent

    static std::int32_t ServerTimeOffset();  // seconds by which the server's clock is behind, as the scripts know it
};

std::string LowerCaseMd5(std::string_view text);

}  // namespace rail::online
