#include "framework/utils/utils_math.h"

#include <gtest/gtest.h>

#include "framework/utils/utils_bytes.h"

namespace rail {
namespace {

TEST(UtilsBytes, ZeroMeansAllBits) {
    EXPECT_TRUE(UtilsBytes::CheckBytes(5, 4));
    EXPECT_FALSE(UtilsBytes::CheckBytes(5, 6));
    EXPECT_TRUE(UtilsBytes::CheckBytes(0, 0));
    EXPECT_FALSE(UtilsBytes::CheckBytes(5, 0));
    EXPECT_EQ(UtilsBytes::SetBytes(5, 4, false), 1);
    EXPECT_EQ(UtilsBytes::SetBytes(5, 0, false), 0);
    EXPECT_EQ(UtilsBytes::SetBytes(5, 2, true), 7);
    EXPECT_EQ(UtilsBytes::SetBytes(5, 0, true), 5);
}

TEST(UtilsMath, SizesChangeTheirUnitBeyondTheLimit) {
    struct Case {
        std::int64_t size;
        const char* withGroups;
        const char* plain;
    };
    constexpr Case cases[] = {
        {0, "0.00 Bytes", "0.00 Bytes"},
        {1024, "1,024.00 Bytes", "1024.00 Bytes"},
        {1025, "1.00 KB", "1.00 KB"},
        {1536, "1.50 KB", "1.50 KB"},
        {1 << 20, "1,024.00 KB", "1024.00 KB"},
        {1 << 30, "1,024.00 MB", "1024.00 MB"},
        {(1 << 30) + 64, "1,024.00 MB", "1024.00 MB"},  // the same number in single precision
        {std::int64_t{3} << 30, "3.00 GB", "3.00 GB"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(UtilsMath::GetDataDisplaySize(c.size), c.withGroups);
        EXPECT_EQ(UtilsMath::GetDataDisplaySize(c.size, false), c.plain);
    }
}

TEST(UtilsMath, PercentagesAreClamped) {
    EXPECT_EQ(UtilsMath::GetPercentText1(0.256f), "25.6%");
    EXPECT_EQ(UtilsMath::GetPercentText(1, 3), "33%");
    EXPECT_EQ(UtilsMath::GetPercentText(1, 8), "13%");  // ties round away from zero
    EXPECT_EQ(UtilsMath::CalcPercent(5, 0), 0);
    EXPECT_EQ(UtilsMath::CalcPercent(7, 5), 1);
}

TEST(UtilsMath, DownloadTextShowsTheSelectedParts) {
    constexpr std::int64_t megabyte = 1 << 20;
    const UtilsMath::Download download{.downloadedCount = 3,
                                       .totalCount = 10,
                                       .downloadedSize = megabyte * 3 / 2,
                                       .totalSize = 6 * megabyte,
                                       .speed = 512 * 1.024f,
                                       .costTime = 3000};
    struct Case {
        std::int32_t options;
        const char* text;
    };
    constexpr Case cases[] = {
        {UtilsMath::Default, "[25.0%] 3/10(1.50 MB/6.00 MB) 512.00 KB/s"},
        {UtilsMath::Full, "[25.0%] 3/10(1.50 MB/6.00 MB) 512.00 KB/s (Rest:9s) (Cost:3s)"},
        {UtilsMath::Count | UtilsMath::RestTime, " 3/10"},  // the remaining time needs the speed
    };
    for (const Case& c : cases) EXPECT_EQ(UtilsMath::GetDownloadDisplayTxt(download, c.options), c.text);
    EXPECT_EQ(UtilsMath::GetDownloadDisplayTxt({.totalSize = megabyte}, UtilsMath::Speed), " ");
}

TEST(UtilsMath, SquaresAndPowers) {
    EXPECT_TRUE(UtilsMath::IsSquare(0));
    EXPECT_TRUE(UtilsMath::IsSquare(144));
    EXPECT_FALSE(UtilsMath::IsSquare(145));
    EXPECT_FALSE(UtilsMath::IsSquare(-4));
    EXPECT_TRUE(UtilsMath::IsPowerOf2(4096));
    EXPECT_FALSE(UtilsMath::IsPowerOf2(0));
    EXPECT_FALSE(UtilsMath::IsNumber("12.5"));
}

}  // namespace
}  // namespace rail
