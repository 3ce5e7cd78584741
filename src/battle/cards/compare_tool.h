#pragma once

#include <algorithm>

#include "records/enum_buff.h"

namespace rail::battle {

// Matches cards and units by tags or hand position. A tag list is any list of records with a `tagId`. The compare type
// `Wrong` requires that none of the tags match.
class CompareTool {
public:
    using CheckTagType = Enum_Buff::CheckTagType;

    // Indices are zero-based. A negative target counts from the end: -1 is the last card.
    static constexpr bool CardHandIndexCompare(int handIndex, int handCardNum, int targetHandIndex) {
        return handIndex == (targetHandIndex < 0 ? handCardNum + targetHandIndex : targetHandIndex);
    }
    // Whether the card is within a range of `adjustHandNum` positions. A positive start counts from 1 at the left and
    // extends right; a negative one counts from -1 at the right and extends left.
    static constexpr bool CardHandIndexCompare(int handIndex, int handCardNum, int targetHandIndexStart,
                                               int adjustHandNum) {
        if (targetHandIndexStart == 0 || adjustHandNum == 0) return false;
        if (targetHandIndexStart > 0) {
            const int place = handIndex + 1;
            return place >= targetHandIndexStart && place <= targetHandIndexStart + adjustHandNum - 1;
        }
        const int place = handIndex - handCardNum;
        return place >= targetHandIndexStart - adjustHandNum + 1 && place <= targetHandIndexStart;
    }

    template <class Tags>
    static bool HasTag(const Tags& tags, int tagId) {
        return std::any_of(tags.begin(), tags.end(), [tagId](const auto& tag) { return tag.tagId.id == tagId; });
    }

    enum class Counted : bool { Present, Missing };
    // Compares the tags of a card, or a list of tags. With `Missing`, `And` wants all of the targets to be missing and
    // `Or` one of them.
    template <class Tagged, class Targets>
    static bool CardTagCompare(const Tagged& tagged, const Targets& targetTagList, CheckTagType compareType,
                               Counted counted = Counted::Present) {
        if constexpr (requires { tagged.TagList(); }) {
            return CardTagCompare(tagged.TagList(), targetTagList, compareType, counted);
        } else {
            if (targetTagList.empty()) return true;
            if (tagged.empty()) return false;  // a card without tags never matches
            if (compareType == CheckTagType::Wrong) return HasNone(tagged, targetTagList);

            const bool isPresent = counted == Counted::Present;
            const auto passes = [&](const auto& target) { return HasTag(tagged, target.tagId.id) == isPresent; };
            if (compareType != CheckTagType::And)
                return std::any_of(targetTagList.begin(), targetTagList.end(), passes);
            if (targetTagList.size() > tagged.size() && isPresent) return false;
            return std::all_of(targetTagList.begin(), targetTagList.end(), passes);
        }
    }
    template <class Card, class Unit>
    static bool CardOwnerCompare(const Card& card, const Unit& target) {
        return card.owner == &target;
    }

    template <class Tags>
    static bool CheckUnitTag(const Tags& targetTagList, const Tags& unitTagList, CheckTagType compareType) {
        if (targetTagList.empty()) return true;
        if (compareType == CheckTagType::Or) return !HasNone(unitTagList, targetTagList);
        if (compareType == CheckTagType::Wrong) return HasNone(unitTagList, targetTagList);
        if (compareType != CheckTagType::And || targetTagList.size() > unitTagList.size()) return false;
        return std::all_of(targetTagList.begin(), targetTagList.end(),
                           [&](const auto& target) { return HasTag(unitTagList, target.tagId.id); });
    }

private:
    template <class Tags, class Targets>
    static bool HasNone(const Tags& tags, const Targets& targets) {
        return std::none_of(targets.begin(), targets.end(),
                            [&](const auto& target) { return HasTag(tags, target.tagId.id); });
    }
};

}  // namespace rail::battle
