#pragma once

#include <cstdint>
#include <vector>

#include "data/framework/product.h"
#include "story/map/map_pin.h"

namespace rail {
class MapSessionCA;
}

namespace rail::story {

// A place on the world map that the player has entered, with its own view, panel and pins.
class MapSessionBase : public ProductOf<MapSessionCA> {
public:
    void InitParams() override;
    void RecyclePrivate() override;

    // Shows the session. A failure goes to `onError`, or else to the log.
    Value OnApply(const Value& context, const Value& args, const Product::OnEnd& onEnd,
                  const Product::OnCancel& onCancel, const Product::OnError& onError) override;

    void SetChildrenNeddles();
    void OnAfterMove() { SetChildrenNeddles(); }
    void ClearChildNeddles();
    // A negative index means all pins. Returns false for one past the end.
    bool SetNeddleVisible(std::int32_t index, bool value);
    void NeddlesLookAt(const engine::Transform& target);

    Ref<MapSessionBase> parent;      // the session below it on the stack
    std::int32_t durationFrame = 0;  // of the camera's move to it
    Product::OnEnd OnEnd;
    Product::OnCancel OnCancel;
    Product::OnError OnError;

private:
    std::vector<MapPin> _childNeddleList;
};

class WorldMapSession final : public MapSessionBase {};

}  // namespace rail::story
