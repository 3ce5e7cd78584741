/*
 * Tests helpers that read, write, copy, clear and list files, on real files in a temp folder. The
 * helpers take loosely typed arguments: a path may be a string or a File, and a list of folders
 * may contain lists. Many cases therefore check which values are accepted and which message a
 * rejected one gives. Two tests change a setting of the whole process, the file size limit or the
 * current directory, and restore it before their last checks.
 */
#include "script/files/file_utils.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>

#include "engine/platform/files.h"
#include "engine/testing/temp_folder.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/script_error.h"

namespace rail::as3r {
namespace {

using engine::Files;

class FileUtilsOnDisk : public testing::Test {
protected:
    std::string Names(const Shared<AS3Array>& files) const {
        std::string names;
        for (std::int32_t i = 0; i < files->Length(); ++i) names += files->getElement<File>(i)->name().Str() + " ";
        return names;
    }

    engine::TempFolder folder;
    // Initialised from the folder, so it must be declared after it. It ends in a slash, so tests
    // append names directly.
    const std::string path = folder / "files/";
};

// Catches only Error. Any other exception passes through and fails the test, and "none" tells a
// call that did not throw from one with a wrong message.
std::string FailureOf(const std::function<void()>& call) {
    try {
        call();
    } catch (const Error& error) {
        return error.Message();
    }
    return "none";
}

TEST_F(FileUtilsOnDisk, ValuesAndStringsRoundTrip) {
    const Value object = FlashCore::createObject(std::vector<Value>{"a", 1});
    FileUtils::writeObject(path + "object", object);
    // The length is given because the data contains zero bytes. Comparing the raw bytes makes a
    // change of format fail even where writing and reading still agree with each other.
    EXPECT_EQ(Files::Read(path + "object"), std::string_view("\x07\0\0\0\x08\0\x01\x61\x02\0\0\0\x01", 13));
    EXPECT_EQ(FileUtils::tryReadObject(path + "object")->getInt("a"), 1);
    FileUtils::writeObject(MakeShared<File>(path + "int"), 5);
    EXPECT_EQ(FileUtils::readObject(path + "int"), Value(5));
    // Three ways to get null instead of an exception: a value that is no object, a missing file
    // and a file cut short. readObject, in contrast, returns the plain 5.
    EXPECT_EQ(FileUtils::tryReadObject(path + "int"), nullptr);
    EXPECT_EQ(FileUtils::tryReadObject(path + "missing"), nullptr);
    Files::Write(path + "damaged", "\x07");
    EXPECT_EQ(FileUtils::tryReadObject(path + "damaged"), nullptr);

    FileUtils::writeUTFBytes(path + "text", "é");
    EXPECT_EQ(FileUtils::readUTFBytes("file://" + path + "text", true), nullptr);
    EXPECT_EQ(FileUtils::GetPlatformByte("file://" + path + "text", true), "é");
    EXPECT_EQ(FileUtils::readUTFBytes(path + "text"), "é");

    const auto bytes = MakeShared<ByteArray>("abcd", Endian::bigEndian);
    // Offset 1 and length 2 pick "bc" out of "abcd". In the append below, 0 and 0 stand for the
    // whole array, which makes "bcabcd". Writing leaves the array's own position at 0.
    FileUtils::writeBytes(bytes, path + "bytes", 1, 2);
    EXPECT_EQ(bytes->Position(), 0);
    FileUtils::writeBytes(path + "bytes", bytes, 0, 0, FileMode::APPEND);
    EXPECT_EQ(FileUtils::readBytes(path + "bytes")->Bytes(), "bcabcd");
    FileUtils::saveConfirmed(nullptr, {path + "bytes", bytes});
    EXPECT_EQ(FileUtils::readBytes(path + "bytes")->Bytes(), "abcd");
}

TEST_F(FileUtilsOnDisk, ErrorsNameTheRejectedArgument) {
    Files::Write(path + "file", "content");
    const auto empty = MakeShared<ByteArray>();
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"参数类型错误", [] { FileUtils::readBytes(nullptr); }},
        {"参数类型错误5", [] { FileUtils::readUTFBytes(5, true); }},
        {"未能读取到任何数据", [&] { FileUtils::readBytes(path + "missing"); }},
        {"length=0错误出现", [&] { FileUtils::writeBytes(path + "new", empty); }},
        {"TODO FileStream::writeMultiByte", [&] { FileUtils::writeMultiBytes(path + "file", "a", "utf-8"); }},
        {"未知的数据格式",
         [&] {
             FileUtils::saveConfirmed(nullptr, {path + "file", nullptr});
         }},
        {"from和target必须是目录", [&] { FileUtils::joinDirectory(path, path + "file"); }},
        {"FileUtils Args Error:", [&] { FileUtils::copyToDirectory(nullptr, path); }},
        {"FileUtils DIR args Error5", [&] { FileUtils::copyToDirectory(path + "file", 5); }},
        {"第[1]参数不是一个文件夹", [&] { FileUtils::copyToDirectory(path + "file", path + "file"); }},
    };
    // Compares the whole message, including the rejected value where one is appended, such as the
    // 5.
    for (const auto& [message, call] : cases) EXPECT_EQ(FailureOf(call), message);
    EXPECT_EQ(FailureOf([&] { FileUtils::copyToDirectory(path + "none", path); }),
              "Target Folder Missing:" + path + "none");
    // The last argument turns the missing source into a null result.
    EXPECT_EQ(FileUtils::copyToDirectory(path + "none", path, false, true), nullptr);
    // A rejected write must leave no trace: no new file appears, and the existing one keeps its
    // content.
    EXPECT_FALSE(std::filesystem::exists(path + "new"));
    EXPECT_EQ(Files::Read(path + "file"), "content");
}

