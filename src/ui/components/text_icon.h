#pragma once

#include <string>

#include "engine/ui/text/label.h"
#include "ui/components/ui_asset_view.h"

namespace rail {
class DataManager;
struct TextIconConfig;
}  // namespace rail

namespace rail::ui {

// A text that draws tokens like "{coal}" as pictures from its material's icon texture. The table of icons comes from
// the `UITextIcon` on the same object.
class TextIcon final : public engine::Label {
public:
    String emojiText() const { return DisplayText(); }

private:
    std::string DisplayText() const override;
    void FillMesh(engine::WidgetMesh& mesh) override;

    struct Icon {
        int index;  // of its placeholder in the display text
        const TextIconConfig* cell;
    };
    std::vector<Icon> FindIcons() const;
};

class UITextIcon final : public UIAssetView {
public:
    void ReleaseRes() override {}

    void SetText(const String& text);
    void SetMaterial(const String& path);

    TextIcon* GetTextIcon() const;
    DataManager* dataManager() const;  // null if there is none
};

}  // namespace rail::ui
