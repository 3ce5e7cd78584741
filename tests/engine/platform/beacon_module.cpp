// Loaded by code_modules_test.cpp.
#include "base/registry/class_builder.h"

namespace {

class Beacon : public rail::Object {
public:
    rail::String Shine() const { return "bright"; }
};

}  // namespace

// C linkage keeps the function's name unmangled in the built library.
extern "C" void DescribeModule(rail::ClassRegistry& classes) {
    // Callers make the object without arguments and call Shine by name.
    classes.Add<Beacon>("Later.Beacon").Constructor<>().Method("Shine", &Beacon::Shine);
}
