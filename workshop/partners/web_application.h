// The stand-in for the web application: its redirect pages, which act only on a hand-over row of XPOMTAB, its storage
// of files, confirmations of study as an office expects them, and other prints that merely name what was asked for.
#pragma once
#include <QTemporaryDir>

#include "partner.h"

class Session;

class WebApplicationStandIn {
 public:
  // `database` as for Connection::Open: house.File() in tests. WebAppUrl points here while the object lives. Without a
  // folder the storage ends with the object.
  explicit WebApplicationStandIn(const QString& database, const QString& folder = {});
  ~WebApplicationStandIn();

  QString Store(const QByteArray& file);       // its storage id
  QByteArray Stored(const QString& id) const;  // Refused when there is none

  QString PrintError;  // set: prints write it into their hand-over row
  bool Seals = true;   // false: a print that waits for its seal never gets it

 private:
  struct Call;
  PartnerAnswer Answer(const PartnerRequest& request);
  PartnerAnswer Storage(Call& call);
  PartnerAnswer Print(Call& call);
  static QStringList PageOf(Call& call, const QString& whose);
  PartnerAnswer TakeMailFiles(Call& call);
  void StoreDelivery(Call& call, const QString& id);

  const QTemporaryDir ownFolder_;
  const QString database_, folder_;
  QString addressBefore_;
  QSet<QString> sheets_;  // enrolment sheets are made only once

 public:
  Partner Server{ [this](const PartnerRequest& request) { return Answer(request); } };
};
