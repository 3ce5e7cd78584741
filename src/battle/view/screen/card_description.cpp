/*
 * Writes what the Lua panel needs to describe a card as one JSON object and opens the panel with
 * it. OpenCardDes and CloseCardDes share _isCardDesActive, which lets callers repeat either frame
 * after frame and still cause one opening and one closing. The parameter is put together at the
 * moment of opening, so later changes to the card or the piles don't reach an open panel through
 * it.
 */
#include "battle/view/screen/card_description.h"

#include <utility>

#include "base/text/json_writer.h"
#include "battle/cards/card.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/teams/team_data.h"
#include "battle/view/battle_screen.h"
#include "battle/view/cards/shown_card.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/scene/transform.h"
#include "records/skill_active_ca.h"
#include "ui/components/script_strings.h"
#include "ui/panels/ui_manager.h"

namespace rail::battle {

namespace {

constexpr const char* cardDesPanel = "UI/Battle/Prefab/CardDes";

std::int32_t SkillIdOf(const Card* card) {
    return card == nullptr || card->skillCA == nullptr ? -1 : card->skillCA->id;
}

// A card without a skill is written as -1 rather than left out, so the list keeps one entry for
// each card: skills 101, none and 205 give [101,-1,205], and an empty pile gives [].
void WritePile(JsonWriter& json, std::string_view name, const CardPile& pile) {
    json.Key(name);
    json.BeginArray();
    for (const std::int32_t id : CardDescription::GetCardSystemData(pile.first())) json.WriteRaw(std::to_string(id));
    json.EndArray();
}

}  // namespace

void CardDescription::OpenCardDes(const ShownCard& card, engine::Vector2 offset) {
    if (_isCardDesActive || card.Get() == nullptr || card.Has(SpecialEffect::CardViewBanDescription)) return;
    // The flag says that the panel was asked for, not that it appeared: OpenPanel reports no
    // failure.
    _isCardDesActive = true;
    Peers().screen->OpenPanel(cardDesPanel, ParameterOf(card, offset));
}

void CardDescription::CloseCardDes() {
    if (!std::exchange(_isCardDesActive, false)) return;
    auto* panels = CBus::Instance().Find<ui::UIManager>();
    if (panels == nullptr) return;
    // The panel may be open as a tip or as an ordinary panel, and the two are closed by different
    // calls.
    if (panels->IsTipOpened(cardDesPanel)) return panels->CloseTip(cardDesPanel);
    if (panels->IsPanelOpened(cardDesPanel)) panels->ClosePanel(false, cardDesPanel);
}

std::vector<std::int32_t> CardDescription::GetCardSystemData(const CardProperty* first) {
    std::vector<std::int32_t> ids;
    for (const CardProperty* card = first; card != nullptr; card = card->next()) ids.push_back(SkillIdOf(card->card()));
    return ids;
}

std::string CardDescription::ParameterOf(const ShownCard& card, engine::Vector2 offset) {
    const CardProperty& property = *card.Get();
    // A fake card hides the real one: the id and the tag below come from it. One of the two must
    // exist.
    const Card& face = property.fakeCard() != nullptr ? *property.fakeCard() : *property.card();
    const TeamData& team = *property.teamData();
    JsonWriter json;
    const auto write = [&](std::string_view name, std::string_view number) {
        json.Key(name);
        json.WriteRaw(number);
    };
    const auto writeReal = [&](std::string_view name, float number) {
        json.Key(name);
        json.WriteReal(number);
    };
    json.BeginObject();
    write("id", std::to_string(SkillIdOf(&face)));
    json.Key("cardDes");
    json.WriteString(ui::UnescapeLineBreaks(property.GetCardDes()));
    for (const char* name : {"captain", "isLeaderCard"}) write(name, property.isLeaderCard ? "1" : "0");
    write("type", "1");
    json.Key("tag");
    json.WriteString(team.GetCardTag(face));
    WritePile(json, "Deck", team.cardSystem().deck);
    WritePile(json, "Hand", team.cardSystem().hand);
    WritePile(json, "Grave", team.cardSystem().graveyard);
    // Attributes become keys of the outermost object, named by their type; without an original
    // they are left out.
    if (const CardProperty* original = card.FindOriginal()) {
        for (const PropertyUnit& attribute : original->property().propertyDic())
            writeReal(attribute.type.Text(), SafeMath::SafeNumberToFloat(static_cast<double>(attribute.ReadValueSN())));
    }
    writeReal("offsetX", offset.x);
    writeReal("offsetY", offset.y);
    json.EndObject();
    return json.Take();
}

void CardDes::SetLocalPosition(float x) {
    HOT_PATCH(CardDes, SetLocalPosition, x);
    engine::Vector3 position = GetTransform().LocalPosition();
    position.x = x;
    GetTransform().SetLocalPosition(position);
}

}  // namespace rail::battle
