/*
 * Writes small films, or builds their bytes by hand, and checks what comes back when they are
 * read, cut, joined and played. FilmEncoder takes pictures and sound until Finish; FilmReader
 * gives them back part by part, and FilmPictures shows the one for a wished time. The test
 * pictures carry their time as a shade of grey, so a colour tells which picture was found. Lossy
 * compression is the reason for the tolerances. With the time of the frames a picture is ready
 * when asked for, with the time of the machine the workers decode it in the meantime.
 */
#include "host/device/video_clip.h"
#include "host/device/whole_file.h"
#include "host/films/film_editing.h"
#include "host/films/film_encoder.h"
#include "host/films/film_pictures.h"
#include "host/jobs/workers.h"
#include "host/net/scripted_transport.h"
#include "host/render/textures/image_codec.h"
#include "host/render/textures/pixel_image.h"
#include "host/scene/time.h"
#include "support/run_folder.h"
#include "support/sound_world.h"

#include <cmath>
#include <fstream>
#include <numbers>

extern "C" {
#include <libavutil/frame.h>
}

using namespace host;

namespace
{

/// Time follows the frames, so that each picture is there when it is asked for.
struct Film : testing::Test {
    // The clock is shared by the process, so the destructor gives the machine's time back, even
    // where a test has changed it itself.
    Film() { TimeSource::UseFrames(Clock::UnixEpoch); }
    ~Film() override { TimeSource::UseMachine(); }

    const RunFolder folder;
};

/// Green below, and above it a grey that tells the time.
PixelImage PictureAt(double seconds, int width, int height, TextureFormat format = TextureFormat::RGBA32)
{
    PixelImage picture(format, width, height);
    picture.Open();
    // Times from 0 to 2 seconds become grey from 0 to 1, so 0.5 gives 0.25. Two seconds are white.
    const float grey = static_cast<float>(seconds) / 2;
    picture.Fill({0, 0, float(width), float(height)}, {grey, grey, grey, 1});
    picture.Open();
    picture.Fill({0, 0, float(width), float(height / 2)}, {0, 1, 0, 1});
    return picture;
}

/// The numbers of a file's headers, the lowest byte first or last.
std::string Little(uint32_t number, int bytes = 4)
{
    std::string text;
    // The cast keeps the lowest byte of the shifted number: 10 becomes 0A 00 00 00. There may be
    // at most 4 bytes, since a shift by 32 is undefined for this type.
    for (int i = 0; i < bytes; ++i) text += static_cast<char>(number >> 8 * i);
    return text;
}
std::string Big(uint32_t number, int bytes)
{
    const std::string text = Little(number, bytes);
    // Reversing the bytes gives the other order: 0x10000 becomes 00 01 00 00.
    return {text.rbegin(), text.rend()};
}

void Write(const std::string& path, const std::string& bytes)
{
    // The stream is a temporary, so the file is written and closed when this statement ends and
    // can be opened right after.
    std::ofstream(path, std::ios::binary) << bytes;
}

/// An AVI film of JPEG pictures, ten a second, whose header says what it likes.
void WriteAvi(const std::string& path, uint32_t claimedPictures, const std::vector<PixelImage>& pictures)
{
    const auto chunk = [](const std::string& name, const std::string& bytes) {
        // A RIFF chunk is name, size and bytes. An odd number of bytes gets one more to make it
        // even, which the size doesn't count; without it the next chunk would be looked for in the
        // wrong place.
        return name + Little(static_cast<uint32_t>(bytes.size())) + bytes + std::string(bytes.size() % 2, 0);
    };
    // The header takes its size from the first picture. Later ones may differ, as each JPEG
    // carries its own.
    const auto width = static_cast<uint32_t>(pictures[0].width), height = static_cast<uint32_t>(pictures[0].height);
    const std::string none(4, 0);
    // 100000 microseconds a picture make ten a second, and the stream header below says the same
    // as a rate of 10 over a scale of 1. The number of pictures is the caller's claim and isn't
    // compared with the list.
    const std::string header = Little(100000) + none + none + none + Little(claimedPictures) + none + Little(1) + none +
                               Little(width) + Little(height) + std::string(16, 0);
    const std::string stream = "vidsMJPG" + none + none + none + Little(1) + Little(10) + none + Little(claimedPictures) + none +
                               Little(0xFFFFFFFF) + none + std::string(8, 0);
    const std::string format =
        Little(40) + Little(width) + Little(height) + Little(1, 2) + Little(24, 2) + "MJPG" + std::string(20, 0);
    std::string movie = "movi";
    for (const PixelImage& picture : pictures) {
        // Three channels are given, so the pictures have to be RGB24.
        const auto jpg = ImageCodec::EncodeJpg({picture.width, picture.height, 3, picture.bytes}, 95);
        movie += chunk("00dc", {reinterpret_cast<const char*>(jpg.data()), jpg.size()});
    }
    const std::string streams = "strl" + chunk("strh", stream) + chunk("strf", format);
    // The chunks are nested: the header list contains the list of the stream, and the pictures
    // follow in a list of their own. There is no index behind them.
    Write(path,
          chunk("RIFF", "AVI " + chunk("LIST", "hdrl" + chunk("avih", header) + chunk("LIST", streams)) + chunk("LIST", movie)));
}

// A sine of 440 Hz on one channel with a peak of 8000. The average of its absolute values is 8000
// * 2 / pi, about 5093, by which the tests recognise its loudness.
std::vector<int16_t> Tone(int rate, double seconds)
{
    std::vector<int16_t> samples(static_cast<size_t>(rate * seconds));
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<int16_t>(8000 * std::sin(2 * std::numbers::pi * 440 * static_cast<double>(i) / rate));
    return samples;
}

}

