#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/object/shared.h"
#include "data/framework/manager_base.h"
#include "engine/render/texture_2d.h"
#include "engine/time/routine.h"

namespace rail::ui {

// Fetches the text and pictures of the notice board, which scripts lay out. Pictures are cached on disk until the
// server reports a change. Every failure is logged with its address.
class NoticeManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "NoticeManager";
    using TextCallback = std::function<void(String text)>;                           // not called after a failure
    using TextureCallback = std::function<void(Shared<engine::Texture2D> texture)>;  // null after a failure

    struct Notice {
        String bigImg, smallImg, title, color;
        std::int32_t size = 0;
        String img, time, img_titile, left_titile, left_time, content, color_des;
        std::int32_t size_des = 0;
    };

    NoticeManager();
    void InitParams() override;

    void GetNoticeToLuaHtml(const String& url, TextCallback luaCallback);
    // `isNeedDown` bypasses the cache. A null url is ignored.
    void SetAsyncTexture(const String& url, TextureCallback action, bool isNeedDown);
    void RefreshMapMine(std::int32_t /*cnt*/) {}  // old scripts still call this

    // The single steps, for scripts that run them themselves. The routines may outlive the manager.
    engine::Routine ReadNoticeHtmlToLua(const String& url, TextCallback successCallback);
    engine::Routine CheckResourceUpdated(const String& url, std::function<void(bool isUpdated)> callback) const;
    engine::Routine DownloadTexture(const String& url, TextureCallback onComplete) const;
    engine::Routine LoadLocalImage(const String& url, TextureCallback onComplete) const;

    const std::string path;            // the cache folder, with a trailing "/"
    std::int32_t pendingTextures = 0;  // pictures requested so far

    // Kept for scripts.
    std::vector<Notice> noticeList;
    std::vector<String> imageUrls;
    Shared<engine::Texture> placeholder;

private:
    void Start(engine::Routine routine) const;
};

}  // namespace rail::ui
