#pragma once

#include "base/object/ref.h"
#include "base/text/string.h"
#include "engine/scene/behaviour.h"
#include "engine/ui/image.h"

namespace rail {

// The scene "Error". It shows the first pending report, and its button uploads the reports and quits.
class ErrorScene final : public engine::Behaviour {
public:
    Ref<engine::RawImage> qrImage;  // shows the report's QR code

protected:
    void Start() override;

private:
    void Update() override;

    String _text;
};

}  // namespace rail
