/*
 * Packs folders into zip archives, unpacks them and compresses texts, then compares what comes
 * back. The tests work in a temp folder; archives come from ZipTool, or straight from libzip when
 * a test has to choose the entry names. Damaged input must end in the right content or an
 * exception, and a file already in the target has to survive a failed entry.
 */
#include "core/files/zip_tool.h"

#include <gtest/gtest.h>
#include <zip.h>

#include <filesystem>

#include "base/error/exception.h"
#include "core/files/file_tool.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"
#include "tests/damage.h"

namespace rail {
namespace {

using engine::Files;

struct Entry {
    std::string name, text;
};

class ZipToolTest : public testing::Test {
protected:
    std::string MakeArchive(const std::vector<Entry>& entries) {
        const std::string path = folder / "made.zip";
        zip_t* zip = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const Entry& entry : entries) {
            if (entry.name.ends_with('/')) {
                zip_dir_add(zip, entry.name.c_str(), 0);
            } else {
                // libzip doesn't copy the text but reads it in zip_close, and the 0 keeps it from
                // freeing the buffer. The entries therefore have to outlive that call.
                zip_file_add(zip, entry.name.c_str(), zip_source_buffer(zip, entry.text.data(), entry.text.size(), 0),
                             0);
            }
        }
        zip_close(zip);
        return path;
    }
    // An absent file reads as "missing", which sets it apart from an empty one.
    std::string Text(const std::string& path) const { return FileTool::Read(folder / path).value_or("missing"); }

