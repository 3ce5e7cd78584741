// What a hit leaves behind: values in its snapshot for the buffs after it, and the battle's statistics.

#include "base/text/format.h"
#include "battle/actions/action_data.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/cards/card.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/summon.h"
#include "battle/view/battle_infos.h"
#include "core/events/event_manager.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "engine/log/log.h"
#include "records/card_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

using Source = Enum_Buff::DamageSource;

// The two sums that each type of damage is added to. Real damage has none.
struct TypeRecords {
    DamageType type;
    Source made;
    Source total;
};

// RecordDamage stops at the first row that matches, so each type needs just one row and the order
// of the rows does not matter. A type without a row still counts in the general sums, but in none
// by type.
constexpr TypeRecords typeRecords[] = {
    {DamageType::Physic, Source::MakeDamagePhysical, Source::PhysicalDamageTotal},
    {DamageType::Magic, Source::MakeDamageMagical, Source::MagicalDamageTotal},
    {DamageType::Frozen, Source::MakeDamageFreeze, Source::FreezeDamageTotal},
    {DamageType::Fire, Source::MakeDamageFire, Source::FireDamageTotal},
    {DamageType::Thunder, Source::MakeDamageElectric, Source::ElectricDamageTotal},
    {DamageType::AntiEnergy, Source::MakeDamageAntiEnergy, Source::AntiEnergyDamageTotal},
    {DamageType::MirageLight, Source::MakeDamageEnergy, Source::EnergyDamageTotal},
    {DamageType::Psychic, Source::MakeDamagePsychic, Source::PsychicDamageTotal},
    {DamageType::Poison, Source::MakeDamagePoison, Source::PoisonDamageTotal},
    {DamageType::Acid, Source::MakeDamageAcid, Source::AcidDamageTotal},
    {DamageType::Draconic, Source::MakeDamageDraconic, Source::DraconicDamageTotal},
    {DamageType::Umbra, Source::MakeDamageUmbra, Source::UmbraDamageTotal},
    {DamageType::Psionic, Source::MakeDamagePsionic, Source::PsionicDamageTotal},
    {DamageType::Divine, Source::MakeDamageDivine, Source::DivineDamageTotal},
    {DamageType::Sonic, Source::MakeDamageSonic, Source::SonicDamageTotal},
    {DamageType::Wind, Source::MakeDamageWind, Source::WindDamageTotal},
    {DamageType::NewDamage1, Source::MakeDamageNewDamage1, Source::NewDamage1DamageTotal},
    {DamageType::NewDamage2, Source::MakeDamageNewDamage2, Source::NewDamage2DamageTotal},
    {DamageType::NewDamage3, Source::MakeDamageNewDamage3, Source::NewDamage3DamageTotal},
    {DamageType::NewDamage4, Source::MakeDamageNewDamage4, Source::NewDamage4DamageTotal},
    {DamageType::NewDamage5, Source::MakeDamageNewDamage5, Source::NewDamage5DamageTotal},
};

// Whose statistics a hit counts for.
struct Credit {
    std::int32_t unitId;  // of its record
    std::int32_t teamNO;
};

// A summon's hits go to the first summoner that is no summon itself, the weather's to whoever called it up.
Credit CreditOf(Unit& attacker, const Snapshot& snapshot) {
    // Climbs from summon to summoner. If unit C calls up summon B, and B calls up summon A, then a
    // hit by A counts for C.
    Unit* unit = &attacker;
    while (unit != nullptr && unit->AsSummon() != nullptr) unit = unit->AsSummon()->Owner();
    // The chain can end in a missing owner. The hit then counts for the attacker itself, so there
    // is always a unit to read the id and team from.
    if (unit == nullptr) unit = &attacker;
    // A system unit stands for no card of its own, so the id and side of whoever is credited are
    // read from custom values in the snapshot. An id below 1 means that none was stored, and the
    // unit found above is used.
    if (attacker.AsSysUnit() != nullptr) {
        // Static, so the two names are built once and not again for each hit.
        static const AttributeName ownerId("OwnerId");
        static const AttributeName ownerSide("OwnerSide");
        const auto id = static_cast<std::int32_t>(snapshot.CustomValueSN(ownerId));  // plain, not safe numbers
        if (id >= 1) return {id, static_cast<std::int32_t>(snapshot.CustomValueSN(ownerSide))};
    }
    return {unit->ca().id, unit->GetTeamNO()};
}

}  // namespace

void BuffDamage::Record(Unit& target, std::int64_t value_SN, const HitResult& result) {
    if (result.overflow != HitResult::Overflow::None) {
        const bool isDamage = result.overflow == HitResult::Overflow::Damage;
        AddSnapshotValueSN(result.overflowValueSN, isDamage ? Source::DamageSpillover : Source::HealSpillover);
    }
    // CreditOf follows owner(), so this test has to come first. A target with notRecordTakeDamage
    // is kept out of the team's statistics, yet its damage still goes into the snapshot sums
    // below.
    if (owner() != nullptr && !target.ca().notRecordTakeDamage) RecordForTeam(value_SN);
    if (!IsHealing()) RecordDamage(target, value_SN);
    Peers().events->Broadcast(Events::GuildanceCondition_HP, &target);
    // The value keeps its sign here, so a heal is stored as a negative number for whoever reads it
    // later.
    if (!ca().setCustomValue.IsNullOrEmpty()) {
        snapshot().SetCustomValueSN(value_SN, ca().setCustomValue);
    }
}

