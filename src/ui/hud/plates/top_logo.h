#pragma once

#include "app/base_manager.h"
#include "entities/names.h"
#include "host/jobs/entity_store.h"
#include "host/scene/game_object.h"
#include "ui/hud/plates/alpha_table.h"
#include "ui/hud/plates/interaction/interaction_info.h"
#include "ui/hud/plates/lifetime_textures.h"
#include "ui/hud/plates/plate_slots.h"
#include "ui/hud/plates/top_logo_node.h"

#include <map>
#include <optional>

namespace Draxen::TopLogos
{

class InteractionNode;
struct ToplogoUpdatePositionData;

/// The name plate above an entity, a transform or a point. What it shows are nodes that the scripts attach; it places, scales
/// and hides them. The `TopLogoManager` drives it, and not in every frame.
///
/// Scripts take one from the manager and call `OnGet`, `SetTopLogoProp`, one of the three ways to anchor it, and `AttachNode`.
/// Before they give it back they detach all nodes and call `OnRecycle`.
class TopLogo : public DZ::Core::DZBehaviour
{
public:
    Ref<Transform> socialNode;  // the scripts put a social widget below it
    int updateTick = 0;         // the last frame in which the position jobs were to place it

    TopLogo();
    ~TopLogo() override;

    // ---- Life
    void OnGet();
    void OnRecycle();
    void Abandon();  // recycles it together with the nodes that the scripts left attached
    void SetTopLogoProp(uint32_t entId, bool isSimple, float upOffset, bool newTopmost, float newForceHideDis,
                        bool newVisibleInFar, bool newIgnorePhotographOffset, float approachDis);
    void SetDebugInfo(std::string_view debug);
    uint32_t entityId() const { return entityId_; }
    PlateSlots::Place place() const { return place_; }  // invalid while it isn't in use
    int alphaIndex() const { return alphaIndex_; }
    void OnRegeister(PlateSlots::Place place);
    void OnUnregister();
    void DoLateUpdate();

    // ---- Nodes
    void AttachNode(int nameId, TopLogoNode& node, bool useTotalAlphaIndex);  // throws when the id has one
    void DetachNode(int nameId);
    void RefreshNodeVisible();

    // ---- What hides it as a whole. It shows again at its next position step.
    void SetVisible(bool newVisible);
    void SetMissing(bool newMissing);
    void SetOcclusion(bool status);
    bool missing() const { return missing_; }
    bool occlusion() const { return occlusion_; }
    bool isPresent() const { return visible && !missing_; }

    // ---- Placement. The anchor is the entity's head, else the transform, else the fixed position.
    void ResetAttachInfo();
    void AttachEntity();
    void AttachNodeTransform(Transform* headNode, Entites::Entity& entity);
    void AttachTransform(Transform* trans) { anchor.holdTransform = trans; }
    void SetFixedPosition(Vector3 pos) { anchor.fixedPosition = pos; }
    Vector3 GetCalPosition() const;  // from where its distance to the player counts
    Vector3 probedPosition() const;  // where it was last found in the world

    void UpdateToplogoPosition(const Matrix4& worldToUi, double changeTime, Vector3 playerPos);
    Vector3 GetUpdataToplogoPositionInputPos();
    void OnGetUpdateToplogoPositionOutputData(const ToplogoUpdatePositionData& data, const Matrix4& worldToUi);
    void TickUIPos(int framesPerRound);
    Vector3 uiPos() const { return placement.cachedUIPos; }
    void SetUIPos(Vector3 pos);
    void SetScale(Vector3 scale);

    // ---- Health, buff, bubble and countdown. Times are seconds.
    void SetHpVisible(bool visible);
    void UpdateHpScale(float scaleX, float scaleY, float scaleZ);
    void SetHp(float curHp, float shield, float healReduceShield, float maxHp);
    void SetBuffEnable(bool enable);
    void SetBuffStart(std::string_view buffIcon, float lastTime, float totalTime);
    void SetBuffEnd();
    void RefreshCaptureProgressValue(float value);
    void StartDialogAlpha(float from, float to, float duration);
    void SetHomeFarmStateInfo(std::string_view str, double time);  // {0} shows what is left until that time of the server

