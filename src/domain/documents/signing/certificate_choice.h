// The certificate that signs a run of documents when no key file is given. It comes from the user's store: the tokens
// that are plugged in, and the key files without a password in the folder "certificates" of his settings.
#pragma once
#include "platform/security/certificates.h"

inline const QString kNoCertificateText = "Informace o certifikátu nebyly načteny kompletně.";

struct StoredCertificate {
  Certificate Signing;
  std::optional<unsigned long> Slot = {};  // of the token that keeps its key
};
std::vector<StoredCertificate> StoredCertificates();
bool LogInToToken(unsigned long slot);  // asks for the PIN once a run; false = the user gave none

inline std::optional<StoredCertificate> CachedCertificate;  // of the run
int CountSuitableCertificates();                            // those of the known providers
// Takes the only suitable one or lets the user choose, once a run, and sets SignerName. False = there is none.
bool ChooseSigningCertificate();

const Certificate& CertificateOfKeyFile(const QString& path, const QString& password);  // is read once a run
