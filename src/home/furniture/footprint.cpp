/*
 * Spawns the models a table row lists, measures them and writes whole-unit sizes back into the
 * same row. The models exist only while they are measured, one at a time.
 */
#include "home/furniture/footprint.h"

#include <cmath>

#include "base/text/number_text.h"
#include "engine/render/model_bounds.h"
#include "engine/scene/transform.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

namespace {

engine::Bounds MeasureListedModels(XmlElement list) {
    engine::Bounds all;
    for (XmlElement item = list.FirstChild(); item; item = item.Next()) {
        engine::GameObject& model = Spawn(item.Child("resPath").InnerText(), nullptr);
        model.GetTransform().SetPosition({});
        model.GetTransform().SetRotation({});
        const engine::Bounds box = engine::ModelBounds(model).value_or(engine::Bounds());
        engine::GameObject::DestroyImmediate(&model);
        // Zero width means nothing has been measured yet. Taking the first box whole keeps the
        // default box at the origin from stretching the result.
        if (all.extents.x == 0) all = box;
        all.Enclose(box);
    }
    return all;
}

// A model may overhang its cells by a tenth of a unit.
void WriteSize(XmlElement row, std::string_view column, float size) {
    XmlElement cell = row.Child(column);
    if (!cell) cell = row.Append(column);
    // For example, 2.05 becomes 2 and 2.2 becomes 3, while a tenth or less becomes 0.
    cell.SetText(ToText(std::max(0.0f, std::ceil(size - 0.1f))));
}

}  // namespace

void CountBoxSize(XmlElement row) {
    engine::Bounds models = MeasureListedModels(row.Child("resList"));
    const engine::Bounds base = MeasureListedModels(row.Child("baseResList"));
    WriteSize(row, "y", models.Size().y + base.Size().y);
    // The height must be written before this, because enclosing the base changes the box of the
    // models.
    models.Enclose(base);
    WriteSize(row, "x", models.Size().x);
    WriteSize(row, "z", models.Size().z);
}

}  // namespace rail::home
