#pragma once

#include "battle/view/menu_entry.h"

namespace rail {

class ChapterCA;

namespace battle {

// One map of the level selection. Applying it opens that map; the argument, if any, becomes its "startNew".
class Chapter : public ProductOf<ChapterCA, MenuEntry> {
protected:
    std::string_view PanelPath() const override { return "UI/InsZone/InsZone"; }
    std::string PanelParameter(const Value& args) const override;
};

class CollegeChapter : public Chapter {};

}  // namespace battle

}  // namespace rail
