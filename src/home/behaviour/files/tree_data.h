#pragma once

#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "base/object/shared.h"
#include "engine/math/vector.h"
#include "home/behaviour/files/datum.h"

// Lists the members that tree files hold of a class, for both readers and both writers. Their defaults are the members'
// initializers.
#define TREE_MEMBERS(BASE, ...)                     \
    void Describe(Archive& archive) override {      \
        BASE::Describe(archive);                    \
        archive.Members(#__VA_ARGS__, __VA_ARGS__); \
    }                                               \
    static_assert(true)

namespace rail::home::ai {

class Archive;

enum class TreeForm : bool { Json, Binary };
// What to do if JSON names a class or a member that doesn't exist. Binary files are always refused.
enum class OnUnknown : bool { GoOn, Refuse };

// An object that tree files can hold. A file can make only these, and only where its member's class allows: a class
// with subclasses offers `static Shared<T> Create(std::string_view className)`, which returns null for other names.
class TreeData : public Object {
public:
    static constexpr std::string_view classPrefix = "Simple.BehaviorTree.";

    virtual std::string_view ClassName() const = 0;       // without the prefix
    virtual bool IsPolymorphic() const { return false; }  // JSON names its class
    virtual void Describe(Archive&) {}
};

// Fills `root`. A damaged file is logged with `name` and the place of the damage, and the exception is rethrown.
void ReadTreeData(TreeData& root, std::string_view bytes, TreeForm form, std::string_view name,
                  OnUnknown onUnknown = OnUnknown::GoOn);
std::string WriteTreeData(TreeData& root, TreeForm form);

// Copies members between objects and a `Datum`, in either direction.
class Archive {
public:
    explicit Archive(TreeForm form, OnUnknown onUnknown = OnUnknown::GoOn)
        : _form(form), _isStrict(form == TreeForm::Binary || onUnknown == OnUnknown::Refuse) {}

    // `names` is separated by commas.
    template <class... T>
    void Members(std::string_view names, T&... members) {
        (Member(TakeName(names), members), ...);
    }
    // Accepts members that the editing tool stores, but that nothing here reads.
    void Skip(std::initializer_list<std::string_view> names);

    void LoadMembers(TreeData& object, const Datum& datum);
    Datum Save(TreeData& object);
    // Of the member being loaded.
    std::size_t Position() const { return _position; }
    const std::string& Path() const { return _path; }

private:
    template <class T>
    void Member(std::string_view name, T& member) {
        if (_saved != nullptr) return AddSaved(name, Save(member));
        while (const Datum* datum = TakeMember(name)) LoadAt(name, member, *datum);
    }
    template <class T>
    void LoadAt(std::string_view step, T& place, const Datum& datum) {
        const std::size_t length = _path.size();
        _path.append("/").append(step);
        _position = datum.position;
        if (datum.kind == Datum::Kind::Scalar && datum.scalar.IsNull()) {
            place = T();
        } else {
            Load(place, datum);
        }
        _path.resize(length);
    }

    void Load(bool& place, const Datum& datum);
    void Load(std::int32_t& place, const Datum& datum);
    void Load(float& place, const Datum& datum);
    void Load(String& place, const Datum& datum);
    void Load(engine::Vector2& place, const Datum& datum);
    void Load(engine::Vector3& place, const Datum& datum);
    template <class E>
        requires std::is_enum_v<E>
    void Load(E& place, const Datum& datum) {
        place = static_cast<E>(EnumNumber(datum));
    }
    template <class T>
    void Load(std::vector<T>& list, const Datum& datum) {
        Expect(datum.kind == Datum::Kind::Array, "an array");
        if (list.size() < datum.items.size()) list.resize(datum.items.size());
        for (std::size_t i = 0; i < datum.items.size(); ++i) LoadAt(std::to_string(i), list[i], datum.items[i]);
    }
    template <std::derived_from<TreeData> T>
    void Load(T& place, const Datum& datum) {
        if (MakesNewObject(datum)) {
            place = T();
            CheckClass(&place, datum);
        }
        LoadMembers(place, datum);
    }
    template <class T>
    void Load(Shared<T>& place, const Datum& datum) {
        if (!place || MakesNewObject(datum)) {
            place = nullptr;
            if constexpr (requires { T::Create(""); }) place = T::Create(NamedClass(datum));
            if constexpr (!std::is_abstract_v<T>) {
                if (!place) place = MakeShared<T>();
            }
            CheckClass(place.Get(), datum);
        }
        if (place) LoadMembers(*place, datum);
    }

    template <class T>
        requires std::is_arithmetic_v<T> || std::same_as<T, String>
    Datum Save(const T& scalar) {
        return {.scalar = scalar};
    }
    template <class E>
        requires std::is_enum_v<E>
    Datum Save(E member) {
        return Save(static_cast<std::int32_t>(member));
    }
    Datum Save(engine::Vector2 vector);
    Datum Save(engine::Vector3 vector);
    template <class T>
    Datum Save(std::vector<T>& list) {
        Datum array{.kind = Datum::Kind::Array};
        for (T& item : list) array.items.push_back(Save(item));
        return array;
    }
    template <class T>
    Datum Save(Shared<T>& object) {
        return object ? Save(*object) : Datum();
    }

    static std::string_view TakeName(std::string_view& names);
    const Datum* TakeMember(std::string_view name);
    void AddSaved(std::string_view name, Datum datum);
    bool MakesNewObject(const Datum& datum) const;
    static std::string_view NamedClass(const Datum& datum);  // empty unless it has the prefix
    void CheckClass(const TreeData* made, const Datum& datum) const;
    static std::int32_t EnumNumber(const Datum& datum);
    static void Expect(bool holds, std::string_view what);

    const TreeForm _form;
    const bool _isStrict;
    std::vector<const Datum*> _unread;  // members of the object being loaded
    Datum* _saved = nullptr;            // the object being saved
    std::string _path;
    std::size_t _position = 0;
};

}  // namespace rail::home::ai
