#include "battle/view/cards/shown_card.h"

#include <algorithm>

#include "battle/buffs/buff_roles.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/cards/card_factory.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "records/buff_sustain_ca.h"
#include "records/card_buff_lock_cost_ca.h"

namespace rail::battle {

namespace {

bool IsRunning(const ViewBuff& buff) {
    return buff.level > 0 &&
           (buff.duration < 0 || Peers().control->GetBattleFrame() - buff.startFrame <= buff.duration);
}

}  // namespace

ViewBuff ViewBuff::Of(BuffBase& buff) {
    const BuffSustain* lasting = buff.AsSustain();
    if (lasting == nullptr) return {};
    const BuffSustainCA& record = lasting->ca();
    return {.id = record.id,
            .effectType = lasting->effectType(),
            .level = std::max(record.level, 1),
            .levelMax = std::max({record.levelMax, record.level, 1}),
            .duration = record.bForever ? -1 : record.durationFrame};
}

ShownCard::ShownCard(CardProperty& original) : _copy(&Peers().cardFactory->CloneCardProperty(original)) {}

void ShownCard::SyncCost() const {
    using Type = Enum_Cards::CardPropertyType;
    CardProperty* original = FindOriginal();
    if (original == nullptr) return;
    CardProperty& copy = *Get();
    for (const Type offset : {Type::CostOffset, Type::TempCostOffset}) {
        const std::int64_t valueSN = original->property().GetValueSN(offset);
        if (valueSN != copy.property().GetValueSN(offset))
            copy.property().SetAttributeBase(valueSN, offset, Property::NumType::Number);
    }
    const auto* lock = original->FindBuffSystem() == nullptr
                           ? nullptr
                           : original->buffSystem().GetSpecialLink<SpecialEffect::LockCardCost>().NewestFirst().first();
    copy.lockCostSN = lock != nullptr ? lock->ca().lockCost_SN : -1;
}

void ShownCard::AddBuff(ViewBuff buff) {
    std::erase_if(_buffs, [](const ViewBuff& each) { return !IsRunning(each); });
    buff.startFrame = Peers().control->GetBattleFrame();
    const auto found = std::ranges::find(_buffs, buff.id, &ViewBuff::id);
    if (found == _buffs.end()) return _buffs.push_back(buff);
    buff.level = std::min(buff.level + found->level, buff.levelMax);
    *found = buff;
}

void ShownCard::Dispel(std::int32_t buffId, std::int32_t levels) {
    for (ViewBuff& buff : _buffs) {
        if (buff.id == buffId) buff.level -= std::max(levels, 0);
    }
}

CardProperty* ShownCard::FindOriginal() const {
    const CardProperty* copy = Get();
    if (copy == nullptr || copy->teamData() == nullptr) return nullptr;
    const CardSystem& cards = copy->teamData()->cardSystem();
    return copy->isLeaderCard ? cards.leaderCard : cards.GetCardPropertyByCardUniqueId(copy->cardUniqueId);
}

bool ShownCard::Has(SpecialEffect effectType) const {
    const auto isActive = [&](const ViewBuff& buff) { return buff.effectType == effectType && IsRunning(buff); };
    if (std::ranges::any_of(_buffs, isActive)) return true;
    const CardProperty* original = FindOriginal();
    return original != nullptr && original->FindBuffSystem() != nullptr && original->FindBuffSystem()->Has(effectType);
}

}  // namespace rail::battle
