/*
 * Registers the layout types with a ClassRegistry under names that start with "Engine.", and binds
 * each property name to a getter and a setter. DescribeLayout is the entry point: it adds the
 * shared value types first, then hands the same registry to DescribeLayoutGroups and
 * DescribeFitters. Within each step a base class or an enumeration is added before the classes
 * that refer to it, so keep that order when you add a type.
 */
#include "engine/ui/layout/layout_classes.h"

#include "base/registry/class_builder.h"
#include "engine/ui/layout/fitters.h"
#include "engine/ui/layout/layout_groups.h"

namespace rail::engine {

namespace {

void DescribeLayoutGroups(ClassRegistry& classes) {
    // LayoutGroup and LinearLayoutGroup have protected constructors, so they serve as bases that
    // carry the shared properties. Writes go through the setters, which call Change just as a call
    // from C++ does.
    classes.Add<LayoutGroup, Behaviour>("Engine.LayoutGroup")
        .StoredProperty("padding", &LayoutGroup::Padding, &LayoutGroup::SetPadding)
        .StoredProperty("childAlignment", &LayoutGroup::ChildAlignment, &LayoutGroup::SetChildAlignment);
    using Linear = LinearLayoutGroup;
    // Spacing is registered per class and not on LayoutGroup, because it is a float here and a
    // Vector2 on the grid.
    classes.Add<Linear, LayoutGroup>("Engine.LinearLayoutGroup")
        .StoredProperty("spacing", &Linear::Spacing, &Linear::SetSpacing)
        .StoredProperty("controlsWidth", &Linear::ControlsWidth, &Linear::SetControlsWidth)
        .StoredProperty("controlsHeight", &Linear::ControlsHeight, &Linear::SetControlsHeight)
        .StoredProperty("expandsWidth", &Linear::ExpandsWidth, &Linear::SetExpandsWidth)
        .StoredProperty("expandsHeight", &Linear::ExpandsHeight, &Linear::SetExpandsHeight);
    // These two add no properties. They differ only in the direction passed to the base
    // constructor, which is const and so can't be a property.
    classes.Add<HorizontalLayoutGroup, Linear>("Engine.HorizontalLayoutGroup");
    classes.Add<VerticalLayoutGroup, Linear>("Engine.VerticalLayoutGroup");
    // A columnCount of 0 or less means that the grid derives the count from its width.
    classes.Add<GridLayoutGroup, LayoutGroup>("Engine.GridLayoutGroup")
        .StoredProperty("cellSize", &GridLayoutGroup::CellSize, &GridLayoutGroup::SetCellSize)
        .StoredProperty("spacing", &GridLayoutGroup::Spacing, &GridLayoutGroup::SetSpacing)
        .StoredProperty("columnCount", &GridLayoutGroup::ColumnCount, &GridLayoutGroup::SetColumnCount);
}

void DescribeFitters(ClassRegistry& classes) {
    classes.Add<LayoutElement, Behaviour>("Engine.LayoutElement")
        .StoredProperty("minimum", &LayoutElement::Minimum, &LayoutElement::SetMinimum)
        .StoredProperty("preferred", &LayoutElement::Preferred, &LayoutElement::SetPreferred)
        .StoredProperty("flexible", &LayoutElement::Flexible, &LayoutElement::SetFlexible)
        .StoredProperty("ignoresLayout", &LayoutElement::IgnoresLayout, &LayoutElement::SetIgnoresLayout);
    // Comes before ContentSizeFitter, whose two fit properties take this type.
    classes.AddEnumeration<FitMode>(
        "Engine.FitMode",
        {{"Unconstrained", FitMode::Unconstrained}, {"Minimum", FitMode::Minimum}, {"Preferred", FitMode::Preferred}});
    classes.Add<ContentSizeFitter, Behaviour>("Engine.ContentSizeFitter")
        .StoredProperty("horizontalFit", &ContentSizeFitter::HorizontalFit, &ContentSizeFitter::SetHorizontalFit)
        .StoredProperty("verticalFit", &ContentSizeFitter::VerticalFit, &ContentSizeFitter::SetVerticalFit);
}

}  // namespace

void DescribeLayout(ClassRegistry& classes) {
    // Alignment and Margins come before the groups, whose childAlignment and padding properties
    // use them.
    classes.AddEnumeration<Alignment>("Engine.Alignment", {{"UpperLeft", Alignment::UpperLeft},
                                                           {"UpperCenter", Alignment::UpperCenter},
                                                           {"UpperRight", Alignment::UpperRight},
                                                           {"MiddleLeft", Alignment::MiddleLeft},
                                                           {"MiddleCenter", Alignment::MiddleCenter},
                                                           {"MiddleRight", Alignment::MiddleRight},
                                                           {"LowerLeft", Alignment::LowerLeft},
                                                           {"LowerCenter", Alignment::LowerCenter},
                                                           {"LowerRight", Alignment::LowerRight}});
    // Margins is a plain value with direct fields and no setters. A change to a field of a copy
    // reaches a group only when the whole value is passed to SetPadding.
    classes.Add<Margins>("Engine.Margins")
        .Constructor<int, int, int, int>({0, 0, 0, 0})
        .Field("left", &Margins::left)
        .Field("right", &Margins::right)
        .Field("top", &Margins::top)
        .Field("bottom", &Margins::bottom);
    // Exposes the free function RebuildLayout as a static member named Rebuild.
    classes.Add<Layouts>("Engine.Layouts").Static("Rebuild", &RebuildLayout);
    DescribeLayoutGroups(classes);
    DescribeFitters(classes);
}

}  // namespace rail::engine
