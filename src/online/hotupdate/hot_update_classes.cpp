/*
 * Registers the hot update's classes with a ClassRegistry under the names that scripts use, so
 * that a patch can read their fields and call their functions. DescribeHotUpdate is the way in: it
 * adds the engine's descriptions, lets three helpers add the download during play, the background
 * downloads and the update's steps, and then adds the controller and its view. No update runs
 * here; an entry only ties a name to a function, a member or a small lambda. State that each
 * engine run creates anew is looked up at each access, while static members are tied by their
 * address.
 */
#include "online/hotupdate/hot_update_classes.h"

#include "base/registry/class_builder.h"
#include "base/registry/optional.h"
#include "core/files/tool.h"
#include "core/settings/game_setting.h"
#include "engine/describe.h"
#include "online/hotupdate/background_download_manager.h"
#include "online/hotupdate/compare_files.h"
#include "online/hotupdate/download_and_play_controller.h"
#include "online/hotupdate/download_model.h"
#include "online/hotupdate/download_steps.h"
#include "online/hotupdate/hotfix_controller.h"
#include "online/hotupdate/hotfix_view.h"
#include "online/hotupdate/start_texts.h"
#include "resources/loading/split_package_controller.h"
#include "ui/startup/tips_view.h"

namespace rail::online {

namespace {

// Offers scripts a static field. Its value is in an object that each run of the engine creates anew.
template <auto state, auto field, class T>
void AddStateField(ClassBuilder<T>& members, std::string_view name) {
    using V = std::remove_reference_t<decltype(state().*field)>;
    // Both lambdas call `state` at each access, so scripts reach the object of the current run; an
    // address taken here would still point into the object that existed at registration. They need
    // no captures, as `state` and `field` are template arguments, and so the plus sign can turn
    // them into plain function pointers. The getter returns by value: a script that changes a
    // struct it got this way has to assign it back.
    members.StaticProperty(
        name, +[]() -> V { return state().*field; }, +[](V value) { state().*field = std::move(value); });
}

void DescribeDownloadWhilePlaying(ClassRegistry& classes) {
    using C = DownloadAndPlayController;
    using S = SplitPackageController;
    auto controller = classes.Add<C>("DownloadAndPlayController");
    // The three phase flags live in SplitPackageController's phase, although scripts find them
    // under this controller's name. Reading IsGuideAsset, for example, evaluates
    // S::CurrentPhase().IsGuideAsset, and a write changes that same flag for the C++ code. The
    // five fields after them come from the controller's own status object.
    AddStateField<S::CurrentPhase, &S::Phase::IsGuideAsset>(controller, "IsGuideAsset");
    AddStateField<S::CurrentPhase, &S::Phase::IsDownloading>(controller, "IsDownloading");
    AddStateField<S::CurrentPhase, &S::Phase::IsInsideDownloading>(controller, "IsInsideDownloading");
    AddStateField<C::Current, &C::Status::downloadInfo>(controller, "downloadInfo");
    AddStateField<C::Current, &C::Status::percent>(controller, "percent");
    AddStateField<C::Current, &C::Status::percentInfo>(controller, "percentInfo");
    AddStateField<C::Current, &C::Status::failCallback>(controller, "failCallback");
    AddStateField<C::Current, &C::Status::UseBackgroundDownload>(controller, "UseBackgroundDownload");
    // These three properties get a getter and no setter, so scripts can use the controller and the
    // two steps but can't replace them here. The steps are read through C::Current() at each
    // access and thus belong to the current run. hotfixController is whatever
    // HotfixController::Instance returns, which is null until a controller has been set up.
    controller.StaticProperty("hotfixController", HotfixController::Instance)
        .StaticProperty(
            "processHotfixCompareFile", +[] { return C::Current().processHotfixCompareFile; })
        .StaticProperty(
            "processDownloadPatch", +[] { return C::Current().processDownloadPatch; })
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

    // IsSplitPackage is the one property here with a setter. The flags of the running phase aren't
    // among these entries, because DownloadAndPlayController offers them above.
    classes.Add<S>("SplitPackageController")
        .StaticProperty("IsSplitPackage", S::IsSplitPackage, S::SetIsSplitPackage)
        .StaticProperty("Prefix", S::Prefix)
        .StaticProperty("guideAssetPath", S::guideAssetPath)
        .Static("IsGuideFile", S::IsGuideFile)
        .Static("RemoveExtension", S::RemoveExtension)
        .Static("ReadGuideAssetBinary", S::ReadGuideAssetBinary, {false})
        .Static("WriteHotfixConfigBinary", S::WriteHotfixConfigBinary);
}

// A patch that stops a hot update at one of its points goes on with these.
void DescribeProcesses(ClassRegistry& classes) {
    using enum HotfixState;
    // The order of this list says nothing about the order of the steps, which the table
    // hotfixChain in hotfix_controller.cpp sets. WriteVersionCfg, for example, is second here but
    // runs after VerificationFile. The enumeration stands in the namespace in C++, while scripts
    // see it as nested in HotfixController.
    classes.AddEnumeration<HotfixState>("HotfixController.HotfixState",
                                        {{"CheckVersion", CheckVersion},
                                         {"WriteVersionCfg", WriteVersionCfg},
                                         {"CompareIndex", CompareIndex},
                                         {"DownloadPatch", DownloadPatch},
                                         {"DeletePatch", DeletePatch},
                                         {"DeleteUnnecessaryAssets", DeleteUnnecessaryAssets},
                                         {"VerificationFile", VerificationFile},
                                         {"Finished", Finished}});
    using P = ProcessBase;
    // Scripts look members up by these strings, so "Excute" has to keep its spelling, which
    // differs from ProcessGroup's "Execute". The two concrete steps below name this class as their
    // base, so what all steps have in common is listed just once.
    classes.Add<P>("ProcessBase")
        .Field("name", &P::name)
        .Field("info", &P::info)
        .Field("isShowPercentBar", &P::isShowPercentBar)
        .Property("state", &P::state)
        .Property("percent", &P::percent)
        .Method("SetFinishCallBack", &P::SetFinishCallBack)
        .Method("Excute", &P::Excute)
        .Method("Update", &P::Update)
        .Method("UpdateView", &P::UpdateView)
        .Method("Finish", &P::Finish)
        .Method("ChangeState", &P::ChangeState);
    // ExcuteState goes straight to a given step. The controller does the same when it gives up an
    // optional update and jumps to Finished. Execute also takes the callback for the chain's end,
    // as HotfixController::Execute shows.
    classes.Add<ProcessGroup>("ProcessGroup")
        .Property("currentState", &ProcessGroup::currentState)
        .Method("Execute", &ProcessGroup::Execute)
        .Method("ExcuteState", &ProcessGroup::ExcuteState)
        .Method("Clear", &ProcessGroup::Clear);

    using D = ProcessDownloadPatch;
    // Several names lead somewhere other than they suggest. StartDownloadUseCarrierDataNetwork
    // runs the same function as StartDownloadPackage, OnDownloadSuccess ends the step through
    // Finish, and DownloadCancel quits the whole game. The two size functions are static in C++;
    // their lambdas take an object that they ignore, so that scripts can call them on the step.
    classes.Add<D, P>("InstallAndHotfix.ProcessDownloadPatch")
        .Method(
            "GetPatchDownloadSize",
            +[](D&, bool countPatch, bool countPackage) { return D::GetPatchDownloadSize(countPatch, countPackage); })
        .Method(
            "GetSizeInfo", +[](D&, std::int64_t size) { return D::GetSizeInfo(size); })
        .Method("CheckWifi", &D::CheckWifi)
        .Method("StartDownloadPackage", &D::StartDownloadPackage)
        .Method("StartDownloadUseCarrierDataNetwork", &D::StartDownloadPackage)
        .Method(
            "DownloadCancel", +[](D&) { GameSetting::Quit(); })
        .Method("OnDownloadSuccess", &D::Finish)
        .Method("OnDownloadFailed", &D::OnDownloadFailed);

    using F = ProcessHotfixCompareFile;
    // GetFileListSize below returns this struct, so it is described for scripts to be able to read
    // the two sizes.
    classes.Add<FileComparison::Sizes>("ProcessHotfixCompareFile.Sizes")
        .Field("guideAssetSize", &FileComparison::Sizes::guideAssetSize)
        .Field("allAssetSize", &FileComparison::Sizes::allAssetSize);
    // deleteRedundentFilesOnPackageChange is FileComparison's static member, not one of this step:
    // a script that sets it changes it for every comparison, not for a single object.
    // FilterGuideAssetList and GetFileListSize also belong to FileComparison. The first passes
    // this step on as the object that patches see, while the second has no use for the step.
    classes.Add<F, P>("ProcessHotfixCompareFile")
        .StaticField("deleteRedundentFilesOnPackageChange", &FileComparison::deleteRedundentFilesOnPackageChange)
        .Property("packageDic", &F::packageDic)
        .Property("patchDic", &F::patchDic)
        .Method("StartDownload", &F::StartDownload)
        .Method("DownloadPatch", &F::DownloadPatch)
        .Method("DownloadFail", &F::DownloadFail)
        .Method("DownLoadAndPlay", &F::DownLoadAndPlay)
        .Method("WriteDownInfos", &F::WriteDownInfos)
        .Method("GetPatchSizeByPath", &F::GetPatchSizeByPath)
        .Method("GetPatchHashByPath", &F::GetPatchHashByPath)
        .Method("GetResJABPath", &F::GetResJABPath)
        .Method(
            "FilterGuideAssetList",
            +[](F& self, const std::vector<String>& keys) { return FileComparison::FilterGuideAssetList(keys, &self); })
        .Method(
            "GetFileListSize", +[](F&, const VO_hotfixDesc* patchDesc, const VO_hotfixDesc* packageDesc) {
                return FileComparison::GetFileListSize(patchDesc, packageDesc);
            });
}

// Has no data of its own. It gives the script name a type, and the text it offers is worked out by
// the current DownloadModel.
struct DownloadView {};  // shows the model, for scripts

void DescribeDownloadModel(ClassRegistry& classes) {
    using M = DownloadModel;
    ClassBuilder<M> model = classes.Add<M>("DownloadModel");
    AddStateField<M::Get, &M::UseModel>(model, "UseModel");
    AddStateField<M::Get, &M::Progress>(model, "Progress");
    AddStateField<M::Get, &M::TotalFileSize>(model, "TotalFileSize");
    AddStateField<M::Get, &M::DownloadedFileSize>(model, "DownloadedFileSize");
    AddStateField<M::Get, &M::TotalFileCount>(model, "TotalFileCount");
    AddStateField<M::Get, &M::DownloadedFileCount>(model, "DownloadedFileCount");
    AddStateField<M::Get, &M::DownloadSpeed>(model, "DownloadSpeed");
    // State goes out as a plain number without a setter, so renumbering the C++ enumeration would
    // change what scripts compare against. The functions are wrapped in lambdas because they
    // belong to an object: M::Get() has to be called at each use, as in AddStateField, and not
    // once at registration.
    model
        .StaticProperty(
            "State", +[] { return static_cast<std::int32_t>(M::Get().State); })
        .Static(
            "IsDownloadFinish", +[] { return M::Get().IsDownloadFinish(); })
        .Static(
            "Reset", +[] { M::Get().Reset(); });
    classes.Add<DownloadView>("DownloadView")
        .Static(
            "GetDownloadStateTextType1", +[] { return M::Get().GetDownloadStateTextType1(); });
}

void DescribeBackgroundDownloads(ClassRegistry& classes) {
    DescribeDownloadModel(classes);
    // Static members are tied by address, unlike the model's fields above. They aren't part of an
    // object that a new engine run replaces, so a value set by a script stays until something sets
    // it again.
    classes.Add<BackgroundDownloadSetting>("BackgroundDownloadSetting")
        .StaticField("MinSupportIPhoneDevice", &BackgroundDownloadSetting::MinSupportIPhoneDevice)
        .StaticField("MinSupportIPadDevice", &BackgroundDownloadSetting::MinSupportIPadDevice);
    classes.Add<BackgroundDownloadHelper>("BackgroundDownloadHelper")
        .Static("IsLowerThanMinSupportAppleDevice", BackgroundDownloadHelper::IsLowerThanMinSupportAppleDevice);
    classes.Add<DownloadHelper>("DownloadHelper")
        .Static("DeleteTempFolder", DownloadHelper::DeleteTempFolder)
        .Static("ReportDownloadFail", DownloadHelper::ReportDownloadFail)
        .Static("ReportDownloadLog", DownloadHelper::ReportDownloadLog)
        .Static("Log", DownloadHelper::Log);
    classes.Add<DownloadSetting>("DownloadSetting")
        .StaticField("IsEnableLog", &DownloadSetting::IsEnableLog)
        .StaticField("IsReportLog", &DownloadSetting::IsReportLog)
        .StaticField("DownloadStateTipTextPattern", &DownloadSetting::DownloadStateTipTextPattern)
        .Static("IsUseBackgroundDownload", DownloadSetting::IsUseBackgroundDownload);

    using M = BackgroundDownloadManager;
    // CheckLocalResExists is a function of BackgroundDownloadInfo, but scripts find it under the
    // manager's name, next to the two checks that take an info.
    classes.Add<M, engine::Behaviour>("BackgroundDownloadManager")
        .StaticProperty("Instance", M::Instance)
        .StaticField("DownloadModelUpdateInterval", &M::DownloadModelUpdateInterval)
        .Static("LogDownloadedFiles", M::LogDownloadedFiles)
        .Static("StringDownloadInfo", M::StringDownloadInfo)
        .Static("CheckLocalResExists", BackgroundDownloadInfo::CheckLocalResExists)
        .Static("CheckLocalResExistInDownloadPathWithInfo", M::CheckLocalResExistInDownloadPathWithInfo)
        .Static("CheckLocalResExistInSavePathWithInfo", M::CheckLocalResExistInSavePathWithInfo)
        .Method("InitDownloadTargets", &M::InitDownloadTargets)
        .Method("StartDownload", &M::StartDownload)
        .Method("StopThreadDownload", &M::StopThreadDownload)
        .Method("CheckNetworkReachable", &M::CheckNetworkReachable)
        .Method("IsDownloadFinish", &M::IsDownloadFinish)
        .Method("GetDownloadedSize", &M::GetDownloadedSize)
        .Method("GetDownloadedProgress", &M::GetDownloadedProgress)
        .Method("GetUnfinishedPackageResNum", &M::GetUnfinishedPackageResNum)
        .Method("GetDownloadingPackageResCount", &M::GetDownloadingPackageResCount)
        .Method("StringUnfinishedPackageRes", &M::StringUnfinishedPackageRes);
    // No members are listed, so scripts can name the type and get only what its Behaviour base
    // offers.
    classes.Add<SingleFileDownload, engine::Behaviour>("SingleFileDownload");
}

}  // namespace

void DescribeHotUpdate(ClassRegistry& classes) {
    classes.Add<HotfixTipsHelper>("HotfixTipsHelper")
        .StaticField("EnableTip", &HotfixTipsHelper::EnableTip)
        .Static("GetTipText", HotfixTipsHelper::GetTipText)
        .Static("Tips", HotfixTipsHelper::Tips)
        .Static("OnlyConformTips", HotfixTipsHelper::OnlyConformTips)
        .Static("TipNetworkNotReachable", HotfixTipsHelper::TipNetworkNotReachable);
    // Has to stay ahead of the helpers: BackgroundDownloadManager, SingleFileDownload and, further
    // down, HotfixView name engine::Behaviour as their base.
    classes.Include(engine::DescribeEngine);
    DescribeDownloadWhilePlaying(classes);
    DescribeBackgroundDownloads(classes);
    DescribeProcesses(classes);

    classes.Add<Tool>("Tool")
        .Static("CheckVersion", Tool::CheckVersion)
        .Static("IsUpdateClient", Tool::IsUpdateClient)
        .Static("CheckNetwork", Tool::CheckNetwork);
    using C = HotfixController;
    // UpdateProcess returns this in an optional, which is empty while no step is current.
    // `percent` is only filled in for a step that shows a bar.
    classes.Add<C::Progress>("HotfixController.Progress")
        .Field("info", &C::Progress::info)
        .Field("percent", &C::Progress::percent);
    // GetText and SetModel take a text's index as an integer, so scripts need no StartText. The
    // conversion accepts numbers that have no enumerator, and GetText answers those outside its
    // list with a placeholder. The fields are the controller's own: a script that edits
    // toDeleteList changes which files DeleteStaleFiles goes through.
    classes.Add<C>("HotfixController")
        .StaticProperty("Instance", C::Instance)
        .Field("isResetApp", &C::isResetApp)
        .Field("toDeleteList", &C::toDeleteList)
        .Field("shortVideoList", &C::shortVideoList)
        .Field("videoList", &C::videoList)
        .Field("hotfixView", &C::hotfixView)
        .Field("tipsView", &C::tipsView)
        .Method(
            "GetText", +[](C& self, std::int32_t index) { return self.GetText(StartText{index}); })
        .Method(
            "SetModel", +[](C& self, std::int32_t textIndex,
                            const std::string& suffix) { self.SetModel(StartText{textIndex}, suffix); })
        .Method("UpdateProcess", &C::UpdateProcess)
        .Method("Execute", &C::Execute)
        .Method("Update", &C::Update)
        .Method("ProcessFail", &C::ProcessFail)
        .Method("RefreshVersionInfo", &C::RefreshVersionInfo);

    using V = HotfixView;
    // The string is what scripts ask for and the pointer next to it is the C++ member, so a member
    // can be renamed in C++ as long as its string, odd spelling included, stays as it is.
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
