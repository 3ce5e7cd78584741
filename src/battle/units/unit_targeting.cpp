// A unit as others look for it: by its hit rectangle and by its tags.

#include <algorithm>

#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"

namespace rail::battle {

// A dead unit is never hit, not even by a forced search.
bool Unit::HitTest(std::int64_t iX_SN, std::int64_t iY_SN, std::int64_t iHalfWidth_SN, std::int64_t iHalfHeight_SN,
                   Enum_Unit::Side fromSide, bool isFindTarget, bool isForceSearch) const {
    if (!isAlive) return false;
    // `isCantBeHit` hides the unit from every test, `isInvisible` only from a search for targets,
    // so an area that strikes blindly still reaches an invisible unit. Neither hides it from its
    // own side.
    const bool isHidden = isCantBeHit || (isInvisible && isFindTarget);
    if (isHidden && fromSide != Side() && !isForceSearch) return false;
    return hitRect.Overlaps({iX_SN, iY_SN, iHalfWidth_SN, iHalfHeight_SN});
}

// The list keeps addresses of the caller's tags, so `fvo` must outlive its entries. Two records
// with the same tag id count as two entries, and removing one leaves the other.
void Unit::SetExtraTagList(TagList fvo, bool isAdd) {
    HOT_PATCH(Unit, SetExtraTagList, fvo, isAdd);
    for (const UnitTagFVO& tag : fvo) {
        if (!isAdd) {
            // A tag may be withheld when its source ends; left there, it would come back with the
            // next release.
            if (std::erase(extraTagList, &tag) == 0) std::erase(withheldTags, &tag);
        } else if (std::ranges::count(extraTagList, &tag) == 0) {
            extraTagList.push_back(&tag);
        }
    }
}

// Matches by id, unlike `SetExtraTagList`, so it moves equal tags from every source. With tags 1,
// 2, 3 and a list of 2, the partition gives 1, 3, 2 and the tail 2 moves over.
void Unit::WithholdTags(TagList list, bool isWithheld) {
    auto& from = isWithheld ? extraTagList : withheldTags;
    const auto isKept = [list](const UnitTagFVO* tag) {
        return std::ranges::find(list, tag->tagId, &UnitTagFVO::tagId) == list.end();
    };
    const auto moved = std::stable_partition(from.begin(), from.end(), isKept);
    auto& to = isWithheld ? withheldTags : extraTagList;
    // Copy before erasing, as `moved` points into `from`.
    to.insert(to.end(), moved, from.end());
    from.erase(moved, from.end());
}

bool Unit::TagFilter(TagList targetTagList, Enum_Buff::CheckTagType compareType) const {
    // An empty filter accepts every unit, even for `Wrong`.
    if (targetTagList.empty()) return true;
    const auto carries = [this](const UnitTagFVO& tag) {
        return std::ranges::any_of(extraTagList, [&](const UnitTagFVO* own) { return own->tagId == tag.tagId; });
    };
    switch (compareType) {
        case Enum_Buff::CheckTagType::Or: return std::ranges::any_of(targetTagList, carries);
        case Enum_Buff::CheckTagType::Wrong: return std::ranges::none_of(targetTagList, carries);
        case Enum_Buff::CheckTagType::And:
            // Against a unit with tags 1 and 2, a filter of 2 and 3 passes `Or` but fails `Wrong`
            // and `And`.
            return extraTagList.size() >= targetTagList.size() && std::ranges::all_of(targetTagList, carries);
    }
    return false;
}

}  // namespace rail::battle
