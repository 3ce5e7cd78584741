/*
 * Registers the static functions, enumerations and colours of four utility classes with a class
 * registry. Each helper chains calls that pair a name with a function pointer. Where a signature
 * doesn't suit, a lambda without captures adapts it, and the `+` turns it into a plain function
 * pointer. The braced lists at the end of a call give defaults for the last parameters. The names
 * are separate strings, so renaming a C++ function leaves its registered name as it was.
 */
#include "framework/utils/utils_classes.h"

#include "base/registry/class_builder.h"
#include "base/registry/results.h"
#include "framework/utils/color_ex.h"
#include "framework/utils/utils_devices.h"
#include "framework/utils/utils_math.h"
#include "framework/utils/utils_time.h"

namespace rail {

namespace {

// Scripts pass the format of their dates, which is ignored: any known format is accepted.
void DescribeTime(ClassRegistry& classes) {
    using Time = UtilsTime;
    using F = Time::DateFormat;
    // Each name is paired with its constant by hand, so a format added to the C++ enumeration
    // isn't registered until it gets a line here.
    classes.AddEnumeration<F>("ZR.Core.Utils.UtilsTime.DateFormat", {{"YyyyMmDdHhMmSsMs", F::YyyyMmDdHhMmSsMs},
                                                                     {"YyyyMmDdHhMmSs", F::YyyyMmDdHhMmSs},
                                                                     {"YyyyMmDdHhMmSs_0", F::YyyyMmDdHhMmSs_0},
                                                                     {"YyyyMmDdTHhMmSsZ", F::YyyyMmDdTHhMmSsZ},
                                                                     {"YyyyMmDdHhMm", F::YyyyMmDdHhMm},
                                                                     {"YyyyMmDdHh", F::YyyyMmDdHh},
                                                                     {"YyyyMmDd", F::YyyyMmDd},
                                                                     {"YyyyMm", F::YyyyMm},
                                                                     {"MmDdYyyy", F::MmDdYyyy},
                                                                     {"MmDd", F::MmDd},
                                                                     {"MmDdHhMmSsMs", F::MmDdHhMmSsMs},
                                                                     {"MmDdHhMmSs", F::MmDdHhMmSs},
                                                                     {"MmDdHhMm", F::MmDdHhMm},
                                                                     {"HhMmSsMs", F::HhMmSsMs},
                                                                     {"HhMmSs", F::HhMmSs},
                                                                     {"HhMm", F::HhMm},
                                                                     {"MmSsMs", F::MmSsMs},
                                                                     {"MmSs", F::MmSs},
                                                                     {"SsMs", F::SsMs},
                                                                     {"Ss", F::Ss}});
    // The default format, as the number behind the constant.
    constexpr auto standard = static_cast<std::int32_t>(F::YyyyMmDdHhMmSs);
    using Elapsed = std::string (*)(std::int64_t, bool);
    using Between = std::string (*)(std::int64_t, std::int64_t, bool);
    // `ConvertByFormat` does use its format, but drops the bool after it. Its defaults are the
    // standard format, true for the dropped bool and false for `isUtc`. `GetDisplayDeltaTime` is
    // registered twice under one name, for one number and for two, and the casts pick the overload
    // for each.
    classes.Add<Time>("ZR.Core.Utils.UtilsTime")
        .Static("ConvertDateFormat", &Time::ConvertDateFormat)
        .Static("GetCurDateTimeTicks", &Time::GetCurDateTimeTicks)
        .Static("GetCurDateTimeLocalTicks", &Time::GetCurDateTimeLocalTicks)
        .Static("GetDateTimeTicks", +[](std::string_view date, F) { return Time::GetDateTimeTicks(date); }, {standard})
        .Static(
            "ConvertByFormat",
            +[](std::int64_t ticks, F format, bool, bool isUtc) { return Time::ConvertByFormat(ticks, format, isUtc); },
            {standard, true, false})
        .Static("IsBeforeDate", +[](std::string_view start, F) { return Time::IsBeforeDate(start); }, {standard})
        .Static("CheckDate",
                +[](std::string_view start, std::string_view end, F) { return Time::CheckDate(start, end); },
                {standard})
        .Static("ConvertToMilliSecond", &Time::ConvertToMilliSecond)
        .Static("ConvertToSecond", &Time::ConvertToSecond)
        .Static("ConvertToMinute", &Time::ConvertToMinute)
        .Static("ConvertToHour", &Time::ConvertToHour)
        .Static("GetDeltaDateTimeTicks", &Time::GetDeltaDateTimeTicks)
        .Static("GetDisplayDeltaTime", static_cast<Elapsed>(&Time::GetDisplayDeltaTime), {true})
        .Static("GetDisplayDeltaTime", static_cast<Between>(&Time::GetDisplayDeltaTime), {true})
        .Static("ConvertToDisplayTime", &Time::ConvertToDisplayTime, {true, 0});
}

void DescribeMath(ClassRegistry& classes) {
    using Math = UtilsMath;
    // The cast at `IsNumber` picks the overload for text, since the name alone doesn't say which
    // function is meant.
    classes.Add<Math>("ZR.Core.Utils.UtilsMath")
        .Static(
            "GetDataSize",
            +[](std::int64_t bytes) {
                // The C++ function returns the unit through a reference, so the lambda supplies a
                // variable and hands back both results as a tuple.
                std::string_view unit;
                const float size = Math::GetDataSize(bytes, unit);
                // The unit is copied into a string, so the result owns its text.
                return std::tuple(size, std::string(unit));
            })
        .Static("GetUnitByDataSize", &Math::GetUnitByDataSize)
        .Static("GetDataDisplaySize", &Math::GetDataDisplaySize, {true})
        .Static("ConvertByteToKb", &Math::ConvertByteToKb)
        .Static("ConvertByteToMb", &Math::ConvertByteToMb)
        .Static("ConvertByteToGb", &Math::ConvertByteToGb)
        .Static("ConvertKbToBytes", &Math::ConvertKbToBytes)
        .Static("ConvertMbToBytes", &Math::ConvertMbToBytes)
        .Static("ConvertGbToBytes", &Math::ConvertGbToBytes)
        .Static(
            "CalcDownloadSpeed",
            +[](std::int64_t bytes, std::int64_t milliseconds) {
                const float speed = Math::CalcDownloadSpeed(bytes, milliseconds);
                // The text comes first and the speed second. A speed of zero or less gives a null
                // text, but the speed itself is still returned.
                return std::tuple(speed > 0 ? String(Math::GetSpeedText(speed)) : String(), speed);
            })
        .Static("IsSquare", &Math::IsSquare)
        .Static("IsPowerOf2", &Math::IsPowerOf2)
        .Static("IsNumber", static_cast<bool (*)(std::string_view)>(&Math::IsNumber))
        .Static("CalcPercent", &Math::CalcPercent)
        .Static("GetPercentText", &Math::GetPercentText, {""})
        .Static("GetPercentText0", &Math::GetPercentText0, {""})
        .Static("GetPercentText1", &Math::GetPercentText1)
        .Static("GetPercentText2", &Math::GetPercentText2);
}

void DescribeColors(ClassRegistry& classes) {
    // Kept in a variable because the loop adds the fields before the functions are chained on.
    auto described = classes.Add<ColorEx>("ZR.Core.Extend.ColorEx");
    // Takes in the whole table, so a new colour row is registered without a change here. The loop
    // variable must stay a reference: the address of a copy would be invalid after each pass,
    // while the table's colours last as long as the program.
    for (const ColorEx::NamedColor& named : ColorEx::NamedColors()) described.StaticField(named.name, &named.color);
    described.Static("GetAvailableColor", &ColorEx::GetAvailableColor)
        .Static("ConvertColorToHexStr", &ColorEx::ConvertColorToHexStr)
        .Static("ConvertColorToHexStrA", &ColorEx::ConvertColorToHexStrA)
        .Static("IsSameColor", &ColorEx::IsSameColor);
}

void DescribeDevices(ClassRegistry& classes) {
    using Devices = UtilsDevices;
    using Ip = Devices::IpAddressType;
    classes.AddEnumeration<Ip>("ZR.Core.Utils.UtilsDevices.IpAddressType", {{"Ip4", Ip::Ip4}, {"Ip6", Ip::Ip6}});
    // `Enable` is registered as a property, with a getter and a setter; the other members are
    // functions to call.
    classes.Add<Devices>("ZR.Core.Utils.UtilsDevices")
        .StaticProperty("Enable", &Devices::Enable, &Devices::SetEnable)
        .Static("GetDeviceModel", &Devices::GetDeviceModel)
        .Static("GetDeviceName", &Devices::GetDeviceName)
        .Static("GetIpAddress", &Devices::GetIpAddress, {0})
        .Static("GetRunningMemoryTotalSize", &Devices::GetRunningMemoryTotalSize)
        .Static("GetRunningMemoryRestSize", &Devices::GetRunningMemoryRestSize);
}

}  // namespace

// The helpers above are in an unnamed namespace, so other code can reach them only through this
// function. A new helper has no effect until it is called here.
void DescribeUtils(ClassRegistry& classes) {
    DescribeTime(classes);
    DescribeMath(classes);
    DescribeColors(classes);
    DescribeDevices(classes);
}

}  // namespace rail
