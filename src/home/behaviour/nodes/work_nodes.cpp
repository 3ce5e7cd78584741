// Using and carrying furniture, and the queues of the station store.
#include <optional>
#include <utility>

#include "engine/math/random.h"
#include "home/behaviour/nodes/home_node.h"
#include "home/managers/home_station_store_manager.h"

namespace rail::home::ai {

namespace {

// Has characters use, carry and set down furniture, and takes the store's visitors through its
// queues and out. DoWorkCA and DoEatCA run on each tick and tell their stages apart by the owner's
// IsWorking: Begin walks to the piece and starts work, Finish ends it. FindQueueTileCA adds a
// visitor to a queue of the store manager, and CheckQueue, which fails for anyone not in that
// queue, moves it up and serves it. Leave walks it to an exit. Nodes that must remember something
// between ticks are classes on NodeOf; the rest read their progress from the character.
struct TimedCA : NodeCA {
    // The time is multiplied by the count: 2.5 and 4 give 10.
    float Seconds(const Node& node) const { return node.GetValue(time) * static_cast<float>(node.GetValue(count)); }
    TREE_MEMBERS(NodeCA, time, count);
    Value<float> time{1};
    Value<int> count{1};
};

struct TimedUseCA : TimedCA {
    static enNodeState Begin(HomeCharacter& owner, HomeFurniture& piece) {
        // Tested again on each tick of the walk, so the node fails if the piece stops taking this
        // user before it arrives.
        if (!piece.CanAddUser(owner)) return enNodeState::failure;
        // Without a goal tile there is no walk, and work starts where the owner stands.
        if (TileVO* place = owner.GoalTile()) {
            const enNodeState walk = GoToPlace(owner, piece, *place);
            if (walk != enNodeState::success) return walk;
        }
        owner.workPart().SetWork(&piece);
        owner.stateMachine().GotoState(enCharacterStates::work, &piece);
        // Running is returned when work has just begun, as it may be during the walk. A caller
        // that must tell the two apart has to ask IsWorking.
        return enNodeState::running;
    }
    static enNodeState Finish(HomeCharacter& owner) {
        GoIdle(owner);
        owner.workPart().WorkOver();
        owner.groupPart().BreakUpGroup();
        return enNodeState::success;
    }
    TREE_MEMBERS(TimedCA, fur);
    ValueFurniture fur{inTree};
};

struct DoWorkCA : TimedUseCA {
    enNodeState Execute(const Node& node) const {
        HomeCharacter& owner = NeedOwner(node);
        // Asked first, because once work has begun, calling Begin again would start it anew.
        if (owner.IsWorking()) return MayLeaveState(owner) ? Finish(owner) : enNodeState::running;
        const enNodeState state = Begin(owner, Need(node, fur));
        // The state is running during the walk too, so the time is set on those ticks as well, and
        // last on the tick that starts the work.
        if (state == enNodeState::running) owner.workPart().SetWorkTime(Seconds(node));
        return state;
    }
};

struct DoEatCA : TimedUseCA {
    enNodeState Execute(const Node& node) const {
        HomeCharacter& owner = NeedOwner(node);
        PickPart& hands = owner.pickPart();
        if (owner.IsWorking()) {
            // The time counts from the start of the work state, so the walk to the table is not
            // part of the meal. With a start at 100 and 10 seconds, the owner eats until 110.
            if (GameTime() - owner.stateMachine().workState.startTime < Seconds(node)) return enNodeState::running;
            hands.ReleaseOrderFood();
            return Finish(owner);
        }
        const enNodeState state = Begin(owner, Need(node, fur));
        // The food is put down on the one tick in which Begin has started the work. On the ticks
        // before it, the owner is still walking with the food in hand.
        if (!owner.IsWorking()) return state;
        // HandOutOrder turned this on when the food was handed out. It goes off before the food
        // gets its place on the table.
        hands.followBone = false;
        if (hands.foodObj) {  // onto the table
            hands.foodObj->GetTransform().SetLocalPosition({3, 1.1f, -0.5f});
            hands.foodObj->GetTransform().SetLocalRotation({});
        }
        return state;
    }
};

struct DoDrinkCA : TimedCA {
    TREE_MEMBERS(TimedCA, animName, startTime);
    Value<String> animName;
    float startTime = 0;  // unused, but tree files contain it
};

class DoDrink final : public NodeOf<DoDrinkCA> {
    void OnPush() override {
        _startTime = GameTime();
        NeedOwner(*this).animePart().Play(GetValue(CfgEx().animName));
    }
    enNodeState OnExecute() override {
        // Drinking needs no piece of furniture. The time runs from OnPush, which also started the
        // animation.
        if (GameTime() - _startTime < CfgEx().Seconds(*this)) return enNodeState::running;
        GoIdle(NeedOwner(*this));
        NeedOwner(*this).pickPart().ReleaseOrderDrink();
        return enNodeState::success;
    }

