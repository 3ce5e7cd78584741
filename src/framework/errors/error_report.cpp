/*
 * Collects the facts of an error report and turns them into the body of a POST request. The
 * constructor records device, memory, versions and time, so a report describes the moment it was
 * made. GenerateApiPostParameters lists the form fields, and its overload with an encoding passes
 * them through GenerateRequestParamsQuery to get one string.
 */
#include "framework/errors/error_report.h"

#include "base/text/format.h"
#include "base/text/url_escape.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_sdk_const.h"
#include "core/settings/game_setting.h"
#include "framework/utils/utils_devices.h"
#include "framework/utils/utils_math.h"
#include "framework/utils/utils_time.h"

namespace rail {

ZRErrorReport::ZRErrorReport()
    : devicesModel(UtilsDevices::GetDeviceModel()),
      devicesIpAddress(UtilsDevices::GetIpAddress()),
      runMemoryTotalSize(UtilsDevices::GetRunningMemoryTotalSize()),
      restRunMemoryTotalSize(UtilsDevices::GetRunningMemoryRestSize()),
      appVer(HotfixSetting::Instance().clientAppVersion),
      resVer(HotfixSetting::Instance().serverPatchVersion),
      created(UtilsTime::GetCurDateTimeTicks()) {}

const std::string& ZRErrorReport::DevicesDescTxt() const {
    // An empty string marks the text as not built yet. Once built, it no longer follows changes to
    // the fields, so set those before the first call.
    if (_devicesDescTxt.empty()) {
        _devicesDescTxt = Format("{0}({1})\nSize:{2}/{3}", devicesModel, devicesIpAddress,
                                 UtilsMath::GetDataDisplaySize(runMemoryTotalSize),
                                 UtilsMath::GetDataDisplaySize(restRunMemoryTotalSize));
    }
    return _devicesDescTxt;
}

const std::string& ZRErrorReport::VerDescTxt() const {
    if (_verDescTxt.empty()) _verDescTxt = Format("App:{0}\n(Res:{1})", appVer, resVer);
    return _verDescTxt;
}

// "desc" is the bare description, while "bug" comes from the virtual TotalDesc and so includes
// what a subclass adds.
ZRErrorReport::Parameters ZRErrorReport::GenerateApiPostParameters() const {
    return {
        {"feature", Key.Str()},
        {"kind", Format("{0}", kind)},
        {"desc", desc.Str()},
        {"devices", DevicesDescTxt()},
        {"versions", VerDescTxt()},
        {"platform", GameSetting::Instance().platform().Str()},
        {"channel", GameSdkConst::CurChannelIDLower().Str()},
        {"bug", TotalDesc()},
    };
}

String ZRErrorReport::GenerateApiPostParameters(const TextEncoding& iEncoding) const {
    // Calls the virtual overload, so fields changed or added by a subclass are sent too.
    const Parameters parameters = GenerateApiPostParameters();
    return parameters.empty() ? String() : iEncoding.ToBytes(GenerateRequestParamsQuery(parameters));
}

std::string ZRErrorReport::GenerateRequestParamsQuery(const Parameters& iParameters) {
    std::string query;
    for (const auto& [name, value] : iParameters) {
        if (name.empty()) continue;
        // Tests the query and not the position, so a skipped field leaves no stray separator: a=1,
        // a nameless field and b=2 give "a=1&b=2".
        if (!query.empty()) query += '&';
        query += EscapeFormField(name) + '=' + EscapeFormField(value);
    }
    return query;
}

void ZRErrorReport::Clear() {
    ResetDirty();
    kind = ErrorKind::Client;
    for (String* text : {&desc, &devicesModel, &devicesIpAddress, &appVer, &resVer, &detail}) *text = nullptr;
    runMemoryTotalSize = restRunMemoryTotalSize = created = 0;
    type = LogType::Exception;
}

// DescribeErrorReport passes this to Include, so that the enumeration is registered for the report
// classes whose "kind" field uses it.
void DescribeErrorReports(ClassRegistry& classes) {
    using Kind = ZRErrorReport::ErrorKind;
    classes.AddEnumeration<Kind>("ZR.Core.Common.Data.ZRErrorReport.ErrorKind",
                                 {{"Client", Kind::Client}, {"Server", Kind::Server}, {"Both", Kind::Both}});
}

}  // namespace rail
