/*
 * Tests the sparse script array, which keeps a length apart from the elements it stores, so that
 * an index may be a hole. Array builds one from short text and Written turns one back, both with
 * "_" for a hole, so that most cases read as text before and after. The tests follow growth,
 * removal, splicing, searching, visiting and sorting, with special attention to holes, because
 * several methods count stored elements rather than indices.
 */
#include "script/dynamic/sparse_array.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "base/error/exception.h"
#include "base/registry/convert.h"
#include "script/bytes/tzq_encoder.h"
#include "script/dynamic/dynamic_object.h"
#include "tests/script/dynamic/undefined.h"

namespace rail::as3r {
namespace {

// Builds an array from text: "a,b" has two elements, and "_" is a hole.
Shared<AS3Array> Array(std::string_view text) {
    auto array = MakeShared<AS3Array>();
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t end = std::min(text.find(',', at), text.size());
        const std::string_view element = text.substr(at, end - at);
        if (element == "_") {
            // Raising the length without storing anything is what makes a hole.
            array->SetLength(array->Length() + 1);
        } else {
            array->Add(element);
        }
        // Steps over the comma. Behind the last element this passes the end of the text and stops
        // the loop.
        at = end + 1;
    }
    return array;
}

// Looks into the stored elements first, because reading a hole through the array gives undefined
// just like a stored undefined. A stored null comes out as empty text, and elements at negative
// indices don't appear.
std::string Written(const AS3Array& array) {
    std::string text;
    for (std::int32_t i = 0; i < array.Length(); ++i) {
        text += i == 0 ? "" : ",";
        text += array.Elements().Find(i) == nullptr ? "_" : array.getString(i).Str();
    }
    return text;
}

TEST(AS3Array, GrowsWithHoles) {
    const auto array = Array("a");
    // Reading behind the end doesn't grow the array; writing does, and only the written element
    // takes up storage.
    EXPECT_TRUE((*array)[5].IsUndefined());
    EXPECT_EQ(array->Length(), 1);
    array->SetAt(5, "f");
    EXPECT_EQ(Written(*array), "a,_,_,_,_,f");
    EXPECT_EQ(array->Elements().Size(), 2u);
    array->SetLength(3);
    EXPECT_EQ(Written(*array), "a,_,_");
    // A negative index is stored as a key of its own. It doesn't count towards the length, but
    // print shows it.
    array->SetAt(-2, "below");
    EXPECT_EQ(array->Length(), 3);
    EXPECT_EQ((*array)[-2], Value("below"));
    EXPECT_EQ(array->print(), "0: a | -2: below");
}

TEST(AS3Array, AddsAndRemovesAtBothEnds) {
    AS3Array array;
    // push gives the last index, hence -1 for an empty array, while Add and unshift give the new
    // length: four elements and two in front make 6.
    EXPECT_EQ(array.push({}), -1);
    EXPECT_EQ(array.push(std::vector<Value>{"a"}), 0) << "the last index";
    EXPECT_EQ(array.push(std::vector<Value>{"b", "c"}), 2);
    EXPECT_EQ(array.Add("d"), 4) << "the length";
    EXPECT_EQ(array.unshift(std::vector<Value>{"x", "y"}), 6);
    EXPECT_EQ(array.shift(), Value("x"));
    EXPECT_EQ(array.pop(), Value("d"));
    EXPECT_EQ(Written(array), "y,a,b,c");
    array.Clear();
    // On an empty array shift gives null, but pop throws.
    EXPECT_TRUE(array.shift().IsNull());
    try {
        array.pop();
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "数组为空，无法使用pop(), dic.Count = 0");
    }
}

TEST(AS3Array, RemovingAHoleDoesNothing) {
    const auto array = Array("a,_");
    // Neither pop nor removeAt shortens the array when the place is a hole, so a loop that pops
    // until the length is 0 would never end here.
    EXPECT_TRUE(array->pop().IsUndefined());
    EXPECT_TRUE(array->removeAt(1).IsUndefined());
    EXPECT_EQ(Written(*array), "a,_");
    const auto sparse = Array("a,_,c,d");
    // Removing a stored element does move the later ones down, and the earlier hole stays at 1.
    EXPECT_EQ(sparse->removeAt(2), Value("c"));
    EXPECT_EQ(Written(*sparse), "a,_,d");
    // Inserting moves the hole from 1 to 2 and "d" from 2 to 3.
    sparse->insertAt(1, "b");
    EXPECT_EQ(Written(*sparse), "a,b,_,d");
    // Shifting everything up fails at the hole, and it must fail before the first element has been
    // moved.
    EXPECT_THROW(sparse->unshift(std::vector<Value>{"x"}), MissingKeyException);
    EXPECT_EQ(Written(*sparse), "a,b,_,d") << "nothing is lost";
    // Unlike removeAt, splice can take out a hole.
    sparse->splice(2, 1);
    EXPECT_EQ(Written(*sparse), "a,b,d") << "an inserted element keeps its place";
}

