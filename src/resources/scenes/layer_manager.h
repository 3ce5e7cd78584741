#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "data/framework/manager_base.h"
#include "records/enum_effect.h"

namespace rail {

class Product;

// Something that is drawn over or under others.
class ISetSortOrder {
public:
    virtual void SetSortOrder(std::int32_t order) = 0;  // the higher ones are drawn over the lower
    virtual float GetPositionZ() const = 0;

protected:
    ~ISetSortOrder() = default;
};

// Decides what is drawn over what. Each layer numbers its objects from a base of its own, the farthest first; at
// equal depth products come in the order they were made. Once per fixed step the layers that changed are sorted
// again.
class LayerManager : public ManagerBase {
public:
    using Enum_OrderType = Enum_Effect::Enum_OrderType;

    void Init() override;
    void InitParams() override;
    void Clear() override;

    // The object stays until it is removed, as often as it was added. There is nothing but these eight layers.
    void Add(ISetSortOrder& obj, Enum_OrderType type);
    void Remove(ISetSortOrder& obj, Enum_OrderType type);
    void Update();

private:
    struct Sorted {
        ISetSortOrder* object;
        const Product* product;  // the same if it is one
        float depth = 0;
    };
    struct Layer {
        std::vector<Sorted> objects;
        bool isDirty = true;
    };

    static int Compare(const Sorted& a, const Sorted& b);
    void SortOrder(std::vector<Sorted>& list, std::int32_t startIndex);

    std::array<Layer, 8> _layers;  // by type
    std::vector<Sorted> _merged;   // while sorting; kept for its memory
};

}  // namespace rail
