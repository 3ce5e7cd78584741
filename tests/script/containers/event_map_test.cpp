#include "script/containers/event_map.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/error/exception.h"

namespace rail {

namespace {

using testing::ElementsAre;
using Names = as3r::Map<String, int>;

// Records a map's events in one line: "change a, add a=1".
struct ChangeRecorder {
    explicit ChangeRecorder(Names& map) {
        map.OnChange.Add([this](const String& key) { text += Format("change {0}, ", key); });
        map.OnAdd.Add([this](const String& key, int value) { text += Format("add {0}={1}, ", key, value); });
        map.OnSet.Add([this](const String& key, int value) { text += Format("set {0}={1}, ", key, value); });
        map.OnDel.Add([this](const String& key) { text += Format("del {0}, ", key); });
        map.OnClear.Add([this] { text += "clear, "; });
    }
    std::string Take() { return std::exchange(text, {}); }

    std::string text;
};

TEST(EventMap, NotifiesAfterEachChange) {
    Names map(true);
    ChangeRecorder told(map);
    struct Case {
        const char* name;
        std::function<void()> change;
        const char* told;
        const char* keys;
    };
    const auto sum = [](int a, int b) { return a + b; };
    const Case cases[] = {
        {.name = "Add", .change = [&] { map.Add("b", 1); }, .told = "change b, add b=1, ", .keys = "b"},
        {.name = "write a new key",
         .change = [&] { map.SetItem("a", 2); },
         .told = "change a, add a=2, ",
         .keys = "b a"},
        {.name = "write an old key",
         .change = [&] { map.SetItem("b", 3); },
         .told = "change b, set b=3, ",
         .keys = "b a"},
        {.name = "Remove none", .change = [&] { map.Remove("x"); }, .told = "change x, del x, ", .keys = "b a"},
        {.name = "SafeRemove none", .change = [&] { map.SafeRemove("x"); }, .told = "", .keys = "b a"},
        {.name = "Ensure", .change = [&] { map.Ensure("c"); }, .told = "change c, add c=0, ", .keys = "b a c"},
        {.name = "Ensure again", .change = [&] { map.Ensure("c"); }, .told = "", .keys = "b a c"},
        {.name = "AppendValue",
         .change = [&] { map.AppendValue("b", 4, sum); },
         .told = "change b, set b=7, change b, ",
         .keys = "b a c"},
        {.name = "AppendValue without a function",
         .change = [&] { map.AppendValue("d", 9, 5, std::function<int(int, int)>()); },
         .told = "change d, add d=5, change d, ",
         .keys = "b a c d"},
        {.name = "RemoveAll",
         .change = [&] { map.RemoveAll([](const String&, int value) { return value > 4; }); },
         .told = "change b, del b, change d, del d, ",
         .keys = "a c"},
        {.name = "Clear", .change = [&] { map.Clear(); }, .told = "clear, ", .keys = ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        c.change();
        EXPECT_EQ(told.Take(), c.told);
        EXPECT_EQ(map.KeySeq().join(" "), c.keys);
    }
    map.ClearEvents();
    map.Add("a", 1);
    EXPECT_EQ(told.Take(), "");
}

TEST(EventMap, RejectedKeysChangeNothing) {
    Names map(true);
    map.Add("a", 1);
    ChangeRecorder told(map);
    EXPECT_THROW(map.Add("a", 2), DuplicateKeyException);
    EXPECT_THROW(map["b"], MissingKeyException);
    EXPECT_THROW(map.SetItem(String(), 2), NullArgumentException);
    EXPECT_THROW(map.ContainsKey(String()), NullArgumentException);
    EXPECT_EQ(map.GetIfExist("b", 7), 7);
    EXPECT_EQ(map["a"], 1);
    EXPECT_EQ(told.Take(), "");
}

TEST(EventMap, IteratesInSlotOrderUnlessKeyOrderIsTracked) {
    for (const bool keepsKeys : {false, true}) {
        vj::Map<int, int> map(keepsKeys);
        for (int i = 0; i < 4; ++i) map.Add(i, 10 * i);
        map.Remove(1);
        map.Remove(2);
        map.Add(7, 70);
        const std::vector<int> keys = keepsKeys ? std::vector{0, 3, 7} : std::vector{0, 7, 3};
        EXPECT_EQ(map.KeySeq().AsArray(), keys);
        EXPECT_THAT(map.ValueSeq(), ElementsAre(0, 70, 30));
        EXPECT_EQ(map.Clone().KeySeq().AsArray(), keys);
        EXPECT_THAT((vj::Map<int, int>(map, true).KeySeq()), ElementsAre(0, 7, 3));
    }
}

TEST(EventMap, MayBeModifiedWhileIteratingTrackedKeys) {
    Names map(true);
    for (const char* key : {"a", "b", "c"}) map.Add(key, 1);
    std::string seen;
    map.ForEachPairs([&](const String& key, int) {
        seen += key.View();
        if (key == "a") map.Remove("a");  // "b" moves up and is skipped
        if (key == "c") map.Add("d", 1);
    });
    EXPECT_EQ(seen, "acd");

    Names loose(map, false);
    EXPECT_THROW(loose.ForEachPairs([&](const String& key, int) { loose.Remove(key); }), InvalidOperationException);
    EXPECT_THROW(loose.Exists([&](const String&, int) { return loose.Ensure("x") > 0; }), InvalidOperationException);
}

TEST(EventMap, TestsAllPairs) {
    Names map;
    const auto isOne = [](const String&, int value) { return value == 1; };
    EXPECT_TRUE(map.HasEvery(isOne) && map.HasNone(isOne) && !map.HasAny(isOne));
    map.Add("a", 1);
    map.Add("b", 2);
    EXPECT_TRUE(!map.HasEvery(isOne) && !map.HasNone(isOne) && map.HasAny(isOne));
    const std::function<bool(const String&, int)> none;
    EXPECT_FALSE(map.Exists(none));
    EXPECT_EQ(map.RemoveAll(none).GetCount(), 2);
}

TEST(EventMap, ConvertsToAString) {
    as3r::Map<int, Value> map;
    EXPECT_EQ(map.ToString(), R"([["Map"]])");
    map.Add(5, "five");
    map.Add(6, Value());
    EXPECT_EQ(map.ToString(), R"([["Map"], {"5" : "five"}, {"6" : ""}])");
}

TEST(EventMap, ListenersMayBeAddedAndRemovedDuringADispatch) {
    Names map;
    std::string told;
    int second = 0;
    map.OnChange.Add([&](const String&) {
        told += "1";
        map.OnChange.Remove(second);
        map.OnChange.Add([&](const String&) { told += "3"; });
    });
    second = map.OnChange.Add([&](const String&) { told += "2"; });
    map.Add("a", 1);
    EXPECT_EQ(told, "12");
    map.Add("b", 1);
    EXPECT_EQ(told, "1213");
}

}  // namespace

}  // namespace rail
