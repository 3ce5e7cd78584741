#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <string>

#include "engine/log/console.h"
#include "engine/log/log.h"

// Shows a test's log only if the test fails. The whole log, which a crash doesn't lose either, goes to a file beside
// the program.
class QuietLog : public testing::EmptyTestEventListener {
public:
    explicit QuietLog(const std::string& program) {
        const char* shard = std::getenv("GTEST_SHARD_INDEX");
        rail::engine::Log::SetFilePath(program + (shard == nullptr ? "" : std::string(".") + shard) + ".log");
        rail::engine::HoldConsoleLog();
    }

private:
    void OnTestStart(const testing::TestInfo&) override { rail::engine::TakeHeldConsoleLog(); }
    void OnTestEnd(const testing::TestInfo& test) override {
        const std::string log = rail::engine::TakeHeldConsoleLog();
        if (test.result()->Failed() && !log.empty()) std::fprintf(stderr, "Its log ends with:\n%s", log.c_str());
    }
};
