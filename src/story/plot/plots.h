#pragma once

#include "data/framework/product.h"

namespace rail {
class PlotSetMaskAndBgCA;
class PlotTextCA;
}  // namespace rail

// The products of plot commands. They have no behaviour, since Lua plays the commands from their records.
namespace rail::story {

class PlotBase : public Product {};
class PlotText : public ProductOf<PlotTextCA, PlotBase> {};
class PlotSetMaskAndBg : public ProductOf<PlotSetMaskAndBgCA> {};

}  // namespace rail::story
