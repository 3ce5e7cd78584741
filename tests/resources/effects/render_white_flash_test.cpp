/*
 * Checks a flash that raises _White_Intensity on a sprite renderer to a configured value, returns
 * it to 1 after a duration and refuses to start again during a cooldown. Frame() advances the
 * engine's time first and then updates the flash, so the update sees the new time.
 */
#include "resources/effects/render_white_flash.h"

#include <gtest/gtest.h>

#include "engine/render/sprite_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "engine/time/loop.h"
#include "tests/data/sample_tables.h"

namespace rail {
namespace {

class RenderWhiteFlashTest : public testing::Test, protected SampleTables {
protected:
    void Frame(double seconds) {
        engine::Loop::Get().Frame(seconds);
        flash.OnUpdate();
    }
    float Whiteness() const { return renderer.GetPropertyBlock().GetFloat("_White_Intensity"); }

    engine::GameObject& model = engine::GameObject::Create("monster");
    engine::SpriteRenderer& renderer = model.AddComponent<engine::SpriteRenderer>();
    RenderWhiteFlash flash;
};

TEST_F(RenderWhiteFlashTest, HasADurationAndACooldown) {
    Register("ConfigFactory", tables::ConfigFactory,
             "<a id='99900084' idCN='S'><mod>尸潮配置</mod><flashWhiteDuration>0.2</flashWhiteDuration>"
             "<flashWhiteValue>3</flashWhiteValue><flashWhiteCD>0.5</flashWhiteCD></a>");
    // Without a model, Flash must do nothing.
    flash.Init(nullptr);
    Frame(1);
    flash.Flash();
    EXPECT_FALSE(flash.isGlowing());
    flash.Init(&model);
    flash.Flash();
    EXPECT_EQ(Whiteness(), 3);
    Frame(0.15);
    EXPECT_EQ(Whiteness(), 3);
    // 0.15 and 0.1 make 0.25 seconds, past the duration of 0.2 but still within the cooldown of
    // 0.5.
    Frame(0.1);
    EXPECT_EQ(Whiteness(), 1);
    flash.Flash();
    EXPECT_FALSE(flash.isGlowing()) << "too soon";

    // The flash lasts in game time; the cooldown is in real time.
    Frame(0.3);
    // By now 0.55 seconds have passed, so a new flash may start. With game time stopped, 2.7 real
    // seconds do not end it.
    engine::Clock::Get().timeScale = 0;
    flash.Flash();
    for (int i = 0; i < 9; ++i) Frame(0.3);
    EXPECT_TRUE(flash.isGlowing());
}

TEST_F(RenderWhiteFlashTest, WorksWithoutItsRecord) {
    // The record has none of the flash fields, so a built-in value of 2 is used.
    Register("ConfigFactory", tables::ConfigFactory, "<a id='99900084' idCN='S'><mod>战斗配置</mod></a>");
    flash.Init(&model);
    Frame(0.2);
    flash.Flash();
    EXPECT_EQ(Whiteness(), 2);
}

}  // namespace
}  // namespace rail
