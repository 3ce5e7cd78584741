/*
 * Tests what a single panel does for its script: it forwards life cycle events, fills the view
 * table with components, routes clicks to handlers, loads nested templates and reports the end of
 * animations. The loading screen, the brush and the placing of parts are covered too. Apart from
 * the check of the prefix table, each test builds its own PanelGame. Many act through Lua, as a
 * panel's script would, and then read component fields, the trace or the logged messages. Fades
 * and clips advance only with Frames(), so a check before that call sees the state in between.
 */
#include "ui/panels/lua_behaviour.h"

#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "engine/render/camera.h"
#include "engine/render/line_renderer.h"
#include "engine/testing/pointer_script.h"
#include "story/guides/guide_manager.h"
#include "tests/ui/panel_game.h"
#include "ui/components/ui_btn.h"
#include "ui/panels/component_prefixes.h"
#include "ui/panels/panel_parts.h"

namespace rail::ui {
namespace {

std::string ButtonNode(std::string_view name) { return Node(name, {"ButtonExtension", "UIBtn"}); }

// Finds the part through the common base class, so it works for buttons, images and animators
// alike. The path is relative to the panel and must exist, since nothing is checked here.
UIBase& PartOf(const LuaBehaviour& panel, std::string_view path) {
    return *panel.GetTransform().Find(path)->GetComponent<UIBase>();
}

// Init has an event halfway through its clip that calls SetAnimatorCallBack, while complete has
// none and just runs to its end at 0.1. The tests below rely on this difference in time.
const PackedGame::Sources::value_type animations = {"Moves.asset", R"({"class": "Engine.AnimatorController", "layers": [
    {"states": [{"name": "Init", "clip": {"class": "Engine.AnimationClip", "end": 0.1,
                                          "events": [{"time": 0.05, "method": "SetAnimatorCallBack"}]}},
                {"name": "complete", "clip": {"class": "Engine.AnimationClip", "end": 0.1}}]}]})"};
// The asset's path is relative to the template that uses it; the loading screen, two folders down,
// needs "../../Moves.asset".
constexpr std::string_view animator = R"(Engine.Animator, "controller": {"asset": "Moves.asset"})";

// The CanvasGroup is what makes this panel fade, so its alpha is 0 right after opening and 1 once
// the frames have passed. The script gets its parameter before `start`.
TEST(LuaBehaviour, ForwardsItsLifeCycleAndFades) {
    PanelGame game({{"Bag.prefab", Node("Bag", {"Engine.CanvasGroup", "LuaBehaviour"})}});
    LuaBehaviour& bag = game.Open("Bag", "7");
    const auto& group = *bag.GetComponent<engine::CanvasGroup>();
    EXPECT_EQ(group.alpha, 0);
    game.app.Frames(40);
    EXPECT_EQ(game.TakeTrace(), "Bag.awake Bag.enable Bag.deserialize(7) Bag.start ");
    EXPECT_EQ(group.alpha, 1);

    // The script hears `ondestroy` at once, but `disenable` comes only when the fade has ended and
    // the object is switched off.
    bag.Close(false, false);
    EXPECT_EQ(game.TakeTrace(), "Bag.ondestroy ");
    game.app.Frames(40);
    EXPECT_EQ(game.TakeTrace(), "Bag.disenable ");

    // Activating the panel has to cancel the pending switch-off, or the end of the fade would hide
    // it again.
    bag.Close(false, false);
    bag.SetActive(true);
    game.app.Frames(40);
    EXPECT_TRUE(bag.IsActive()) << "it was shown again during the fade";
}

