/*
 * Wraps and rounds numbers, compares distances, lists files, stores tool data as JSON, and
 * describes or copies objects through the class registry. Saving and removing tool data go through
 * ToolFile to a path on disk, while loading goes through ReadToolFile, which asks the asset system
 * for the bare name. The enumeration lookups by name end in the same two description helpers as
 * the templates in the header. The only state kept here is the counter in GenerateGUID.
 */
#include "core/util/util.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/registry/class_registry.h"
#include "base/text/json_reader.h"
#include "base/text/json_writer.h"
#include "base/text/lower_case.h"
#include "base/text/split.h"
#include "base/time/date_time.h"
#include "core/files/file_tool.h"
#include "core/settings/game_setting.h"
#include "core/util/string_util.h"
#include "engine/assets/resources.h"
#include "engine/assets/text_asset.h"
#include "engine/platform/application.h"
#include "engine/platform/clipboard.h"
#include "engine/time/clock.h"
#include "framework/io/utils_json.h"
#include "script/access/closures.h"

namespace rail {

using engine::Vector2;
using engine::Vector3;

namespace {

std::string ToolFile(std::string_view name) {
    return Format("{0}/GameRes/Res/AI/{1}.txt", engine::Application::Get().dataPath, name);
}

// A missing asset fails silently, whereas an Exception thrown while `read` parses the text is
// logged. Both return false, so callers that need to tell them apart must look at the log.
bool ReadToolFile(std::string_view name, const std::function<void(std::string_view json)>& read) {
    const auto* text = engine::Resources::Load<engine::TextAsset>(name);
    if (text == nullptr) return false;
    try {
        read(text->Text());
        return true;
    } catch (const Exception&) {
        engine::Log::Error(Format("解析json文件 {0}出错 可能冲突", name));
        return false;
    }
}

}  // namespace

float Util::Clamp(float value, float a, float b) {
    // An empty range would make fmod divide by zero and return NaN.
    if (a == b) return a;
    const float low = std::min(a, b);
    const float length = std::max(a, b) - low;
    // The bounds may come in either order. fmod keeps the sign of its first argument, so a
    // negative rest is shifted up by one length: in 0 to 360, -30 leaves -30 and becomes 330.
    const float rest = std::fmod(value - low, length);
    const float wrapped = low + (rest < 0 ? rest + length : rest);
    return wrapped < low + length ? wrapped : low;  // a value just below `low` may round up to the upper bound
}

// fmod keeps the sign of `value`, hence the rounding towards zero: 7 with unit 5 gives 5, and -7
// gives -5.
float Util::FloorOf(float value, float unit) { return value - std::fmod(value, unit); }

float Util::ClosestOf(float value, float unit) {
    const float rest = std::fmod(value, unit);
    if (engine::Approximately(rest, 0)) return value;
    const float towardsZero = value - rest;
    // Halves round away from zero: with unit 5, 7 gives 5, but 7.5 gives 10 and -8 gives -10.
    // copysign takes the direction from `value`, so the sign of `unit` does not matter.
    return std::abs(rest) * 2 < std::abs(unit) ? towardsZero : towardsZero + std::copysign(unit, value);
}

float Util::StepToRound(float cur, float tar, float speed) {
    const float from = Round360(cur);
    const float to = Round360(tar);
    const float direct = std::abs(to - from);
    const float around = 360 - direct;
    // Close enough to arrive, so the target is returned exactly, without overshoot. It is the
    // wrapped target: 360 comes back as 0.
    if (std::min(direct, around) <= std::abs(speed)) return to;
    const bool isDirect = direct < around;
    // The angle grows if the direct way leads up or the way around starts from the higher angle.
    // From 350 to 10, direct is 340 and around is 20, so a speed of 5 gives 355. The result is not
    // wrapped: 358 would give 363, which the next call wraps again. A tie at 180 degrees takes the
    // way around, through 0.
    return isDirect == (to > from) ? from + speed : from - speed;
}

float Util::XZSqrMagnitude(const Vector3& a, const Vector3& b) {
    return engine::SquaredLength(Vector2{a.x - b.x, a.z - b.z});
}

float Util::XZMagnitude(const Vector3& a, const Vector3& b) { return std::sqrt(XZSqrMagnitude(a, b)); }

float Util::SqrMagnitude(const Vector3& a, const Vector3& b) { return engine::SquaredLength(a - b); }

// Compares squares to avoid the square root. Height is ignored, and a point exactly at `distance`
// is not out of it.
bool Util::CheckOutOfDistance2D(const Vector3& pos1, const Vector3& pos2, float distance) {
    return XZSqrMagnitude(pos1, pos2) > distance * distance;
}

bool Util::CheckOutOfDistance3D(const Vector3& pos1, const Vector3& pos2, float distance) {
    return SqrMagnitude(pos1, pos2) > distance * distance;
}

// `onNormal` need not have unit length, since dividing by its squared length corrects for it: (3,
// 4) onto (2, 0) is (2, 0) * 6 / 4 = (3, 0). A vector too short to give a direction yields zero
// instead of a division by almost nothing.
Vector2 Util::Project(const Vector2& vector, const Vector2& onNormal) {
    const float squaredLength = engine::SquaredLength(onNormal);
    return squaredLength < engine::epsilon ? Vector2::zero : onNormal * engine::Dot(vector, onNormal) / squaredLength;
}

// The cast comes before the multiplication, which is what drops fractions of a millisecond.
std::int64_t Util::SecToTick(float sce) { return static_cast<std::int64_t>(sce * 1000.0f) * TimeSpan::perMillisecond; }

float Util::Time() { return static_cast<float>(engine::Clock::Get().Time()); }

// An empty string passes, while a sign or a decimal point fails.
bool Util::IsDigitsOnly(std::string_view str) {
    return std::ranges::all_of(str, [](char c) { return c >= '0' && c <= '9'; });
}

std::string Util::GenerateGUID() {
    static std::int32_t counter = 0;
    // Keeps apart identifiers that are made within the same clock tick. It starts at 1 and returns
    // to 0 after 0x1000001.
    counter = counter > 0x1000000 ? 0 : counter + 1;
    return Format("0_{0:x}_{1:x}", DateTime::UtcNow().ToLocal().Ticks(), counter);
}

std::string Util::GetAtlasName(std::string_view originABName) {
    // "ui/icons" becomes "ui_icons" or "uiicons", depending on the setting.
    return StringUtil::Join(Split(originABName, "/"), GameSetting::Instance().newAtlasNameSplit ? "_" : "");
}

std::string Util::GetNetworkType() {
    // Indexed by the numeric value of the reachability, so the order must match that enumeration
    // and a new value there needs a name here.
    constexpr std::string_view names[] = {"NONE", "MOBILE", "WIFI"};
    return std::string(names[static_cast<std::size_t>(engine::Application::Get().networkReachability)]);
}

void Util::PutTextToClipboard(std::string_view str) { engine::Clipboard::Get().text = str; }

std::string Util::GetTextFromClipboard() { return engine::Clipboard::Get().text; }

std::vector<std::string> Util::GetAllFileList(const std::string& path, std::string_view prefix) {
    namespace fs = std::filesystem;
    constexpr std::string_view leftOutEndings[] = {".meta", ".dll", ".js", ".cs"};
    constexpr std::string_view leftOutFolders[] = {"__copy__/", ".svn/"};

    std::vector<std::string> files;
    if (!fs::is_directory(path)) return files;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(path)) {
        if (!entry.is_regular_file()) continue;
        // Relative to `path`, so folders above it cannot trigger the filters. The generic form
        // uses "/" on each platform, which the folder patterns rely on.
        const std::string file = entry.path().lexically_relative(path).generic_string();
        // Used only for matching; the result keeps the original case.
        const std::string lower = ToLowerAscii(file);
        const bool isLeftOut =
            std::ranges::any_of(leftOutEndings, [&](std::string_view ending) { return lower.ends_with(ending); }) ||
            std::ranges::any_of(leftOutFolders,
                                [&](std::string_view folder) { return lower.find(folder) != std::string::npos; });
        // The prefix is joined as it is, so it must bring its own trailing "/" if one is wanted.
        if (!isLeftOut) files.push_back(std::string(prefix) + file);
    }
    // Directory iteration has no specified order, so sorting makes the result repeatable.
    std::ranges::sort(files);
    return files;
}

