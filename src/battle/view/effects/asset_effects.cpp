// The kinds that show a sprite or an instance of a template.

#include "base/registry/class_builder.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/battle_screen.h"
#include "battle/view/cut_in.h"
#include "battle/view/effects/effect_families.h"
#include "battle/view/effects/effect_view_base.h"
#include "battle/view/product_assets.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/product_rows.h"
#include "engine/animation/animator.h"
#include "engine/render/sprite_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/tweens.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "records/attack_area_effect_ca.h"
#include "records/cut_in_effect_ca.h"
#include "records/enum_system.h"
#include "records/sprite_effect_ca.h"
#include "resources/loading/held_assets.h"
#include "ui/components/ui_img.h"
#include "ui/components/ui_spine.h"

namespace rail::battle {

namespace {

// Gives the effect's own view object a sprite renderer on the layer for signs on the ground. The
// view must exist by then, so both callers run their base Init first. The sprite is loaded with
// the effect as its holder, and each caller's Destroy gives it back with the same address and
// holder.
engine::SpriteRenderer& AddGroundSprite(EffectBase& effect, const String& resUrl) {
    effect.view()->layer = static_cast<int>(Enum_System::Layer::AttackSign);
    auto& renderer = effect.view()->AddComponent<engine::SpriteRenderer>();
    renderer.sprite = Shared<engine::Sprite>(LoadAsset<engine::Sprite>(effect, "resUrl", resUrl));
    return renderer;
}

}  // namespace

// A unit's shadow.
class SpriteEffect : public ProductOf<SpriteEffectCA, EffectViewBase> {
    void Init() override {
        HOT_PATCH(SpriteEffect, Init);
        EffectViewBase::Init();
        _render = AddGroundSprite(*this, ca().resUrl);
    }

    void Destroy() override {
        HOT_PATCH(SpriteEffect, Destroy);
        // Pairs with the load in AddGroundSprite; without it the sprite would stay held in this
        // effect's name.
        ReleaseAsset(ca().resUrl, *this);
        EffectViewBase::Destroy();
    }

    void SetSortOrder(std::int32_t order) override {
        if (_render) _render->sortingOrder = order;
    }

    Ref<engine::SpriteRenderer> _render;
};

// The sign on the ground that shows where a card will hit. The battle screen sets its size, colour and order.
class AttackAreaEffect : public ProductOf<AttackAreaEffectCA, EffectBase> {
    void Init() override {
        HOT_PATCH(AttackAreaEffect, Init);
        EffectBase::Init();
        _render = AddGroundSprite(*this, ca().resUrl);
        // The material is optional. Without an address the renderer keeps the one it was created
        // with.
        if (ca().materialUrl.IsNullOrEmpty()) return;
        auto* material = LoadAsset<engine::Material>(*this, "materialUrl", ca().materialUrl);
        _render->SetSharedMaterial(Shared<engine::Material>(material));
    }

    void InitParams() override {
        HOT_PATCH(AttackAreaEffect, InitParams);
        EffectBase::InitParams();
        // A quarter turn about x lays the sprite, which is drawn upright in the x-y plane, flat on
        // the ground.
        view()->GetTransform().Rotate({90, 0, 0});
        // Below 0, so the sign is drawn under sprites of the same sorting layer that keep order 0,
        // until a caller sets another order.
        SetOrder(-9);
        // An empty block takes off the tint of the last use. _block still holds that colour, but
        // SetColor overwrites the same key before it applies the block again.
        if (_render) _render->SetPropertyBlock({});
    }

    void Destroy() override {
        HOT_PATCH(AttackAreaEffect, Destroy);
        ReleaseAsset(ca().resUrl, *this);
        ReleaseAsset(ca().materialUrl, *this);
        EffectBase::Destroy();
    }

    void SetScale(float x, float y, float z) override {  // without the record's factors
        if (view() != nullptr) view()->GetTransform().SetLocalScale({x, y, z});
    }

    void SetColor(engine::Color color) override {
        // The colour goes through a property block and not the material, because the material is
        // shared and a change to it would tint everything else drawn with it.
        _block.SetColor("_Color", color);
        if (_render) _render->SetPropertyBlock(_block);
    }

    void SetOrder(std::int32_t order) override {
        if (_render) _render->sortingOrder = order;
    }

    Ref<engine::SpriteRenderer> _render;
    engine::PropertyBlock _block;
};

// An instance of a template, which plays a state of its animator.
class PrefabEffect : public ProductOf<PrefabEffectCA, EffectViewBase> {
public:
    void Init() override {
        HOT_PATCH(PrefabEffect, Init);
        EffectViewBase::Init();
        // Comes before the template is instantiated, so that the instance is hung under a view
        // that already has its RectTransform and size.
        if (ca().selfAdaptive) FillScreen();
        _prefab = InstantiateTemplate(*this, "resUrl", ca().resUrl, &view()->GetTransform());
        // A missing template leaves both members null, and so does a template without an animator
        // on its root for this one. The methods below test for that, so the effect still runs,
        // only without the animation.
        _animator = _prefab ? _prefab->GetComponent<engine::Animator>() : nullptr;
        if (_animator) _animator->isUnscaled = true;
    }

