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
    static bool CardTagCompare(const Tags& tagList, int tagId) {
        return std::any_of(tagList.begin(), tagList.end(), [tagId](const auto& tag) { return tag.tagId.id == tagId; });
    }
    template <class Tags, class Tag>
    static bool CardTagCompare(const Tags& cardTagList, const Tag& targetTag, bool isReverse) {
        return CardTagCompare(cardTagList, targetTag.tagId.id) != isReverse;
    }
    template <class Tags, class Targets>
    static bool CardTagCompare(const Tags& sourcesTagList, const Targets& targetTagList, CheckTagType compareType,
                               bool isReverse = false) {
        if (targetTagList.empty()) return true;
        if (sourcesTagList.empty()) return false;  // a card without tags never matches, even when negated

        const auto passes = [&](const auto& target) { return CardTagCompare(sourcesTagList, target, isReverse); };
        if (compareType == CheckTagType::Wrong) return HasNone(sourcesTagList, targetTagList);
        if (compareType != CheckTagType::And) return std::any_of(targetTagList.begin(), targetTagList.end(), passes);
        if (targetTagList.size() > sourcesTagList.size() && !isReverse) return false;
        return std::all_of(targetTagList.begin(), targetTagList.end(), passes);
    }

    template <class Card, class Tags>
        requires requires(const Card& card) { card.TagList(); }
    static bool CardTagCompare(const Card& card, const Tags& tagList, CheckTagType compareType,
                               bool isReverse = false) {
        return CardTagCompare(card.TagList(), tagList, compareType, isReverse);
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
                           [&](const auto& target) { return CardTagCompare(unitTagList, target.tagId.id); });
    }

private:
    template <class Tags, class Targets>
    static bool HasNone(const Tags& tags, const Targets& targets) {
        return std::none_of(targets.begin(), targets.end(),
                            [&](const auto& target) { return CardTagCompare(tags, target.tagId.id); });
    }
};

}  // namespace rail::battle
