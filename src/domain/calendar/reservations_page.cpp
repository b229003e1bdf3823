/*
 * Maintains the terms of one faculty's reservation system and the people signed on to the selected
 * term. The program, students or applicants, is fixed at construction and decides the tables, the
 * column names and the mail templates. Moving a term, deleting it and signing somebody off each
 * lead to a mail. Its recipients come from the rows loaded in QPrihlaseni, so these have to be
 * fresh, or not yet reloaded, when the mail is composed. Sending follows the change in the
 * database, and a failed mail is reported without undoing that change.
 */
#include "domain/calendar/reservations_page.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/filters/filtered_list.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/bound_controls.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/grid_classes.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/rights.h"
#include "shell/session_state.h"

namespace {

struct TFRezervace : TVanteroForm {
  UI(TOraQuery, QTerminy, QPrihlaseni)
  DataSource dsPrihlaseni{ &QPrihlaseni };
  UI(TDBGrid, GTerminy)
  UI(TButton, bNovy, bOprava, bSmazat)
  UI(TGroupBox, pEdit)
  UI(TDBEdit, EditNAZEV, EditANAZEV, EditDATUM)
  UI(TButton, bOK, bNavrat)
  UI(TDBGrid, GPrihlaseni)
  UI(TButton, bOdhlasit, BZmiz)

  TFRezervace(const QString& faculty, QChar program);

 private:
  void LayOut();
  void ShowSignedOn();
  TemplatedMail MailToSignedOn(const QString& event, int from, int to);
  void Send(const TemplatedMail& mail, const QString& about);
  void SendUnregisterEmail(const TemplatedMail& mail) { Send(mail, "odhlášení z akce"); }
  void TellOfOtherDate();
  int SignOff(const QVariant& record);
  void bSmazatClick(TComponent*);
  void bOdhlasitClick(TComponent*);