TEST_F(Film, IsReadBackAsItWasWritten)
{
    const std::string path = folder.path + "/a.mp4";
    FilmEncoder film(path, 160, 90);
    film.AddSound(Tone(24000, 1), 24000, 1);  // the second half is silent
    // Sixty pictures, 30 a second, make two seconds, twice as long as the sound.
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
        // Each part of sound is counted to the first or second half by its time.
        double& sum = reader.time() < 1 ? loud : quiet;
        for (const int16_t sample : reader.samples()) sum += std::abs(sample);
    }
    EXPECT_EQ(pictures, 60);
    // One channel at 24000 was written, but the reader gives two at 48000, so the first second has
    // 2 * 48000 samples.
    EXPECT_NEAR(loud / (2 * 48000), 8000 * 2 / std::numbers::pi, 500);
    EXPECT_LT(quiet, loud / 20);

    PixelImage shown(TextureFormat::RGBA32, 40, 20);
    const auto player = std::make_shared<FilmPictures>(path);
    // The step from 1.7 to 0.2 can't be done by decoding onwards.
    for (const double at : {0.5, 1.7, 0.2, 1.0}) {  // onwards, and back
        player->Show(at);
        player->Draw(shown);
        // Rows are counted from the bottom: 15 of 20 lies in the grey half, 5 in the green one.
        EXPECT_NEAR(shown.Get(20, 15).r, at / 2, 0.04) << at;
        EXPECT_GT(shown.Get(20, 5).g, 0.9f);
        EXPECT_LT(shown.Get(20, 5).r, 0.1f);
    }
}

TEST_F(Film, GivesAPictureOfAnotherShapeBars)
{
    const std::string path = folder.path + "/a.mp4";
    FilmEncoder film(path, 160, 80);
    film.AddPicture(PixelImage(TextureFormat::RGBA32, 160, 80, Color{1, 1, 1, 1}), 0);
    // This picture is as high as the film but only 44 wide, so it stands from (160 - 44) / 2 = 58
    // to 102.
    film.AddPicture(PictureAt(2, 44, 80), 1);
    film.Finish();
    const auto player = std::make_shared<FilmPictures>(path);
    PixelImage shown(TextureFormat::RGBA32, 160, 80);
    // The white picture is drawn into the same image first. If the bars weren't painted, its white
    // would still be seen at the sides.
    player->Show(0.5);
    player->Draw(shown);
    EXPECT_GT(shown.Get(20, 60).r, 0.9f);
    player->Show(1);
    player->Draw(shown);
    // 104 lies just 2 pixels beyond the edge, so a picture that is stretched or shifted is
    // noticed.
    for (const int x : {20, 104, 140}) EXPECT_LT(shown.Get(x, 60).r, 0.1f) << x;
    EXPECT_GT(shown.Get(80, 60).r, 0.9f);
    EXPECT_GT(shown.Get(80, 20).g, 0.9f);
}

