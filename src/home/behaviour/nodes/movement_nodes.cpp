// Walking, turning, and the coaches' rooms.
#include <cstdlib>

#include "engine/math/random.h"
#include "home/behaviour/nodes/home_node.h"
#include "records/coach_ca.h"
#include "records/favorite_coach_fvo.h"

namespace rail::home::ai {

namespace {

struct MoveCA : NodeCA {
    enNodeState Execute(const Node& node) const {
        HomeCharacter* character = Find(node, mover);
        // The failed walk is dealt with before the target is read, so it is ended even if the
        // target has gone in the meantime. For a missing character the test stops at the null and
        // never reaches the dereference.
        if (character == nullptr || AbandonFailedWalk(*character)) return enNodeState::failure;
        TileVO* tile = Find(node, target);
        if (tile == nullptr) return enNodeState::failure;
        // Each call carries the walk one step further. The node stays running until the
        // character's current tile is the target itself; being next to it isn't enough.
        return StepTowards(*character, *tile) ? enNodeState::success : enNodeState::running;
    }
    TREE_MEMBERS(NodeCA, mover, target);
    ValueCharacter mover{inTree};
    ValueTile target{inTree};
};

struct ChangeRolePosCA : NodeCA {
    bool Execute(const Node& node) const {
        HomeCharacter& owner = NeedOwner(node);
        // Both inputs are fetched before anything changes, so a missing tile throws while the
        // owner still has its old tile and position.
        TileVO& place = Need(node, tile);
        // There is no walk and no search for a path. The tile and the world position are set
        // outright, and both have to describe the same place.
        owner.SetCurTile(&place);
        owner.tranPart().SetWorldPos(place.centerPosition);
        return true;
    }
    TREE_MEMBERS(NodeCA, tile);
    ValueTile tile{inTree};
};

struct TraceCA : NodeCA {
    TREE_MEMBERS(NodeCA, target, dis);
    ValueCharacter target{inTree};
    Value<int> dis{1};
};

// Follows a character until the owner stands on a free tile near it.
class Trace final : public NodeOf<TraceCA> {
    // Keeps one chosen tile over many calls and picks another only when the target has moved too
    // far from it. The distance is measured per axis: with `dis` at 1 and the target on (10, 10),
    // the tile (11, 9) is near enough, while (12, 10) isn't.
    enNodeState OnExecute() override {
        HomeCharacter& owner = NeedOwner(*this);
        const HomeCharacter* target = Find(*this, CfgEx().target);
        if (target == nullptr || AbandonFailedWalk(owner)) return enNodeState::failure;
        const int distance = GetValue(CfgEx().dis);
        const TileVO& center = NeedTile(*target);
        // In a crowd the nearest free tile may be further away than asked for. It will do while the target stays.
        const bool isNear = tarTile && (_center == &center || (std::abs(tarTile->x - center.x) <= distance &&
                                                               std::abs(tarTile->y - center.y) <= distance));
        // Tiles are told apart by address, so _center matches only while the target stands on the
        // very tile for which the choice was made. If it takes a step but tarTile is still within
        // the distance, the walk goes on undisturbed.
        if (!isNear) {
            _center = &center;
            tarTile = NeedRoom(owner).GetEmptyAroundTile(center, distance);
            // tarTile is empty now, which makes isNear false on the next run whatever _center
            // holds, so the search is repeated then.
            if (!tarTile) return enNodeState::failure;
            owner.movePart().MovePos(tarTile.Get());
        }
        // Arrival is tested only once the walk has ended. If the owner came to a halt elsewhere,
        // StepTowards sends it off to the tile again.
        if (owner.movePart().IsMoving() || !StepTowards(owner, *tarTile)) return enNodeState::running;
        owner.movePart().Stop();
        // Forgets the tile, so that the next run doesn't take it for a choice already made and
        // searches for a free one.
        tarTile = nullptr;
        return enNodeState::success;
    }

