#include "script/containers/seq.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

#include "base/error/exception.h"
#include "script/containers/event_map.h"

namespace rail {

namespace {

using testing::ElementsAre;
using Ints = as3r::Seq<int>;
using GameInts = vj::Seq<int>;
using Values = as3r::Seq<Value>;

const double nan = std::numeric_limits<double>::quiet_NaN();

std::string Text(const Ints& seq) { return seq.join(" "); }

// Returns the type of the exception that a call throws, or "".
template <class Call>
std::string ErrorOf(Call call) {
    try {
        call();
        return "";
    } catch (const Exception& error) {
        return std::string(error.TypeName());
    }
}

}  // namespace

TEST(Seq, ReadsAndWritesPastItsEndOnlyInScripts) {
    Ints seq{1, 2, 3};
    EXPECT_EQ(seq[5], 0);
    EXPECT_EQ(seq.GetCount(), 3);
    seq.SetItem(5, 7);
    EXPECT_THAT(seq, ElementsAre(1, 2, 3, 0, 0, 7));
    EXPECT_THROW(seq[-1], OutOfRangeException);
    EXPECT_THROW(seq.SetItem(-1, 0), OutOfRangeException);

    GameInts game{1, 2, 3};
    EXPECT_THROW(game[3], OutOfRangeException);
    EXPECT_THROW(game.SetItem(3, 0), OutOfRangeException);
    EXPECT_EQ(Ints{1}.SecondOrDefault(), 0);
    EXPECT_THROW(GameInts{1}.SecondOrDefault(), OutOfRangeException);
    EXPECT_EQ(GameInts().SecondOrDefault(), 0);
    EXPECT_EQ(ErrorOf([] { Ints().Last(); }), "Exception");
    EXPECT_EQ(ErrorOf([] { GameInts().Last(); }), "OutOfRangeException");
}

TEST(Seq, SetsItsLength) {
    Ints seq{1, 2, 3, 4, 5};
    seq.SetLength(2);
    EXPECT_THAT(seq, ElementsAre(1, 2));
    seq.SetLength(4);
    EXPECT_THAT(seq, ElementsAre(1, 2, 0, 0));
    EXPECT_THROW(seq.SetLength(-1), OutOfRangeException);
    EXPECT_EQ(Ints(100, true).GetCount(), 0);
    EXPECT_THAT(Ints(7), ElementsAre(7));
    EXPECT_THAT(as3r::Seq<bool>(true, 2), ElementsAre(true, true));
}

TEST(Seq, CutsSlices) {
    const Ints seq{1, 2, 3, 4, 5};
    struct Case {
        const char* name;
        Ints slice;
        const char* expected;
    };
    const Case cases[] = {
        {.name = "Sub past the end", .slice = seq.Sub(2, 10), .expected = "3 4 5"},
        {.name = "Sub behind the end", .slice = seq.Sub(7, 2), .expected = ""},
        {.name = "Sub of nothing", .slice = seq.Sub(-3, 0), .expected = ""},
        {.name = "Left", .slice = seq.Left(2), .expected = "1 2"},
        {.name = "Left of all", .slice = seq.Left(9), .expected = "1 2 3 4 5"},
        {.name = "Right", .slice = seq.Right(4), .expected = "2 3 4 5"},
        {.name = "Right of nothing", .slice = seq.Right(-1), .expected = ""},
        {.name = "Right of all", .slice = seq.Right(5), .expected = "1 2 3 4 5"},
    };
    for (const Case& c : cases) EXPECT_EQ(Text(c.slice), c.expected) << c.name;
    EXPECT_THROW(seq.Sub(-1, 3), OutOfRangeException);
}

TEST(Seq, ServesAsStackAndQueue) {
    Ints seq;
    EXPECT_EQ(seq.pop(), 0);
    EXPECT_EQ(seq.shift(), 0);
    seq.StackPush(1);
    seq.StackPush(2);
    EXPECT_EQ(seq.StackPop(), 2);
    seq.QueuePush(3);
    EXPECT_THAT(seq, ElementsAre(3, 1));
    EXPECT_EQ(seq.QueuePop(), 1);
}

TEST(Seq, EqualityAndOrderingAreIndependent) {
    const as3r::Seq<double> reals{1, nan};
    EXPECT_TRUE(reals.Contains(nan));
    EXPECT_TRUE(reals.Has(nan));
    EXPECT_EQ(ErrorOf([&] { reals.ContainsInt(1); }), "ArgumentException");
    EXPECT_TRUE(Ints({1, 3}).ContainsInt(3));
    EXPECT_FALSE(as3r::Seq<bool>().ContainsInt(3));

    const Values values{Value(), 2, "two"};
    EXPECT_TRUE(values.Contains("two"));
    EXPECT_EQ(ErrorOf([&] { values.Has("two"); }), "NullReferenceException");  // null comes first
    EXPECT_EQ(ErrorOf([&] { Values{2, "two"}.Has("two"); }), "ArgumentException");
}

TEST(Seq, ComparesWithAnyListOfItsType) {
    struct Case {
        Ints one;
        GameInts other;
        int sign;
    };
    const Case cases[] = {
        {.one = {1, 2}, .other = {1, 2, 3}, .sign = -1},
        {.one = {1, 3}, .other = {1, 2}, .sign = 1},
        {.one = {1, 2}, .other = {1, 2}, .sign = 0},
    };
    for (const Case& c : cases) EXPECT_EQ(c.one.CompareTo(&c.other), c.sign);
    const Values values{1, 2};
    EXPECT_EQ(Ints({1, 2}).CompareTo(&values), -1);
    EXPECT_EQ(Ints().CompareTo(nullptr), -1);

    const auto itself = MakeShared<Values>(), other = MakeShared<Values>();
    itself->Add(itself);
    other->Add(other);
    EXPECT_EQ(ErrorOf([&] { itself->CompareTo(other.Get()); }), "InvalidOperationException");
    itself->Clear();
    other->Clear();
}

TEST(Seq, AppendsOnlyWhatIsNew) {
    Ints seq{1};
    seq.Append(1).Append(std::vector{2, 2, 3}).Append(0, 4).Append(0, 4);
    EXPECT_THAT(seq, ElementsAre(4, 1, 2, 3));
    seq.AddEnumerable(seq);
    EXPECT_EQ(seq.GetCount(), 8);
}

TEST(Seq, EditsAsScriptArraysDo) {
    Ints seq{1};
    EXPECT_EQ(seq.push(2, 3), 3);
    EXPECT_EQ(seq.unshift(8, 9), 5);  // one after the other
    EXPECT_THAT(seq, ElementsAre(9, 8, 1, 2, 3));
    EXPECT_EQ(&seq.splice(1, 2, {5, 6, 7}), &seq);
    EXPECT_THAT(seq, ElementsAre(9, 5, 6, 7, 2, 3));
    seq.splice(99, 2, {4});
    seq.insertAt(99, 0);
    EXPECT_EQ(seq.removeAt(0), 9);
    EXPECT_THAT(seq, ElementsAre(5, 6, 7, 2, 3, 4, 0));
    EXPECT_EQ(seq.concat(std::vector{1}).GetCount(), 8);

    EXPECT_THROW(seq.splice(1, 7), OutOfRangeException);
    EXPECT_THROW(seq.splice(-1, 0), OutOfRangeException);
    EXPECT_THROW(seq.insertAt(-1, 0), OutOfRangeException);
    EXPECT_THROW(seq.removeAt(7), OutOfRangeException);
    EXPECT_EQ(seq.GetCount(), 7);
}

TEST(Seq, UntypedAccessAcceptsOnlyItsItemType) {
    Ints seq;
    const Value mixed[] = {1, 2.0, 3};
    EXPECT_THROW(seq.push(mixed), InvalidCastException);
    EXPECT_THAT(seq, ElementsAre(1));
    as3r::Seq<String> texts;
    const Value nullable[] = {"a", Value()};
    EXPECT_EQ(texts.push(nullable), 2);
    EXPECT_TRUE(texts.Last().IsNull());
}

TEST(Seq, WorksAsAnUntypedCollection) {
    Ints seq{1, 2};
    Collection& list = seq;
    list.Set(1, 5);
    EXPECT_EQ(list.At(1), Value(5));
    EXPECT_THROW(list.Set(2, 5), OutOfRangeException);
    EXPECT_THROW(list.Set(0, "five"), InvalidCastException);
    list.SetCount(3);
    EXPECT_THAT(seq, ElementsAre(1, 5, 0));
}

TEST(Seq, ReferenceCyclesAreFreed) {
    Ref<Values> link;
    {
        as3r::ScriptContext context;
        const as3r::ScriptContext::Use use(context);
        const auto knot = MakeShared<Values>();
        knot->Add(knot);
        link = knot.Get();
    }
    EXPECT_FALSE(link);

    auto chain = MakeShared<Values>();
    for (int i = 0; i < 300'000; ++i) {
        auto next = MakeShared<Values>();
        next->Add(std::exchange(chain, nullptr));
        chain = next;
    }  // destroyed without deep recursion
}

TEST(Seq, ConvertsToAString) {
    EXPECT_EQ(as3r::Seq<bool>({true, false}).join(","), "True,False");
    EXPECT_EQ(as3r::Seq<double>({0.5, 3}).join({}), "0.53");
    EXPECT_EQ(ErrorOf([] { Values{1, Value()}.join(","); }), "NullReferenceException");
    EXPECT_EQ(GameInts({1, 2, 3}).ToString(), "Seq<Int32>(3): 1 2 3");
    EXPECT_EQ(vj::Seq<Value>().ToString(), "Seq<Object>(0):");
    EXPECT_EQ(vj::Seq<Value>({"a", Value()}).ToString(), "Seq<Object>(2): a null");
    EXPECT_EQ(Ints({1, 2}).ToObjectSeq().join("+"), "1+2");
}

TEST(Seq, RandomPickFromAnEmptySequenceThrows) {
    try {
        GameInts().Rand();
        FAIL();
    } catch (const OutOfRangeException& error) {
        EXPECT_EQ(error.Message(), "Rand Method Cannot Apply To Seq(0) .");
    }
    EXPECT_EQ(Ints().RandItem(5), 5);
    EXPECT_EQ(Ints({6}).Rand(), 6);
}

TEST(Seq, FoldsAndSearches) {
    const auto isOdd = [](int item) { return item % 2 != 0; };
    const Ints seq{2, 3, 4, 5, 6};
    EXPECT_EQ(seq.FirstMatch(isOdd, 0), 3);
    EXPECT_EQ(seq.LastMatch(isOdd, 0), 5);
    EXPECT_EQ(Ints({1}).LastMatch(isOdd, 0), 1);
    EXPECT_EQ(seq.LastMatch(
                  isOdd, [](int item) { return ToText(item); }, std::string("none")),
              "5");
    EXPECT_EQ(Ints({2}).FirstMatch(isOdd, -1), -1);
    EXPECT_DOUBLE_EQ(seq.Frequency(isOdd), 0.4);
    EXPECT_TRUE(std::isnan(Ints().Frequency(isOdd)));
    EXPECT_TRUE(Ints().HasEvery(isOdd) && Ints().HasNone(isOdd) && !Ints().HasAny(isOdd));

    EXPECT_EQ(seq.Reduce([](int sum, int item) { return sum * 10 + item; }), 23456);
    EXPECT_EQ(seq.Reduce([](std::string text, int item) { return text + ToText(item); }, std::string(":")), ":23456");
    EXPECT_THROW(Ints().Reduce(std::plus()), Exception);
    const as3r::Seq<double> equals{0.25, 0.5, 0.75};
    EXPECT_EQ(equals.GetMaxBy([](double a, double b) { return int(a) - int(b); }), 0.75);  // the last of equal items
}

TEST(Seq, MakesNewSequences) {
    const Ints seq{1, 1, 2, 1};
    EXPECT_THAT(seq.Unique(), ElementsAre(1, 2));
    EXPECT_THAT(seq.Distinct([](int item) { return item > 0; }), ElementsAre(true));
    EXPECT_THAT(seq.Reversal(), ElementsAre(1, 2, 1, 1));
    EXPECT_THAT(seq.Remove([](int item) { return item == 1; }), ElementsAre(2));
    EXPECT_THAT(Ints({1, 2, 3}).Scroll(4), ElementsAre(2, 3, 1));
    EXPECT_THROW(Ints({1, 2, 3}).Scroll(-1), OutOfRangeException);
    EXPECT_THAT(Ints({1, 2, 3, 4, 5}).Partition(-2), ElementsAre(ElementsAre(1, 2), ElementsAre(3, 4)));
    EXPECT_TRUE(seq.Partition(0).IsEmpty());
    EXPECT_THAT(seq.MergeWith([](int a, double b) { return a * b; }, as3r::Seq<double>{0.5, 1.5}),
                ElementsAre(0.5, 1.5));
    EXPECT_THAT(Ints::Combine(seq, std::vector{7}), ElementsAre(1, 1, 2, 1, 7));
    EXPECT_THAT(Ints::Parse(3, [](int i) { return 10 * i; }), ElementsAre(0, 10, 20));

    EXPECT_THAT(seq + 3, ElementsAre(1, 1, 2, 1, 3));
    EXPECT_THAT(seq - 1, ElementsAre(1, 2, 1));
    EXPECT_THAT(seq + Ints{3}, ElementsAre(1, 1, 2, 1, 3));
    EXPECT_THAT(seq - Ints{1}, ElementsAre(2));
}

TEST(Seq, ShuffleKeepsAllItems) {
    const Ints seq = Ints::Parse(50, std::identity());
    EXPECT_THAT(seq.Shuffle(), testing::UnorderedElementsAreArray(seq.AsArray()));
    EXPECT_NE(Text(seq.Shuffle()), Text(seq));
    const Ints some = seq.RandItems(10);
    EXPECT_EQ(some.Unique().GetCount(), 10);
    EXPECT_EQ(seq.RandItems(99).GetCount(), 50);
    EXPECT_TRUE(seq.RandItems(-1).IsEmpty());
}

TEST(Seq, ChangesInPlace) {
    EXPECT_EQ(Text(Ints({1, 2, 1}).Xor(1)), "2 1");
    EXPECT_EQ(Text(Ints({1, 2, 1}).Xor(std::vector{4, 4, 3})), "1 2 1 3");
    EXPECT_EQ(Text(Ints({1, 3, 1}).Replace(1, 2)), "2 3 1");
    EXPECT_EQ(Text(Ints({3, 2}).Replace(1, 2)), "3 2");
    EXPECT_EQ(Text(Ints({1, 2, 3, 1}).RemoveX(std::vector{1, 3})), "2");
    EXPECT_EQ(Text(Ints({1, 2, 3}).MergeWithX(std::plus(), Ints{10, 10})), "11 12 3");
}

TEST(Seq, StaysValidWhateverCallbacksDo) {
    as3r::Seq<String> names{"a", "b", "c", "d"};
    const auto failAtC = [](const String& name) -> bool {
        if (name == "c") throw Exception("no");
        return name == "a";
    };
    EXPECT_THROW(names.RemoveX(failAtC), Exception);
    EXPECT_EQ(names.join(""), "abcd");

    const auto grow = [&](const String&) {
        if (names.length() < 100) names.push("x", "y", "z");
        return false;
    };
    EXPECT_FALSE(names.HasAny(grow));
    const auto clear = [&](const String& name) {
        names.Clear();
        return name == "a";
    };
    EXPECT_EQ(names.Filter(clear).join(""), "a");
}

TEST(Seq, DeferredRemovalHappensAfterIteration) {
    Ints seq{5, 3, 5, 4};
    int calls = 0;
    seq.DoSeq([&](int item, int index) {
        if (index == 0) seq.DoSeqRemover_Reg(0);
        if (item == 4) seq.Add(6);  // visited too
        ++calls;
    });
    EXPECT_EQ(calls, 5);
    EXPECT_EQ(seq.GetCount(), 5);  // this overload defers removal to the next iteration
    seq.DoSeq([](int) {});
    EXPECT_THAT(seq, ElementsAre(3, 4, 6));
}

TEST(Seq, GroupsByKey) {
    Ints seq{1, 2, 3, 4, 5};
    const auto byRest = [](int item) { return item % 3; };
    const auto classes = seq.Classify(byRest, false);
    EXPECT_EQ(Text(classes["1"]), "1 4");
    EXPECT_THAT(classes.KeySeq(), ElementsAre("1", "2", "0"));
    EXPECT_THAT(seq.MergeBy(byRest, std::plus()), ElementsAre(5, 7, 3));
}

TEST(Seq, SortKeepsItsExactOrderOfEqualItems) {
    const auto ascending = [](int a, int b) { return a - b; };
    Ints seq{9, 8, 7, 6, 5, 4};
    seq.QuickSort(ascending, 2, 4);
    EXPECT_THAT(seq, ElementsAre(9, 8, 5, 6, 7, 4));
    EXPECT_THAT(seq.SortBy([](int item) { return -item; }), ElementsAre(9, 8, 7, 6, 5, 4));
    EXPECT_THAT(seq, ElementsAre(9, 8, 5, 6, 7, 4));

    // Compares by tens. Only `sort` is stable and keeps 11 before 10.
    const auto byTens = [](int a, int b) { return a / 10 - b / 10; };
    const Ints ties{11, 0, 10};
    EXPECT_THAT(ties.SortBy(byTens), ElementsAre(0, 10, 11));
    Ints stable = ties;
    stable.sort(byTens);
    EXPECT_THAT(stable, ElementsAre(0, 11, 10));
}

TEST(Seq, SurvivesAComparisonThatContradictsItself) {
    for (const int answer : {-1, 1, 0}) {
        Ints seq = Ints::Parse(1000, std::identity());
        seq.SortByX([&](int, int) { return answer; });
        EXPECT_EQ(seq.Unique().GetCount(), 1000);
    }
    Ints seq = Ints::Parse(1000, std::identity());
    unsigned state = 1;
    seq.SortByX([&](int, int) { return static_cast<int>((state = state * 1664525 + 1013904223) >> 16) % 3 - 1; });
    EXPECT_EQ(seq.Unique().GetCount(), 1000);
}

}  // namespace rail
