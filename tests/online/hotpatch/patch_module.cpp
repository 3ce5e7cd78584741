// Loaded by patch_manager_test.cpp.
#include "base/registry/class_builder.h"
#include "core/hotpatch/bdhu_manager.h"

namespace {

class BundleFix : public rail::Object {
public:
    explicit BundleFix(const rail::Value& given) : args(given) {}

    rail::Value args;
};

rail::String BeforeGetBundlePath(const rail::Value& assetPath) {
    rail::BDHUManager::Instance()->SetBreakFlag();
    return rail::String("module:", assetPath.TextView());
}

}  // namespace

extern "C" void DescribeModule(rail::ClassRegistry& classes) {
    classes.Add<BundleFix>("Fixes.BundleFix")
        .Constructor<const rail::Value&>()
        .Field("args", &BundleFix::args)
        .Static("beforeGetBundlePathFromAsset", BeforeGetBundlePath);
}
