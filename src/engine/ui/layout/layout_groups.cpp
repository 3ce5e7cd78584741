/*
 * Measures and places the children of rows, columns and grids, one axis at a time. Measure reports
 * the sizes that a group asks for; Arrange collects the members again, works out a start and a
 * length for each, and passes them to Place, which writes to the child. No result is kept between
 * the two, so both depend on the children's state at the time of the call. A grid without a fixed
 * column count also reads its own current width, so its width must be settled before its height is
 * measured or arranged.
 */
#include "engine/ui/layout/layout_groups.h"

#include <algorithm>

#include "engine/scene/game_object.h"
#include "engine/ui/layout/fitters.h"

namespace rail::engine {

namespace {

// The size that a child has when its group doesn't set it. Its fitter may not have run yet.
float UncontrolledSize(const RectTransform& child, RectAxis axis) {
    const float current = Along(child.GetRect().Size(), axis);
    const auto* fitter = child.GetComponent<ContentSizeFitter>();
    // A missing or disabled fitter, or one that returns no size for this axis, leaves the current
    // size.
    return fitter != nullptr && fitter->IsEnabled() ? fitter->FittedSize(child, axis).value_or(current) : current;
}

}  // namespace

std::vector<RectTransform*> LayoutGroup::Members() const {
    std::vector<RectTransform*> members;
    const Transform& own = GetTransform();
    for (int i = 0; i < own.ChildCount(); ++i) {
        auto* child = ComponentCast<RectTransform>(&own.GetChild(i));
        // Checks the child's own active flag, not that of its ancestors.
        if (child == nullptr || !child->Owner().IsActiveSelf()) continue;
        const auto* element = child->GetComponent<LayoutElement>();
        // Only an enabled element that asks to be ignored takes the child out.
        if (element == nullptr || !element->IsEnabled() || !element->IgnoresLayout()) members.push_back(child);
    }
    return members;
}

// Negative when the padding is larger than the rectangle; callers must cope with that.
float LayoutGroup::Room(RectAxis axis) const {
    const auto* own = ComponentCast<RectTransform>(&GetTransform());
    return own == nullptr ? 0 : Along(own->GetRect().Size() - _padding.Total(), axis);
}

// Splits the spare room by the alignment's fraction. With padding 10, room 200, length 120 and
// fraction 0.5 the start is 10 + 80 * 0.5 = 50. Content longer than the room gives a negative
// remainder, so it then sticks out on both sides.
float LayoutGroup::AlignedStart(RectAxis axis, float length) const {
    return Along(_padding.Start(), axis) + (Room(axis) - length) * Along(FractionsOf(_alignment), axis);
}

void LayoutGroup::Place(RectTransform& child, RectAxis axis, float start, float length) {
    // Moving the anchors of a stretched child changes its size, so the size is read first and
    // written back. It can be stored as the delta because the anchors now coincide.
    if (child.AnchorMin() != Vector2::up || child.AnchorMax() != Vector2::up) {
        const Vector2 size = child.GetRect().Size();
        child.SetAnchorMin(Vector2::up);
        child.SetAnchorMax(Vector2::up);
        child.SetSizeDelta(size);
    }
    // Skips an equal size, since setting it would refresh all the rectangles below the child.
    if (Along(child.SizeDelta(), axis) != length) child.SetSize(axis, length);
    Vector2 position = child.AnchoredPosition();
    if (axis == RectAxis::Horizontal) position.x = start + length * child.Pivot().x;
    // The y axis points up, so distances from the top are negative: start 20, length 50 and pivot
    // 0.5 give -20 - 25 = -45.
    if (axis == RectAxis::Vertical) position.y = -start - length * (1 - child.Pivot().y);
    child.SetAnchoredPosition(position);
}

std::vector<LinearLayoutGroup::Member> LinearLayoutGroup::MeasureMembers(RectAxis axis) const {
    std::vector<Member> members;
    for (RectTransform* child : Members()) {
        LayoutSize size;
        if (Controls(axis)) {
            // Qualified because the member function Measure hides the free one.
            size = engine::Measure(*child, axis);
        } else {
            size.minimum = size.preferred = UncontrolledSize(*child, axis);
        }
        const bool expands = axis == RectAxis::Horizontal ? _expandsWidth : _expandsHeight;
        // Raises a weight of 0 to 1 but keeps a larger one, so a member with weight 3 still gets
        // three shares.
        if (expands) size.flexible = std::max(size.flexible, 1.0f);
        members.push_back({child, size});
    }
    return members;
}

// Adds sizes along the direction and takes the largest across it. Members of 20, 30 and 50 with
// spacing 10 total 120 along and 50 across.
LayoutSize LinearLayoutGroup::Total(const std::vector<Member>& members, RectAxis axis) const {
    const bool isAlong = axis == _direction;
    const auto join = [&](float a, float b) { return isAlong ? a + b : std::max(a, b); };
    // The check for no members matters: size() is unsigned, so 0 - 1 would wrap to a huge number.
    const float gaps = isAlong && !members.empty() ? _spacing * static_cast<float>(members.size() - 1) : 0;
    LayoutSize total{.minimum = gaps, .preferred = gaps};
    for (const Member& member : members) {
        total = {join(total.minimum, member.size.minimum), join(total.preferred, member.size.preferred),
                 join(total.flexible, member.size.flexible)};
    }
    return total;
}

LayoutSize LinearLayoutGroup::Measure(RectAxis axis) const {
    const LayoutSize total = Total(MeasureMembers(axis), axis);
    const float padding = Along(Padding().Total(), axis);
    // The flexible part is a weight, not a length, so it gets no padding.
    return {total.minimum + padding, total.preferred + padding, total.flexible};
}

void LinearLayoutGroup::Arrange(RectTransform&, RectAxis axis) {
    if (axis == _direction) return ArrangeAlong(MeasureMembers(axis));
    ArrangeAcross(MeasureMembers(axis), axis);
}

// Members grow together from their minimum to their preferred size; what is left then goes to the flexible ones.
void LinearLayoutGroup::ArrangeAlong(const std::vector<Member>& members) const {
    const LayoutSize total = Total(members, _direction);
    const float room = Room(_direction);
    // With minimum 100, preferred 200 and room 150, growth is 0.5. Equal totals would divide by
    // zero, hence the test.
    const float growth =
        total.preferred > total.minimum ? (room - total.minimum) / (total.preferred - total.minimum) : 0;
    // With room 260, preferred 200 and weights 1 and 2, a unit is worth 60 / 3 = 20, so the
    // members gain 20 and 40.
    const float share = total.flexible > 0 ? std::max(room - total.preferred, 0.0f) / total.flexible : 0;
    // The totals include the gaps, so this matches the distance that the loop below covers.
    const float used = Lerp(total.minimum, total.preferred, growth) + share * total.flexible;
    float start = AlignedStart(_direction, used);
    for (const Member& member : members) {
        const float slot = Lerp(member.size.minimum, member.size.preferred, growth) + share * member.size.flexible;
        // A member that isn't controlled keeps its length and is aligned inside its slot: slot 80,
        // length 50 and fraction 0.5 give an inset of 15.
        const float length = Controls(_direction) ? slot : member.size.preferred;
        const float inset = (slot - length) * Along(FractionsOf(ChildAlignment()), _direction);
        Place(*member.rectangle, _direction, start + inset, length);
        start += slot + _spacing;
    }
}

void LinearLayoutGroup::ArrangeAcross(const std::vector<Member>& members, RectAxis axis) const {
    const float room = Room(axis);
    for (const Member& member : members) {
        const bool fills = Controls(axis) && member.size.flexible > 0;
        // The minimum wins over the room: with room 100, minimum 120 and preferred 140 the length
        // is 120. An uncontrolled member has equal minimum and preferred sizes, so it keeps its
        // own size even when it doesn't fit.
        const float length = std::max(member.size.minimum, fills ? room : std::min(room, member.size.preferred));
        Place(*member.rectangle, axis, AlignedStart(axis, length), length);
    }
}

int GridLayoutGroup::Columns(int cells) const {
    const int most = std::max(cells, 1);
    if (_columnCount > 0) return std::min(_columnCount, most);
    constexpr float rounding = 0.001f;
    // n cells need n * cell + (n - 1) * spacing, so one spacing is added to the room before
    // dividing. Room 320, cell 100 and spacing 10 give 330 / 110 = 3. The small addition keeps an
    // exact fit from losing a column to rounding.
    const float fitting = (Room(RectAxis::Horizontal) + _spacing.x + rounding) / (_cellSize.x + _spacing.x);
    // Limited while still a float, because casting a value too large for an int is undefined.
    return fitting >= 1 ? static_cast<int>(std::min(fitting, static_cast<float>(most))) : 1;
}

float GridLayoutGroup::LengthOf(int cells, RectAxis axis) const {
    // Without the test, zero cells would give minus one spacing.
    return cells == 0 ? 0 : Along((_cellSize + _spacing) * static_cast<float>(cells) - _spacing, axis);
}

LayoutSize GridLayoutGroup::Measure(RectAxis axis) const {
    const int cells = static_cast<int>(Members().size());
    const int columns = Columns(cells);
    const auto padded = [&](int count) {
        // Columns returns at least 1, so the limit makes an empty grid measure as its padding
        // alone.
        return LengthOf(std::min(count, cells), axis) + Along(Padding().Total(), axis);
    };
    // The width can range from one column to all cells in a single row.
    if (axis == RectAxis::Horizontal && _columnCount <= 0) return {.minimum = padded(1), .preferred = padded(cells)};
    // Rounds the rows up: 7 cells in 3 columns give (7 + 2) / 3 = 3.
    const float length = padded(axis == RectAxis::Horizontal ? columns : (cells + columns - 1) / columns);
    return {.minimum = length, .preferred = length};
}

void GridLayoutGroup::Arrange(RectTransform&, RectAxis axis) {
    const std::vector<RectTransform*> members = Members();
    const int cells = static_cast<int>(members.size());
    const int columns = Columns(cells);
    const bool isHorizontal = axis == RectAxis::Horizontal;
    // The whole block is aligned, so a last row that isn't full starts at the same place as the
    // others.
    const float start = AlignedStart(axis, LengthOf(isHorizontal ? columns : (cells + columns - 1) / columns, axis));
    int cell = 0;
    for (RectTransform* member : members) {
        // With 3 columns, cell 5 goes to column 2 of row 1, both counted from 0.
        const auto steps = static_cast<float>(isHorizontal ? cell % columns : cell / columns);
        Place(*member, axis, start + steps * Along(_cellSize + _spacing, axis), Along(_cellSize, axis));
        ++cell;
    }
}

}  // namespace rail::engine
