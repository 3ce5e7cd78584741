#pragma once

#include <memory>

#include "ui/localisation/resource_update.h"

namespace rail::engine {
class Behaviour;
}

namespace rail::online {

// Another hot update, during the game, which fetches the files of a newly chosen language.
std::unique_ptr<ui::ResourceUpdate> CreateLanguageDownload(engine::Behaviour& host);

}  // namespace rail::online
