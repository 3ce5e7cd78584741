/*
 * Converts the colour texts of a road message into numbers. Each text first gets plain commas and
 * is then split by ReadCommaList. Effect tints and the far water colour are divided by 255, while
 * the sky, equator and ground colours are kept as written. The base class is initialized last.
 */
#include <string>

#include "data/framework/comma_list.h"
#include "records/road_effect_fvo.h"
#include "records/train_road_msg_ca.h"

namespace rail {

// Hand-edited tables may contain full-width Chinese commas.
static std::string WithPlainCommas(std::string_view text) {
    constexpr std::string_view comma = "，";
    std::string plain(text);
    // The step past the new comma keeps the search from starting over.
    for (std::size_t at = 0; (at = plain.find(comma, at)) != std::string::npos; ++at)
        plain.replace(at, comma.size(), ",");
    return plain;
}

static void ReadTint(RoadEffectFVO& effect) {
    float red = 0, green = 0, blue = 0;
    ReadCommaList(WithPlainCommas(effect.colorStr), {&red, &green, &blue});
    effect.R = red / 255;
    effect.G = green / 255;
    effect.B = blue / 255;
    // An alpha that doesn't parse leaves A as it was; 51 gives 0.2.
    if (const auto alpha = TryParse<float>(effect.alphaStr)) effect.A = *alpha / 255;
}

void TrainRoadMsgCA::Init() {
    for (std::size_t i = 0; i < effectList.size(); ++i) {
        ReadTint(static_cast<RoadEffectFVO&>(*effectList.Items()->Item(i)));
    }
    ReadCommaList(WithPlainCommas(skyColorStr), {&SkyColor_R, &SkyColor_G, &SkyColor_B});
    ReadCommaList(WithPlainCommas(equatorColorStr), {&EquatorColor_R, &EquatorColor_G, &EquatorColor_B});
    ReadCommaList(WithPlainCommas(groundColorStr), {&GroundColor_R, &GroundColor_G, &GroundColor_B});

    std::int32_t red = 0, green = 0, blue = 0;
    ReadCommaList(WithPlainCommas(waterColorFarStr), {&red, &green, &blue});
    waterColorFar_R = static_cast<float>(red) / 255;
    waterColorFar_G = static_cast<float>(green) / 255;
    waterColorFar_B = static_cast<float>(blue) / 255;
    CABase::Init();
}

}  // namespace rail
