// The login: connects the session by a password, the directory or a drawn gesture, finds the user and the
// installation, and lets the user choose a role. The same window asks for the password again and changes the role.
#pragma once
#include "platform/ui/forms.h"
#include "shell/session_state.h"

struct TFLogin : TForm {
  UI(TLabel, LAbout, Label2, LHeslo, LCekej)
  UI(TEdit, Elogin, EHeslo)
  UI(TCheckBox, ChBNT, cbSemaforAno)
  UI(TListBox, LBRole, LBFak)
  UI(TButton, BOKHeslo, BGesto, BOKRole, Bcancel)
  UI(TPanel, pLogin, pCekej)

  TFLogin();
  static TFLogin& The();  // made on first use, kept to the end
  void SetLoginPhase(bool login);

  bool ConnectUser(QString& login, QString& personalNo, bool derivePassword, QString password);
  bool LoadUserAndInstallation();
  bool LoadRoles();

  void BOKHesloClick(TComponent* sender);
  void BGestoClick(TComponent* sender);
  void BOKRoleClick(TComponent* sender);
  void BcancelClick(TComponent* sender);
  void LBRoleClick(TComponent* sender);
  void LBFakDrawItem(Canvas& canvas, const DrawnItem& item);
  void FormActivate();
};

bool LoginDialog();     // true when the user signed in and chose a role
bool Reauthenticate();  // the user of the session types the password again

QString LoginToDbUser(const QString& login);        // "novak/prf.skola.test" → the database account
QString DeriveDbPassword(const QString& password);  // the account's password that belongs to a typed one
