/*
 * Writes small bundles into a temporary folder, opens them and checks what loads out of them:
 * templates, texts, timetables and scenes. Each file in a bundle is given as a path, the class
 * names it is listed under and its bytes. The fixture gathers log lines in said, so a test can
 * prove that a load was silent or compare the complaints word for word. Bundles stay open until
 * they are unloaded, and an open one can't be opened again.
 */
#include "engine/assets/asset_bundle.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include "engine/assets/resources.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "tests/engine/assets/lamp.h"

namespace rail::engine {
namespace {

const std::vector<std::string> templates = {"Engine.GameObject"};
const std::vector<std::string> texts = {"Engine.TextAsset"};
const std::vector<std::string> timetables = {"Test.Timetable"};

class AssetBundleTest : public testing::Test {
protected:
    AssetBundleTest() { ClassRegistry::Get().Include(DescribeLamp); }

    // The content's name doubles as the file name, so a test that opens the same name twice must
    // unload the first bundle before.
    AssetBundle& Open(const BundleContent& content) {
        WriteBundle(folder / content.name, content);
        AssetBundle* bundle = AssetBundle::LoadFromFile(folder / content.name);
        EXPECT_NE(bundle, nullptr) << said;
        return *bundle;
    }
    AssetBundle& OpenOne(std::string path, const std::vector<std::string>& classNames, std::string bytes) {
        return Open({.name = "one", .files = {{std::move(path), classNames, std::move(bytes)}}});
    }

    HeadlessApp app;
    TempFolder folder;
    std::string said;
    // Declared after said and therefore destroyed before the string that its callback appends to.
    LogSubscription heard = Log::Subscribe([this](const LogLine& line) { said += line.text + '\n'; });
};

TEST_F(AssetBundleTest, InstancesKeepFieldsAndReferences) {
    // Paths are of two kinds: an asset is sought from the folder of the file that names it, so
    // ../texts leads from street to texts, while an object path such as Post/Bulb starts below the
    // template's root.
    AssetBundle& bundle = Open({.name = "street",
                                .files = {{"street/lamp.prefab", templates, R"({
        "name": "Lamp", "layer": "UI", "tag": "street",
        "components": [{"class": "Transform", "localPosition": [1, 2, 3], "localRotation": [0, 90, 0]},
                       {"class": "Lamp", "power": 2.5, "mode": "Dim", "places": [[1, 2, 3], {"y": 4}],
                        "texts": {"7": "seven"}, "maker": "Test.Timetable",
                        "timetable": {"class": "Timetable", "stops": [1, 2]},
                        "label": {"asset": "../texts/lamp.txt"}, "post": {"object": "Post"},
                        "neighbour": {"object": "Post/Bulb"}}],
        "children": [{"name": "Post", "active": false,
                      "children": [{"name": "Bulb", "components": [{"class": "Lamp", "enabled": false}]}]}]})"},
                                          {"texts/lamp.txt", texts, "bright"}}});
    auto* original = bundle.LoadAsset<GameObject>("lamp");
    ASSERT_NE(original, nullptr);
    EXPECT_EQ(said, "");
    EXPECT_EQ(GameObject::Find("Lamp"), nullptr) << "the template itself sleeps";

    GameObject& copy = GameObject::Instantiate(*original);
    const Lamp& lamp = *copy.GetComponent<Lamp>();
    EXPECT_EQ(copy.layer, 5);
    EXPECT_EQ(copy.tag, "street");
    EXPECT_EQ(copy.GetTransform().LocalPosition(), (Vector3{1, 2, 3}));
    EXPECT_NEAR(copy.GetTransform().LocalEulerAngles().y, 90, 0.001);
    EXPECT_EQ(lamp.power, 2.5f);
    // Awake copies power, so this holds only if the fields were filled before Awake ran; the
    // default would be 1.
    EXPECT_EQ(lamp.powerWhenAwoken, 2.5f);
    EXPECT_EQ(lamp.mode, LampMode::Dim);
    EXPECT_EQ(lamp.places, (std::vector<Vector3>{{1, 2, 3}, {0, 4, 0}}));
    EXPECT_EQ(lamp.texts.at(7), "seven");
    EXPECT_EQ(lamp.maker, &ClassIn(slotOf<Timetable>));
    EXPECT_EQ(lamp.timetable->stops, (std::vector<int>{1, 2}));
    EXPECT_EQ(lamp.label->Text(), "bright");
    EXPECT_EQ(lamp.label, bundle.LoadAsset<TextAsset>("lamp")) << "assets are shared";
    const Transform& post = copy.GetTransform().GetChild(0);
    // Compared by address: the reference must lead to the copy's own child and not to the
    // template's.
    EXPECT_EQ(lamp.post, &post.Owner());
    EXPECT_FALSE(post.Owner().IsActiveSelf());
    EXPECT_EQ(lamp.neighbour, post.GetChild(0).GetComponent<Lamp>());
    EXPECT_FALSE(lamp.neighbour->IsEnabled());
}

TEST_F(AssetBundleTest, WidgetsLieInTheirParentsRectangle) {
    AssetBundle& bundle = OpenOne("panel.prefab", templates, R"({
        "name": "Panel", "components": [{"class": "RectTransform", "sizeDelta": [200, 100]}],
        "children": [{"name": "Picture", "components": [
            {"class": "RectTransform", "sizeDelta": [-20, -20], "anchorMin": [0, 0], "anchorMax": [1, 1]},
            {"class": "Image", "color": [1, 0, 0, 1]}]}]})");
    GameObject& copy = GameObject::Instantiate(*bundle.LoadAsset<GameObject>("panel"));
    EXPECT_EQ(said, "");
    const auto* picture = copy.GetComponentInChildren<Image>();
    // Anchors at 0 and 1 stretch the picture over the 200 by 100 panel, and sizeDelta takes 20 off
    // each side length: 180 by 80, lying evenly about the centre from -90, -40.
    EXPECT_EQ(picture->Rectangle().GetRect(), (Rect{-90, -40, 180, 80}));
    EXPECT_EQ(picture->GetColor(), Color::red);
}

