#pragma once

#include "data/files/xml.h"

namespace rail::home {

// For the table editor: measures the models in the row's "resList" and "baseResList", and writes their size in whole
// units to its "x", "y" and "z". The piece stands on its base, so the two heights add up.
void CountBoxSize(XmlElement row);

}  // namespace rail::home
