/*
 * On being enabled, requests a blurred picture from the panel manager, spreads the image over the
 * canvas and hides it until the manager's callback shows it. If blurring is switched off or the
 * request is refused, the image stays as it was.
 */
#include "ui/components/ui_img_blur.h"

#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "engine/scene/game_object.h"
#include "engine/ui/rect_transform.h"
#include "ui/panels/ui_manager.h"

namespace rail::ui {

void UIImg_Blur::OnEnable() {
    if (!GameSetting::Instance().isBlurWithRTEnabled || !Img()) return;
    auto& panels = CBus::Instance().Get<UIManager>();
    // The image may be gone when the callback runs, so it holds a `Ref` and tests it.
    const auto show = [image = Ref(Img())] {
        if (image) image->SetEnabled(true);
    };
    if (!panels.ExecuteBlurEffect(blurSize, show)) return;
    constexpr engine::Vector2 centre{0.5f, 0.5f};
    Rect().SetAnchorMin(centre);
    Rect().SetAnchorMax(centre);
    Rect().SetPivot(centre);
    if (const auto* canvas = panels.GetCanvas()) {
        if (const auto* whole = canvas->GetComponent<engine::RectTransform>()) SetSize(whole->SizeDelta());
    }
    Img()->SetMaterial(panels.GetBlurWithRTMat());
    Img()->SetEnabled(false);
}

}  // namespace rail::ui
