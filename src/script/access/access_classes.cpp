#include "script/access/access_classes.h"

#include "base/registry/class_builder.h"
#include "script/access/closures.h"
#include "script/access/f_ref.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {

namespace {

void DescribeClosures(ClassRegistry& classes) {
    classes.Add<MethodClosure>("as3R.MethodClosure")
        .Property("Length", &MethodClosure::Length)
        .Property("funcName", &MethodClosure::FuncName)
        .Method("apply", +[](MethodClosure& closure, const Value& obj) { return closure.apply(obj); }, {nullptr})
        .Method(
            "apply",
            +[](MethodClosure& closure, const Value& obj, const AS3Array& ary) { return closure.apply(obj, ary); })
        .Method(
            "apply", +[](MethodClosure& closure, const Value& obj,
                         const std::vector<Value>& args) { return closure.apply(obj, args); })
        .Method("call", +[](MethodClosure& closure, const Value& obj) { return closure.call(obj); }, {nullptr})
        .Method(
            "call", +[](MethodClosure& closure, const Value& obj,
                        const std::vector<Value>& args) { return closure.call(obj, args); })
        .Method("ToString", &MethodClosure::ToText);
    classes.Add<BindingMethodClosure, MethodClosure>("as3R.BindingMethodClosure");
}

}  // namespace

void DescribeAccess(ClassRegistry& classes) {
    DescribeClosures(classes);
    auto access = classes.Add<FRef>("as3R.FRef");
    access.Static("getProperty", &FRef::getProperty)
        .Static("getStringProperty", &FRef::getStringProperty)
        .Static("setProperty", &FRef::setProperty)
        .Static(
            "callProperty", +[](const Value& from, const Value& key,
                                std::vector<Value> objs) { return FRef::callProperty(from, key, objs); })
        .Static("hasOwnProperty", &FRef::hasOwnProperty)
        .Static("selfAdd", &FRef::selfAdd)
        .Static("selfSub", &FRef::selfSub)
        .Static("selfMul", &FRef::selfMul)
        .Static("selfDiv", &FRef::selfDiv)
        .Static("selfMod", &FRef::selfMod)
        .Static("incAndGet", &FRef::incAndGet)
        .Static("decAndGet", &FRef::decAndGet)
        .Static("getThenInc", &FRef::getThenInc)
        .Static("getThenDec", &FRef::getThenDec)
        .Static("getDebugName", &FRef::getDebugName);
    static constexpr std::pair<std::string_view, const std::int32_t*> flags[] = {
        {"BINDING_FLAGS_TYPE", &FRef::BINDING_FLAGS_TYPE},
        {"BINDING_FLAGS_INSTANCE", &FRef::BINDING_FLAGS_INSTANCE},
        {"BINDING_FLAGS_TYPE_REC", &FRef::BINDING_FLAGS_TYPE_REC},
        {"BINDING_FLAGS_INSTANCE_REC", &FRef::BINDING_FLAGS_INSTANCE_REC},
        {"BINDING_FLAGS_ALL", &FRef::BINDING_FLAGS_ALL},
        {"BINDING_FLAGS_ALL_REC", &FRef::BINDING_FLAGS_ALL_REC},
    };
    for (const auto& [name, value] : flags) access.StaticField(name, value);
}

}  // namespace rail::as3r
