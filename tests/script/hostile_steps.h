#pragma once

#include "script/samples.h"

/// One thing that a script or content does with a member, one of its values being hostile.
struct HostileStep {
    enum class Subject {
        Class,    // static members
        Living,   // `it` is an object of the running game
        Bare,     // `it` is an object that has just been made
        Content,  // an asset or a component is loaded with this field
    };

    const host::Type* type;
    Subject subject;
    std::string text;  // Lua, or the fields in JSON; empty behind the last step of a subject

    bool isLast() const { return text.empty(); }
};

/// Adds all steps for the members of a class. They expect the globals `samples`, `gone` (a destroyed object) and `arrays`, which
/// has a shared array filled with each of the numbers 1, -1 and 2^31 - 1, and one of not-a-numbers as `arrays.nan`.
void AddHostileSteps(std::vector<HostileStep>& steps, const host::Type& type, const Samples& samples);

/// A call with arguments that suit.
std::string PlausibleCall(const std::string& function, const host::Signature& signature, const Samples& samples);
