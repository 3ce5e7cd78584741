/*
 * Fires bullets in a staged duel and checks where their graphics end up, how they are scaled,
 * turned and sorted, and when they go away. Most tests write a view row and a bullet row into the
 * tables, fire the bullet, step the duel and compare the view's transforms with worked-out
 * numbers. ShownDuel supplies the packed graphics, the managers and the tilt, which lives in a
 * shared setting and so has to be put back afterwards. The last two tests leave bullet graphics
 * aside: one converts points between the interface camera and the field camera, the other runs the
 * callbacks that table columns offer to an editor.
 */
#include <gmock/gmock.h>

#include "battle/actions/action_data.h"
#include "battle/bullets/bullet_suspend.h"
#include "battle/view/battle_camera.h"
#include "battle/view/bullets/bullet_suspend_view.h"
#include "battle/view/bullets/bullet_view_kinds.h"
#include "battle/view/editor/edited_factories.h"
#include "data/framework/record_rows.h"
#include "engine/particles/particle_system.h"
#include "engine/render/camera.h"
#include "engine/render/sorting_group.h"
#include "engine/scene/transform.h"
#include "engine/skeleton/skeleton_animation.h"
#include "records/tables.h"
#include "tests/battle/duel.h"
#include "tests/resources/packed_game.h"
#include "ui/panels/ui_manager.h"

namespace rail::battle {
namespace {

using engine::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;

// A duel with bullet views, whose world is tilted by 40 degrees.
class ShownDuel : public Duel {
public:
    // The old tilt is already stored when this body changes it, because the initializer of _tilt
    // runs first. The destructor depends on that order to restore the shared setting.
    ShownDuel() {
        // The arrow's motion "fly" moves its bone to (1.5, -0.25) at 0.5 seconds, which the table
        // editing test reads back as a key frame. The motion "rest" has no keys and only adds a
        // second name.
        PackedGame::Install(
            _folder, "Shots/*",
            {
                {"Shots/Arrow.asset", R"({"class": "Engine.SkeletonData", "bones": [{"name": "zero", "parent": ""}],
                "motions": [{"name": "fly", "length": 9, "bones": [{"bone": "zero", "move": "Translate",
                    "keys": [{"time": 0, "value": [0, 0]}, {"time": 0.5, "value": [1.5, -0.25]}]}]}, {"name": "rest"}]})"},
                {"Shots/Comet.prefab", R"({"name": "Comet", "components": [{"class": "Engine.ParticleSystem"},
                {"class": "Engine.ParticleSystemRenderer"}, {"class": "Engine.TrailRenderer"}]})"},
            });
        CBus::Instance().RegManager(Make<LayerManager>());
        CBus::Instance().RegManager(Make<ui::UIManager>());
        Replace<BulletViewFactory>(tables::BulletViewFactory);
        GameSetting::Instance().viewRotation = engine::Quaternion::Euler(40, 0, 0);
    }
    ~ShownDuel() { GameSetting::Instance().viewRotation = _tilt; }

    // Registers a new factory under the table's name, then fetches it back from the bus, which was
    // handed the object. It starts with empty factory data, so its rows are the ones that a test
    // adds.
    template <class Factory>
    FactoryBase& Replace(const TableRows& table) {
        CBus::Instance().RegFactory(table.factory, Make<Factory>(&table));
        FactoryBase& factory = *CBus::Instance().GetFactory(table.factory);
        factory.InitRegProperty();
        factory.SetData(MakeShared<FactoryData>());
        return factory;
    }
    // Writes a bullet row that points at the view row, fires it at the foe and returns its view.
    // The cast is unchecked, so this suits only bullet kinds whose view is a BulletView, and the
    // bullet must have got a view.
    BulletView& Show(std::string_view kind, std::string_view columns, std::int32_t viewId, PointSN from) {
        return static_cast<BulletView&>(*Fire(Row(kind, "bulletViewId={0} {1}", viewId, columns), from, foe).View());
    }

private:
    engine::TempFolder _folder;
    engine::Quaternion _tilt = GameSetting::Instance().viewRotation;
};

// Compares by distance, so the error of all three axes together must stay below 0.01. The value is
// printed because the matcher's own description is empty.
MATCHER_P3(IsNear, x, y, z, "") {
    *result_listener << Format("{0}", arg);
    return engine::Length(arg - Vector3{static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)}) < 0.01f;
}

