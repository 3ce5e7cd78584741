/*
 * Carries a buff from its arrival at a carrier to its removal. `AddBuff` runs the arrival through
 * immunities, exchanges and stacking, and `Start` then lists a lasting buff or finishes an instant
 * one on the spot. Listed buffs are also indexed by special effect and by stacking policy, and the
 * indexes must drop a buff when its list does. Dispelling leaves a buff listed; a later
 * `UpdateBuff` takes it out once it has ended. Buffs can call back into the container while it
 * works, so `_clearCount` and `_isClearing` tell running methods that their lists have been
 * emptied.
 */
#include "battle/buffs/buff_system.h"

#include <algorithm>

#include "base/text/format.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_roles.h"
#include "battle/buffs/buff_types.h"
#include "battle/cards/compare_tool.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/units/unit.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_change_buff_ca.h"
#include "records/buff_type_base_ca.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

namespace {

// All containers share this counter. It starts at 1, so `LastHistorySID` gives 0 until something
// has been recorded.
std::int32_t historySID_auto = 1;  // the next

// Coexisting buffs that add their own kind double every frame without ever nesting. Replays depend on this number.
constexpr std::size_t maxLastingBuffs = 500;

// A buff that has timed out may stay listed for its record's recycle delay. It has taken its attribute changes back,
// so it can't absorb another one.
bool CanAbsorb(const BuffSustain& held) { return !held.IsEnd() && !held.IsAwaitingRecycle(); }

// An id of 1 or more decides alone and the tags are then ignored. Without an id the tags decide,
// and an empty tag list matches nothing rather than everything.
bool IsExchangedBy(const BuffBase& buff, const BuffChangeBuffCA& exchange) {
    if (exchange.aimBuffId.id >= 1) return exchange.aimBuffId.id == buff.ca().id;
    return !exchange.tagList.empty() &&
           CompareTool::CardTagCompare(buff.ca().typeTagList, exchange.tagList, exchange.tagType);
}

// Stops at the first refusal, so the immunities listed after it are not asked.
bool AnyRefuses(BuffList<BuffImmunityRole> immunities, BuffBase& buff) {
    for (BuffImmunityRole& immunity : immunities) {
        if (immunity.Refuses(buff)) return true;
    }
    return false;
}

// Asks each buff for `levelMax` levels, so that one call is meant to take the whole stack; the sum
// counts what the buffs report as removed.
std::int32_t DispelEach(BuffLink<> buffs) {
    std::int32_t levels = 0;
    for (BuffSustain& buff : buffs.Live()) levels += buff.Dispel(buff.levelMax);
    return levels;
}

}  // namespace

BuffSystem::BuffSystem(BuffCarrier& carrier) : history(HISTORY_MAX_LENGTH), _owner(carrier) {}

std::int32_t BuffSystem::LastHistorySID() { return historySID_auto - 1; }

// Takes over `incoming`, which ends up recycled, exchanged or started, so the caller must not
// recycle it too. A refused, absorbed or late buff yields `all`, a failed exchange yields `stop`,
// and otherwise the result is that of `Start`.
std::int32_t BuffSystem::AddBuff(BuffBase& incoming) {
    HOT_PATCH_UPPER(BuffSystem, AddBuff, incoming);
    if (IsImmuneTo(incoming)) {
        incoming.Recycle();
        return branch::all;
    }
    // Read before the exchange and the start, so that the history pair spans whatever they do to
    // the hit points.
    const std::int64_t beforeHp_SN = CurrentHpSN();
    BuffBase* buff = ChangeBuff(incoming);
    if (buff == nullptr) return branch::stop;

    // Taken before the stacking and the broadcast, as either may run code that clears this
    // container.
    const std::uint32_t clearCount = _clearCount;
    BuffSustain* lasting = buff->AsSustain();
    BuffBase* reported = buff;
    bool isMerged = false;
    // A policy takes precedence over the record's own overlay rule: a buff that has one is not
    // merged by record, even when its policy lets equal buffs coexist.
    if (lasting != nullptr && lasting->buffType() != nullptr) {
        isMerged = IsAbsorbedByPolicy(*lasting);
    } else if (BuffSustain* held = lasting == nullptr ? nullptr : MergeIntoSameRecord(*lasting)) {
        reported = held;
        isMerged = true;
    }
    if (!_owner.IsViewCopy()) Peers().events->Broadcast(Events::Record_Buff, reported);

    // A lasting buff in a cleared container would survive into its carrier's next use.
    const bool isTooLate = lasting != nullptr && (_isClearing || _clearCount != clearCount);
    std::int32_t code = branch::all;
    if (isMerged || isTooLate) {
        buff->Recycle();
    } else {
        code = Start(*buff);
    }
    if (_owner.IsViewCopy()) return code;
    // Additions that `Start` sets off in this container are pushed first and have the lower sids,
    // so a cause follows its consequences in the history.
    history.Push({.beforeHp_SN = beforeHp_SN,
                  .afterHp_SN = CurrentHpSN(),
                  .sid = historySID_auto++,
                  .synFrame = CBus::Instance().currentFrame(),
                  .from = reported->from,
                  .fromUnitSID = reported->fromUnitSID,
                  .buffId = reported->ca().id,
                  .buffTime = lasting == nullptr ? 0 : lasting->lastingFrame});
    return code;
}