TEST_F(AssetBundleTest, WidgetsAreOnTheLayerUIUnlessTheyNameAnother) {
    // Hint names its own layer, and Sparks has a plain Transform, so it gets Default although its
    // parent is a widget.
    AssetBundle& bundle = OpenOne("panel.prefab", templates, R"({
        "name": "Panel", "components": [{"class": "RectTransform"}],
        "children": [{"name": "Hint", "layer": "Store", "components": [{"class": "RectTransform"}]},
                     {"name": "Sparks", "components": [{"class": "Transform"}]}]})");
    const GameObject& panel = *bundle.LoadAsset<GameObject>("panel");
    EXPECT_EQ(panel.layer, Layers::Find("UI"));
    EXPECT_EQ(panel.GetTransform().GetChild(0).Owner().layer, Layers::Find("Store"));
    EXPECT_EQ(panel.GetTransform().GetChild(1).Owner().layer, Layers::Find("Default"));
}

TEST_F(AssetBundleTest, InvalidFieldsAreLoggedAndTheRestLoads) {
    // power stands last among the lamp's fields, so reading 4 shows that the bad ones before it
    // don't end the load.
    AssetBundle& bundle = OpenOne("a/lamp.prefab", templates, R"({
        "name": "Lamp", "colour": 1,
        "components": [{"class": "Sundial"}, 5, {"class": "Lamp", "powr": 2, "secret": 3, "mode": "Bright",
                        "places": [[1, 2, 3, 4], [5, 6, 7], {"y": "high", "z": 8}, null], "texts": {"one": "a", "2": "b"},
                        "label": {"asset": "no.txt"}, "post": {"object": "Pole"}, "power": 4}],
        "children": [{"name": "Post", "layer": "Sky"}]})");
    const auto* lamp = bundle.LoadAsset<GameObject>("lamp");
    ASSERT_NE(lamp, nullptr);
    const Lamp& read = *lamp->GetComponent<Lamp>();
    EXPECT_EQ(read.power, 4);
    // A bad vector or a bad part of one stays 0 and the list keeps its length: four numbers spoil
    // the whole first entry, the text spoils only y of the third, and null gives a zero vector
    // without a log line.
    EXPECT_EQ(read.places, (std::vector<Vector3>{{0, 0, 0}, {5, 6, 7}, {0, 0, 8}, {0, 0, 0}}));
    // The key "one" is no number, so that entry is dropped and the entry 2 stays.
    EXPECT_EQ(read.texts, (std::map<int, String>{{2, "b"}}));
    EXPECT_EQ(lamp->GetTransform().ChildCount(), 1);
    // The whole log is compared, so order counts too: the bad components come before colour, which
    // stands earlier in the file, and the child's layer comes last.
    EXPECT_EQ(said,
              "a/lamp.prefab, Lamp Sundial: there is no class Sundial\n"
              "a/lamp.prefab, Lamp, a component: expected {\"class\": ...}, got the number 5\n"
              "a/lamp.prefab, Lamp.colour: Engine.GameObject stores no such field\n"
              "a/lamp.prefab, Lamp Lamp.powr: Test.Lamp stores no such field; did you mean \"power\"?\n"
              "a/lamp.prefab, Lamp Lamp.secret: Test.Lamp stores no such field\n"
              "a/lamp.prefab, Lamp Lamp.mode: expected a member of Test.LampMode, got the text \"Bright\"\n"
              "a/lamp.prefab, Lamp Lamp.places[0]: Engine.Vector3 has less than 4 fields\n"
              "a/lamp.prefab, Lamp Lamp.places[2].y: expected float, got the text \"high\"\n"
              "a/lamp.prefab, Lamp Lamp.texts.one: expected a whole number from -9223372036854775808 to "
              "9223372036854775807, got \"one\"\n"
              "a/lamp.prefab, Lamp Lamp.label: there is no Engine.TextAsset no.txt\n"
              "a/lamp.prefab, Lamp Lamp.post: the file has no object \"Pole\"\n"
              "a/lamp.prefab, Lamp/Post.layer: there is no layer Sky\n");
}

