/*
 * Applies road sections by id and checks what they do to the render settings, the effect objects,
 * the weather and the held resources. SetSpline asks for a section, which takes effect while the
 * active scene is the train map; CrunkLoad and SetMapEffectValue bring in effect roots that the
 * section then tints, hides or shows. The fixture builds a world with two sections, plains with
 * many settings and marsh with little more than a sky, so a switch from one to the other shows
 * what is taken back.
 */
#include <gtest/gtest.h>

#include "core/settings/game_setting.h"
#include "engine/particles/particle_system.h"
#include "engine/render/light.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/render_settings.h"
#include "tests/train/train_world.h"
#include "train/cameras/train_camera_manager.h"
#include "train/environment/train_envir_param_manager.h"
#include "train/scenery/home_scene_manager.h"
#include "train/world/train_manager.h"

namespace rail::train {
namespace {

using engine::Color;
using engine::GameObject;

constexpr int plains = 90500001, marsh = 90500002;

class RoadSections : public testing::Test {
protected:
    RoadSections() {
        // Both sections list the rain, but marsh gives no weatherRateSN and the tests expect no
        // rain there. Colours are given as bytes: 255,51,0 becomes 1, 0.2, 0 because 51 / 255 =
        // 0.2.
        world.Table("TrainRoadMsgFactory", tables::TrainRoadMsgFactory, R"(
            <item id="90500001" idCN="plains"><mod>TrainRoadMsgCA</mod>
                <skyBoxPath>Plains/Sky</skyBoxPath><sceneObjectPath>Plains/Sun</sceneObjectPath>
                <skyColorStr>255,51,0</skyColorStr><waterColorFarStr>0,255,0</waterColorFarStr>
                <fogEnable>true</fogEnable><fogColor>#0000FF</fogColor><fogMode>Exponential</fogMode>
                <enableRainbow>true</enableRainbow><rainbowDistance>100</rainbowDistance><rainbowAngle>30</rainbowAngle>
                <effectList><_item><parentName>Mist</parentName><colorStr>255,0,0</colorStr><alphaStr>255</alphaStr></_item></effectList>
                <inactiveList><_item><effectUrl>Flies</effectUrl></_item></inactiveList>
                <weatherRateSN>10000</weatherRateSN><weatherList><_item><weatherId>50000001</weatherId></_item></weatherList></item>
            <item id="90500002" idCN="marsh"><mod>TrainRoadMsgCA</mod><skyBoxPath>Marsh/Sky</skyBoxPath>
                <weatherList><_item><weatherId>50000001</weatherId></_item></weatherList></item>)");
        world.Table("WeatherFactory", tables::WeatherFactory,
                    R"(<item id="50000001" idCN="rain"><mod>大世界天气</mod><resUrl>Weather/Rain</resUrl></item>)");
        // A new section applies the player's graphics settings again.
        world.Table("ConfigFactory", tables::ConfigFactory,
                    R"(<item id="99900012" idCN="quality"><mod>设置相关</mod></item>)");
        world.Add<TrainManager>();
        world.Add<TrainCameraManager>().AddCamera(enCameraType::World, camera.Owner());
        // A section is held back until the active scene has this name.
        map.name = TrainScenes::TRAIN_MAP_SCENE_NAME();
    }

    // An effect root with a mist, flies and a rainbow 25 units from the camera.
    engine::Transform& AddEffectRoot() {
        GameObject& root = world.Place("MapEffect");
        world.Place("Cloud", {}, &world.Place("Mist", {}, &root)).AddComponent<engine::ParticleSystemRenderer>();
        world.Place("Flies", {}, &root);
        world.Place("caihong_RSS", {10, 900, 25}, &root).AddComponent<engine::MeshRenderer>();
        return root.GetTransform();
    }
    // Reads the property block of the node's own renderer, so the node must have one. Mist has
    // none, which is why the tests ask for Mist/Cloud.
    static Color Tint(const engine::Transform* node) {
        return node->GetComponent<engine::Renderer>()->GetPropertyBlock().GetColor("_Color0");
    }

