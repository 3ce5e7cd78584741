// The kinds that redraw their owner's skeleton: as a silhouette, under ice, or as an afterimage.

#include "battle/view/effects/figure_effects.h"

#include <algorithm>
#include <utility>

#include "base/registry/class_builder.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/view/battle_camera.h"
#include "battle/view/effects/effect_families.h"
#include "battle/view/effects/effect_view_base.h"
#include "battle/view/product_assets.h"
#include "battle/view/unit_view_base.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/product_rows.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/ui/image.h"
#include "records/effect_fadeout_ca.h"
#include "records/effect_frozen_ca.h"
#include "records/ghost_effect_ca.h"
#include "resources/loading/held_assets.h"
#include "ui/components/mesh_capture.h"

namespace rail::battle {

using engine::MeshRenderer;

namespace {

// Null for a unit that isn't shown as a skeleton.
MeshRenderer* FigureOf(const Unit* unit) {
    // A null unit or one without a view also gives null, so callers can pass GetOwner() unchecked.
    const engine::GameObject* figure = unit == nullptr || unit->view == nullptr ? nullptr : unit->view->Figure();
    return figure == nullptr ? nullptr : figure->GetComponent<MeshRenderer>();
}

// Gives the effect's view a renderer with an empty mesh of its own.
MeshRenderer& AddMeshTo(const EffectBase& effect, const Shared<engine::Mesh>& mesh) {
    // The filter shares the mesh with the effect, so the effect can refill its mesh later without
    // assigning it again.
    effect.view()->AddComponent<engine::MeshFilter>().sharedMesh = mesh;
    return effect.view()->AddComponent<MeshRenderer>();
}

}  // namespace

// Switches its owner's renderer off, draws the skeleton into a texture, and shows that on a quad with a material of its
// own. It lasts until it is recycled; without a skeleton to redraw it is recycled when it starts.
class EffectSpineAlphaBase : public EffectViewBase {
public:
    bool DrawsOwnerView() const final { return true; }

    void SetOwner(Unit* owner) final {
        // Has to run before the base call, because after that GetOwner() returns the new owner and
        // the previous unit would keep its binding to this effect.
        if (Unit* previous = GetOwner()) previous->RemoveBindUnitEffect(*this);
        EffectViewBase::SetOwner(owner);
        // Effects whose record sets isBindAction aren't listed with the unit, and neither is one
        // that is already recycled.
        if (owner != nullptr && !isRecycled && !ca().isBindAction) owner->AddBindUnitEffect(*this);
    }

    void RecyclePrivate() override {
        HOT_PATCH(EffectSpineAlphaBase, RecyclePrivate);
        _capture.Release();
        // The block still refers to the captured texture, so it is emptied and handed to the quad
        // again once the capture has been released.
        _quadBlock.Clear();
        ShowQuadBlock();
        // Shows the owner's figure again and forgets it, so that a late step of this effect can't
        // hide it. If another effect of this kind still covers the same figure, its next
        // UpdatePrivate switches the figure off again.
        if (MeshRenderer* figure = std::exchange(_figure, nullptr).Get()) figure->forceOff = false;
        // Unbinds from the unit through the override above; a null owner makes no new binding.
        SetOwner(nullptr);
        EffectViewBase::RecyclePrivate();
    }

    void Destroy() override {
        HOT_PATCH(EffectSpineAlphaBase, Destroy);
        // Pairs with LoadAsset in CreateQuad. It belongs here and not in RecyclePrivate, because
        // the quad and its material stay with the object from one use to the next.
        ReleaseAsset(_matResUrl, *this);
        EffectViewBase::Destroy();
    }

protected:
    // The kinds call this from Init, so the quad is there before ExcutePrivate looks for it. Only
    // a view of matResUrl is kept, so the text must outlive the effect, as the string literals
    // passed below do.
    void CreateQuad(const char* name, std::string_view matResUrl) {
        _matResUrl = matResUrl;
        _quadMesh = MakeShared<engine::Mesh>();
        _quadMesh->name = name;
        // FillQuad may rewrite this mesh in every step, as happens for a kind that redraws
        // continuously.
        _quadMesh->MarkDynamic();
        _quad = AddMeshTo(*this, _quadMesh);
        _quad->SetSharedMaterial(Shared<engine::Material>(LoadAsset<engine::Material>(*this, "material", matResUrl)));
    }

    void ExcutePrivate() override {
        HOT_PATCH(EffectSpineAlphaBase, ExcutePrivate);
        EffectViewBase::ExcutePrivate();
        _figure = FigureOf(GetOwner());
        // The figure hasn't been switched off yet at this point. The override of a derived kind
        // carries on after this return, so it has to test isRecycled before it draws, as
        // EffectFrozen does.
        if (!_figure || !_quad) return Recycle();
        _figure->forceOff = true;
        // The quad takes over the figure's place in the drawing order, so it appears in front of
        // and behind the same things.
        _quad->sortingOrder = _figure->sortingOrder;
        _quad->sortingLayer = _figure->sortingLayer;
    }

