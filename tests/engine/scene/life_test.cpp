/*
 * Pins down when and in which order components receive their callbacks. Witnesses write each
 * callback into a shared story, and a test takes the story after each action and compares the
 * whole list, so an extra or missing call fails as surely as a misplaced one. Some witnesses carry
 * a reaction that adds, disables or destroys things from inside a callback. Time moves only when a
 * test asks the app for a frame or a step.
 */
#include <gtest/gtest.h>

#include <memory>

#include "base/error/exception.h"
#include "base/object/ref.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "tests/engine/scene/story.h"

namespace rail::engine {
namespace {

class Life : public testing::Test {
protected:
    GameObject& Make(std::string_view name, GameObject* parent = nullptr) {
        return parent == nullptr ? GameObject::Create(name) : GameObject::Create(name, parent->GetTransform());
    }

    Story story;
    HeadlessApp app;
};

TEST_F(Life, AComponentAddedToAnActiveObjectIsAwakeAndEnabledOnReturn) {
    AddWitness(Make("door"), story);
    EXPECT_EQ(TakeEvents(story), (Story{"door.Awake", "door.OnEnable"}));
    // Start waits for a frame and comes once: two frames leave a single entry.
    app.Frame();
    app.Frame();
    EXPECT_EQ(TakeEvents(story), (Story{"door.Start"}));
}

TEST_F(Life, OneActivationWakesAllParentsFirstThenEnables) {
    GameObject& train = Make("train");
    train.SetActive(false);
    GameObject& coach = Make("coach", &train);
    // The coach gets its witness before the train does, yet the train's must wake first: the tree
    // decides the order between objects, and the order of adding only that within one object.
    AddWitness(coach, story);
    AddWitness(Make("seat", &coach), story);
    AddWitness(train, story, "first");
    AddWitness(train, story, "second");
    GameObject& locked = Make("locked", &train);
    // Switched off in its own right, this object stays silent even when its parent is activated,
    // so it is absent from the lists below.
    locked.SetActive(false);
    AddWitness(locked, story);
    app.Frame();
    EXPECT_EQ(TakeEvents(story), Story{}) << "nothing runs under an inactive object";

    train.SetActive(true);
    EXPECT_EQ(TakeEvents(story), (Story{"first.Awake", "second.Awake", "coach.Awake", "seat.Awake", "first.OnEnable",
                                        "second.OnEnable", "coach.OnEnable", "seat.OnEnable"}));
    // No frame runs in between, so Start does not appear either.
    train.SetActive(false);
    train.SetActive(true);
    EXPECT_EQ(TakeEvents(story), (Story{"first.OnDisable", "second.OnDisable", "coach.OnDisable", "seat.OnDisable",
                                        "first.OnEnable", "second.OnEnable", "coach.OnEnable", "seat.OnEnable"}))
        << "it wakes once in a life";
}

TEST_F(Life, DisabledComponentsOnlyGetAwake) {
    GameObject& object = Make("lamp");
    object.SetActive(false);
    AddSteppingWitness(object, story, "disabled").SetEnabled(false);
    // Enabling comes after Awake, so switching off in Awake prevents OnEnable. OnDisable is
    // missing too, as the component had never been enabled.
    AddSteppingWitness(object, story, "switches itself off").react = [](std::string_view call, Witness& self) {
        if (call == "Awake") self.SetEnabled(false);
    };
    object.SetActive(true);
    app.Frame();
    EXPECT_EQ(TakeEvents(story), (Story{"disabled.Awake", "switches itself off.Awake"}));
}

TEST_F(Life, ComponentsStepInTheOrderTheyWereEnabled) {
    GameObject& object = Make("lamp");
    Witness& first = AddSteppingWitness(object, story, "a");
    AddSteppingWitness(object, story, "b");
    // Off and on again moves a behind b, and this order then holds for Start and each update pass.
    first.SetEnabled(false);
    first.SetEnabled(true);
    TakeEvents(story);
    app.Frame();
    EXPECT_EQ(TakeEvents(story), (Story{"b.Start", "a.Start", "b.FixedUpdate", "a.FixedUpdate", "b.Update", "a.Update",
                                        "b.LateUpdate", "a.LateUpdate"}));
    // A millisecond is too short for another fixed step, but Update and LateUpdate run in each
    // frame regardless.
    app.Frame(0.001);
    EXPECT_EQ(TakeEvents(story), (Story{"b.Update", "a.Update", "b.LateUpdate", "a.LateUpdate"}))
        << "no fixed step has become due";
}

TEST_F(Life, AComponentEnabledDuringAPassJoinsTheNext) {
    GameObject& object = Make("lamp");
    AddSteppingWitness(object, story, "old").react = [&](std::string_view call, Witness& self) {
        if (call != "Update") return;
        AddSteppingWitness(self.Owner(), story, "new");
        // Without this the next Update would add one more component. It comes last because it
        // discards the running function along with its captures.
        self.react = nullptr;
    };
    app.Frame();
    // The new component wakes inside the running Update but gets neither Update nor LateUpdate in
    // this frame; its Start opens the next one.
    EXPECT_EQ(TakeEvents(story), (Story{"old.Awake", "old.OnEnable", "old.Start", "old.FixedUpdate", "old.Update",
                                        "new.Awake", "new.OnEnable", "old.LateUpdate"}));
    app.Frame(0.001);
    EXPECT_EQ(TakeEvents(story), (Story{"new.Start", "old.Update", "new.Update", "old.LateUpdate", "new.LateUpdate"}));
}

TEST_F(Life, DestroyActsAtTheEndOfTheFrameForTheWholeSubtree) {
    GameObject& train = Make("train");
    GameObject& coach = Make("coach", &train);
    // After Destroy the train and its child can no longer be found, yet the train counts as active
    // and receives Update and LateUpdate until the frame ends. The repeated Destroy must not cause
    // a second round of callbacks.
    AddSteppingWitness(train, story).react = [&](std::string_view call, Witness&) {
        if (call == "FixedUpdate") GameObject::Destroy(&train);
        if (call != "Update") return;
        GameObject::Destroy(&train);  // a second time
        story.push_back(GameObject::Find("coach") == nullptr ? "not found" : "found");
        story.push_back(train.IsActiveInHierarchy() ? "works" : "gone");
    };
    Witness& passenger = AddWitness(coach, story);
    const Ref<GameObject> toTrain(train), toCoach(coach);
    const Ref<Component> toPassenger(passenger);
    const Ref<Transform> toPlace(train.GetTransform());
    TakeEvents(story);
    app.Frame();
    // The whole subtree is disabled before the first OnDestroy, parents ahead of children in both
    // rounds.
    EXPECT_EQ(TakeEvents(story),
              (Story{"train.Start", "coach.Start", "train.FixedUpdate", "train.Update", "not found", "works",
                     "train.LateUpdate", "train.OnDisable", "coach.OnDisable", "train.OnDestroy", "coach.OnDestroy"}));
    // References to the objects, a component and a transform all turn false, and using one throws
    // instead of reaching a dead object.
    EXPECT_FALSE(toTrain || toCoach || toPassenger || toPlace);
    EXPECT_THROW(toCoach->SetActive(true), NullReferenceException);
}

TEST_F(Life, DestroyInAFixedStepTakesEffectAtTheEndOfTheFrame) {
    GameObject& object = Make("lamp");
    Witness& lamp = AddWitness(object, story);
    for (int i = 0; i < 9; ++i) app.Step();
    GameObject::Destroy(&lamp);
    // The delay lets this component live through the next frame and receive its Start, while the
    // lamp goes at the end of that frame.
    GameObject::Destroy(&AddWitness(object, story, "late"), 0.1f);
    TakeEvents(story);
    app.Frame();
    EXPECT_EQ(TakeEvents(story), (Story{"late.Start", "lamp.OnDisable", "lamp.OnDestroy"}));
    app.Frames(20);
    EXPECT_EQ(TakeEvents(story), (Story{"late.OnDisable", "late.OnDestroy"}));
    EXPECT_TRUE(object.IsActiveInHierarchy()) << "only its components went";
}

TEST_F(Life, FinalCallbacksCannotPreventOrSkipDestruction) {
    GameObject& train = Make("train");
    GameObject& coach = Make("coach", &train);
    GameObject& station = Make("station");
    // The reaction interferes while the tree is being destroyed: it destroys itself again,
    // detaches the coach and moves a healthy object under it. The coach must still get its
    // OnDestroy, and the station must neither be taken along nor hear a callback.
    AddWitness(train, story, "first").react = [&](std::string_view call, Witness& self) {
        if (call != "OnDestroy") return;
        GameObject::DestroyImmediate(&self);
        train.GetTransform().DetachChildren();
        station.GetTransform().SetParent(&coach.GetTransform());
    };
    AddWitness(train, story, "second");
    AddWitness(coach, story);
    AddWitness(station, story);
    TakeEvents(story);
    GameObject::DestroyImmediate(&train);
    EXPECT_EQ(TakeEvents(story), (Story{"first.OnDisable", "second.OnDisable", "coach.OnDisable", "first.OnDestroy",
                                        "second.OnDestroy", "coach.OnDestroy"}));
    EXPECT_EQ(GameObject::Find("station"), &station);
}

TEST_F(Life, AnObjectMayDestroyItselfAndFinishItsCallback) {
    AddSteppingWitness(Make("mayfly"), story).react = [&](std::string_view call, Witness& self) {
        if (call != "Update") return;
        // The final callbacks run inside this call, before the line below adds its entry. The
        // object's memory has to last until Update returns, since self is still in use; LateUpdate
        // no longer comes.
        GameObject::DestroyImmediate(&self.Owner());
        story.push_back(self.Owner().name.Str() + " is still in memory");
    };
    TakeEvents(story);
    app.Frame();
    EXPECT_EQ(TakeEvents(story), (Story{"mayfly.Start", "mayfly.FixedUpdate", "mayfly.Update", "mayfly.OnDisable",
                                        "mayfly.OnDestroy", "mayfly is still in memory"}));
}

TEST_F(Life, AnErrorEndsOnlyTheCallbackThatThrewIt) {
    GameObject& object = Make("lamp");
    // The witness records the call before it reacts, so each failed callback still shows in the
    // story. Nothing reaches the test, not even from the Awake that runs while the component is
    // being added.
    AddWitness(object, story, "bad").react = [](std::string_view call, Witness&) {
        throw ArgumentException("no " + std::string(call));
    };
    AddWitness(object, story, "good");
    app.Frame();
    EXPECT_EQ(TakeEvents(story),
              (Story{"bad.Awake", "bad.OnEnable", "good.Awake", "good.OnEnable", "bad.Start", "good.Start"}));
}

}  // namespace
}  // namespace rail::engine
