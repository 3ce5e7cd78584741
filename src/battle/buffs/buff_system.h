#pragma once

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

#include "base/object/object.h"
#include "battle/buffs/buff_carrier.h"
#include "battle/buffs/buff_list.h"
#include "framework/pools/loop_queue.h"

namespace rail::battle {

template <SpecialEffect key>
struct RoleOf;  // see buff_roles.h

// One addition to a container, for the development tools.
struct VO_BuffHistory {
    std::int64_t beforeHp_SN = 0;
    std::int64_t afterHp_SN = 0;
    std::int32_t sid = 0;  // counts the additions to all containers
    std::int32_t synFrame = 0;
    std::int32_t from = 0;
    std::int32_t fromUnitSID = 0;
    std::int32_t buffId = 0;
    std::int32_t buffTime = 0;  // 0 for an instant buff
};

// The buffs of one carrier. It refuses, exchanges, stacks and starts what arrives, and keeps the lasting buffs until
// they have ended. The rest of the battle asks it for buffs by their special effect instead of keeping flags.
class BuffSystem : public Object {
public:
    static constexpr std::int32_t HISTORY_MAX_LENGTH = 100;

    explicit BuffSystem(BuffCarrier& carrier);

    // For the carrier's `ReceiveBuff`; everyone else calls `BuffCarrier::AddBuff`.
    std::int32_t AddBuff(BuffBase& buff);
    void UpdateBuff();  // one battle frame; removes and recycles the buffs that have ended
    void Clear();       // recycles all buffs without telling the carrier
    void Destroy();     // forgets them without recycling

    // These return the number of levels that they removed.
    std::int32_t Dispel();     // all dispellable buffs
    std::int32_t DispelAll();  // the undispellable ones too
    std::int32_t Dispel(std::int32_t buffId, std::int32_t dispelTime, bool isTriggerDispelEffect);
    std::int32_t Dispel(SpecialEffect specialEffect, std::int32_t dispelTime, bool isIncludeCantDispel);
    std::int32_t DispelByBaseEffect(Enum_Buff::BaseEffect baseEffect, bool isIncludeCantDispel,
                                    bool isTriggerDispelEffect);

    bool Has(SpecialEffect effectType) const { return !Listed(effectType).empty(); }  // also one that has ended
    // for (BuffSustain& buff : buffs.GetSpecialLink(SpecialEffect::Stagger).Live()) ...
    BuffLink<> GetSpecialLink(SpecialEffect effectType) const {
        return {Listed(effectType), BuffLink<>::Order::OldestFirst};
    }
    // The same list, typed as the role that all its buffs play. Needs buff_roles.h.
    template <SpecialEffect key, class Role = typename RoleOf<key>::Type>
    BuffLink<Role> GetSpecialLink() const {
        return {Listed(key), BuffLink<Role>::Order::OldestFirst};
    }
    BuffLink<> GetBuffLink() const { return {_dispellable, BuffLink<>::Order::NewestFirst}; }
    BuffLink<> GetCannotBeDispelledBuffLink() const { return {_undispellable, BuffLink<>::Order::NewestFirst}; }
    std::array<BuffLink<>, 2> BothLinks() const { return {GetBuffLink(), GetCannotBeDispelledBuffLink()}; }

    // These include the buffs that have ended.
    BuffSustain* GetBuffByBuffType(std::int32_t buffTypeId) const;
    BuffSustain* GetSpecifiedBuff(std::int32_t buffId) const;
    void GetAllSpecifiedBuff(std::int32_t buffId, std::vector<BuffSustain*>& list) const;  // appends
    std::int32_t GetBuffLevel(std::int32_t buffId) const;                                  // summed

    BuffCarrier& owner() const { return _owner; }

    LoopQueue<VO_BuffHistory> history;  // survives `Clear`
    static std::int32_t LastHistorySID();

private:
    using Buffs = BuffList<>::Buffs;
    static constexpr std::size_t effectCount = static_cast<std::size_t>(SpecialEffect::GetOverHeal) + 1;

    // A table may name an effect that doesn't exist; those share the last list, which stays empty.
    const Buffs& Listed(SpecialEffect effectType) const {
        const auto index = static_cast<std::size_t>(effectType);
        return _specialBuffs[index < effectCount ? index : effectCount];
    }

    bool IsImmuneTo(BuffBase& buff);
    BuffBase* ChangeBuff(BuffBase& buff);
    bool IsAbsorbedByPolicy(BuffSustain& buff);
    BuffSustain* MergeIntoSameRecord(BuffSustain& buff);
    std::int32_t Start(BuffBase& buff);
    void AnnounceLostShield();
    void BeforeAddBuff(BuffSustain& buff);
    void BeforeRemoveBuff(BuffSustain& buff);
    void Unindex(BuffSustain& buff);
    Buffs& ListFor(const BuffSustain& buff);
    void Update(Buffs& buffs);
    std::int64_t CurrentHpSN() const;

    BuffCarrier& _owner;
    std::uint32_t _clearCount = 0;  // tells an addition that its own side effects have cleared the container
    bool _isClearing = false;
    bool _isUpdating = false;
    Buffs _dispellable;
    Buffs _undispellable;
    std::vector<std::pair<std::int32_t, BuffSustain*>> _buffsByType;  // by the record id of their stacking policy
    std::array<Buffs, effectCount + 1> _specialBuffs;
};

}  // namespace rail::battle
