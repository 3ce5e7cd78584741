/*
 * Checks how a log line travels from the call to listeners, the log file and the console.
 * Listeners on the main thread hear it during the call, while lines of other threads wait for
 * Log::Pump(). The file and the console each get their own shortened form of the text.
 */
#include "engine/log/log.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "base/error/exception.h"
#include "engine/log/console.h"

namespace rail::engine {
namespace {

// The subscription captures this, so a Heard must stay where it was made. The lines are declared
// first, so they exist before the first delivery and outlive the subscription.
struct Heard {
    std::vector<LogLine> lines;
    LogSubscription subscription = Log::Subscribe([this](const LogLine& line) { lines.push_back(line); });
};

TEST(Log, MainThreadMessagesAreDeliveredImmediatelyInOrder) {
    Heard heard;
    Log::Info("<color=red>one</color>");
    Log::Warning("two");
    Log::Error("three");
    Log::Exception(FormatException("four"));
    // An assertion that holds logs nothing, so six calls give five lines.
    Log::Assert(true, "not said");
    Log::Assert(false, "five");

    ASSERT_EQ(heard.lines.size(), 5u);
    const std::pair<LogLevel, const char*> expected[] = {
        {LogLevel::Info, "<color=red>one</color>"},     {LogLevel::Warning, "two"}, {LogLevel::Error, "three"},
        {LogLevel::Exception, "FormatException: four"}, {LogLevel::Assert, "five"},
    };
    for (std::size_t i = 0; i < heard.lines.size(); ++i) {
        EXPECT_EQ(heard.lines[i].level, expected[i].first);
        EXPECT_EQ(heard.lines[i].text, expected[i].second);
        // Info and Warning, at 0 and 1, carry no trace; the three graver levels do.
        EXPECT_EQ(heard.lines[i].trace.empty(), i < 2) << i;
    }
}

TEST(Log, OtherThreadsLinesWaitForThePump) {
    Heard heard;
    // The join makes sure that the message has been logged before the check, so an empty list
    // means that it waits and not that it's late.
    std::thread([] { Log::Warning("from a worker"); }).join();
    EXPECT_TRUE(heard.lines.empty());

    Log::Pump();
    // The second pump shows that a delivered line has left the queue.
    Log::Pump();
    ASSERT_EQ(heard.lines.size(), 1u);
    EXPECT_EQ(heard.lines[0].text, "from a worker");
}

TEST(Log, ListenersMayLogThrowAndUnsubscribeDuringTheCall) {
    LogSubscription leaving;
    int calls = 0;
    // Runs first, as the first to subscribe. It drops the second listener before its turn, and its
    // own message reaches the third but not itself, so calls stays at 1. Both that message and its
    // exception arrive ahead of "start", which is still being delivered.
    const LogSubscription failing = Log::Subscribe([&](const LogLine&) {
        ++calls;
        leaving = {};
        Log::Info("said by the listener");
        throw ArgumentException("listener failed");
    });
    leaving = Log::Subscribe([](const LogLine&) { FAIL() << "left before its turn"; });
    Heard heard;

    Log::Info("start");

    EXPECT_EQ(calls, 1);
    ASSERT_EQ(heard.lines.size(), 3u);
    EXPECT_EQ(heard.lines[0].text, "said by the listener");
    EXPECT_EQ(heard.lines[1].text, "ArgumentException: listener failed");
    EXPECT_EQ(heard.lines[2].text, "start");
}

TEST(Log, TheFileGetsMessagesWithoutColourMarkup) {
    // The process id keeps test processes that run at the same time from sharing a file.
    const std::string path = testing::TempDir() + std::to_string(::getpid()) + "log_test.log";
    Log::SetFilePath(path);
    EXPECT_EQ(Log::FilePath(), path);
    Log::Info("<color=black>测试: </color>done");
    // Takes the log off the file before it's read, so "after" must not show up there.
    Log::SetFilePath("");
    Log::Info("after");

    std::stringstream text;
    text << std::ifstream(path).rdbuf();
    std::filesystem::remove(path);
    // Skips the 13 characters of the time by length, since their value changes with each run.
    EXPECT_EQ(text.str().substr(std::string("12:34:56.789 ").size()), "测试: done\n");
}

TEST(Log, TheConsoleShowsAProblemInAFewLinesWithoutCppStacks) {
    Log::Error("The first problem names the log file");
    // Discards the first problem's output, so that the comparisons below can be exact.
    TakeHeldConsoleLog();
    // Of these lines the console keeps the heading and the one in Shop.lua; the [C] line and the
    // C++ line go.
    std::string trace = "stack traceback:\n\t[C]: in field 'index'\n\tShop.lua:5: in function 'Buy'\n  at rail::Call()";
    Log::Exception(rail::Exception(ErrorKind::Script, "Shop.lua:7: no such good", trace));
    EXPECT_EQ(
        TakeHeldConsoleLog(),
        "exception: ScriptException: Shop.lua:7: no such good\nstack traceback:\n\tShop.lua:5: in function 'Buy'\n");

    Log::Error("a report: {\"desc\": \"ScriptException: Shop.lua:7: no such good\"}");
    EXPECT_EQ(TakeHeldConsoleLog(), "") << "the console has just shown that";

    Log::Error("AI/Life.txt can't be read: no comma\n  at rail::ReadJson()\n  at main");
    EXPECT_EQ(TakeHeldConsoleLog(), "error: AI/Life.txt can't be read: no comma\n");

    std::string report;
    // A hundred lines must shrink to ten at most.
    for (int i = 0; i < 100; ++i) report += std::to_string(i) + "\n";
    Log::Error(report);
    EXPECT_LE(std::ranges::count(TakeHeldConsoleLog(), '\n'), 10);
}

TEST(Log, FailureToOpenTheFileIsLogged) {
    Heard heard;
    // The listener is in place beforehand, because the failure is reported during this call.
    Log::SetFilePath("/no/such/folder/game.log");
    ASSERT_EQ(heard.lines.size(), 1u);
    EXPECT_EQ(heard.lines[0].text, "The log can't be written to /no/such/folder/game.log: No such file or directory");
    EXPECT_EQ(Log::FilePath(), "");
}

}  // namespace
}  // namespace rail::engine
