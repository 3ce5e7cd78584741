// Other characters, flags and tags, switching trees, and groups.
#include <algorithm>

#include "base/text/format.h"
#include "engine/log/log.h"
#include "home/behaviour/nodes/comparison.h"
#include "home/behaviour/nodes/home_node.h"
#include "home/managers/home_character_manager.h"

namespace rail::home::ai {

namespace {

HomeCharacterManager& NeedRoster() { return CBus::Instance().Get<HomeCharacterManager>(); }

// Can run without an owner, unlike nodes that call NeedOwner, and always succeeds.
struct LogCA : NodeCA {
    bool Execute(const Node& node) const {
        HomeCharacter* owner = node.GetOwner<HomeCharacter>();
        const String text = node.GetValue(log);
        // With an owner the line reads idCN, current tree and text, joined by colons; without one
        // it is the text alone.
        engine::Log::Info(owner == nullptr ? text.Str()
                                           : Format("{0}:{1}:{2}", owner->ca().idCN, owner->aiPart().curTree, text));
        return true;
    }
    TREE_MEMBERS(NodeCA, log);
    Value<String> log{"空"};
};

// Looks for a character by flag and stores it in ret. The owner is handed to the search as well.
struct FindRoleByFlagCA : ConditionalCA {
    bool Execute(const Node& node) const {
        const HomeCharacter& owner = NeedOwner(node);
        // Comes before the check of the flag, so a character found earlier is kept even if the
        // flag is empty.
        if (notRefindIfExist && Find(node, ret) != nullptr) return true;
        if (flag.IsNullOrEmpty()) return false;
        HomeCharacter* found = NeedRoster().GetRoleByFlag(flag, -1, nullptr, &owner, orderType);
        // Written before the result is known to be good, so a search without a match replaces the
        // old value with null. FindRoleByRangeCA, in contrast, leaves its outputs alone on a miss.
        node.SetValue(ret, found);
        return found != nullptr;
    }
    TREE_MEMBERS(ConditionalCA, flag, ret, notRefindIfExist, orderType);
    String flag = "";
    ValueCharacter ret{inTree};
    bool notRefindIfExist = false;
    enOrderRole orderType = enOrderRole::normal;
};

// The nearest character in the owner's room, or the nearest two.
struct FindRoleByRangeCA : ConditionalCA {
    bool Execute(const Node& node) const {
        HomeCharacter& owner = NeedOwner(node);
        // The search leaves out whoever is in this list. It starts with the owner, and findNext
        // adds each find, so the second search cannot return the first character again.
        std::vector<Ref<HomeCharacter>> taken{owner};
        const auto findNext = [&](const ValueCharacter& output) {
            HomeCharacter* found = NeedRoster().GetCloseRole(owner.curTile(), taken, attrTags, filterTags);
            if (found != nullptr) node.SetValue(output, taken.emplace_back(found));
            return found != nullptr;
        };
        // A maxNumber of 1 or less asks for one character; 2 or more asks for exactly two, and the
        // node fails if the second is missing. By then character1 has already been written.
        return findNext(character1) && (node.GetValue(maxNumber) <= 1 || findNext(Character2));
    }
    TREE_MEMBERS(ConditionalCA, character1, Character2, maxNumber, attrTags, filterTags);
    ValueCharacter character1{inTree}, Character2{inTree};
    Value<int> maxNumber = TreeVariable(1);
    std::vector<String> attrTags, filterTags;  // that they must all have, and must not have
};

struct RoleFlagCounterCA : DecoratorCA {
    TREE_MEMBERS(DecoratorCA, r, flag);
    ValueCharacter r;
    String flag = "";
};

// Raises a character's flag by 1 while its child runs.
class RoleFlagCounter final : public NodeOf<RoleFlagCounterCA, ParentNode> {
    // OnPush and OnPop must stay a pair, or the flag's count drifts. Each looks the character up
    // again, so r has to name the same one until the child has ended.
    void OnPush() override { Count(1); }
    void OnPop() override { Count(-1); }
    void Count(int change) const {
        HomeCharacter* character = Find(*this, CfgEx().r);
        if (character != nullptr && !CfgEx().flag.IsNullOrEmpty()) character->AddFlag(CfgEx().flag, change);
    }
};

// If no character is found, the owner keeps the target it had and the node fails.
struct SetTargetCA : NodeCA {
    bool Execute(const Node& node) const {
        HomeCharacter* character = Find(node, target);
        if (character != nullptr) NeedOwner(node).targetCharacter = character;
        return character != nullptr;
    }
    TREE_MEMBERS(NodeCA, target);
    ValueCharacter target;
};

struct SetCharacterValueCA : NodeCA {
    bool Execute(const Node& node) const {
        // Goes from roleA to roleB without looking at the value, so the node succeeds whether or
        // not roleA holds a character.
        node.SetValue(roleB, node.GetValue(roleA));
        return true;
    }
    TREE_MEMBERS(NodeCA, roleA, roleB);
    ValueCharacter roleA{inTree}, roleB{inTree};
};

struct RoleDistanceCA : NodeCA {
    bool Execute(const Node& node) const {
        const HomeCharacter *a = Find(node, v1), *b = Find(node, v2);
        const bool hasBoth = a != nullptr && b != nullptr;
        // When one of the two is missing, ret becomes 0, which is also the distance of two
        // characters on one spot. Only the node's result tells these cases apart.
        node.SetValue(ret, hasBoth ? Distance(a->GetPos(), b->GetPos()) : 0);
        return hasBoth;
    }
    TREE_MEMBERS(NodeCA, v1, v2, ret);
    ValueCharacter v1, v2;
    Value<float> ret = TreeVariable<float>();  // in cells
};

// Characters and rooms keep the same kind of tags.
int ReadTag(HomeCharacter& holder, const String& name) { return holder.tagPart().Find(name); }
int ReadTag(RoomVO& holder, const String& name) { return holder.FindTag(name); }
void WriteTag(HomeCharacter& holder, const String& name, int value) { holder.tagPart().Add(name, value); }
void WriteTag(RoomVO& holder, const String& name, int value) { holder.AddTag(name, value); }
void ZeroTag(HomeCharacter& holder, const String& name) { holder.tagPart().Delete(name); }
void ZeroTag(RoomVO& holder, const String& name) { holder.DeleteTag(name); }

// The order is that of the labels in enTagOptName, for instance change is 2 and so is its label's
// index. Add or move entries in both together.
enum class enTagOpt : std::int32_t { add, remove, change, minus };

// One node for characters and rooms: the type that Need returns for the Holder picks the matching
// ReadTag, WriteTag and ZeroTag overloads. A further kind of holder needs its own three.
template <class Holder>
struct TagActionCA : NodeCA {
    bool Execute(const Node& node) const {
        auto& holder = Need(node, target);
        const String name = node.GetValue(tagName);
        // WriteTag is given the whole new count, not the difference: a tag at 3 is written as 4.
        // Only change reads tagValue; add and minus always go by 1.
        if (opt == enTagOpt::add) WriteTag(holder, name, ReadTag(holder, name) + 1);
        if (opt == enTagOpt::remove) ZeroTag(holder, name);
        if (opt == enTagOpt::change) WriteTag(holder, name, node.GetValue(tagValue));
        // The count stops at 0: from 2 it goes to 1, and from 0 the -1 is raised back to 0.
        if (opt == enTagOpt::minus) WriteTag(holder, name, std::max(ReadTag(holder, name) - 1, 0));
        return true;
    }
    TREE_MEMBERS(NodeCA, tagName, tagValue, target, opt, enTagOptName);
    Value<String> tagName;
    Value<int> tagValue{1};
    Holder target{inTree};
    enTagOpt opt = enTagOpt::add;
    std::vector<String> enTagOptName{"增", "删", "改", "减"};  // for the editing tool
};

// A missing holder makes the check false whatever the comparison is, so even "equal to 0" does not
// hold for it.
template <class Holder>
struct CheckTagCA : NodeCA {
    bool Execute(const Node& node) const {
        auto* holder = Find(node, target);
        return holder != nullptr && Compare(ReadTag(*holder, node.GetValue(tagName)), comp, node.GetValue(tagValue));
    }
    TREE_MEMBERS(NodeCA, target, tagName, comp, tagValue, showValue);
    Holder target{inTree};
    Value<String> tagName;
    enCompare comp = enCompare::equal;
    Value<int> tagValue;
    int showValue = 0;  // unused, but tree files contain it
};

// The character's AI part makes the switch after this tick.
struct ChangeTreeCA : NodeCA {
    enNodeState Execute(const Node& node) const {
        HomeCharacter* character = Find(node, target);
        if (character == nullptr) return enNodeState::failure;
        // Happens even if the character already runs the wanted tree, so its current state is
        // ended in each case.
        character->stateMachine().ForceIdle();
        AIPart& ai = character->aiPart();
        if (aiTree.IsNullOrEmpty()) {
            ai.SafeStop();
        } else if (aiTree != ai.curTree) {
            // Only queues the switch. The word "last" is replaced here by the name of the earlier
            // tree, so nextTree never receives the word from aiTree itself.
            ai.nextTree = aiTree == "last" ? ai.lastTree : aiTree;
        }
        // Running means that a switch is still queued. If the wanted tree is already the current
        // one, or nothing is queued, as with "last" when lastTree is empty, the node is done.
        return ai.curTree == aiTree || ai.nextTree.IsNullOrEmpty() ? enNodeState::success : enNodeState::running;
    }
    TREE_MEMBERS(NodeCA, target, aiTree);
    ValueCharacter target{inTree};
    String aiTree = "";  // "file:tree", "last" for the one before, or empty to stop
};

// Ends what the members do, so that their own trees run again.
void Disband(HomeGroup& team) {
    team.curSta = GroupSta::idle;
    for (const Ref<HomeCharacter>& member : team.member) {
        member->stateMachine().ForceIdle();
        member->workPart().WorkOver();
    }
    // Has to come after the loop, which needs the group's list of members.
    team.BreakUp();
}

// A node with which a group's leader drives the others. If it fails, or the leader is called away, the group breaks up:
// nobody else would come back for them.
template <class CA>
class GroupNode : public NodeOf<CA> {
    // After a success the group stays together for the nodes that follow. Any other end, including
    // being cut off while running, disbands it.
    void OnPop() override {
        auto* leader = this->template GetOwner<HomeCharacter>();
        if (this->State() == enNodeState::success || leader == nullptr) return;
        // The local share keeps the group alive while its members let go of it. A leader without a
        // group needs nothing done.
        if (const Shared<HomeGroup> team = leader->groupPart().group) Disband(*team);
    }
};

struct MakeGroupCA : NodeCA {
    TREE_MEMBERS(NodeCA, target);
    ValueFurniture target{inTree};
};

// Gathers as many characters as the piece needs: the group walks to the nearest outsider, who then joins it.
class MakeGroup final : public GroupNode<MakeGroupCA> {
    // Each tick does one step. SetOff picks a recruit and sends the group, and Meet walks until
    // all have arrived and then takes the recruit in. A group of 1 for a piece with a userMin of 3
    // thus goes through two such rounds before the size check succeeds.
    enNodeState OnExecute() override {
        HomeCharacter& owner = NeedOwner(*this);
        const HomeFurniture* piece = Find(*this, CfgEx().target);
        if (piece == nullptr) return enNodeState::failure;
        if (!owner.groupPart().CheckExist()) owner.groupPart().MakeGroup();
        const Shared<HomeGroup> group = owner.groupPart().group;
        if (std::ssize(group->member) >= piece->skinCA().userMin) return enNodeState::success;
        const bool goesOn = group->curSta == GroupSta::moving ? Meet(*group) : SetOff(owner, *group);
        return goesOn ? enNodeState::running : enNodeState::failure;
    }

