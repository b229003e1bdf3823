// The tab "E-maily": the e-mails sent to the applicant, with their text and attachments.
#pragma once

#include "shell/grid_classes.h"

struct ApplicantEmailsTab {  // a base of TFUchazec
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
};
