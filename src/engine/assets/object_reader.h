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

// What a file links to: other files, by a path that starts at the file's own folder, and objects of
// its own, by their path in the tree. Null when it isn't there.
using FindAsset = std::function<Object*(std::string_view path, const Class& type)>;
using FindObject = std::function<GameObject*(std::string_view path)>;

// Fills objects from the trees of JSON files. A member of the tree names a stored field; its value is
//
//     5, true, "text"                            for numbers, enumerations, texts and classes
//     [1, 2.5, 0] or {"x": 1, "y": 2.5}          for lists and value types; a rotation may be its three angles
//     {"asset": "lamp.png"}                      for another asset
//     {"atlas": "Shop", "sprite": "coin"}        for a sprite of an atlas, wherever that lies
//     {"object": "Post/Bulb"}                    for an object of the same file, or its component that suits the
//                                                field; {"object": "", "component": "Light"} is one of the root's
//     {"class": "Timetable", "stops": [...]}     for an object that the field owns
//
// What is unknown or doesn't fit is an error line with file and place, and the rest is filled. In a list it
// leaves its place empty, so that the others keep theirs.
class ObjectReader {
public:
    ObjectReader(std::string file, FindAsset find) : _file(std::move(file)), _find(std::move(find)) {}

    void SetObjects(FindObject find) { _findObject = std::move(find); }
    void Fill(Object& object, const Value& tree);
    void FillField(Object& object, const std::string& name, const Value& given);

    // Names the place for the error lines of what `work` reads. What it throws is one of them.
    template <class Work>
    void At(std::string_view place, const Work& work) {
        const std::size_t length = _place.size();
        _place += place;
        try {
            work();
        } catch (const std::exception& error) {
            Tell(error);
        }
        _place.resize(length);
    }
    const std::string& Place() const { return _place; }

private:
    void Tell(const std::exception& error) const;
    Value Read(const Value& given, const Type& type);
    Value ReadList(const Value& given, const Type& type);
    Value ReadMap(const Value& given, const Type& type);
    Value ReadStruct(const Value& given, const Type& type);
    Value ReadObject(const Value& given, const Class& type);
    Object* ReadOwn(const Value& link, const Class& type) const;

    std::string _file;
    FindAsset _find;
    FindObject _findObject;  // none for files without objects
    std::string _place;      // where the reader is: "Lamp/Bulb Light.colour"
};

// The members of a tree; throws Format for one that has none.
const Collection& MembersOf(const Value& tree);
// A member's text, "" when there is none.
std::string TextIn(const Value& tree, std::string_view name);
// A member's items, none when there is no such member.
std::vector<Value> ItemsOf(const Value& tree, std::string_view name);

}  // namespace rail::engine
