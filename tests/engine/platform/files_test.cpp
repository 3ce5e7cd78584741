/*
 * Checks reading and writing of whole files in a temporary folder. A write creates missing
 * folders, replaces the old content and leaves nothing else behind, even if it fails. A missing
 * file is no error for Find, but it is one for Read.
 */
#include "engine/platform/files.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "base/error/exception.h"
#include "engine/testing/temp_folder.h"

namespace rail::engine {
namespace {

TEST(Files, WritesLeaveNoTemporaryFiles) {
    const TempFolder folder;
    const std::string path = folder / "a/b/save.data";
    EXPECT_EQ(Files::Find(path), std::nullopt);
    Files::Write(path, "first");
    // The length is given because the text starts with a zero byte, at which a plain literal would
    // end.
    Files::Write(path, std::string("\0second", 7));
    EXPECT_EQ(Files::Read(path), std::string("\0second", 7));
    const std::filesystem::directory_iterator entries(folder / "a/b");
    EXPECT_EQ(std::distance(begin(entries), end(entries)), 1);
}

TEST(Files, NameTheFileAndTheReasonWhenTheyFail) {
    const TempFolder folder;
    // A folder that isn't empty takes the place of the file, so that reading and writing both fail
    // on it.
    std::filesystem::create_directories(folder / "taken/by a folder");
    const auto failureOf = [](const auto& work) -> std::string {
        try {
            work();
        } catch (const Exception& error) {
            return error.Message();
        }
        return "none";
    };
    EXPECT_EQ(failureOf([&] { Files::Read(folder / "none"); }),
              "can't open " + folder.path + "/none: No such file or directory");
    EXPECT_EQ(failureOf([&] { Files::Find(folder / "taken"); }),
              "can't read " + folder.path + "/taken: Is a directory");
    EXPECT_EQ(failureOf([&] { Files::Write(folder / "taken", "x"); }),
              "can't write " + folder.path + "/taken: Is a directory");
    const std::filesystem::directory_iterator entries(folder.path);
    EXPECT_EQ(std::distance(begin(entries), end(entries)), 1) << "a failed write leaves no half file behind";
}

TEST(FileLeftovers, ThoseOfKilledProcessesGoWithTheNextWrite) {
    const TempFolder folder;
    // The parent of the test is a process that surely runs, so a file with its number may still be
    // in use.
    const std::string running = "save.new" + std::to_string(::getppid()) + "-0";
    // The first number is beyond what Linux gives to a process. The last name doesn't end in a
    // digit and thus isn't taken for a leftover.
    for (const std::string& name : {std::string("save.new99999999-3"), running, std::string("save.new1-0x")}) {
        std::ofstream(folder / name) << "half";
    }
    Files::Write(folder / "other", "whole");
    EXPECT_FALSE(Files::Find(folder / "save.new99999999-3"));
    EXPECT_TRUE(Files::Find(folder / running));
    EXPECT_TRUE(Files::Find(folder / "save.new1-0x"));
}

}  // namespace
}  // namespace rail::engine