// This is the transform of the graphic itself. The container around it is checked separately,
// because mirroring is applied there.
engine::Transform& PoseOf(const BulletView& view) { return view.viewObject().GetTransform(); }

// The bullet is at (0.6, 1, -3) after one step. Tilted by 40 degrees, its height of 1 becomes y =
// cos 40 = 0.766 and moves z to -3 + sin 40 = -2.357.
TEST(BulletView, FollowsItsBulletSmoothlyAndEndsItsTrail) {
    ShownDuel duel;
    const std::int32_t id = duel.Row("BulletViewSpine", "resUrl=Shots/Arrow aniName=fly scale=2 sortOrder=Front");
    const std::string columns = Format("speedX_SN=0.6 speedY_SN=0 durationFrame=9 effectID={0}", duel.Effect("smoke"));
    BulletView& view = duel.Show("BulletStraight", columns, id, Metres(0, 1));
    duel.Step();
    EXPECT_THAT(PoseOf(view).Position(), IsNear(0.6, 0.766, -2.357));
    EXPECT_THAT(PoseOf(view).LocalScale(), IsNear(2, 2, 1));
    // The depth used for sorting ignores the tilt: it is the bullet's -3, less 0.5 for
    // sortOrder=Front.
    EXPECT_FLOAT_EQ(view.GetPositionZ(), -3.5f);
    EXPECT_NEAR(view.viewObject().GetComponent<engine::SkeletonAnimation>()->player.Tracks().Current(0)->time, 0.0167,
                1e-4);

    duel.control().SetBulletTimeActive(true);
    // These steps go unmeasured, so that slow motion is well under way before the distances are
    // compared.
    duel.Step(7);
    // A full frame's move of 0.6 is spread over six steps of 0.1. Eight steps in a row cover more
    // than one such frame, so a view that waited and then jumped would fail.
    for (int step = 0; step < 8; ++step) {
        const float before = PoseOf(view).Position().x;
        duel.Step();
        EXPECT_NEAR(PoseOf(view).Position().x - before, 0.1, 1e-4) << step;
    }
    view.Owner()->Recycle();
    EXPECT_FALSE(view.container().IsActiveSelf());
    // Recycling the bullet must also end the effect that its effectID started, or the smoke would
    // stay behind without a bullet.
    EXPECT_EQ(duel.TakeShown(), "smoke\nsmoke ends\n");
    EXPECT_EQ(duel.errors, "");
}

TEST(BulletView, TurnsAndMirrorsWithTheFlightAndIsStraightAgainWhenReused) {
    ShownDuel duel;
    const std::int32_t id = duel.Row("BulletViewSpine", "resUrl=Shots/Arrow aniName=fly isRotate=true isFlip=true");
    // The start lies 4 to the right of the foe and 4 * 0.364 below its height of 1. As 0.364 is
    // the tangent of 20 degrees, the flight goes up and left at 180 - 20 = 160 degrees.
    BulletView& view =
        duel.Show("BulletWithTarget", "speedX_SN=1", id, Metres(9, 1 - 4 * 0.364, -1));  // at 160 degrees
    duel.Step();
    // The container's scale of -1 already points the graphic to the left, so it turns by only 180
    // - 160 = 20 degrees instead of standing on its head.
    EXPECT_THAT(PoseOf(view).LocalEulerAngles(), IsNear(40, 0, 20));
    EXPECT_THAT(view.container().GetTransform().LocalScale(), IsNear(-1, 1, 1));
    EXPECT_THAT(view.container().GetTransform().LocalEulerAngles(), IsNear(0, 10, 0));

    // At a speed of 1 the bullet needs about five steps to reach the foe, so after these nine its
    // view is free for the next bullet.
    duel.Step(9);
    // Values are stored in ten thousandths, so this is a size of 3, which scaleTag=Size picks up
    // below.
    duel.hero->currentAction->actionData->SetValueSN(30000, "Size", NumType::Number, true);
    // An assertion that stops the test, because the checks below say something about reuse only if
    // this is the same view.
    ASSERT_EQ(&duel.Show("BulletWave", "scaleTag=Size", id, Metres(0, 0)), &view);
    EXPECT_THAT(view.container().GetTransform().Right(), IsNear(1, 0, 0));
    EXPECT_THAT(PoseOf(view).LocalEulerAngles(), IsNear(40, 0, 0));
    // The positive x scale shows that the mirroring of the first flight is gone as well as its
    // turn.
    EXPECT_THAT(PoseOf(view).LossyScale(), IsNear(3, 3, 1));
}

