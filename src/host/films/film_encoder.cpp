/*
 * Encodes pictures and 16-bit sound into an MP4 file with FFmpeg. The constructor opens both
 * tracks and writes the header, `AddPicture` and `AddSound` may then take turns, and `Finish` must
 * come last, as the destructor completes nothing. Pictures bring their times along. Sound has
 * none: it is resampled into `waiting`, cut into the encoder's blocks and timed by the count of
 * samples encoded so far. `AddPicture` adds silence where the sound falls behind, and both tracks
 * leave through `Encode`.
 */
#include "host/films/film_encoder.h"

#include "host/render/textures/pixel_image.h"

#include <algorithm>
#include <cmath>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace host
{

// Pictures at 24, 25, 30 or 60 a second all last a whole number of ticks, at 30 a second 3000.
static constexpr int TicksPerSecond = 90000;
static constexpr int TicksPerPicture = TicksPerSecond / 30;  // how long the last one stays

FilmEncoder::FilmEncoder(const std::string& path, int width, int height) : path(path), packet(av_packet_alloc())
{
    AVFormatContext* created = nullptr;
    CheckAv(avformat_alloc_output_context2(&created, nullptr, "mp4", path.c_str()), path);
    // Owned before anything else can throw.
    file.reset(created);
    OpenPictures(width, height);
    OpenSound();
    CheckAv(avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE), path);
    // Describes every track, so both must be open by now.
    CheckAv(avformat_write_header(file.get(), nullptr), path);
}

FilmEncoder::~FilmEncoder() = default;

void FilmEncoder::OpenPictures(int width, int height)
{
    // Not every build of FFmpeg has x264; its own MPEG-4 encoder stands in.
    const AVCodec* codec = avcodec_find_encoder_by_name("libx264");
    if (!codec) codec = avcodec_find_encoder(AV_CODEC_ID_MPEG4);
    AVCodecContext* const context = avcodec_alloc_context3(codec);
    pictures.codec.reset(context);
    // Colour is stored at half the size in both directions, so the sides must be even: 641 becomes
    // 640.
    context->width = std::max(width & ~1, 16);
    context->height = std::max(height & ~1, 16);
    context->pix_fmt = AV_PIX_FMT_YUV420P;
    // The matrix and range that the scaler uses by default. Unless they are named, a player may
    // guess others and show different colours.
    context->colorspace = AVCOL_SPC_SMPTE170M;
    context->color_range = AVCOL_RANGE_MPEG;
    context->time_base = {1, codec->id == AV_CODEC_ID_MPEG4 ? 30000 : TicksPerSecond};  // the older format counts in 16 bits
    context->framerate = {30, 1};
    context->gop_size = 60;
    context->thread_count = 2;
    // x264 aims at a quality by itself, while this encoder needs a rate. Four bits a pixel each
    // second make 3686400 for 1280 x 720; the 64-bit factor keeps large sizes from overflowing.
    if (codec->id == AV_CODEC_ID_MPEG4) context->bit_rate = int64_t{4} * context->width * context->height;
    // The MPEG-4 encoder has no such option, so the result isn't checked.
    av_opt_set(context->priv_data, "preset", "ultrafast", 0);  // the game goes on meanwhile
    AddTrack(pictures, context);

    pictures.frame->format = context->pix_fmt;
    pictures.frame->width = context->width;
    pictures.frame->height = context->height;
    CheckAv(av_frame_get_buffer(pictures.frame.get(), 0), path);
}

void FilmEncoder::OpenSound()
{
    AVCodecContext* const context = avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_AAC));
    sound.codec.reset(context);
    context->sample_fmt = AV_SAMPLE_FMT_FLTP;
    context->sample_rate = SoundRate;
    context->bit_rate = 128000;
    context->time_base = {1, SoundRate};
    av_channel_layout_default(&context->ch_layout, SoundChannels);
    AddTrack(sound, context);

    sound.frame->format = context->sample_fmt;
    sound.frame->sample_rate = SoundRate;
    // Known only once `AddTrack` has opened the encoder, which also makes the frame.
    sound.frame->nb_samples = context->frame_size;
    av_channel_layout_copy(&sound.frame->ch_layout, &context->ch_layout);
    CheckAv(av_frame_get_buffer(sound.frame.get(), 0), path);
}

void FilmEncoder::AddTrack(Track& track, AVCodecContext* codec)
{
    // MP4 keeps the encoder's setup in the file's header instead of in the stream. This has to be
    // set before the encoder opens.
    codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    CheckAv(avcodec_open2(codec, codec->codec, nullptr), path);
    AVStream* const stream = avformat_new_stream(file.get(), nullptr);
    stream->time_base = codec->time_base;
    CheckAv(avcodec_parameters_from_context(stream->codecpar, codec), path);
    track.stream = stream->index;
    track.frame.reset(av_frame_alloc());
}

