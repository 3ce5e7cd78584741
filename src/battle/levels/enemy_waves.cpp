// How the level manager creates the enemies of a wave, and how far the player has got through them.

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/levels/weighted_pick.h"
#include "battle/replay/replay_manager.h"
#include "battle/skills/skill_factory.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_sound.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/manager/battle_config.h"
#include "data/manager/data_manager.h"
#include "engine/log/log.h"
#include "records/adapt_vorantine_fvo.h"
#include "records/ai_controller_ca.h"
#include "records/controller_skill_list_fvo.h"
#include "records/enemy_list_fvo.h"
#include "records/enemy_skill_list_ca.h"
#include "records/enemy_skill_list_fvo.h"
#include "records/enemy_wave_ca.h"
#include "records/growth_attribute_multi_ca.h"
#include "records/growth_multi_fvo.h"
#include "records/level_enemy_list_ca.h"
#include "records/level_enemy_list_fvo.h"
#include "records/skill_passive_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// A boss counts as bossProgMutiple ordinary enemies. Beaten enemies and the total are both
// measured with this weight, which keeps their ratio between 0 and 1.
std::int32_t ProgressWeight(const EnemyListFVO& enemy) {
    return Peers().unitFactory->GetCA<UnitCA>(enemy.id.id).isBoss ? Peers().config->bossProgMutiple : 1;
}

std::int32_t ProgressWeight(const EnemyWaveCA& wave) {
    std::int32_t sum = 0;
    for (const EnemyListFVO& enemy : wave.enemyList) sum += ProgressWeight(enemy);
    return sum;
}

// The steps must be sorted by rising level, because the loop stops at the first one above lv. With
// steps 10 to 1 and 20 to 2, level 15 gives 1 and level 5 gives 0.
std::int32_t VorantineAtLevel(std::int32_t lv) {
    std::int32_t vorantine = 0;
    for (const adaptVorantineFVO& step : Peers().config->adaptVorantineList) {
        if (step.level > lv) break;
        vorantine = step.vorantine;
    }
    return vorantine;
}

// The growth table is indexed by the level itself, so its first entry belongs to level 0. Without
// a table, or for a level outside it, the rates of the entry are used unscaled.
PowerRates RatesAtLevel(const EnemyListFVO& enemy, std::int32_t lv) {
    const GrowthAttributeMultiCA* growth = Peers().data->battleConfig->growthAttributeMultiCA();
    if (growth == nullptr || lv < 0 || lv >= std::ssize(growth->multiList)) {
        return {.atkRateSN = enemy.atkRateSN, .defRateSN = enemy.defRateSN, .hpRateSN = enemy.hpRateSN};
    }
    const auto& factors = growth->multiList[static_cast<std::size_t>(lv)];
    return {.atkRateSN = SafeMath::Multiplication(enemy.atkRateSN, factors.atkMulty_SN),
            .defRateSN = SafeMath::Multiplication(enemy.defRateSN, factors.defMulti_SN),
            .hpRateSN = SafeMath::Multiplication(enemy.hpRateSN, factors.hpMulti_SN)};
}

}  // namespace

// Moves on by one wave: books the weight of the wave just finished, spawns the next one if there
// is one, and then advances the counter. _currentEnemyWave is a number from 1, so the finished
// wave has the index finished - 1 and the next has the index finished.
void LevelManager::CreateEnemy() {
    HOT_PATCH(LevelManager, CreateEnemy);
    const Level& level = GetLevel();
    const std::int32_t finished = _currentEnemyWave;
    // On the first call nothing is finished yet. The second test keeps the last wave from being
    // booked again: with three waves, finished = 3 still books the third, but finished = 4 books
    // nothing, although GetEnemyWaveCA would return the last wave for it.
    if (finished > 0 && level.IsHaveNextWave(finished))
        deadEnemyNum += ProgressWeight(level.GetEnemyWaveCA(finished - 1));

    const bool hasWave = level.IsHaveNextWave(finished + 1);
    if (hasWave) {
        const EnemyWaveCA& wave = level.GetEnemyWaveCA(finished);
        debug_currentEnemyWaveCAID = wave.id;
        // Not an error, because guidance or a time limit may end the level.
        if (wave.enemyList.empty()) {
            engine::Log::Warning(
                Format("Enemy wave {0}: enemyList is empty, so its fight can't be won", wave.DebugName()));
        }
        for (const EnemyListFVO& entry : wave.enemyList) SpawnEnemy(wave, entry, level.GetFightAreaCenter(finished));
    }
    // Advances even when no wave is left, so that GetLevelProgress stops looking for living
    // enemies and relies on deadEnemyNum alone. It has to come before PlayWaveVoice, which reads
    // the new number.
    _currentEnemyWave = finished + 1;
    if (hasWave) PlayWaveVoice();
}