    double _startTime = 0;
};

HomeStationStoreManager& NeedStore() { return CBus::Instance().Get<HomeStationStoreManager>(); }

enum class enBehaviourType : std::int32_t { order, takeOrder, takePhoto };
enum class enOrderFoodType : std::int32_t { drink, chicken };

// One of the store's queues, at a counter. The head waits on the line's first tile.
struct QueueCA : NodeCA {
    // Null for a number outside the enum, so both queue nodes test the result. The queues belong
    // to the store, which is why a const method can hand out a pointer that allows changes.
    CharacterList* FindQueue() const {
        if (behaviourType == enBehaviourType::order) return &NeedStore().orderQueue;
        if (behaviourType == enBehaviourType::takeOrder) return &NeedStore().takeOrderQueue;
        return behaviourType == enBehaviourType::takePhoto ? &NeedStore().takePhotoQueue : nullptr;
    }
    // Null if the line is too short, or leaves the room there.
    TileVO* FindPlace(const Node& node, int place) const {
        // The line is asked for anew on each call, so its tiles are those of the present moment.
        const std::vector<TileVO*> line =
            Need(node, furniture).GetQueueLineTileVoArry(behaviourType == enBehaviourType::takeOrder);
        // `place` counts from 0 and must not be negative. CheckQueue rules out -1, its sign for
        // not being in the queue, before it calls this.
        return place < std::ssize(line) ? line[static_cast<std::size_t>(place)] : nullptr;
    }
    TREE_MEMBERS(NodeCA, behaviourType, furniture);
    enBehaviourType behaviourType = enBehaviourType::order;
    ValueFurniture furniture{inTree};
};

// Walks to the end of the queue, which may move meanwhile, and joins it.
struct FindQueueTileCA : QueueCA {
    enNodeState Execute(const Node& node) const {
        HomeCharacter& owner = NeedOwner(node);
        CharacterList* queue = FindQueue();
        if (queue != nullptr && queue->Contains(owner)) return enNodeState::success;  // its tree has restarted
        // The number of waiting characters is also the index of the first free place: with three
        // in the queue, the newcomer goes to index 3, the fourth tile. If the line has no such
        // tile, the node fails.
        TileVO* end = queue == nullptr ? nullptr : FindPlace(node, queue->Count());
        if (end == nullptr || AbandonFailedWalk(owner)) return enNodeState::failure;
        MovePart& walk = owner.movePart();
        if (walk.IsMoving() || owner.curTile() != end) {
            // When the end of the queue has moved, the old walk is stopped before KeepWalking is
            // given the new tile.
            if (walk.target != end) walk.Stop();
            KeepWalking(owner, *end);
            return enNodeState::running;
        }
        // The owner joins only when it stands still on the end tile. Until then it holds no place,
        // and another may join before it.
        queue->Add(owner);
        if (behaviourType == enBehaviourType::takePhoto) return enNodeState::success;
        GoIdle(owner);
        owner.workPart().SetLastWork(nullptr);  // it may order again, and find no other table
        owner.animePart().Play("dorm_stand");
        owner.flipPart().SetFlip(false);
        return enNodeState::success;
    }
};

struct CheckQueueCA : QueueCA {
    TREE_MEMBERS(QueueCA, orderType, interactAnimName, time, orderPaths);
    enOrderFoodType orderType = enOrderFoodType::chicken;
    Value<String> interactAnimName{"dorm_interact"};
    Value<float> time;                      // of the service
    std::vector<Value<String>> orderPaths;  // one of these dishes or drinks is handed out
};

// Moves up with the queue, and is served at its head. Whoever is called away leaves the queue, or nobody behind would
// be served.
class CheckQueue final : public NodeOf<CheckQueueCA> {
    enNodeState OnExecute() override {
        HomeCharacter& owner = NeedOwner(*this);
        CharacterList* queue = CfgEx().FindQueue();
        if (queue == nullptr) return enNodeState::failure;
        const int place = queue->PlaceOf(owner);
        TileVO* tile = place == -1 ? nullptr : CfgEx().FindPlace(*this, place);
        if (tile == nullptr || AbandonFailedWalk(owner)) {
            // Giving up the place at once lets those behind move up. This is also reached by an
            // owner who was not in the queue.
            queue->Remove(owner);
            return enNodeState::failure;
        }
        // Anyone behind the head keeps running without being served. The inner test leaves a
        // character alone that already stands on its tile.
        if (place > 0 || owner.curTile() != tile) {
            if (owner.movePart().IsMoving() || owner.curTile() != tile) KeepWalking(owner, *tile);
            return enNodeState::running;
        }
        // The service starts on the first tick that finds the owner at the head and on its tile.
        // The optional being set keeps it from starting again on later ticks.
        if (!_serviceStart) BeginService(owner);
        if (GameTime() - *_serviceStart < GetValue(CfgEx().time)) return enNodeState::running;
        // The place is freed before the order is handed out, so the next in line becomes the head.
        queue->Remove(owner);
        if (CfgEx().behaviourType == enBehaviourType::takeOrder) HandOutOrder(owner.pickPart());
        return enNodeState::success;
    }
    void OnPop() override {
        HomeCharacter* owner = GetOwner<HomeCharacter>();
        // This runs after a normal end too, when OnExecute has already removed the owner, so
        // Remove is called a second time then.
        if (CharacterList* queue = CfgEx().FindQueue(); queue != nullptr && owner != nullptr) queue->Remove(*owner);
        // The exchange must stand before IsPhoto: the other way round, the start time would not be
        // cleared for the two order queues, and the next service would count from the old one.
        const bool wasHidden = std::exchange(_serviceStart, std::nullopt) && IsPhoto();
        if (wasHidden && owner != nullptr && !owner->isRecycled) owner->animePart().SetModelActive(true);
    }

