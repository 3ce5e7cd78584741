#include "framework/utils/color_ex.h"

#include <gtest/gtest.h>

#include <map>

namespace rail {
namespace {

using engine::Color;

TEST(ColorEx, PaletteColoursDoNotRepeatWithinACycle) {
    EXPECT_EQ(ColorEx::NamedColors().size(), 161u);
    std::map<std::string, int> expected, given;
    for (const auto& named : ColorEx::Colors()) ++expected[ColorEx::ConvertColorToHexStr(named.color)];
    for (int i = 0; i < 128; ++i) ++given[ColorEx::ConvertColorToHexStr(ColorEx::GetAvailableColor())];
    EXPECT_EQ(given, expected);
}

TEST(ColorEx, HexChannelsAreTruncated) {
    EXPECT_EQ(ColorEx::ConvertColorToHexStr(ColorEx::Get("WhiteSmoke")), "#F5F5F5FF");
    EXPECT_EQ(ColorEx::ConvertColorToHexStr(ColorEx::Get("Transparent")), "#000000FF");
    EXPECT_EQ(ColorEx::ConvertColorToHexStrA({0.04f, 0.04f, 0.04f, 0.04f}), "#0A0A0A0A");
    EXPECT_EQ(ColorEx::ConvertColorToHexStr({0.999f, 0, 0}), "#FE0000FF");
    EXPECT_TRUE(ColorEx::IsSameColor(Color::white, {1, 1, 1, 0}));
}

}  // namespace
}  // namespace rail
