#include "ui/describe.h"

#include "base/registry/class_builder.h"
#include "engine/describe.h"
#include "ui/components/better_behaviour.h"
#include "ui/panels/ui_user_agreement.h"

namespace rail {

void DescribeUi(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    classes.Add<BetterBehaviour, engine::Behaviour>("Dravn.BetterBehaviour")
        .Property(
            "CachedTransform", +[](const BetterBehaviour& behaviour) { return behaviour.CachedTransform; })
        .Property("IsActive", &BetterBehaviour::IsActive)
        .Property("isInited", &BetterBehaviour::isInited)
        .Method("Init", &BetterBehaviour::Init)
        .Method("Clear", &BetterBehaviour::Clear);
    classes.Add<UIUserAgreement, BetterBehaviour>("UIUserAgreement");
}

}  // namespace rail
