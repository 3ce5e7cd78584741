/*
 * Implements CharacterSheets by forwarding each call to one of two table readers that share the
 * bus. Both readers keep state between calls: GetCardDes applies the changes gathered by an
 * earlier GetUnitCard, and the Property that GetUnitBaseAttribute returns is overwritten by the
 * next attribute call, the text form included.
 */
#include "battle/characters/character_sheets.h"

#include "battle/characters/unit_attributes.h"
#include "battle/characters/unit_cards.h"

namespace rail::battle {

namespace {

class TableCharacterSheets final : public CharacterSheets {
public:
    explicit TableCharacterSheets(CBus& bus) : _cards(bus), _attributes(bus) {}

    std::string GetUnitCard(std::int32_t unitId, std::int32_t awakeLv, std::int32_t vorantineLv) override {
        return _cards.GetUnitCard(unitId, awakeLv, vorantineLv);
    }
    std::string GetCardDes(std::int32_t cardId) const override { return _cards.GetCardDes(cardId); }
    Object& GetUnitBaseAttribute(const UnitBuild& build) override { return _attributes.GetUnitBaseAttribute(build); }
    std::string GetUnitBaseAttributeLua(const UnitBuild& build) override {
        return _attributes.GetUnitBaseAttributeLua(build);
    }

private:
    UnitCards _cards;
    UnitAttributes _attributes;
};

}  // namespace

std::unique_ptr<CharacterSheets> CreateCharacterSheets(CBus& bus) {
    return std::make_unique<TableCharacterSheets>(bus);
}

}  // namespace rail::battle
