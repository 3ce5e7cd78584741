#pragma once

#include <array>
#include <cstdint>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "battle/buffs/buff_origin.h"
#include "data/framework/factory_base.h"

namespace rail::battle {

class BuffBase;
class BuffTypeBase;
class BuffCarrier;

// Makes all buffs, and keeps a mistake in their table from ending the battle.
class BuffFactory : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    using FactoryBase::Produce;

    void InitParams() override;
    void Clear() override;

    // A buff that has not started, to be handed to `target->AddBuff`. The snapshot's action data may exchange the
    // id. Returns null, after one line in the log, when the table has no such record.
    BuffBase* Produce(std::int32_t buffId, const BuffOrigin& origin, BuffCarrier* target);
    // Produces the buff, adds it and returns its branch code. An id below 1 does nothing and gives `branch::all`; a
    // null target or a missing record gives `branch::stop`.
    std::int32_t Apply(std::int32_t buffId, const BuffOrigin& origin, BuffCarrier* target);

    // The stacking policy that all buffs of this type share; null when there is no such record.
    BuffTypeBase* FindBuffType(std::int32_t buffTypeId);
    // Logs each message once a battle, however often the buff runs.
    void ReportMistake(std::string message);

    // Counts one more card made by a buff. False past `maxPrintedCards`.
    bool AdmitsCard() {
        if (_printedCards == maxPrintedCards) return false;
        ++_printedCards;
        return true;
    }

    // Counts how deeply buffs are added from within other buffs' starts, for as long as it lives.
    class Nesting {
    public:
        explicit Nesting(BuffFactory& factory) : _factory(factory) { ++_factory._depth; }
        Nesting(const Nesting&) = delete;
        ~Nesting() {
            if (--_factory._depth == 0) _factory._overflows = 0;
        }

        // False, with a line in the log, when the buff must not start.
        bool Admits(const CABase& record) {
            if (_factory._depth > maxDepth || _factory._overflows >= maxOverflows) [[unlikely]] {
                Refuse();
                return false;
            }
            _factory._chain[static_cast<std::size_t>(_factory._depth - 1)] = &record;
            return _factory.AdmitsInThisStep(record);
        }

    private:
        void Refuse();

        BuffFactory& _factory;
    };

    // All of these decide how a battle with such a mistake goes, so replays depend on them.
    static constexpr std::int32_t maxDepth = 64;
    // A tree that contains itself twice would reach the limit 2^64 times. After this many, the whole chain is cut.
    static constexpr std::int32_t maxOverflows = 16;
    // In one step, since nothing returns to its pool before that ends. Triggers that feed each other can fan out for
    // hours without going deep.
    static constexpr std::int32_t maxAdditions = 20000;
    // For the rest of a battle that has reached that limit once: it would do so in every step, and fill the memory.
    static constexpr std::int32_t maxAdditionsAfterRunaway = 100;
    // In one battle. A recycled card that finds its pool full keeps its memory until the scene ends.
    static constexpr std::int32_t maxPrintedCards = 20000;

private:
    bool AdmitsInThisStep(const CABase& record);

    std::int32_t _depth = 0;
    std::array<const CABase*, maxDepth> _chain{};  // the records being added, outermost first
    std::int32_t _overflows = 0;                   // since the outermost addition began
    std::int32_t _additions = 0;
    std::int32_t _additionsPerStep = maxAdditions;
    std::int32_t _stepOfAdditions = 0;
    std::int32_t _printedCards = 0;
    std::vector<std::pair<std::int32_t, BuffTypeBase*>> _buffTypes;
    std::set<std::string> _reported;
};

}  // namespace rail::battle
