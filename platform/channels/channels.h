#pragma once
#include "platform/async/task.h"

#include <QVariantMap>

#include <stdexcept>

// Why a call had no result, as a code for programs.
class ChannelFailure : public std::runtime_error
{
public:
    explicit ChannelFailure(const QString &code) : std::runtime_error(code.toStdString()), code(code) {}
    const QString code;
};

class UnknownMethod : public ChannelFailure
{
public:
    UnknownMethod() : ChannelFailure(u"unknown_method"_s) {}
};

// The program is ending, and nobody answers any more.
class ChannelsClosed : public UnknownMethod
{};

// How `app` talks to the program that runs it: calls, each with one answer, and events. Everything arrives in the order
// in which it was sent, and in a later turn of the event loop.
class Channels
{
public:
    virtual ~Channels() = default;

    // Fails with a ChannelFailure.
    virtual Task<QVariant> call(const QString &channel, const QString &method, const QVariantMap &arguments = {}) = 0;

    // Events arrive as long as the result is held. The first listener of a channel has the present state sent to it;
    // who joins later hears only what comes from then on.
    using Listener = std::function<void(const QVariantMap &event)>;
    [[nodiscard]] virtual std::shared_ptr<void> listen(const QString &channel, Listener listener) = 0;
};
