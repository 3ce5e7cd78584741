#pragma once

#include "ui/components/ui_img.h"

namespace rail::ui {

// Covers the canvas with a blurred picture of what is behind it.
class UIImg_Blur final : public UIImg {
public:
    float blurSize = 0;

private:
    void OnEnable() override;
};

}  // namespace rail::ui
