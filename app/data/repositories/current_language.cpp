#include "app/data/repositories/current_language.h"
#include "app/data/local/locale_controller.h"

CurrentLanguage currentLanguage(const Ref &ref)
{
    // Not the Ref itself: it holds the provider, and the provider what is made with this.
    return [container = QPointer(&ref.container())] {
        if (!container)
            throw std::runtime_error("the provider container is gone");
        return nameOf(container->read(localeProvider));
    };
}
