#include <gtest/gtest.h>

#include "engine/animation/animator.h"
#include "engine/math/random.h"
#include "tests/damage.h"
#include "tests/home/managers/peopled_home.h"
#include "train/touch/touch_handler.h"

namespace rail::home::ai {
namespace {

using namespace json;

// Characters run one node each, and note how it ended. Their trees have the variables that are declared in `Start`.
class HomeNodes : public PeopledHome, public testing::Test {
protected:
    HomeNodes()
        : PeopledHome({{"Smile.png", engine::EncodePng(engine::Texture2D(1, 1))},
                       {"AI/visit_compressed.bytes", CompileTreeFile("visit", Visits())}}) {}

    HomeCharacter& Settle(int id, Cell cell) {
        HomeCharacter& character = PeopledHome::Settle(id, cell);
        app.Frames(61);  // a new runner waits for up to a second
        return character;
    }
    void Start(HomeCharacter& character, const std::string& node) {
        const auto note = [](const char* outcome) {
            return Kind("AddString", {Const("v1", "string", Text(outcome)), Const("v2", "string", Text("")),
                                      Var("ret", "string", "outcome")});
        };
        const std::string root =
            Then({Parent("Selector", {Then({node, note("success")}), note("failure")}), Rest(999)});
        const std::string file =
            File({Tree("Tree", root,
                       {Declare("string", "outcome"), Declare("Tile", "tile"), Declare("Tile", "tileB"),
                        Declare("Tile", "tileC"), Declare("Furniture", "piece"), Declare("Furniture", "pieceB"),
                        Declare("Character", "other"), Declare("Character", "third"), Declare("Room", "room"),
                        Declare("Group", "group"), Declare("int", "n"), Declare("float", "x")})});
        BehaviorTree& runner = character.aiPart().BehaviorTree();
        runner.m_intervalSecond = 1000;  // every frame
        runner.Play(_files.emplace_back(Load(CompileTreeFile("File", file), TreeForm::Binary))->GetTree("Tree"),
                    enReset::resetOnEnable);
    }
    template <class T>
    static T& Variable(HomeCharacter& character, const char* name) {
        return character.aiPart().BehaviorTree().GetValue<T>(name)->ShareVal;
    }
    template <class T>
    static Ref<T>& Slot(HomeCharacter& character, const char* name) {
        return Variable<Ref<T>>(character, name);
    }
    static bool IsDone(HomeCharacter& character) { return !Variable<String>(character, "outcome").IsNullOrEmpty(); }
    std::string Outcome(HomeCharacter& character) {
        frames = FramesUntil([&] { return IsDone(character); });
        return frames == -1 ? "running" : Variable<String>(character, "outcome").Str();
    }

    struct Inputs {
        TileVO* tile = nullptr;
        HomeFurniture* piece = nullptr;
        HomeCharacter *other = nullptr, *third = nullptr;
    };
    void Start(HomeCharacter& character, const std::string& node, const Inputs& inputs) {
        Start(character, node);
        Slot<TileVO>(character, "tile") = inputs.tile;
        Slot<HomeFurniture>(character, "piece") = inputs.piece;
        Slot<HomeCharacter>(character, "other") = inputs.other;
        Slot<HomeCharacter>(character, "third") = inputs.third;
    }
    bool Succeeds(HomeCharacter& character, const std::string& node, const Inputs& inputs) {
        Start(character, node, inputs);
        const std::string outcome = Outcome(character);
        EXPECT_NE(outcome, "running") << node;
        return outcome == "success";
    }
    bool Succeeds(HomeCharacter& character, const std::string& node) { return Succeeds(character, node, Inputs()); }

    static std::string Then(const Texts& nodes) { return Parent("Sequence", nodes); }
    static std::string Rest(double seconds) { return Kind("Wait", {Seconds("waitTime", seconds)}); }
    static std::string Seconds(const char* member, double time) { return Const(member, "float", Format("{0}", time)); }
    static std::string Self(const char* member) { return Member(member, ValueJson("Character", {})); }
    static std::string OwnRoom(const char* member) { return Member(member, ValueJson("Room", {})); }
    static std::string Other(const char* member, const char* name = "other") { return Var(member, "Character", name); }
    static std::string Tile(const char* member, const char* name = "tile") { return Var(member, "Tile", name); }
    static std::string Piece(const char* member, const char* name = "piece") { return Var(member, "Furniture", name); }
    static std::string Room(const char* member) { return Var(member, "Room", "room"); }

