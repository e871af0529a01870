#pragma once

#include "ui/hud/plates/interaction/interactive_node.h"
#include "ui/hud/plates/interaction/near_node.h"

#include <array>

namespace Draxen::GUIs
{
class UIPlayEffect;
}

namespace Draxen::TopLogos
{

/// Shows the interactions of a plate: its name, the near icon and the items, with the animations between their states. The
/// plate chooses the state. It waits in its pool with its instance.
class InteractionNode : public InteractionPart, public ITopLogoRecycle
{
public:
    static TopLogoRecycleObjectPool<InteractionNode> pool;

    bool Load();  // false when the template is missing
    void Recycle() override;
    void Unload() override;

    void SetEntityId(uint32_t entityId);  // names the roots, by which a touch finds the plate
    void SetTotalAlphaIndex(int totalIndex);
    void SetPosition(Vector3 position);
    void SetScale(Vector3 scale);
    void SetVisible(bool shown);

    void SetNameTitle(std::string_view newName, std::string_view newTitle);
    void SetNameTitleVisible(bool shown);
    void SetForceHideName(bool hide) const { SetNameVisible(!hide); }
    void SetForceHideItem(bool hide);
    void UpdateInteractiveNameVisible() const;

    void RefreshNear(std::span<const InteractionInfo> entries);
    void RefreshInteractive(std::span<const InteractionInfo> entries);
    void UpdateNear(float distance) const;
    void OnClickInteraction(uint32_t entityId, const GameObject& touched) const;

    void InitSample();
    void PlayAni(InteractionState state, InteractionState prev);
    void CheckInteractionAniEnd();
    bool isPlayingInteractiveAni() const { return interactiveAni.isPlaying; }

private:
    struct Running {
        bool isPlaying = false;
        double endTime = 0;

        void Play(const NodeClip& clip) { *this = {true, clip.Play()}; }
        bool TakeEnd();
    };

    template <class F>
    void ForEachChild(F&& visit) const;
    void Adopt(InteractionPart& child) const;
    bool LoadNearNode();
    InteractiveNode* LoadInteractiveNode(int count);
    InteractiveNode* NodeFor(int count) const;
    void UpdateScale() const;
    void SetNearVisible(bool shown) const;
    void ShowItems(InteractiveNode& node, bool shown) const;
    void PlayClickEffect(Vector3 position) const;

    void PlayNearAni(InteractionState prev);
    void PlayInteractiveAni(InteractionState prev);
    void PlayNameAni(InteractionState prev) const;
    void SampleNear() const;
    void SamepleInteractive(int count) const;
    void SampleAllInteractive(bool force);
    void ForceSampleAnimation() const;

    Held<NearNode> nearNode;
    std::array<Held<InteractiveNode>, TopLogoConst::INTERACTIVE_MAX_COUNT> interactiveNodes;  // for one item, two and three
    NodeClip nameClip;
    Ref<GUIs::UIPlayEffect> clickEffect;

    Vector3 cachedPos, cachedScale;
    bool initedPos = false;
    std::string entityIdStr, curName, curTitle;
    bool nameTitleVisible = true, forceHideItem = false;
    int topLogoAlphaIndex = 0;
    AlphaIndex alphaIndex;

    InteractionState curState = InteractionState::None;
    int interactiveCount = 0, curShowingInteractiveCount = 0;  // of items: on offer, and shown
    Running nearAni, interactiveAni;
};

}
