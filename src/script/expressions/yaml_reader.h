#pragma once

#include "script/expressions/code_reader.h"

namespace rail::as3r {

// Tokenizes YAML-like text; it builds no tree. A ",", "-" or ":" takes the blank after it into its atom, "#" starts a
// comment, and strings have no escapes. With `ignoreSpaces` a blank ends no atom, so keys with blanks stay whole.
class SimpleUnityYAMLReader : public SimpleECMACodeReader {
public:
    explicit SimpleUnityYAMLReader(const SimpleECMACodeReaderOptions& options = {});

    void load(const String& text) override;  // throws `Error` for a leading blank with `ignoreSpaces`

private:
    std::size_t ReadYamlAt(std::size_t position);  // these return where to go on
    std::size_t ReadYamlMark(std::size_t position);
};

}  // namespace rail::as3r
