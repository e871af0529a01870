#include "host/films/film_reader.h"

#include "host/render/textures/pixel_image.h"

#include <algorithm>
#include <stdexcept>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace host
{

FilmReader::FilmReader(const std::string& path, Parts wanted)
    : path(path), packet(av_packet_alloc()), frame(av_frame_alloc()), shown(av_frame_alloc())
{
    AVFormatContext* opened = nullptr;
    CheckAv(avformat_open_input(&opened, path.c_str(), nullptr, nullptr), path);
    file.reset(opened);
    CheckAv(avformat_find_stream_info(opened, nullptr), path);
    if (wanted != Sound) Open(pictures, AVMEDIA_TYPE_VIDEO);
    if (wanted != Pictures) Open(soundTrack, AVMEDIA_TYPE_AUDIO);
    for (unsigned i = 0; i < opened->nb_streams; ++i) {
        const int index = static_cast<int>(i);
        if (index != pictures.stream && index != soundTrack.stream) opened->streams[i]->discard = AVDISCARD_ALL;
    }
    if (pictures.stream < 0 && soundTrack.stream < 0) throw std::runtime_error(path + ": neither pictures nor sound");
}

FilmReader::~FilmReader() = default;

void FilmReader::Open(Track& track, int mediaType)
{
    const AVCodec* decoder = nullptr;
    const int index = av_find_best_stream(file.get(), static_cast<AVMediaType>(mediaType), -1, -1, &decoder, 0);
    if (index < 0) return;
    track.codec.reset(avcodec_alloc_context3(decoder));
    CheckAv(avcodec_parameters_to_context(track.codec.get(), file->streams[index]->codecpar), path);
    CheckAv(avcodec_open2(track.codec.get(), decoder, nullptr), path);
    track.stream = index;
}

int FilmReader::width() const
{
    return pictures.codec ? pictures.codec->width : 0;
}

int FilmReader::height() const
{
    return pictures.codec ? pictures.codec->height : 0;
}

double FilmReader::length() const
{
    return file->duration > 0 ? static_cast<double>(file->duration) / AV_TIME_BASE : 0;
}

bool FilmReader::hasSound() const
{
    return av_find_best_stream(file.get(), AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0) >= 0;
}

// ---- Decoding

bool FilmReader::Receive(Track& track)
{
    if (!track.codec || avcodec_receive_frame(track.codec.get(), frame.get()) < 0) return false;
    const AVStream& stream = *file->streams[track.stream];
    const int64_t start = file->start_time == AV_NOPTS_VALUE ? 0 : file->start_time;
    time_ =
        static_cast<double>(frame->best_effort_timestamp) * av_q2d(stream.time_base) - static_cast<double>(start) / AV_TIME_BASE;
    return true;
}

FilmReader::Part FilmReader::Next()
{
    for (;;) {
        if (Receive(pictures)) return Part::Picture;
        if (Receive(soundTrack)) {
            Resample();
            return Part::Sound;
        }
        if (hasEnded) return Part::End;
        hasEnded = av_read_frame(file.get(), packet.get()) < 0;
        for (const Track* track : {&pictures, &soundTrack}) {
            if (!track->codec) continue;
            if (hasEnded)
                avcodec_send_packet(track->codec.get(), nullptr);  // gives out what it still keeps
            else if (packet->stream_index == track->stream)
                avcodec_send_packet(track->codec.get(), packet.get());  // a damaged one is left out
        }
        av_packet_unref(packet.get());
    }
}

void FilmReader::Resample()
{
    if (!resampler) {
        AVChannelLayout layout{};
        av_channel_layout_default(&layout, SoundChannels);
        SwrContext* created = nullptr;
        CheckAv(swr_alloc_set_opts2(&created, &layout, AV_SAMPLE_FMT_S16, SoundRate, &frame->ch_layout,
                                    static_cast<AVSampleFormat>(frame->format), frame->sample_rate, 0, nullptr),
                path);
        resampler.reset(created);
        CheckAv(swr_init(created), path);
    }
    const int room = CheckAv(swr_get_out_samples(resampler.get(), frame->nb_samples), path);
    sound.resize(static_cast<size_t>(room) * SoundChannels);
    auto* to = reinterpret_cast<uint8_t*>(sound.data());
    const int made = CheckAv(
        swr_convert(resampler.get(), &to, room, const_cast<const uint8_t**>(frame->extended_data), frame->nb_samples), path);
    sound.resize(static_cast<size_t>(made) * SoundChannels);
}

void FilmReader::Seek(double seconds)
{
    const int64_t start = file->start_time == AV_NOPTS_VALUE ? 0 : file->start_time;
    const auto target = static_cast<int64_t>(std::clamp(seconds, 0.0, length()) * AV_TIME_BASE) + start;
    CheckAv(av_seek_frame(file.get(), -1, target, AVSEEK_FLAG_BACKWARD), path);
    for (const Track* track : {&pictures, &soundTrack}) {
        if (track->codec) avcodec_flush_buffers(track->codec.get());
    }
    hasEnded = isAhead = false;
    shownTime = -1;
}

// ---- Pictures

bool FilmReader::Show(double seconds)
{
    constexpr double MostSkipped = 3;
    const bool isNew = shownTime < 0;
    if (isNew ? hasEnded : seconds < shownTime || (isAhead && seconds > time_ + MostSkipped)) Seek(seconds);
    for (bool isOther = false;; isOther = true) {
        while (!isAhead) {
            const Part part = Next();
            if (part == Part::End) return isOther;
            isAhead = part == Part::Picture;
        }
        if (shownTime >= 0 && time_ > seconds) return isOther;
        std::swap(frame, shown);
        shownTime = std::max(time_, 0.0);
        isAhead = false;
    }
}

void FilmReader::Scale(int format, int width, int height, uint8_t* const planes[], const int strides[]) const
{
    const AVFrame& source = shownTime >= 0 ? *shown : *frame;
    if (!source.data[0]) return;
    scaler.reset(sws_getCachedContext(scaler.release(), source.width, source.height, static_cast<AVPixelFormat>(source.format),
                                      width, height, static_cast<AVPixelFormat>(format), SWS_BILINEAR, nullptr, nullptr,
                                      nullptr));
    if (scaler) sws_scale(scaler.get(), source.data, source.linesize, 0, source.height, planes, strides);
}

void FilmReader::Draw(PixelImage& target) const
{
    PixelImage converted;
    const bool isKnown = AvFormatOf(target.format) >= 0;
    if (!isKnown) converted = PixelImage(TextureFormat::RGBA32, target.width, target.height);
    PixelImage& drawn = isKnown ? target : converted;
    drawn.Open();
    target.Open();
    const int row = drawn.width * static_cast<int>(PixelSize(drawn.format));
    uint8_t* const planes[] = {reinterpret_cast<uint8_t*>(drawn.At(0, drawn.height - 1))};
    const int strides[] = {-row};  // the bottom row comes first
    Scale(AvFormatOf(drawn.format), drawn.width, drawn.height, planes, strides);
    if (isKnown) return;
    const size_t count = static_cast<size_t>(target.width) * static_cast<size_t>(target.height);
    CopyPixels(drawn.format, drawn.bytes.data(), target.format, target.bytes.data(), count);
}

void FilmReader::Draw(uint8_t* y, uint8_t* u, uint8_t* v, int stride) const
{
    uint8_t* const planes[] = {y, u, v};
    const int strides[] = {stride, stride / 2, stride / 2};
    Scale(AV_PIX_FMT_YUV420P, width(), height(), planes, strides);
}

}
