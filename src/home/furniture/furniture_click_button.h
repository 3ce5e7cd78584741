#pragma once

#include "base/text/string.h"
#include "engine/ui/canvas.h"
#include "engine/ui/selectable.h"

namespace rail {
class EventManager;
}

namespace rail::home {

class HomeFurniture;

// The buttons that float over a piece with rewards to collect or rubbish to clear. Scripts create it, link it with its
// piece and decide which buttons show.
class FurnitureClickButton final : public engine::Behaviour {
public:
    void SetActive(bool isActive);   // does nothing before the first frame
    void FurnitureFurGroupChange();  // rebuilds `ids`
    void SetPosition();
    void FurnitureShow();
    void CollectRubbish();

    Ref<HomeFurniture> Furniture;
    Ref<engine::Button> buttonGet, buttonRubbish;
    String ids = "";  // the ufids of the stack, separated by commas, with the piece's own last

private:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

    Ref<EventManager> _eventManager;
    Ref<engine::CanvasGroup> _canvasGroup;
    bool _isActive = false;
};

}  // namespace rail::home
