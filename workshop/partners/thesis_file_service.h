// The stand-in for the service that keeps the files of theses. It keeps them in a folder, each under its id.
#pragma once
#include <QTemporaryDir>

#include "partner.h"

class ThesisFileStandIn {
 public:
  static constexpr const char* kLogin = "uchazec";
  static constexpr const char* kPassword = "Soubory&1";

  explicit ThesisFileStandIn(const QString& folder = {});  // without a folder the files end with the object
  QString Address() const { return Server.Address("/webapps/ws.php?service=kvalifikacni_prace"); }
  QString Location;  // set: its description names this address in place of its own

 private:
  PartnerAnswer Answer(const PartnerRequest& request);

  const QTemporaryDir ownFolder_;
  const QString folder_;

 public:
  Partner Server{ [this](const PartnerRequest& request) { return Answer(request); } };
};
