/*
 * Registers the web request class and its two enumerations with the class registry, under names
 * with the prefix Engine. Each entry of the class ties a public name to a member function of
 * WebRequest.
 */
#include "engine/net/net_classes.h"

#include "base/registry/class_builder.h"
#include "engine/net/web_request.h"

namespace rail::engine {

void DescribeNet(ClassRegistry& classes) {
    classes.AddEnumeration<WebMethod>("Engine.WebMethod",
                                      {{"Get", WebMethod::Get}, {"Head", WebMethod::Head}, {"Post", WebMethod::Post}});
    classes.AddEnumeration<FileMode>("Engine.FileMode",
                                     {{"Replace", FileMode::Replace}, {"Continue", FileMode::Continue}});
    // The texts in braces name values of the enumerations registered above, Get for the method and
    // Replace for the file mode. Public names are separate from the C++ ones: GetResponseHeader
    // leads to ResponseHeader, so renaming a C++ method needn't change them.
    classes.Add<WebRequest>("Engine.WebRequest")
        .Constructor<std::string_view, WebMethod>({"Get"})
        .Method("SetHeader", &WebRequest::SetHeader)
        .Method("SetTimeout", &WebRequest::SetTimeout)
        .Method("SetBody", &WebRequest::SetBody)
        .Method("SaveTo", &WebRequest::SaveTo, {"Replace"})
        .Method("Send", &WebRequest::Send)
        .Method("Abort", &WebRequest::Abort)
        .Method("GetResponseHeader", &WebRequest::ResponseHeader)
        .Property("isDone", &WebRequest::IsDone)
        .Property("progress", &WebRequest::Progress)
        .Property("downloadedBytes", &WebRequest::DownloadedBytes)
        .Property("isHttpError", &WebRequest::IsHttpError)
        .Property("isNetworkError", &WebRequest::IsNetworkError)
        .Property("error", &WebRequest::Error)
        .Property("responseCode", &WebRequest::ResponseCode)
        .Property("body", &WebRequest::Body);
}

}  // namespace rail::engine
