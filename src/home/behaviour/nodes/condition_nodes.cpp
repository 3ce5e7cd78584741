// Questions about characters, furniture and groups.
#include <algorithm>

#include "home/behaviour/nodes/comparison.h"
#include "home/behaviour/nodes/home_node.h"
#include "records/character_tag_factory_fvo.h"

namespace rail::home::ai {

namespace {

// Fails if a side finds no character, unless it is set to `none`.
struct CompareRoleCfg : ResultConditionalCA {
    // Compares which character it is, by pointer. A side set to `none` is null on purpose, so with
    // v1 at `none` and comp at unEqual this asks whether v2 holds a character: one that is there
    // differs from null and gives true, while an empty v2 counts as a lacking side and gives
    // false.
    bool Execute(const Node& node) const {
        const HomeCharacter *a = Find(node, v1), *b = Find(node, v2);
        const bool lacksSide = (a == nullptr && !v1.IsAlwaysNull()) || (b == nullptr && !v2.IsAlwaysNull());
        // A lacking side skips Answer, so `ret` keeps its old value. Under alwaysSuccess Answer
        // runs all the same and stores the comparison of whatever was found, nulls included.
        return (alwaysSuccess || !lacksSide) && Answer(node, Compare(a, comp, b));
    }
    TREE_MEMBERS(ResultConditionalCA, v1, v2, comp);
    ValueCharacter v1{enValueCharacter::none}, v2{inTree};
    enBoolCompare comp = enBoolCompare::equal;
};

struct CompareFurnitureCA : ResultConditionalCA {
    // Unlike in CompareRoleCfg, a missing piece isn't a failure here. It comes out as null, so two
    // missing pieces are equal, and a missing one differs from one that exists.
    bool Execute(const Node& node) const { return Answer(node, Compare(Find(node, v1), comp, Find(node, v2))); }
    TREE_MEMBERS(ResultConditionalCA, v1, v2, comp);
    ValueFurniture v1{inTree}, v2{inTree};
    enBoolCompare comp = enBoolCompare::equal;
};

// Whether the piece has a user.
struct CheckFurnitureCA : ConditionalCA {
    bool Execute(const Node& node) const {
        const HomeFurniture& piece = Need(node, furniture);
        // Only emptiness is tested, not who uses the piece. A missing piece doesn't answer "no"
        // but throws in Need above.
        return !(node.GetValue(isReception) ? piece.trainman : piece.user).empty();
    }
    TREE_MEMBERS(ConditionalCA, furniture, isReception);
    ValueFurniture furniture{inTree};
    Value<bool> isReception = TreeVariable<bool>();  // looks at the crew
};

struct CheckFurnitureTagCA : ConditionalCA {
    bool Execute(const Node& node) const {
        const HomeFurniture& piece = Need(node, furniture);
        // One matching tag is enough. An empty attrTags matches nothing, so the answer is then
        // false.
        return std::ranges::any_of(attrTags, [&](int tag) { return HasSkinTag(piece, tag); });
    }
    TREE_MEMBERS(ConditionalCA, furniture, attrTags);
    ValueFurniture furniture{inTree};
    std::vector<int> attrTags;
};

// Whether the character has any of these personality tags.
struct CheckRoleTagCA : NodeCA {
    bool Execute(const Node& node) const {
        // Stops at the first of the character's tags that attrTags lists. With tags 3 and 7
        // against attrTags 7 and 9, the 7 gives true; if either list is empty, the result is
        // false.
        return std::ranges::any_of(Need(node, role).ca().characteristicList, [&](const CharacterTagFactoryFVO& tag) {
            return std::ranges::count(attrTags, tag.id.id) > 0;
        });
    }
    TREE_MEMBERS(NodeCA, role, attrTags);
    ValueCharacter role{inTree};
    std::vector<int> attrTags;
};

struct CheckRoleReceptionistCA : NodeCA {
    bool Execute(const Node& node) const { return Need(node, role).isReceptionist; }
    TREE_MEMBERS(NodeCA, role);
    ValueCharacter role{inTree};
};

struct IsRoleFlagExistCA : ResultConditionalCA {
    bool Execute(const Node& node) const {
        const HomeCharacter* character = Find(node, r);
        // A missing character returns without Answer, so `ret` isn't written even under
        // alwaysSuccess. For one that exists, any flag value other than zero counts as set.
        return character == nullptr ? alwaysSuccess : Answer(node, character->GetFlag(flag) != 0);
    }
    TREE_MEMBERS(ResultConditionalCA, r, flag);
    ValueCharacter r;
    String flag = "";
};

struct WaitRoleStateCA : NodeCA {
    enNodeState Execute(const Node& node) const {
        // One comparison serves both waits. With isEqual false and the state idle, a character
        // that is walking gives false == false, so the wait is over. If that already holds on the
        // first call, the node succeeds without waiting.
        const bool isOver = Need(node, tar).stateMachine().IsIn(enCharacterStates) == isEqual;
        return isOver ? enNodeState::success : enNodeState::running;
    }
    TREE_MEMBERS(NodeCA, tar, isEqual, enCharacterStates);
    ValueCharacter tar{inTree};
    bool isEqual = true;  // waits for the state; otherwise for its end
    home::enCharacterStates enCharacterStates = home::enCharacterStates::idle;
};

// Stores the owner's group if it is large enough for the piece.
struct CheckGroupCA : ConditionalCA {
    bool Execute(const Node& node) const {
        HomeGroup* own = NeedOwner(node).groupPart().group.Get();
        // The group is tested first, so an owner without one gets false before Need can throw for
        // a missing piece. With a userMin of 2, a group of two passes and a single member fails.
        // On failure the group slot keeps its former value.
        if (own == nullptr || std::ssize(own->member) < Need(node, furniture).skinCA().userMin) return false;
        node.SetValue(group, own);
        return true;
    }
    TREE_MEMBERS(ConditionalCA, furniture, group);
    ValueFurniture furniture{inTree};
    ValueGroup group{inTree};
};

}  // namespace

// The cfgType given here is what ClassName returns for a record of that kind, so it has to stay
// distinct between kinds that share a class.
void AddConditionNodes(BehaviorTreeFactory& kinds) {
    kinds.Add<IsRoleFlagExistCA>({.row = 38, .cfgType = "IsRoleFlagExistCA", .menuPath = "角色/Conditional/标记存在"});
    kinds.Add<CheckRoleTagCA>({.row = 44,
                               .cfgType = "CheckRoleTagCA",
                               .menuPath = "角色/Conditional/检查性格标签(未完成)",
                               .name = "检查性格标签",
                               .checkShort = true});
    kinds.Add<CheckRoleReceptionistCA>({.row = 45,
                                        .cfgType = "CheckRoleReceptionistCA",
                                        .menuPath = "角色/Conditional/检查角色副官",
                                        .checkShort = true});
    kinds.Add<CompareRoleCfg>(
        {.row = 46, .cfgType = "CompareRoleCfg", .menuPath = "角色/Conditional/比较角色", .checkShort = true});
    kinds.Add<WaitRoleStateCA>(
        {.row = 65, .cfgType = "WaitRoleStateCA", .menuPath = "角色/Action/等待状态", .checkShort = true});
    kinds.Add<CheckGroupCA>({.row = 79, .cfgType = "CheckGroupCA", .menuPath = "群体/Conditional/检查群体"});
    kinds.Add<CompareFurnitureCA>(
        {.row = 82, .cfgType = "CompareFurnitureCA", .menuPath = "家具/Conditional/比较", .name = "比较家具"});
    kinds.Add<CheckFurnitureCA>(
        {.row = 86, .cfgType = "CheckFurnitureCA", .menuPath = "家具/Conditional/检查家具操作", .checkShort = true});
    kinds.Add<CheckFurnitureTagCA>(
        {.row = 87, .cfgType = "CheckFurnitureTagCA", .menuPath = "家具/Conditional/检查家具标签", .checkShort = true});
}

}  // namespace rail::home::ai
