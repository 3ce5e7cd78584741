/*
 * Checks the order in which a state machine enters, updates and leaves its states, and the type
 * checks on its shared data. The traced states append to one string, so a single comparison covers
 * the whole sequence.
 */
#include "train/journey/fsm.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"

namespace rail::train {
namespace {

class TracedState final : public FsmState {
public:
    TracedState(std::string& trace, char name, std::function<void()> onLeave = {})
        : _trace(trace), _name(name), _onLeave(std::move(onLeave)) {}
    void OnEnter() override { _trace += {'+', _name}; }
    void OnUpdate() override { _trace += _name; }
    void OnLeave() override {
        _trace += {'-', _name};
        if (_onLeave) _onLeave();
    }

private:
    std::string& _trace;
    char _name;
    std::function<void()> _onLeave;
};

TEST(Fsm, EveryEntryIsMatchedByOneExitEvenWhenAnExitChangesTheState) {
    std::string trace;
    Fsm machine;
    machine.Add<TracedState>(trace, 'a', [&] { machine.ChangeState(1, false); });
    machine.Add<TracedState>(trace, 'b');
    machine.Add<TracedState>(trace, 'c');
    machine.ChangeState(0, false);
    machine.ChangeState(0, false);
    // Asking for state 0 twice added nothing. Leaving a switches to b from inside the exit, so b
    // must be left as well before c is entered.
    machine.ChangeState(2, false);
    EXPECT_EQ(std::exchange(trace, ""), "+a-a+b-b+c");

    EXPECT_THROW(machine.ChangeState(3, false), MissingKeyException);
    machine.OnUpdate();
    // The flag forces c to be left and entered again; after Dispose updates do nothing, yet the
    // last state type stays readable.
    machine.ChangeState(2, true);
    machine.Dispose();
    machine.OnUpdate();
    EXPECT_EQ(trace, "c-c+c-c");
    EXPECT_EQ(machine.CurrStateType(), 2);
}

TEST(Fsm, TheBlackboardGivesBackOnlyTheTypeThatWasStored) {
    Fsm machine;
    EXPECT_EQ(machine.GetData<float>("time"), 0);
    // The literal 1.5 is a double, so reading it as a float must throw instead of converting.
    machine.SetData("time", 1.5);
    EXPECT_THROW(machine.GetData<float>("time"), InvalidCastException);
    machine.SetData("time", 2.5f);
    EXPECT_EQ(machine.GetData<float>("time"), 2.5f);
}

}  // namespace
}  // namespace rail::train
