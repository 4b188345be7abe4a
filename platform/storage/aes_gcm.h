#pragma once
#include <QByteArray>

#include <optional>

// AES-256 in Galois/Counter Mode: a key has 32 bytes, a nonce 12, a tag 16.
struct Encrypted
{
    QByteArray bytes;
    QByteArray tag;
};
Encrypted encryptAesGcm(const QByteArray &plain, const QByteArray &key, const QByteArray &nonce);
// None when the key is another one, or anything was changed.
std::optional<QByteArray> decryptAesGcm(const Encrypted &encrypted, const QByteArray &key, const QByteArray &nonce);
