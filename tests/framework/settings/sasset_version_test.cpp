#include "framework/settings/sasset_version.h"

#include <gtest/gtest.h>

namespace rail {
namespace {

TEST(SAssetVersion, ReadsThreeNumbers) {
    const SAssetVersion version = SAssetVersion::Decode("1.2.3", "rc");
    EXPECT_EQ(version.Full(), "1.2.3.rc");
    EXPECT_EQ(version.Short(), "1.2.3");
    EXPECT_EQ(version.VersionValue(), 1'002'003);
    EXPECT_EQ(SAssetVersion().Full(), "0.0.1");
    for (const char* text : {"", "1.2", "1.2.3.4", "1.2.3.rc"}) {
        EXPECT_THROW(SAssetVersion::Decode(text), InvalidSAssetVersionException) << text;
    }
    EXPECT_THROW(SAssetVersion::Decode("1.2.x"), FormatException);
    EXPECT_THROW(SAssetVersion::Decode("1.2.40000"), OverflowException);
    EXPECT_THROW(SAssetVersion::Create(1, 1, 9999).VersionValue(), OverflowException);
}

TEST(SAssetVersion, TheMajorPartDecidesFirst) {
    const auto version = [](const char* text, const char* tag = nullptr) { return SAssetVersion::Decode(text, tag); };
    EXPECT_LT(version("1.5.0"), version("2.0.0"));
    EXPECT_FALSE(version("2.0.0") < version("1.5.0"));
    EXPECT_LT(version("1.2.3", "a"), version("1.2.3", "b"));
    EXPECT_EQ(version("1.2.3"), SAssetVersion::Create(3, 2, 1, ""));
}

}  // namespace
}  // namespace rail
