#pragma once

#include "host/render/device/gl/gl_programs.h"
#include "host/render/device/gl/gl_stream.h"
#include "host/render/device/shader_values.h"
#include "host/render/textures/texture.h"

namespace host
{

/// What a material, with the blocks over it, says to a program. It is read again when one of them has changed.
struct GlLook {
    const GlProgram* program = nullptr;
    std::vector<std::byte> values;  // of its block
    std::vector<Ref<Texture>> pictures;
    GlState state;

    GlStream::Place place{};                      // of the values,
    uint32_t round = 0;                           // in this round of the stream
    uint64_t versions[ShaderValues::OfAll] = {};  // of the places that were read
    std::vector<PropertyId> globalsUsed;          // of what all shaders see
    uint64_t globals = 0;                         // their version when they were as they are here,
    uint64_t globalsSum = 0;                      // and what their values add up to
    size_t globalCount = 0;
    uint32_t usedIn = 0;  // the round
};

class GlLooks
{
public:
    explicit GlLooks(GlPrograms& programs) : programs(programs) {}

    GlLook& Find(const GlFamily& family, GlForm form, const ShaderValues& values, int queue);
    void EndRound(uint32_t round);  // forgets now and then what is no longer drawn

private:
    struct Key {
        const GlFamily* family;
        const PropertyValues* places[ShaderValues::OfAll];  // without the values of all shaders
        int queue;
        GlForm form;
        friend bool operator==(const Key&, const Key&) = default;
    };
    struct Hash {
        size_t operator()(const Key& key) const;
    };

    void Read(GlLook& look, const GlFamily& family, GlForm form, const ShaderValues& values, int queue);

    GlPrograms& programs;
    std::unordered_map<Key, GlLook, Hash> looks;
};

}
