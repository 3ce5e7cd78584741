/*
 * Turns byte counts, ratios and speeds into short display texts. GetDataSize picks the unit,
 * GetDataDisplaySize adds the number format, and GetSpeedText builds on that.
 * GetDownloadDisplayTxt joins these pieces into one progress line, with durations from UtilsTime,
 * according to a set of option bits.
 */
#include "framework/utils/utils_math.h"

#include <algorithm>

#include "base/text/format.h"
#include "framework/utils/utils_bytes.h"
#include "framework/utils/utils_time.h"

namespace rail {

float UtilsMath::GetDataSize(std::int64_t iTotalSize, std::string_view& oUnit) {
    struct Unit {
        float size;
        std::string_view name;
    };
    // The order matters: the search takes the first unit that the size exceeds, so the largest
    // must lead. 1536 bytes pass GB and MB and give 1.5 KB.
    constexpr Unit units[] = {{GB_BYTES, GB_UNIT_BYTES}, {MB_BYTES, MB_UNIT_BYTES}, {KB_BYTES, KB_UNIT_BYTES}};
    const auto size = static_cast<float>(iTotalSize);
    const auto reached = std::ranges::find_if(units, [&](const Unit& unit) { return size > unit.size; });
    oUnit = reached == std::end(units) ? BYTE_UNIT_BYTES : reached->name;
    return reached == std::end(units) ? size : size / reached->size;
}

std::string UtilsMath::GetDataDisplaySize(std::int64_t iTotalSize, bool iIncludeDelimiter) {
    std::string_view unit;
    const float size = GetDataSize(iTotalSize, unit);
    // Besides the space, the two formats differ in digit grouping: 1048576 bytes give "1,024.00
    // KB" or "1024.00KB" with no delimiter intended, but the space stays in both.
    return Format(iIncludeDelimiter ? "{0:N2} {1}" : "{0:0.00} {1}", size, unit);
}

bool UtilsMath::IsSquare(std::int32_t iNum) {
    // 9 goes to 8, 5 and 0, so it is a square; 8 goes to 7, 4 and -1, so it isn't. Zero skips the
    // loop and counts as a square, and negative numbers skip it and don't.
    for (std::int32_t odd = 1; iNum > 0; odd += 2) iNum -= odd;  // n² is the sum of the first n odd numbers
    return iNum == 0;
}

bool UtilsMath::IsNumber(std::string_view iStr) {
    // The check for empty text is needed because all_of is true for an empty range.
    return !iStr.empty() && std::ranges::all_of(iStr, [](char c) { return IsNumber(c); });
}

float UtilsMath::CalcPercent(std::int64_t iNum, std::int64_t iMax) {
    return iMax == 0 ? 0 : std::clamp(static_cast<float>(iNum) / static_cast<float>(iMax), 0.0f, 1.0f);
}

std::string UtilsMath::GetPercentText0(float iProgress, std::string_view iFormat) {
    return Format(iFormat.empty() ? "{0:N0}%" : iFormat, iProgress * 100);
}

float UtilsMath::CalcDownloadSpeed(std::int64_t iDataSize, std::int64_t iCostTime) {
    // Also keeps the division below from dividing by zero. 1048576 bytes in 2000 ms give 524288
    // bytes per second.
    if (iDataSize < 1 || iCostTime < 1) return 0;
    return static_cast<float>(iDataSize) / (static_cast<float>(iCostTime) / 1000);
}

std::string UtilsMath::GetSpeedText(float iByteSpeed) {
    return iByteSpeed > 0 ? GetDataDisplaySize(static_cast<std::int64_t>(iByteSpeed), false) + "/s" : "";
}

std::string UtilsMath::GetDownloadDisplayTxt(const Download& iDownload, std::int32_t iOptions, int iTimeLen) {
    const auto shows = [&](std::int32_t option) { return UtilsBytes::CheckBytes(iOptions, option); };
    const Download& d = iDownload;
    // Converts from bytes per millisecond to bytes per second. Without the Speed option this stays
    // 0, which also suppresses the remaining time below.
    const float speed = shows(Speed) ? std::max(d.speed * 1000, 0.0f) : 0;

    std::string text;
    if (shows(Percent)) text = "[" + GetPercentText1(CalcPercent(d.downloadedSize, d.totalSize)) + "]";
    if (shows(Count)) text = Format("{0} {1}/{2}", text, d.downloadedCount, d.totalCount);
    if (shows(DataSize)) {
        text += "(" + GetDataDisplaySize(d.downloadedSize, false) + "/" + GetDataDisplaySize(d.totalSize, false) + ")";
    }
    if (shows(Speed)) text += " " + GetSpeedText(speed);

    const auto addTime = [&](std::string_view name, std::int64_t milliseconds) {
        const std::string time = UtilsTime::ConvertToDisplayTime(milliseconds, false, iTimeLen);
        // The time is empty if more than four units are asked for and it lasts a second or longer;
        // the label is then dropped too.
        if (!time.empty()) text += Format(" ({0}:{1})", name, time);
    };
    const std::int64_t rest = d.totalSize - d.downloadedSize;
    if (shows(RestTime) && rest > 0 && speed > 0) {
        // The cast drops fractions of a second before the conversion to milliseconds. 4.5 MB left
        // at 512 KB/s give 9000, shown as "(Rest:9s)".
        addTime("Rest", static_cast<std::int64_t>(static_cast<float>(rest) / speed) * 1000);
    }
    if (shows(CostTime)) addTime("Cost", d.costTime);
    return text;
}

}  // namespace rail
