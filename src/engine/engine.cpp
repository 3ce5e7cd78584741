/*
 * Builds the engine's services as members of one struct and connects the few that don't connect
 * themselves. Members are constructed from top to bottom and destroyed from bottom to top, so
 * their order in the struct is the order of startup and, reversed, of shutdown. The destructor
 * ends the loop while all services are alive, destroys them, and then delivers the last log lines.
 */
#include "engine/engine.h"

#include "base/value/value.h"
#include "engine/assets/asset_formats.h"
#include "engine/assets/asset_store.h"
#include "engine/input/cursor.h"
#include "engine/input/gyroscope.h"
#include "engine/input/input.h"
#include "engine/log/log.h"
#include "engine/net/background_download.h"
#include "engine/net/socket_watch.h"
#include "engine/net/web_transfers.h"
#include "engine/paint/cpu_painter.h"
#include "engine/physics/physics.h"
#include "engine/platform/application.h"
#include "engine/platform/clipboard.h"
#include "engine/platform/outside_calls.h"
#include "engine/platform/player_prefs.h"
#include "engine/platform/screen.h"
#include "engine/platform/system_info.h"
#include "engine/platform/window.h"
#include "engine/render/cameras.h"
#include "engine/render/graphics.h"
#include "engine/render/picture_file.h"
#include "engine/render/quality_settings.h"
#include "engine/render/recorder.h"
#include "engine/render/render_settings.h"
#include "engine/scene/object_life.h"
#include "engine/scene/scene_manager.h"
#include "engine/time/background_threads.h"
#include "engine/time/clock.h"
#include "engine/time/jobs.h"
#include "engine/time/loop.h"
#include "engine/time/main_queue.h"
#include "engine/time/routine.h"
#include "engine/tween/tweens.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/gui.h"
#include "engine/ui/layout/layout.h"
#include "engine/ui/text/font.h"

namespace rail::engine {

// Each service may use those declared above it for its whole lifetime.
struct Engine::Services {
    // Runs the callbacks that joined `Phase::Quit` during the shutdown, after all services below are destroyed.
    struct LateEnd {
        // This is the second End of a shutdown, after the one in ~Engine. The loop is declared
        // above this member, so it is still alive here.
        ~LateEnd() { Loop::Get().End(); }
    };

    Clock clock;
    // Services join the loop in their constructors, as Input does, so it must exist before them.
    Loop loop;
    // Its place decides when the late callbacks run. Moved further down, it would run them while
    // the services above it were still alive.
    LateEnd lateEnd;
    MainQueue mainQueue;
    AssetFormats assetFormats;  // jobs that are still decoding at shutdown read it
    Jobs jobs;
    OutsideCalls outsideCalls;
    Application application;
    PlayerPrefs playerPrefs;
    Screen screen;
    Window window;
    SystemInfo systemInfo;
    Clipboard clipboard;
    WebTransfers webTransfers;
    BackgroundDownloads backgroundDownloads;
    SocketWatch socketWatch;
    Input input;
    Cursor cursor;
    Gyroscope gyroscope;
    RoutineScheduler routines;
    ObjectLife objectLife;
    Physics physics;
    Layouts layouts;
    SceneManager scenes;
    AssetStore assetStore;
    Tweens tweens;
    Recorder recorder;
    Graphics graphics;
    SceneLooks sceneLooks;
    QualitySettings qualitySettings;
    Cameras cameras;
    Canvases canvases;
    CpuPainter painter;
    Gui gui;
    PointerInput pointerInput;
    // Declared last and so destroyed first, while every other service still exists.
    BackgroundThreads backgroundThreads;
};

// All services are complete before the body runs, so it can use them in any order.
Engine::Engine() : _services(std::make_unique<Services>()) {
    _services->loop.Join(Phase::MainQueue, Log::Pump);
    AddImageFormats(_services->assetFormats);
    AddFontFormats(_services->assetFormats);
    // The callbacks capture nothing and look up ObjectLife on each call, because it is declared
    // below the application and is destroyed before it.
    _services->application.pauseChanged.Add([](bool isPaused) { ObjectLife::Get().NotifyPause(isPaused); });
    _services->application.focusChanged.Add([](bool hasFocus) { ObjectLife::Get().NotifyFocus(hasFocus); });
}

Engine::~Engine() {
    Value::ReleaseDeferred();  // while the services that destructors use are still there
    // Must come before the reset, so that callbacks run by this End can still reach every service.
    _services->loop.End();
    // Reset by hand, since the member would otherwise be destroyed only after the body, too late
    // for the last Pump.
    _services.reset();
    Log::Pump();  // the threads' last lines belong to this run
}

}  // namespace rail::engine
