#include "framework/describe.h"

#include "base/registry/class_registry.h"
#include "engine/describe.h"
#include "framework/data/filter_data.h"
#include "framework/errors/oriv_error_report.h"
#include "framework/io/io_classes.h"
#include "framework/pools/pool_classes.h"
#include "framework/settings/settings_classes.h"
#include "framework/utils/utils_classes.h"

namespace rail {

void DescribeFramework(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    classes.Include(DescribeFilters);
    classes.Include(DescribeSettingsAssets);
    classes.Include(DescribePools);
    classes.Include(DescribeUtils);
    classes.Include(DescribeIo);
    DescribeErrorReport<OrivErrorReport>(classes, "OrivErrorReport").Field("extension", &OrivErrorReport::extension);
}

}  // namespace rail
