/*
 * Pins down how the two script maps treat keys and values. The dynamic object compares keys by
 * their text, while the dictionary tells kinds apart and finds objects by identity. Other tests
 * cover the typed getters with their fallbacks, and the writing, comparing and copying of whole
 * objects.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "base/error/exception.h"
#include "base/value/conversion.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "tests/script/dynamic/undefined.h"

namespace rail::as3r {
namespace {

TEST(AS3DynamicObject, RemovesAKeyThatIsSetToUndefined) {
    AS3DynamicObject object;
    EXPECT_TRUE(object["a"].IsUndefined());
    object.Set("a", 1);
    object.Set("b", nullptr);
    // Setting undefined removes "a" and leaves "c" absent, so only "b" is counted. A stored null
    // is an entry like others. Add differs from Set: it stores undefined under the key.
    object.Set("a", undefined);
    object.Set("c", undefined);
    EXPECT_EQ(object.Count(), 1u);
    EXPECT_TRUE(object["b"].IsNull());
    object.Add("c", undefined);
    EXPECT_TRUE(object.ContainsKey("c"));
}

TEST(AS3DynamicObject, ComparesKeysByStringForm) {
    AS3DynamicObject object;
    object.Set(5, "x");
    object.Set(nullptr, 1);
    EXPECT_EQ(object["5"], Value("x"));
    EXPECT_TRUE(object.ContainsKey("null"));
    // The double 5.0 has the text "5", so this removes the entry set with the integer 5, and the
    // next call finds nothing.
    EXPECT_TRUE(object.Remove(5.0));
    EXPECT_FALSE(object.Remove("5"));
}

TEST(AS3Dictionary, FindsKeysByKindAndContent) {
    AS3Dictionary dictionary;
    const Value key = MakeShared<AS3DynamicObject>();
    dictionary.Set(1.7, "a");
    dictionary.Set("1", "text");
    dictionary.Set(1u, "unsigned");
    dictionary.Set(key, "object");
    // The key 1.7 is found as the integer 1, so a double key loses its fraction. The text "1" and
    // the unsigned 1 remain keys of their own, which makes four entries with the object.
    EXPECT_EQ(dictionary[1], Value("a"));
    EXPECT_EQ(dictionary["1"], Value("text"));
    EXPECT_EQ(dictionary[1u], Value("unsigned"));
    EXPECT_EQ(dictionary[key], Value("object"));
    EXPECT_TRUE(dictionary[MakeShared<AS3DynamicObject>()].IsUndefined());
    EXPECT_EQ(dictionary.Count(), 4u);
}

TEST(AS3Dictionary, KeepsEntriesWhoseKeyHasExpired) {
    AS3Dictionary dictionary;
    auto first = std::make_unique<AS3DynamicObject>(), second = std::make_unique<AS3DynamicObject>();
    dictionary.Set(first.get(), 1);
    dictionary.Set(second.get(), 2);
    first.reset();
    second.reset();
    // Both expired keys must stay distinct from each other and from new keys while the map grows:
    // 2 + 100 = 102 entries. An expired key doesn't turn into a null key either.
    for (int i = 0; i < 100; ++i) dictionary.Set(i, i);
    EXPECT_EQ(dictionary.Count(), 102u);
    EXPECT_FALSE(dictionary.ContainsKey(nullptr));
}

TEST(AS3DynamicObject, ConvertsWhatIsReadByType) {
    AS3DynamicObject object;
    object.Set("half", 2.5);
    object.Set("text", "12");
    object.Set("word", "x");
    object.Set("minus", -1);
    object.Set("big", 4000000000u);
    object.Set("object", AS3Array::Of({}));
    object.Set("null", nullptr);
    // Fractions are cut off and numeric text is parsed. An object reads as 0, but text that is no
    // number throws.
    EXPECT_EQ(object.getInt("half"), 2);
    EXPECT_EQ(object.getInt("text"), 12);
    EXPECT_EQ(object.getInt("object"), 0);
    EXPECT_THROW(object.getInt("word"), FormatException);
    EXPECT_EQ(object.getUint("big"), 4000000000u);
    EXPECT_THROW(object.getUint("minus"), OverflowException);
    EXPECT_TRUE(std::isnan(object.getDouble("none")));
    EXPECT_TRUE(std::isnan(object.getDouble("null")));
    EXPECT_TRUE(object.getBoolean("word"));
    EXPECT_TRUE(object.getBoolean("object"));
    EXPECT_FALSE(object.getBoolean("none"));
    EXPECT_EQ(object.getString("minus"), "-1");
    // The fallback stands in for a missing key and for a stored null alike.
    EXPECT_EQ(object.getString("none", "?"), "?");
    EXPECT_EQ(object.getString("null", "?"), "?");
    EXPECT_NE(object.getElement<AS3Array>("object"), nullptr);
    EXPECT_EQ(object.getElement<AS3Array>("text"), nullptr);
}

TEST(AS3DynamicObject, WritesComparesAndCopiesItsEntries) {
    const auto make = [](const Value& a, const Value& b) {
        auto object = MakeShared<AS3DynamicObject>();
        object->Set("a", a);
        object->Set("b", b);
        return object;
    };
    const auto object = make(1, nullptr);
    EXPECT_EQ(object->ToText(), "(a, 1) | (b, null)");
    // The object now holds itself, so writing it has to stop at the inner reference. Setting "b"
    // to 2 afterwards breaks the cycle, which would otherwise keep the object alive.
    object->Set("b", object);
    EXPECT_EQ(object->ToText(), "(a, 1) | (b, ...)");
    object->Set("b", 2);

    // The values 1 and 2 both occur in the other object, though under swapped keys. In the next
    // case 2 has no partner.
    EXPECT_TRUE(AS3DynamicObject::Comparer(*object, *make(2, 1))) << "values aren't matched to their keys";
    EXPECT_FALSE(AS3DynamicObject::Comparer(*object, *make(1, 3)));

    AS3DynamicObject copy;
    copy.Set("old", 0);
    AS3DynamicObject::Copy(*object, copy);
    // Copying drops the old entries of the target, so copying an object onto itself must not empty
    // it first.
    AS3DynamicObject::Copy(copy, copy);
    EXPECT_EQ(copy.ToText(), "(a, 1) | (b, 2)");
}

}  // namespace
}  // namespace rail::as3r