// Positions in the entry are relative to the centre of the fight area. An exception from any step
// has the wave's name added and is passed on.
void LevelManager::SpawnEnemy(const EnemyWaveCA& wave, const EnemyListFVO& entry, std::int64_t centerX_SN) try {
    UnitInfo info{.id = entry.id.id, .lv = wave.lv, .awakeLv = wave.awake, .card1Num = 1, .card2Num = 1, .card3Num = 1};
    info.roleIndex = -1;
    UnitSpawn spawn{.side = Enum_Unit::Side::Team2,
                    .position = {.x_SN = entry.x_SN + centerX_SN, .z_SN = entry.z_SN},
                    .controllerId = entry.controllerId.id};
    // An entry with a list draws its enemy from there instead of naming it. The drawn record
    // replaces id and controller, while a negative level or awake level keeps the wave's value. If
    // nothing can be drawn, no enemy appears.
    if (entry.enemyListId.id > 0) {
        const LevelEnemyListFVO* drawn =
            RandomEnemy(Peers().listFactory->GetCA<LevelEnemyListCA>(entry.enemyListId.id));
        if (drawn == nullptr) return;
        info.id = drawn->enemyId.id;
        if (drawn->lv >= 0) info.lv = drawn->lv;
        if (drawn->awakeLv >= 0) info.awakeLv = drawn->awakeLv;
        spawn.controllerId = drawn->controllerId.id;
    }
    // The final level has to be settled first, because the vorantine level and the growth rates
    // are both looked up by it.
    info.lv = EnemyLevel(info.lv);
    info.vorantineLv = VorantineAtLevel(info.lv);  // whatever the wave or the list says
    AddEnemyRandomSkill(Peers().units->CreatePlayer(info, spawn, RatesAtLevel(entry, info.lv), false));
} catch (Exception& error) {
    error.AddPlace(Format("Enemy wave {0}", wave.DebugName()));
    throw;
}

std::int32_t LevelManager::EnemyLevel(std::int32_t configured) const {
    const ReplayManager& replays = *Peers().replays;
    const LevelCA& level = GetLevel().ca();
    const std::int32_t requested = replays.replay.enemyLv;
    // A level requested by the replay wins outright, except in "Side" and "Daily" levels, where it
    // can only replace the configured level further down.
    if (requested >= 1 && level.saleLevelType != "Side" && level.saleLevelType != "Daily") return requested;

    if (level.isEnemyLvEquilsPlayer) {
        const auto share =
            static_cast<std::int32_t>(SafeMath::DivisionByCount(replays.replay.playerLv, level.adaptLvSN));
        // A share of 38 with an offset of -2 gives 36, and a result below 1 is raised to 1. The
        // cap enemyLvMax is applied next and enemyLevelMin last, so the minimum wins if the two
        // contradict each other.
        const std::int32_t adapted = std::max(1, share + level.enemyLvOffset);
        return std::max(std::min(adapted, Peers().config->enemyLvMax), replays.enemyLevelMin);
    }
    const std::int32_t lv = requested >= 1 ? requested : configured;
    // Difficulty 1 adds nothing. With an offset of 5, difficulty 3 turns level 20 into 30.
    return level.isCustomDifficulty ? lv + level.extraLevelOffset * (replays.difficulty - 1) : lv;
}

