/*
 * Turns each visible attachment of a skeleton into a quad, textured if it has a picture and plain
 * otherwise, tinted with the graphic's colour.
 */
#include "engine/ui/skeleton_graphic.h"

#include "engine/ui/image.h"

namespace rail::engine {

void AddFigure(WidgetMesh& mesh, const Skeleton& figure, const Color& tint) {
    for (const PosedAttachment& posed : figure.VisibleAttachments()) {
        const Sprite* picture = posed.attachment->sprite.Get();
        const Color color = posed.color * tint;
        if (picture != nullptr && picture->texture) {
            mesh.AddInset({}, TexturePartOf(picture), color, picture->texture);
        } else {
            mesh.AddQuad({}, {0, 0, 1, 1}, color);
        }
        // The quad was added with an empty rectangle, as attachments may be turned or skewed. Its
        // vertices are the last in the mesh and now get the posed corners.
        const auto quad = std::span(mesh.vertices).last(posed.corners.size());
        for (std::size_t i = 0; i < quad.size(); ++i) quad[i].position = posed.corners[i];
    }
}

void SkeletonGraphic::FillMesh(WidgetMesh& mesh) {
    if (const Skeleton* figure = player.Find()) AddFigure(mesh, *figure, GetColor());
}

}  // namespace rail::engine
