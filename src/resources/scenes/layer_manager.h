#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"
#include "records/enum_effect.h"

namespace rail {

class Product;

// An object with a draw order.
class ISetSortOrder {
public:
    virtual void SetSortOrder(std::int32_t order) = 0;  // higher is drawn on top
    virtual float GetPositionZ() const = 0;

protected:
    ~ISetSortOrder() = default;
};

// Assigns draw orders. Each layer numbers its objects from its own base, farthest first; products at equal depth are
// ordered by creation. Changed layers are re-sorted once per fixed step.
class LayerManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "LayerManager";
    using Enum_OrderType = Enum_Effect::Enum_OrderType;

    void Init() override;
    void InitParams() override;
    void Clear() override;

    // Each `Add` needs its own `Remove`. Only the eight defined layers exist.
    void Add(ISetSortOrder& obj, Enum_OrderType type);
    void Remove(ISetSortOrder& obj, Enum_OrderType type);
    void Update();

    std::vector<ISetSortOrder*> GetList(Enum_OrderType type) const;  // in the order of the last sort

private:
    struct Sorted {
        ISetSortOrder* object;   // null once removed, until the next sort
        const Product* product;  // the same object, if it is a product
        Ref<Object> link;        // the same object, if it is an `Object`: scripts may destroy one without removing it
        float depth = 0;

        bool IsGone() const { return object == nullptr || (link.WasSet() && !link); }
    };
    struct Layer {
        std::vector<Sorted> objects;
        bool isDirty = true;
    };

    static int Compare(const Sorted& a, const Sorted& b);
    void SortOrder(std::vector<Sorted>& list, std::int32_t startIndex);

    std::array<Layer, 8> _layers;  // by type
    std::vector<Sorted> _merged;   // scratch list; a member to reuse the capacity
};

}  // namespace rail
