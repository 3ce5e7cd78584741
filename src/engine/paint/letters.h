#pragma once

#include "engine/paint/stage.h"

namespace rail::engine {

// Draws a widget's or a text's mesh. Letters are drawn anew for the size that they have on the picture, so they are
// always sharp.
void PaintMesh(Stage& stage, const WidgetMesh& mesh, const Matrix4x4& toWorld, const Brush& brush);

// Draws the shadow and the outline that a text's material asks for.
void PaintBehindLetters(Stage& stage, const WidgetMesh& mesh, const Matrix4x4& toWorld, const Material& material);

}  // namespace rail::engine
