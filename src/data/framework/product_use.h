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
    ProductUse(T* product) : _product(product), _use(product == nullptr ? 0 : product->useNumber()) {}

    T* Get() const { return _product != nullptr && !_product->isRecycled ? Readable() : nullptr; }
    // Null only once the product has been reused. The battle still reads the last position of units that have left it.
    T* Readable() const { return _product != nullptr && _product->useNumber() == _use ? _product : nullptr; }
    // The product even if it has been reused. Only for what all its uses have in common, such as its record.
    T* Product() const { return _product; }

    friend bool operator==(const ProductUse&, const ProductUse&) = default;  // whether it is the same use

private:
    T* _product = nullptr;
    std::int32_t _use = 0;
};

// Scripts may read the record of a product that has ended.
template <class T>
struct Convert<ProductUse<T>> : ConvertObject<T> {
    static Value Box(const ProductUse<T>& use) { return use.Product(); }
    static ProductUse<T> Unbox(const Value& value) { return ConvertObject<T>::Find(value); }
};

}  // namespace rail
