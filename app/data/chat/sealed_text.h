#pragma once
#include <QByteArray>
#include <QString>

#include <stdexcept>

// Texts encrypted with a key of 32 bytes, as the first versions kept conversations. Any other key is a
// std::invalid_argument.

struct ChatCryptoError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};
struct ChatCryptoFormatError : ChatCryptoError // this was never sealed
{
    ChatCryptoFormatError() : ChatCryptoError("ChatCryptoFormatError") {}
};
struct ChatCryptoAuthError : ChatCryptoError // another key, or changed bytes
{
    ChatCryptoAuthError() : ChatCryptoError("ChatCryptoAuthError") {}
};

QString openText(const QString &sealed, const QByteArray &key); // a JsonFormatError for what isn't UTF-8
