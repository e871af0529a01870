#pragma once

#include <memory>
#include <string>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVPacket;
struct SwrContext;
struct SwsContext;

namespace host
{

/// Frees what FFmpeg's libraries hand out.
struct AvDelete {
    void operator()(AVCodecContext* codec) const;
    void operator()(AVFormatContext* file) const;
    void operator()(AVFrame* frame) const;
    void operator()(AVPacket* packet) const;
    void operator()(SwrContext* resampler) const;
    void operator()(SwsContext* scaler) const;
};
template <class T>
using AvHandle = std::unique_ptr<T, AvDelete>;

enum class TextureFormat : int;
int AvFormatOf(TextureFormat format);  // -1 for one that FFmpeg doesn't have

/// Returns the result of such a call. Throws `std::runtime_error` with the library's reason when it is negative.
int CheckAv(int result, const std::string& what);

}