    bool IsPhoto() const { return CfgEx().behaviourType == enBehaviourType::takePhoto; }
    void BeginService(HomeCharacter& owner) {
        // Set before the photo branch returns, because OnExecute times both kinds of service from
        // it.
        _serviceStart = GameTime();
        if (IsPhoto()) return owner.animePart().SetModelActive(false);  // inside the booth
        owner.animePart().Play(GetValue(CfgEx().interactAnimName));
    }
    void HandOutOrder(PickPart& hands) const {
        const std::vector<Value<String>>& paths = CfgEx().orderPaths;
        // Without paths nothing is handed out, and there would be no index to draw.
        if (paths.empty()) return;
        const String path =
            GetValue(paths[static_cast<std::size_t>(engine::Random::Range(0, static_cast<int>(paths.size())))]);
        if (CfgEx().orderType == enOrderFoodType::drink) hands.SetOrderDrink(path);
        // A drink is finished here, and an unknown type gets nothing. What follows concerns food,
        // which is to follow the hand until DoEatCA puts it down.
        if (CfgEx().orderType != enOrderFoodType::chicken) return;
        hands.SetOrderFood(path);
        hands.followBone = true;
    }

    std::optional<double> _serviceStart;
};

struct LeaveCA : NodeCA {
    TREE_MEMBERS(NodeCA, exitPos);
    std::vector<engine::Vector2> exitPos;  // cells; one is drawn
};

// Walks to an exit of the store and is recycled there, or where it finds no way.
class Leave final : public NodeOf<LeaveCA> {
    enNodeState OnExecute() override {
        HomeCharacter& owner = NeedOwner(*this);
        // The exit is drawn once and kept, so that later ticks walk to the same tile and do not
        // draw another.
        if (!tileVO) {
            const std::vector<engine::Vector2>& exits = CfgEx().exitPos;
            const auto drawn = static_cast<std::size_t>(engine::Random::Range(0, static_cast<int>(exits.size())));
            // The draw above may be over an empty list; its result is then not used, and the cell
            // 29, 8 serves as the exit.
            const engine::Vector2 exit = exits.empty() ? engine::Vector2{29, 8} : exits[drawn];
            tileVO = owner.GetTile(exit.x, exit.y);
        }
        if (!tileVO) return enNodeState::failure;
        MovePart& walk = owner.movePart();
        // Both cases require that the owner has stopped, so it is not recycled while it is still
        // walking onto the exit tile. The owner is not touched after RecycleCustom.
        if (!walk.IsMoving() && (tileVO == owner.curTile() || walk.IsError())) {
            NeedStore().RecycleCustom(owner);
            return enNodeState::success;
        }
        KeepWalking(owner, *tileVO);
        return enNodeState::running;
    }