    // Declared first because rig, camera and environment are made from it, and members are built
    // in the order of their declaration.
    TrainWorld world{
        {{"Plains/Sky.mat", "{}"},
         {"Marsh/Sky.mat", "{}"},
         {"Plains/Sun.prefab", R"({"components": [{"class": "Engine.Light"}, {"class": "Engine.HeightFog"}]})"},
         {"Weather/Rain.prefab", R"({"name": "Rain"})"},
         {"Spill/Oil.prefab", R"({"components": [{"class": "Engine.ParticleSystemRenderer"}]})"}}};
    engine::Scene& map = engine::SceneManager::Get().ActiveScene();
    GameObject& rig = world.Place("Rig");
    engine::Camera& camera = world.Place("Camera", {}, &rig).AddComponent<engine::Camera>();
    TrainEnvirParamManager& environment = world.Add<TrainEnvirParamManager>();
    const engine::RenderSettings& look = engine::RenderSettings::Get();
};

TEST_F(RoadSections, EachSectionReplacesTheLastOnesLook) {
    const engine::Transform& effects = AddEffectRoot();
    environment.SetSpline(plains);
    EXPECT_EQ(look.ambientSkyColor, Color(1, 0.2f, 0));
    EXPECT_EQ(look.fogColor, Color::blue);
    EXPECT_EQ(look.fogMode, engine::FogMode::Exponential);
    EXPECT_EQ(Tint(effects.Find("Mist/Cloud")), Color::red);
    EXPECT_FALSE(effects.Find("Flies")->Owner().IsActiveSelf());
    EXPECT_NE(rig.GetTransform().Find("Rain(Clone)"), nullptr);
    // This handle is kept past the change of section, where it must turn false because the object
    // has been destroyed.
    const Ref<GameObject> sun = environment.go_sceneObj;
    EXPECT_EQ(sun->GetComponent<engine::HeightFog>()->camera, &camera);
    environment.SetLightShadow(1);
    EXPECT_EQ(sun->GetComponent<engine::Light>()->shadows, engine::LightShadows::Hard);

    environment.SetSpline(plains);
    EXPECT_EQ(environment.go_sceneObj, sun) << "the same section isn't loaded again";
    const auto sky = look.skybox;
    environment.SetSpline(marsh);
    world.app.Frame();
    EXPECT_NE(look.skybox, sky);
    EXPECT_FALSE(look.fog);
    EXPECT_EQ(look.fogColor, Color::blue);
    EXPECT_TRUE(effects.Find("Flies")->Owner().IsActiveSelf());
    // The child that is left is the camera, which was placed under the rig; the rain clone is
    // gone.
    EXPECT_EQ(rig.GetTransform().ChildCount(), 1);
    EXPECT_FALSE(sun || world.Holds("plains") || world.Holds("weather"));
}

TEST_F(RoadSections, LoadedTerrainFollowsTheSection) {
    auto& scenes = engine::SceneManager::Get();
    scenes.AddScene("Terrain", [](engine::Scene&) {});
    engine::Scene& terrain = *scenes.LoadScene("Terrain", engine::LoadMode::Additive);
    const engine::Transform& effects = AddEffectRoot();
    scenes.MoveToScene(effects.Owner(), terrain);
    environment.SetSpline(marsh);
    environment.CrunkLoad(terrain);
    environment.SetSpline(plains);
    EXPECT_EQ(Tint(effects.Find("Mist/Cloud")), Color::red);
    EXPECT_FALSE(effects.Find("Flies")->Owner().IsActiveSelf());
    EXPECT_TRUE(effects.Find("caihong_RSS")->Owner().IsActiveSelf());
    environment.SetSpline(marsh);
    EXPECT_TRUE(effects.Find("Flies")->Owner().IsActiveSelf());
    EXPECT_FALSE(effects.Find("caihong_RSS")->Owner().IsActiveSelf());
}

TEST_F(RoadSections, TheHomeShowsASectionsSkyAndFog) {
    auto& outside = world.Add<HomeSceneManager>();
    outside.LoadOutSceneEffect(plains);
    EXPECT_TRUE(look.skybox && look.fog && world.Holds("plains"));
    outside.LoadOutSceneEffect(0);
    EXPECT_FALSE(world.Holds("plains"));
}

TEST_F(RoadSections, ClearingReleasesEverything) {
    environment.SetSpline(plains);
    environment.Clear();
    EXPECT_FALSE(world.Holds("plains") || world.Holds("weather"));
}

TEST_F(RoadSections, ASectionWaitsForTheMapAndAnUnknownOneFailsOnce) {
    // The known id comes first so that the second round can show the unknown one leaving
    // lastPathID as it was. The first step of a round runs under another scene name, where the
    // request must stay in nextSpline; the second runs under the map's own name.
    for (const int id : {plains, 90500009}) {
        const String mapName = std::exchange(map.name, "Home");
        environment.SetSpline(id);
        world.app.Step();
        EXPECT_EQ(environment.nextSpline, id);
        map.name = mapName;
        world.app.Step();
        EXPECT_EQ(environment.lastPathID, plains);
    }
    EXPECT_TRUE(world.Said("TrainEnvirParamManager::找不到[车道信息::90500009]，可能部分工厂的XML需要更新"));
    // The message must not come again on the next step: a failed request is dropped rather than
    // tried on every step.
    world.said.clear();
    world.app.Step();
    EXPECT_EQ(world.said, "");
}

TEST_F(RoadSections, WhatLoadsBeforeTheFirstSectionIsTintedWithIt) {
    engine::Transform& chunkEffects = AddEffectRoot();
    chunkEffects.Owner().name = "InAChunk";
    environment.SetMapEffectValue(&chunkEffects.Owner());
    auto& effects = world.Add<TrainEffectManager>();
    // No section is set when the oil loads, so it has to be remembered and tinted by the later
    // SetSpline. Its path names Mist, the parentName that plains colours red.
    const auto oil =
        effects.AddEffect("Spill/Oil", "MapEffect/Mist", {}, 10, [&](auto* data) { environment.SetEffectColor(data); });
    effects.LoadEffect(*oil);
    environment.SetSpline(plains);
    EXPECT_EQ(Tint(chunkEffects.Find("Mist/Cloud")), Color::red);
    EXPECT_EQ(Tint(&oil->go->GetTransform()), Color::red);

    effects.Clear();
    EXPECT_FALSE(world.Holds("spill"));
    effects.AddEffect("Spill/Oil", "", {}, 10, {});
    // Removal must go by the object and not by the id, or the old oil would take the new one with
    // it.
    effects.RemoveEffect(*oil);
    EXPECT_EQ(effects.Count(), 1u) << "the new effect has the old one's id";
}

TEST_F(RoadSections, TheRainbowShowsToANearCameraThatLooksAcrossIt) {
    environment.SetSpline(plains);
    const engine::Transform* rainbow = AddEffectRoot().Find("caihong_RSS");
    environment.CrunkLoad(map);
    // Each row starts from what the row before left, so their order counts. The rainbow stands at
    // (10, 900, 25); its height can't count towards the rainbowDistance of 100, or it would never
    // show. At z 125 it is 100 away along z and hides, and on coming back it starts again at alpha
    // 0. Yaw 90 gives 0.75; 105 is off by 15, half of the rainbowAngle of 30, and gives half of
    // that, 0.375. Further round, the last alpha stays.
    const struct {
        float z, yaw;
        bool isShown;
        float alpha;
    } moves[] = {{0, 0, true, 0},        {0, 90, true, 0.75f},      {0, 105, true, 0.375f}, {0, 107, true, 0.375f},
                 {0, 180, true, 0.375f}, {125, 180, false, 0.375f}, {0, 180, true, 0}};
    for (const auto& move : moves) {
        camera.GetTransform().SetPosition({0, 0, move.z});
        camera.GetTransform().SetEulerAngles({0, move.yaw, 0});
        world.app.Step();
        EXPECT_EQ(rainbow->Owner().IsActiveSelf(), move.isShown) << &move - moves;
        EXPECT_NEAR(Tint(rainbow).a, move.alpha, 1e-3) << &move - moves;
    }
}

}  // namespace
}  // namespace rail::train