void Util::SaveJsonFile(std::string_view filePath, const JsonData& obj) {
    FileTool::Write(ToolFile(filePath), obj.ToString());
}

void Util::SaveJsonTree(std::string_view filePath, const Value& tree) {
    FileTool::Write(ToolFile(filePath), WriteJson(tree, JsonWriter::Layout::Indented));
}

void Util::RemoveJsonFile(std::string_view filePath) { FileTool::DeleteFile(ToolFile(filePath)); }

bool Util::LoadJsonFile(std::string_view filePath, JsonData& obj) {
    return ReadToolFile(filePath, [&](std::string_view json) { UtilsJson::Read(json, obj); });
}

Value Util::LoadJsonTree(std::string_view filePath) {
    Value tree;
    // The assignment happens only once parsing has succeeded, so after a failure `tree` is still
    // the default value.
    ReadToolFile(filePath, [&](std::string_view json) { tree = ReadJson(json); });
    return tree;
}

std::string Util::DescriptionOf(const Enumeration* enumeration, std::int64_t member) {
    const Enumeration::Member* found = enumeration == nullptr ? nullptr : enumeration->Find(member);
    return found == nullptr ? "" : std::string(found->text);
}

std::vector<std::string> Util::DescriptionsOf(const Enumeration* enumeration) {
    std::vector<std::string> texts;
    if (enumeration == nullptr) return texts;
    for (const Enumeration::Member& member : enumeration->members) texts.emplace_back(member.text);
    return texts;
}