    void InitParams() override {
        HOT_PATCH(PrefabEffect, InitParams);
        EffectViewBase::InitParams();
        // Refilled for each use, since UpdatePrivate counts it down.
        _durationIndex = ca().duration;
    }

    void RecyclePrivate() override {
        HOT_PATCH(PrefabEffect, RecyclePrivate);
        // ExcutePrivate enables it again, so the animator does not run between two uses.
        if (_animator) _animator->SetEnabled(false);
        EffectViewBase::RecyclePrivate();
    }

    void Destroy() override {
        HOT_PATCH(PrefabEffect, Destroy);
        ReleaseTemplate(ca().resUrl, *this);
        EffectViewBase::Destroy();
    }

protected:
    // Starts the animation in a fixed order: the object is made active, the animator is enabled
    // and advanced by no time, and only then is the named state played. An empty aniName leaves
    // the animator in the state that it starts with. Without an animator only the base's part
    // runs.
    void ExcutePrivate() override {
        HOT_PATCH(PrefabEffect, ExcutePrivate);
        EffectViewBase::ExcutePrivate();
        if (!_animator) return;
        SetActive(true);  // showing a delayed effect would otherwise restart its animator
        _animator->SetEnabled(true);
        _animator->Advance(0);
        if (!ca().aniName.IsNullOrEmpty()) _animator->Play(ca().aniName);
    }

    // Null when the template, the node or its component is missing.
    template <class T>
    T* Part(std::string_view path) const {
        // An empty path counts as no node, so a record that names none gets null and not whatever
        // Find makes of an empty path.
        const engine::Transform* part = _prefab && !path.empty() ? _prefab->GetTransform().Find(path) : nullptr;
        return part == nullptr ? nullptr : part->GetComponent<T>();
    }

private:
    void UpdatePrivate() override {
        HOT_PATCH(PrefabEffect, UpdatePrivate);
        EffectViewBase::UpdatePrivate();
        // A duration of 3 ends the effect in its third update, as the counter goes 2, 1, 0. With a
        // duration below 1 the counter is not touched, and the effect lasts until something else
        // ends it.
        if (ca().duration >= 1 && --_durationIndex <= 0) OnEnd();
    }

    // Sets the speed, because an animator that is disabled loses its state.
    void UpdateUIEffectPrivate() override {
        // Writes 1 again in each call without a system pause, so for these records another speed
        // set elsewhere does not last.
        if (ca().isPauseAnimator && _animator) _animator->speed = OEF::Instance().IsSysPause() ? 0 : 1;
    }

    // Sizes both the container and the view, as the view's parent has to be as large as the view.
    // It is called from Init alone, so a later change of the screen size is not followed.
    void FillScreen() {
        const GameSetting& setting = GameSetting::Instance();
        for (engine::GameObject* object : {container(), view()}) {
            object->AddComponent<engine::RectTransform>().SetSizeDelta(
                {static_cast<float>(setting.screenWidthCurrent), static_cast<float>(setting.screenHeightCurrent)});
        }
    }

    Ref<engine::GameObject> _prefab;
    Ref<engine::Animator> _animator;
    std::int32_t _durationIndex = 0;
};

// The banner that announces a played card.
class CutInEffect : public ProductOf<CutInEffectCA, PrefabEffect>, public CutIn {
public:
    void SetSkillName(const String& skillName) override {
        HOT_PATCH(CutInEffect, SetSkillName, skillName);
        if (_skillName) _skillName->SetText(skillName);
    }

    void SetBGType(Enum_Cards::Color cardColor) override {
        HOT_PATCH(CutInEffect, SetBGType, cardColor);
        if (_bg) _bg->SetAction(ActionFor(cardColor));
    }

    void SetHeadView(const String& path) override {
        HOT_PATCH(CutInEffect, SetHeadView, path);
        // The old portrait goes first, because _currentHeadPath can remember just one. An empty
        // path therefore simply clears the picture.
        ReleaseHead();
        // A recycled banner has already run its ReleaseHead, so a portrait loaded now would stay
        // held with nothing due to release it until the next use.
        if (!_headImg || isRecycled || path.IsNullOrEmpty()) return;
        _headImg->SetSprite(Shared<engine::Sprite>(LoadAsset<engine::Sprite>(*this, "portrait", path)));
        _currentHeadPath = path;
    }