void BuffDamage::RecordForTeam(std::int64_t value_SN) {
    const Credit credit = CreditOf(*owner(), snapshot());
    const TeamData* team = Peers().control->GetTeamData(credit.teamNO);
    if (team == nullptr) return;
    BattleData& data = team->battleData();
    const bool isHealing = IsHealing();
    // Only damage is logged, and only with the switch on, which also spares building the text
    // otherwise. The unit's record may not be found, in which case the name stays empty.
    if (!isHealing && Peers().setting->logSwitch_buff) {
        const auto* unit = FindCA<UnitCA>(*Peers().unitFactory, credit.unitId);
        const std::string line =
            Format("{0}:{1}通过 {2} 造成伤害{3}\n", credit.unitId, unit == nullptr ? String() : unit->name, ca().idCN,
                   SafeMath::SafeNumberToLongInt(value_SN));
        engine::Log::Info(line);
        String& log = data.damageLog[credit.unitId];
        // Appends to the text kept under the credited unit's id, so a summon's hits appear in the
        // log of its summoner.
        log = String(log, line);
    }
    // Healing is negative, while the statistics keep both kinds as positive amounts: a heal of
    // -300 is added as 300 under Heal.
    const std::int64_t amount_SN = isHealing ? -value_SN : value_SN;
    data.AddRoleData(credit.unitId, isHealing ? DataType::Heal : DataType::Damage, amount_SN);
    // The skill statistics cover team 1 alone, and there only hits that come from a skill and have
    // a card in their snapshot.
    if (const Card* card = credit.teamNO == 1 && isSkill ? snapshot().targetCard() : nullptr) {
        data.RecordSkillInfo(card, isHealing ? SkillFlow::heal : SkillFlow::dmg, amount_SN, true);
    }
}

void BuffDamage::RecordDamage(Unit& target, std::int64_t value_SN) {
    const Unit* attacker = owner();
    // Marks in the snapshot that this hit may bring on an extra attack. Periodic ticks, hits on
    // oneself and records that forbid it leave the mark alone. It is set to 1 and not added up, so
    // several hits do not raise it.
    if (!snapshot().isDot && &target != attacker && !ca().isNoAdditionalAttack) {
        snapshot().SetAttributeBase(SafeMath::safeNumberTime, Source::ExtraAttackActive, NumType::Number);
    }
    AddSnapshotValueSN(value_SN, Source::MakeDamage);
    AddSnapshotValueSN(value_SN, Source::MakeDamageTotal);
    if (attacker == nullptr || attacker->ca().id != target.ca().id) {
        AddSnapshotValueSN(value_SN, Source::MakeSingleDamage);
    }
    // Keeps hits by side Team2 out of the card records. The null test also matters to
    // RecordForCard, which follows owner() without a test of its own.
    if (attacker != nullptr && attacker->Side() != Enum_Unit::Side::Team2 && !target.ca().notRecordTakeDamage) {
        RecordForCard(value_SN);
    }
    for (const TypeRecords& records : typeRecords) {
        if (records.type != ca().type) continue;
        AddSnapshotValueSN(value_SN, records.made);
        AddSnapshotValueSN(value_SN, records.total);
        break;
    }
    if (!snapshot().comboId.IsNullOrEmpty() && !ca().isNotShowDamage) {
        // The key joins the combo's id and the target's unique id, so a combo that strikes three
        // units keeps three separate counts.
        Peers().infos->AddComboNum(String(snapshot().comboId, target.uniqueId()), ca().type, value_SN, target);
    }
}

void BuffDamage::RecordForCard(std::int64_t value_SN) {
    EventManager& events = *Peers().events;
    // The unique id is a string that is only built when someone asks.
    if (!events.HasListener(Enum_Event::Record_CutIn_Damage) && !events.HasListener(Enum_Event::Record_Damage)) return;
    const ActionData* use = snapshot().actionData();
    // With isRecordDamageAsCard set, a summon comes before the card of the current action: its
    // hits go to the card that called it up. If neither is found, or the flag is off, the card id
    // is -1.
    const Summon* summon = snapshot().isRecordDamageAsCard ? owner()->AsSummon() : nullptr;
    const Card* card = snapshot().isRecordDamageAsCard && use != nullptr ? use->sourceCard() : nullptr;
    const std::int32_t cardId = summon != nullptr ? summon->summonCardId : card != nullptr ? card->ca().id : -1;
    // Does not depend on the flag in the same way as the card id: with the flag off, the id of the
    // action is still sent if there is one. Without an action either, it is empty.
    const String useId = summon != nullptr ? summon->summonActionDataUniqueId : use != nullptr ? use->uniqueId() : "";
    const std::int32_t points = SafeMath::SafeNumberToInt(value_SN);
    // Both events carry the same whole points, converted from the scaled value. Only this one also
    // tells whether the hit was a periodic tick.
    events.Broadcast(Events::Record_CutIn_Damage, points, cardId, useId, isDotUpdate);
    events.Broadcast(Events::Record_Damage, points, cardId, useId);
}

}  // namespace rail::battle
