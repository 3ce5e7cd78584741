#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "engine/log/log.h"
#include "framework/data/describe_record.h"
#include "framework/data/json_data.h"

namespace rail {

// One error: what went wrong, on which device, in which build and when. Subclasses add what else is to be told.
class ZRErrorReport : public JsonData {
public:
    enum class ErrorKind : std::int32_t { Client, Server, Both };
    using LogType = engine::LogLevel;

    virtual std::string TotalDesc() const { return desc.Str(); }
    const std::string& DevicesDescTxt() const;  // as it was when first asked for, and so the next
    const std::string& VerDescTxt() const;

    // The fields of the form that is posted.
    using Parameters = std::vector<std::pair<std::string, std::string>>;
    virtual Parameters GenerateApiPostParameters() const;

    void Clear() override;  // but for the key and the two texts above

    String Key;  // names it in its owner's queue; no file has it
    ErrorKind kind = ErrorKind::Client;
    String desc;
    String devicesModel;
    String devicesIpAddress;
    std::int64_t runMemoryTotalSize = 0;
    std::int64_t restRunMemoryTotalSize = 0;
    String appVer;
    String resVer;
    String detail;  // mostly the trace
    LogType type = LogType::Exception;
    std::int64_t created = 0;  // `UtilsTime::GetCurDateTimeTicks`

protected:
    ZRErrorReport();

private:
    mutable std::string _devicesDescTxt;
    mutable std::string _verDescTxt;
};

void DescribeErrorReports(ClassRegistry& classes);

// The rows of this class, which begin those of each subclass.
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
