#include "devtools/dump/type_gc_tree_dump_command.h"

#include <deque>
#include <functional>
#include <unordered_set>

#include "base/registry/class_registry.h"
#include "base/text/format.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail {

namespace {

using Visit = std::function<void(const std::string& step, const Value& to)>;

// What these own isn't in registered members.
void EachOwnedBy(Object& object, const Visit& visit) {
    if (const auto* bus = dynamic_cast<const CBus*>(&object)) {
        for (const std::string& name : bus->ManagerNames()) visit("." + name, bus->GetManager(name));
        for (const std::string& name : bus->factoryNameList()) visit("." + name, bus->FindFactory(name));
    } else if (const auto* factory = dynamic_cast<const FactoryBase*>(&object)) {
        std::size_t index = 0;
        for (Product* product : factory->productList()) visit(Format(".productList[{0}]", index++), product);
    } else if (const auto* gameObject = dynamic_cast<const engine::GameObject*>(&object)) {
        for (const auto& component : gameObject->Components()) {
            visit(Format(".{0}", component->GetClass().ShortName()), component.get());
        }
        const engine::Transform& transform = gameObject->GetTransform();
        for (int i = 0; i < transform.ChildCount(); ++i) {
            engine::GameObject& child = transform.GetChild(i).Owner();
            visit("/" + child.name.Str(), &child);
        }
    }
}

void EachReferenceOf(Object& object, const Visit& visit) {
    EachOwnedBy(object, visit);
    if (const auto* collection = dynamic_cast<const Collection*>(&object)) {
        collection->Each([&](const Value& key, const Value& item) {
            if (item.GetObject() != nullptr) visit(Format("[{0}]", TextOf(key)), item);
        });
    }
    for (const Class* type = &object.GetClass(); type != nullptr && !type->IsStruct(); type = type->Base()) {
        for (const Field* field : type->Fields()) {
            if (field->isStatic || field->getter != nullptr || field->type->kind != ValueKind::Object) continue;
            visit("." + field->name, field->Get(&object));
        }
    }
}

}  // namespace

std::vector<std::string> TypeGCTreeDumpCommand::Execute(std::span<const Value> roots, const Class* focusType) {
    *this = {};
    struct Found {
        Value value;  // keeps converted containers alive, so that no address is seen twice
        std::string path;
    };
    std::deque<Found> found;
    std::unordered_set<const Object*> seen;
    const auto reach = [&](const std::string& path, const Value& value) {
        if (value.Kind() != ValueKind::Object) return;
        const std::string_view type = value.GetObject()->GetClass().Name();
        ++quoteCalculator[type];
        if (!seen.insert(value.GetObject()).second) return;
        ++instanceCalculator[type];
        found.push_back({.value = value, .path = path.empty() ? std::string(type) : path});
    };
    for (const Value& root : roots) reach("", root);

    std::vector<std::string> lines;
    for (std::size_t i = 0; i < found.size(); ++i) {
        Object& object = *found[i].value.GetObject();
        const std::string& path = found[i].path;
        if (focusType != nullptr && object.GetClass().IsA(*focusType)) lines.push_back(path);
        try {
            EachReferenceOf(object, [&](const std::string& step, const Value& to) { reach(path + step, to); });
        } catch (const Exception& failure) {
            error += Format("{0}: {1}\n", path, failure.Message());
        }
    }
    return lines;
}

std::vector<std::string> TypeGCTreeDumpCommand::Execute(std::span<const Value> roots, std::string_view focusTypeName) {
    const Class* type = ClassRegistry::Get().Find(focusTypeName);
    std::vector<std::string> lines = Execute(roots, type);
    if (type == nullptr) error += Format("there is no class {0}\n", focusTypeName);
    return lines;
}

}  // namespace rail
