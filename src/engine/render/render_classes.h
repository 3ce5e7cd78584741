#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeRender(ClassRegistry& classes);
void DescribeLights(ClassRegistry& classes);
void DescribePictures(ClassRegistry& classes);  // textures, materials, meshes, post-processing

}  // namespace rail::engine
