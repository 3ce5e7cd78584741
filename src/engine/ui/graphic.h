#pragma once

#include <variant>
#include <vector>

#include "base/object/shared.h"
#include "engine/math/color.h"
#include "engine/math/rect.h"
#include "engine/render/material.h"
#include "engine/scene/behaviour.h"
#include "engine/ui/text/font.h"

namespace rail::engine {

class Camera;
class Canvas;
class RectTransform;

// The triangles of a widget.
struct WidgetMesh {
    struct Vertex {
        Vector3 position;
        Color color;
        Vector2 uv;
    };

    // A quad that doesn't show the widget's main texture, but a letter or a texture of its own.
    struct Inset {
        std::size_t firstCorner;
        std::variant<Letter, Shared<Texture2D>> shown;
    };

    void Clear();
    void Tint(const Color& factor);
    void AddQuad(const Rect& place, const Rect& uv, const Color& color);
    void AddInset(const Rect& place, const Rect& uv, const Color& color, std::variant<Letter, Shared<Texture2D>> shown);

    std::vector<Vertex> vertices;
    std::vector<int> corners;   // three indices per triangle
    std::vector<Inset> insets;  // in the order of their corners
};

// The base of widgets that draw in their rectangle.
class Graphic : public Behaviour {
public:
    RectTransform& Rectangle() const;  // throws InvalidOperationException if there is none
    Canvas* FindCanvas() const;        // the nearest enclosing one, or null

    Color GetColor() const { return _color; }
    void SetColor(Color color);
    Shared<Material> GetMaterial() const { return _material; }
    void SetMaterial(Shared<Material> material);
    virtual Shared<Texture> MainTexture() const { return nullptr; }

    // Marks the mesh for rebuilding before the next draw.
    void SetVerticesDirty() { _isMeshDirty = true; }
    const WidgetMesh& Mesh();

    // Whether a pointer inside the rectangle hits the widget. This is independent of the mesh: an empty one takes hits.
    virtual bool IsHitValid(Vector2 /*screen*/, const Camera* /*camera*/) const { return true; }

    bool raycastTarget = true;
    bool isMaskable = true;  // if false, masks don't clip it
    bool useLegacyMeshGeneration = false;

protected:
    virtual void FillMesh(WidgetMesh& mesh);  // in local space
    // Whether the mesh changes in every frame. If so, it is built only when a picture is drawn.
    virtual bool IsAnimated() const { return false; }

private:
    void PrepareDrawing() final {
        if (!IsAnimated()) Mesh();
    }

    Color _color = Color::white;
    Shared<Material> _material;
    WidgetMesh _mesh;
    Rect _meshPlace;
    bool _isMeshDirty = true;
};

}  // namespace rail::engine
