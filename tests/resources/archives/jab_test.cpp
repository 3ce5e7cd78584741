#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <map>
#include <random>

#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"
#include "resources/archives/jab_packer.h"
#include "resources/archives/jab_processor.h"
#include "resources/archives/jab_table.h"
#include "resources/archives/utils_jab.h"
#include "tests/damage.h"
#include "tests/framework/pools/log_lines.h"

namespace rail {
namespace {

namespace fs = std::filesystem;

constexpr std::int32_t bufferSize = 1000;

std::map<std::string, std::string> FilesBelow(const std::string& folder) {
    std::map<std::string, std::string> files;
    for (const JabContent::File& file : ReadJabContent(folder).files) files[file.path] = file.bytes;
    return files;
}

template <class T>
std::string With(std::string archive, std::size_t position, T value) {
    std::memcpy(&archive.at(position), &value, sizeof(T));
    return archive;
}

// The offsets of the first entry's fields, when its path is one letter plus ".asset".
constexpr std::size_t sharedAt = 12, endingAt = 13, offsetAt = 17, sizeAt = 21, uncSizeAt = 25, crcAt = 37;

std::string Archive(const std::string& path = "a.asset", bool isCompressed = true) {
    std::string bytes;
    for (int i = 0; i < 500; ++i) bytes += std::to_string(i * i);
    return PackJab(
        {.isCompressed = isCompressed, .files = {{.path = path, .bytes = bytes}, {.path = "b", .bytes = "B"}}});
}

class Jab : public testing::Test {
protected:
    // A target folder with files that an archive may replace, and one file outside it.
    Jab() {
        engine::Files::Write(root / "out/a.asset", "the old a");
        engine::Files::Write(root / "out/b", "the old b");
        engine::Files::Write(root / "secret", "mine");
    }
    // Returns the error message, or an empty string on success.
    std::string Unpack(const std::string& archive, std::int32_t size = bufferSize) const {
        try {
            UtilsJab::Decode(archive, "in.jab", root / "out", size);
            return "";
        } catch (const std::exception& error) {
            return error.what();
        }
    }

