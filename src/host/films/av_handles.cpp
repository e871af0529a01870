/*
 * Ties FFmpeg's objects and conventions to the host's: each kind of object is freed by the
 * library's own function, texture formats become pixel formats, and negative results become
 * exceptions.
 */
#include "host/films/av_handles.h"

#include "host/render/textures/pixel_format.h"

#include <stdexcept>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace host
{

// The comma gives the call a value, so that it runs while static variables are set up.
static const bool isQuiet = (av_log_set_level(AV_LOG_FATAL), true);  // errors are thrown

void AvDelete::operator()(AVCodecContext* codec) const
{
    avcodec_free_context(&codec);
}

void AvDelete::operator()(AVFormatContext* file) const
{
    // Only a file opened for reading has an input format. One being written owns its `pb`
    // separately, which is null if it was never opened or is already closed; `avio_closep` accepts
    // that.
    if (file->iformat) return avformat_close_input(&file);
    avio_closep(&file->pb);
    avformat_free_context(file);
}

void AvDelete::operator()(AVFrame* frame) const
{
    av_frame_free(&frame);
}

void AvDelete::operator()(AVPacket* packet) const
{
    av_packet_free(&packet);
}

void AvDelete::operator()(SwrContext* resampler) const
{
    swr_free(&resampler);
}

void AvDelete::operator()(SwsContext* scaler) const
{
    sws_freeContext(scaler);
}

int AvFormatOf(TextureFormat format)
{
    switch (format) {
        case TextureFormat::RGBA32: return AV_PIX_FMT_RGBA;
        case TextureFormat::ARGB32: return AV_PIX_FMT_ARGB;
        case TextureFormat::RGB24: return AV_PIX_FMT_RGB24;
        default: return AV_PIX_FMT_NONE;
    }
}

int CheckAv(int result, const std::string& what)
{
    if (result >= 0) return result;
    char reason[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(result, reason, sizeof reason);
    throw std::runtime_error(what + ": " + reason);
}

}
