/*
 * Reads and writes objects through a single description of their members. Reading parses the bytes
 * into a Datum and matches its items against the names that an object's Describe passes to the
 * archive; writing runs the same Describe to build a Datum. `_saved` decides the direction: it is
 * null while loading and points at the object being built while saving. Nested objects put
 * `_unread` or `_saved` aside and restore it afterwards.
 */
#include "home/behaviour/files/tree_data.h"

#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "engine/log/log.h"

namespace rail::home::ai {

namespace {

// Lets a vector be read and written like an object.
template <class V>
class VectorData final : public TreeData {
public:
    explicit VectorData(V& vector) : _vector(vector) {}

    std::string_view ClassName() const override { return {}; }
    void Describe(Archive& archive) override {
        archive.Members("x, y", _vector.x, _vector.y);
        if constexpr (std::same_as<V, engine::Vector3>) archive.Members("z", _vector.z);
    }

private:
    V& _vector;
};

}  // namespace

void ReadTreeData(TreeData& root, std::string_view bytes, TreeForm form, std::string_view name, OnUnknown onUnknown) {
    Archive archive(form, onUnknown);
    std::size_t parsed = 0;
    try {
        // The Datum is a temporary that lives until LoadMembers returns, and `_unread` points into
        // it.
        archive.LoadMembers(root, form == TreeForm::Json ? ParseTreeJson(bytes) : ParseTreeBinary(bytes, parsed));
    } catch (const Exception& error) {
        // LoadAt trims the path only on success, so after a throw it still names the member that
        // failed. In the binary form one of the two positions is 0: if parsing stops at byte 120
        // of 400, max(120, 0) is logged as 120/400.
        const std::string place = form == TreeForm::Json
                                      ? archive.Path()
                                      : Format("{0}/{1}", std::max(parsed, archive.Position()), bytes.size());
        engine::Log::Error(Format("解析行为树{0}位置{1}发生错误{2}\n{3}", name, place, error.what(), error.Trace()));
        throw;
    }
}

std::string WriteTreeData(TreeData& root, TreeForm form) {
    const Datum datum = Archive(form).Save(root);
    return form == TreeForm::Json ? WriteTreeJson(datum) : WriteTreeBinary(datum);
}

void Archive::Skip(std::initializer_list<std::string_view> names) {
    std::erase_if(_unread, [&](const Datum* member) { return std::ranges::count(names, member->name.View()) > 0; });
}

void Archive::LoadMembers(TreeData& object, const Datum& datum) {
    Expect(datum.kind == Datum::Kind::Struct || datum.kind == Datum::Kind::Instance, "an object");
    std::vector<const Datum*> outer = std::exchange(_unread, {});
    for (const Datum& member : datum.items) _unread.push_back(&member);
    object.Describe(*this);
    // What Describe neither took nor skipped is unknown. A strict archive refuses it and moves the
    // position to the first such member for the log; otherwise it is dropped.
    if (_isStrict && !_unread.empty()) {
        _position = _unread.front()->position;
        throw MissingKeyException(Format("{0} has no member {1}", object.ClassName(), _unread.front()->name));
    }
    _unread = std::move(outer);
}

Datum Archive::Save(TreeData& object) {
    // The binary form names every class that has a name, JSON only the polymorphic ones. Vectors
    // have an empty name and stay plain structs in both.
    const bool isNamed = object.IsPolymorphic() || (_form == TreeForm::Binary && !object.ClassName().empty());
    Datum datum{.kind = isNamed ? Datum::Kind::Instance : Datum::Kind::Struct};
    if (isNamed) datum.scalar = String(TreeData::classPrefix, object.ClassName());
    Datum* const outer = std::exchange(_saved, &datum);
    object.Describe(*this);
    _saved = outer;
    return datum;
}

void Archive::Load(bool& place, const Datum& datum) {
    Expect(datum.kind == Datum::Kind::Scalar, "true or false");
    place = ToBool(datum.scalar);
}

void Archive::Load(std::int32_t& place, const Datum& datum) {
    Expect(datum.kind == Datum::Kind::Scalar, "a number");
    place = ToNumber<std::int32_t>(datum.scalar);
}

void Archive::Load(float& place, const Datum& datum) {
    Expect(datum.kind == Datum::Kind::Scalar, "a number");
    place = ToNumber<float>(datum.scalar);
}

void Archive::Load(String& place, const Datum& datum) {
    Expect(datum.kind == Datum::Kind::Scalar, "a string");
    place = TextOf(datum.scalar);
}

void Archive::Load(engine::Vector2& place, const Datum& datum) {
    VectorData data(place);
    LoadMembers(data, datum);
}

void Archive::Load(engine::Vector3& place, const Datum& datum) {
    VectorData data(place);
    LoadMembers(data, datum);
}

Datum Archive::Save(engine::Vector2 vector) {
    VectorData data(vector);
    return Save(data);
}

Datum Archive::Save(engine::Vector3 vector) {
    VectorData data(vector);
    return Save(data);
}

std::string_view Archive::TakeName(std::string_view& names) {
    // From "x, y" this takes "x" and leaves "y". After the last name the search gives npos, which
    // std::min cuts to the length, so that the list becomes empty.
    const std::string_view name = names.substr(0, names.find(','));
    names.remove_prefix(std::min(names.find_first_not_of(", ", name.size()), names.size()));
    return name;
}

// A member is removed once taken, so the loop in Member ends, and a repeated name is loaded again
// over the earlier one.
const Datum* Archive::TakeMember(std::string_view name) {
    const auto found = std::ranges::find_if(_unread, [&](const Datum* member) { return member->name == name; });
    if (found == _unread.end()) return nullptr;
    const Datum* member = *found;
    _unread.erase(found);
    return member;
}

void Archive::AddSaved(std::string_view name, Datum datum) {
    datum.name = name;
    _saved->items.push_back(std::move(datum));
}

bool Archive::MakesNewObject(const Datum& datum) const {
    // JSON starts from a fresh object, while a binary Struct fills the one that is already there.
    return _form == TreeForm::Json || datum.kind == Datum::Kind::Instance;
}

std::string_view Archive::NamedClass(const Datum& datum) {
    const std::string_view name = datum.scalar.TextView();
    return name.starts_with(TreeData::classPrefix) ? name.substr(TreeData::classPrefix.size()) : std::string_view();
}

void Archive::CheckClass(const TreeData* made, const Datum& datum) const {
    Expect(datum.kind == Datum::Kind::Struct || datum.kind == Datum::Kind::Instance, "an object");
    // A Struct carries no class name. In the binary form there must then be an object to fill; in
    // JSON a missing name is only logged, even by a strict archive.
    if (datum.kind == Datum::Kind::Struct) {
        if (_form == TreeForm::Binary) return Expect(made != nullptr, "the name of a class");
        if (made == nullptr || made->IsPolymorphic()) engine::Log::Error("逻辑错误，可能是老版本");
    } else if (made == nullptr || made->ClassName() != NamedClass(datum)) {
        const std::string message = Format("找不到类名对应的类型:{0}", datum.scalar);
        if (_isStrict) throw FormatException(message);
        // Loading goes on after this: into the default object if one was made, while a pointer
        // without one stays null.
        engine::Log::Error(message);
    }
}

std::int32_t Archive::EnumNumber(const Datum& datum) {
    Expect(datum.kind == Datum::Kind::Scalar, "a number");
    // Truncation turns 2.7 into 2. The number isn't compared with the enumerators, so code that
    // uses the enum must handle unknown values.
    return ToNumber<std::int32_t>(datum.scalar, Rounding::Truncate);
}

void Archive::Expect(bool holds, std::string_view what) {
    if (!holds) throw FormatException(Format("expected {0}", what));
}

}  // namespace rail::home::ai
