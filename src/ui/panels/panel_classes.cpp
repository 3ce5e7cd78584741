/*
 * Registers the panel classes, their managers and their helpers under the names that scripts use.
 * `DescribePanels` is the way in: it adds the utility classes, includes the descriptions of the
 * base components and the data, and then runs the three local functions on the same registry. The
 * strings are what scripts look up, so a C++ member can be renamed freely while its string has to
 * stay. Small lambdas adapt functions whose C++ signature doesn't suit a script.
 */
#include "ui/panels/panel_classes.h"

#include "data/describe_data.h"
#include "engine/lua/routine.h"
#include "engine/render/camera.h"
#include "engine/render/line_renderer.h"
#include "engine/render/material.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "ui/components/ui_base_classes.h"
#include "ui/components/ui_btn.h"
#include "ui/components/ui_list.h"
#include "ui/panels/loading_manager.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/panel_parts.h"
#include "ui/panels/script_generator.h"
#include "ui/panels/ui_manager.h"
#include "ui/panels/ui_prefab.h"
#include "ui/startup/tips_view.h"
#include "ui/startup/ui_user_agreement.h"
#include "ui/support/extension.h"
#include "ui/support/runtime_field.h"

namespace rail::ui {

namespace {

using engine::Transform;

// Scripts have one name for each kind of list.
constexpr const char* listTableBuilders[] = {
    "SetLuaParam_ScrollView",       "SetLuaParam_ScrollViewNew", "SetLuaParam_StaticScrollView",
    "SetLuaParam_CustomScrollView", "SetLuaParam_PageView",      "SetLuaParam_PageNewView",
};

// Describes the panel root. The result of `Add` is kept in a variable because the loops after the
// long chain register further names on the same class.
void DescribePanelBehaviour(ClassRegistry& classes) {
    using C = LuaBehaviour;
    auto panel = classes.Add<C, BetterBehaviour>("LuaBehaviour");
    // `Field` is used for the members that a template sets, and `Property` for the state that
    // changes at run time. A property with a getter alone, such as `pauseStatus` or `isActive`,
    // offers scripts no way to write it. The braces after a method hold defaults for its last
    // parameters: with `{nullptr, 1}`, `PlayAnim` can be called with just a name, and then has no
    // callback and speed 1. A member pointer doesn't carry the default arguments of its C++
    // declaration, so they are repeated here, and a change to one place must be made in the other.
    panel.Field("_luaScript", &C::_luaScript)
        .Field("IsHaveLua", &C::IsHaveLua)
        .Field("IsDisableUIOrder", &C::IsDisableUIOrder)
        .Field("applySafeArea", &C::applySafeArea)
        .Field("isCloseOtherPanel", &C::isCloseOtherPanel)
        .Field("isGoBack", &C::isGoBack)
        .Field("isTip", &C::isTip)
        .Field("isInQueue", &C::isInQueue)
        .Field("isGuidePanel", &C::isGuidePanel)
        .Field("isChild", &C::isChild)
        .Field("isAtBottom", &C::isAtBottom)
        .Field("initScaleTrans", &C::initScaleTrans)
        .Field("animatorControllerPath", &C::animatorControllerPath)
        .Property("url", GetField<&C::url>, SetField<&C::url>)
        .Property("isSpecial", GetField<&C::isSpecial>, SetField<&C::isSpecial>)
        .Property("IsGuide", GetField<&C::IsGuide>, SetField<&C::IsGuide>)
        .Property("callbackConfirm", GetField<&C::callbackConfirm>, SetField<&C::callbackConfirm>)
        .Property("callbackCancel", GetField<&C::callbackCancel>, SetField<&C::callbackCancel>)
        .Property("children", GetField<&C::children>, SetField<&C::children>)
        .Property("CurrOrder", GetField<&C::CurrOrder>, SetField<&C::CurrOrder>)
        .Property("pauseStatus", GetField<&C::pauseStatus>)
        .Property("IsPlayAnimator", GetField<&C::IsPlayAnimator>, SetField<&C::IsPlayAnimator>)
        .Property("IsSelectPlayAnimator", GetField<&C::IsSelectPlayAnimator>, SetField<&C::IsSelectPlayAnimator>)
        .Property("panelName", &C::panelName)
        .Property("isActive", &C::isActive)
        .Property("isHardGCKey", &C::isHardGCKey, &C::SetHardGCKey)
        .Method("HotFix", &C::HotFix)
        .Method("SetActive", &C::SetActive)
        .Method("Deserialize", &C::Deserialize, {nullptr})
        .Method("SerializeHistory", &C::SerializeHistory)
        .Method("Close", &C::Close, {false, false})
        .Method("CloseUI", &C::CloseUI, {false})
        .Method("Confirm", &C::Confirm)
        .Method("Cancel", &C::Cancel)
        .Method("RegChildPanel", &C::RegChildPanel)
        .Method("UnregChildPanel", &C::UnregChildPanel)
        .Method("SetAlpha", &C::SetAlpha)
        .Method("SetRaycastBlock", &C::SetRaycastBlock)
        .Method("StartC", &C::StartC)
        .Method("StopC", &C::StopC)
        .Method("SetLuaView", &C::SetLuaView, {nullptr, ""})
        .Method("SetTableToUIPrefab", &C::SetTableToUIPrefab)
        .Method("GetLuaViewFunction", &C::GetLuaViewFunction)
        .Method("GetLuaViewFunctionBase", &C::GetLuaViewFunctionBase)
        .Method("InitUIBase", &C::InitUIBase)
        .Method("LoadSplitGetLuaViewFunction", &C::LoadSplitGetLuaViewFunction)
        .Method("GetRes", &C::GetRes, {nullptr})
        .Method("LoadDefaultRes", &C::LoadDefaultRes)
        .Method("ReleaseRes", &C::ReleaseRes)
        .Method("TestResource", &C::TestResource)
        .Method(
            "GetChildGCKey",
            +[](C& root, UIBase& child) {
                // Called for its effect on the root. Anything it returns is dropped, and the
                // script gets the child back to use as the key in later calls.
                root.GetChildGCKey(child);
                return &child;  // scripts pass objects as keys
            })
        .Method("HasChildGCKey", &C::HasChildGCKey)
        .Method("ReleaseChildGCKey", &C::ReleaseChildGCKey)
        .Method("ReleaseGCKey", &C::ReleaseGCKey)
        .Static("ReleaseResSub", &C::ReleaseResSub)
        .Static("ClearLuaViewFunction", &C::ClearLuaViewFunction)
        .Static("Obsolete_ReleaseResSub", &C::Obsolete_ReleaseResSub)
        .Static("Obsolete_ClearLuaViewFunction", &C::Obsolete_ClearLuaViewFunction)
        .Method("SetCanvasOrder", &C::SetCanvasOrder)
        .Method("DFSOrder", &C::DFSOrder)
        .Method(
            "SetSplitPrefabOrder",
            +[](C& self, Transform* branch) {
                // `DFSOrder` takes a reference, so a null branch has to be caught here; the call
                // then does nothing. As `DFSOrder` leaves out its top node, a component on the
                // branch object itself keeps its order.
                if (branch != nullptr) self.DFSOrder(*branch);
            })
        .Method("SetAllGuideFunction", &C::SetAllGuideFunction)
        .Method("StopGuide", &C::StopGuide)
        .Method("PlayAnim", &C::PlayAnim, {nullptr, 1})
        .Method("PlayAnimOnce", &C::PlayAnimOnce, {nullptr})
        .Method("SelectPlayAnim", &C::SelectPlayAnim, {nullptr})
        .Method("PlayAnimCallBack", &C::PlayAnimCallBack)
        .Method("RefreshAnimator", &C::RefreshAnimator)
        .Method("SetEnableAnimator", &C::SetEnableAnimator)
        .Method(
            "GenerateLuaCode", +[](C& self) { GeneratePanelScripts(self.Owner()); });
    // Two script names lead to the same loader. The lambda takes the owner as a `LuaBehaviour`,
    // the type that scripts hold, and the call converts it to the `IPanelRoot` that `LoadResSub`
    // expects.
    for (const char* name : {"LoadResSub", "LoadSplitPrefabDefaultRes"})
        panel.Static(
            name, +[](Transform& top, C* owner) { C::LoadResSub(top, owner); });
    // All six names lead to the same `SetLuaParam`, which accepts any `UIList`. The name a script
    // picks therefore makes no difference at this point; a new kind of list needs only a new entry
    // in the array.
    for (const char* name : listTableBuilders) panel.Method(name, &C::SetLuaParam);
}

// Describes the two managers that scripts talk to: the one that opens and closes panels, and the
// one for the loading screen. Both offer `OpenLoading`, `CloseLoading` and `SetLoadingPercent`, so
// a change to the defaults of one should be compared with the other.
void DescribePanelManagers(ClassRegistry& classes) {
    using C = UIManager;
    // `CloseTip` has two overloads, and the casts pick one for each entry; without them the member
    // pointer would be ambiguous. `ApplySafeArea` and `ApplySafeAreaForVideo` are called on the
    // class in C++, but are registered as methods, so their lambdas take an instance and ignore
    // it. The getter of `UICamera` receives a const manager and casts that away to make the call.
    // `HomePage` is the script name of the member `_homePage`. With `{true, 1}`, `GoBack` can be
    // called without arguments.
    classes.Add<C, ManagerBase>("UIManager")
        .StaticField("WIP_SKIP_SETACTIVE_ON_UNLOADSCENE", &C::WIP_SKIP_SETACTIVE_ON_UNLOADSCENE)
        .StaticField("default_keepResOnClose", &C::default_keepResOnClose)
        .StaticField("persistantList", &C::persistantList)
        .Field("uiCanvas", &C::uiCanvas)
        .Field("prefabMap", &C::prefabMap)
        .Field("releaseResOnCloseDic", &C::releaseResOnCloseDic)
        .Field("panelNamesToDispose", &C::panelNamesToDispose)
        .Field("HomePage", &C::_homePage)
        .Property(
            "UICamera", +[](const C& self) { return const_cast<C&>(self).UICamera(); })
        .Method("Open", &C::Open, {nullptr, nullptr, nullptr, false, false})
        .Method("GoBack", &C::GoBack, {true, 1})
        .Method("GoHome", &C::GoHome)
        .Method("ClosePanel", &C::ClosePanel, {true, ""})
        .Method("CloseUI", &C::CloseUI)
        .Method("CloseAllOpenPanel", &C::CloseAllOpenPanel)
        .Method("ClearTip", &C::ClearTip)
        .Method("HandlePanelSortingOrder", &C::HandlePanelSortingOrder)
        .Method("IsInHistory", &C::IsInHistory)
        .Static("GetSafeArea", C::GetSafeArea)
        .Method("CloseTip", static_cast<void (C::*)()>(&C::CloseTip))
        .Method("CloseTip", static_cast<void (C::*)(String)>(&C::CloseTip))
        .Method("SetHistory", &C::SetHistory, {nullptr, nullptr, nullptr})
        .Method("IsPanelOpened", &C::IsPanelOpened)
        .Method("IsTipOpened", &C::IsTipOpened)
        .Method("GetPanel", &C::GetPanel)
        .Method("GetCurrentPanelURL", &C::GetCurrentPanelURL, {false})
        .Method("OpenSpecialUI", &C::OpenSpecialUI, {nullptr, nullptr, nullptr})
        .Method("CloseSpecialUI", &C::CloseSpecialUI)
        .Method("OpenNetMask", &C::OpenNetMask)
        .Method("CloseNetMask", &C::CloseNetMask)
        .Method("OpenNetWaiting", &C::OpenNetWaiting)
        .Method("CloseNetWaiting", &C::CloseNetWaiting)
        .Method("OpenLoading", &C::OpenLoading, {nullptr, nullptr, nullptr, nullptr})
        .Method("SetLoadingPercent", &C::SetLoadingPercent)
        .Method("CloseLoading", &C::CloseLoading, {nullptr})
        .Method("InstantiateNewUI", &C::InstantiateNewUI, {false})
        .Method("DestroyPrefab", &C::DestroyPrefab)
        .Method("AfterPanelFadeOut", &C::AfterPanelFadeOut)
        .Method("FlushDispose", &C::FlushDispose, {false, true})
        .Method("LoadSplitPrefab", &C::LoadSplitPrefab, {false})
        .Method(
            "ApplySafeArea", +[](C&, Transform& uiTrans) { C::ApplySafeArea(uiTrans); })
        .Method(
            "ApplySafeAreaForVideo", +[](C&, Transform& uiTrans) { C::ApplySafeAreaForVideo(uiTrans); })
        .Method("GetCanvas", &C::GetCanvas)
        .Method("ExecuteBlurEffect", &C::ExecuteBlurEffect, {nullptr})
        .Method("GetBlurWithRTMat", &C::GetBlurWithRTMat)
        .Method("SetCamera", &C::SetCamera, {nullptr})
        .Method("Pause", &C::Pause)
        .Method("OpenURL", &C::OpenURL)
        .Method("GetLuaErrorLog", &C::GetLuaErrorLog)
        .Method("SendLuaErrorLog", &C::SendLuaErrorLog)
        .Method("debugGG", &C::debugGG);

    using L = LoadingManager;
    // Both overloads of `SetLoadingPercent` share one script name: one takes a number, the other a
    // scene and a number. The casts select them, as for `CloseTip` above. The two loading flags
    // are registered as read-only, while the percentage, the text and the switches beside them can
    // be set by scripts.
    classes.Add<L, ManagerBase>("LoadingManager")
        .StaticProperty("DEFUALT_SCENE_INFO", &L::DEFUALT_SCENE_INFO)
        .StaticProperty("MAIN_SCENE_INFO", &L::MAIN_SCENE_INFO)
        .ReadOnlyField("isLoading", &L::isLoading)
        .ReadOnlyField("isLoadingInitAniFinish", &L::isLoadingInitAniFinish)
        .Field("loadingPercent", &L::loadingPercent)
        .Field("isShowPercentBar", &L::isShowPercentBar)
        .Field("loadingText", &L::loadingText)
        .Field("autoCloseLoading", &L::autoCloseLoading)
        .Method("OpenLoading", &L::OpenLoading, {nullptr, nullptr, nullptr, nullptr})
        .Method("CloseLoading", &L::CloseLoading, {nullptr})
        .Method("SetLoadingPercent", static_cast<void (L::*)(float)>(&L::SetLoadingPercent))
        .Method("SetLoadingPercent", static_cast<void (L::*)(SceneInfo&, float)>(&L::SetLoadingPercent))
        .Method("RemoveSceneInfo", &L::RemoveSceneInfo)
        .Method("Pause", &L::Pause);
}

// Describes the pieces that sit inside panels, along with a few classes that stand alone, such as
// the tips view.
void DescribePanelParts(ClassRegistry& classes) {
    // Kept in a variable for the loop below, which adds the list names. `SetViewTables` is also
    // what the panel calls when it hands a prefab its view table and handlers.
    auto prefab = classes.Add<UIPrefab, UIBase>("UIPrefab");
    prefab.Field("ResPath", &UIPrefab::ResPath)
        .Field("UseLuaTable", &UIPrefab::UseLuaTable)
        .Method("SetViewTables", &UIPrefab::SetViewTables)
        .Method("SetData", &UIPrefab::SetData)
        .Method("SetLuaData", &UIPrefab::SetLuaData)
        .Method("ReleaseLuaData", &UIPrefab::ReleaseLuaData)
        .Method("SetLuaView", &UIPrefab::SetLuaView, {nullptr})
        .Method("GetLuaViewFunction", &UIPrefab::GetLuaViewFunction);
    // A prefab answers to the same six list names as a panel, but through its own `SetLuaParam`.
    // Both loops read one array, so the two sets of names can't drift apart.
    for (const char* name : listTableBuilders) prefab.Method(name, &UIPrefab::SetLuaParam);
    // `SetCallBack` and `SetCanvasGroup` are also called by the panel just before it plays a state
    // on a part. A script that sets its own callback should do so after that, or the panel's
    // replaces it.
    classes.Add<UIAnimator, UIBase>("UIAnimator")
        .Method("SetCallBack", &UIAnimator::SetCallBack)
        .Method("SetCanvasGroup", &UIAnimator::SetCanvasGroup)
        .Method("SetAnimatorCallBack", &UIAnimator::SetAnimatorCallBack)
        .Method("SetRaycastLock", &UIAnimator::SetRaycastLock)
        .Method("SetRaycastUnLock", &UIAnimator::SetRaycastUnLock)
        .Method("SetDisEnableAnimator", &UIAnimator::SetDisEnableAnimator);
    // The point lists and `isEnter` have getters alone, so scripts can look at the stroke but not
    // assign it. `isEnable` has a setter as well.
    classes.Add<UIBrush, engine::Behaviour>("UIBrush")
        .Field("cam", &UIBrush::cam)
        .Field("render", &UIBrush::render)
        .Field("img", &UIBrush::img)
        .Field("btn_link", &UIBrush::btn_link)
        .Field("line", &UIBrush::line)
        .Field("curve", &UIBrush::curve)
        .Field("mat_src", &UIBrush::mat_src)
        .Field("color", &UIBrush::color)
        .Property("isEnter", GetField<&UIBrush::isEnter>)
        .Property("isEnable", GetField<&UIBrush::isEnable>, SetField<&UIBrush::isEnable>)
        .Property("showPoints", GetField<&UIBrush::showPoints>)
        .Property("allPoints", GetField<&UIBrush::allPoints>)
        .Method("EndDraw", &UIBrush::EndDraw);
    classes.Add<GeneralUIReplace, engine::Behaviour>("GeneralUIReplace")
        .Field("replaceCaId", &GeneralUIReplace::replaceCaId)
        .Field("isOnce", &GeneralUIReplace::isOnce);
    // Registered without a base class, since its one entry is static and needs no instance.
    classes.Add<UIBaseUtils>("UIBaseUtils").Static("RefreshUiImageDefaultRes", UIBaseUtils::RefreshUiImageDefaultRes);

    // No members of its own are registered; scripts get the type with what its base offers.
    classes.Add<UIUserAgreement, engine::Behaviour>("UIUserAgreement");
    // The defaults cover the trailing parameters, the callbacks among them as null. `Tips` has
    // four that may be left out, `OnlyConfirmTips` two and `DownloadingTips` three.
    classes.Add<TipsView, engine::Behaviour>("TipsView")
        .Method("Tips", &TipsView::Tips, {nullptr, nullptr, false, false})
        .Method("OnlyConfirmTips", &TipsView::OnlyConfirmTips, {nullptr, false})
        .Method("DownloadingTips", &TipsView::DownloadingTips, {nullptr, nullptr, false});
}

}  // namespace

// The one function here that other code can call; the helpers above are local to this source. A
// new panel class has to be added in one of them or directly below, or scripts won't find it by
// name.
void DescribePanels(ClassRegistry& classes) {
    classes.Add<Extension>("Extension")
        .Static("CustomStartsWith", Extension::CustomStartsWith)
        .Static("CustomEndsWith", Extension::CustomEndsWith)
        .Static("IsNull", Extension::IsNull)
        .Static(
            "FindChild", +[](Transform& child) {
                // The C++ function fills a vector that it is given, which doesn't suit a script,
                // so the lambda owns the vector and returns it. If nothing is added, the script
                // gets an empty list. The entries are plain pointers and don't keep the objects
                // alive.
                std::vector<Transform*> found;
                Extension::FindChild(child, found);
                return found;
            });
    classes.Add<FileUtility>("FileUtility")
        .Static("CheckDirectory", FileUtility::CheckDirectory)
        .Static("ReadAllText", FileUtility::ReadAllText);
    // The prefix and suffix tests are offered here as well as under `Extension`. Each entry points
    // to the function of its own class, so both have to be looked at when their behaviour changes.
    classes.Add<StringUtility>("StringUtility")
        .Static("GetCurrTransformCallBackName", StringUtility::GetCurrTransformCallBackName)
        .Static("Replace", StringUtility::Replace)
        .Static("CustomStartsWith", StringUtility::CustomStartsWith)
        .Static("CustomEndsWith", StringUtility::CustomEndsWith);
    // `Include` is given the describing function itself, while the local helpers below are called
    // directly with the registry.
    classes.Include(DescribeUIBase);
    classes.Include(DescribeData);
    DescribePanelBehaviour(classes);
    DescribePanelManagers(classes);
    DescribePanelParts(classes);
}

}  // namespace rail::ui
