#include "devtools/error_report/error_scene.h"

#include "base/text/format.h"
#include "core/settings/game_setting.h"
#include "engine/ui/gui.h"
#include "framework/errors/utils_error_report.h"

namespace rail {

void ErrorScene::Start() {
    const OrivErrorReport* report = UtilsErrorReport::PeekError();
    if (report == nullptr) return;
    _text = Format("{0}\n{1}\nServer:{2}\n{3}\n{4}", report->TotalDesc(), report->VerDescTxt(),
                   GameSetting::Instance().serverId(), report->DevicesDescTxt(), report->detail);
    if (qrImage) qrImage->SetTexture(report->QrTex());
}

void ErrorScene::Update() {
    engine::Gui& gui = engine::Gui::Get();
    gui.Label({40, 140, 1200, 800}, _text);
    if (!gui.Button({40, 40, 400, 80}, "Send and quit")) return;
    UtilsErrorReport::SendAll(GameSetting::Instance().ErrorReportUrl());
    GameSetting::Quit();
}

}  // namespace rail
