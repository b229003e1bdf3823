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
  UI(TPanel, pLogin, pCekej, pRole)
  TFLogin();
  static TFLogin& The();  // made on first use, kept to the end
  void SetLoginPhase(bool login);

  struct Account {
    QString Login = {}, PersonalNo = {};  // what the directory answers replaces them
    bool DerivePassword = true;           // the typed password is not yet the account's
    QString Password = {};
  };
  bool ConnectUser(Account& account);
  bool LoadUserAndInstallation();
  bool LoadRoles();
  void ShowRoles();

  void BOKHesloClick(TComponent* sender);
  void BGestoClick(TComponent* sender);
  void BOKRoleClick(TComponent* sender);
  void BcancelClick(TComponent* sender);
  void LBRoleClick(TComponent* sender);
  void LBFakDrawItem(Canvas& canvas, const DrawnItem& item);
  void FormActivate();

 private:
  void GiveUp(const QString& message);
  int oldIndex_ = -1;       // of the role in force when another one is being chosen
  bool halfTaken_ = false;  // a role failed while it was being taken
};

bool LoginDialog();              // true when the user signed in and chose a role
bool ChooseRole(bool reselect);  // reselect: a running program changes its role; false = the old one stays in force
bool ChooseOtherRole();          // the command of the main windows: only a role that may run this program is taken
// Sets the main window up for the role just chosen, whole: half of it would leave what the former role could see and
// do. What fails is tried once more; then the program ends.
void SetUpForChosenRole(TForm& main, const std::function<void()>& setUp);
bool Reauthenticate();  // the user of the session types the password again
void PasswordChanged(const QString& typed);

QString DeriveDbPassword(const QString& password);  // the account's password that belongs to a typed one
