#pragma once

#include <string>

#include "engine/testing/loopback_server.h"

namespace rail {

// The sample game's content server, on loopback. It publishes a folder as the patch that follows the app's version, and
// points the settings at itself.
class SampleContentServer {
public:
    SampleContentServer(const std::string& patchFolder, const std::string& gameServerAddress);

private:
    engine::LoopbackServer _server;
};

}  // namespace rail
