#pragma once

#include "core/names.h"

#include <memory>
#include <string>
#include <vector>

namespace Draxen::FacialAnimation
{

/// The family of banks that a clip comes from.
enum class Category : int { None, Dialogue_CV, Dialogue_Text, Mocap_Cutscene, GAME_FACIAL, CLOSE_SHOT, Dialogue_CV_EN };

namespace CategoryMethods
{
std::string_view GetFolder(Category category);
std::vector<std::string> GetAssetNames(Category category);  // of its bank maps, in load order
std::string GetFile(Category category, std::string_view name);
}

/// What a clip contains.
namespace AnimMarker
{
inline constexpr int BlendShape = 1, Eyes = 2, EmotionFace = 4, TolvaneEyes = 8, ExtensionEmotion = 16, MultiMask = 32;
}

inline constexpr int BLEND_SHAPE_BASE_COUNT = 51, BLEND_SHAPE_EMOTION_COUNT = 5, BLEND_SHAPE_EMOTION_EXTENSION_COUNT = 8;
inline constexpr int CURVE_EYES_COUNT = 8;  // four for the left eye, then four for the right, after the blend shapes
inline constexpr float FRAME_COUNT = 30;    // frames in a second

/// The keys of one channel, in increasing time.
struct InnerPlayData {
    struct Key {
        float time, value;
    };
    std::vector<Key> keys;

    float Sample(float time) const;  // needs at least one key
};

/// A decoded facial clip. Copies share the keys.
struct PlayData {
    Category category = Category::None;
    std::string path;
    int marker = 0;
    int frameCount = 0;
    std::shared_ptr<const std::vector<InnerPlayData>> data;

    /// Returns an invalid record for a blob without channels, or with less in it than it announces.
    static PlayData Decode(std::string_view name, Category category, std::string_view blob);

    bool valid() const { return data != nullptr; }
    float timeCount() const { return static_cast<float>(frameCount) / FRAME_COUNT; }
    bool animateEye() const { return marker & AnimMarker::Eyes; }
    bool animateTolvaneEyes() const { return marker & AnimMarker::TolvaneEyes; }
    int blendShapeCount() const;
    int channels() const { return blendShapeCount() + (animateEye() || animateTolvaneEyes() ? CURVE_EYES_COUNT : 0); }
    const InnerPlayData& operator[](int channel) const { return (*data)[static_cast<size_t>(channel)]; }
};

}
