#pragma once

#include <array>
#include <vector>

#include "base/object/shared.h"
#include "engine/math/color.h"
#include "engine/math/rect.h"
#include "engine/render/material.h"
#include "engine/scene/behaviour.h"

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

    void Clear() { *this = {}; }
    void AddQuad(const Rect& place, const Rect& uv, const Color& color);

    std::vector<Vertex> vertices;
    std::vector<int> corners;  // three a triangle
};

// A widget that shows something in its rectangle.
class Graphic : public Behaviour {
public:
    RectTransform& Rectangle() const;  // throws InvalidOperation on an object without one
    Canvas* FindCanvas() const;        // the nearest above; null outside of any

    Color GetColor() const { return _color; }
    void SetColor(Color color);
    Shared<Material> GetMaterial() const { return _material; }
    void SetMaterial(Shared<Material> material);
    virtual Shared<Texture> MainTexture() const { return nullptr; }

    // Built anew when it is next drawn, after something that it shows has changed.
    void SetVerticesDirty() { _isMeshOld = true; }
    const WidgetMesh& Mesh();

    // Whether a pointer within the rectangle meets the widget. What is drawn doesn't matter: an empty mesh takes hits.
    virtual bool IsHitValid(Vector2 /*screen*/, const Camera* /*camera*/) const { return true; }

    bool raycastTarget = true;
    bool useLegacyMeshGeneration = false;

protected:
    virtual void FillMesh(WidgetMesh& mesh);  // in the rectangle's space

private:
    void PrepareDrawing() final { Mesh(); }

    Color _color = Color::white;
    Shared<Material> _material;
    WidgetMesh _mesh;
    Rect _meshPlace;
    bool _isMeshOld = true;
};

}  // namespace rail::engine