    engine::HeadlessApp app;
    engine::TempFolder folder;
};

TEST_F(ZipToolTest, AFolderRoundTrips) {
    Files::Write(folder / "from/b/c.txt", "deep");
    Files::Write(folder / "from/top.txt", "top");
    Files::Write(folder / "from/old.zip", "never");
    Files::Write(folder / "from/secret.txt", "no");
    Files::Write(folder / "from/out/x.txt", "no");
    for (const std::string password : {"", "open sesame"}) {
        ZipTool::ZipDirectory(folder / "from", folder / "a.zip", 6, password, {folder / "from/secret.txt"},
                              {folder / "from/out"});
        // Two of the five files are packed: secret.txt and out/ are on the exclusion lists, and
        // old.zip is left out without being named there.
        EXPECT_EQ(ZipTool::GettZipSize(folder / "a.zip"), 2);
        // Files from the first round could otherwise hide a failure in the second.
        FileTool::DeleteFolder(folder / "to");
        ZipTool::UnZip(folder / "a.zip", folder / "to", password);
        EXPECT_EQ(Text("to/b/c.txt"), "deep");
        EXPECT_EQ(Text("to/top.txt"), "top");
    }
    EXPECT_THROW(ZipTool::UnZip(folder / "a.zip", folder / "to", "wrong"), Exception);
}

TEST_F(ZipToolTest, AnArchiveTakesSeveralFolders) {
    Files::Write(folder / "one/a.txt", "1");
    Files::Write(folder / "two/b.txt", "2");
    ZipWriter writer(folder / "a.zip", 6);
    ZipTool::ZipSub(folder / "one", "", writer);
    // The leading backslash is dropped and the rest becomes a folder in the archive, so b.txt ends
    // up as more/b.txt.
    ZipTool::ZipSub(folder / "two", "\\more", writer);
    writer.Close();
    EXPECT_THROW(ZipTool::ZipSub(folder / "two", "", writer), Exception);
    ZipTool::UnZip(folder / "a.zip", folder / "to", "");
    EXPECT_EQ(Text("to/a.txt") + Text("to/more/b.txt"), "12");
}

TEST_F(ZipToolTest, CountsFilesAmongAllEntries) {
    const std::string archive = MakeArchive({{"a/", ""}, {"a/1", "1"}, {"a/2", "2"}, {"a/b/3", "3"}});
    std::string seen;
    const auto note = [&](int total, int count) { seen += std::to_string(total) + ":" + std::to_string(count) + " "; };
    ZipTool::UnZip(
        archive, folder / "to", "", [&] { seen += "done"; }, note);
    // The total covers all four entries, the folder a/ included, while the running count covers
    // files alone and stops at 3. a/b has no entry of its own and must be made on the way.
    EXPECT_EQ(seen, "4:1 4:2 4:3 done");
}

TEST_F(ZipToolTest, EntriesCannotEscapeTheTargetFolder) {
    engine::RoutineHost host;
    // The target lies one level down, so a climbing entry would land inside the temp folder, where
    // it can be seen: to/deep/a/../../x.txt is to/x.txt.
    for (const std::string name :
         {"../x.txt", "a/../../x.txt", "/tmp/x.txt", "..\\x.txt", "\\..\\x.txt", "C:\\x.txt"}) {
        const std::string archive = MakeArchive({{name, "bad"}, {"good.txt", "good"}});
        EXPECT_THROW(ZipTool::UnZip(archive, folder / "to/deep", ""), Exception) << name;

        // Clears what the direct call left, so that good.txt below can only come from the
        // coroutine. The bad entry makes it report failure once, yet the good one behind it is
        // still unpacked.
        FileTool::DeleteFolder(folder / "to");
        int done = 0, failed = 0;
        engine::RoutineScheduler::Get().Start(
            host, ZipTool::UnZipByCoroutine(
                      archive, folder / "to/deep", "", [&] { ++done; }, [&] { ++failed; }, {}));
        app.Frames(5);
        EXPECT_EQ(done, 0) << name;
        EXPECT_EQ(failed, 1) << name;
        EXPECT_EQ(Text("to/deep/good.txt"), "good") << name;
        EXPECT_EQ(Text("to/x.txt"), "missing") << name;
        EXPECT_EQ(Text("x.txt"), "missing") << name;
    }
}

using ZipToolFuzz = ZipToolTest;

TEST_F(ZipToolFuzz, ADamagedArchiveGivesTheRightFilesOrAnError) {
    const std::string text(3000, 'x');
    MakeArchive({{"a/1", text}, {"2", text + "2"}});
    Damage damage(*FileTool::Read(folder / "made.zip"));
    for (int i = 0; i < 300; ++i) {
        FileTool::Write(folder / "damaged.zip", damage.Next());
        FileTool::DeleteFolder(folder / "to");
        try {
            ZipTool::UnZip(folder / "damaged.zip", folder / "to", "");
        } catch (const Exception&) {
            continue;
        }
        // Names aren't covered by a checksum, but file contents are.
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "to")) {
            if (!entry.is_regular_file()) continue;
            const std::string bytes = *FileTool::Read(entry.path().string());
            EXPECT_TRUE(bytes == text || bytes == text + "2") << i;
        }
    }
    // At most 3, because a failed last round may leave no target folder. A fourth entry would mean
    // that something was written beside the target.
    EXPECT_LE(std::ranges::distance(std::filesystem::directory_iterator(folder.path)), 3)
        << "two archives and the target";
}

TEST_F(ZipToolFuzz, ADamagedStreamGivesTheRightTextOrAnError) {
    const std::string text = "what the server said, what the server said, and more";
    Damage damage(ZipTool::Compress(text));
    for (int i = 0; i < 3000; ++i) {
        try {
            // Only FormatException is accepted; another exception type or a different text fails
            // the test.
            EXPECT_EQ(ZipTool::Decompress(damage.Next()), text);
        } catch (const FormatException&) {
        }
    }
}

