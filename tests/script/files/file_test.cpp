/*
 * Tests path resolution, attributes, listings, copying, deletion and byte streams on the real file
 * system. Disk tests work in a folder that is emptied before and removed after each test. Contents
 * are mostly prepared or read back through engine Files, so the script classes are checked against
 * a second route to the disk. The stream test keeps one stream and one file throughout, and each
 * opening builds on the bytes the previous one left.
 */
#include "script/files/file.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "engine/platform/files.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"
#include "script/files/file_stream.h"
#include "script/library/object_utils.h"

namespace rail::as3r {
namespace {

using engine::Files;

class Folder : public testing::Test {
protected:
    // The process id keeps test runs that share a temp directory apart. Removing first clears what
    // an aborted run with the same id may have left.
    Folder() : path(testing::TempDir() + std::to_string(::getpid()) + "script_files") {
        std::filesystem::remove_all(path);
        std::filesystem::create_directories(path);
    }
    ~Folder() override { std::filesystem::remove_all(path); }

    std::string Names(const AS3Array& files) const {
        std::string names;
        // A space follows every name, the last included, so expected lists end in one. The order
        // of the listing counts too.
        for (std::int32_t i = 0; i < files.Length(); ++i) names += files.getElement<File>(i)->name().Str() + " ";
        return names;
    }

