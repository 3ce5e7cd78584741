/*
 * Covers the general helpers: searches through the scene tree, wrapping and rounding of numbers,
 * file lists, random picks, copying of registered fields and threads. The scene tests share a
 * fixture that builds the same small tree anew for each of them, while the others mostly need no
 * app. Several tests change or read global state, such as the game settings, the class registry
 * and the log. The expected values fix the edge cases, above all whether a search includes its
 * starting object and whether it enters hidden ones.
 */
#include "core/util/util.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "core/settings/game_setting.h"
#include "engine/render/lod_group.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/scene_manager.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

using engine::GameObject;

// Has no behaviour of its own and only marks the objects that a search should find.
class Mark : public engine::Behaviour {};

// Builds train with the children coach and tender, in this order, and seat below tender. Sibling
// order matters for the index and for the order of the walks.
class UtilInScene : public testing::Test {
protected:
    static GameObject& Add(std::string_view name, GameObject* parent = nullptr) {
        GameObject& made = GameObject::Create(name);
        // Without a parent the object stays a root of the scene.
        if (parent != nullptr) made.GetTransform().SetParent(&parent->GetTransform());
        return made;
    }

    // Has to be the first member: members are built in order, and the objects below need a running
    // app.
    engine::HeadlessApp app;
    GameObject& train = Add("train");
    GameObject& coach = Add("coach", &train);
    GameObject& tender = Add("tender", &train);
    GameObject& seat = Add("seat", &tender);
};

TEST_F(UtilInScene, BuildsPathsFromTheRoot) {
    EXPECT_EQ(Util::GetGameObjectPath(seat), "/train/tender/seat");
    EXPECT_EQ(Util::GetFullPath(train), "train");
    // Ancestors are listed from the root downwards, without the object itself.
    EXPECT_EQ(Util::GetFullFather(seat), (std::vector<GameObject*>{&train, &tender}));
    // The number is the object's place among its siblings, here 1 because coach comes first. A
    // root has no such place and gives -1.
    EXPECT_EQ(Util::GetParentPathWithIndex(tender), "train:1");
    EXPECT_EQ(Util::GetIndexOfParent(train.GetTransform()), -1);
    EXPECT_EQ(Util::Find(train.GetScene(), "train"), &train);
    EXPECT_EQ(Util::Find(train.GetScene(), "coach"), nullptr) << "no root";
}

TEST_F(UtilInScene, WalksDepthFirst) {
    std::string names;
    // A parent comes before its children, and a whole branch is finished before the next sibling.
    // The start itself is visited too.
    Util::DoAllChild(&train.GetTransform(), [&](engine::Transform& t) { names += t.Owner().name.Str() + " "; });
    EXPECT_EQ(names, "train coach tender seat ");
    Util::DoAllChild(nullptr, [](engine::Transform&) { FAIL(); });

    coach.SetActive(false);
    tender.SetActive(false);
    seat.SetActive(false);
    // seat is hidden as well but is not listed: the search stops at a hidden object and does not
    // look below it.
    EXPECT_EQ(Util::FindAllHideNode(train), (std::vector<GameObject*>{&coach, &tender}));
}

TEST_F(UtilInScene, FindsComponentsUpAndDown) {
    Mark& onTrain = train.AddComponent<Mark>();
    Mark& onTender = tender.AddComponent<Mark>();
    Mark& onSeat = seat.AddComponent<Mark>();
    tender.SetActive(false);

    // The typed GetRoot starts at the object itself and stops at the first component it meets on
    // the way up. seat therefore finds its own, and coach, which has none, finds the one on train.
    // Without a type the top of the tree is returned.
    EXPECT_EQ(Util::GetRoot<Mark>(&seat.GetTransform()), &onSeat);
    EXPECT_EQ(Util::GetRoot<Mark>(&coach.GetTransform()), &onTrain);
    EXPECT_EQ(Util::GetRoot(&seat.GetTransform()), &train.GetTransform());
    // This search starts at the parent, so the Mark on seat itself does not count.
    EXPECT_EQ(Util::CheckParentExist<Mark>(seat), &tender);
    EXPECT_EQ(Util::CheckParentExist<Mark>(train), nullptr);

    // Hidden objects are searched too: tender is inactive here, and its Mark and the one below it
    // are still found.
    EXPECT_EQ(Util::FindScriptsInAllChildren<Mark>(train), (std::vector<Mark*>{&onTrain, &onTender, &onSeat}));
    const auto isTender = [&](GameObject& node) { return &node == &tender; };
    // The filter names objects to leave out, and their whole branch goes with them. That is why
    // the Mark on seat is missing as well.
    EXPECT_EQ(Util::FindScriptsInAllChildren<Mark>(train, isTender), std::vector<Mark*>{&onTrain});
}

