/*
 * Runs a character's speech bubble: TalkPart decides what is said and for how long, and TalkBubble
 * switches between the pieces that show it. DoTalk(), DoChat() and DoAutomaticTalk() get the
 * bubble from talkBubble(), which makes it once, then fill it and set the clocks. OnUpdate()
 * counts these down: curTime running out hides the bubble, and totalTime running out ends the
 * talk. For a list of lines _timer also runs, and each time it passes _duration AutomaticTalk()
 * speaks the next one.
 */
#include "home/characters/talk_part.h"

#include <utility>

#include "base/text/split.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/assets/resources.h"
#include "engine/ui/image.h"
#include "engine/ui/text/label.h"
#include "home/characters/home_character.h"
#include "records/home_chat_content_ca.h"
#include "records/home_pet_ca.h"
#include "resources/loading/held_assets.h"
#include "train/touch/touch_handler.h"

namespace rail::home {
namespace {

using engine::GameObject;

void ShowIfPresent(GameObject* object, bool isShown) {
    if (object != nullptr) object->SetActive(isShown);
}

// Joins what lies between the unwanted strings and puts nothing in their place, so "one\ntwo"
// without "\n" becomes "onetwo".
std::string TextWithout(std::string_view text, std::string_view unwanted) {
    std::string rest;
    for (const std::string_view part : Split(text, unwanted)) rest += part;
    return rest;
}

}  // namespace

void TalkBubble::Init() { Show(Piece::None); }

void TalkBubble::SetRes(const String& res, const Object& gcKey) {
    HOT_PATCH(TalkBubble, SetRes, res, gcKey);
    talk->sprite = LoadAsset<engine::Sprite>(res, gcKey);
    // Needs `target`, which talkBubble() sets before it hands the bubble out.
    GetTransform().SetPosition(target->GetTransform().Position());
    Owner().SetActive(true);
    Show(Piece::Picture);
}

void TalkBubble::SetText(const String& content) {
    txt->text = content;
    Show(Piece::Text);
}

void TalkBubble::ShowButton() {
    Owner().SetActive(true);
    Show(Piece::Button);
}

void TalkBubble::EnableAutomaticTalk(const String& content) {
    HOT_PATCH(TalkBubble, EnableAutomaticTalk, content);
    // Without the piece for lines nothing changes, and whatever was shown before stays.
    if (!automaticTalk) return;
    Show(Piece::Lines);
    const engine::Transform* panel = AutomaticTalkPanel();
    const engine::Transform* line = panel != nullptr ? panel->Find("Txt_content") : nullptr;
    if (auto* label = line != nullptr ? line->GetComponent<engine::TextGraphic>() : nullptr) {
        // These are real line breaks. The two characters backslash and n, as they may stand in a
        // record's words, are taken out by AutomaticTalk() before the text gets here.
        label->SetText(TextWithout(content, "\n"));
    }
}

void TalkBubble::DisableAutomaticTalk() { ShowIfPresent(automaticTalk.Get(), false); }

void TalkBubble::UnActive() {
    Owner().SetActive(false);
    DisableAutomaticTalk();
}

engine::Transform* TalkBubble::AutomaticTalkPanel() const {
    return automaticTalk ? automaticTalk->GetTransform().Find("Canvas/Img_BG") : nullptr;
}

// Goes through all the objects and switches on just those of the given piece, so two pieces can't
// be on together; None matches no row and hides them all. The bubble's own object isn't touched,
// so callers that want it seen must activate that as well.
void TalkBubble::Show(Piece piece) const {
    ShowIfPresent(talk ? &talk->Owner() : nullptr, piece == Piece::Picture);
    ShowIfPresent(talkBg.Get(), piece == Piece::Picture);
    ShowIfPresent(txt ? &txt->Owner() : nullptr, piece == Piece::Text);
    ShowIfPresent(contentBg.Get(), piece == Piece::Text);
    ShowIfPresent(talkBtn.Get(), piece == Piece::Button);
    ShowIfPresent(automaticTalk.Get(), piece == Piece::Lines);
}

TalkBubble& TalkPart::talkBubble() {
    if (_bubble) return *_bubble;
    const auto* original = engine::Resources::Load<GameObject>("LocalModel/talkBubble");
    // Checked before anything is cloned, so a failure leaves _bubble empty and the next call tries
    // again.
    if (original == nullptr || original->GetComponent<TalkBubble>() == nullptr) {
        throw InvalidOperationException("the built-in resources have no LocalModel/talkBubble");
    }
    _bubble = GameObject::Instantiate(*original, &master.view->GetTransform()).GetComponent<TalkBubble>();
    const bool isPet = dynamic_cast<const HomePetCA*>(&master.ca()) != nullptr;
    // A pet's bubble starts two units lower than that of other characters.
    _bubble->GetTransform().SetLocalPosition({0, isPet ? -2.0f : 0.0f, 0});
    if (const Ref<GameObject> button = _bubble->talkBtn; button && !isPet) {
        // A handler that the template already has is reused, so that a touch isn't handled twice.
        auto* touch = button->GetComponent<train::TouchHandler>();
        if (touch == nullptr) touch = &button->AddComponent<train::TouchHandler>();
        // The action holds its own references to the character and the button and uses nothing of
        // this part.
        touch->clickDownAction = [character = Ref(master), button](const Value&) {
            character->IsChatClick = true;
            button->SetActive(false);
        };
    }
    // The order of use begins here: all pieces off, the target set for SetRes(), and the whole
    // bubble inactive until a caller has something to show.
    _bubble->Init();
    _bubble->target = master.view;
    _bubble->UnActive();
    return *_bubble;
}

void TalkPart::OnUpdate() {
    // Tested before the clocks move. After DoTalk() with a time of 3 both clocks fall below 0 in
    // the same step, and that step must still get as far as hiding the bubble.
    if (isOver()) return;
    curTime -= StepTime();
    totalTime -= StepTime();
    if (curTime < 0) {
        if (_bubble && _bubble->Owner().IsActiveSelf()) _bubble->UnActive();
        _timer = -1;
    } else if (_timer >= 0 && (_timer += StepTime()) > _duration) {
        // The comparison above is strict: with a chatTime of 2 and steps of 0.5, the next line
        // comes at 2.5.
        _timer = 0;
        AutomaticTalk();
    }
}

// The bubble goes with the view.
void TalkPart::OnDestroy() {
    // A negative totalTime makes isOver() true, so later updates do nothing.
    totalTime = -1;
    _switchState = {};
}

void TalkPart::SetTalkFace() {
    HomeCharacter* other = master.targetCharacter.Get();
    if (other == nullptr || other->isRecycled) return;
    // With the other at x = 5 and this character at x = 2, this one is flipped and the other is
    // not. A working character keeps its flip, because WorkState sets it to suit the furniture.
    const bool isOtherToTheRight = other->tranPart().GetPos().x > master.tranPart().GetPos().x;
    if (!master.IsWorking()) master.flipPart().SetFlip(isOtherToTheRight);
    if (!other->IsWorking()) other->flipPart().SetFlip(!isOtherToTheRight);
}

void TalkPart::DoTalk(const String& path, float time) {
    SetTalkFace();
    talkBubble().SetRes(path, master);
    curTime = totalTime = time;
    // Stops a list of lines that was still running, which would otherwise replace the picture.
    _timer = -1;
}

void TalkPart::DoChat(const String& content, const String& emoji, float bubbleTime, float waitTime) {
    TalkBubble& bubble = talkBubble();
    bubble.Init();  // a line without words would show the last one again
    if (!content.IsNullOrEmpty()) bubble.SetText(content);
    if (!emoji.IsNullOrEmpty()) bubble.SetRes(emoji, master);
    // Needed for words alone, since only SetRes() activates the bubble itself.
    bubble.Owner().SetActive(true);
    curTime = bubbleTime;
    // With a bubbleTime of 3 and a waitTime of 2 the bubble is hidden after 3, while isOver()
    // stays false until 5 have passed.
    totalTime = bubbleTime + waitTime;
    _timer = -1;
}

void TalkPart::DoAutomaticTalk(const Lines& contentList, SwitchState switchState) {
    // Ends an earlier talk first, so an empty list, or a throw from talkBubble(), leaves no talk
    // running.
    totalTime = _timer = -1;
    if (contentList.empty()) return;
    const Ref bubble(talkBubble());
    float length = 0;
    // The bubble stays for the sum of the lines: chat times of 2 and 3 give 5.
    for (const Ref<HomeChatContentCA>& line : contentList) length += static_cast<float>(line->chatTime);
    curTime = totalTime = length;
    _contentList = contentList;
    _switchState = std::move(switchState);
    _talkIndex = 0;
    _timer = 0;
    const engine::Transform* panel = bubble->AutomaticTalkPanel();
    if (auto* background = panel != nullptr ? panel->GetComponent<engine::Image>() : nullptr) {
        background->SetSprite(LoadAsset<engine::Sprite>("UI/HomeBubble/ChatBubbleBG", master));
    }
    bubble->Owner().SetActive(true);
    AutomaticTalk();
}

void TalkPart::AutomaticTalk() {
    if (_talkIndex >= _contentList.size()) return;
    const HomeChatContentCA& line = *_contentList[_talkIndex++];
    _duration = static_cast<float>(line.chatTime);
    talkBubble().EnableAutomaticTalk(TextWithout(line.words, "\\n"));
    // The copy keeps the function alive during its own call, which may start another talk and so
    // replace _switchState. The index and the text are already up to date by then.
    if (const SwitchState switchState = _switchState) switchState(line.actionName, static_cast<float>(line.actionTime));
}

// Sets no clock, so outside a talk the button stays until it is clicked or something else hides
// the bubble.
void TalkPart::ShowBubble() { talkBubble().ShowButton(); }

void TalkPart::HideBubble() {
    // Uses _bubble directly, so that hiding doesn't make a bubble.
    if (_bubble) _bubble->Owner().SetActive(false);
}

}  // namespace rail::home
