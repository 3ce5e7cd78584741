/*
 * Gives three kinds of level their own rule for which wave comes next. A plot level wins once its
 * first fight is over, and an endless one maps a growing wave index back onto its list. A random
 * level fills `enemyWaveIdList` from the replay record if that names waves, and otherwise draws
 * them and tops them up with fixed ones.
 */
#include "battle/levels/level_kinds.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/levels/weighted_pick.h"
#include "battle/replay/replay_manager.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "engine/log/log.h"
#include "records/enemy_rand_wave_fvo.h"
#include "records/enemy_wave_ca.h"
#include "records/level_enemy_wave_fvo.h"
#include "records/level_rand_wave_ca.h"
#include "records/rand_wave_fvo.h"
#include "records/wave_list_ca.h"

namespace rail::battle {

namespace {

constexpr std::int32_t maxRandomWaves = 3;

}  // namespace

void PlotLevel::LineUp() {
    HOT_PATCH(PlotLevel, LineUp);
    // Line-up follows the creation of a wave, so at count 1 the first fight still lies ahead, and
    // at 2 it has been fought.
    if (Peers().levels->currentEnemyWave() <= 1) return Level::LineUp();
    Peers().control->ChangeState(BattleControlManager::State::Victory);
    Peers().levels->GameOver(true, false);
}

void LevelTimeLimit::Check() const {
    Level::Check();
    // This level always claims a next wave, so an empty list would leave nothing to repeat.
    if (enemyWaveIdList.empty()) {
        throw InvalidOperationException(Format("Endless level {0}: enemyWaveList is empty", ca().DebugName()));
    }
}

std::int32_t LevelTimeLimit::IndexInCycle(std::int32_t waveIndex) const {
    // With three waves, indexes 0 to 4 give 0, 1, 2, 0, 1. An index of -1 counts as 0, and the
    // inner `max` prevents a division by zero.
    return std::max(waveIndex, 0) % std::max(GetLevelWaveNum(), 1);
}

const EnemyWaveCA& LevelTimeLimit::GetEnemyWaveCA(std::int32_t waveIndex) const {
    return Level::GetEnemyWaveCA(IndexInCycle(waveIndex));
}

std::int64_t LevelTimeLimit::GetFightAreaCenter(std::int32_t waveIndex) const {
    return Level::GetFightAreaCenter(IndexInCycle(waveIndex));
}

void LevelRandWave::CreateWaves() {
    TakeRecordedWaves();
    // Recorded waves stand alone: nothing is drawn or added.
    if (!enemyWaveIdList.empty()) return;
    DrawWaves();
    for (const LevelEnemyWaveFVO& fixed : ca().enemyWaveList) {
        // Fixed waves follow the drawn ones in record order and aren't sorted among them. After
        // two draws, one is added.
        if (GetLevelWaveNum() < maxRandomWaves) enemyWaveIdList.push_back(fixed.enemyWaveId.id);
    }
}

void LevelRandWave::TakeRecordedWaves() {
    const String ids = _cbus->Get<ReplayManager>().replay.enemy_ids;
    if (ids.IsNullOrEmpty()) return;
    for (const std::string_view entry : Split(ids, ",")) {
        // "12,x,0,7" yields 12 and 7. If no entry is usable the list stays empty, and
        // `CreateWaves` draws after all.
        if (const std::int32_t id = TryParse<std::int32_t>(entry).value_or(0); id > 0) {
            enemyWaveIdList.push_back(id);
        } else {
            engine::Log::Warning(Format("enemy_ids: skipping \"{0}\", it is not a wave id", entry));
        }
    }
}

void LevelRandWave::DrawWaves() {
    std::vector<EnemyRandWaveFVO> pool;
    for (const RandWaveFVO& source : ca().randWaveList) {
        const auto& waves = _cbus->GetFactory("ListFactory")->GetCA<WaveListCA>(source.waveListId.id).enemyRandWaveList;
        pool.insert(pool.end(), waves.begin(), waves.end());
    }
    if (pool.empty()) return;

    // Limits of 0 and 5 become 1 and 3.
    const std::int32_t fewest = std::clamp(ca().randWaveMinLimit, 1, maxRandomWaves);
    const std::int32_t most = std::min(ca().randWaveLimit, maxRandomWaves);
    for (std::int32_t left = SRandom::ExtraRange(fewest, most + 1); left > 0; --left) {
        const EnemyRandWaveFVO* wave = PickWeighted<EnemyRandWaveFVO>(pool);
        // A pick without a usable id still uses up its turn, so the level may get fewer waves than
        // were rolled.
        if (wave != nullptr && wave->id.id > 0) enemyWaveIdList.push_back(wave->id.id);
    }
    FactoryBase& waves = *_cbus->GetFactory("EnemyWaveFactory");
    // Sorts by ascending `waveAfter`. Being stable, it leaves equal waves in the order they were
    // drawn.
    std::ranges::stable_sort(enemyWaveIdList, {},
                             [&](std::int32_t id) { return waves.GetCA<EnemyWaveCA>(id).waveAfter; });
}

}  // namespace rail::battle