TEST_F(Film, EveryWidthIsPlayedCutAndJoined)
{
    std::vector<std::pair<int, int>> sizes = {{426, 240}, {640, 360}, {854, 480}, {1280, 720}, {330, 20}, {322, 20}, {1366, 20}};
    const size_t common = sizes.size();
    // Widths that aren't round lead to rows with padding behind them, which differs from width to
    // width. The heights run from 16 to 22.
    for (int width = 16; width <= 130; ++width) sizes.emplace_back(width, 16 + width % 7);
    const std::string cut = folder.path + "/cut.mp4", joined = folder.path + "/joined.mp4";
    const auto expectPicture = [](const std::string& path, double time, int width, int height) {
        const auto player = std::make_shared<FilmPictures>(path);
        player->Show(time);
        for (const TextureFormat format : {TextureFormat::RGBA32, TextureFormat::RGB24}) {
            PixelImage shown(format, width, height);
            player->Draw(shown);
            // The outermost columns show first when a row is read with a wrong length or its last
            // pixels are left out. Both formats are tried because their pixels have 4 and 3 bytes.
            for (const int x : {0, width - 1}) {
                EXPECT_GT(shown.Get(x, height - 1).r, 0.9f) << width;
                EXPECT_LT(shown.Get(x, 0).r, 0.1f) << width;
                EXPECT_GT(shown.Get(x, 0).g, 0.9f) << width;
            }
        }
    };
    std::vector<std::string> films;
    for (const auto& [width, height] : sizes) {
        // This reference holds until the vector grows again, which is not before the next pass.
        const std::string& path = films.emplace_back(folder.path + '/' + std::to_string(width) + ".avi");
        // Two equal pictures at ten a second, so each film lasts 0.2 seconds.
        WriteAvi(path, 2, {2, PictureAt(2, width, height, TextureFormat::RGB24)});
        expectPicture(path, 0.1, width, height);
        if (films.size() > common) continue;  // each cut makes a film anew, which takes its time
        FilmEditing::Trim(path, cut, 0.1, 0.2);
        expectPicture(cut, 0, width, height);
    }
    FilmEditing::Join(films, joined);
    // 7 common sizes and 115 narrow ones are 122 films, together about 24.4 seconds.
    EXPECT_NEAR(FilmReader(joined).length(), 0.2 * static_cast<double>(films.size()), 0.1);
    expectPicture(joined, 0, 426, 240);
}

TEST_F(Film, MayChangeItsSizeAndClaimAnyLength)
{
    const std::string path = folder.path + "/a.avi", sound = folder.path + "/a.aac", output = folder.path + "/b.mp4";
    std::vector<PixelImage> pictures;
    // Two pictures of each size at ten a second: the large red ones are seen from 0.2 to 0.4
    // seconds, so the three times below meet one size each.
    for (const int size : {40, 40, 200, 200, 24, 24}) {
        pictures.emplace_back(TextureFormat::RGB24, size, size / 2, Color{size == 200 ? 1.0f : 0, 0, 1, 1});
        pictures.back().Open();
    }
    // At ten a second the claimed 30000 pictures would take 3000 seconds; the six that exist take
    // 0.6.
    WriteAvi(path, 30000, pictures);
    const auto player = std::make_shared<FilmPictures>(path);
    PixelImage shown(TextureFormat::RGBA32, 40, 20);
    for (const double at : {0.05, 0.25, 0.45}) {
        player->Show(at);
        player->Draw(shown);
        EXPECT_NEAR(shown.Get(39, 0).r, at > 0.2 && at < 0.4 ? 1 : 0, 0.05) << at;
        EXPECT_NEAR(shown.Get(0, 19).b, 1, 0.05) << at;
    }

    std::string frames;  // of AAC: silence on two channels, then on one
    for (uint32_t i = 0; i < 60; ++i) {
        const uint32_t channels = i < 30 ? 2 : 1;
        const std::string data =
            channels == 2 ? std::string("\x21\0\x49\x90\x02\x19\0\x23\x80", 9) : std::string("\0\xC8\0\x80\x23\x80", 6);
        // The size in a frame's header includes the 7 bytes of the header itself, so 9 bytes of
        // data make 16.
        const auto size = static_cast<uint32_t>(data.size()) + 7;
        // The header is written as 3 and 4 bytes. The second number holds the channels in its two
        // highest bits and the size from bit 13 on, so both change with the frame.
        frames += Big(0xFFF14C, 3) + Big(channels << 30 | size << 13 | 0x1FFC, 4) + data;
    }
    Write(sound, frames);
    // The sound is repeated as needed, but the pictures that are really there decide how long the
    // film is.
    FilmEditing::AddSound(path, sound, output, {.loop = true});
    EXPECT_NEAR(FilmReader(output).length(), 0.6, 0.1);  // not the 50 minutes of the header
    FilmReader changing(sound);
    size_t samples = 0;
    while (changing.Next() == FilmReader::Part::Sound) samples += changing.samples().size() / 2;
    // A frame of AAC holds 1024 samples per channel. The reader gives two channels throughout,
    // hence the halving above, and may lose no more than one frame where their number changes.
    EXPECT_NEAR(static_cast<double>(samples), 60 * 1024, 1024);
}

