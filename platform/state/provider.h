#pragma once
#include "platform/state/notifier.h"
#include "platform/state/ref.h"

// A provider says how a value is made; containers hold the values. Each provider is a constant beside the code that
// owns it, and its address is its identity:
//
//     extern const Provider<std::shared_ptr<WordRepository>> wordRepositoryProvider;
//     constinit const Provider<std::shared_ptr<WordRepository>> wordRepositoryProvider{
//         [](Ref ref) { return std::make_shared<WordRepository>(ref.watch(tamiroApiProvider)); }};
//
// With a key type it is a family: `wordDetailProvider(id)` names one member, the provider itself all of them.

namespace detail {

template <typename T>
class PlainElement : public ValueElement<T>
{
public:
    using Value = T;
    using Build = std::function<T(Ref)>;
    PlainElement(ProviderContainer *container, Life life, Build build)
        : ValueElement<T>(container, life), m_build(std::move(build))
    {}

protected:
    void build() override
    {
        try {
            this->set(m_build(Ref(this->shared_from_this())));
        } catch (...) {
            this->fail(std::current_exception());
        }
        this->releasePreviousDependencies();
    }

private:
    const Build m_build;
};

template <typename T>
class FutureElement : public AsyncElement<T>
{
public:
    using Value = AsyncValue<T>;
    using Build = std::function<Task<T>(Ref)>;
    FutureElement(ProviderContainer *container, Life life, Build build)
        : AsyncElement<T>(container, life), m_build(std::move(build))
    {}

protected:
    void build() override
    {
        this->load([this] { return m_build(Ref(this->shared_from_this())); });
    }

private:
    const Build m_build;
};

template <typename N>
class NotifierElement : public N::Element
{
public:
    using Value = typename N::Value;
    using Build = std::function<std::shared_ptr<N>(Ref)>;
    NotifierElement(ProviderContainer *container, Life life, Build build)
        : N::Element(container, life), m_make(std::move(build))
    {}
    N &notifier()
    {
        this->ensureBuilt();
        if (!m_notifier)
            throw std::runtime_error("the provider is gone");
        return *m_notifier;
    }

protected:
    void build() override
    {
        const Ref ref(this->shared_from_this());
        if (!m_notifier)
            m_notifier = m_make(ref);
        m_notifier->attach(ref, std::static_pointer_cast<typename N::Element>(this->shared_from_this()));
        if constexpr (N::isAsync) {
            this->load([this] { return m_notifier->build(); });
        } else {
            try {
                this->set(m_notifier->build());
            } catch (...) {
                this->fail(std::current_exception());
            }
            this->releasePreviousDependencies();
        }
    }
    void forgetValue(detail::Element::Actions &ending) override
    {
        if constexpr (N::isAsync) {
            if (m_notifier)
                std::exchange(m_notifier, nullptr)->detach();
        }
        N::Element::forgetValue(ending);
    }
    void disposed() override
    {
        N::Element::disposed();
        m_notifier.reset(); // an action that still runs keeps it
    }

private:
    const Build m_make;
    std::shared_ptr<N> m_notifier;
};

// Each provider keeps the address of this, so that only the file with its definition compiles its element.
template <typename E>
std::shared_ptr<E> newElement(ProviderContainer &container, Life life, typename E::Build build)
{
    return std::make_shared<E>(&container, life, std::move(build));
}

template <typename E, typename Result, typename Key = void>
class ProviderOf
{
public:
    using Value = typename E::Value;
    using Build = Result (*)(Ref, const Key &);
    constexpr ProviderOf(Build build, Life life = Life::Container)
        : m_build(build), m_life(life), m_newElement(&newElement<E>)
    {}

