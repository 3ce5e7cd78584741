#include "engine/ui/graphic.h"

#include <utility>

#include "base/error/exception.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/callback.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {

void WidgetMesh::Clear() {
    vertices.clear();
    corners.clear();
    insets.clear();
}

void WidgetMesh::Tint(const Color& factor) {
    for (Vertex& vertex : vertices) vertex.color = vertex.color * factor;
    for (Inset& inset : insets) {
        if (auto* letter = std::get_if<Letter>(&inset.shown)) letter->color = letter->color * factor;
    }
}

void WidgetMesh::AddQuad(const Rect& place, const Rect& uv, const Color& color) {
    const int first = static_cast<int>(vertices.size());
    const Vector2 low = place.Min(), high = place.Max(), uvLow = uv.Min(), uvHigh = uv.Max();
    vertices.push_back({{low.x, low.y, 0}, color, uvLow});
    vertices.push_back({{low.x, high.y, 0}, color, {uvLow.x, uvHigh.y}});
    vertices.push_back({{high.x, high.y, 0}, color, uvHigh});
    vertices.push_back({{high.x, low.y, 0}, color, {uvHigh.x, uvLow.y}});
    for (const int corner : {0, 1, 2, 2, 3, 0}) corners.push_back(first + corner);
}

void WidgetMesh::AddInset(const Rect& place, const Rect& uv, const Color& color,
                          std::variant<Letter, Shared<Texture2D>> shown) {
    insets.push_back({.firstCorner = corners.size(), .shown = std::move(shown)});
    AddQuad(place, uv, color);
}

RectTransform& Graphic::Rectangle() const {
    auto* rectangle = ComponentCast<RectTransform>(&GetTransform());
    if (rectangle == nullptr) throw InvalidOperationException(Owner().name.Str() + " has no rectangle to draw in");
    return *rectangle;
}

Canvas* Graphic::FindCanvas() const {
    for (const Transform* place = &GetTransform(); place != nullptr; place = place->Parent()) {
        if (auto* canvas = place->GetComponent<Canvas>()) return canvas;
    }
    return nullptr;
}

void Graphic::SetColor(Color color) {
    if (color == _color) return;
    _color = color;
    SetVerticesDirty();
}

void Graphic::SetMaterial(Shared<Material> material) { _material = std::move(material); }

const WidgetMesh& Graphic::Mesh() {
    const Rect place = Rectangle().GetRect();
    if (!_isMeshDirty && place == _meshPlace && !IsAnimated()) return _mesh;
    _isMeshDirty = false;
    _meshPlace = place;
    _mesh.Clear();
    Callback::Run([&] { FillMesh(_mesh); });
    return _mesh;
}

void Graphic::FillMesh(WidgetMesh& mesh) { mesh.AddQuad(Rectangle().GetRect(), {0, 0, 1, 1}, _color); }

}  // namespace rail::engine
