/*
 * Checks how behaviour tree files are read, written, compiled, played and stored. The cases build
 * JSON text with the helpers of tree_json.h, or binary data from Datum records or single bytes,
 * and then compare the members read, the text written back, the state of the runners or the
 * messages in `said`. That string is shared by the whole fixture, so loops over several bad inputs
 * clear it before each one. The packed files under AI serve the tests that play trees by name, as
 * in "Crew:Idle".
 */
#include <filesystem>

#include "base/bytes/byte_writer.h"
#include "base/error/exception.h"
#include "home/behaviour/behavior_tree_mgr.h"
#include "home/behaviour/catalogue.h"
#include "tests/damage.h"
#include "tests/home/behaviour/tree_run.h"

namespace rail::home::ai {
namespace {

using namespace json;

class TreeFiles : public TreeRun {
protected:
    TreeFiles() : TreeRun(Resources()) {}

    // Static, because the result is an argument of the base constructor, which runs before this
    // object has members of its own.
    static Sources Resources() {
        // Region 2 reaches the manifest's variables, so each run of this node adds 1 to the one
        // total that starts at 10.
        const std::string count =
            Kind("AddInt", {Var("v1", "int", "total", 2), Const("v2", "int", "1"), Var("ret", "int", "total", 2)});
        const std::string manifest = "{" + Variables({Declare("int", "total", "10")}) + R"(, "files": ["Crew"]})";
        // Two trees share the name Count. The later one wins: the first does nothing, yet playing
        // Count raises total.
        const std::string crew =
            CompileTreeFile("Crew", File({Tree("Count", Then({})), Tree("Count", count), Tree("Idle", Sleep(9))}));
        // Cut is Crew without its last three bytes, so reading it runs out of data.
        return {{"AI/behaviorTreeMgrCfg_compressed.bytes", CompileTreeFile("behaviorTreeMgrCfg", manifest)},
                {"AI/Crew_compressed.bytes", crew},
                {"AI/Cut_compressed.bytes", crew.substr(0, crew.size() - 3)}};
    }
    // A file with one record of every kind, as its constructor makes it.
    static std::string EveryKind() {
        Texts records;
        // cfgType goes to Instance and not to Kind, which would append "CA" to it.
        for (const NodeType* type : BehaviorTreeFactory::Get().Types())
            records.push_back(Parent("Success", {Instance(type->cfgType, {})}));
        return FileOf(Then(records));
    }
    // The binary form of a file with one tree, whose root has these members.
    static std::string BinaryRoot(std::string_view className, std::vector<Datum> members) {
        // The class name travels in scalar. The root needs a name because it is a member, while
        // the tree around it is an array item and has none.
        const Datum root{
            .kind = Datum::Kind::Instance, .scalar = className, .items = std::move(members), .name = "root"};
        const Datum tree{.kind = Datum::Kind::Struct, .items = {root}};
        return WriteTreeBinary(
            {.kind = Datum::Kind::Struct, .items = {{.kind = Datum::Kind::Array, .items = {tree}, .name = "trees"}}});
    }
};

TEST_F(TreeFiles, EveryKindSurvivesBothForms) {
    const std::string written = WriteTreeData(*Load(EveryKind()), TreeForm::Json);
    const auto compiled = Load(CompileTreeFile("File", written), TreeForm::Binary);
    EXPECT_EQ(WriteTreeData(*compiled, TreeForm::Json), written);
    EXPECT_EQ(said, "");
    // exchange returns the previous row while it stores the new one, so rows 3 and 5 are checked
    // as 3 > 0 and 5 > 3. A repeated row fails too.
    int row = 0;
    for (const NodeType* type : BehaviorTreeFactory::Get().Types())
        EXPECT_GT(type->row, std::exchange(row, type->row)) << type->cfgType << " has the row of another kind";
}

TEST_F(TreeFiles, ReadsTheBinaryLayoutOfOtherWriters) {
    ByteWriter file;
    const auto write = [&](auto... numbers) { (file.Write(numbers), ...); };
    using Tag = std::uint8_t;
    using Count = std::uint16_t;
    write(Tag{1}, 99, 3, 35);  // string keys count from offset 3
    // These lengths lie at offsets 13 and 15. Key 10 (3 + 10) finds -4 and reads as an empty
    // string; key 12 (3 + 12) finds 5 and reads "names".
    write(std::int16_t{-4}, std::int16_t{5});
    file.WriteText("names");
    // Offset 22, which is key 19. The 11 letters end at offset 35, where the header says the data
    // begins, so changing either text moves the keys and that number.
    write(std::int16_t{11});
    file.WriteText("nodeCounter");
    write(Tag{9}, 9, Count{2});
    // A member is its key, a tag and the value. The 2.5 ends up in an integer as 2.
    write(19, Tag{3}, 2.5);
    // Key 12 serves twice, as the member's name and as its first item. Tag 77 leaves a null in the
    // list instead of failing.
    write(12, Tag{13}, 0, Count{3}, Tag{4}, 12, Tag{4}, 10, Tag{77});
    BehaviorTreeFileCfg read;
    // Read without Load, so Reset doesn't run and the members are seen just as they were read.
    ReadTreeData(read, {reinterpret_cast<const char*>(file.Bytes().data()), file.Size()}, TreeForm::Binary, "File");
    EXPECT_EQ(read.nodeCounter, 2);
    EXPECT_EQ(read.names, (std::vector<String>{"names", "", nullptr}));
}

TEST_F(TreeFiles, AStructFillsTheDefaultButAnInstanceReplacesIt) {
    for (const Datum::Kind kind : {Datum::Kind::Struct, Datum::Kind::Instance}) {
        // Only the name is given. As a Struct it is filled into the value the node already has,
        // which keeps region 1; as an Instance it becomes a new value without that region.
        const Datum ret{.kind = kind,
                        .scalar = "Simple.BehaviorTree.Value<bool>",
                        .items = {{.scalar = "flag", .name = "name"}},
                        .name = "ret"};
        const auto file = Load(BinaryRoot("Simple.BehaviorTree.CompareIntCA", {{.scalar = 2.9, .name = "interrupt"}}),
                               TreeForm::Binary);
        EXPECT_EQ(static_cast<ConditionalCA&>(*file->trees[0]->root).interrupt, enInterrupt::failInterrtupt);
        const std::string text = WriteTreeData(
            *Load(BinaryRoot("Simple.BehaviorTree.RandomBoolCA", {ret}), TreeForm::Binary), TreeForm::Json);
        EXPECT_EQ(text.find(R"("region": 1)") != text.npos, kind == Datum::Kind::Struct);
    }
}

TEST_F(TreeFiles, AHostileFileIsRefusedWithItsPlace) {
    std::string newer = BinaryRoot("Simple.BehaviorTree.SequenceCA", {});
    // The first byte is the format version.
    newer[0] = 2;
    Datum deep{.kind = Datum::Kind::Array, .name = "children"};
    // Gives 301 arrays inside each other. The outermost is named children, so it is read as that
    // member of the sequence.
    for (int i = 0; i < 300; ++i) deep = {.kind = Datum::Kind::Array, .items = {deep}, .name = "children"};
    // Value<int> is a known class, but not one that can be a tree's root. In 98/111 the bad member
    // starts at byte 98: a 4-byte key, a tag and an 8-byte double fill the last 13 bytes, so a
    // change of layout changes these numbers.
    const std::pair<std::string, const char*> cases[] = {
        {newer, "BehaviorTreeBinaryReader读取到了错误版本2的数据，请检查"},
        {BinaryRoot("Engine.GameObject", {}), "找不到类名对应的类型:Engine.GameObject"},
        {BinaryRoot("Simple.BehaviorTree.Value<int>", {}), "找不到类名对应的类型"},
        {BinaryRoot("Simple.BehaviorTree.WaitCA", {{.scalar = 1, .name = "loop"}}), "WaitCA has no member loop"},
        {BinaryRoot("Simple.BehaviorTree.WaitCA", {{.scalar = 1e12, .name = "id"}}), "位置98/111"},
        {BinaryRoot("Simple.BehaviorTree.SequenceCA", {deep}), "nested too deeply"},
    };
    for (const auto& [bytes, message] : cases) {
        said.clear();
        EXPECT_THROW(Load(bytes, TreeForm::Binary), Exception);
        EXPECT_TRUE(said.starts_with("解析行为树File位置") && Said(message)) << said.substr(0, 200);
    }
    // JSON errors give the place as a path with indices from 0, not as a byte position.
    EXPECT_THROW(Load(FileOf(Then({Kind("Wait", {R"("id": [])"})}))), FormatException);
    EXPECT_TRUE(Said("位置/trees/0/root/children/0/id发生错误expected a number"));
}

TEST_F(TreeFiles, PackingRefusesNamesThatDontExist) {
    const std::pair<std::string, const char*> cases[] = {
        {Kind("Waitt"), "找不到类名对应的类型:Simple.BehaviorTree.WaittCA"},
        {Kind("Wait", {R"("waitTme": 1)"}), "WaitCA has no member waitTme"},
    };
    for (const auto& [node, message] : cases) {
        said.clear();
        // The first argument is the name that the message gives the file.
        EXPECT_THROW(CompileTreeFile("Life", FileOf(Then({node}))), Exception);
        EXPECT_TRUE(Said("行为树Life位置/trees/0/root/children/0") && Said(message)) << said;
    }
}

TEST_F(TreeFiles, JsonFallsBackToTheDeclaredClass) {
    // A record without a type silently becomes the class the list declares. One with an unknown
    // type does so too, with a message, and its unknown member is ignored. The null is dropped,
    // which leaves two children.
    const auto file =
        Load(FileOf(Then({R"({"id": 1})", R"({"__type": "Engine.GameObject", "id": 2, "other": 0})", "null"})));
    EXPECT_EQ(said, "逻辑错误，可能是老版本\n找不到类名对应的类型:Engine.GameObject\n");
    ASSERT_EQ(file->trees[0]->root->Children().size(), 2u);
    EXPECT_EQ(file->trees[0]->root->Children()[1]->id, 2);
}

TEST_F(TreeFiles, RunnersShareTheGlobalVariablesUntilTheRegistryClears) {
    BehaviorTree& other = NewRunner();
    // Each runner adds 1 in its single update, so total goes 10, 11, 12.
    for (BehaviorTree* each : {runner.Get(), &other}) {
        each->Play("Crew:Count");
        each->CallUpdate();
    }
    BehaviorTreeMgr& registry = *BehaviorTreeMgr::instance();
    EXPECT_EQ(registry.GetValue("total", 0), 12);
    const BehaviorTreeFileCfg& file = *BehaviorTreeMgrCfg::instance().GetFile("Crew");
    EXPECT_EQ(file.names, (std::vector<String>{"Count", "Idle"}));
    // The search goes on after the given runner and wraps round to the first.
    EXPECT_EQ(registry.FindNextTree(file, "Count", &other), runner.Get());
    EXPECT_EQ(registry.FindNextTree(file, "Idle", nullptr), nullptr);

    // A StopAll under the lock is dropped, not postponed: the runner still plays after Unlock.
    registry.Lock();
    registry.StopAll();
    registry.Unlock();
    EXPECT_TRUE(other.IsPlaying());
    // ReCreate leaves the tree active but not playing until PlayAll.
    registry.ReCreate(file);
    EXPECT_TRUE(other.IsTreeAcitve() && !other.IsPlaying());
    registry.PlayAll();
    EXPECT_TRUE(other.IsPlaying());
    // Clear also puts the global variables back to the manifest's values.
    registry.Clear();
    EXPECT_FALSE(runner->IsTreeAcitve() || other.IsTreeAcitve());
    EXPECT_EQ(registry.GetValue("total", 0), 10);
}

TEST_F(TreeFiles, ATreeThatCantBeLoadedLeavesTheRunnerAsItWas) {
    runner->Play("Crew:Idle");
    EXPECT_THROW(runner->Play("Cut:Idle"), EndOfDataException);
    // The second try must fail in the same way, so a half-read file may not be kept as loaded.
    EXPECT_THROW(runner->Play("Cut:Idle"), EndOfDataException);
    // The first four names lead to no tree and change nothing. The last is the tree already
    // playing, which is reported as played again.
    for (const char* name : {"Crew", "Crew:", "Crew:None", "None:Idle", "Crew:Idle"}) runner->Play(name);
    EXPECT_EQ(runner->BehaviorName(), "Crew:Idle");
    EXPECT_TRUE(Said("找不到行为:Crew:\n") && Said("None找不到对应的行为树:Idle") && Said("行为树重新播放了:CrewIdle"));
    runner->Play("");
    EXPECT_FALSE(runner->IsTreeAcitve());
}

TEST_F(TreeFiles, TheEditingToolSavesAndRemovesFiles) {
    BehaviorTreeMgrCfg& manifest = BehaviorTreeMgrCfg::instance();
    const std::string saved = folder / "program/GameRes/Res/AI/";
    const auto crew = manifest.GetFile("Crew");
    manifest.SaveFile(*crew);
    EXPECT_EQ(Load(engine::Files::Read(saved + "Crew.txt"))->names, crew->names);
    EXPECT_FALSE(manifest.AddFile("Crew"));
    // Adding accepts this name; it is saving that refuses it.
    EXPECT_THROW(manifest.SaveFile(*manifest.AddFile("../Escape")), ArgumentException);
    manifest.RemoveFile(*crew);
    EXPECT_FALSE(std::filesystem::exists(saved + "Crew.txt"));
}

using TreeFileFuzz = TreeFiles;

// The alias gives this test a suite name of its own, so it can be filtered apart from the others.
TEST_F(TreeFileFuzz, ADamagedFileIsRefusedOrRuns) {
    const std::string text = EveryKind();
    for (const TreeForm form : {TreeForm::Json, TreeForm::Binary}) {
        Damage damage(form == TreeForm::Json ? text : CompileTreeFile("File", text));
        for (int round = 0; round < 100; ++round) {
            said.clear();
            try {
                const auto file = Load(damage.Next(), form);
                for (const auto& tree : file->trees) runner->Play(tree, enReset::resetOnEnable);
                for (int tick = 0; tick < 3; ++tick) runner->CallUpdate();
            } catch (const Exception&) {
                // An exception from Play or CallUpdate lacks this message and fails the test, so
                // damage has to be refused while reading.
                ASSERT_TRUE(Said("解析行为树File位置"));
            }
        }
    }
}

}  // namespace
}  // namespace rail::home::ai
