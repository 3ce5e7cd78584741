#include "base/bytes/deflate.h"
#include "tests/script/vm/script_test.h"

namespace rail::gs {
namespace {

class Container : public ScriptTest {
protected:
    std::string RunContainer(std::string_view bytes, const ContainerSeeds& seeds = {}) {
        return Outcome([&] { return vm->runScript(ReadContainer(bytes, seeds)); });
    }

    const Shared<Script> seven = Compile("add 3 4");
};

TEST_F(Container, KeepsEverythingOfAScript) {
    const Shared<Script> script = GSAssemblerLite().assemble(
        "//[useMeta]\nmain:\nswitch $undefined//[note]\ncase $undefined\ncall f $undefined\nendSwitch\nret\n"
        "f:$a:\nsleep 0\ncreateObj => $o\ncreateObj => $i\nset $o.i $i\nget $a\nset $o.i.n $reg\nret $i.n+\"!\"",
        {.keepSourceCode = true}, "sample");
    const std::string bytes = WriteContainer(*script);
    const Shared<Script> read = ReadContainer(bytes);
    EXPECT_EQ(Shown(vm->runScript(read, {.ptr = "main"})), "text undefined!");
    EXPECT_TRUE(read->fromTZQ);
    EXPECT_TRUE(read->asyn);
    EXPECT_EQ(read->name, "sample");
    EXPECT_THAT(read->Lines()[1].comment, testing::ElementsAre("[note]"));
    EXPECT_EQ(WriteContainer(*read), bytes);
}

// Built by hand, as another tool would.
TEST_F(Container, UnscramblesTheFirstWordOrAllWholeWords) {
    const std::string packed = Deflate(WriteContainer(*seven), DeflateForm::Zlib);
    for (const auto& [flags, scrambled] : {std::pair<char, std::size_t>{8, 4}, {10, packed.size() / 4 * 4}}) {
        std::string body = packed;
        for (std::size_t i = 0; i < scrambled; ++i) body[i] ^= static_cast<char>(i % 4 + 1);
        EXPECT_EQ(RunContainer(flags + ("\1\2\3\4" + body)), "int32 7");
        const std::string withoutSeed = flags + std::string(4, '\0') + body;
        EXPECT_EQ(RunContainer(withoutSeed, {.defaultZipSeed = 0x04030201}), "int32 7");
        EXPECT_THAT(RunContainer(withoutSeed), testing::StartsWith("!FormatException"));
    }
}

TEST_F(Container, TheCallersSeedsReplaceTheStoredOnes) {
    const std::string bytes =
        WriteContainer(*seven, {.flags = 15, .commandSeed = 0x7000, .zipSeed = 9, .storesSeeds = false});
    EXPECT_EQ(RunContainer(bytes, {.commandSeed = 0x7000, .zipSeed = 9}), "int32 7");
    EXPECT_EQ(RunContainer(bytes, {.zipSeed = 9}), "!as3R.Error: GSVM未注册对应#1 code=28737的回调");
}

TEST_F(Container, RefusesOtherEncodingsAndShortData) {
    EXPECT_EQ(RunContainer(std::string(1, '\0')), "!Exception: 未实现AMF3读取");
    EXPECT_THAT(RunContainer("\5\1"), testing::StartsWith("!EndOfDataException"));
    EXPECT_THAT(RunContainer("\4\1\1"), testing::StartsWith("!FormatException: expected a list"));
    EXPECT_EQ(ReadContainer("\4\x08"), nullptr);
}

}  // namespace
}  // namespace rail::gs