    Ref<TileVO> tarTile;
    Ref<const TileVO> _center;  // the target's tile when `tarTile` was chosen
};

struct SetTargetFurnitureCA : NodeCA {
    enNodeState Execute(const Node& node) const {
        HomeCharacter* user = Find(node, character);
        HomeFurniture* piece = Find(node, furniture);
        // These tests are repeated on each call, not only at the start, so the node also fails in
        // the middle of a walk once one of them does. A piece that is the character's lastWork is
        // refused.
        if (user == nullptr || piece == nullptr || !piece->CanAddUser(*user) || user->workPart().lastWork == piece)
            return enNodeState::failure;
        TileVO* goal = Find(node, tile);
        // The tile is only a wish. GoToPlace may settle on another one of the piece, and success
        // means standing on that.
        return goal == nullptr ? enNodeState::failure : GoToPlace(*user, *piece, *goal);
    }
    TREE_MEMBERS(NodeCA, character, furniture, tile, isReception, eat, walkAnimName);
    ValueCharacter character{inTree};
    ValueFurniture furniture{inTree};
    ValueTile tile{inTree};
    // Unused, but tree files contain them.
    Value<bool> isReception, eat;
    Value<String> walkAnimName{"dorm_walk"};
};

// Walks to the use position that the scripts gave the character. Trees rely on its failing on arrival.
struct MoveClickFurnitureTileCA : ConditionalCA {
    // Has no way to return success: it is running while the character walks or has just set off,
    // and failure in all other cases.
    enNodeState Execute(const Node& node) const {
        HomeCharacter* user = Find(node, character);
        // The piece is looked up by its id on each call, so one that can no longer be found ends
        // the node with failure.
        HomeFurniture* piece = user == nullptr ? nullptr : user->Home().GetFurnitureByUfid(user->workPart().opUfId);
        if (piece == nullptr) return enNodeState::failure;
        const std::vector<TileVO*> tiles = user->IsCrew() ? piece->GetTrainManOpTileVoAry() : piece->GetOpTileVoAry();
        // The cast turns a negative index into a huge one, so the single test against size()
        // covers both ends of the range: -1 fails just as an index of 3 does with three tiles.
        const auto index = static_cast<std::size_t>(user->workPart().opIndex);
        if (index >= tiles.size() || tiles[index] == nullptr) return enNodeState::failure;
        if (user->movePart().IsMoving()) {
            user->movePart().MovePos();
            return enNodeState::running;
        }
        // Tested only before setting off. A walk under way has returned above and isn't checked
        // again.
        if (!user->CanReach(*tiles[index])) return enNodeState::failure;
        user->movePart().MovePos(tiles[index]);
        user->workPart().SetWork(piece);
        return enNodeState::running;
    }
    TREE_MEMBERS(ConditionalCA, tile, character, furniture, time);
    ValueCharacter character{inTree};
    // Unused, but tree files contain them.
    ValueTile tile{inTree};
    ValueFurniture furniture{inTree};
    float time = 0;
};

enum class enFaceChange : std::int32_t { left, right, back };

struct SetFaceDirCA : NodeCA {
    bool Execute(const Node& node) const {
        // The slot is read before the direction is chosen, so a missing character throws whichever
        // change is set.
        FlipPart& facing = Need(node, role).flipPart();
        // Left is the unflipped side and right the flipped one, both set outright, so repeating
        // them changes nothing. A value outside the enum leaves the facing as it is, and the node
        // still succeeds.
        if (changeType == enFaceChange::left) facing.SetFlip(false);
        if (changeType == enFaceChange::right) facing.SetFlip(true);
        if (changeType == enFaceChange::back) facing.FlipBack();
        return true;
    }
    TREE_MEMBERS(NodeCA, role, changeType);
    ValueCharacter role{inTree};
    enFaceChange changeType = enFaceChange::left;
};

struct OffsetMoveCA : NodeCA {
    TREE_MEMBERS(NodeCA, isBack, offsetX, offsetY, time, ani);
    bool isBack = false;  // only glides back
    Value<float> offsetX, offsetY, time{1};
    String ani;  // loops meanwhile
};

// Shifts the owner's model, and lets it glide back.
class OffsetMove final : public NodeOf<OffsetMoveCA> {
    enum class OffsetSta { ready, moving, finish };

