// The token that keeps signing keys, reached through its maker's PKCS#11 module. The user logs in once a run.
#pragma once
#include "platform/security/certificates.h"

struct TokenInSlot {
  unsigned long Slot = 0;
  QString SlotDescription = {}, SlotManufacturer = {};
  QString Label = {}, Manufacturer = {}, Model = {}, SerialNumber = {};
};

class SigningToken {
 public:
  explicit SigningToken(const QString& modulePath);  // absolute; Error when the module cannot be used
  std::vector<TokenInSlot> Tokens() const;
  // Can be read before the login, but sign only after it.
  std::vector<Certificate> Certificates(unsigned long slot) const;
  void Login(unsigned long slot, const QString& pin);  // one try: a token locks itself after a few wrong ones
  bool LoggedIn(unsigned long slot) const;
  void Logout();  // forgets the PIN; also done at the end of the last certificate and token object

 private:
  struct Module;
  std::shared_ptr<Module> module_;
};

QString Pkcs11ResultText(unsigned long code);  // "160: CKR_PIN_INCORRECT"
