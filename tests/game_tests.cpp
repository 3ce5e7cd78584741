#include <gtest/gtest.h>

#include "app/describe_all.h"
#include "base/registry/class_registry.h"
#include "core/bus/cbus.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "script/containers/random.h"
#include "tests/damage.h"
#include "tests/quiet_log.h"

namespace {

// Makes each test repeatable. Singletons die with the engine, but those that a test without an engine created would
// live on into the next test. So would the bus, unless the fixture ends it before its engine.
class FreshStart : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { rail::vj::Random::Seed(rail::Damage::Seed()); }
    void OnTestEnd(const testing::TestInfo&) override {
        if (rail::CBus::HasInstance()) rail::CBus::Instance().Destroy();
        rail::OneInstance<rail::HotfixSetting>::Release();
        rail::OneInstance<rail::GameSetting>::Release();
    }
};

}  // namespace

// The main function of the game rooms' tests.
int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    rail::ClassRegistry::Get().Include(rail::DescribeAll);
    testing::TestEventListeners& listeners = testing::UnitTest::GetInstance()->listeners();  // take ownership
    listeners.Append(new FreshStart);
    listeners.Append(new QuietLog(arguments[0]));
    return RUN_ALL_TESTS();
}
