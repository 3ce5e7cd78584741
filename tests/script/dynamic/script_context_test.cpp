/*
 * Checks that a script context frees reference cycles that counting can't, and that very deep
 * structures can be destroyed.
 */
#include "script/dynamic/script_context.h"

#include <gtest/gtest.h>

#include <optional>

#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {
namespace {

TEST(ScriptContext, FreesUnreachableCycles) {
    std::optional<ScriptContext> context(std::in_place);
    Ref<AS3DynamicObject> lost, kept, heldByKept;
    Value outside;
    {
        const ScriptContext::Use use(*context);
        // Ties an object to an array that holds it, and leaves only a weak link for watching
        // whether it is freed.
        const auto knot = [](Ref<AS3DynamicObject>& link) {
            auto object = MakeShared<AS3DynamicObject>();
            object->Set("list", AS3Array::Of({object, 1}));
            link = object.Get();
            return object;
        };
        knot(lost);
        outside = knot(kept);
        kept->Set("other", knot(heldByKept));
    }
    EXPECT_TRUE(lost) << "counting alone keeps it";
    // The lost object and its array are the two freed.
    EXPECT_EQ(context->Collect(), 2u);
    EXPECT_FALSE(lost);

    // The kept cycles outlive their context because a value outside still refers to them.
    context.reset();
    EXPECT_TRUE(kept);
    EXPECT_TRUE(heldByKept);
    outside = nullptr;
    ScriptContext().Collect();
    { const ScriptContext another; }
    EXPECT_FALSE(kept) << "the next context to end looks again";
    EXPECT_FALSE(heldByKept);
}

TEST(ScriptContext, DestroysLongChainsIteratively) {
    Value last;
    for (int i = 0; i < 300'000; ++i) {
        if (i % 2 == 0) {
            last = AS3Array::Of({last});
        } else {
            auto object = MakeShared<AS3DynamicObject>();
            object->Set("next", last);
            last = object;
        }
    }
    // Freeing 300,000 nested links by recursion could exhaust the stack. Alternating arrays and
    // objects covers both kinds.
    last = nullptr;
}

}  // namespace
}  // namespace rail::as3r
