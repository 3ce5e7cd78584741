#pragma once

#include <cstdint>
#include <typeinfo>

namespace rail {

// The log lines of all pools.
void ReportEmptyPool(const std::type_info& type, std::int32_t count, std::int32_t capacity);
void ReportFullPool(const std::type_info& type, std::int32_t count, std::int32_t capacity);

}  // namespace rail