    static std::string Walk() { return Kind("Move", {Self("mover"), Tile("target")}); }
    static std::string FindAnyPiece() {
        return Kind("FindFurnitureTile", {Self("character"), Tile("tile"), Piece("furniture")});
    }
    static std::string GoToPiece() {
        return Kind("SetTargetFurniture", {Self("character"), Tile("tile"), Piece("furniture")});
    }
    static std::string Use(const char* kind, double seconds) {
        return Kind(kind, {Piece("fur"), Seconds("time", seconds)});
    }
    static std::string Queue(int purpose, double seconds, const char* desk = "piece") {
        const std::string which = Member("behaviourType", std::to_string(purpose));
        return Then(
            {Kind("FindQueueTile", {which, Piece("furniture", desk)}),
             Kind("CheckQueue", {which, Piece("furniture", desk), Seconds("time", seconds),
                                 Member("orderPaths", "[" + ValueJson("string", {Member("v", Text("Dish"))}) + "]")})});
    }
    static std::string LeaveStore() { return Kind("Leave", {Member("exitPos", R"([{"x": 11, "y": 4}])")}); }
    static std::string SwitchTree(const std::string& target, const char* tree) {
        return Kind("ChangeTree", {target, Member("aiTree", Text(tree))});
    }
    // A customer eats at `piece`, after ordering at `pieceB` or without, and leaves. Or it uses one piece after
    // another, and leaves when it finds no other.
    static std::string Visits() {
        const Texts names{Declare("Tile", "tile"), Declare("Furniture", "piece"), Declare("Furniture", "pieceB")};
        const std::string eatAndLeave = Then({GoToPiece(), Use("DoEat", 1), LeaveStore()});
        const std::string use = Then({FindAnyPiece(), GoToPiece(), Use("DoWork", 0.5)});
        const std::string browse = Then({use, SwitchTree(Self("target"), "visit:goOn")});
        return File({Tree("eat", eatAndLeave, names),
                     Tree("order", Then({Queue(1, 0.1, "pieceB"), eatAndLeave}), names),
                     Tree("browse", Parent("Selector", {browse, LeaveStore()}), names),
                     Tree("goOn", SwitchTree(Self("target"), "visit:browse"), {})});
    }
    static std::string Chat() { return Kind("DoChat", {Self("talker1"), Other("talker2"), Seconds("chatTime", 1)}); }
    static std::string GroupWork() {
        const Texts use{Var("group", "Group", "group"), Piece("fur")};
        return Then({Kind("MakeGroup", {Piece("target")}), Kind("CheckGroup", {use[0], Piece("furniture")}),
                     Kind("GroupMove", use), Kind("GroupDoWork", use)});
    }
    static std::string NextRoom(int rule) {
        return Kind("FindAroundRoom", {Self("role"), Room("room"), Member("rule", std::to_string(rule))});
    }

