#include "ui/tween/tween_classes.h"

#include "base/registry/class_builder.h"
#include "engine/media/audio.h"
#include "engine/render/camera.h"
#include "engine/ui/rect_transform.h"
#include "ui/components/ui_img.h"
#include "ui/components/ui_spine_animation.h"
#include "ui/components/ui_txt.h"
#include "ui/tween/tween_tools.h"

namespace rail::ui {

namespace {

template <class Widget>
constexpr TweenTools::Handle (*fadeColorOf)(Widget&, engine::Color, float, TweenTools::Callback,
                                            bool) = &TweenTools::DOFadeColorCallback;

}  // namespace

void DescribeTweenTools(ClassRegistry& classes) {
    using engine::Axis;
    using T = TweenTools;
    constexpr int unset = static_cast<int>(engine::Ease::Unset), linear = static_cast<int>(engine::Ease::Linear);
    classes.Add<TweenTools>("TweenTools")
        .Static("DOMove", &T::DOMove, {false})
        .Static("DOMoveX", &T::DOMoveAlong<Axis::X>, {false})
        .Static("DOMoveY", &T::DOMoveAlong<Axis::Y>, {false})
        .Static("DOMoveZ", &T::DOMoveAlong<Axis::Z>, {false})
        .Static("DOMoveXCallback", &T::DOMoveXCallback, {nullptr, false})
        .Static("DOLocalMove", &T::DOLocalMove, {false})
        .Static("DOLocalMoveCallback", &T::DOLocalMoveCallback, {nullptr, unset, false})
        .Static("DOLocalMoveX", &T::DOLocalMoveAlong<Axis::X>, {false})
        .Static("DOLocalMoveY", &T::DOLocalMoveAlong<Axis::Y>, {false})
        .Static("DOLocalMoveZ", &T::DOLocalMoveAlong<Axis::Z>, {false})
        .Static("DOLocalMoveXCallback", &T::DOLocalMoveXCallback, {nullptr, nullptr, unset, false})
        .Static("DOLocalMoveYCallback", &T::DOLocalMoveYCallback, {false})
        .Static("DOLocalRotate", &T::DOLocalRotate, {false})
        .Static("DOScaleCallback", &T::DOScaleCallback, {nullptr, unset, false})
        .Static("SetLocalPos", &T::SetLocalPos)
        .Static("DOShakePosition", &T::DOShakePosition, {0, unset, nullptr, 10, 90, false, true, true})
        .Static("CameraDOShakePosition", &T::CameraDOShakePosition, {0, unset, nullptr, 10, 90, true, false})
        .Static("DOFade", &T::DOFade, {false})
        .Static("DOFadeCallback", &T::DOFadeCallback, {nullptr, unset, true, "", true})
        .Static("ImageDOFadeCallback", &T::ImageDOFadeCallback, {nullptr, unset, false})
        .Static("ImageDOColorCallback", &T::ImageDOColorCallback, {nullptr, unset, true})
        .Static("SpineAnimationDOColorCallback", &T::SpineAnimationDOColorCallback, {nullptr, unset, true})
        .Static("DOFadeColorCallback", fadeColorOf<UIImg>, {nullptr, false})
        .Static("DOFadeColorCallback", fadeColorOf<UISpineAnimation>, {nullptr, false})
        .Static("DOFadeSpineCallback", &T::DOFadeSpineCallback, {nullptr, true})
        .Static("DoImgProgressbar", &T::DoImgProgressbar, {nullptr, nullptr, nullptr, true})
        .Static("DoTextProgress", &T::DoTextProgress, {nullptr, nullptr, nullptr, true, ""})
        .Static("DOFadeSound", &T::DOFadeSound, {nullptr, false})
        .Static("Delay", &T::Delay, {false})
        .Static("TweenFloatTO", &T::TweenFloatTO, {nullptr, false, linear})
        .Static("TweenIntTO", &T::TweenIntTO, {nullptr, false, linear})
        .Static("NewSequence", &T::NewSequence)
        .Static("OnCompleteSequence", &T::OnCompleteSequence)
        .Static("OnKillSequenceCallback", &T::OnKillSequenceCallback)
        .Static("KillSequence", &T::KillSequence)
        .Static("Complete", &T::Complete)
        .Static("DoComplete", &T::DoComplete)
        .Static("KillTween", &T::KillTween, {nullptr})
        .Static("Kill", &T::Kill)
        .Static("KillAll", &T::KillAll)
        .Static("ScreenPointToLocalPointInRectangle", &T::ScreenPointToLocalPointInRectangle)
        .Static("ScreenPointToWorldPointInRectangle", &T::ScreenPointToWorldPointInRectangle);
}

}  // namespace rail::ui
