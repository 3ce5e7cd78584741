/*
 * Clones a tree in two passes that share the map `_copies`. CopyObjects creates the objects and
 * components and records which copy belongs to which original, then CopyFields sets the members.
 * The passes can't be merged, because a component may refer to something further on in the tree
 * whose copy wouldn't exist yet. Use a new instance for each copy: the map keeps its entries, and
 * emplace doesn't replace them.
 */
#include "engine/scene/tree_copy.h"

#include <typeinfo>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/registry/type_name.h"
#include "base/value/collection.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::engine {

std::unique_ptr<GameObject> TreeCopy::Copy(const GameObject& original) {
    std::unique_ptr<GameObject> copy = CopyObjects(original);
    CopyFields(original);
    return copy;
}

std::unique_ptr<GameObject> TreeCopy::CopyObjects(const GameObject& original) {
    std::unique_ptr<GameObject> copy(new GameObject(original.name));
    copy->tag = original.tag;
    copy->layer = original.layer;
    copy->hideFlags = original.hideFlags;
    copy->_isActive = original._isActive;
    _copies.emplace(&original, copy.get());
    for (const auto& component : original._components) {
        const Component& kind = *component;
        // The new object already has a plain Transform, so that one is only recorded. A subclass
        // of Transform fails this exact comparison and is created below.
        if (typeid(kind) == typeid(Transform)) {
            _copies.emplace(component.get(), copy->_transform);
            continue;
        }
        std::unique_ptr<Object> made = component->GetClass().Create();
        // An unregistered class reports its base class, so the copy would be sliced.
        const Object& wanted = *component;
        const Object& got = *made;
        if (typeid(wanted) != typeid(got)) {
            throw InvalidOperationException(original.name.Str() + " can't be copied: the class registry lacks its " +
                                            ReadableTypeName(typeid(wanted).name()));
        }
        _copies.emplace(component.get(), made.get());
        // The cast holds because the type check above proved that the copy has the same class as
        // the original component.
        copy->AddComponent(std::unique_ptr<Component>(static_cast<Component*>(made.release())));
    }
    for (const auto& child : original._transform->_children) copy->_transform->Add(CopyObjects(*child));
    return copy;
}

void TreeCopy::CopyFields(const GameObject& original) {
    for (const auto& component : original._components) {
        CopyFields(*component, *_copies.at(component.get()), component->GetClass());
    }
    for (const auto& child : original._transform->_children) CopyFields(*child);
}

void TreeCopy::CopyFields(const Object& original, Object& copy, const Class& type) {
    // Base members are set first, so setters of a derived class find them in place.
    if (type.Base() != nullptr) CopyFields(original, copy, *type.Base());
    for (const Field* field : type.Fields()) {
        // Skipped members keep the values they got when the copy was created.
        if (!field->isStored || field->type->kind == ValueKind::Callable) continue;
        field->Set(&copy, Relink(field->Get(&original), *field->type));
    }
}

Value TreeCopy::Relink(Value value, const Type& type) const {
    // Tested before `element`, because a map type has both.
    if (type.key != nullptr) {
        for (auto& [key, item] : static_cast<ValueMap*>(value.GetObject())->items) {
            key = Relink(key, *type.key);
            item = Relink(item, *type.element);
        }
    } else if (type.element != nullptr) {
        for (Value& item : static_cast<ValueList*>(value.GetObject())->items) item = Relink(item, *type.element);
    } else if (type.kind == ValueKind::Struct) {
        void* content = SelfOf(value);
        for (const Field* field : ClassIn(*type.slot).Fields()) {
            // Relies on the order of ValueKind: kinds before Object hold no references and need no
            // relinking.
            const bool mayLink = field->type->kind >= ValueKind::Object && field->type->kind != ValueKind::Callable;
            if (field->isStored && mayLink) field->Set(content, Relink(field->Get(content), *field->type));
        }
    } else if (const Object* object = value.GetObject()) {
        // Only objects of the copied tree are in the map. For others, the copy refers to the same
        // object as the original.
        const auto found = _copies.find(object);
        if (found != _copies.end()) return found->second;
    }
    return value;
}

}  // namespace rail::engine
