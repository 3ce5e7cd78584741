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
    // --- The scene tree. No node in, nothing out.

    // The node first, then all below it, depth first.
    static void DoAllChild(engine::Transform* t, const std::function<void(engine::Transform&)>& a);
    template <class T>
    static void DoAllChild(engine::Transform* t, const std::function<void(T&)>& a) {
        DoAllChild(t, [&a](engine::Transform& node) {
            if (T* component = node.template GetComponent<T>()) a(*component);
        });
    }

    static engine::Transform* GetRoot(engine::Transform* t);
    template <class T>
    static T* GetRoot(engine::Transform* t) {  // the nearest on the way up, from the node itself
        for (; t != nullptr; t = t->Parent()) {
            if (T* component = t->template GetComponent<T>()) return component;
        }
        return nullptr;
    }
    template <class T>
    static engine::GameObject* CheckParentExist(engine::GameObject& gameObject) {  // likewise, without itself
        T* component = GetRoot<T>(gameObject.GetTransform().Parent());
        return component == nullptr ? nullptr : &component->Owner();
    }

    static std::string GetGameObjectPath(engine::GameObject& obj);   // "/root/…/object"
    static std::string GetFullPath(engine::GameObject& gameObject);  // without the first "/"
    static std::vector<engine::GameObject*> GetFullFather(
        engine::GameObject& gameObject);                                        // from the root to its parent
    static std::string GetParentPathWithIndex(engine::GameObject& gameObject);  // "root/parent:2"
    static int GetIndexOfParent(const engine::Transform& trans);  // among its siblings, -1 without a parent
    static int GetTransformIndex(const engine::Transform& trans) { return GetIndexOfParent(trans); }

    // What is switched off itself, not what is so through a parent.
    static std::vector<engine::GameObject*> FindAllHideNode(engine::GameObject& g);

    // Depth first, inactive ones too. Where the filter holds, the node and all below it are left out.
    template <class T>
    static std::vector<T*> FindScriptsInAllChildren(engine::GameObject& parent,
                                                    const std::function<bool(engine::GameObject&)>& filter = {}) {
        std::vector<T*> found;
        CollectScripts(parent, filter, found);
        return found;
    }

    static engine::GameObject* Find(const engine::Scene& s, std::string_view name);  // among the roots

    // The level that shows the object's renderer, in the nearest group on the way up that has it; -1 in none.
    static int IsPartOfLODGroup(engine::GameObject& current);

    // --- Arithmetic and geometry.

    static float Clamp(float value, float a, float b);  // goes round: 370 between 0 and 360 is 10, 360 is 0
    static float FloorOf(float value, float unit);      // the multiple of `unit` next to it towards 0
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

    static std::int64_t SecToTick(float sce);  // in units of 100 ns, cut to whole milliseconds
    static float Time();

    // --- Texts, files and lists.

    static bool IsDigitsOnly(std::string_view str);
    static std::string GenerateGUID();
    static std::string GetAtlasName(std::string_view originABName);  // of the atlas that such a bundle holds
    static std::string GetNetworkType();                             // "NONE", "MOBILE" or "WIFI"
    static void PutTextToClipboard(std::string_view str);
    static std::string GetTextFromClipboard();
    // All files below the folder but code and leftovers of version control, relative to it, by name.
    static std::vector<std::string> GetAllFileList(const std::string& path, std::string_view prefix = {});

    // Records that the tools keep below "GameRes/Res/AI/".
    static void SaveJsonFile(std::string_view filePath, const JsonData& obj);
    static void RemoveJsonFile(std::string_view filePath);
    // From a packaged text; false when it is missing, or damaged, which is logged.
    static bool LoadJsonFile(std::string_view filePath, JsonData& obj);

    template <class T>
        requires std::is_enum_v<T>
    static std::string GetEnumDesc(T obj) {
        return DescriptionOf(slotOf<T>, static_cast<std::int64_t>(obj));
    }
    template <class T>
        requires std::is_enum_v<T>
    static std::vector<std::string> GetEnumAllDesc() {
        return DescriptionsOf(slotOf<T>);
    }
    static std::string GetMethodName(const Method* info);   // "Class.Method"
    static std::string GetDelegateName(const Callable* d);  // of its method; other functions have no name
    static std::vector<std::uint8_t> StringToBytes(std::string_view src) { return {src.begin(), src.end()}; }
    static std::string BytesToString(const std::vector<std::uint8_t>& src) { return {src.begin(), src.end()}; }

    // Items 0 and 1 are a key and its value, 2 and 3 the next; a last one alone is passed over.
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
    // Different ones by chance, which end up at the list's end; all of it when that many are asked for.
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

    // Copies the fields that both classes have, but no lists and no links to objects. `to` must be of the
    // same class or a derived one.
    static void Copy(const Object& from, Object& to, std::span<const String> ingoreFields = {});

    // --- Threads and errors.

    // Runs at once. An error that leaves `fun` is logged and ends the thread.
    static std::jthread SafeCreateThread(std::function<void(std::stop_token)> fun);
    static void SafeAbortThread(std::jthread& t) { t.request_stop(); }  // it ends when its body next looks at its token
    template <class... Arguments>
    static void SafeLogError(std::string_view format, const Arguments&... args) {
        engine::Log::Error(Format(format, args...));
    }

    static void SafeDo(const std::function<void()>&) {}  // nothing: scripts that were written for it go on

private:
    static std::string DescriptionOf(const ClassSlot& enumeration, std::int64_t member);
    static std::vector<std::string> DescriptionsOf(const ClassSlot& enumeration);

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

// A place for rules of the game that has none yet; scripts make one all the same.
class GameLogicHelper : public Object {
public:
    void InitInstance() {}
};

}  // namespace rail
