/*
 * Makes a model flash by setting one shader value on its renderers through a shared property
 * block. `Init` collects the renderers and reads the timing, `Flash` raises the value, and
 * `OnUpdate` returns it to 1 when the glow time is over.
 */
#include "resources/effects/render_white_flash.h"

#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "records/sorvenna_config_ca.h"

namespace rail {

using engine::Clock;

void RenderWhiteFlash::Init(const engine::GameObject* go) {
    if (go == nullptr) return;
    _hasInit = true;
    _block = {};
    _renderAry.clear();
    for (engine::Renderer* renderer : go->GetComponentsInChildren<engine::Renderer>())
        _renderAry.emplace_back(renderer);
    _lastflashTime = 0;
    const CABase* record = CBus::Instance().GetFactory("ConfigFactory")->GetCA(SorvennaConfigCA::recordId);
    // Without a record of this type, the previous durations and intensity stay in force.
    if (const auto* config = dynamic_cast<const SorvennaConfigCA*>(record)) {
        _glowDuration = static_cast<float>(config->flashWhiteDuration);
        _whiteValue = static_cast<float>(config->flashWhiteValue);
        _coolingTime = static_cast<float>(config->flashWhiteCD);
    }
}

// The cooldown uses real time and the glow uses game time, so the cooldown runs on while the game
// is paused. A flash accepted during a glow restarts its timer.
void RenderWhiteFlash::Flash() {
    const double now = Clock::Get().RealtimeSinceStartup();
    if (!_hasInit || now - _lastflashTime < _coolingTime) return;
    _lastflashTime = now;
    _isGlowing = true;
    _glowTimer = 0;
    Show(_whiteValue);
}

void RenderWhiteFlash::OnUpdate() {
    if (!_isGlowing) return;
    _glowTimer += Clock::Get().DeltaTime();
    if (_glowTimer < _glowDuration) return;
    _isGlowing = false;
    Show(1);
}

void RenderWhiteFlash::Show(float intensity) {
    static const engine::ShaderProperty whiteIntensity("_White_Intensity");
    _block.SetFloat(whiteIntensity, intensity);
    for (const Ref<engine::Renderer>& renderer : _renderAry) {
        // Renderers can be destroyed after `Init` collected them.
        if (renderer) renderer->SetPropertyBlock(_block);
    }
}

}  // namespace rail
