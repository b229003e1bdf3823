// A run of signing: how the user chose to sign, the token, and the login to it that lasts until the run ends.
#pragma once

inline constexpr int kNoSignature = 0, kSignWithToken = 1, kSignWithKeyFile = 2, kSeal = 4;
inline int SigningMode = kNoSignature;  // the dialogs set it

inline constexpr int kNoToken = 1000, kCertificateStore = 20;
inline int TokenSlot = kNoToken;  // else the certificate comes from the token or from the user's store

inline const QString kSignerNotRead = "***";
inline QString SignerName = kSignerNotRead;  // the owner of the certificate, for the stamp
inline int SigningProviderIndex = 0;         // the known provider that it comes from; -1 = none

// Returns the number of tokens present. The slot becomes the index of the maker's token, else that of the last one.
int FindTokenSlot(const QString& maker, int& slot);

inline bool KeepSigningOpen = false;  // several runs share one login to the token
void StopAutoPinThread();             // ends the run: logs out of the token and forgets PIN, certificate and mode
void ResetSigningSession();           // the same before a run and after a failure; also forgets the slot and the signer
