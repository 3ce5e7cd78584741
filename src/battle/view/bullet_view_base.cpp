#include "battle/view/bullet_view_base.h"

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "data/framework/find_record.h"
#include "engine/log/log.h"

namespace rail::battle {

namespace {

// A view that is missing or of the wrong kind is only logged: the battle must go the same way with and without views.
template <class View>
View* ProduceBulletView(std::int32_t id) {
    FactoryBase* factory = id < 1 ? nullptr : CBus::Instance().FindFactory("BulletViewFactory");
    if (factory == nullptr) return nullptr;
    if (!HasRow(*factory, id)) {
        engine::Log::Error(Format("There is no bullet view {0}", id));
        return nullptr;
    }
    Product* product = factory->Produce(id);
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
