/*
 * Fills a class registry with the engine's classes by handing it one describing function for each
 * engine folder. The functions are passed by name and not called here, so the registry is what
 * runs them. The order of the calls matters: a folder whose classes derive from another folder's
 * classes must come after it, and a new folder needs a line at the right place.
 */
#include "engine/describe.h"

#include "base/registry/class_registry.h"
#include "engine/animation/animation_classes.h"
#include "engine/assets/assets_classes.h"
#include "engine/input/input_classes.h"
#include "engine/log/log_classes.h"
#include "engine/math/math_classes.h"
#include "engine/media/media_classes.h"
#include "engine/net/net_classes.h"
#include "engine/particles/particle_classes.h"
#include "engine/physics/physics_classes.h"
#include "engine/platform/platform_classes.h"
#include "engine/render/render_classes.h"
#include "engine/scene/scene_classes.h"
#include "engine/skeleton/skeleton_classes.h"
#include "engine/spline/spline_classes.h"
#include "engine/time/time_classes.h"
#include "engine/tween/tween_classes.h"
#include "engine/ui/ui_classes.h"

namespace rail::engine {

// In folder order, so that base classes come first.
void DescribeEngine(ClassRegistry& classes) {
    classes.Include(DescribeLog);
    classes.Include(DescribeMath);
    classes.Include(DescribeTime);
    classes.Include(DescribeScene);
    classes.Include(DescribeAssets);
    // The input classes have members of type Vector2 and Quaternion, which come from the math
    // folder above.
    classes.Include(DescribeInput);
    classes.Include(DescribeTween);
    classes.Include(DescribeRender);
    classes.Include(DescribeParticles);
    classes.Include(DescribePhysics);
    classes.Include(DescribeSplines);
    classes.Include(DescribeSkeleton);
    classes.Include(DescribeAnimation);
    classes.Include(DescribeMedia);
    classes.Include(DescribeUi);
    classes.Include(DescribePlatform);
    classes.Include(DescribeNet);
}

}  // namespace rail::engine
