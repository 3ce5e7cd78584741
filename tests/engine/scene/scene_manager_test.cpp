/*
 * Follows scenes through loading, switching, unloading and quitting. Each scene is registered
 * under a name with a function that fills it when it is loaded, and its witnesses write to the
 * same story as the scene listeners, so callbacks and notifications can be compared in one order.
 * Synchronous loads replace objects at once and notify in the next frame, while asynchronous ones
 * do everything inside a frame.
 */
#include "engine/scene/scene_manager.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/log/log.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "engine/time/loop.h"
#include "tests/engine/scene/story.h"

namespace rail::engine {
namespace {

class Scenes : public testing::Test {
protected:
    void SetUp() override {
        for (const char* name : {"Home", "Train"}) {
            // The name is captured by value because the function runs at each later load, long
            // after this loop.
            scenes.AddScene(name, [this, name](Scene& scene) { AddWitness(GameObject::Create(name, scene), story); });
        }
        scenes.OnSceneLoaded(owner, [this](Scene& scene, LoadMode) { story.push_back(scene.name.Str() + " loaded"); });
        scenes.OnSceneUnloaded(owner, [this](Scene& scene) { story.push_back(scene.name.Str() + " unloaded"); });
        scenes.OnActiveSceneChanged(
            owner, [this](Scene& old, Scene& now) { story.push_back(old.name.Str() + " to " + now.name.Str()); });
    }
    Story Frame() {
        app.Frame();
        return TakeEvents(story);
    }