std::string Util::GetEnumDesc(std::string_view enumeration, std::int64_t obj) {
    return DescriptionOf(ClassRegistry::Get().FindEnumeration(enumeration), obj);
}

std::vector<std::string> Util::GetEnumAllDesc(std::string_view enumeration) {
    const Enumeration* found = ClassRegistry::Get().FindEnumeration(enumeration);
    // Execution goes on after the error, and DescriptionsOf turns the null into an empty list.
    if (found == nullptr) SafeLogError("模板参数必须是枚举");
    return DescriptionsOf(found);
}

std::string Util::GetMethodName(const Method* info) {
    return info == nullptr ? "" : Format("{0}.{1}", info->owner->ShortName(), info->name);
}

std::string Util::GetDelegateName(const Callable* d) {
    // The cast gives null both for a null `d` and for other kinds of callable, and GetMethodName
    // turns that into an empty string.
    const auto* closure = dynamic_cast<const as3r::MethodClosure*>(d);
    return GetMethodName(closure == nullptr ? nullptr : closure->Info());
}

void Util::Copy(const Object& from, Object& to, std::span<const String> ingoreFields) {
    const Class& source = from.GetClass();
    const Class& target = to.GetClass();
    if (!target.IsA(source)) {
        SafeLogError("同一个类或者子类才能复制属性.from:{0} to:{1}", source.ShortName(), target.ShortName());
        return;
    }
    // Walks from the source class up through its bases, so fields that only the derived target
    // declares keep their values.
    for (const Class* described = &source; described != nullptr; described = described->Base()) {
        for (const Field* field : described->Fields()) {
            const ValueKind kind = field->type->kind;
            // The range test depends on the order of the ValueKind enumerators: one inserted
            // between Bool and Text would be copied too.
            const bool isValue = (kind >= ValueKind::Bool && kind <= ValueKind::Text) || kind == ValueKind::Struct;
            const bool isPlain = field->getter == nullptr && !field->isStatic && !field->isReadOnly;
            if (!isValue || !isPlain || std::ranges::find(ingoreFields, field->name) != ingoreFields.end()) continue;
            field->Set(SelfOf(&to), field->Get(SelfOf(const_cast<Object*>(&from))));
        }
    }
}

// The thread owns `fun`, so the caller's copy may go away. The caller must keep the returned
// jthread, because its destructor requests a stop and then waits for `fun` to return.
std::jthread Util::SafeCreateThread(std::function<void(std::stop_token)> fun) {
    return std::jthread([fun = std::move(fun)](std::stop_token token) {
        // An exception that leaves a thread function terminates the whole program, so both kinds
        // are caught here. Only Exception carries a trace to log.
        try {
            fun(std::move(token));
        } catch (const Exception& error) {
            SafeLogError("error:{0} StackTrace:{1}", error.Message(), error.Trace());
        } catch (const std::exception& error) {
            SafeLogError("error:{0} StackTrace:{1}", error.what(), "");
        }
    });
}

}  // namespace rail
