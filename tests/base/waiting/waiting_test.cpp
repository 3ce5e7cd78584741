/*
 * Checks two ways of waiting: Holders stays held while at least one object holds it, and Requests
 * keeps callbacks until each is taken once.
 */
#include <gtest/gtest.h>

#include <functional>
#include <memory>

#include "base/waiting/holders.h"
#include "base/waiting/requests.h"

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
    EXPECT_TRUE(pause.IsHeld() && pause.IsHeldBy(*film) && !pause.IsHeldBy(menu));
    // Ends a holder without a call to Set; that alone releases the hold.
    film.reset();
    EXPECT_FALSE(pause.IsHeld());
}

TEST(Requests, EachIsAnsweredOnceByItsOwnAnswer) {
    Requests<std::function<int()>> requests;
    requests.Add([] { return 3; });
    const auto shield = requests.Add([] { return 2; });
    requests.Add([] { return 4; });
    // Takes a request out of turn by the handle that Add returned; the other two keep waiting.
    EXPECT_EQ(requests.Take(shield)(), 2);
    EXPECT_FALSE(requests.Take(shield)) << "answered twice";
    EXPECT_EQ(requests.TakeFirst([](const auto& request) { return request() > 3; })(), 4);
    EXPECT_EQ(requests.TakeFirst()(), 3);
    EXPECT_FALSE(requests.TakeFirst()) << "nobody waits";
}

}  // namespace
}  // namespace rail
