/*
 * Tests copying, component lookup and path lookup on small trees below one train object. The
 * component classes used here are registered once for the suite, because copying fields, finding
 * classes by name and sending messages all go through the class registry. Each test then gets a
 * fresh app and train, builds its own children and compares the results by address, so a copy
 * cannot pass for its original.
 */
#include "engine/scene/game_object.h"

#include <gtest/gtest.h>

#include "base/registry/class_builder.h"
#include "engine/describe.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "tests/engine/scene/story.h"

namespace rail::engine {
namespace {

// A plain value with a reference inside, held in a vector, so that remapping has to reach into
// nested fields.
struct Ticket {
    int price = 0;
    Ref<GameObject> seat;
};

class Passenger : public Behaviour {
public:
    void Greet(std::string_view whom) { greeted = whom; }

    String greeted;
    Ref<GameObject> seat;
    std::vector<Ref<Component>> friends;
    std::vector<Ticket> tickets;
    // Stays -1 until Awake runs, then tells how many tickets were already there. It is not
    // registered as a field.
    int wokeWithTickets = -1;

protected:
    void Awake() override { wokeWithTickets = static_cast<int>(tickets.size()); }
};

class Conductor : public Passenger {};

class GameObjects : public testing::Test {
protected:
    static void SetUpTestSuite() {
        ClassRegistry& classes = ClassRegistry::Get();
        classes.Include(DescribeEngine);
        classes.Include([](ClassRegistry& all) {
            all.Add<Ticket>("Test.Ticket").Field("price", &Ticket::price).Field("seat", &Ticket::seat);
            all.Add<Passenger, Behaviour>("Test.Passenger")
                .Field("seat", &Passenger::seat)
                .Field("friends", &Passenger::friends)
                .Field("tickets", &Passenger::tickets)
                .Method("Greet", &Passenger::Greet);
            all.Add<Conductor, Passenger>("Test.Conductor");
        });
    }

