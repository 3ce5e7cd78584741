#include "script/dynamic/dynamic_classes.h"

#include "base/registry/class_builder.h"
#include "engine/scene/game_object.h"
#include "script/access/closures.h"
#include "script/dynamic/air_object.h"
#include "script/dynamic/application_domain.h"
#include "script/dynamic/dynamic_dictionary.h"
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

// Scripts give their keys as any value.
template <class Map>
void DescribeMap(ClassRegistry& classes, std::string_view name) {
    classes.Add<Map>(name)
        .template Constructor<>()
        .Method(
            "ContainsKey", +[](Map& map, const Value& key) { return map.ContainsKey(key); })
        .Method(
            "Contains", +[](Map& map, const Value& key) { return map.ContainsKey(key); })
        .Method(
            "Remove", +[](Map& map, const Value& key) { return map.Remove(key); })
        .Method(
            "Add", +[](Map& map, const Value& key, const Value& value) { map.Add(key, value); })
        .Method("Clear", &Map::Clear)
        .Method("getObject",
                +[](Map& map, const Value& key, const Value& otherwise) { return map.getObject(key, otherwise); },
                {nullptr})
        .Method("getString",
                +[](Map& map, const Value& key, const String& otherwise) { return map.getString(key, otherwise); },
                {nullptr})
        .Method(
            "getBoolean", +[](Map& map, const Value& key) { return map.getBoolean(key); })
        .Method(
            "getInt", +[](Map& map, const Value& key) { return map.getInt(key); })
        .Method(
            "getUint", +[](Map& map, const Value& key) { return map.getUint(key); })
        .Method(
            "getDouble", +[](Map& map, const Value& key) { return map.getDouble(key); })
        .Method("ToString", &Map::ToText)
        .Static("Comparer", &Map::Comparer)
        .Static("Copy", &Map::Copy);
}

void DescribeArray(ClassRegistry& classes) {
    using Sort = void (AS3Array::*)(std::int32_t);
    classes.Add<AS3Array>("as3R.AS3Array")
        .Constructor(+[](Rest values) { return MakeShared<AS3Array>(values); })
        .Property("Length", &AS3Array::Length, &AS3Array::SetLength)
        .Property("length", &AS3Array::Length, &AS3Array::SetLength)
        .Property("Keys", &AS3Array::Keys)
        .Property("Values", &AS3Array::Values)
        .Method("push", &AS3Array::push)
        .Method(
            "pushRange", +[](AS3Array& array, const Shared<Collection>& values) { return array.pushRange(*values); })
        .Method("Add", &AS3Array::Add)
        .Method("unshift", &AS3Array::unshift)
        .Method("pop", &AS3Array::pop)
        .Method("shift", &AS3Array::shift)
        .Method("insertAt", &AS3Array::insertAt)
        .Method("Insert", &AS3Array::insertAt)
        .Method("removeAt", &AS3Array::removeAt)
        .Method("RemoveAt", &AS3Array::removeAt)
        .Method("Remove", &AS3Array::Remove)
        .Method("Clear", &AS3Array::Clear)
        .Method("splice", &AS3Array::splice, {std::numeric_limits<std::int32_t>::max()})
        .Method("slice", &AS3Array::slice, {0, 0xFF'FFFF})
        .Method("concat", &AS3Array::concat)
        .Method("filter", &AS3Array::filter)
        .Method("map", &AS3Array::map, {nullptr})
        .Method("forEach", &AS3Array::forEach)
        .Method("Contains", &AS3Array::Contains)
        .Method("indexOf", &AS3Array::indexOf, {0})
        .Method("lastIndexOf", &AS3Array::lastIndexOf, {std::numeric_limits<std::int32_t>::max()})
        .Method("IndexOf", &AS3Array::IndexOf)
        .Method("reverse", &AS3Array::reverse)
        .Method("sort", static_cast<void (AS3Array::*)()>(&AS3Array::sort))
        .Method("sort", static_cast<Sort>(&AS3Array::sort))
        .Method(
            "sort", +[](AS3Array& array, const Shared<Callable>& comparison) { array.sort(*comparison); })
        .Method("sortOn", static_cast<void (AS3Array::*)(std::string_view, std::int32_t)>(&AS3Array::sortOn), {0})
        // The names of an array without options count as one name.
        .Method("sortOn",
                +[](AS3Array& array, const AS3Array& names, std::int32_t options) {
                    array.sortOn(names.ToText(), options);
                },
                {0})
        .Method("sortOn", static_cast<void (AS3Array::*)(const AS3Array&, const AS3Array&)>(&AS3Array::sortOn))
        .Method("join", &AS3Array::join)
        .Method("print", &AS3Array::print)
        .Method("ToString", &AS3Array::ToText)
        .Method("getObject", &AS3Array::getObject, {nullptr})
        .Method("getString", &AS3Array::getString, {nullptr})
        .Method("getBoolean", &AS3Array::getBoolean)
        .Method("getInt", &AS3Array::getInt)
        .Method("getUint", &AS3Array::getUint)
        .Method("getDouble", &AS3Array::getDouble)
        .Method("getFloat", &AS3Array::getFloat)
        .Static("FromNativeArray", &WideCast::CSArrayToASArray)
        .Static("getValue", &AS3Array::getValue);
}

void DescribeConversions(ClassRegistry& classes) {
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
                if (type == nullptr) throw NullArgumentException("isType was called without a type");
                return value.Kind() == ValueKind::Class ? WideCast::isType(*value.GetClass(), *type)
                                                        : WideCast::isType(value, *type);
            })
        .Static("DoubleTryParse", &WideCast::DoubleTryParse)
        .Static("parseFloat", &WideCast::parseFloat, {"NaN"})
        .Static("string2Float", &WideCast::string2Float)
        .Static("string2Int", &WideCast::string2Int)
        .Static("string2Uint", &WideCast::string2Uint)
        .Static("snMul", &WideCast::snMul);
    classes.Add<ExternNumber>("as3R.__ExternNumber")
        .Static("toFixed", static_cast<String (*)(std::int32_t, std::int32_t)>(&ExternNumber::toFixed))
        .Static("toFixed", static_cast<String (*)(double, std::int32_t)>(&ExternNumber::toFixed))
        .Static("ToString", &ExternNumber::ToString)
        .Static("toPrecision", static_cast<String (*)(std::int32_t, std::int32_t)>(&ExternNumber::toPrecision))
        .Static("toPrecision", static_cast<String (*)(double, std::int32_t)>(&ExternNumber::toPrecision));
}

