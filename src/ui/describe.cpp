/*
 * Registers the classes of the UI layer by including one describing function per area, with
 * DescribeCore first. A new area has to be included here or by one of these functions to be part
 * of the registry. DescribeGrids includes DescribeComponents itself, so that function is asked for
 * there as well as on its own line.
 */
#include "ui/describe.h"

#include "base/registry/class_registry.h"
#include "core/describe.h"
#include "ui/audio/audio_classes.h"
#include "ui/behaviours/behaviour_classes.h"
#include "ui/components/component_classes.h"
#include "ui/components/ui_base_classes.h"
#include "ui/grids/grid_classes.h"
#include "ui/imgui/gui_scope_classes.h"
#include "ui/localisation/localisation_classes.h"
#include "ui/media/media_classes.h"
#include "ui/notices/notice_classes.h"
#include "ui/panels/panel_classes.h"
#include "ui/tween/tween_classes.h"

namespace rail {

void DescribeUi(ClassRegistry& classes) {
    classes.Include(DescribeCore);
    classes.Include(ui::DescribeAudio);
    classes.Include(ui::DescribeBehaviours);
    classes.Include(ui::DescribeLocalisation);
    classes.Include(ui::DescribeMedia);
    classes.Include(ui::DescribeNotices);
    classes.Include(ui::DescribeUIBase);
    classes.Include(ui::DescribeGrids);
    classes.Include(ui::DescribePanels);
    classes.Include(ui::DescribeComponents);
    classes.Include(ui::DescribeTweenTools);
    classes.Include(ui::DescribeGuiScopes);
}

}  // namespace rail
