#include "home/managers/home_chat_bubble.h"

#include <utility>

#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/time/clock.h"
#include "home/characters/home_character.h"
#include "home/rooms/home_records.h"
#include "records/home_chat_bubble_ca.h"
#include "records/home_chat_bubble_fvo.h"
#include "records/home_chat_content_ca.h"

namespace rail::home {

void HomeChatBubble::RecyclePrivate() {
    HOT_PATCH(HomeChatBubble, RecyclePrivate);
    _isPlay = false;
    ReleaseLine();
    Product::RecyclePrivate();
}

void HomeChatBubble::PlayBubble(HomeCharacter* owner, HomeCharacter* target) {
    HOT_PATCH(HomeChatBubble, PlayBubble, owner, target);
    _owner = owner;
    _target = target;
    _nextLine = 0;
    _nextTime = engine::Clock::Get().Time();
    _isPlay = true;
    OEF::Instance().Add(*this, {.name = "HomeChatBubble.Update", .run = [this] { Update(); }});
}

void HomeChatBubble::Update() {
    HOT_PATCH(HomeChatBubble, Update);
    if (!_isPlay || engine::Clock::Get().Time() < _nextTime) return;
    if (_owner && !_owner->isRecycled) _owner->facePart().ResetFace();
    ReleaseLine();
    _isPlay = _nextLine < ca().chatList.size();
    if (!_isPlay) return OEF::Instance().Remove(*this);
    constexpr std::string_view lineTable = "HomeChatContentFactory";
    const auto& line = GetRecord<HomeChatContentCA>(lineTable, ca().chatList[_nextLine++].id.id);
    _content = CBus::Instance().GetFactory(lineTable)->Produce(line.id);
    _nextTime += line.chatTime + line.waitTime;
}

void HomeChatBubble::ReleaseLine() {
    if (const Ref<Product> line = std::exchange(_content, nullptr)) line->Recycle();
}

}  // namespace rail::home
