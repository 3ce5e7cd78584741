/*
 * Encodes tiny PNG and JPEG pictures in memory and feeds them to the decoder and to an asset
 * bundle. The first two tests check pixel positions and the rejection of damaged input. The last
 * writes a real bundle to a temporary folder and follows one picture through it, as a texture, as
 * a sprite and as the texture of a material.
 */
#include "engine/render/picture_file.h"

#include <gtest/gtest.h>
#include <jpeglib.h>

#include <cstdio>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/asset_formats.h"
#include "engine/describe.h"
#include "engine/render/material.h"
#include "engine/render/sprite.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

// 2 x 2 pixels: red, green above; blue, half transparent white below.
std::string SmallPng() {
    // SetPixels takes the bottom row first, so blue lands at (0, 0), half transparent white at (1,
    // 0), red at (0, 1) and green at (1, 1).
    Texture2D texture(2, 2);
    const Color pixels[] = {{0, 0, 1, 1}, {1, 1, 1, 0.5f}, {1, 0, 0, 1}, {0, 1, 0, 1}};
    texture.SetPixels(pixels);
    return EncodePng(texture);
}

// 8 x 16 pixels, white above and black below.
std::string SmallJpeg() {
    jpeg_compress_struct info{};
    jpeg_error_mgr errors{};
    info.err = jpeg_std_error(&errors);
    jpeg_create_compress(&info);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    // Given a null pointer and size zero, libjpeg allocates the buffer and the caller frees it.
    // Both variables hold their final values only after jpeg_finish_compress.
    jpeg_mem_dest(&info, &bytes, &size);
    info.image_width = 8;
    info.image_height = 16;
    info.input_components = 1;
    info.in_color_space = JCS_GRAYSCALE;
    jpeg_set_defaults(&info);
    jpeg_start_compress(&info, TRUE);
    for (int y = 0; y < 16; ++y) {
        // JPEG rows run from the top. Each 8 x 8 block has a single shade, so the lossy
        // compression leaves no ringing at the edge and the test can compare exact colours.
        std::vector<unsigned char> pixels(8, y < 8 ? 255 : 0);
        JSAMPROW row = pixels.data();
        jpeg_write_scanlines(&info, &row, 1);
    }
    jpeg_finish_compress(&info);
    jpeg_destroy_compress(&info);
    std::string file(reinterpret_cast<const char*>(bytes), size);
    std::free(bytes);
    return file;
}

TEST(PictureFile, PixelsRoundTripInTheRightOrientation) {
    const Shared<Texture2D> texture = DecodeImage(SmallPng());
    EXPECT_EQ(texture->Width(), 2);
    EXPECT_EQ(texture->GetPixel(0, 0), (Color{0, 0, 1, 1}));
    EXPECT_EQ(texture->GetPixel(1, 1), (Color{0, 1, 0, 1}));
    // Eight bits cannot hold 0.5 exactly: 127/255 and 128/255 are each about 0.002 away.
    EXPECT_NEAR(texture->GetPixel(1, 0).a, 0.5f, 0.01f);

    const Shared<Texture2D> photo = DecodeImage(SmallJpeg());
    EXPECT_EQ(photo->Height(), 16);
    EXPECT_EQ(photo->GetPixel(7, 15), Color::white);
    EXPECT_EQ(photo->GetPixel(7, 0), (Color{0, 0, 0, 1}));
}

TEST(PictureFile, CorruptAndHugeImagesAreRejected) {
    const std::string whole = SmallPng();
    std::string huge = whole;
    // The width is big-endian in bytes 16 to 19, after the signature and the chunk's length and
    // type, so 2 becomes 0x7f000002, over two billion.
    huge[16] = 0x7f;  // the width's high byte; the checksum no longer matches
    const std::string cases[] = {
        "", "GIF89a", whole.substr(0, 40), huge, "\xff\xd8\xff\xe0 no picture", SmallJpeg().substr(0, 100)};
    // The bytes are binary, so a failure names its case by length.
    for (const std::string& bytes : cases) EXPECT_THROW(DecodeImage(bytes), FormatException) << bytes.size();
}

TEST(PictureFile, YieldsATextureAndASprite) {
    const HeadlessApp app;
    const TempFolder folder;
    ClassRegistry::Get().Include(DescribeEngine);
    const std::vector<std::string> classes = AssetFormats::Get().ClassesOf("ui/coin.png", "");
    EXPECT_EQ(classes, (std::vector<std::string>{"Engine.Texture2D", "Engine.Sprite"}));
    // The material names its texture without a folder; it resolves beside the material, to
    // ui/coin.png.
    WriteBundle(folder / "ui",
                {.name = "ui", .files = {{"ui/coin.png", classes, SmallPng()}, {"ui/gold.mat", {"Engine.Material"}, R"({
                                              "floats": {"_Gloss": 0.5}, "vectors": {"_Color": [1, 0, 0, 1]},
                                              "textures": {"_MainTex": {"asset": "coin.png"}}})"}}});

    AssetBundle* bundle = AssetBundle::LoadFromFile(folder / "ui");
    const auto* sprite = bundle->LoadAsset<Sprite>("coin");
    ASSERT_NE(sprite, nullptr);
    EXPECT_EQ(sprite->texture, bundle->LoadAsset<Texture2D>("coin"));
    EXPECT_EQ(sprite->rect, (Rect{0, 0, 2, 2}));
    const auto* material = bundle->LoadAsset<Material>("gold");
    EXPECT_EQ(material->GetFloat("_Gloss"), 0.5f);
    EXPECT_EQ(material->MainColor(), (Color{1, 0, 0, 1}));
    EXPECT_EQ(material->MainTexture(), sprite->texture);

    // This sprite belongs to the test and not to the bundle, so Unload(true) destroys the texture
    // under it but not the sprite itself.
    const Sprite own(sprite->texture, {0, 0, 1, 1});
    bundle->Unload(true);
    EXPECT_TRUE(ClassIn(slotOf<Sprite>).Get(own, "texture").IsNull()) << "a sprite may outlive its texture";
}

}  // namespace
}  // namespace rail::engine
