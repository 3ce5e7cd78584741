#pragma once

#include <cstdint>
#include <vector>

#include "engine/ui/layout/alignment.h"
#include "engine/ui/layout/layout.h"

namespace rail::engine {

// Places the active children of its rectangle, and anchors them to its upper left corner.
class LayoutGroup : public LayoutController, public LayoutSource {
public:
    Margins Padding() const { return _padding; }
    void SetPadding(Margins padding) { Change(_padding, padding); }
    Alignment ChildAlignment() const { return _alignment; }
    void SetChildAlignment(Alignment alignment) { Change(_alignment, alignment); }

protected:
    LayoutGroup() : LayoutController(Target::Children) {}

    std::vector<RectTransform*> Members() const;
    float Room(RectAxis axis) const;  // inside the padding
    // Where content of that length starts, measured from the left or top edge.
    float AlignedStart(RectAxis axis, float length) const;
    static void Place(RectTransform& child, RectAxis axis, float start, float length);

private:
    Margins _padding;
    Alignment _alignment = Alignment::UpperLeft;
};

// A single row or column.
class LinearLayoutGroup : public LayoutGroup {
public:
    float Spacing() const { return _spacing; }
    void SetSpacing(float spacing) { Change(_spacing, spacing); }
    // Whether children get the size they ask for. Otherwise they keep their own.
    bool ControlsWidth() const { return _controlsWidth; }
    void SetControlsWidth(bool controls) { Change(_controlsWidth, controls); }
    bool ControlsHeight() const { return _controlsHeight; }
    void SetControlsHeight(bool controls) { Change(_controlsHeight, controls); }
    // Whether every child takes a share of the spare room.
    bool ExpandsWidth() const { return _expandsWidth; }
    void SetExpandsWidth(bool expands) { Change(_expandsWidth, expands); }
    bool ExpandsHeight() const { return _expandsHeight; }
    void SetExpandsHeight(bool expands) { Change(_expandsHeight, expands); }

    LayoutSize Measure(RectAxis axis) const override;
    void Arrange(RectTransform& own, RectAxis axis) override;

protected:
    explicit LinearLayoutGroup(RectAxis direction) : _direction(direction) {}

private:
    struct Member {
        RectTransform* rectangle;
        LayoutSize size;
    };

    bool Controls(RectAxis axis) const { return axis == RectAxis::Horizontal ? _controlsWidth : _controlsHeight; }
    std::vector<Member> MeasureMembers(RectAxis axis) const;
    LayoutSize Total(const std::vector<Member>& members, RectAxis axis) const;  // without padding
    void ArrangeAlong(const std::vector<Member>& members) const;
    void ArrangeAcross(const std::vector<Member>& members, RectAxis axis) const;

    const RectAxis _direction;
    float _spacing = 0;
    bool _controlsWidth = false, _controlsHeight = false;
    bool _expandsWidth = false, _expandsHeight = false;
};

class HorizontalLayoutGroup final : public LinearLayoutGroup {
public:
    HorizontalLayoutGroup() : LinearLayoutGroup(RectAxis::Horizontal) {}
};

class VerticalLayoutGroup final : public LinearLayoutGroup {
public:
    VerticalLayoutGroup() : LinearLayoutGroup(RectAxis::Vertical) {}
};

// Cells of one size, filled row by row.
class GridLayoutGroup final : public LayoutGroup {
public:
    Vector2 CellSize() const { return _cellSize; }
    void SetCellSize(Vector2 size) { Change(_cellSize, size); }
    Vector2 Spacing() const { return _spacing; }
    void SetSpacing(Vector2 spacing) { Change(_spacing, spacing); }
    int ColumnCount() const { return _columnCount; }  // 0 for as many as fit
    void SetColumnCount(int count) { Change(_columnCount, count); }

    LayoutSize Measure(RectAxis axis) const override;
    void Arrange(RectTransform& own, RectAxis axis) override;

private:
    int Columns(int cells) const;                    // at least 1
    float LengthOf(int cells, RectAxis axis) const;  // of that many cells in a line

    Vector2 _cellSize{100, 100};
    Vector2 _spacing;
    int _columnCount = 0;
};

}  // namespace rail::engine
