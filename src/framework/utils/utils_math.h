#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

// Formats sizes, percentages and speeds for display. Computed in single precision.
class UtilsMath {
public:
    static constexpr std::string_view BYTE_UNIT_BYTES = "Bytes", KB_UNIT_BYTES = "KB", MB_UNIT_BYTES = "MB",
                                      GB_UNIT_BYTES = "GB";
    static constexpr float KB_BYTES = 1 << 10, MB_BYTES = 1 << 20, GB_BYTES = 1 << 30;

    // A unit applies only above its size: exactly 1024 bytes is still shown in bytes.
    static float GetDataSize(std::int64_t iTotalSize, std::string_view& oUnit);
    static std::string_view GetUnitByDataSize(std::int64_t iDataSize) {
        std::string_view unit;
        GetDataSize(iDataSize, unit);
        return unit;
    }
    static std::string GetDataDisplaySize(std::int64_t iTotalSize, bool iIncludeDelimiter = true);  // "1,024.00 KB"

    static float ConvertByteToKb(std::int64_t iBytes) { return Divide(iBytes, KB_BYTES); }
    static float ConvertByteToMb(std::int64_t iBytes) { return Divide(iBytes, MB_BYTES); }
    static float ConvertByteToGb(std::int64_t iBytes) { return Divide(iBytes, GB_BYTES); }
    static std::int64_t ConvertKbToBytes(float iKb) { return static_cast<std::int64_t>(iKb * KB_BYTES); }
    static std::int64_t ConvertMbToBytes(float iMb) { return static_cast<std::int64_t>(iMb * MB_BYTES); }
    static std::int64_t ConvertGbToBytes(float iGb) { return static_cast<std::int64_t>(iGb * GB_BYTES); }

    static bool IsSquare(std::int32_t iNum);
    static bool IsPowerOf2(std::int32_t iNum) { return iNum > 0 && (iNum & (iNum - 1)) == 0; }
    static bool IsNumber(char iC) { return iC >= '0' && iC <= '9'; }
    static bool IsNumber(std::string_view iStr);  // digits only

    // Returns 0 to 1, and 0 if `iMax` is 0.
    static float CalcPercent(std::int64_t iNum, std::int64_t iMax);
    static std::string GetPercentText0(float iProgress, std::string_view iFormat = {});  // "26%"
    static std::string GetPercentText1(float iProgress) { return GetPercentText0(iProgress, "{0:N1}%"); }
    static std::string GetPercentText2(float iProgress) { return GetPercentText0(iProgress, "{0:N2}%"); }
    static std::string GetPercentText(std::int64_t iCurValue, std::int64_t iTotalValue, std::string_view iFormat = {}) {
        return GetPercentText0(CalcPercent(iCurValue, iTotalValue), iFormat);
    }

    // Speeds are in bytes per second, 0 if unknown. `GetSpeedText` gives "512.00 KB/s", or nothing for 0.
    static float CalcDownloadSpeed(std::int64_t iDataSize, std::int64_t iCostTime);  // time in milliseconds
    static std::string GetSpeedText(float iByteSpeed);

    enum DownloadDisplayOptions : std::int32_t {
        Percent = 1,
        Count = 2,
        DataSize = 4,
        Speed = 8,
        RestTime = 16,  // requires the speed too
        CostTime = 32,
        Default = 15,
        Full = 63,
    };
    struct Download {
        std::int32_t downloadedCount = 0;
        std::int32_t totalCount = 0;
        std::int64_t downloadedSize = 0;
        std::int64_t totalSize = 0;
        float speed = 0;            // bytes per millisecond
        std::int64_t costTime = 0;  // elapsed milliseconds
    };
    // Returns "[25.0%] 3/10(1.50 MB/6.00 MB) 512.00 KB/s". Durations show at most `iTimeLen` units.
    static std::string GetDownloadDisplayTxt(const Download& iDownload, std::int32_t iOptions = Default,
                                             int iTimeLen = 1);

private:
    static float Divide(std::int64_t bytes, float unit) { return bytes < 1 ? 0 : static_cast<float>(bytes) / unit; }
};

}  // namespace rail
