// The tab "E-maily": mails that the system sent or is going to send to the student, with their text and attachments.
#pragma once
#include "shell/grid_classes.h"

struct EmailsTab {  // a base of TFStudent
  UI(TOraQuery, QEmaily, QEmailFiles)
  DataSource SEmaily{ &QEmaily }, SEmailFiles{ &QEmailFiles };

  UI(TTabSheet, tsEMaily)
  UI(TScrollBox, sbEmaily)
  UI(TCheckBox, chbMailyKdojekdo)
  UI(TCRDBGrid, GEmaily)
  UI(TLabel, LEmailText, LEmailFiles)
  UI(TDBMemo, dbmEmailText)
  UI(TDBGrid, DBGrid1)
  UI(TPanel, pLegMail)
  UI(TShape, shLegMail01, shLegMail02, shLegMail03)
  UI(TPopupMenu, popGEmaily)
  UI(TMenuItem, popGEmailFilterBar, popGEmailySearchBar)

  EmailsTab();
  Item EmailsPage();
};
