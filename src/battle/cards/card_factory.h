#pragma once

#include <cstdint>
#include <memory>

#include "data/framework/factory_base.h"

namespace rail {
class SkillActiveCA;
}

namespace rail::battle {

class Card;
class CardProperty;
class TeamData;
class Unit;

// Makes cards from the card table, and card instances from one built-in record.
class CardFactory : public FactoryBase {
public:
    static constexpr std::int32_t cardPropertyId = 11;

    using FactoryBase::FactoryBase;
    using FactoryBase::GetCA;

    void Init() override;
    void RegProperties() override;
    CABase* GetCA(std::int32_t id, bool isRefresh = false) override;

    Card& ProduceCard(const SkillActiveCA& skill, Unit* owner);
    Card& ProduceCard(std::int32_t skillId, Unit* owner);           // throws unless it names an active skill
    CardProperty& ProduceCardProperty(Card* card);                  // unbound for null
    CardProperty& ProduceCardProperty(Card& card, TeamData& team);  // for the piles of `team`, whoever owns the card
    // Detached copies, for views and action data to keep while the card itself moves on.
    Card& CloneCard(const Card& card);
    CardProperty& CloneCardProperty(CardProperty& iCardProperty);

    static const SkillActiveCA& GetActiveSkill(std::int32_t skillId);  // throws for any other record

    // For the table editor: numbers the cards of the charge chain that starts at this row.
    void CountChargeLink(XmlElement element);

private:
    std::unique_ptr<CABase> _cardPropertyCA;
};

}  // namespace rail::battle
