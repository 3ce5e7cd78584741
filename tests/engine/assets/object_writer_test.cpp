/*
 * Writes an animation clip as JSON, reads that text into a fresh clip and compares the two, using
 * values that are hard to carry through text. A material that refers to a texture is then expected
 * to be refused.
 */
#include "engine/assets/object_writer.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/text/json_reader.h"
#include "engine/animation/animation_clip.h"
#include "engine/assets/object_reader.h"
#include "engine/describe.h"
#include "engine/render/material.h"
#include "engine/render/texture_2d.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

TEST(ObjectWriter, WritesWhatTheReaderReads) {
    const HeadlessApp app;
    ClassRegistry::Get().Include(DescribeEngine);
    AnimationClip clip;
    clip.name = "say \"ah\"";
    clip.loop = true;
    // 1e-9f must come back to the last bit, and negative infinity has no JSON number, so the
    // writer and the reader must agree on a form for it.
    clip.SetCurve("door/wing", &ClassIn(slotOf<Transform>), "localPosition.x",
                  AnimationCurve({{.time = 0, .value = -1}, {.time = 0.1f, .value = 1e-9f, .inTangent = -HUGE_VALF}}));
    clip.events = {{.time = 0.05f, .method = "Hear", .text = "creak"}};

    AnimationClip read;
    ObjectReader("clip", {}).Fill(read, ReadJson(WriteObject(clip)));
    EXPECT_EQ(read.name, clip.name);
    EXPECT_TRUE(read.loop);
    ASSERT_EQ(read.tracks.size(), 1u);
    // The type is a pointer, so the text must lead back to the same Class object.
    EXPECT_EQ(read.tracks[0].type, clip.tracks[0].type);
    EXPECT_EQ(read.tracks[0].curve.Keys()[1].value, 1e-9f);
    EXPECT_EQ(read.tracks[0].curve.Keys()[1].inTangent, -HUGE_VALF);
    EXPECT_EQ(read.events[0].text, "creak");

    Material picture;
    picture.SetMainTexture(Texture2D::White());
    EXPECT_THROW(WriteObject(picture), InvalidOperationException) << "the texture is a file of its own";
}

}  // namespace
}  // namespace rail::engine
