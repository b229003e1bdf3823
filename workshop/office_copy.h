// The difficult office for one command, in a process of its own: a copy of the database, the stand-ins for the outside
// services, and a clerk.
#pragma once
#include <QTemporaryDir>

#include "workshop/changed_rows.h"
#include "workshop/office_hand.h"
#include "workshop/own_partners.h"

// For a copy of the process, which must not touch the connection that it has inherited.
void WorkOn(const QString& database, const QString& user);

class OfficeCopy {
  const QTemporaryDir folder_;

 public:
  // `certificate` is the partners', which is slow to make.
  OfficeCopy(const DatabaseMoment& office, const QString& certificate);
  void Run(TForm& main, TComponent& command);

  const QString File;
  OfficeHand Hand;
  QSet<QString> Failures;  // of statements

 private:
  const OwnPartners partners_;
};

QString FastFolder();  // in memory, where there is enough
