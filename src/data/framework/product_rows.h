#pragma once

#include <initializer_list>
#include <memory>
#include <type_traits>
#include <typeinfo>

#include "base/registry/class_slot.h"
#include "data/framework/product.h"

namespace rail {

class ClassRegistry;

struct ProductRow {
    const std::type_info& type;
    ClassSlot& slot;
    std::unique_ptr<Object> (*create)();  // null for an abstract class
};

void AddProductRows(ClassRegistry& classes, std::initializer_list<ProductRow> rows);

template <class T>
std::unique_ptr<Object> NewProduct() {
    return std::unique_ptr<Object>(new T());  // make_unique would instantiate a unique_ptr for every class
}

template <class T>
constexpr decltype(ProductRow::create) ProductCreator() {
    static_assert(std::is_base_of_v<Product, T>);
    if constexpr (std::is_abstract_v<T>) {
        return nullptr;
    } else {
        return NewProduct<T>;
    }
}

// Describes product classes that add no members for scripts, each under its C++ name without namespaces:
//
//     AddProducts<BuffTriggerBase, BuffTriggerKill, BuffStun>(classes);
//
// Throws for a class whose base isn't described yet.
template <class... T>
void AddProducts(ClassRegistry& classes) {
    AddProductRows(classes, {ProductRow{typeid(T), slotOf<T>, ProductCreator<T>()}...});
}

}  // namespace rail