    Story story;
    // All listeners here are registered under this object. Like the story it is declared before
    // the app, so it outlives it.
    Object owner;
    HeadlessApp app;
    SceneManager& scenes = SceneManager::Get();
};

TEST_F(Scenes, ASynchronousLoadIsAwakeOnReturnAndNotifiesNextFrame) {
    const Ref<Scene> home = scenes.LoadScene("Home");
    EXPECT_EQ(TakeEvents(story), (Story{"Home.Awake", "Home.OnEnable"}));
    // The scene that was active at the start has no name, hence the blanks before unloaded and to
    // Home.
    EXPECT_EQ(Frame(), (Story{" unloaded", " to Home", "Home loaded", "Home.Start"}));

    // The old scene's objects are destroyed before the new ones wake, all inside this call, so the
    // first reference is already false below.
    const Ref<Scene> again = scenes.LoadScene("Home");
    EXPECT_FALSE(home);
    EXPECT_NE(home, again) << "a reloaded scene is a new one";
    EXPECT_EQ(TakeEvents(story), (Story{"Home.OnDisable", "Home.OnDestroy", "Home.Awake", "Home.OnEnable"}));
    // An unknown name gives an empty reference and leaves the current scene alone.
    EXPECT_FALSE(scenes.LoadScene("Nowhere"));
    EXPECT_TRUE(again);
}

TEST_F(Scenes, AnAsyncLoadWaitsForActivationThenSwitchesWithinOneFrame) {
    scenes.LoadScene("Home");
    Frame();
    const Shared<SceneLoad> load = scenes.LoadSceneAsync("Train");
    // While activation is held back, progress stops at 0.9 and the old scene keeps running without
    // any event.
    load->allowActivation = false;
    load->completed = [&] { story.emplace_back("done"); };
    EXPECT_EQ(Frame(), Story{});
    EXPECT_EQ(Frame(), Story{});
    EXPECT_EQ(load->progress, 0.9f);
    load->allowActivation = true;
    // The old scene is gone before the new one wakes. The completed callback follows the loaded
    // notification but precedes Start.
    EXPECT_EQ(Frame(), (Story{"Home.OnDisable", "Home.OnDestroy", "Home unloaded", "Home to Train", "Train.Awake",
                              "Train.OnEnable", "Train loaded", "done", "Train.Start"}));
    EXPECT_EQ(load->progress, 1);
    EXPECT_EQ(&*load->scene, &scenes.ActiveScene());
    EXPECT_EQ(scenes.LoadSceneAsync("Nowhere"), nullptr);
}

TEST_F(Scenes, ACorruptSceneIsLoggedAndChangesNothing) {
    std::string said;
    const LogSubscription heard = Log::Subscribe([&](const LogLine& line) { said += line.text + '\n'; });
    // The function fails after it has created an object. That object must vanish without an Awake,
    // so the story stays empty for both kinds of load.
    scenes.AddScene("Ruin", [this](Scene& scene) {
        scene.path = "maps/Ruin.scene";
        AddWitness(GameObject::Create("wall", scene), story);
        throw FormatException("line 5 is torn");
    });
    const Ref<Scene> home = scenes.LoadScene("Home");
    Frame();
    EXPECT_FALSE(scenes.LoadScene("Ruin"));
    const Shared<SceneLoad> load = scenes.LoadSceneAsync("Ruin");
    EXPECT_EQ(Frame(), Story{});
    EXPECT_TRUE(load->isDone);
    // The failed load is done, but its scene was never set, which differs from a scene that was
    // set and later destroyed.
    EXPECT_FALSE(load->scene.WasSet());
    EXPECT_TRUE(home);
    // One line for each attempt, prefixed with the path the scene had been given before the error.
    EXPECT_EQ(said, "maps/Ruin.scene: line 5 is torn\nmaps/Ruin.scene: line 5 is torn\n");
}

TEST_F(Scenes, AllObjectsAwakeBeforeTheFirstIsEnabled) {
    scenes.AddScene("Yard", [this](Scene& scene) {
        for (const char* name : {"crane", "shed"}) AddWitness(GameObject::Create(name, scene), story);
    });
    scenes.LoadScene("Yard");
    EXPECT_EQ(TakeEvents(story), (Story{"crane.Awake", "shed.Awake", "crane.OnEnable", "shed.OnEnable"}));
}

TEST_F(Scenes, AListenerMayLoadAnotherScene) {
    scenes.LoadScene("Home");
    Frame();
    bool isFirst = true;
    scenes.OnSceneUnloaded(owner, [&](Scene&) {
        // The nested load unloads a scene too and would call this listener again, so the flag lets
        // it act just once.
        if (std::exchange(isFirst, false)) scenes.LoadScene("Home");
    });
    const Shared<SceneLoad> load = scenes.LoadSceneAsync("Train");
    Frame();
    Frame();
    EXPECT_TRUE(load->isDone);
    // The overtaken load still finishes, so nobody waits for it forever, but it has no living
    // scene to offer.
    EXPECT_FALSE(load->scene);
    EXPECT_EQ(scenes.ActiveScene().name, "Home");
    EXPECT_EQ(scenes.Scenes().size(), 1u);
}

TEST_F(Scenes, AdditiveScenesStayUntilUnloaded) {
    const Ref<Scene> home = scenes.LoadScene("Home");
    const Ref<Scene> train = scenes.LoadScene("Train", LoadMode::Additive);
    Frame();
    EXPECT_EQ(&scenes.ActiveScene(), &*home);
    // Without a parent or scene given, a new object joins the active scene, and an additive load
    // does not change which one that is.
    GameObject& guest = GameObject::Create("guest");
    EXPECT_EQ(&guest.GetScene(), &*home);
    // Moving below a parent in another scene moves the object into that scene.
    guest.GetTransform().SetParent(&GameObject::Find("Train")->GetTransform());
    EXPECT_EQ(&guest.GetScene(), &*train);

    scenes.SetActiveScene(*train);
    const Shared<SceneLoad> unload = scenes.UnloadSceneAsync(*train);
    // Unloading the active scene hands the role to the one that remains, and this is announced
    // after the unloading.
    EXPECT_EQ(Frame(),
              (Story{"Home to Train", "Train.OnDisable", "Train.OnDestroy", "Train unloaded", "Train to Home"}));
    EXPECT_TRUE(unload->isDone);
    EXPECT_FALSE(train);
    EXPECT_EQ(scenes.UnloadSceneAsync(*home), nullptr) << "one scene has to stay";
}

TEST_F(Scenes, PersistentObjectsSurviveAndAreSearchedLast) {
    // It shares its name with the object in the Home scene, so the lookups below show which of the
    // two is preferred.
    GameObject& conductor = GameObject::Create("Home");
    AddWitness(conductor, story, "conductor");
    GameObject::KeepAcrossScenes(conductor);
    TakeEvents(story);
    scenes.LoadScene("Home");
    EXPECT_EQ(TakeEvents(story), (Story{"Home.Awake", "Home.OnEnable"}));
    EXPECT_NE(GameObject::Find("Home"), &conductor);
    scenes.LoadScene("Train");
    EXPECT_EQ(GameObject::Find("Home"), &conductor);
    // The place where kept objects live is not counted as a scene.
    EXPECT_EQ(scenes.Scenes().size(), 1u);
}

TEST_F(Scenes, QuitNotifiesAllThenDestroysAll) {
    scenes.LoadScene("Home");
    AddWitness(GameObject::Create("lamp"), story).react = [&](std::string_view call, Witness&) {
        // The quitting state must already hold in OnApplicationQuit and last through OnDisable and
        // OnDestroy, but not be set in the callbacks before.
        EXPECT_EQ(Loop::Get().IsQuitting(), call != "Awake" && call != "OnEnable" && call != "Start") << call;
    };
    Frame();
    Loop::Get().Quit();
    // Each round covers all objects before the next begins, so at OnApplicationQuit everything is
    // still alive.
    EXPECT_EQ(Frame(), (Story{"Home.OnApplicationQuit", "lamp.OnApplicationQuit", "Home.OnDisable", "lamp.OnDisable",
                              "Home.OnDestroy", "lamp.OnDestroy"}));
}

}  // namespace
}  // namespace rail::engine
