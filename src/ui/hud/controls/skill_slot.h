#pragma once

#include "app/base_manager.h"
#include "host/maths/vectors.h"

#include <optional>

namespace Draxen
{
class UIButton;
}

namespace Draxen::GUIs
{

class UIPlayEffect;

/// One skill button of the combat display. The scripts tell it the skill's cooldown, charges and bans; it shows them and reports
/// presses. A skill fires on the press or on the release. Only one of the latter is held at a time, and may be aimed meanwhile.
class SkillSlot : public DZ::Core::DZBehaviour
{
public:
    Callback<void()> actionCDEnd, actionUseSkill;
    Callback<void(bool pressed)> actionPressSlot;
    Callback<void()> actionAccurateSkillShowRange;                                // aiming begins
    Callback<void(bool shown)> actionAccurateSkillShow;                           // its display in the world
    Callback<void(Vector2 offset, Vector3 direction)> actionAccurateSkillUpdate;  // as a share of the range
    Callback<void(bool inCancel)> actionAccurateSkillChangeState;
    bool disableCdFillAmount = false;

    void Init();  // finds its parts; only an aimed skill needs some of them
    void SetSlotInfo(int id, bool enableCD, bool useSkillInRelease);
    void SetSkillInfo(int id);
    void SetSubSkillInfo(int id);
    void RefreshTypeDesc(std::string_view desc) const;
    void SetTypeDescVisible(bool visible) const;

    // ---- Cooldowns. They end at a time of the server in seconds, or at a frame of the logic, and last as many of these.
    void SetSkillNt(double time, float cd, int curCount, int maxCount);
    void SetSkillNf(int64_t nf, float cd, int curCount, int maxCount);
    void SetSubSkillNf(int64_t nf, float cd);
    static void SetSkillNextCanDoFrame(int64_t nf, int64_t total);  // the pause of all skills after any was used
    void SetShowNextCanDo(bool show) { cooldown.showNextCanDo = show; }
    void ClearCd();
    void SetQteInfo(bool inQte, double lastTime, double nextTime);
    void SetIsSubstituting(bool isSubstituting);  // the bar of quick-time events shows the cooldown
    void SetSkillRandomState(bool inRandom);      // new cooldowns are ignored meanwhile

    // ---- What forbids the skill
    void SetMpLimit(bool flag) { SetLimit(MpLimit, flag); }
    void SetEpLimit(bool flag) { SetLimit(EpLimit, flag); }
    void SetSPLimit(bool flag) { SetLimit(SpLimit, flag); }
    void SetDressSPLimit(bool flag) { SetLimit(DressSpLimit, flag); }
    void SetInExclusion(bool flag) { SetLimit(Exclusion, flag); }
    void SetInBan(bool flag) { SetLimit(Ban, flag); }

    // ---- Pressing
    void OnSkillBtnPressed();
    void OnSkillBtnRelease();
    void TryUseSkill() const { actionUseSkill(); }
    void ExitBtnPressState();  // without firing
    void SetButtonEnable(bool enable);
    void setHoldPress(bool flag);  // it is aimed at the ground under the finger, not by its knob
    bool getHoldPress() const { return holdPress; }
    bool isPressing() const { return isPressing_; }
    static Ref<SkillSlot> heldSlot() { return curPressSlot; }
    static void ForceReleaseSlot();

    // ---- Aiming
    void SetSkillRange(float range, int type);
    void SetAccurateInfo(bool canAccurate, bool ignoreCenterTouch);
    static void SetAccurateSkillConfig(float selectDelay, float showSelectDisPercent, float changeDirDisPercent,
                                       float cancelRange);
    static void SetCancelType(bool showCancelButton, bool showCancalRangeRemind);
    static void SetAccurateInitPosOnPressType(bool init);
    void OnOverCancelButton(bool isOver);

    static void Describe(TypeBuilder<SkillSlot>& t);

protected:
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    enum Limit : unsigned { MpLimit = 1, EpLimit = 2, SpLimit = 4, DressSpLimit = 8, Exclusion = 16, Ban = 32 };

