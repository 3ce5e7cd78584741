#pragma once

#include <cstdint>
#include <unordered_map>

#include "base/value/collection.h"
#include "script/vm/cpu.h"

namespace rail::gs {

// Hashes in agreement with Value's ==.
struct ValueHash {
    std::size_t operator()(const Value& value) const;
};

// The open select or sort block of a CPU; blocks don't nest. The lines up to the closing command run once for each
// element, which they find in $__it, and leave a truth value or a weight in the register:
//
//     select $cards
//         gt $__it.cost 2
//     sort desc
//         get $__it.attack
//     endSort
//
// Each operation is a host command and returns the new register.
class SelectSession {
public:
    Value StartSelect(GSVirtualMachine& vm, Arguments args);
    Value StartSort(GSVirtualMachine& vm, Arguments args);  // also closes an open select, and sorts its result
    Value End(GSVirtualMachine& vm, Arguments args);

private:
    enum class SelectSessionType : std::uint8_t { NONE, ALL, SORT_ASC, SORT_DESC, SORT_MIN, SORT_MAX };

    static SelectSessionType SortTypeOf(const Value& word);
    static void JumpToSelectEnd(GSVirtualMachine& vm);
    void Open(GSVirtualMachine& vm, SelectSessionType type, Value elements);
    bool RecordAndAdvance(GSVirtualMachine& vm);
    Value Close();
    void SortElements(Collection& elements) const;
    Value BestElement(const Collection& elements) const;
    double WeightOf(const Value& element) const;

    SelectSessionType _type = SelectSessionType::NONE;
    std::int32_t _bodyLine = 0;
    std::size_t _position = 0;
    Value _elements;
    std::vector<Value> _selected;
    std::unordered_map<Value, double, ValueHash> _weights;  // equal elements share the last one's weight
};

}  // namespace rail::gs
