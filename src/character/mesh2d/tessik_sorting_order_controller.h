#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Gives one sorting order to all renderers on its object and the active ones below.
class TessikSortingOrderController : public Component
{
public:
    int sortingOrder() const { return sortingOrder_; }
    void SetSortingOrder(int order);

    static void Describe(TypeBuilder<TessikSortingOrderController>& t);

protected:
    void Awake() override { Apply(); }

private:
    void Apply() const;

    int sortingOrder_ = 0;
};

}
