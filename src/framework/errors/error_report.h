#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "engine/log/log.h"
#include "framework/data/describe_record.h"
#include "framework/data/json_data.h"
#include "framework/io/text_encoding.h"

namespace rail {

// An error report: what failed, on which device, in which build and when. Subclasses add more details.
class ZRErrorReport : public JsonData {
public:
    enum class ErrorKind : std::int32_t { Client, Server, Both };
    using LogType = engine::LogLevel;

    virtual std::string TotalDesc() const { return desc.Str(); }
    const std::string& DevicesDescTxt() const;  // cached on first use, like the next one
    const std::string& VerDescTxt() const;

    // The form fields to post.
    using Parameters = std::vector<std::pair<std::string, std::string>>;
    virtual Parameters GenerateApiPostParameters() const;
    // Those fields as the body of a POST request. Returns null if there are none.
    String GenerateApiPostParameters(const TextEncoding& iEncoding) const;
    // Joins fields as application/x-www-form-urlencoded, skipping those without a name.
    static std::string GenerateRequestParamsQuery(const Parameters& iParameters);

    void Clear() override;  // keeps the key and the two cached strings

    String Key;  // identifies it in its owner's queue; not serialized
    ErrorKind kind = ErrorKind::Client;
    String desc;
    String devicesModel;
    String devicesIpAddress;
    std::int64_t runMemoryTotalSize = 0;
    std::int64_t restRunMemoryTotalSize = 0;
    String appVer;
    String resVer;
    String detail;  // usually the stack trace
    LogType type = LogType::Exception;
    std::int64_t created = 0;  // `UtilsTime::GetCurDateTimeTicks`

protected:
    ZRErrorReport();

private:
    mutable std::string _devicesDescTxt;
    mutable std::string _verDescTxt;
};

void DescribeErrorReports(ClassRegistry& classes);

// Registers this class's fields. Each subclass starts with them.
template <class T>
DescribeRecord<T> DescribeErrorReport(ClassRegistry& classes, std::string_view fullName) {
    classes.Include(DescribeErrorReports);
    DescribeRecord<T> rows(classes, fullName);
    rows.Field("kind", &T::kind)
        .Field("desc", &T::desc)
        .Field("devicesModel", &T::devicesModel)
        .Field("devicesIpAddress", &T::devicesIpAddress)
        .Field("runMemoryTotalSize", &T::runMemoryTotalSize)
        .Field("restRunMemoryTotalSize", &T::restRunMemoryTotalSize)
        .Field("appVer", &T::appVer)
        .Field("resVer", &T::resVer)
        .Field("detail", &T::detail)
        .Field("type", &T::type)
        .Field("created", &T::created);
    return rows;
}

}  // namespace rail
