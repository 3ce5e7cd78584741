#include "battle/view/bullet_view_base.h"

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "engine/log/log.h"

namespace rail::battle {

namespace {

// A view of the wrong kind is only logged: the battle must go the same way with and without views.
template <class View>
View* ProduceBulletView(std::int32_t id) {
    if (id < 1) return nullptr;
    FactoryBase* factory = CBus::Instance().GetFactory("BulletViewFactory", false, true);
    Product* product = factory == nullptr ? nullptr : factory->Produce(id);
    auto* view = dynamic_cast<View*>(product);
    if (view == nullptr && product != nullptr) {
        engine::Log::Error(Format("The bullet view {0} is of the wrong kind", product->ca().DebugName()));
        product->Recycle();
    }
    return view;
}

}  // namespace

BulletViewBase* CreateBulletView(std::int32_t id) { return ProduceBulletView<BulletViewBase>(id); }

HoverViewBase* CreateHoverView(std::int32_t id) { return ProduceBulletView<HoverViewBase>(id); }

}  // namespace rail::battle