TEST(BulletView, ALaserReachesFromItsBulletToItsTarget) {
    ShownDuel duel;
    for (const std::int32_t id : {duel.Row("BulletLaserViewSpine", "resUrl=Shots/Arrow aniName=fly"),
                                  duel.Row("BulletLaserViewPrefab", "resUrl=Shots/Comet")}) {
        for (const double x : {-2.2, 9.0}) {
            const BulletView& view = duel.Show("BulletLaser", "totalFrame=9", id, Metres(x, 1));
            // The local point at 3.6 has to land on the target from either side. From -2.2 the
            // distance is 7.2, a stretch of 2; from 9 it is 4 the other way, a stretch of about
            // 1.11.
            EXPECT_THAT(PoseOf(view).TransformPoint({3.6f, 0, 0}), IsNear(5, 0.766, -2.357));
            // Up keeps leaning with the world, (0, cos 40, sin 40), even for the laser that points
            // left. A plain half turn would leave it upside down.
            EXPECT_THAT(PoseOf(view).Up(), IsNear(0, 0.766, 0.643));
        }
    }
}

TEST(BulletView, TemplatesAndCanvasViewsAreSortedAndScaled) {
    ShownDuel duel;
    const BulletView& far =
        duel.Show("BulletWave", "durationFrame=9", duel.Row("BulletViewPrefab", "resUrl=Shots/Comet sortOrder=Top"),
                  Metres(0, 0, -2));
    // It uses the same view row as the far bullet, so depth alone can make their sorting orders
    // differ.
    const BulletView& near = duel.Show("BulletWave", "durationFrame=9", far.Product::ca().id, Metres(0, 0, -5));
    const BulletView& onTop = duel.Show("BulletWave", "durationFrame=9",
                                        duel.Row("BulletViewPrefab", "resUrl=Shots/Comet isUI=true"), Metres(0, 0));
    // The canvas is created before the coin is fired, because the coin's view is expected to hang
    // below it.
    const engine::GameObject& canvas = engine::GameObject::Create("Canvas");
    const BulletView& coin =
        duel.Show("BulletUI", "duration=4 finalScale=2",
                  duel.Row("BulletViewSpineUI", "resUrl=Shots/Arrow aniName=fly scale=2"), Metres(0, 0));
    duel.Step();
    // The LayerManager is updated by hand, before the sorting orders are read.
    CBus::Instance().Get<LayerManager>().Update();
    const auto order = [](const BulletView& view) {
        return view.viewObject().GetComponent<engine::SortingGroup>()->sortingOrder;
    };
    EXPECT_GT(order(near), order(far));
    EXPECT_EQ(near.viewObject().GetComponentInChildren<engine::ParticleSystemRenderer>()->sortingOrder, order(near));
    EXPECT_EQ(order(onTop), 500);
    EXPECT_EQ(coin.container().GetTransform().Parent(), &canvas.GetTransform());
    // After one of its four frames the bullet has grown a quarter of the way from 1 to finalScale
    // 2, which is 1.25, and the view's own scale doubles that to 2.5.
    EXPECT_THAT(PoseOf(coin).LocalScale(), IsNear(2.5, 2.5, 1));

    // A Ref turns false once its object is destroyed, so this tells destruction apart from mere
    // hiding in a pool.
    const Ref<engine::GameObject> object = &far.container();
    duel.End();
    EXPECT_FALSE(object);
}

