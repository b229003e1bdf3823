/*
 * Settles who gets the message while the window is being built, and queues one row for each number
 * once the user confirms. The constructor splits the people of the filter into those with a
 * number, kept in two parallel lists, and a mere count of those without. Send binds both lists in
 * one insert and closes the window with mrOk.
 */
#include "domain/documents/mail/sms_window.h"

#include "common/sql/statements.h"
#include "domain/documents/mail/email_recipients.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {

constexpr int kLongest = 480;

struct TFSms : TVanteroForm {
  UI(TMemo, mText)
  UI(TLabel, LText, LZnaku, LMaji, LNemaji)
  UI(TButton, bOdeslat, bZmiz)
  TFSms();

 private:
  void Send();
  // Parallel: a number and its person share an index. Append to both or to neither, since the
  // insert in Send pairs them by position.
  QVariantList persons_, numbers_;
};

TFSms::TFSms() : TVanteroForm("FSms", "Rozeslání SMS") {
  Body({ Row({ LText("&Text zprávy:"), Spring, LZnaku }), Fill(mText), LMaji, LNemaji, Buttons({}, { bOdeslat("&Odeslat"), bZmiz("&Zmiz") }) }, 460, 260);
  LText.SetFocusControl(mText);
  mText.SetMaxLength(kLongest);
  mText.OnChange = [this](TComponent*) { LZnaku.SetText(QString("Znaků: %1").arg(mText.Text().size())); };
  // Run once by hand, so that the counter is filled before the first change.
  mText.OnChange(nullptr);
  int without = 0;
  // STUD is only tested in the subquery, so a person with several studies comes once. An empty
  // OZEMREL counts as living.
  for (Dataset& person : Rows("select OIDENT, OPREDMOBIL, OMOBIL from OSOBA"
                              " where nvl(OZEMREL, 'N') <> 'A' and OIDENT in (select SOIDENT from STUD where " +
                                  MailAudience().Condition().Text + ") order by OIDENT",
                              {}, "Chyba při vyhledávání studentů")) {
    if (person["OMOBIL"].Text().trimmed().isEmpty()) {
      ++without;
      continue;
    }
    persons_ << person["OIDENT"].Value();
    // Prefix and number are joined and lose their spaces: "+420" and "601 123 456" give
    // "+420601123456".
    numbers_ << QString(person["OPREDMOBIL"].Text() + person["OMOBIL"].Text()).remove(' ');
  }
  LMaji.SetText(QString("Osob s číslem mobilu: %1").arg(persons_.size()));
  LNemaji.SetText(QString("Osob bez čísla, kterým SMS nepřijde: %1").arg(without));
  bOdeslat.SetEnabled(!persons_.isEmpty());
  bOdeslat.OnClick = [this](TComponent*) { Send(); };
}

void TFSms::Send() {
  // The trimmed text is what is tested and sent, so blanks alone are refused; the counter shows
  // the untrimmed length.
  const QString text = mText.Text().trimmed();
  if (text.isEmpty()) {
    ShowMsgAndFocus(mText, "Vyplňte text zprávy!");
    return;
  }
  if (!AskYesNo(QString("Počet osob, kterým bude odeslána SMS: %1\r\n\r\nOpravdu odeslat").arg(persons_.size()), true))
    return;
  Change("insert into JOB_SMS (OIDENT, CISLO, TEXT, KDO, DTPRIJATO) values (:OSOBA, :CISLO, :TEXT, :KDO, sysdate)",
         { { "OSOBA", persons_ }, { "CISLO", numbers_ }, { "TEXT", text }, { "KDO", CurrentLogin } },
         "SMS se nepodařilo zařadit do fronty");
  ShowMsg(QString("SMS zařazeno do fronty: %1").arg(persons_.size()));
  ModalResult = mrOk;
}

}  // namespace

void ShowBulkSms() { TFSms().ShowModal(); }

static const Picture picture("FSms", [](const QString&) { return new TFSms; });
