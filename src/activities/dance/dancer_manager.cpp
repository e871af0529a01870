/*
 * Keeps the list of dance controllers, ticks them, and answers requests for notations and scores.
 * A controller enters the list once it is created, is ticked by `CommonUpdate`, and leaves at the
 * start of the first update after it was destroyed. Notations travel through the shared HTTP
 * manager and end in the caller's callback, with local files in front of the downloads. Scoring
 * keeps no state here: beats and weights go to the one shared `DanceAnalyzer`, where new values
 * replace those set before.
 */
#include "activities/dance/dancer_manager.h"

#include "activities/dance/dance_analyzer.h"
#include "activities/dance/dance_controller.h"
#include "app/app_facade.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "host/object/describe.h"
#include "net/http_manager.h"
#include "net/save_file.h"

namespace Draxen::Manager
{

using Dancer::DanceAnalyzer;
using Dancer::DanceController;
using DraXen::Http::WebResultBase;
using Utility::FileUtil;

// Defined here because the header only forward-declares `DanceController`, while this file sees
// the full type when the held controllers are let go.
DancerManager::DancerManager() = default;
DancerManager::~DancerManager() = default;

/// The callbacks of a dance may destroy controllers and make new ones, which wait for the next frame.
void DancerManager::CommonUpdate()
{
    constexpr float LongestFrame = 1;
    // 0.9 seconds pass as they are, while 1.2 seconds become 0, so a long stall doesn't make the
    // dance jump ahead.
    const float passed = deltaTime() < LongestFrame ? deltaTime() : 0;  // in the background the music pauses, too
    std::erase_if(dancers, [](const Held<DanceController>& dancer) { return dancer->isDestroyed; });
    // `count` is taken before the first tick, so controllers appended by a callback aren't
    // reached. The second bound covers a callback that empties the list: with 3 at the start and 0
    // left, the loop ends instead of reading past the end.
    for (size_t i = 0, count = dancers.size(); i < std::min(count, dancers.size()); ++i) {
        // A copy, not a reference: a callback that lists another controller may move the vector's
        // storage, and the copy also holds this one until its tick is over.
        const Held<DanceController> dancer = dancers[i];
        if (!dancer->isDestroyed) dancer->CommonUpdate(passed);
    }
}

void DancerManager::Destroy()
{
    // The list is emptied before the first controller is destroyed, so code run by that can't
    // change the list being walked.
    for (const Held<DanceController>& dancer : std::exchange(dancers, {})) dancer->Destroy();
}

Held<DanceController> DancerManager::List(Held<DanceController> dancer)
{
    // A controller may come out of its creation already destroyed; that is how failure shows, and
    // the caller gets null. `dancer` itself must not be null.
    return dancer->isDestroyed ? nullptr : dancers.emplace_back(dancer);
}

Held<DanceController> DancerManager::CreateDanceController(uint32_t entId)
{
    return List(DanceController::Create(entId));
}

Held<DanceController> DancerManager::CreateDanceControllerOnUIAvatar(GUIs::UIAvatar* avatar, bool cameraFollow)
{
    return List(DanceController::Create(avatar, cameraFollow));
}

Held<DanceController> DancerManager::GetDanceController(uint32_t entId) const
{
    // Goes through the list in order of creation, so the first match wins.
    for (const Held<DanceController>& dancer : dancers) {
        if (dancer->bindEntityId == entId) return dancer;
    }
    return nullptr;
}

// ---- Notations

void DancerManager::UploadTextToS3(std::string str, std::string token, DraXen::Http::ResultCallback onUploadComplete)
{
    AppFacade::httpManager->AsyncUploadTextToS3(std::move(token), std::move(str), onUploadComplete);
}

void DancerManager::GetText(std::string fileName, DraXen::Http::ResultCallback onDownloadComplete)
{
    AppFacade::httpManager->AsyncDownloadData(std::move(fileName), onDownloadComplete);
}

void DancerManager::SaveNotation(std::string content, std::string token, NotationCallback callback)
{
    UploadTextToS3(std::move(content), std::move(token), [callback](Held<WebResultBase> upload) {
        if (upload->isSuccess)
            callback(RESULT_OK, upload->json.value_or(""));
        else
            callback(RESULT_ERR, upload->errorMessage.value_or(""));
    });
}

void DancerManager::LoadNotation(std::string url, NotationCallback callback)
{
    // The part after the last slash names the cache file: "a/b/c" gives "c.json". Without a slash
    // `rfind` gives `npos`, and adding 1 wraps to 0, which takes the whole string.
    const std::string name = url.substr(url.rfind('/') + 1);
    const std::string cachePath = Utility::PUtil::persistentDataPath() + "/DancerCache/" + name + ".json";
    // A missing file and an empty one both count as not cached.
    const std::string cached = FileUtil::ReadText(cachePath).value_or("");
    if (!cached.empty()) return callback(RESULT_OK, cached);

    GetText(std::move(url), [callback, cachePath](Held<WebResultBase> download) {
        if (!callback) return;
        if (!download->isSuccess) return callback(RESULT_ERR, "");
        const std::string text = download->result.value_or("");
        // Empty text isn't stored, as it would read as a miss anyway, but is still reported as a
        // success.
        if (!text.empty()) SaveFileToLocal(cachePath, text);
        callback(RESULT_OK, text);
    });
}

// ---- Scores

float DancerManager::AnalyzeClipScore(std::optional<std::string_view> prevClipName, std::string_view clipName, float insertPos,
                                      float clipLength, Vector4 offset) const
{
    return DanceAnalyzer::Instance().GetClipScore(prevClipName, clipName, insertPos, clipLength, offset);
}

void DancerManager::LoadMusicBeats(std::optional<std::vector<float>> musicBeats)
{
    DanceAnalyzer::Instance().musicBeats = std::move(musicBeats);
}

std::optional<std::vector<float>> DancerManager::GetClipBeats(std::optional<std::string_view> clipName) const
{
    return DanceAnalyzer::Instance().GetClipBeats(clipName);
}

void DancerManager::SetScoringWeight(const std::vector<float>& weightList)
{
    auto& weights = DanceAnalyzer::Instance().scoreWeight;
    // The smaller size bounds the copy, so surplus values are ignored instead of written past the
    // end.
    std::copy_n(weightList.begin(), std::min(weightList.size(), weights.size()), weights.begin());
}

void DancerManager::Describe(TypeBuilder<DancerManager>& t)
{
    t.Name("Draxen.Manager.DancerManager").Base<DZ::Core::BaseManager>();
    t.Method("CreateDanceController", &DancerManager::CreateDanceController);
    t.Method("CreateDanceControllerOnUIAvatar", &DancerManager::CreateDanceControllerOnUIAvatar);
    t.Method("SaveNotation", &DancerManager::SaveNotation);
    t.Method("LoadNotation", &DancerManager::LoadNotation);
    t.Method("AnalyzeClipScore", &DancerManager::AnalyzeClipScore);
    t.Method("LoadMusicBeats", &DancerManager::LoadMusicBeats);
    t.Method("GetClipBeats", &DancerManager::GetClipBeats);
    t.Method("SetScoringWeight", &DancerManager::SetScoringWeight);
}

static const Registered<DancerManager> registered;

}