    // Members are initialised in this order, so the app exists before the train is created in it.
    HeadlessApp app;
    GameObject& train = GameObject::Create("train");
};

TEST_F(GameObjects, InstantiateCopiesTheTreeAndRemapsInternalReferences) {
    GameObject& seat = GameObject::Create("seat", train.GetTransform());
    GameObject& outside = GameObject::Create("outside");
    seat.layer = 5;
    seat.SetActive(false);
    auto& passenger = train.AddComponent<Passenger>();
    passenger.seat = seat;
    // One reference points into the copied tree and one out of it: the copy must redirect the
    // first and keep the second.
    passenger.friends = {passenger, outside.AddComponent<Passenger>()};
    passenger.tickets = {{.price = 7, .seat = seat}};
    passenger.SetEnabled(false);
    train.GetTransform().SetLocalPosition({1, 2, 3});
    GameObject& station = GameObject::Create("station");
    station.GetTransform().SetPosition({10, 0, 0});

    // The copy keeps its local position under the new parent, so x is 10 + 1 = 11.
    GameObject& copy = GameObject::Instantiate(train, &station.GetTransform());
    EXPECT_EQ(copy.name, "train(Clone)");
    EXPECT_EQ(copy.GetTransform().Position(), (Vector3{11, 2, 3}));
    GameObject& copiedSeat = copy.GetTransform().GetChild(0).Owner();
    EXPECT_EQ(copiedSeat.name, "seat");
    EXPECT_EQ(copiedSeat.layer, 5);
    EXPECT_FALSE(copiedSeat.IsActiveSelf());
    auto& copied = *copy.GetComponent<Passenger>();
    EXPECT_FALSE(copied.IsEnabled());
    EXPECT_EQ(copied.wokeWithTickets, 1) << "awake on return, and after its fields were set";
    EXPECT_EQ(copied.seat, &copiedSeat);
    EXPECT_EQ(copied.friends, (std::vector<Ref<Component>>{copied, *outside.GetComponent<Passenger>()}));
    EXPECT_EQ(copied.tickets.at(0).price, 7);
    EXPECT_EQ(copied.tickets.at(0).seat, &copiedSeat);
    // Remapping must write to the copy only; the original still points at its own seat.
    EXPECT_EQ(passenger.tickets.at(0).seat, &seat);

    // Copying a component copies its whole object and returns the matching component. With no
    // parent given, the new object becomes the last root of the active scene.
    const GameObject& byComponent = GameObject::Instantiate(passenger).Owner();
    EXPECT_EQ(&byComponent, SceneManager::Get().ActiveScene().Roots().back().get());
}

TEST_F(GameObjects, ComponentsAreFoundByTheirClassAndItsBases) {
    auto& conductor = train.AddComponent<Conductor>();
    auto& passenger = train.AddComponent<Passenger>();
    // The conductor was added first and is a passenger by inheritance, so it wins over the exact
    // class.
    EXPECT_EQ(train.GetComponent<Passenger>(), &conductor);
    // The short name finds the class registered as Test.Passenger.
    EXPECT_EQ(train.GetComponent(ClassRegistry::Get().Get("Passenger")), &conductor);

    GameObject& closed = GameObject::Create("closed", train.GetTransform());
    auto& hidden = closed.AddComponent<Passenger>();
    closed.SetActive(false);
    auto& last = GameObject::Create("last", train.GetTransform()).AddComponent<Passenger>();
    // Results come in tree order, an object's own components before its children's, and the
    // inactive child is left out together with its component.
    EXPECT_EQ(train.GetComponentsInChildren<Passenger>(), (std::vector<Passenger*>{&conductor, &passenger, &last}));
    EXPECT_EQ(train.GetComponentsInChildren<Passenger>(Inactive::Include),
              (std::vector<Passenger*>{&conductor, &passenger, &hidden, &last}));
    EXPECT_EQ(closed.GetComponentInChildren<Passenger>(), nullptr) << "the root too is passed over";

    train.SendMessage("Greet", "all");
    // The passenger is the second component that has Greet, so the message does not stop at the
    // first.
    EXPECT_EQ(passenger.greeted, "all");
    // A registered class that is not a component is refused.
    EXPECT_THROW(train.AddComponent(ClassRegistry::Get().Get("Engine.Scene")), ArgumentException);
}

TEST_F(GameObjects, FindSkipsInactiveObjectsButTransformFindDoesNot) {
    GameObject& coach = GameObject::Create("coach", train.GetTransform());
    GameObject& first = GameObject::Create("seat", coach.GetTransform());
    GameObject& second = GameObject::Create("seat", coach.GetTransform());
    struct Case {
        const char* path;
        GameObject* found;
    };
    // A leading slash ties the path to a root object; otherwise it may begin at any depth. No step
    // may be left out, so train/seat fails although the seat is a grandchild.
    const Case cases[] = {
        {.path = "seat", .found = &first},         {.path = "coach/seat", .found = &first},
        {.path = "/train/coach", .found = &coach}, {.path = "/coach", .found = nullptr},
        {.path = "train/seat", .found = nullptr},  {.path = "", .found = nullptr},
    };
    for (const Case& c : cases) EXPECT_EQ(GameObject::Find(c.path), c.found) << c.path;

    // Destruction waits for the end of the frame, but both lookups pass over the object at once,
    // so a replacement with the same name can be found immediately.
    GameObject::Destroy(&first);
    EXPECT_EQ(GameObject::Find("coach/seat"), &second) << "remade within the frame";
    EXPECT_EQ(train.GetTransform().Find("coach/seat"), &second.GetTransform());
    second.SetActive(false);
    EXPECT_EQ(GameObject::Find("coach/seat"), nullptr);
    EXPECT_EQ(train.GetTransform().Find("coach/seat"), &second.GetTransform());
    GameObject& third = GameObject::Create("seat", coach.GetTransform());
    EXPECT_EQ(GameObject::Find("/train/coach/seat"), &third) << "past its inactive namesake";
}

}  // namespace
}  // namespace rail::engine