    int frames = 0;  // that the last outcome took

private:
    std::vector<Shared<BehaviorTreeFileCfg>> _files;
};

TEST_F(HomeNodes, AWalkEndsOnItsTileOrFailsWithoutAWay) {
    Put(sample::crate, {5, 1});
    HomeCharacter& hero = Settle(walker, {1, 1});
    EXPECT_FALSE(Succeeds(hero, Walk(), {.tile = &tile(5, 1)}));
    EXPECT_FALSE(Succeeds(hero, Walk())) << "no tile";
    EXPECT_TRUE(Succeeds(hero, Walk(), {.tile = &tile(9, 2)}));
    EXPECT_EQ(hero.curTile(), &tile(9, 2));
    engine::Random::Seed(1);  // other seeds may draw the tile that it stands on, which fails
    EXPECT_TRUE(Succeeds(hero, Then({Kind("FindRandomTile", {Tile("tile")}), Walk()})));
    EXPECT_EQ(hero.curTile(), Slot<TileVO>(hero, "tile").Get());

    const std::string jumpAndTurn =
        Then({Kind("ChangeRolePos", {Tile("tile")}), Kind("SetFaceDir", {Self("role"), Member("changeType", "0")})});
    EXPECT_TRUE(Succeeds(hero, jumpAndTurn, {.tile = &tile(2, 3)}));
    EXPECT_EQ(hero.tranPart().GetPos().x, tile(2, 3).centerPosition.x);
    EXPECT_LT(hero.animePart().localScale.x, 0);
    EXPECT_EQ(said, "");
}

TEST_F(HomeNodes, ScriptsFindAWayAndGiveItToATree) {
    Put(sample::crate, {5, 1});
    HomeCharacter& character = Settle(walker, {1, 1});
    Start(character, Walk());
    Lua(R"(
        local walker = Game.CBus.Instance:GetManager("HomeCharacterManager"):GetCharacterById(70000001)
        local map = Game.CBus.Instance:GetManager("HomeManager"):GetRoom(0).floorMap.vo
        local function Search(x, y, callback)
            local search = Game.oriv.home.PathfindManager.GetInstance()
            search:RequestPathfind(walker, map, walker.curTile, map:GetTileVO(x, y), callback)
        end
        Search(5, 1, function(path) trace = path == nil and "blocked " or "through " end)
        Search(1, 4, function(path)
            trace = trace .. #path
            walker.aiPart.BehaviorTree:GetValue("tile").ShareVal = path[#path]
        end))");
    EXPECT_EQ(Lua("return trace"), "blocked 1");
    EXPECT_EQ(Outcome(character), "success");
    EXPECT_EQ(character.curTile(), &tile(1, 4));
    EXPECT_ANY_THROW(Lua(R"(Game.CBus.Instance:GetManager("HomeCharacterManager"):GetCharacterById(70000001)
                                .aiPart.BehaviorTree:GetValue("tile").ShareVal = 5)"));
}

TEST_F(HomeNodes, TracingFollowsAWalkingTargetAndFailsWhenItIsGone) {
    HomeCharacter &hero = Settle(walker, {0, 1}), &quarry = Settle(portable, {6, 1});
    const std::string trace = Kind("Trace", {Other("target")});
    Start(quarry, Walk(), {.tile = &tile(10, 4)});
    EXPECT_TRUE(Succeeds(hero, trace, {.other = &quarry}));
    EXPECT_LE(hero.DistanceSq(tile(10, 4)), 2);

    quarry.SetTile(&tile(0, 0));
    Start(hero, trace, {.other = &quarry});
    app.Frames(3);
    quarry.Recycle();
    EXPECT_EQ(Outcome(hero), "failure");
    EXPECT_EQ(said, "");
}

TEST_F(HomeNodes, ACharacterChangesToTheRoomThatItFinds) {
    BuildRooms({sample::plainCoach, 81200040});
    HomeCharacter& hero = Settle(host, {3, 1});
    EXPECT_FALSE(Succeeds(hero, NextRoom(0))) << "there is none before the first";
    const std::string change = Kind("ChangeRoom", {Room("room")});
    EXPECT_TRUE(Succeeds(hero, Then({Kind("FindFavoriteRoom", {Self("role"), Room("room")}), change,
                                     Kind("SetCoachValue", {Room("room"), Var("characterCount", "int", "n")})})));
    EXPECT_EQ(hero.RoomIdx, 1);
    EXPECT_EQ(Variable<int>(hero, "n"), 1);
    EXPECT_FALSE(Succeeds(hero, NextRoom(1)));
    EXPECT_TRUE(Succeeds(
        hero, Then({NextRoom(0), change, Kind("SetCoachIdx", {OwnRoom("room"), Var("coachIdx", "int", "n")})})));
    EXPECT_EQ(hero.RoomIdx, 0);
    EXPECT_EQ(Variable<int>(hero, "n"), 1) << "coaches count from 1";
}

TEST_F(HomeNodes, APieceIsReservedOnTheWayUsedForItsTimeAndNotChosenTwiceRunning) {
    HomeFurniture& chair = Put(seat, {6, 1});
    HomeCharacter &hero = Settle(walker, {1, 1}), &late = Settle(portable, {9, 1});
    const std::string sitDown = Then({FindAnyPiece(), GoToPiece(), Use("DoWork", 2)});
    Start(hero, sitDown);
    app.Frames(3);
    EXPECT_FALSE(Succeeds(late, sitDown));
    ASSERT_GT(Until(hero, enCharacterStates::work), 0);
    EXPECT_TRUE(Succeeds(late, Kind("CheckFurniture", {Piece("furniture")}), {.piece = &chair}));
    EXPECT_EQ(people().curPassengerSitNum, 1);
    EXPECT_EQ(Outcome(hero), "success");
    EXPECT_NEAR(frames, 120, 5);
    ASSERT_GE(Until(hero, enCharacterStates::idle), 0);
    EXPECT_TRUE(chair.user.empty());
    EXPECT_EQ(people().curPassengerSitNum, 0);
    EXPECT_FALSE(Succeeds(hero, sitDown));
    hero.stateMachine().GotoState(enCharacterStates::pick, {}, true);
    hero.SetTile(&tile(1, 1));
    hero.effectPart().Drop();
    app.Frames(2);
    EXPECT_FALSE(Succeeds(hero, sitDown)) << "a resident goes elsewhere even after being carried";
}

TEST_F(HomeNodes, TwoWhoChooseTheSamePlaceShareOutThePiece) {
    HomeFurniture& couch = Put(sofa, {5, 1});
    HomeCharacter &first = Settle(walker, {1, 1}), &second = Settle(portable, {1, 3});
    const auto sit = [&](const std::string& way) {
        for (HomeCharacter* guest : {&first, &second}) {
            Start(*guest, Then({way, Use("DoWork", 100)}), {.tile = &tile(4, 1), .piece = &couch});
        }
        for (HomeCharacter* guest : {&first, &second}) EXPECT_GT(Until(*guest, enCharacterStates::work), 0);
        EXPECT_NE(first.curTile(), second.curTile());
    };
    sit(GoToPiece());
    for (HomeCharacter* guest : {&first, &second}) {
        guest->stateMachine().ForceIdle();
        guest->SetTile(&tile(1, guest == &first ? 1 : 3));
    }
    sit(Walk());
}

TEST_F(HomeNodes, WhoeverIsCalledAwayOnTheWayFreesThePlace) {
    HomeFurniture& chair = Put(seat, {6, 1});
    HomeCharacter& hero = Settle(walker, {1, 1});
    Start(hero, Then({FindAnyPiece(), GoToPiece()}));
    app.Frames(3);
    EXPECT_EQ(chair.user.size(), 1u);
    hero.aiPart().nextTree = "test:other";
    hero.stateMachine().ForceIdle();
    app.Frames(2);
    EXPECT_TRUE(chair.user.empty());
}

TEST_F(HomeNodes, AUserGetsUpIfItsPieceIsMovedAway) {
    HomeFurniture& couch = Put(sofa, {6, 1});
    HomeCharacter& hero = Settle(walker, {1, 1});
    Start(hero, Then({FindAnyPiece(), GoToPiece(), Use("DoWork", 10)}));
    ASSERT_GT(Until(hero, enCharacterStates::work), 0);
    room().SetFurniture(2, 4, couch);
    EXPECT_EQ(Outcome(hero), "success");
    EXPECT_LT(frames, 5);
    EXPECT_TRUE(couch.user.empty());
}

TEST_F(HomeNodes, ATappedPassengerWorksUntilTheConfirmationAndThenGoesOn) {
    HomeFurniture& piece = Put(sofa, {5, 1});
    HomeCharacter& passenger = Settle(walker, {4, 1});
    passenger.effectPart().SetPassengerTouchEvent("u1");
    Start(passenger, Then({Use("DoWork", 0.5), Kind("Log", {Const("log", "string", Text("done"))})}),
          {.piece = &piece});
    Until(passenger, enCharacterStates::work);
    passenger.effectPart().touchHandler->clickUpAction({});
    app.Frames(60);
    EXPECT_TRUE(passenger.IsWorking());
    Lua("confirm()");
    EXPECT_EQ(Outcome(passenger), "success");
    EXPECT_TRUE(Said(":test:walk:done"));
}

TEST_F(HomeNodes, APieceThatCantBeReachedIsGivenUp) {
    HomeFurniture& chair = Put(seat, {6, 1});
    Put(sample::crate, {7, 1});
    HomeCharacter& hero = Settle(walker, {1, 1});
    EXPECT_FALSE(Succeeds(hero, GoToPiece(), {.tile = &tile(7, 1), .piece = &chair}));
    EXPECT_TRUE(chair.user.empty());
}

TEST_F(HomeNodes, SearchesPickByTagLikingAndOrder) {
    HomeFurniture &chair = Put(seat, {2, 1}, "7"), &couch = Put(sofa, {8, 1});
    HomeCharacter& hero = Settle(host, {5, 3});
    const auto byTag = [](int tag) {
        return Kind("FindFurnitureByTag",
                    {Self("character"), Tile("tile"), Piece("furniture"), Const("tag", "int", std::to_string(tag))});
    };
    EXPECT_FALSE(Succeeds(hero, byTag(1)));
    EXPECT_TRUE(Succeeds(hero, byTag(seatTag)));
    EXPECT_EQ(Slot<TileVO>(hero, "tile").Get(), &tile(3, 1));
    EXPECT_TRUE(
        Succeeds(hero, Then({Kind("FindFavoriteFurniture", {Self("role"), Piece("furniture")}),
                             Kind("SetFurnitureValue", {Piece("furnitureA"), Piece("furnitureB", "pieceB")})})));
    EXPECT_EQ(Slot<HomeFurniture>(hero, "pieceB").Get(), &couch);

    hero.workPart().opUfId = "7";
    hero.workPart().opIndex = 0;
    EXPECT_FALSE(Succeeds(hero, Kind("MoveClickFurnitureTile", {Self("character")}))) << "it fails on arrival";
    EXPECT_EQ(hero.curTile(), &tile(3, 1));

    hero.workPart().WorkOver();
    hero.TempOldTile = tile(5, 3);
    hero.SetTile(&tile(2, 1));  // dropped onto the chair
    EXPECT_TRUE(Succeeds(hero, Then({Kind("GetNearbyNullTile", {Tile("tile", "tileB")}),
                                     Kind("CheckTileFurnitureInteract", {Tile("tile"), Piece("furniture")})})));
    EXPECT_EQ(Slot<TileVO>(hero, "tileB").Get(), &tile(5, 3));
    EXPECT_EQ(Slot<HomeFurniture>(hero, "piece").Get(), &chair);
}

TEST_F(HomeNodes, TwoPiecesAreCarriedAtMostAndOneIsSetDownElsewhere) {
    HomeFurniture &first = Put(stool, {2, 1}), &second = Put(stool, {3, 1}), &third = Put(stool, {4, 1});
    HomeCharacter& hero = Settle(walker, {1, 1});
    const std::string pickUp = Kind("PickUp", {Piece("target")});
    EXPECT_FALSE(Succeeds(hero, pickUp, {.piece = &Put(sample::crate, {9, 1})}));
    EXPECT_TRUE(Succeeds(hero, pickUp, {.piece = &first}) && Succeeds(hero, pickUp, {.piece = &second}));
    EXPECT_FALSE(Succeeds(hero, pickUp, {.piece = &third}));
    EXPECT_TRUE(tile(2, 1).isEmpty());
    EXPECT_FALSE(tile(4, 1).isEmpty());

    const std::string setDown = Then({Kind("FindFurnitureSetTile", {Piece("furniture"), Tile("tile")}),
                                      Kind("SetFurniture", {Tile("targetTile"), Piece("fur")})});
    EXPECT_FALSE(Succeeds(hero, setDown, {.piece = &third}));
    EXPECT_TRUE(Succeeds(hero, setDown, {.piece = &second}));
    EXPECT_EQ(Slot<TileVO>(hero, "tile")->homeFurniture(), std::vector{Ref(second)});
    EXPECT_TRUE(hero.pickPart().leftPick && !hero.pickPart().rightPick);
}

TEST_F(HomeNodes, CustomersAreServedInTurnEvenIfOneVanishes) {
    HomeFurniture& desk = Put(counter, {5, 1});
    std::vector<Ref<HomeCharacter>> customers;
    for (const int x : {6, 8, 10, 11}) customers.emplace_back(Settle(walker, {x, 4}));
    for (const Ref<HomeCharacter>& customer : customers) Start(*customer, Queue(0, 3), {.piece = &desk});
    EXPECT_EQ(Outcome(*customers[3]), "failure") << "the line holds three";
    EXPECT_EQ(customers[2]->curTile(), &tile(5, 4));
    customers[1]->Recycle();
    EXPECT_EQ(Outcome(*customers[0]), "success");
    EXPECT_FALSE(IsDone(*customers[2]));
    EXPECT_EQ(Outcome(*customers[2]), "success");
    EXPECT_GE(frames, 180);
    EXPECT_EQ(customers[2]->curTile(), &tile(5, 2));
    EXPECT_EQ(store().orderQueue.Count(), 0);
}

TEST_F(HomeNodes, ACustomerWhoIsCalledAwayOrLosesTheCounterHoldsUpNobody) {
    HomeFurniture& desk = Put(counter, {5, 1});
    HomeCharacter &first = Settle(portable, {6, 4}), &second = Settle(walker, {8, 4});
    for (HomeCharacter* customer : {&first, &second}) {
        Start(*customer, Queue(0, 3), {.piece = &desk});
        ASSERT_NE(FramesUntil([&] { return store().orderQueue.Contains(*customer); }), -1);
    }
    first.stateMachine().GotoState(enCharacterStates::pick, {}, true);
    EXPECT_EQ(Outcome(second), "success");

    Start(second, Queue(0, 3), {.piece = &desk});
    ASSERT_NE(FramesUntil([&] { return store().orderQueue.Contains(second); }), -1);
    room().RemoveFurniture(desk);
    EXPECT_EQ(Outcome(second), "failure");
    EXPECT_EQ(store().orderQueue.Count(), 0);
}

TEST_F(HomeNodes, ACustomerCollectsEatsAndLeaves) {
    HomeFurniture& desk = Put(counter, {5, 1});
    Put(sofa, {2, 1});
    const Ref guest(*store().CreateCustom(walker, 0, false, 9, 4, "", 0));
    EXPECT_TRUE(Succeeds(*guest, Queue(1, 0.5), {.piece = &desk}));
    const Ref<engine::GameObject> dish = guest->pickPart().foodObj;
    ASSERT_TRUE(dish);
    EXPECT_TRUE(
        Succeeds(*guest, Then({FindAnyPiece(), GoToPiece(), Use("DoEat", 1),
                               Kind("DoDrink", {Seconds("time", 1), Const("animName", "string", Text("wave"))})})));
    EXPECT_GT(frames, 120);
    EXPECT_FALSE(dish);

    Start(*guest, Queue(2, 5), {.piece = &desk});
    const auto isInBooth = [&] { return !guest->animePart().model->IsActiveSelf(); };
    EXPECT_GT(FramesUntil(isInBooth), 0);
    Start(*guest, LeaveStore());
    EXPECT_FALSE(isInBooth()) << "an interrupted photo shows the customer again";
    EXPECT_GT(FramesUntil([&] { return !guest || guest->isRecycled; }), 5);
    EXPECT_EQ(store().GetCustomNum() + store().takePhotoQueue.Count(), 0);
    EXPECT_EQ(said, "");
}

TEST_F(HomeNodes, ACustomerWhoIsCalledAwayEatsAtTheOnlyTableAndLeaves) {
    HomeFurniture &desk = Put(counter, {5, 1}), &couch = Put(sofa, {2, 1});
    const std::pair<const char*, std::function<void(HomeCharacter&)>> interruptions[] = {
        {"a staged meal",
         [&](HomeCharacter&) {
             store().HideAll();
             EXPECT_TRUE(couch.user.empty());
             store().ReShowAll();
         }},
        {"the player's hand",
         [](HomeCharacter& guest) {
             guest.effectPart().touchHandler->longPressAcion();
             guest.effectPart().touchHandler->clickUpAction({});
         }},
        {"a tap elsewhere", [](HomeCharacter& guest) { guest.WalkToTap(tile(8, 4)); }},
        {"a new start", [](HomeCharacter& guest) { guest.ResetAIPart(); }},
        {"a new place", [](HomeCharacter& guest) { guest.SetRoom(0, true); }},
    };
    for (const auto& [name, interrupt] : interruptions) {
        for (const char* visit : {"visit:order", "visit:eat"}) {
            for (const bool hasEaten : {false, true}) {
                SCOPED_TRACE(Format("{0}, {1}, has eaten: {2}", name, visit, hasEaten));
                const Ref guest(*store().CreateCustom(portable, 0, false, 9, 4, visit, 0));
                Slot<TileVO>(*guest, "tile") = tile(1, 1);
                Slot<HomeFurniture>(*guest, "piece") = couch;
                Slot<HomeFurniture>(*guest, "pieceB") = desk;
                ASSERT_GT(Until(*guest, enCharacterStates::work), 0);
                if (hasEaten) {
                    ASSERT_GT(Until(*guest, enCharacterStates::move), 0);
                }
                interrupt(*guest);
                EXPECT_GT(Until(*guest, enCharacterStates::work), 0) << "it eats again";
                EXPECT_NE(FramesUntil([&] { return !guest || guest->isRecycled; }), -1) << "it leaves";
            }
        }
    }
}

TEST_F(HomeNodes, ACustomerWhoseTreeChangesOrWhoHasAnOrderIsNotCalledAway) {
    HomeFurniture& couch = Put(sofa, {2, 1}, "1");
    const auto enter = [] { return Ref(*store().CreateCustom(portable, 0, false, 9, 4, "visit:browse", 0)); };
    const Ref guest = enter(), busy = enter();
    people().InitContinuousOp(busy.Get(), "1", 0, -1);
    busy->ResetAIPart();
    EXPECT_TRUE(busy->IsWorking());
    EXPECT_EQ(couch.user.size(), 1u);
    ASSERT_GT(Until(*guest, enCharacterStates::work), 0);
    EXPECT_NE(FramesUntil([&] { return !guest || guest->isRecycled; }), -1) << "it has used the only piece";
}

TEST_F(HomeNodes, AChatWaitsForATapAndGivesEachLineToItsSpeaker) {
    HomeCharacter &hero = Settle(host, {2, 1}), &named = Settle(walker, {6, 1});
    EXPECT_FALSE(Succeeds(hero, Chat(), {.other = &Settle(portable, {9, 1})}));
    EXPECT_LT(frames, 5) << "no chat suits these two";
    EXPECT_FALSE(Succeeds(hero, Chat(), {.other = &named}));
    EXPECT_GT(frames, 5);
    EXPECT_LE(frames, 62) << "the offer lasts a second of real time, which is fewer frames on a busy machine";
    const TalkBubble &own = hero.talkPart().talkBubble(), &others = named.talkPart().talkBubble();
    EXPECT_FALSE(own.Owner().IsActiveSelf());

    Start(hero, Chat(), {.other = &named});
    app.Frames(5);
    EXPECT_TRUE(own.talkBtn->IsActiveInHierarchy());
    EXPECT_LT(named.animePart().localScale.x * hero.animePart().localScale.x, 0);
    hero.IsChatClick = true;
    app.Frames(10);
    EXPECT_EQ(others.txt->text, "Hello");
    EXPECT_TRUE(named.IsChat);
    EXPECT_EQ(Outcome(hero), "success");
    EXPECT_NEAR(frames, 70, 8);
    EXPECT_EQ(own.txt->text, "Bye");
    EXPECT_FALSE(hero.IsChat || named.IsChat);

    Start(hero, Chat(), {.other = &named});
    app.Frames(2);
    hero.IsChatClick = true;
    app.Frames(5);
    named.Recycle();
    EXPECT_EQ(Outcome(hero), "failure");
    EXPECT_FALSE(hero.IsChat);
}

TEST_F(HomeNodes, ChatPlacesLieInOneRowWithTheThirdBeforeThem) {
    HomeCharacter &hero = Settle(host, {5, 3}), &partner = Settle(walker, {8, 1}), &third = Settle(portable, {11, 5});
    Put(sample::crate, {6, 1});  // in the partner's row
    const std::string find = Then(
        {Kind("FindRoleByRange", {Other("character1"), Other("Character2", "third"), Const("maxNumber", "int", "2")}),
         Kind("FindChatTile", {Other("character1"), Other("character2", "third"), Tile("tileA"), Tile("tileB", "tileB"),
                               Tile("tileC", "tileC")})});
    ASSERT_TRUE(Succeeds(hero, find));
    EXPECT_EQ(Slot<HomeCharacter>(hero, "other").Get(), &partner);
    EXPECT_EQ(Slot<TileVO>(hero, "tile").Get(), &tile(1, 3));
    EXPECT_EQ(Slot<TileVO>(hero, "tileB").Get(), &tile(5, 3));
    EXPECT_EQ(Slot<TileVO>(hero, "tileC").Get(), &tile(3, 4));
    third.SetTile(&tile(1, 1, 1));
    EXPECT_FALSE(Succeeds(hero, find));
}

TEST_F(HomeNodes, ShowsTakeTheirTime) {
    HomeCharacter& hero = Settle(host, {2, 1});
    const std::string wave = Member("animeName", Text("wave"));
    const struct {
        std::string node;
        int frames;
    } cases[] = {
        {Kind("ShowEmotion", {wave, Seconds("still", EmojState::once)}), 30},
        {Kind("ShowAnime", {wave, Self("target"), Seconds("still", 1)}), 60},
        {Kind("ShowAnime", {wave, Self("target"), Seconds("still", 1), Const("isKeep", "bool", "false")}), 0},
        {Kind("WaitRoleState", {Self("tar")}), 60},  // for the end of that emote
        {Kind("DoAutomaticTalk", {Self("talker")}), 60},
        {Kind("DoTalk", {Self("talker"), Member("words", Text("Smile"))}), 0},
        {Kind("OffsetMove", {Seconds("offsetX", 2), Seconds("time", 0.5), Member("ani", Text("wave"))}), 30},
        {Kind("MoveInBg",
              {Const("wait", "bool", "true"), Seconds("waitTime", 1), Const("anim", "string", Text("wave"))}),
         60},
        {Then({Kind("ChangeFace"), Kind("TriggerSceneEvent"), Kind("AddRoleGroupMgr")}), 0},
    };
    for (const auto& each : cases) {
        EXPECT_TRUE(Succeeds(hero, each.node)) << each.node;
        EXPECT_NEAR(frames, each.frames, 5) << each.node;
    }
    EXPECT_TRUE(hero.stateMachine().IsIn(enCharacterStates::idle));

    HomeFurniture& crate = Put(sample::crate, {5, 1});
    const std::string open =
        Kind("PlayFurnitureAnimation", {Piece("furniture"), Const("animationName", "string", Text("open"))});
    EXPECT_FALSE(Succeeds(hero, open, {.piece = &crate}));
    crate.view->GetTransform().GetChild(0).Owner().AddComponent<engine::Animator>();
    EXPECT_TRUE(Succeeds(hero, open, {.piece = &crate}));
}

TEST_F(HomeNodes, ConditionsAnswerForCharactersPiecesAndRooms) {
    HomeCharacter &hero = Settle(host, {2, 1}), &other = Settle(walker, {5, 5});
    HomeFurniture& chair = Put(seat, {8, 1});
    other.isReceptionist = true;
    other.AddFlag("ill", 1);
    const auto tags = [](int tag) { return Member("attrTags", Format("[1, {0}]", tag)); };
    const auto tag = [](const char* kind, const std::string& holder, const char* how, int choice, int value) {
        return Kind(kind, {holder, Const("tagName", "string", Text("mood")), Member(how, std::to_string(choice)),
                           Const("tagValue", "int", std::to_string(value))});
    };
    const std::string ill = Member("flag", Text("ill")), isIll = Kind("IsRoleFlagExist", {ill});
    const std::string byFlag = Kind("FindRoleByFlag", {ill, Other("ret", "third")});
    const auto areSame = [](const std::string& a, const std::string& b) { return Instance("CompareRoleCfg", {a, b}); };
    const struct {
        std::string node;
        bool holds;
    } cases[] = {
        {Kind("CheckRoleTag", {Self("role"), tags(cheerful)}), true},
        {Kind("CheckRoleTag", {Other("role"), tags(cheerful)}), false},
        {Kind("CheckFurnitureTag", {Piece("furniture"), tags(seatTag)}), true},
        {Kind("CheckFurnitureTag", {Piece("furniture"), tags(2)}), false},
        {Kind("CheckFurniture", {Piece("furniture")}), false},
        {Kind("CompareFurniture", {Piece("v1"), Piece("v2", "pieceB")}), false},
        {Kind("CheckRoleReceptionist", {Other("role")}), true},
        {Kind("CheckRoleReceptionist", {Self("role")}), false},
        {Parent("RoleFlagCounter", {isIll}, {ill}), true},
        {isIll, false},
        {Then({byFlag, areSame(Other("v1"), Other("v2", "third"))}), true},
        {areSame(Self("v1"), Other("v2")), false},
        {Then({Kind("SetCharacterValue", {Self("roleA"), Other("roleB")}), areSame(Self("v1"), Other("v2"))}), true},
        {Then({Kind("SetTarget", {Other("target")}),
               areSame(Member("v1", ValueJson("Character", {Member("roleType", "2")})), Other("v2"))}),
         true},
        {Then({tag("TagAction", Other("target"), "opt", 2, 4), tag("TagAction", Other("target"), "opt", 0, 9),
               tag("CheckTag", Other("target"), "comp", 0, 5)}),
         true},
        {tag("CheckTag", Self("target"), "comp", 1, 0), false},
        {Then({tag("RoomTagAction", OwnRoom("target"), "opt", 3, 0),
               tag("RoomCheckTag", OwnRoom("target"), "comp", 0, 0)}),
         true},  // not below 0
    };
    for (const auto& each : cases) {
        EXPECT_EQ(Succeeds(hero, each.node, {.piece = &chair, .other = &other}), each.holds) << each.node;
    }
    EXPECT_EQ(said, "");
    EXPECT_TRUE(Succeeds(hero, Kind("RoleDistance", {Other("v2"), Var("ret", "float", "x")}), {.other = &other}));
    EXPECT_EQ(Variable<float>(hero, "x"), 5);

    EXPECT_FALSE(Succeeds(hero, Kind("CheckRoleTag", {Other("role")})));
    EXPECT_TRUE(Said("other")) << "the log names the empty variable: " << said;
}

TEST_F(HomeNodes, TreesAreSwitchedAfterTheTickAndBack) {
    HomeCharacter &hero = Settle(host, {2, 1}), &other = Settle(walker, {5, 5});
    EXPECT_TRUE(Succeeds(hero, SwitchTree(Other("target"), "test:other"), {.other = &other}));
    EXPECT_EQ(other.aiPart().curTree, "test:other");
    Start(other, SwitchTree(Self("target"), "last"));
    app.Frames(3);
    EXPECT_EQ(other.aiPart().curTree, "test:walk");
    Start(hero, SwitchTree(Other("target"), ""), {.other = &other});
    app.Frames(3);
    EXPECT_FALSE(other.aiPart().IsPlaying());
}

TEST_F(HomeNodes, AGroupGathersWorksTogetherAndAlwaysBreaksUp) {
    HomeFurniture& couch = Put(sofa, {5, 1});
    HomeCharacter& leader = Settle(host, {1, 3});
    EXPECT_FALSE(Succeeds(leader, GroupWork(), {.piece = &couch})) << "nobody else is there";
    EXPECT_FALSE(leader.groupPart().CheckExist());

    HomeCharacter& helper = Settle(walker, {10, 3});
    leader.workPart().SetWorkTime(1);
    Start(leader, GroupWork(), {.piece = &couch});
    ASSERT_GT(Until(helper, enCharacterStates::work), 0);
    EXPECT_EQ(leader.curTile(), &tile(4, 1));
    EXPECT_EQ(helper.curTile(), &tile(6, 1));
    EXPECT_EQ(Outcome(leader), "success");
    EXPECT_FALSE(leader.groupPart().CheckExist() || helper.groupPart().CheckExist());
    EXPECT_TRUE(couch.user.empty());
}

TEST_F(HomeNodes, AGroupBreaksUpIfItCantUseAPlaceOrLosesItsLeader) {
    HomeFurniture& couch = Put(sofa, {5, 1});
    HomeCharacter &leader = Settle(host, {1, 3}), &helper = Settle(walker, {10, 3});
    const auto breaksUp = [&] {
        Start(leader, GroupWork(), {.piece = &couch});
        EXPECT_NE(FramesUntil([&] { return helper.groupPart().CheckExist(); }), -1);
        EXPECT_EQ(Outcome(leader), "failure");
        return helper.aiPart().CanUpdateAI() && !leader.IsWorking() && !helper.IsWorking();
    };
    HomeFurniture& crate = Put(sample::crate, {6, 1});
    EXPECT_TRUE(breaksUp()) << "no way to the second place";
    room().RemoveFurniture(crate);
    HomeCharacter& sitter = Settle(portable, {6, 1});
    sitter.tagPart().Add("不能打断", 1);
    people().InitContinuousOp(&sitter, (couch.ufid = "7"), 1, -1);
    EXPECT_TRUE(breaksUp()) << "somebody else sits there";
    EXPECT_EQ(couch.user.size(), 1u);

    Start(leader, GroupWork(), {.piece = &Put(sofa, {5, 4})});
    EXPECT_NE(FramesUntil([&] { return helper.groupPart().CheckExist(); }), -1);
    leader.aiPart().nextTree = "test:other";
    app.Frames(2);
    EXPECT_TRUE(helper.aiPart().CanUpdateAI());
}

TEST_F(HomeNodes, AGroupLeavesOutWhoeverHasAnOrderAndBreaksUpWhenItsPieceGoes) {
    HomeFurniture& piece = Put(sofa, {9, 4});
    Put(seat, {2, 1}, "1");
    HomeCharacter &leader = Settle(walker, {1, 1}), &busy = Settle(walker, {3, 1}), &free = Settle(walker, {1, 5});
    people().InitContinuousOp(&busy, "1", 0, -1);
    Start(leader, GroupWork(), {.piece = &piece});
    EXPECT_NE(FramesUntil([&] { return free.groupPart().CheckExist(); }), -1);
    EXPECT_TRUE(busy.IsWorking());
    app.Frames(3);
    room().RemoveFurniture(piece);
    EXPECT_EQ(Outcome(leader), "failure");
    EXPECT_TRUE(free.aiPart().CanUpdateAI());
}

using HomeLifeFuzz = HomeNodes;

// Characters come, go, are carried off, sent about and lose their furniture while their trees do all sorts of things.
TEST_F(HomeLifeFuzz, ABusyHomeStaysConsistentAndNobodyStandsStillForGood) {
    engine::Random::Seed(Damage::Seed());
    const std::string life = Parent(
        "Repeater",
        {Parent("RandomSelect",
                {Then({Kind("FindRandomTile", {Tile("tile")}), Walk()}),
                 Then({FindAnyPiece(), GoToPiece(), Use("DoWork", 0.3)}), Then({FindAnyPiece(), GroupWork()}),
                 Then({Parent("RandomSelect", {NextRoom(0), NextRoom(1)}), Kind("ChangeRoom", {Room("room")})}),
                 Then({Kind("FindRoleByRange", {Other("character1")}), Kind("Trace", {Other("target")}), Chat()})})},
        {Const("loop", "int", "-1")});
    std::vector<Ref<HomeCharacter>> crowd(10);
    const auto any = [](int count) { return engine::Random::Range(0, count); };
    const auto furnish = [&](int index) {
        home().editor.CleanRoom(index);
        Put(seat, {2, 1}, Format("{0}", index), index);
        Put(sofa, {8, 1}, "", index);
        Put(sample::crate, {0, 0}, "", index).SetPileUpLayer(&Put(sample::crate, {5, 5}, "", index), false);
    };
    furnish(0), furnish(1);
    Lua("function PosClickHandler.CharacterClick() end");
    home().Scripts().InitLuaDelegate();
    // Being dropped or tapped sends a character back to its record's tree.
    const auto goOn = [&](int frameCount) {
        app.Frames(frameCount);
        for (const Ref<HomeCharacter>& each : crowd) {
            if (!each || each->isRecycled || !each->aiPart().IsPlaying()) continue;
            if (each->aiPart().BehaviorTree().BehaviorName() == "test:walk") Start(*each, life);
        }
    };
    int mostWorking = 0;
    for (int round = 0; round < 400; ++round) {
        Ref<HomeCharacter>& one = crowd[static_cast<std::size_t>(any(10))];
        if (!one || one->isRecycled) {
            if ((one = people().CreateCharacter(any(2) == 0 ? host : walker, any(2), -1))) Start(*one, life);
        } else if (const int event = any(20); event == 0) {
            people().RemoveCharacter(*one);
        } else if (event == 1) {
            furnish(any(2));
        } else if (event == 2 || event == 6) {
            if (any(2) == 0) people().StopAll();
            people().HideAll();
            app.Frames(any(10));
            people().ReShowAll(event == 2);
        } else if (event == 7) {
            one->stateMachine().GotoState(enCharacterStates::pick, {}, true);
            app.Frames(5);
            ASSERT_TRUE(one->stateMachine().IsIn(enCharacterStates::pick));
            one->StandOn(tile(any(12), any(6), one->RoomIdx));
            HomeFurniture& bench = *room().GetFurniture("0");
            if (any(2) == 0 && bench.CanAddUser(*one)) people().StartOp(one.Get(), "0", 0, 1);
            app.Frames(any(5));
            one->effectPart().touchHandler->clickUpAction({});
        } else if (event == 8) {
            one->WalkToTap(tile(any(12), any(6), one->RoomIdx));
        } else if (event == 9) {
            people().StopOp(one.Get());
        } else if (const int index = any(2); event == 3) {
            home().LoadJson(index, home().GetRoomJson(index));
            home().RefreshRoomPileUpData();
        } else if (event == 4) {
            const FurnitureList& pieces = room(index).floorFurniture;
            HomeFurniture& piece = *pieces[static_cast<std::size_t>(any(static_cast<int>(pieces.size())))];
            room(index).SetFurniture(2 + any(8), 1 + any(4), piece);
        } else if (event == 5 && room(index).GetFurniture(Format("{0}", index))->CanAddUser(*one)) {
            people().StartOp(one.Get(), Format("{0}", index), 0, 1);
        } else if (event == 10 && room(index).GetFurniture(Format("{0}", index))->CanAddUser(*one)) {
            people().InitContinuousOp(one.Get(), Format("{0}", index), 0, 1);
        } else {
            one->IsChatClick = true;
        }
        goOn(10);

        int registered = 0, working = 0;
        for (const Shared<RoomVO>& coach : home().rooms) {
            for (const TileVO& place : coach->floorMap().vo.Tiles()) registered += std::ssize(place.homeCharacter);
            for (const Ref<HomeFurniture>& piece : coach->floorFurniture) {
                ASSERT_LE(piece->user.size(), piece->GetOpTileVoAry().size());
                ASSERT_TRUE(piece->ca().id != sample::crate || piece->IsPileUp());
            }
        }
        for (const Ref<HomeCharacter>& each : crowd) working += each && !each->isRecycled && each->IsWorking();
        mostWorking = std::max(mostWorking, working);
        ASSERT_EQ(registered, people().GetRoleCountByRoomIdx(0) + people().GetRoleCountByRoomIdx(1));
        ASSERT_LE(people().curPassengerSitNum, working);
    }
    EXPECT_GE(mostWorking, 2);

    for (int i = 0; i < 20; ++i) goOn(10);  // the last orders end
    for (const Ref<HomeCharacter>& each : crowd) {
        if (!each || each->isRecycled) continue;
        EXPECT_EQ(each->tagPart().Find("不能打断"), 0) << each->id;
        const TileVO* const last = each->curTile();
        for (int i = 0; i < 3'000 && each->curTile() == last; ++i) goOn(1);
        EXPECT_NE(each->curTile(), last) << each->id << " stands still";
    }
    people().RecycleAll();
    EXPECT_EQ(people().curPassengerSitNum, 0);
    for (const TileVO& place : room().floorMap().vo.Tiles()) EXPECT_FALSE(place.isTarget);
}

}  // namespace
}  // namespace rail::home::ai
