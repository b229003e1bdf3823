/*
 * Asks for the old password and twice for the new one, then changes the database account that
 * belongs to CurrentLogin. The dialog only checks the input; ChangeDatabasePassword runs the
 * change after mrOk, brings the session's copies into line and records who did it. Typed passwords
 * are turned into stored ones by the rule that the login uses.
 */
#include "programs/start/password_change_dialog.h"

#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "platform/ui/pictures.h"
#include "programs/start/login_window.h"
#include "programs/start/role_choice.h"
#include "shell/base_window.h"
#include "shell/login_account.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {
// kAdded: characters that the login puts around a typed password.
constexpr int kShortest = 5, kLongest = 30, kAdded = 4;

struct TFZmenaHesla : TVanteroForm {
  UI(TLabel, LStare, LNove1, LNove2)
  UI(TEdit, EStare, ENove1, ENove2)
  UI(TButton, BOK, BCancel)
  TFZmenaHesla();
  QString NewPassword() const { return AsStored(ENove1.Text(), CurrentLogin); }
  void BOKClick(TComponent*);

 private:
  // Has to agree with BOKHesloClick of the login, which also leaves the passwords of
  // administrative accounts as typed.
  static QString AsStored(const QString& typed, const QString& account) {
    return IsAdminAccount(account) ? typed : DeriveDbPassword(typed);
  }
};
}  // namespace

TFZmenaHesla::TFZmenaHesla() : TVanteroForm("FZmenaHesla", "Změna hesla") {
  Body({ Grid(2,
              { LStare("&Staré heslo"), EStare, LNove1("Nové &heslo"), ENove1, LNove2("Nové heslo &ještě jednou"),
                ENove2 }),
         Buttons({}, { BOK("&OK"), BCancel("&Návrat") }) },
       380);
  for (TEdit* edit : { &EStare, &ENove1, &ENove2 }) edit->SetPassword(true);
  SetFixedSize(true);
  BCancel.ModalResult = mrCancel;
  ON(BOK, Click);
}

// The checks run in order and the first that fails puts the focus on its field; mrOk is set only
// when all have passed.
void TFZmenaHesla::BOKClick(TComponent*) {
  const QString typed = ENove1.Text();
  // The limit holds for the stored form: an ordinary user may type 30 - 4 = 26 characters, because
  // 27 would make 31 with the added ones.
  const int longest = IsAdminAccount(CurrentLogin) ? kLongest : kLongest - kAdded;
  // The old password belongs to the connected account, hence CurrentDbUser; the new one goes to
  // the account of CurrentLogin, which may be another.
  if (AsStored(EStare.Text(), CurrentDbUser) != MainSession().Password) {
    ShowMsgAndFocus(EStare, "Staré heslo nesouhlasí");
  } else if (typed.size() < kShortest) {
    ShowMsgAndFocus(ENove1, QString("Heslo je příliš krátké (minimum = %1 znaků)").arg(kShortest));
  } else if (typed.size() > longest) {
    ShowMsgAndFocus(ENove1, QString("Heslo je příliš dlouhé (maximum = %1 znaků)").arg(longest));
  } else if (!IsValidIdentifier(typed, false)) {
    ShowMsgAndFocus(ENove1,
                    "Chybné heslo, zadejte jiné. Heslo smí obsahovat písmena bez diakritiky, číslice a znaky # _ $");
  } else if (typed.compare(CurrentLogin, Qt::CaseInsensitive) == 0) {
    ShowMsgAndFocus(ENove1, "Heslo nesmí být shodné s loginem");
  } else if (typed.compare(ENove2.Text(), Qt::CaseInsensitive) != 0) {
    ShowMsgAndFocus(ENove2, "Nová hesla nejsou shodná");
  } else {
    ModalResult = mrOk;
  }
}

// Runs after the password has changed, so a failure is only announced and undoes nothing.
static void RecordWhoChangedIt() {
  Query access;
  access.SetSql(
      R"(
        update OSOBALOGIN
           set KDO = :LOGIN, DT = sysdate
         where OIDENT in (select OIDENT from OSOBAUZIV where OLOGIN = :LOGIN))");
  access.Params["LOGIN"].Value = CurrentLogin;
  if (!ExecQuery(access, { .Execute = true, .ShowError = false })) ShowMsg("Nepodařilo se zapsat pachatele...");
}

bool ChangeDatabasePassword() {
  TFZmenaHesla window;
  if (window.ShowModal() != mrOk) return false;
  const QString account = LoginToDbUser(CurrentLogin).toUpper(), password = window.NewPassword();
  try {
    MainSession().Run("ALTER USER " + account + " IDENTIFIED BY \"" + password + '"');
  } catch (const DbError&) {
    ShowMsg("Nové heslo nelze nastavit");
    // Nothing in the session has been touched yet, so it still holds the password that is valid.
    return false;
  }
  // For another account the session keeps its own password. PasswordChanged gets the typed form,
  // because Reauthenticate compares with what the user types.
  if (account == CurrentDbUser) {  // what the next change and a confirmation ask for
    MainSession().Password = password;
    PasswordChanged(window.ENove1.Text());
  }
  RecordWhoChangedIt();
  return true;
}

static const Picture picture("FZmenaHesla", [](const QString&) { return new TFZmenaHesla; });
