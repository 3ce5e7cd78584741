#pragma once

#include <vector>

#include "engine/assets/object_reader.h"

namespace rail::engine {

class Scene;
class Transform;

// Builds the objects of a template or scene file in a scene that isn't loaded yet:
//
//     {"name": "Signal", "layer": "Store", "active": false,
//      "components": [{"class": "Transform", "localPosition": [0, 3, 0]}, {"class": "Camera", "depth": 5}],
//      "children": [{"name": "Arm"}]}
//
// A widget (an object with a RectTransform) is on the layer "UI" unless it names another; other objects on "Default".
// All objects are created before any field is set, so references may point in any direction.
class TemplateReader {
public:
    explicit TemplateReader(ObjectReader& reader) : _reader(reader) {}

    GameObject& Make(const Value& tree, Scene& scene);
    void Fill();

private:
    void MakeParts(GameObject& object, const Value& tree);
    void MakeComponent(GameObject& object, const Value& tree);

    void FillGameObject(GameObject& object, const Value& tree);

    struct Part {
        Object* object;
        Value tree;
        std::string place;
    };

    ObjectReader& _reader;
    std::vector<Part> _parts;
};

}  // namespace rail::engine
