#pragma once

// The bases that buff kinds are written on:
//
//     class BuffSetHp : public InstantBuff<BuffSetHpCA> { ... OnStart ... };
//     class BuffNAOffset : public LastingBuff<BuffNAOffsetCA, SpecialEffect::NAOffset> { ... };
//     class BuffEvasion : public LastingBuff<BuffEvasionCA, SpecialEffect::Evasion> {};  // a marker
//
// Each has a typed `ca()`. Their family's `AddProducts` list makes them known to the factory.

#include <cstdint>
#include <type_traits>

#include "battle/buffs/buff_roles.h"
#include "core/hotpatch/hot_patch.h"

namespace rail::battle {

template <class Record, class Base = BuffBase>
using InstantBuff = ProductOf<Record, Base>;

// A lasting kind that is indexed under `key`. It derives from that key's role, directly or through its family's
// `Base`. A kind that keeps the key of its base needs only `ProductOf<Record, Base>`.
template <class Record, SpecialEffect key = SpecialEffect::Null, class Base = typename RoleOf<key>::Type>
class LastingBuff : public ProductOf<Record, Base> {
public:
    // Gives kinds that add nothing to their start a patch point of their own. The others call `BuffSustain::OnStart`.
    std::int32_t OnStart(BuffCarrier& target) override {
        this->StartQuietly(target);  // also when a patch replaces the rest
        HOT_PATCH_UPPER_KINDS(LastingBuff, OnStart, target);
        return Base::OnStart(target);
    }

protected:
    LastingBuff() {
        using Role = typename RoleOf<key>::Type;
        static_assert(std::is_base_of_v<Role, Base> || std::is_base_of_v<LastingBuff, Role>,
                      "the kind must play the role of its key");
        this->_effectType = key;
    }
};

// Adds to a kind the fields that one use changes. They are back at their defaults for every use, so a pooled buff
// can't differ from a fresh one.
template <class State, class Base>
class WithState : public Base {
public:
    void InitParams() override {
        Base::InitParams();
        state = {};
    }

protected:
    State state;
};

}  // namespace rail::battle