    // Hides the figure in each step, because another effect on the unit may have ended and shown it again.
    void UpdatePrivate() override {
        EffectViewBase::UpdatePrivate();
        // RecyclePrivate empties _figure, so if the base step ended in a recycle, the figure stays
        // visible.
        if (_figure) _figure->forceOff = true;
    }

    // Draws the figure and gives the texture to the quad's block under that name.
    void Render(engine::ShaderProperty textureName) {
        constexpr int maxRenderTextureSize = 4096;
        const engine::Camera* camera = Peers().camera == nullptr ? nullptr : Peers().camera->mainCamera();
        // Without a figure or a camera the quad keeps the block it was last given.
        if (!_figure || camera == nullptr) return;
        // Starts from the figure's current properties, so the capture looks like the figure except
        // for what Tint changes. The changed block goes to the capture and isn't set on the
        // figure's renderer.
        _figureBlock = _figure->GetPropertyBlock();
        Tint(_figureBlock);
        // The quad's corners change only when Draw reports success; the texture below is passed on
        // in either case.
        if (_capture.Draw(*_figure, _figureBlock, *camera, maxRenderTextureSize)) {
            _capture.FillQuad(*_quadMesh, view()->GetTransform());
        }
        _quadBlock.SetTexture(textureName, _capture.Texture());
        ShowQuadBlock();
    }

    // Values that a kind writes here reach the renderer only with the next ShowQuadBlock, which
    // Render calls at its end. They must therefore be set before Render.
    engine::PropertyBlock _quadBlock;

private:
    // By default the figure is captured in its own colours, as for EffectFrozen.
    virtual void Tint(engine::PropertyBlock& /*figureBlock*/) const {}

    void ShowQuadBlock() const {
        if (_quad) _quad->SetPropertyBlock(_quadBlock);
    }

    std::string_view _matResUrl;
    ui::MeshCapture _capture{"EffectSpineAlphaBase"};
    Shared<engine::Mesh> _quadMesh;
    Ref<MeshRenderer> _quad;
    // Set from ExcutePrivate until the recycle, which is the time in which this effect keeps the
    // renderer off.
    Ref<MeshRenderer> _figure;
    engine::PropertyBlock _figureBlock;
};

// A white silhouette that distorts what is behind it, drawn anew in every step.
class EffectFadeout : public ProductOf<EffectFadeoutCA, EffectSpineAlphaBase> {
    void Init() override {
        HOT_PATCH(EffectFadeout, Init);
        EffectViewBase::Init();
        CreateQuad("Quad Fadeout", "Shader/Spine/DistortionGrabMat");
    }

    void InitParams() override {
        HOT_PATCH(EffectFadeout, InitParams);
        EffectViewBase::InitParams();
        _curFrame = 0;
        // Written for each use, because RecyclePrivate empties the block.
        _quadBlock.SetFloat("_DistortStrength", static_cast<float>(ca().strength));
        _quadBlock.SetFloat("_DistortVelocity", static_cast<float>(ca().velocity));
    }

    void UpdatePrivate() override {
        HOT_PATCH(EffectFadeout, UpdatePrivate);
        static const engine::ShaderProperty offsetTime("_OffsetTime"), maskTex("_MaskTex");
        EffectSpineAlphaBase::UpdatePrivate();
        if (isRecycled) return;
        // Time is counted in steps and not read from a clock, so the distortion moves only when
        // the effect steps. With a frameTime of 0.04 the third step sends 0.12.
        _quadBlock.SetFloat(offsetTime, GameSetting::Instance().frameTime * static_cast<float>(++_curFrame));
        Render(maskTex);
    }

    void Tint(engine::PropertyBlock& figureBlock) const override {
        // In Spine's two-colour tinting this is the colour that the dark parts of the texture
        // take. White there makes them as bright as the light parts, which leaves only the
        // outline.
        static const engine::ShaderProperty tintBlack("_Black");
        figureBlock.SetColor(tintBlack, engine::Color::white);
    }

    std::int32_t _curFrame = 0;
};

// The pose of the moment at which it starts, under frost.
class EffectFrozen : public ProductOf<EffectFrozenCA, EffectSpineAlphaBase> {
    void Init() override {
        HOT_PATCH(EffectFrozen, Init);
        EffectViewBase::Init();
        CreateQuad("Quad Frozen", "Shader/Spine/FrozenMat");
    }