    // ---- Photograph badge, lifetime number and social widget
    void SetPhotographValue(int value);  // 0 is no badge
    void OnPlayLifetime(int type, int num, float offsetX, float offsetY, float offsetZ);
    void OnPlayLifetimeByPath(std::string_view path, float offsetX, float offsetY, float offsetZ);
    void OnStopLifetime();
    void OnStartSocial(GameObject& go);
    void OnEndSocial();

    // ---- Interactions
    void SetInteractionConfig(int configStyle, float newShowNameDis);  // an `InteractionStyle`
    void AddInteractiveInfo(int index, int id, int icon, bool isQuest, bool isLock, float nearDis, float interactiveDis,
                            float visibleDis, std::string_view name, bool isVisible);  // `index` counts from 1
    void RemoveInteractiveInfo(int id);
    std::optional<std::vector<int>> GetForceHideIdList() const { return hideInteractionIds2Lua; }
    void SetNameTitle(std::string_view newName, std::string_view newTitle);
    void SetNameTitleVisible(bool visible);
    void UpdateInteractiveNameVisible();
    void OnClickInteraction(GameObject* go);

    InteractionState interactionState() const { return interaction.curState; }
    bool offersInteraction() const { return interaction.interactiveCount != 0 && interaction.node && isPresent(); }
    std::optional<InteractionRank> CalInteractiveCompareDistance() const;  // none without a main player
    void SetIsViewingInteraction(bool viewing);
    static void CallLuaHideInteraction();

    static void Describe(TypeBuilder<TopLogo>& t);

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    struct AttachedNode {
        Held<TopLogoNode> node;
        AlphaIndex ownAlphaIndex;  // empty when it shares the plate's
    };

    struct Anchor {
        Ref<Transform> headNode, holdTransform;
        uint32_t attachEntityId = 0;
        Vector3 headOffset;            // from the entity, for when it has no head
        mutable Vector3 lastPosition;  // of the entity's head: the plate stays there when he goes first
        Vector3 fixedPosition, offset;
        float approachDisOffset = 0;  // towards the camera

        Vector3 PositionWithoutEntity() const;
        Vector3 Position() const;
        Vector3 PlatePosition() const;
    };

    struct Placement {
        Vector3 srcUIPos, cachedUIPos, tgtUIPos;  // where its glide began, has got to, and ends
        int posTickIndex = 0;
        Vector3 cachedScale;
        float scale = 1, dis2Player = 0, curTotalAlpha = 1;
        bool forceUpdate = false;  // it jumps to its next target

        // What the last step went by, to spare the next one.
        double lastUpdatePosTime = 0;
        Vector3 cachedPosition, oldUIPos;
        float oldScale = -1;

        void Invalidate() { lastUpdatePosTime = oldScale = -1; }
    };

    struct Info {
        Held<TopLogoNode> node;
        Ref<Transform> hpNode, buffNode;
        Ref<HeadTextMesh> buffIcon, hpProgress, shieldProgress, healReduceShieldProgress, buffProgress;
        bool hpVisible = true, enableBuff = false, existBuff = false, buffVisible = false;
        float buffTotalTime = 0;
        double buffEndTime = 0;
    };

    struct Dialog {
        Held<TopLogoNode> node;
        Ref<Transform> posOffsetNode;
        int alphaIndex = 0;
        bool showing = false, changingAlpha = false;
        float srcAlpha = 1, tgtAlpha = 1, duration = 0;
        float alpha = 1, writtenAlpha = -1;
    };

    struct Countdown {
        Ref<HeadTextMesh> text;
        std::string pattern;
        bool isRunning = false;
        double secondsLeft = 0, prevTime = 0;
        int shownSeconds = -1;
    };

