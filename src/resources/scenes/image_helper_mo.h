#pragma once

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"
#include "engine/ui/image.h"

namespace rail {

// Removes white from its object's image. This modifies the shared texture.
class ImageHelperMO final : public engine::Behaviour {
public:
    Ref<engine::Image> image;

protected:
    void Start() override;
};

}  // namespace rail
