#pragma once

namespace Draxen
{

/// A component that holds callbacks of the scripts. `UIManager::DestroyItem` lets it drop them before its panel ends.
class IClear
{
public:
    virtual void OnClear() = 0;

protected:
    ~IClear() = default;
};

}