TEST_F(UtilInScene, FindsTheLevelOfDetailThatShowsAnObject) {
    auto& renderer = seat.AddComponent<engine::MeshRenderer>();
    EXPECT_EQ(Util::IsPartOfLODGroup(seat), -1);
    // The renderer is listed in the second level, so the expected answer is index 1.
    train.AddComponent<engine::LODGroup>().levels = {{}, {.height = 0.1f, .renderers = {renderer}}};
    // This group is nearer to seat but does not list its renderer. The search has to pass over it
    // and go on to the group on train.
    tender.AddComponent<engine::LODGroup>().levels = {{}};
    EXPECT_EQ(Util::IsPartOfLODGroup(seat), 1);
    EXPECT_EQ(Util::IsPartOfLODGroup(tender), -1) << "it draws nothing";
}

TEST(Util, WrapsAndRounds) {
    struct Case {
        const char* name;
        float result, expected;
    };
    // Clamp wraps within a range that includes its lower end but not its upper one, and it accepts
    // the ends in either order: -1 in 0 to 10 becomes 9. StepToRound takes the shorter way round,
    // so from 350 to 10 it adds 5, and it stops at the target instead of passing it. In Round360 a
    // tiny negative angle plus 360 rounds to exactly 360 as a float, which then has to become 0.
    const Case cases[] = {
        {.name = "wraps above", .result = Util::Clamp(370, 0, 360), .expected = 10},
        {.name = "the upper end is the lower one", .result = Util::Clamp(360, 0, 360), .expected = 0},
        {.name = "wraps below", .result = Util::Clamp(-1, 10, 0), .expected = 9},
        {.name = "no range", .result = Util::Clamp(5, 7, 7), .expected = 7},
        {.name = "a tiny step below 0", .result = Util::Round360(-1e-9f), .expected = 0},
        {.name = "floor goes towards 0", .result = Util::FloorOf(-2.5f, 1), .expected = -2},
        {.name = "half goes away from 0", .result = Util::ClosestOf(2.5f, 1), .expected = 3},
        {.name = "also below it", .result = Util::ClosestOf(-2.5f, 1), .expected = -3},
        {.name = "closer to 0", .result = Util::ClosestOf(-2.4f, 1), .expected = -2},
        {.name = "turns on through 0", .result = Util::StepToRound(350, 10, 5), .expected = 355},
        {.name = "turns back through 0", .result = Util::StepToRound(10, 350, 5), .expected = 5},
        {.name = "turns up", .result = Util::StepToRound(10, 100, 5), .expected = 15},
        {.name = "turns down", .result = Util::StepToRound(100, 10, 5), .expected = 95},
        {.name = "arrives", .result = Util::StepToRound(0, 3, 5), .expected = 3},
    };
    for (const Case& c : cases) EXPECT_EQ(c.result, c.expected) << c.name;

    // The 2D distance ignores y, and a distance equal to the limit is not out of it: 3 against 3
    // is false. In 3D the height of 100 counts.
    EXPECT_FALSE(Util::CheckOutOfDistance2D({0, 0, 0}, {3, 100, 0}, 3));
    EXPECT_TRUE(Util::CheckOutOfDistance3D({0, 0, 0}, {3, 100, 0}, 3));
    // The dot product 8 divided by the squared length 4 gives 2, and 2 * (0, 2) is (0, 4). An axis
    // without length would divide by zero, so it gives the zero vector.
    EXPECT_EQ(Util::Project({3, 4}, {0, 2}), (engine::Vector2{0, 4}));
    EXPECT_EQ(Util::Project({3, 4}, {0, 0}), engine::Vector2::zero);
    // Ticks are 100 nanoseconds long. 1.5 milliseconds are cut to one whole millisecond first,
    // hence 10000 and not 15000.
    EXPECT_EQ(Util::SecToTick(0.0015f), 10000);
}

TEST(Util, ListsFilesByRelativePath) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::path(testing::TempDir()) / (std::to_string(::getpid()) + "util_test_files");
    // Two of these files should be listed. The others are a .META file, a .cs file and one within
    // .svn, and the capitals show that case does not matter for the first.
    for (const char* file : {"Ui/Login.txt", "Ui/Login.txt.META", "b.cs", ".svn/entries", "a"}) {
        // Opening a file for writing does not create its folders, so they have to exist
        // beforehand.
        fs::create_directories((folder / file).parent_path());
        std::ofstream(folder / file) << "x";
    }
    EXPECT_EQ(Util::GetAllFileList(folder.string(), "res/"), (std::vector<std::string>{"res/Ui/Login.txt", "res/a"}));
    // A slash at the end of the folder makes no difference, and the prefix may be left out.
    EXPECT_EQ(Util::GetAllFileList(folder.string() + "/").size(), 2u);
    fs::remove_all(folder);
    // A folder that does not exist gives an empty list and no exception.
    EXPECT_TRUE(Util::GetAllFileList(folder.string()).empty());
}