    // Works through ready, moving and finish. The first call starts the glide, later ones only
    // wait, and the glide's callback sets finish, which the next call turns into success. So the
    // result comes one call after the glide has ended.
    enNodeState OnExecute() override {
        HomeCharacter& owner = NeedOwner(*this);
        if (sta == OffsetSta::finish) {
            // Makes the node ready for another run. Without this a repeated run would succeed at
            // once and move nothing.
            sta = OffsetSta::ready;
            GoIdle(owner);
            return enNodeState::success;
        }
        if (sta == OffsetSta::moving) return enNodeState::running;
        const OffsetMoveCA& cfg = CfgEx();
        // The animation is held until its state is left, which GoIdle does at the end. Without an
        // animation the owner's state isn't touched here.
        if (!cfg.ani.IsNullOrEmpty()) Emote(owner, cfg.ani, EmojState::untilLeft);
        if (!cfg.isBack) owner.animePart().SetLocalPositionAdd({GetValue(cfg.offsetX), GetValue(cfg.offsetY), 0}, true);
        // Set before the glide starts. The other way round, a callback that came at once would
        // have its finish overwritten, and the node would wait forever.
        sta = OffsetSta::moving;
        // The empty vector is the model's local origin, so the glide ends there from wherever the
        // model is, also when isBack left out the shift. The callback tests its Ref because the
        // glide may outlast the node.
        owner.animePart().DoLocalMove({}, GetValue(cfg.time), [self = Ref(this)] {
            if (self) self->sta = OffsetSta::finish;
        });
        return enNodeState::running;
    }

    OffsetSta sta = OffsetSta::ready;
};

struct MoveInBgCA : NodeCA {
    TREE_MEMBERS(NodeCA, moveDistance, walkSpeed, runSpeed, walk, anim, wait, waitTime, time);
    Value<int> moveDistance{30};
    Value<float> walkSpeed{1.5f}, runSpeed{4};
    Value<bool> walk;  // at a random speed up to `walkSpeed`, instead of running
    Value<String> anim;
    Value<bool> wait;          // stands instead
    Value<float> waitTime{5};  // -1 for ever
    float time = 0;            // unused, but tree files contain it
};

// Crosses the background and is then recycled, or stands there for a while.
class MoveInBg final : public NodeOf<MoveInBgCA> {
    enNodeState OnExecute() override {
        HomeCharacter& owner = NeedOwner(*this);
        // `wait` is read on each call, so a tree variable that changes meanwhile switches between
        // standing and crossing.
        const bool isDone = GetValue(CfgEx().wait) ? Stand(owner) : Cross(owner);
        return isDone ? enNodeState::success : enNodeState::running;
    }

    // The target, speed and progress are kept in the owner's MovePart, not in this node, so the
    // node can be const here. The first call sets them up, and later ones only check whether the
    // target has been passed.
    bool Cross(HomeCharacter& owner) const {
        const MoveInBgCA& cfg = CfgEx();
        MovePart& move = owner.movePart();
        const engine::Vector3 position = owner.tranPart().GetWorldPos();
        const float direction = move.enter ? -1 : 1;
        if (move.moveInBg) {
            // Multiplying by the direction lets one test serve both ways. From x = 5 with a
            // distance of 30 and direction 1 the target is 35: at 20 the product is 15 and the
            // crossing goes on, at 36 it is -1 and ends. With direction -1 the target is -25, and
            // at -26 the product is -1 as well.
            if ((move.moveInBgTarget.x - position.x) * direction >= 0) return false;
            move.moveInBg = false;
            // An assignment, not a comparison: it marks the owner for recycling and returns true
            // in one step.
            return owner.needRecycle = true;
        }
        move.moveInBgTarget = position;
        move.moveInBgTarget.x += direction * static_cast<float>(GetValue(cfg.moveDistance));
        move.animDelayFrameNum = engine::Random::Range(1, 15);  // so that a crowd doesn't walk in step
        move.moveInBgAnim = GetValue(cfg.anim);
        // The lower bound is fixed at 1, so with the default walkSpeed the speed lies between 1
        // and 1.5. A walkSpeed below 1 would turn the range round.
        move.moveInBgSpeed =
            GetValue(cfg.walk) ? engine::Random::Range(1.0f, GetValue(cfg.walkSpeed)) : GetValue(cfg.runSpeed);
        return false;
    }

    bool Stand(HomeCharacter& owner) {
        const float seconds = GetValue(CfgEx().waitTime);
        // A reference, so the assignments below change the flag in the owner's MovePart.
        bool& isWaiting = owner.movePart().waitInBg;
        if (isWaiting) {
            // At time 100 with a wait of 5 seconds the end is 105: at 105 it still waits, and just
            // after that it is done. For -1 the first half of the test holds, so the end time,
            // which then lies in the past, is never looked at.
            isWaiting = seconds == -1 || GameTime() <= _waitEnd;
            return !isWaiting;
        }
        // Runs on the first call only, so the animation isn't restarted each time. As this call
        // returns false, even a wait of 0 seconds takes a second one.
        owner.animePart().Play(GetValue(CfgEx().anim));
        _waitEnd = GameTime() + seconds;
        isWaiting = true;
        return false;
    }