    void ExcutePrivate() override {
        HOT_PATCH(EffectFrozen, ExcutePrivate);
        EffectSpineAlphaBase::ExcutePrivate();
        // The base call recycles the effect when there is no skeleton to redraw.
        if (isRecycled) return;
        _quadBlock.SetFloat("_Alpha", static_cast<float>(ca().alpha));
        // The only capture of this kind: later steps just keep the figure hidden, so the quad goes
        // on showing the starting pose while the skeleton moves on beneath.
        Render("_MainTex");
    }
};

// A still, tinted copy of its owner's pose that fades where it was placed.
class GhostEffect : public ProductOf<GhostEffectCA, EffectViewBase> {
public:
    void SetOwner(Unit* owner) override {
        EffectViewBase::SetOwner(owner);
        // The pose is copied at the moment the owner is set, and the owner's later movement
        // doesn't reach the copy. An owner without a figure leaves the mesh as it was.
        if (const MeshRenderer* figure = FigureOf(owner); figure != nullptr && !isRecycled) SetMesh(*figure);
    }

    void SetAlpha(float alpha) {
        static const engine::ShaderProperty opacity("_Alpha");
        _block.SetFloat(opacity, alpha);
        if (_render) _render->SetPropertyBlock(_block);
    }

    void SetMultiple(std::int32_t multiple) { _playMultiple = multiple; }

private:
    void Init() override {
        HOT_PATCH(GhostEffect, Init);
        EffectViewBase::Init();
        _mesh = MakeShared<engine::Mesh>();
        _render = AddMeshTo(*this, _mesh);
        _ghostShader = LoadAsset<engine::Shader>(*this, "shaderPath", ca().shaderPath);
        // Set once is enough, because this block, unlike the one of the silhouette kinds, isn't
        // cleared on recycling.
        _block.SetFloat("_TextureFade", static_cast<float>(ca().textureFade));
    }

    void InitParams() override {
        HOT_PATCH(GhostEffect, InitParams);
        EffectViewBase::InitParams();
        _manager = _cbus->Find<GhostEffectManager>();
        // Reg may raise the level and then calls SetMultiple on each listed ghost, this one
        // included. It must therefore come before the SetMultiple(1) below, which puts the new
        // ghost back to the normal pace.
        if (_manager) _manager->Reg(*this);
        _count = 0;
        SetMultiple(1);  // also while older ones fade faster
        SetAlpha(static_cast<float>(ca().alpha));
    }

    void RecyclePrivate() override {
        HOT_PATCH(GhostEffect, RecyclePrivate);
        if (_manager) _manager->UnReg(*this);
        // The geometry and the tinted materials belong to one pose, so neither is kept for the
        // next use.
        _mesh->Clear();
        if (_render) _render->sharedMaterials.clear();
        EffectViewBase::RecyclePrivate();
    }

    void Destroy() override {
        HOT_PATCH(GhostEffect, Destroy);
        ReleaseAsset(ca().shaderPath, *this);
        EffectViewBase::Destroy();
    }

    void UpdatePrivate() override {
        HOT_PATCH(GhostEffect, UpdatePrivate);
        // Tested before counting, so the ghost ends one step after the count has passed the
        // duration. With a duration of 10 and a multiple of 3 the count goes 3, 6, 9, 12, and the
        // fifth step ends it.
        if (_count > ca().duration) return OnEnd();
        _count += _playMultiple;
        // The lower bound of 1 avoids a division by zero. A multiple above 1 can overshoot: 12 of
        // 10 gives -0.2, which the next line raises to 0.
        const double left = 1 - static_cast<double>(_count) / std::max(ca().duration, 1);
        SetAlpha(static_cast<float>(ca().alpha * std::max(left, 0.0)));
    }

    void SetMesh(const MeshRenderer& figure) {
        if (!_render) return;
        // The plain mesh is copied first as a fallback; CopyPose replaces its triangles and
        // vertices if the skeleton has visible attachments.
        CopyShape(figure);
        const Shared<engine::Material> own = figure.SharedMaterial();
        // Works on a copy, because the shader and colour set next would otherwise change the
        // owner's own material too.
        const auto tinted = own ? MakeShared<engine::Material>(*own) : MakeShared<engine::Material>();
        tinted->SetShader(_ghostShader.Get());
        tinted->SetMainColor({ca().colorR, ca().colorG, ca().colorB});
        // The whole list has to be assigned before the tinted material is set, or it would put the
        // owner's material back.
        _render->sharedMaterials = figure.sharedMaterials;
        _render->SetSharedMaterial(tinted);
        const auto* skeleton = figure.GetComponent<engine::SkeletonAnimation>();
        const engine::Skeleton* posed = skeleton == nullptr ? nullptr : skeleton->player.Find();
        if (posed != nullptr) CopyPose(posed->VisibleAttachments(), *tinted);
    }

