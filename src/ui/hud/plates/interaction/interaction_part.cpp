/*
 * Borrows a plate template for an interaction node, keeps the texts found in it, and plays or
 * poses the clips on its animation player. LoadInstance fills the root and the text list on which
 * the other methods work, so it comes first. Idle lets the texts rest while the instance stays,
 * and UnloadInstance gives it back and forgets it.
 */
#include "ui/hud/plates/interaction/interaction_part.h"

#include "core/engine/animation_clip_ex.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/scene/time.h"
#include "resources/caches/instance_pools.h"
#include "ui/hud/hud_parts.h"
#include "ui/hud/plates/top_logo_manager.h"

namespace Draxen::TopLogos
{

NodeClip::NodeClip(const Ref<ClipPlayer>& ani)
    : ani(ani), clip(ani ? ani->defaultClip : nullptr), length(clip ? clip->length() : 0)
{}

NodeClip::NodeClip(const Ref<ClipPlayer>& ani, std::string clipName) : ani(ani), name(std::move(clipName))
{
    if (const ClipState* const state = ani ? ani->State(name) : nullptr) clip = state->clip;
    if (clip) length = clip->length();
}

void NodeClip::Pose(float time) const
{
    if (ani) AnimationClipEx::SampleAnimationEx(clip.Get(), &ani->gameObject(), time);
}

void NodeClip::StopAt(float time) const
{
    if (ani) ani->Stop();
    Pose(time);
}

// Stops and poses the first frame, then starts the clip. A clip of 0.5 seconds started at game
// time 12 gives 12.5; without a clip the result is the current time.
double NodeClip::Play() const
{
    StopAtStart();
    if (ani) name.empty() ? ani->Play() : ani->Play(name);
    return Time::time + length;
}

InteractionPart::InteractionPart() = default;
InteractionPart::~InteractionPart() = default;

InteractionPart::Loading InteractionPart::LoadInstance(std::string_view path)
{
    // A kept instance isn't compared with the path, so a part has to unload before it asks for
    // another template.
    if (root_) {
        SetTextMeshListCached(false);
        return Loading::Kept;
    }
    cache = TopLogoManager::GetInstance(path, true);
    if (!cache) return Loading::Failed;
    root_ = cache->target;
    root_->gameObject().Collect(textMeshList, true);
    SetTextMeshListCached(false);
    SetOnAll(textMeshList, &HeadTextMesh::SetTopmost, false);
    SetOnAll(textMeshList, &HeadTextMesh::SetSortingOrder, TopLogoConst::SORTING_ORDER_NORMAL);
    return Loading::New;
}

void InteractionPart::Idle()
{
    SetTextMeshListCached(true);
    SetOnAll(textMeshList, &HeadTextMesh::SetAlphaIndex, 0);
}

void InteractionPart::UnloadInstance()
{
    TopLogoManager::ReturnInstance(std::exchange(cache, nullptr));
    // The root goes back to null here, which is what makes the next LoadInstance fetch an instance
    // again.
    root_ = nullptr;
    textMeshList.clear();
    FindName(nullptr);
}

void InteractionPart::SetTextMeshListCached(bool cached) const
{
    for (const Ref<HeadTextMesh>& mesh : textMeshList) {
        if (mesh) mesh->cached = cached;
    }
}

void InteractionPart::FindName(const Ref<Transform>& area)
{
    nameNode = area;
    name = ComponentAt<HeadTextMesh>(area, "Name");
    title = ComponentAt<HeadTextMesh>(area, "Title");
}

void InteractionPart::RefreshNameTitle(std::string_view newName, std::string_view newTitle) const
{
    if (name) name->SetText(newName);
    if (title) title->SetText(newTitle);
}

void InteractionPart::SetNameVisible(bool shown) const
{
    Hud::ShowByScale(nameNode, shown);
}

}
