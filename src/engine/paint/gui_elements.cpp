/*
 * Paints the elements of the immediate-mode interface in list order, later ones over earlier ones.
 * `GuiPainter` keeps a stack of open groups, in which an element's depth selects the offset and
 * the clip that apply to it. Areas, clips and scroll views push a group for the elements that
 * follow; labels, buttons and text fields become a mesh of an optional box and letters.
 */
#include "engine/paint/gui_elements.h"

#include <vector>

#include "engine/paint/letters.h"
#include "engine/ui/gui.h"
#include "engine/ui/text/label.h"
#include "engine/ui/text/text_layout.h"

namespace rail::engine {

namespace {

// What an open group does to the elements in it.
struct Surroundings {
    Vector2 origin;
    Clip clip;
};

// The elements' coordinates count from the top, a picture's from the bottom.
class GuiPainter {
public:
    GuiPainter(Raster& raster, const Rect& screen)
        : _stage(raster, screen),
          _turned(Matrix4x4::Translate({0, screen.height, 0}) * Matrix4x4::Scale({1, -1, 1})),
          _height(screen.height),
          _groups{{.origin = {}, .clip = {.inside = screen, .holes = {}}}} {}

    void Paint(const GuiElement& element) {
        // Closes the groups that have ended: after an element of depth 3, one of depth 1 cuts the
        // stack to two entries. The first entry, the whole screen, always remains. If entries are
        // missing, copies of the innermost group fill the gap.
        _groups.resize(static_cast<std::size_t>(element.depth) + 1, _groups.back());
        // A copy, because pushing a group below may move the stack's memory.
        const Surroundings around = _groups.back();
        const Rect place{element.place.x + around.origin.x, element.place.y + around.origin.y, element.place.width,
                         element.place.height};
        // The matrix is meant for coordinates from the top, while the mesh counts from the bottom.
        // So points are turned over, transformed and turned back.
        const Matrix4x4 toWorld = _turned * element.matrix * _turned;
        // The lower edge from the bottom: on a screen 600 high, an element at y 100 with height 50
        // starts at 600 - 100 - 50 = 450.
        const Rect upright{place.x, _height - place.y - place.height, place.width, place.height};
        switch (element.kind) {
            case GuiElementKind::Label:
            case GuiElementKind::Button:
            case GuiElementKind::TextField: {
                _stage.GetRaster().clip = around.clip;
                PaintMesh(_stage, MeshOf(element, upright), toWorld, {});
                return;
            }
            case GuiElementKind::Area:
            case GuiElementKind::Clip:
                _groups.push_back({.origin = place.Min(), .clip = around.clip});
                // A group can only narrow the clip of the one around it.
                _groups.back().clip.inside = Common(around.clip.inside, _stage.PixelsOf(upright, toWorld));
                return;
            case GuiElementKind::ScrollView:
                // The place of a scroll view is subtracted: a y of 40 moves its contents up by 40.
                // The clip stays that of the surrounding group.
                _groups.push_back({.origin = around.origin - element.place.Min(), .clip = around.clip});
                return;
            default: return;
        }
    }

private:
    static WidgetMesh MeshOf(const GuiElement& element, const Rect& place) {
        constexpr Color buttonColor{0.3f, 0.3f, 0.35f, 1}, fieldColor{0.15f, 0.15f, 0.15f, 1};
        WidgetMesh mesh;
        const bool isButton = element.kind == GuiElementKind::Button;
        if (element.kind != GuiElementKind::Label) {
            mesh.AddQuad(place, {}, (isButton ? buttonColor : fieldColor) * element.backgroundColor);
        }
        TextSettings settings{.alignment = element.style->alignment, .truncates = true};
        settings.style.color = element.textColor;
        // A font size of 0 keeps the default of the text settings.
        if (element.style->fontSize > 0) settings.style.size = static_cast<float>(element.style->fontSize);
        for (const TextLayout::Glyph& glyph : LayOutText(element.text, settings, place).glyphs) {
            if (glyph.place.width > 0) AddLetter(mesh, glyph);
        }
        return mesh;
    }

    Stage _stage;
    // Maps y to height - y and is its own inverse: at height 600, 100 becomes 500 and 500 becomes
    // 100 again.
    const Matrix4x4 _turned;
    const float _height;
    std::vector<Surroundings> _groups;  // by depth
};

}  // namespace

void PaintGui(Raster& raster, const Rect& screen) {
    GuiPainter painter(raster, screen);
    for (const GuiElement& element : Gui::Get().Elements()) painter.Paint(element);
}

}  // namespace rail::engine