    void CopyShape(const MeshRenderer& figure) {
        const auto* filter = figure.GetComponent<engine::MeshFilter>();
        if (const engine::Mesh* shape = filter == nullptr ? nullptr : filter->sharedMesh.Get()) {
            _mesh->SetVertices(shape->Vertices());
            _mesh->uv = shape->uv;
            _mesh->colors = shape->colors;
            _mesh->subMeshes = shape->subMeshes;
        }
        // Taken from the renderer, so the bounds are set even when there is no mesh to copy.
        _mesh->SetBounds(figure.LocalBounds());
    }

    // Each of a skeleton's attachments has its own texture, and so becomes a sub-mesh with its own material.
    void CopyPose(const std::vector<engine::PosedAttachment>& attachments, const engine::Material& tinted) {
        // With nothing visible the result of CopyShape stands.
        if (attachments.empty()) return;
        std::vector<engine::Vector3> vertices;
        // Sub-meshes and materials are emptied together and then grow in pairs, so that entry i of
        // both belongs to attachment i.
        _mesh->subMeshes.clear();
        _render->sharedMaterials.clear();
        for (const engine::PosedAttachment& posed : attachments) {
            const int first = static_cast<int>(vertices.size());
            vertices.insert(vertices.end(), posed.corners.begin(), posed.corners.end());
            const engine::Sprite* picture = posed.attachment->sprite.Get();
            const engine::Rect part = engine::TexturePartOf(picture);
            _mesh->uv.insert(_mesh->uv.end(), {part.Min(), {part.x, part.Max().y}, part.Max(), {part.Max().x, part.y}});
            // Two triangles share the diagonal of the four corners. The second attachment starts
            // at vertex 4 and gets 4, 5, 6 and 6, 7, 4.
            _mesh->subMeshes.push_back({first, first + 1, first + 2, first + 2, first + 3, first});
            const auto& material = _render->sharedMaterials.emplace_back(MakeShared<engine::Material>(tinted));
            // An attachment without a sprite keeps the main texture that came with the tinted
            // material.
            if (picture != nullptr) material->SetMainTexture(picture->texture);
        }
        _mesh->SetVertices(std::move(vertices));
    }

    Ref<GhostEffectManager> _manager;
    Ref<MeshRenderer> _render;
    Ref<engine::Shader> _ghostShader;
    Shared<engine::Mesh> _mesh;
    engine::PropertyBlock _block;
    std::int32_t _count = 0;         // counted steps
    std::int32_t _playMultiple = 1;  // counted steps in each real one
};

void GhostEffectManager::Destroy() {
    HOT_PATCH(GhostEffectManager, Destroy);
    _ghosts.clear();
    ManagerBase::Destroy();
}

void GhostEffectManager::Reg(GhostEffect& ghost) {
    HOT_PATCH(GhostEffectManager, Reg, ghost);
    // Listed before counting, so the new ghost counts towards the limits.
    _ghosts.emplace_back(ghost);
    const GameSetting& setting = GameSetting::Instance();
    const std::ptrdiff_t count = std::ssize(_ghosts);
    // The higher limit is tested first, since a count above it normally exceeds the lower one too.
    // With limits of 10 and 20, the 11th ghost gives level 2 and the 21st gives level 3.
    const std::int32_t level = count > setting.GhostEffectLimitHigh ? 3 : count > setting.GhostEffectLimitLow ? 2 : 1;
    // The ghosts are touched only when the level changes. Ghosts that join while it stays the same
    // keep their pace of 1 until the next change.
    if (std::exchange(_curLevel, level) != level) Accelerate(level);
}

void GhostEffectManager::UnReg(const GhostEffect& ghost) {
    HOT_PATCH(GhostEffectManager, UnReg, ghost);
    std::erase_if(_ghosts, [&](const Ref<GhostEffect>& listed) { return listed.Get() == &ghost; });
}

void GhostEffectManager::Accelerate(std::int32_t level) {
    HOT_PATCH(GhostEffectManager, Accelerate, level);
    for (const Ref<GhostEffect>& ghost : _ghosts) {
        if (ghost) ghost->SetMultiple(level);
    }
}

void DescribeFigureEffects(ClassRegistry& classes) {
    AddProducts<EffectSpineAlphaBase, EffectFadeout, EffectFrozen>(classes);
    // The registered names are separate strings, so renaming a C++ method leaves its registered
    // name as it was.
    classes.Add<GhostEffect, EffectViewBase>("GhostEffect")
        .Method("SetAlpha", &GhostEffect::SetAlpha)
        .Method("SetMultiple", &GhostEffect::SetMultiple);
    classes.Add<GhostEffectManager, ManagerBase>("GhostEffectManager")
        .Method("Reg", &GhostEffectManager::Reg)
        .Method("UnReg", &GhostEffectManager::UnReg)
        .Method("Accelerate", &GhostEffectManager::Accelerate);
}

}  // namespace rail::battle
