/*
 * Downloads notice text and pictures in coroutines and hands the results to callbacks. A picture
 * request first asks the server whether the cached copy is outdated, then either downloads and
 * stores the picture or loads it from disk. The work is done by free routines that hold their own
 * arguments and don't touch the manager, whose methods only prepare those arguments. Start
 * registers the routines of the two fire-and-forget methods, while the other methods return theirs
 * for the caller to run.
 */
#include "ui/notices/notice_manager.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/trim.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/routines/coroutine_manager.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/net/web_request.h"
#include "engine/render/picture_file.h"
#include "engine/time/notify.h"
#include "ui/notices/notice_image_cache.h"

namespace rail::ui {

namespace {

using engine::Log;
using engine::Routine;
using engine::WebMethod;
using engine::WebRequest;

// Throws for a malformed address too, so that callers handle all failures in one place.
Routine FetchNoticeFile(std::optional<WebRequest>& request, std::string url, WebMethod method) {
    // The request is built in the caller's optional, so the body and headers can still be read
    // after this routine has ended.
    request.emplace(url, method).SetStallTimeout(WebRequest::longestSilence);
    request->Send();
    co_await *request;
    if (!request->Error().empty()) throw Exception(request->Error());
}

// The address and callback are taken by value because the routine is suspended while the request
// runs, when references to the caller's arguments could already dangle.
Routine ReadNoticeText(std::string url, NoticeManager::TextCallback onSuccess) {
    std::optional<WebRequest> request;
    try {
        co_await FetchNoticeFile(request, url, WebMethod::Get);
        engine::Notify(onSuccess, request->Body());
    } catch (const Exception& error) {
        Log::Error(Format("Failed to read the notices at {0}: {1}", url, error.Message()));
    }
}

// Sends a HEAD request, which brings no body, and compares its answer with the cached copy. A
// failed check reports false, so an existing picture stays in use when the server can't be
// reached.
Routine CheckNoticeImage(CachedNoticeImage cached, std::string url, std::function<void(bool)> callback) {
    std::optional<WebRequest> request;
    bool isUpdated = false;
    try {
        co_await FetchNoticeFile(request, url, WebMethod::Head);
        isUpdated = cached.IsOutdatedBy(*request);
    } catch (const Exception& error) {
        Log::Error(Format("Failed to check resource update: {0} ({1})", error.Message(), url));
    }
    engine::Notify(callback, isUpdated);
}

// The texture stays null if the request or the decoding fails, and the callback still runs, so a
// waiting caller gets an answer either way.
Routine DownloadNoticeImage(CachedNoticeImage cached, std::string url, NoticeManager::TextureCallback onComplete) {
    std::optional<WebRequest> request;
    Shared<engine::Texture2D> texture;
    try {
        co_await FetchNoticeFile(request, url, WebMethod::Get);
        texture = engine::DecodeImage(request->Body());
        cached.Store(*texture, *request);  // if only this fails, the picture is still shown
    } catch (const Exception& error) {
        Log::Info(Format("{0} ({1})", error.Message(), url));
    }
    engine::Notify(onComplete, texture);
}

Routine LoadNoticeImage(CachedNoticeImage cached, NoticeManager::TextureCallback onComplete) {
    co_await engine::NextFrame();  // callers expect a later callback, as with a download
    Shared<engine::Texture2D> texture;
    try {
        texture = cached.Load();
    } catch (const Exception& error) {
        Log::Error(error.Message());
    }
    engine::Notify(onComplete, texture);
}

// The check runs even when a download is already certain. With mustDownload false and a cached
// file, an unchanged or failed check leads to the disk, and a reported change leads to a download.
// Without a cached file it is a download in all cases.
Routine GetNoticeImage(CachedNoticeImage cached, std::string url, NoticeManager::TextureCallback action,
                       bool mustDownload) {
    // The reference is valid because the parameter lives in this routine's frame, which waits for
    // the check. The |= keeps a forced download forced when the check reports false. The decision
    // below needs this callback to have run by the time the check ends.
    const std::function<void(bool)> onChecked = [&mustDownload](bool isUpdated) { mustDownload |= isUpdated; };
    co_await CheckNoticeImage(cached, url, onChecked);
    if (mustDownload || !cached.Exists()) {
        co_await DownloadNoticeImage(cached, url, action);
    } else {
        co_await LoadNoticeImage(cached, action);
    }
}

// Strips all quotes at both ends but none inside: ""a"b" becomes a"b, and text of quotes alone
// becomes empty. The result points into the argument's characters, so it must not outlive them.
std::string_view TrimQuotes(std::string_view text) {
    while (text.starts_with('"')) text.remove_prefix(1);
    while (text.ends_with('"')) text.remove_suffix(1);
    return text;
}

}  // namespace

NoticeManager::NoticeManager() : path(Format("{0}/NoticeImageCache/", GameSetting::Instance().GetPatchPath())) {}

void NoticeManager::InitParams() {
    HOT_PATCH(NoticeManager, InitParams);
    noticeList.clear();
}

void NoticeManager::GetNoticeToLuaHtml(const String& url, TextCallback luaCallback) {
    HOT_PATCH(NoticeManager, GetNoticeToLuaHtml, url, luaCallback);
    Start(ReadNoticeHtmlToLua(url, std::move(luaCallback)));
}

void NoticeManager::SetAsyncTexture(const String& url, TextureCallback action, bool isNeedDown) {
    HOT_PATCH(NoticeManager, SetAsyncTexture, url, action, isNeedDown);
    if (url.IsNull()) return;
    // Copied into a string because the routine needs the address after url may be gone. Trim below
    // only tests for a blank address; spaces around a real one are kept.
    const std::string address(TrimQuotes(url));
    // Unlike a null url, a blank one is answered, with a null texture.
    if (Trim(address).empty()) return engine::Notify(action, nullptr);
    ++pendingTextures;
    Start(GetNoticeImage({path, address}, address, std::move(action), isNeedDown));
}

// Not a coroutine itself, so the list is emptied at the call and not when the routine first runs,
// and url is copied before the caller's reference can expire.
Routine NoticeManager::ReadNoticeHtmlToLua(const String& url, TextCallback successCallback) {
    noticeList.clear();
    return ReadNoticeText(url.Str(), std::move(successCallback));
}

// Uses the address as it stands. SetAsyncTexture strips quotes first, so a quoted address passed
// here doesn't denote the same cache entry.
Routine NoticeManager::CheckResourceUpdated(const String& url, std::function<void(bool)> callback) const {
    return CheckNoticeImage({path, url}, url.Str(), std::move(callback));
}

Routine NoticeManager::DownloadTexture(const String& url, TextureCallback onComplete) const {
    return DownloadNoticeImage({path, url}, url.Str(), std::move(onComplete));
}

Routine NoticeManager::LoadLocalImage(const String& url, TextureCallback onComplete) const {
    return LoadNoticeImage({path, url}, std::move(onComplete));
}

void NoticeManager::Start(Routine routine) const { _cbus->Get<CoroutineManager>().Reg(*this, std::move(routine)); }

}  // namespace rail::ui
