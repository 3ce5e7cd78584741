/*
 * Puts the look of a road section on the train map and takes the previous one off. SetSpline finds
 * the section record, or keeps the id in nextSpline until the map is the active scene, when Update
 * tries it again. SetCA then stores the record in curCA and serves the effects that were waiting
 * for it, Unload lets go of the old assets, and Apply loads the new ones. Effects that arrive
 * later read curCA themselves. Tinted renderers and closed effects are remembered in lists, so
 * that they can be put back.
 */
#include "train/environment/train_envir_param_manager.h"

#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "core/util/util.h"
#include "data/framework/find_record.h"
#include "engine/log/log.h"
#include "engine/particles/particle_system.h"
#include "engine/render/light.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/render_settings.h"
#include "engine/scene/layers.h"
#include "engine/spline/spline_follower.h"
#include "records/road_effect_fvo.h"
#include "records/road_inactive_fvo.h"
#include "resources/effects/vj_uber.h"
#include "resources/loading/held_assets.h"
#include "resources/lod/display_manager.h"
#include "resources/scenes/render_settings_util.h"
#include "train/cameras/train_camera_manager.h"
#include "train/scenery/time_line.h"
#include "train/world/player_train.h"

namespace rail::train {

using engine::GameObject;
using engine::Log;
using engine::RenderSettings;

namespace {

constexpr std::string_view effectRootName = "MapEffect";

bool IsTrainMapActive() {
    return engine::SceneManager::Get().ActiveScene().name == TrainScenes::TRAIN_MAP_SCENE_NAME();
}

engine::Color ColorOfBytes(std::int32_t r, std::int32_t g, std::int32_t b) {
    // The cast comes before the division, since whole numbers would give 0 for everything below
    // 255. With it, 51 becomes 0.2.
    return {static_cast<float>(r) / 255, static_cast<float>(g) / 255, static_cast<float>(b) / 255};
}

}  // namespace

void ApplySectionFog(const TrainRoadMsgCA& section) {
    RenderSettings& settings = RenderSettings::Get();
    settings.fog = section.fogEnable;
    // With fog off, the colour, density and mode keep the values of an earlier section.
    if (!settings.fog) return;
    settings.fogColor = engine::Color::ParseHtml(section.fogColor).value_or(engine::Color::white);
    settings.fogDensity = static_cast<float>(section.fogDensity);
    const engine::FogMode mode = RenderSettingsUtil::GetFogModeFromStr(section.fogMode);
    // A result of Linear counts only if the record spells exactly that. Other text that parses to
    // Linear is taken as unknown.
    if (mode != engine::FogMode::Linear || section.fogMode == "Linear") settings.fogMode = mode;
}

void TrainEnvirParamManager::InitParams() {
    HOT_PATCH(TrainEnvirParamManager, InitParams);
    OEF::Instance().Add(*this, {"TrainEnvirParamManager.Update", [this] { Update(); }});
}

void TrainEnvirParamManager::Clear() {
    HOT_PATCH(TrainEnvirParamManager, Clear);
    ManagerBase::Clear();
    ClearRoadEffectList();
    _rainbowController.Clear();
    _closedEffectList.clear();
    waitCAMapEffectList.clear();
    Unload();
}

void TrainEnvirParamManager::SetSpline(std::int32_t id) {
    HOT_PATCH(TrainEnvirParamManager, SetSpline, id);
    if (id < 1) return;
    if (!IsTrainMapActive()) {
        // A later request overwrites this one, so only the last section asked for is applied once
        // the map is active.
        nextSpline = id;
        return;
    }
    // Reset before the lookup that can throw. Otherwise Update would find the same unknown id
    // again on its next run and throw each time.
    nextSpline = 0;
    const engine::SplineFollower* coach = FrontCoachFollower();
    const Object* track = coach == nullptr ? nullptr : coach->GetSpline();
    // The same id is applied again if the front coach now follows another spline object. Without a
    // coach there is nothing to compare, and the id alone decides.
    if (id == lastPathID && (coach == nullptr || spline == track)) return;

    Log::Info(Format("TrainEnvirParamManager::正在加载{0}", id));
    auto* section = FindCA<TrainRoadMsgCA>(*_cbus->GetFactory("TrainRoadMsgFactory"), id);
    if (section == nullptr) {
        throw ArgumentException(Format("TrainEnvirParamManager::找不到[车道信息::{0}]，可能部分工厂的XML需要更新", id));
    }
    // Runs before the camera is checked, so waiting effects get their look even if the rest of the
    // section can't be applied yet.
    SetCA(*section);
    GameObject* camera = _cbus->Get<TrainCameraManager>().GetCameraObj(enCameraType::World);
    if (camera == nullptr) return;
    Log::Info("TrainEnvirParamManager/SetSpline::切换路段成功");
    // Must come before the next lines: it resets lastPathID, and it releases the stored paths that
    // Apply is about to overwrite.
    Unload();
    lastPathID = id;
    spline = track;
    Apply(*section, *camera);
}

void TrainEnvirParamManager::Update() {
    HOT_PATCH(TrainEnvirParamManager, Update);
    // A waiting section goes first. While there is one, the skybox isn't looked at.
    if (nextSpline != 0) {
        if (IsTrainMapActive()) SetSpline(nextSpline);
    } else if (lastPathID != 0 && !RenderSettings::Get().skybox) {
        SetSpline(lastPathID);
    }
}

void TrainEnvirParamManager::Apply(TrainRoadMsgCA& ca, GameObject& camera) {
    LoadProfile(ca.processPath, camera);
    LoadScenery(ca.sceneObjectPath, camera);
    LoadSky(ca);
    ApplySectionFog(ca);
    TimeLine::KeepLooksInFront();
    ApplyToEffects(ca);
    if (const GameObject* water = Util::Find(engine::SceneManager::Get().ActiveScene(), "Base")) {
        SetWaterColorFar(ca, *water);
    }
    // The weather hangs from the camera's parent, so it moves with whatever carries the camera.
    _weatherController.CreateWeather(ca, camera.GetTransform().Parent());
    GameSetting::Instance().LoadPlayerSetting();
}

void TrainEnvirParamManager::ApplyToEffects(TrainRoadMsgCA& ca) {
    bool isFirst = true;
    for (const auto& scene : engine::SceneManager::Get().Scenes()) {  // the map's, and those of loaded terrain
        const GameObject* effects = Util::Find(*scene, effectRootName);
        if (effects == nullptr) continue;
        SetRoadEffects(ca, *effects);
        // Only the first scene that has an effect root may reopen the closed effects. If the
        // second did so too, it would switch on again what the first has just closed. Scenes
        // without a root don't use up the flag, because the loop skips them earlier.
        std::exchange(isFirst, false) ? CloseEffects(ca, *effects) : CloseMoreEffects(ca, *effects);
    }
    // No root is passed, so the new section's values go to the rainbow that SetMapEffectValue
    // found earlier, if there is one.
    _rainbowController.InitParams(ca, nullptr);
}

void TrainEnvirParamManager::LoadProfile(const String& path, const GameObject& camera) {
    auto* effect = camera.GetComponent<VJUBer>();
    if (effect == nullptr || path.IsNullOrEmpty()) return;
    // Stored before the load, so that Unload also hands back a path whose load failed.
    processPath = path;
    if (const auto profile = LoadAsset<engine::PostProfile>(path, *this)) {
        effect->SetProfile(profile);
    } else {
        Log::Error("后处理路径不对：" + path.Str());
    }
}

void TrainEnvirParamManager::LoadScenery(const String& path, const GameObject& camera) {
    auto* lens = camera.GetComponent<engine::Camera>();
    if (lens == nullptr) return;
    sceneObjPath = path;
    go_sceneObj = TrySpawn(path, *this);
    if (!go_sceneObj) return;
    if (auto* fog = go_sceneObj->GetComponentInChildren<engine::HeightFog>()) {
        fog->camera = lens;
        fog->Owner().layer = engine::Layers::Find("OpaqueEffect");
    }
    // The new scenery brings its own light, so the player's shadow quality has to be set again. It
    // must follow the spawn, because SetLightShadow looks for the light in go_sceneObj.
    SetLightShadow(GameSetting::Instance().currentVisualShadow);
}

void TrainEnvirParamManager::LoadSky(const TrainRoadMsgCA& ca) {
    RenderSettings& settings = RenderSettings::Get();
    settings.ambientSkyColor = ColorOfBytes(ca.SkyColor_R, ca.SkyColor_G, ca.SkyColor_B);
    settings.ambientEquatorColor = ColorOfBytes(ca.EquatorColor_R, ca.EquatorColor_G, ca.EquatorColor_B);
    settings.ambientGroundColor = ColorOfBytes(ca.GroundColor_R, ca.GroundColor_G, ca.GroundColor_B);
    settings.reflectionIntensity = static_cast<float>(ca.intensityMultiplie);
    skyBoxPath = ca.skyBoxPath;
    // If the material can't be loaded, the current skybox stays. The reflection below follows the
    // same rule.
    if (const auto sky = LoadAsset<engine::Material>(skyBoxPath, *this)) settings.skybox = sky;
    cubeMapPath = ca.cubeMapPath;
    if (const auto reflection = LoadAsset<engine::Texture>(cubeMapPath, *this)) {
        RenderSettingsHelper::SetCustomReflectionCubemap(reflection);
    }
}

void TrainEnvirParamManager::Unload() {
    // Each path and the scenery object are emptied as they are read, so a second call finds
    // nothing of the first. curCA is kept, and effects that load afterwards still take their look
    // from it. The id is reset at the end so that SetSpline doesn't skip the same section next
    // time.
    HOT_PATCH(TrainEnvirParamManager, Unload);
    ReleaseTemplate(std::exchange(sceneObjPath, {}), *this);
    for (String* path : {&skyBoxPath, &cubeMapPath, &processPath}) ReleaseAsset(std::exchange(*path, {}), *this);
    GameObject::Destroy(std::exchange(go_sceneObj, nullptr).Get());
    _weatherController.Clear();
    lastPathID = 0;
}

void TrainEnvirParamManager::SetLightShadow(int quality) {
    HOT_PATCH(TrainEnvirParamManager, SetLightShadow, quality);
    if (auto* light = go_sceneObj ? go_sceneObj->GetComponentInChildren<engine::Light>() : nullptr) {
        // Quality 0 means no shadows, and any other value gives hard ones.
        light->shadows = quality == 0 ? engine::LightShadows::None : engine::LightShadows::Hard;
    }
}

void TrainEnvirParamManager::SetCA(TrainRoadMsgCA& ca) {
    HOT_PATCH(TrainEnvirParamManager, SetCA, ca);
    // Must be set before the lists are walked. Without it, both methods below would find no
    // section and put their effects back in the queue.
    curCA = ca;
    for (const auto& effect : std::exchange(_onCACallbackList, {})) SetEffectColor(effect.Get());
    for (const auto& root : std::exchange(waitCAMapEffectList, {})) SetMapEffectValue(root.Get());
}

void TrainEnvirParamManager::CrunkLoad(const engine::Scene& s) {
    HOT_PATCH(TrainEnvirParamManager, CrunkLoad, s);
    // A scene without an effect root gives null, which SetMapEffectValue ignores.
    SetMapEffectValue(Util::Find(s, effectRootName));
}

void TrainEnvirParamManager::SetEffectColor(TrainEffectData* data) {
    HOT_PATCH(TrainEnvirParamManager, SetEffectColor, data);
    if (data == nullptr || !data->go) return;
    if (!curCA) {
        // Drops entries whose effect is gone, and this effect's own earlier entry, so that it
        // waits only once however often it loads.
        std::erase_if(_onCACallbackList, [&](const auto& waiting) { return !waiting || waiting == data; });
        _onCACallbackList.emplace_back(data);
        return;
    }
    const std::string_view path = data->fatherName;
    // Takes the last part of the path: "a/b" gives "b". Without a slash, rfind returns npos, and
    // adding 1 wraps it to 0, so the whole name is used.
    const std::string_view group = path.substr(path.rfind('/') + 1);
    // The loop doesn't stop at a match, so with two entries for one group the later colour wins.
    for (const RoadEffectFVO& color : curCA->effectList) {
        if (color.parentName == group) Tint(*data->go, color);
    }
}

void TrainEnvirParamManager::SetMapEffectValue(GameObject* root) {
    HOT_PATCH(TrainEnvirParamManager, SetMapEffectValue, root);
    if (root == nullptr) return;
    if (!curCA) {
        std::erase(waitCAMapEffectList, nullptr);
        waitCAMapEffectList.emplace_back(root);
        return;
    }
    SetRoadEffects(*curCA, *root);
    CloseEffects(*curCA, *root);
    _rainbowController.InitParams(*curCA, &root->GetTransform());
}

void TrainEnvirParamManager::SetRoadEffects(const TrainRoadMsgCA& ca, const GameObject& root) {
    HOT_PATCH(TrainEnvirParamManager, SetRoadEffects, ca, root);
    for (const RoadEffectFVO& color : ca.effectList) {
        const engine::Transform* group = root.GetTransform().Find(color.parentName);
        // Only the direct children of a group are tinted. A group that this root doesn't have ends
        // the loop at once.
        for (int i = 0; group != nullptr && i < group->ChildCount(); ++i) Tint(group->GetChild(i).Owner(), color);
    }
}

void TrainEnvirParamManager::Tint(const GameObject& effect, const RoadEffectFVO& color) {
    auto* renderer = effect.GetComponent<engine::ParticleSystemRenderer>();
    if (renderer == nullptr) return;
    // Has to be read before the new block is set. An empty block means that the renderer isn't in
    // _tinted yet, so each one is listed once even if several sections tint it.
    const bool isNew = renderer->GetPropertyBlock().IsEmpty();
    engine::PropertyBlock block;
    block.SetColor("_Color0", {color.R, color.G, color.B, color.A});
    renderer->SetPropertyBlock(block);
    if (!isNew) return;
    // Dead entries are removed only when the vector is full, just before it would grow. With 8 of
    // 8 places used and 3 renderers gone, 5 remain and the new one needs no new memory.
    if (_tinted.size() == _tinted.capacity()) std::erase(_tinted, nullptr);  // those of unloaded chunks
    _tinted.emplace_back(renderer);
}

void TrainEnvirParamManager::ClearRoadEffectList() {
    HOT_PATCH(TrainEnvirParamManager, ClearRoadEffectList);
    for (const auto& renderer : std::exchange(_tinted, {})) {
        // The empty block gives the material its own colour back, and lets Tint list the renderer
        // again later.
        if (renderer) renderer->SetPropertyBlock({});
    }
}

void TrainEnvirParamManager::CloseEffects(const TrainRoadMsgCA& ca, const GameObject& root) {
    HOT_PATCH(TrainEnvirParamManager, CloseEffects, ca, root);
    // Reopening comes before closing. An effect that both sections close is switched on and off
    // again, and one that only the old section closed stays on.
    for (const auto& effect : std::exchange(_closedEffectList, {})) {
        if (effect) SwitchEffect(*effect, true);
    }
    CloseMoreEffects(ca, root);
}

void TrainEnvirParamManager::CloseMoreEffects(const TrainRoadMsgCA& ca, const GameObject& root) {
    for (const RoadInactiveFVO& item : ca.inactiveList) {
        const engine::Transform* effect =
            item.effectUrl.IsNullOrEmpty() ? nullptr : root.GetTransform().Find(item.effectUrl);
        // A path that isn't found is no error, as ApplyToEffects tries the same list on the root
        // of each scene.
        if (effect == nullptr) continue;
        SwitchEffect(effect->Owner(), false);
        _closedEffectList.emplace_back(effect->Owner());
    }
}

void TrainEnvirParamManager::SwitchEffect(GameObject& effect, bool isActive) const {
    // If a DisplayManager exists, the switch goes through it and the object isn't touched here.
    if (const auto* culling = _cbus->Find<DisplayManager>()) return culling->SetActive(effect, isActive);
    effect.SetActive(isActive);
}

void TrainEnvirParamManager::SetWaterColorFar(const TrainRoadMsgCA& ca, const GameObject& root) {
    HOT_PATCH_STATIC(TrainEnvirParamManager, SetWaterColorFar, ca, root);
    for (int i = 0; i < root.GetTransform().ChildCount(); ++i) {
        const auto* renderer = root.GetTransform().GetChild(i).GetComponent<engine::MeshRenderer>();
        const Shared<engine::Material> material = renderer == nullptr ? nullptr : renderer->SharedMaterial();
        const engine::Shader* shader = material ? material->GetShader() : nullptr;
        if (shader == nullptr || shader->name != "Custom/Stylized Water") continue;
        // This writes to the shared material, so each renderer that uses it changes too, and the
        // search can end at the first match. The colour stays until another section writes it.
        material->SetColor("_FarColor", {ca.waterColorFar_R, ca.waterColorFar_G, ca.waterColorFar_B, 0});
        return;
    }
}

}  // namespace rail::train
