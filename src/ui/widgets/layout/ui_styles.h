/*
 * Turns a plain record type into a style that keeps one record per state. The UIStyle template
 * implements the list operations that UIStyleBase::RefreshStateList uses to match the number of
 * states, and passes the chosen record to Apply. A concrete style adds its record, a check for the
 * component it needs, and Apply.
 */
#pragma once

#include "ui/widgets/layout/safe_placement.h"
#include "ui/widgets/layout/ui_style_controller.h"

#include <stdexcept>

namespace Draxen
{

/// A style with one record for each state.
template <class Info>
class UIStyle : public UIStyleBase
{
public:
    // Index 0 belongs to state 1, so the order of the records is the order of the states.
    std::vector<Info> configs;

    // Returns a copy; changes to it don't reach the style.
    std::vector<Info> CloneConfigList() const { return configs; }
    // Needs operator== on the record, which the records below default.
    static bool CheckConfigEqual(const Info& a, const Info& b) { return a == b; }
    int GetCurConfigCount() const override { return static_cast<int>(configs.size()); }
    void AddConfig() override { configs.emplace_back(); }
    void RemoveConfig(int index) override
    {
        // Erasing past the end would be undefined behaviour, so a bad index throws here, whereas
        // DoRefreshUIStyle just skips it.
        if (!Has(index)) throw std::out_of_range(name() + " has no style configuration " + std::to_string(index));
        // Later records move down by one and so belong to the state before.
        configs.erase(configs.begin() + index);
    }
    void DoRefreshUIStyle(int index) override
    {
        if (CheckComponentValid() && Has(index)) Apply(configs[static_cast<size_t>(index)]);
    }

private:
    // Called after the component check has passed and the index was found valid, so
    // implementations may rely on both.
    virtual void Apply(const Info& info) = 0;
    bool Has(int index) const { return index >= 0 && index < GetCurConfigCount(); }
};

struct UIStyleActiveInfo {
    bool isActive = true;

    bool operator==(const UIStyleActiveInfo&) const = default;
    static void Describe(TypeBuilder<UIStyleActiveInfo>& t);
};

class UIStyleActive : public UIStyle<UIStyleActiveInfo>
{
public:
    bool CheckComponentValid() override;
    static void Describe(TypeBuilder<UIStyleActive>& t);

private:
    void Apply(const UIStyleActiveInfo& info) override;
};

struct UIStyleColorInfo {
    std::string color = "FFFFFF";  // or with alpha

    bool operator==(const UIStyleColorInfo&) const = default;
    static void Describe(TypeBuilder<UIStyleColorInfo>& t);
};

class UIStyleColor : public UIStyle<UIStyleColorInfo>
{
public:
    bool CheckComponentValid() override;
    static void Describe(TypeBuilder<UIStyleColor>& t);

private:
    void Apply(const UIStyleColorInfo& info) override;
};

struct UIStyleImageInfo {
    std::string imageFolder, imageName;
    bool isAtlas = false;

    bool operator==(const UIStyleImageInfo&) const = default;
    static void Describe(TypeBuilder<UIStyleImageInfo>& t);
};

class UIStyleImage : public UIStyle<UIStyleImageInfo>
{
public:
    ~UIStyleImage() override;
    Ref<Object> GetCurPic() const;  // a sprite or a texture
    void AddConfig() override;
    bool CheckComponentValid() override;
    static void Describe(TypeBuilder<UIStyleImage>& t);

private:
    void Apply(const UIStyleImageInfo& info) override;
};

struct UIStylePosInfo : SafePlacement {
    // The defaulted comparison includes the base, so SafePlacement must be comparable too.
    bool operator==(const UIStylePosInfo&) const = default;
    static void Describe(TypeBuilder<UIStylePosInfo>& t);
};

class UIStylePos : public UIStyle<UIStylePosInfo>
{
public:
    bool CheckComponentValid() override;
    static void Describe(TypeBuilder<UIStylePos>& t);

private:
    void Apply(const UIStylePosInfo& info) override;
};

}
