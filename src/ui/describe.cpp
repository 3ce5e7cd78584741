#include "ui/describe.h"

#include "base/registry/class_registry.h"
#include "core/describe.h"
#include "ui/audio/audio_classes.h"
#include "ui/components/component_classes.h"
#include "ui/components/ui_base_classes.h"
#include "ui/panels/panel_classes.h"

namespace rail {

void DescribeUi(ClassRegistry& classes) {
    classes.Include(DescribeCore);
    classes.Include(ui::DescribeAudio);
    classes.Include(ui::DescribeUIBase);
    classes.Include(ui::DescribePanels);
    classes.Include(ui::DescribeComponents);
}

}  // namespace rail
