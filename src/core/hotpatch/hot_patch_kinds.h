#pragma once

#include "core/hotpatch/hot_patch.h"

// The HOT_PATCH line of an operation that a base implements for a whole family. It names the base, but each kind has
// points of its own: those of "BuffSetHp", not of "InstantUnitChange".
#define HOT_PATCH_KINDS(...) RAIL_PATCH_KINDS(Lower, __VA_ARGS__)
#define HOT_PATCH_UPPER_KINDS(...) RAIL_PATCH_KINDS(Upper, __VA_ARGS__)

#define RAIL_PATCH_KINDS(SPELLING, BASE, OPERATION, ...)                                                              \
    if (::rail::PatchPoint::isAnyPatched.load(std::memory_order_relaxed)) [[unlikely]] {                              \
        const auto& patchPoint = ::rail::PatchPointOfKind(*this, #OPERATION, ::rail::PatchPoint::Spelling::SPELLING); \
        if (patchPoint.IsPatched()) {                                                                                 \
            return patchPoint.Run(                                                                                    \
                +[](::rail::Object* patchSelf __VA_OPT__(, ) RAIL_PATCH_EACH(RAIL_PATCH_PARAMETER, __VA_ARGS__)) {    \
                    return static_cast<decltype(this)>(patchSelf)->BASE::OPERATION(                                   \
                        RAIL_PATCH_EACH(RAIL_PATCH_FORWARD_PARAMETER, __VA_ARGS__));                                  \
                },                                                                                                    \
                this __VA_OPT__(, ) RAIL_PATCH_EACH(RAIL_PATCH_FORWARD, __VA_ARGS__));                                \
        }                                                                                                             \
    }                                                                                                                 \
    static_assert(true)

namespace rail {

// The point of an operation under the name of the object's class.
const PatchPoint& PatchPointOfKind(const Object& self, const char* operation, PatchPoint::Spelling spelling);

}  // namespace rail
