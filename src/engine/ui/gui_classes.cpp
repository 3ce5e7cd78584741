/*
 * Makes the GUI types known to a class registry under string names. The style and options types
 * expose data members through member pointers, so the registry reaches them in an instance. `Gui`
 * exposes static members instead, each bound through a service wrapper.
 */
#include "base/registry/class_builder.h"
#include "base/registry/optional.h"
#include "engine/time/service_members.h"
#include "engine/ui/gui.h"
#include "engine/ui/ui_classes.h"

namespace rail::engine {

void DescribeGui(ClassRegistry& classes) {
    classes.Add<GuiStyle>("Engine.GuiStyle")
        .Field("fontSize", &GuiStyle::fontSize)
        .Field("alignment", &GuiStyle::alignment)
        .Field("margin", &GuiStyle::margin)
        .Field("padding", &GuiStyle::padding)
        .Field("overflow", &GuiStyle::overflow);
    classes.Add<GuiOptions>("Engine.GuiOptions")
        .Field("width", &GuiOptions::width)
        .Field("height", &GuiOptions::height)
        .Field("minWidth", &GuiOptions::minWidth)
        .Field("minHeight", &GuiOptions::minHeight)
        .Field("maxWidth", &GuiOptions::maxWidth)
        .Field("maxHeight", &GuiOptions::maxHeight)
        .Field("expandsWidth", &GuiOptions::expandsWidth)
        .Field("expandsHeight", &GuiOptions::expandsHeight);
    // The member is a template argument, so each wrapper instantiation is a separate function
    // already tied to one member of `Gui`. A property needs two of them, one to read and one to
    // write.
    classes.Add<Gui>("Engine.Gui")
        .StaticProperty("color", readService<&Gui::color>, writeService<&Gui::color>)
        .StaticProperty("backgroundColor", readService<&Gui::backgroundColor>, writeService<&Gui::backgroundColor>)
        .StaticProperty("contentColor", readService<&Gui::contentColor>, writeService<&Gui::contentColor>)
        .Static("Space", callService<&Gui::Space>)
        .Static("Label", callService<&Gui::Label>)
        .Static("Button", callService<&Gui::Button>)
        .Static("TextField", callService<&Gui::TextField>)
        .Static("Style", callService<&Gui::Style>);
}

}  // namespace rail::engine
