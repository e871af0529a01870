/*
 * Adapts a loaded cutscene to the player and the scripts: it mutes groups of tracks, fills in the
 * name plates, moves the camera clips, switches the canvas and moves models under the cutscene's
 * root. Changes to the timeline go through `Adjust`, which notes the field in `adjustments` before
 * it writes and marks the running graph as outdated. `SetMuted` also collects what it mutes in
 * `muted`, which decides later what objects are created, so a group has to be muted before the
 * creation starts.
 */
#include "cutscene/cutscene_initializer.h"

#include "app/app_facade.h"
#include "cutscene/cutscene_player.h"
#include "cutscene/environment_handle.h"
#include "cutscene/references/asset_factory.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/object/member_path.h"
#include "host/ui/canvas.h"
#include "ui/framework/ui_manager.h"

#include <algorithm>

namespace Draxen::Timeline
{

/// The groups that hold one variant of a cutscene for each physique of the player.
constexpr std::string_view playerGroupNameList[] = {"10004", "10005", "10006"};

// Compares whole names, so "10004" matches and "10004_b" doesn't.
static bool IsPhysiqueName(std::string_view name)
{
    return std::find(std::begin(playerGroupNameList), std::end(playerGroupNameList), name) != std::end(playerGroupNameList);
}

// Compares the class's own short name, so a derived class with another name doesn't match. A null
// asset gives false.
static bool IsExactly(const Ref<Object>& asset, std::string_view className)
{
    return asset && asset->Class()->ShortName() == className;
}

Value CutsceneInitializer::AssetField::Read(const Thing& field)
{
    const auto& [asset, path] = field;
    return asset->Class()->Path(path).Get(asset.Get());
}

// The asset may be gone by the time its value is put back, and then there is nothing to restore.
void CutsceneInitializer::AssetField::Restore(const Thing& field, const Value& value)
{
    const auto& [asset, path] = field;
    if (asset) asset->Class()->Path(path).Set(asset.Get(), value);
}

void CutsceneInitializer::Adjust(Object& asset, std::string_view memberPath, const Value& value)
{
    // The field has to be borrowed before the write below, while it still holds its former value.
    adjustments.emplace_back().Borrow({&asset, std::string(memberPath)});
    asset.Class()->Path(memberPath).Set(&asset, value);
    if (director()) player->outdated = director()->graph();
}

// ---- Groups of tracks

void CutsceneInitializer::SetMuted(TimelineTrack& track, bool isMuted)
{
    // Children come first, at whatever depth, so nested groups follow the state of the group that
    // was named.
    for (const Ref<TimelineTrack>& child : track.children) {
        if (child) SetMuted(*child, isMuted);
    }
    Adjust(track, "muted", Value::Of(isMuted));
    if (!isMuted) return;
    // `WillCreateAsset` hands `muted` to `IsRefMuted`, which leaves out the entries that belong to
    // muted tracks and clips.
    muted.tracks.push_back(&track);
    for (const Ref<TimelineClip>& clip : track.clips) {
        if (clip) muted.clips.push_back(clip->asset);
    }
}

void CutsceneInitializer::SelectPhysiqueGroup(int physiqueId)
{
    const std::string chosenName = std::to_string(physiqueId);
    // With an unknown id no variant is touched. Otherwise the id 10005 mutes the groups "10004"
    // and "10006" and unmutes "10005".
    if (!IsPhysiqueName(chosenName)) return;

    Ref<TimelineTrack> chosen;
    for (const Ref<TimelineTrack>& track : instTimeline->rootTracks) {
        if (!track.As<GroupTrack>() || !IsPhysiqueName(track->name)) continue;
        if (track->name == chosenName)
            chosen = track;
        else
            SetMuted(*track, true);
    }
    if (chosen) SetMuted(*chosen, false);
}

// Affects the first root group of this name and stops there. Groups nested in others aren't
// searched, and an unknown name changes nothing.
void CutsceneInitializer::SetGroupMuted(std::string_view groupName, bool isMuted)
{
    if (!instTimeline) return;
    for (const Ref<TimelineTrack>& track : instTimeline->rootTracks) {
        if (track.As<GroupTrack>() && track->name == groupName) return SetMuted(*track, isMuted);
    }
}

// ---- Clips

template <class T>
void CutsceneInitializer::SetLogoFields(const std::vector<T>& values, std::string_view nameField, std::string_view titleField)
{
    if (!instTimeline) return;
    const auto set = [&](ClipAsset& logo, std::string_view field, int64_t index) {
        // A list that is too short leaves the remaining fields as they are, and a negative index
        // is ignored.
        if (index >= 0 && index < std::ssize(values)) Adjust(logo, field, Value::Of(values[static_cast<size_t>(index)]));
    };
    for (const Ref<TimelineTrack>& group : instTimeline->rootTracks) {
        if (!group) continue;
        // Looks exactly one level below the root, so logo tracks in deeper groups keep their
        // texts.
        for (const Ref<TimelineTrack>& track : group->children) {
            if (!IsExactly(track, "InputLogoTrack")) continue;
            for (const Ref<TimelineClip>& clip : track->clips) {
                if (!clip || !IsExactly(clip->asset, "InputLogoClip")) continue;
                ClipAsset& logo = *clip->asset;
                // The values come in pairs of name and title: `topLogoIndex` 1 takes values[2] as
                // the name and values[3] as the title. With three values the title of that clip
                // stays unchanged.
                const auto index = logo.Class()->Path("topLogoIndex").Get(&logo).template As<int64_t>();
                set(logo, nameField, 2 * index);
                set(logo, titleField, 2 * index + 1);
            }
        }
    }
}

void CutsceneInitializer::SetTopLogoNames(const std::vector<std::string>& names)
{
    SetLogoFields(names, "template.nameStr", "template.titleStr");
}

void CutsceneInitializer::SetTopLogoNameColors(const std::vector<Color>& colors)
{
    SetLogoFields(colors, "template.nameColor", "template.titleColor");
}

void CutsceneInitializer::DefineCutsceneCameraLocation(Vector3 location, float yaw)
{
    if (!instTimeline) return;
    for (const Ref<TimelineTrack>& track : instTimeline->outputTracks()) {
        if (!IsExactly(track, "CameraAnimTrack")) continue;
        for (const Ref<TimelineClip>& clip : track->clips) {
            if (!clip || !clip->asset) continue;
            // Offset and rotation are fields of the clip's template, so they go through `Adjust`
            // like the other changes to assets.
            Adjust(*clip->asset, "template.offset", Value::Of(location));
            Adjust(*clip->asset, "template.rotation", Value::Of(Quaternion::Euler({0, yaw, 0})));
        }
    }
}

// ---- The scene

void CutsceneInitializer::SwitchCanvasRenderMode(bool onUICamera)
{
    const auto ui = StoryTelling::EnvironmentHandle::GetUI(env);
    if (!ui || !ui->canvas) return;
    if (!onUICamera) {
        ui->canvas->SetRenderMode(CanvasMode::Overlay);
    } else if (AppFacade::uiManager) {
        // The camera is set before the mode that needs it. Without a UI manager the canvas keeps
        // the mode it has.
        ui->canvas->worldCamera = AppFacade::uiManager->uiCamera();
        ui->canvas->SetRenderMode(CanvasMode::Camera);
    }
}

void CutsceneInitializer::CatchChangedNpc(Game::ModelView* modelView, Animator* animator)
{
    const Ref<Transform> model = factory ? factory->CatchChangedNpc(modelView, animator) : nullptr;
    if (model) MoveUnderRoot(*model);
}

void CutsceneInitializer::MoveUnderRoot(Transform& node)
{
    Transform* const root = director() ? &director()->transform() : nullptr;
    if (!root || node.parent() == root) return;
    // Has to come before the new parent is set, or the cutscene's root would be remembered as the
    // node's home. A node that is already under the root returns above and isn't remembered again.
    RememberHome(node);
    node.SetParent(root);
}

}
