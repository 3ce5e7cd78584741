#pragma once

// How buffs make cards during a battle.

#include <cstdint>
#include <functional>

#include "records/enum_cards.h"

namespace rail {
class SkillActiveCA;
}

namespace rail::battle {

class BuffBase;
class CardProperty;
class TeamData;
class Unit;

// The active skill of that id. Null, after a line in the log that names the buff, when it or its card is missing.
const SkillActiveCA* FindCardSkill(const BuffBase& buff, std::int32_t skillId);

// The unit that the buff's carrier stands for: itself, a team's system unit or a card's owner. Null for the weather.
Unit* CarriersUnit(const BuffBase& buff);

// In no pile yet. Without an owner it belongs to the team's system unit.
CardProperty& NewCard(const SkillActiveCA& skill, std::int32_t skillLv, Unit* owner, TeamData& team);

struct CardPrinting {
    const SkillActiveCA& skill;
    std::int32_t skillLv = 1;
    Unit* owner = nullptr;
    std::int32_t count = 1;
    Enum_Cards::CardPositionType destination = Enum_Cards::CardPositionType::Hand;  // the hand if it names no pile
    bool canOverHand = false;
    std::function<void(CardProperty&)> beforeDealing = nullptr;
    std::function<void(CardProperty&)> afterDealing = nullptr;  // not for a card that found no room
};

// Deals new cards to `team` in one batch.
void PrintCards(const BuffBase& buff, TeamData& team, const CardPrinting& printing);

}  // namespace rail::battle