TEST_F(Film, IsSeenUprightInItsOwnColours)
{
    const std::string path = folder.path + "/a.mp4";
    FilmEncoder film(path, 64, 32);
    film.AddPicture(PictureAt(2, 64, 32), 0);
    film.Finish();
    std::string bytes = ReadWholeFile(path).value();
    // The matrix of the track in fixed point, where 0x10000 is 1 and 0xFFFF0000 is -1. Its first
    // four numbers become 0, 1, 0, -1, and the fifth is set to 0 below, which makes a quarter
    // turn.
    const std::string toTheRight = Big(0, 4) + Big(0x10000, 4) + Big(0, 4) + Big(0xFFFF0000, 4);
    constexpr size_t ToMatrix = 44;  // in the header of a track, of which the pictures' is the first
    // Exactly as many bytes are replaced as are put in, so the positions stored elsewhere in the
    // file stay valid.
    bytes.replace(bytes.find("tkhd") + ToMatrix, toTheRight.size(), toTheRight);
    bytes.replace(bytes.find("tkhd") + ToMatrix + 16, 4, Big(0, 4));
    Write(path, bytes);
    FilmReader turned(path);
    // The film was written as 64 by 32; the reader already swaps the sides.
    EXPECT_EQ(turned.width(), 32);
    EXPECT_EQ(turned.height(), 64);
    // Draw and TakePicture below work on the picture that this call has decoded.
    ASSERT_EQ(turned.Next(), FilmReader::Part::Picture);
    PixelImage shown(TextureFormat::RGBA32, 32, 64);
    turned.Draw(shown);
    EXPECT_LT(shown.Get(2, 32).r, 0.1f);  // what was below is at the left
    EXPECT_GT(shown.Get(29, 32).r, 0.9f);

    const AvHandle<AVFrame> picture = turned.TakePicture();
    picture->colorspace = AVCOL_SPC_BT709;
    // Pure red as brightness and two colour differences by BT.709. Read by the older BT.601, the
    // same numbers would give another colour, so the scaler has to heed the picture's colour
    // space.
    constexpr uint8_t Red[] = {63, 102, 240};
    for (int plane = 0; plane < 3; ++plane)
        std::fill_n(picture->data[plane], picture->linesize[plane] * (plane ? 16 : 32), Red[plane]);
    FilmScaler().Draw(*picture, shown);
    EXPECT_NEAR(shown.Get(16, 32).r, 1, 0.02);
    EXPECT_NEAR(shown.Get(16, 32).g, 0, 0.02);
}

