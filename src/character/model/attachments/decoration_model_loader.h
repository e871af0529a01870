#pragma once

#include "character/model/attachments/ornament_model_loader.h"

namespace Draxen::Game
{

/// Loads, dyes and animates the hats, masks and other decorations of one model.
class DecorationModelLoader : public OrnamentModelLoader
{
public:
    static constexpr int DECORATION_TYPE_HEAD = 1, DECORATION_TYPE_FACE = 2, DECORATION_TYPE_BACK = 3, DECORATION_TYPE_TAIL = 4,
                         DECORATION_TYPE_FLOAT = 5, DECORATION_TYPE_UMBRELLA = 6, DECORATION_TYPE_DEFORM = 7;

    /// Those that left the list go at once and those that stay are dyed at once. An empty list clears through the queue.
    void InitDecorationModel(std::span<const Entites::DecorationItemInfo> decorations, LODType lodType);
    void SetDecorationColor(int slot, const std::optional<Entites::DecorationColor>& color);
    void SetCulled(bool culled) override;

    // ---- All decorations that have this appearance id
    Ref<Transform> GetDecorationTransform(int appearanceId) const;  // a negative id is -(model id * 1000 + sub id)
    void PlayDecorationAnims(int appearanceId, std::string_view anim1, std::string_view anim2);
    void PlayDecorationAnimOnce(int appearanceId, std::string_view anim);  // afterwards its default clip, if anything was playing
    void ResetDecorationSetting(int appearanceId, const Entites::DecorationItemInfo& record);
    void ChangeDecorationHang(int appearanceId, std::string_view hangRoot);  // it keeps its local pose
    void SetDecorationVisible(int appearanceId, bool visible);

    std::vector<Ref<FloatDecorationView>> GetAllFloatDecoration() const;
    const Entites::DecorationItemInfo* FindHairCutter() const;  // the last that is worn and cuts the hair; null for none
    bool HidesFoxEar() const;
    bool HidesFoxTail() const;

    Event<const Entites::DecorationItemInfo&> eventLoaded, eventUnload;  // also when it is shown, hidden, culled or moved

protected:
    const char* tag() const override { return "DecorationModelLoader"; }
    void OnAddonModelLoaded(const Held<Task>& task) override;
    void OnSetAfloat(Task& task, Transform& floatBone) override;
    void OnUnload(Task& task) override;

private:
    bool IsListed(const Task& task) const;
    bool IsWorn(const Task& task) const;
    void TellWhetherItIsWorn(Task& task);
    std::vector<Held<Task>> WithAppearance(int appearanceId) const;

    struct Wanted {
        int type, appearanceId;
        std::optional<Entites::DecorationColor> color;
    };
    std::vector<Wanted> wanted;  // by the latest request
};

}
