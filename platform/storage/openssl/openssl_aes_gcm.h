#pragma once
#include "platform/storage/aes_gcm.h"

// The part of encryption that needs OpenSSL; see aes_gcm_linux.cpp.
extern "C" Q_DECL_EXPORT void tamiroEncryptAesGcm(Encrypted &encrypted, const QByteArray &plain, const QByteArray &key,
                                                  const QByteArray &nonce);
extern "C" Q_DECL_EXPORT bool tamiroDecryptAesGcm(QByteArray &plain, const Encrypted &encrypted, const QByteArray &key,
                                                  const QByteArray &nonce);
