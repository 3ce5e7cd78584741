#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/object/ref.h"
#include "battle/flow/battle_control_manager.h"

namespace rail::battle {

// Hashes the state of the running battle once in each of its steps, at any `processSpeed`: every unit with its
// attributes, action and buffs, the bullets, the teams' cost and piles, and the random streams.
class BattleDigest : public Object {
public:
    // Call it from `BattleFixture::beforeLoading`, so that it runs between the teams' step and the units'.
    void Start();

    std::size_t StepCount() const { return _steps.size(); }
    std::uint64_t Course() const;  // of all steps
    // Kept apart because a playback takes the card AI's choices from the record, and so leaves this stream alone.
    std::uint64_t AiStream() const { return _aiStream; }
    // Names the first step and the part of the battle in which the two differ. Empty when they don't.
    std::string Difference(const BattleDigest& other) const;

private:
    struct Step {
        std::int32_t frame;
        std::uint64_t flow, units, attributes, buffs, bullets, cards, battleStream;
    };
    struct Part {
        const char* name;
        std::uint64_t Step::*hash;
    };
    static constexpr Part parts[] = {
        {"flow", &Step::flow},
        {"units", &Step::units},
        {"attributes", &Step::attributes},
        {"buffs", &Step::buffs},
        {"bullets", &Step::bullets},
        {"cards", &Step::cards},
        {"random stream", &Step::battleStream},
    };

    void TakeStep();

    Ref<BattleControlManager> _control;
    std::vector<Step> _steps;
    std::uint64_t _aiStream = 0;
};

}  // namespace rail::battle
