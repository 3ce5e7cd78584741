/*
 * Checks the path from a paragraph through its dialogue panel back to the caller, and the plot
 * classes around it. OnApply opens the panel with the paragraph's id and label as JSON, and the
 * panel's Confirm or Cancel later runs the callbacks that were handed to OnApply. Choices travel
 * separately: SetSelection stores them in the plot manager, and the paragraph reads them from
 * there. The later tests cover the manager's choices, broadcasts and hit tests, a scene that steps
 * through a paragraph, and the options offered to editors.
 */
#include "story/plot/paragraph.h"

#include <gtest/gtest.h>

#include "data/manager/data_manager.h"
#include "engine/physics/collider.h"
#include "engine/render/camera.h"
#include "engine/testing/test_canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text/label.h"
#include "story/map/map_session_manager.h"
#include "story/plot/plot_scene.h"
#include "tests/story/plot/plot_game.h"

namespace rail::story {
namespace {

using engine::GameObject;

// Takes a paragraph of the script kind from its factory. The table has to exist by then, so a
// PlotGame must be created first.
Paragraph& MakeParagraph() {
    return *Ref(CBus::Instance().GetFactory("ParagraphFactory")->Produce<Paragraph>(PlotGame::scriptParagraph));
}

// Takes just the content of the ready-made panel, because the file has to lie at the path that the
// paragraph opens.
PlotGame::Sources DialogPanel() { return {{"UI/Dialog/Dialog.prefab", ui::Panel("Dialog").second}}; }

TEST(Paragraph, OpensTheDialogueWithItsIdAndLabel) {
    const PlotGame game(DialogPanel());
    Paragraph& paragraph = MakeParagraph();
    // OnApply returns the index of the last choice, which is -1 as long as none was made.
    EXPECT_EQ(paragraph.OnApply({}, {}, {}, {}, {}), Value(-1));
    EXPECT_NE(game.TakeTrace().find(R"(deserialize({"id":20700002}))"), std::string::npos);
    EXPECT_EQ(game.plots().currentParagraph.Get(), &paragraph);

    game.plots().SetSelection(20600009, "", 2);
    // The choice has no name, yet its index 2 is returned. The quote in the label must reach the
    // panel escaped, or the JSON would end early.
    EXPECT_EQ(MakeParagraph().OnApply({}, "a\"b", {}, {}, {}), Value(2));
    EXPECT_NE(game.TakeTrace().find(R"(({"id":20700002, "label":"a\"b"}))"), std::string::npos);
}

TEST(Paragraph, ForwardsThePanelsEndWithTheLastChoice) {
    struct Case {
        bool hasOnCancel, isConfirmed;
        const char* expected;
    };
    const PlotGame game(DialogPanel());
    // Without an onCancel callback a cancelled panel counts as ended, so the third case expects
    // "end 1".
    for (const Case c : {Case{true, true, "end 1"}, Case{true, false, "cancel 1"}, Case{false, false, "end 1"}}) {
        Paragraph& paragraph = MakeParagraph();
        std::string heard;
        const auto hear = [&](const char* how) {
            // `how` is captured by value because the parameter is gone once hear returns. The
            // trailing pack accepts whatever further arguments a callback type passes.
            return [&, how](const Value& product, const Value& choice, auto...) {
                EXPECT_EQ(product.GetObject(), &paragraph);
                // Recycling from inside the callback must be possible, and it is also what makes
                // the extra Confirm below go unheard.
                paragraph.Recycle();
                heard += Format("{0} {1}", how, choice.Integer());
            };
        };
        paragraph.OnApply({}, {}, hear("end"), c.hasOnCancel ? Product::OnCancel(hear("cancel")) : nullptr, {});
        // The choice is made after OnApply, so the 1 that is heard shows that the paragraph reads
        // it at the end and not at the start.
        game.plots().SetSelection(20600009, "route", 1);
        ui::LuaBehaviour& dialog = game.panel(Paragraph::UI_DIALOG_PATH);
        c.isConfirmed ? dialog.Confirm() : dialog.Cancel();
        dialog.Confirm();  // the recycled paragraph has forgotten its caller
        EXPECT_EQ(heard, c.expected);
    }
}

TEST(Paragraph, OnlyAConfirmedEndGivesAMapSessionTheChoices) {
    const PlotGame game(DialogPanel());
    const auto sessions = Make<MapSessionManager>();
    // The session starts with 9 for the same name that gets the choice 1, so the flag's value
    // tells whether the choices were copied.
    sessions->sessionFlagObj->Add("route", 9);
    game.plots().SetSelection(20600009, "route", 1);
    std::vector<std::int32_t> flagAtEnd;
    const auto onEnd = [&](const Value&, const Value&) {
        flagAtEnd.push_back(sessions->sessionFlagObj->getInt("route"));
    };

    MakeParagraph().OnApply(sessions.get(), {}, {}, {}, {});
    game.panel(Paragraph::UI_DIALOG_PATH).Confirm();  // no one waits for this one
    MakeParagraph().OnApply(sessions.get(), {}, onEnd, {}, {});
    // Cancelling runs onEnd with the flag still at 9. This also proves that the earlier Confirm,
    // which had no onEnd, copied nothing. The Confirm that follows copies the 1 before it calls
    // onEnd.
    game.panel(Paragraph::UI_DIALOG_PATH).Cancel();
    game.panel(Paragraph::UI_DIALOG_PATH).Confirm();
    EXPECT_EQ(flagAtEnd, (std::vector{9, 1}));
}

TEST(Paragraph, ReportsAPanelThatCannotOpen) {
    const PlotGame game;
    // The game has no dialogue file here. Without an error callback the failure is thrown; with
    // one it is reported and OnApply still returns its index.
    EXPECT_THROW(MakeParagraph().OnApply({}, {}, {}, {}, {}), Exception);
    std::string reported;
    const auto onError = [&](const Value&, const Exception& error) { reported = error.Message(); };
    EXPECT_EQ(MakeParagraph().OnApply({}, {}, {}, {}, onError), Value(-1));
    EXPECT_NE(reported.find("UI/Dialog/Dialog"), std::string::npos);
    // A failed opening must not leave the paragraph behind as the current one.
    EXPECT_FALSE(game.plots().currentParagraph);
}

TEST(PlotManager, KeepsNamedChoicesUntilClearedAndTheLastOneBeyond) {
    const PlotGame game;
    // The second "route" replaces the first, and the unnamed choice gets no entry but still
    // becomes the last one.
    game.Lua(R"(plots:SetSelection(5, "route", 0) plots:SetSelection(6, "route", 2) plots:SetSelection(7, "", 1))");
    const as3r::AS3Dictionary& choices = *game.plots().selectionDictionary;
    EXPECT_EQ(choices.ToText(), "(route, 2)");
    game.plots().Clear();
    // Read through the reference taken before Clear, so the dictionary is emptied in place. A
    // missing name reads as -1, which differs from the valid index 0.
    EXPECT_EQ(choices["route"], Value(-1));
    // The text joins plot id 7, the empty name and index 1.
    EXPECT_EQ(game.Lua("return plots.lastQuestionPlotId .. plots.lastSelectionName .. plots.lastSelectionIndex"), "71");
}

TEST(PlotManager, BroadcastsOnlyAFinishedStory) {
    struct Listener : Object {
        void Hear() { ++count; }
        int count = 0;
    } listener;
    const PlotGame game;
    CBus::Instance().Get<EventManager>().AddListener(Events::OrderPlotStatus, listener, &Listener::Hear);
    game.Lua("plots:SetPlotStatus(false) plots:SetPlotStatus(true)");
    EXPECT_EQ(listener.count, 1);
}

TEST(PlotManager, FindsTheWidgetOrColliderAtAScreenPoint) {
    PlotGame game;
    engine::TestCanvas canvas;
    GameObject& clue = engine::TestCanvas::Add("Clue", canvas.Root(), {100, 100, 50, 50});
    clue.AddComponent<engine::Image>();
    game.app.Frames(1);
    // The third coordinate plays no part: 9 hits the widget just as well.
    EXPECT_EQ(game.plots().GetRaycastHitObj({120, 120, 9}), &clue);
    EXPECT_EQ(game.plots().GetRaycastHitObj({20, 20, 0}), nullptr);

    EXPECT_EQ(game.plots().GetRayHitObj({}), nullptr);  // no camera
    GameObject& eye = GameObject::Create("Eye");
    eye.tag = "MainCamera";
    const auto& camera = eye.AddComponent<engine::Camera>();
    GameObject& crate = GameObject::Create("Crate");
    crate.GetTransform().SetPosition({0, 0, 10});
    crate.AddComponent<engine::BoxCollider>();
    // Projecting the crate's own position gives a point that hits whatever the size of the screen.
    EXPECT_EQ(game.plots().GetRayHitObj(camera.WorldToScreenPoint({0, 0, 10})), &crate);
    EXPECT_EQ(game.plots().GetRayHitObj({}), nullptr);
}

TEST(PlotScene, StepsThroughTheParagraphAndThenQuits) {
    PlotGame game(DialogPanel());
    CBus::Instance().RegManager(Make<DataManager>());
    // The first plot of the list names unit 10000001, and its row supplies the speaker in "司机:登场".
    ui::MediaGame::AddTable("UnitFactory", Make<FactoryBase>(&tables::UnitFactory),
                            R"(<item id="10000001" idCN="司机"><mod>玩家角色</mod></item>)");
    auto& idle = GameObject::Create("Idle").AddComponent<PlotScene>();
    game.app.Frames(1);
    EXPECT_FALSE(game.panels().IsPanelOpened(Paragraph::UI_DIALOG_PATH));
    // No PlotId is set yet, so this scene has no paragraph to step through.
    EXPECT_THROW(idle.ClickNext(), InvalidOperationException);

    // The scene takes its paragraph from this Lua global, so it is set before the scene is
    // created.
    game.Lua("PlotId = 20700001");
    auto& scene = GameObject::Create("Plot").AddComponent<PlotScene>();
    scene._text = GameObject::Create("Text").AddComponent<engine::Label>();
    game.app.Frames(1);
    EXPECT_TRUE(game.panels().IsPanelOpened(Paragraph::UI_DIALOG_PATH));
    // The list runs through plots 20600002, 20600001 and 20600005. The middle one shows its two
    // lines and then an end marker before the next plot follows, and the sixth click quits.
    for (const char* text : {"司机:登场", "甲:早", "乙:好", "对话结束", "跳"}) {
        scene.ClickNext();
        EXPECT_EQ(scene._text->Text().View(), text);
    }
    EXPECT_FALSE(engine::Application::Get().IsQuitting());
    scene.ClickNext();
    EXPECT_TRUE(engine::Application::Get().IsQuitting());
}

TEST(PlotFactory, OffersEditorsTheAnimationsOfTheRowsView) {
    const PlotGame game(
        PlotGame::Sources{{"Driver.asset", R"({"class": "Engine.SkeletonData", "motions": [{"name": "bow"}]})"}});
    ui::MediaGame::AddTable("UnitViewFactory", Make<FactoryBase>(&tables::UnitViewFactory),
                            ui::MediaGame::Row(11000001, "Spine", "<resDir>Driver</resDir>"));
    const ModVO& kind = *CBus::Instance().GetFactory("PlotFactory")->GetMod("角色动画");
    const auto options = [&](const char* column, std::string_view id) {
        const XmlDocument row(Format("<item><unitViewID>{0}</unitViewID></item>", id), "row");
        return kind.GetPrimaryPropertyVO(column)->enumOption(row.Root());
    };
    EXPECT_EQ(options("aniName", "11000001"), std::vector<String>{"bow"});
    EXPECT_EQ(options("prepareAniName", "11000001"), std::vector<String>{"bow"});
    // An id that is empty, unknown or not a number must give an empty list rather than an
    // exception.
    for (const char* id : {"", "0", "-1", "x"}) EXPECT_TRUE(options("aniName", id).empty()) << id;
}

}  // namespace
}  // namespace rail::story
