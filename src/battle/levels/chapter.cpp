/*
 * Builds the JSON a chapter's panel opens with: id 3 gives {"chapterId":3}, and an argument of 1
 * adds "startNew":"1" before the closing brace.
 */
#include "battle/levels/chapter.h"

#include "base/text/format.h"
#include "base/text/json_writer.h"
#include "base/value/conversion.h"
#include "records/chapter_ca.h"

namespace rail::battle {

std::string Chapter::PanelParameter(const Value& args) const {
    std::string json = Format(R"({{"chapterId":{0})", ca().id);
    if (!args.IsNull()) AppendJsonString(json += R"(, "startNew":)", TextOf(args));
    return json + '}';
}

}  // namespace rail::battle
