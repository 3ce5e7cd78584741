// The pictures that the battle screen draws a card with. The simulation never loads one.

#include "base/registry/class_builder.h"
#include "battle/cards/card.h"
#include "battle/cards/card_classes.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/view/widget_parts.h"
#include "engine/render/sprite.h"
#include "records/battle_config_ca.h"
#include "records/card_ca.h"
#include "records/unit_view_spine_ca.h"
#include "records/unti_view_exchange_role_path_fvo.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

namespace {

// Ties a colour to two fields of the battle config. Member pointers let the table be constant
// while the paths are read from the current battle's config at each call.
struct CardColorPaths {
    Enum_Cards::Color color;
    String BattleConfigCA::*frame;
    String BattleConfigCA::*back;
};

// A colour without a row takes the first.
constexpr CardColorPaths cardColorPaths[] = {
    {Enum_Cards::Color::Red, &BattleConfigCA::cardTypeRedPath, &BattleConfigCA::cardBackRedPath},
    {Enum_Cards::Color::Yellow, &BattleConfigCA::cardTypeYellowPath, &BattleConfigCA::cardBackYellowPath},
    {Enum_Cards::Color::Green, &BattleConfigCA::cardTypeGreenPath, &BattleConfigCA::cardBackGreenPath},
    {Enum_Cards::Color::Blue, &BattleConfigCA::cardTypeBluePath, &BattleConfigCA::cardBackBluePath},
    {Enum_Cards::Color::Purple, &BattleConfigCA::cardTypePurplePath, &BattleConfigCA::cardBackPurplePath},
    {Enum_Cards::Color::Black, &BattleConfigCA::cardTypeBlackPath, &BattleConfigCA::cardBackBlackPath},
};

// Falls back to the red row when the search runs off the end, so the result is always a valid row.
const CardColorPaths& PathsOfColor(Enum_Cards::Color color) {
    const auto* found = std::ranges::find(cardColorPaths, color, &CardColorPaths::color);
    return found == std::end(cardColorPaths) ? cardColorPaths[0] : *found;
}

}  // namespace

const String& Card::IconResPath() const { return ca().iconPath; }
// The reference points into the config record and must not outlive it.
const String& Card::CardTypePath() const { return Peers().config->*PathsOfColor(ca().color).frame; }
const String& Card::backPath() const { return Peers().config->*PathsOfColor(ca().color).back; }

// The getters load on first use and return the held picture afterwards.
engine::Sprite* Card::skillIcon() { return LoadOnce(_skillIcon, IconResPath()); }
engine::Sprite* Card::cardTypeSp() { return LoadOnce(_cardTypeSp, CardTypePath()); }
engine::Sprite* Card::backSp() { return LoadOnce(_backSp, backPath()); }

engine::Sprite* Card::roleSp() {
    // The path is chosen only while no picture is held, and is stored because ReleasePictures
    // needs the very path that was loaded. Choosing again at that point could give another answer
    // if the owner had changed. A new skin therefore shows only after a release.
    if (!_roleSp) RoleResPath = ChooseRolePath();
    return LoadOnce(_roleSp, RoleResPath);
}

// A skin's picture for this very card, else the card's own, else the owner's portrait.
String Card::ChooseRolePath() const {
    const UnitViewCA* view = owner == nullptr ? nullptr : owner->viewCA();
    const String& own = ca().roleImgPath;
    // A card without an owner, or whose owner has no view record, uses its own picture or else the
    // common team card.
    if (view == nullptr) return own.IsNullOrEmpty() ? Peers().config->teamCardPath : own;

    String ofSkin;
    for (const UntiViewExchangeRolePathFVO& entry : view->exchangeRolePathList) {
        // The loop does not stop at a match, so the last entry for this card wins. If that entry's
        // path is empty, the choice falls through to the card's own picture.
        if (entry.targetCard.id == ca().id) ofSkin = entry.changeRolePath;
    }
    if (!ofSkin.IsNullOrEmpty()) return ofSkin;
    // The portrait is used only for a spine view and only if the card has no picture of its own.
    // With any other view the result can be an empty path.
    return own.IsNullOrEmpty() && dynamic_cast<const UnitViewSpineCA*>(view) != nullptr ? view->roleListResUrl : own;
}

engine::Sprite* Card::LoadOnce(Ref<engine::Sprite>& picture, const String& path) {
    // A load that yields nothing leaves the reference empty, so the next call tries again.
    if (!picture) picture = LoadForWidget<engine::Sprite>(*this, path).Get();
    return picture.Get();
}

// Frame and back depend on the record alone, so a pooled card keeps them.
void Card::ReleasePictures() {
    // Runs before the references are cleared below, as they tell which assets this card has taken.
    if (_roleSp.WasSet()) ReleaseAsset(RoleResPath, *this);
    if (_skillIcon.WasSet()) ReleaseAsset(IconResPath(), *this);
    _roleSp = _skillIcon = nullptr;
}

template <engine::Sprite* (Card::*picture)()>
static engine::Sprite* PictureOf(const Card& card) {
    // The getters fill their reference on first use and so cannot be const. Reading one of these
    // properties can therefore load an asset and change the card.
    return (const_cast<Card&>(card).*picture)();
}

void DescribeCardPictures(ClassBuilder<Card>& card) {
    card.Property("roleSp", PictureOf<&Card::roleSp>)
        .Property("skillIcon", PictureOf<&Card::skillIcon>)
        .Property("cardTypeSp", PictureOf<&Card::cardTypeSp>)
        .Property("backSp", PictureOf<&Card::backSp>);
}

}  // namespace rail::battle
