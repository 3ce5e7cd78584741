/*
 * Shows the entries of a script's list one at a time as a second train on the player's route. The
 * first entry is built where its table says and starts when the player comes within TriggerPos of
 * the destination. Later ones are built near the player as soon as the current train is too far
 * away. PlayerData and CurrLuaIndex have to be set before an entry is built, and the direction and
 * stop segment have to be known before BuildEntry, which derives the stop position from them.
 */
#include "train/coaches/display_train_ctrl.h"

#include <cmath>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "records/train_config_ca.h"
#include "script/containers/random.h"
#include "train/coaches/display_train.h"
#include "train/coaches/inner_train_ctrl.h"

namespace rail::train {

constexpr std::int32_t displayTrainConfigId = 99900050;  // a record that the scripts define
constexpr double displayTrainMargin = 100;

DisplayTrainCtrl::DisplayTrainCtrl(InternalTrainManager& journey)
    : TrainBaseCtrl(journey, "DisplayTrain", ClassIn(slotOf<DisplayTrain>)) {}

// This runs at login, which must not fail for scripts that have no display trains.
void DisplayTrainCtrl::Init() {
    StateCtrl.Init();
    const auto& getRecord = Owner.Lua().GetCA;
    const Shared<engine::LuaTable> config = getRecord ? getRecord(displayTrainConfigId, "ConfigFactory") : nullptr;
    // The margin is added even without a record, so a column of 500 gives 600 and a missing
    // column, record or lookup function gives 100.
    const auto distance = [&](const char* column) {
        return static_cast<float>((config ? config->GetOr(column, 0.0) : 0) + displayTrainMargin);
    };
    RandomTrainDisDestroy = distance("randomTrainDisDestroy");
    RandomTrainDisBirth = distance("randomTrainDisBirth");
}

void DisplayTrainCtrl::OnUpdate() {
    HOT_PATCH(DisplayTrainCtrl, OnUpdate);
    // The states use the first coach without a null test, so they run only while there is one.
    if (FirstTrain) StateCtrl.OnUpdate();
    if (const auto* head = static_cast<DisplayTrain*>(FirstTrain.Get()); head != nullptr && head->UI) {
        Owner.FaceCamera(*head->UI);
    }
    // Read after the states have run, so a change they just made counts in this update. In None
    // the trigger below is not tested, so a freshly built first entry needs another state before
    // it can start.
    const DisplayTrainState state = StateCtrl.CurrState();
    if (state == DisplayTrainState::None || state == DisplayTrainState::Stop) return;
    // Later entries may be replaced while still moving. The first goes on waiting for its trigger
    // or running, and can be replaced only from Stop.
    if (CurrLuaIndex != 1) return AdvanceIfFarAway();
    if (!_isTrigger && Owner.InnerTrainCtrl->RemainDistance() <= TriggerPos) {
        _isTrigger = true;
        StateCtrl.ChangeState(DisplayTrainState::AddSpeed);
    }
}

void DisplayTrainCtrl::Dispose() {
    HOT_PATCH(DisplayTrainCtrl, Dispose);
    ClearBefore();
    PlayerData = nullptr;
    CurrLuaIndex = 0;
    IsPlayer = _isOver = false;
}

void DisplayTrainCtrl::InitBasicDisplayTrainEnv() {
    HOT_PATCH(DisplayTrainCtrl, InitBasicDisplayTrainEnv);
    const Shared<engine::LuaTable> entry = CurrentEntry();
    IsSameDirection = entry->GetOr("isSameDirection", false);
    TriggerPos = entry->GetOr("triggerPos", 0.0f);
    Owner.SetDisplayPathIndex(entry->GetOr("bornPathIndex", 0));
    // The train heads for one end of the route: with 5 segments it stops on index 4 in the
    // player's direction and on index 0 against it.
    StopPathIndex = IsSameDirection ? Owner.GetRoute().Count() - 1 : 0;
    BuildEntry(*entry, entry->GetOr("bornPos", 0.0f), Owner.DisplayPathIndex());
    if (IsPlayer) return TakePlayersRates();
    SpeedAdd = entry->GetOr("speedAdd", 0.0f) / Owner.SpeedRatio;
    SpeedDec = entry->GetOr("speedDec", 0.0f) / Owner.SpeedRatio;
}

void DisplayTrainCtrl::NextPlayerEnv() {
    HOT_PATCH(DisplayTrainCtrl, NextPlayerEnv);
    const Shared<engine::LuaTable> entry = CurrentEntry();
    const Train& player = *Owner.InnerTrainCtrl->FirstTrain;
    const int index = player.PathIndex();
    // This call also decides IsSameDirection, which BuildEntry needs, so it has to come first.
    const float distance = DrawBirthPlace(player, Owner.GetRoute().Get(index).length);
    Owner.SetDisplayPathIndex(index);
    // A later entry never leaves the segment where the player was when it was built; it stops at
    // that segment's end.
    StopPathIndex = index;
    BuildEntry(*entry, distance, index);
    TakePlayersRates();
}

// Sets `IsSameDirection`. A place off the segment is replaced by the one on the other side of the player, and the
// direction with it.
float DisplayTrainCtrl::DrawBirthPlace(const Train& player, float segmentLength) {
    const auto drawDirection = [] { return static_cast<train::Direction>(vj::Random::Range(0, 2)); };
    const train::Direction drawn = drawDirection();
    IsSameDirection = drawn == player.Direction;
    // A train going the player's way appears ahead or behind at random. An oncoming one is first
    // placed ahead, which is the higher position only if the player runs forward, so that the two
    // can meet.
    const bool isHigher = (IsSameDirection ? drawDirection() : train::Direction::Forward) == player.Direction;
    const float offset = isHigher ? RandomTrainDisBirth : -RandomTrainDisBirth;
    float place = player.Position() + offset;
    // With a length of 1000, a forward player at 950 and an offset of 200, an oncoming train would
    // stand at 1150. It is moved to 750 and now runs the player's way.
    if (isHigher ? place >= segmentLength : place <= 0) {
        place = player.Position() - offset;
        IsSameDirection = !IsSameDirection;
    }
    // On a short segment the other side can be outside as well: length 300, player at 150 and
    // offset 200 give 350, then -50, which becomes 0.
    place = engine::Clamp(place, 0.0f, segmentLength);
    return drawn == train::Direction::Backward ? segmentLength - place : place;
}

void DisplayTrainCtrl::BuildEntry(const engine::LuaTable& entry, float distance, int pathIndex) {
    Title = entry.GetOr<String>("title", "");
    LoadTrainsBasic(entry.Get<SkinIds>("skinIds"), distance, pathIndex);
    const PathInfo& stop = Owner.GetRoute().Get(StopPathIndex);
    // DirectionOn reads IsSameDirection, and the stop point is the end of the stop segment on that
    // side.
    StopPos = stop.EndTowards(DirectionOn(stop));
    SetCurrSpeed(0);
    TargetSpeed = entry.GetOr("targetSpeed", 0.0f) / Owner.SpeedRatio;
}

void DisplayTrainCtrl::TakePlayersRates() {
    const auto rate = [&](float extra, std::int32_t base) {
        return (extra + static_cast<float>(base)) / Owner.SpeedRatio;
    };
    // The scripts give an extra per entry on top of the configured base: an extra of 2, a base of
    // 10 and a SpeedRatio of 4 make a rate of 3.
    SpeedAdd = rate(Owner.Lua().GetDisplayTrainSpeedAdd(CurrLuaIndex), Owner.TrainCA->speedAdd);
    SpeedDec = rate(Owner.Lua().GetDisplayTrainSpeedDec(CurrLuaIndex), Owner.TrainCA->speedReduce);
}

void DisplayTrainCtrl::LoadTrainsBasic(const SkinIds& skinIds, float distance, int pathIndex) {
    HOT_PATCH(DisplayTrainCtrl, LoadTrainsBasic, skinIds, distance, pathIndex);
    // An existing train is kept as it is, so ClearBefore has to run before another entry can get
    // its own coaches.
    if (!Trains.empty()) return;
    TrainBaseCtrl::LoadTrainsBasic(skinIds, distance, pathIndex);
    Length += 1;  // keeps the last coach clear of the spline's end
    ControlTrainPosition();
}

void DisplayTrainCtrl::AdvanceIfFarAway() {
    if (_isOver || !PlayerData) return;
    // Both distances run to the player's destination, so their difference is the gap along the
    // route. With a limit of 600, 5000 against 4300 left is a gap of 700 and brings on the next
    // entry.
    if (!(std::abs(RealRemainTargetDistance() - Owner.InnerTrainCtrl->RemainDistance()) > RandomTrainDisDestroy))
        return;
    // In a list of 3, leaving entry 3 makes the index 4 and ends the show. The last train is not
    // removed here; Dispose does that.
    _isOver = ++CurrLuaIndex > PlayerData->Length();
    if (_isOver) return;
    ClearBefore();
    NextPlayerEnv();
    if (Owner.IsInTrainMap) LoadTrainsSkin();
    // Changed last, because ClearBefore has set None and AddSpeed takes its step from the SpeedAdd
    // that NextPlayerEnv has just set.
    StateCtrl.ChangeState(DisplayTrainState::AddSpeed);
}

void DisplayTrainCtrl::ClearBefore() {
    HOT_PATCH(DisplayTrainCtrl, ClearBefore);
    TrainBaseCtrl::Dispose();
    TravelReset();
}

void DisplayTrainCtrl::TravelReset() {
    _isTrigger = false;
    StateCtrl.ChangeState(DisplayTrainState::None);
}

float DisplayTrainCtrl::RemainDistance() const {
    if (IsSameDirection) return TrainBaseCtrl::RemainDistance();
    const Route& route = Owner.GetRoute();
    // Without a train on the route the result is 0, which a tolerance of zero or more counts as
    // arrived.
    if (!FirstTrain || !route.Has(FirstTrain->PathIndex())) return 0;
    return route.ToStart(FirstTrain->PathIndex(), FirstTrain->Position());
}

train::Direction DisplayTrainCtrl::DirectionOn(const PathInfo& segment) const {
    return IsSameDirection ? segment.TravelDirection() : Opposite(segment.TravelDirection());
}

Shared<engine::LuaTable> DisplayTrainCtrl::CurrentEntry() const {
    // CurrLuaIndex must lie between 1 and the list's length. The callers use the entry without a
    // null test, so both tables are required here.
    const Value entry = RequireTable(PlayerData, "the display trains").Get(CurrLuaIndex);
    RequireTable(entry, Format("display train {0}", CurrLuaIndex));
    return Convert<Shared<engine::LuaTable>>::Unbox(entry);
}

}  // namespace rail::train
