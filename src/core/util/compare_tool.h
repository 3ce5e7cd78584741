#pragma once

#include <algorithm>
#include <string_view>
#include <vector>

namespace rail {

// Whether a card or unit qualifies, by its tags or its place in the hand. Lists of tags are lists of
// any records with a `tagId`; a compare type is "And", "Or" or "Wrong", which asks for none of the tags.
class CompareTool {
public:
    // Places count from 0. A negative target counts from the end: -1 is the last card.
    static constexpr bool CardHandIndexCompare(int handIndex, int handCardNum, int targetHandIndex) {
        return handIndex == (targetHandIndex < 0 ? handCardNum + targetHandIndex : targetHandIndex);
    }
    // Whether the card lies in a run of `adjustHandNum` places. The start counts from 1 at the left, and then the
    // run goes right, or from -1 at the right, and then it goes left.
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

    template <class Tag>
    static bool CardTagCompare(const std::vector<Tag>& tagList, int tagId) {
        return std::ranges::any_of(tagList, [tagId](const Tag& tag) { return tag.tagId.id == tagId; });
    }
    template <class Tag>
    static bool CardTagCompare(const std::vector<Tag>& cardTagList, const Tag& targetTag, bool isReverse) {
        return CardTagCompare(cardTagList, targetTag.tagId.id) != isReverse;
    }
    template <class Tag>
    static bool CardTagCompare(const std::vector<Tag>& sourcesTagList, const std::vector<Tag>& targetTagList,
                               std::string_view compareType, bool isReverse) {
        if (targetTagList.empty()) return true;
        if (sourcesTagList.empty()) return false;  // in reverse too: a card without tags never qualifies

        const auto passes = [&](const Tag& target) { return CardTagCompare(sourcesTagList, target, isReverse); };
        if (compareType == "Wrong") return HasNone(sourcesTagList, targetTagList);
        if (compareType != "And") return std::ranges::any_of(targetTagList, passes);
        if (targetTagList.size() > sourcesTagList.size() && !isReverse) return false;
        return std::ranges::all_of(targetTagList, passes);
    }

    template <class Tag>
    static bool CheckUnitTag(const std::vector<Tag>& targetTagList, const std::vector<Tag>& unitTagList,
                             std::string_view compareType) {
        if (targetTagList.empty()) return true;
        if (compareType == "Or") return !HasNone(unitTagList, targetTagList);
        if (compareType == "Wrong") return HasNone(unitTagList, targetTagList);
        if (compareType != "And" || targetTagList.size() > unitTagList.size()) return false;
        return std::ranges::all_of(targetTagList,
                                   [&](const Tag& target) { return CardTagCompare(unitTagList, target.tagId.id); });
    }

private:
    template <class Tag>
    static bool HasNone(const std::vector<Tag>& tags, const std::vector<Tag>& targets) {
        return std::ranges::none_of(targets, [&](const Tag& target) { return CardTagCompare(tags, target.tagId.id); });
    }
};

}  // namespace rail
