/*
 * Looks up the template's text on waking and replaces it with the translation; isAssigned blocks
 * the lookup, and a missing translation leaves the text as it is.
 */
#include "ui/widgets/labels/localized_text.h"

#include "app/app_facade.h"
#include "app/locale_manager.h"

namespace Draxen
{

void LocalizedText::SetText(std::string_view text)
{
    isAssigned = true;
    Text::SetText(text);
}

void LocalizedText::Awake()
{
    Text::Awake();
    if (isAssigned || text().empty() || !AppFacade::localeManager) return;
    if (const std::optional<std::string> translated = AppFacade::localeManager->GetString(text())) SetText(*translated);
}

}
