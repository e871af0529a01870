#pragma once

#include "ui/hud/plates/text/head_text_mesh.h"

#include <string>

namespace Draxen::Load
{
class InstanceItem;
}

namespace Draxen::TopLogos
{

/// A clip on the player of an interaction node. Without either it does nothing and takes no time.
class NodeClip
{
public:
    NodeClip() = default;
    explicit NodeClip(const Ref<ClipPlayer>& ani);  // its default clip
    NodeClip(const Ref<ClipPlayer>& ani, std::string name);

    double Play() const;  // returns the game time at which it ends
    void PoseEnd() const { Pose(length); }
    // Both stop whatever the player plays.
    void StopAtStart() const { StopAt(0); }
    void StopAtEnd() const { StopAt(length); }

private:
    void Pose(float time) const;
    void StopAt(float time) const;

    Ref<ClipPlayer> ani;
    Ref<AnimationClip> clip;
    std::string name;
    float length = 0;
};

/// What the three kinds of interaction nodes share: an instance below the root of all plates, its texts, and a name and title.
class InteractionPart : public Shared
{
public:
    bool visible = true;  // as its owner wants it

    InteractionPart();
    ~InteractionPart() override;

    Ref<Transform> root() const { return root_; }  // null while unloaded
    void RefreshNameTitle(std::string_view newName, std::string_view newTitle) const;
    void SetNameVisible(bool shown) const;

protected:
    enum class Loading { Failed, Kept, New };

    Loading LoadInstance(std::string_view path);
    void FindName(const Ref<Transform>& area);
    void Idle();  // its texts let go of their alpha indices
    void UnloadInstance();

    TextMeshList textMeshList;
    Ref<Transform> nameNode;
    Ref<HeadTextMesh> name, title;

private:
    void SetTextMeshListCached(bool cached) const;

    Held<Load::InstanceItem> cache;
    Ref<Transform> root_;
};

}
