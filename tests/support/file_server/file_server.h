#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

/// A real HTTP server on this machine that serves a folder, whole or in ranges, and misbehaves when it is told to.
class FileServer
{
public:
    enum class Fault {
        None,
        Cut,          // hangs up before the byte
        Stall,        // sends nothing from the byte on
        FlipByte,     // changes the byte
        IgnoreRange,  // sends the whole file
        Unavailable,  // answers 503 with a page
    };
    struct Request {
        std::string path, range;  // below the folder; the header's value
    };

    explicit FileServer(std::string folder);
    ~FileServer();

    std::string Url(std::string_view path) const;
    std::vector<Request> TakeRequests();  // since the last call

    /// For the requests of one file that come from now on. `byte` counts from the start of the file.
    void Spoil(std::string path, Fault fault, size_t byte = 0);
    void Heal() { Spoil("", Fault::None); }  // also ends the stalled answers

private:
    struct State;
    const std::unique_ptr<State> state;
};
