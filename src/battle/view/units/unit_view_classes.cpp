/*
 * Registers the unit views and the skeleton components under string names, through which scripts
 * reach them. The strings are therefore an interface of their own: renaming a C++ member is
 * harmless as long as its string stays. UnitView is added before the two kinds that name it as
 * their base.
 */
#include "battle/view/units/unit_view_classes.h"

#include "base/registry/class_builder.h"
#include "battle/units/unit.h"
#include "battle/view/info/boss_status.h"
#include "battle/view/info/hp_bar.h"
#include "battle/view/info/info_classes.h"
#include "battle/view/units/spine_components.h"
#include "battle/view/units/unit_view_kinds.h"
#include "engine/animation/animator.h"
#include "engine/render/sprite.h"
#include "engine/skeleton/skeleton_animation.h"

namespace rail::battle {

void DescribeUnitViews(ClassRegistry& classes) {
    classes.Include(DescribeBattleInfos);
    // Pointers to virtual methods still dispatch, so a call through these entries reaches a kind's
    // override. The sprite and the polymorph flag can only be read here, and Init, InitParams and
    // the update methods are not listed.
    classes.Add<UnitView, UnitViewBase>("UnitView")
        .Property("Owner", &UnitView::Owner)
        .Property("hpBar", &UnitView::hpBar)
        .Property("bossStatus", &UnitView::bossStatus)
        .ReadOnlyField("faceSp", &UnitView::faceSp)
        .ReadOnlyField("isPolymorph", &UnitView::isPolymorph)
        .Method("SetHitPoint", &UnitView::SetHitPoint)
        .Method("SetParent", &UnitView::SetParent)
        .Method("SetPosition", &UnitView::SetPosition)
        .Method("SetDirection", &UnitView::SetDirection)
        .Method("SetRotation", &UnitView::SetRotation)
        .Method("ShakeView", &UnitView::ShakeView)
        .Method("SetScaleSN", &UnitView::SetScaleSN)
        .Method("SetSortOrder", &UnitView::SetSortOrder)
        .Method("UpdateShadowScale", &UnitView::UpdateShadowScale)
        .Method("ResetShadowScale", &UnitView::ResetShadowScale)
        .Method("hideBossStatus", &UnitView::hideBossStatus)
        .Method("SetDelayBarActive", &UnitView::SetDelayBarActive)
        .Method("AddBattleTagId", &UnitView::AddBattleTagId)
        .Method("GetPosition", &UnitView::GetPosition)
        .Method("GetPositionZ", &UnitView::GetPositionZ)
        .Method("GetCurrentPos", &UnitView::GetCurrentPos)
        .Method("GetSustainEffectPoint", &UnitView::GetSustainEffectPoint)
        .Method("GetTransform", &UnitView::GetTransform);
    // UnitView declares no SetColor, so both kinds list their own. ResetSpineTime and
    // SetOutlineColor exist in UnitViewBase as empty methods, but are listed only for this kind.
    classes.Add<UnitViewSpine, UnitView>("UnitViewSpine")
        .Method("PlayAnime", &UnitViewSpine::PlayAnime)
        .Method("ResetSpineTime", &UnitViewSpine::ResetSpineTime)
        .Method("SetColor", &UnitViewSpine::SetColor)
        .Method("SetOutlineColor", &UnitViewSpine::SetOutlineColor)
        .Method("TakeOn", &UnitViewSpine::TakeOn);
    classes.Add<UnitViewModel, UnitView>("UnitViewModel")
        .Property("animator", &UnitViewModel::animator)
        .Method("SetColor", &UnitViewModel::SetColor);

    // Start and Update are private overrides that the engine calls, so no members are listed.
    classes.Add<SpineGraphicUpdate, engine::Behaviour>("SpineGraphicUpdate");
    // The field can be written, and SetAction plays nothing while it is null.
    classes.Add<SpineAni, BetterBehaviour>("SpineAni")
        .Field("skeletonAnimation", &SpineAni::skeletonAnimation)
        .Method("SetAction", &SpineAni::SetAction);
    // The flags can be set by name though nothing depends on them, and Initialize is an empty
    // function, so that calling it succeeds and does nothing.
    classes.Add<SpineThreadSetting>("SpineThreadSetting")
        .StaticField("MasterSwitch", &SpineThreadSetting::MasterSwitch)
        .StaticField("HomeAnime", &SpineThreadSetting::HomeAnime)
        .StaticField("UnitView", &SpineThreadSetting::UnitView)
        .StaticField("PortraitAnime", &SpineThreadSetting::PortraitAnime)
        .StaticField("UINodeVfx", &SpineThreadSetting::UINodeVfx)
        .StaticField("DormAnime", &SpineThreadSetting::DormAnime)
        .StaticField("OtherQAnime", &SpineThreadSetting::OtherQAnime)
        .StaticField("DialoguePortraitAnime", &SpineThreadSetting::DialoguePortraitAnime)
        .StaticField("UIBattleVfx", &SpineThreadSetting::UIBattleVfx)
        .StaticField("SkillVfx", &SpineThreadSetting::SkillVfx)
        .Static(
            "Initialize", +[] {});
}

}  // namespace rail::battle