TEST(LuaBehaviour, BindsComponentsByClassOrByPrefix) {
    // Both ways of binding must fill the view alike. They differ only for a button below an object
    // without a UIBase, which is checked further down.
    for (const bool isByClass : {true, false}) {
        PanelGame game(
            {Panel("Bag", "",
                   {ButtonNode("Btn_Ok"), Node("Img_Top", {"Engine.Image", "UIImg"}, {ButtonNode("Btn_Back")}),
                    Node("Frame", {}, {ButtonNode("Btn_Hidden")})})});
        // Has to be set before the panel opens, because that is when the view is filled.
        GameSetting::Instance().isUseNewLuaView = isByClass;
        // Views and the tables nested in them get this global as their metatable, so it must exist
        // before the panel opens.
        game.Lua("dravn_mt = {}");
        LuaBehaviour& bag = game.Open("Bag");
        // Img_Top has a UIImg and so becomes a table that holds its own children, while Frame has
        // just a rectangle and gets no entry. The root of a nested button is the panel, not the
        // image around it.
        EXPECT_EQ(game.Lua(R"(local view = View("Bag")
            assert(getmetatable(view) == dravn_mt and getmetatable(view.Img_Top) == dravn_mt and view.Frame == nil)
            assert(view.Btn_Ok.ViewFunction == handlers and view.Img_Top.Btn_Back.root == view.self)
            return view.self.url .. " " .. view.Img_Top.self.name)"),
                  "Bag Img_Top");

        bag.IsGuide = true;
        // Marks the buttons but not the image. Btn_Hidden lies below the plain Frame: binding by
        // prefix reaches it, binding by class doesn't. Closing the panel takes the marks off
        // again.
        bag.SetAllGuideFunction("Bag_Btn_Ok_Click", nullptr);
        EXPECT_TRUE(PartOf(bag, "Img_Top/Btn_Back").IsGuide);
        EXPECT_FALSE(PartOf(bag, "Img_Top").IsGuide);
        EXPECT_EQ(PartOf(bag, "Frame/Btn_Hidden").IsGuide, !isByClass);
        bag.Close(true, false);
        EXPECT_FALSE(PartOf(bag, "Img_Top/Btn_Back").IsGuide);
    }
}

// The CanvasGroup keeps the panel active while it fades out, so without a guard a second tap would
// still reach the handler.
TEST(LuaBehaviour, AClosingPanelTakesNoMoreTaps) {
    PanelGame game({{"Shop.prefab", Node("Shop", {"Engine.CanvasGroup", "LuaBehaviour"}, {ButtonNode("Btn_Buy")})}});
    // BtnClick() needs these two managers; the hot fix test calls Click directly and does without
    // them.
    CBus::Instance().RegManager(Make<SoundManager>());
    CBus::Instance().RegManager(Make<story::GuideManager>());
    game.Lua("bought = 0 handlers.Shop_Btn_Buy_Click = function() bought = bought + 1 View('Shop').self:CloseUI() end");
    LuaBehaviour& shop = game.Open("Shop");
    // Both taps come in one chunk with no frame between them. The first handler closes the panel,
    // so `bought` stays at 1.
    game.Lua("local buy = View('Shop').Btn_Buy buy:BtnClick() buy:BtnClick()");
    EXPECT_TRUE(shop.IsActive()) << "it fades out";
    EXPECT_EQ(game.Lua("return tostring(bought)"), "1");
    // No frame has passed, so the panel is reopened in the middle of its fade and must take taps
    // again.
    game.Open("Shop");
    game.Lua("View('Shop').Btn_Buy:BtnClick()");
    EXPECT_EQ(game.Lua("return tostring(bought)"), "2");
}

TEST(LuaBehaviour, HotFixReloadsTheScripts) {
    PanelGame game({Panel("Bag", "", {ButtonNode("Btn_Ok")})});
    // Handlers are named after the panel, the component and the event: Bag_Btn_Ok_Click. The trace
    // is emptied first, so the result comes from this click alone.
    constexpr std::string_view click = "trace = '' View('Bag').Btn_Ok.Click(nil, '') return trace";
    game.Lua("handlers.Bag_Btn_Ok_Click = function() trace = 'old' end");
    LuaBehaviour& bag = game.Open("Bag");
    EXPECT_EQ(game.Lua(click), "old");
    // The local table hides the global `handlers`, so "new" can only come from the reloaded
    // module. The button was bound while the old script was in place and has to be bound again.
    game.scripts["UIBag/UIBagLuaBehaviour"] = R"(
        local handlers = {Bag_Btn_Ok_Click = function() trace = "new" end}
        return {{serialize = function() return View("Bag").self.url end}, nil, handlers})";
    bag.HotFix();
    // The new `serialize` reads the url through the view, which shows that the view is filled
    // again after the reload.
    EXPECT_EQ(bag.SerializeHistory(), "Bag");
    EXPECT_EQ(game.Lua(click), "new");
}

