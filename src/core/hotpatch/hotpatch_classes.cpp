/*
 * Registers the HotPatch class, whose static FillSlot lets scripts install or remove the
 * replacement for an operation.
 */
#include "core/hotpatch/hotpatch_classes.h"

#include "base/registry/class_builder.h"
#include "core/hotpatch/patch_point.h"

namespace rail {

namespace {

class HotPatch {};

}  // namespace

void DescribeHotPatch(ClassRegistry& classes) {
    classes.Add<HotPatch>("HotPatch").Static("FillSlot", PatchPoint::FillSlot);
}

}  // namespace rail
