#pragma once

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/transform.h"

namespace rail {

// A behaviour that is initialized once, by the engine or earlier on demand.
class BetterBehaviour : public engine::Behaviour {
public:
    bool IsActive() const;
    bool isInited() const { return _isInited; }

    virtual void Starting() {}
    virtual void Init();
    virtual void InitPrivate();  // overrides call the base first
    virtual void Clear() {}      // drops references and listeners; also called on destruction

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