TEST_F(ZipToolTest, GzipTexts) {
    // The 100,000 zero bytes show that the length, not a terminator, decides where a text ends.
    for (const std::string& text :
         {std::string("abc"), std::string(), std::string(100'000, '\0'), std::string("站台")}) {
        EXPECT_EQ(ZipTool::Decompress(ZipTool::Compress(text)), text);
    }
    const std::string whole = ZipTool::Compress("a text of some length");
    // A gzip stream ends in an 8-byte trailer, so cutting 9 also takes the last byte of the
    // compressed data.
    EXPECT_THROW(ZipTool::Decompress(whole.substr(0, whole.size() - 9)), FormatException);
    EXPECT_THROW(ZipTool::Decompress("abc"), FormatException);
}

TEST_F(ZipToolTest, ADamagedEntryLeavesTheOldFile) {
    const std::string whole = Files::Read(MakeArchive({{"keep.txt", std::string(100000, 'x')}}));
    const std::size_t directory = whole.find("PK\1\2");
    const struct {
        const char* name;
        std::size_t inEntry, inDirectory;
    } fields[] = {{"checksum", 14, 16}, {"size", 22, 24}};
    for (const auto& field : fields) {
        SCOPED_TRACE(field.name);
        std::string damaged = whole;
        // The field is stored twice, in the entry's own header at the start and in the central
        // directory. Both get the value 10, so they agree with each other and only the data
        // contradicts them. The length 4 is passed because the literal holds zero bytes.
        for (const std::size_t at : {field.inEntry, directory + field.inDirectory})
            damaged.replace(at, 4, "\12\0\0\0", 4);
        Files::Write(folder / "damaged.zip", damaged);
        Files::Write(folder / "to/keep.txt", "old");
        EXPECT_THROW(ZipTool::UnZip(folder / "damaged.zip", folder / "to", ""), Exception);
        EXPECT_EQ(Text("to/keep.txt"), "old");
        // No half-written copy may stay beside the old file.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "to"), {}), 1);
    }
}

TEST_F(ZipToolTest, PacksEmptyFoldersColonsAndWithoutCompression) {
    std::filesystem::create_directory(folder / "from");
    ZipTool::ZipDirectory(folder / "from", folder / "empty.zip", 6);
    EXPECT_EQ(ZipTool::GettZipSize(folder / "empty.zip"), 0);

    const std::string text(5000, 'x');
    Files::Write(folder / "from/12:30.txt", text);
    ZipTool::ZipDirectory(folder / "from", folder / "stored.zip", 0);
    // Level 0 stores the bytes as they are, so the run of 5000 x is found inside the archive
    // itself.
    EXPECT_NE(Text("stored.zip").find(text), std::string::npos);
    ZipTool::UnZip(folder / "stored.zip", folder / "to", "");
    EXPECT_EQ(Text("to/12:30.txt"), text);
}

TEST_F(ZipToolTest, AnArchiveThatCannotBeWrittenCanBeClosedAgain) {
    std::filesystem::create_directories(folder / "from");
    FileTool::Write(folder / "from/a", "a");
    for (const bool isEmpty : {true, false}) {
        // The parent folder doesn't exist yet, and the plain file written at its path keeps Close
        // from making it. The writer has to hold on to its entries after that failure, since the
        // second Close must still write them.
        ZipWriter writer(folder / "late/a.zip", 6);
        if (!isEmpty) ZipTool::ZipSub(folder / "from", "", writer);
        FileTool::Write(folder / "late", "in the way");
        EXPECT_THROW(writer.Close(), Exception);
        FileTool::DeleteFile(folder / "late");
        std::filesystem::create_directory(folder / "late");
        writer.Close();
        EXPECT_EQ(ZipTool::GettZipSize(folder / "late/a.zip"), isEmpty ? 0 : 1);
        std::filesystem::remove_all(folder / "late");
    }
}

TEST_F(ZipToolTest, ReadsEveryMemberOfAGzipStream) {
    // Gzip members may be joined end to end; stopping after the first would give just "one, ".
    EXPECT_EQ(ZipTool::Decompress(ZipTool::Compress("one, ") + ZipTool::Compress("two")), "one, two");
}

}  // namespace
}  // namespace rail
