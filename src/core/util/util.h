#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <stop_token>
#include <string>
#include <string_view>
#include <thread>
#include <type_traits>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/text/string.h"
#include "base/value/callable.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "engine/math/vector.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail {

class JsonData;
class Method;

// Small helpers for the whole game and its scripts.
class Util {
public:
    // --- Scene tree. A null node gives an empty result.

    // Visits the node and its descendants, depth first.
    static void DoAllChild(engine::Transform* t, const std::function<void(engine::Transform&)>& a);
    template <class T>
    static void DoAllChild(engine::Transform* t, const std::function<void(T&)>& a) {
        DoAllChild(t, [&a](engine::Transform& node) {
            if (T* component = node.template GetComponent<T>()) a(*component);
        });
    }

    static engine::Transform* GetRoot(engine::Transform* t);
    template <class T>
    static T* GetRoot(engine::Transform* t) {  // searches the node, then its ancestors
        for (; t != nullptr; t = t->Parent()) {
            if (T* component = t->template GetComponent<T>()) return component;
        }
        return nullptr;
    }
    template <class T>
    static engine::GameObject* CheckParentExist(engine::GameObject& gameObject) {  // searches ancestors only
        T* component = GetRoot<T>(gameObject.GetTransform().Parent());
        return component == nullptr ? nullptr : &component->Owner();
    }

    static std::string GetGameObjectPath(engine::GameObject& obj);   // "/root/…/object"
    static std::string GetFullPath(engine::GameObject& gameObject);  // without the leading "/"
    static std::vector<engine::GameObject*> GetFullFather(
        engine::GameObject& gameObject);                                        // from the root to its parent
    static std::string GetParentPathWithIndex(engine::GameObject& gameObject);  // "root/parent:2"
    static int GetIndexOfParent(const engine::Transform& trans);                // sibling index; -1 without a parent
    static int GetTransformIndex(const engine::Transform& trans) { return GetIndexOfParent(trans); }

    // Returns the objects that are themselves inactive, not just inactive through a parent.
    static std::vector<engine::GameObject*> FindAllHideNode(engine::GameObject& g);

    // Depth first, including inactive objects. A node that matches the filter is skipped with its whole subtree.
    template <class T>
    static std::vector<T*> FindScriptsInAllChildren(engine::GameObject& parent,
                                                    const std::function<bool(engine::GameObject&)>& filter = {}) {
        std::vector<T*> found;
        CollectScripts(parent, filter, found);
        return found;
    }

    static engine::GameObject* Find(const engine::Scene& s, std::string_view name);  // searches root objects only

    // Returns the LOD level of the object's renderer in the nearest ancestor group that contains it, or -1.
    static int IsPartOfLODGroup(engine::GameObject& current);

    // --- Arithmetic and geometry.

    static float Clamp(float value, float a, float b);  // wraps: in 0 to 360, 370 gives 10 and 360 gives 0
    static float FloorOf(float value, float unit);      // rounds towards zero to a multiple of `unit`
    static float ClosestOf(float value, float unit);
    static float Round360(float val) { return Clamp(val, 0, 360); }
    // Turns by at most `speed` degrees, the short way round.
    static float StepToRound(float cur, float tar, float speed);

    static float XZSqrMagnitude(const engine::Vector3& a, const engine::Vector3& b);
    static float XZMagnitude(const engine::Vector3& a, const engine::Vector3& b);
    static float SqrMagnitude(const engine::Vector3& a, const engine::Vector3& b);
    static bool CheckOutOfDistance2D(const engine::Vector3& pos1, const engine::Vector3& pos2, float distance);
    static bool CheckOutOfDistance3D(const engine::Vector3& pos1, const engine::Vector3& pos2, float distance);
    static engine::Vector2 Project(const engine::Vector2& vector, const engine::Vector2& onNormal);

    static std::int64_t SecToTick(float sce);  // in 100 ns units, truncated to milliseconds
    static float Time();

    // --- Strings, files and lists.

    static bool IsDigitsOnly(std::string_view str);
    static std::string GenerateGUID();
    static std::string GetAtlasName(std::string_view originABName);  // the name of the atlas in that bundle
    static std::string GetNetworkType();                             // "NONE", "MOBILE" or "WIFI"
    static void PutTextToClipboard(std::string_view str);
    static std::string GetTextFromClipboard();
    // Returns the sorted relative paths of all files below the folder, except code and version control files.
    static std::vector<std::string> GetAllFileList(const std::string& path, std::string_view prefix = {});

