#pragma once

#include <cstdint>

#include "base/registry/convert.h"
#include "data/framework/product.h"

namespace rail {

// A weak reference to one use of a pooled product: null once the product has been recycled, even if it has been
// handed out again since.
template <class T>
class ProductUse {
public:
    ProductUse() = default;
    ProductUse(T* product) : _product(product) {
        if (product == nullptr) return;
        _frame = product->produceFrame;
        _index = product->produceIndex;
    }

    T* Get() const {
        const bool isSameUse = _product != nullptr && !_product->isRecycled && _product->produceFrame == _frame &&
                               _product->produceIndex == _index;
        return isSameUse ? _product : nullptr;
    }
    // The product whatever it is doing now, for what all its uses share, such as its record.
    T* Product() const { return _product; }

    friend bool operator==(const ProductUse&, const ProductUse&) = default;  // whether it is the same use

private:
    T* _product = nullptr;
    std::int32_t _frame = 0;
    std::int32_t _index = 0;
};

// Scripts may read the record of a product that has ended.
template <class T>
struct Convert<ProductUse<T>> : ConvertObject<T> {
    static Value Box(const ProductUse<T>& use) { return use.Product(); }
    static ProductUse<T> Unbox(const Value& value) { return ConvertObject<T>::Find(value); }
};

}  // namespace rail
