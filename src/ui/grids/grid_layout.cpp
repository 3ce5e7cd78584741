/*
 * Turns sizes, spacing and scroll position into cell counts, index windows and cell positions.
 * Measure has to run first, since its row and column counts determine the line length that the
 * other calculations use. A scroll position then becomes a line, the line a window of items, and
 * an index in it a position relative to the pivot that PivotChange asks for.
 */
#include "ui/grids/grid_layout.h"

#include <algorithm>
#include <cmath>

namespace rail::ui {

using engine::Vector2;

namespace {

// These keep index arithmetic in range when a template has cells of no size, or a script moves the content far away.
constexpr int mostCellsInView = 1000;  // along one axis
constexpr int lastGridIndex = 1 << 30;

// The comparison also turns NaN into 0, while infinity, as from a step of 0, ends at the limit.
// Bounding before the cast keeps the conversion to int defined.
int WholeWithin(float value, int most) { return value >= 1 ? static_cast<int>(std::min<double>(value, most)) : 0; }

}  // namespace

int WholeCellsIn(float length, float step) { return WholeWithin(length / step, mostCellsInView); }

void GridLayout::Measure(Vector2 viewport) {
    if (!Scrolls()) return;
    Vector2 margins = Padding.Total();
    Along(margins, Axis()) = 0;  // they scroll out of view
    // One cell is taken off before dividing because n cells have only n - 1 gaps. A vertical grid
    // with a 320 by 350 viewport, cells of 90, spacing of 10 and no padding gets 230 / 100 + 1 = 3
    // columns and 260 / 100 + 2 = 4 rows, so CellsNeeded gives 4 * 3 + 3 = 15.
    const Vector2 spare = viewport - margins - CellSize, step = CellSize + Spacing;
    _columnCount = WholeCellsIn(spare.x, step.x) + (IsVertical() ? 1 : 2);
    _rowCount = WholeCellsIn(spare.y, step.y) + (IsVertical() ? 2 : 1);
}

void GridLayout::Enlarge(int index, float ratio) {
    _enlargedIndex = index;
    _enlargement = ratio;
}

int GridLayout::CellsNeeded() const { return Scrolls() ? _rowCount * _columnCount + PerLine() : 0; }

float GridLayout::ContentLength() const {
    const auto lines = static_cast<float>(LineCount());
    return Along(CellSize * lines + Spacing * (lines - 1) + Padding.Total(), Axis());
}

int GridLayout::LineAt(Vector2 contentPosition) const {
    if (!Scrolls()) return 0;
    const float scrolled = IsVertical() ? contentPosition.y : IsRevert ? contentPosition.x : -contentPosition.x;
    const int margin = IsVertical() ? Padding.top : IsRevert ? Padding.right : Padding.left;
    return WholeWithin((scrolled - static_cast<float>(margin)) / LineStep(), lastGridIndex);
}

GridWindow GridLayout::WindowAt(int firstLine) const {
    // Capping the line before multiplying avoids overflow. A start beyond the data yields a window
    // that contains nothing.
    const int first = std::min(firstLine, lastGridIndex / PerLine()) * PerLine();
    return {.first = first, .last = std::min(DataCount, first + CellsNeeded())};
}

Vector2 GridLayout::CellPosition(int index, float contentWidth) const {
    if (StartCorner == GridPivot::None) return {};
    const Vector2 step = CellSize + Spacing;
    const auto top = static_cast<float>(Padding.top);
    const auto line = static_cast<float>(index / PerLine()), slot = static_cast<float>(index % PerLine());
    // Three items with a step of 100 in a content width of 600 land at 200, 300 and 400.
    if (IsOneCenteredLine()) return {contentWidth / 2 + step.x * (slot - static_cast<float>(DataCount - 1) / 2), -top};

    // Rightwards and downwards.
    Vector2 offset = !Scrolls() ? Vector2() : step * (IsVertical() ? Vector2{slot, line} : Vector2{line, slot});
    const bool isFromRight = StartCorner == GridPivot::Right;
    if (isFromRight && (IsVertical() || IsRevert)) offset.x = -offset.x;
    if (Scrolls() && _enlargedIndex != -1 && index >= _enlargedIndex) {
        // At a ratio of 1.2 and a cell size of 100, the enlarged cell shifts by 10 and later ones
        // by 20. Slot 0 shifts along the scroll axis only, which keeps the line's start aligned.
        Vector2 shift = CellSize * ((index == _enlargedIndex ? 0.5f : 1.0f) * (_enlargement - 1));
        if (slot == 0) (IsVertical() ? shift.x : shift.y) = 0;
        offset += shift;
    }
    return {offset.x + (isFromRight ? -static_cast<float>(Padding.right) : static_cast<float>(Padding.left)),
            -top - offset.y};
}

std::optional<Vector2> GridLayout::PivotChange(Vector2 current) const {
    const float wanted = StartCorner == GridPivot::Right ? 1 : IsOneCenteredLine() ? 0.5f : 0;
    // A wanted 0 must match exactly, while 0.5 and 1 allow 0.01 of deviation. Just x is compared,
    // so a differing y alone changes nothing.
    const float tolerance = wanted == 0 ? 0 : 0.01f;
    if (StartCorner == GridPivot::None || std::abs(current.x - wanted) <= tolerance) return std::nullopt;
    return Vector2{wanted, 1};
}

}  // namespace rail::ui