TEST(LuaBehaviour, AClosedPanelReleasesWhatItsHiddenComponentsLoaded) {
    PanelGame game({Panel("Bag", "", {Node("Prefab_Slot", {"UIPrefab"}), Node("Holder", {"UIBase"})}),
                    {"Sword.prefab", Node("Sword", {})},
                    {"Glow.prefab", Node("Glow", {})}});
    LuaBehaviour& bag = game.Open("Bag");
    // Sword is loaded by the UIPrefab itself, Glow through the holder. Asking twice for Glow must
    // leave one child, not two.
    game.Lua(R"(View("Bag").Prefab_Slot.self:SetData("Sword")
        View("Bag").Holder:SetDynamicGameObject("Glow", 1, 2)
        View("Bag").Holder:SetDynamicGameObject("Glow", 3, 4))");
    EXPECT_EQ(PartOf(bag, "Holder").GetTransform().ChildCount(), 1);
    game.Collect();
    EXPECT_TRUE(game.IsLoaded("sword.asset"));

    // Closing releases the panel's resources only for urls that are set here; otherwise a closed
    // panel may stay loaded for its next opening.
    game.panels().releaseResOnCloseDic.Set("Bag", true);
    game.panels().CloseUI("Bag");
    game.app.Frames(1);
    game.Collect();
    EXPECT_EQ(PartOf(bag, "Holder").GetTransform().ChildCount(), 0);
    EXPECT_FALSE(game.IsLoaded("sword.asset"));
    EXPECT_TRUE(game.IsLoaded("glow.asset")) << "it is held by the panel itself";
    // Gives up the panel's own hold on Glow, so the next collection can unload it.
    bag.ReleaseGCKey();
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("glow.asset"));
}

// A branch's template is found under the panel's url, "_splited/" and the placeholder's name:
// Shop_splited/Group_Sale.
TEST(LuaBehaviour, LoadsABranchIntoItsPlaceholderOnce) {
    PanelGame game({Panel("Shop", "", {Node("Group_Sale", {}), ButtonNode("Btn_Ok")}),
                    {"Shop_splited/Group_Sale.prefab",
                     Node("Group_Sale", {"UIBase"}, {Node("Fx", {R"(Engine.Canvas, "sortingOrder": 3)", "UIBase"})})}});
    const LuaBehaviour& shop = game.Open("Shop");
    // The second call must return the same branch, not load another. A name without a template
    // gives nil and a message, and so does a table that isn't the panel's view, here without a
    // check for a message.
    EXPECT_EQ(game.Lua(R"(local view = View("Shop")
        local branch = ui:LoadSplitPrefab(view, "Shop", "Group_Sale")
        assert(branch == ui:LoadSplitPrefab(view, "Shop", "Group_Sale"))
        assert(ui:LoadSplitPrefab(view, "Shop", "Btn_Ok") == nil and ui:LoadSplitPrefab({}, "Shop", "Group_Sale") == nil)
        return view.Group_Sale.Fx.name)"),
              "Fx");
    // Still two children, as in the template: the branch takes the placeholder's place instead of
    // being added beside it.
    EXPECT_EQ(shop.GetTransform().ChildCount(), 2);
    // Orders inside a branch count from the panel's own: 3 from the template on top of the 500 of
    // the first panel makes 503.
    EXPECT_EQ(shop.GetTransform().GetChild(0).Find("Fx")->GetComponent<engine::Canvas>()->sortingOrder, 503);
    EXPECT_TRUE(game.Said("加载&实例化失败!(Path:Shop_splited/Btn_Ok)"));
}

