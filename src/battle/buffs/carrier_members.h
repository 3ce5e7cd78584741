#pragma once

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "battle/buffs/buff_base.h"
#include "battle/buffs/buff_carrier.h"
#include "battle/buffs/buff_system.h"
#include "battle/flow/battle_peers.h"

namespace rail::battle {

// For scripts, which may keep a carrier past its battle.
template <class Carrier>
void UpdateBuffInBattle(Carrier& carrier) {
    if (Peers().levels == nullptr) throw InvalidOperationException("UpdateBuff: no battle is running");
    carrier.UpdateBuff();
}

// What scripts see of every carrier of buffs.
template <class Carrier>
void AddCarrierMembers(ClassBuilder<Carrier>& carrier) {
    using All = std::int32_t (BuffCarrier::*)();
    using ById = std::int32_t (BuffCarrier::*)(std::int32_t, std::int32_t, bool);
    using ByEffect = std::int32_t (BuffCarrier::*)(SpecialEffect, std::int32_t);
    carrier
        .Property(
            "property", +[](const Carrier& self) { return &const_cast<Carrier&>(self).property(); })
        .Property(
            "buffSystem", +[](const Carrier& self) { return &const_cast<Carrier&>(self).buffSystem(); })
        .Method("GetTeamNO", &Carrier::GetTeamNO)
        .Method("AddBuff", &BuffCarrier::AddBuff)
        .Method("UpdateBuff", UpdateBuffInBattle<Carrier>)
        .Method("DispelAll", &BuffCarrier::DispelAll)
        .Method("Dispel", static_cast<All>(&BuffCarrier::Dispel))
        .Method("Dispel", static_cast<ById>(&BuffCarrier::Dispel))
        .Method("Dispel", static_cast<ByEffect>(&BuffCarrier::Dispel))
        .Method("DispelByBuffType", &BuffCarrier::DispelByBuffType)
        .Method("DispelByBaseEffect", &BuffCarrier::DispelByBaseEffect);
}

}  // namespace rail::battle
