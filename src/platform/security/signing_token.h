// The token that keeps signing keys, reached through its maker's PKCS#11 module. The user logs in once a run.
#pragma once
#include "platform/security/certificates.h"

struct TokenSlot {
  unsigned long Id = 0;
  QString Description = {}, Manufacturer = {}, Label = {}, Model = {}, SerialNumber = {};
};

class SigningToken {
 public:
  explicit SigningToken(const QString& modulePath);  // Error when the module cannot be used
  std::vector<TokenSlot> Slots() const;              // those with a token inside
  void Login(unsigned long slot, const QString& pin);
  bool LoggedIn() const;
  void Logout();
  std::vector<Certificate> Certificates() const;  // with a key, of the slot logged in to

 private:
  struct Session;
  std::shared_ptr<Session> session_;
};

QString Pkcs11ResultText(unsigned long code);  // "160: CKR_PIN_INCORRECT"
