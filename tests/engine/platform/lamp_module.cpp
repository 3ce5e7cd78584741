// Loaded by code_modules_test.cpp.
#include "base/registry/class_builder.h"

namespace {

class Lamp : public rail::Object {
public:
    rail::String Shine() const { return "bright"; }
};

}  // namespace

// C linkage keeps the function's name unmangled in the built library.
extern "C" void DescribeModule(rail::ClassRegistry& classes) {
    // Registers a constructor without arguments and one method under its text name.
    classes.Add<Lamp>("Later.Lamp").Constructor<>().Method("Shine", &Lamp::Shine);
}
