#include "data/framework/product_rows.h"

#include "base/registry/class_builder.h"
#include "base/registry/type_name.h"
#include "base/text/format.h"

namespace rail {

namespace {

// The nearest base that isn't a template such as `ProductOf`. Attaching to a class further up instead would
// silently hide that base's members from scripts.
const Class& DescribedBaseOf(ClassRegistry& classes, const std::type_info& type) {
    const std::type_info* base = FirstBaseOf(type);
    while (ReadableTypeName(base->name()).ends_with('>')) base = FirstBaseOf(*base);
    const Class& described = classes.ClassOf(*base);
    if (&described == &classes.ClassOf(*FirstBaseOf(*base))) {
        throw InvalidOperationException(Format("the product class {0} is registered before its base {1}",
                                               ReadableTypeName(type.name()), ReadableTypeName(base->name())));
    }
    return described;
}

class ProductClassBuilder : ClassBuilderBase {
public:
    static void Add(ClassRegistry& classes, const ProductRow& row) {
        const std::string qualified = ReadableTypeName(row.type.name());
        const std::string_view name = std::string_view(qualified).substr(qualified.rfind(':') + 1);
        const ClassSlot base{.cppName = "", .described = &DescribedBaseOf(classes, row.type)};
        ProductClassBuilder(AddClass(classes, name, row.type, row.slot, &base, Kind::Object)).SetCreate(row.create);
    }

private:
    using ClassBuilderBase::ClassBuilderBase;
};

}  // namespace

void AddProductRows(ClassRegistry& classes, std::initializer_list<ProductRow> rows) {
    for (const ProductRow& row : rows) ProductClassBuilder::Add(classes, row);
}

}  // namespace rail
