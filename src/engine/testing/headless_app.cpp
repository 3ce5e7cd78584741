/*
 * Directs the application's data and cache paths into a temporary folder and passes frames and
 * steps to the engine loop, which advances only by the time the test gives it.
 */
#include "engine/testing/headless_app.h"

#include "engine/platform/application.h"
#include "engine/time/loop.h"

namespace rail::engine {

HeadlessApp::HeadlessApp() {
    Application& application = Application::Get();
    application.persistentDataPath = _folder / "data";
    application.temporaryCachePath = _folder / "cache";
}

void HeadlessApp::Frame(double seconds) { Loop::Get().Frame(seconds); }

void HeadlessApp::Frames(int count, double seconds) {
    for (int i = 0; i < count; ++i) Frame(seconds);
}

void HeadlessApp::Step() { Loop::Get().Step(); }

}  // namespace rail::engine
