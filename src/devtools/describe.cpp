#include "devtools/describe.h"

#include "devtools/error_report/oriv_error_report.h"

namespace rail {

void DescribeDevtools(ClassRegistry& classes) {
    DescribeErrorReport<OrivErrorReport>(classes, "OrivErrorReport").Field("extension", &OrivErrorReport::extension);
}

}  // namespace rail
