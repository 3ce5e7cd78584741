#include "online/sdk/sdk_support.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/text/json_reader.h"
#include "base/text/json_writer.h"
#include "base/time/date_time.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "core/hotpatch/bdhu_manager.h"
#include "engine/assets/object_reader.h"
#include "engine/log/log.h"
#include "engine/platform/outside_calls.h"

namespace rail::online {

// Scripts expect "" for an unset string.
static std::string JsonOf(const Value& tree, JsonWriter::Layout layout) { return WriteJson(tree, layout, "\"\""); }

void MSdkLog::Log(std::string_view log) {
    if (LogEnable) engine::Log::Info(Format("[MSDK]({0}):{1}", DateTime::UtcNow(), log));
}

void MSdkLog::LogPay(std::string_view log) {
    if (PayLogLevel > 0) engine::Log::Info(Format("[MSdkPay][Engine]({0}):{1}", DateTime::UtcNow(), log));
}

bool MSdkBreakHelper::Break(std::string_view bdid, std::string_view label, Object* from, const Value& args) {
    BDHUManager* patches = BDHUManager::Instance();
    return UseBDBreak && patches != nullptr && patches->BDBreak(bdid, label, from, args);
}

void SdkPatchPoints::Around(const std::function<void()>& body) const {
    if (Before()) return;
    if (body) body();
    After();
}

Value ListOf(std::vector<Value> items) { return MakeShared<ValueList>(std::move(items)); }

Value MapOf(std::initializer_list<std::pair<const char*, Value>> members) {
    const auto map = MakeShared<ValueMap>();
    map->items.assign(members.begin(), members.end());
    return map;
}

std::string ToJson(const Value& tree) { return JsonOf(tree, JsonWriter::Layout::Compact); }

std::string RecordJson(const Class& type, const void* record) {
    const auto members = MakeShared<ValueMap>();
    for (const Field* field : type.Fields()) members->items.emplace_back(field->name, field->Get(record));
    return JsonOf(members, JsonWriter::Layout::Indented);
}

JsonObject::JsonObject(std::string_view json) : _tree(ReadJson(json)) { engine::MembersOf(_tree); }

Value JsonObject::Member(std::string_view name) const { return engine::MembersOf(_tree).FindMember(name); }

String JsonObject::Text(std::string_view name) const {
    const Value member = Member(name);
    if (member.Kind() != ValueKind::Text)
        throw InvalidCastException(Format("the JSON member \"{0}\" must be a string", name));
    return member.Text();
}

String JsonObject::TextOr(std::string_view name, const String& fallback) const {
    return Member(name).IsNull() ? fallback : Text(name);
}

std::int32_t JsonObject::Integer(std::string_view name) const {
    const Value member = Member(name);
    if (!member.IsInteger()) throw InvalidCastException(Format("the JSON member \"{0}\" must be an integer", name));
    return ToNumber<std::int32_t>(member);
}

Value CallVendor(std::string_view sdk, std::string_view operation, std::vector<Value> arguments) {
    return engine::OutsideCalls::Get().Call(sdk, operation, std::move(arguments));
}

bool IsVendorInstalled(std::string_view sdk) { return engine::OutsideCalls::Get().Find(sdk) != nullptr; }

}  // namespace rail::online
