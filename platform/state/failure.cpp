#include "platform/state/failure.h"

QString Failure::message() const
{
    if (!m_cause)
        return {};
    try {
        std::rethrow_exception(m_cause);
    } catch (const std::exception &error) {
        return QString::fromUtf8(error.what());
    } catch (...) {
        return u"unknown failure"_s;
    }
}
