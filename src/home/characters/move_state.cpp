#include <algorithm>
#include <cmath>
#include <utility>

#include "home/characters/find_path.h"
#include "home/characters/home_character.h"

namespace rail::home {

using engine::Vector3;

void MoveState::Enter(const Value& param) {
    if (dynamic_cast<TileVO*>(param.GetObject()) == nullptr) return;
    const PickPart& hands = master.pickPart();
    master.animePart().Play(hands.foodObj || hands.dirnkObj ? hands.afterTakeOrderWalkAnim : master.ca().dorm_walk);
    Do(param);
}

void MoveState::Do(const Value& param) {
    auto* destination = dynamic_cast<TileVO*>(param.GetObject());
    destination != nullptr ? StartWalk(*destination) : Update();
}

void MoveState::Update() {
    switch (enSta) {
        case enMoveStates::wait: return TakeNextWayPoint();
        case enMoveStates::move: return Step();
        case enMoveStates::stop: enSta = enMoveStates::empty; return;
        default: return;
    }
}

void MoveState::Leave() {
    ReleaseDestination();
    enSta = enMoveStates::empty;
}

void MoveState::Stop() {
    ReleaseDestination();
    Path.clear();
    enSta = enMoveStates::stop;
}

void MoveState::StartWalk(TileVO& destination) {
    Stop();
    TileVO* start = master.curTile();
    enSta = start != nullptr ? enMoveStates::find : enMoveStates::error;
    if (start == nullptr || start == &destination) return;
    finalTile = destination;
    if (destination.roomIdx != start->roomIdx) {
        tarTile = destination;
        enSta = enMoveStates::move;
        return;
    }
    static thread_local TilePath found;
    SetPath(FindPath::GetPath(&master, *start->owner, *start, destination, 0, found) ? &found : nullptr);
}

void MoveState::SetPath(const TilePath* path) {
    if (path != nullptr) Path.assign(path->rbegin(), path->rend());
    _hasReserved = path != nullptr && finalTile;
    if (_hasReserved) finalTile->isTarget = true;
    enSta = Path.empty() ? enMoveStates::error : enMoveStates::wait;
}

void MoveState::TakeNextWayPoint() {
    if (Path.empty()) {
        ReleaseDestination();
        tarTile = nullptr;
        enSta = enMoveStates::find;
        master.stateMachine().GotoState(enCharacterStates::idle);
        return;
    }
    tarTile = std::move(Path.back());
    Path.pop_back();
    enSta = enMoveStates::move;
}

// The record's speeds are per step.
void MoveState::Step() {
    if (!tarTile || master.curTile() == nullptr) {  // its room is gone
        enSta = enMoveStates::error;
        return;
    }
    const Vector3 goal = tarTile->centerPosition, position = master.tranPart().GetPos();
    master.flipPart().SetFlip(goal.x > master.curTile()->centerPosition.x);
    const auto speedX = static_cast<float>(master.ca().moveSpeed), speedZ = static_cast<float>(master.ca().moveSpeedY);
    const float dx = std::abs(goal.x - position.x), dz = std::abs(goal.z - position.z);
    if (dx <= speedX && dz <= speedZ) {
        master.SetCurTile(tarTile.Get());
        master.tranPart().SetPos(goal);
        enSta = enMoveStates::wait;
        return;
    }
    master.tranPart().SetPos(position +
                             Normalize(goal - position) * Vector3{std::min(speedX, dx), 0, std::min(speedZ, dz)});
}

// Only once: by the next time, the tile may be someone else's destination.
void MoveState::ReleaseDestination() {
    if (std::exchange(_hasReserved, false) && finalTile) finalTile->isTarget = false;
}

}  // namespace rail::home
