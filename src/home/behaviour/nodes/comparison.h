#pragma once

#include <cstdint>

#include "home/behaviour/node.h"

namespace rail::home::ai {

enum class enCompare : std::int32_t { equal, greater, greaterAndEqual, less, lessAndEqual, unEqual };
enum class enBoolCompare : std::int32_t { equal, unEqual };

// These log an unknown comparison and return false. Floats are equal within 0.00001.
bool Compare(std::int32_t a, enCompare comp, std::int32_t b);
bool Compare(float a, enCompare comp, float b);
bool CompareEquality(bool areEqual, enBoolCompare comp);
bool UnknownComparison(std::int32_t comp);

template <class T>
bool Compare(const T& a, enBoolCompare comp, const T& b) {
    return CompareEquality(a == b, comp);
}

// A condition that can also store its result.
class ResultConditionalCA : public ConditionalCA {
public:
    TREE_MEMBERS(ConditionalCA, ret, alwaysSuccess);

    Value<bool> ret;  // not written if it is a constant
    bool alwaysSuccess = false;

protected:
    bool Answer(const Node& node, bool result) const;
};

}  // namespace rail::home::ai
