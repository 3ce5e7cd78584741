/*
 * Measures how long scripts compute and stops those that exceed the limit. The signal handler only
 * sets a hook; CountTick then does the counting at the script's next instruction, where a Lua
 * error can be raised. Both find what they need in the `LuaState`, whose address travels with the
 * signal.
 */
#include "engine/lua/run_limit.h"

#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstring>
#include <lua.hpp>
#include <string>

#include "engine/log/log.h"
#include "engine/lua/errors.h"
#include "engine/lua/state.h"

namespace rail::engine {

namespace {

constexpr std::chrono::milliseconds tick{10};
constexpr int tickSignal = SIGVTALRM;

// Within the limit the hook removes itself until the next signal. Beyond it the hook stays set, so
// the error comes back right after a `pcall` that caught it.
void CountTick(lua_State* lua, lua_Debug*) {
    LuaState& state = LuaState::Of(lua);
    if (!state.overrun && ++state.ticks <= state.mostTicks) {
        lua_sethook(lua, nullptr, 0, 0);
        return;
    }
    // Created only once, so that after a `pcall` it still names the line of the loop.
    if (!state.overrun) state.overrun = ErrorIn(lua, "the script runs for too long without returning to the game");
    RaiseError(lua, *state.overrun);
}

// A signal handler. Lua allows setting a hook in one.
void OnTick(int, siginfo_t* info, void*) {
    if (info->si_code != SI_TIMER) return;
    const auto& state = *static_cast<const LuaState*>(info->si_value.sival_ptr);
    // Another thread may be using Lua when the signal arrives, and its coroutine mustn't be
    // touched from here.
    if (state.visitor.load(std::memory_order_relaxed) != std::this_thread::get_id()) return;
    LuaRunLimit::CountNext(state.running.load(std::memory_order_relaxed));
}

void Handle(int signal) {
    struct sigaction action {};
    action.sa_sigaction = OnTick;
    action.sa_flags = SA_SIGINFO | SA_RESTART;
    ::sigaction(signal, &action, nullptr);
}

}  // namespace

LuaRunLimit::LuaRunLimit(LuaState& state) {
    Handle(tickSignal);
    sigevent event{};
    event.sigev_notify = SIGEV_THREAD_ID;
    event.sigev_signo = tickSignal;
    event.sigev_value.sival_ptr = &state;
    event._sigev_un._tid = ::gettid();
    _hasTimer = ::timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &_timer) == 0;
    if (!_hasTimer) {
        Log::Warning(std::string("Endless loops in scripts won't be noticed: ") + std::strerror(errno));
        return;
    }

    // 5000 ms at 10 ms a tick gives 500, so the 501st counted tick raises the error.
    state.mostTicks = static_cast<int>(longestRun / tick);
    const timespec time{.tv_sec = 0, .tv_nsec = std::chrono::nanoseconds(tick).count()};
    const itimerspec schedule{.it_interval = time, .it_value = time};
    ::timer_settime(_timer, 0, &schedule, nullptr);
}

LuaRunLimit::~LuaRunLimit() {
    if (_hasTimer) ::timer_delete(_timer);
}

void LuaRunLimit::CountNext(lua_State* lua) { lua_sethook(lua, CountTick, LUA_MASKCOUNT, 1); }

// A hook belongs to one coroutine. If it is still set, its tick is pending and would be lost when
// that coroutine stops running.
void LuaRunLimit::GoOn(lua_State* ended, lua_State* next) {
    if (lua_gethook(ended) != nullptr) [[unlikely]]
        CountNext(next);
}

}  // namespace rail::engine
