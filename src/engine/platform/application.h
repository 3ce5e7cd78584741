#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/time/listeners.h"
#include "engine/time/service.h"

namespace rail::engine {

enum class Platform : std::uint8_t { Linux, Windows, Android, IPhone };

enum class NetworkReachability : std::uint8_t { None, Carrier, Local };

// The running program and its places. Whoever starts the engine may change the fields before the
// game reads them. Folders have no final "/".
class Application : public Service<Application> {
public:
    Application();

    bool IsMobile() const { return platform == Platform::Android || platform == Platform::IPhone; }
    bool IsPlaying() const;  // until everything has ended
    bool IsQuitting() const;
    void Quit();  // after the current frame
    void OpenUrl(std::string_view url);

    // What the phone does to the program: sends it to the background, gives another one the
    // input, opens a link that belongs to it.
    void SetPaused(bool isPaused);
    void SetFocused(bool isFocused);
    void OpenLink(std::string_view url);

    std::string version = "1.0.0";
    std::string identifier = "game.rail";
    Platform platform = Platform::Linux;
    NetworkReachability networkReachability = NetworkReachability::Local;
    std::string dataPath;             // what was packaged with the program
    std::string streamingAssetsPath;  // packaged files that are read as they are
    std::string persistentDataPath;   // stays between runs and updates
    std::string temporaryCachePath;
    std::string launchLink;  // that the program was started with, or the last one opened since

    Listeners<bool> pauseChanged;
    Listeners<bool> focusChanged;
    Listeners<const std::string&> linkOpened;
};

}  // namespace rail::engine
