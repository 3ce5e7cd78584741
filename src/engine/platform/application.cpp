#include "engine/platform/application.h"

#include <filesystem>

#include "engine/platform/files.h"
#include "engine/platform/outside_calls.h"
#include "engine/platform/player_prefs.h"
#include "engine/time/loop.h"

namespace rail::engine {

Application::Application()
    : dataPath(std::filesystem::current_path().string() + "/content"),
      streamingAssetsPath(dataPath + "/streaming"),
      persistentDataPath(Files::UserDataFolder() + "/rail"),
      temporaryCachePath(Files::CacheFolder() + "/rail") {}

bool Application::IsPlaying() const { return !Loop::Get().IsOver(); }

bool Application::IsQuitting() const { return Loop::Get().IsQuitting(); }

void Application::Quit() { Loop::Get().Quit(); }

void Application::OpenUrl(std::string_view url) { OutsideCalls::Get().Call("browser", "open", {url}); }

void Application::SetPaused(bool isPaused) {
    pauseChanged.Notify(isPaused);
    // A paused app may be killed without notice.
    if (isPaused) PlayerPrefs::Get().Save();
}

void Application::SetFocused(bool isFocused) { focusChanged.Notify(isFocused); }

void Application::OpenLink(std::string_view url) {
    launchLink = url;
    linkOpened.Notify(launchLink);
}

}  // namespace rail::engine
