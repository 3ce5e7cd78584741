#pragma once

#include <string>

#include "engine/testing/loopback_server.h"

namespace rail {

// The sample game's content server, on loopback. It offers a folder as a hot update, with the signatures that
// `./dev sign` has written there, and points the settings at itself.
class SampleContentServer {
public:
    explicit SampleContentServer(const std::string& patchFolder);

private:
    engine::LoopbackServer _server;
};

}  // namespace rail
