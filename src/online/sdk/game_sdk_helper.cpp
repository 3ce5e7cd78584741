/*
 * Gives scripts the device and package ids, a self-test check, and screenshots written as PNG
 * files to the temporary cache folder. TakeScreenshot and its callers get the file's place from
 * the same ScreenshotPath, so both agree on it.
 */
#include "online/sdk/game_sdk_helper.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/render/painter.h"
#include "engine/render/picture_file.h"
#include "engine/render/texture_2d.h"
#include "online/publisher/sdk_helper.h"
#include "online/sdk/game_sdk_mono_mgr.h"

namespace rail::online {

String GameSdkHelper::GetDeviceId() { return SdkHelper::GetDistinctId(); }

String GameSdkHelper::Identifier() { return engine::Application::Get().identifier; }

bool GameSdkHelper::IsZumazumaSelfTest() {
    return engine::Files::Find(engine::Application::Get().persistentDataPath + "/Patch/ZumaSelfTest.txt").has_value();
}

void GameSdkHelper::CallCoroutine(engine::Routine enumerator) {
    GameSdkMonoMgr::Instance()->CallCoroutine(std::move(enumerator));
}

engine::Routine GameSdkHelper::TakeScreenshot(std::string pictureName) {
    // Worked out before the wait, so that a bad name throws before anything is painted.
    const std::string path = ScreenshotPath(pictureName);
    co_await engine::EndOfFrame();
    const Shared<engine::Texture2D> picture = engine::Painter::Get().PaintScreen();
    engine::Files::Write(path, engine::EncodePng(*picture), engine::Files::Flush::Later);
}

std::string GameSdkHelper::ScreenshotPath(const std::string& pictureName) {
    // Both kinds of slash are refused on every platform: shot.png lands directly in the cache
    // folder, while a/shot.png throws.
    if (pictureName.find_first_of("/\\") != std::string::npos)
        throw ArgumentException(Format("{0} is not a plain file name", pictureName));
    return engine::Application::Get().temporaryCachePath + "/" + pictureName;
}

}  // namespace rail::online
