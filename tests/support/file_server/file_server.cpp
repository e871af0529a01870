/*
 * Serves the files of one folder over HTTP on a loopback port, from a thread that runs httplib's
 * loop while the test's thread reads the log and sets the fault. A request is logged and paired
 * with its fault in one locked step, and the answer then works from its own copy of that fault,
 * piece by piece. Only a stalled answer looks at the shared fault again, which is how a later
 * change releases it.
 */
#include "file_server.h"

#include <httplib.h>
#include <condition_variable>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <utility>

struct FileServer::State {
    struct Flaw {
        std::string path;
        Fault fault = Fault::None;
        size_t byte = 0;
    };

    std::string folder;
    httplib::Server server;
    int port = 0;
    std::thread thread;

    std::mutex lock;  // for what follows
    std::condition_variable flawChanged;
    Flaw flaw;
    std::vector<Request> requests;

    Flaw Record(const std::string& path, const std::string& range)
    {
        const std::lock_guard guard(lock);
        requests.push_back({path, range});
        return path == flaw.path ? flaw : Flaw();
    }

    void Answer(const httplib::Request& request, httplib::Response& response)
    {
        const std::string path = request.path.substr(1);
        const Flaw own = Record(path, request.get_header_value("Range"));
        std::error_code missing;
        const size_t size = std::filesystem::file_size(folder + "/" + path, missing);
        const bool fails = missing || own.fault == Fault::Unavailable;
        // The library applies the ranges after the handler returns. They are emptied here so that
        // an error page isn't sliced and IgnoreRange gets the whole file.
        if (fails || own.fault == Fault::IgnoreRange) const_cast<httplib::Request&>(request).ranges.clear();
        if (fails) {
            response.status = missing ? 404 : 503;
            return response.set_content("<html>Please come back later.</html>", "text/html");
        }
        // The provider below runs after this method has returned, once for each piece, so it
        // shares ownership of the open file.
        const auto file = std::make_shared<std::ifstream>(folder + "/" + path, std::ios::binary);
        response.set_content_provider(size, "application/octet-stream",
                                      [=, this](size_t offset, size_t length, httplib::DataSink& sink) {
                                          return SendPiece(*file, offset, length, own, sink);
                                      });
    }

    bool SendPiece(std::ifstream& file, size_t offset, size_t length, const Flaw& own, httplib::DataSink& sink)
    {
        char piece[65536];
        length = std::min(length, sizeof piece);
        if (!file.seekg(static_cast<std::streamoff>(offset)).read(piece, static_cast<std::streamsize>(length))) return false;

        // With the fault at byte 70000, the piece at offset 65536 is hit, and the byte has index
        // 4464 in it.
        const bool isHit = own.byte >= offset && own.byte < offset + length;
        if (isHit && own.fault == Fault::FlipByte) piece[own.byte - offset] ^= 1;
        if (!isHit || (own.fault != Fault::Cut && own.fault != Fault::Stall)) return sink.write(piece, length);

        sink.write(piece, own.byte - offset);
        std::unique_lock guard(lock);
        // A cut answer doesn't wait while the current fault is still Cut. A stalled one sleeps
        // until another fault is set. Returning false then makes the library give up the
        // connection.
        flawChanged.wait(guard, [&] { return flaw.fault != Fault::Stall; });
        return false;
    }
};

FileServer::FileServer(std::string folder) : state(std::make_unique<State>())
{
    // Writing to a connection that the client has closed raises this signal, which would otherwise
    // end the whole process.
    std::signal(SIGPIPE, SIG_IGN);
    state->folder = std::move(folder);
    httplib::Server& server = state->server;
    server.set_tcp_nodelay(true).set_keep_alive_max_count(1'000'000).set_keep_alive_timeout(2);
    server.Get(".*", [this](const httplib::Request& request, httplib::Response& response) { state->Answer(request, response); });
    state->port = server.bind_to_any_port("127.0.0.1");
    if (state->port < 0) throw std::runtime_error("no free port");
    // The port is bound before the thread starts, so Url is right as soon as the constructor
    // returns.
    state->thread = std::thread([&server] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();
}

FileServer::~FileServer()
{
    // A stalled answer would keep its worker waiting, and the join below would wait for it in
    // turn.
    Heal();
    state->server.stop();
    state->thread.join();
}

std::string FileServer::Url(std::string_view path) const
{
    return "http://127.0.0.1:" + std::to_string(state->port) + "/" + std::string(path);
}

std::vector<FileServer::Request> FileServer::TakeRequests()
{
    const std::lock_guard guard(state->lock);
    return std::exchange(state->requests, {});
}

void FileServer::Spoil(std::string path, Fault fault, size_t byte)
{
    const std::lock_guard guard(state->lock);
    state->flaw = {std::move(path), fault, byte};
    state->flawChanged.notify_all();
}