TEST(AS3Array, Splices) {
    struct Case {
        std::string_view array;
        int start, count;
        std::vector<Value> values;
        std::string_view removed, left;
    };
    // A negative start counts from the end: -1 in "a,b,c" is index 2. Splicing closes up holes,
    // even those in front of the start, so "a,_,c,d" without "d" leaves "a,c". The last case has a
    // count that would overflow an int when added to the start, so it has to be limited to the two
    // elements left.
    const Case cases[] = {
        {.array = "a,b,c", .start = 1, .count = 1, .values = {}, .removed = "b", .left = "a,c"},
        {.array = "a,b,c", .start = -1, .count = 1, .values = {}, .removed = "c", .left = "a,b"},
        {.array = "a,b", .start = 0, .count = 0, .values = {"x"}, .removed = "", .left = "x,a,b"},
        {.array = "a,b", .start = -1, .count = 0, .values = {"x", "y"}, .removed = "", .left = "a,x,y,b"},
        {.array = "a,b,c", .start = 1, .count = 1, .values = {"x", "y"}, .removed = "b", .left = "a,x,y,c"},
        {.array = "a,_,c,d", .start = 3, .count = 1, .values = {}, .removed = "d", .left = "a,c"},
        {.array = "a,b,c", .start = 1, .count = 2147483647, .values = {}, .removed = "b,c", .left = "a"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.array) + " at " + std::to_string(c.start));
        const auto array = Array(c.array);
        EXPECT_EQ(Written(*array->splice(c.start, c.count, c.values)), c.removed);
        EXPECT_EQ(Written(*array), c.left);
    }
    EXPECT_THROW(Array("a")->splice(0, -1), ArgumentException);
}

TEST(AS3Array, CutsJoinsAndWrites) {
    EXPECT_EQ(Written(*Array("a,b,c,d")->slice(1, 3)), "b,c");
    // The end is exclusive and is cut to the length. A negative start isn't counted from the end
    // as in splice.
    EXPECT_EQ(Written(*Array("a,b,c,d")->slice(2, 10)), "c,d");
    EXPECT_THROW(Array("a,b")->slice(-1, 2), MissingKeyException);

    // An array argument is laid out flat with its hole kept, and null becomes an element: 2 + 1 +
    // 3 + 1 = 7. The null is the empty text behind the last comma.
    const auto joined = Array("a,_")->concat(std::vector<Value>{"b", Array("c,_,d"), nullptr});
    EXPECT_EQ(Written(*joined), "a,_,b,c,_,d,");
    EXPECT_EQ(joined->Length(), 7);

    EXPECT_EQ(AS3Array::Of({1, undefined, "x"})->join("-"), "1-undefined-x");
    // The separator applies to the outer array only; the inner one is written with commas.
    EXPECT_EQ(AS3Array::Of({AS3Array::Of({1, 2}), 3})->join("-"), "1,2-3");
    EXPECT_EQ(AS3Array::Of({nullptr, 1})->ToText(), ",1");
    const auto inItself = AS3Array::Of({1});
    inItself->Add(inItself);
    EXPECT_EQ(inItself->ToText(), "1,...");
    // Breaks the cycle, so that the array can be freed.
    inItself->Clear();
}