// Immunity to special effects is asked for lasting buffs alone. Immunities that have ended but are
// still listed are asked as well.
bool BuffSystem::IsImmuneTo(BuffBase& buff) {
    return AnyRefuses(GetSpecialLink<SpecialEffect::ImmuneEffect>().WithEnded(), buff) ||
           (buff.AsSustain() != nullptr &&
            AnyRefuses(GetSpecialLink<SpecialEffect::ImmuneSpecialEffect>().WithEnded(), buff)) ||
           AnyRefuses(GetSpecialLink<SpecialEffect::ImmuneBuff>().WithEnded(), buff);
}

// The replacement meets neither the immunities nor the exchanges again. Null when its record is missing.
BuffBase* BuffSystem::ChangeBuff(BuffBase& buff) {
    // The oldest matching exchange wins and the later ones are not tried. The new buff takes its
    // origin from the exchange, but its position and source from the buff it replaces, which must
    // be read before that one is recycled.
    for (auto& exchange : GetSpecialLink<SpecialEffect::ExchangeBuff>().WithEnded()) {
        if (!IsExchangedBy(buff, exchange.ca())) continue;
        BuffOrigin origin = exchange.Origin();
        origin.positionSN = buff.positionSN;
        origin.from = buff.from;
        origin.fromUnitSID = buff.fromUnitSID;
        buff.Recycle();
        return Peers().buffFactory->Produce(exchange.ca().changeBuffId.id, origin, &_owner);
    }
    return &buff;
}

// True means that the newcomer is used up and must not start. False covers three cases: nobody
// holds the policy's place, the holder can no longer absorb, or the holder has just lost to the
// newcomer.
bool BuffSystem::IsAbsorbedByPolicy(BuffSustain& buff) {
    BuffSustain* held = GetBuffByBuffType(buff.buffType()->ca().id);
    if (held == nullptr || !CanAbsorb(*held)) return false;
    if (held->buffType()->Overlay(*held, buff)) {
        // The loser gives up all its levels but stays listed for now. Its place passes to the
        // newcomer in `BeforeAddBuff`.
        held->Dispel(held->Level);
        if (buff.effectType() == SpecialEffect::Shield) AnnounceLostShield();
        return false;
    }
    // An absorbed buff doesn't reach `OnStart`, so its appear effect has to be created here.
    buff.CreateAppearEffect(_owner);
    held->TryAddBuffTags();
    return true;
}

// Returns the buff that has absorbed the newcomer, or null.
BuffSustain* BuffSystem::MergeIntoSameRecord(BuffSustain& buff) {
    using Enum_Buff::OverlayType;
    // Searching one list is enough, because the record itself decides the list and equal records
    // share it.
    for (BuffSustain& held : BuffLink<>(ListFor(buff), BuffLink<>::Order::NewestFirst).WithEnded()) {
        if (held.ca().id != buff.ca().id || !CanAbsorb(held)) continue;
        held.Overlay(buff);
        const OverlayType rule = held.ca().overlayType;
        const bool isReplaced = rule == OverlayType::UseNew || rule == OverlayType::UseHigher;
        if (isReplaced && held.effectType() == SpecialEffect::Shield) AnnounceLostShield();
        return &held;
    }
    return nullptr;
}

std::int32_t BuffSystem::Start(BuffBase& buff) {
    if (BuffSustain* lasting = buff.AsSustain()) {
        // Both lists count together, including buffs that have ended: with 300 and 200 listed, the
        // next lasting buff is recycled unstarted.
        if (_dispellable.size() + _undispellable.size() >= maxLastingBuffs) {
            Peers().buffFactory->ReportMistake(
                Format("buff {0}: its carrier has {1} buffs already; does it add itself?", buff.ca().DebugName(),
                       maxLastingBuffs));
            buff.Recycle();
            return branch::stop;
        }
        // Listing and indexing come before `OnStart`, so that whatever the start sets off already
        // finds the buff here.
        ListFor(*lasting).push_back(lasting);
        BeforeAddBuff(*lasting);
        return lasting->OnStart(_owner);
    }
    // An instant buff is never listed. It gets its `OnEnd` here unless its start has already ended
    // it, and is recycled at once.
    const std::int32_t code = buff.OnStart(_owner);
    if (!buff.IsEnd()) buff.OnEnd();
    buff.Recycle();
    return code;
}