    Ref<TileVO> tileVO;
};

// Shared by PickUpCA and by the retired kind registered at the end, which needs no more than this
// one field.
struct TargetFurnitureCA : NodeCA {
    TREE_MEMBERS(NodeCA, target);
    ValueFurniture target{inTree};
};

struct PickUpCA : TargetFurnitureCA {
    bool Execute(const Node& node) const {
        HomeFurniture& piece = Need(node, target);
        // SetPick has to come last, because it takes the piece, while the tests before it merely
        // read. If it refuses, ReleaseContain is not called.
        if (!piece.ca().pickAble || !piece.isOnGround() || !NeedOwner(node).pickPart().SetPick(piece)) return false;
        piece.ReleaseContain();
        return true;
    }
};

struct SetFurnitureCA : NodeCA {
    bool Execute(const Node& node) const {
        HomeCharacter& owner = NeedOwner(node);
        PickPart& hands = owner.pickPart();
        HomeFurniture* piece = Find(node, fur);
        // A reference to the slot itself, so that clearing `hand` below empties the character's
        // own hand. The right hand is chosen whenever the left does not hold the piece.
        Ref<HomeFurniture>& hand = hands.leftPick == piece ? hands.leftPick : hands.rightPick;
        // A null piece would equal an empty hand, so it needs its own test. The second test fails
        // the node if neither hand holds the piece.
        if (piece == nullptr || hand != piece) return false;
        NeedRoom(owner).SetFurniture(Need(node, targetTile), *piece);
        // Emptied after the piece is placed, so an exception from finding the tile or from placing
        // leaves the piece in the hand.
        hand = nullptr;
        return true;
    }
    TREE_MEMBERS(NodeCA, targetTile, fur);
    ValueTile targetTile{inTree};
    ValueFurniture fur{inTree};
};

}  // namespace

// DoDrink, Leave and CheckQueue are registered by node class but named after their settings
// structs in cfgType.
void AddWorkNodes(BehaviorTreeFactory& kinds) {
    kinds.Add<DoWorkCA>({.row = 51, .cfgType = "DoWorkCA", .menuPath = "角色/Action/操作", .checkShort = true});
    kinds.Add<DoEatCA>({.row = 56, .cfgType = "DoEatCA", .menuPath = "角色/Action/吃饭", .checkShort = true});
    kinds.Add<DoDrink>({.row = 57, .cfgType = "DoDrinkCA", .menuPath = "角色/Action/喝饮料", .checkShort = true});
    kinds.Add<Leave>({.row = 58, .cfgType = "LeaveCA", .menuPath = "角色/Action/离开", .checkShort = true});
    kinds.Add<PickUpCA>({.row = 60, .cfgType = "PickUpCA", .menuPath = "角色/Action/拿起", .checkShort = true});
    kinds.Add<FindQueueTileCA>({.row = 71, .cfgType = "FindQueueTileCA", .menuPath = "角色/Action/角色排队"});
    kinds.Add<CheckQueue>({.row = 72, .cfgType = "CheckQueueCA", .menuPath = "角色/Action/角色队列判断"});
    kinds.Add<SetFurnitureCA>(
        {.row = 85, .cfgType = "SetFurnitureCA", .menuPath = "家具/Action/放置家具", .checkShort = true});
    // A retired kind has a name and a settings type, but no row and no menu path.
    kinds.AddRetired<TargetFurnitureCA>("SetDownChairCA");
}

}  // namespace rail::home::ai