    void SetSlot(std::int32_t y, bool isTween) override {
        constexpr float slideSeconds = 0.16f;
        if (container() == nullptr || isRecycled) return;
        // A slide that is still running would go on writing its own y over the new one, whether
        // the banner now jumps or slides.
        StopSliding();
        engine::Transform& banner = container()->GetTransform();
        if (isTween) {
            engine::MoveLocal(banner, engine::Axis::Y, static_cast<float>(y), slideSeconds);
        } else {
            banner.SetLocalPosition({banner.LocalPosition().x, static_cast<float>(y), banner.LocalPosition().z});
        }
    }

private:
    void Init() override {
        HOT_PATCH(CutInEffect, Init);
        // Must come first: Part searches the instance that the base creates here. A node that is
        // not found leaves its member null, and the setters then do nothing.
        PrefabEffect::Init();
        _skillName = Part<engine::TextGraphic>(ca().skillNameNodeName);
        _headImg = Part<engine::Image>(ca().headNodeName);
        _bg = Part<ui::UISpine>(ca().bgSpineNodeName);
        if (auto* caption = Part<ui::UIImg>("skillNameE")) caption->LoadDefaultRes();
    }

    void RecyclePrivate() override {
        HOT_PATCH(CutInEffect, RecyclePrivate);
        // Portrait and slide are let go before the base recycles, while the image and the
        // container are still there to work on.
        ReleaseHead();
        StopSliding();
        PrefabEffect::RecyclePrivate();
    }

    void ExcutePrivate() override {
        HOT_PATCH(CutInEffect, ExcutePrivate);
        PrefabEffect::ExcutePrivate();
        // Comes after the base has started the animation. Without a battle screen the banner still
        // plays.
        if (Peers().screen != nullptr) Peers().screen->AddCutIn(*this);
    }

    // Picks the name of the background's animation from the record. Orange falls back to the red
    // one if the record gives it none, and so does a colour without a case of its own. The result
    // refers to the record's own string and is not a copy.
    const String& ActionFor(Enum_Cards::Color cardColor) const {
        using enum Enum_Cards::Color;
        switch (cardColor) {
            case Green: return ca().greenAction;
            case Blue: return ca().blueAction;
            case Yellow: return ca().yellowAction;
            case Purple: return ca().purpleAction;
            case Black: return ca().blackAction;
            case Orange: return ca().orangeAction.IsNullOrEmpty() ? ca().redAction : ca().orangeAction;
            default: return ca().redAction;
        }
    }

    void ReleaseHead() {
        if (_currentHeadPath.IsNullOrEmpty()) return;
        // The image drops the sprite before the asset is released, so it is not left drawing one
        // that may be unloaded.
        if (_headImg) _headImg->SetSprite(nullptr);
        // The exchange empties the path in the same step, so a second call, such as a recycle
        // after a cleared portrait, releases nothing twice.
        ReleaseAsset(std::exchange(_currentHeadPath, {}), *this);
    }

    void StopSliding() const {
        engine::Tweens* tweens = engine::Tweens::Find();
        // Kill is given the transform and not a single tween, so SetSlot need not remember the
        // slide that it started.
        if (tweens != nullptr && container() != nullptr) tweens->Kill(container()->GetTransform());
    }

    Ref<engine::TextGraphic> _skillName;
    Ref<engine::Image> _headImg;
    Ref<ui::UISpine> _bg;
    // Not empty exactly while this banner holds a portrait; ReleaseHead relies on that.
    String _currentHeadPath;
};

void DescribeAssetEffects(ClassRegistry& classes) {
    AddProducts<SpriteEffect, PrefabEffect>(classes);
    // Added apart from the two above because it offers methods of its own to callers by name.
    // SetColor and SetOrder are given as members of the base but reach the overrides here.
    classes.Add<AttackAreaEffect, EffectBase>("AttackAreaEffect")
        .Method("SetColor", &EffectBase::SetColor)
        .Method("SetOrder", &EffectBase::SetOrder);
    // SetPosition is registered twice on purpose: once as the base's placement and once as
    // SetSlot, which takes a height and whether to slide there. Renaming one of them would break
    // callers that use the name.
    classes.Add<CutInEffect, PrefabEffect>("CutInEffect")
        .Method("SetSkillName", &CutInEffect::SetSkillName)
        .Method(
            "SetBGType", +[](CutInEffect& cutIn, Named<Enum_Cards::Color> cardColor) { cutIn.SetBGType(cardColor); })
        .Method("SetHeadView", &CutInEffect::SetHeadView)
        .Method("SetPosition", &EffectBase::SetPosition)
        .Method("SetPosition", &CutInEffect::SetSlot);
}

}  // namespace rail::battle
