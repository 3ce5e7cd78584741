#pragma once

#include <cstdint>
#include <optional>

#include "engine/ui/layout/alignment.h"
#include "engine/ui/rect_transform.h"
#include "ui/components/scroll_direct.h"

namespace rail::ui {

enum class GridPivot : std::uint8_t { None, Left, Center, Right };

// How many whole steps fit into a length: 0 or more, and bounded even for a step of 0.
int WholeCellsIn(float length, float step);

// A range of data indices.
struct GridWindow {
    int first = 0, last = 0;  // `last` is excluded

    bool Contains(int index) const { return index >= first && index < last; }
    friend bool operator==(const GridWindow&, const GridWindow&) = default;
};

// The arithmetic of all recycling grids. Items fill lines, which follow each other along the scroll axis: rows in a
// vertical grid, columns in a horizontal one. Positions are local to the scrolled content.
class GridLayout {
public:
    // Counts the cells that fit. At least one does, however small the viewport is.
    void Measure(engine::Vector2 viewport);
    void Enlarge(int index, float ratio);  // makes room for one larger cell; -1 for none

    bool Scrolls() const { return ScrollDirect == ScrollDirect::Horizontal || ScrollDirect == ScrollDirect::Vertical; }
    bool IsVertical() const { return ScrollDirect == ScrollDirect::Vertical; }
    engine::RectAxis Axis() const { return IsVertical() ? engine::RectAxis::Vertical : engine::RectAxis::Horizontal; }
    float LineStep() const { return Along(CellSize + Spacing, Axis()); }

    int PerLine() const { return IsVertical() ? _columnCount : _rowCount; }
    int LineCount() const { return LinesOf(PerLine()); }
    int GetRow() const { return LinesOf(_rowCount); }  // divides by the row count, whatever the axis
    int CellsNeeded() const;                           // to cover the viewport at every scroll position
    float ContentLength() const;

    int LineAt(engine::Vector2 contentPosition) const;  // at the viewport's start; 0 while overscrolled
    GridWindow WindowAt(int firstLine) const;           // the items that need a cell
    engine::Vector2 CellPosition(int index, float contentWidth) const;
    // The pivot that `CellPosition` assumes, or nullopt if a cell whose pivot is `current` should keep that.
    std::optional<engine::Vector2> PivotChange(engine::Vector2 current) const;
    // A single line in the middle of the content: each position depends on the number of items.
    bool IsOneCenteredLine() const { return StartCorner == GridPivot::Center && DataCount < PerLine(); }

    GridPivot StartCorner = GridPivot::Left;
    engine::Vector2 Spacing;
    engine::Vector2 CellSize;
    engine::Margins Padding;
    ui::ScrollDirect ScrollDirect = ScrollDirect::Vertical;
    bool IsRevert = false;  // a horizontal grid that grows to the left
    std::int32_t DataCount = 0;

private:
    int LinesOf(int perLine) const { return DataCount <= 0 ? 0 : (DataCount - 1) / perLine + 1; }

    int _rowCount = 1, _columnCount = 1;  // in view; the count along the axis includes a partly visible line
    int _enlargedIndex = -1;
    float _enlargement = 1.2f;
};

}  // namespace rail::ui
