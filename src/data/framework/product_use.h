#pragma once

#include <cstdint>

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

private:
    T* _product = nullptr;
    std::int32_t _frame = 0;
    std::int32_t _index = 0;
};

}  // namespace rail
