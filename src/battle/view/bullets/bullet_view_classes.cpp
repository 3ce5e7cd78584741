/*
 * Registers the bullet views and their callable members with the class registry, by name. The
 * shared bases go in first, then the flying view, the kinds derived from it, and the hovering
 * view. Members bound on the flying view are not repeated for its kinds, because a call through a
 * pointer to a virtual method still reaches the override.
 */
#include "battle/view/bullets/bullet_view_classes.h"

#include "base/registry/class_builder.h"
#include "battle/bullets/bullet_base.h"
#include "battle/view/bullets/bullet_suspend_view.h"
#include "battle/view/bullets/bullet_view_kinds.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "engine/scene/transform.h"

namespace rail::battle {

void DescribeBulletViews(ClassRegistry& classes) {
    classes.Include(DescribeData);
    AddProducts<BulletViewBase, HoverViewBase>(classes);
    // SetRotation is bound twice under one name, and the casts are needed to tell the compiler
    // which overload is meant.
    classes.Add<BulletView, BulletViewBase>("BulletView")
        .Property("Owner", &BulletView::Owner)
        .Method("SetTrail", &BulletView::SetTrail)
        .Method("SetActive", &BulletView::SetActive)
        .Method("SetParent", &BulletView::SetParent)
        .Method("SetPosition", &BulletView::SetPosition)
        .Method("SetScale", &BulletView::SetScale)
        .Method("SetDirection", &BulletView::SetDirection)
        .Method("SetRotation", static_cast<void (BulletView::*)()>(&BulletView::SetRotation))
        .Method("SetRotation", static_cast<void (BulletView::*)(float, float)>(&BulletView::SetRotation))
        .Method("SetContainerRotation", &BulletView::SetContainerRotation)
        .Method("SetSortOrder", &BulletView::SetSortOrder)
        .Method("GetPositionZ", &BulletView::GetPositionZ);
    // The sort order is exposed as a property, so it is read without a call although its name
    // sounds like a method.
    classes.Add<BulletViewSpine, BulletView>("BulletViewSpine")
        .Property("GetSortOrder", &BulletViewSpine::GetSortOrder);
    AddProducts<BulletViewInvisible, BulletViewSpineUI, BulletViewPrefab, BulletLaserViewSpine, BulletLaserViewPrefab>(
        classes);
    // Derives from HoverViewBase and not from BulletView, so it has to list its own methods.
    classes.Add<BulletSuspendView, HoverViewBase>("BulletSuspendView")
        .Property("GetSortOrder", &BulletSuspendView::GetSortOrder)
        .Method("SetActive", &BulletSuspendView::SetActive)
        .Method("SetSortOrder", &BulletSuspendView::SetSortOrder)
        .Method("GetPositionZ", &BulletSuspendView::GetPositionZ);
}

}  // namespace rail::battle
