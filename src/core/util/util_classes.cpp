/*
 * Publishes the utility classes to scripts by describing them in a ClassRegistry.
 * DescribeUtilities is the way in: it includes the engine's description, then runs one Describe
 * function per group of classes, each filling the registry through chained builder calls. A C++
 * function whose signature suits scripts is registered directly. Others go through a small adapter
 * that turns out-parameters into return values, fixes the types of a template or drops arguments
 * the C++ side doesn't take. Nothing is kept here between calls; the registry receives it all.
 */
#include "core/util/util_classes.h"

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "base/value/conversion.h"
#include "core/util/class_extend.h"
#include "core/util/curves.h"
#include "core/util/don_destroy_root.h"
#include "core/util/math_util.h"
#include "core/util/polygon_extention.h"
#include "core/util/string_to_int_converter.h"
#include "core/util/string_tool.h"
#include "core/util/string_util.h"
#include "core/util/tabcoll.h"
#include "core/util/time_tool.h"
#include "core/util/util.h"
#include "core/util/utils_csv.h"
#include "core/util/value_object.h"
#include "engine/animation/animator.h"
#include "engine/describe.h"
#include "engine/scene/scene_manager.h"
#include "engine/ui/rect_transform.h"

namespace rail {

using engine::Component;
using engine::GameObject;
using engine::Transform;
using engine::Vector3;

namespace {

// For scripts, the parse functions return the value, or null on failure.

Value ParseBool(std::string_view text) {
    // Text that parses as false gives a Value holding false, while text that doesn't parse gives
    // null, so a caller must tell the two apart.
    bool value = false;
    return StringUtil::TryParse(text, value) ? Value(value) : Value();
}

// This is one of five functions registered as "TryParse". They differ only in their parameters, so
// a new overload needs a parameter list that can't be confused with the others.
Value ParseVector(std::string_view text, std::string_view split) {
    Vector3 value;
    return StringUtil::TryParse(text, value, split) ? Convert<Vector3>::Box(value) : Value();
}

// The type is dereferenced for TryParse, so a null one is refused first. On failure the result is
// null even if TryParse has already written something into value. The overload without an indent
// comes here with 0.
Value ParseAny(int indent, const String& text, const Class* type) {
    if (type == nullptr) throw NullArgumentException("TryParse was called without a type");
    Value value;
    return StringUtil::TryParse(indent, text, *type, value) ? value : Value();
}

// The list is boxed only when TryParse reports success, so numbers gathered before a failure don't
// reach the script.
Value ParseAllNumbers(const std::vector<String>& texts) {
    std::vector<std::int32_t> numbers;
    return StringUtil::TryParse(texts, numbers) ? Convert<std::vector<std::int32_t>>::Box(numbers) : Value();
}

// TryParsePercent also reports whether the text was a percentage, but that flag is dropped here; a
// script gets the number alone.
Value ParsePercent(std::string_view text) {
    bool isPercent = false;
    float value = 0;
    return StringUtil::TryParsePercent(text, isPercent, value) ? Value(value) : Value();
}

// Unlike the TryParse adapters, this one has no success flag to pass on: the script gets whatever
// Parse has put into the list, and not null.
std::vector<std::int32_t> ParseNumbers(std::string_view text, std::string_view split) {
    std::vector<std::int32_t> numbers;
    StringUtil::Parse(text, numbers, split);
    return numbers;
}

// An empty list gives null rather than an empty array, so scripts have to check the result before
// they index it.
Value TextsOf(const std::vector<Value>& items) {
    return items.empty() ? Value() : Convert<std::vector<std::string>>::Box(StringUtil::ToArr(items));
}

void DescribeStrings(ClassRegistry& classes) {
    // Overloads are registered one by one under the same name. A braced list after a function
    // gives defaults for its last parameters: ToHexString has {0, 0} for idx and length, so a
    // script may pass the bytes alone. Join is a template and has to be instantiated for Value to
    // have an address.
    classes.Add<StringUtil>("StringUtil")
        .Static("ToInt", StringUtil::ToInt)
        .Static("ToLong", StringUtil::ToLong)
        .Static("ToFloat", StringUtil::ToFloat)
        .Static("ToDouble", StringUtil::ToDouble)
        .Static("TryParse", ParseBool)
        .Static("TryParse", ParseVector)
        .Static("TryParse", ParseAny)
        .Static(
            "TryParse", +[](const String& text, const Class* type) { return ParseAny(0, text, type); })
        .Static("TryParse", ParseAllNumbers)
        .Static("TryParsePercent", ParsePercent)
        .Static("Parse", ParseNumbers)
        .Static("Limit", StringUtil::Limit)
        .Static("FillNum", StringUtil::FillNum)
        .Static("SceIntToMinSceStr", StringUtil::SceIntToMinSceStr)
        .Static("SceIntToMinSceStr2", StringUtil::SceIntToMinSceStr2)
        .Static("SceIntToHourMinSceStr", StringUtil::SceIntToHourMinSceStr)
        .Static("MinToStr", StringUtil::MinToStr)
        .Static("FormatTimeSpan", StringUtil::FormatTimeSpan)
        .Static("ToHexString",
                +[](const std::vector<std::uint8_t>& bytes, int idx, int length) {
                    return StringUtil::ToHexString(bytes, idx, length);
                },
                {0, 0})
        .Static("CountStrLength", StringUtil::CountStrLength)
        .Static("Join", StringUtil::Join<Value>)
        .Static("ToArr", TextsOf);
    // All three replacing adapters end in the same call with text and data. The capacity of the
    // second and the first argument of RepleaceText are accepted so that scripts can pass them,
    // but they don't affect the result.
    classes.Add<StringTool>("StringTool")
        .Static("IsNumeric", StringTool::IsNumeric)
        .Static("IsInt", StringTool::IsInt)
        .Static("IsUnsign", StringTool::IsUnsign)
        .Static("isTel", StringTool::isTel)
        .Static(
            "Repleace",
            +[](std::string_view text, const std::vector<String>& data) { return StringTool::Repleace(text, data); })
        .Static(
            "Repleace", +[](std::string_view text, std::int32_t /*capacity*/,
                            const std::vector<String>& data) { return StringTool::Repleace(text, data); })
        .Static(
            "RepleaceText", +[](std::string_view /*unused*/, std::string_view text,
                                const std::vector<String>& data) { return StringTool::Repleace(text, data); })
        .Static("CombineStringArray", StringTool::CombineStringArray);
    classes.Add<StringToIntConverter>("StringToIntConverter")
        .Static("ReadJson", StringToIntConverter::ReadJson)
        .Static(
            "WriteJson", +[](const Value& value) { return StringToIntConverter::WriteJson(value); });
    classes.Add<UtilsCSV>("UtilsCSV").Static("ReadCSV", UtilsCSV::ReadCSV);
}

void DescribeMathUtil(ClassRegistry& classes) {
    using Item = vj::Pair<Value, std::int32_t>;
    // The builder is kept in a variable because the loop over the curves below adds more functions
    // to MathUtil after the pair class has been registered.
    auto builder = classes.Add<MathUtil>("MathUtil");
    builder.Static("IsEqual", MathUtil::IsEqual)
        .Static("IsZero", MathUtil::IsZero)
        .Static("CanRect", MathUtil::CanRect)
        .Static("GetRectByTwoPoint", MathUtil::GetRectByTwoPoint)
        .Static("GetRectByCenter", MathUtil::GetRectByCenter)
        .Static("GetRectInWorldSpace", MathUtil::GetRectInWorldSpace)
        .Static("GetCenterInWorldSpace", MathUtil::GetCenterInWorldSpace)
        .Static("CalcAlignPos", MathUtil::CalcAlignPos)
        .Static("AlignCtrl", MathUtil::AlignCtrl)
        .Static("AlignCtrlToCornerOfSquare", MathUtil::AlignCtrlToCornerOfSquare)
        .Static("CenterCtrl", MathUtil::CenterCtrl)
        .Static("TestWorldCorners", MathUtil::TestWorldCorners)
        .Static("Curve", MathUtil::Curve)
        .Static("clerp", MathUtil::clerp)
        .Static(
            "GetRandomByWeight", +[](const std::vector<Item>& ary) { return MathUtil::GetRandomByWeight<Value>(ary); });
    // GetRandomByWeight takes a list of these pairs, so scripts need the class and its constructor
    // to build the argument.
    classes.Add<Item>("VJ.Basic.Pair").Constructor<Value, std::int32_t>().Field("k", &Item::k).Field("v", &Item::v);

    // This enumeration is numbered while it is built: each new member takes the current member
    // count as its value. With three curves, "min" is 0, the curves are 1, 2 and 3, and "max" is
    // 4.
    Enumeration easeType{.name = "MathUtil.EaseType", .members = {{.name = "min", .value = 0}}};
    // One pass registers each curve both as a function and as an enumeration member, which keeps
    // the names in step. The values follow the order of Curves(), so reordering that list changes
    // the numbers scripts see.
    for (const auto& [name, function] : MathUtil::Curves()) {
        builder.Static(name, function);
        easeType.members.push_back({.name = name, .value = std::ssize(easeType.members)});
    }
    easeType.members.push_back({.name = "max", .value = std::ssize(easeType.members)});
    // The description is moved into the registry, so easeType must not be used after this.
    classes.AddEnumeration(slotOf<MathUtil::EaseType>, std::move(easeType));

    using Corner = MathUtil::CornerType;
    // These values come from the C++ enumerators themselves, so they follow any renumbering there,
    // but a new corner has to be added here by hand.
    classes.AddEnumeration<Corner>("MathUtil.CornerType", {{"none", Corner::none},
                                                           {"leftTop", Corner::leftTop},
                                                           {"rightTop", Corner::rightTop},
                                                           {"rightBottom", Corner::rightBottom},
                                                           {"leftBottom", Corner::leftBottom}});
}

void DescribeWidgets(ClassRegistry& classes) {
    // The second template argument names the engine class that the registered class derives from.
    classes.Add<PolygonExtention, engine::Image>("PolygonExtention");
    classes.Add<Tabcoll, engine::Behaviour>("Tabcoll").Field("isArrayType", &Tabcoll::isArrayType);
}

void DescribeValueObject(ClassRegistry& classes) {
    using Holder = ValueObject<Value>;
    // The template is registered for Value, so one script class can hold a value of any kind.
    // Since the field is writable, a change made by one holder is seen by the others that share
    // the object.
    classes.Add<Holder>("ValueObject").Constructor<const Value&>().Field("Value", &Holder::Value);
}

void DescribeTime(ClassRegistry& classes) {
    using OfNumbers = std::int64_t (*)(int, int, int, int, int, int);
    using OfText = std::int64_t (*)(std::string_view);
    // TimeStamp is overloaded, so its bare name doesn't say which function is meant; the two casts
    // pick the one taking six numbers and the one taking text. StopCount hands scripts the ticks
    // of its result as a plain number instead of the time object.
    classes.Add<TimeTool>("TimeTool")
        .Static("UnixTimeStamp", TimeTool::UnixTimeStamp)
        .Static("UnixMillisecondsTimeStamp", TimeTool::UnixMillisecondsTimeStamp)
        .Static("TimeStamp", static_cast<OfNumbers>(TimeTool::TimeStamp))
        .Static("TimeStamp", static_cast<OfText>(TimeTool::TimeStamp))
        .Static("StartCount", TimeTool::StartCount)
        .Static(
            "StopCount", +[](std::string_view msg) { return TimeTool::StopCount(msg).ticks; });
}

// Wraps a field of the animator in two static functions, so that scripts can read and set it
// through calls that take the animator as an argument.
struct AnimatorHelper {
    static bool GetKeepAnimatorControllerStateOnDisable(engine::Animator& animator) {
        return animator.keepStateOnDisable;
    }
    static void SetKeepAnimatorControllerStateOnDisable(engine::Animator& animator, bool state) {
        animator.keepStateOnDisable = state;
    }
};

void DescribeCurves(ClassRegistry& classes) {
    classes.Add<Bezier>("Bezier")
        .Static("GetPoint", Bezier::GetPoint)
        .Static("GetFirstDerivative", Bezier::GetFirstDerivative);
    classes.Add<BezierSegment>("BezierSegment")
        .Constructor<Vector3, Vector3, Vector3>()
        .Field("startPoint", &BezierSegment::startPoint)
        .Field("controlPoint", &BezierSegment::controlPoint)
        .Field("endPoint", &BezierSegment::endPoint)
        .Method("GetPoint", &BezierSegment::GetPoint)
        .Method("GetDirection", &BezierSegment::GetDirection);
    classes.Add<Parabola, engine::Behaviour>("Parabola")
        .Field("start", &Parabola::start)
        .Field("end", &Parabola::end)
        .Field("maxHeight", &Parabola::maxHeight)
        .Method("Init", &Parabola::Init)
        .Method("CalculateParabola", &Parabola::CalculateParabola)
        .Method("GetTargetPersent", &Parabola::GetTargetPersent)
        .Method("CheckNearTarget", &Parabola::CheckNearTarget);
}

// Reads a flat list as alternating keys and values. From {a, 1, b, 2, c} it makes a=1 and b=2; the
// unpaired c is dropped.
Shared<ValueMap> PairsOf(const std::vector<Value>& arr) {
    auto map = MakeShared<ValueMap>();
    // Counting from the value's index keeps arr[i - 1] in range and makes lists of zero or one
    // item give an empty map.
    for (std::size_t i = 1; i < arr.size(); i += 2) map->Set(arr[i - 1], arr[i]);
    return map;
}

// Maps each item to true.
Shared<ValueMap> SetOf(const std::vector<Value>& arr) {
    auto set = MakeShared<ValueMap>();
    for (const Value& item : arr) set->Set(item, true);
    return set;
}

// The node's component of a class, or that of its nearest ancestor.
Component* FindUpwards(Transform* node, const Class& type) {
    // The search includes the starting node, so a caller that wants ancestors only must pass the
    // parent. A null start skips the loop and gives null.
    for (; node != nullptr; node = node->Parent()) {
        if (Component* found = node->Owner().GetComponent(type)) return found;
    }
    return nullptr;
}

// Scripts pass lists and get new ones, because a Lua table can't be changed from here.
void DescribeClassExtend(ClassRegistry& classes) {
    using E = ClassExtend;
    using Items = std::vector<Value>;
    using Comparison = std::function<double(const Value&, const Value&)>;
    // Get answers null for a missing collection instead of dereferencing it. Shuffle and SortEx
    // take their list by value, work on that copy and return it, so a script must use the result.
    classes.Add<E>("ClassExtend")
        .Static(
            "Get",
            +[](const Shared<Collection>& items, const Value& key) { return items ? items->Find(key) : Value(); })
        .Static(
            "Shuffle",
            +[](Items list) {
                E::Shuffle(list);
                return list;
            })
        .Static(
            "SortEx",
            +[](Items list, const Comparison& comparison) {
                // Without this check, an empty std::function would throw std::bad_function_call
                // from inside the sort, and only once two items were compared.
                if (!comparison) throw NullArgumentException("SortEx was called without a comparison");
                E::SortEx(list, comparison);
                return list;
            })
        .Static("ScaleSizeBy", E::ScaleSizeBy)
        .Static("HorizontalLeft", E::HorizontalLeft)
        .Static("HorizontalRight", E::HorizontalRight)
        .Static(
            "AddComponentIfNoExist",
            +[](GameObject& owner, const Class& type) {
                // An existing component wins, so calling this twice for the same class gives the
                // same component and adds at most one.
                Component* found = owner.GetComponent(type);
                return found != nullptr ? found : &owner.AddComponent(type);
            })
        .Static("GetNames", E::GetNames);
}

void DescribeUtil(ClassRegistry& classes) {
    classes.Add<DonDestroyRoot>("DonDestroyRoot")
        .Static("AddChild", DonDestroyRoot::AddChild)
        .Static("Add", DonDestroyRoot::Add);
    classes.Add<AnimatorHelper>("AnimatorHelper")
        .Static("GetKeepAnimatorControllerStateOnDisable", AnimatorHelper::GetKeepAnimatorControllerStateOnDisable)
        .Static("SetKeepAnimatorControllerStateOnDisable", AnimatorHelper::SetKeepAnimatorControllerStateOnDisable);
    classes.Add<GameLogicHelper>("GameLogicHelper")
        .Constructor<>()
        .Method("InitInstance", &GameLogicHelper::InitInstance);
    // Two different searches share the name GetRoot. The first takes just a transform; the second
    // is FindUpwards, which takes a class too and returns the nearest matching component, not the
    // topmost one. The casts in this chain choose among C++ overloads.
    classes.Add<Util>("Util")
        .Static(
            "DoAllChild",
            +[](Transform* t, const std::function<void(Transform*)>& a) {
                // Script callbacks take a pointer while the C++ function hands out references,
                // hence the wrapper. It captures the callback by reference, so it is valid only
                // while this call runs.
                Util::DoAllChild(t, [&a](Transform& node) { a(&node); });
            })
        .Static("GetRoot", static_cast<Transform* (*)(Transform*)>(Util::GetRoot))
        .Static("GetRoot", FindUpwards)
        .Static(
            "CheckParentExist",
            +[](GameObject& gameObject, const Class& type) -> GameObject* {
                // Starting from the parent leaves out components on the object itself. An object
                // without a parent starts from null and gets null back.
                Component* found = FindUpwards(gameObject.GetTransform().Parent(), type);
                return found == nullptr ? nullptr : &found->Owner();
            })
        .Static("GetGameObjectPath", Util::GetGameObjectPath)
        .Static("GetFullPath", Util::GetFullPath)
        .Static("GetFullFather", Util::GetFullFather)
        .Static("GetParentPathWithIndex", Util::GetParentPathWithIndex)
        .Static("GetIndexOfParent", Util::GetIndexOfParent)
        .Static("GetTransformIndex", Util::GetTransformIndex)
        .Static("FindAllHideNode", Util::FindAllHideNode)
        .Static(
            "FindScriptsInAllChildren",
            +[](GameObject& parent, const Class& type) {
                // Components on inactive objects are part of the result too.
                return parent.GetComponentsInChildren(type, engine::Inactive::Include);
            })
        .Static("Find", Util::Find)
        .Static("IsPartOfLODGroup", Util::IsPartOfLODGroup)
        .Static("Clamp", Util::Clamp)
        .Static("FloorOf", Util::FloorOf)
        .Static("ClosestOf", Util::ClosestOf)
        .Static("Round360", Util::Round360)
        .Static("StepToRound", Util::StepToRound)
        .Static("XZSqrMagnitude", Util::XZSqrMagnitude)
        .Static("XZMagnitude", Util::XZMagnitude)
        .Static("SqrMagnitude", Util::SqrMagnitude)
        .Static("CheckOutOfDistance2D", Util::CheckOutOfDistance2D)
        .Static("CheckOutOfDistance3D", Util::CheckOutOfDistance3D)
        .Static("Project", Util::Project)
        .Static("SecToTick", Util::SecToTick)
        .StaticProperty("time", Util::Time)
        .Static("IsDigitsOnly", Util::IsDigitsOnly)
        .Static("GenerateGUID", Util::GenerateGUID)
        .Static("StringToBytes", Util::StringToBytes)
        .Static("BytesToString", Util::BytesToString)
        .Static(
            "GetDelegateName", +[](const Shared<Callable>& d) { return Util::GetDelegateName(d.Get()); })
        .Static("GetEnumDesc", static_cast<std::string (*)(std::string_view, std::int64_t)>(Util::GetEnumDesc))
        .Static("GetEnumAllDesc", static_cast<std::vector<std::string> (*)(std::string_view)>(Util::GetEnumAllDesc))
        .Static("SaveJsonFile", Util::SaveJsonTree)
        .Static("RemoveJsonFile", Util::RemoveJsonFile)
        .Static("LoadJsonFile", Util::LoadJsonTree)
        .Static("ArrayToDictionary", PairsOf)
        .Static("ArrayToSet", SetOf)
        .Static("SafeLogError",
                +[](std::string_view format, const Value& first, const Value& second, const Value& third) {
                    // Scripts may give up to three values for the format. Those left out default
                    // to null and are still passed on.
                    Util::SafeLogError(format, first, second, third);
                },
                {nullptr, nullptr, nullptr})
        .Static("SafeDo", Util::SafeDo)
        .Static(
            "GetRandomElements", +[](std::vector<Value> ls, int num) { return Util::GetRandomElements(ls, num); })
        .Static("GetAtlasName", Util::GetAtlasName)
        .Static("GetNetworkType", Util::GetNetworkType)
        .Static("PutTextToClipboard", Util::PutTextToClipboard)
        .Static("GetTextFromClipboard", Util::GetTextFromClipboard)
        .Static("GetAllFileList", Util::GetAllFileList, {""})
        .Static("Copy",
                +[](Object& from, Object& to, const std::vector<String>& ingoreFields) {
                    // The list of field names may be left out by scripts, as its default is null.
                    Util::Copy(from, to, ingoreFields);
                },
                {nullptr});
}

}  // namespace

void DescribeUtilities(ClassRegistry& classes) {
    // Classes below name engine::Image and engine::Behaviour as their bases and take engine types
    // as parameters, so the engine's description goes in ahead of them.
    classes.Include(engine::DescribeEngine);
    // No class in these groups has a base from another group, but a new one that does should be
    // described after its base.
    DescribeStrings(classes);
    DescribeMathUtil(classes);
    DescribeCurves(classes);
    DescribeWidgets(classes);
    DescribeValueObject(classes);
    DescribeTime(classes);
    DescribeClassExtend(classes);
    DescribeUtil(classes);
}

}  // namespace rail
