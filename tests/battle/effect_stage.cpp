/*
 * Sets up what view effects need around a duel: packed assets, an effect factory, the managers
 * that effects work with, and a camera. The constructor installs the assets first, registers the
 * factory and managers on the bus next, and binds the battle peers last, when all of them are
 * there. A test then starts an effect with Show, follows it step by step with Course and lists
 * those still running with Live. Figures given to units belong to the stage, so the battle has to
 * end before the stage's members go.
 */
#include "tests/battle/effect_stage.h"

#include <algorithm>

#include "battle/view/editor/edited_factories.h"
#include "battle/view/effects/effect_manager.h"
#include "battle/view/effects/figure_effects.h"
#include "battle/view/effects/post_effects.h"
#include "battle/view/effects/shake_manager.h"
#include "battle/view/unit_view_base.h"
#include "data/framework/record_rows.h"
#include "engine/render/mesh_renderer.h"
#include "records/tables.h"
#include "resources/scenes/layer_manager.h"
#include "tests/resources/packed_game.h"

namespace rail::battle {

namespace {

// SetPosition moves the lens at once and ignores its second argument, so a test can read the new
// place right after the call.
struct StageCamera final : BattleCamera {
    engine::Camera* mainCamera() const override { return lens.Get(); }
    void SetPosition(engine::Vector3 position, float) override {
        // The assignment inside the call keeps cameraPosition and the lens's transform equal.
        lens->GetTransform().SetPosition(cameraPosition = position);
    }

    Ref<engine::Camera> lens = engine::GameObject::Create("Camera").AddComponent<engine::Camera>();
};

PackedGame::Sources StageAssets() {
    PackedGame::Sources sources = {
        {"Fx/Slash.asset", R"({"class": "Engine.SkeletonData", "bones": [{"name": "root", "parent": ""}],
            "motions": [{"name": "cut", "length": 9}, {"name": "red", "length": 9}]})"},
        {"Fx/Sparks.prefab", R"({"name": "Sparks", "components": [{"class": "Engine.ParticleSystem"},
            {"class": "Engine.ParticleSystemRenderer"}, {"class": "Engine.Animator"}]})"},
        {"Fx/Banner.prefab", R"({"name": "Banner", "components": [{"class": "Engine.Animator"}], "children": [
            {"name": "Name", "components": [{"class": "Engine.RectTransform"}, {"class": "Engine.Label"}]},
            {"name": "Head", "components": [{"class": "Engine.RectTransform"}, {"class": "Engine.Image"}]}]})"},
        {"Fx/Movie.prefab", R"({"name": "Movie", "components": [{"class": "Engine.RectTransform"},
            {"class": "Engine.RawImage"}, {"class": "Engine.VideoPlayer"}, {"class": "UIVideo"}]})"},
        {"Fx/Clip.asset", R"({"class": "Engine.VideoClip", "length": 9})"},
        {"Fx/Ghost.shader", "{}"},
    };
    // What effects load by fixed paths comes from the sample game.
    const std::filesystem::path shipped = engine::Application::Get().dataPath + "/GameRes/Res";
    for (const char* folder : {"Shader", "CommonEffect/TwirlEffect"}) {
        for (const auto& file : std::filesystem::recursive_directory_iterator(shipped / folder)) {
            // The recursive walk also yields folders, which have no content to read.
            if (!file.is_regular_file()) continue;
            // Keys are relative to the resource folder and keep the subfolders, which is why the
            // image below is found as Shader/Noise/Noise1.png.
            sources[file.path().lexically_relative(shipped).string()] = engine::Files::Read(file.path().string());
        }
    }
    // at() throws if the walk did not find the image, where operator[] would quietly add an empty
    // file.
    sources["Fx/Disc.png"] = sources.at("Shader/Noise/Noise1.png");
    return sources;
}

// Reads the manager back from the bus before InitParams, so the instance that is initialized is
// the one that others will get.
template <class T>
T& RegStageManager() {
    CBus::Instance().RegManager(Make<T>(), CBus::OperationType::Destroy);
    T& manager = CBus::Instance().Get<T>();
    manager.InitParams();
    return manager;
}

}  // namespace

// Recycle does nothing because _figures owns the view, which has to last as long as the stage.
struct EffectStage::FigureView final : UnitViewBase {
    engine::GameObject* Figure() const override { return body.Get(); }
    void Recycle() override {}

    Ref<engine::GameObject> body = engine::GameObject::Create("Figure");
};

EffectStage::EffectStage() {
    CBus& bus = CBus::Instance();
    PackedGame::Install(_folder, "Shader\nFx/*", StageAssets());
    bus.RegFactory("EffectFactory", rail::Make<EffectFactory>(&tables::EffectFactory), CBus::OperationType::Clear);
    FactoryBase& effects = *bus.GetFactory("EffectFactory");
    effects.InitRegProperty();
    effects.SetData(MakeShared<FactoryData>());
    RegStageManager<LayerManager>();
    RegStageManager<EffectManager>();
    RegStageManager<ShakeManager>();
    RegStageManager<GhostEffectManager>();
    RegStageManager<PostEffectManager>();
    BattleCamera& camera = RegStageManager<StageCamera>();
    // One expression sets the origin and the current position, so both start out equal.
    camera.SetPosition(camera.mainCameraOriginPosition = {0, 2, -10}, 0);
    BattlePeers::Bind(bus);
}

// End has to run in this body: _figures is destroyed right after it, while units still point at
// its views.
EffectStage::~EffectStage() { End(); }

EffectBase& EffectStage::Show(std::int32_t id) {
    EffectBase& effect = Make(id);
    effect.SetOwner(hero);
    effect.SetLocalPosition(0, 0, 0);
    effect.Excute();
    return effect;
}

// The unit gets a raw pointer. Since the vector holds unique_ptrs, that pointer stays valid when
// further figures make the vector grow.
void EffectStage::GiveFigure(Unit& unit) {
    FigureView& view = *_figures.emplace_back(std::make_unique<FigureView>());
    const auto mesh = MakeShared<engine::Mesh>();
    mesh->SetVertices({{0, 0, 0}, {3, 2, 0}});
    view.body->AddComponent<engine::MeshFilter>().sharedMesh = mesh;
    view.body->AddComponent<engine::MeshRenderer>().SetSharedMaterial(MakeShared<engine::Material>());
    unit.view = &view;
}

// Steps before it reads, so index 0 belongs to the first step and the last value is read after the
// effect was recycled; `read` must cope with that. An effect that never ends stops at 500 values
// instead of hanging the test.
std::vector<float> EffectStage::Course(const EffectBase& effect, const std::function<float()>& read) {
    std::vector<float> values;
    while (!effect.isRecycled && values.size() < 500) {
        Step();
        values.push_back(read());
    }
    return values;
}

std::vector<EffectBase*> EffectStage::Live() {
    std::vector<EffectBase*> live;
    // The cast is unchecked and relies on this factory making only effects. The reversal below
    // relies on the list having the newest in front.
    for (Product* product : Peers().effectFactory->productList()) {
        if (!product->isRecycled) live.push_back(static_cast<EffectBase*>(product));
    }
    std::ranges::reverse(live);
    return live;
}

}  // namespace rail::battle
