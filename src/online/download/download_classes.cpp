/*
 * Registers the download types in the class registry, tying text names to C++ members. One entry
 * point first includes the framework's descriptions, then adds the states and data records, the
 * hotfix descriptions, and last the manager and the resumable downloader. The text names are what
 * a lookup sees, so they must stay the same even when a C++ member is renamed. Progress values are
 * registered as getters and read from the live objects.
 */
#include "online/download/download_classes.h"

#include "engine/lua/routine.h"
#include "framework/data/describe_record.h"
#include "framework/describe.h"
#include "online/download/download_desc.h"
#include "online/download/download_info.h"
#include "online/download/download_manager.h"
#include "online/download/download_speed.h"
#include "online/download/hotfix_desc.h"
#include "online/download/resumable_download.h"

namespace rail::online {

namespace {

// Ties each state's text name to its enumerator. A state added to the enumeration has to be added
// here as well, or it has no registered name. Inside this function Exception means the state and
// not the error class, because using enum brings the enumerators into the local scope.
void DescribeDownloadStates(ClassRegistry& classes) {
    using enum DownloadState;
    // The full dotted name identifies the enumeration in the registry and needn't match the C++
    // namespace.
    classes.AddEnumeration<DownloadState>("ZR.Core.Network.Download.Protocol.Control.DownloadState",
                                          {
                                              {"None", None},
                                              {"Ok", Ok},
                                              {"Canceled", Canceled},
                                              {"Interrupted", Interrupted},
                                              {"Failed", Failed},
                                              {"Exception", Exception},
                                              {"WebException", WebException},
                                              {"FileSizeNotMatch", FileSizeNotMatch},
                                              {"CheckCodeNotMatch", CheckCodeNotMatch},
                                              {"DecompressedFailed", DecompressedFailed},
                                              {"MoveFileFailed", MoveFileFailed},
                                              {"InvalidWriteBuffers", InvalidWriteBuffers},
                                              {"CopyBufferFailed", CopyBufferFailed},
                                              {"DownloadFileWriteFailed", DownloadFileWriteFailed},
                                              {"NetworkErr", NetworkErr},
                                              {"NetworkConnectTimeout", NetworkConnectTimeout},
                                              {"NetworkConnectFailed", NetworkConnectFailed},
                                              {"AllRetryFail", AllRetryFail},
                                              {"Partial", Partial},
                                              {"DownloadStreamTimeout", DownloadStreamTimeout},
                                          });
}

// Describes the data types through DescribeRecord instead of adding them as plain classes. Several
// registered names differ from the members in case, such as FileName for fileName and IsPackage's
// neighbour IsSmallFileTag for isSmallFileTag, so copy names with care.
void DescribeDownloadRecords(ClassRegistry& classes) {
    using D = DownloadInfo;
    // The place of a field in this chain matters. Those before .members go through the record's
    // own builder, while Id and what follows are added to its member list, so moving a line across
    // that point changes how the field is described. Properties with two functions can be read and
    // set; those with one, such as AllDownloaded and TotalSize, can only be read.
    DescribeRecord<D>(classes, "ZR.Core.Network.Download.Data.DownloadInfo")
        .Field("url", &D::url)
        .Field("FileName", &D::fileName)
        .Field("version", &D::version)
        .Field("downloadPath", &D::downloadPath)
        .Field("savePath", &D::savePath)
        .Field("size", &D::size)
        .Field("crcCheckCode", &D::crcCheckCode)
        .Field("md5CheckCode", &D::md5CheckCode)
        .members.Field("Id", &D::Id)
        .Field("Decompression", &D::decompression)
        .Field("OriginPackUrl", &D::OriginPackUrl)
        .Field("IsPackage", &D::IsPackage)
        .Field("IsSmallFileTag", &D::isSmallFileTag)
        .Field("IsMergeFileTag", &D::isMergeFileTag)
        .Property("Downloading", &D::Downloading, &D::SetDownloading)
        .Property("Downloaded", &D::Downloaded, &D::SetDownloaded)
        .Property("AllDownloaded", &D::AllDownloaded)
        .Property("CostTime", &D::CostTime, &D::SetCostTime)
        .Property("TotalCount", &D::TotalCount)
        .Property("TotalSize", &D::TotalSize)
        .Property("DownloadedCount", &D::DownloadedCount)
        .Property("DownloadedSize", &D::DownloadedSize);
    // isOwn is given for no alone; the other fields take the default options.
    DescribeRecord<DownloadSpeedUnit>(classes, "ZR.Core.Network.Download.Data.DownloadSpeedUnit")
        .Field("no", &DownloadSpeedUnit::no, {.isOwn = true})
        .Field("key", &DownloadSpeedUnit::key)
        .Field("size", &DownloadSpeedUnit::size)
        .Field("timeTicks", &DownloadSpeedUnit::timeTicks);
    DescribeRecord<DownloadFileDesc>(classes, "ZR.Core.Network.Download.Data.DownloadFileDesc")
        .Field("path", &DownloadFileDesc::path)
        .Field("crc", &DownloadFileDesc::crc)
        .Field("size", &DownloadFileDesc::size);
    DescribeRecord<DownloadDesc>(classes, "ZR.Core.Network.Download.Data.DownloadDesc")
        .Field("dateTxt", &DownloadDesc::dateTxt)
        .Field("author", &DownloadDesc::author)
        .Field("patchVer", &DownloadDesc::patchVer)
        .Field("originVer", &DownloadDesc::originVer)
        .Field("descVer", &DownloadDesc::descVer)
        .Field("totalSize", &DownloadDesc::totalSize)
        .Field("crc", &DownloadDesc::crc)
        .Field("totalCount", &DownloadDesc::totalCount)
        .Field("list", &DownloadDesc::list);
}

}  // namespace

// The module's entry point. The helpers above cover the states and records, and the remaining
// classes are added directly.
void DescribeDownloads(ClassRegistry& classes) {
    // Requested ahead of the classes below, which are described with the framework's helpers.
    classes.Include(DescribeFramework);
    DescribeDownloadStates(classes);
    DescribeDownloadRecords(classes);

    // Added as a plain class, without the record builder used for DownloadFileDesc, although the
    // three fields have the same names.
    classes.Add<VO_hotfixDescFileInfo>("VO_hotfixDescFileInfo")
        .Field("path", &VO_hotfixDescFileInfo::path)
        .Field("crc", &VO_hotfixDescFileInfo::crc)
        .Field("size", &VO_hotfixDescFileInfo::size);
    // files and jabItemInfoDic are ordinary fields. The date, the versions, overrideDic and
    // compressedJabNames are registered as read-only, so they can be read through the registry but
    // not assigned.
    classes.Add<VO_hotfixDesc>("VO_hotfixDesc")
        .Field("files", &VO_hotfixDesc::files)
        .Field("jabItemInfoDic", &VO_hotfixDesc::jabItemInfoDic)
        .ReadOnlyField("date", &VO_hotfixDesc::date)
        .ReadOnlyField("patchVersion", &VO_hotfixDesc::patchVersion)
        .ReadOnlyField("baseVersion", &VO_hotfixDesc::baseVersion)
        .ReadOnlyField("overrideDic", &VO_hotfixDesc::overrideDic)
        .ReadOnlyField("compressedJabNames", &VO_hotfixDesc::compressedJabNames);

    using M = DownloadManager;
    // The instance is found through a getter, so it can't be replaced from outside. The four
    // counters call Totals again on each read, so reading DownloadedCount and then TotalCount
    // takes two separate totals, which may differ while downloads are running. The plus sign
    // before each lambda turns it into a plain function pointer.
    classes.Add<M>("DownloadManager")
        .StaticProperty("_instance", M::FindInstance)
        .Property("Executing", &M::Executing)
        .Property(
            "DownloadedCount", +[](const M& self) { return self.Totals().DownloadedCount; })
        .Property(
            "TotalCount", +[](const M& self) { return self.Totals().TotalCount; })
        .Property(
            "DownloadedSize", +[](const M& self) { return self.Totals().DownloadedSize; })
        .Property(
            "TotalSize", +[](const M& self) { return self.Totals().TotalSize; })
        .Property("AllSucceeded", &M::AllSucceeded)
        .Method("ThreaderMaxNun", &M::ThreaderMaxNun)
        .Method("RunningChildThreaderCount", &M::RunningChildThreaderCount)
        .Method("NotifyResume", &M::NotifyResume)
        .Method("Cancel", &M::Cancel);

    using R = MultiThreadAndContinueDowload;
    // threadMaxCount is registered by its address, as a field, while the progress values and the
    // error have only getters. The misspelt names are the registered ones, and a lookup must use
    // them exactly as they stand.
    classes.Add<R>("MultiThreadAndContinueDowload")
        .StaticField("threadMaxCount", &R::threadMaxCount)
        .StaticProperty("currentDowloadedSize", R::currentDowloadedSize)
        .StaticProperty("totalSize", R::totalSize)
        .StaticProperty("isDownloadFinish", R::isDownloadFinish)
        .StaticProperty("error", R::error)
        .Static("DowloadRes", R::DowloadRes)
        .Static("Destory", R::Destory)
        .Static("GetMD5Value", R::GetMD5Value)
        .Static("DownloadFile",
                +[](const std::string& url, const R::TextCallback& onSuccess, const R::TextCallback& onFailure) {
                    // DownloadFile gives a routine, which is wrapped in a shared object and handed
                    // to the caller. The two nulls after the lambda are defaults for the
                    // callbacks, so a call may pass the url alone.
                    return MakeShared<engine::PendingRoutine>(R::DownloadFile(url, onSuccess, onFailure));
                },
                {nullptr, nullptr});
}

}  // namespace rail::online