void BuffSystem::AnnounceLostShield() {
    if (Unit* unit = _owner.AsUnit()) Peers().events->Broadcast(Events::LoseShield, unit);
}

void BuffSystem::BeforeAddBuff(BuffSustain& buff) {
    _specialBuffs[static_cast<std::size_t>(buff.effectType())].push_back(&buff);
    if (const BuffTypeBase* policy = buff.buffType(); policy != nullptr && policy->IsExclusive()) {
        const std::int32_t typeId = policy->ca().id;
        // Keeps at most one entry for a policy. A replaced buff may still be listed at this point,
        // and lookups by policy must find its successor.
        std::erase_if(_buffsByType, [typeId](const auto& entry) { return entry.first == typeId; });
        _buffsByType.emplace_back(typeId, &buff);
    }
    _owner.BeforeAddBuff(buff);
}

// The indexes drop the buff first, so the carrier's hook no longer finds it by effect or policy,
// though it is still in its main list.
void BuffSystem::BeforeRemoveBuff(BuffSustain& buff) {
    Unindex(buff);
    _owner.BeforeRemoveBuff(buff);
}

// Policy entries are matched by buff and not by policy id; otherwise removing a replaced buff
// would also drop the entry of its successor.
void BuffSystem::Unindex(BuffSustain& buff) {
    std::erase(_specialBuffs[static_cast<std::size_t>(buff.effectType())], &buff);
    std::erase_if(_buffsByType, [&buff](const auto& entry) { return entry.second == &buff; });
}

BuffSystem::Buffs& BuffSystem::ListFor(const BuffSustain& buff) {
    return buff.ca().cantBeDispelled ? _undispellable : _dispellable;
}

void BuffSystem::UpdateBuff() {
    HOT_PATCH_UPPER(BuffSystem, UpdateBuff);
    if (_isUpdating || Peers().levels->IsGameOver()) return;  // a script that a buff calls may ask for an update
    struct Guard {
        bool& isUpdating;
        ~Guard() { isUpdating = false; }
    } guard{_isUpdating};
    // The guard resets the flag on every way out; a flag left set would stop all later updates.
    _isUpdating = true;
    Update(_dispellable);
    Update(_undispellable);
}

// Newest first, so that what is added meanwhile lies behind the walk and waits for the next frame.
void BuffSystem::Update(Buffs& buffs) {
    if (buffs.empty()) return;
    OEF& driver = OEF::Instance();
    const std::uint32_t clearCount = _clearCount;
    // With three buffs the walk visits 2, 1, 0. Erasing at 1 shifts only the buff already visited,
    // and additions land at 3 or later. A buff that ends during its own `Update` is removed by a
    // later walk.
    for (std::size_t index = buffs.size(); index-- > 0 && _clearCount == clearCount;) {
        BuffSustain& buff = *buffs[index];
        if (!buff.IsEnd()) {
            driver.debuggingObject = &buff;
            buff.Update();
            continue;
        }
        BeforeRemoveBuff(buff);
        // The carrier's hook may have cleared the container, which leaves `index` pointing at
        // nothing and the buff already recycled.
        if (_clearCount != clearCount) return;
        // Unlisted before it is recycled, so a `Clear` that the recycling sets off can't recycle
        // it a second time.
        buffs.erase(buffs.begin() + static_cast<std::ptrdiff_t>(index));
        buff.Recycle();
    }
}

void BuffSystem::Clear() {
    HOT_PATCH_UPPER(BuffSystem, Clear);
    // Recycling a buff may ask for another clear; the outer loop already does that work.
    if (_isClearing) return;
    // At the end of a scene the factory takes the buffs back, and may have done so already.
    if (!CBus::Instance().IsClearing) {
        _isClearing = true;
        for (Buffs* buffs : {&_dispellable, &_undispellable}) {
            // Works from the back, one buff at a time. `AddBuff` lists no lasting buff while
            // `_isClearing` is set, so the last entry is still the recycled one when it is popped.
            while (!buffs->empty()) {
                BuffSustain& buff = *buffs->back();
                buff.Recycle();
                Unindex(buff);
                buffs->pop_back();
            }
        }
    }
    Destroy();
}

