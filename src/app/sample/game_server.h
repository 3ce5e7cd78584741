#pragma once

#include <map>
#include <string>

#include "engine/testing/loopback_server.h"

namespace rail {

// The sample game's API server, on loopback. It checks signatures with code of its own, as a real server would, and
// knows one player, who can buy gems and follow the tutorial.
class SampleGameServer {
public:
    SampleGameServer();

private:
    using Form = std::map<std::string, std::string>;
    using Method = std::string (SampleGameServer::*)(const Form& form);

    void Handle(const std::string& path, Method method);
    std::string Answer(const std::string& body, Method method);
    bool IsSigned(Form form) const;
    std::string SignIn(const Form& form);
    std::string CallMethod(const Form& form);
    std::string GrantPurchase(const Form& form);

    const std::string _argumentSalt, _signatureSalt;
    // Only the handlers use these, one at a time.
    std::string _openOrder;
    int _orderCount = 0;
    int _gems = 0;
    int _guideNumber = 0;
    engine::LoopbackServer _server;  // last, so that it stops first
};

}  // namespace rail
