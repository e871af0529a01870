#pragma once

#include "host/render/device/gl/gl_state.h"
#include "host/render/materials/property_values.h"

#include <memory>
#include <span>
#include <unordered_map>
#include <unordered_set>

namespace host
{

class ComputeShader;
class Shader;
struct ShaderValues;

/// What a program draws, any of these together. What fades is partly there; `EachPixel` is a picture over a target of its size.
enum class GlForm : uint32_t { Mesh = 0, Skin = 1, EachPixel = 2, Fading = 4, Lamplit = 8 };
constexpr GlForm operator|(GlForm a, GlForm b)
{
    return static_cast<GlForm>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}

/// A program on the device, with what it wants to know.
struct GlProgram {
    // Places of the blocks in programs/common.glsl, and of what the program itself asks for.
    enum Block : uint32_t { ViewBlock, SceneBlock, ObjectBlock, BonesBlock, LastBonesBlock, ValuesBlock, InstancesBlock };

    enum class Kind : uint8_t { Number, Vector, Matrix, Numbers, Vectors };
    struct Value {
        PropertyId id;
        Kind kind;
        int offset, size;  // bytes of the block
        Vector4 unset;     // what it is without a value

        void Write(std::span<std::byte> block, const ShaderValues& values, size_t first = 0) const;  // of an array
    };
    struct Picture {
        PropertyId id;
        std::string unset;  // "white", "black", "gray" or "bump"
    };

    uint32_t name = 0;
    std::vector<Value> values, instanceValues;  // the latter differ among the models of a draw
    int valuesSize = 0, instancesSize = 0;
    bool hasLastBones = false, readsMotion = false, readsOutwards = false;
    std::vector<Picture> pictures;  // in the order of their units
};

/// A program's text. It is compiled for each combination of conditions that comes up.
struct GlFamily {
    struct Pattern {
        std::string shader, pass;  // either may end with a "*"
    };
    /// A picture, a number or a keyword that makes a difference.
    struct Condition {
        std::string name;
        PropertyId id;
        float unset = 0;            // the number that makes none,
        Ref<Texture> unsetPicture;  // and the picture
    };
    std::string_view name, text;
    std::vector<Pattern> patterns;
    std::vector<Condition> conditions;
    std::vector<std::pair<std::string, std::string>> unset;  // what properties are without a value
    std::vector<std::pair<PropertyId, float>> state;         // the same for those of `GlState`
    std::vector<PropertyId> fits;                            // properties by which it takes shaders that no program names
    int pass = 0;                                            // its number, for a text that differs by it
    PropertyId fills = 0;                                    // the picture that a kernel would, for which it stands
    bool takesLamps = false;

    mutable std::unordered_map<uint64_t, std::unique_ptr<const GlProgram>> programs;
};

/// Finds the program for a shader's pass. Each says itself which shaders it draws: programs/common.glsl explains how.
class GlPrograms
{
public:
    GlPrograms();
    ~GlPrograms();

    /// nullptr for what isn't drawn. `isFull`: a picture over an area, which is handed on in any case.
    const GlFamily* Find(const Shader& shader, int pass, bool isFull);
    const GlFamily* Find(const ComputeShader& shader, int kernel) const;
    /// One that the device refuses is replaced by a plain one, and the log says why.
    const GlProgram& Choose(const GlFamily& family, GlForm form, const ShaderValues& values);

    // What programs can take at once.
    static constexpr size_t MaxModels = 64, MaxBones = 340;

    /// The text of either stage. A variant is a `GlForm` and, from `FirstCondition` on, a bit for each of the conditions.
    static std::string TextOf(const GlFamily& family, uint64_t variant, bool isVertex);
    static constexpr uint64_t FirstCondition = 16;
    static Ref<Texture> PlainPicture(std::string_view word);  // as shaders and programs name them
    const std::vector<std::unique_ptr<GlFamily>>& all() const { return families; }

    /// Those of all shaders that programs/common.glsl asks for.
    const std::vector<GlProgram::Value>& sceneValues() const { return sceneValues_; }
    int sceneSize() const { return sceneSize_; }

private:
    const GlFamily* Search(const Shader& shader, int pass, bool isFull);
    const GlFamily* Guess(const Shader& shader, const GlFamily& plain, bool isFull) const;
    const GlFamily* ForPass(const GlFamily& family, int pass);
    std::unique_ptr<const GlProgram> Build(const GlFamily& family, uint64_t variant);
    std::unique_ptr<const GlProgram> BuildOrReplace(const GlFamily& family, uint64_t variant);

    std::vector<std::unique_ptr<GlFamily>> families;
    std::unordered_map<int64_t, const GlFamily*> known;  // by shader, pass and whether it fills an area
    std::unordered_set<std::string> unnamed;             // shaders that no program names
    std::vector<GlProgram::Value> sceneValues_;
    int sceneSize_ = 0;
};

}