    engine::HeadlessApp app;
    engine::TempFolder root;
};

TEST_F(Jab, FoldersRoundTrip) {
    const JabContent content = ReadJabContent("content/streaming");
    ASSERT_GT(content.files.size(), 5u);
    for (const std::uint8_t version : {1, 2, 3, 4}) {
        for (const bool isCompressed : {false, true}) {
            SCOPED_TRACE(testing::Message() << "version " << int{version} << (isCompressed ? ", compressed" : ""));
            JabContent packed = content;
            packed.version = version;
            packed.isCompressed = isCompressed;
            packed.prefix = "Asset";
            packed.files.push_back({.path = "streaming.prefab.asset.manifest", .bytes = ""});
            packed.files.push_back({.path = "空车站.asset", .bytes = std::string(300, 's')});
            packed.files.push_back({.path = "空车厢.prefab.asset", .bytes = "coach"});

            std::map<std::string, std::string> expected = {{"a.asset", "the old a"}, {"b", "the old b"}};
            for (const auto& file : packed.files) expected[(version > 2 ? "Asset/" : "") + file.path] = file.bytes;
            EXPECT_EQ(Unpack(PackJab(packed)), "");
            EXPECT_EQ(FilesBelow(root / "out"), expected);
            fs::remove_all(root / "out");
            engine::Files::Write(root / "out/a.asset", "the old a");
            engine::Files::Write(root / "out/b", "the old b");
        }
    }
}

TEST_F(Jab, BadArchivesChangeNothing) {
    struct Case {
        const char* name;
        std::string archive;
        std::int32_t size = bufferSize;
    };
    const std::string good = Archive();
    JabContent bomb{.files = {{.path = "a", .bytes = std::string(1 << 20, '0')}}};
    for (int i = 0; i < 9; ++i) bomb.files.push_back({.path = "b" + std::to_string(i), .bytes = ""});
    std::string sharing = PackJab(bomb);
    // Point all entries at the first one's data.
    for (std::size_t at = 12 + 4 + 1, i = 0; i < 10; ++i, at += 4 + 4 + 4 + 8 + 4 + (i == 0 ? 2 : 1)) {
        sharing = With(With(With(sharing, at, 0), at + 4, 1 << 10), at + 8, 1 << 20);
    }
    const Case cases[] = {
        {"a path to the folder above", Archive("../secret")},
        {"one that goes there on a detour", Archive("x/../../secret")},
        {"a full path", Archive(root / "secret")},
        {"a path with a zero", Archive(std::string("x\0y", 3))},
        {"the folder itself", Archive("x/..")},
        {"a folder's name", Archive("x/")},
        {"no path", Archive("")},
        {"the place where files wait", Archive(".unpacking_in.jab/1")},
        {"a file that is a folder too", Archive("b/x")},
        {"an unknown ending", With<std::uint8_t>(good, endingAt, 6)},
        {"a smaller size than there is", With(good, uncSizeAt, 100)},
        {"a larger size", With(good, uncSizeAt, 5000)},
        {"a size below 0", With(good, uncSizeAt, -1)},
        {"less data than there is", With(good, sizeAt, 100)},
        {"more data than the archive has", With(good, sizeAt, 1 << 20)},
        {"data behind the end", With(good, offsetAt, 1 << 20)},
        {"a wrong check value", With(good, crcAt, 12345)},
        {"a changed byte in the middle", With(good, good.size() / 2, ~good[good.size() / 2])},
        {"a changed sum of the stream", With(good, good.size() - 10, ~good[good.size() - 10])},
        {"many large files of the same few bytes", sharing},
        {"cut in the data", good.substr(0, good.size() - 1)},
        {"cut in the table", good.substr(0, 30)},
        {"cut in the header", good.substr(0, 5)},
        {"nothing", ""},
        {"no room to work", good, 0},
    };
    const auto before = FilesBelow(root / "out");
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_NE(Unpack(c.archive, c.size), "");
        EXPECT_EQ(FilesBelow(root / "out"), before);
        EXPECT_EQ(engine::Files::Read(root / "secret"), "mine");
    }
    EXPECT_EQ(Unpack(good), "") << "the one that they were made of";
}

TEST_F(Jab, OnlyTheProcessorRefusesAPathThatSharesMoreThanThereWas) {
    const std::string archive = With<std::uint8_t>(Archive("new.asset"), sharedAt, 1);
    std::string error;
    JABProcessor([&](const std::string& message) { error = message; }).ExpendBytes(archive, "x.jab", root / "out/");
    EXPECT_THAT(error, testing::HasSubstr("a path begins with 1 characters"));
    EXPECT_EQ(Unpack(archive), "");
    EXPECT_TRUE(FilesBelow(root / "out").contains("new.asset"));
}

// A corrupt archive is extracted completely or not at all, and only into its folder.
using JabFuzz = Jab;

TEST_F(JabFuzz, RandomCorruptionNeverExtractsPartially) {
    const std::string archives[] = {Archive(), Archive("d/e.prefab.asset", false)};
    const auto before = FilesBelow(root / "out");
    int refused = 0;
    for (std::uint32_t seed = 0; seed < 500; ++seed) {
        std::mt19937 random(Damage::Seed(seed));
        std::string archive = archives[seed % 2];
        for (std::uint32_t changes = 1 + random() % 3; changes > 0 && !archive.empty(); --changes) {
            // Mostly corrupt the table at the start, where most errors can occur.
            const std::size_t at =
                random() % (random() % 4 == 0 ? archive.size() : std::min<std::size_t>(archive.size(), 80));
            switch (random() % 5) {
                case 0: archive.resize(at); break;
                case 1: archive.insert(at, archive.substr(random() % archive.size(), random() % 20)); break;
                case 2: archive[at] = static_cast<char>("\0\1\xff\x7f./"[random() % 6]); break;
                default: archive[at] = static_cast<char>(archive[at] ^ (1 << random() % 8));
            }
        }
        SCOPED_TRACE(testing::Message() << "seed " << seed);
        if (!Unpack(archive).empty()) {
            ++refused;
            ASSERT_EQ(FilesBelow(root / "out"), before);
        } else {
            fs::remove_all(root / "out");
            engine::Files::Write(root / "out/a.asset", "the old a", engine::Files::Flush::Later);
            engine::Files::Write(root / "out/b", "the old b", engine::Files::Flush::Later);
        }
        ASSERT_EQ(std::distance(fs::directory_iterator(root.path), {}), 2) << "the folder and the secret";
    }
    EXPECT_GT(refused, 300);
}

TEST(JabTable, PathsSharePrefixesWithThePreviousEntry) {
    const std::string archive = PackJab(
        {.prefix = "Asset/", .files = {{.path = "a/b/c.asset", .bytes = "c"}, {.path = "a/b/d.asset", .bytes = "d"}}});
    EXPECT_EQ(archive.substr(18, 9), std::string("\0\1\5\0a/b/c", 9));
    EXPECT_EQ(archive.substr(51, 5), std::string("\4\1\1\0d", 5));

    ByteReader reader(std::as_bytes(std::span(archive)));
    const JabHeader header = ReadJabHeader(reader);
    EXPECT_EQ(header.prefix, "Asset/");
    String last = "";
    EXPECT_EQ(ReadJabChild(reader, header, "x.jab", last).path, "Asset/a/b/c.asset");
    EXPECT_EQ(ReadJabChild(reader, header, "x.jab", last).path, "Asset/a/b/d.asset");
}

TEST(JABProcessor, ReadsConsecutiveTables) {
    const auto tableOf = [](const std::string& archive) {
        std::uint32_t dataStart = 0;
        std::memcpy(&dataStart, archive.data() + 2, sizeof dataStart);
        return archive.substr(0, dataStart);
    };
    const std::string first =
        PackJab({.version = 3, .files = {{.path = "a.asset", .bytes = "a"}, {.path = "b", .bytes = "b"}}});
    const std::string tables = tableOf(With<std::uint8_t>(first, endingAt, 9)) + tableOf(Archive("a.b.asset"));

    std::vector<std::string> told;
    JABProcessor processor([&](const std::string& error) { told.push_back(error); });
    ByteReader reader(std::as_bytes(std::span(tables)));
    for (const char* name : {"1.jab", "2.jab"}) {
        processor.LoadHeader(reader, name);
        for (std::uint32_t i = 0; i < processor.Header().childCount; ++i) {
            const auto item = processor.ReadSingleFileItemInfo(reader);
            told.push_back(item.jabName.Str() + ": " + item.path.Str());
        }
    }
    EXPECT_EQ(told, (std::vector<std::string>{"JAB(1.jab)::解析出错, 未知的suffix @17", "1.jab: a", "1.jab: b",
                                              "2.jab: a.b.asset", "2.jab: b"}));
    EXPECT_EQ(reader.Left(), 0u);
}

TEST_F(Jab, FilesAreUnpackedOrReported) {
    engine::Files::Write(root / "in.jab", Archive("new"));
    EXPECT_TRUE(UtilsJab::Decode(root / "in.jab", root / "out", bufferSize));
    EXPECT_EQ(FilesBelow(root / "out").at("b"), "B");
    const LogLines lines;
    engine::Files::Write(root / "in.jab", "no archive");
    EXPECT_FALSE(UtilsJab::Decode(root / "in.jab", root / "out", bufferSize));
    EXPECT_FALSE(UtilsJab::Decode(root / "no.jab", root / "out", bufferSize));
    ASSERT_EQ(lines.text.size(), 2u);
    EXPECT_NE(lines.text[0].find("in.jab\n  Exception:EndOfDataException\n"), std::string::npos) << lines.text[0];
}

TEST_F(Jab, TheProcessorExtractsTheSameFiles) {
    std::vector<std::string> errors;
    JABProcessor processor([&](const std::string& error) { errors.push_back(error); });
    processor.ExpendBytes(Archive("new"), "x.jab", root / "out/");
    EXPECT_EQ(FilesBelow(root / "out").at("b"), "B");
    EXPECT_EQ(FilesBelow(root / "out").size(), 3u);
    processor.ExpendBytes(Archive("../secret"), "x.jab", root / "out/");
    processor.ExpendFile(root / "no.jab", root / "out/");
    EXPECT_EQ(errors.size(), 2u);
}

TEST(JabHeader, HasEachChildOnce) {
    JabHeader header;
    JabChildFile child;
    EXPECT_FALSE(header.AddChild(child));
    child.path = "a";
    EXPECT_TRUE(header.AddChild(child));
    EXPECT_FALSE(header.AddChild(child));
    child.time = 0.5;
    EXPECT_TRUE(header.AddChild(child));
}

TEST_F(Jab, ImpossiblePathsAreRefusedBeforeAnyFileChanges) {
    const JabContent::File replacement{.path = "b", .bytes = "new"};
    EXPECT_THAT(Unpack(PackJab({.files = {replacement, {.path = "c", .bytes = "1"}, {.path = "c/d", .bytes = "2"}}})),
                testing::HasSubstr("both as a file and as a folder"));
    EXPECT_THAT(Unpack(PackJab({.prefix = std::string(60000, 'p'), .files = {replacement}})),
                testing::HasSubstr("longer than 1024 bytes"));
    EXPECT_EQ(engine::Files::Read(root / "out/b"), "the old b");
}

}  // namespace
}  // namespace rail
