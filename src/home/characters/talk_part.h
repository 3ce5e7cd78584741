#pragma once

#include <functional>
#include <vector>

#include "engine/render/sprite_renderer.h"
#include "engine/render/text_mesh.h"
#include "home/characters/character_part.h"

namespace rail {
class HomeChatContentCA;
}

namespace rail::home {

// The speech bubble above a character. It shows one of its pieces, which its template provides.
class TalkBubble final : public engine::Behaviour {
public:
    void Init();  // hides all pieces
    void SetRes(const String& res, const Object& gcKey);
    void SetText(const String& content);  // doesn't show the bubble itself
    void ShowButton();
    void EnableAutomaticTalk(const String& content);  // on one line
    void DisableAutomaticTalk();
    void UnActive();
    engine::Transform* AutomaticTalkPanel() const;  // may be null

    Ref<engine::SpriteRenderer> talk;
    Ref<engine::TextMesh> txt;
    Ref<engine::GameObject> talkBg, contentBg, talkBtn, automaticTalk;
    Ref<engine::GameObject> target;

private:
    enum class Piece { None, Picture, Text, Button, Lines };
    void Show(Piece piece) const;
};

// Shows a character's bubble for a while. The talk is over after that, and after any time that it waits for an answer.
class TalkPart final : public CharacterPart {
public:
    using Lines = std::vector<Ref<HomeChatContentCA>>;
    using SwitchState = std::function<void(String actionName, float actionTime)>;

    explicit TalkPart(HomeCharacter& owner) : CharacterPart(owner, enPart::talk) {}
    void OnUpdate() override;
    void OnDestroy() override;

    void SetTalkFace();  // it and its `targetCharacter` face each other, unless they work
    void DoTalk(const String& path, float time);
    void DoChat(const String& content, const String& emoji, float bubbleTime, float waitTime);  // the emoji wins
    void DoAutomaticTalk(const Lines& contentList, SwitchState switchState);  // `switchState` is called for each line
    void AutomaticTalk();                                                     // speaks the next line
    void ShowBubble();  // with the button that sets the character's `IsChatClick`
    void HideBubble();

    bool isOver() const { return totalTime < 0; }
    TalkBubble& talkBubble();  // made on first use; throws if its template is missing

private:
    Ref<TalkBubble> _bubble;
    float curTime = -1, totalTime = -1;  // what is left of showing the bubble, and of the talk

    Lines _contentList;
    SwitchState _switchState;
    std::size_t _talkIndex = 0;
    float _duration = 0;
    float _timer = -1;  // of the current line; negative without one
};

}  // namespace rail::home
