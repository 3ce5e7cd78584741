#pragma once

#include <cstddef>
#include <vector>

#include "data/files/xml.h"

namespace rail {

// The form in which `FactoryLanguagePack` reads the translations of the tables' texts. In the XML form, an element for
// each table has one for each text, which is named like its column: <name zh="铜币">Coin</name>
// Throws one exception that lists all mistakes.
std::vector<std::byte> CompileTranslatedTexts(const XmlSource& texts);

}  // namespace rail