void DescribeCore(ClassRegistry& classes) {
    static const Value undefined = Value::Undefined();
    static const double nan = std::nan("");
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
        .Static("createObject", &FlashCore::createObject)
        .Static("Remove", &FlashCore::Delete)
        .Static("delete", &FlashCore::Delete)
        .Static("escape", &FlashCore::escape)
        .Static("unescape", &FlashCore::unescape)
        .Static("registerClassAlias", &FlashCore::registerClassAlias)
        .Static("getClassByAlias", &FlashCore::getClassByAlias)
        .Static(
            "refreshSorting_rec", +[](engine::GameObject& root, std::int32_t order) {
                FlashCore::refreshSorting_rec(root, order);
                return order;
            });
    // Scripts may call these. There is nothing left to do.
    for (const char* name : {"initInstance", "lateUpdate", "renderChildrenSortingOrder", "ClearStage"}) {
        core.Static(
            name, +[] {});
    }
    classes.Add<TZKRLogDebugger>("as3R.TZKRLogDebugger")
        .StaticField("strongDebugMode", &TZKRLogDebugger::strongDebugMode)
        .Static("Log", &TZKRLogDebugger::Log)
        .Static("LogError", &TZKRLogDebugger::LogError)
        .Static("CLog", static_cast<void (*)(std::string_view)>(&TZKRLogDebugger::CLog))
        .Static("fatalError", static_cast<void (*)(std::string_view)>(&TZKRLogDebugger::fatalError))
        .Static("LogArray", &TZKRLogDebugger::LogArray);
    classes.Add<Error>("as3R.Error")
        .Constructor(+[](const Value& message, const Value&) { return Error::Of(message); }, {"", 0})
        .Property("message", &Error::Message)
        .Field("errorID", &Error::errorID)
        .Field("name", &Error::name)
        .Method("getStackTrace", &Error::getStackTrace)
        .Method("ToString", &Error::getStackTrace)
        .Static("printErrorMsg", &Error::printErrorMsg);
}

struct FlashConsts {};
struct EnumCommon : AirObject {};

void DescribeSurroundings(ClassRegistry& classes) {
    static constexpr bool goesOn = true, isFinished = false;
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
    classes.Add<EnumCommon, AirObject>("as3R.tarnwick.enums.Enum_Common")
        .StaticField("CONTINUE", &goesOn)
        .StaticField("FINISH", &isFinished);
}

void DescribeDate(ClassRegistry& classes) {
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
    auto date = classes.Add<Date>("as3R.Date")
                    .Constructor<>()
                    .Constructor<const Value&, float, float, float, float, float, float>({0, 1, 0, 0, 0, 0});
    for (const auto& [name, field] : fields) date.Field(name, field);
}

}  // namespace

void DescribeDynamicValues(ClassRegistry& classes) {
    classes.Add<AirObject>("as3R.AirObject")
        .Property(
            "constructor", +[](const AirObject& object) { return &object.GetClass(); })
        .Static("getSavedThis", &AirObject::getSavedThis)
        .Static("logGcRouteByType", &AirObject::logGcRouteByType)
        .Static("WriteAllObjectToFile", &AirObject::WriteAllObjectToFile)
        .Static("flushSamples", &AirObject::flushSamples);
    DescribeMap<AS3DynamicObject>(classes, "as3R.AS3DynamicObject");
    DescribeMap<AS3Dictionary>(classes, "as3R.flash.utils.AS3Dictionary");
    DescribeArray(classes);
    DescribeConversions(classes);
    DescribeCore(classes);
    DescribeSurroundings(classes);
    DescribeDate(classes);
}

}  // namespace rail::as3r
