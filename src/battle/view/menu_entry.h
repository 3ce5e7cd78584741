#pragma once

#include <string_view>

#include "data/framework/product.h"

namespace rail::battle {

// A product that menus apply to open a panel. It keeps the caller's context and callbacks for that panel's scripts.
class MenuEntry : public Product {
public:
    Value OnApply(const Value& applyContext, const Value& args, const OnEnd& end, const OnCancel& cancel,
                  const OnError& onError) final;
    void RecyclePrivate() override;

    virtual std::string_view PanelPath() const = 0;
    virtual std::string PanelParameter(const Value& args) const = 0;  // JSON

    OnEnd onEnd;
    OnCancel onCancel;
    Value context;
};

}  // namespace rail::battle
