#include "script/containers/container_classes.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "script/containers/seq.h"

namespace rail {

namespace {

class ContainerClasses : public testing::Test {
protected:
    ContainerClasses() { ClassRegistry::Get().Include(DescribeContainers); }

    static Value Call(const Value& seq, std::string_view method, std::vector<Value> arguments = {}) {
        return seq.GetObject()->GetClass().Call(seq.GetObject(), method, arguments);
    }
};

TEST_F(ContainerClasses, ScriptsEditASequenceByName) {
    const Value seq = ClassRegistry::Get().Get("as3R.Seq<Int32>").Make({});
    EXPECT_EQ(Call(seq, "push", {1, 2, 3}), Value(3));
    EXPECT_EQ(Call(seq, "splice", {1, 1u}).GetObject(), seq.GetObject());  // the sequence itself
    EXPECT_EQ(Call(seq, "join", {"-"}), Value("1-3"));
    EXPECT_THROW(Call(seq, "push", {"four"}), InvalidCastException);
    seq.GetObject()->GetClass().Set(*seq.GetObject(), "length", 1);

    const Value copy = Call(seq, "Clone");  // owned only by the value
    Call(copy, "Add", {5});
    EXPECT_EQ(Call(copy, "join", {"-"}), Value("1-5"));
    EXPECT_EQ(Call(seq, "join", {"-"}), Value("1"));
}

TEST_F(ContainerClasses, ScriptsPassCallbacks) {
    const auto seq = MakeShared<as3r::Seq<Value>>(std::initializer_list<Value>{3, 1, 2});
    const Value comparison = Convert<std::function<int(int, int)>>::Box([](int a, int b) { return a - b; });
    const Value isLarge = Convert<std::function<bool(int)>>::Box([](int item) { return item > 1; });
    const Value sorted = Call(seq, "SortBy", {comparison});
    EXPECT_EQ(Call(Call(sorted, "Filter", {isLarge}), "join", {","}), Value("2,3"));
    EXPECT_EQ(seq->join(","), "3,1,2");

    const Value sum = Convert<std::function<int(int, int)>>::Box([](int a, int b) { return a + b; });
    EXPECT_EQ(Call(Call(seq, "MergeWith", {sum, seq}), "join", {","}), Value("6,2,4"));
    Call(seq, "sort", {comparison});
    Call(seq, "SetItem", {4, 9});
    EXPECT_EQ(Call(seq, "GetItem", {4}), Value(9));
    EXPECT_EQ(Call(seq, "First"), Value(1));
}

TEST_F(ContainerClasses, ScriptsGroupItems) {
    const Class& type = ClassRegistry::Get().Get("as3R.Seq");
    const Value twice = Convert<std::function<int(int)>>::Box([](int i) { return 2 * i; });
    const Value rest = Convert<std::function<int(int)>>::Box([](int item) { return item % 3; });
    const Value sum = Convert<std::function<int(int, int)>>::Box([](int a, int b) { return a + b; });
    const Value seq = type.Call(nullptr, "Parse", std::vector<Value>{5, twice});
    EXPECT_EQ(Call(seq, "join", {","}), Value("0,2,4,6,8"));
    EXPECT_EQ(Call(Call(seq, "MergeBy", {rest, sum}), "join", {","}), Value("6,10,4"));
    EXPECT_EQ(Call(Call(seq, "Classify", {rest, true}).GetCollection()->Find("2"), "join", {","}), Value("2,8"));
    const Value rows = Call(seq, "Partition", {2});
    EXPECT_EQ(Call(Call(rows, "Last"), "join", {","}), Value("4,6"));
    EXPECT_EQ(Call(type.Call(nullptr, "Combine", std::vector<Value>{seq, rows}), "GetCount"), Value(7));
}

}  // namespace

}  // namespace rail
