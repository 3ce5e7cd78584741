#include "framework/describe.h"

#include "base/registry/class_registry.h"
#include "engine/describe.h"
#include "framework/data/filter_data.h"
#include "framework/errors/oriv_error_report.h"
#include "framework/settings/settings_classes.h"

namespace rail {

void DescribeFramework(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    classes.Include(DescribeFilters);
    classes.Include(DescribeSettingsAssets);
    DescribeErrorReport<OrivErrorReport>(classes, "OrivErrorReport").Field("extension", &OrivErrorReport::extension);
}

}  // namespace rail