TEST_F(AssetBundleTest, OneNameAndTypeGiveOneAsset) {
    AssetBundle& bundle = Open({.name = "music",
                                .files = {{"a/song.txt", texts, "la"},
                                          {"a/song.prefab", templates, R"({"name": "Player"})"},
                                          {"a/loop.asset", timetables, R"({"next": {"asset": "loop.asset"}})"}}});
    // Names are matched without regard to case, and the type asked for picks between song.txt and
    // song.prefab.
    auto* text = bundle.LoadAsset<TextAsset>("SONG");
    ASSERT_NE(text, nullptr);
    EXPECT_EQ(text->name, "song");
    EXPECT_EQ(bundle.LoadAsset<TextAsset>("song"), text);
    EXPECT_EQ(bundle.LoadAsset<GameObject>("song")->name, "Player");
    EXPECT_EQ(bundle.LoadAsset<Timetable>("song"), nullptr);
    EXPECT_EQ(bundle.LoadAsset("none"), nullptr);
    EXPECT_EQ(AssetBundle::LoadFromFile(folder / "music"), nullptr) << "it is open already";
    EXPECT_EQ(AssetBundle::LoadFromFile(folder / "none"), nullptr);
    Files::Write(folder / "torn", "RAIL");
    EXPECT_EQ(AssetBundle::LoadFromFile(folder / "torn"), nullptr);

    // The link must give the very asset that is still being loaded, neither a second copy nor a
    // load without end.
    auto* loop = bundle.LoadAsset<Timetable>("loop");
    EXPECT_EQ(loop->next, loop) << "a file may link to itself";
}

TEST_F(AssetBundleTest, ReferencesResolveIntoOpenDependencies) {
    const BundleContent texts2{.name = "texts", .files = {{"t/lamp.txt", texts, "bright"}}};
    // The leading slash makes the path start at the top instead of the prefab's folder l. The
    // bundle texts is opened first, so that the dependency is there when the label is resolved.
    const BundleContent lamps{
        .name = "lamps", .dependencies = {"texts"}, .files = {{"l/lamp.prefab", templates, R"({"components": [
                                  {"class": "Lamp", "label": {"asset": "/t/lamp.txt"}}]})"}}};
    Open(texts2);
    AssetBundle& bundle = Open(lamps);
    EXPECT_EQ(bundle.LoadAsset<GameObject>("lamp")->GetComponent<Lamp>()->label->Text(), "bright");
    EXPECT_EQ(said, "");
}

TEST_F(AssetBundleTest, UnloadingExpiresTheAssetsOnRequest) {
    const BundleContent content{.name = "b", .files = {{"a.txt", texts, "a"}, {"b.prefab", templates, "{}"}}};
    AssetBundle& first = Open(content);
    const Ref<TextAsset> kept = first.LoadAsset<TextAsset>("a");
    const Ref<GameObject> keptTemplate = first.LoadAsset<GameObject>("b");
    // A Ref turns false once its object is gone, so link shows that unloading destroys the bundle
    // while its assets live on.
    const Ref<AssetBundle> link = first;
    first.Unload(false);
    EXPECT_FALSE(link);
    EXPECT_EQ(kept->Text(), "a");
    EXPECT_TRUE(keptTemplate);

    AssetBundle& second = Open(content);
    const Ref<TextAsset> another = second.LoadAsset<TextAsset>("a");
    const Ref<GameObject> anotherTemplate = second.LoadAsset<GameObject>("b");
    // Assets kept from the first opening aren't taken up again: the second bundle loads its own,
    // and only these expire with UnloadAll(true).
    EXPECT_FALSE(another == kept);
    AssetBundle::UnloadAll(true);
    EXPECT_FALSE(another);
    EXPECT_FALSE(anotherTemplate);
    EXPECT_TRUE(kept);
}