TEST(BulletView, MissingGraphicsAreLoggedAndTheBulletStillHits) {
    ShownDuel duel;
    // The cases are a missing skeleton, a missing animation, a missing prefab, a view row of
    // another kind and an id without a row.
    const std::pair<std::int32_t, const char*> cases[] = {
        {duel.Row("BulletViewSpine", "resUrl=Shots/Lost"), "resUrl: \"Shots/Lost\""},
        {duel.Row("BulletViewSpine", "resUrl=Shots/Arrow aniName=swim"), "aniName: \"swim\""},
        {duel.Row("BulletViewPrefab", "resUrl=Shots/Gone"), "resUrl: \"Shots/Gone\""},
        {duel.Row("BulletSuspendView", "resUrl=Shots/Arrow"), "wrong kind"},
        {11399999, "11399999"},
    };
    for (const auto& [view, message] : cases) {
        duel.Fire(duel.Row("BulletWithTarget", "speedX_SN=1 bulletViewId={0}", view), Metres(3, 1), duel.foe);
        // The bullet covers the distance from 3 to the foe at 5 in two steps, just as it would
        // with a view.
        EXPECT_THAT(duel.HitSteps(*duel.foe, 3), ElementsAre(2));
        // The errors are not cleared between cases, so each case looks for a text that the earlier
        // ones don't produce.
        EXPECT_THAT(duel.errors, HasSubstr(message));
    }
}

TEST(BulletSuspendView, HoversWhereItsBulletIs) {
    ShownDuel duel;
    // The bullet hovers at the place its unit's controller gives, so this hero gets a controller
    // with a radius of 2 and a height of 3.
    duel.hero = &duel.AddUnit(
        1, 1, Format("bulletControllerList=[{0}]", duel.Row("BulletControllerFixed", "radius=2 offsetY_SN=3")));
    for (const char* columns :
         {"resUrl=Shots/Arrow aniName=fly sortOrder=Front", "resUrl=Shots/Comet isPrefab=true sortOrder=Front"}) {
        duel.Place(*duel.hero, 1, Direction::right);
        const std::int32_t id =
            duel.Row("BulletSuspend", "isForever=true suspendView={0}", duel.Row("BulletSuspendView", "{0}", columns));
        auto& bullet = static_cast<BulletSuspend&>(duel.Fire(id, Metres(0, 0), nullptr));
        auto& view = static_cast<BulletSuspendView&>(*bullet.suspendView());
        EXPECT_TRUE(view.viewObject().IsActiveSelf());
        // The hero at 1 faces right, so the bullet is at 1 + 2 = 3, whatever point it was fired
        // from. Facing left at 8 it is at 8 - 2 = 6.
        EXPECT_THAT(view.viewObject().GetTransform().Position(), IsNear(3, 3, -3));
        duel.Place(*duel.hero, 8, Direction::left);
        EXPECT_THAT(view.viewObject().GetTransform().Position(), IsNear(6, 3, -3));
        EXPECT_THAT(view.viewObject().GetTransform().Right(), IsNear(-1, 0, 0));
        EXPECT_NEAR(view.GetPositionZ(), -3.5, 1e-4);
        view.SetSortOrder(7);
        EXPECT_EQ(view.GetSortOrder(), 7);
        bullet.Active(false);
        EXPECT_FALSE(view.viewObject().IsActiveSelf());
    }
}

TEST(ScreenPoints, LeadFromTheInterfaceToTheBattlefield) {
    struct Cameras : BattleCamera {
        // Makes a camera that shows halfHeight units above and below its centre. The two cameras
        // differ in place and in size, so a conversion that skips either one gives a wrong result.
        static engine::Camera* Looking(float x, float halfHeight) {
            auto& camera = engine::GameObject::Create("Camera").AddComponent<engine::Camera>();
            camera.orthographic = true;
            camera.orthographicSize = halfHeight;
            camera.GetTransform().SetPosition({x, 0, -10});
            return &camera;
        }
        engine::Camera* mainCamera() const override { return field; }
        engine::Camera* uiCamera() const override { return ui; }

        engine::Camera* field = Looking(20, 10);
        engine::Camera* ui = Looking(-100, 5);
    };
    Duel duel;
    CBus::Instance().RegManager(Make<Cameras>());
    // The peers are bound again after the registration, so that Peers() returns the new cameras.
    BattlePeers::Bind(CBus::Instance());
    ActionData& data = *duel.hero->currentAction->actionData;
    data.SetCardViewPos(-99, -2, 0);
    // The point is 1 right of the interface camera's centre at -100 and 2 below it. The field
    // camera shows twice as much, so this becomes 20 + 2 = 22 and -4.
    EXPECT_THAT((Vector3{data.cardViewPos.x, data.cardViewPos.y, 0}), IsNear(22, -4, 0));

    // The position is given in pixels: half the width and the full height are the top middle of
    // the interface camera, which is x = -100 and y = 5.
    const std::int32_t toTopMiddle =
        duel.Row("BulletUI", "useSpecifiedPos=true specifiedPosX_SN={0} specifiedPosY_SN={1}",
                 Peers().camera->uiCamera()->PixelWidth() / 2, Peers().camera->uiCamera()->PixelHeight());
    const BulletBase& bullet = duel.Fire(toTopMiddle, Metres(0, 5, 0), nullptr);
    duel.Step();
    EXPECT_THAT(bullet.position.ExchangeToVector3(), IsNear(-100, 5, 0));
}

