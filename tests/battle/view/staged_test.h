/*
 * Joins the staged duel to a test fixture and adds a matcher that takes a position within 0.01 of
 * the wanted point.
 */
#pragma once

#include <gmock/gmock.h>

#include "tests/battle/view/staged_duel.h"

namespace rail::battle {

class StagedTest : public testing::Test, public StagedDuel {};

MATCHER_P3(IsAt, x, y, z, "") {
    *result_listener << Format("{0}", arg);
    const engine::Vector3 wanted{static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
    return engine::Length(arg - wanted) < 0.01f;
}

}  // namespace rail::battle
