#include "resources/loading/reference_key.h"

#include "data/framework/manager_base.h"
#include "data/framework/product.h"
#include "resources/loading/res_gc_key.h"

namespace rail {

namespace {

std::string_view KindOf(const Object& object) {
    if (dynamic_cast<const Product*>(&object) != nullptr) return "[Product]";
    if (dynamic_cast<const ManagerBase*>(&object) != nullptr) return "[Manager]";
    return "[object]";
}

}  // namespace

GCKeyStruct::GCKeyStruct(const ResKey& target, bool isHard)
    : name(target._text.empty() ? String() : String(target._text)), wr(target._object), menualReleaseOnly(isHard) {}

std::string GCKeyStruct::ToString() const {
    const std::string mark = menualReleaseOnly ? "【强】" : "";
    if (IsText()) return mark + name.Str();
    const Object* object = wr.Get();
    return mark + (object == nullptr ? "[WeakReference Released]" : std::string(KindOf(*object)) + object->ToText());
}

GCKeyStruct ResKey::ToRecord() const {
    if (_record != nullptr) return ToSoftRecord();
    const auto* key = dynamic_cast<const IResGCKey*>(_object.Get());
    return {*this, key != nullptr && key->isHardGCKey()};
}

}  // namespace rail
