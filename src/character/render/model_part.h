#pragma once

#include <cstdint>

namespace Draxen::Game
{

/// What a renderer of a character belongs to.
enum class ModelPart : uint32_t {
    None = 0,
    beard = 4,
    Eye = 16,
    Head = 32,
    Hair = 64,
    Body = 255,
    MainWeapon = 256,
    SecondaryWeapon = 512,
    Weapon = 768,
    Ride = 1024,
    Fly = 2048,
    Vehicle = 4096,
    AddOn = 8192,
    Instrument = 16384,
    All = 0xffffffff
};

constexpr ModelPart operator|(ModelPart a, ModelPart b)
{
    return static_cast<ModelPart>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}

/// True when `part` has no bit outside `mask`: `Body` covers hair, head, eyes and beard.
constexpr bool Covers(ModelPart mask, ModelPart part)
{
    return (mask | part) == mask;
}

}
