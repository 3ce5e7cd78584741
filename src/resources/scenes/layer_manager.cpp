/*
 * Keeps a list of objects per layer and turns their depths into consecutive draw orders. Adding
 * and removing just edit a list and mark its layer dirty; the work happens in `Update`, which
 * sorts the dirty layers and numbers their objects from the layer's base. Entries that were
 * removed or whose object was destroyed stay in the list until that sort drops them.
 */
#include "resources/scenes/layer_manager.h"

#include <algorithm>

#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/product.h"

namespace rail {

namespace {

using OrderType = Enum_Effect::Enum_OrderType;

// A null `startIndex` means that the layer counts from 0 instead of from a setting.
struct LayerRow {
    OrderType type;
    std::int32_t GameSetting::*startIndex;
};
// In numbering order. For an object in two layers, the later one wins.
constexpr LayerRow layerRows[] = {
    {OrderType::Battle, &GameSetting::effectViewStartIndex},
    {OrderType::UI, nullptr},
    {OrderType::Ground, &GameSetting::effectGroundStartIndex},
    {OrderType::Top, &GameSetting::effectTopStartIndex},
    {OrderType::EffectShineBehind, &GameSetting::effectShineBehind},
    {OrderType::EffectShineTop, &GameSetting::effectShineTopIndex},
    {OrderType::AboveEffectShine, &GameSetting::effectAboveShineIndex},
    {OrderType::HitEffectLayer, &GameSetting::hitEffectStartIndex},
};

// The enum value is the index into the layers. Callers check it against the array size, which also
// rejects a negative value, as that becomes a huge number here.
constexpr std::size_t PlaceOf(OrderType type) { return static_cast<std::size_t>(type); }

}  // namespace

void LayerManager::Init() {
    HOT_PATCH(LayerManager, Init);
    ManagerBase::Init();
    // New layers start out dirty, so the next update visits each of them.
    _layers = {};
}

void LayerManager::InitParams() {
    HOT_PATCH(LayerManager, InitParams);
    ManagerBase::InitParams();
    OEF::Instance().AddUnscalable(*this, {"LayerManager", [this] { Update(); }});
}

void LayerManager::Clear() {
    for (Layer& layer : _layers) layer.objects.clear();
    ManagerBase::Clear();
}

void LayerManager::Add(ISetSortOrder& obj, Enum_OrderType type) {
    HOT_PATCH(LayerManager, Add, obj, type);
    if (PlaceOf(type) >= _layers.size()) return;
    Layer& layer = _layers[PlaceOf(type)];
    // The casts are made once here, so that sorting needn't repeat them. Either one gives null if
    // the object isn't of that type.
    layer.objects.push_back(
        {.object = &obj, .product = dynamic_cast<const Product*>(&obj), .link = dynamic_cast<Object*>(&obj)});
    layer.isDirty = true;
}

void LayerManager::Remove(ISetSortOrder& obj, Enum_OrderType type) {
    HOT_PATCH(LayerManager, Remove, obj, type);
    if (PlaceOf(type) >= _layers.size()) return;
    Layer& layer = _layers[PlaceOf(type)];
    const auto found = std::ranges::find(layer.objects, &obj, &Sorted::object);
    // An object added twice has two entries, and this clears the first that is still set. The next
    // call then finds the other.
    if (found != layer.objects.end()) found->object = nullptr;
    layer.isDirty = true;
}

void LayerManager::Update() {
    HOT_PATCH(LayerManager, Update);
    const GameSetting& setting = GameSetting::Instance();
    for (const LayerRow& row : layerRows) {
        Layer& layer = _layers[PlaceOf(row.type)];
        if (!layer.isDirty) continue;
        layer.isDirty = row.type == OrderType::UI;  // widgets move without notifying us
        SortOrder(layer.objects, row.startIndex == nullptr ? 0 : setting.*row.startIndex);
    }
}

std::vector<ISetSortOrder*> LayerManager::GetList(Enum_OrderType type) const {
    std::vector<ISetSortOrder*> list;
    if (PlaceOf(type) >= _layers.size()) return list;
    for (const Sorted& sorted : _layers[PlaceOf(type)].objects) {
        if (!sorted.IsGone()) list.push_back(sorted.object);
    }
    return list;
}

int LayerManager::Compare(const Sorted& a, const Sorted& b) {
    // A negative result puts `a` first, so depth 5 comes before depth 2. A NaN differs from
    // itself, so the extra tests send such a depth on to the creation order.
    if (a.depth != b.depth && a.depth == a.depth && b.depth == b.depth) return a.depth > b.depth ? -1 : 1;
    if (a.product == nullptr || b.product == nullptr) return 0;
    // Frames are compared first and the index decides within a frame: (10, 3) comes before (11,
    // 0).
    const auto place = [](const Product& product) { return std::pair(product.produceFrame, product.produceIndex); };
    const auto order = place(*a.product) <=> place(*b.product);
    return order < 0 ? -1 : order > 0 ? 1 : 0;
}

// A non-product compares equal to everything at its depth, so this isn't a strict weak order and `std::sort` could read
// out of bounds. A merge sort is safe with any comparison, and stable.
void LayerManager::SortOrder(std::vector<Sorted>& list, std::int32_t startIndex) {
    // This has to come first, because the next step calls each remaining object.
    std::erase_if(list, [](const Sorted& sorted) { return sorted.IsGone(); });
    // Depths are read once, so that all comparisons of this sort see the same values.
    for (Sorted& sorted : list) sorted.depth = sorted.object->GetPositionZ();
    const auto goesBefore = [](const Sorted& a, const Sorted& b) { return Compare(a, b) < 0; };
    const bool isSorted = std::adjacent_find(list.begin(), list.end(), [&](const Sorted& a, const Sorted& b) {
                              return goesBefore(b, a);
                          }) == list.end();
    // Merges runs of 1, 2, 4 and so on. With five objects at width 2, the first pair of runs is
    // 0-1 and 2-3; object 4 has no partner, since `middle` and `end` are both clamped to 5, and is
    // copied as it is.
    for (std::size_t width = 1; !isSorted && width < list.size(); width *= 2) {
        _merged.clear();
        for (std::size_t first = 0; first < list.size(); first += 2 * width) {
            const std::size_t middle = std::min(first + width, list.size()),
                              end = std::min(middle + width, list.size());
            std::size_t left = first, right = middle;
            while (left < middle || right < end) {
                // The right run gives way on a tie, which is what keeps the sort stable.
                const bool takesRight = left == middle || (right < end && goesBefore(list[right], list[left]));
                _merged.push_back(list[takesRight ? right++ : left++]);
            }
        }
        list.swap(_merged);
    }
    // With base 100, three objects get 100, 101 and 102, the farthest one the lowest.
    for (const Sorted& sorted : list) sorted.object->SetSortOrder(startIndex++);
}

}  // namespace rail
