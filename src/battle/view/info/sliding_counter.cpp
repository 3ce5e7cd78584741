/*
 * Animates a counter whose count is set by callers and picked up by Update once per step. A rise
 * writes the new number and slides the banner in if it was hidden, or pulses it if it was on
 * screen; enough steps without a rise start a fade, whose end calls FadeOutComplete and, by
 * default, Init. The rest position and shake origin are read at construction, so the parts must
 * stand in their normal places then.
 */
#include "battle/view/info/sliding_counter.h"

#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"

namespace rail::battle {

SlidingCounter::SlidingCounter(const Parts& parts, Pop pop, std::int32_t quietSteps)
    : _banner(&parts.banner),
      _fader(&parts.fader),
      _shaken(&parts.shaken),
      _restPosition(parts.banner.AnchoredPosition()),
      _number(&parts.number),
      _pop(pop),
      _duration(quietSteps),
      _shakenOrigin(parts.shaken.LocalPosition()) {}

void SlidingCounter::Init() {
    // The tweens stop first, or a running one could overwrite the values set below.
    for (TweenSlot* tween : {&_sliding, &_fading, &_popping, &_brightening, &_shaking}) tween->Stop();
    StartNewCount();
    _durationIndex = 0;
    _isShow = false;
    _fader->alpha = 0;
    _shaken->SetLocalPosition(_shakenOrigin);
    _number->GetTransform().SetLocalScale({1, 1, 1});
    if (_pop.fadesUp) _number->SetColor(engine::Color::white);
}

void SlidingCounter::AddNum(std::int32_t num) {
    _targetNum += num;
    _durationIndex = 0;
}

void SlidingCounter::Update() {
    // Only a rise counts: after 5, a SetNum(3) changes neither the text nor the quiet time.
    if (_currentNum < _targetNum) {
        _currentNum = _targetNum;
        _durationIndex = 0;
        // A rise during the fade cancels it. _isShow is still true then, so the banner pulses in
        // place and doesn't slide in again.
        _fading.Stop();
        _fader->alpha = 1;
        ChangeShowNum();
        _isShow ? Pulse() : FadeIn();
    }
    // The step of the rise already counts as 1. With a quiet time of 60, the index reaches 61 and
    // the fade starts 60 steps later.
    if (_isShow && ++_durationIndex > _duration && !_fading.IsRunning()) FadeOut();
}

void SlidingCounter::ChangeShowNum() { _number->SetText(SpriteDigits(_currentNum)); }

void SlidingCounter::FadeIn() {
    constexpr float offScreenX = 600, seconds = 0.166f;
    _isShow = true;
    _fader->alpha = 1;
    // The hook runs before the slide is set up, so a change it makes to _restPosition is used at
    // once.
    OnFadeIn();
    engine::RectTransform& banner = *_banner;
    banner.SetAnchoredPosition({offScreenX, _restPosition.y});
    _sliding.Start(engine::TweenTo<engine::Vector2>(
        &banner, [&banner] { return banner.AnchoredPosition(); },
        [&banner](engine::Vector2 now) { banner.SetAnchoredPosition(now); }, _restPosition, seconds));
}

void SlidingCounter::Pulse() {
    constexpr float brightenSeconds = 0.066f, secondsPerShake = 0.033f;
    engine::TextGraphic& number = *_number;
    number.GetTransform().SetLocalScale({_pop.scale, _pop.scale, 0});
    _popping.Start(engine::Scale(number.GetTransform(), {1, 1, 1}, _pop.seconds), engine::Ease::Linear);
    if (_pop.fadesUp) {
        number.SetColor({1, 1, 1, 0.2f});
        _brightening.Start(engine::TweenTo<engine::Color>(
            &number, [&number] { return number.GetColor(); }, [&number](engine::Color now) { number.SetColor(now); },
            engine::Color::white, brightenSeconds));
    }

    // Each offset is taken from the fixed origin, so repeated shakes don't add up. The five legs
    // take 5 x 0.033 = 0.165 seconds, and the last one ends at the origin.
    _shaken->SetLocalPosition(_shakenOrigin);
    const Shared<engine::Sequence> shake = engine::Sequence::Create();
    for (const engine::Vector3 offset : {engine::Vector3{}, {3, 3, 0}, {-3, -3, 0}, {0, 3, 0}, {}}) {
        shake->Append(Linear(engine::MoveLocal(*_shaken, _shakenOrigin + offset, secondsPerShake)));
    }
    _shaking.Start(shake);
}

void SlidingCounter::FadeOut() {
    constexpr float seconds = 0.1f;
    engine::CanvasGroup& fader = *_fader;
    engine::Tween& fade = _fading.Start(engine::TweenTo<float>(
        &fader, [&fader] { return fader.alpha; }, [&fader](float now) { fader.alpha = now; }, 0, seconds));
    fade.onComplete = [this] { FadeOutComplete(); };
}

}  // namespace rail::battle
