#pragma once
#include "platform/state/element.h"

#include <QHash>
#include <QObject>

#include <any>

// Replaces how one provider makes its value, in one container: made by overrideWith() (provider.h).
struct ProviderOverride
{
    const void *provider;
    std::any build;
};

// Holds the value of every provider that was ever asked for, and tells those who watch when one changes.
class ProviderContainer : public QObject
{
    Q_OBJECT
public:
    explicit ProviderContainer(std::vector<ProviderOverride> overrides = {}, QObject *parent = nullptr);
    ~ProviderContainer() override;

    template <typename Source>
    auto read(const Source &source)
    {
        return source.element(*this)->value();
    }
    template <typename Source>
    auto future(const Source &source)
    {
        return source.element(*this)->future();
    }
    template <typename Source>
    auto &notifier(const Source &source)
    {
        return source.element(*this)->notifier();
    }
    template <typename Source>
    void invalidate(const Source &source, Kept kept = Kept::Value)
    {
        source.invalidateIn(*this, kept);
    }

    // Forgets every value that took time to get, with its notifier and what it waits for: nothing of it returns. Those
    // that are watched load again a turn later, when the screens that are being left are gone.
    void forgetLoaded();

    // Calls `changed(previous, next)` until the returned handle is dropped; not for the present value.
    template <typename Source, typename F>
    [[nodiscard]] std::shared_ptr<void> listen(const Source &source, F changed)
    {
        return source.element(*this)->listen(std::move(changed));
    }

    // Rebuilds what is watched and out of date, and disposes of what is no longer used. Happens by itself at the end
    // of every turn in which something changed.
    void settle();

Q_SIGNALS:
    void providerDidFail(std::exception_ptr failure);

public:
    // For the providers: a place for each one's elements, and what replaces its way of building.
    std::shared_ptr<void> &slot(const void *provider) { return m_slots[provider]; }
    const std::any *overrideOf(const void *provider) const;
    void adopt(const std::shared_ptr<detail::Element> &element, std::function<void()> forget)
    {
        m_elements.insert(element.get(), {element, std::move(forget)});
    }
    void remove(const detail::Element *element) { m_elements.take(element).forget(); }
    void settleLater(const std::shared_ptr<detail::Element> &element);
    bool isClosing() const { return m_isClosing; }

private:
    void endTurn();

    QHash<const void *, std::shared_ptr<void>> m_slots;
    struct Held
    {
        std::shared_ptr<detail::Element> element;
        std::function<void()> forget; // empties the provider's slot
    };
    QHash<const detail::Element *, Held> m_elements;
    QHash<const void *, std::any> m_overrides;
    std::vector<std::weak_ptr<detail::Element>> m_unsettled;
    bool m_hasForgotten = false;
    bool m_isClosing = false; // nothing is built any more
};