TEST_F(FileUtilsOnDisk, CopiesAndClearsFolders) {
    Files::Write(path + "from/a", "from");
    Files::Write(path + "from/sub/b", "from");
    Files::Write(path + "target/a", "target");
    // Where both folders have a file, the one from the second wins, so output/a holds "target".
    // The result goes to the third folder, and the second gains nothing.
    FileUtils::joinDirectory(path + "from", path + "target", path + "output");
    EXPECT_EQ(Files::Read(path + "output/a"), "target");
    EXPECT_EQ(Files::Read(path + "output/sub/b"), "from");
    EXPECT_FALSE(std::filesystem::exists(path + "target/sub"));
    // Only contents count: two different paths with equal text are not different. A missing file
    // counts as different even from itself.
    EXPECT_TRUE(FileUtils::isDifferentFile(path + "from/a", path + "output/a"));
    EXPECT_FALSE(FileUtils::isDifferentFile(path + "from/sub/b", path + "from/a"));
    EXPECT_TRUE(FileUtils::isDifferentFile(path + "none", path + "none"));

    // The folder is copied under its own name, not just its contents.
    EXPECT_EQ(FileUtils::copyToDirectory(path + "from", path + "new")->url, path + "new/from");
    EXPECT_EQ(Files::Read(path + "new/from/sub/b"), "from");
    EXPECT_ANY_THROW(FileUtils::copyToDirectory(path + "from/a", path + "new/from"));

    // Clearing deletes files but keeps the folders, and must not follow this link, or it would
    // empty the source folder.
    std::filesystem::create_directory_symlink(path + "from", path + "new/link");
    FileUtils::clearDirectory(path + "new");
    EXPECT_TRUE(std::filesystem::is_empty(path + "new/from/sub"));
    EXPECT_TRUE(std::filesystem::exists(path + "from/a")) << "it lies elsewhere";
}

