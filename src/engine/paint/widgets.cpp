/*
 * Finds the widgets that a camera or the screen's overlay shows, and paints them one at a time.
 * `PaintSearch` walks the canvases and keeps a stack of clips that grows and shrinks with the
 * masks it enters and leaves. A widget found on the way takes its own copy of the clip, along with
 * its tint and order, so `PaintWidget` can run later and in another sequence without the search.
 * Painting sets the raster's clip and then queues the widget's mesh on the stage.
 */
#include "engine/paint/widgets.h"

#include <algorithm>
#include <utility>

#include "engine/paint/letters.h"
#include "engine/scene/game_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/mask.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/selectable.h"
#include "engine/ui/widget_search.h"

namespace rail::engine {

namespace {

// The widgets that a camera shows; the screen's overlay for null.
class PaintSearch final : public WidgetSearch {
public:
    PaintSearch(const Stage& stage, const Camera* camera)
        : _stage(stage), _camera(camera), _clips{{.inside = stage.Area(), .holes = {}}} {}

    std::vector<SeenWidget> Run() {
        for (const Canvas* canvas : Canvases::Get().active) {
            // Only root canvases start a walk, so a nested canvas in the active list doesn't start
            // a second one.
            if (&canvas->Root() == canvas && Shows(*canvas)) Look(*canvas, _camera);
        }
        return std::move(_found);
    }

private:
    bool Shows(const Canvas& root) const {
        // A canvas in the world is open to any camera but not to the overlay. Others belong to
        // exactly their event camera, and to the overlay when that is null.
        return root.mode == CanvasMode::World ? _camera != nullptr : root.EventCamera() == _camera;
    }

    void Visit(GameObject& object, const Surroundings& around) override {
        if (_camera != nullptr && (_camera->cullingMask >> object.layer & 1) == 0) return;
        const auto* control = object.GetComponent<Selectable>();
        // The surrounding alpha changes only the opacity, whereas a control's tint may change the
        // colour as well.
        const Color tint = (control != nullptr ? control->Tint() : Color::white) * Color(1, 1, 1, around.alpha);
        for (const auto& component : object.Components()) {
            auto* graphic = ComponentCast<Graphic>(component.get());
            if (graphic == nullptr || !graphic->IsEnabled()) continue;
            _found.push_back({.order = around.order,
                              .graphic = graphic,
                              .tint = tint,
                              .clip = graphic->isMaskable ? _clips.back() : _clips.front()});
        }
    }

    bool EnterMask(const Mask& mask, const Surroundings&) override {
        Clip clip = _clips.back();
        if (const auto* rectangle = mask.GetComponent<RectTransform>()) {
            const Rect pixels = _stage.PixelsOf(rectangle->GetRect(), rectangle->LocalToWorld());
            if (mask.isInverted) {
                // An inverted mask hides what it covers, so it adds a hole and leaves `inside` as
                // it was.
                clip.holes.push_back(pixels);
            } else {
                // Nested masks can only narrow the view: 0 to 100 within 60 to 160 leaves 60 to
                // 100.
                clip.inside = Common(clip.inside, pixels);
            }
        }
        // Pushed even when the mask has no rectangle, so that the pop in `LeaveMask` always has
        // its counterpart.
        _clips.push_back(std::move(clip));
        return true;
    }

    void LeaveMask() override { _clips.pop_back(); }

    const Stage& _stage;
    const Camera* const _camera;
    std::vector<Clip> _clips;  // of the masks above the current object
    std::vector<SeenWidget> _found;
};

}  // namespace

std::vector<SeenWidget> FindWidgets(const Stage& stage, const Camera* camera) {
    return PaintSearch(stage, camera).Run();
}

void PaintWidget(Stage& stage, const SeenWidget& widget, const TextureSource& textures) {
    WidgetMesh mesh = widget.graphic->Mesh();
    mesh.Tint(widget.tint);
    // Must be set before anything is drawn, as the previous widget's clip is still in place.
    stage.GetRaster().clip = widget.clip;
    const Shared<Material> material = widget.graphic->GetMaterial();
    Shared<Texture> texture = widget.graphic->MainTexture();
    if (!texture && material) texture = material->MainTexture();
    const Texture2D* pixels = textures(texture.Get());
    // A widget without any texture goes on and is filled with plain colour.
    if (texture && pixels == nullptr) return;  // nothing has been drawn into it yet, as into a film's
    const Matrix4x4 toWorld = widget.graphic->GetTransform().LocalToWorld();
    if (material && !mesh.insets.empty()) {
        // Comes before the face colour is applied, so that colour tints only the letters and not
        // what lies behind them. It also has to be queued first to end up underneath.
        PaintBehindLetters(stage, mesh, toWorld, *material);
        if (material->Has("_FaceColor")) mesh.Tint(material->GetColor("_FaceColor"));
    }
    PaintMesh(stage, mesh, toWorld, {.texture = pixels});
}

}  // namespace rail::engine
