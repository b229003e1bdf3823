// An appeal on two tabs, from the moment it is shown until it is saved. The main window of the appeals program and the
// applicant program's window "Zpracování odvolání" are made of it; what they differ in are values of Variant().Appeals.
//
//   struct TFOdvolani : TVanteroForm, …, AppealPages { … };
//   Body({ …, In(ONotes, { …, BasicPage(), DecisionPage(), … }), … });
//   ConnectAppeal({ .Ok = BUchaPostRefresh, .Cancel = BUchaCancel, .ModeChanged = …, .Saved = … });
//
// During an edit the window asks before it closes (CancelAppealEdit), and its list stays where it is.
#pragma once
#include "domain/appeals/appeal_fields.h"
#include "domain/appeals/decision_justification.h"
#include "domain/appeals/decision_print_commands.h"

struct AppealPublication;

enum class SavedAppeal {
  Changed,        // only its own row
  ResultChanged,  // also the published result in the application, which the user has been told
  Returned,       // the faculty has it again, and it can no longer be edited
  Cancelled       // it is not valid any more, and the list does not show it
};

struct AppealHost {  // the window around the tabs
  TButton& Ok;       // both are connected here
  TButton& Cancel;
  std::function<void(bool editing)> ModeChanged = {};  // the fields have followed; now its bars, menus and other tabs
  std::function<void(SavedAppeal)> Saved = {};         // browsing again: its list and documents may be out of date
  std::function<bool()> MayEdit = {};                  // what the window demands besides
};

struct AppealPages : AppealFields, AppealJustification, DecisionPrintCommands {
  UI(TOraQuery, QUPrezkum)  // the valid appeal; no row when the application has none
  UI(TOraQuery, QPrezkumy)  // the same with the data of its application, only to be read
  DataSource DSUPrezkum{ &QUPrezkum }, SPrezkumy{ &QPrezkumy };

  Item BasicPage();
  Item DecisionPage();
  void ConnectAppeal(const AppealHost& host);  // once, behind Body
  void BindAppealCodes();                      // referent and countries; again after a change of role

  void ShowAppeal(const QString& application);  // reads it anew; nothing happens during an edit
  bool HasAppeal() const { return QUPrezkum.Active() && !QUPrezkum.Empty(); }

  // The role works on appeals, the file is not elsewhere, and the appeal was neither returned nor cancelled. An
  // application that was handed over without one may be edited, too: it gets an appeal.
  bool MayEditAppeal();
  void EditAppeal();
  bool SaveAppealEdit();    // false = the edit goes on with all that was typed, and the user knows why
  bool CancelAppealEdit();  // likewise: the user wants to keep what he typed
  bool EditingAppeal() const { return editing_; }

 private:
  void FollowField(Field* changed);
  void ShowFileAndAddresses();
  void ShowRepresentative();
  void ApplyRights();
  void SetMode(bool editing);
  void EndEdit();
  void SyncExclusion();
  TControl* EntryOf(const QString& column);
  bool Refuse(const QString& column, const QString& text);
  bool CheckAppeal(AppealPublication& publication);
  bool CheckRequired();
  bool CheckReceiptDates();
  void StoreAppeal(const AppealPublication& publication, bool cancels);

  std::optional<AppealHost> host_;
  QString application_, fileState_;
  bool handedOver_ = false;  // the rectorate has the application
  bool editing_ = false;
  QStringList untouched_;  // the row's values when the edit began
};