    double _waitEnd = 0;
};

struct ChangeRoomCA : NodeCA {
    TREE_MEMBERS(NodeCA, room);
    ValueRoom room{inTree};
};

// Walks to its own room's door, then straight to the other room's. If it is left on the way, it goes on from there the
// next time.
class ChangeRoom final : public NodeOf<ChangeRoomCA> {
    enum class ChangeRoomSta { find, moveTile, moveRoom, over };

    // Goes from find through moveTile and moveRoom to over, at most one step per call. Reaching
    // the last door only sets over; the call after that reports success and resets to find.
    enNodeState OnExecute() override {
        HomeCharacter& owner = NeedOwner(*this);
        if (sta == ChangeRoomSta::over) {
            sta = ChangeRoomSta::find;
            return enNodeState::success;
        }
        // A door tile that has gone since it was chosen also leads back to the search, so the walk
        // below can dereference both.
        if (sta == ChangeRoomSta::find || !curSideVO || !finalSideVO) return FindDoors(owner);
        // Going back to find makes the next run choose both doors anew instead of trying the same
        // blocked way again.
        if (AbandonFailedWalk(owner)) {
            sta = ChangeRoomSta::find;
            return enNodeState::failure;
        }
        const bool isInOwnRoom = sta == ChangeRoomSta::moveTile;
        if (StepTowards(owner, isInOwnRoom ? *curSideVO : *finalSideVO)) {
            // The second leg begins with the next call, which picks finalSideVO because of the new
            // state.
            sta = isInOwnRoom ? ChangeRoomSta::moveRoom : ChangeRoomSta::over;
        }
        return enNodeState::running;
    }

    enNodeState FindDoors(const HomeCharacter& owner) {
        const RoomVO &target = Need(*this, CfgEx().room), &own = NeedRoom(owner);
        // From room 3 to room 1, 1 < 3 makes toRight true: the owner leaves by the right side of
        // room 3 and enters room 1 by its left side. The two sides are always opposite, since
        // neighbouring rooms meet there.
        const bool toRight = target.index < own.index;  // the head of the train is on the right
        finalSideVO = target.GetEmptySideTile(!toRight);
        curSideVO = own.GetEmptySideTile(toRight);
        // Nothing has to be undone: either the state is still find or one of the doors is empty,
        // and both lead back here on the next call.
        if (!finalSideVO || !curSideVO) return enNodeState::failure;
        sta = ChangeRoomSta::moveTile;
        return enNodeState::running;
    }

