#pragma once

#include <gtest/gtest.h>

#include <string>
#include <utility>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/events.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "core/events/event_manager.h"
#include "tests/battle/duel.h"

namespace rail::battle {

// A duel for testing buffs. Both units have 1000 hit points and 10 attack.
class BuffDuel : public testing::Test, public Duel {
protected:
    // A lasting buff of 100 frames; `kind` is any lasting kind.
    template <class... A>
    std::int32_t Lasting(std::string_view kind, std::string_view columns = "", const A&... arguments) {
        return Row(kind, "durationFrame=100 {0}", Format(columns, arguments...));
    }
    // Real damage, or with `type=Heal` healing, of that many points. It draws no random number.
    std::int32_t Points(double points, const std::string& columns = "") {
        return Row("BuffDamage", "type=Real source=FixedValue banCrit=true skillRateFactorSN={0} {1}", points, columns);
    }

    std::int32_t Give(std::int32_t buffId) { return Cast(buffId, *hero, *foe); }
    std::int32_t Take(std::int32_t buffId) { return Cast(buffId, *hero, *hero); }
    // The same with a snapshot that the test has prepared or reads afterwards.
    std::int32_t Give(std::int32_t buffId, Snapshot& snapshot) {
        return Peers().buffFactory->Apply(buffId, {.owner = hero, .snapshot = &snapshot}, foe);
    }
    std::int32_t Take(std::int32_t buffId, Snapshot& snapshot) {
        return Peers().buffFactory->Apply(buffId, {.owner = hero, .snapshot = &snapshot}, hero);
    }
    // The hero's attributes and one skill parameter.
    Snapshot& NewSnapshot(const char* tag = "A", std::int64_t value_SN = 0) {
        hero->property().handleSnapshot();
        Snapshot& snapshot = Peers().snapshotFactory->NewSnapshotOf(hero->property().snapshot());
        snapshot.SetAttributeBase(value_SN, tag, NumType::Number, true);
        return snapshot;
    }

    BuffSystem& buffs() const { return foe->buffSystem(); }
    BuffSustain* Held(std::int32_t buffId) const { return buffs().GetSpecifiedBuff(buffId); }  // by the foe
    static std::int64_t ValueOf(BuffCarrier& carrier, AttributeName attribute) {
        return carrier.property().GetValueSN(attribute);
    }
    static void SetValue(Unit& unit, AttributeName attribute, std::int64_t value_SN) {
        unit.property().SetAttributeBase(value_SN, attribute, NumType::Number);
        unit.property().handleSnapshot();
    }
    // The points that the foe lost while `action` ran.
    std::int64_t Lost(const std::function<void()>& action) {
        const std::int64_t before = Hp(*foe);
        action();
        return before - Hp(*foe);
    }
    std::int64_t Lost(std::int32_t buffId) {
        return Lost([&] { Give(buffId); });
    }

    // From now on each broadcast of the event adds "name " to the heard events, or "name(numbers) " if it has any.
    template <class... A>
    void Hear(EventOf<A...> event, const char* name) {
        auto& ear = static_cast<Ear<A...>&>(*_ears.emplace_back(std::make_unique<Ear<A...>>(_heard, name)));
        Peers().events->AddListener(event, ear, &Ear<A...>::OnEvent);
    }
    std::string TakeHeard() { return std::exchange(_heard, {}); }

private:
    template <class... A>
    struct Ear : Object {
        Ear(std::string& lines, const char* eventName) : heard(lines), name(eventName) {}
        void OnEvent(A... arguments) {
            std::string numbers;
            [[maybe_unused]] const auto note = [&numbers]<class T>([[maybe_unused]] const T& argument) {
                if constexpr (std::is_integral_v<T>) numbers += (numbers.empty() ? "" : ",") + std::to_string(argument);
            };
            (note(arguments), ...);
            heard += name + (numbers.empty() ? " " : "(" + numbers + ") ");
        }

        std::string& heard;
        std::string name;
    };

    std::string _heard;
    std::vector<std::unique_ptr<Object>> _ears;
};

}  // namespace rail::battle