TEST(TableEditing, KeepsSecondsAndFramesInStepAndReadsSkeletons) {
    ShownDuel duel;
    const std::int32_t states[] = {duel.Row("UnitState", "totalFrame=30"), duel.Row("UnitState", "totalFrame=12")};
    const std::int32_t figure = duel.Row("UnitViewSpine", "resDir=Shots/Arrow");
    const XmlDocument document(
        Format("<row><totalFrame>30</totalFrame><triggerTime_SN>2500</triggerTime_SN><activeFrame>90</activeFrame>"
               "<viewId>{0}</viewId><aniName>fly</aniName><resUrl>Shots/Arrow</resUrl><stateIdList><_item><stateId>{1}"
               "</stateId></_item><_item><stateId>x</stateId></_item><_item><stateId>{2}</stateId></_item></"
               "stateIdList></row>",
               figure, states[0], states[1]),
        "row");
    const XmlElement row = document.Root();
    // Finds a column by its name or by its description, as some columns are asked for by their
    // label. The column must exist, because the result of the search is dereferenced unchecked.
    const auto column = [](const FactoryBase& factory, std::string_view name) -> const ModPropertyVO& {
        return **std::ranges::find_if(
            factory.GetMod(factory.ModNames()[0])->propertyList,
            [&](const ModPropertyVO* found) { return found->name == name || found->des == name; });
    };
    // Runs a column's edit callback on the shared row and returns what stands in another column
    // afterwards. The row keeps the changes, so later checks see them.
    const auto edited = [&](auto factory, std::string_view name, std::string_view result) {
        factory->InitRegProperty();
        column(*factory, name).onEdit(row);
        return row.Child(result).InnerText();
    };
    const auto stateFactory = [] { return Make<UnitStateFactory>(&tables::UnitStateFactory); };
    // A frame lasts 0.0167 seconds.
    EXPECT_EQ(edited(stateFactory(), "totalFrame", "aniTime_SN"), "5009");
    EXPECT_EQ(edited(stateFactory(), "triggerTime_SN", "triggerFrame"), "15");
    EXPECT_EQ(edited(Make<ControllerFactory>(&tables::ControllerFactory), "activeFrame", "activeTime"), "1.503");
    // Adds up the frames of the listed states, 30 + 12 = 42, and passes over the entry whose id is
    // not a number.
    EXPECT_EQ(edited(Make<UnitActionFactory>(&tables::UnitActionFactory), "计算总时间", "cdFrame"), "42");

    // Called for what it writes: it fills keyFrameList from the skeleton's motion.
    edited(stateFactory(), "保存关键帧", "keyFrameList");
    const XmlElement secondKey = row.Child("keyFrameList").FirstChild().Next();
    // The second key is the one at 0.5 seconds, which is frame 30, with its values 1.5 and -0.25
    // in ten thousandths.
    EXPECT_EQ(column(*Peers().stateFactory, "keyFrameList").showArrayCallBack(secondKey), "frame:30 x:15000  y:-2500");
    // The second entry holds "x" as its id, and its description is empty instead of an error.
    EXPECT_EQ(
        column(*Peers().actionFactory, "stateIdList").showArrayCallBack(row.Child("stateIdList").FirstChild().Next()),
        "");
    EXPECT_THAT(UnitStateFactory::EnumCallBack(row), ElementsAre("fly", "rest"));
    EXPECT_THAT(column(*CBus::Instance().GetFactory("BulletViewFactory"), "aniName").enumOption(row),
                ElementsAre("fly", "rest"));
}

}  // namespace
}  // namespace rail::battle
