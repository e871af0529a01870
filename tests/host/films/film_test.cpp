#include "host/device/video_clip.h"
#include "host/films/film_encoder.h"
#include "host/films/film_reader.h"
#include "host/render/textures/pixel_image.h"
#include "support/run_folder.h"
#include "support/sound_world.h"

#include <cmath>
#include <numbers>

using namespace host;

namespace
{

/// Green below, and above it a grey that tells the time.
PixelImage PictureAt(double seconds, int width, int height)
{
    PixelImage picture(TextureFormat::RGBA32, width, height);
    picture.Open();
    const float grey = static_cast<float>(seconds) / 2;
    picture.Fill({0, 0, float(width), float(height)}, {grey, grey, grey, 1});
    picture.Open();
    picture.Fill({0, 0, float(width), float(height / 2)}, {0, 1, 0, 1});
    return picture;
}

std::vector<int16_t> Tone(int rate, double seconds)
{
    std::vector<int16_t> samples(static_cast<size_t>(rate * seconds));
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<int16_t>(8000 * std::sin(2 * std::numbers::pi * 440 * static_cast<double>(i) / rate));
    return samples;
}

}

TEST(Film, IsReadBackAsItWasWritten)
{
    const RunFolder folder;
    const std::string path = folder.path + "/a.mp4";
    FilmEncoder film(path, 160, 90);
    film.AddSound(Tone(24000, 1), 24000, 1);  // the second half is silent
    for (int i = 0; i < 60; ++i) film.AddPicture(PictureAt(i / 30.0, 160, 90), i / 30.0);
    film.Finish();

    FilmReader reader(path);
    EXPECT_EQ(reader.width(), 160);
    EXPECT_EQ(reader.height(), 90);
    EXPECT_NEAR(reader.length(), 2, 0.1);
    int pictures = 0;
    double loud = 0, quiet = 0;
    for (auto part = reader.Next(); part != FilmReader::Part::End; part = reader.Next()) {
        pictures += part == FilmReader::Part::Picture;
        if (part != FilmReader::Part::Sound) continue;
        double& sum = reader.time() < 1 ? loud : quiet;
        for (const int16_t sample : reader.samples()) sum += std::abs(sample);
    }
    EXPECT_EQ(pictures, 60);
    EXPECT_NEAR(loud / (2 * 48000), 8000 * 2 / std::numbers::pi, 500);
    EXPECT_LT(quiet, loud / 20);

    PixelImage shown(TextureFormat::RGBA32, 40, 20);
    shown.Open();
    for (const double at : {0.5, 1.7, 0.2, 1.0}) {  // onwards, and back
        reader.Show(at);
        reader.Draw(shown);
        EXPECT_NEAR(shown.Get(20, 15).r, at / 2, 0.04) << at;
        EXPECT_GT(shown.Get(20, 5).g, 0.9f);
        EXPECT_LT(shown.Get(20, 5).r, 0.1f);
    }
}

TEST(Film, GivesAPictureOfAnotherShapeBars)
{
    const RunFolder folder;
    const std::string path = folder.path + "/a.mp4";
    FilmEncoder film(path, 160, 80);
    film.AddPicture(PixelImage(TextureFormat::RGBA32, 160, 80, Color{1, 1, 1, 1}), 0);
    film.AddPicture(PictureAt(2, 40, 80), 1);
    film.Finish();
    FilmReader reader(path);
    PixelImage shown(TextureFormat::RGBA32, 160, 80);
    shown.Open();
    reader.Show(0.5);
    reader.Draw(shown);
    EXPECT_GT(shown.Get(20, 60).r, 0.9f);
    reader.Show(1);
    reader.Draw(shown);
    EXPECT_LT(shown.Get(20, 60).r, 0.1f);
    EXPECT_GT(shown.Get(80, 60).r, 0.9f);
    EXPECT_GT(shown.Get(80, 20).g, 0.9f);
}

TEST(Film, SaysWhyItCantBeWrittenOrRead)
{
    const RunFolder folder;
    EXPECT_THROW(FilmEncoder(folder.path + "/missing/a.mp4", 160, 90), std::runtime_error);
    EXPECT_THROW(FilmReader(folder.path + "/missing.mp4"), std::runtime_error);

    const auto fillTheDisk = [] {
        FilmEncoder film("/dev/full", 160, 90);
        for (int i = 0; i < 60; ++i) film.AddPicture(PictureAt(i / 30.0, 160, 90), i / 30.0);
        film.Finish();
    };
    EXPECT_THROW(fillTheDisk(), std::runtime_error);
}

TEST_F(SoundWorld, AFilmIsHeardInTimeWithItsPictures)
{
    const RunFolder folder;
    const std::string path = folder.path + "/a.mp4";
    {
        FilmEncoder film(path, 160, 90);
        film.AddSound(std::vector<int16_t>(48000), 48000, 1);
        film.AddSound(Tone(48000, 1), 48000, 1);
        for (int i = 0; i < 60; ++i) film.AddPicture(PictureAt(i / 30.0, 160, 90), i / 30.0);
        film.Finish();
    }
    const auto loudness = [this](float seconds) {
        FrameLoop::RunFor(0.1f);  // until what was mixed before has gone
        const size_t begin = mix->size();
        FrameLoop::RunFor(seconds);
        sound->Update();
        double sum = 0;
        for (size_t i = begin; i < mix->size(); ++i) sum += std::abs((*mix)[i]);
        return sum / static_cast<double>(mix->size() - begin);
    };
    const double full = 8000.0 / 32768 * 2 / std::numbers::pi;
    const Held<VideoClip> clip = host::Make<VideoClip>();
    ASSERT_TRUE(clip->Open(path));
    clip->Play();
    EXPECT_LT(loudness(0.7f), full / 50);
    clip->Seek(1.2);
    EXPECT_NEAR(loudness(0.2f), full, full / 20);
    clip->volume = 0.5f;
    EXPECT_NEAR(loudness(0.1f), full / 2, full / 20);
    clip->Pause();
    EXPECT_LT(loudness(0.2f), full / 50);
    clip->Play();
    clip->mute = true;
    EXPECT_LT(loudness(0.1f), full / 50);
}
