// How the unit manager narrows a list of candidates down to the targets of a skill.

#include <algorithm>
#include <cstdlib>
#include <functional>

#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

using Condition = Enum_Buff::Condition;

constexpr std::size_t defaultTargetCount = 99;

// No two units are equal in this order, so the result doesn't depend on the sorting algorithm.
template <class Key, class Before>
void SortUnits(UnitList& list, Key key, Before isBefore) {
    std::ranges::sort(list, [&](const Unit* a, const Unit* b) {
        const std::int64_t keyA = key(*a);
        const std::int64_t keyB = key(*b);
        // Equal keys put the lower birth number first in either direction. The comparison must be
        // strict, and a key must not change during the sort, because it is read again for each
        // comparison.
        return keyA == keyB ? a->birthNumber() < b->birthNumber() : isBefore(keyA, keyB);
    });
}

auto AttributeKey(AttributeName type) {
    return [type](const Unit& unit) { return unit.property().GetValueSN(type); };
}

auto BuffLevelKey(std::int32_t buffId) {
    return [buffId](const Unit& unit) { return unit.buffSystem().GetBuffLevel(buffId); };
}

// Unlike `GetHpPercentSN`, not 0 below one hit point.
std::int64_t HpRatio(const Unit& unit) {
    const Property& property = unit.property();
    return SafeMath::Division(property.GetValueSN(Attribute::CurrentHp), property.GetValueSN(Attribute::HpMax));
}

bool StandsIn(const Unit& unit, Enum_Unit::Stance row) {
    const std::int32_t line = unit.ca().line;
    switch (row) {
        case Enum_Unit::Stance::FrontRow: return line == 0 || line == 1;
        case Enum_Unit::Stance::MiddleRow: return line == 2;
        case Enum_Unit::Stance::BackRow: return line == 3;
        default: return true;
    }
}

void KeepByPosition(UnitList& list, Enum_Unit::Position position, std::int64_t x_SN) {
    const bool isNearest = position == Enum_Unit::Position::FrontPos;
    // The minmax below needs at least one element. A position that is neither front nor back
    // leaves the list as it is.
    if (list.empty() || (!isNearest && position != Enum_Unit::Position::BackPos)) return;
    const auto distance = [x_SN](const Unit* unit) { return std::abs(x_SN - unit->x_SN); };
    const auto [nearest, farthest] = std::ranges::minmax(list, {}, distance);
    const std::int64_t kept = distance(isNearest ? nearest : farthest);
    // Ties all stay. With x_SN 4 and units at 3, 5 and 9 the distances are 1, 1 and 5: the front
    // position keeps the first two, the back position the third.
    std::erase_if(list, [&](const Unit* unit) { return distance(unit) != kept; });
}

bool PassesBuffFilter(const Unit& unit, const TargetFilter& filter) {
    if (filter.buffTypeId > 0) return unit.buffSystem().GetBuffByBuffType(filter.buffTypeId) != nullptr;
    const BuffSustain* buff = unit.buffSystem().GetSpecifiedBuff(filter.buffId);
    switch (filter.buffJudgeType) {
        case Enum_Buff::JudgeType::Equal: return buff != nullptr && buff->Level == filter.buffLevel;
        case Enum_Buff::JudgeType::Greater: return buff != nullptr && buff->Level > filter.buffLevel;
        // A unit without the buff passes Less whatever the level asked for, but it never passes
        // Equal, not even with a buffLevel of 0.
        case Enum_Buff::JudgeType::Less: return buff == nullptr || buff->Level < filter.buffLevel;
        default: return false;
    }
}

// Sorts the candidates as the condition asks, and returns how many of them, from the first, meet it.
std::size_t SortByCondition(UnitList& list, const TargetFilter& filter) {
    const Condition condition = filter.condition;
    // The list keeps its incoming order here, which preserves an earlier sort by buff level.
    if (condition == Condition::All) return list.size();
    const bool isHighestFirst = condition == Condition::Max || condition == Condition::Greater;
    const bool isByValue = filter.numberType == NumType::Number;
    const bool isByRatio = filter.numberType == NumType::Percent;
    const auto isBefore = [=](std::int64_t a, std::int64_t b) { return isHighestFirst ? a > b : a < b; };

    if (condition == Condition::Max || condition == Condition::Min) {
        if (isByValue) {
            SortUnits(list, AttributeKey(filter.attType), isBefore);
        } else if (isByRatio && filter.numberSN == 0) {
            // Sorting by ratio ignores attType and requires a threshold of 0. Other combinations
            // fall through to a count of 0, which means no targets at all.
            SortUnits(list, HpRatio, isBefore);
        } else {
            return 0;
        }
        return list.size();
    }
    if (condition != Condition::Greater && condition != Condition::Less) return 0;

    // The order is by value even where ratios are compared, and the first miss ends the run.
    SortUnits(list, AttributeKey(filter.attType), isBefore);
    // As a threshold, a ratio is defined for current hit points only. Percent with another
    // attribute selects nobody.
    if (!isByValue && !(isByRatio && filter.attType == Attribute::CurrentHp)) return 0;
    // The sort has put the units that meet a value threshold in front. For Less with 50 and values
    // 20, 40, 50 and 70 the run ends at 50, since the comparison is strict, and the count is 2.
    const auto miss = std::ranges::find_if_not(list, [&](const Unit* unit) {
        return isBefore(isByValue ? unit->property().GetValueSN(filter.attType) : HpRatio(*unit), filter.numberSN);
    });
    return static_cast<std::size_t>(miss - list.begin());
}

