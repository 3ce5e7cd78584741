#pragma once

#include <string>
#include <string_view>

namespace rail {

// String operations on paths separated by "/". None touches the disk; a returned view points into the argument.
std::string_view FileNameOf(std::string_view path);        // "a/b.tar.gz" -> "b.tar.gz"
std::string_view StemOf(std::string_view path);            // "a/b.tar.gz" -> "b.tar"
std::string_view ExtensionOf(std::string_view path);       // "a/b.tar.gz" -> ".gz", "a.x/b" -> ""
std::string_view WithoutExtension(std::string_view path);  // "a/b.tar.gz" -> "a/b.tar"
std::string_view DirectoryOf(std::string_view path);       // "a/b.tar.gz" -> "a", "b" -> ""

std::string WithSlashes(std::string path);
std::string WithBackslashes(std::string path);

}  // namespace rail