// A ResPath in the template is loaded as the panel opens, without a call from the script.
// UseLuaTable needs a UIGroup on the root of the loaded template, and Sword has none, so that is
// reported.
TEST(LuaBehaviour, AnOpenedPanelShowsTheTemplatesThatItNests) {
    PanelGame game({Panel("Bag", "",
                          {Node("Prefab_Slot", {R"(UIPrefab, "ResPath": "Sword")"}),
                           Node("Prefab_Bad", {R"(UIPrefab, "ResPath": "Sword", "UseLuaTable": true)"}),
                           Node("Prefab_Loop", {R"(UIPrefab, "ResPath": "Loop")"})}),
                    {"Sword.prefab", Node("Sword", {})},
                    {"Loop.prefab", Node("Loop", {R"(UIPrefab, "ResPath": "Loop")"})}});
    const LuaBehaviour& bag = game.Open("Bag");
    EXPECT_EQ(PartOf(bag, "Prefab_Slot").GetTransform().ChildCount(), 1);
    EXPECT_TRUE(game.Said("The root of Sword has no UIGroup"));
    // Loop is created once, and the UIPrefab inside it is refused. Without that check the loading
    // would never end.
    EXPECT_EQ(PartOf(bag, "Prefab_Loop").GetTransform().ChildCount(), 1);
    EXPECT_TRUE(game.Said("The template Loop contains itself"));
}

// Follows a click through three levels: the group Cell, its UIPrefab and the template loaded into
// that. The prefab has no ResPath, so nothing is loaded before SetData().
TEST(LuaBehaviour, ANestedViewJoinsThePanelsTablesAndClicksByNumber) {
    PanelGame game(
        {Panel("Bag", "", {Node("Cell", {"UIGroup"}, {Node("Prefab_Clue", {R"(UIPrefab, "UseLuaTable": true)"})})}),
         {"Clue.prefab", Node("Clue", {"UIGroup"},
                              {ButtonNode("Btn_Get2"), ButtonNode("Btn_ClueBG"),
                               Node("StaticGrid_A", {"UIStaticGrid"}, {Node("Item", {"UIGroup"})})})}});
    CBus::Instance().RegManager(Make<SoundManager>());
    CBus::Instance().RegManager(Make<story::GuideManager>());
    game.Open("Bag");
    // Drops the life cycle events of the opening, so that the trace holds only the clicks.
    game.TakeTrace();
    // Handlers of nested buttons go by number and not by the button's own name: Btn_Get2 must
    // reach 002 and Btn_ClueBG 011. Lua counts from 1, so grid[1] is the first cell.
    game.Lua(R"(for _, number in ipairs({"002", "011"}) do
            handlers["Cell_Prefab_Btn" .. number .. "_Click"] = function() trace = trace .. number .. " " end
        end
        local slot = View("Bag").Cell.Prefab_Clue
        slot.self:SetData("Clue")
        local nested = slot.Group_CommonTable
        assert(nested.StaticGrid_A.grid[1].self.name == "Item")
        nested.Btn_Get2:BtnClick()
        nested.Btn_ClueBG:BtnClick())");
    EXPECT_EQ(game.TakeTrace(), "002 011 ");
}

TEST(ComponentPrefixes, AllNameRegisteredComponents) {
    // The table names classes as text, so a misspelt one would compile. Each must be registered
    // and derive from UIBase.
    for (const ComponentPrefix& row : ComponentPrefixes()) {
        const Class* type = ClassRegistry::Get().Find(row.className);
        EXPECT_TRUE(type != nullptr && type->IsA(ClassIn(slotOf<UIBase>))) << row.className;
    }
}

