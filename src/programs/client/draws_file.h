#pragma once

#include "host/render/device/recording_device.h"

#include <fstream>

/// Writes down what the device records, frame by frame. Throws when the file can't be written.
class DrawsFile
{
public:
    explicit DrawsFile(const std::string& path) : path(path), file(path)
    {
        Check();
        host::RecordingDevice::Get().level = host::RecordingDevice::Level::Draws;
    }

    void AddFrame(int64_t number)
    {
        file << "frame " << number << '\n' << host::RecordingDevice::Get().Dump() << std::flush;
        Check();
    }

private:
    void Check() const
    {
        if (!file) throw std::runtime_error("can't write " + path);
    }

    const std::string path;
    std::ofstream file;
};
