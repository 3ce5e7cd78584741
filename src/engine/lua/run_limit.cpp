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

constexpr int mostTicks = 5;
constexpr int tickSignal = SIGVTALRM;

bool IsExceeded(const LuaState& state) { return state.ticks.load(std::memory_order_relaxed) > mostTicks; }

void Interrupt(lua_State* lua, lua_Debug*) {
    LuaState& state = LuaState::Of(lua);
    if (!IsExceeded(state)) {
        lua_sethook(lua, nullptr, 0, 0);  // the run that exceeded the limit is over
        return;
    }
    // Created only once, so that after a `pcall` it still names the line of the loop.
    if (!state.overrun) state.overrun = ErrorIn(lua, "the script runs for too long without returning to the game");
    RaiseError(lua, *state.overrun);
}

void SetHook(lua_State* lua) { lua_sethook(lua, Interrupt, LUA_MASKCOUNT, 1); }

// A signal handler. Lua allows setting a hook in one.
void OnTick(int, siginfo_t* info, void*) {
    if (info->si_code != SI_TIMER) return;
    auto& state = *static_cast<LuaState*>(info->si_value.sival_ptr);
    if (state.visits.load(std::memory_order_relaxed) == 0) return;
    state.ticks.store(state.ticks.load(std::memory_order_relaxed) + 1, std::memory_order_relaxed);
    if (IsExceeded(state)) SetHook(state.running.load(std::memory_order_relaxed));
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

    const auto tick = std::chrono::nanoseconds(longestRun) / mostTicks;
    constexpr long nanosecondsPerSecond = 1'000'000'000;
    const timespec time{.tv_sec = tick.count() / nanosecondsPerSecond, .tv_nsec = tick.count() % nanosecondsPerSecond};
    const itimerspec schedule{.it_interval = time, .it_value = time};
    ::timer_settime(_timer, 0, &schedule, nullptr);
}

LuaRunLimit::~LuaRunLimit() {
    if (_hasTimer) ::timer_delete(_timer);
}

void LuaRunLimit::GoOnIn(lua_State* lua) {
    if (IsExceeded(LuaState::Of(lua))) [[unlikely]]
        SetHook(lua);
}

}  // namespace rail::engine
