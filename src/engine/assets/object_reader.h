#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/value/value.h"

namespace rail {
class Class;
class Collection;
struct Type;
}  // namespace rail

namespace rail::engine {

class GameObject;

// Resolve references: to other files by a path relative to this file's folder, and to objects in the same file by their
// path in the hierarchy. Return null if not found.
using FindAsset = std::function<Object*(std::string_view path, const Class& type)>;
using FindObject = std::function<GameObject*(std::string_view path)>;

// Deserializes objects from JSON. Each key names a stored field, and its value is one of
//
//     5, true, "text"                            a number, bool, enum, string or class
//     [1, 2.5, 0] or {"x": 1, "y": 2.5}          a list or value type; a rotation may be three Euler angles
//     {"asset": "lamp.png"}                      another asset
//     {"atlas": "Shop", "sprite": "coin"}        a sprite in an atlas, from any bundle
//     {"object": "Post/Bulb"}                    an object in the same file, or its component of the field's
//                                                type; {"object": "", "component": "Light"} is on the root
//     {"class": "Timetable", "stops": [...]}     an object that the field owns
//
// Unknown keys and invalid values are logged with file and location, and skipped. An invalid list item stays empty, so
// the others keep their indices.
class ObjectReader {
public:
    ObjectReader(std::string file, FindAsset find) : _file(std::move(file)), _find(std::move(find)) {}

    void SetObjects(FindObject find) { _findObject = std::move(find); }
    void Fill(Object& object, const Value& tree);
    void FillField(Object& object, const std::string& name, const Value& given);

    // Runs `work` with `place` added to the location in error messages. Exceptions from it are logged.
    template <class Work>
    void At(std::string_view place, const Work& work) {
        const std::size_t length = _place.size();
        _place += place;
        try {
            work();
        } catch (const std::exception& error) {
            ReportError(error);
        }
        _place.resize(length);
    }
    const std::string& Place() const { return _place; }

private:
    void ReportError(const std::exception& error) const;
    Value Read(const Value& given, const Type& type);
    Value ReadList(const Value& given, const Type& type);
    Value ReadMap(const Value& given, const Type& type);
    Value ReadStruct(const Value& given, const Type& type);
    Value ReadObject(const Value& given, const Class& type);
    Object* ReadOwn(const Value& link, const Class& type) const;

    std::string _file;
    FindAsset _find;
    FindObject _findObject;  // null for files without game objects
    std::string _place;      // the current location: "Lamp/Bulb Light.colour"
};

// Returns the members of a JSON object. Throws FormatException for any other value.
const Collection& MembersOf(const Value& tree);
// Returns a string member, or "" if it is missing.
std::string TextIn(const Value& tree, std::string_view name);
// Returns the items of an array member; empty if it is missing.
std::vector<Value> ItemsOf(const Value& tree, std::string_view name);

}  // namespace rail::engine
