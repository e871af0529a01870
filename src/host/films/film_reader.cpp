/*
 * Opens a video file through FFmpeg and hands out its pictures and sound one part at a time, in
 * the order in which the decoders release them. Next moves packets from the file into the decoders
 * and returns as soon as one gives something; the time, the frame and the samples then describe
 * that part until the next call. Sound is converted to one rate and channel count on the way.
 * Seeking empties the decoders and starts this over from another place. File, packet, frame and
 * time are shared without a lock, so only one thread may read at once.
 */
#include "host/films/film_reader.h"

#include "host/render/textures/image_codec.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
#include <libavutil/imgutils.h>
#include <libswresample/swresample.h>
}

namespace host
{

constexpr int64_t MostPixels = int64_t{8192} * 4320, MostBytes = MostPixels * 3;  // of a picture
constexpr int LeastSoundRate = 4000;  // samples a second; each of a slower sound would become very many

/// Playlists are left out, and what isn't a file: they could name others, also in the network.
static AVFormatContext* OpenFile(const std::string& path)
{
    // Holds for all of FFmpeg in this process, not just for this file: 8192 x 4320 x 3 is
    // 106,168,320 bytes, and a quarter more makes 132,710,400 the largest single block.
    av_max_alloc(MostBytes * 5 / 4);  // a packed header may hold gigabytes
    AVDictionary* limits = nullptr;
    av_dict_set(&limits, "protocol_whitelist", "file", 0);
    av_dict_set(&limits, "format_whitelist",
                "mov,matroska,avi,flv,mpegts,mpeg,mpegvideo,m4v,h264,hevc,asf,ogg,gif,wav,mp3,aac,flac,amr", 0);
    AVFormatContext* opened = nullptr;
    const int result = avformat_open_input(&opened, path.c_str(), nullptr, &limits);
    // The dictionary is ours whether or not opening worked, so it goes before the check, which may
    // leave the function.
    av_dict_free(&limits);
    CheckAv(result, path);
    return opened;
}

/// The texts and profiles of a PNG are unpacked whole, and a small file may hold gigabytes. Phones don't film in it.
static void LeaveOutPngs(AVFormatContext& file)
{
    for (AVStream* const stream : std::span(file.streams, file.nb_streams)) {
        if (stream->codecpar->codec_id == AV_CODEC_ID_PNG) stream->codecpar->codec_id = AV_CODEC_ID_NONE;
    }
}

FilmReader::FilmReader(const std::string& path, Parts wanted)
    : path(path), file(OpenFile(path)), packet(av_packet_alloc()), frame(av_frame_alloc())
{
    // Has to come before the stream info is read, because FFmpeg may already open decoders and
    // decode pictures there.
    LeaveOutPngs(*file);
    CheckAv(avformat_find_stream_info(file.get(), nullptr), path);
    if (wanted != Sound) Open(pictures, AVMEDIA_TYPE_VIDEO);
    if (wanted != Pictures) Open(soundTrack, AVMEDIA_TYPE_AUDIO);
    for (int i = 0; i < static_cast<int>(file->nb_streams); ++i) {
        // Packets of the other streams would only be read to be thrown away, so the demuxer may
        // skip them.
        if (i != pictures.stream && i != soundTrack.stream) file->streams[i]->discard = AVDISCARD_ALL;
    }
    if (pictures.codec) OpenPictures();
    if (!pictures.codec && !soundTrack.codec) throw std::runtime_error(path + ": neither pictures nor sound");
    length_ = static_cast<double>(file->duration) / AV_TIME_BASE;
    if (file->duration <= 0) MeasureLength();
}

FilmReader::~FilmReader() = default;

void FilmReader::Open(Track& track, int mediaType)
{
    const AVCodec* decoder = nullptr;
    const int index = av_find_best_stream(file.get(), static_cast<AVMediaType>(mediaType), -1, -1, &decoder, 0);
    // No such stream, or none that can be decoded, is no error here: the track keeps its empty
    // codec, which the other methods take as absent. The constructor throws only when both tracks
    // stay empty.
    if (index < 0) return;
    track.codec.reset(avcodec_alloc_context3(decoder));
    CheckAv(avcodec_parameters_to_context(track.codec.get(), file->streams[index]->codecpar), path);
    track.codec->max_pixels = MostPixels;  // also of those that come later
    track.codec->thread_count = 1;         // a worker decodes ahead anyway
    CheckAv(avcodec_open2(track.codec.get(), decoder, nullptr), path);
    track.stream = index;
}

void FilmReader::OpenPictures()
{
    const AVStream& stream = *file->streams[pictures.stream];
    width_ = stream.codecpar->width, height_ = stream.codecpar->height;
    const int bytes = av_image_get_buffer_size(static_cast<AVPixelFormat>(stream.codecpar->format), width_, height_, 1);
    if (width_ <= 0 || height_ <= 0 || int64_t{width_} * height_ > MostPixels || bytes > MostBytes)
        throw std::runtime_error(path + ": can't show " + std::to_string(width_) + " x " + std::to_string(height_) + " pixels");
    const uint8_t* const matrix = av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
    const double toTheLeft = matrix ? av_display_rotation_get(reinterpret_cast<const int32_t*>(matrix)) : 0;
    // FFmpeg gives the angle counterclockwise, while the turns go clockwise. -90 degrees become 1
    // turn, and 90 become -1, which the mask makes 3. A matrix without a usable rotation gives NaN
    // and leaves the film as it is.
    if (!std::isnan(toTheLeft)) scaler.quarterTurns = static_cast<int>(std::lround(-toTheLeft / 90)) & 3;
    if (scaler.quarterTurns % 2) std::swap(width_, height_);
}

bool FilmReader::hasSound() const
{
    return av_find_best_stream(file.get(), AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0) >= 0;
}

double FilmReader::TimeOf(int stream, int64_t ticks) const
{
    const int64_t start = file->start_time == AV_NOPTS_VALUE ? 0 : file->start_time;
    // Files needn't begin at zero. With a time base of 1/90000 and a start of 1,400,000
    // microseconds, tick 216,000 is 2.4 - 1.4 = 1 second.
    return static_cast<double>(ticks) * av_q2d(file->streams[stream]->time_base) - static_cast<double>(start) / AV_TIME_BASE;
}

// Takes the latest end of a packet, without decoding anything. A packet without a time is taken to
// follow all that came before, so its duration is added to the length so far. The place in the
// file is lost, hence the jump back to the start.
void FilmReader::MeasureLength()
{
    length_ = 0;
    while (av_read_frame(file.get(), packet.get()) >= 0) {
        const double start = packet->pts == AV_NOPTS_VALUE ? length_ : TimeOf(packet->stream_index, packet->pts);
        const AVRational unit = file->streams[packet->stream_index]->time_base;
        length_ = std::max(length_, start + static_cast<double>(packet->duration) * av_q2d(unit));
        av_packet_unref(packet.get());
    }
    Seek(0);
}

// ---- Decoding

static bool IsEndlessPicture(const AVCodecContext& codec, const AVPacket& packet)
{
    return codec.codec_id == AV_CODEC_ID_MJPEG &&
           ImageCodec::HasTooManyScans(std::as_bytes(std::span(packet.data, static_cast<size_t>(packet.size))));
}

bool FilmReader::Receive(Track& track)
{
    if (!track.codec || avcodec_receive_frame(track.codec.get(), frame.get()) < 0) return false;
    const AVRational rate = file->streams[track.stream]->avg_frame_rate;
    // Without a timestamp a part comes one average frame after the last, 0.04 seconds later at 25
    // a second. Where no rate is known either, the time stays.
    if (frame->best_effort_timestamp != AV_NOPTS_VALUE)
        time_ = TimeOf(track.stream, frame->best_effort_timestamp);
    else if (rate.num > 0)
        time_ += av_q2d(av_inv_q(rate));
    return true;
}

FilmReader::Part FilmReader::Next()
{
    for (;;) {
        // The decoders are emptied before more is read: a packet may yield several frames, and a
        // full decoder would refuse the next packet.
        if (Receive(pictures)) return Part::Picture;
        while (Receive(soundTrack)) {
            if (Resample()) return Part::Sound;
        }
        // Checked only after both decoders had their turn, so the frames they held back at the end
        // of the file still come out. From then on each call returns End until a Seek.
        if (hasEnded) return Part::End;
        hasEnded = av_read_frame(file.get(), packet.get()) < 0;
        for (const Track* track : {&pictures, &soundTrack}) {
            if (!track->codec) continue;
            if (hasEnded)
                avcodec_send_packet(track->codec.get(), nullptr);  // gives out what it still keeps
            else if (packet->stream_index == track->stream && !IsEndlessPicture(*track->codec, *packet))
                avcodec_send_packet(track->codec.get(), packet.get());  // a damaged one is left out
        }
        av_packet_unref(packet.get());
    }
}

/// False for sound that nobody could play, which is left out. Its kind may change in the middle of a film.
bool FilmReader::Resample()
{
    if (frame->sample_rate < LeastSoundRate) return false;
    const AvHandle<AVFrame> resampled(av_frame_alloc());
    av_channel_layout_default(&resampled->ch_layout, SoundChannels);
    resampled->format = AV_SAMPLE_FMT_S16;
    resampled->sample_rate = SoundRate;
    if (!resampler) resampler.reset(swr_alloc());
    // The first conversion sets the resampler up for the frame's format. A later frame of another
    // format is refused, and closing the resampler lets the second try set it up anew.
    const auto convert = [&] { return swr_convert_frame(resampler.get(), resampled.get(), frame.get()) >= 0; };
    if (!convert()) {  // it isn't what came before
        swr_close(resampler.get());
        if (!convert()) return false;
    }
    const auto* const samples = reinterpret_cast<const int16_t*>(resampled->data[0]);
    sound.assign(samples, samples + static_cast<ptrdiff_t>(resampled->nb_samples) * SoundChannels);
    return true;
}

void FilmReader::Seek(double seconds)
{
    const int64_t start = file->start_time == AV_NOPTS_VALUE ? 0 : file->start_time;
    const auto target = static_cast<int64_t>(std::clamp(seconds, 0.0, length_) * AV_TIME_BASE) + start;
    const bool hasTimes = !(file->iformat->flags & AVFMT_NOTIMESTAMPS);
    // Lands at or before the target, so callers must decode on to the exact time. Formats without
    // timestamps, and files where the jump fails, start again from their first byte.
    if (!hasTimes || av_seek_frame(file.get(), -1, target, AVSEEK_FLAG_BACKWARD) < 0)
        CheckAv(av_seek_frame(file.get(), -1, 0, AVSEEK_FLAG_BYTE), path);
    for (const Track* track : {&pictures, &soundTrack}) {
        // Drops frames from the old place. It also wakes a decoder that was drained at the end of
        // the file, which would take no more packets otherwise.
        if (track->codec) avcodec_flush_buffers(track->codec.get());
    }
    hasEnded = false;
    time_ = 0;
}

AvHandle<AVFrame> FilmReader::TakePicture()
{
    // The caller owns the picture from here on. An empty frame takes its place, as Receive needs
    // one to fill.
    return std::exchange(frame, AvHandle<AVFrame>(av_frame_alloc()));
}

}
