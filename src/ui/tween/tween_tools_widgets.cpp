// Tweens of widgets: fades, colours and progress displays.

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/time/clock.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "ui/components/script_strings.h"
#include "ui/components/ui_img.h"
#include "ui/components/ui_spine_animation.h"
#include "ui/components/ui_txt.h"
#include "ui/support/extension.h"
#include "ui/tween/tween_tools.h"

namespace rail::ui {

namespace {

using engine::Color;
using engine::Image;

Image& RequireImage(Image* image, const engine::Component& on) {
    if (image == nullptr) throw NullReferenceException(Format("{0} has no image to tween", on.Owner().name));
    return *image;
}

template <class Widget>
TweenTools::Handle TweenColor(Widget& widget, std::type_identity_t<Color (Widget::*)() const> getColor, Color end,
                              float duration) {
    const auto get = [target = Ref(widget), getColor] { return (*target.*getColor)(); };
    const auto set = [target = Ref(widget)](Color color) { target->SetColor(color); };
    return engine::TweenTo<Color>(&widget, get, set, end, duration);
}

struct ProgressDisplay {
    const Object& target;
    std::function<void(float)> show;
    std::function<void(float)> onRemaining;
    TweenTools::Callback onKill;
};

TweenTools::Handle TweenProgress(ProgressDisplay display, float start, float end, float duration) {
    const auto tween = engine::TweenTo<float>(
        &display.target, [start] { return start; }, std::move(display.show), end, duration);
    tween->inFixedSteps = true;
    tween->onKill = std::move(display.onKill);
    if (display.onRemaining) {
        tween->onUpdate = [report = std::move(display.onRemaining),
                           endTime = engine::Clock::Get().FixedTime() + duration] {
            report(static_cast<float>(endTime - engine::Clock::Get().FixedTime()));
        };
    }
    return tween;
}

}  // namespace

TweenTools::Handle TweenTools::DOFade(Transform& transform, float endValue, float duration, bool isRecord) {
    const Ref group = Extension::GetOrAddComponent<engine::CanvasGroup>(transform);
    group->blocksRaycasts = endValue > 0.01f;
    const auto get = [group] { return group->alpha; };
    const auto set = [group](float alpha) { group->alpha = alpha; };
    return Finish(engine::TweenTo<float>(group.Get(), get, set, endValue, duration), isRecord);
}

TweenTools::Handle TweenTools::DOFadeCallback(Transform& transform, float startValue, float endValue, float duration,
                                              Callback luaFunction, Ease ease, bool isRecordColor,
                                              const String& colorStr, bool isRecord) {
    Color base = colorStr.IsNullOrEmpty() ? Color::white : ParseColor(colorStr);
    if (isRecordColor) base = RequireImage(transform.GetComponent<Image>(), transform).GetColor();
    return ImageDOFadeCallback(transform, base.r, base.g, base.b, startValue, endValue, duration,
                               std::move(luaFunction), ease, isRecord);
}

TweenTools::Handle TweenTools::ImageDOFadeCallback(Transform& transform, float r, float g, float b, float aStart,
                                                   float aEnd, float duration, Callback luaFunction, Ease ease,
                                                   bool isRecord) {
    const Ref image = RequireImage(transform.GetComponent<Image>(), transform);
    image->SetColor({r, g, b, aStart});
    const auto get = [image] { return image->GetColor().a; };
    const auto set = [image](float alpha) { image->SetColor(WithAlpha(image->GetColor(), alpha)); };
    return Finish(engine::TweenTo<float>(image.Get(), get, set, aEnd, duration), isRecord, std::move(luaFunction),
                  ease);
}

TweenTools::Handle TweenTools::ImageDOColorCallback(UIImg& img, const String& colorStr, float duration,
                                                    Callback luaFunction, Ease ease, bool isRecord) {
    return Finish(TweenColor(RequireImage(img.Img(), img), &Image::GetColor, ParseColor(colorStr), duration), isRecord,
                  std::move(luaFunction), ease);
}

TweenTools::Handle TweenTools::SpineAnimationDOColorCallback(UISpineAnimation& spine, const String& colorStr,
                                                             float duration, Callback luaFunction, Ease,
                                                             bool isRecord) {
    return DOFadeColorCallback(spine, ParseColor(colorStr), duration, std::move(luaFunction), isRecord);
}

TweenTools::Handle TweenTools::DOFadeColorCallback(UIImg& uiImg, Color endColor, float duration, Callback function,
                                                   bool isRecord) {
    return Finish(TweenColor(RequireImage(uiImg.Img(), uiImg), &Image::GetColor, endColor, duration), isRecord,
                  std::move(function));
}

TweenTools::Handle TweenTools::DOFadeColorCallback(UISpineAnimation& spine, Color endColor, float duration,
                                                   Callback function, bool isRecord) {
    return Finish(TweenColor(spine, &UISpineAnimation::color, endColor, duration), isRecord, std::move(function));
}

TweenTools::Handle TweenTools::DOFadeSpineCallback(UISpineAnimation& spine, const String& colorStr, float startA,
                                                   float endA, float duration, Callback function, bool isRecord) {
    const auto set = [figure = Ref(spine), hue = ParseColor(colorStr)](float alpha) {
        figure->SetColor(WithAlpha(hue, alpha));
    };
    return Finish(engine::TweenTo<float>(
                      &spine, [startA] { return startA; }, set, endA, duration),
                  isRecord, std::move(function));
}

TweenTools::Handle TweenTools::DoImgProgressbar(UIImg& img, float start, float end, float duration, Callback complete,
                                                std::function<void(float)> update, Callback kill, bool isRecord) {
    const auto show = [bar = Ref(img)](float value) { bar->SetFilledImgAmount(value); };
    const ProgressDisplay display{
        .target = img, .show = show, .onRemaining = std::move(update), .onKill = std::move(kill)};
    return Finish(TweenProgress(display, start, end, duration), isRecord, std::move(complete), Ease::Linear);
}

TweenTools::Handle TweenTools::DoTextProgress(UITxt& txt, float start, float end, float duration, Callback complete,
                                              std::function<void(float)> update, Callback kill, bool isRecord,
                                              const String& format) {
    std::string pattern = "{0:" + (format.IsNullOrEmpty() ? "f2" : format.Str()) + "}";
    std::ranges::replace(pattern, 'f', 'F');  // scripts write "f0" and "n1"
    std::ranges::replace(pattern, 'n', 'N');
    Format(pattern, start);  // an invalid format throws now, not in every step
    const auto show = [text = Ref(txt), pattern](float value) { text->SetText(Format(pattern, value)); };
    const ProgressDisplay display{
        .target = txt, .show = show, .onRemaining = std::move(update), .onKill = std::move(kill)};
    return Finish(TweenProgress(display, start, end, duration), isRecord, std::move(complete), Ease::Linear);
}

}  // namespace rail::ui
