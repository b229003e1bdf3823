// The window behind ShowEmailForm. email_form lays it out and finds senders and recipients; email_sending queues the
// message and cancels queued ones.
#pragma once
#include "domain/documents/mail/email_form.h"
#include "domain/documents/mail/email_recipients.h"
#include "platform/ui/list_view.h"
#include "shell/base_window.h"

struct TFEmail : TVanteroForm {
  UI(TOraQuery, qMaji, qNemaji, qStorno)
  DataSource dsMaji{ &qMaji }, dsNemaji{ &qNemaji }, dsStorno{ &qStorno };
  UI(TEdit, ESub, eFrom, LNazevSouboru)
  UI(TListBox, lbMail)
  UI(TMemo, msg)
  UI(TCheckBox, chbSendNotice, chbPriloha, chbJeden, chbNeniEmail, chbOdpovedRef, chbPrednastavene)
  UI(TRadioGroup, rgKamMail)
  UI(TGroupBox, pAlias)
  UI(TListView, lvAlias)
  UI(TPageControl, PageControl)
  UI(TTabSheet, tsMaji, tsNemaji, tsSeznamMail, tsStorno)
  UI(TDBGrid, gMaji, gNemaji, gStorno)
  UI(TStringGrid, gSeznamMail)
  UI(TButton, btVybratSoubor, bEmaily, bOdeslat, bStorno, BZmiz)

  const EmailDraft Draft;
  const MailAudience Audience;
  QStringList OwnAddresses;              // the user's and his referent's
  bool Queued = false;                   // a message has gone to all its recipients
  QMap<QString, QSet<QString>> Reached;  // by a message that has not gone to all

  TFEmail(const EmailDraft& draft, const MailAudience& audience);
  bool ListMode() const { return Draft.List != nullptr; }
  bool PerPerson() const { return !chbJeden.Visible() || chbJeden.Checked(); }
  AddressPreference Preference() const { return AddressPreference(rgKamMail.ItemIndex() + 1); }

  struct Recipient {
    QString Address = {}, Name = {};
    QString Person = {}, Study = {}, Application = {}, WebApplication = {};
    QString Description = {};  // of the application
    QString Key = {};          // tells persons apart; empty for an alias
    int State = 0;
  };
  std::vector<Recipient> CollectRecipients();  // in the order of the list, then the ticked aliases

  void Send();
  void OpenUnsent();
  void CancelUnsent();

 private:
  void Arrange();
  void LoadSenders();
  void LoadAliases();
  void LoadList();
  void OpenRecipients();
  void ShowPage();
  void ChooseAttachment();
  void AddGreeting();
  void SaveAddresses();
};
