// Loaded by hot_code_test.cpp.
#include "base/error/exception.h"
#include "base/registry/class_builder.h"

namespace {

class HotUpdateMain : public rail::Object {
public:
    // Each call appends a digit, 1 for Awake and 2 for Start, so the number keeps the order as
    // well as the count: 0, 1, 12.
    static inline int calls = 0;
    void Awake() { calls = calls * 10 + 1; }
    void Start() {
        // Counted before the throw, so that the failing call shows as well.
        calls = calls * 10 + 2;
        throw rail::Exception("the patch is broken");
    }
};

}  // namespace

// C linkage keeps the name unmangled, so it can be looked up in the loaded library.
extern "C" void DescribeModule(rail::ClassRegistry& classes) {
    classes.Add<HotUpdateMain>("HotUpdateMain")
        .Constructor<>()
        .Method("Awake", &HotUpdateMain::Awake)
        .Method("Start", &HotUpdateMain::Start)
        .StaticField("calls", &HotUpdateMain::calls);
}
