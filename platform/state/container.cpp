#include "platform/state/container.h"

ProviderContainer::ProviderContainer(std::vector<ProviderOverride> overrides, QObject *parent) : QObject(parent)
{
    for (auto &replacement : overrides)
        m_overrides.insert(replacement.provider, std::move(replacement.build));
}

ProviderContainer::~ProviderContainer()
{
    m_isClosing = true;
    while (!m_elements.isEmpty())
        std::shared_ptr(m_elements.begin()->element)->dispose();
}

void ProviderContainer::forgetLoaded()
{
    std::vector<std::pair<std::shared_ptr<detail::Element>, detail::Element::Actions>> forgotten;
    for (const Held &held : std::as_const(m_elements)) {
        if (held.element->isAsync())
            forgotten.emplace_back(held.element, held.element->forget());
    }
    m_hasForgotten = true;
    for (const auto &[element, ending] : forgotten)
        element->run(ending);
}

void ProviderContainer::endTurn()
{
    if (std::exchange(m_hasForgotten, false))
        QMetaObject::invokeMethod(this, &ProviderContainer::endTurn, Qt::QueuedConnection);
    else
        settle();
}

void ProviderContainer::settle()
{
    while (!m_unsettled.empty()) {
        for (const auto &weak : std::exchange(m_unsettled, {})) {
            if (const auto element = weak.lock())
                element->settleTurn();
        }
    }
}

const std::any *ProviderContainer::overrideOf(const void *provider) const
{
    const auto found = m_overrides.constFind(provider);
    return found == m_overrides.cend() ? nullptr : &*found;
}

void ProviderContainer::settleLater(const std::shared_ptr<detail::Element> &element)
{
    if (m_unsettled.empty())
        QMetaObject::invokeMethod(this, &ProviderContainer::endTurn, Qt::QueuedConnection);
    m_unsettled.push_back(element);
}