    struct Parts {
        Ref<UIButton> btn;
        Ref<UIPlayEffect> pressEffect, scalePressEffect;
        Ref<Image> cdSprite, subCdSprite, icon, qteImage;
        Ref<Text> cdTimeLabel, chargeNumText, typeDesc;
        Ref<Transform> mask, skillRandomMask, energyProgress, musouFxRoot, pressScaleEffect, skillTips;
        Ref<Transform> chargeNode, chargeStartImage, chargeDoingImage;
        Ref<Transform> range, inside, outside, stick;
    };

    struct Cooldown {
        bool isEnabled = false, useFrame = false;
        double skillNt = 0;
        int64_t skillNf = 0;
        float skillCd = 0;
        bool inCd = false, showCd = false;
        bool showNextCanDo = false, showingNextCanDo = false;
        int chargeCurCount = 0, chargeMaxCount = 0, prevChargeCount = 99;
        std::optional<std::pair<int, bool>> leftTimeCache;  // what the label shows, and whether in tenths

        int64_t subSkillNf = 0;
        float subSkillCd = 0;
        bool subSkillInCd = false, showSubCd = false;

        bool inCharge() const { return chargeMaxCount > 0 && chargeCurCount > 0; }
    };

    struct Qte {
        bool isOn = false, isSubstituting = false;
        double lastTime = 0, nextTime = 0;  // its length and its end
    };

    struct Aim {
        bool canAccurate = false, ignoreCenterTouch = false;
        float range = 0;  // metres
        int skillType = 0;
        float outRange = 100;  // of the knob
        Vector3 origRangePos;

        // Of one press.
        bool isAccuratePress = false, keepAccuratePos = false, isShown = false;
        double showTime = 0;
        Vector2 initPressPos, touchOffset;
    };

    /// The same for all slots.
    struct AimSettings {
        bool showCancelButton = false, showCancelRangeRemind = true;
        float cancelRange = 1;  // in the interface's world
        float showAccurateSkillSelectDelay = 0.5f, showAccurateSelectDisPercent = 1, changeAccurateDirDisPercent = 1;
        bool initAccuratePosOnPress = true;
    };

    void FindParts(const Ref<Transform>& slot);
    void OnScaleEffectEnd() const;
    void SetLimit(Limit limit, bool holds);
    void RefreshMask() const;

    void SetCharges(int curCount, int maxCount);
    bool CheckShowNextCanDoFrame() const;
    bool CheckCanNotUseInCd() const;
    float GetLeftTime() const;
    float GetTotalCd() const;
    void UpdateCD();
    void ShowLeftTime(float left);
    void ShowProgress(float left);
    void ShowCd(bool show);
    void UpdateSubCD();
    void ShowSubCd(bool show);
    void ClearSubCd();
    void UpdateQteState();
    void SetInQte(bool inQte);

    bool isHeld() const { return curPressSlot.Get() == this; }
    void Hold();
    void OnFingerOverButton(bool isOver);
    void OnSkillBtnLongPress() const;
    void CheckExitBtnPressState();
    void WaitForMouseButton();

    void BeginAim();
    void EndAim() const;
    void InitStickPosition();
    void UpdateAim();
    void AimByKnob();
    void AimAtGround();
    void ShowAccurateSelect(bool force);
    void UpdateAccurateSkillSelect(bool force) const;
    void ChangeAccurateSkillState(bool inCancel);

    inline static Ref<SkillSlot> curPressSlot;
    inline static int fingerId = 0;  // that holds it
    inline static bool isInCancel = false;
    inline static int64_t nextCanDoFrame = 0, nextCanDoFrameTotal = 0;
    static AimSettings aimSettings;

    Parts parts;
    Cooldown cooldown;
    Qte qte;
    Aim aim;
    int skillId = 0, subSkillId = 0;
    unsigned limits = 0;
    bool isGrey = false, inSkillRandomState = false;
    bool useSkillInRelease = false, holdPress = false;
    bool isPressing_ = false, isPressInside = false, isHideTips = false;
};

}
