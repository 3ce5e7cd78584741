#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "records/train_config_ca.h"
#include "tests/ui/panel_game.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/events/event_ctrl.h"

namespace rail::train {

// A journey without the world around it. Outside speeds are twice the internal ones; the train gains and loses 6 a
// second. Scripts call the facade as `train`. Their own functions only record the call, unless `on` has a handler.
//
// - Splines: "S40", "S100", "S200" and "S300" are straight, that long, and run along x from the origin.
// - Skins: Lua's `Skins(10, 12)` lists those of these spans; there are 10, 12, 14 and 20. The first has a weapon slot.
// - Route events: Lua's table `E` has their ids by name; see `eventRows` in the source.
class JourneyGame : public ui::PanelGame {
public:
    static constexpr float step = 1.0f / 60;

    JourneyGame();
    ~JourneyGame();

    // Starts a journey on its first segment. `route` is Lua: "Seg(100), Back(200, {events = {At(E.plain, 30)}})".
    void Begin(std::string_view route, float remaining, std::string_view skins = "Skins(10)");
    void ShowMap();  // with a camera rig and effects, and the main panel open
    void HideMap();
    void Run(std::string_view script);
    std::string Text(std::string_view expression);
    std::string Calls();    // the calls into Lua since the last time, as "Stop(7,30,false) Back() "
    void Steps(int count);  // of the journey only; no coach moves
    int DriveUntil(const std::function<bool()>& isDone, double frameTime = step);  // throws after ten minutes
    int DriveUntil(TrainState state);
    void PutHeadAt(float position);  // without telling the journey

    static InternalTrainManager& journey();
    static InnerTrainCtrl& player() { return *journey().InnerTrainCtrl; }
    static EventCtrl& events() { return *journey().EventCtrl; }
    static TrainConfigCA& config() { return *journey().TrainCA; }
    static TrainState State() { return journey().CurrTrainState(); }
    static std::string Positions(const TrainBaseCtrl& train);  // "150 138 124"

    std::string errors;  // logged; any that are left at the end fail the test
    std::string TakeErrors() { return std::exchange(errors, {}); }

private:
    engine::LogSubscription _errorLog;
};

}  // namespace rail::train
