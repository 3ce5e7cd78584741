/*
 * Writes one bundle and reads it back, first whole and then with bytes changed or cut off. The
 * constructor keeps the sound bytes in whole, and Failure puts a damaged copy in their place on
 * the disk and returns the complaint, so each kind of damage starts from the same bytes.
 */
#include "engine/assets/bundle_file.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/platform/files.h"
#include "engine/testing/temp_folder.h"

namespace rail::engine {
namespace {

class BundleFileTest : public testing::Test {
protected:
    BundleFileTest() {
        // The explicit length 5 keeps the zero byte that would otherwise end the literal.
        WriteBundle(path, {.name = "ui/shop",
                           .dependencies = {"ui/common"},
                           .files = {{"ui/Coin.png", {"Texture2D", "Sprite"}, std::string("\x89PNG\0", 5)},
                                     {"ui/coin.txt", {"TextAsset"}, "gold"},
                                     {"ui/empty.txt", {"TextAsset"}, ""}}});
        whole = Files::Read(path);
    }
    // Reads every entry as well, so that damage to the contents shows up and not only damage to
    // the table. Returns the message without the path in front, or an empty string if nothing
    // failed.
    std::string Failure(const std::string& bytes) {
        Files::Write(path, bytes, Files::Flush::Later);
        try {
            const BundleFile bundle(path);
            for (const auto& entry : bundle.Entries()) bundle.Read(entry);
        } catch (const Exception& error) {
            return error.Message().substr(path.size());
        }
        return "";
    }

    TempFolder folder;
    const std::string path = folder / "shop";
    std::string whole;
};

TEST_F(BundleFileTest, HoldsFilesByNameAndClass) {
    const BundleFile bundle(path);
    EXPECT_EQ(bundle.Name(), "ui/shop");
    EXPECT_EQ(bundle.Dependencies()[0], "ui/common");
    const auto coins = bundle.Find("COIN");
    // Coin.png is listed once for each of its two classes, and coin.txt adds the third; case is
    // ignored.
    ASSERT_EQ(coins.size(), 3u);
    EXPECT_EQ(coins[1].className, "Sprite");
    EXPECT_EQ(bundle.Read(coins[1]), std::string("\x89PNG\0", 5));
    EXPECT_EQ(bundle.Read(coins[2]), "gold");
    EXPECT_EQ(bundle.Read(bundle.Find("empty")[0]), "");
    EXPECT_TRUE(bundle.Find("co").empty());
}

TEST_F(BundleFileTest, CorruptionIsDetectedAndReported) {
    const auto flipped = [&](std::size_t place) {
        std::string bytes = whole;
        bytes.at(place) ^= 1;
        return bytes;
    };
    EXPECT_EQ(Failure(whole), "");
    EXPECT_EQ(Failure(""), " is not a bundle");
    EXPECT_EQ(Failure("{\"name\": \"not a bundle\"}"), " is not a bundle");
    // The flip turns version 1 into 0, which is reported instead of a failed checksum.
    EXPECT_EQ(Failure(flipped(8)), " has the bundle version 0, expected 1");
    EXPECT_EQ(Failure(flipped(13)), " is damaged: its table fails the checksum");
    EXPECT_EQ(Failure(flipped(30)), " is damaged: its table fails the checksum");
    EXPECT_EQ(Failure(whole.substr(0, 40)), " is damaged: its table fails the checksum");
    // The last file, empty.txt, has no bytes, so the final byte belongs to coin.txt.
    EXPECT_EQ(Failure(whole.substr(0, whole.size() - 1)), " is damaged: ui/coin.txt is cut off");
    EXPECT_EQ(Failure(flipped(whole.size() - 1)), " is damaged: ui/coin.txt fails the checksum");
    EXPECT_THROW(BundleFile(folder / "none"), Exception);
}

}  // namespace
}  // namespace rail::engine