    // Only if its own tree is running. It may be in another group, carry out an order, or be in the player's hand.
    static bool MayBeFetched(HomeCharacter& character) {
        return character.aiPart().IsPlaying() && character.aiPart().CanUpdateAI();
    }

    // The list is taken by value, so turning a candidate down does not touch the group's own
    // members. Each one turned down is added to it, which moves the search on to the next nearest
    // and lets the loop end.
    static HomeCharacter* FindRecruit(const HomeCharacter& owner, std::vector<Ref<HomeCharacter>> except) {
        while (HomeCharacter* nearest = NeedRoster().GetCloseRole(owner.curTile(), except, {}, {})) {
            if (MayBeFetched(*nearest)) return nearest;
            except.emplace_back(nearest);
        }
        return nullptr;
    }

    bool SetOff(const HomeCharacter& owner, HomeGroup& group) {
        _recruit = FindRecruit(owner, group.member);
        if (!_recruit) return false;
        // The recruit has to stay put, since the members' places are chosen around the tile where
        // it stands now.
        _recruit->stateMachine().GotoState(enCharacterStates::wait);
        for (const Ref<HomeCharacter>& member : group.member) {
            TileVO* place = NeedRoom(owner).GetEmptyAroundTile(NeedTile(*_recruit), 1);
            // Some members may already be walking at this point. The node then fails, and OnPop
            // disbands the group, which sets them idle.
            if (place == nullptr) return false;
            member->movePart().MovePos(place);
        }
        // Set only when each member has a place to go to. From the next tick on, this sends
        // OnExecute to Meet.
        group.curSta = GroupSta::moving;
        return true;
    }

