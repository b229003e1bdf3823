// The stand-in for the service that seals documents and validates signatures. It seals with a key file, and takes every
// document that carries a signature for valid.
#pragma once
#include "partner.h"
#include "platform/security/certificates.h"

class SealStandIn {
 public:
  // The settings of the process point here while the object lives.
  SealStandIn(const QString& keyFile, const QString& password);
  ~SealStandIn();
  void Describe(PartnerSetup& setup) const;

 private:
  PartnerAnswer Answer(const PartnerRequest& request) const;
  PartnerAnswer Seal(const PartnerRequest& request) const;
  PartnerAnswer Verify(const PartnerRequest& request) const;
  const Certificate certificate_;
  std::function<void()> putBack_;

 public:
  Partner Server{ [this](const PartnerRequest& request) { return Answer(request); } };
};

QString TrialKeyFile(const QString& folder);  // a key file without a password, made there on first use
