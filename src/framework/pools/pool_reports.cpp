/*
 * Logs an empty pool as an error and a full one as a warning, naming the pooled type in its short
 * form.
 */
#include "framework/pools/pool_reports.h"

#include "base/registry/type_name.h"
#include "base/text/format.h"
#include "engine/log/log.h"

namespace rail {

namespace {

std::string ShortName(const std::type_info& type) {
    const std::string name = ReadableTypeName(type.name());
    // Keeps what follows the last colon, so "rail::Item" becomes "Item". Without a colon, rfind
    // returns npos, and adding 1 wraps to 0, which keeps the whole name.
    return name.substr(name.rfind(':') + 1);
}

}  // namespace

void ReportEmptyPool(const std::type_info& type, std::int32_t count, std::int32_t capacity) {
    engine::Log::Error(Format("ThreadSafePool::TryDequeue():Failed!({0} Capacity:{1}/{2}) left in pool!",
                              ShortName(type), count, capacity));
}

void ReportFullPool(const std::type_info& type, std::int32_t count, std::int32_t capacity) {
    engine::Log::Warning(Format("Pool::Recycle():The pool queue({0}) had been overflow!(Capacity:{1}/{2})",
                                ShortName(type), count, capacity));
}

}  // namespace rail
