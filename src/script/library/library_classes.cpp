/*
 * Registers the general script library: string helpers, regular expressions, math, random numbers
 * and object utilities. DescribeLibrary runs three helpers, each of which adds its classes and
 * chains functions onto the returned builder. Where a C++ function is overloaded, a cast or a
 * lambda picks one signature, and several signatures can share a script name. The lists in braces
 * supply trailing arguments that a script leaves out, since function pointers carry no C++ default
 * arguments.
 */
#include "script/library/library_classes.h"

#include "base/registry/class_builder.h"
#include "script/containers/random.h"
#include "script/containers/seq.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/script_date.h"
#include "script/dynamic/sparse_array.h"
#include "script/library/extern_string.h"
#include "script/library/math.h"
#include "script/library/object_utils.h"
#include "script/library/regex_handler.h"

namespace rail::as3r {

namespace {

void DescribeTexts(ClassRegistry& classes) {
    using Texts = const std::vector<String>&;
    // Two names appear twice: `substring` takes one or two integers after the text, and `split`
    // maps to two different C++ functions. The first argument of `fromCharCode` is ignored, and
    // the character codes come from the list after it. The defaults of the conversions are typed
    // to suit their results, as in std::int64_t{0} for a long and 0.0f for a float, because a
    // plain 0 would be an int.
    classes.Add<ExternString>("as3R.__ExternString")
        .Static("charAt", &ExternString::charAt)
        .Static("charCodeAt", &ExternString::charCodeAt)
        .Static(
            "fromCharCode",
            +[](const Value&, const std::vector<Value>& charCodes) { return FlashCore::fromCharCode(charCodes); })
        .Static("indexOf", &ExternString::indexOf, {0})
        .Static("lastIndexOf", &ExternString::lastIndexOf, {ExternString::toEnd})
        .Static("search", &ExternString::search)
        .Static("match", &ExternString::match)
        .Static("replace", &ExternString::replace)
        .Static("slice", &ExternString::slice, {0, ExternString::toEnd})
        .Static("substr", &ExternString::substr, {ExternString::toEnd})
        .Static("substring", static_cast<String (*)(const String&, std::int32_t)>(&ExternString::substring))
        .Static("substring",
                static_cast<String (*)(const String&, std::int32_t, std::int32_t)>(&ExternString::substring))
        .Static("split", &ExternString::split)
        .Static("split", &ExternString::splitAtAny)
        .Static("toLowerCase", &ExternString::toLowerCase)
        .Static("toUpperCase", &ExternString::toUpperCase)
        .Static("TryConvertToInt", &ExternString::TryConvertToInt, {0})
        .Static("TryConvertToLong", &ExternString::TryConvertToLong, {std::int64_t{0}})
        .Static("TryConvertToBool", &ExternString::TryConvertToBool, {false})
        .Static("TryConvertToFloat", &ExternString::TryConvertToFloat, {0.0f})
        .Static("CountSubString", &ExternString::CountSubString)
        .Static("ToFirstUpperString", &ExternString::ToFirstUpperString)
        .Static("beginWith", &ExternString::beginWith)
        .Static(
            "BatchReplace",
            +[](const String& origin, Texts from, Texts to) { return ExternString::BatchReplace(origin, from, to); })
        .Static(
            "BatchReplaceWithCallBack",
            +[](const String& origin, Texts from, Texts to, const ExternString::WhenReplace& whenReplace) {
                // The signature of the lambda spells out both lists as vectors of strings and the
                // callback as a WhenReplace, so the builder sees one exact set of parameter types.
                return ExternString::BatchReplaceWithCallBack(origin, from, to, whenReplace);
            })
        .Static("Debine", &ExternString::Debine, {","})
        .Static("GetStringLastNumber", &ExternString::GetStringLastNumber)
        .Static("IncLastNumber", &ExternString::IncLastNumber, {0})
        .Static(
            "ClearStringBuilder", +[] {});  // a no-op that scripts may call
    classes.Add<StringUtil>("as3R.mx.utils.StringUtil").Static("trim", &StringUtil::trim);

    // C++ keeps no names for enumerators at run time, so each option is paired with its name by
    // hand. A new option stays unknown to scripts until it gets a row here.
    classes.AddEnumeration<RegexOptionsEnum>("as3R.RegexOptionsEnum",
                                             {{"None", RegexOptionsEnum::None},
                                              {"IgnoreCase", RegexOptionsEnum::IgnoreCase},
                                              {"Multiline", RegexOptionsEnum::Multiline},
                                              {"ExplicitCapture", RegexOptionsEnum::ExplicitCapture},
                                              {"Singleline", RegexOptionsEnum::Singleline},
                                              {"IgnorePatternWhitespace", RegexOptionsEnum::IgnorePatternWhitespace},
                                              {"RightToLeft", RegexOptionsEnum::RightToLeft},
                                              {"ECMAScript", RegexOptionsEnum::ECMAScript},
                                              {"CultureInvariant", RegexOptionsEnum::CultureInvariant},
                                              {"Global", RegexOptionsEnum::Global}});
    // The constructors differ in their second argument, which is either a string or a
    // RegexOptionsEnum. Match is overloaded, so each cast names the full member signature, const
    // included. The default of 0 belongs to the form with one integer, so a call with just the
    // text runs as Match(text, 0), while a call with two integers reaches the other form.
    classes.Add<RegexHandler>("as3R.RegexHandler")
        .Constructor<>()
        .Constructor<const String&>()
        .Constructor<const String&, const String&>()
        .Constructor<const String&, RegexOptionsEnum>()
        .Property("isGlobe", &RegexHandler::IsGlobal)
        .Method("exec", &RegexHandler::exec)
        .Method(
            "Match",
            static_cast<Shared<AS3Array> (RegexHandler::*)(const String&, std::int32_t) const>(&RegexHandler::Match),
            {0})
        .Method("Match",
                static_cast<Shared<AS3Array> (RegexHandler::*)(const String&, std::int32_t, std::int32_t) const>(
                    &RegexHandler::Match))
        .Method("Replace", &RegexHandler::Replace)
        .Method("Search", &RegexHandler::Search);
}

void DescribeMath(ClassRegistry& classes) {
    using Function = double (*)(double);
    using Function2 = double (*)(double, double);
    using Numbers = const std::vector<double>&;
    // The builder stays in a variable because the constants are added in a loop after the chain.
    auto math = classes.Add<Math>("as3R.Math");
    // The standard functions are overloaded for several number types, so without the casts their
    // addresses would be ambiguous; Function and Function2 pick the double versions. `max` and
    // `min` are registered for two numbers and again for a list, and the list form throws
    // OutOfRangeException when it is empty. The trigonometric functions work in radians.
    math.Static("abs", static_cast<Function>(std::abs))
        .Static("ceil", static_cast<Function>(std::ceil))
        .Static("floor", static_cast<Function>(std::floor))
        .Static("sqrt", static_cast<Function>(std::sqrt))
        .Static("sin", static_cast<Function>(std::sin))
        .Static("cos", static_cast<Function>(std::cos))
        .Static("tan", static_cast<Function>(std::tan))
        .Static("asin", static_cast<Function>(std::asin))
        .Static("acos", static_cast<Function>(std::acos))
        .Static("atan", static_cast<Function>(std::atan))
        .Static("atan2", static_cast<Function2>(std::atan2))
        .Static("exp", static_cast<Function>(std::exp))
        .Static("log", static_cast<Function>(std::log))
        .Static("pow", static_cast<Function2>(std::pow))
        .Static("round", &Math::round)
        .Static("max", static_cast<Function2>(&Math::max))
        .Static(
            "max", +[](Numbers rest) { return Math::max(rest); })
        .Static("min", static_cast<Function2>(&Math::min))
        .Static(
            "min", +[](Numbers rest) { return Math::min(rest); })
        .Static("random", &Math::random);
    // Holds pointers rather than values because StaticField is given an address. The constants are
    // static members of Math, so their addresses stay valid for the whole run.
    static constexpr std::pair<std::string_view, const double*> constants[] = {
        {"E", &Math::E},         {"LN10", &Math::LN10}, {"LN2", &Math::LN2},         {"LOG10E", &Math::LOG10E},
        {"LOG2E", &Math::LOG2E}, {"PI", &Math::PI},     {"SQRT1_2", &Math::SQRT1_2}, {"SQRT2", &Math::SQRT2},
    };
    for (const auto& [name, value] : constants) math.StaticField(name, value);

    // The casts choose between three forms of Range: no bounds with a double result, two integers,
    // or two floats. The form without bounds is also the source of Math::random.
    classes.Add<Random>("as3R.Random")
        .Static("Range", static_cast<double (*)()>(&Random::Range))
        .Static("Range", static_cast<std::int32_t (*)(std::int32_t, std::int32_t)>(&Random::Range))
        .Static("Range", static_cast<float (*)(float, float)>(&Random::Range))
        .Static("Binomial", &Random::Binomial);
}

void DescribeObjectUtils(ClassRegistry& classes) {
    // The comparisons default to a shallow check, and a script has to pass true to compare nested
    // values. For deepSearchValue the defaults stop at the first match, start a new result list
    // and begin each path with "root", as in "root.items[2]". The integer 1 for toShortFixed and
    // getSizeString is the number of decimals before trailing zeros are cut. These values must
    // keep both the order and the types of the trailing parameters.
    classes.Add<ObjectUtils>("as3R.tarnwick.ui.utils.ObjectUtils")
        .Static("copyObject", &ObjectUtils::copyObject, {false})
        .Static("createReDic", &ObjectUtils::createReDic)
        .Static("isEmptyObj", &ObjectUtils::isEmptyObj)
        .Static("sameObj", &ObjectUtils::sameObj)
        .Static("equalObject", &ObjectUtils::equalObject, {false})
        .Static("equalArray", &ObjectUtils::equalArray, {false})
        .Static("equalVector", &ObjectUtils::equalVector, {false})
        .Static("compareObjectAndReturnDiffs", &ObjectUtils::compareObjectAndReturnDiffs, {false})
        .Static("compareObjectAndReturnFirstDiffKey", &ObjectUtils::compareObjectAndReturnFirstDiffKey, {false})
        .Static("deepSearchValue", &ObjectUtils::deepSearchValue, {false, nullptr, "root"})
        .Static("getObjectString", &ObjectUtils::getObjectString, {true, "\r\n"})
        .Static("getObjectString_rec", &ObjectUtils::getObjectString_rec)
        .Static("getArrayString_rec", &ObjectUtils::getArrayString_rec)
        .Static("getHalfLength", &ObjectUtils::getHalfLength)
        .Static("toShortFixed", &ObjectUtils::toShortFixed, {1})
        .Static("getSizeString", &ObjectUtils::getSizeString, {1})
        .Static("getDateString", &ObjectUtils::getDateString, {false})
        .Static("getDateStringFileName", &ObjectUtils::getDateStringFileName, {false})
        .Static("getDateByString", &ObjectUtils::getDateByString, {"-"})
        .Static("convertXMLtoObj", &ObjectUtils::convertXMLtoObj, {true, true});
}

}  // namespace

// Each helper adds its own classes, so a new group of library classes needs a call here to reach
// scripts.
void DescribeLibrary(ClassRegistry& classes) {
    DescribeTexts(classes);
    DescribeMath(classes);
    DescribeObjectUtils(classes);
}

}  // namespace rail::as3r