TEST(Util, PicksDifferentItems) {
    std::vector<int> list = {1, 2, 3, 4, 5};
    for (int i = 0; i < 50; ++i) {
        const std::vector<int> picked = Util::GetRandomElements(list, 3);
        // A set drops duplicates, so a size of 3 proves that no item was picked twice. The next
        // check shows that picking takes nothing out of the source list.
        EXPECT_EQ(std::set<int>(picked.begin(), picked.end()).size(), 3u);
        EXPECT_EQ(std::set<int>(list.begin(), list.end()).size(), 5u);
    }
    EXPECT_EQ(Util::GetRandomElements(list, 5), list);
    const std::vector<int> pairs = {1, 2, 3, 4, 1, 6, 7};
    // Keys and values alternate. The later pair for key 1 replaces the earlier one, so 1 maps to
    // 6, and the final 7 has no value and is left out.
    EXPECT_EQ(Util::ArrayToDictionary<int>(pairs), (std::unordered_map<int, int>{{1, 6}, {3, 4}}));
}

TEST(Util, AtlasNamesFollowTheSetting) {
    // The settings object is shared by the whole program, so the test puts the flag back to false
    // at its end.
    GameSetting::Instance().newAtlasNameSplit = false;
    EXPECT_EQ(Util::GetAtlasName("ui/shop/icons"), "uishopicons");
    GameSetting::Instance().newAtlasNameSplit = true;
    EXPECT_EQ(Util::GetAtlasName("ui/shop/icons"), "ui_shop_icons");
    GameSetting::Instance().newAtlasNameSplit = false;
}

TEST(Util, IdsAreUnique) {
    std::set<std::string> ids;
    for (int i = 0; i < 1000; ++i) ids.insert(Util::GenerateGUID());
    EXPECT_EQ(ids.size(), 1000u);
}

struct Ticket : Object {
    std::int32_t price = 0;
    String station;
    std::vector<std::int32_t> seats;
};
// Adds a field that its base lacks, so the two copy directions below differ.
struct ReturnTicket : Ticket {
    bool isUsed = false;
};

TEST(Util, CopiesValuesButNoLists) {
    // Copy works on registered fields, and the names given here are the ones that its list of
    // exceptions refers to.
    ClassRegistry::Get().Include([](ClassRegistry& classes) {
        classes.Add<Ticket>("UtilTest.Ticket")
            .Field("price", &Ticket::price)
            .Field("station", &Ticket::station)
            .Field("seats", &Ticket::seats);
        classes.Add<ReturnTicket, Ticket>("UtilTest.ReturnTicket").Field("isUsed", &ReturnTicket::isUsed);
    });
    Ticket from;
    from.price = 5;
    from.station = "North";
    from.seats = {1, 2};
    ReturnTicket to;
    // The listed field is skipped and keeps its 0. seats is registered too but stays empty,
    // because lists are not copied.
    Util::Copy(from, to, std::vector<String>{"price"});
    EXPECT_EQ(to.price, 0);
    EXPECT_EQ(to.station, "North");
    EXPECT_TRUE(to.seats.empty());

    std::string said;
    const auto listening = engine::Log::Subscribe([&](const engine::LogLine& line) { said = line.text; });
    // Copying from a subclass to its base is refused with a log line instead of an exception. The
    // message gives the class names without their registered prefix.
    Util::Copy(to, from);
    EXPECT_EQ(said, "同一个类或者子类才能复制属性.from:ReturnTicket to:Ticket");
}

TEST(Util, ThreadExceptionsAreLogged) {
    std::string said;
    const auto listening = engine::Log::Subscribe([&](const engine::LogLine& line) { said = line.text; });
    // An exception that left the thread's function would end the program, so it has to be caught
    // inside and logged. Joining first makes sure that the thread has finished before Pump runs
    // and the text is read.
    Util::SafeCreateThread([](std::stop_token) { throw FormatException("bad number"); }).join();
    engine::Log::Pump();
    EXPECT_TRUE(said.starts_with("error:bad number StackTrace:")) << said;

    // Leaves its loop only when a stop is requested. If SafeAbortThread did not request one, the
    // join below would wait forever.
    std::jthread endless = Util::SafeCreateThread([](std::stop_token token) {
        while (!token.stop_requested()) std::this_thread::yield();
    });
    Util::SafeAbortThread(endless);
    endless.join();
}

}  // namespace
}  // namespace rail