TEST_F(AssetBundleTest, OnlyUnreferencedAssetsAreUnloaded) {
    AssetBundle& bundle = Open({.name = "b",
                                .files = {{"a.asset", timetables, R"({"stops": [1], "next": {"asset": "b.asset"}})"},
                                          {"b.asset", timetables, R"({"stops": [2]})"}}});
    Ref<Timetable> link = bundle.LoadAsset<Timetable>("a");
    Resources::UnloadUnusedAssets();
    ASSERT_TRUE(link);
    // Nothing here holds b.asset but the next field of a, so the search for used assets must
    // follow fields.
    EXPECT_EQ(link->next->stops, std::vector<int>{2});
    link = nullptr;
    Resources::UnloadUnusedAssets();
    link = bundle.LoadAsset<Timetable>("a");
    EXPECT_EQ(link->stops, std::vector<int>{1}) << "it is read anew";
}

TEST_F(AssetBundleTest, AsynchronousLoadsCompleteInALaterFrame) {
    AssetBundle& bundle = Open({.name = "b", .files = {{"a.txt", texts, "a"}, {"b.prefab", templates, "{"}}});
    const Shared<AssetLoad> good = bundle.LoadAssetAsync("a", &ClassIn(slotOf<TextAsset>));
    const Shared<AssetLoad> damaged = bundle.LoadAssetAsync("b");
    const Shared<AssetLoad> missing = bundle.LoadAssetAsync("c");
    int completed = 0;
    // Setting the callbacks after the requests is in time, as loads complete only within a frame.
    for (const auto& load : {good, damaged, missing}) load->completed = [&](AssetLoad*) { ++completed; };
    EXPECT_FALSE(good->isDone);
    // A load takes an unknown number of frames, so they run until three have completed; the limit
    // of 1000 turns a stuck load into a failure.
    for (int i = 0; i < 1000 && completed < 3; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        app.Frame();
    }
    EXPECT_EQ(completed, 3);
    EXPECT_EQ(good->asset, bundle.LoadAsset("a"));
    // Failed loads complete as well, with an empty asset.
    EXPECT_FALSE(damaged->asset);
    EXPECT_FALSE(missing->asset);
    EXPECT_TRUE(said.starts_with("b.prefab: parse error at line 1, column 2")) << said;
}

TEST_F(AssetBundleTest, AnAssetWaitsForTheLoadThatAskedForIt) {
    AssetBundle& bundle = OpenOne("a.txt", texts, "a");
    bundle.LoadAsset("a");
    // The asset is in memory already and nothing but this pending load holds it, so unloading
    // unused assets must count such loads.
    const Shared<AssetLoad> load = bundle.LoadAssetAsync("a");
    Resources::UnloadUnusedAssets();
    app.Frame();
    EXPECT_TRUE(load->isDone);
    EXPECT_TRUE(load->asset);
}

TEST_F(AssetBundleTest, OffersItsScenesWhileItIsOpen) {
    // Hall comes before Yard, whose child it refers to, so the reference can be resolved only
    // after the later objects exist.
    AssetBundle& bundle = Open({.name = "maps",
                                .files = {{"maps/Station.scene", {"Engine.Scene"}, R"({"objects": [
        {"name": "Hall", "components": [{"class": "Lamp", "power": 3, "post": {"object": "Yard/Post"}}]},
        {"name": "Yard", "children": [{"name": "Post"}]}]})"},
                                          {"maps/Bad.scene", {"Engine.Scene"}, "null"}}});
    const Ref<Scene> scene = SceneManager::Get().LoadScene("Station");
    ASSERT_TRUE(scene);
    EXPECT_EQ(scene->path, "maps/Station.scene");
    EXPECT_EQ(scene->buildIndex, -1);
    const Lamp& lamp = *GameObject::Find("Hall")->GetComponent<Lamp>();
    EXPECT_EQ(lamp.post, GameObject::Find("Yard/Post"));
    EXPECT_EQ(lamp.powerWhenAwoken, 3);
    EXPECT_EQ(said, "");
    EXPECT_FALSE(SceneManager::Get().LoadScene("Bad"));
    EXPECT_TRUE(scene) << "what can't be loaded replaces nothing";
    EXPECT_EQ(said, "maps/Bad.scene: expected {...}, got null\n");
    bundle.Unload(false);
    EXPECT_FALSE(SceneManager::Get().LoadScene("Station"));
}

TEST(AssetStore, OpensMoreBundlesThanTheDefaultDescriptorLimit) {
    rlimit files{};
    ::getrlimit(RLIMIT_NOFILE, &files);
    // Only the soft limit drops to 50, and it does so before the app starts. Sixty open bundles
    // with a descriptor each would exceed it, so the engine must either raise the limit towards
    // the hard one or not hold a file open per bundle.
    files.rlim_cur = 50;
    ::setrlimit(RLIMIT_NOFILE, &files);
    const HeadlessApp app;
    const TempFolder folder;
    for (int i = 0; i < 60; ++i) {
        const std::string name = std::to_string(i);
        WriteBundle(folder / name, {.name = name});
        EXPECT_NE(AssetBundle::LoadFromFile(folder / name), nullptr) << i;
    }
}

}  // namespace
}  // namespace rail::engine