TEST(UIBrush, RecordsOneStrokeWhileThePointerIsOverIt) {
    PanelGame game({});
    engine::GameObject& pad = engine::GameObject::Create("Pad");
    // The object stays inactive until its fields are set, so that the brush finds its camera, line
    // and images when it wakes up.
    pad.SetActive(false);
    pad.tag = "MainCamera";
    pad.AddComponent<engine::RectTransform>();
    auto& brush = pad.AddComponent<UIBrush>();
    brush.cam = pad.AddComponent<engine::Camera>();
    brush.line = pad.AddComponent<engine::LineRenderer>();
    brush.render = pad.AddComponent<engine::RawImage>();
    brush.mat_src = pad.AddComponent<engine::Image>();
    pad.SetActive(true);

    engine::PointerScript finger;
    // This press comes before isEnter is set, so it must leave no point.
    finger.Press({100, 100});
    brush.isEnter = true;
    finger.Move({960, 540}).Move({1440, 540}).Release().Press({0, 0});
    // The screen is 1920 by 1080, with the world's origin at its centre: x = 1440 lies 480 to the
    // right of it. The recorded points are fractions of the size instead, 1440 / 1920 = 0.75. The
    // press after the release adds nothing.
    EXPECT_EQ(brush.line->positions, (std::vector<engine::Vector3>{{0, 0, 0}, {480, 0, 0}}));
    EXPECT_EQ(brush.allPoints, (std::vector<std::vector<engine::Vector2>>{{{0.5f, 0.5f}, {0.75f, 0.5f}}}));
}

// Bare has an animator without a controller, so there is nothing to wait for and its callback runs
// at once. Part ends before the panel, although it was started later, since its clip has the event
// at 0.05 and the panel's runs to 0.1.
TEST(LuaBehaviour, ReportsTheEndOfAnimations) {
    PanelGame game(
        {animations,
         {"Bag.prefab", Node("Bag", {animator, "LuaBehaviour"},
                             {Node("Part", {animator, "UIAnimator"}), Node("Bare", {"Engine.Animator", "UIBase"})})}});
    LuaBehaviour& bag = game.Open("Bag");
    std::string ended;
    bag.PlayAnim("complete", [&] { ended += "panel "; });
    bag.SelectPlayAnim(PartOf(bag, "Part"), "Init", [&] { ended += "part "; });
    bag.SelectPlayAnim(PartOf(bag, "Bare"), "Init", [&] { ended += "bare "; });
    EXPECT_EQ(ended, "bare ");
    game.app.Frames(20);
    EXPECT_EQ(ended, "bare part panel ");
}

// The lock is normally lifted when the clip ends. Closing the panel cuts the clip short, so the
// next opening has to lift it instead.
TEST(LuaBehaviour, APanelThatIsClosedDuringAClipCanBeTouchedAgain) {
    PanelGame game({animations,
                    {"Bag.prefab", Node("Bag", {"Engine.Canvas", "Engine.CanvasGroup", "LuaBehaviour"},
                                        {Node("Part", {animator, "UIAnimator"})})}});
    LuaBehaviour& bag = game.Open("Bag");
    bag.SelectPlayAnim(PartOf(bag, "Part"), "Init");
    PartOf(bag, "Part").GetComponent<UIAnimator>()->SetRaycastLock();
    EXPECT_FALSE(bag.GetComponent<engine::CanvasGroup>()->blocksRaycasts);
    bag.Close(true, false);
    EXPECT_TRUE(game.Open("Bag").GetComponent<engine::CanvasGroup>()->blocksRaycasts);
}

