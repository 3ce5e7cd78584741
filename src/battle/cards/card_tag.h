#pragma once

#include <cstdint>
#include <vector>

namespace rail {
class CardTagFVO;
}

namespace rail::battle {

// A tag on a card. `CompareTool` takes lists of these as it takes the tag lists of records.
struct CardTag {
    CardTag(const CardTagFVO& from);

    struct {
        std::int32_t id;
    } tagId;
    // Tags are told apart by the record entry they came from, so a buff takes back only the tags it gave.
    const CardTagFVO* entry;
};

using CardTags = std::vector<CardTag>;

}  // namespace rail::battle
