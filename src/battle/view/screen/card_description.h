#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/math/vector.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/game_object.h"

namespace rail::battle {

class CardProperty;
class ShownCard;

// Opens and closes the Lua panel that describes a card.
class CardDescription {
public:
    // Does nothing while the panel is open, or if a buff forbids the card's description.
    void OpenCardDes(const ShownCard& card, engine::Vector2 offset = {});
    void CloseCardDes();
    bool IsOpen() const { return _isCardDesActive; }

    // The skills' ids of a pile's cards, from `first` to the end.
    static std::vector<std::int32_t> GetCardSystemData(const CardProperty* first);
    static std::string ParameterOf(const ShownCard& card, engine::Vector2 offset);  // the panel's, as JSON

private:
    bool _isCardDesActive = false;
};

// The description that older templates of the screen still carry. The Lua panel has taken its place, so the screen
// hides it.
class CardDes final : public engine::Behaviour {
public:
    void SetActive(bool isActive) { Owner().SetActive(isActive); }
    void SetLocalPosition(float x);
};

}  // namespace rail::battle