// Choosing the speaker draws from the battle stream, so it happens with or without sound.
void LevelManager::PlayWaveVoice() const {
    TeamData* team = FindHomeTeam();
    Unit* speaker = team == nullptr ? nullptr : team->GetSurvivorRole();
    if (speaker == nullptr) return;
    if (Sound* voice = CreateSound(speaker->GetBattleSound(_currentEnemyWave == 1 ? "Attack" : "Advance")))
        voice->Play();
}

const LevelEnemyListFVO* LevelManager::RandomEnemy(const LevelEnemyListCA& list) {
    return PickWeighted<LevelEnemyListFVO>({list.enemyList.begin(), list.enemyList.end()});
}

// Draws one passive skill from each skill list of the unit's controller. The ban list is emptied
// per unit, so one enemy doesn't get the same skill from two lists, while different enemies may
// share it.
void LevelManager::AddEnemyRandomSkill(Unit& unit) {
    HOT_PATCH(LevelManager, AddEnemyRandomSkill, unit);
    _banSkillList.clear();
    if (unit.controller == nullptr) return;
    for (const ControllerSkillListFVO& source : unit.controller->ca().enemySkillList) {
        if (source.skillListId.id < 1) continue;
        const std::int32_t skillId = RandomSkill(Peers().listFactory->GetCA<EnemySkillListCA>(source.skillListId.id));
        if (skillId >= 1) unit.AddPassiveSkill(Peers().skillFactory->GetCA<SkillPassiveCA>(skillId), 1);
    }
}

// Leaves out the ids this unit has already drawn, then bans the one it picks. If a list holds 5
// and 7 and 5 was drawn earlier, only 7 can come. With no candidate left it returns -1, which the
// caller skips.
std::int32_t LevelManager::RandomSkill(const EnemySkillListCA& list) {
    HOT_PATCH(LevelManager, RandomSkill, list);
    std::vector<EnemySkillListFVO> candidates;
    for (const EnemySkillListFVO& entry : list.skillList) {
        if (entry.skillId.id >= 1 && std::ranges::count(_banSkillList, entry.skillId.id) == 0)
            candidates.push_back(entry);
    }
    const EnemySkillListFVO* drawn = PickWeighted<EnemySkillListFVO>(candidates);
    return drawn == nullptr ? -1 : _banSkillList.emplace_back(drawn->skillId.id);
}

std::int32_t LevelManager::GetTotalEnemyNum() const {
    const Level& level = GetLevel();
    std::int32_t sum = 0;
    for (std::int32_t index = 0; index < level.GetLevelWaveNum(); ++index)
        sum += ProgressWeight(level.GetEnemyWaveCA(index));
    return sum;
}

float LevelManager::GetLevelProgress() const {
    if (BDHUManager::HasBDID("LevelManager")) {
        auto* self = const_cast<LevelManager*>(this);
        // A patch that takes over here has to leave its answer in bdhuLevelProg, because that
        // member is returned.
        if (BDHUManager::Instance()->BDBreak("LevelManager", "beforeGetLevelProgress", self, self))
            return bdhuLevelProg;
    }
    const Level& level = GetLevel();
    float beaten = 0;
    // Before the first wave and after the last there is no current wave to inspect.
    if (_currentEnemyWave >= 1 && _currentEnemyWave <= level.GetLevelWaveNum()) {
        for (const EnemyListFVO& enemy : level.GetEnemyWaveCA(_currentEnemyWave - 1).enemyList) {
            Unit* unit = Peers().units->GetUnitNotSummon(2, enemy.id.id);
            // A unit that can't be found counts as fully beaten. A boss of weight 5 with 40% of
            // its health left adds 5 * 0.6 = 3; with 4 already booked and a total of 10, the
            // progress is 0.7.
            const float hpLeft = unit == nullptr ? 0 : SafeMath::SafeNumberToFloat(unit->property().GetHpPercentSN());
            beaten += static_cast<float>(ProgressWeight(enemy)) * (1 - hpLeft);
        }
    }
    const std::int32_t total = GetTotalEnemyNum();
    return total == 0 ? 0 : (beaten + static_cast<float>(deadEnemyNum)) / static_cast<float>(total);
}

}  // namespace rail::battle
