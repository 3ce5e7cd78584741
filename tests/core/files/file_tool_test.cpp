#include "core/files/file_tool.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>
#include <thread>

#include "base/error/exception.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"

namespace rail {
namespace {

namespace fs = std::filesystem;

class FileToolTest : public testing::Test {
protected:
    void Write(const std::string& path, std::string_view text = "x") const { FileTool::Write(folder / path, text); }
    std::set<std::string> Files(const std::string& path) const {
        std::set<std::string> files;
        for (const auto& entry : fs::recursive_directory_iterator(folder / path)) {
            if (entry.is_regular_file()) files.insert(entry.path().lexically_relative(folder / path).string());
        }
        return files;
    }
    void RunUntil(const std::function<bool()>& isDone) {
        for (int i = 0; i < 1000 && !isDone(); ++i) {
            app.Frames(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    engine::HeadlessApp app;
    engine::TempFolder folder;
};

TEST_F(FileToolTest, SupportsAllSixFileModes) {
    struct Case {
        FileMode mode;
        const char *before, *after;  // null for a missing file, or for an error
    };
    constexpr Case cases[] = {
        {FileMode::CreateNew, nullptr, "ab"},    {FileMode::CreateNew, "1234", nullptr},
        {FileMode::Create, "1234", "ab"},        {FileMode::Open, "1234", "ab34"},
        {FileMode::Open, nullptr, nullptr},      {FileMode::OpenOrCreate, "1234", "ab34"},
        {FileMode::OpenOrCreate, nullptr, "ab"}, {FileMode::Truncate, "1234", "ab"},
        {FileMode::Truncate, nullptr, nullptr},  {FileMode::Append, "1234", "1234ab"},
        {FileMode::Append, nullptr, "ab"},
    };
    const std::string path = folder / "new/file";
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(c.mode) << (c.before == nullptr ? "" : c.before));
        fs::remove(path);
        if (c.before != nullptr) FileTool::Write(path, c.before);
        if (c.after == nullptr) {
            EXPECT_THROW(FileTool::Write(path, "ab", c.mode), Exception);
        } else {
            FileTool::Write(path, "ab", c.mode);
            EXPECT_EQ(FileTool::Read(path), c.after);
        }
    }
    EXPECT_THROW(FileTool::Write("nowhere", "x"), ArgumentException);
    FileTool::CreateFile(path);
    EXPECT_EQ(FileTool::Read(path), "") << "empty, not missing";
    EXPECT_EQ(FileTool::Read(folder / "none"), std::nullopt);
}

TEST_F(FileToolTest, CopyingSkipsToolFiles) {
    for (const char* path : {"from/a.meta", "from/b.manifest", "from/c.META", "from/d.meta.txt", "from/meta",
                             "from/x/.idea2/f", "from/x/y/.idea/g", "from/x/h"}) {
        Write(path);
    }
    const std::set<std::string> copied{"c.META", "d.meta.txt", "meta", "x/.idea2/f", "x/h"};
    FileTool::CopyFolder(folder / "from", folder / "to");
    EXPECT_EQ(Files("to"), copied);

    std::vector<FileTool::FileCopyVO> list;
    FileTool::GetCopyFileList(folder / "from", folder / "listed", list);
    EXPECT_EQ(list.size(), copied.size() + 1) << "manifests are listed";
    EXPECT_TRUE(Files("listed").empty());

    FileTool::CutFolder(folder / "from", folder / "moved");
    EXPECT_EQ(Files("moved"), copied);
    EXPECT_EQ(Files("from"), (std::set<std::string>{"a.meta", "b.manifest", "x/y/.idea/g"})) << "nothing is lost";
}

TEST_F(FileToolTest, AFolderCanBeCopiedIntoItself) {
    Write("a/1");
    Write("a/b/2");
    FileTool::CopyFolder(folder / "a", folder / "a/b/copy");
    EXPECT_EQ(Files("a"), (std::set<std::string>{"1", "b/2", "b/copy/1", "b/copy/b/2"}));
}

TEST_F(FileToolTest, DeletesExistingFiles) {
    int calls = 0;
    Write("d/e/f");
    FileTool::DeleteFile(folder / "d/none", [&] { ++calls; });
    EXPECT_EQ(calls, 0);
    FileTool::DeleteFile(folder / "d/e/f", [&] { calls += fs::exists(folder / "d/e/f") ? 10 : 1; });
    EXPECT_EQ(calls, 1);
    FileTool::CleanDirectory(folder / "d");
    EXPECT_TRUE(fs::is_empty(folder / "d"));
    FileTool::DeleteFolder(folder / "d");
    FileTool::DeleteFolder(folder / "d");
    EXPECT_FALSE(fs::exists(folder / "d"));
}

TEST_F(FileToolTest, FileOperationsLeaveFoldersAloneAndTheReverse) {
    FileTool::CreateDirectory(folder / "empty");
    FileTool::DeleteFile(folder / "empty", [] { ADD_FAILURE() << "no file was deleted"; });
    FileTool::CutFile(folder / "empty", folder / "moved");
    EXPECT_TRUE(fs::exists(folder / "empty"));
    Write("file");
    FileTool::DeleteFolder(folder / "file");
    EXPECT_TRUE(fs::exists(folder / "file"));
}

TEST_F(FileToolTest, AsyncCallbacksRunOnTheMainThread) {
    const auto mainThread = std::this_thread::get_id();
    std::string story;
    const auto tell = [&](std::string_view text) {
        story += text;
        if (std::this_thread::get_id() != mainThread) story += " elsewhere";
    };
    FileTool::ReadAsync(folder / "none", [&](auto bytes) { tell(bytes ? "found " : "missing "); });
    EXPECT_EQ(story, "missing ");
    FileTool::WriteAsync(folder / "new/file", "text", [&] {
        tell("written ");
        FileTool::ReadAsync(folder / "new/file", [&](auto bytes) { tell(*bytes); });
    });
    RunUntil([&] { return story.ends_with("text"); });
    EXPECT_EQ(story, "missing written text");
}

TEST_F(FileToolTest, AsyncFailuresReachTheCaller) {
    std::string reason;
    bool isAnswered = false;
    FileTool::WriteAsync(
        folder.path, "text", [] { FAIL() << "a folder can't be written"; }, [&](const auto& why) { reason = why; });
    FileTool::ReadAsync(folder.path, [&](const auto& bytes) { isAnswered = !bytes; });
    RunUntil([&] { return isAnswered && !reason.empty(); });
    EXPECT_NE(reason.find(folder.path), std::string::npos) << reason;
    EXPECT_TRUE(isAnswered);
}

TEST_F(FileToolTest, FormatsSizes) {
    struct Case {
        std::uint64_t size;
        const char* text;
    };
    constexpr Case cases[] = {{0, "0.00KB"},
                              {1075, "1.04KB"},
                              {999'999, "976.56KB"},
                              {1'000'000, "0.95MB"},
                              {999'999'999, "953.67MB"},
                              {1'000'000'000, "0.93GB"},
                              {1'073'741'824, "1.00GB"}};
    for (const Case& c : cases) EXPECT_EQ(FileTool::GetFileSizeStr(c.size), c.text);
}

}  // namespace
}  // namespace rail
