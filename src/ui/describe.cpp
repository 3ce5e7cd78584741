#include "ui/describe.h"

#include "base/registry/class_builder.h"
#include "core/describe.h"
#include "ui/audio/audio_classes.h"
#include "ui/components/ui_base_classes.h"
#include "ui/panels/panel_classes.h"

namespace rail {

void DescribeUi(ClassRegistry& classes) {
    classes.Include(DescribeCore);
    classes.Include(ui::DescribeAudio);
    classes.Include(ui::DescribeUIBase);
    classes.Include(ui::DescribePanels);
}

}  // namespace rail
