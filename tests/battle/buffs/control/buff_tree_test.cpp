/*
 * Checks how a buff tree walks its nodes: a node's result code picks the children that run, and
 * targets, snapshots and script results carry along the branches. The fixture writes trees as
 * text, where a node's id is followed by its children and then an `end`, and most checks compare
 * the hit points that the foe loses. Where siblings carry different points, the total tells which
 * of them ran.
 */
#include "battle/buffs/control/buff_tree.h"

#include "base/registry/class_registry.h"
#include "battle/buffs/buff_kind.h"
#include "data/framework/product_rows.h"
#include "records/leader_buff_add_process_by_id_ca.h"
#include "resources/preload/preload_collector.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

// Returns any branch code that a test asks for; real judges only know 1 and 2.
struct BranchingTestBuff final : InstantBuff<LeaderBuffAddProcessByIdCA> {
    std::int32_t OnStart(BuffCarrier&) override { return ca().progress; }
};

class BuffTrees : public BuffDuel {
protected:
    // The class is registered before the mod is pointed at it by name, so that rows of this kind
    // start BranchingTestBuff and hand `code` back through `progress`.
    std::int32_t Code(int code) {
        ClassRegistry::Get().Include(AddProducts<BranchingTestBuff>);
        Peers().buffFactory->GetMod("指定队长技充能")->productName = "BranchingTestBuff";
        return Row("指定队长技充能", "progress={0}", code);
    }
    template <class... A>
    std::int32_t Tree(std::string_view nodes, const A&... arguments) {
        return Row("BuffTree", "treeRoot=[{0}]", Format(nodes, arguments...));
    }
};

TEST_F(BuffTrees, ANodesCodeChoosesItsChildren) {
    // Code 0 runs both children (1 + 10 = 11), 1 and 2 pick the first or the second, and a code
    // that matches no child, such as 3 or -1, runs neither.
    for (const auto& [code, points] : {std::pair(0, 11), {1, 1}, {2, 10}, {3, 0}, {-1, 0}}) {
        EXPECT_EQ(Lost(Tree("{0}; {1}; end; {2}; end; end", Code(code), Points(1), Points(10))), points) << code;
    }
    EXPECT_EQ(Give(Tree("{0}; end", Code(-1))), branch::all) << "a tree as a node lets all children run";
    EXPECT_EQ(Lost(Row("BuffTree")), 0);
}

TEST_F(BuffTrees, OwnerRedirectsOneNodeAndADeadTargetEndsOneBranch) {
    Give(Tree("{0} targetType=Owner; {1}; end; end", Points(1), Points(10)));
    EXPECT_EQ(Hp(*hero), 999);
    EXPECT_EQ(Hp(*foe), 990);
    // The root kills the foe, yet its children are still visited. The 1-point node finds its
    // target dead, so the 500 points below it are skipped, while its sibling still takes 9 from
    // the hero: 999 - 9 = 990.
    Give(Tree("{0}; {1}; {2} targetType=Owner; end; end; {3} targetType=Owner; end; end", Points(5000), Points(1),
              Points(500), Points(9)));
    EXPECT_EQ(Hp(*hero), 990);
}

TEST_F(BuffTrees, NodesShareTheTreesSnapshotAndInnerTreesOnlyItsCustomValues) {
    const int write = Points(7, "setCustomValue=Last");
    const int readCustom = Damage("source=CustomData customDataTag=Last"), readSum = Damage("source=MakeDamage");
    // The reader deals the 7 points that the writer added to the shared damage sum, so 7 + 7 = 14.
    EXPECT_EQ(Lost(Tree("{0}; {1}; end; end", write, readSum)), 14);
    const int inner = Tree("{0}; end", write);
    EXPECT_EQ(Lost(Tree("{0}; {1}; end; end", inner, readCustom)), 14);
    // The inner tree's 7 points don't enter the outer tree's sum, so the reader adds nothing,
    // whereas the custom value above did get out.
    EXPECT_EQ(Lost(Tree("{0}; {1}; end; end", inner, readSum)), 7);
}

TEST_F(BuffTrees, ASoundNodePlaysAndRunsAllItsChildren) {
    constexpr int sound = 30000001;
    EXPECT_EQ(Lost(Tree("{0}; {1}; end; {1}; end; end", sound, Points(1))), 2);
    EXPECT_EQ(TakeShown(), "sound 30000001\n");
}

TEST_F(BuffTrees, AdditionalAttacksFollowATreeThatDealtDamageOnce) {
    const int extra = Tree("{0}; end", Tree("{0}; end", Points(100)));
    Take(Lasting("BuffAdditionalAttack", "additionalBuffList=[{0}; {1}; 10499999]", extra, Points(500)));
    // Two nodes deal 1 each and the extra tree adds 100 a single time, although two nodes dealt
    // damage. The other two list entries add neither damage nor an error.
    EXPECT_EQ(Lost(Tree("{0}; {0}; end; end", Points(1))), 102);
    EXPECT_EQ(Lost(Tree("{0}; end", Points(1, "isNoAdditionalAttack=true"))), 1);
    EXPECT_EQ(Lost(Points(1)), 1) << "only trees run them";

    Snapshot& ofOtherAction = NewSnapshot();
    ofOtherAction.action = hero->currentAction;
    EXPECT_EQ(Lost([&] { Give(Tree("{0}; end", Points(1)), ofOtherAction); }), 1);
    EXPECT_EQ(errors, "");
}

TEST_F(BuffTrees, AScriptsResultIsItsNodesCode) {
    struct Case {
        int logicId, points;
        bool isReported;
    };
    const auto expression = [&](const char* pattern) { return Row("表达式", "pattern='{0}'", pattern); };
    const int askTheBuff = Row("执行LUA脚本",
                               "script='return Game.CBus.Instance:GetManager(\"BattleControlManager\").curGSBuff"
                               ".owner == nil and 1 or 2'");
    const Case cases[] = {
        {expression("1 + 1"), 10, false}, {-1, 11, false},     {expression("1.5"), 0, true},
        {expression("1 +"), 0, true},     {60099999, 0, true}, {askTheBuff, 10, false},
    };
    for (const Case& c : cases) {
        errors.clear();
        const int script = Row("BuffGS", "logicId={0}", c.logicId);
        EXPECT_EQ(Lost(Tree("{0}; {1}; end; {2}; end; end", script, Points(1), Points(10))), c.points) << c.logicId;
        EXPECT_EQ(errors.find(std::to_string(script)) != std::string::npos, c.isReported) << errors;
    }
}

TEST_F(BuffTrees, PreloadingSkipsWhatHangsBelowARepeatedBuff) {
    const auto withIcon = [&](const char* icon) { return Lasting("BuffSustain", "iconUrl={0}", icon); };
    // The second "twice" node repeats a buff that was already collected, so the walk stops there
    // and doesn't reach "hidden".
    const int tree = Tree("{0}; {1}; {2}; end; end; {1}; {3}; end; end; end", withIcon("root"), withIcon("twice"),
                          withIcon("first"), withIcon("hidden"));
    PreloadCollector preload;
    preload.AddId(tree);
    std::string icons;
    for (const auto& order : preload.GetPrewarmResPathList()) icons += order->path.Str() + ' ';
    EXPECT_EQ(icons, "root twice first ");
}

}  // namespace
}  // namespace rail::battle