  const QString faculty_;
  const bool students_;
  // Both are initialised from students_, which therefore has to be declared before them.
  const QString table_ = students_ ? "AKCE_STUD" : "AKCE_UCHA", key_ = students_ ? "STUDENT" : "UIDENT";
  TemplatedMail signedOff_ = {};  // to those whose term was deleted
  bool otherDate_ = false;        // the save gives a term another one
  RecordEditor editor_{
    { .Rows = QTerminy,
      .Key = "ID",
      .Ok = bOK,
      .Cancel = bNavrat,
      .New = &bNovy,
      .Edit = &bOprava,
      .Delete = &bSmazat,
      .Grid = &GTerminy,
      .Fields = &pEdit,
      .FirstField = &EditNAZEV,
      .Added =
          [this] {
            QTerminy["FAK"].Set(faculty_);
            QTerminy["PROGRAM"].Set(students_ ? "S" : "U");
          },
      .Save = { .Check =
                    [this] {
                      // Noted during the check, while the row still knows what was changed; the
                      // mail goes out after the save. A new term has nobody to tell.
                      otherDate_ = QTerminy.State() == DatasetState::Edit && QTerminy["DATUM"].Changed();
                      // The deadline is checked just for a changed date, so correcting the name of
                      // an old term does not raise it again.
                      return CheckFilled(EditNAZEV, "Název") && CheckDateTimeEdit({ EditDATUM, "Termín", true }) &&
                             (!QTerminy["DATUM"].Changed() || AcceptsDeadline("Termín", EnteredDate(EditDATUM).date()));
                    },
                .Afterwards = [this] { TellOfOtherDate(); } },
      .Remove =
          [this] {
            ShowSignedOn();  // people sign on while the window is open, and while it asks
            // Composed before the rows go, as the recipients and the name and date of the term are
            // read from them.
            signedOff_ = MailToSignedOn("odhlaseni_akce", 0, QPrihlaseni.Count());
            // An empty record signs off everybody, and this comes before the term that their rows
            // refer to is deleted.
            SignOff({});
            QTerminy.Delete();
          } }
  };
};

TFRezervace::TFRezervace(const QString& faculty, QChar program)
    : TVanteroForm("FRezervace", "Harmonogram akademického roku - rezervační systém"),
      faculty_(faculty),
      students_(program == 'S') {
  LayOut();
  QTerminy.SetSql("select * from AKCE_TERMIN where FAK = :FAK and PROGRAM = :PROGRAM order by DATUM desc, ID",
                  { { "FAK", faculty }, { "PROGRAM", QString(program) } });
  RunQuery(QTerminy);
  editor_.Source.OnDataChange = [this](Field* changed) {
    // No field means that another row became current; typing in a field leaves the list of people
    // as it is.
    if (!changed) ShowSignedOn();
  };
  editor_.Start(CurrentRights.MayWrite(tbAKCE_TERMIN));
  if (!CurrentRights.MayInsert(tbAKCE_TERMIN)) bNovy.SetVisible(false);
  if (!CurrentRights.MayDelete(tbAKCE_TERMIN)) bSmazat.SetVisible(false);
  bOdhlasit.SetVisible(CurrentRights.MayWrite(tbAKCE_TERMIN));
  ON(bSmazat, Click);
  ON(bOdhlasit, Click);
  ShowSignedOn();
}

void TFRezervace::LayOut() {
  Body({ Label("&Termíny akcí"), Fill(GTerminy), Flow({ bNovy("No&vý"), bOprava("O&prava"), bSmazat("&Smazat") }),
         In(pEdit("Termín"), { Lines({ { Label("Název"), EditNAZEV, Label("Datum a čas"), EditDATUM },
                                       { Label("Anglický název"), EditANAZEV } }),
                               Row({ Spring, bOK("&OK"), bNavrat("&Návrat") }) }),
         Label(students_ ? "Př&ihlášení studenti" : "Př&ihlášení uchazeči"), Fill(GPrihlaseni),
         Buttons({ bOdhlasit("O&dhlásit") }, { BZmiz("&Zmiz") }) },
       780, 620);
  EditDATUM.SetWidth(150);
  GTerminy.AddColumn("DATUM", "Termín", 140);
  GTerminy.AddColumn("NAZEV", "Název", 280);
  GTerminy.AddColumn("ANAZEV", "Anglický název", 260);
  GPrihlaseni.AddColumn("JMENO", "Jméno", 280);
  GPrihlaseni.AddColumn("IDENT", students_ ? "ID studia" : "ID přihlášky", 90);
  GPrihlaseni.AddColumn("MAIL", "E-mail", 200);
  GPrihlaseni.AddColumn("CAS", "Čas", 140);
  GPrihlaseni.SetDataSource(&dsPrihlaseni);
  GPrihlaseni.SetRowSelect(true);
}

void TFRezervace::ShowSignedOn() {
  // %1 is the column prefix, so S turns %1IDENT into SIDENT. The inner select renames the key to
  // RECORD_ID because AKCE_UCHA and NUCHA both have UIDENT, and the bare name would be ambiguous
  // in the outer query.
  const QString sql = R"(
    select %1IDENT IDENT, %1OIDENT OSOBA, %1PRIJMENI || ' ' || %1JMENO JMENO, %1MAIL MAIL, a.CAS
      from (select TEID, CAS, %2 RECORD_ID from %3) a join %4 on %1IDENT = a.RECORD_ID
     where a.TEID = :ID
     order by %1PRIJMENI, %1JMENO, %1IDENT)";
  if (!QTerminy.Active()) return;
  QPrihlaseni.Close();
  QPrihlaseni.SetSql(sql.arg(students_ ? "S" : "U", key_, table_, students_ ? "STUD" : "NUCHA"),
                     { { "ID", QTerminy["ID"].AsInt() } });
  RunQuery(QPrihlaseni);
}

