/*
 * Receives the screen recorder's and video editor's messages and raises them as events of
 * `ScreenShot` and `VideoEditorUtils`. Messages come in as methods called by name, listed in
 * `Describe`; state reports can also be queued, and `Update` then raises them frame by frame. The
 * queue and its lock are shared by the whole program.
 */
#include "platform/screenrecord/mono_object.h"

#include "core/guarded.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "platform/screenrecord/screen_shot.h"
#include "platform/screenrecord/video_editor_utils.h"

#include <deque>
#include <mutex>

namespace Kerrow::QXV1::ScreenShot
{

namespace
{

// Spreads a burst over several frames: 25 waiting reports go out as 10, 10 and 5.
constexpr size_t ReportsPerFrame = 10;

std::mutex queueLock;
std::deque<std::string> queuedReports;

void OnGameRecordStateCode(std::string_view report)
{
    Guarded("", [&] { ScreenShot::Inst().onGameRecordStateCode.Raise(report); });
}

// Turns a failed parse into an exception, so that no event is raised with a made-up number.
template <class T>
T Required(std::optional<T> number)
{
    if (!number) throw std::invalid_argument("the video editor's report is no number");
    return *number;
}

}

MonoObject& MonoObject::Inst()
{
    static Ref<MonoObject> instance;
    // Made at the first use, on an object that is kept when scenes change, so that messages still
    // find their receiver.
    if (!instance) {
        const Ref<GameObject> object = GameObject::Create("ScreenMonoObject");
        object->hideFlags = HideFlags::NotSaved;
        Scenes::KeepAcrossLoads(object.Get());
        instance = object->AddComponent<MonoObject>();
    }
    return *instance;
}

// Only stores the report, under the lock, so other threads may call it; the event is raised later
// by `Update`.
void MonoObject::QueueOnMainThread(std::string stateReport)
{
    const std::lock_guard guard(queueLock);
    queuedReports.push_back(std::move(stateReport));
}

void MonoObject::Update()
{
    // Reports are moved out under the lock and raised after its release. A handler may thus queue
    // another report without a deadlock, and slow handlers don't hold up the threads that queue.
    std::vector<std::string> reports;
    {
        const std::lock_guard guard(queueLock);
        for (; !queuedReports.empty() && reports.size() < ReportsPerFrame; queuedReports.pop_front())
            reports.push_back(std::move(queuedReports.front()));
    }
    for (const std::string& report : reports) OnGameRecordStateCode(report);
}

void MonoObject::Describe(TypeBuilder<MonoObject>& t)
{
    using Message = std::string_view;
    using Editor = VideoEditorUtils;
    // The names are what the messages are addressed to, so they must stay as they are when the C++
    // side is renamed.
    const auto on = [&t](const char* name, auto handler) { t.Method<Access::None>(name, handler); };
    t.Name("Kerrow.QXV1.ScreenShot.MonoObject").Base<Component>();

    on("OnStartRecord", [](MonoObject&, Message) { ScreenShot::Inst().onScreenVideoStart.Raise(); });
    on("OnStopRecord", [](MonoObject&, Message) { ScreenShot::Inst().onScreenStop.Raise(); });
    on("OnErrorRecord", [](MonoObject&, Message text) {
        using enum EnumScreenShotErrorCode;
        // The reason is recognised only by this exact wording, case included; other texts count as
        // `OtherError`.
        const bool isRefused = text.find("Cannot Get Screen Projection Permission") != text.npos;
        ScreenShot::Inst().onScreenError.Raise(isRefused ? ProjectPermissionError : OtherError);
    });
    // Raised at once, without passing through the queue.
    on("OnGameRecordStateCode", [](MonoObject&, Message text) { OnGameRecordStateCode(text); });

    on("OnTranscodeCompleted",
       [](MonoObject&, Message code) { Editor::Inst().onTranscodeCompleted.Raise(Required(ParseInt(code))); });
    on("OnTranscodeProgress",
       [](MonoObject&, Message part) { Editor::Inst().onTranscodeProgress.Raise(Required(ParseDouble(part))); });
    on("OnTranscodeFailed", [](MonoObject&, Message) { Editor::Inst().onTranscodeFailed.Raise(); });
    on("OnTranscodeCanceled", [](MonoObject&, Message) { Editor::Inst().onTranscodeCanceled.Raise(); });
    on("OnTrimEditor", [](MonoObject&, Message code) { Editor::Inst().onTrimAction.Raise(Required(ParseInt(code))); });
    on("OnGetCoverEditor", [](MonoObject&, Message code) { Editor::Inst().onGetCoverAction.Raise(Required(ParseInt(code))); });
    on("OnMergeVideoListEditor",
       [](MonoObject&, Message code) { Editor::Inst().onMergeVideoListAction.Raise(Required(ParseInt(code))); });
    on("OnVideoEditor", [](MonoObject&, Message name, int errorCode) {
        // The code arrives as a number here and needs no parsing. Other names are ignored.
        if (name == "onTrimAction") Editor::Inst().onTrimAction.Raise(errorCode);
    });
}

static const Registered<MonoObject> registered;

}
