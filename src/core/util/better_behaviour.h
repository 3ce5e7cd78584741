#pragma once

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/transform.h"

namespace rail {

// A scene behaviour that is set up once in its life, by the engine or earlier by whoever needs it.
class BetterBehaviour : public engine::Behaviour {
public:
    bool IsActive() const;
    bool isInited() const { return _isInited; }

    virtual void Starting() {}
    virtual void Init();
    virtual void InitPrivate();  // overrides call the base first
    virtual void Clear() {}      // drops links and listeners; also when the behaviour is destroyed

    Ref<engine::Transform> CachedTransform;
    bool isStart = false;

protected:
    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    bool _isInited = false;
};

}  // namespace rail
