/*
 * Checks the filters that choose files by extension, and the white list that names allowed
 * targets. Extension lists turn into patterns and dialog pairs, and PassesFilter applies such
 * patterns to a name.
 */
#include "framework/data/filter_data.h"

#include <gtest/gtest.h>

namespace rail {
namespace {

TEST(FileExtensions, AlwaysOfferAllFiles) {
    const auto extensions = FileExtensions::Create(std::vector{FileExtension::Create("png", "Image"), FileExtension()});
    EXPECT_EQ(extensions.list[0].Key(), "Image_png");
    EXPECT_EQ(extensions.Extensions(), (std::vector<String>{".png", ".*"}));
    EXPECT_EQ(extensions.BrowseExtensions(), (std::vector<String>{"Image", "png", "*", "*"}));
}

TEST(PassesFilter, NeedsEveryExtension) {
    const std::vector<String> images{".png", ".jpg"}, png{".png"};
    using O = CompareOptions;
    // No name can end with both ".png" and ".jpg", so two different endings reject it.
    EXPECT_FALSE(PassesFilter("a.png", O::EndsWith, images));
    EXPECT_TRUE(PassesFilter("a.png", O::EndsWith, png));
    EXPECT_FALSE(PassesFilter("a.PNG", O::EndsWith, png));
    EXPECT_TRUE(PassesFilter("a.PNG", O::EndsWith | O::IgnoreCase, png));
    EXPECT_TRUE(PassesFilter("anything", O::None, images));
    EXPECT_FALSE(PassesFilter("", O::None, images));
}

TEST(WhiteList, HoldsEachTargetOnce) {
    WhiteList list;
    EXPECT_EQ(list.extensions.list[0].Key(), "*_*.*");
    // The result is 2, yet a single target is kept: the duplicate and the empty name add none.
    EXPECT_EQ(list.AddTargets(std::vector<String>{"Main", "Main", ""}), 2);
    EXPECT_EQ(list.Count(), 1);
    EXPECT_TRUE(list.Contains("MAIN"));
    list.extension = {"kept"};
    WhiteList copy;
    EXPECT_TRUE(copy.ApplyData(list));
    // Neither ApplyData nor Clear touches this field, so the copy stays empty and the original
    // keeps its entry.
    EXPECT_TRUE(copy.extension.empty());
    list.Clear();
    EXPECT_EQ(list.Count(), 0);
    EXPECT_EQ(list.extensions.Count(), 0);
    EXPECT_EQ(list.extension.size(), 1u);
}

}  // namespace
}  // namespace rail