TEST(AS3Array, ALengthSetByMistakeDoesntFillTheMemory) {
    const auto array = Array("a,b");
    // The length alone costs no memory, but these conversions need a place for each index, so they
    // have to refuse before allocating.
    array->SetLength(2'000'000'000);
    EXPECT_THROW(array->join(","), OverflowException);
    EXPECT_THROW(array->ToNativeArray(), OverflowException);
    // The length for this index would be 2147483648, one more than an int can hold.
    array->SetAt(std::numeric_limits<std::int32_t>::max(), 1);
    EXPECT_THROW(array->ToNativeArray(), OverflowException);
    EXPECT_THROW(TZQEncoder::getInstance().encodeToBa(array), OverflowException);
}

TEST(AS3Array, FindsByValueOrByIdentity) {
    const Value one = 1;
    const auto array = AS3Array::Of({1.0, 1, one, one});
    // indexOf compares value and kind, so it passes over the double 1.0 at 0. lastIndexOf and
    // IndexOf compare identity: they find the shared value at 2 and 3, but not a newly made 1.
    EXPECT_EQ(array->indexOf(1), 1) << "of the same kind only";
    EXPECT_EQ(array->indexOf(1, 3), 1) << "the start counts for nothing";
    EXPECT_EQ(array->lastIndexOf(one), 3);
    EXPECT_EQ(array->lastIndexOf(one, 2), 2);
    EXPECT_EQ(array->lastIndexOf(1), -1);
    EXPECT_EQ(array->IndexOf(one), 2);
    EXPECT_EQ(array->indexOf(nullptr), -1);
    EXPECT_TRUE(array->Contains(1));
    EXPECT_FALSE(array->Contains(1u));
}

TEST(AS3Array, VisitsAsManyIndicesAsItStores) {
    const auto array = Array("a,_,_,d");
    std::string visited;
    array->forEach([&](const Value& element, const Value& rest) {
        visited += TextOf(element).Str() + (rest.IsNull() ? ";" : "?");
        return Value();
    });
    // Two elements are stored, so the indices 0 and 1 are visited: "a" and a hole. The "d" at 3 is
    // missed. map goes through the stored elements instead and does reach it.
    EXPECT_EQ(visited, "a;undefined;");
    const auto mapped = array->map([](const Value& value, const Value&) { return value == Value("d"); });
    EXPECT_EQ(mapped->ToText(), "False,True") << "without the holes";
    // The result holds what the callback returned, not the elements it accepted.
    EXPECT_EQ(array->filter([](const Value&, const Value&) { return true; })->ToText(), "True,True");
}

TEST(AS3Array, Sorts) {
    struct Case {
        const char* name;
        std::vector<Value> elements;
        int options;
        std::string_view sorted;
    };
    // Text order ignores case and puts undefined last; as text, "10" comes before "9". Option 16
    // compares as numbers and 2 turns the order round, but their sum 18 leaves the elements as
    // they were.
    const Case cases[] = {
        {.name = "text", .elements = {"b", undefined, "C", "a"}, .options = 0, .sorted = "a,b,C,undefined"},
        {.name = "text of numbers", .elements = {10, 9, 1}, .options = 0, .sorted = "1,10,9"},
        {.name = "numbers", .elements = {10, "9", 1}, .options = 16, .sorted = "1,9,10"},
        {.name = "NaN moves nothing past it", .elements = {3, std::nan(""), 1}, .options = 16, .sorted = "1,NaN,3"},
        {.name = "down", .elements = {"a", "c", "b"}, .options = 2, .sorted = "c,b,a"},
        {.name = "options don't combine", .elements = {1, 3, 2}, .options = 18, .sorted = "1,3,2"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        AS3Array array(c.elements);
        if (c.options == 0) {
            array.sort();
        } else {
            array.sort(c.options);
        }
        EXPECT_EQ(array.ToText(), c.sorted);
    }
    // A hole makes sorting throw, whereas a stored undefined is sorted.
    EXPECT_THROW(Array("b,_,a")->sort(), MissingKeyException);
    EXPECT_EQ(Array("c,b,a")->reverse().ToText(), "a,b,c");
}

TEST(AS3Array, SortsByMembers) {
    const auto person = [](const char* name, int age) {
        auto object = MakeShared<AS3DynamicObject>();
        object->Set("name", name);
        object->Set("age", age);
        return Value(object);
    };
    const auto names = [](const AS3Array& array) {
        return array.map([](const Value& value, const Value&) { return AS3Array::getValue(value, "name"); })->ToText();
    };
    const auto array = AS3Array::Of({person("b", 9), person("c", 10), person("a", 9)});
    // As text "10" would come before "9" and put c first. The two of age 9 keep their order, b
    // before a.
    array->sortOn("age", AS3Array::NUMERIC);
    EXPECT_EQ(names(*array), "b,a,c");
    // Each member has its own option: ages as numbers, then names downwards, which again puts b
    // before a. The options must be unsigned, as the int 16 at the end is rejected.
    array->sortOn(*Array("age,name"), *AS3Array::Of({16u, 2u}));
    EXPECT_EQ(names(*array), "b,a,c");
    array->sortOn("name");
    EXPECT_EQ(names(*array), "a,b,c");
    EXPECT_THROW(array->sortOn(*Array("age"), *AS3Array::Of({16})), InvalidCastException);
}

TEST(AS3Array, SortsStablyByAClosure) {
    const auto array = AS3Array::Of({3, 1.0, 2, 1, undefined});
    const std::function<int(const Value&, const Value&)> byNumber = [](const Value& a, const Value& b) {
        if (a.IsUndefined() || b.IsUndefined()) return a.IsUndefined() ? 1 : -1;
        return ConvertTo<int>(a) - ConvertTo<int>(b);
    };
    // Boxing the function gives a value whose callable form sort accepts, the way a script closure
    // would arrive.
    const Value closure = Convert<std::function<int(const Value&, const Value&)>>::Box(byNumber);
    array->sort(*closure.GetCallable());
    EXPECT_EQ(array->ToText(), "1,1,2,3,undefined");
    // The double 1.0 stood before the int 1 and compares equal to it, so a stable sort leaves it
    // in front.
    EXPECT_EQ((*array)[0].Kind(), ValueKind::Double);
}

TEST(AS3Array, WorksAsACollection) {
    EXPECT_EQ(Convert<std::vector<int>>::Unbox(AS3Array::Of({1, 2.0})), (std::vector<int>{1, 2}));
    const auto array = Array("a,b,c");
    // A text key works when it is a number. With another key, Find gives undefined and Set changes
    // nothing.
    EXPECT_EQ(array->Find("2"), Value("c"));
    EXPECT_TRUE(array->Find("a").IsUndefined());
    array->Set("a", 1);
    array->Set("1", 1);
    EXPECT_EQ(array->ToText(), "a,1,c");
}

}  // namespace
}  // namespace rail::as3r
