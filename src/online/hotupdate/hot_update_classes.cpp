#include "online/hotupdate/hot_update_classes.h"

#include "base/registry/class_builder.h"
#include "core/files/tool.h"
#include "engine/describe.h"
#include "online/hotupdate/background_download_manager.h"
#include "online/hotupdate/download_and_play_controller.h"
#include "online/hotupdate/download_model.h"
#include "online/hotupdate/hotfix_controller.h"
#include "online/hotupdate/hotfix_view.h"
#include "resources/loading/split_package_controller.h"

namespace rail::online {

namespace {

// A field of a per-run state, offered as a static one.
template <auto state, auto field, class T>
void AddStateField(ClassBuilder<T>& members, std::string_view name) {
    using V = std::remove_reference_t<decltype(state().*field)>;
    members.StaticProperty(
        name, +[]() -> V { return state().*field; }, +[](V value) { state().*field = std::move(value); });
}

void DescribeDownloadWhilePlaying(ClassRegistry& classes) {
    using C = DownloadAndPlayController;
    using S = SplitPackageController;
    auto controller = classes.Add<C>("DownloadAndPlayController");
    AddStateField<S::CurrentPhase, &S::Phase::IsGuideAsset>(controller, "IsGuideAsset");
    AddStateField<S::CurrentPhase, &S::Phase::IsDownloading>(controller, "IsDownloading");
    AddStateField<S::CurrentPhase, &S::Phase::IsInsideDownloading>(controller, "IsInsideDownloading");
    AddStateField<C::Current, &C::Status::downloadInfo>(controller, "downloadInfo");
    AddStateField<C::Current, &C::Status::percent>(controller, "percent");
    AddStateField<C::Current, &C::Status::percentInfo>(controller, "percentInfo");
    AddStateField<C::Current, &C::Status::failCallback>(controller, "failCallback");
    AddStateField<C::Current, &C::Status::UseBackgroundDownload>(controller, "UseBackgroundDownload");
    controller.StaticProperty("hotfixController", HotfixController::Instance)
        .Static("Init", C::Init)
        .Static("CompareFile", C::CompareFile)
        .Static("StartDownload", C::StartDownload, {nullptr})
        .Static("UpdateDownloadInfo", C::UpdateDownloadInfo)
        .Static("OnDownloadSuccess", C::OnDownloadSuccess, {nullptr})
        .Static("OnDownloadFailed", C::OnDownloadFailed)
        .Static("SetDownloadingValue", C::SetDownloadingValue)
        .Static("SetGuideAssetValue", C::SetGuideAssetValue)
        .Static("IsUseBackgroundDownload", C::IsUseBackgroundDownload)
        .Static("SetBgDownloadEnable", C::SetBgDownloadEnable)
        .Static("GetText", C::GetText)
        .Static("GetNetworkState", C::GetNetworkState);

    classes.Add<S>("SplitPackageController")
        .StaticProperty("IsSplitPackage", S::IsSplitPackage, S::SetIsSplitPackage)
        .StaticProperty("Prefix", S::Prefix)
        .StaticProperty("guideAssetPath", S::guideAssetPath)
        .Static("IsGuideFile", S::IsGuideFile)
        .Static("RemoveExtension", S::RemoveExtension)
        .Static("ReadGuideAssetBinary", S::ReadGuideAssetBinary, {false})
        .Static("WriteHotfixConfigBinary", S::WriteHotfixConfigBinary);
}

void DescribeBackgroundDownloads(ClassRegistry& classes) {
    classes.Add<DownloadSetting>("DownloadSetting")
        .StaticField("IsEnableLog", &DownloadSetting::IsEnableLog)
        .StaticField("IsReportLog", &DownloadSetting::IsReportLog)
        .StaticField("DownloadStateTipTextPattern", &DownloadSetting::DownloadStateTipTextPattern)
        .Static("IsUseBackgroundDownload", DownloadSetting::IsUseBackgroundDownload);

    using M = BackgroundDownloadManager;
    classes.Add<M, engine::Behaviour>("BackgroundDownloadManager")
        .StaticProperty("Instance", M::Instance)
        .StaticField("DownloadModelUpdateInterval", &M::DownloadModelUpdateInterval)
        .Static("LogDownloadedFiles", M::LogDownloadedFiles)
        .Static("CheckLocalResExists", BackgroundDownloadInfo::CheckLocalResExists)
        .Method("StartDownload", &M::StartDownload)
        .Method("StopThreadDownload", &M::StopThreadDownload)
        .Method("CheckNetworkReachable", &M::CheckNetworkReachable)
        .Method("IsDownloadFinish", &M::IsDownloadFinish)
        .Method("GetDownloadedSize", &M::GetDownloadedSize)
        .Method("GetDownloadedProgress", &M::GetDownloadedProgress)
        .Method("GetUnfinishedPackageResNum", &M::GetUnfinishedPackageResNum)
        .Method("StringUnfinishedPackageRes", &M::StringUnfinishedPackageRes);
    classes.Add<SingleFileDownload, engine::Behaviour>("SingleFileDownload");
}

}  // namespace

void DescribeHotUpdate(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    DescribeDownloadWhilePlaying(classes);
    DescribeBackgroundDownloads(classes);

    classes.Add<Tool>("Tool")
        .Static("CheckVersion", Tool::CheckVersion)
        .Static("IsUpdateClient", Tool::IsUpdateClient)
        .Static("CheckNetwork", Tool::CheckNetwork);
    classes.Add<HotfixController>("HotfixController")
        .StaticProperty("Instance", HotfixController::Instance)
        .Field("isResetApp", &HotfixController::isResetApp)
        .Method(
            "GetText", +[](HotfixController& self, std::int32_t index) { return self.GetText(StartText{index}); })
        .Method("Execute", &HotfixController::Execute)
        .Method("ProcessFail", &HotfixController::ProcessFail)
        .Method("RefreshVersionInfo", &HotfixController::RefreshVersionInfo);

    using V = HotfixView;
    classes.Add<V, engine::Behaviour>("HotfixView")
        .Field("_2red", &V::_2red)
        .Field("_red2Yellwo", &V::_red2Yellwo)
        .Field("_yellwo2Green", &V::_yellwo2Green)
        .Method("RefreshVersionInfo", &V::RefreshVersionInfo)
        .Method("ActivePublicVersion", &V::ActivePublicVersion)
        .Method("ShowProgress", &V::ShowProgress)
        .Method("ToLogin", &V::ToLogin)
        .Method("Play", &V::Play)
        .Method("PauseVideo", &V::PauseVideo)
        .Method("MuteVideo", &V::MuteVideo)
        .Method("GetVideoClip", &V::GetVideoClip)
        .Method("SetSpine", &V::SetSpine)
        .Method("PlaySound", &V::PlaySound);
}

}  // namespace rail::online