TEST_F(FileUtilsOnDisk, ListsFiles) {
    for (const char* file : {"a.png", "b.PNG", "c", "x.svg", "sub.d/e.png", "sub.d/low/f.txt", ".git/config"}) {
        Files::Write(path + file, "");
    }
    // The extension is compared with case here, so b.PNG is left out. getFilesFromFolder below
    // ignores case and finds it.
    EXPECT_EQ(Names(FileUtils::getListRecursive(path, "png")), "a.png e.png ");
    EXPECT_EQ(Names(FileUtils::getListRecursive(path, nullptr, nullptr, nullptr, 1)), "a.png b.PNG c x.svg ");
    EXPECT_EQ(Names(FileUtils::getListRecursive(path, AS3Array::Of({"txt", "png"}), "e")), "e.png ");

    EXPECT_EQ(Names(FileUtils::getFilesFromFolder(path)), "a.png b.PNG c x.svg e.png f.txt ");
    EXPECT_EQ(Names(FileUtils::getFilesFromFolder(path, nullptr, "PNG", false)), "a.png b.PNG ");
    EXPECT_EQ(Names(FileUtils::getFilesFromFolder(path, nullptr, 5)), "");
    // With the last flag set, sub.d is listed itself instead of being entered, and "c", which has
    // no extension, is left out.
    EXPECT_EQ(Names(FileUtils::getFilesFromFolder(path, nullptr, nullptr, true, true)), "a.png b.PNG x.svg sub.d ");
    // An entry excludes only if its value is true, so a.png stays. Excluding sub.d stops the walk
    // from entering it, yet the same folder named as a root is still searched and gives e.png. The
    // missing root is passed over.
    const Value excluded = FlashCore::createObject(std::vector<Value>{"sub.d", true, "c", 1, "a.png", false});
    const Shared<AS3Array> extensions = AS3Array::Of({"SVG", "png"});
    EXPECT_EQ(Names(FileUtils::getFilesFromFolder(AS3Array::Of({path, path + "none", path + "sub.d"}), nullptr,
                                                  extensions, true, false, excluded)),
              "a.png b.PNG x.svg e.png ");
    // The caller's own array is changed: its extensions are now in lower case.
    EXPECT_EQ(extensions->join(","), "svg,png");

    const Shared<AS3Array> roots = AS3Array::Of({path + "sub.d/low"});
    // Lists are flattened in order and nothing is merged, so f.txt, reachable through both
    // entries, comes twice.
    EXPECT_EQ(Names(FileUtils::getFilesFromFolder(AS3Array::Of({roots, path + "sub.d"}))), "f.txt e.png f.txt ");
    roots->SetAt(0, roots);
    EXPECT_THROW(FileUtils::getFilesFromFolder(roots), Exception);
    roots->SetAt(0, nullptr);  // breaks the cycle

    // The package starts after the last "src" folder; without one there is no name.
    EXPECT_EQ(FileUtils::getAS3FullClassName(File("/x/src/y/src/a/b/Unit.as")), "a.b.Unit");
    EXPECT_EQ(FileUtils::getAS3FullClassName(File("/x/Unit.as")), nullptr);
}

TEST_F(FileUtilsOnDisk, AFailedWriteKeepsTheOldContent) {
    FileUtils::writeUTFBytes(path + "save", "old");
    rlimit usual{};
    ::getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered. Keeping the hard limit lets the process raise the soft one
    // again.
    const rlimit fullDisk{.rlim_cur = 10, .rlim_max = usual.rlim_max};
    // By default this signal ends the process. When it is ignored, the write past 10 bytes fails
    // with an error that can be reported.
    std::signal(SIGXFSZ, SIG_IGN);
    ::setrlimit(RLIMIT_FSIZE, &fullDisk);
    // Nothing is checked until the limit is back, since it applies to any file the process writes,
    // test output included.
    const std::string failure = FailureOf([&] { FileUtils::writeUTFBytes(path + "save", std::string(100, 'x')); });
    ::setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_NE(failure.find("File too large"), std::string::npos) << failure;
    EXPECT_EQ(FileUtils::readUTFBytes(path + "save"), "old");
}

TEST_F(FileUtilsOnDisk, CopiesToABareNameAndThrowsOurOwnExceptions) {
    FileUtils::writeUTFBytes(path + "from", "text");
    const std::filesystem::path project = std::filesystem::current_path();
    // The folder exists by now because the write above went into it. The bare names below have no
    // parent, so copying must manage without one.
    std::filesystem::current_path(path);
    EXPECT_NO_THROW(File("from").copyTo(File("to"), false));
    EXPECT_THROW(File("from").copyTo(File("to"), false), Exception);
    EXPECT_THROW(File("missing").getDirectoryListing(true), Exception);
    std::filesystem::current_path(project);
    EXPECT_EQ(FileUtils::readUTFBytes(path + "to"), "text");
}

}  // namespace
}  // namespace rail::as3r
