#include "data/manager/xml_tool.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "data/manager/factory_data.h"

namespace rail {

XmlDocument XMLTool::Load(std::string_view fileName) {
    return Load(HotfixSetting::Instance().GetFilePathInEditor(FileType::XML, ""), fileName);
}

XmlDocument XMLTool::Load(std::string_view folderPath, std::string_view fileName) {
    const std::string path = Format("{0}{1}.xml", folderPath, fileName);
    const auto text = FileTool::Read(path);
    if (!text) throw Exception("there is no file " + path);
    return {*text, path};
}

void XMLTool::Save(std::string_view fileName, const XmlDocument& doc) {
    FileTool::Write(HotfixSetting::Instance().GetFilePath(FileType::XML, Format("{0}.xml", fileName)), doc.Text());
}

void XMLTool::Save(std::string_view fileName, const FactoryData& data) {
    if (data.Xmldoc == nullptr) {
        throw InvalidOperationException(
            Format("the table {0} has a binary form, which can't be saved as XML", fileName));
    }
    Save(fileName, *data.Xmldoc);
}

}  // namespace rail
