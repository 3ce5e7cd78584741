#include "resources/loading/resource_path.h"

#include "base/text/lower_case.h"
#include "base/text/path.h"

namespace rail {

std::string ResourcePath::Normalise(std::string_view path) { return WithSlashes(ToLowerAscii(path)); }

}  // namespace rail
