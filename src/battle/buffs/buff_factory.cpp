/*
 * Turns buff ids into buffs that carry their origin, and limits how many may start. `Apply` hands
 * its product to the target's `AddBuff`, which, view copies aside, asks a `Nesting` on this
 * factory first, so buffs that start further buffs come back to the same counters. The count per
 * step, its allowance and the reported messages start afresh in `InitParams`, whereas the stacking
 * policies stay cached until `Clear`.
 */
#include "battle/buffs/buff_factory.h"

#include <algorithm>

#include "base/text/format.h"
#include "battle/actions/action_data.h"
#include "battle/buffs/buff_base.h"
#include "battle/buffs/buff_types.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "engine/log/log.h"

namespace rail::battle {

void BuffFactory::InitParams() {
    HOT_PATCH(BuffFactory, InitParams);
    FactoryBase::InitParams();
    _reported.clear();
    _additions = 0;
    _additionsPerStep = maxAdditions;
    _printedCards = 0;
}

void BuffFactory::Clear() {
    HOT_PATCH(BuffFactory, Clear);
    FactoryBase::Clear();
    _buffTypes.clear();
}

BuffBase* BuffFactory::Produce(std::int32_t buffId, const BuffOrigin& origin, BuffCarrier* target) {
    HOT_PATCH(BuffFactory, Produce, buffId, origin, target);
    const ActionData* actionData = origin.snapshot == nullptr ? nullptr : origin.snapshot->actionData();
    // The exchange comes before the lookup, so the record check and the logged message both use
    // the exchanged id.
    const std::int32_t id = actionData == nullptr ? buffId : actionData->GetExchangeBuffId(buffId);
    BuffBase* buff = HasRow(*this, id) ? Produce<BuffBase>(id) : nullptr;
    if (buff == nullptr) {
        ReportMistake(Format("{0}中找不到产品：{1} (the buff chain starts at {2})", alias, id, origin.from));
        return nullptr;
    }
    buff->SetOwner(origin.owner);
    buff->action = origin.action;
    buff->isSkill = origin.isSkill;
    buff->SetSnapshot(origin.snapshot);
    Unit* unit = target == nullptr || buff->ca().isNotChangePos ? nullptr : target->AsUnit();
    buff->positionSN = unit == nullptr ? origin.positionSN : unit->GetHitPoint();
    buff->from = origin.from;
    buff->fromUnitSID = origin.fromUnitSID;
    return buff;
}

std::int32_t BuffFactory::Apply(std::int32_t buffId, const BuffOrigin& origin, BuffCarrier* target) {
    // Tested before the target, so an id of 0 gives `branch::all` even when the target is null.
    if (buffId < 1) return branch::all;
    return target == nullptr ? branch::stop : target->AddBuff(Produce(buffId, origin, target));
}

BuffTypeBase* BuffFactory::FindBuffType(std::int32_t buffTypeId) {
    for (const auto& [id, policy] : _buffTypes) {
        if (id == buffTypeId) return policy;
    }
    FactoryBase& policies = *_cbus->GetFactory("BuffTypeFactory");
    BuffTypeBase* policy = HasRow(policies, buffTypeId) ? policies.Produce<BuffTypeBase>(buffTypeId) : nullptr;
    // A null policy is cached too, so a type without a record is looked up only once.
    _buffTypes.emplace_back(buffTypeId, policy);
    return policy;
}

void BuffFactory::ReportMistake(std::string message) {
    const auto [kept, isNew] = _reported.insert(std::move(message));
    if (isNew) engine::Log::Error(*kept);
}

bool BuffFactory::AdmitsInThisStep(const CABase& record) {
    if (const std::int32_t step = LogicalStep(); std::exchange(_stepOfAdditions, step) != step) {
        // Must run before the reset, since the old count shows whether the last step overran. Buff
        // 20000 of a step is admitted; 20001 is logged and refused, and the count stays at 20001.
        // The next counted step therefore gets an allowance of 100, and its overruns are refused
        // without a message.
        if (_additions > _additionsPerStep) _additionsPerStep = maxAdditionsAfterRunaway;
        _additions = 0;
    }
    if (_additions > _additionsPerStep) return false;
    if (++_additions <= _additionsPerStep) return true;
    if (_additionsPerStep != maxAdditions) return false;
    ReportMistake(Format("buff {0}: a step starts more than {1} buffs; do triggers feed each other?",
                         record.DebugName(), maxAdditions));
    return false;
}

void BuffFactory::Nesting::Refuse() {
    // Only the first overflow under an outermost addition is reported, but later ones still count
    // towards `maxOverflows`.
    if (++_factory._overflows > 1) return;
    // The buff that hits the limit may be a bystander. The culprit is the one that keeps coming back.
    const auto& chain = _factory._chain;
    // If two records alternate through all 64 levels, each occurs 32 times, and `max_element`
    // picks the outermost of the tied ones.
    const auto occurrences = [&chain](const CABase* record) { return std::ranges::count(chain, record); };
    const CABase& culprit = **std::ranges::max_element(chain, {}, occurrences);
    _factory.ReportMistake(
        Format("buff {0}: buffs start each other more than {1} deep; does a tree contain itself, or do triggers feed "
               "each other?",
               culprit.DebugName(), maxDepth));
}

}  // namespace rail::battle
