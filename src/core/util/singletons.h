#pragma once

#include <string>

#include "base/object/ref.h"
#include "base/registry/class.h"
#include "core/util/don_destroy_root.h"
#include "core/util/one_instance.h"
#include "engine/platform/application.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/game_object.h"

// Base classes for lazily created singletons.
namespace rail {

template <class T>
class Singleton : public Object {
public:
    static T& instance() { return OneInstance<T>::Get(); }
    static void CreateInstance() { instance(); }
    static void ReleaseInstance() { OneInstance<T>::Release(); }
};

template <class T>
class ASingleton : public Object {
public:
    static T& Instance() { return OneInstance<T>::Get(); }
    virtual void Init() {}
};

// A singleton component under the persistent root. Adopts an existing instance if there is exactly one; otherwise
// destroys them all and creates a new one. None is created once the application is quitting.
template <class T>
class SingletonMonoBehaviour : public engine::Behaviour {
public:
    static T* instance() {
        CreateInstance();
        return _instance.Get();
    }
    static bool IsExist() { return static_cast<bool>(_instance); }
    static void CreateInstance() {
        if (_instance || engine::Application::Get().IsQuitting()) return;
        const Class& type = ClassIn(slotOf<T>);
        const std::string name(type.ShortName());
        const auto found = engine::GameObject::FindAll(type, engine::Inactive::Include);
        if (found.size() == 1) {
            _instance = static_cast<T*>(found[0]);
            _instance->Owner().name = name;
        } else {
            for (engine::Component* duplicate : found) engine::GameObject::Destroy(&duplicate->Owner());
            _instance = engine::GameObject::Create(name).template AddComponent<T>();
        }
        DonDestroyRoot::AddChild(_instance->Owner());
    }
    static void ReleaseInstance() {
        if (_instance) engine::GameObject::Destroy(&_instance->Owner());
        _instance = nullptr;
    }

protected:
    void Awake() override {
        if (!_instance) _instance = static_cast<T*>(this);
    }

private:
    static inline Ref<T> _instance;
};

// A singleton component that is found in the scenes, or else created on a persistent object. If there are several, the
// first is used and none is destroyed.
template <class T>
class AMonoSingleton : public engine::Behaviour {
public:
    static T* Instance() {
        if (_instance) return _instance.Get();
        const Class& type = ClassIn(slotOf<T>);
        const auto found = engine::GameObject::FindAll(type);
        if (!found.empty()) {
            _instance = static_cast<T*>(found[0]);
        } else if (const auto* named = engine::GameObject::Find(type.ShortName())) {
            _instance = named->GetComponent<T>();
        } else {
            engine::GameObject& made = engine::GameObject::Create(type.ShortName());
            _instance = made.AddComponent<T>();
            engine::GameObject::KeepAcrossScenes(made);
        }
        return _instance.Get();
    }
    virtual void Init() {}

private:
    static inline Ref<T> _instance;
};

template <class T>
using SdkMonoSingleton = AMonoSingleton<T>;

}  // namespace rail