    struct Photograph {
        Ref<Transform> root;
        std::map<int, Held<Load::InstanceItem>> itemDic;  // by value
        int value = 0;
        double prevUesTime = 0;
        bool ignoreOffset = false;
    };

    struct Lifetime {
        bool isPlaying = false;
        Ref<Transform> root;
        Ref<GameObject> go;
        Ref<Material> material;
        Vector3 offset;  // turned with the entity
        std::optional<LifetimeTextures::Number> number;
    };

    struct Social {
        bool isActive = false;
        std::vector<Ref<HeadTextMesh>> textMeshs;
        AlphaIndex alphaIndex;
    };

    struct Interaction {
        Held<InteractionNode> node;  // from the first configuration on
        std::vector<InteractionInfo> infos;
        bool infoDirty = false;
        bool forceHideName = false, forceHideItem = false;
        float showNameDis = 0;

        // From the last look at the player.
        int interactiveCount = 0, visibleInteractiveCount = 0;
        bool isInVisible = false, isInNear = false, isInShowNameDis = false;
        float maxNearDis = 0;

        bool isViewing = false;
        bool waitSendInteractiveInfo = false;
        InteractionState curState = InteractionState::None, nextState = InteractionState::None;
    };

    void Clear();
    void UpdateEcsBaseConfig() const;
    void UpdateEcsVisibleStatusData() const;
    void OnHidingChanged(bool isHidden);
    Ref<Transform> AddChildOnLayer(std::string_view name) const;

    TopLogoNode* NodeAt(int nameId) const;
    void ShowNode(int nameId, bool shown) const;
    void OnNodeAttached(int nameId, TopLogoNode& node, int nodeAlphaIndex);
    void OnNodeDetached(int nameId);
    void RefreshInfoNodeVisible() const;

    void GlideTo(Vector3 target);
    void FollowDistance();
    void UpdateTotalAlpha();

    void OnInfoNodeAttached(TopLogoNode& node);
    void UpdateBuffVisible();
    void UpdateBuff() const;
    void OnAttachDialogNode(TopLogoNode& node, int nodeAlphaIndex);
    void SetDialogAlpha(float alpha);
    void UpdateDialogHeight() const;
    void UpdateDialog();
    void UpdateHomeFarmTimeTick();

    void InitPhotograph();
    void UpdatePhotograph();
    void UpdatePhotographPosition() const;
    void RemovePhotograph();
    bool OnPrevPlayLifetime(std::string_view path);
    void OnAfterPlayLifetime(Vector3 offset);
    void UpdateLifetimePosAndScale(const Matrix4& worldToUi, float scale) const;

    void InitInteraction();
    void RefreshForceHide() const;
    void RemoveInteraction();
    void UpdateInteraction();
    bool MeasureInteractions(float sqrDistance);
    void CheckInteractionInfo(Vector3 playerPos);
    void CheckInteractionInteractiveAni();
    InteractionState GetInteractionState() const;
    void CheckInteractionState();
    void ForceChangeInteractionState();
    void RefreshInteractive();
    void CallLuaShowInteraction();

    Placement placement;
    bool visible = true, missing_ = false, occlusion_ = false;
    bool topmost = false, visibleInFar = false;
    float forceHideDis = -1;  // when positive, it hides beyond this distance to the player
    Interaction interaction;
    Info info;
    Dialog dialog;
    Anchor anchor;
    Countdown countdown;
    Photograph photograph;
    Lifetime lifetime;
    Social social;

    PlateSlots::Place place_;
    EntityId ecsEntity;
    AlphaIndex alphaIndex_;
    uint32_t entityId_ = 0;
    std::map<int, AttachedNode> nodeDic;  // by name id; it outlasts recycling
    std::string entityName, entityTitle;
    bool nameTitleVisible = true;
    std::optional<std::vector<int>> hideInteractionIds2Lua;
    Ref<HeadTextMesh> debugInfo;
};

}
