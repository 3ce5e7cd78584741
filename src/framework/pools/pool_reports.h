#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <typeinfo>

namespace rail {

// Fills a message of a pool: {0} is the class that it keeps, {1} and {2} how many of how many are idle,
// {3} whether it may have more.
std::string DescribePool(std::string_view pattern, const std::type_info& type, std::int32_t count,
                         std::int32_t capacity, bool allowOverflow = false);

}  // namespace rail
