/*
 * Formats the pools' log messages outside the PoolQueue template, which keeps the formatting
 * includes out of its header.
 */
#include "framework/pools/pool_queue.h"

#include "base/text/format.h"
#include "framework/utils/type_title.h"

namespace rail {

std::string DescribePool(std::string_view pattern, const std::type_info& type, std::int32_t count,
                         std::int32_t capacity, bool allowOverflow) {
    return Format(pattern, TypeTitle(type), count, capacity, allowOverflow);
}

}  // namespace rail