// To these rows of the people who are signed on. Nobody is told of a term that is over: it is only tidied away.
TemplatedMail TFRezervace::MailToSignedOn(const QString& event, int from, int to) {
  const QString name = QTerminy["NAZEV"].Text();
  // Applicants have templates of their own: "zmena_akce" becomes "zmena_akce_ucha". A term without
  // an English name uses the Czech one in its tag.
  TemplatedMail mail{ .Application = students_ ? "term_st2" : "prijimacky",
                      .Template = students_ ? event : event + "_ucha",
                      .Faculty = faculty_,
                      .Tags = { { "<trm_cas>", QTerminy["DATUM"].AsDate().toString("dd.MM.yyyy HH:mm") },
                                { "<nazev_akce>", name },
                                { "<anazev_akce>", QTerminy["ANAZEV"].IsNull() ? name : QTerminy["ANAZEV"].Text() } } };
  // The comparison is by day, so a term from earlier today still counts as current. The mail
  // returned here has no recipients, and Send then does nothing.
  if (QTerminy["DATUM"].AsDay() < Clock().date()) return mail;
  // The end is exclusive: 0 and Count take everybody, Row and Row + 1 a single person.
  for (int row = from; row < to; ++row) {
    const Dataset::RowScope scope(QPrihlaseni, row);
    mail.Persons << QPrihlaseni["OSOBA"].Text();
    mail.Mails << QPrihlaseni["MAIL"].Text();
    (students_ ? mail.Studies : mail.Applications) << QPrihlaseni["IDENT"].Text();
  }
  return mail;
}

void TFRezervace::Send(const TemplatedMail& mail, const QString& about) {
  // Having nobody to write to counts as sent, so no failure is shown. An exception while sending
  // leaves the value false and leads to the message.
  bool sent = mail.Persons.isEmpty();
  if (!sent) Attempt([&] { sent = SendMailNG(mail); });
  if (!sent) ShowMsg("Odeslání e-mailu o " + about + " se nezdařilo.");
}

void TFRezervace::TellOfOtherDate() {
  // Clearing the flag while reading it keeps a later save from announcing the same change again.
  if (!std::exchange(otherDate_, false)) return;
  // Reloaded so that people who signed on during the edit are told too.
  ShowSignedOn();
  Send(MailToSignedOn("zmena_akce", 0, QPrihlaseni.Count()), "změně termínu akce");
}

// Null stands for everybody. How many have been signed off.
int TFRezervace::SignOff(const QVariant& record) {
  // With a null :WHO the condition compares the column with itself and fits everybody; with a
  // value it fits that one record.
  return Change(QString("delete from %1 where TEID = :ID and %2 = nvl(:WHO, %2)").arg(table_, key_),
                { { "ID", QTerminy["ID"].Value() }, { "WHO", record } }, "Odhlášení z akce se nezdařilo");
}

void TFRezervace::bSmazatClick(TComponent*) {
  // The key is kept from before the deletion, because another row may be current afterwards.
  const QVariantMap key{ { "ID", QTerminy["ID"].Value() } };
  // Emptied so that recipients of an earlier deletion cannot be written to if this one stops
  // before composing its mail.
  signedOff_ = {};
  editor_.Delete();
  // The editor's question may be declined, so the database is asked whether the term is really
  // gone before anybody is told.
  if (Value("select count(*) from AKCE_TERMIN where ID = :ID", key).toInt() == 0) SendUnregisterEmail(signedOff_);
}

void TFRezervace::bOdhlasitClick(TComponent*) {
  if (QPrihlaseni.Empty()) return Beep();
  if (!AskYesNo("Opravdu odhlásit z termínu: " + QPrihlaseni["JMENO"].Text(), true)) return;
  // QPrihlaseni still holds the deleted row until ShowSignedOn reloads it, so the mail can be
  // composed after the deletion.
  if (SignOff(QPrihlaseni["IDENT"].Value()) > 0)  // else a colleague was faster, or he himself: he has been told
    SendUnregisterEmail(MailToSignedOn("odhlaseni_akce", QPrihlaseni.Row(), QPrihlaseni.Row() + 1));
  // The place is noted before the reload and sought again after it.
  KeptPlace place(QPrihlaseni, "IDENT");
  ShowSignedOn();
  place.Return();
}

}  // namespace

void ShowReservations(const QString& faculty, QChar program) {
  if (CurrentRights.MayRead(tbAKCE_TERMIN)) {
    TFRezervace(faculty, program).ShowModal();
  } else {
    ShowMsg("Nemáte právo vidět termíny událostí.");
  }
}

static const Picture picture("FRezervace", [](const QString& program) {
  // Anything other than U opens the window for students.
  return new TFRezervace(CurrentFaculty, program == "U" ? 'U' : 'S');
});
