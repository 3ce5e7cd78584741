/*
 * Registers the notice types by binding text names to their fields and methods. Simple methods are
 * bound directly, while the four that work in steps go through `PendingNoticeStep`, which returns
 * their result as a shared pending routine.
 */
#include "ui/notices/notice_classes.h"

#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "engine/lua/routine.h"
#include "ui/notices/notice_manager.h"

namespace rail::ui {

namespace {

// The method is a template argument, so each one gets its own plain function that can be
// registered. `Callback` can't be deduced from a template name alone, so it is given explicitly
// and has to suit the method's parameter.
template <class Callback, auto step>
Shared<engine::PendingRoutine> PendingNoticeStep(NoticeManager& notices, const String& url, Callback callback) {
    return MakeShared<engine::PendingRoutine>((notices.*step)(url, std::move(callback)));
}

}  // namespace

void DescribeNotices(ClassRegistry& classes) {
    using Notice = NoticeManager::Notice;
    using TextCallback = NoticeManager::TextCallback;
    using TextureCallback = NoticeManager::TextureCallback;
    classes.Include(DescribeData);
    // The names repeat the fields letter for letter, odd spellings such as `img_titile` included.
    // Whoever looks one up needs exactly this text, so correcting a string would break them.
    classes.Add<Notice>("NoticeManager.Notice")
        .Constructor<>()
        .Field("bigImg", &Notice::bigImg)
        .Field("smallImg", &Notice::smallImg)
        .Field("title", &Notice::title)
        .Field("color", &Notice::color)
        .Field("size", &Notice::size)
        .Field("img", &Notice::img)
        .Field("time", &Notice::time)
        .Field("img_titile", &Notice::img_titile)
        .Field("left_titile", &Notice::left_titile)
        .Field("left_time", &Notice::left_time)
        .Field("content", &Notice::content)
        .Field("color_des", &Notice::color_des)
        .Field("size_des", &Notice::size_des);
    // `GetNoticeToLuaHtml` is registered under two names that call the same method, so a change to
    // it affects the users of both.
    classes.Add<NoticeManager, ManagerBase>("NoticeManager")
        .Field("path", &NoticeManager::path)
        .Field("pendingTextures", &NoticeManager::pendingTextures)
        .Field("noticeList", &NoticeManager::noticeList)
        .Field("imageUrls", &NoticeManager::imageUrls)
        .Field("placeholder", &NoticeManager::placeholder)
        .Method("GetNoticeToLuaHtml", &NoticeManager::GetNoticeToLuaHtml)
        .Method("ReadNoticeHtmlWithToLuaCallback", &NoticeManager::GetNoticeToLuaHtml)
        .Method("SetAsyncTexture", &NoticeManager::SetAsyncTexture, {false})
        .Method("RefreshMapMine", &NoticeManager::RefreshMapMine)
        .Method("ReadNoticeHtmlToLua", PendingNoticeStep<TextCallback, &NoticeManager::ReadNoticeHtmlToLua>)
        .Method("CheckResourceUpdated",
                PendingNoticeStep<std::function<void(bool)>, &NoticeManager::CheckResourceUpdated>)
        .Method("DownloadTexture", PendingNoticeStep<TextureCallback, &NoticeManager::DownloadTexture>)
        .Method("LoadLocalImage", PendingNoticeStep<TextureCallback, &NoticeManager::LoadLocalImage>);
}

}  // namespace rail::ui
