#include "ui/describe.h"

#include "base/registry/class_builder.h"
#include "core/describe.h"
#include "ui/audio/audio_classes.h"
#include "ui/components/ui_base_classes.h"
#include "ui/grids/grid_classes.h"
#include "ui/panels/ui_user_agreement.h"

namespace rail {

void DescribeUi(ClassRegistry& classes) {
    classes.Include(DescribeCore);
    classes.Include(ui::DescribeAudio);
    classes.Include(ui::DescribeUIBase);
    classes.Include(ui::DescribeGrids);
    classes.Add<ui::UIUserAgreement, BetterBehaviour>("UIUserAgreement");
}

}  // namespace rail