/// No frame: what the encoder still keeps.
void FilmEncoder::Encode(Track& track, const AVFrame* frame)
{
    CheckAv(avcodec_send_frame(track.codec.get(), frame), path);
    // One frame may give no packet or several, so all that are ready are fetched. `EAGAIN` asks
    // for the next frame; `AVERROR_EOF` comes when the encoder has been emptied.
    for (;;) {
        const int result = avcodec_receive_packet(track.codec.get(), packet.get());
        if (result == AVERROR(EAGAIN) || result == AVERROR_EOF) return;
        CheckAv(result, path);
        packet->stream_index = track.stream;
        const AVRational units = track.codec->time_base;
        // A thirtieth of a second in the encoder's units: 3000 for x264, 1000 for MPEG-4.
        if (packet->duration == 0) packet->duration = av_rescale_q(TicksPerPicture, {1, TicksPerSecond}, units);
        // Writing the header may have given the stream other units than were asked for.
        av_packet_rescale_ts(packet.get(), units, file->streams[track.stream]->time_base);
        CheckAv(av_interleaved_write_frame(file.get(), packet.get()), path);
    }
}

// ---- Pictures

void FilmEncoder::AddPicture(const PixelImage& picture, double seconds)
{
    AVFrame& frame = *pictures.frame;
    // The encoder may still hold the frame before this one, and drawing into the same memory would
    // change it.
    CheckAv(av_frame_make_writable(&frame), path);
    DrawInto(frame, picture);
    const int64_t time = std::llround(seconds * pictures.codec->time_base.den);
    // Times must rise. Two pictures at 2 seconds get 180000 and 180001 with x264.
    frame.pts = lastPicture = std::max(time, lastPicture + 1);
    Encode(pictures, &frame);

    constexpr double MostLate = 0.5;  // sound that is only on its way
    // A picture at 10 seconds brings the sound up to at least 9.5. Filling right up to the picture
    // would push real sound that arrives a little later behind the silence.
    FillWithSilence(seconds - MostLate);
}

void FilmEncoder::DrawInto(AVFrame& frame, const PixelImage& picture)
{
    PixelImage converted;
    const PixelImage* source = &picture;
    // A picture without bytes is a single colour. A small square of it is enough, since the size
    // it is drawn at still comes from `picture`.
    if (picture.bytes.empty()) {
        converted = PixelImage(TextureFormat::RGBA32, 16, 16, picture.plain);
        converted.Open();
        source = &converted;
    } else if (AvFormatOf(picture.format) == AV_PIX_FMT_NONE) {
        converted = PixelImage(TextureFormat::RGBA32, picture.width, picture.height);
        converted.Open();
        CopyPixels(picture.format, picture.bytes.data(), converted.format, converted.bytes.data(),
                   static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height));
        source = &converted;
    }

    // The largest size that fits without stretching: 800 x 600 in 1280 x 720 has a scale of 1.2
    // and becomes 960 x 720, with 160 black columns on either side.
    const double scale = std::min(double(frame.width) / picture.width, double(frame.height) / picture.height);
    const double pixel = 1.0 / std::min(picture.width, picture.height);  // an odd size was cut to an even one
    const auto fit = [&](int size, int whole) {
        const double fitted = size * scale;
        // Fills the side when only rounding is missing. A picture of 641 x 480 in 640 x 480 would
        // be 479.25 high; 0.75 is below the limit of 2, so it gets all 480 rows and no black line.
        return whole - fitted <= whole * pixel + 1 ? whole : std::max(static_cast<int>(fitted) & ~1, 2);
    };
    const int width = fit(picture.width, frame.width), height = fit(picture.height, frame.height);
    // Even, so that the halved offsets into the planes of colour fall on the same place.
    const int left = (frame.width - width) / 2 & ~1, top = (frame.height - height) / 2 & ~1;
    const auto blackenFrom = [&frame](int column) {
        // Black is 16 for brightness and 128 for both colours in this range; zeros would look
        // green.
        for (int plane = 0; plane < 3; ++plane) {
            const int part = plane ? 2 : 1;  // the planes of colour have half the size
            for (int y = 0; y < frame.height / part; ++y)
                std::fill_n(frame.data[plane] + y * frame.linesize[plane] + column / part, (frame.width - column) / part,
                            plane ? 128 : 16);
        }
    };
    // The frame still holds the last picture, which might have covered more of it.
    if (width < frame.width || height < frame.height) blackenFrom(0);

    // Reuses the scaler when nothing has changed and otherwise frees it and makes another, so
    // ownership is given up before the call and taken back after it.
    scaler.reset(sws_getCachedContext(scaler.release(), source->width, source->height,
                                      static_cast<AVPixelFormat>(AvFormatOf(source->format)), width, height, AV_PIX_FMT_YUV420P,
                                      SWS_BILINEAR, nullptr, nullptr, nullptr));
    if (!scaler)
        throw std::runtime_error(path + ": can't film a picture of " + std::to_string(picture.width) + " x " +
                                 std::to_string(picture.height) + " pixels in this size");
    const int row = static_cast<int>(PixelSize(source->format)) * source->width;
    // The top row lies last in memory. Starting there with a negative step turns the picture over
    // without a copy.
    const auto* const lastRow = reinterpret_cast<const uint8_t*>(source->At(0, source->height - 1));
    const uint8_t* const from[] = {lastRow};
    const int upwards[] = {-row};  // the bottom row comes first
    uint8_t* const to[] = {frame.data[0] + top * frame.linesize[0] + left, frame.data[1] + top / 2 * frame.linesize[1] + left / 2,
                           frame.data[2] + top / 2 * frame.linesize[2] + left / 2};
    sws_scale(scaler.get(), from, upwards, 0, source->height, to, frame.linesize);
    if (width < frame.width) blackenFrom(left + width);  // it writes a little beyond the right edge
}

