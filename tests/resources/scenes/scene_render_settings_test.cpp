/*
 * Checks how lighting records are kept by scene name, stored in files, reached by scripts and
 * handed to the engine. The Scene helper builds a record, SaveSettings puts it into a list, and
 * GetSettings finds it again by name. The file tests pass records through bytes or a temporary
 * folder, while the script tests go through the class description. The last test calls Apply and
 * reads the engine's global render settings.
 */
#include "resources/scenes/scene_render_settings.h"

#include <gtest/gtest.h>

#include "base/registry/class.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/testing/headless_app.h"
#include "framework/io/utils_binary_file.h"

namespace rail {
namespace {

// Records built here share one path and differ by name and fog density. The densities used, such
// as 0.125 and 0.25, are exact in binary, so the tests can compare floats for equality.
SceneRenderSettingsData Scene(const char* name, float fogDensity = 0) {
    SceneRenderSettingsData scene;
    scene.sceneName = name;
    scene.scenePath = "Scene/Main.scene";
    scene.fogSettings.density = fogDensity;
    return scene;
}

class SceneRenderSettingsTest : public testing::Test {
protected:
    engine::HeadlessApp _app;
    SceneRenderSettingsList _scenes;
};

TEST_F(SceneRenderSettingsTest, KeepsOneRecordForEachScene) {
    EXPECT_FALSE(_scenes.SaveSettings(Scene("")));
    for (const char* name : {"Main", "Battle", "Home"}) EXPECT_TRUE(_scenes.SaveSettings(Scene(name)));
    // The list is sorted by name: Main, Battle, Home becomes Battle, Home, Main, which puts Home
    // at index 1.
    EXPECT_EQ(_scenes.list[0].sceneName, "Battle");
    const SceneRenderSettingsData* home = &_scenes.list[1];
    EXPECT_TRUE(_scenes.SaveSettings(Scene("Home", 0.5f)));
    // Saving a known name overwrites the record where it lies, so a pointer taken before the save
    // still finds it and sees the new density.
    EXPECT_EQ(_scenes.GetSettings("Home", false), home);
    EXPECT_EQ(home->fogSettings.density, 0.5f);
    EXPECT_TRUE(home->Dirty());
}

TEST_F(SceneRenderSettingsTest, ReportsAMissingSceneWhenItMatters) {
    GameSetting::Instance().logSwitch_hotfix = true;
    int lines = 0;
    const auto log = engine::Log::Subscribe([&](const engine::LogLine&) { ++lines; });
    _scenes.SaveSettings(Scene("Main"));
    // Names are case-sensitive. A true second argument suppresses the log line and an empty name
    // is not reported, so the count stays 0 until a non-empty name is missed with false.
    EXPECT_EQ(_scenes.GetSettings("main", true), nullptr);
    EXPECT_EQ(_scenes.GetSettings("", false), nullptr);
    EXPECT_EQ(lines, 0);
    EXPECT_EQ(_scenes.GetSettings("main", false), nullptr);
    EXPECT_EQ(lines, 1);
}

TEST_F(SceneRenderSettingsTest, BinaryRecordsHaveTheSizeThatFilesExpect) {
    // An empty list is written as no bytes at all, not as a count of zero.
    EXPECT_EQ(UtilsBinaryFile::ToBytes(_scenes), "");
    _scenes.list = {Scene("Main"), Scene("Main"), Scene("")};
    _scenes.list[2].scenePath = nullptr;
    const String bytes = UtilsBinaryFile::ToBytes(_scenes);
    // The sum is 4 + 435 + 44 + 26 = 509. Main has 4 characters and Scene/Main.scene has 16, and
    // each takes one byte more when written.
    EXPECT_EQ(bytes.Size(), 4 + 3 * 145 + 2 * (5u + 17u) + 2 * 13u);
    SceneRenderSettingsList read;
    UtilsBinaryFile::FromBytes(bytes, read);
    EXPECT_EQ(read.Count(), 1);  // the duplicate and the unnamed entry are dropped
    EXPECT_TRUE(IsSameData(read.list[0], _scenes.list[0]));
    UtilsBinaryFile::FromBytes("", read);
    EXPECT_EQ(read.Count(), 0);
}

// A hot update usually changes the lighting of existing scenes.
TEST_F(SceneRenderSettingsTest, AnImportUpdatesAnExistingScene) {
    const engine::TempFolder folder;
    SceneRenderSettings packaged, update;
    packaged.SaveSettings(Scene("Main"));
    update.SaveSettings(Scene("Main", 0.25f));
    update.Export(SAsset::O::ExportBinary, folder.path);
    packaged.Import(SAsset::O::ImportBinary, folder.path);
    EXPECT_EQ(packaged.GetSettings("Main")->fogSettings.density, 0.25f);
}

TEST_F(SceneRenderSettingsTest, ScriptsAccessLightingThroughFlatProperties) {
    SceneRenderSettingsData scene = Scene("Main", 0.25f);
    const Field& density = *scene.Rows().described->FindField("FogDensity");
    EXPECT_EQ(density.Get(&scene), Value(0.25f));
    density.Set(&scene, 0.5f);
    EXPECT_EQ(scene.fogSettings.density, 0.5f);
    EXPECT_EQ(scene.ToString().View().find("FogDensity"), std::string_view::npos) << "files have it once";
}

TEST_F(SceneRenderSettingsTest, ScriptsChangeACopyAndSaveIt) {
    SceneRenderSettings scenes;
    scenes.SaveSettings(Scene("Main"));
    const Class& type = scenes.GetClass();
    const Value copy = type.Call(&scenes, "GetSettings", std::vector<Value>{"Main"});
    copy.GetObject()->GetClass().FindField("HaloStrength")->Set(SelfOf(copy), 0.5f);
    // Scripts get a copy from GetSettings, so the list keeps 0 until SaveSettings is given the
    // changed copy. The C++ call returns a pointer into the list instead.
    EXPECT_EQ(scenes.GetSettings("Main")->haloStrength, 0);
    type.Call(&scenes, "SaveSettings", std::vector<Value>{copy});
    EXPECT_EQ(scenes.GetSettings("Main")->haloStrength, 0.5f);
    EXPECT_TRUE(type.Call(&scenes, "GetSettings", std::vector<Value>{"Nowhere", true}).IsNull());
}

TEST_F(SceneRenderSettingsTest, LightsTheScene) {
    SceneRenderSettingsData scene = Scene("Main", 0.125f);
    scene.fogSettings.fog = true;
    scene.ambientSettings.mode = engine::AmbientMode::Flat;
    scene.ambientSettings.light = {1, 0.5f, 0};
    scene.Apply();
    const engine::RenderSettings& drawn = engine::RenderSettings::Get();
    EXPECT_TRUE(drawn.fog);
    EXPECT_EQ(drawn.fogDensity, 0.125f);
    EXPECT_EQ(drawn.ambientMode, engine::AmbientMode::Flat);
    EXPECT_EQ(drawn.ambientLight, engine::Color(1, 0.5f, 0));
}

}  // namespace
}  // namespace rail