TEST_F(Film, IsDecodedAheadWhileTheGameGoesOn)
{
    const std::string path = folder.path + "/a.mp4";
    FilmEncoder film(path, 640, 320);
    for (int i = 0; i < 60; ++i) film.AddPicture(PictureAt(i / 30.0, 64, 32), i / 30.0);
    film.Finish();
    // From here on Show no longer waits for a picture but leaves the decoding to the workers.
    TimeSource::UseMachine();
    const auto player = std::make_shared<FilmPictures>(path);
    PixelImage shown(TextureFormat::RGBA32, 64, 32);
    for (const double at : {0.1, 1.5, 0.3}) {
        // The first Show asks for the picture, Finish waits for the workers, and the second Show
        // takes over what they found.
        player->Show(at);
        Workers::Finish();
        player->Show(at);
        player->Draw(shown);
        EXPECT_NEAR(shown.Get(32, 24).r, at / 2, 0.04) << at;
    }
    for (const double at : {1.9, 1.6, 1.2, 0.8}) {  // on the way back nothing else is seen
        // The loop waits for the first change of the picture. On the way back that must be the
        // wished one, not one of those decoded on the way to it; towards 1.9 the way leads
        // onwards, so nothing is checked.
        const double before = player->shownTime();
        player->Show(at);
        while (player->shownTime() == before) std::this_thread::yield();
        if (at < 1.9) EXPECT_NEAR(player->shownTime(), at, 0.04);
        Workers::Finish();
        player->Show(at);
    }
    double slider = 1.9;  // each frame brings another place before the last one has been found
    player->Show(slider);
    Workers::Finish();
    player->Show(slider);
    // Ends as soon as another picture appears, or at 0 after about 1900 wishes. A slider above 0
    // proves that new wishes don't keep putting off the answer to the earlier ones.
    for (const double before = player->shownTime(); slider > 0 && player->shownTime() == before; slider -= 0.001) {
        player->Show(slider);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_GT(slider, 0);
    EXPECT_GE(player->shownTime(), 0);
    player->Show(1);  // and goes while it is decoded
}

TEST_F(Film, PlaysOnWhereAJumpFails)
{
    const std::string path = folder.path + "/a.mp4";
    FilmEncoder film(path, 64, 32);
    // The grey is spread over 130 pictures, which last 4.3 seconds, so here the shade doesn't give
    // the time in seconds.
    for (int i = 0; i < 130; ++i) film.AddPicture(PictureAt(i / 65.0, 64, 32), i / 30.0);
    film.Finish();
    std::string bytes = ReadWholeFile(path).value();
    const size_t wholePictures = bytes.find("stss") + 8;  // the list of those from which one can go on
    // The new list has two entries, 61 and 121. Pictures are counted from 1 and there are 30 a
    // second, so these are at 2 and 4 seconds. For 0.5 there is no place before it to start from,
    // and the jump fails.
    bytes.replace(wholePictures, 12, Big(2, 4) + Big(61, 4) + Big(121, 4));
    Write(path, bytes);
    EXPECT_THROW(FilmReader(path).Seek(0.5), std::runtime_error);

    TimeSource::UseMachine();
    const auto player = std::make_shared<FilmPictures>(path);
    // 4.2 is found, 0.5 fails on a worker, and 4.1 must still be shown: the failure may not stop
    // the player.
    for (const double at : {4.2, 0.5, 4.1}) {
        player->Show(at);
        Workers::Finish();
        player->Show(at);
    }
    EXPECT_NEAR(player->shownTime(), 4.1, 0.04);
}

TEST_F(Film, SaysWhyItCantBeWrittenOrRead)
{
    EXPECT_THROW(FilmEncoder(folder.path + "/missing/a.mp4", 160, 90), std::runtime_error);
    EXPECT_THROW(FilmReader(folder.path + "/missing.mp4"), std::runtime_error);
    // The encoder can be made with this size; the first picture is what fails.
    FilmEncoder huge(folder.path + "/a.mp4", 8192, 8192);
    EXPECT_THROW(huge.AddPicture(PixelImage(TextureFormat::RGBA32, 1, 1, std::vector<std::byte>(4)), 0), std::runtime_error);

    const std::string list = folder.path + "/list.mp4";  // it would open another file, which may lie anywhere
    Write(list, "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nfile:///tmp/other.ts\n#EXT-X-ENDLIST\n");
    EXPECT_THROW(FilmReader{list}, std::runtime_error);

    // The length of 44 is needed, as the header is full of zero bytes.
    std::string wave("RIFF\0\0\1\0WAVEfmt \20\0\0\0\1\0\1\0\1\0\0\0\1\0\0\0\1\0\10\0data\0\0\1\0", 44);  // one sample a second
    Write(folder.path + "/slow.wav", wave.append(65536, 'x'));
    // 65536 samples, each a second long, at 48000 a second would be 3145728000. The reader ends at
    // once instead of throwing.
    FilmReader slow(folder.path + "/slow.wav", FilmReader::Sound);
    EXPECT_EQ(slow.Next(), FilmReader::Part::End) << "it would become 3 thousand million samples";

    const auto fillTheDisk = [] {
        // Writing to this Linux device fails as if the disk were full. Whether that shows with a
        // picture or only in Finish is left open, so the whole making of the film is tested.
        FilmEncoder film("/dev/full", 160, 90);
        for (int i = 0; i < 60; ++i) film.AddPicture(PictureAt(i / 30.0, 160, 90), i / 30.0);
        film.Finish();
    };
    EXPECT_THROW(fillTheDisk(), std::runtime_error);
}

TEST_F(Film, OneFromAServerPlaysWhenItHasCome)
{
    const std::string path = folder.path + "/a.mp4";
    {
        // The block makes sure that the encoder is gone before its file is read.
        FilmEncoder film(path, 160, 90);
        for (int i = 0; i < 60; ++i) film.AddPicture(PictureAt(i / 30.0, 160, 90), i / 30.0);
        film.Finish();
    }
    const auto network = std::make_shared<ScriptedTransport>();
    network->Set("https://films.example/a", {.body = *ReadWholeFile(path), .frames = 20});
    HttpTransport::Use(network);
    VideoClip clip;
    // Open succeeds before anything has arrived, and the Play that follows is remembered until the
    // film is there.
    EXPECT_TRUE(clip.Open("https://films.example/a"));
    clip.Play();
    FrameLoop::RunFor(0.2f);
    // While it loads the clip isn't playing, has no error and has no size yet.
    EXPECT_FALSE(clip.playing() || clip.error() || clip.width() != 0);
    clip.SetLoop(true);
    FrameLoop::RunFor(1);
    EXPECT_TRUE(clip.playing());
    EXPECT_EQ(clip.width(), 160);
    // The clip's time begins with the arrival and not with Play, so after 1.2 seconds it is about
    // half a second in.
    EXPECT_NEAR(clip.time(), 0.5, 0.3);
    // Nothing was set for this address. Open still returns true, and the error shows some frames
    // later.
    EXPECT_TRUE(clip.Open("https://films.example/b"));
    FrameLoop::RunFor(0.1f);
    EXPECT_TRUE(clip.error());
    // The transport is shared, so later tests would get this one's answers.
    HttpTransport::Use(nullptr);
}

TEST_F(SoundWorld, AFilmIsHeardInTimeWithItsPictures)
{
    const RunFolder folder;
    const std::string path = folder.path + "/a.mp4";
    {
        FilmEncoder film(path, 160, 90);
        // The second sound is put behind the first, so the film is silent for one second and then
        // sounds for one.
        film.AddSound(std::vector<int16_t>(48000), 48000, 1);
        film.AddSound(Tone(48000, 1), 48000, 1);
        for (int i = 0; i < 60; ++i) film.AddPicture(PictureAt(i / 30.0, 160, 90), i / 30.0);
        film.Finish();
    }
    const auto loudness = [this](float seconds) {
        // This wait also moves the film on, so each call takes 0.1 seconds more than it is given.
        FrameLoop::RunFor(0.1f);  // until what was mixed before has gone
        const size_t begin = mix->size();
        FrameLoop::RunFor(seconds);
        sound->Update();
        double sum = 0;
        for (size_t i = begin; i < mix->size(); ++i) sum += std::abs((*mix)[i]);
        return sum / static_cast<double>(mix->size() - begin);
    };
    // The mix counts from -1 to 1, so the average of the tone is 8000 / 32768 * 2 / pi, about
    // 0.155.
    const double full = 8000.0 / 32768 * 2 / std::numbers::pi;
    const Held<VideoClip> clip = host::Make<VideoClip>();
    ASSERT_TRUE(clip->Open(path));
    clip->Play();
    // The film reaches 0.8 seconds here, still inside its silence.
    EXPECT_LT(loudness(0.7f), full / 50);
    clip->Seek(1.2);
    EXPECT_NEAR(loudness(0.2f), full, full / 20);
    clip->volume = 0.5f;
    EXPECT_NEAR(loudness(0.1f), full / 2, full / 20);
    clip->Pause();
    EXPECT_LT(loudness(0.2f), full / 50);
    clip->Play();
    // From 1.2 the film has played 0.3 and 0.2 seconds and stood still while paused, so it is at
    // 1.7. The next measurement ends at 1.9, before the tone does, so the quiet comes from mute
    // and not from the film's end.
    clip->mute = true;
    EXPECT_LT(loudness(0.1f), full / 50);
}
