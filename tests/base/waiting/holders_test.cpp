/*
 * Checks that holders are told apart by object: two holds by menu need one release, and a
 * destroyed film stops holding by itself.
 */
#include "base/waiting/holders.h"

#include <gtest/gtest.h>

#include <memory>

namespace rail {
namespace {

TEST(Holders, HoldUntilTheLastOneLetsGoOrEnds) {
    Holders pause;
    const Object menu;
    auto film = std::make_unique<Object>();
    pause.Set(menu, true);
    pause.Set(menu, true);
    pause.Set(*film, true);
    pause.Set(menu, false);
    EXPECT_TRUE(pause.IsHeld());
    film.reset();
    EXPECT_FALSE(pause.IsHeld());
}

}  // namespace
}  // namespace rail
