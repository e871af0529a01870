/*
 * Lets scripts edit films through two doors: the methods of a Java class and the command
 * "transcodeVideo" of the media kit. Trimming, joining, sound and covers run in the call itself
 * and return a code. Transcoding runs on a worker and reports to the main thread, where each door
 * turns the reports into its own kind of message. Exceptions of the editing code end in Try, which
 * logs them and makes them a code.
 */
#include "host/kits/video_editor_peer.h"

#include "host/device/log.h"
#include "host/films/film_editing.h"
#include "host/jobs/main_thread.h"
#include "host/jobs/workers.h"
#include "host/kits/host_messages.h"
#include "host/kits/java.h"
#include "host/kits/sdk_media_peer.h"

namespace host
{

namespace
{

using Files = std::vector<std::string>;
// Scripts give times in milliseconds, so a trim from 1500 passes on 1.5.
constexpr double Millisecond = 0.001;

// Only exceptions derived from std::exception are turned into a code; others pass through.
template <class F>
int Try(F&& edit)
{
    try {
        edit();
        return VideoEditorPeer::Success;
    } catch (const std::exception& e) {
        Log::Write(LogType::Error, std::string("can't edit the film: ") + e.what());
        return VideoEditorPeer::Failed;
    }
}

void Answer(const char* method, const std::string& text = {})
{
    HostMessages::Post("ScreenMonoObject", method, text);
}

/// What the main thread hears of a transcoding: the share that is done, and the code at its end.
struct Reports {
    // Both are called on the main thread, by way of MainThread::Post.
    std::function<void(double share)> onProgress;
    std::function<void(int code)> onEnd;
};

/// Each film gets the size of the reference, or keeps its own without one.
void Transcode(const std::string& reference, const Files& films, const Files& outputs, const Reports& reports)
{
    // Everything is captured by copy, since the caller returns before the worker is done.
    Workers::Run([=] {
        const int result = Try([&] {
            // Thrown inside Try, so lists of unequal length are reported through onEnd like a
            // failed film.
            if (films.size() != outputs.size()) throw std::invalid_argument("as many films are needed as names for the new ones");
            for (size_t i = 0; i < films.size(); ++i) {
                FilmEditing::Join({films[i]}, outputs[i], reference);
                // Counts films, not their length: after the first of four the share is 0.25. A
                // failure ends the loop, and the films finished before it stay where they were
                // written.
                const double share = static_cast<double>(i + 1) / static_cast<double>(films.size());
                MainThread::Post([reports, share] { reports.onProgress(share); });
            }
        });
        // Posted once for each job, after the last progress. Two empty lists lead straight here
        // with success.
        MainThread::Post([reports, result] { reports.onEnd(result); });
    });
}

Files Texts(const Json& list)
{
    Files texts;
    for (const Json& text : list.Items()) texts.push_back(text.AsText());
    return texts;
}

}

void VideoEditorPeer::Define()
{
    JavaHost::Define("com.kerrow.QXV1.VideoEditoUtils")
        .AcceptAll()
        .Method("Trim",
                [](const std::string& film, const std::string& output, int from, int to) {
                    return Try([&] { FilmEditing::Trim(film, output, from * Millisecond, to * Millisecond); });
                })
        .Method("MergeVideoList",
                [](const Files& films, const std::string& output, int) { return Try([&] { FilmEditing::Join(films, output); }); })
        .Method("AddAudio",
                [](const std::string& film, const std::string& sound, const std::string& output) {
                    return Try([&] { FilmEditing::AddSound(film, sound, output, {}); });
                })
        .Method("MixAudio",
                [](const std::string& film, const std::string& sound, const std::string& output, double filmVolume,
                   double soundVolume, int64_t from, int64_t to, int loop, int isRatio, double filmRatio, double soundRatio) {
                    // The flag chooses between two pairs of numbers: with isRatio 1 and ratios 0.3
                    // and 0.7 these are the volumes, and filmVolume and soundVolume are ignored.
                    const FilmEditing::Mix mix{isRatio ? filmRatio : filmVolume, isRatio ? soundRatio : soundVolume,
                                               static_cast<double>(from) * Millisecond, static_cast<double>(to) * Millisecond,
                                               loop != 0};
                    return Try([&] { FilmEditing::AddSound(film, sound, output, mix); });
                })
        .Method("GetCover", [](const std::string& film, const std::string& image, float scale,
                               int) { return Try([&] { FilmEditing::SaveCover(film, image, scale); }); })
        .Method("TransCodeVideoByMediaCodec", [](const std::string& reference, const Files& films, const Files& outputs, int) {
            Transcode(reference, films, outputs,
                      {[](double share) { Answer("OnTranscodeProgress", std::to_string(share)); },
                       [](int code) { code == Success ? Answer("OnTranscodeCompleted", "0") : Answer("OnTranscodeFailed"); }});
            // Says only that the work was handed over. How it ended comes later, as
            // "OnTranscodeCompleted" or "OnTranscodeFailed".
            return Success;
        });
}

void VideoEditorPeer::AnswerOn(SdkMediaPeer& kit)
{
    static constexpr char Command[] = "transcodeVideo";
    // The rule has no delay, so the job is read within the call.
    kit.On(Command, "", 0, {[](SdkMediaPeer& peer, const Json& command) {
               const Json& job = command["transcode_by_reference_video"];
               // A transcoding may outlast the kit, so it holds the kit weakly and its reports are
               // dropped when the kit is gone.
               const auto answer = [kit = peer.weak_from_this()](const char* key, const Json& value) {
                   if (const auto receiver = kit.lock()) receiver->Send(Json::Object({{"methodId", Command}, {key, value}}));
               };
               // Progress is sent only if the command asked for it; the result is sent in either
               // case, with the code as its value.
               Transcode(job.Text("ref_file"), Texts(job["in_files"]), Texts(job["out_files"]),
                         {[answer, isWanted = command.Bool("needProgress")](double share) {
                              if (isWanted) answer("progress", share);
                          },
                          [answer](int code) { answer("result", code); }});
               // Null keeps the kit from answering now; the messages come from the reports above.
               return Json();
           }});
}

}