    const std::string path;
};
using FileOnDisk = Folder;
using FileStreamOnDisk = Folder;

TEST(File, ResolvesItsPath) {
    // Trailing slashes go, except for the root itself, and backslashes turn into slashes. "app:/"
    // is a prefix only at the start: within "/x/app:/" it just loses its last slash.
    const std::pair<const char*, std::string> cases[] = {
        {"app:/a/b", File::app_pre_path() + "a/b"},
        {"app-storage:/a/", File::app_storage_pre_path() + "/a"},
        {"\\x\\y.txt", "/x/y.txt"},
        {"/x/app:/", "/x/app:"},
        {"/", "/"},
    };
    for (const auto& [path, url] : cases) EXPECT_EQ(File(path).url, url) << path;
    EXPECT_EQ(File("/x/y.txt").extension, "txt");
    // A dot in a folder's name does not give the file an extension.
    EXPECT_EQ(File("/x.y/z").extension, "");
    EXPECT_EQ(File("/x/y").parent()->url, "/x");
    EXPECT_EQ(File("/").parent(), nullptr);
    EXPECT_EQ(File("x").parent(), nullptr);
    EXPECT_THROW(File(""), ArgumentException);
    EXPECT_EQ(File().name(), "");
}

TEST_F(FileOnDisk, ReportsFileAttributes) {
    File folder(path + "/new/deep");
    EXPECT_FALSE(folder.exists() || folder.isDirectory);
    EXPECT_EQ(folder.modificationDate(), nullptr);
    folder.createDirectory();
    EXPECT_TRUE(folder.exists() && folder.isDirectory);
    EXPECT_EQ(folder.getDirectoryListing(true)->Length(), 0);

    Files::Write(path + "/new/b.txt", "\xEF\xBB\xBFtext");
    Files::Write(path + "/new/a.txt", "");
    const Shared<File> file = folder.parent()->resolvePath("b.txt");
    // Three bytes of UTF-8 byte order mark plus four letters make 7. The size counts the mark,
    // while readAllText leaves it out.
    EXPECT_EQ(file->size(), 7);
    EXPECT_EQ(file->readAllText(), "text");
    EXPECT_EQ(Names(*folder.parent()->getDirectoryListing(true)), "a.txt b.txt deep ");
    EXPECT_EQ(Names(*folder.parent()->getDirectoryListing(false)), "a.txt b.txt ");
    // 1970 had 365 days, so this is the first moment of 1971 in UTC.
    const auto written = std::chrono::system_clock::from_time_t(86'400 * 365);
    std::filesystem::last_write_time(file->url.Str(), std::chrono::file_clock::from_sys(written));
    EXPECT_EQ(file->modificationDate()->fullYear, 1971);
    EXPECT_TRUE(ObjectUtils::getDateString(file).View().starts_with("1971-1-1 "));
    EXPECT_EQ(ObjectUtils::getDateString(folder.resolvePath("missing")), "--");

    // Even with false, a folder that still has contents is removed along with them.
    folder.parent()->deleteDirectory(false);
    EXPECT_FALSE(folder.exists() || file->exists());
}

TEST_F(FileOnDisk, CopiesFilesAndFolders) {
    Files::Write(path + "/from/a", "a");
    Files::Write(path + "/from/sub/b", "b");
    const File source(path + "/from/a");
    source.copyTo(File(path + "/to/deep/copy"), false);
    EXPECT_EQ(Files::Read(path + "/to/deep/copy"), "a");
    Files::Write(path + "/from/a", "new");
    EXPECT_ANY_THROW(source.copyTo(File(path + "/to/deep/copy"), false));
    source.copyTo(File(path + "/to/deep/copy"), true);
    EXPECT_EQ(Files::Read(path + "/to/deep/copy"), "new");

    File(path + "/from").copyTo(File(path + "/to"), false);
    EXPECT_EQ(Files::Read(path + "/to/sub/b"), "b");
    // The target does not exist, so the contents land in its parent: "a" ends up in /other, not in
    // /other/missing.
    File(path + "/from").copyTo(File(path + "/other/missing"), false);
    EXPECT_EQ(Files::Read(path + "/other/a"), "new");

    File::CopyFolder(path + "/from/", path + "/from/sub/inner");  // terminates although the target is inside the source
    EXPECT_EQ(Files::Read(path + "/from/sub/inner/sub/b"), "b");
    EXPECT_ANY_THROW(File::CopyFolder(path + "/none", path + "/to"));
    EXPECT_THROW(source.copyToAsync(FileReference(), true), Error);
}

TEST_F(FileStreamOnDisk, OpensInItsModes) {
    const File file(path + "/deep/file");
    FileStream stream;
    try {
        stream.open(file, FileMode::READ);
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_EQ(error.Message(), "文件流打开失败：" + path + "/deep/file\nNo such file or directory");
    }
    EXPECT_THROW(stream.open(file, "other"), Error);
    // Neither failed open left the stream usable.
    EXPECT_THROW(stream.writeByte(1), InvalidOperationException);

    stream.open(file, FileMode::WRITE);
    stream.writeUTFBytes("é");
    stream.writeUTF("a");
    stream.writeShort(2);
    stream.close();
    // Neither string gets a length prefix, and the short is stored low byte first. The explicit 5
    // keeps the final zero byte in the comparison.
    EXPECT_EQ(Files::Read(path + "/deep/file"), std::string_view("\xC3\xA9\x61\x02\0", 5));
    EXPECT_THROW(stream.writeByte(1), InvalidOperationException);

    stream.open(file, FileMode::APPEND);
    stream.writeByte('x');
    stream.close();
    stream.open(file, FileMode::READ);
    EXPECT_EQ(stream.Length, 6u);
    // The short occupies bytes 3 and 4, which leaves one. readInt needs four and throws, but must
    // not consume that byte, since the "x" is read next.
    stream.position = 3;
    EXPECT_EQ(stream.readShort(), 2);
    EXPECT_EQ(stream.getBytesAvailable(), 1u);
    EXPECT_THROW(stream.readInt(), EOFException);
    EXPECT_EQ(stream.readUTFBytes(1), "x");

    // Opens over the still open stream and empties the file. The number can be read back without
    // moving the position, so writing does not advance reading.
    stream.open(file, FileMode::UPDATE);
    EXPECT_EQ(stream.Length, 0u);
    stream.writeInt(7);
    EXPECT_EQ(stream.readInt(), 7);
    EXPECT_THROW(stream.writeMultiByte("a", "utf-8"), Error);
    EXPECT_THROW(stream.getEndian(), NotImplementedException);
}

}  // namespace
}  // namespace rail::as3r