    bool Meet(HomeGroup& group) const {
        // Asked on every tick, because the recruit can be picked up or given an order while the
        // group is still on its way.
        if (!_recruit || !MayBeFetched(*_recruit)) return false;
        bool haveArrived = true;
        for (const Ref<HomeCharacter>& member : group.member) {
            MovePart& walk = member->movePart();
            if (!walk.target || AbandonFailedWalk(*member)) return false;
            // The &= always calls StepTowards, even if an earlier member has not arrived. A
            // short-circuiting && would leave the later members standing.
            haveArrived &= StepTowards(*member, *walk.target);
        }
        if (!haveArrived) return true;
        // Joining comes before the emotes, so that the newcomer takes part in them.
        _recruit->groupPart().JoinGroup(group);
        for (const Ref<HomeCharacter>& member : group.member) Emote(*member, "dorm_happy", EmojState::once);
        // Back to idle, so the next tick either finds the group large enough or sets off for
        // another recruit.
        group.curSta = GroupSta::idle;
        return true;
    }

    // Carried from SetOff to the Meet calls of later ticks.
    Ref<HomeCharacter> _recruit;
};

// Shared by GroupMove and GroupDoWork, which both match member i with use tile i. Keep that order
// the same in the two, since the work expects each member on the tile it walked to.
struct GroupUseCA : NodeCA {
    TREE_MEMBERS(NodeCA, group, fur);
    ValueGroup group{inTree};
    ValueFurniture fur{inTree};
};

// Brings the first members onto the piece's use tiles.
class GroupMove final : public GroupNode<GroupUseCA> {
    enNodeState OnExecute() override {
        const std::vector<Ref<HomeCharacter>>& members = Need(*this, CfgEx().group).member;
        const std::vector<TileVO*> tiles = Need(*this, CfgEx().fur).GetOpTileVoAry();
        // The loop below indexes members by tile, so there must be at least as many members as
        // tiles. With 4 members and 2 tiles, the last two are not moved. A piece without tiles
        // succeeds at once.
        if (members.size() < tiles.size()) return enNodeState::failure;
        bool haveArrived = true;
        for (std::size_t i = 0; i < tiles.size(); ++i) {
            if (AbandonFailedWalk(*members[i])) return enNodeState::failure;
            haveArrived &= StepTowards(*members[i], *tiles[i]);
        }
        return haveArrived ? enNodeState::success : enNodeState::running;
    }
};

// The group works until its leader may stop, and then breaks up.
class GroupDoWork final : public GroupNode<GroupUseCA> {
    // The first tick hands out the places and puts everyone to work; later ticks only watch the
    // leader. The group's curSta, not a field of the node, tells the two phases apart.
    enNodeState OnExecute() override {
        // Keeps a share for the whole tick, as members refers into the group and Disband makes its
        // members leave it.
        const Shared<HomeGroup> team(&Need(*this, CfgEx().group));
        HomeFurniture& piece = Need(*this, CfgEx().fur);
        const std::vector<Ref<HomeCharacter>>& members = team->member;
        const std::vector<TileVO*> places = piece.GetOpTileVoAry();
        if (members.empty() || places.empty() || members.size() < places.size()) return enNodeState::failure;
        if (team->curSta == GroupSta::working) {
            // Only the leader is asked. The others stop when it does, whatever they are doing.
            if (!MayLeaveState(*team->leader())) return enNodeState::running;
            // Needed here because OnPop leaves the group alone after a success.
            Disband(*team);
            return enNodeState::success;
        }
        for (std::size_t i = 0; i < places.size(); ++i) {  // the others only look on
            HomeCharacter& member = *members[i];
            // The piece must accept the member and also give out the very tile asked for; any
            // other tile counts as a failure.
            const bool hasPlace = piece.CanAddUser(member) && piece.ShareOut(member, *places[i]) == places[i];
            // Members earlier in the loop may already have work by now. Disband, called from
            // OnPop, ends it with WorkOver.
            if (!hasPlace) return enNodeState::failure;
            member.workPart().SetWork(&piece);
        }
        constexpr float seconds = 3;  // unless the leader has a time of its own; the record has none
        WorkPart& leadersWork = team->leader()->workPart();
        // A workTime of 0 counts as not set and becomes 3 seconds; a leader with 5 keeps 5. This
        // decides the length for the group, since its end hangs on the leader.
        if (leadersWork.workTime == 0) leadersWork.SetWorkTime(seconds);
        for (const Ref<HomeCharacter>& member : members) {
            // Goes over all members, also those without a place: with 4 members and 2 places, two
            // were given work above, but all four enter the work state.
            member->stateMachine().GotoState(enCharacterStates::work, &piece);
        }
        // Set last, so a tick that fails above never leaves the group marked as working.
        team->curSta = GroupSta::working;
        return enNodeState::running;
    }
};

// Has fields but no Execute, and is added only as a retired kind.
struct SetRoleCfg : ConditionalCA {
    TREE_MEMBERS(ConditionalCA, find, targetVal, notRefindIfExist);
    ValueCharacter find, targetVal{inTree};
    Value<bool> notRefindIfExist;
};

struct SetTrainmanCA : NodeCA {
    TREE_MEMBERS(NodeCA, tar, isTrainman);
    ValueCharacter tar{inTree};
    Value<bool> isTrainman = TreeVariable<bool>();
};

}  // namespace

// One class can stand behind several kinds, told apart by cfgType: the tag templates are added
// once for characters and once for rooms. Names without a struct of their own, such as
// GroupMoveCA, exist only here.
void AddRoleNodes(BehaviorTreeFactory& kinds) {
    kinds.Add<LogCA>({.row = 13, .cfgType = "LogCA", .menuPath = "Action/日志", .desc = "打印一段话"});
    kinds.Add<RoleFlagCounter>({.row = 37, .cfgType = "RoleFlagCounterCA", .menuPath = "角色/Decorator/标记计数"});
    kinds.Add<FindRoleByFlagCA>(
        {.row = 39, .cfgType = "FindRoleByFlagCA", .menuPath = "角色/Conditional/查找标记角色"});
    kinds.Add<FindRoleByRangeCA>(
        {.row = 40, .cfgType = "FindRoleByRangeCA", .menuPath = "角色/Conditional/查找范围角色"});
    kinds.Add<CheckTagCA<ValueCharacter>>(
        {.row = 43, .cfgType = "CheckTagCA", .menuPath = "角色/Conditional/检查标签"});
    kinds.Add<SetTargetCA>(
        {.row = 47, .cfgType = "SetTargetCA", .menuPath = "角色/Action/设置目标", .checkShort = true});
    kinds.Add<ChangeTreeCA>(
        {.row = 64, .cfgType = "ChangeTreeCA", .menuPath = "角色/Action/切换树", .checkShort = true});
    kinds.Add<RoleDistanceCA>({.row = 70, .cfgType = "RoleDistanceCA", .menuPath = "角色/Action/角色距离"});
    kinds.Add<TagActionCA<ValueCharacter>>(
        {.row = 75, .cfgType = "TagActionCA", .menuPath = "角色/Action/标签操作", .checkShort = true});
    kinds.Add<SetCharacterValueCA>(
        {.row = 76, .cfgType = "SetCharacterValueCA", .menuPath = "角色/Action/设置角色", .checkShort = true});
    // A plain NodeOf over the base NodeCA, so this kind brings no fields or behaviour of its own.
    kinds.Add<NodeOf<NodeCA>>({.row = 77, .cfgType = "AddRoleGroupMgrCA", .menuPath = "群体/Action/加入群体"});
    kinds.Add<GroupMove>({.row = 78, .cfgType = "GroupMoveCA", .menuPath = "群体/Action/群体移动"});
    kinds.Add<GroupDoWork>({.row = 80, .cfgType = "GroupDoWorkCA", .menuPath = "群体/Conditional/群体工作"});
    kinds.Add<MakeGroup>({.row = 81, .cfgType = "MakeGroupCA", .menuPath = "群体/Action/组件群体"});
    kinds.Add<CheckTagCA<ValueRoom>>(
        {.row = 94, .cfgType = "RoomCheckTagCA", .menuPath = "车厢/Conditional/检查标签", .name = "车厢检查标签"});
    kinds.Add<TagActionCA<ValueRoom>>(
        {.row = 97, .cfgType = "RoomTagActionCA", .menuPath = "车厢/Action/标签操作", .name = "车厢标签操作"});
    // Retired kinds are given just a name and the struct with their fields, without a row or a
    // menu path.
    kinds.AddRetired<SetRoleCfg>("SetRoleCfg");
    kinds.AddRetired<SetTrainmanCA>("SetTrainmanCA");
}

}  // namespace rail::home::ai
