// How the level manager sets the scene: weather, music, and the camera moves at the start and on victory.

#include <algorithm>
#include <cstdlib>

#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_camera.h"
#include "battle/view/battle_sound.h"
#include "battle/weather/weather_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "records/background_base_ca.h"
#include "records/level_weather_fvo.h"

namespace rail::battle {

namespace {

// Used both as the strength a weather starts with and as the strength of the default weather
// registered after it, for the first and the second weather alike.
constexpr std::int32_t openingWeatherLevel = 5;
constexpr float cameraMoveSeconds = 2.6f;

// Every call takes one number from the battle's random stream, so adding, dropping or reordering
// calls shifts all later draws of the battle. The comparison is strict: a draw equal to the rate
// fails.
bool RollWeather(std::int64_t rateSN) { return SafeMath::RandomSN(SRandom::RandomType::battle) < rateSN; }

// The flat figures keep facing the camera while it turns.
void TurnUnitViews(engine::Vector3 angles) {
    if (Peers().units != nullptr) Peers().units->SetUnitViewRotation(angles.x, angles.y, angles.z);
}

}  // namespace

void LevelManager::GameStart() {
    HOT_PATCH(LevelManager, GameStart);
    CreateWeather();
    PlayBGM();
}

// Gathers candidate ids, strikes out those the background forbids, and rolls once to decide
// whether a candidate replaces the level's own weather. A list held by the replay manager takes
// the place of the level's list.
void LevelManager::CreateWeather() {
    HOT_PATCH(LevelManager, CreateWeather);
    ReplayManager& replays = *Peers().replays;
    const LevelCA& level = GetLevel().ca();
    std::vector<std::int32_t> candidates;
    std::int64_t rateSN = level.weatherRateSN;
    if (replays.weatherList) {
        candidates = *replays.weatherList;
        // A rate of -1 means none was given, and the level's rate stays in force.
        if (replays.weatherRateSN != -1) rateSN = replays.weatherRateSN;
    } else {
        for (const LevelWeatherFVO& entry : level.weatherList) candidates.push_back(entry.weatherId.id);
    }
    if (_bgCA != nullptr) {
        for (const LevelWeatherFVO& forbidden : _bgCA->forbidWeatherList) {
            const auto found = std::ranges::find(candidates, forbidden.weatherId.id);
            // Takes out one match for each forbidden entry. An id that isn't among the candidates
            // is skipped.
            if (found != candidates.end()) candidates.erase(found);
        }
    }

    // The fallback when the roll fails or no candidate is left. It isn't compared with the
    // forbidden list.
    std::int32_t id = level.weatherId.id;
    // The empty check comes first, so without candidates no number is drawn for the roll.
    if (!candidates.empty() && RollWeather(rateSN)) {
        id = candidates[SafeMath::RandomIndex(candidates.size())];
        // Only a rolled weather is noted for the replay; the fallback can be read from the level
        // again.
        replays.SetReplayWeather(id);
    }
    Peers().weather->CreateWeather(id, openingWeatherLevel, true);
    Peers().weather->SetDefaultWeather(id, openingWeatherLevel);
    CreateSecondWeather();
}

void LevelManager::CreateSecondWeather() {
    ReplayManager& replays = *Peers().replays;
    // Without a second list the function returns before the roll and leaves the random stream
    // untouched.
    if (!replays.secondWeatherList || !RollWeather(replays.weatherSecondRateSN)) return;
    const std::vector<std::int32_t>& candidates = *replays.secondWeatherList;
    // The count is held between 0 and the size of the list, so that the index stays inside it: a
    // count of 5 with 3 candidates draws among 3.
    const std::size_t index =
        SafeMath::RandomIndex(std::min<std::size_t>(std::max(replays.secondWeatherCount, 0), candidates.size()));
    if (candidates.empty()) return;
    Peers().weather->CreateWeather(candidates[index], openingWeatherLevel, true);
    Peers().weather->SetDefaultSecondWeather(candidates[index], openingWeatherLevel);
    replays.SetReplaySecondWeather(candidates[index]);
}

void LevelManager::PlayBGM() {
    HOT_PATCH(LevelManager, PlayBGM);
    if (Sound* music = CreateSound(GetLevel().ca().bgmId.id)) music->Play();
}

void LevelManager::CameraStartBattle() {
    HOT_PATCH(LevelManager, CameraStartBattle);
    // Sets the flag and tests its old value in one step, so a second call does nothing.
    if (std::exchange(_isCameraStartBattle, true)) return;
    BattleCamera& camera = *Peers().camera;
    // A duration of 0 puts the camera there at once; the move after it then starts from this
    // point.
    camera.SetPosition({-22.08f, 7.62f, -21.25f}, 0);
    MoveCameraTo(GetLevel().GetFightAreaCenter(0), cameraMoveSeconds);
    // The same pattern for the angle: first a jump to the opening angle, then a turn of 2 seconds
    // back to the camera's original rotation, during which the unit figures are turned along.
    camera.SetRotation({18.98f, 24.85f, 2.32f}, 0, nullptr, true);
    camera.isSystemRotating = true;
    camera.SetRotation(camera.mainCameraOriginRotation, 2, TurnUnitViews, true);
}

// The new centre counts as soon as the move begins, so IsInSight already answers for the
// destination while the camera is still on its way.
void LevelManager::MoveCameraTo(std::int64_t centerX_SN, float seconds) {
    _sightCenterX_SN = centerX_SN;
    Peers().camera->MoveOn(SafeMath::SafeNumberToFloat(centerX_SN), seconds);
}

// The border itself is out of sight: with the centre at 500000, 619999 is in sight and 620000 is
// not.
bool LevelManager::IsInSight(std::int64_t x_SN) const {
    constexpr std::int64_t halfWidth_SN = 120000;
    return std::abs(x_SN - _sightCenterX_SN) < halfWidth_SN;
}

// Aims at the middle between the outermost living home units, not at their average: units at 2, 3
// and 10 give 6. If none is alive or there is no home team, the centre of a fight area is used.
void LevelManager::CameraBattleWin() {
    HOT_PATCH(LevelManager, CameraBattleWin);
    std::vector<float> places;
    if (const TeamData* team = FindHomeTeam()) {
        for (const Player* role : team->roleList()) {
            if (role->isAlive) places.push_back(SafeMath::SafeNumberToFloat(role->x_SN));
        }
    }
    const float x = places.empty() ? SafeMath::SafeNumberToFloat(GetLevel().GetFightAreaCenter(_currentEnemyWave - 2))
                                   : (std::ranges::min(places) + std::ranges::max(places)) / 2;
    BattleCamera& camera = *Peers().camera;
    // Sets the position directly instead of through MoveCameraTo, so the centre that IsInSight
    // uses stays as it was.
    camera.SetPosition({x + 6.9f, 4.3f, -20.52f}, cameraMoveSeconds);
    camera.isSystemRotating = true;
    camera.SetRotation({10, -23, 0}, cameraMoveSeconds, TurnUnitViews, false);
}

}  // namespace rail::battle
