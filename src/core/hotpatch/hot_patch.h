#pragma once

#include "core/hotpatch/patch_point.h"

// The first line of a patchable operation. It names the class, the operation and all its parameters:
//
//     bool ScenePool::Unload(const SceneInfo& scene) {
//         HOT_PATCH(ScenePool, Unload, scene);
//
// If Lua has filled the operation's slot, that function runs instead. Otherwise the class's patch is
// called at "beforeUnload", where it may skip the operation and supply its result, and again at
// "afterUnload". While nothing at all is patched, the line costs one branch that is never taken.
#define HOT_PATCH(...) RAIL_PATCH_METHOD(Lower, __VA_ARGS__)
#define HOT_PATCH_STATIC(...) RAIL_PATCH_FUNCTION(Lower, __VA_ARGS__)

// The same for classes whose points are spelled "BeforeUnload" and "AfterUnload".
#define HOT_PATCH_UPPER(...) RAIL_PATCH_METHOD(Upper, __VA_ARGS__)
#define HOT_PATCH_UPPER_STATIC(...) RAIL_PATCH_FUNCTION(Upper, __VA_ARGS__)

// The same for an operation that a base implements for a whole family. The line names the base, but each kind has
// points of its own: those of "BuffSetHp", not of "InstantUnitChange".
#define HOT_PATCH_KINDS(...) RAIL_PATCH_KINDS(Lower, __VA_ARGS__)
#define HOT_PATCH_UPPER_KINDS(...) RAIL_PATCH_KINDS(Upper, __VA_ARGS__)

#define RAIL_PATCH_METHOD(SPELLING, CLASS, OPERATION, ...)         \
    RAIL_PATCH(RAIL_PATCH_POINT(SPELLING, CLASS, OPERATION), this, \
               static_cast<decltype(this)>(patchSelf)->CLASS::OPERATION, __VA_ARGS__)
#define RAIL_PATCH_FUNCTION(SPELLING, CLASS, OPERATION, ...) \
    RAIL_PATCH(RAIL_PATCH_POINT(SPELLING, CLASS, OPERATION), nullptr, CLASS::OPERATION, __VA_ARGS__)
#define RAIL_PATCH_KINDS(SPELLING, BASE, OPERATION, ...)                                                  \
    RAIL_PATCH(const auto& patchPoint =                                                                   \
                   ::rail::PatchPoint::OfKind(*this, #OPERATION, ::rail::PatchPoint::Spelling::SPELLING), \
               this, static_cast<decltype(this)>(patchSelf)->BASE::OPERATION, __VA_ARGS__)
#define RAIL_PATCH_POINT(SPELLING, CLASS, OPERATION) \
    static constinit ::rail::PatchPoint patchPoint(#CLASS, #OPERATION, ::rail::PatchPoint::Spelling::SPELLING)

// The lambda is neither generic nor capturing, so all operations of one signature share one `Run`. That keeps the
// line cheap to compile.
#define RAIL_PATCH(POINT, SELF, CALLEE, ...)                                                    \
    if (::rail::PatchPoint::isAnyPatched.load(std::memory_order_relaxed)) [[unlikely]] {        \
        POINT;                                                                                  \
        if (patchPoint.IsPatched()) {                                                           \
            return patchPoint.Run(                                                              \
                +[]([[maybe_unused]] ::rail::Object* patchSelf __VA_OPT__(, )                   \
                        RAIL_PATCH_EACH(RAIL_PATCH_PARAMETER, __VA_ARGS__)) -> decltype(auto) { \
                    return CALLEE(RAIL_PATCH_EACH(RAIL_PATCH_FORWARD_PARAMETER, __VA_ARGS__));  \
                },                                                                              \
                SELF __VA_OPT__(, ) RAIL_PATCH_EACH(RAIL_PATCH_FORWARD, __VA_ARGS__));          \
        }                                                                                       \
    }                                                                                           \
    static_assert(true)

#define RAIL_PATCH_PARAMETER(NAME) decltype(NAME) patched_##NAME
#define RAIL_PATCH_FORWARD(NAME) static_cast<decltype(NAME)&&>(NAME)
#define RAIL_PATCH_FORWARD_PARAMETER(NAME) RAIL_PATCH_FORWARD(patched_##NAME)

// Applies F to each argument, with commas between.
#define RAIL_PATCH_EACH(F, ...) __VA_OPT__(RAIL_PATCH_EACH_1(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_1(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_2(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_2(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_3(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_3(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_4(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_4(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_5(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_5(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_6(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_6(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_7(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_7(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_8(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_8(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_9(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_9(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_10(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_10(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_11(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_11(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_12(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_12(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_13(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_13(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_14(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_14(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_15(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_15(F, A, ...) F(A) __VA_OPT__(, RAIL_PATCH_EACH_16(F, __VA_ARGS__))
#define RAIL_PATCH_EACH_16(F, A) F(A)