TEST(LoadingManager, ShowsTheMeanProgressAndPausesTheGame) {
    PanelGame game(
        {animations,
         {"UI/Loading/Loading.prefab",
          Node("Loading", {R"(Engine.Animator, "controller": {"asset": "../../Moves.asset"})", "LuaBehaviour"})}});
    LoadingManager& loading = game.loading();
    std::string calls;
    // An empty path stands for UI/Loading/Loading. The game is paused at once, but the callback
    // waits for the opening clip.
    loading.OpenLoading(
        "", "", [&] { calls += "opened "; }, "");
    EXPECT_TRUE(OEF::Instance().IsSysPause());
    EXPECT_EQ(calls, "");
    game.app.Frames(10);

    SceneInfo scene;
    // The progress is the mean of the general value and that of each scene: (0.5 + 1) / 2 = 0.75.
    // The later 0.2 would make it 0.6, but the progress never goes back.
    loading.SetLoadingPercent(0.5f);
    loading.SetLoadingPercent(scene, 1);
    loading.SetLoadingPercent(0.2f);
    EXPECT_EQ(loading.loadingPercent, 0.75f);

    // The pause ends at once, while the panel stays until its closing clip is over. The second
    // request comes during that clip, and its callback is dropped.
    loading.CloseLoading([&] { calls += "closed "; });
    loading.CloseLoading([&] { calls += "again "; });
    EXPECT_FALSE(loading.isLoading || OEF::Instance().IsSysPause());
    EXPECT_NE(engine::GameObject::Find("loadingCanvas/Loading"), nullptr);
    game.app.Frames(10);
    EXPECT_EQ(calls, "opened closed ");
    EXPECT_EQ(engine::GameObject::Find("loadingCanvas/Loading"), nullptr);

    loading.OpenLoading("", "", {}, "");
    // Reopening during the closing clip calls the waiting callback right away. The old clip's end
    // must then not remove the new panel.
    loading.CloseLoading([&] { calls += "interrupted "; });
    loading.OpenLoading("", "", {}, "");
    EXPECT_EQ(calls, "opened closed interrupted ");
    game.app.Frames(10);
    EXPECT_NE(engine::GameObject::Find("loadingCanvas/Loading"), nullptr);
}

// Still has no animator and Missing has no template. In both cases there is no clip to wait for,
// so the two callbacks must run without a single frame, or the caller would hang.
TEST(LoadingManager, CallsBackWithoutAnAnimatorOrAPanel) {
    PanelGame game({Panel("Still")});
    for (const char* path : {"Still", "Missing"}) {
        int calls = 0;
        game.loading().OpenLoading(
            path, "", [&] { ++calls; }, "");
        game.loading().CloseLoading([&] { ++calls; });
        EXPECT_EQ(calls, 2) << path;
        EXPECT_EQ(engine::GameObject::Find("loadingCanvas/Still"), nullptr);
    }
}

TEST(UIBase, AdoptsTheEnclosingPanelWithAWarning) {
    PanelGame game({Panel("Bag")});
    auto& stray = engine::GameObject::Create("Img_Stray").AddComponent<UIBase>();
    EXPECT_EQ(stray.root(), nullptr);
    EXPECT_TRUE(game.Said("【错误】[UIBase::Img_Stray]"));
    // The first lookup found no panel, and that must not be remembered for good: below Bag, the
    // part finds its root.
    stray.SetParent(&game.Open("Bag").GetTransform());
    EXPECT_EQ(stray.root(), &game.panel("Bag"));
    EXPECT_TRUE(game.Said("应属于[root::Bag]"));
}

TEST(UIBase, PositionsFollowTheEdgesOfAWiderParent) {
    PanelGame game({Panel("Bag", "", {Node("Part", {"UIBase"})})});
    LuaBehaviour& bag = game.Open("Bag");
    // The panel is 2120 wide instead of 1920, so each edge lies 100 further out.
    bag.GetComponent<engine::RectTransform>()->SetSizeDelta({2120, 1080});
    struct Case {
        float x;
        int side;
        float expected;
    };
    // Side 2 picks the edge by the position itself: 600 moves out to 700, while 400 is near enough
    // to the centre to stay. Side 0 changes nothing. Sides 1 and -1 force the right and the left
    // edge and use only the distance, so -10 becomes 10 + 100 = 110.
    for (const Case& c :
         {Case{600, 2, 700}, {-600, 2, -700}, {400, 2, 400}, {600, 0, 600}, {-10, 1, 110}, {10, -1, -110}}) {
        PartOf(bag, "Part").SetLocalPositionX(c.x, c.side);
        EXPECT_EQ(PartOf(bag, "Part").GetTransform().LocalPosition().x, c.expected) << c.x << " " << c.side;
    }
}

}  // namespace
}  // namespace rail::ui
