// A certificate with a way to sign by its key, wherever the key is kept. Only certificates and the token use it.
#pragma once
#include <openssl/x509.h>

#include "platform/freed.h"

using X509Pointer = std::unique_ptr<X509, Freed<X509_free>>;
using KeyPointer = std::unique_ptr<EVP_PKEY, Freed<EVP_PKEY_free>>;

struct SigningKey {
  X509Pointer Certificate = {};
  std::vector<X509Pointer> Issuers = {};  // go into every signature: readers know only the root
  QString Provider = {}, Container = {};
  std::function<QByteArray(const QByteArray& bytes)> Sign = {};  // plain signature over their SHA-256
};
