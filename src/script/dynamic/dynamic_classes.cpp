/*
 * Describes the script's dynamic runtime to the class registry: conversions, number formatting,
 * core functions, logging, errors, application domains and dates. `DescribeDynamicValues` is the
 * entry point; it describes the common object base itself, includes the collections and then calls
 * one helper for each remaining group. Nothing is computed here beyond small adapters, which check
 * an argument, choose an overload or adjust a result before passing the call on. Constants are
 * registered by address, so they're kept in static storage.
 */
#include "script/dynamic/dynamic_classes.h"

#include "base/registry/class_builder.h"
#include "engine/scene/game_object.h"
#include "script/access/closures.h"
#include "script/containers/seq.h"
#include "script/dynamic/air_object.h"
#include "script/dynamic/application_domain.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/extern_number.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/script_date.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"

namespace rail::as3r {

namespace {

void DescribeConversions(ClassRegistry& classes) {
    // Where a C++ name is overloaded, as with `add`, the cast picks the version that scripts get.
    // `join` is wrapped in a lambda, which fixes its parameter types to a list of values and a
    // separator. The values in braces are defaults for omitted trailing arguments, so
    // `ObjectToString` gets false if a script passes just the leading arguments.
    classes.Add<WideCast>("as3R.WideCast")
        .Static("ToInt", &WideCast::ToInt)
        .Static("ToUint", &WideCast::ToUint)
        .Static("ToDouble", &WideCast::ToDouble)
        .Static("ToFloat", &WideCast::ToFloat)
        .Static("getDouble", &WideCast::getDouble)
        .Static("ToBoolean", &WideCast::ToBoolean)
        .Static("add", static_cast<Value (*)(const Value&, const Value&)>(&WideCast::add))
        .Static("CompareAnyType", &WideCast::CompareAnyType)
        .Static("CompareStringAndObject", &WideCast::CompareStringAndObject)
        .Static("ObjectToString", &WideCast::ObjectToString, {false})
        .Static(
            "join",
            +[](const std::vector<Value>& list, std::string_view separator) { return WideCast::join(list, separator); })
        .Static("ObjectToASArray", &WideCast::ObjectToASArray)
        .Static("CSArrayToASArray", &WideCast::CSArrayToASArray)
        .Static(
            "isType",
            +[](const Value& value, const Class* type) {
                // Both branches below dereference `type`, so a null has to be stopped here.
                if (type == nullptr) throw NullArgumentException("isType was called without a type");
                // A value that is itself a class is tested as that class, not as an instance.
                // Passing a class and its own type therefore compares the two classes, while
                // passing an object asks about the object.
                return value.Kind() == ValueKind::Class ? WideCast::isType(*value.GetClass(), *type)
                                                        : WideCast::isType(value, *type);
            })
        .Static("DoubleTryParse", &WideCast::DoubleTryParse)
        .Static("parseFloat", &WideCast::parseFloat, {"NaN"})
        .Static("string2Float", &WideCast::string2Float)
        .Static("string2Int", &WideCast::string2Int)
        .Static("string2Uint", &WideCast::string2Uint)
        .Static("snMul", &WideCast::snMul);
    // `toFixed` and `toPrecision` are each registered twice, for an integer and for a double. The
    // casts are needed to name each overload.
    classes.Add<ExternNumber>("as3R.__ExternNumber")
        .Static("toFixed", static_cast<String (*)(std::int32_t, std::int32_t)>(&ExternNumber::toFixed))
        .Static("toFixed", static_cast<String (*)(double, std::int32_t)>(&ExternNumber::toFixed))
        .Static("ToString", &ExternNumber::ToString)
        .Static("toPrecision", static_cast<String (*)(std::int32_t, std::int32_t)>(&ExternNumber::toPrecision))
        .Static("toPrecision", static_cast<String (*)(double, std::int32_t)>(&ExternNumber::toPrecision));
}

void DescribeCore(ClassRegistry& classes) {
    // These two are passed on by address, so they must outlive this function. As locals without
    // `static` they would leave the registered fields dangling.
    static const Value undefined = Value::Undefined();
    static const double nan = std::nan("");
    // Kept in a variable because the loop further down adds more members to the same class.
    auto core = classes.Add<FlashCore>("as3R.FlashCore");
    core.StaticField("undefined", &undefined)
        .StaticField("NaN", &nan)
        .Static("isUndefined", &FlashCore::isUndefined)
        .Static("typeof_", &FlashCore::typeof_)
        .Static("trace", &FlashCore::trace)
        .Static("gLog", &FlashCore::gLog)
        .Static("gLogAndTrace", &FlashCore::gLogAndTrace)
        .Static("getTimer", &FlashCore::getTimer)
        .Static("isNaN", &FlashCore::isNaN)
        .Static("isFinite", &FlashCore::isFinite)
        .Static("parseFloat", &FlashCore::parseFloat)
        .Static("parseInt", &FlashCore::parseInt)
        .Static("StringBigThen", &FlashCore::StringBigThen)
        .Static("StringSmallThen", &FlashCore::StringSmallThen)
        .Static("IEE", &FlashCore::IEE)
        .Static("EEE", &FlashCore::EEE)
        .Static("getDefinitionByName", &FlashCore::getDefinitionByName)
        .Static("getQualifiedClassName", &FlashCore::getQualifiedClassName)
        .Static("fromCharCode", &FlashCore::fromCharCode)
        .Static("createObject", static_cast<Shared<AS3DynamicObject> (*)(Rest)>(&FlashCore::createObject))
        .Static("createSeqWithLength", &FlashCore::createSeqWithLength<Value>, {0})
        .Static("update", &FlashCore::update)
        .Static("Remove", &FlashCore::Delete)
        .Static("delete", &FlashCore::Delete)
        .Static("escape", &FlashCore::escape)
        .Static("unescape", &FlashCore::unescape)
        .Static("registerClassAlias", &FlashCore::registerClassAlias)
        .Static("getClassByAlias", &FlashCore::getClassByAlias)
        .Static(
            "refreshSorting_rec", +[](engine::GameObject& root, std::int32_t order) {
                // The work is done first, and the script then gets `order` as the result of its
                // call.
                FlashCore::refreshSorting_rec(root, order);
                return order;
            });
    // No-ops that scripts may call.
    for (const char* name : {"initInstance", "lateUpdate", "renderChildrenSortingOrder", "ClearStage"}) {
        // One empty function serves each of the names, taking no arguments and giving no result.
        // Another such name needs just an entry in the list above.
        core.Static(
            name, +[] {});
    }
    // `strongDebugMode` is registered as the address of the C++ variable, not as a copy of its
    // value at this moment.
    classes.Add<TZKRLogDebugger>("as3R.TZKRLogDebugger")
        .StaticField("strongDebugMode", &TZKRLogDebugger::strongDebugMode)
        .Static("Log", &TZKRLogDebugger::Log)
        .Static("LogError", &TZKRLogDebugger::LogError)
        .Static("CLog", static_cast<void (*)(std::string_view)>(&TZKRLogDebugger::CLog))
        .Static("fatalError", static_cast<void (*)(std::string_view)>(&TZKRLogDebugger::fatalError))
        .Static("LogArray", &TZKRLogDebugger::LogArray);
    // The constructor accepts two arguments, both optional, but builds the error from the message
    // alone. `ToString` and `getStackTrace` are the same method, so turning an error into text
    // through either gives the stack trace.
    classes.Add<Error>("as3R.Error")
        .Constructor(+[](const Value& message, const Value&) { return Error::Of(message); }, {"", 0})
        .Property("message", &Error::Message)
        .Field("errorID", &Error::errorID)
        .Field("name", &Error::name)
        .Method("getStackTrace", &Error::getStackTrace)
        .Method("ToString", &Error::getStackTrace)
        .Static("printErrorMsg", &Error::printErrorMsg);
}

// Has no data. It gives the registry a C++ type to which the static members of the script class
// can be attached.
struct FlashConsts {};
// The base named here is repeated in the `Add` call below, and the two must agree.
struct EnumCommon : AirObject {};

void DescribeSurroundings(ClassRegistry& classes) {
    // Static because the fields of `EnumCommon` below are registered with the addresses of these
    // constants.
    static constexpr bool goesOn = true, isFinished = false;
    // Created once, when this function first runs. Reading `currentDomain` gives this shared
    // domain, whereas a script that constructs a domain gets a new one, with a null parent unless
    // it passes another.
    static const Shared<ApplicationDomain> currentDomain = MakeShared<ApplicationDomain>();
    classes.Add<ApplicationDomain>("as3R.flash.system.ApplicationDomain")
        .Constructor<const Shared<ApplicationDomain>&>({nullptr})
        .StaticField("currentDomain", &currentDomain)
        .StaticField("MIN_DOMAIN_MEMORY_LENGTH", &ApplicationDomain::MIN_DOMAIN_MEMORY_LENGTH)
        .Field("domainMemory", &ApplicationDomain::domainMemory)
        .Field("parentDomain", &ApplicationDomain::parentDomain)
        .Method("getDefinition", &ApplicationDomain::getDefinition)
        .Method("hasDefinition", &ApplicationDomain::hasDefinition)
        .Method("getQualifiedDefinitionNames", &ApplicationDomain::getQualifiedDefinitionNames);
    classes.Add<FlashConsts>("as3R.FlashConsts")
        .Static(
            "ToBoolean", +[](const Value& obj) { return obj.IsNull(); });
    // Scripts see `CONTINUE` as true and `FINISH` as false, so the two can be used directly as a
    // condition for going on.
    classes.Add<EnumCommon, AirObject>("as3R.tarnwick.enums.Enum_Common")
        .StaticField("CONTINUE", &goesOn)
        .StaticField("FINISH", &isFinished);
}

void DescribeDate(ClassRegistry& classes) {
    // The listed members are all doubles, so one pointer-to-member type covers them and a single
    // loop can register them. A new field of that type needs just another row. Unlike the
    // constants above, the table needn't be static, because the loop passes on member pointers and
    // not addresses of its rows.
    constexpr std::pair<std::string_view, double Date::*> fields[] = {
        {"fullYear", &Date::fullYear},
        {"month", &Date::month},
        {"date", &Date::date},
        {"day", &Date::day},
        {"hours", &Date::hours},
        {"minutes", &Date::minutes},
        {"seconds", &Date::seconds},
        {"milliseconds", &Date::milliseconds},
        {"time", &Date::time},
        {"fullYearUTC", &Date::fullYearUTC},
        {"monthUTC", &Date::monthUTC},
        {"dateUTC", &Date::dateUTC},
        {"dayUTC", &Date::dayUTC},
        {"hoursUTC", &Date::hoursUTC},
        {"minutesUTC", &Date::minutesUTC},
        {"secondsUTC", &Date::secondsUTC},
        {"millisecondsUTC", &Date::millisecondsUTC},
        {"timezoneOffset", &Date::timezoneOffset},
    };
    // The six defaults belong to the last six parameters, so just the first argument is required
    // in the second form. A call with 2020 alone arrives as 2020, 0, 1, 0, 0, 0, 0. The third
    // value defaults to 1 because days of the month count from 1.
    auto date = classes.Add<Date>("as3R.Date")
                    .Constructor<>()
                    .Constructor<const Value&, float, float, float, float, float, float>({0, 1, 0, 0, 0, 0});
    for (const auto& [name, field] : fields) date.Field(name, field);
}

}  // namespace

void DescribeDynamicValues(ClassRegistry& classes) {
    // Described before `DescribeSurroundings` names it as the base of another class. `constructor`
    // asks the object for its class at the time of reading, so it depends on the object and not on
    // the type registered here.
    classes.Add<AirObject>("as3R.AirObject")
        .Property(
            "constructor", +[](const AirObject& object) { return &object.GetClass(); })
        .Method("getProperty", &AirObject::getProperty)
        .Method("setProperty", &AirObject::setProperty)
        .Method(
            "callProperty", +[](AirObject& object, const Value& key,
                                const std::vector<Value>& args) { return object.callProperty(key, args); })
        .Static("getSavedThis", &AirObject::getSavedThis)
        .Static("filterUselessClass", &AirObject::filterUselessClass)
        .Static("logGcRouteByType", &AirObject::logGcRouteByType)
        .Static("WriteAllObjectToFile", &AirObject::WriteAllObjectToFile)
        .Static("flushSamples", &AirObject::flushSamples);
    classes.Include(DescribeCollections);
    DescribeConversions(classes);
    DescribeCore(classes);
    DescribeSurroundings(classes);
    DescribeDate(classes);
}

}  // namespace rail::as3r
