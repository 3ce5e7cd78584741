/*
 * Turns a battle result into indented JSON by walking the member lists of battle_result_members.h.
 * `Member` writes a key and passes the value to `Write`, whose overloads handle plain values
 * directly and go back through `Member` for structs and maps, down to any depth.
 */
#include "base/text/json_writer.h"
#include "base/text/number_text.h"
#include "battle/flow/battle_result_members.h"

namespace rail::battle {

namespace {

class ResultWriter {
public:
    std::string Take() { return _json.Take(); }

    void Write(const BattleResult& result) {
        _json.BeginObject();
        WriteMembers(result);
        // Comes after the listed members and has no line in `VisitMembers`, because it is computed
        // by a method.
        Member("GetRoleInfos", result.GetRoleInfos());
        _json.EndObject();
    }

private:
    void Write(bool flag) { _json.WriteBool(flag); }
    void Write(std::int32_t number) { _json.WriteRaw(ToText(number)); }
    void Write(std::int64_t number) { _json.WriteRaw(ToText(number)); }
    void Write(float number) { _json.WriteReal(number); }
    // Keeps the difference between a null string, written as null, and an empty one, written as
    // "".
    void Write(const String& text) { text.IsNull() ? _json.WriteNull() : _json.WriteString(text); }

    // Takes the structs that no other overload fits. A type without a `VisitMembers` overload
    // fails to compile here.
    template <class Part>
    void Write(const Part& part) {
        _json.BeginObject();
        WriteMembers(part);
        _json.EndObject();
    }

    template <class Item>
    void Write(const std::vector<Item>& list) {
        _json.BeginArray();
        for (const Item& item : list) Write(item);
        _json.EndArray();
    }

    template <class Item>
    void Write(const OrderedMap<std::int32_t, Item>& map) {
        _json.BeginObject();
        // JSON keys are text, so the id 1001 becomes the key "1001".
        for (const auto& [id, item] : map) Member(ToText(id), item);
        _json.EndObject();
    }

    template <class Part>
    void WriteMembers(const Part& part) {
        // The tag selects the list by type alone; each `member` is a pointer to a member, applied
        // here to the actual object.
        VisitMembers(std::type_identity<Part>(), [&](const char* name, auto member) { Member(name, part.*member); });
    }

    template <class T>
    void Member(std::string_view key, const T& value) {
        _json.Key(key);
        Write(value);
    }

    JsonWriter _json{JsonWriter::Layout::Indented};
};

}  // namespace

std::string BattleResult::GetJson() const {
    ResultWriter writer;
    writer.Write(*this);
    return writer.Take();
}

}  // namespace rail::battle
