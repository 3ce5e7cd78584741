/*
 * Drives the script collections the way scripts do, through calls by name on the registered class
 * of a value. Call and Get look up the class of the object and pass the name on, and Walk builds
 * on them to turn an enumeration into text. The tests then compare that text, or the results of
 * single calls, for arrays, dictionaries, dynamic objects and geometry types.
 */
#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/value/conversion.h"
#include "script/access/f_ref.h"
#include "script/containers/seq.h"
#include "script/describe.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/library/rectangle.h"

namespace rail::as3r {
namespace {

class CollectionClassesTest : public testing::Test {
protected:
    // Calls by name find nothing until the script classes are described, so this has to come
    // before the first Call or Get.
    CollectionClassesTest() { ClassRegistry::Get().Include(DescribeScript); }

    static Value Call(const Value& object, std::string_view method, std::initializer_list<Value> arguments = {}) {
        return object.GetObject()->GetClass().Call(object.GetObject(), method, std::vector<Value>(arguments));
    }
    static Value Get(const Value& object, std::string_view member) {
        return object.GetObject()->GetClass().Get(*object.GetObject(), member);
    }
    // Enumerates the collection into a string.
    static std::string Walk(const Value& collection) {
        // The enumerator starts in front of the first element, so Current is valid only between a
        // MoveNext that gave true and the one that gives false. Struct elements are taken for key
        // and value pairs and written as key=value.
        const Value walk = Call(collection, "GetEnumerator");
        EXPECT_THROW(Get(walk, "Current"), InvalidOperationException) << "before the first";
        std::string shown;
        while (Call(walk, "MoveNext").Bool()) {
            const Value current = Get(walk, "Current");
            if (current.Kind() == ValueKind::Struct) shown += TextOf(FRef::getProperty(current, "Key")).Str() + "=";
            shown += TextOf(current.Kind() == ValueKind::Struct ? FRef::getProperty(current, "Value") : current).Str();
            shown += ' ';
        }
        EXPECT_THROW(Get(walk, "Current"), InvalidOperationException) << "behind the last";
        return shown;
    }
};

TEST_F(CollectionClassesTest, AListThatIsAMemberCanBePassedByName) {
    Seq<std::int32_t> member(std::vector<std::int32_t>{4, 5});
    const Value array = AS3Array::Of({3});
    // The argument is a plain pointer to a list on the stack. The call must not turn it into a
    // counted object, as a count reaching zero would then destroy a local variable.
    Call(array, "pushRange", {&member});
    EXPECT_EQ(Walk(array), "3 4 5 ");
    EXPECT_FALSE(member.IsCounted());
}

TEST_F(CollectionClassesTest, CanBeEnumeratedByScripts) {
    const auto object = MakeShared<AS3DynamicObject>();
    object->Set("a", 1);
    object->Set("b", "x");
    EXPECT_EQ(Walk(object), "a=1 b=x ");
    EXPECT_EQ(Walk(AS3Array::Of({1, 2})), "1 2 ");
    const auto sparse = AS3Array::Of({"a"});
    sparse->SetAt(2, "c");
    // The hole at 1 yields nothing, and "c" at 2 is never reached.
    EXPECT_EQ(Walk(sparse), "a ") << "two are stored, so only the places 0 and 1 are looked at";
    EXPECT_EQ(Walk(MakeShared<Point>(3, 4)), "3 4 ");
    EXPECT_EQ(Walk(MakeShared<Rectangle>(1, 2, 3, 4)), "1 2 3 4 ");
}

TEST_F(CollectionClassesTest, TakeAndGivePairs) {
    const Value dictionary = MakeShared<AS3Dictionary>();
    Call(dictionary, "Add", {1, "one"});
    const auto list = AS3Array::Of({"first"});
    // Index 1 is just behind the only element, so the copied pair extends the list.
    Call(dictionary, "CopyTo", {list, 1});
    const Value pair = (*list)[1];
    EXPECT_EQ(Call(dictionary, "Contains", {pair}), Value(true));
    Call(dictionary, "set_Item", {1, "another"});
    EXPECT_EQ(Call(dictionary, "Contains", {pair}), Value(false)) << "the key alone isn't enough";
    EXPECT_EQ(Call(dictionary, "Remove", {pair}), Value(false));
    EXPECT_EQ(Get(dictionary, "Count"), Value(1));
    // The key 1 is still present with "another", and adding the pair replaces that value instead
    // of throwing.
    Call(dictionary, "Add", {pair});
    EXPECT_EQ(Call(dictionary, "get_Item", {1}), Value("one"));
    EXPECT_EQ(Call(dictionary, "Remove", {pair}), Value(true));
    EXPECT_EQ(Get(dictionary, "IsReadOnly"), Value(false));
    EXPECT_THROW(Get(list, "IsReadOnly"), NotImplementedException);
}

}  // namespace
}  // namespace rail::as3r
