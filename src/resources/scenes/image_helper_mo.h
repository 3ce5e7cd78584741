#pragma once

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"
#include "engine/ui/image.h"

namespace rail {

// Takes the white out of the picture on the same object, for all who show that texture.
class ImageHelperMO final : public engine::Behaviour {
public:
    Ref<engine::Image> image;

protected:
    void Start() override;
};

}  // namespace rail
