/*
 * Checks that preferences survive in a file named "preferences" in the application's data folder.
 * It holds one line per entry: type, key and value, parted by tabs. Tests that need a saved state
 * either end the life of one PlayerPrefs, pause the application or write the file themselves.
 */
#include "engine/platform/player_prefs.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/testing/temp_folder.h"

namespace rail::engine {
namespace {

class PlayerPrefsTest : public testing::Test {
protected:
    // The path must be set before a test creates its PlayerPrefs, or they would look for their
    // file elsewhere.
    PlayerPrefsTest() { application.persistentDataPath = folder.path; }

    TempFolder folder;
    Application application;
};

TEST_F(PlayerPrefsTest, PersistBetweenRunsWithTheirTypes) {
    // Tab and line break part the fields and entries of the file, so they have to be escaped, and
    // so does the backslash.
    const std::string oddKey = "weather\t\\ 天气\n";
    {
        // The end of this block destroys the object and thereby saves; the next one reads the
        // file.
        PlayerPrefs prefs;
        prefs.SetInt("volume", -7);
        prefs.SetFloat("ratio", 1.7777778f);
        prefs.SetString(oddKey, "two\nlines\\n");
        prefs.SetString("empty", "");
        prefs.SetInt("gone", 1);
        prefs.DeleteKey("gone");
    }
    PlayerPrefs prefs;
    EXPECT_EQ(prefs.GetInt("volume"), -7);
    EXPECT_EQ(prefs.GetFloat("ratio"), 1.7777778f);
    EXPECT_EQ(prefs.GetString(oddKey), "two\nlines\\n");
    EXPECT_TRUE(prefs.HasKey("empty"));
    EXPECT_FALSE(prefs.HasKey("gone"));
    EXPECT_EQ(prefs.GetString("volume", "other"), "other") << "another type reads as missing";
    EXPECT_EQ(prefs.GetInt("missing"), 0);
}

TEST_F(PlayerPrefsTest, MayBeReadByAnotherThreadWhileTheyChange) {
    PlayerPrefs prefs;
    std::atomic<int> readsLeft = 50'000;
    std::atomic<bool> isWhole = true;
    std::thread reader([&] {
        for (; readsLeft > 0; --readsLeft) {
            const std::string text = prefs.GetString("letters", "-");
            // Each stored text repeats one letter, so two different letters in it mean that a read
            // met a half-finished write. The text is never empty, since "-" stands in for a
            // deleted one.
            if (text.find_first_not_of(text.front()) != std::string::npos) isWhole = false;
        }
    });
    for (std::size_t i = 0; readsLeft > 0; ++i) {
        // Lengths run from 100 to 100 + 49 * 60 = 3040, so the texts keep changing in size as well
        // as in letter.
        prefs.SetString("letters", std::string(100 + i % 50 * 60, static_cast<char>('a' + i % 26)));
        if (i % 100 == 0) prefs.DeleteAll();
    }
    reader.join();
    EXPECT_TRUE(isWhole);
}

TEST_F(PlayerPrefsTest, AreSavedWhenTheProgramIsPaused) {
    PlayerPrefs prefs;
    // Set during the pause itself, and still part of what is saved.
    application.pauseChanged.Add([&](bool isPaused) { prefs.SetInt("paused", isPaused); });
    application.SetPaused(true);
    EXPECT_EQ(Files::Find(folder / "preferences"), "int\tpaused\t1\n");
}

TEST_F(PlayerPrefsTest, LoseNothingWhenTheFileIsDamaged) {
    const std::string text = "int\tvolume\t5\nint\tbroken\t5x\ntext\tname\tAnna\\\nfloat\tratio\t0.5\nte";
    Files::Write(folder / "preferences", text);
    std::string said;
    // Listens before the preferences exist, so that no message is missed. The texts are joined, so
    // a second message would fail the comparison.
    const LogSubscription heard = Log::Subscribe([&](const LogLine& line) { said += line.text; });

    PlayerPrefs prefs;
    EXPECT_EQ(prefs.GetInt("volume"), 5);
    EXPECT_EQ(prefs.GetFloat("ratio"), 0.5f);
    EXPECT_EQ(said, "The player's preferences in " + folder.path +
                        "/preferences are damaged: unreadable line 2, 3, 5. " + "The file is kept as " + folder.path +
                        "/preferences.damaged");
    EXPECT_EQ(Files::Find(folder / "preferences.damaged"), text);
    // Only the readable entries remain, now ordered by key: "ratio" comes before "volume".
    EXPECT_EQ(Files::Find(folder / "preferences"), "float\tratio\t0.5\nint\tvolume\t5\n");
}

}  // namespace
}  // namespace rail::engine
