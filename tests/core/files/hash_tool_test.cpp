#include "core/files/hash_tool.h"

#include <gtest/gtest.h>

#include <sstream>

#include "base/error/exception.h"
#include "core/files/file_tool.h"
#include "engine/testing/temp_folder.h"

namespace rail {
namespace {

TEST(HashTool, ChecksumsMatchThePatchManifestFormat) {
    const engine::TempFolder folder;
    std::string long201(201, 'a');
    std::string changed = long201;
    changed[100] = 'b';  // the only byte that neither end covers
    struct Case {
        std::string bytes;
        std::uint32_t value;
    };
    const Case cases[] = {
        {"", 1},
        {"abc", 25091},
        {{1, 0, 0, 0}, 1},
        {std::string(199, '\0'), 1},
        {std::string(250, '\0'), 1},
        {std::string(99, '\0') + "\x80" + std::string(100, '\0'), 0x80000001},
        {std::string(100, '\0') + "\x7e" + std::string(99, '\0'), 0x7f},
        {changed, HashTool::CreateOrivCRC(long201)},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.bytes.size());
        EXPECT_EQ(HashTool::CreateOrivCRC(c.bytes), c.value);
        std::istringstream stream(c.bytes);
        stream.seekg(0, std::ios::end);
        EXPECT_EQ(HashTool::CreateOrivCRC(stream), c.value);
        FileTool::Write(folder / "file", c.bytes);
        EXPECT_EQ(HashTool::CreateOrivCRCByFilePath(folder / "file"), c.value);
    }
    EXPECT_THROW(HashTool::CreateOrivCRCByFilePath(folder / "none"), Exception);
}

TEST(HashTool, DigestsAreInUpperCase) {
    const engine::TempFolder folder;
    FileTool::Write(folder / "file", "站");
    EXPECT_EQ(HashTool::CreateMD5(""), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(HashTool::CreateMD5ByFilePath(folder / "file"), HashTool::CreateMD5("站"));
    EXPECT_EQ(HashTool::CreateMD5("to the 站", 7, 3), HashTool::CreateMD5("站"));
    for (const auto& [offset, length] : {std::pair(1, 3), {-1, 2}, {0, -1}, {2, INT32_MAX}}) {
        EXPECT_THROW(HashTool::CreateMD5("abc", offset, length), OutOfRangeException) << offset << " " << length;
    }
    EXPECT_THROW(HashTool::CreateMD5ByFilePath(folder / "none"), Exception);
}

}  // namespace
}  // namespace rail