    // Tool data, stored under "GameRes/Res/AI/".
    static void SaveJsonFile(std::string_view filePath, const JsonData& obj);
    static void SaveJsonTree(std::string_view filePath, const Value& tree);  // lists, maps and plain values
    static void RemoveJsonFile(std::string_view filePath);
    // Loads from a packaged text asset. Returns false if it is missing or corrupt; corruption is logged.
    static bool LoadJsonFile(std::string_view filePath, JsonData& obj);
    static Value LoadJsonTree(std::string_view filePath);  // null where the above returns false

    template <class T>
        requires std::is_enum_v<T>
    static std::string GetEnumDesc(T obj) {
        return DescriptionOf(slotOf<T>.enumeration, static_cast<std::int64_t>(obj));
    }
    template <class T>
        requires std::is_enum_v<T>
    static std::vector<std::string> GetEnumAllDesc() {
        return DescriptionsOf(slotOf<T>.enumeration);
    }
    // The same for an enumeration that is known by name. Logs an error if there is none.
    static std::string GetEnumDesc(std::string_view enumeration, std::int64_t obj);
    static std::vector<std::string> GetEnumAllDesc(std::string_view enumeration);
    static std::string GetMethodName(const Method* info);   // "Class.Method"
    static std::string GetDelegateName(const Callable* d);  // the method's name; other callables have none
    static std::vector<std::uint8_t> StringToBytes(std::string_view src) { return {src.begin(), src.end()}; }
    static std::string BytesToString(const std::vector<std::uint8_t>& src) { return {src.begin(), src.end()}; }

    // Treats the items as key, value, key, value. An odd last item is ignored.
    template <class T>
    static std::unordered_map<T, T> ArrayToDictionary(std::span<const T> arr) {
        std::unordered_map<T, T> map;
        for (std::size_t i = 1; i < arr.size(); i += 2) map.insert_or_assign(arr[i - 1], arr[i]);
        return map;
    }
    template <class T>
    static std::unordered_set<T> ArrayToSet(std::span<const T> arr) {
        return {arr.begin(), arr.end()};
    }
    // Picks `num` distinct random items and moves them to the end of the list. Returns the whole list if it has no
    // more.
    template <class T>
    static std::vector<T> GetRandomElements(std::vector<T>& ls, int num) {
        if (num >= std::ssize(ls)) return ls;
        std::vector<T> picked;
        for (int left = static_cast<int>(ls.size()); num > 0; --num) {
            T& item = ls[static_cast<std::size_t>(engine::Random::Range(0, left))];
            picked.push_back(item);
            std::swap(item, ls[static_cast<std::size_t>(--left)]);
        }
        return picked;
    }

    // Copies the fields that both classes have, except lists and object references. `to` must be of the same class or a
    // derived one.
    static void Copy(const Object& from, Object& to, std::span<const String> ingoreFields = {});

    // --- Threads and errors.

    // Starts immediately. An exception from `fun` is logged and ends the thread.
    static std::jthread SafeCreateThread(std::function<void(std::stop_token)> fun);
    static void SafeAbortThread(std::jthread& t) { t.request_stop(); }  // the thread must poll its stop token
    template <class... Arguments>
    static void SafeLogError(std::string_view format, const Arguments&... args) {
        engine::Log::Error(Format(format, args...));
    }

    static void SafeDo(const std::function<void()>&) {}  // a no-op, kept for scripts that call it

private:
    static std::string DescriptionOf(const Enumeration* enumeration, std::int64_t member);
    static std::vector<std::string> DescriptionsOf(const Enumeration* enumeration);

    template <class T>
    static void CollectScripts(engine::GameObject& node, const std::function<bool(engine::GameObject&)>& filter,
                               std::vector<T*>& found) {
        if (filter && filter(node)) return;
        for (const auto& component : node.Components()) {
            if (auto* script = dynamic_cast<T*>(component.get())) found.push_back(script);
        }
        engine::Transform& place = node.GetTransform();
        for (int i = 0; i < place.ChildCount(); ++i) CollectScripts(place.GetChild(i).Owner(), filter, found);
    }
};

// Empty, but scripts instantiate it.
class GameLogicHelper : public Object {
public:
    void InitInstance() {}
};

}  // namespace rail
