/*
 * Two constant tables are searched by linear scan with exact, case-sensitive matching. A missing
 * layer name gives -1, while both sorting lookups fall back to 0, the id and position of the
 * table's first row.
 */
#include "engine/scene/layers.h"

#include <algorithm>
#include <iterator>

namespace rail::engine {

namespace {

struct Layer {
    int number;
    std::string_view name;
};

constexpr Layer layers[] = {
    {.number = 0, .name = "Default"},       {.number = 5, .name = "UI"},     {.number = 20, .name = "BGTrain"},
    {.number = 21, .name = "OpaqueEffect"}, {.number = 22, .name = "Store"},
};

struct SortingLayer {
    int id;
    std::string_view name;
};

// Back to front.
constexpr SortingLayer sortingLayers[] = {
    {.id = 0, .name = "Default"},
};

}  // namespace

int Layers::Find(std::string_view name) {
    const auto* found = std::ranges::find(layers, name, &Layer::name);
    return found == std::end(layers) ? -1 : found->number;
}

int SortingLayers::IdOf(std::string_view name) {
    const auto* found = std::ranges::find(sortingLayers, name, &SortingLayer::name);
    return found == std::end(sortingLayers) ? 0 : found->id;
}

// The result is the position in the table, not the id, so the row order of `sortingLayers` alone
// decides what draws in front.
int SortingLayers::OrderOf(int id) {
    const auto* found = std::ranges::find(sortingLayers, id, &SortingLayer::id);
    return found == std::end(sortingLayers) ? 0 : static_cast<int>(found - std::begin(sortingLayers));
}

}  // namespace rail::engine