    ChangeRoomSta sta = ChangeRoomSta::find;
    Ref<TileVO> curSideVO, finalSideVO;
};

struct FindFavoriteRoomCA : ConditionalCA {
    // Looks for the liking with the greatest weight among those whose coachType some room has. The
    // character's present room isn't left out, so it can be the answer.
    bool Execute(const Node& node) const {
        const HomeCharacter& character = Need(node, role);
        RoomVO* favorite = nullptr;
        int best = 0;
        for (const Shared<RoomVO>& each : character.Home().rooms) {
            for (const FavoriteCoachFVO& liking : character.ca().favoriteCoachList) {
                // As `best` starts at 0, a liking with a weight of 0 or less is never chosen. On a
                // tie the earlier room stays: of the weights 3, 5 and 5 the second one wins.
                if (liking.coachType != each->ca().coachType || liking.weight <= best) continue;
                best = liking.weight;
                favorite = each.Get();
            }
        }
        // Without a match the slot keeps its former value, so a tree has to go by the result and
        // not by the variable.
        if (favorite != nullptr) node.SetValue(room, favorite);
        return favorite != nullptr;
    }
    TREE_MEMBERS(ConditionalCA, role, room);
    ValueCharacter role{inTree};
    ValueRoom room{inTree};
};

enum class enAroundEnum : std::int32_t { left, right };  // the room before and after, by index

struct FindAroundRoomCA : ConditionalCA {
    bool Execute(const Node& node) const {
        const HomeCharacter& character = Need(node, role);
        // Unknown rules are turned away here, because the next line takes whatever isn't left for
        // right.
        if (character.curTile() == nullptr || (rule != enAroundEnum::left && rule != enAroundEnum::right)) return false;
        const int index = character.curTile()->roomIdx + (rule == enAroundEnum::left ? -1 : 1);
        // The row of rooms doesn't wrap round. With four rooms, left of room 0 gives -1 and right
        // of room 3 gives 4, and both answer false without touching the slot.
        if (index < 0 || index >= character.Home().RoomCount()) return false;
        node.SetValue(room, character.Home().RoomAt(index));
        return true;
    }
    TREE_MEMBERS(ConditionalCA, role, room, rule);
    ValueCharacter role{inTree};
    ValueRoom room{inTree};
    enAroundEnum rule = enAroundEnum::left;
};

struct SetCoachIdxCA : NodeCA {
    bool Execute(const Node& node) const {
        const RoomVO* coach = Find(node, room);
        // Stored counting from 1, so the room with index 0 becomes 1. A tree that compares this
        // number with a room index has to allow for the difference.
        if (coach != nullptr) node.SetValue(coachIdx, coach->index + 1);
        return coach != nullptr;
    }
    TREE_MEMBERS(NodeCA, room, coachIdx);
    ValueRoom room{inTree};
    Value<int> coachIdx = TreeVariable<int>();
};

struct SetCoachValueCA : NodeCA {
    bool Execute(const Node& node) const {
        const RoomVO* coach = Find(node, room);
        // The count is a snapshot of this moment. If the room is missing, the node fails without
        // throwing and the variable keeps its earlier count.
        if (coach != nullptr) node.SetValue(characterCount, coach->GetCharacterCount());
        return coach != nullptr;
    }
    TREE_MEMBERS(NodeCA, room, characterCount);
    ValueRoom room{inTree};
    Value<int> characterCount = TreeVariable<int>();
};

}  // namespace

void AddMovementNodes(BehaviorTreeFactory& kinds) {
    kinds.Add<Trace>({.row = 48,
                      .cfgType = "TraceCA",
                      .menuPath = "角色/Action/追踪",
                      .checkShort = true,
                      .desc = "追踪人物，直到达到完成距离"});
    kinds.Add<MoveCA>({.row = 49, .cfgType = "MoveCA", .menuPath = "角色/Action/移动地块", .checkShort = true});
    kinds.Add<SetTargetFurnitureCA>(
        {.row = 50, .cfgType = "SetTargetFurnitureCA", .menuPath = "角色/Action/锁定家具移动", .checkShort = true});
    kinds.Add<SetFaceDirCA>({.row = 55, .cfgType = "SetFaceDirCA", .menuPath = "角色/Action/转向", .checkShort = true});
    kinds.Add<MoveInBg>(
        {.row = 59, .cfgType = "MoveInBgCA", .menuPath = "角色/Action/角色背景移动", .checkShort = true});
    kinds.Add<ChangeRolePosCA>({.row = 67, .cfgType = "ChangeRolePosCA", .menuPath = "角色/Action/修改角色位置"});
    kinds.Add<OffsetMove>(
        {.row = 69, .cfgType = "OffsetMoveCA", .menuPath = "角色/Action/模型偏移", .checkShort = true});
    // This entry names its runner, a StatelessNode over plain Node, although the record derives
    // from ConditionalCA. Its Execute returns a state that can also be running, not a plain yes or
    // no.
    kinds.Add<StatelessNode<MoveClickFurnitureTileCA, Node>>({.row = 73,
                                                              .cfgType = "MoveClickFurnitureTileCA",
                                                              .menuPath = "角色/Action/移动到主动交互家具处",
                                                              .name = "查找主动交互家具地块"});
    kinds.Add<FindFavoriteRoomCA>(
        {.row = 92, .cfgType = "FindFavoriteRoomCA", .menuPath = "车厢/Conditional/查询喜爱车厢", .checkShort = true});
    kinds.Add<FindAroundRoomCA>(
        {.row = 93, .cfgType = "FindAroundRoomCA", .menuPath = "车厢/Conditional/查询周围车厢", .checkShort = true});
    kinds.Add<ChangeRoom>({.row = 95, .cfgType = "ChangeRoomCA", .menuPath = "车厢/Action/切换车厢"});
    kinds.Add<SetCoachValueCA>({.row = 96, .cfgType = "SetCoachValueCA", .menuPath = "车厢/Action/获取车厢人数"});
    kinds.Add<SetCoachIdxCA>({.row = 98, .cfgType = "SetCoachIdxCA", .menuPath = "车厢/Action/获取车厢序号"});
}

}  // namespace rail::home::ai
