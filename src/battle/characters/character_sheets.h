#pragma once

#include <memory>

#include "data/manager/character_sheets.h"

namespace rail {
class CBus;
}

namespace rail::battle {

// What the data manager needs to tell scripts about characters.
std::unique_ptr<CharacterSheets> CreateCharacterSheets(CBus& bus);

}  // namespace rail::battle
