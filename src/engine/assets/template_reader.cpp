/*
 * Builds a hierarchy of game objects in two passes. `Make` creates the objects and components
 * recursively and records each in `_parts` with its tree and place. `Fill` then sets their fields
 * through the `ObjectReader` and clears the list, so it must follow `Make`, and the objects must
 * live until then, as the parts hold plain pointers.
 */
#include "engine/assets/template_reader.h"

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/registry/convert.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"

namespace rail::engine {

namespace {

// Takes a number as it is and looks up a name. An unknown name throws, which leaves the layer
// unchanged.
int LayerIn(const Value& given) {
    if (given.Kind() != ValueKind::Text) return ToNumber<int>(given);
    const int layer = Layers::Find(given.TextView());
    if (layer < 0) throw MissingKeyException("there is no layer " + std::string(given.TextView()));
    return layer;
}

}  // namespace

GameObject& TemplateReader::Make(const Value& tree, Scene& scene) {
    GameObject& root = GameObject::Create(TextIn(tree, "name"), scene);
    _reader.At(root.name, [&] { MakeParts(root, tree); });
    return root;
}

void TemplateReader::MakeParts(GameObject& object, const Value& tree) {
    _parts.push_back({.object = &object, .tree = tree, .place = _reader.Place()});
    for (const Value& component : ItemsOf(tree, "components")) {
        const std::string name = TextIn(component, "class");
        _reader.At(name.empty() ? ", a component" : " " + name, [&] { MakeComponent(object, component); });
    }
    // Children come after the components, since a RectTransform among those replaces the transform
    // that the children attach to.
    for (const Value& child : ItemsOf(tree, "children")) {
        const std::string name = TextIn(child, "name");
        _reader.At("/" + name, [&] { MakeParts(GameObject::Create(name, object.GetTransform()), child); });
    }
}

void TemplateReader::MakeComponent(GameObject& object, const Value& tree) {
    const std::string name = TextIn(tree, "class");
    if (name.empty()) throw FormatException("expected {\"class\": ...}, got " + Describe(tree));
    const Class& type = ClassRegistry::Get().Get(name);
    // A RectTransform replaces the plain transform.
    const bool isTransform = object.GetTransform().GetClass().IsA(type);
    // An object already has a transform, so naming a class that it fits reuses it instead of
    // adding another.
    Component& component = isTransform ? object.GetTransform() : object.AddComponent(type);
    // If the added component is now the object's transform, it has replaced the plain one. A
    // "layer" in the file still wins over "UI", because `Fill` sets it later.
    const bool isWidget = !isTransform && &component == &object.GetTransform();
    if (isWidget) object.layer = Layers::Find("UI");
    _parts.push_back({.object = &component, .tree = tree, .place = _reader.Place()});
}

void TemplateReader::Fill() {
    for (const Part& part : _parts) {
        // The place is stored in full, so this must run outside any other `At` for errors to show
        // the right location.
        _reader.At(part.place, [&] {
            if (auto* object = dynamic_cast<GameObject*>(part.object)) {
                FillGameObject(*object, part.tree);
            } else {
                _reader.Fill(*part.object, part.tree);
            }
        });
    }
    _parts.clear();
}

void TemplateReader::FillGameObject(GameObject& object, const Value& tree) {
    MembersOf(tree).Each([&](const Value& key, const Value& given) {
        const std::string name(key.TextView());
        // `Make` has already used these keys, and they aren't fields.
        if (name == "class" || name == "components" || name == "children") return;
        if (name == "active") {
            // Goes through `SetActive` instead of setting a field.
            _reader.At(".active", [&] { object.SetActive(ToNumber<bool>(given)); });
        } else if (name == "layer") {
            _reader.At(".layer", [&] { object.layer = LayerIn(given); });
        } else {
            _reader.FillField(object, name, given);
        }
    });
}

}  // namespace rail::engine