void DropSurplus(UnitList& list, const TargetFilter& filter, const Unit* owner) {
    const std::size_t wanted =
        filter.targetCount > 0 ? static_cast<std::size_t>(filter.targetCount) : defaultTargetCount;
    // A list within the limit is returned in the order it arrived, without a sort by distance.
    if (list.size() <= wanted) return;
    if (!filter.isRandom) {
        // Without a condition the units farthest from the owner are the ones cut. With one, its
        // order already puts the best matches first and must not be disturbed.
        if (filter.condition == Condition::All) UnitManager::TargetSort(list, owner);
        list.resize(wanted);
    }
    // Runs only for a random choice, as the list has been cut to size otherwise. Five units with a
    // limit of two take three draws, and the survivors keep their relative order.
    while (list.size() > wanted) {
        list.erase(list.begin() + static_cast<std::ptrdiff_t>(SafeMath::RandomIndex(list.size())));
    }
}

}  // namespace

// The stance, position and aim filters erase from allTargetList itself, and the condition may
// reorder it, so the caller must pass a list it can spare. It must not be the same vector as
// resultList, which is cleared first.
void UnitManager::GetTargetList(UnitList& allTargetList, UnitList& resultList, const TargetFilter& filter,
                                std::int64_t tX_SN, const Unit* owner) {
    HOT_PATCH(UnitManager, GetTargetList, allTargetList, resultList, filter, tX_SN, owner);
    resultList.clear();
    // The row is filtered before the position, so the nearest unit is the nearest within that row
    // and not the nearest of all.
    std::erase_if(allTargetList, [&](const Unit* unit) { return !StandsIn(*unit, filter.filterStance); });
    KeepByPosition(allTargetList, filter.filterPos, tX_SN);
    if (filter.isAimSelf) {
        std::erase_if(allTargetList, [&](const Unit* unit) {
            return unit->controller == nullptr || unit->controller->Target() != owner;
        });
    }

    UnitList* candidates = &allTargetList;
    if (filter.buffTypeId > 0 || filter.buffId > 0) {
        // Buff filtering copies into a member list, which reuses its memory between calls and
        // leaves the units that fail in allTargetList.
        candidates = &_tempTargetList;
        candidates->clear();
        std::ranges::copy_if(allTargetList, std::back_inserter(*candidates),
                             [&](const Unit* unit) { return PassesBuffFilter(*unit, filter); });
    }
    // This order counts only under Condition::All. Other sorting conditions arrange the list anew
    // and break ties by birth number, so nothing of it remains.
    if (filter.buffTypeId < 1 && filter.buffId > 0) {
        if (filter.buffCondition == Condition::Greater) SortForMaxBuffLevel(*candidates, filter.buffId);
        if (filter.buffCondition == Condition::Less) SortForMinBuffLevel(*candidates, filter.buffId);
    }

    const std::size_t count = SortByCondition(*candidates, filter);
    // Tags are tested after the run has been measured, so a unit with the wrong tags is skipped
    // without ending it. The limit comes last, so such units take up no places.
    for (Unit* unit : std::span(*candidates).first(count)) {
        if (unit->TagFilter(filter.tagList, filter.compareType)) resultList.push_back(unit);
    }
    DropSurplus(resultList, filter, owner);
}

// Units with equal values go by birth number, not by their place in the list passed in. The same
// holds for the five sorts that follow.
void UnitManager::SortForMax(UnitList& list, AttributeName type) {
    SortUnits(list, AttributeKey(type), std::greater());
}

void UnitManager::SortForMin(UnitList& list, AttributeName type) { SortUnits(list, AttributeKey(type), std::less()); }

void UnitManager::SortForMaxHpPercent(UnitList& list) { SortUnits(list, HpRatio, std::greater()); }

void UnitManager::SortForMinHpPercent(UnitList& list) { SortUnits(list, HpRatio, std::less()); }

void UnitManager::SortForMaxBuffLevel(UnitList& list, std::int32_t buffId) {
    SortUnits(list, BuffLevelKey(buffId), std::greater());
}

void UnitManager::SortForMinBuffLevel(UnitList& list, std::int32_t buffId) {
    SortUnits(list, BuffLevelKey(buffId), std::less());
}

void UnitManager::TargetSort(UnitList& targetList, const Unit* owner) {
    if (owner == nullptr) return;
    const std::int64_t depthWeight = Peers().setting->findTargetZOffset;
    const auto distance = [&](const Unit* unit) {
        // Depth counts by its weight. With a weight of 2, a unit 4 away in x and 1 in z is at 6,
        // behind one that is 5 away in x alone.
        return std::abs(unit->x_SN - owner->x_SN) + depthWeight * std::abs(unit->z_SN - owner->z_SN);
    };
    // An insertion sort: stable like std::stable_sort, but without its allocation.
    for (auto next = targetList.begin(); next != targetList.end(); ++next) {
        // The search finds the first place behind equal distances, which keeps the sort stable.
        // For 2, 5, 7 and a next unit at 5 it finds the 7, and the rotation gives 2, 5, 5, 7. A
        // unit already in place is rotated onto itself.
        std::rotate(std::ranges::upper_bound(targetList.begin(), next, distance(*next), {}, distance), next, next + 1);
    }
}

}  // namespace rail::battle
