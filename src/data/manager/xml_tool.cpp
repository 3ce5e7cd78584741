#include "data/manager/xml_tool.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "data/manager/factory_data.h"

namespace rail {

std::string XMLTool::PathOf(std::string_view fileName) {
    // Where tables are written; what is packaged or patched has the binary form.
    return HotfixSetting::Instance().GetFilePathInEditor(FileType::XML, std::string(fileName) + ".xml", false);
}

void XMLTool::Save(std::string_view fileName, const FactoryData& data) {
    if (data.Xmldoc == nullptr) {
        throw InvalidOperationException(Format("{0} was read from its binary form and has no document", fileName));
    }
    Save(fileName, *data.Xmldoc);
}

void XMLTool::Save(std::string_view fileName, const XmlDocument& doc) { FileTool::Write(PathOf(fileName), doc.Text()); }

}  // namespace rail
