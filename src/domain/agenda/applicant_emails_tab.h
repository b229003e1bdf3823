// The tab "E-maily" of the applicant and appeals windows: the e-mails sent to the applicant of the row, with their text
// and attachments.
#pragma once
#include "shell/grid_classes.h"

struct ApplicantEmailsTab {  // a base of the main windows
  UI(TOraQuery, QEmaily, QEmailFiles)
  DataSource SEmaily{ &QEmaily }, SEmailFiles{ &QEmailFiles };
  UI(TTabSheet, tsEmaily)
  UI(TCRDBGrid, GEmaily)
  UI(TDBMemo, dbmEmailText)
  UI(TDBGrid, GEmailFiles)
  UI(TShape, shMailArchiv, shMailOsoba, shMailJina)
  UI(TPopupMenu, popGEmaily)
  UI(TMenuItem, popGEmailFilterBar, popGEmailySearchBar)

  Item EmailsPage();
  // Those that meet one of the conditions on the queue M. They may name the keys of the row: P_UIDENT, P_UWEBID,
  // P_OIDENT.
  void OpenEmails(const QStringList& recipients, const QVariantMap& values = {});

 private:
  const TShape* MarkOf(const Field& field);  // the swatch that gives the cell its colour; null = none
};