// ---- Sound

void FilmEncoder::AddSound(std::span<const int16_t> samples, int rate, int channels)
{
    if (samples.empty()) return;
    // The resampler is made for one form of sound and kept while that stays the same, as it
    // carries samples over from one call to the next.
    if (rate != soundRate || channels != soundChannels) {
        AVChannelLayout from{};
        av_channel_layout_default(&from, channels);
        SwrContext* created = nullptr;
        CheckAv(swr_alloc_set_opts2(&created, &sound.codec->ch_layout, AV_SAMPLE_FMT_FLTP, SoundRate, &from, AV_SAMPLE_FMT_S16,
                                    rate, 0, nullptr),
                path);
        resampler.reset(created);
        constexpr double AsLoud[] = {1, 1};  // else a single channel gets quieter
        // Has to come before `swr_init`, which settles the mix.
        if (channels == 1) CheckAv(swr_set_matrix(created, AsLoud, 1), path);
        CheckAv(swr_init(created), path);
        soundRate = rate;
        soundChannels = channels;
    }
    Resample(samples.data(), static_cast<int>(samples.size()) / channels);
    EncodeSound(false);
}

/// No samples: what the resampler still keeps.
void FilmEncoder::Resample(const int16_t* samples, int count)
{
    const size_t before = waiting[0].size();
    // An upper limit, not the exact number: the channels grow by it and are cut back below to what
    // was made.
    const auto room = static_cast<size_t>(CheckAv(swr_get_out_samples(resampler.get(), count), path));
    uint8_t* to[SoundChannels];
    for (int i = 0; i < SoundChannels; ++i) {
        waiting[i].resize(before + room);
        to[i] = reinterpret_cast<uint8_t*>(waiting[i].data() + before);
    }
    const auto* from = reinterpret_cast<const uint8_t*>(samples);
    const int made = CheckAv(swr_convert(resampler.get(), to, static_cast<int>(room), samples ? &from : nullptr, count), path);
    for (auto& channel : waiting) channel.resize(before + static_cast<size_t>(made));
}

void FilmEncoder::FillWithSilence(double seconds)
{
    const int64_t end = std::llround(seconds * SoundRate);
    for (;;) {
        // Counts what is encoded and what still waits. A time that the sound has already reached,
        // or a negative one, adds nothing.
        const int64_t missing = end - encodedSamples - static_cast<int64_t>(waiting[0].size());
        if (missing <= 0) return;
        // At most a second at a time, so that a long gap doesn't pile up in memory.
        for (auto& channel : waiting) channel.resize(channel.size() + static_cast<size_t>(std::min<int64_t>(missing, SoundRate)));
        EncodeSound(false);
    }
}

void FilmEncoder::EncodeSound(bool all)
{
    const auto block = static_cast<size_t>(sound.codec->frame_size);
    size_t done = 0;
    // Only the last block of a track may be short. With blocks of 1024, 2500 waiting samples give
    // two and leave 452 for later; `all` sends those too.
    while (waiting[0].size() - done >= block || (all && done < waiting[0].size())) {
        const size_t count = std::min(waiting[0].size() - done, block);
        AVFrame& frame = *sound.frame;
        CheckAv(av_frame_make_writable(&frame), path);
        frame.nb_samples = static_cast<int>(count);
        // The track counts in samples, so the number encoded before this block is its time.
        frame.pts = encodedSamples;
        for (int i = 0; i < SoundChannels; ++i)
            std::copy_n(waiting[i].begin() + static_cast<ptrdiff_t>(done), count, reinterpret_cast<float*>(frame.data[i]));
        Encode(sound, &frame);
        encodedSamples += static_cast<int64_t>(count);
        done += count;
    }
    // Once after the loop, as each removal moves everything that is left.
    for (auto& channel : waiting) channel.erase(channel.begin(), channel.begin() + static_cast<ptrdiff_t>(done));
}

// The order matters: the resampler's remainder joins `waiting`, silence carries the sound to the
// last picture, and only then may a short block go out. The encoders are emptied next, since the
// trailer must know every packet. Nothing can be added afterwards.
void FilmEncoder::Finish()
{
    // There is no resampler if no sound was ever added; the track is then silence alone.
    if (resampler) Resample(nullptr, 0);
    FillWithSilence(static_cast<double>(lastPicture + 1) / pictures.codec->time_base.den);
    EncodeSound(true);
    Encode(pictures, nullptr);
    Encode(sound, nullptr);
    CheckAv(av_write_trailer(file.get()), path);
    // Closed here and not left to the handle, which couldn't report that the last bytes failed to
    // be written.
    CheckAv(avio_closep(&file->pb), path);
}

}