    struct Member
    {
        using Value = typename E::Value;
        const ProviderOf *family;
        Key key;
        std::shared_ptr<E> element(ProviderContainer &container) const { return family->elementFor(container, key); }
        void invalidateIn(ProviderContainer &container, Kept kept) const
        {
            if (const auto element = family->members(container)->value(key))
                element->invalidate(kept);
        }
    };
    Member operator()(Key key) const { return {this, std::move(key)}; }
    void invalidateIn(ProviderContainer &container, Kept kept) const
    {
        for (const auto &element : members(container)->values())
            element->invalidate(kept);
    }

private:
    using Members = QHash<Key, std::shared_ptr<E>>;
    std::shared_ptr<Members> members(ProviderContainer &container) const
    {
        auto &slot = container.slot(this);
        if (!slot)
            slot = std::make_shared<Members>();
        return std::static_pointer_cast<Members>(slot);
    }
    std::shared_ptr<E> elementFor(ProviderContainer &container, const Key &key) const
    {
        const auto all = members(container);
        if (const auto found = all->constFind(key); found != all->cend())
            return *found;
        std::function<Result(Ref, const Key &)> build = m_build;
        if (const auto *replacement = container.overrideOf(this))
            build = std::any_cast<std::function<Result(Ref, const Key &)>>(*replacement);
        const auto element = m_newElement(container, m_life, [build, key](Ref ref) { return build(ref, key); });
        all->insert(key, element);
        container.adopt(element, [all, key] { all->remove(key); });
        return element;
    }

    const Build m_build;
    const Life m_life;
    std::shared_ptr<E> (*const m_newElement)(ProviderContainer &, Life, typename E::Build);
};

template <typename E, typename Result>
class ProviderOf<E, Result, void>
{
public:
    using Value = typename E::Value;
    using Build = Result (*)(Ref);
    constexpr ProviderOf(Build build, Life life = Life::Container)
        : m_build(build), m_life(life), m_newElement(&newElement<E>)
    {}

    std::shared_ptr<E> element(ProviderContainer &container) const
    {
        auto &slot = container.slot(this);
        if (slot)
            return std::static_pointer_cast<E>(slot);
        std::function<Result(Ref)> build = m_build;
        if (const auto *replacement = container.overrideOf(this))
            build = std::any_cast<std::function<Result(Ref)>>(*replacement);
        const auto element = m_newElement(container, m_life, std::move(build));
        slot = element;
        container.adopt(element, [this, &container] { container.slot(this).reset(); });
        return element;
    }
    void invalidateIn(ProviderContainer &container, Kept kept) const
    {
        if (const auto existing = std::static_pointer_cast<E>(container.slot(this)))
            existing->invalidate(kept);
    }

private:
    const Build m_build;
    const Life m_life;
    std::shared_ptr<E> (*const m_newElement)(ProviderContainer &, Life, typename E::Build);
};

template <typename N, typename Key>
std::shared_ptr<N> makeNotifierFor(Ref, const Key &key)
{
    return std::shared_ptr<N>(new N(key), [](N *notifier) { notifier->deleteLater(); });
}
template <typename N>
std::shared_ptr<N> makeNotifier(Ref)
{
    return std::shared_ptr<N>(new N, [](N *notifier) { notifier->deleteLater(); });
}

} // namespace detail

// A value made at once.
template <typename T, typename Key = void>
using Provider = detail::ProviderOf<detail::PlainElement<T>, T, Key>;

// A value that takes time: read as AsyncValue<T>.
template <typename T, typename Key = void>
using FutureProvider = detail::ProviderOf<detail::FutureElement<T>, Task<T>, Key>;

// A state with operations that replace it. The notifier is constructed with its key, if there is one.
template <typename N, typename Key = void>
class NotifierProvider : public detail::ProviderOf<detail::NotifierElement<N>, std::shared_ptr<N>, Key>
{
public:
    constexpr explicit NotifierProvider(Life life = Life::Container)
        : detail::ProviderOf<detail::NotifierElement<N>, std::shared_ptr<N>, Key>(&detail::makeNotifierFor<N, Key>,
                                                                                  life)
    {}
};
template <typename N>
class NotifierProvider<N, void> : public detail::ProviderOf<detail::NotifierElement<N>, std::shared_ptr<N>, void>
{
public:
    constexpr explicit NotifierProvider(Life life = Life::Container)
        : detail::ProviderOf<detail::NotifierElement<N>, std::shared_ptr<N>, void>(&detail::makeNotifier<N>, life)
    {}
};

// Makes `provider` build its value with `build`, which has the form of its own function, in the container that is
// given this: `ProviderContainer container({overrideWith(clockProvider, [](Ref) { return fixedClock; })});`
template <typename E, typename Result, typename Key, typename F>
ProviderOverride overrideWith(const detail::ProviderOf<E, Result, Key> &provider, F build)
{
    if constexpr (std::is_void_v<Key>)
        return {&provider, std::function<Result(Ref)>(std::move(build))};
    else
        return {&provider, std::function<Result(Ref, const Key &)>(std::move(build))};
}
