/*
 * Turns GC keys into the records that bundles store, and records into text for logs. A ResKey only
 * borrows its text, while a GCKeyStruct owns its name and refers to an object without keeping it
 * alive.
 */
#include "resources/loading/reference_key.h"

#include "data/framework/manager_base.h"
#include "data/framework/product.h"
#include "resources/loading/labelled_key.h"
#include "resources/loading/res_gc_key.h"

namespace rail {

namespace {

// The first match wins, so a Product or manager that is also a LabelledKey is still shown by its
// own text.
std::string TextOf(const Object& object) {
    const std::string text = object.ToText();
    if (dynamic_cast<const Product*>(&object) != nullptr) return "[Product]" + text;
    if (dynamic_cast<const ManagerBase*>(&object) != nullptr) return "[Manager]" + text;
    if (const auto* labelled = dynamic_cast<const LabelledKey*>(&object)) return labelled->KeyLabel();
    return "[object]" + text;
}

}  // namespace

// Empty text becomes a null name, because IsText tests for null. An empty name would make an
// object key look like a string key.
GCKeyStruct::GCKeyStruct(const ResKey& target, bool isHard)
    : name(target._text.empty() ? String() : String(target._text)), wr(target._object), menualReleaseOnly(isHard) {}

GCKeyStruct GCKeyStruct::Hard(std::string_view name) { return {name, true}; }

std::string GCKeyStruct::ToString() const {
    const std::string mark = menualReleaseOnly ? "【强】" : "";
    if (IsText()) return mark + name.Str();
    const Object* object = wr.Get();
    return mark + (object == nullptr ? "[WeakReference Released]" : TextOf(*object));
}

GCKeyStruct ResKey::ToRecord() const {
    // A key made from a record keeps that record's hard flag instead of asking the object again.
    if (_record != nullptr) return ToSoftRecord();
    const auto* key = dynamic_cast<const IResGCKey*>(_object.Get());
    return {*this, key != nullptr && key->isHardGCKey()};
}

}  // namespace rail