void BuffSystem::Destroy() {
    // Any change of the count tells a running `AddBuff` or `Update` to stop relying on the lists.
    ++_clearCount;
    _isClearing = false;
    _dispellable.clear();
    _undispellable.clear();
    _buffsByType.clear();
    for (Buffs& buffs : _specialBuffs) buffs.clear();
}

std::int32_t BuffSystem::Dispel() {
    HOT_PATCH_UPPER(BuffSystem, Dispel);
    return DispelEach(GetBuffLink());
}

std::int32_t BuffSystem::DispelAll() {
    HOT_PATCH_UPPER(BuffSystem, DispelAll);
    const std::int32_t dispellable = Dispel();
    return dispellable + DispelEach(GetCannotBeDispelledBuffLink());
}

// Takes levels from one buff only, the first live match, and looks among the undispellable ones
// too. The result can be below `dispelTime` even if other buffs of that record remain.
std::int32_t BuffSystem::Dispel(std::int32_t buffId, std::int32_t dispelTime, bool isTriggerDispelEffect) {
    HOT_PATCH_UPPER(BuffSystem, Dispel, buffId, dispelTime, isTriggerDispelEffect);
    for (const BuffLink<> link : BothLinks()) {
        for (BuffSustain& buff : link.Live()) {
            if (buff.ca().id == buffId) return buff.Dispel(dispelTime, isTriggerDispelEffect);
        }
    }
    return 0;
}

// Spreads the levels over several buffs, oldest first. With `dispelTime` 5 and buffs of 2 and 4
// levels, the first loses 2, the second 3, and the result is 5.
std::int32_t BuffSystem::Dispel(SpecialEffect specialEffect, std::int32_t dispelTime, bool isIncludeCantDispel) {
    HOT_PATCH_UPPER(BuffSystem, Dispel, specialEffect, dispelTime, isIncludeCantDispel);
    std::int32_t left = dispelTime;
    for (BuffSustain& buff : GetSpecialLink(specialEffect).Live()) {
        if (buff.ca().cantBeDispelled && !isIncludeCantDispel) continue;
        left -= buff.Dispel(left);
        if (left < 1) break;
    }
    return dispelTime - left;
}

std::int32_t BuffSystem::DispelByBaseEffect(Enum_Buff::BaseEffect baseEffect, bool isIncludeCantDispel,
                                            bool isTriggerDispelEffect) {
    HOT_PATCH_UPPER(BuffSystem, DispelByBaseEffect, baseEffect, isIncludeCantDispel, isTriggerDispelEffect);
    std::int32_t levels = 0;
    const auto dispelIn = [&](BuffLink<> buffs) {
        for (BuffSustain& buff : buffs.Live()) {
            if (buff.ca().baseEffect == baseEffect) levels += buff.Dispel(buff.levelMax, isTriggerDispelEffect);
        }
    };
    dispelIn(GetBuffLink());
    if (isIncludeCantDispel) dispelIn(GetCannotBeDispelledBuffLink());
    return levels;
}

BuffSustain* BuffSystem::GetBuffByBuffType(std::int32_t buffTypeId) const {
    for (const auto& [typeId, buff] : _buffsByType) {
        if (typeId == buffTypeId) return buff;
    }
    return nullptr;
}

// Within a list the newest match wins, even if it has ended and an older one is still live.
BuffSustain* BuffSystem::GetSpecifiedBuff(std::int32_t buffId) const {
    for (const BuffLink<> link : BothLinks()) {
        for (BuffSustain& buff : link.WithEnded()) {
            if (buff.ca().id == buffId) return &buff;
        }
    }
    return nullptr;
}

void BuffSystem::GetAllSpecifiedBuff(std::int32_t buffId, std::vector<BuffSustain*>& found) const {
    for (const BuffLink<> link : BothLinks()) {
        for (BuffSustain& buff : link.WithEnded()) {
            if (buff.ca().id == buffId) found.push_back(&buff);
        }
    }
}

std::int32_t BuffSystem::GetBuffLevel(std::int32_t buffId) const {
    std::int32_t levels = 0;
    for (const BuffLink<> link : BothLinks()) {
        for (const BuffSustain& buff : link.WithEnded()) {
            if (buff.ca().id == buffId) levels += buff.Level;
        }
    }
    return levels;
}

std::int64_t BuffSystem::CurrentHpSN() const { return _owner.property().GetValueSN(Attribute::CurrentHp); }

}  // namespace rail::battle
