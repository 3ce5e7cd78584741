/*
 * Turns a damage type, a side and a hit's strength into a style id, and produces the matching text
 * or number from one factory under an area of the battle screen. InitParams fetches the factory;
 * without it, as after Clear, nothing is produced. A missing style travels as -1 and ends as null
 * in Produce, which refuses ids below 1. Running totals are kept by combo id, so later hits add to
 * the number already shown until it ends.
 */
#include "battle/view/info/battle_info_manager.h"

#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/replay/replay_manager.h"
#include "battle/units/unit.h"
#include "battle/view/battle_screen.h"
#include "battle/view/info/floating_infos.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "engine/time/callback.h"
#include "records/battle_config_battle_info_bafvo.h"
#include "records/battle_config_ca.h"
#include "records/battle_info_combo_number_ca.h"
#include "records/battle_info_number_ca.h"
#include "records/battle_info_text_ca.h"

namespace rail::battle {

namespace {

// The number styles of one side.
struct SideStyles {
    const FactoryOrder &normal, &skill, &real, &heal;
    const RecordList<BattleConfigBattleInfoBAFVO>& heavyHits;  // by ascending share of the attacker's attack
};

// Reads the configuration unchecked, so callers must make sure that it is set. The result refers
// into that record and must not outlive it.
SideStyles StylesOf(Enum_Unit::Side side) {
    const BattleConfigCA& config = *Peers().config;
    if (static_cast<std::int32_t>(side) == Peers().replays->playerTeamNO) {
        return {config.battleInfoAllyNAId, config.battleInfoAllySAId, config.battleInfoAllyRAId,
                config.battleInfoAllyHAId, config.battleInfoAllyBAList};
    }
    return {config.battleInfoEnemyNAId, config.battleInfoEnemySAId, config.battleInfoEnemyRAId,
            config.battleInfoEnemyHAId, config.battleInfoEnemyBAList};
}

std::int32_t ChooseNumberId(const NumberStyle& hit) {
    const SideStyles styles = StylesOf(hit.side);
    const DamageType type = hit.dmgType;
    if (type == DamageType::Recover || type == DamageType::HitHeal || type == DamageType::Heal) return styles.heal.id;
    if (type == DamageType::Real) return styles.real.id;
    if (static_cast<std::int32_t>(type) == NamedBase::noMember) return -1;

    const std::int64_t ratio_SN = SafeMath::Division(hit.damageSN, hit.atkSN);
    // Goes from the highest share down to the first one that the hit reaches. With shares of 50%,
    // 100% and 200%, a hit of 120% skips 200% and takes 100%; if that entry's id is -1, the plain
    // style is used, not that of 50%. Hits with isEnv skip the list.
    for (std::size_t i = hit.isEnv ? 0 : styles.heavyHits.size(); i-- > 0;) {
        const BattleConfigBattleInfoBAFVO& entry = styles.heavyHits[i];
        if (entry.rangeSN > ratio_SN) continue;
        if (entry.battleInfoId.id != -1) return entry.battleInfoId.id;
        break;
    }
    return (hit.skill ? styles.skill : styles.normal).id;
}

}  // namespace

void BattleInfoManager::InitParams() {
    HOT_PATCH(BattleInfoManager, InitParams);
    BattleInfos::InitParams();
    _battleInfoFactory = _cbus->GetFactory("BattleInfoFactory");
}

void BattleInfoManager::Clear() {
    HOT_PATCH(BattleInfoManager, Clear);
    // The map is emptied before the walk, so an UnregComboNum during the recycling can't erase
    // from the entries being visited.
    for (const auto& [comboId, number] : std::exchange(_comboNumDic, {})) {
        if (BattleInfoComboNumber* shown = number.Get()) shown->Recycle();
    }
    _battleInfoFactory = nullptr;
    _comboStyleId.reset();
    BattleInfos::Clear();
}

template <class Record>
FloatingInfo* BattleInfoManager::Produce(std::int32_t id, engine::Transform& area) {
    // The lookup by record type also turns away an id that belongs to another kind of row, so a
    // misplaced id gives null.
    if (id < 1 || !_battleInfoFactory || FindCA<Record>(*_battleInfoFactory, id) == nullptr) return nullptr;
    auto* info = _battleInfoFactory->Produce<BattleInfoBase>(id);
    if (info != nullptr) info->SetParent(&area);
    return info;
}

FloatingInfo* BattleInfoManager::CreateText(std::int32_t type) {
    HOT_PATCH(BattleInfoManager, CreateText, type);
    const BattleConfigCA* config = Peers().config;
    if (config == nullptr) return nullptr;
    const auto produce = [&](const FactoryOrder& text) {
        return Produce<BattleInfoTextCA>(text.id, Peers().screen->battleInfoAreaNA());
    };
    switch (type) {
        case allyImmuneText: return produce(config->battleInfoAllyImmuneId);
        case allyAbsorbText: return produce(config->battleInfoAllyAbsorbId);
        case enemyImmuneText: return produce(config->battleInfoEnemyImmuneId);
        case enemyAbsorbText: return produce(config->battleInfoEnemyAbsorbId);
        default: return nullptr;
    }
}

FloatingInfo* BattleInfoManager::CreateNumber(const NumberStyle& style) {
    HOT_PATCH(BattleInfoManager, CreateNumber, style);
    if (!_battleInfoFactory || Peers().config == nullptr) return nullptr;
    const std::int32_t id = ChooseNumberId(style);
    // A critical hit takes the id that its ordinary style names in critInfo, say 13 for style 12.
    // Without one above 0 it looks like an ordinary hit.
    const auto* record = style.crit ? FindCA<BattleInfoNumberCA>(*_battleInfoFactory, id) : nullptr;
    return CreateNumber(record != nullptr && record->critInfo.id > 0 ? record->critInfo.id : id);
}

FloatingInfo* BattleInfoManager::CreateNumber(std::int32_t id) {
    HOT_PATCH(BattleInfoManager, CreateNumber, id);
    return Produce<BattleInfoNumberCA>(id, Peers().screen->battleInfoAreaNA());
}

// The configuration names no style for running totals, so the first of their kind in the table serves for all.
std::int32_t BattleInfoManager::FindComboStyle() const {
    // Still false whenever a row is tried, as true returns at once; a row that fails to read thus
    // counts as no match.
    bool isCombo = false;
    for (const auto& [id, row] : _battleInfoFactory->GetFactoryData()->dataDic) {
        // An unreadable row must not end the battle's step.
        engine::Callback::Run(
            [&, id = id] { isCombo = FindCA<BattleInfoComboNumberCA>(*_battleInfoFactory, id) != nullptr; });
        if (isCombo) return id;
    }
    return -1;
}

BattleInfoComboNumber* BattleInfoManager::CreateComboNumber(DamageType dmgType) {
    HOT_PATCH(BattleInfoManager, CreateComboNumber, dmgType);
    if (!_battleInfoFactory || static_cast<std::int32_t>(dmgType) == NamedBase::noMember) return nullptr;
    // A result of -1 is stored too, so a table without such a style is searched once and not at
    // every hit.
    if (!_comboStyleId) _comboStyleId = FindComboStyle();
    return dynamic_cast<BattleInfoComboNumber*>(
        Produce<BattleInfoComboNumberCA>(*_comboStyleId, Peers().screen->battleInfoAreaComboNumber()));
}

void BattleInfoManager::AddComboNum(const String& comboId, DamageType dmgType, std::int64_t num_SN,
                                    const Unit& target) {
    HOT_PATCH(BattleInfoManager, AddComboNum, comboId, dmgType, num_SN, target);
    if (!AreNumbersShown()) return;
    const auto* listed = _comboNumDic.Find(comboId);
    BattleInfoComboNumber* total = listed == nullptr ? nullptr : listed->Get();
    // An entry can outlast its number: a total that has ended reads as null here, and a new one
    // takes over the entry.
    if (total == nullptr) {
        total = CreateComboNumber(dmgType);
        if (total == nullptr) return;
        total->comboId = comboId;
        _comboNumDic.Set(comboId, total);
    }
    total->AddNum(SafeMath::SafeNumberToInt(num_SN));
    // Placed again at each hit, so the total follows the unit struck last.
    total->SetPositionAt(target);
}

void BattleInfoManager::RemoveComboNum(const String& comboId) {
    HOT_PATCH(BattleInfoManager, RemoveComboNum, comboId);
    const auto* listed = _comboNumDic.Find(comboId);
    // The entry is not erased here; UnregComboNum or Clear does that.
    if (BattleInfoComboNumber* number = listed == nullptr ? nullptr : listed->Get()) number->StartDisappear();
}

}  // namespace rail::battle
