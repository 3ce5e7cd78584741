/*
 * Checks that a record written to disk in one of the file forms can be read back, and that failed,
 * interrupted or damaged writes do no harm. A FileIO joins a form, a record and a path. Export
 * starts the write and returns a Task whose Get gives the outcome, Import loads the file, and Read
 * then hands out what was loaded. The loaded record is separate from the one passed in, so the
 * tests can compare the two or let them differ on purpose.
 */
#include "framework/io/file_io.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <random>
#include <thread>

#include "base/error/exception.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "framework/data/filter_data.h"
#include "framework/settings/game_settings.h"

namespace rail {
namespace {

using engine::Files;

class FileIOTest : public testing::Test {
protected:
    engine::HeadlessApp _app;
    engine::TempFolder _folder;
};

TEST_F(FileIOTest, AMissingFileSucceedsWithoutARecord) {
    SAssetVersion version;
    std::vector<bool> told;
    const auto tell = [&](bool succeeded) { told.push_back(succeeded); };
    for (const std::string& path : {std::string(), _folder / "missing"}) {
        FileIO file(FileForm::Json, version, path, "", true);
        EXPECT_TRUE(file.Import(tell));
        // A successful Import doesn't promise a record, so callers have to check Read for null
        // before using it.
        EXPECT_EQ(file.Read(), nullptr);
    }
    EXPECT_EQ(told, (std::vector{true, true}));
}

TEST_F(FileIOTest, AFailedWriteKeepsTheOldFile) {
    SAssetVersion version = SAssetVersion::Decode("1.2.3");
    const std::string path = _folder / "version";
    EXPECT_TRUE(FileIO(FileForm::Json, version, path).Export().Get());
    // The negative part makes the next export fail. The last import still has to find 1.2.3, which
    // can't come from this variable any more.
    version.max = -1;
    std::vector<bool> told;
    EXPECT_FALSE(
        FileIO(FileForm::Json, version, path).Export([&](bool succeeded) { told.push_back(succeeded); }).Get());
    // /proc/version is a regular file on Linux, so nothing can be created below it, whatever
    // rights the test runs with.
    EXPECT_FALSE(FileIO(FileForm::Json, version, "/proc/version/below").Export().Get());
    EXPECT_EQ(told, std::vector{false});
    FileIO file(FileForm::Json, version, path);
    EXPECT_TRUE(file.Import());
    EXPECT_EQ(static_cast<const SAssetVersion*>(file.Read())->Full(), "1.2.3");
}

TEST_F(FileIOTest, ExportWritesASnapshot) {
    SAssetVersion version = SAssetVersion::Decode("1.2.3");
    // The FileIO is a temporary that is gone after this statement, while the write may still be
    // going on. The values must therefore be taken during Export, or the 9 assigned next could
    // reach the file.
    Task<bool> writing = FileIO(FileForm::Binary, version, _folder / "version", "", true).Export();
    version.max = 9;
    EXPECT_TRUE(writing.Get());
    FileIO file(FileForm::Binary, version, _folder / "version");
    file.Import();
    EXPECT_EQ(static_cast<const SAssetVersion*>(file.Read())->max, 1);
}

TEST_F(FileIOTest, SupportsOtherEncodings) {
    HotfixConfig config;
    config.videoResPath = "视频";
    const TextEncoding chinese("gb2312"), wide("utf-16");
    for (const FileForm form : {FileForm::JsonAes, FileForm::TokenHs256, FileForm::Binary}) {
        SCOPED_TRACE(static_cast<int>(form));
        for (const TextEncoding& encoding : {chinese, wide}) {
            FileIO file(form, config, _folder / "config", "0123456789abcdef", false, encoding);
            EXPECT_TRUE(file.Export().Get());
            ASSERT_TRUE(file.Import());
            EXPECT_TRUE(IsSameData(*file.Read(), config));
        }
        // The inner loop wrote UTF-16 last. Reading that as gb2312 may fail or may give another
        // record; only an equal record would be wrong.
        FileIO other(form, config, _folder / "config", "0123456789abcdef", false, chinese);
        EXPECT_FALSE(other.Import() && IsSameData(*other.Read(), config)) << "it is the other one's now";
    }
    EXPECT_THROW(TextEncoding("none"), ArgumentException);

    // JSON is UTF-8 unless a byte order mark says otherwise.
    FileIO file(FileForm::Json, config, _folder / "config");
    // FF FE marks little-endian UTF-16. It is put in front by hand, and the reader gets no
    // encoding argument, so the mark is its only hint.
    Files::Write(_folder / "config", "\xff\xfe" + wide.ToBytes(config.ToString()).Str());
    ASSERT_TRUE(file.Import());
    EXPECT_TRUE(IsSameData(*file.Read(), config));
}

// Kills a process that keeps writing two long lists alternately.
TEST_F(FileIOTest, ACrashLeavesTheOldFileOrTheNewOne) {
    const std::string path = _folder / "list";
    std::array<WhiteList, 2> lists;
    // The lists have 20,000 and 20,001 entries, so a cut or mixed file equals neither. Their size
    // makes it likely that the kill lands in the middle of a write.
    for (std::size_t i = 0; i < lists.size(); ++i)
        lists[i].list.assign(20'000 + i, String("a scene's name of some length"));
    // Without a first file an early kill could leave none, and Import would then succeed with a
    // null record.
    ASSERT_TRUE(FileIO(FileForm::Json, lists[0], path).Export().Get());

    for (int round = 0; round < 8; ++round) {
        const pid_t writer = ::fork();
        if (writer == 0) {
            // The child never leaves this loop, so it can't go on to run the rest of the test;
            // only the signal ends it.
            for (int i = 0;; ++i) FileIO(FileForm::Json, lists[static_cast<std::size_t>(i % 2)], path).Export();
        }
        // The delay grows from 7 ms in the first round to 16.1 ms in the eighth, to hit different
        // moments of the writing.
        std::this_thread::sleep_for(std::chrono::microseconds(7000 + 1300 * round));
        ::kill(writer, SIGKILL);
        ::waitpid(writer, nullptr, 0);
        WhiteList any;
        FileIO file(FileForm::Json, any, path);
        ASSERT_TRUE(file.Import());
        EXPECT_TRUE(IsSameData(*file.Read(), lists[0]) || IsSameData(*file.Read(), lists[1]));
    }
}

// Randomly corrupts each format. The result must be an error or a record that can be written again.
TEST_F(FileIOTest, DamagedFilesDoNoHarm) {
    GameSettingsData settings;
    settings.verSettings.verUrlInfo.secretKey = "0123456789abcdef";
    settings.hotfixConfig.videoResPath = "视频";
    const std::string path = _folder / "file";
    // A fixed seed repeats the same damage on each run, so a failing round can be reproduced.
    std::mt19937 random(7);
    // Gives 0 to count - 1. The count must not be 0, as the subtraction would wrap around.
    const auto pick = [&](std::size_t count) {
        return std::uniform_int_distribution<std::size_t>(0, count - 1)(random);
    };
    int refused = 0;
    for (std::size_t form = 0; form <= static_cast<std::size_t>(FileForm::Binary); ++form) {
        FileIO file(static_cast<FileForm>(form), settings, path);
        ASSERT_TRUE(file.Export().Get());
        const std::string whole = Files::Read(path);
        for (int round = 0; round < 60; ++round) {
            std::string damaged = whole;
            for (std::size_t i = pick(4) + 1; i > 0; --i) damaged[pick(damaged.size())] = static_cast<char>(pick(256));
            // A quarter of the rounds cut the file, possibly down to nothing. The + 1 in the next
            // line keeps pick valid for that empty string.
            if (pick(4) == 0) damaged.resize(pick(damaged.size()));
            if (pick(8) == 0) damaged.insert(pick(damaged.size() + 1), damaged.substr(0, 40));
            Files::Write(path, damaged, Files::Flush::Later);
            if (!file.Import()) {
                ++refused;
                continue;
            }
            const std::unique_ptr<JsonData> read = file.Read()->Clone();
            for (const FileForm again : {FileForm::Json, FileForm::Binary}) {
                // This overwrites the damaged file, which is fine because each round starts again
                // from the bytes in whole.
                FileIO copy(again, *read, path);
                ASSERT_TRUE(copy.Export().Get());
                ASSERT_TRUE(copy.Import()) << "form " << form << " round " << round;
                EXPECT_TRUE(IsSameData(*copy.Read(), *read));
            }
        }
    }
    // Ensures that the damage is really noticed; otherwise the loop could pass with nearly all
    // files accepted.
    EXPECT_GT(refused, 250);
}

}  // namespace
}  // namespace rail
