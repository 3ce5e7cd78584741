#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/time/listeners.h"
#include "engine/time/service.h"

namespace rail::engine {

enum class Platform : std::uint8_t { Linux, Windows, Android, IPhone };

enum class NetworkReachability : std::uint8_t { None, Carrier, Local };

// The application's state and folders. The engine's creator may change the fields before the game reads them. Paths
// have no trailing "/".
class Application : public Service<Application> {
public:
    Application();

    bool IsMobile() const { return platform == Platform::Android || platform == Platform::IPhone; }
    bool IsPlaying() const;  // true until shutdown completes
    bool IsQuitting() const;
    void Quit();  // after the current frame
    void OpenUrl(std::string_view url);

    // Platform events: moving to the background, losing focus, opening a deep link.
    void SetPaused(bool isPaused);
    void SetFocused(bool isFocused);
    void OpenLink(std::string_view url);

    std::string version = "1.0.0";
    std::string identifier = "game.rail";
    Platform platform = Platform::Linux;
    NetworkReachability networkReachability = NetworkReachability::Local;
    std::string dataPath;             // the packaged data
    std::string streamingAssetsPath;  // packaged files that are read unprocessed
    std::string persistentDataPath;   // survives restarts and updates
    std::string temporaryCachePath;
    std::string launchLink;  // the deep link at launch, or the last one opened since

    Listeners<bool> pauseChanged;
    Listeners<bool> focusChanged;
    Listeners<const std::string&> linkOpened;
};

}  // namespace rail::engine
