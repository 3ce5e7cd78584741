#pragma once

// How guidances, conditions and orders reach the rest of the game.

#include <cstdint>
#include <string_view>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"

namespace rail::battle {
class BattleUI;
}

namespace rail::story {

class GuildanceManager;

GuildanceManager& Guidances();
battle::BattleUI* FindBattleUI();  // null outside a battle, and in one without a screen

// Throws for an unknown id, and for a record whose product is of another class.
template <class T>
T& ProduceFrom(std::string_view factoryName, std::int32_t id) {
    FactoryBase* factory = CBus::Instance().GetFactory(factoryName);
    if (factory == nullptr) throw MissingKeyException(Format("{0} is not registered", factoryName));
    T* product = factory->Produce<T>(id);
    if (product == nullptr)
        throw InvalidCastException(Format("The record {0} of {1} makes a product of the wrong class", id, factoryName));
    return *product;
}

}  // namespace rail::story
