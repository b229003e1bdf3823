/*
 * Drives the making of admission decisions and examination invitations through their own dialogs
 * against a seeded test database, and checks who gets a letter, what it says, which day it bears
 * and what the office is told or asked. A test changes rows by SQL, moves the clock, runs a
 * scripted dialog over the shown list and compares the returned number, the delivery rows, the PDF
 * text and the messages. Several tests then change the data once more and ask ObstacleToDispatch
 * whether the stored letter may still leave. Messages gather until they are taken, so a test
 * empties them before the run it wants to read.
 */
#include <QBuffer>
#include <QImage>
#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "domain/appeals/decision_data_dialog.h"
#include "domain/documents/bulk/document_deletion_and_export.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/letters/dispatcher/letter_desk.h"
#include "domain/rules/application_result.h"
#include "domain/services/records_service/applicant_file_creation.h"
#include "failing_statement.h"
#include "platform/files/file_bytes.h"
#include "programs/applicant/admission/closing_letters.h"
#include "programs/applicant/admission/exam_invitations.h"
#include "programs/applicant/applicant_window.h"
#include "programs/applicant/record/application_before_post.h"
#include "records_service_in_use.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "window_hand.h"

// 801 is admitted, 802 admitted without documents, 803 did not come, 804 has a closed file, 805 a cancelled decision.
static const QString kRound = R"(;
  update PARAMS set PAUCHD90 = date '2026-01-01', PAUCHDPODKLADY = date '2027-09-30', PAUCHDTISKROZH = date '2026-12-15',
                    PAUCHDTISKPOZV = date '2026-12-15', PAUCHBODY = 'D', PAUCHJAKZK = 2, PAUCHPOCZKOUS = 2, PAUCHPREVZAL = 'A';
  update FDOPARAM set TYP1 = 'P', TYP2 = 'T', UZK1NAZ = 'Chemie', UZK2NAZ = 'Kresba', TERM1 = 1, TERM2 = 3, MAXB1 = 60,
                      TISKPOZV1 = 'A', TISKPOZV2 = 'A', MINPRIJAT = null, MINTALENT = null where FID = 1;
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OPOHL, ODATNAR) select 800 + N, 'Uchazeč' || N, 'Jan', '1', date '2008-03-07'
    from (select 1 N from DUAL union all select 2 from DUAL union all select 3 from DUAL union all select 4 from DUAL
          union all select 5 from DUAL);
  insert into PRIHLASKA (UIDENT, UOIDENT, UCJ, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USTUPR, UNOBOR1, UVYJAZYK, USKR, UREF,
                         UVPR, UPRIJAT, UVZDELANI, UPODKLADY, UVPRDOPLNOVACI, UVPRPREZKUM, UZK1, UZK, UPDAT1, UPMIS1)
  select OIDENT, OIDENT, 'UZ/' || OIDENT, '90010', 'O', 1, 'B', 'D', 'BINF', 'B9001', '9001R001', 'CZE', '2027', 'REFP',
         '10', 'A', 'A', 'A', 'X', 'X', OIDENT - 760, OIDENT - 760, date '2027-06-14',
         (select min(KOD) from MISTN) from OSOBA where OIDENT between 801 and 805;
  update PRIHLASKA set UVZDELANI = 'N', UPRIJAT = 'N', UPDAT1 = null where UIDENT = 802;
  update PRIHLASKA set UVPR = '90', UPRIJAT = 'N', UNT1 = 'A', UPDAT1 = date '2026-12-03', UZK1 = null, UZK = null
   where UIDENT = 803;
  update PRIHLASKA set USPIS = 'U' where UIDENT = 804;
  update PRIHLASKA set UVPRPREZKUM = 'Z' where UIDENT = 805)";

namespace {
// Adds the two letter runs of admission to the general letter desk. The seed gives the first part
// of the examination UIDENT less 760 points, so 801 starts with 41, 802 with 42 and 805 with 45,
// while 803 loses his. Tests that loop over cases build the desk inside the loop, so that letters
// and changed rows of one case do not reach the next.
struct AdmissionDesk : LetterDesk {
  AdmissionDesk() : LetterDesk(kRound, 'U') { Show("UIDENT > 800"); }
  // The decision dialog remembers its last day and the choices made for a list beyond one run.
  // They are dropped with the desk, or the next test would open its dialog with the values of this
  // one and expect the usual ones.
  ~AdmissionDesk() { ForgetDecisionDialogValues(); }

  // Registers what is to happen when the named window opens; a second call for the same window
  // replaces the first script. Steps are parted by bars: name=value enters something, a bare name
  // clicks a button or a box. The handler copies the steps, because it runs later, when the letter
  // code opens the dialog and the caller's string may be gone.
  void Fill(const QString& window, const QString& steps) {
    Windows[window] = [steps](Window dialog) {
      Operate(dialog, steps);
      // Steps that end with a preview, or with an entry the dialog rejects, leave the form without
      // a result. It is then closed as cancelled, so that the modal dialog returns and the test
      // can go on.
      if (dialog.Form.ModalResult == mrNone) dialog.Form.ModalResult = mrCancel;
    };
  }
  // Returns what the run reports as made: a preview or a cancelled dialog gives 0. In the steps
  // rgJakeRozh chooses 0 for the first decision (stored as ROZH), 1 for the supplementary
  // procedure (ROZHD) and 2 for the appeal (ROZH2). For those who owe documents rgBezPodkladu=1
  // makes an invitation to enrol (POZVZAP) and 0 a decision.
  int Decide(const QString& steps, bool bulk = false) {
    Fill("FRozhOK", steps);
    return MakeDecisionLetters(List, bulk);
  }
  // Does for the window FPozvFF what Decide does for FRozhOK. With chbNahledPDF the letter is
  // composed and can be read in Viewed, but nothing is stored and the number is 0. chbNT asks for
  // the letter on a substitute term (POZVNT) and rgKola=2 for that on the second round (POZ2).
  int Invite(const QString& steps, bool bulk = false) {
    Fill("FPozvFF", steps);
    return MakeExamInvitations(List, bulk);
  }
  // Gives the result and the day of decision in order of UIDENT, for instance "10|15.12. 10|
  // 91|15.12. 10| 10|". Nothing behind the bar means that no day is stored. The place in the
  // string stands for the application, so a test that compares the beginning with "10| " says that
  // 801 has no day yet.
  QString Decided() {
    return Rows("select UVPR, to_char(UDROZH, 'DD.MM.') from PRIHLASKA where UIDENT > 800 order by UIDENT").join(' ');
  }
  // Opens a file in the records service for 801 and 802 and writes its number into their
  // applications; 803 to 805 stay without one, which some tests use. The tests that call it set up
  // RecordsServiceInUse first, since the files are created through that service.
  void GiveFiles() {
    for (const QString key : { "801", "802" }) {
      const ApplicantFile file = CreateApplicantSpis({ .Ident = key, .Application = key, .Person = key });
      Run("update PRIHLASKA set UCJ = '" + file.ReferenceNumber + "' where UIDENT = " + key);
    }
  }
};
}  // namespace

TEST_CASE("nobody is refused for his documents by the deadline of a former admission") {
  // The second turn makes the installation school B. Its steps leave out rgBezPodkladu, a choice
  // that the dialog hides there.
  for (const bool atUniversity : { true, false }) {
    AdmissionDesk desk;
    if (!atUniversity) {
      SettingsForTests().UniversityInstallation = "1";
      SettingsForTests().InstallationB = InstallationCode;
    }
    const QString steps = atUniversity ? "rgBezPodkladu=0|btnPDF" : "btnPDF";
    // Writes the table and does not reload the faculty's parameters. The checks below therefore
    // also hold the run to the deadline as it stands in the database at that moment.
    const auto documentsUntil = [&](const QString& day) {  // by a colleague, since the user has logged in
      desk.Run("update PARAMS set PAUCHDPODKLADY = date '" + day + "'");
    };
    // The applications are for 2027, but this deadline is of September 2026 and already over.
    // Taken for that of the round it would refuse 802, who lacks his documents. He is skipped and
    // named together with the doubtful deadline, and the single letter is that of 801.
    documentsUntil("2026-09-30");
    desk.Show("UIDENT in (801, 802)");
    CHECK(desk.Decide(steps, true) == 1);
    CHECK(desk.Said.Take().c_str() ==
          doctest::Contains("802 - lhůta pro doložení podkladů 30.09.2026 v parametrech fakulty"));
    CHECK(desk.Deliveries("UIDENT") == "801");
    documentsUntil("2027-09-30");
    // Now the deadline of the round itself, 30 September 2027, is over. 802 is given an
    // application of 5 October, later than that, so he could not have kept the deadline and it
    // must not count against him.
    desk.SetNow("2027-10-15 10:00:00");
    desk.Run("update PRIHLASKA set UDPRIHL = date '2027-10-05', UDRUH = 'P' where UIDENT = 802");
    desk.Show("UIDENT = 802");
    CHECK(desk.Decide("eDatum2=15.10.2027|" + steps, true) == 1);  // whoever applies for a course later is admitted
    CHECK(desk.Deliveries("UIDENT, KLADNEROZH").endsWith(atUniversity ? "802|A" : "802|N"));
    desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
    // At school B the letter just made carries N in KLADNEROZH, although it is no refusal. Even
    // once it is marked as sent, IsRefusalSent has to tell it from the real refusal that is made
    // at the end of the loop, for which it must say yes.
    CHECK(!IsRefusalSent("802"));
    // Dated 5 February 2027 the same application precedes the deadline, and the missing documents
    // now lead to a refusal. The earlier letter is deleted first, or the run would find one that
    // has been sent and make no other.
    desk.Run("delete from DORUCOVANI; update PRIHLASKA set UDPRIHL = date '2027-02-05' where UIDENT = 802");
    desk.Said.Take();
    CHECK(desk.Decide("eDatum2=15.10.2027|" + steps, false) == 1);
    CHECK(desk.Said.Take().c_str() == doctest::Contains("podle výsledku:\n1 - nepřijat(a) - nedoložil(a) podklady"));
    desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
    CHECK(IsRefusalSent("802"));
  }
}

TEST_CASE("a decision bears the name of whoever signs for the dean by now, not at the login") {
  AdmissionDesk desk;
  desk.Show("UIDENT = 801");
  // The row changes after the desk was set up, and nothing reloads the parameters here. That is
  // the point of the test: with a reload it would also pass if the decision took the name from
  // what was read at the login.
  desk.Run("update PARAMS set PAUCHZASTUPUJE = 'doc. Eva Nová'");  // by a colleague
  CHECK(desk.Decide("rgBezPodkladu=0|btnPDF") == 1);
  CHECK(desk.Letter("UIDENT = 801").contains("doc. Eva Nová"));
}

TEST_CASE("nobody is admitted without his documents by the deadline of the next admission, or for want of any") {
  AdmissionDesk desk;
  desk.SetNow("2027-10-15 10:00:00");
  desk.Show("UIDENT = 802");
  // On 15 October 2027 the documents of 802 are missing. Without a deadline, or with that of 30
  // September 2028, almost a year away, he gets no letter. 31 October 2027 is sixteen days ahead
  // and still that of his own admission, so one letter is made. The number is the expected count,
  // and the message about the deadline must appear exactly where it is 0.
  const std::pair<const char*, int> deadlines[] = { { "null", 0 },
                                                    { "date '2028-09-30'", 0 },
                                                    { "date '2027-10-31'", 1 } };
  for (const auto& [deadline, letters] : deadlines) {
    desk.Run(QString("update PARAMS set PAUCHDPODKLADY = ") + deadline);
    CHECK(desk.Decide("rgBezPodkladu=0|eDatum2=15.10.2027|btnPDF", true) == letters);
    CHECK(QString::fromStdString(desk.Said.Take()).contains("802 - chybí podklady, ale lhůta") == (letters == 0));
  }
}

TEST_CASE("a school that refuses nobody for his documents counts him as admitted behind their deadline, too") {
  AdmissionDesk desk;
  SettingsForTests().UniversityInstallation = "1";
  SettingsForTests().InstallationC = InstallationCode;
  // The deadline of 10 December 2026 is over when the letter is made, and his documents are still
  // missing. At the school set as C that does not turn the result: the summary has to count him
  // under "přijat(a)", in agreement with the letter.
  desk.Run(
      "update PARAMS set PAUCHDPODKLADY = date '2026-12-10'; update PRIHLASKA set USKR = '2026' where UIDENT = 802");
  desk.Show("UIDENT = 802");
  CHECK(desk.Decide("btnPDF", true) == 1);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("podle výsledku:\n1 - přijat(a)"));

  // His documents come when the letter has left on paper. The office keeps it, and adds the contract once.
  desk.SetNow("2026-12-22 10:00:00");
  desk.Run("update PRIHLASKA set UVZDELANI = 'A', UPRIJAT = 'A' where UIDENT = 802");
  // The answers decline to replace the decision that is already stored. So the 1 of the first run
  // is the contract alone, made because the documents have come, and the 0 of the second shows
  // that a contract that exists is not made twice.
  const ShownMessages kept({ "Ne všem", "Ne všem", "Ne" });
  CHECK(desk.Decide("btnPDF", true) == 1);
  CHECK(desk.Decide("btnPDF", true) == 0);
  // The days prove which letter was kept. The decision still has the 21st, on which the first run
  // of this test took place, and the contract has the 22nd, to which the clock was moved.
  CHECK(desk.Deliveries("TYPSOUBORU, to_char(KDY, 'DD.')") == "ROZH|21. SMLOUVA|22.");
  // A contract that is gone is made anew even though the decision itself has been sent and is left
  // as it is.
  desk.Run("delete from DORUCOVANI where TYPSOUBORU = 'SMLOUVA'; update DORUCOVANI set DATUMODESLANI = sysdate");
  CHECK(desk.Decide("btnPDF", true) == 1);
  // After the transfer the contract hangs on the study: UIDENT is empty and SIDENT is 1. It must
  // be found through USIDENT of the application, otherwise the next run would print a second
  // contract.
  desk.Run(R"(
    update PRIHLASKA set USIDENT = 1 where UIDENT = 802;
    update DORUCOVANI set UIDENT = null, SIDENT = 1 where TYPSOUBORU = 'SMLOUVA')");  // by the study office
  CHECK(desk.Decide("btnPDF", true) == 0);
  // Once more there is no contract, but by June 2027 an application of the year 2026 gets none, so
  // the run makes nothing.
  desk.Run("delete from DORUCOVANI where TYPSOUBORU = 'SMLOUVA'");
  desk.SetNow("2027-06-21 10:00:00");  // of last year's admission
  CHECK(desk.Decide("eDatum2=21.06.2027|btnPDF", true) == 0);
}

TEST_CASE(
    "at the other schools the office hears who keeps a decision that his documents, missing or late, have turned") {
  AdmissionDesk desk;
  SettingsForTests().UniversityInstallation = "1";
  SettingsForTests().InstallationB = InstallationCode;
  desk.Run("update PRIHLASKA set UBEH = '1'");
  desk.Show("UIDENT = 802");
  REQUIRE(desk.Decide("btnPDF", true) == 1);
  // One answer for each of the six runs that follow. The first and fourth keep a letter that no
  // longer fits, and there the office is warned. The second and fifth replace the letter, and the
  // third and sixth keep one that fits again, so these four runs must be silent.
  ShownMessages kept({ "Ne všem", "Ano všem", "Ne všem", "Ne všem", "Ano všem", "Ne všem" });
  // Moves the clock to the day, enters the same day in the dialog and returns whether the run has
  // named 802 as holding a decision that differs from his result. The messages are emptied before
  // the run, so a warning of the previous day cannot be taken for one of this day.
  const auto decide = [&](const QString& day) {
    desk.SetNow(day + " 10:00:00");
    kept.Take();
    desk.Decide("eDatum2=" + QDate::fromString(day, Qt::ISODate).toString("dd.MM.yyyy") + "|btnPDF", true);
    return kept.Take().find("802 - uložené rozhodnutí už neodpovídá výsledku") != std::string::npos;
  };
  // The deadline ended on 30 September 2027. The stored letter still admits him while the result
  // now refuses him, and the answer was to keep it.
  CHECK(decide("2027-10-01"));
  CHECK_FALSE(decide("2027-10-02"));  // now it refuses him
  CHECK_FALSE(decide("2027-10-03"));
  // His documents arrive and turn the result once more. Now the stored refusal is the one that
  // contradicts it, so the warning has to work in this direction as well.
  desk.Run("update PRIHLASKA set UVZDELANI = 'A', UPODKLADY = 'A', UPRIJAT = 'A' where UIDENT = 802");
  CHECK(decide("2027-10-04"));
  CHECK_FALSE(decide("2027-10-05"));  // now it admits him
  CHECK_FALSE(decide("2027-10-06"));
}

TEST_CASE("what was chosen for one list of decisions is offered after its preview, but not to others") {
  // Chosen is what the script sets, Usual what a dialog without memory shows. They differ in both
  // cases, so that a remembered value cannot be mistaken for the default.
  const struct {
    bool AtUniversity;
    const char* Choice;
    int Chosen, Usual;
  } cases[] = { { false, "rgFormaCZV", 1, 0 }, { true, "rgBezPodkladu", 0, 1 } };
  for (const auto& one : cases) {
    CAPTURE(one.Choice);
    AdmissionDesk desk;
    if (!one.AtUniversity) {
      SettingsForTests().UniversityInstallation = "1";
      SettingsForTests().InstallationC = InstallationCode;
    }
    // The memory belongs to a list, and the list is known by the current agenda and its filter.
    // The agenda is set for this turn and restored at its end, since it is a global value.
    const QScopedValueRollback agenda(CurrentAgendaTable, tbNUCHA);
    // Opens the dialog, looks at its controls from inside and cancels, so nothing is made and
    // nothing new is chosen. With same set it expects the choices of the previewed list, without
    // it the usual ones. The box for a single page is the exception and has to be ticked in both.
    const auto offers = [&](bool same) {
      desk.Windows["FRozhOK"] = [&, same](Window dialog) {
        CHECK(dialog.Get<TCheckBox>("chbJednaStranka").Checked());  // holds for all letters
        CHECK(dialog.Get<TRadioGroup>(one.Choice).ItemIndex() == (same ? one.Chosen : one.Usual));
        CHECK(dialog.Get<TCheckBox>("chbNepouzitDatum").Checked() == same);
        CHECK(dialog.Get<TEdit>("ePriloh").Text() == (same ? "pokyny k zápisu" : ""));
        CHECK(dialog.Get<TCheckBox>("chbSmlouva").Checked() == (one.AtUniversity || !same));  // who has his contract
        dialog.Form.ModalResult = mrCancel;
      };
      MakeDecisionLetters(desk.List, true);
    };
    // The box of the contract is ticked to begin with, and this step clears it. The list therefore
    // remembers it as cleared, while another list shows it ticked. The university's script does
    // not touch the box, so it stays ticked for both.
    const QString contract = one.AtUniversity ? "" : "chbSmlouva|";
    desk.Decide(QString("%1=%2|ePriloh=pokyny k zápisu|chbNepouzitDatum|chbJednaStranka|%3BNahled")
                    .arg(one.Choice)
                    .arg(one.Chosen)
                    .arg(contract),
                true);
    offers(true);
    // Another filter makes it another list, though the agenda is the same. The text for
    // attachments has to be empty again and the radio group back at its usual choice.
    CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList("UIDENT = 801");
    offers(false);
  }
}

TEST_CASE("before anybody is refused whose documents wait to be judged the office hears of him, in late autumn, too") {
  const struct {
    bool NextIsOpen, AtSchoolB;  // which does not invite to enrol, and hides that choice
    bool ForCourse = false;      // to which nobody is invited, either
  } cases[] = { { false, false }, { true, false }, { false, true }, { false, false, true } };
  for (const auto& [nextIsOpen, atSchoolB, forCourse] : cases) {
    AdmissionDesk desk;
    if (atSchoolB) {
      SettingsForTests().UniversityInstallation = "1";
      SettingsForTests().InstallationB = InstallationCode;
    }
    desk.SetNow("2027-10-20 10:00:00");
    // The attachment of 802 came on 10 September 2027, twenty days before the deadline, and has
    // been neither approved nor rejected. A refusal for missing documents would blame him for the
    // office's delay, so the run must ask and name him.
    desk.Run(R"(
      insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO, UPPDVLOZENI)
      values (91, 802, '2027', 'DSS', 'N', date '2027-09-10'))");
    // With the next admission open the parameters hold the year 2028 and a deadline in September
    // 2028. The application is still one of 2027, and the question about it has to come as before.
    if (nextIsOpen) desk.Run("update PARAMS set PAUCHSKR = 2028, PAUCHDPODKLADY = date '2028-09-30'");
    if (forCourse) desk.Run("update PRIHLASKA set UDRUH = 'C', UDPRIHL = date '2027-08-20' where UIDENT = 802");
    desk.Show("UIDENT in (801, 802)");
    // The choice rgBezPodkladu is hidden at school B and does not apply to a course, so the script
    // sets it only in the remaining cases.
    desk.Decide(atSchoolB || forCourse ? "btnPDF" : "rgBezPodkladu=0|btnPDF", true);
    CHECK(desk.Said.Take().c_str() == doctest::Contains("nikdo to zatím neposoudil: 1\nUchazeč2 Jan (802)"));
  }
}

TEST_CASE("a school that has no words for decisions of the supplementary procedure stores no empty ones") {
  AdmissionDesk desk;
  SettingsForTests().UniversityInstallation = "1";
  SettingsForTests().InstallationB = InstallationCode;
  // Without a condition the update puts every application into the supplementary procedure and
  // opens the closed file. So nobody is left out for another reason, and the 0 comes from the
  // missing text alone. Not even a delivery row may remain, since it would stand for a letter
  // without words.
  desk.Run("update PRIHLASKA set USPIS = 'O', UVPR = '30', UPRIJAT = 'A', UVPRDOPLNOVACI = 'A'");
  CHECK(desk.Decide("rgJakeRozh=1|btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("nemá žádný text"));
  CHECK(desk.Deliveries("ID").isEmpty());
}

TEST_CASE("decisions of the supplementary procedure name nobody who is not in it") {
  AdmissionDesk desk;
  // The first update stops the admission of everybody, which normally gets an application named in
  // the report. The second brings 801 back and puts him alone into the supplementary procedure.
  desk.Run(R"(
    update PRIHLASKA set USPIS = 'O', UVPR = '30', UVZDELANI = 'A', UPODKLADY = 'A', UZASTAVENEPRIJRIZ = 'A',
                         UDROZH = date '2026-12-01';
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'N', UVPRDOPLNOVACI = 'A', UPRIJAT = 'A' where UIDENT = 801)");
  CHECK(desk.Decide("rgJakeRozh=1|btnPDF", true) == 1);
  const std::string said = desk.Said.Take();
  // The report has to open with the line about the finished PDF. Had the stopped applications been
  // listed as obstacles, their names would stand before it, although this kind of decision does
  // not concern them.
  CHECK_MESSAGE(said.starts_with("Ukládání PDF dokončeno."), said);
}

TEST_CASE("no letter on an appeal says the opposite of its result") {
  // Installation refers to the field of the settings, so the loop can assign to it and make this
  // installation the school of the case. Made lists, in the order of the applications, the appeal
  // results for which that school gets a letter.
  const struct {
    QString& Installation;
    const char* Made;  // of the admitted (D, R), the refused (N), a stopped appeal (S) and an annulled decision (Z)
  } cases[] = {
    { SettingsForTests().InstallationB, "D R N" },
    { SettingsForTests().InstallationC, "D R" },
    { SettingsForTests().InstallationD, "D N S" },
  };
  for (const auto& [installation, made] : cases) {
    AdmissionDesk desk;
    SettingsForTests().UniversityInstallation = "1";
    installation = InstallationCode;
    // The result from which an appeal starts: 30 at the schools B and D, 10 at C.
    const QString first = AtInstallation(Settings().InstallationC) ? "10" : "30";  // it decides on no others
    // The expression substr('DRNSZ', UIDENT - 800, 1) gives each application a result of its own:
    // 801 gets D, 802 R, 803 N, 804 S and 805 Z. So one run over the list covers all five, and the
    // results can be read back in the order of UIDENT.
    desk.Run(R"(
      update PRIHLASKA set USPIS = 'O', UVPR = ')" +
             first + R"(', UPREZKUM = 'A', UPRIJAT = 'N', UVZDELANI = 'A', UPDPRIJETI = date '2026-12-10',
                           UDROZH = date '2026-12-01', UDVPRPREZKUM = date '2026-12-15',
                           UVPRPREZKUM = substr('DRNSZ', UIDENT - 800, 1))");
    CHECK(desk.Decide("rgJakeRozh=2|btnPDF", true) > 0);
    // Collects the appeal results of those who hold a ROZH2, so a letter that was made for the
    // wrong person shows as a wrong character. For the second case, where the first letters are "D
    // R", neither N nor S may appear.
    CHECK(
        desk.Rows(
                "select UVPRPREZKUM from PRIHLASKA a where exists (select 1 from DORUCOVANI d where d.UIDENT = a.UIDENT"
                " and TYPSOUBORU = 'ROZH2') order by UIDENT")
            .join(' ') == made);
    // An annulled decision gets no letter at any of the three schools, and the report gives the
    // reason instead of leaving the number one short without a word.
    CHECK(desk.Said.Take().c_str() ==
          doctest::Contains("805 - písemnost by odporovala výsledku odvolání: rektor zrušil"));
    if (first == "10") continue;
    // A first decision made again after the appeal must not contradict it either. 801 and 802 were
    // admitted on appeal and 805 had his decision annulled, so just 803 and 804, whose refusals
    // stand, may get a ROZH.
    const ShownMessages nobodyIsAdmitted({ "Ano" });
    desk.Decide("rgJakeRozh=0|btnPDF", true);  // nor does a first decision that is made anew
    CHECK(desk.Rows("select UIDENT from DORUCOVANI where TYPSOUBORU = 'ROZH' order by 1").join(' ') == "803 804");
  }
}

TEST_CASE("at the other schools the first decision does not admit whoever appeals against his refusal on paper") {
  AdmissionDesk desk;
  SettingsForTests().UniversityInstallation = "1";
  SettingsForTests().InstallationB = InstallationCode;
  // Both were refused and have brought their documents since, so the data would now admit them.
  // 802 also has a refusal in KDY without a day of dispatch, as one that went out on paper, and an
  // appeal in UPREZKUM. His case belongs to the appeal, and the run makes a decision for 801
  // alone.
  desk.Run(R"(
    update PARAMS set PAUCHDPODKLADY = date '2026-12-05';
    update PRIHLASKA set UVPR = '10', UPRIJAT = 'N', UVZDELANI = 'A', UPODKLADY = 'A', UDROZH = date '2026-12-08',
                         UPREZKUM = decode(UIDENT, 802, 'A', 'N') where UIDENT in (801, 802);
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, KDY) values (802, 'ROZH', 'N', date '2026-12-08'))");
  desk.Show("UIDENT in (801, 802)");
  CHECK(desk.Decide("btnPDF", true) == 1);
  CHECK(desk.Said.Take().c_str() ==
        doctest::Contains("802 - proti rozhodnutí o nepřijetí, které už odešlo, je podané"));
}

TEST_CASE("no letter bears a day of the former admission, which the faculty's parameters still offer") {
  AdmissionDesk desk;
  // The offered days are 20 June 2026 for decisions and 4 May 2026 for invitations, while 801 and
  // 803 applied on 20 November 2026. 802 applied on 14 May, ten days after the offered day, and is
  // still invited; the gap of more than six months of 801 is not accepted.
  desk.Run(R"(
    update PARAMS set PAUCHDTISKROZH = date '2026-06-20', PAUCHDTISKPOZV = date '2026-05-04';
    update PRIHLASKA set UDPRIHL = date '2026-11-20', UPMIS1 = (select min(KOD) from MISTN) where UIDENT = 801;
    update PRIHLASKA set UDPRIHL = date '2026-05-14', UPDAT1 = date '2027-06-14' where UIDENT = 802;
    update PRIHLASKA set UDPRIHL = date '2026-11-20', UDRUH = 'C' where UIDENT = 803)");
  // The days that the dialogs offer come from the loaded parameters. Without this call they would
  // still offer 15 December 2026, and no letter would be dated too early.
  LoadFacultyParams();
  desk.Show("UIDENT in (801, 802)");
  CHECK(desk.Invite("btnPDF", true) == 1);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("801 - datum písemnosti 04.05.2026 je dřívější než přihláška"));
  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU") == "802|POZV");

  desk.Show("UIDENT in (801, 803)");
  CHECK(desk.Decide("btnPDF", true) == 0);
  const QString early = QString::fromStdString(desk.Said.Take());
  CHECK(early.count(" - datum písemnosti 20.06.2026 je dřívější než přihláška") == 2);
  // A day in June precedes both applications. 803 applied for a course and gets his letter
  // nevertheless; 801 does not, which the missing day in his place of Decided confirms. With 15
  // December, after his application, 801 gets his as well.
  CHECK(desk.Decide("eDatum2=21.06.2026|btnPDF", true) == 1);  // a course may be decided before it is entered
  CHECK(desk.Decided().startsWith("10| "));
  CHECK(desk.Decide("eDatum2=15.12.2026|btnPDF", true) == 1);
  CHECK(desk.Decided().startsWith("10|15.12. "));

  // Nor does a decision precede his substitute term.
  desk.Run("delete from DORUCOVANI; update PRIHLASKA set UDROZH = null, UPDAT1 = date '2026-12-03' where UIDENT = 801");
  // His examination was on 3 December 2026. A decision dated the 2nd is held back, one dated the
  // 3rd is made: the day of the examination itself is early enough.
  desk.Show("UIDENT = 801");
  CHECK(desk.Decide("eDatum2=02.12.2026|btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("801 - datum písemnosti 02.12.2026 je dřívější než zkouška"));
  CHECK(desk.Decide("eDatum2=03.12.2026|btnPDF", true) == 1);

  // Nor is he refused for his documents on a day on which he could still bring them.
  desk.Run(R"(
    delete from DORUCOVANI; update PARAMS set PAUCHDPODKLADY = date '2027-09-10';
    update PRIHLASKA set UPODKLADY = 'N', UPRIJAT = 'N' where UIDENT = 801)");
  // The deadline is now 10 September 2027 and the clock stands at the 13th. Refusing him is
  // allowed today, but not under 20 June, when he still had time. So the day on the letter is
  // compared with the deadline, not just the day on which it is made.
  LoadFacultyParams();
  desk.SetNow("2027-09-13 10:00:00");
  CHECK(desk.Decide("rgBezPodkladu=0|eDatum2=20.06.2027|btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("801 - datum písemnosti 20.06.2027 je dřívější než lhůta"));
  CHECK(desk.Decide("rgBezPodkladu=0|eDatum2=13.09.2027|btnPDF", true) == 1);

  // Nor is an appeal decided on before it is filed.
  desk.Run("update PRIHLASKA set UPREZKUM = 'A', UVPRPREZKUM = 'D', UPDPRIJETI = date '2027-07-10' where UIDENT = 801");
  // The appeal was filed on 10 July 2027. The same two days as above give the same pair of
  // outcomes: 20 June precedes it and is refused, 13 September is accepted.
  CHECK(desk.Decide("rgJakeRozh=2|eDatum2=20.06.2027|btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("801 - datum písemnosti 20.06.2027 je dřívější než odvolání"));
  CHECK(desk.Decide("rgJakeRozh=2|eDatum2=13.09.2027|btnPDF", true) == 1);
}

TEST_CASE("decisions for the list: the office hears of those without a result, whom nothing refuses yet") {
  AdmissionDesk desk;
  // PAUCHD90 is the day from which those with the result 90 may be decided. Without it 803 gets no
  // letter, and the report has to count him with that reason, or the office would not learn why
  // the list gave nothing.
  desk.Run("update PARAMS set PAUCHD90 = null");
  LoadFacultyParams();
  desk.Show("UIDENT = 803");
  CHECK(desk.Decide("btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("1 - k výsledku 90 zatím nelze tisknout rozhodnutí"));
  desk.Run("update PRIHLASKA set USKR = '2026' where UIDENT = 803");  // the next admission has its own day
  desk.Decide("btnPDF", true);
  CHECK(!QString::fromStdString(desk.Said.Take()).contains("k výsledku 90"));
  desk.Run("update PRIHLASKA set USKR = '2027' where UIDENT = 803");
  // This school gives no refusals of this kind, so a remark that 90 cannot be printed yet would
  // promise a letter that will not come. The run makes nothing and must not mention it.
  SettingsForTests().UniversityInstallation = "1";
  SettingsForTests().InstallationC = InstallationCode;  // which refuses nobody here
  CHECK(desk.Decide("btnPDF", true) == 0);
  CHECK(!QString::fromStdString(desk.Said.Take()).contains("k výsledku 90"));
}

TEST_CASE("decisions for the list: those that bear no reference number, as nobody has entered it, are counted") {
  AdmissionDesk desk;
  desk.Run("update PRIHLASKA set UCJ = null where UIDENT in (801, 802)");  // 802 is only invited to enrol
  // Letters are made for 801, 802 and 803, and two of them have no reference number. The report
  // still says 1, because it counts decisions and 802 gets an invitation.
  CHECK(desk.Decide("btnPDF", true) == 3);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("bez čísla jednacího, které u přihlášky není vyplněné: 1\n"));
}

TEST_CASE("decisions for the list: each gets the own letter, and the date is written behind it") {
  AdmissionDesk desk;
  // Remembers results and days before the preview. The preview composes three letters and shows
  // their first copies, but must leave no delivery row and change neither a result nor a day.
  const QString before = desk.Decided();
  CHECK(desk.Decide("rgGenerovat=1|BNahled", true) == 0);
  CHECK(desk.Viewed.count("Výtisk č. 1") == 3);
  CHECK(desk.Deliveries("ID") == "");
  CHECK(desk.Decided() == before);

  CHECK(desk.Decide("chbAnglicky|btnPDF", true) == 3);  // the two copies are remembered
  CHECK(
      desk.Said.Take() ==
      "Ukládání PDF dokončeno.\nZpracováno přihlášek: 5.\nz toho k tisku odešlo přihlášek: 3\n\nPřeskočeno přihlášek:\n1 - je zrušené rozhodnutí děkana\n\nVytvořená rozhodnutí podle výsledku:\n1 - nepřijat(a) - uchazeč(ka) se nedostavil(a) k přijímací zkoušce\n1 - přijat(a) - na základě přijímací zkoušky");
  // The four columns tell the letters apart: 801 is admitted, 802 gets an invitation to enrol,
  // which has no mark of admission or refusal, and 803 is refused and marked N for sending by
  // e-mail. 804 with his closed file and 805 with his cancelled decision have no row.
  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU, KLADNEROZH, POSLATMAIL") == "801|ROZH|A|A 802|POZVZAP||A 803|ROZH|N|N");
  // What the run wrote back: 801 and 803 have the day 15.12., and 803 has moved from 90 to 91. 802
  // has no day, since an invitation decides nothing. 804 and 805 were skipped and must be
  // unchanged.
  CHECK(desk.Decided() == "10|15.12. 10| 91|15.12. 10| 10|");
  // DOCYID holds the copy for the applicant and DOCYID2 the one that the office keeps. The waiver
  // of appeal belongs on the kept copy alone, which the checks below show by looking for its words
  // in both.
  const QString sent = desk.Letter("UIDENT = 801"), kept = desk.Letter("UIDENT = 801", "DOCYID2");
  // With the English box ticked the copy contains both languages, the English part in front of the
  // Czech one.
  CHECK(sent.indexOf("Print-out no. 2") < sent.indexOf("Výtisk č. 2"));
  CHECK((sent.contains("Chemie: 41 bod") && sent.contains("UZ/801") && !sent.contains("vzdává")));
  CHECK((kept.contains("Výtisk č. 1") && kept.contains("vzdává")));
  CHECK(
      desk.Letter("UIDENT = 803").contains("narozeného 07.03.2008, o přijetí"));  // a foreigner without a birth number
  CHECK((desk.Letter("UIDENT = 803").contains("se nedostavil") && !desk.Letter("UIDENT = 803").contains("Uchazeč2")));

  desk.Run(
      "update DORUCOVANI set DATUMODESLANI = sysdate where UIDENT < 803");  // handed over in person, without a number
  // Repeats the run and returns whether the office was asked about people who have already been
  // invited. Earlier messages are dropped first, so a question of a former run does not count.
  const auto asksAboutInvited = [&](const QString& steps = "btnPDF") {
    desk.Said.Take();
    desk.Decide(steps, true);
    return desk.Said.Take().find("už pozvánku dostali") != std::string::npos;
  };
  // The invitation of 802 has been sent and nothing about him has changed, so the run must ask.
  // The rows below show that without consent no second invitation is stored.
  CHECK(asksAboutInvited());
  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU") == "801|ROZH 802|POZVZAP 803|ROZH");
  desk.Show("UIDENT = 802");
  // First the enrolment gets the day 1 July 2027, then none again. Both times the last invitation
  // sent says something else than the application, so a new one goes out without a question. After
  // the second turn the letter agrees with the data, and the question comes back.
  for (const auto& [day, term] : { std::pair("22", "date '2027-07-01'"), std::pair("23", "null") }) {
    desk.SetNow(QString("2026-12-%1 10:00:00").arg(day));  // his enrolment is moved, and moved back
    desk.Run(QString("update PRIHLASKA set UDAT5 = %1 where UIDENT = 802").arg(term));
    CHECK(!asksAboutInvited());
    // The comparison is made with the invitation that has left. Unless the new one is marked as
    // sent, the next turn would deal with a waiting letter and not with a changed term.
    desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate where UIDENT = 802");
  }
  CHECK(asksAboutInvited());
  desk.Show("UIDENT > 800");
  desk.Run("update PRIHLASKA set UVPRPREZKUM = 'D' where UIDENT = 802");  // admitted on appeal, and invited anew
  // An admission on appeal gives him an invitation of another kind, POZVZAP2. The earlier one is
  // not in its way, so there is nothing to ask about.
  CHECK(!asksAboutInvited("rgJakeRozh=2|btnPDF"));
  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU").contains("802|POZVZAP2"));
  desk.Run("update PRIHLASKA set UVZDELANI = 'A', UPODKLADY = 'A' where UIDENT = 802");  // now he gets his decision
  CHECK(!asksAboutInvited());
}

TEST_CASE(
    "decisions for the list: whose result was put right after his decision had left is named until it is cancelled") {
  for (const bool atUniversity : { true, false }) {
    AdmissionDesk desk;
    if (!atUniversity) {
      SettingsForTests().UniversityInstallation = "1";
      SettingsForTests().InstallationB = InstallationCode;
    }
    desk.Run("update PRIHLASKA set UBEH = '1'");
    desk.Show("UIDENT in (801, 803)");
    // Everything below rests on both letters being there, 801 admitted and 803 refused; without
    // them the run stops at this line.
    REQUIRE(desk.Decide("btnPDF", true) == 2);  // admitted and refused
    desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
    desk.SetNow("2026-12-22 10:00:00");
    // Applies a change, decides the list once more and returns the report of that run alone. The
    // change and the run are kept together so that the checks read as a pair of cause and message.
    const auto said = [&](const QString& change) {
      desk.Run(change);
      desk.Said.Take();
      desk.Decide(atUniversity ? "rgBezPodkladu=0|btnPDF" : "btnPDF", true);
      return QString::fromStdString(desk.Said.Take());
    };
    // This update changes no value. It shows that decisions which have left are not named for
    // their own sake, but because the result differs from them.
    CHECK(!said("update PRIHLASKA set UPLATBA = UPLATBA").contains("není stornované"));
    // Both results are turned: the admitted 801 now owes documents, and the refused 803 has passed
    // with the result 71. Each sent letter now says the opposite of the result, and each must be
    // named with what it said, until somebody cancels it.
    const QString named = said(QString(R"(
      update PRIHLASKA set UPRIJAT = 'N', UPODKLADY = 'N' where UIDENT = 801;
      update PRIHLASKA set UPRIJAT = '%1', UVPR = '71' where UIDENT = 803)")
                                   .arg(atUniversity ? "A" : "N"));  // elsewhere also who still owes documents
    CHECK(named.contains("801 - rozhodnutí o přijetí už bylo odesláno a není stornované"));
    CHECK(named.contains("803 - rozhodnutí o nepřijetí už bylo odesláno a není stornované"));
    // Once 803 has been admitted on appeal, the refusal that was sent is the one the appeal was
    // about. It needs no cancelling and is no longer named.
    CHECK(!said("update PRIHLASKA set UPREZKUM = 'A', UVPRPREZKUM = 'D' where UIDENT = 803").contains("803 - "));
    desk.Run(
        "update DORUCOVANI set STAV = 'S'; update PRIHLASKA set UPREZKUM = 'N', UVPRPREZKUM = 'X' where UIDENT = 803");
    desk.Show("UIDENT = 803");
    CHECK(desk.Decide("btnPDF", true) == 1);
    desk.SetNow("2026-12-23 10:00:00");  // the office keeps the letters that wait, since they have left on paper
    // The office answers that the waiting letters stay. In the first turn the letter still fits
    // the result and nothing is said. In the second the result was changed to 31, and the kept
    // letter has to be named.
    for (const bool changed : { false, true }) {
      if (changed) desk.Run("update PRIHLASKA set UVPR = '31', UPRIJAT = 'N' where UIDENT = 803");
      ShownMessages kept({ "Ne všem" });
      CHECK(desk.Decide("btnPDF", true) == 0);
      CHECK((kept.Take().find("803 - uložené rozhodnutí už neodpovídá výsledku") != std::string::npos) == changed);
    }
    // A day that was entered with the new result stays, that of the former letter does not.
    for (const auto& [hour, change, day] :
         { std::tuple(11, "UDROZH = date '2026-12-18'", "18.12."), { 12, "UVPR = '71', UPRIJAT = 'A'", "23.12." } }) {
      desk.SetNow(QString("2026-12-23 %1:00:00").arg(hour));
      desk.Run(QString("update PRIHLASKA set %1 where UIDENT = 803").arg(change));
      const ShownMessages replaced({ "Ano všem" });
      CHECK(desk.Decide("eDatum2=23.12.2026|btnPDF", true) == 1);
      // At 11 o'clock the day 18 December was entered by hand, and the letter keeps it although
      // the dialog says 23 December. At 12 o'clock the result changes; 18 December is now the day
      // of the replaced letter, so the new one takes 23 December.
      CHECK(desk.Rows("select to_char(UDROZH, 'DD.MM.') from PRIHLASKA where UIDENT = 803").first() == day);
    }
    // Whoever was decided about long before the summer gets it anew when his documents come. Last year's have left. The
    // year of a course is the academic one.
    for (const auto& [kind, day, open] : { std::tuple("B", QDate(2027, 10, 1), true),
                                           { "B", QDate(2028, 1, 15), false },
                                           { "P", QDate(2028, 1, 15), true },
                                           { "P", QDate(2028, 9, 15), false } }) {
      desk.Run(QString("update PRIHLASKA set UDRUH = '%1' where UIDENT = 803").arg(kind));
      desk.SetNow(day.toString("yyyy-MM-dd 10:00:00"));
      // At the university a waiting letter may be replaced in all four cases. Elsewhere this
      // depends on the kind and the day: for B in October 2027 but not in January 2028, for P in
      // January 2028 but not in September 2028. The expected number is 1 or 0 accordingly.
      const ShownMessages replaced({ atUniversity || open ? "Ano všem" : "Ne" });
      // The format string puts the fixed parts into single quotes, so that Qt copies their letters
      // instead of reading them as parts of the date. For the first case it gives
      // eDatum2=01.10.2027|btnPDF.
      CHECK(desk.Decide(day.toString("'eDatum2='dd.MM.yyyy'|btnPDF'"), true) == int(atUniversity || open));
    }
  }
}

TEST_CASE("decisions for the list: the office hears how many of them bear a day that they were given before") {
  // Who had a substitute term since gets the day entered, as does he whose decision of that day was cancelled.
  for (const auto& [steps, examined, state, decided, told] :
       { std::tuple{ "btnPDF", "2026-11-20", "", "10|28.11. 10| 91|15.12.", true },
         { "btnPDF", "2026-12-03", "", "10|15.12. 10| 91|15.12.", false },
         { "btnPDF", "2026-11-20", "S", "10|15.12. 10| 91|15.12.", false },
         { "chbNepouzitDatum|btnPDF", "2026-11-20", "", "10|15.12. 10| 91|15.12.", false } }) {
    AdmissionDesk desk;
    // A day of decision, 28 November 2026, is stored before the run. In the first case the
    // examination was on 20 November, so the day is plausible and stays. In the second it was on 3
    // December, which makes 28 November impossible, and the letter gets 15 December.
    desk.Run(
        QString("update PRIHLASKA set UDROZH = date '2026-11-28', UNT1 = 'A', UPDAT1 = date '%1' where UIDENT = 801")
            .arg(examined));
    // Adds a cancelled letter whose note holds the same 28 November. The day then belongs to a
    // decision that is void and must not pass to the new one. Cases with an empty state have no
    // such letter.
    if (*state)
      desk.Run(
          "insert into DORUCOVANI (UIDENT, TYPSOUBORU, STAV, DATUMODESLANI, POZNAMKA)"
          " values (801, 'ROZH', 'S', date '2026-11-29', '28.11.2026 100')");
    CHECK(desk.Decide(steps, true) == 3);
    CHECK(desk.Decided().startsWith(decided));
    // The count of differing days may appear only in the first case, where 801 keeps 28 November
    // against the 15 December of the dialog. In the others the entered day was used, and there is
    // nothing to tell.
    CHECK((desk.Said.Take().find("s jiným datem, které už je na záložce \"Rozhodnutí\": 1") != std::string::npos) ==
          told);
  }
}

TEST_CASE("decisions for the list: each is signed by the dean who is in office on its own day") {
  AdmissionDesk desk;
  // The terms of office meet at the turn of the month: the former dean until 30 November, the new
  // one from 1 December. 801 has a decision of 30 November, the last day of the former, and 803
  // gets 15 December. One run therefore has to choose the signatory for each letter by its own
  // day.
  desk.Run(R"(
    insert into FUNKCE_DEKANI (OIDENT, JMENO, PRIJMENI, POHLAVI, FUNKCE_KOD, FAKULTA, DATUM_OD, DATUM_DO)
      values (99, 'Nina', 'Nástupkyně', 2, 2, '90010', date '2026-12-01', date '2039-12-31');
    update FUNKCE_DEKANI set DATUM_DO = date '2026-11-30' where OIDENT = 13;
    update PRIHLASKA set UDROZH = date '2026-11-30' where UIDENT = 801)");
  CHECK(desk.Decide("btnPDF", true) == 3);  // the dialog shows 15 December and the new dean
  CHECK(desk.Letter("UIDENT = 801").contains("Petr Děkan"));
  CHECK(desk.Letter("UIDENT = 803").contains("Nina Nástupkyně"));
}

TEST_CASE("who owes documents is told what is true on the day, and a decision that admits him waits for them") {
  AdmissionDesk desk;
  desk.Show("UIDENT = 802");
  CHECK(desk.Decide("rgBezPodkladu=0|btnPDF", true) == 1);
  CHECK(desk.Letter("UIDENT = 802").contains("se PŘIJÍMÁ"));
  const int letter = desk.Deliveries("ID").toInt();
  // The letter says that he is admitted, while UPRIJAT is still N because of the documents. As
  // long as the two differ the decision does not match. When the documents are in and UPRIJAT
  // turns to A, the same letter matches without being made again.
  CHECK(!DecisionMatchesAdmission("802", letter));
  desk.Run("update PRIHLASKA set UVZDELANI = 'A', UPRIJAT = 'A' where UIDENT = 802");
  CHECK(DecisionMatchesAdmission("802", letter));
  // Turns the stored letter into one of the supplementary procedure that has no mark of admission
  // or refusal. What it says then follows from UVPRDOPLNOVACI: with A it admits, which clashes
  // with UPRIJAT N, and with N it refuses, which agrees with it.
  desk.Run(R"(
    update DORUCOVANI set TYPSOUBORU = 'ROZHD', KLADNEROZH = null;
    update PRIHLASKA set UVPR = '30', UVPRDOPLNOVACI = 'A', UVZDELANI = 'N', UPRIJAT = 'N' where UIDENT = 802)");
  CHECK(!DecisionMatchesAdmission("802", letter));
  desk.Run("update PRIHLASKA set UVPRDOPLNOVACI = 'N' where UIDENT = 802");  // refused again
  CHECK(DecisionMatchesAdmission("802", letter));
  desk.Run("update PRIHLASKA set UVPR = '10', UVPRDOPLNOVACI = 'X' where UIDENT = 802");

  desk.Run(
      "delete from DORUCOVANI; update PRIHLASKA set UVZDELANI = 'N', UPRIJAT = 'N', UBEH = '1' where UIDENT = 802");
  desk.SetNow("2027-10-01 10:00:00");
  desk.Said.Take();
  // It is the day after the deadline. An invitation to enrol would tell him to bring what can no
  // longer be accepted, so it is withheld and the last day is named. Asked for a decision instead,
  // the next run makes the refusal.
  CHECK(desk.Decide("rgBezPodkladu=1|btnPDF", true) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("podklady bylo nutné doložit do 30.09.2027"));
  CHECK(desk.Decide("rgBezPodkladu=0|eDatum2=01.10.2027|btnPDF", true) == 1);
  CHECK(desk.Letter("UIDENT = 802").contains("se NEPŘIJÍMÁ"));
  CHECK(desk.Letter("UIDENT = 802").contains("dne 01.10.2027"));  // not on that of the letter that admitted him
  // The same again with a deadline of 15 October and the clock at the 20th. The letter must bear
  // 20 October; the day stored by the refusal of 1 October precedes the new deadline and may not
  // be taken over.
  desk.Run("delete from DORUCOVANI; update PARAMS set PAUCHDPODKLADY = date '2027-10-15'");
  desk.SetNow("2027-10-20 10:00:00");
  CHECK(desk.Decide("rgBezPodkladu=0|eDatum2=20.10.2027|btnPDF", true) == 1);
  CHECK(desk.Letter("UIDENT = 802").contains("dne 20.10.2027"));

  // What the office misses is no compulsory attachment of the field.
  desk.Run(R"(
    delete from DORUCOVANI; delete from FDOP2PRILOHY;
    update PRIHLASKA set UVZDELANI = 'A', UPODKLADY = 'N' where UIDENT = 802)");
  // The office has marked his documents as incomplete, but the field demands none. A refusal would
  // have no reason to state, so none is made until the note to the documents says what is missing.
  // The letter then quotes that note.
  CHECK(desk.Decide("rgBezPodkladu=0|btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("podle povinných příloh oboru nic nechybí"));
  desk.Run("update PRIHLASKA set UPODKLADYPOZN = 'nepředložil výpis z rejstříku' where UIDENT = 802");
  CHECK(desk.Decide("rgBezPodkladu=0|btnPDF", true) == 1);
  CHECK(desk.Letter("UIDENT = 802").contains("nepředložil výpis z rejstříku"));

  desk.Run(
      "delete from DORUCOVANI; update PRIHLASKA set UVPR = '21', UNELZEPR = 'A', UPODKLADY = 'A', UZK2 = 60 where UIDENT = 802");
  // The documents are in order now, and the result 21 together with 60 points of the second part
  // explains no refusal. As a decision has to state its reason, the run names him instead of
  // printing one without.
  CHECK(desk.Decide("rgBezPodkladu=0|btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("802 - z výsledku přijímacího řízení 21 a bodů neplyne důvod"));
}

TEST_CASE("nobody is refused for documents that the invitation to enrol still lets him bring") {
  AdmissionDesk desk;
  desk.Show("UIDENT = 802");
  REQUIRE(desk.Decide("rgBezPodkladu=1|btnPDF", true) == 1);
  // The promise under test: the invitation itself gives 30 September 2027 as the last day. On that
  // day a refusal must still wait, and on 1 October it is made.
  REQUIRE(desk.Letter("UIDENT = 802").contains("nejpozději do 30.září 2027"));
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  desk.SetNow("2027-09-30 10:00:00");
  desk.Said.Take();
  CHECK(desk.Decide("rgBezPodkladu=0|btnPDF", true) == 0);
  CHECK(desk.Said.Take().find("může podklady doložit do 30.09.2027") != std::string::npos);
  desk.SetNow("2027-10-01 10:00:00");
  CHECK(desk.Decide("rgBezPodkladu=0|eDatum2=01.10.2027|btnPDF", true) == 1);
  CHECK(desk.Letter("TYPSOUBORU = 'ROZH'").contains("se NEPŘIJÍMÁ"));
}

TEST_CASE("before refusals for documents the office hears whose invitation to enrol never left, where others have") {
  for (const bool others : { true, false }) {
    AdmissionDesk desk;
    desk.Run("update PRIHLASKA set UVZDELANI = 'N', UPRIJAT = 'N' where UIDENT = 801");
    desk.Show("UIDENT in (801, 802)");
    REQUIRE(desk.Decide("rgBezPodkladu=1|btnPDF", true) == 2);
    // Marks one of the two invitations as sent. With 801's on its way, the waiting one of 802
    // looks forgotten, and the run asks and makes nothing. If neither is marked, dispatch is not
    // recorded in this list at all, and both are refused without a question.
    if (others) desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate where UIDENT = 801");
    desk.SetNow("2027-10-01 10:00:00");
    desk.Said.Take();
    CHECK(desk.Decide("rgBezPodkladu=0|eDatum2=01.10.2027|btnPDF", true) == (others ? 0 : 2));
    const std::string asked = "neodešla připravená pozvánka k zápisu: 1\nUchazeč2 Jan (802)";
    CHECK((desk.Said.Take().find(asked) != std::string::npos) == others);
  }
}

TEST_CASE("nobody is refused while the invitation to enrol that he got says that he has passed") {
  AdmissionDesk desk;
  desk.Show("UIDENT = 802");
  // The invitation is made while he counts as having passed. It is his result that changes
  // afterwards, so the letter in his hands and the data disagree.
  REQUIRE(desk.Decide("rgBezPodkladu=1|btnPDF", true) == 1);
  desk.Run("update PRIHLASKA set UVPR = '30', UZK2 = 15 where UIDENT = 802");
  const auto refuse = [&] {
    desk.Said.Take();
    return desk.Decide("btnPDF", true);
  };
  // Being sent is what makes the invitation binding here. The message quotes this day, 18 December
  // 2026, so that the office can find the letter.
  desk.Run("update DORUCOVANI set DATUMODESLANI = date '2026-12-18'");
  CHECK(refuse() == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("802 - podle pozvánky k zápisu odeslané 18.12.2026 uspěl"));
  for (const char* change :
       { "update PRIHLASKA set UVPR = '32' where UIDENT = 802",  // the programme is not opened
         "update PRIHLASKA set UVPR = '30' where UIDENT = 802; update DORUCOVANI set STORNO = 'A'" }) {
    // The refusal from the former turn is removed first, or the next one would find a waiting
    // letter and make none. The first change gives a reason that does not contradict having
    // passed, the second cancels the invitation; either is enough to let the refusal go out.
    desk.Run(QString("delete from DORUCOVANI where TYPSOUBORU = 'ROZH';") + change);
    CHECK_MESSAGE(refuse() == 1, desk.Said.Take());
  }
}

TEST_CASE("nobody is invited to enrol while the refusal that he got is in force") {
  AdmissionDesk desk;
  // A refusal that was sent and not cancelled. Inviting him to enrol beside it would give him two
  // letters that contradict each other, so the invitation has to wait for its cancelling.
  desk.Run(
      "insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, STORNO, DATUMODESLANI)"
      " values (802, 'ROZH', 'N', 'N', date '2026-12-18')");
  desk.Show("UIDENT = 802");
  CHECK(desk.Decide("rgBezPodkladu=1|btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("802 - rozhodnutí o nepřijetí už bylo odesláno"));
  desk.Run("update DORUCOVANI set STORNO = 'A'");
  REQUIRE(desk.Decide("rgBezPodkladu=1|btnPDF", true) == 1);
  // The newest invitation is fetched by its ID because the refusal is in the same table. The
  // letter may leave while the refusal is cancelled; if the cancelling is withdrawn after it was
  // made, the check before dispatch has to stop it.
  const int invitation = desk.Value("select max(ID) from DORUCOVANI where TYPSOUBORU = 'POZVZAP'").toInt();
  CHECK(ObstacleToDispatch(invitation) == "");
  desk.Run("update DORUCOVANI set STORNO = 'N' where TYPSOUBORU = 'ROZH'");  // the refusal left before it
  CHECK(ObstacleToDispatch(invitation).contains("rozhodnutí o nepřijetí"));
}

TEST_CASE("nobody is refused before the day until which a call lets him bring the documents") {
  AdmissionDesk desk;
  desk.Show("UIDENT = 802");
  desk.SetNow("2027-10-01 10:00:00");
  desk.Run("update PRIHLASKA set UVPR = '90' where UIDENT = 802");
  // Makes the call for documents with a last day of its own, 15 October 2027, later than the
  // faculty's 30 September. This later day is the one that has to hold for him.
  REQUIRE_MESSAGE(desk.Make({ "VYZVPR" }, "edtKdyCZ=31.8.2028|edtDolozitDo=15.10.2027|btnPDF") == 1, desk.Said.Take());
  bool studies = false;
  for (const char* state : { "UVPR = '10'", "UVPR = '21', UNELZEPR = 'A', UDUVODNELZEPR = 'nedodal potvrzení'" }) {
    // It comes back signed, or is sent again, on another day, which gives him no other one.
    desk.Run(
        QString(
            "delete from DORUCOVANI where TYPSOUBORU = 'ROZH'; update DORUCOVANI set KDY = KDY + 1, DATUMODESLANI = KDY + 1;"
            "update PRIHLASKA set UDROZH = null, %1 where UIDENT = 802")
            .arg(state));
    desk.SetNow("2027-10-15 10:00:00");
    desk.Said.Take();
    // On 15 October he may still bring the documents, so no refusal is made. On the 16th it is.
    // The clock is therefore set back by one day when the second turn begins.
    CHECK(desk.Decide("rgBezPodkladu=0|eDatum2=15.10.2027|btnPDF", true) == 0);
    const std::string said = desk.Said.Take();
    CHECK_MESSAGE(said.find("podle výzvy může podklady doložit do 15.10.2027") != std::string::npos, said);
    desk.SetNow("2027-10-16 10:00:00");
    CHECK_MESSAGE(desk.Decide("rgBezPodkladu=0|eDatum2=16.10.2027|btnPDF", true) == 1, desk.Said.Take());
    // In the second turn he has a study, and a refusal concerns the study office, too; the report
    // has to say so. In the first turn it must not.
    CHECK((desk.Said.Take().find("vědět studijnímu oddělení") != std::string::npos) == studies);
    // Moves the call from the application to a study, leaving UIDENT empty. The second turn shows
    // that the last day is still found this way, through USIDENT of the application.
    desk.Run(R"(
      update PRIHLASKA set USIDENT = 1 where UIDENT = 802;
      update DORUCOVANI set SIDENT = 1, UIDENT = null where TYPSOUBORU = 'VYZVPR')");  // as the study office calls him
    studies = true;
  }
  // At the other schools the call may have been posted.
  SettingsForTests().UniversityInstallation = "1";
  // Puts him back as he was before the transfer and takes the day of dispatch from the call. Here
  // a call without such a day protects him as well, because it may have gone out by post without a
  // record.
  desk.Run(R"(
    delete from DORUCOVANI where TYPSOUBORU = 'ROZH'; update DORUCOVANI set DATUMODESLANI = null;
    update PRIHLASKA set UDROZH = null, UVPR = '10', UNELZEPR = 'N', USIDENT = null where UIDENT = 802;
    update DORUCOVANI set SIDENT = null, UIDENT = 802 where TYPSOUBORU = 'VYZVPR')");
  desk.SetNow("2027-10-15 10:00:00");
  CHECK(desk.Decide("rgBezPodkladu=0|eDatum2=15.10.2027|btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("podle výzvy může podklady doložit do 15.10.2027"));
}

TEST_CASE("nobody is told of an enrolment that is over") {
  AdmissionDesk desk;
  desk.Show("UIDENT = 802");
  // The day of the enrolment is 28 December 2026. A letter made before it may leave; on the 29th
  // the same letter is held, and a new one is not made either, with the same reason given in both
  // places.
  desk.Run("update PRIHLASKA set UDAT5 = date '2026-12-28', UMIS5 = (select min(KOD) from MISTN) where UIDENT = 802");
  REQUIRE(desk.Decide("btnPDF", true) == 1);
  CHECK(desk.Letter("UIDENT = 802").contains("se koná dne 28.12.2026"));
  desk.SetNow("2026-12-29 10:00:00");
  CHECK(ObstacleToDispatch(desk.Deliveries("ID").toInt()).contains("termín zápisu už uplynul 28.12.2026"));
  desk.Run("delete from DORUCOVANI");
  desk.Said.Take();
  CHECK(desk.Decide("btnPDF", true) == 0);
  CHECK(desk.Said.Take().find("802 - termín zápisu už uplynul") != std::string::npos);
}

TEST_CASE("who has missed one part of the examination is not told that he never came") {
  AdmissionDesk desk;
  SettingsForTests().PracticeYearsFaculty = "90010";
  desk.Show("UIDENT in (801, 803)");
  // The field gets a first and a second part and, as the seventh, the years of practice. 801 has
  // 41 points of the first part, 803 has none, and both have 12 for practice. The points of 805 in
  // the second part show that it has already been held and marked.
  desk.Run(R"(
    update FDOPARAM set UCHAZKOUS = 'MAT*POH*-*-*-*-*PRAXE*', TYP7 = 'P' where FID = 1;
    update PRIHLASKA set UZK2 = 10 where UIDENT = 805;
    update PRIHLASKA set UVPR = '90', UPRIJAT = 'N', UPDAT1 = date '2026-12-03', UZK1 = decode(UIDENT, 801, 41), UZK7 = 12,
                         UZK = null where UIDENT in (801, 803))");
  REQUIRE_MESSAGE(desk.Decide("btnPDF", true) == 2, desk.Said.Take());
  // 801 has written the first part, so the letter may speak of a further part that he missed. 803
  // has just points for practice, for which nobody has to come, and he is told that he missed the
  // examination.
  CHECK(desk.Letter("UIDENT = 801").contains("nedostavil k další části přijímací zkoušky"));
  CHECK(desk.Letter("UIDENT = 803").contains("nedostavil k přijímací zkoušce"));  // he has only years of practice
}

TEST_CASE("who is refused for one part is not told that he missed another one that is still ahead") {
  AdmissionDesk desk;
  desk.Show("UIDENT in (801, 802, 803, 805)");
  // All four miss something, but for different reasons. 802 lacks the third part, held on 4
  // December. The second part is still ahead for 801 (20 January 2027), over for 803 (10 December
  // 2026), and has no day at all for 805.
  desk.Run(R"(
    update FDOPARAM set UCHAZKOUS = 'MAT*POH*FYZ*', MINB1 = 20, MINB2 = 10, MAXB1 = 60, MAXB2 = 40, TYP3 = 'P', TERM3 = 2,
                        UZK3NAZ = 'Fyzika' where FID = 1;
    update PRIHLASKA set UPDAT2 = date '2026-12-04', UZK3 = decode(UIDENT, 802, null, 12);
    update PRIHLASKA set UVPR = '21', UPRIJAT = 'N' where UIDENT = 802;
    update PRIHLASKA set UVPR = '20', UPRIJAT = 'N', UZK1 = 5, UZK2 = null, UZK = 5,
                         UUDAT1 = decode(UIDENT, 801, date '2027-01-20', date '2026-12-10') where UIDENT in (801, 803);
    update PRIHLASKA set UVPR = '20', UPRIJAT = 'N', UZK1 = 5, UZK2 = null, UZK = 5, UUDAT1 = null,
                         UVPRPREZKUM = 'X' where UIDENT = 805)");
  REQUIRE_MESSAGE(desk.Decide("btnPDF", true) == 4, desk.Said.Take());
  CHECK(desk.Letter("UIDENT = 802").contains("Fyzika: nedostavil se"));
  CHECK(!desk.Letter("UIDENT = 802").contains("Kresba: nedostavil se"));  // who misses a test gets no interview
  // At the time of the letter, in December, the part of 20 January is yet to come. He is refused
  // for his 5 points of the first part, below the 20 required, and the letter must give that
  // reason alone. 803 has the same points, but did miss his part.
  CHECK(!desk.Letter("UIDENT = 801").contains("nedostavil"));
  CHECK(desk.Letter("UIDENT = 803").contains("nedostavil"));
  CHECK(!desk.Letter("UIDENT = 805").contains("nedostavil"));  // nor that he missed one to which he was not called

  desk.SetNow("2027-01-25 10:00:00");  // it was signed late, and says what it said
  // By 25 January the day of that part has passed, too. The dispatch must not compare the letter
  // with what would be written today: nobody has shown that it says anything untrue, so there is
  // no obstacle.
  CHECK(ObstacleToDispatch(desk.Value("select ID from DORUCOVANI where UIDENT = 801").toInt()) == "");
}

TEST_CASE("decisions: the office is asked while nobody of a field has points of an examination that has been held") {
  AdmissionDesk desk;
  // Three people of the field have the result 21, an interview on 10 December and no points for
  // it. 805 has already been sent a decision, which leaves 801 and 802 in the question and makes
  // the expected number 2.
  desk.Run(R"(
    update PRIHLASKA set UVPR = '21', UPRIJAT = 'N', UUDAT1 = date '2026-12-10' where UIDENT in (801, 802, 805);
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (805, 'ROZH', 'N', sysdate))");
  const std::string question = "která už proběhla: ";
  desk.Decide("btnPDF", true);
  CHECK(desk.Said.Take().find(question + "2\nUchazeč1 Jan (801)\nUchazeč2 Jan (802)\n") != std::string::npos);
  // Applies a change and requires that the run does not ask. It is the counterpart of the checks
  // for the question, so each rule is tried from both sides.
  const auto asksNothing = [&](const char* change) {
    desk.Run(change);
    desk.Decide("btnPDF", true);
    CHECK(desk.Said.Take().find(question) == std::string::npos);
  };
  // Who has no result gets no decision before the faculty's day for them.
  asksNothing("update PRIHLASKA set UVPR = '90' where UVPR = '21'; update PARAMS set PAUCHD90 = date '2027-06-30'");
  desk.Run(
      "update PRIHLASKA set UVPR = '21' where UIDENT in (801, 802, 805); update PARAMS set PAUCHD90 = date '2026-01-01'");
  // Points of a single person show that the results of that day have been entered. Who has none
  // then is taken as absent and no longer as forgotten.
  asksNothing("update PRIHLASKA set UZK2 = 10 where UIDENT = 802");
  // Those of another day, for whom the points were forgotten.
  desk.Run(R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, UVPR, UUDAT1)
      select 820 + UIDENT - 800, UOIDENT, UFAK, UFID, USKR, '21', date '2026-12-14' from PRIHLASKA where UIDENT in (801, 802, 803))");
  desk.Show("UIDENT > 800");
  // 821 to 823 had their interview on 14 December, and none of them has points, though those of
  // the 10th are there. The rule works by day, so all three are named. Moving 823 to another field
  // in the second turn must not lose him.
  for (const char* field : { "1", "2" }) {  // one of them has applied for another field
    desk.Run(QString("update PRIHLASKA set UFID = %1 where UIDENT = 823; update FDOPARAM set TERM2 = 3").arg(field));
    desk.Decide("btnPDF", true);
    CHECK(desk.Said.Take().find(question + "3") != std::string::npos);
  }
  // Once 821 has 10 points, the day of 14 December counts as entered for the others of it as well.
  asksNothing("update PRIHLASKA set UFID = 1 where UIDENT = 823; update PRIHLASKA set UZK2 = 10 where UIDENT = 821");
  // One whose committee was late, while the other one's has not finished, and a sheet that was read in late.
  desk.Run(R"(
    insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, BODY) values (801, '2027', '2', 0, null), (801, '2027', '2', 1, 4),
      (801, '2027', '2', 2, 3), (822, '2027', '2', 0, null), (822, '2027', '2', 1, 4), (822, '2027', '2', 2, null);
    insert into NUCHTEST (CTESTU, UZJE) values ('27310001', 'X'); update PRIHLASKA set UREZTXT2 = '27310001' where UIDENT = 823)");
  // The protocol of 801 has both partial marks, 4 and 3, without a sum, so his result could be
  // taken over. That of 822 lacks a mark and is not finished. 823 has an answer sheet that was
  // read in. The expected 2 are 801 and 823.
  desk.Decide("btnPDF", true);
  CHECK(desk.Said.Take().find(question + "2") != std::string::npos);
  asksNothing("delete from NUCHZKOUS where UIDENT = 801; delete from NUCHTEST");
  {  // who would be refused for too few points, though those of the second part could be enough
    const QScopedValueRollback settings(SettingsForTests());
    SettingsForTests().TalentFaculty = "90010";
    // The field demands 50 points in total, and its second part gives at most 40. With 11 points
    // of the first part 801 could reach 51, so he is asked about. With 9 he could reach 49 at
    // best, and the refusal is right whatever the second part brings.
    desk.Run(R"(
      update FDOPARAM set UCHAZKOUS = 'MAT*POH*', MINTALENT = 50, MAXB2 = 40 where FID = 1;
      update PRIHLASKA set UVPR = '20', UZK1 = 11 where UIDENT = 801;
      insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, BODY) values (801, '2027', '2', 0, 30))");
    desk.Decide("btnPDF", true);
    CHECK(desk.Said.Take().find(question + "1") != std::string::npos);
    asksNothing("update PRIHLASKA set UZK1 = 9 where UIDENT = 801");
    // The committee has corrected points that had been taken over, and for another one it changes nothing.
    desk.Run(R"(
      update PRIHLASKA set UVPR = '20', UZK1 = 11, UZK2 = decode(UIDENT, 801, 30, 20) where UIDENT in (801, 802);
      update NUCHZKOUS set BODY = 39 where UIDENT = 801 and ZKCAST = 0;
      insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, BODY) values (802, '2027', '2', 0, 38))");
    desk.Decide("btnPDF", true);
    // The protocols were corrected after their points had been taken over. 801 has 11 and 39
    // instead of 30, which makes exactly 50 and reaches the limit. 802 has 11 and 38, so 49, and
    // remains refused. The question names 801 alone.
    const std::string corrected = desk.Said.Take();
    CHECK_MESSAGE(corrected.find(question + "1\nUchazeč1 Jan (801)\n") != std::string::npos, corrected);
    // The sum in the protocol is back at 30, but its partial marks are 20 and 19. Their sum, 39,
    // would again lift him to 50, so the run has to add the parts and not rely on a stored sum
    // that is out of date.
    desk.Run(R"(
      update NUCHZKOUS set BODY = 30 where UIDENT = 801 and ZKCAST = 0;
      insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, BODY) values (801, '2027', '2', 1, 20), (801, '2027', '2', 2, 19))");
    desk.Decide("btnPDF", true);  // or those of its partial exams, whose sum nobody has made yet
    CHECK(desk.Said.Take().find(question + "1\nUchazeč1 Jan (801)\n") != std::string::npos);
    asksNothing("update PRIHLASKA set UVPR = '21' where UIDENT = 801");  // he missed another part
    desk.Run(
        "delete from NUCHZKOUS where UIDENT in (801, 802); update PRIHLASKA set UZK1 = 9 where UIDENT in (801, 802)");
  }
  const QScopedValueRollback coded(ExamPartsAreCoded, true);  // the field has given the part up, but kept its term
  // The second part no longer has a code, although TERM2 and the days of the interviews are still
  // there. A part that the field does not examine can have no forgotten points.
  asksNothing("update PRIHLASKA set UZK2 = null where UIDENT = 802; update FDOPARAM set UZKCAST2 = null where FID = 1");
  // Now the second part is a test of Czech. The citizens with the code 203 do not take it and lack
  // nothing; with 276, set below, the same missing points are asked about again.
  asksNothing(R"(
    insert into UZKCASTI (KOD, NAZEV, ZKRATKA, TYP) values ('CES', 'Český jazyk', 'Čes', 'J');
    update FDOPARAM set UZKCAST2 = 'CES' where FID = 1; update PRIHLASKA set UZK2 = null; update OSOBA set OOBC = '203')");
  desk.Run("update OSOBA set OOBC = '276'");
  desk.Decide("btnPDF", true);
  CHECK(desk.Said.Take().find(question) != std::string::npos);
}

TEST_CASE("decisions: the office is asked about a forgotten average of the school, but not where few have one") {
  AdmissionDesk desk;
  // The eighth part is an average of the school, worth at most 40 points, and 50 are needed.
  // Everybody has 20 from the first part, and 802 has no average.
  desk.Run(R"(
    update FDOPARAM set UCHAZKOUS = 'MAT*-*-*-*-*-*-*PRU*', TYP8 = 'A', MAXB8 = 40, MINPRIJAT = 50 where FID = 1;
    update PRIHLASKA set UZK8 = decode(UIDENT, 802, null, 25);
    update PRIHLASKA set UVPR = '30', UPRIJAT = 'N', UZK1 = 20 where UIDENT > 800)");
  const auto asked = [&](const char* change) {
    desk.Run(change);
    desk.Decide("btnPDF", true);
    return QString::fromStdString(desk.Said.Take()).section("která už proběhla: ", 1).section("\n\n", 0, 0);
  };
  // With 20 points the best average could bring 802 to 60, above the 50, so it is worth asking.
  // After the first part is lowered to 5 he could get 45 at most, and his refusal does not depend
  // on the average.
  CHECK(asked("") == "1\nUchazeč2 Jan (802)");
  CHECK(asked("update PRIHLASKA set UZK1 = 5 where UIDENT = 802") == "");  // the best average would not help him
  // Here 801 is the one with an average and the others lack it. Where few have one, its absence
  // looks like the rule of the field and not like an oversight, so there is no question.
  CHECK(asked("update PRIHLASKA set UZK1 = 20, UZK8 = decode(UIDENT, 801, 25) where UIDENT > 800") == "");
}

TEST_CASE("decisions: the office is asked about results of national tests that were read in and not taken over") {
  AdmissionDesk desk;
  // The limit is 50. 801 has no points and the result 90, but 45 were read in for him. 802 was
  // entered with 41 and has 60 in the table, enough to pass. 803 has 45 there against 41, which
  // changes nothing about his refusal.
  desk.Run(R"(
    update FDOPARAM set UCHAZKOUS = 'OSP*', UZK1SCIO = 'OSP', TERM1 = null, TERM2 = null, MINPRIJAT = 50 where FID = 1;
    update PRIHLASKA set UVPR = decode(UIDENT, 801, '90', '30'), UZK1 = decode(UIDENT, 801, null, 41), UPRIJAT = 'N'
     where UIDENT > 800;
    insert into SCIOTEST (SCOIDENT, SCSKR, SCOSP) values (801, '2027', 45), (802, '2027', 60), (803, '2027', 45), (805, '2027', 40))");
  const auto asked = [&] {
    desk.Decide("btnPDF", true);
    return QString::fromStdString(desk.Said.Take()).section("která už proběhla: ", 1).section("\n\n", 0, 0);
  };
  CHECK(asked() == "2\nUchazeč1 Jan (801)\nUchazeč2 Jan (802)");  // 803 would not reach the limit all the same
  // The points of both have been taken over, so table and application agree. Even 801, who is
  // still below the limit with 45, is not asked about any more.
  desk.Run("update PRIHLASKA set UZK1 = decode(UIDENT, 801, 45, 60) where UIDENT in (801, 802)");
  CHECK(asked() == "");
}

TEST_CASE("decisions: the office is asked about who is admitted with points that a correction has taken away since") {
  AdmissionDesk desk;
  const QScopedValueRollback settings(SettingsForTests());
  // The applications are admitted with 40 and 12 points, 52 against a limit of 50. The protocols
  // hold the same 12 to begin with; 803 has 20 in his application instead.
  desk.Run(R"(
    update FDOPARAM set UCHAZKOUS = 'MAT*POH*', MINPRIJAT = 50, MINB1 = null, MINB2 = null where FID = 1;
    update PRIHLASKA set UVPR = '10', UPRIJAT = 'A', UZK1 = 40, UZK2 = 12 where UIDENT > 800;
    update PRIHLASKA set UZK2 = 20 where UIDENT = 803;
    insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, BODY)
      select UIDENT, USKR, '2', 0, 12 from PRIHLASKA where UIDENT > 800)");
  const auto asked = [&](const char* change) {
    desk.Run(change);
    desk.Decide("btnPDF", true);
    return QString::fromStdString(desk.Said.Take()).section("zůstaly původní: ", 1).section("\n\n", 0, 0);
  };
  CHECK(asked("") == "");  // the points of 803 were put right in his application: it had those of the protocol before
  // The corrected marks lower 801 to 40 and 9, which is 49 and below the limit, and 802 to 40 and
  // 11, which is 51 and still enough. A correction is reported where it would cost the admission,
  // so just 801 is named.
  CHECK(asked("update NUCHZKOUS set BODY = decode(UIDENT, 801, 9, 11) where UIDENT in (801, 802)") ==
        "1\nUchazeč1 Jan (801)");
  SettingsForTests().FacultyCodeE = "90010";
  // The same question for a written test. The row 2701PPPP holds the right answers 1 and 2. The
  // sheet of 801 has both, that of 802 has 1 and 3, so just one is right. His application still
  // says 2, the number needed, and he is the one to ask about.
  CHECK(asked(R"(
    delete from NUCHZKOUS;
    update FDOPARAM set UCHAZKOUS = 'BIO*', TERM1 = null, TERM2 = null, MINPRIJAT = 2 where FID = 1;
    update PRIHLASKA set UDRUH = 'B', UFST = 'E', UREZC1 = 2, UZK1 = 2, UZK2 = null, UREZTXT2 = '27110' || UIDENT
     where UIDENT > 800;
    insert into NUCHTEST (CTESTU, T01, T02) values ('2701PPPP', '1', '2'), ('27110801', '1', '2'), ('27110802', '1', '3'))") ==
        "1\nUchazeč2 Jan (802)");
}

TEST_CASE("decisions: the office is asked about tests whose right answers were corrected after they had been scored") {
  AdmissionDesk desk;
  const QScopedValueRollback settings(SettingsForTests());
  SettingsForTests().FacultyCodeE = "90010";
  // Everybody was refused with 1 point where 2 are needed. The right answers are now 1 and 2: the
  // sheet of 801 agrees with both and would pass, while that of 802 has one right answer as
  // before.
  desk.Run(R"(
    update FDOPARAM set UCHAZKOUS = 'BIO*', TERM1 = null, TERM2 = null, MINB1 = null, MINB2 = null, MINPRIJAT = 2
     where FID = 1;
    update PRIHLASKA set UVPR = '30', UPRIJAT = 'N', UDRUH = 'B', UFST = 'E', UREZC1 = 1, UZK1 = 1,
                         UREZTXT2 = '27110' || UIDENT where UIDENT > 800;
    insert into NUCHTEST (CTESTU, T01, T02) values ('2701PPPP', '1', '2'), ('27110801', '1', '2'), ('27110802', '1', '3'))");
  const auto asked = [&] {
    desk.Decide("btnPDF", true);
    return QString::fromStdString(desk.Said.Take()).section("která už proběhla: ", 1).section("\n\n", 0, 0);
  };
  CHECK(asked() == "1\nUchazeč1 Jan (801)");
  desk.Run("update PRIHLASKA set UREZC1 = 2, UZK1 = 2 where UIDENT = 801");
  CHECK(asked() == "");
  // A sheet without a single answer, whose application has no points either. Nothing can be scored
  // from it, yet it proves that he sat the test, so he may not be refused without a question.
  desk.Run(R"(
    insert into NUCHTEST (CTESTU) values ('27110803');
    update PRIHLASKA set UREZC1 = null, UZK1 = null where UIDENT = 803)");
  CHECK(asked() == "1\nUchazeč3 Jan (803)");  // his answers were not read
}

TEST_CASE(
    "decisions: the office is asked about whoever did not come and was never invited, unless hardly anybody was") {
  AdmissionDesk desk;
  // Other applications are removed, so the share of the invited is counted in these five alone.
  // 801, 804 and 805 were sent an invitation, and 803, who did not come, was not.
  desk.Run(R"(
    delete from PRIHLASKA where UIDENT < 800;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI)
      select UIDENT, 'POZV', 'N', date '2026-11-20' from PRIHLASKA where UIDENT in (801, 804, 805))");
  const auto asked = [&](const char* change) {
    desk.Run(change);
    desk.Decide("btnPDF", true);
    return QString::fromStdString(desk.Said.Take()).section("která už proběhla: ", 1).section("\n\n", 0, 0);
  };
  CHECK(asked("") == "1\nUchazeč3 Jan (803)");
  // Hands the invitation of 805 to 803. He was called and did not come, so his refusal needs no
  // question.
  CHECK(asked("update DORUCOVANI set UIDENT = 803 where UIDENT = 805 and TYPSOUBORU = 'POZV'") == "");
  // His other application has the points of the written part, and an interview of its own to which nobody called him.
  const QString other = "1\nUchazeč3 Jan (823)";
  // Adds 823 for the same person in the same field. It has 41 points of the first part, an
  // interview on 10 December and no invitation of its own. The points of 801 keep the interviews
  // from counting as not marked yet, so the question is about the missing call alone.
  desk.Run(R"(
    update PRIHLASKA set UZK2 = 10 where UIDENT = 801;
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, UVPR, UZK1, UPDAT1, UUDAT1)
      select 823, UOIDENT, UFAK, UFID, USKR, '21', 41, UPDAT1, date '2026-12-10' from PRIHLASKA where UIDENT = 803)");
  desk.Show("UIDENT > 800");
  CHECK(asked("") == other);
  // The invitation sent for 803 also covers 823 when both have the interview on the same day in
  // the same faculty. Another day, or another faculty as in the last of these checks, means that
  // nobody told him of it.
  CHECK(asked("update PRIHLASKA set UUDAT1 = date '2026-12-10' where UIDENT = 803") == "");  // for both at once
  CHECK(asked("update PRIHLASKA set UUDAT1 = date '2026-12-11' where UIDENT = 803") == other);
  CHECK(asked("update PRIHLASKA set UUDAT1 = date '2026-12-10', UFAK = '90020' where UIDENT = 803") == other);
  {  // who would be refused for too few points, though those of the interview could be enough
    const QScopedValueRollback settings(SettingsForTests());
    SettingsForTests().TalentFaculty = "90010";
    desk.Run("update FDOPARAM set UCHAZKOUS = 'MAT*POH*', MINTALENT = 50, MAXB2 = 40 where FID = 1");
    // With 11 points and at most 40 from the interview he could reach 51 of the 50 needed, so the
    // missing call may have cost him the admission. With 9 he could not, and there is nothing to
    // ask.
    CHECK(asked("update PRIHLASKA set UVPR = '20', UZK1 = 11 where UIDENT = 823") == other);
    CHECK(asked("update PRIHLASKA set UZK1 = 9 where UIDENT = 823") == "");
  }
  CHECK(asked("update PRIHLASKA set UVPR = '21', UZK2UZN = 'A' where UIDENT = 823") == "");
  // His first term was moved after the letter had left.
  desk.Run(
      "update PRIHLASKA set UFAK = '90010' where UIDENT = 803; update DORUCOVANI set KDY = sysdate where UIDENT = 803");
  desk.SetNow("2026-12-22 10:00:00");
  // Adding 0.1 to a date moves it by 2 hours and 24 minutes and keeps the day. The invitation
  // still told him when to come. Moved to 12 December in the next check, the term is one that he
  // was not told.
  CHECK(asked("update PRIHLASKA set UPDAT1 = UPDAT1 + 0.1 where UIDENT = 803") == "");
  CHECK(asked("update PRIHLASKA set UPDAT1 = date '2026-12-12' where UIDENT = 803") == "1\nUchazeč3 Jan (803)");
  // One invitation remains among all of them. That says that invitations were not sent or recorded
  // here, not that this person was forgotten, so the run is silent.
  CHECK(asked("delete from DORUCOVANI where TYPSOUBORU = 'POZV' and UIDENT <> 801") == "");
}

TEST_CASE("decisions: the office hears who is admitted to one half-field of his pair only") {
  AdmissionDesk desk;
  const QScopedValueRollback settings(SettingsForTests());
  // Both applications are given to the same person, one in field 1 and one in field 2, and tied
  // together as a pair by the same number in UZK6. Both start as admitted.
  desk.Run(R"(
    update FDOPARAM set DVOUOBOR = '2' where FID in (1, 2);
    update PRIHLASKA set UVPR = '10', UPRIJAT = 'A', UZK6 = 99, UOIDENT = 801, UDRUH = 'B', UFST = 'D', UOBOR = 'H' || UIDENT
     where UIDENT in (801, 802);
    update PRIHLASKA set UFID = 2 where UIDENT = 802)");
  // Applies the change and returns the text between the heading of the question and the next blank
  // line, that is the count and the names. An empty string means that the question did not come
  // up. Several tests below read their questions in this way.
  const auto asked = [&](const char* change) {
    desk.Run(change);
    desk.Decide("btnPDF", true);
    return QString::fromStdString(desk.Said.Take()).section("z dvojice přijati nejsou: ", 1).section("\n\n", 0, 0);
  };
  const char* const refused = "update PRIHLASKA set UVPR = '20', UPRIJAT = 'N' where UIDENT = 802";
  // The same data give no question until the faculty is set as one with half-fields. This shows
  // that the setting, and not the pair itself, brings it up.
  CHECK(asked(refused) == "");
  SettingsForTests().HalfFieldFaculty = "90010";
  CHECK(asked("") == "1\nUchazeč1 Jan (801)");
  CHECK(asked("update PRIHLASKA set UVPR = '10', UPRIJAT = 'A' where UIDENT = 802") == "");
  // He counts as admitted to the second half, but his admission to it has been stopped. For the
  // pair that is as good as a refusal, and the question about the other half returns.
  CHECK(asked("update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT = 802") == "1\nUchazeč1 Jan (801)");
}

TEST_CASE("decisions: the office hears who is refused though both of his half-fields would take him by now") {
  AdmissionDesk desk;
  const QScopedValueRollback settings(SettingsForTests());
  SettingsForTests().HalfFieldFaculty = "90010";
  // Each field has a single place, given by points, with a minimum of 40. In field 1 the person of
  // the pair has 50 and 803 has 60, so the place goes to 803 and the refusal of both halves is
  // right.
  desk.Run(R"(
    update FDOPARAM set DVOUOBOR = '2', MAXUCH = '1', MINTALENT = 40, MINPRIJAT = null, PRIJUCHPORADI = 'T' where FID in (1, 2);
    update PRIHLASKA set UVPR = '30', UPRIJAT = 'N', UZK = 50, UFID = 1, UOIDENT = 801, UDRUH = 'B', UFST = 'D',
                         UOBOR = 'H' || UIDENT where UIDENT in (801, 802);
    update PRIHLASKA set UVPR = '30', UPRIJAT = 'N', UZK = 60, UFID = 1 where UIDENT = 803;
    update PRIHLASKA set UFID = 2 where UIDENT = 802)");
  const auto asked = [&](const char* change) {
    desk.Run(change);
    desk.Decide("btnPDF", true);
    return QString::fromStdString(desk.Said.Take()).section("půloborů své dvojice: ", 1).section("\n\n", 0, 0);
  };
  const QString both = "2\nUchazeč1 Jan (801)\nUchazeč2 Jan (802)";
  CHECK(asked("") == "");  // 803 has the only place
  // With 60 points he draws level with 803 for the last place, and a tie counts as fitting in.
  // Both halves would now take him, so both applications are named. With 39 in the second half he
  // misses its minimum of 40, and one half alone is not enough.
  CHECK(asked("update PRIHLASKA set UZK = 60 where UIDENT = 801") == both);
  CHECK(asked("update PRIHLASKA set UZK = 39 where UIDENT = 802") == "");
}

TEST_CASE("decisions: the office hears who is refused though the order would admit him") {
  AdmissionDesk desk;
  // Field 1 has one place. 801 holds it from rank 3, while 802 at rank 2 is refused and has been
  // passed over. 803 stands first, but in the year 2025, and 804 and 805 come behind at rank 4. So
  // exactly one person is to be named.
  desk.Run(R"(
    update FDOPARAM set PRIJUCHPORADI = 'T', PRIJUCHBODY = null, MINPRIJAT = null, MAXUCH = '1' where FID in (1, 2);
    update PRIHLASKA set UVPR = '30', UPRIJAT = 'N', UPORADI = 4, USPIS = 'O' where UIDENT > 800;
    update PRIHLASKA set UVPR = '10', UPRIJAT = 'A', UPORADI = 3 where UIDENT = 801;
    update PRIHLASKA set UPORADI = 2 where UIDENT = 802;
    update PRIHLASKA set UPORADI = 1, USKR = '2025' where UIDENT = 803)");
  desk.Decide("btnPDF", true);
  const std::string said = desk.Said.Take();
  CHECK_MESSAGE(said.find("není přijat nikdo: 1\nUchazeč2 Jan (802)\n") != std::string::npos, said);
  // Field 2 has a place and nobody admitted. 804 and 805 share the same rank, so neither can be
  // preferred, and both are added to 802. That makes 3.
  desk.Run("update PRIHLASKA set UFID = 2 where UIDENT in (804, 805)");  // the bulk admission was forgotten
  desk.Decide("btnPDF", true);
  CHECK(desk.Said.Take().find("není přijat nikdo: 3\n") != std::string::npos);
  // The limit of 50 in field 2 rules out 804 with 44 and 805 with 45 points. In field 1 802 now
  // has the same rank as the admitted 801 and is no longer in front of him. Nobody is left to
  // name.
  desk.Run("update FDOPARAM set MINPRIJAT = 50 where FID = 2; update PRIHLASKA set UPORADI = 3 where UIDENT = 802");
  desk.Decide("btnPDF", true);
  CHECK(desk.Said.Take().find("vejdou mezi přijaté") == std::string::npos);
  for (const char* last : { "3", "null" }) {  // his points were put right, and nobody has ranked again, or at all
    for (const bool better : { true, false }) {
      // The points of 802 become 70 or 50 against the 60 of 801, and his rank is removed. 801
      // keeps rank 3 in the first turn and has none in the second. Without ranks to compare, the
      // points must decide: he is named with 70 and not with 50.
      desk.Run(QString("update PRIHLASKA set UZK = decode(UIDENT, 801, 60, %1), UPORADI = decode(UIDENT, 801, %2)"
                       " where UIDENT in (801, 802)")
                   .arg(better ? 70 : 50)
                   .arg(last));
      ShownMessages asked({ "Ano" });
      desk.Decide("btnPDF", true);
      CHECK((asked.Take().find("Uchazeč2 Jan (802)") != std::string::npos) == better);
    }
  }
  // Field 2 neither orders nor sets a limit, so the points do not say who is admitted. If nobody
  // is marked as admitted there, the choice was probably not entered, and 804 and 805 are asked
  // about.
  desk.Run("update FDOPARAM set PRIJUCHPORADI = null, MINPRIJAT = null, DRUH = 'D' where FID = 2");
  desk.Decide("btnPDF", true);  // the committee has chosen, and nobody has entered it
  CHECK(desk.Said.Take().find("není přijat nikdo: 2\n") != std::string::npos);
  // Applies the change and returns the count and the names from the question about refusals where
  // nobody, or somebody worse, is admitted. The changes build on one another, so the order of the
  // checks below cannot be altered freely.
  const auto passedOver = [&](const char* change) {
    desk.Run(change);
    desk.Decide("btnPDF", true);
    return QString::fromStdString(desk.Said.Take()).section("není přijat nikdo: ", 1).section("\n\n", 0, 0);
  };
  // Two outcomes that return below. 802 is alone in field 1 after 801 has left it and so is named
  // in both; what varies is whether 804 and 805 of field 2 are named with him.
  const QString all = "3\nUchazeč2 Jan (802)\nUchazeč4 Jan (804)\nUchazeč5 Jan (805)", other = "1\nUchazeč2 Jan (802)";
  // Another committee has given its points after the first letters.
  CHECK(passedOver(R"(
    update PRIHLASKA set UPDAT1 = date '2026-11-10' where UIDENT > 803;
    delete from DORUCOVANI; update PRIHLASKA set UFID = 2 where UIDENT = 801;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (801, 'POZVZAP', date '2026-11-20'))") == all);
  // The invitation no longer has a day of dispatch, but the day on which it was made is kept. That
  // has to serve just as well for telling whether the others came before or after it.
  CHECK(passedOver("update DORUCOVANI set KDY = DATUMODESLANI, DATUMODESLANI = null") == all);  // it awaits documents
  // Whose points were known with those of the admitted is refused a week after their letters have left.
  CHECK(passedOver("update DORUCOVANI set KDY = null, DATUMODESLANI = date '2027-12-14'") == other);
  CHECK(passedOver("delete from DORUCOVANI") == other);  // the others are admitted by the same run
  // Somebody chooses also where nobody has entered a limit.
  CHECK(passedOver("update PRIHLASKA set UFID = 1 where UIDENT = 801; update FDOPARAM set DRUH = 'N' where FID = 2") ==
        "2\nUchazeč4 Jan (804)\nUchazeč5 Jan (805)");
  desk.Run("update PRIHLASKA set UFID = 2 where UIDENT = 801");
  // Where the order admits, the last places may be free.
  CHECK(passedOver("update FDOPARAM set PRIJUCHPORADI = 'T', DRUH = 'N', MAXUCH = '4' where FID = 2") == all);
  CHECK(passedOver("update FDOPARAM set MAXUCH = '3' where FID = 2") == other);
  // Nobody is passed over by whom the dean admits by exception behind him.
  CHECK(passedOver(R"(
    update PRIHLASKA set UFID = 2, USKR = '2027', UPORADI = 5, UVPR = '89' where UIDENT = 803;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (803, 'ROZH', date '2026-11-20'))") == other);
  desk.Run("update PRIHLASKA set USKR = '2025', UVPR = '30' where UIDENT = 803");
  // The same for a field that has an order, but where 804 and 805 have no rank because their
  // points came later than the letter for 801. They are named as long as places are left; with a
  // single place, taken by 801, the next check expects 802 alone.
  CHECK(passedOver(R"(
    update PRIHLASKA set UPORADI = null where UIDENT > 803; delete from DORUCOVANI;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (801, 'ROZH', date '2026-11-20'))") == all);
  CHECK(passedOver("update FDOPARAM set MAXUCH = '1' where FID = 2") == other);
  desk.Run("delete from DORUCOVANI; update PRIHLASKA set UFID = 1 where UIDENT = 801");
  desk.Run("update FDOPARAM set MINPRIJAT = 50, DRUH = 'N' where FID = 2");
  const QScopedValueRollback settings(SettingsForTests());
  SettingsForTests().TwoPartFaculty = "90010";  // admits nobody by his points alone
  // The points become UIDENT less 755: 801 gets 46, 802 47, 804 49 and 805 50. Field 2 demands 50,
  // so 805 is the only one who reaches its limit, exactly. This faculty does not admit by points
  // alone, so his refusal may mean that a step was left out.
  desk.Run("update PRIHLASKA set UZK = 48 + UIDENT - 803 where UIDENT > 800; update FDOPARAM set PRIJUCHPORADI = null");
  desk.Decide("btnPDF", true);
  const std::string forgotten = desk.Said.Take();
  CHECK_MESSAGE(forgotten.find("není přijat nikdo: 1\nUchazeč5 Jan (805)\n") != std::string::npos, forgotten);
  SettingsForTests().UniversityInstallation = "1";  // there a field without an examination refuses at first
  // 804 has no points of any part, the others have 5. He is therefore named under the heading for
  // those without an examination, and not under that for the order.
  desk.Run("update PRIHLASKA set UPORADI = 1, UZK = 0, UZK1 = decode(UIDENT, 804, null, 5) where UIDENT > 800");
  desk.Decide("btnPDF", true);
  CHECK(desk.Said.Take().find("bez přijímací zkoušky: 1\nUchazeč4 Jan (804)\n") != std::string::npos);
  // His application is moved to the year before, with the kind P. It has to be asked about still,
  // although the parameters may already speak of the next admission.
  desk.Run("update PRIHLASKA set USKR = to_char(USKR - 1), UDRUH = 'P' where UIDENT = 804");  // the next one is open
  desk.Decide("btnPDF", true);
  CHECK(desk.Said.Take().find("bez přijímací zkoušky: 1\nUchazeč4 Jan (804)\n") != std::string::npos);
  // 801 joins field 2, whose limit is gone, and has a decision with the day on which it was made
  // but none of dispatch. Now the heading counts 3 instead of 1.
  desk.Run(R"(
    update FDOPARAM set MINPRIJAT = null where FID = 2; update PRIHLASKA set UFID = 2 where UIDENT = 801;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KDY) values (801, 'ROZH', date '2026-11-20'))");  // it left on paper
  desk.Decide("btnPDF", true);
  CHECK(desk.Said.Take().find("bez přijímací zkoušky: 3\n") != std::string::npos);
}

TEST_CASE("decisions: the office is asked before it refuses for documents that came in time and wait for approval") {
  AdmissionDesk desk;
  desk.Run(R"(
    update PARAMS set PAUCHDPODKLADY = date '2026-12-10';
    insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) select 1, 'ZIV', '1' from DUAL;
    update PRIHLASKA set UPODKLADY = 'N', UPRIJAT = 'N' where UIDENT in (801, 802, 803, 805);
    update PRIHLASKA set UVPR = '10' where UIDENT = 803;
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPDVLOZENI, UPSCHVALENO)
    select UIDENT, UIDENT, USKR, 'ZIV', decode(UIDENT, 802, date '2026-12-11', date '2026-12-09'), decode(UIDENT, 805, 'Z')
      from PRIHLASKA where UIDENT in (801, 802, 803, 805))");
  // The services read the parameters once and keep them. After the deadline was changed by SQL
  // they have to be read again, here and once more at the end of the test, or the old last day
  // would be used.
  RecordsServiceInUse::ReloadParameters();
  // Returns the count and names from the question about documents that nobody has judged. Unless
  // told otherwise it asks for decisions on those who owe documents, since a mere invitation to
  // enrol refuses nobody and must not raise the question.
  const auto asked = [&](const QString& steps = "rgBezPodkladu=0|btnPDF") {
    desk.Decide(steps, true);
    return QString::fromStdString(desk.Said.Take()).section("neposoudil: ", 1).section("\n\n", 0, 0);
  };
  CHECK(asked("rgBezPodkladu=1|btnPDF") == "");  // they are invited to enrol
  desk.Run("delete from DORUCOVANI");
  // The deadline is 10 December 2026. 801 and 803 brought the document on the 9th and wait. That
  // of 802 came on the 11th and that of 805 was rejected, so both may be refused without a
  // question.
  CHECK(asked() == "2\nUchazeč1 Jan (801)\nUchazeč3 Jan (803)");  // the others' came late or was rejected
  // The last day counts, and so does one that a letter gives.
  desk.Run(R"(
    update UPPRILOHA set UPPDVLOZENI = date '2026-12-10' where UPUIDENT = 803;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI, POZNAMKA) values (802, 'VYZVPR', date '2026-12-02', '12.12.2026'))");
  // 803 now has the 10th, the last day itself, and still is in time. 802 was sent a call whose
  // note gives him until 12 December, so his document of the 11th is in time as well.
  CHECK(asked() == "3\nUchazeč1 Jan (801)\nUchazeč2 Jan (802)\nUchazeč3 Jan (803)");
  desk.Run("delete from DORUCOVANI");
  // The same question for a single application. The call was deleted just before, so 802 is late
  // again and is not asked about, while 803 is.
  for (const char* alone : { "802", "803" }) {
    desk.Show("UIDENT = " + QString(alone));
    desk.Decide("rgBezPodkladu=0|btnPDF");
    CHECK((desk.Said.Take().find("neposoudil: 1\nUchazeč3 Jan (803)") != std::string::npos) ==
          (alone == QString("803")));
  }
  desk.Show("UIDENT > 800");
  // The attachments are approved, and what is missing is the recognition of an earlier education.
  // Both requests are undecided. 801 has not paid the fee for his, so the office waits for him;
  // 803 waits for the office.
  desk.Run(R"(
    update UPPRILOHA set UPSCHVALENO = 'A';
    update PRIHLASKA set UVZDELANI = 'N' where UIDENT in (801, 803);
    insert into VZDELANIPRED (PID, PUOIDENT, PUFAK, PUSKR, PVYSL, PUHRADA, PDT)
    select UIDENT, UOIDENT, UFAK, USKR, 'X', decode(UIDENT, 801, 'N', 'B'), date '2026-12-09' from PRIHLASKA where UIDENT in (801, 803))");
  CHECK(asked() == "1\nUchazeč3 Jan (803)");  // the other has not paid for the recognition
  // A payment with the symbols 42 and 801 has arrived and fits his open fee, but nobody has paired
  // the two. He has done his part, so he must be asked about as soon as the money is there.
  desk.Run(R"(
    insert into POPLATKY (PIDENT, TYP, STAV, VARS, SPECSYMB) values (801, 'XNOSTRI', 'S', '42', '801');
    insert into FISPRIJ (ID, FAKULTA, VAR_SMB, SPEC_SMB, CASTKA, CASTKA_MENA) values (801, '90010', '42', '801', 40, 'EUR'))");
  CHECK(asked() == "2\nUchazeč1 Jan (801)\nUchazeč3 Jan (803)");  // his payment came, and awaits its pairing
  desk.Run("delete from FISPRIJ; update POPLATKY set STAV = 'F' where TYP = 'XNOSTRI'");
  CHECK(asked() == "2\nUchazeč1 Jan (801)\nUchazeč3 Jan (803)");
  // The requests have been decided against them. Nothing waits for the office any more, and the
  // refusals need no question.
  desk.Run("update VZDELANIPRED set PVYSL = 'N'");
  CHECK(asked() == "");
  // Both have studied at another faculty of the same school. The study of 801 is marked A, as
  // finished with a degree, and that of 803 Z. Just 801 can rely on a degree that the school
  // itself has on record.
  desk.Run(R"(
    update PRIHLASKA set UDRUH = 'N' where UIDENT in (801, 803);
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SDSTAV) values (951, 801, '90020', 'B', 'A', date '2026-09-10'),
      (952, 803, '90020', 'B', 'Z', date '2026-09-10'))");
  CHECK(asked() == "1\nUchazeč1 Jan (801)");  // he has graduated here, and was told that he need not prove it
  desk.Run(R"(
    update STUDIUM set SSTAV = 'Z'; delete from FDOP2PRILOHY;
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPDVLOZENI)
    select 809, UIDENT, USKR, 'DVS', date '2026-12-09' from PRIHLASKA where UIDENT = 803)");
  CHECK(asked() == "1\nUchazeč3 Jan (803)");  // his diploma, which nobody could have when he applied
  // The diploma is moved from the application to the study 952, where UPUIDENT and the year are
  // empty. It is still his, so the search must follow USIDENT of the application.
  desk.Run(R"(
    update PRIHLASKA set USIDENT = 952 where UIDENT = 803;
    update UPPRILOHA set UPUIDENT = null, UPSIDENT = 952, UPSKR = null where UPPID = 809)");
  CHECK(asked() == "1\nUchazeč3 Jan (803)");  // he was transferred without it, and brought it to the study office
  // Now the document lies with 819, another application of the same person for the same faculty
  // and year. It counts for 803 as well, and the question names 803, whom the run would refuse.
  desk.Run(R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UVPR)
    select 819, UOIDENT, UFAK, UFID, UDRUH, USKR, '30' from PRIHLASKA where UIDENT = 803;
    update UPPRILOHA set UPUIDENT = 819, UPSIDENT = null, UPSKR = (select USKR from PRIHLASKA where UIDENT = 819) where UPPID = 809)");
  CHECK(asked() == "1\nUchazeč3 Jan (803)");  // it lies with another application, and counts for both
  desk.Run("update UPPRILOHA set UPUIDENT = 803, UPSCHVALENO = 'A' where UPPID = 809");
  CHECK(asked() == "");
  // An approved document ends the question, as the check before shows. When it is also marked as
  // compared with the original, but the education is not ticked in the application, the last step
  // is the office's, and he is asked about again.
  desk.Run("update UPPRILOHA set UPOVERENO = 'O' where UPPID = 809");
  CHECK(asked() == "1\nUchazeč3 Jan (803)");  // compared with the original, and his education not ticked
  const QScopedValueRollback settings(SettingsForTests());
  SettingsForTests().DocumentsFaculty = "90010";
  // The general deadline is far ahead, in September 2027, and the run merely invites to enrol. In
  // this faculty the result 21 with missing documents is a refusal all the same, so the waiting
  // document has to bring up the question.
  desk.Run(R"(
    update PARAMS set PAUCHDPODKLADY = date '2027-09-30'; update PRIHLASKA set UVPR = '21', UPODKLADY = 'N' where UIDENT in (801, 803);
    update UPPRILOHA set UPSCHVALENO = 'N' where UPPID = 809)");
  RecordsServiceInUse::ReloadParameters();
  CHECK(asked("rgBezPodkladu=1|btnPDF") == "1\nUchazeč3 Jan (803)");  // this faculty refuses for them in June
}

TEST_CASE("decisions: nobody is refused unasked for points that his recognised part has not got") {
  AdmissionDesk desk;
  // The first part is recognised for all three, but without points. 801 has 30 from the second
  // part against a limit of 60, a sum in which the recognised part counts as nothing. 802 fails
  // with 9 the minimum of 10 of the second part, and 803 has 20 points entered for the first. Just
  // 801 is doubtful.
  desk.Run(R"(
    update FDOPARAM set MINPRIJAT = 60, MINB2 = 10, PRIJUCHPORADI = null where FID = 1;
    update PRIHLASKA set UVPR = '30', UPRIJAT = 'N', UZK1 = null, UZK1UZN = 'A', UZK2 = 30, UZK = 30 where UIDENT in (801, 802, 803);
    update PRIHLASKA set UVPR = '20', UZK2 = 9, UZK = 9 where UIDENT = 802;
    update PRIHLASKA set UZK1 = 20, UZK = 50 where UIDENT = 803)");
  desk.Decide("btnPDF", true);
  const std::string said = desk.Said.Take();
  CHECK_MESSAGE(said.find("započetla nula: 1\nUchazeč1 Jan (801)\n\n") != std::string::npos, said);
  // With this type the first part gives no points and is merely passed, so its missing number
  // cannot have lowered the sum, and the question disappears.
  desk.Run("update FDOPARAM set TYP1 = 'F'");  // it only has to be passed
  desk.Decide("btnPDF", true);
  CHECK(desk.Said.Take().find("započetla nula") == std::string::npos);

  // One faculty refuses him as absent from the written part. Who has missed another one, too, is.
  const QScopedValueRollback settings(SettingsForTests());
  SettingsForTests().SevenPartFaculty = "90010";
  // Both have the result 91 of those who did not come, with the first part recognised. 801 has 30
  // points of the second part and so was there. 802 has none of it either, and is rightly taken as
  // absent.
  desk.Run(R"(
    update FDOPARAM set TYP1 = 'P', TYP2 = 'P', PRIJUCHPORADI = 'T' where FID = 1;
    update PRIHLASKA set UVPR = '91', UZK = null, UZK2 = decode(UIDENT, 801, 30) where UIDENT in (801, 802))");
  desk.Show("UIDENT in (801, 802)");
  desk.Decide("btnPDF", true);
  const std::string absent = desk.Said.Take();
  CHECK_MESSAGE(absent.find("započetla nula: 1\nUchazeč1 Jan (801)\n\n") != std::string::npos, absent);
}

TEST_CASE("a decision that is not stored leaves no date and no number, and takes no earlier one away") {
  AdmissionDesk desk;
  RecordsServiceInUse service(desk);
  desk.GiveFiles();
  const QString noKey = service.Logs.filePath("no-key.p12");
  // A file that is no certificate makes the signing fail after the letter has already got its
  // number from the service. That is the point at which something could be left behind.
  SaveFile(noKey, "text");
  CHECK(desk.Decide("chbElPodpis|eElPodpis=" + noKey + "|btnPDF") == 0);
  // The last request to the service cancels the document again. Together with the missing delivery
  // row and the missing day of 801 this shows that the failed letter was undone in all three
  // places.
  CHECK(service.LastRequest().contains("DokumentZruseni"));
  CHECK(desk.Deliveries("ID") == "");
  CHECK(desk.Decided().startsWith("10| "));

  desk.Said.Take();
  CHECK(desk.Decide("btnPDF") == 1);
  CHECK(desk.Said.Take() == "Ukládání PDF dokončeno.");
  const QString stored = desk.Deliveries("ID, CJ, DOCYID");
  // The number in the letter is the one in the delivery row, so it was taken before the PDF was
  // composed. The stored row is remembered to prove that the runs below leave it alone.
  CHECK(desk.Letter("UIDENT = 801").contains(desk.Deliveries("CJ")));
  CHECK(desk.Decide("btnPDF") == 0);  // the user does not want it replaced
  CHECK(desk.Deliveries("ID, CJ, DOCYID") == stored);

  // With the letter sent, the run has nothing to make. The last request must be the same as
  // before: asking the service for a number and then not using it would leave a gap in its
  // register.
  const QString last = service.LastRequest();
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  CHECK(desk.Decide("btnPDF", true) == 0);
  CHECK(service.LastRequest() == last);  // what is not made again takes no number

  desk.Show("UIDENT in (803, 805)");  // neither has a file in the service
  // Takes the cancelled decision away from 805, so that he and 803 differ in nothing that matters
  // here: both could be decided and neither has a file.
  desk.Run("update PRIHLASKA set UVPRPREZKUM = 'X'");
  desk.Said.Take();
  CHECK(desk.Decide("btnPDF", true) == 0);
  // Two applications lack a file, but the office is asked whether to go on just once for the list.
  // Without consent no letter is made and the rows are as before.
  CHECK(QString::fromStdString(desk.Said.Take()).count("Přejete si pokračovat") == 1);
  CHECK(desk.Deliveries("ID, CJ, DOCYID") == stored);
}

TEST_CASE("who replaces all decisions that wait is asked about those that were edited and uploaded, or signed since") {
  const QString steps = "rgBezPodkladu=0|btnPDF";
  for (const bool isSigned : { false, true }) {
    CAPTURE(isSigned);
    AdmissionDesk desk;
    desk.Show("UIDENT in (801, 802)");
    REQUIRE(desk.Decide(steps, true) == 2);
    const auto waiting = [&](const char* column) {
      return desk.Rows(QString("select %1 from DORUCOVANI where UIDENT = 802").arg(column)).value(0);
    };
    // The two ways in which somebody may have put work into a waiting letter: a signed PDF in
    // place of the generated one, or a file uploaded from outside, known by its name.
    if (isSigned)
      WriteDeliveryDocument(waiting("ID").toInt(), DocumentSlot::Main, PdfSaying("podepsáno", true));
    else
      desk.Run("update DORUCOVANI set IMPORTFILENAME = 'upravené.pdf' where UIDENT = 802");
    const QString content = waiting("DOCYID");
    for (const bool replaces : { false, true }) {
      // "Ano všem" agrees to replace the letters that wait, and still a second question comes for
      // the one of 802. A No leaves his content as it is and makes one letter, for 801; a Yes
      // replaces both, so the content has to differ.
      ShownMessages said({ "Ano všem", replaces ? "Ano" : "Ne" });
      CHECK(desk.Decide(steps, true) == (replaces ? 2 : 1));
      CHECK((waiting("DOCYID") == content) != replaces);
    }
    // The rest tries two uploaded letters in one run, which the signed case would not add to.
    if (isSigned) continue;
    desk.Run("update DORUCOVANI set IMPORTFILENAME = 'upravené.pdf' where UIDENT = 801");
    // The first answer is for 801, the second for 802. The name of the file shows the effect: that
    // of 801 is again a generated one, starting with 801_ROZH, and no longer the uploaded name.
    ShownMessages said({ "Ano", "Ne" });  // one question for each
    CHECK(desk.Decide(steps, true) == 1);
    CHECK(desk.Deliveries("UIDENT, IMPORTFILENAME").startsWith("801|801_ROZH"));
  }
}

TEST_CASE("a decision of which something could not be read is not stored") {
  QString whole;
  // The turn with 0 makes the letter undisturbed and keeps its text as the model. Each later one
  // lets one statement of the run fail, every third in order to save time, until the number lies
  // beyond the last statement and is not reached.
  for (int statement = 0;; statement += 3) {
    AdmissionDesk desk;
    desk.Show("UIDENT = 801");
    bool failed = false;
    if (statement == 0) {
      REQUIRE(desk.Decide("btnPDF", true) == 1);
    } else {
      // Exists just for the run in this block. The letter is read after it, when statements work
      // again, so a failure cannot be mistaken for a missing letter.
      const FailingStatement failing(desk, statement);
      try {
        desk.Decide("btnPDF", true);
      } catch (const Error&) {
        // It failed before the first letter.
      }
      failed = failing.Reached();
    }
    const QString letter = desk.Deliveries("ID").isEmpty() ? QString() : desk.Letter("UIDENT = 801");
    if (statement == 0) whole = letter;
    // Either nothing was stored, or exactly the text of the undisturbed run. A letter in which,
    // for instance, the points are missing because their query failed would differ from the model.
    CHECK_MESSAGE((letter.isEmpty() || letter == whole), statement);
    // Ends the loop once the failing statement was not reached. The turn before it is left out,
    // because it has no failure at all.
    if (statement > 0 && !failed) break;
  }
  CHECK(whole.contains("Chemie"));
}

TEST_CASE(
    "a list of decisions in whose middle the connection is lost leaves none that the records service never gets") {
  AdmissionDesk desk;
  RecordsServiceInUse service(desk);
  desk.GiveFiles();
  {
    // Stays set once it is true. From the first statement with :FIGURES on every further one
    // fails, as with a connection that does not come back, including those that the run would use
    // to tidy up.
    bool lost = false;
    const StatementTap line([&](const QString& sql) {
      lost = lost || sql.contains(":FIGURES");  // behind the first one's PDF
      if (lost) throw DbError("ORA-03113");
    });
    desk.Decide("btnPDF", true);
  }
  // One row, with a number and marked as sent to the service. A row with a number but without the
  // mark would be a letter that the service has counted and does not have.
  CHECK(desk.Deliveries("nvl2(CJ, 'numbered', null), SPSLSEND") == "numbered|A");
}

TEST_CASE("the dialog of decisions refuses an early date and offers no PDF for what was sent") {
  AdmissionDesk desk;
  // The limit itself is not enough: 1 January 2026 is refused with a message, while 2 January,
  // used further below, passes.
  CHECK(desk.Decide("eDatum2=1.1.2026|btnPDF") == 0);
  CHECK(desk.Said.Take() == "\"Datum rozhodnutí\" zadejte větší než \"01.01.2026\"");
  desk.Run("insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, DATUMODESLANI) values (801, 'ROZH', 'A', sysdate)");
  // This handler is registered directly and not through Fill, because it has to look at the button
  // before the steps run. With the first decision already sent, the PDF is not offered until
  // another kind of decision is chosen.
  desk.Windows["FRozhOK"] = [](Window dialog) {
    CHECK(!dialog.Get<TControl>("btnPDF").Visible());
    Operate(dialog, "rgJakeRozh=1|eDatum2=2.1.2026|btnPDF");
  };
  CHECK(MakeDecisionLetters(desk.List, false) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).endsWith("1 - nejedná se o doplňovací říz."));
}

TEST_CASE("the dialog of decisions offers the last day again, until the faculty has set another one") {
  AdmissionDesk desk;
  // Opens the dialog, reads the day that it shows and cancels, so that asking changes neither the
  // letters nor the day that is remembered.
  const auto offered = [&desk] {
    QString day;
    desk.Windows["FRozhOK"] = [&day](Window dialog) {
      day = dialog.Get<TEdit>("eDatum2").Text();
      dialog.Form.ModalResult = mrCancel;
    };
    MakeDecisionLetters(desk.List, true);
    return day;
  };
  desk.Decide("eDatum2=20.12.2026|btnPDF", true);
  CHECK(offered() == "20.12.2026");
  // A day entered by the user lasts as long as the parameter behind it is the same. The new value,
  // 15 January 2027, has to win over the remembered 20 December once the parameters are reloaded.
  desk.Run("update PARAMS set PAUCHDTISKROZH = date '2027-01-15'");
  ReloadFacultyParams();
  CHECK(offered() == "15.01.2027");
}

TEST_CASE("invitations: nobody without a term gets one, or a number") {
  AdmissionDesk desk;
  RecordsServiceInUse service(desk);
  desk.GiveFiles();
  desk.Show("UIDENT in (801, 802, 804)");
  REQUIRE_MESSAGE(desk.Invite("btnPDF", true) == 1, desk.Said.Take());
  const std::string report = desk.Said.Take();
  // Three were in the list: 801 has a term and is invited, 802 has none and is listed by his
  // number, and the file of 804 is closed. The report must end with the number of 802, so nobody
  // else is listed as lacking a term.
  CHECK_MESSAGE(
      report.ends_with("zk.: 1\nNevyplněný termín zkoušky\n\nID přihlášek, u kterých chybí termín zkoušky:\n802"),
      report);
  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU, SPSLSEND") == "801|POZV|A");
  const QString letter = desk.Letter("UIDENT = 801");
  // The interview is named neither with nor without a day, since no term is set for it. The number
  // of the delivery row has to appear in the letter as well.
  CHECK((letter.contains("Chemie") && letter.contains("14.6.2027") && letter.contains(desk.Deliveries("CJ")) &&
         !letter.contains("Kresba")));
  desk.Show("UIDENT = 805");
  CHECK(desk.Invite("btnPDF", true) == 0);  // the run stops, and names who has no file
  CHECK(desk.Said.Take().c_str() == doctest::Contains("805 - Není založen spis"));

  // The same refusals for a single application, where the text is a message of its own. 801 has a
  // term for the written part but none for the talent examination, and no substitute term. The
  // closed file of 804 does not even allow a preview.
  const std::tuple<int, const char*, const char*> refusals[] = {
    { 801, "chbTal|btnPDF", "Pozvánku pro Uchazeč1 Jan nelze vytisknout.\nNejsou vyplněny termíny konání." },
    { 801, "chbNT|btnPDF", "Pozvánku nelze vytisknout.\nUchazeč nemá žádnou zkoušku v NT." },
    { 804, "chbNahledPDF|btnPDF", "Pozvánku nelze vytisknout.\nPřihláška je uzamčena pro úpravy." },
  };
  for (const auto& [application, steps, message] : refusals) {
    desk.Show("UIDENT = " + QString::number(application));
    CHECK(desk.Invite(steps) == 0);
    CHECK(QString::fromStdString(desk.Said.Take()).endsWith(message));
  }
  desk.Run("update PRIHLASKA set UPDAT1 = date '2027-06-14' where UIDENT = 803");
  desk.Show("UIDENT = 803");
  CHECK(desk.Invite("chbNT|chbNahledPDF|btnPDF") == 0);
  // The preview contains the letter, but the list of deliveries is still the one of 801. 803 can
  // use chbNT because the seed marks his term as a substitute one.
  CHECK(desk.Viewed.contains("Chemie"));
  CHECK(desk.Deliveries("UIDENT") == "801");

  // Only foreigners need a term of the test of Czech.
  desk.Run("update FDOPARAM set TYP2 = 'J' where FID = 1; update PRIHLASKA set UUDAT1 = null where UIDENT = 803");
  // The second part is a test of Czech without a term. With the citizenship 276 he would have to
  // take it and so gets no letter; with 203 the missing term does not matter. Viewed is emptied
  // each time, so that the former preview is not found again.
  for (const bool czech : { false, true }) {
    desk.Run(QString("update OSOBA set OOBC = '%1'").arg(czech ? "203" : "276"));
    desk.Show("UIDENT = 803");
    desk.Viewed.clear();
    CHECK(desk.Invite("chbNahledPDF|btnPDF") == 0);
    CHECK(desk.Viewed.contains("Chemie") == czech);
  }
  desk.Said.Take();

  // What somebody has sat for another application needs no term, and keeps him from no other part.
  desk.Run(R"(
    update FDOPARAM set TYP2 = 'U' where FID = 1;
    update PRIHLASKA set UUDAT1 = date '2027-06-20', UUMIS1 = UPMIS1 where UIDENT = 802)");
  desk.Show("UIDENT = 802");
  CHECK_MESSAGE(desk.Invite("btnPDF") == 1, desk.Said.Take());
  const QString second = desk.Letter("UIDENT = 802");
  // 802 has 42 points of the first part and no term for it, which no longer holds the letter back.
  // It speaks of the interview on 20 June 2027 and leaves out the part that he has behind him.
  CHECK((second.contains("Kresba") && second.contains("20.6.2027") && !second.contains("Chemie")));

  // Nobody can write the test without the number that the letter gives him.
  SettingsForTests().FacultyCodeE = "90010";
  // This faculty's test is written under a number that the applicant learns from the invitation.
  // Without it even the preview is refused; after it is entered it can be read in the letter.
  CHECK(desk.Invite("chbNahledPDF|btnPDF") == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("nemá číslo přihlášky"));
  desk.Run("update PRIHLASKA set USTCISLO = '270415' where UIDENT = 802");
  CHECK(desk.Invite("chbNahledPDF|btnPDF") == 0);
  CHECK(desk.Viewed.contains("Vaše ID přihlášky: 270415"));

  // Nor is anybody called to a part that is recognised, or a Czech to the test of Czech, where the letter always names
  // the first term.
  SettingsForTests().FacultyCodeE.clear();
  SettingsForTests().FacultyCodeC = "90010";
  for (const char* exempt : { "update PRIHLASKA set UPDAT1 = date '2027-06-14', UZK1UZN = 'A' where UIDENT = 802",
                              "update PRIHLASKA set UZK1UZN = 'N'; update FDOPARAM set TYP1 = 'J' where FID = 1" }) {
    // First the part with a term is recognised, then it becomes the test of Czech, which he need
    // not take: the loop over citizenships has left everybody with 203. Either way no part remains
    // to which this letter could call him, so it is reported as having no term.
    desk.Run(exempt);
    CHECK(desk.Invite("chbNahledPDF|btnPDF") == 0);
    CHECK(desk.Said.Take().c_str() == doctest::Contains("Nejsou vyplněny termíny"));
  }
}

TEST_CASE("an invitation to the talent examination goes to nobody who takes none") {
  AdmissionDesk desk;
  SettingsForTests().FacultyCodeT = "90010";
  // All have a term, so just the kind of examination decides. 802 is moved to field 2, whose parts
  // include no talent examination, and the second part of 803 is recognised. One invitation, for
  // 801, remains.
  desk.Run(R"(
    update PRIHLASKA set UVPR = '90', UPRIJAT = 'N', UZK1 = null, UPDAT1 = date '2027-06-14' where UIDENT > 800;
    update PRIHLASKA set UZK2UZN = 'A' where UIDENT = 803;
    update PRIHLASKA set UFID = 2 where UIDENT = 802; update FDOPARAM set TYP1 = 'P', TYP2 = 'U' where FID = 2)");
  desk.Show("UIDENT in (801, 802, 803)");
  CHECK_MESSAGE(desk.Invite("chbTalVoj|btnPDF", true) == 1, desk.Said.Take());
  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU") == "801|POTV");

  // The report must not list 802 and 803 as people whose term is missing. That would send the
  // office looking for a term which neither of them needs.
  desk.Invite("chbTal|btnPDF", true);
  CHECK(desk.Said.Take().find("chybějícího termínu") == std::string::npos);  // they need none
}

TEST_CASE("only who has passed the first round is invited to the second") {
  AdmissionDesk desk;
  // The first round needs 42 points. 801 has 41 and is out, 802 has exactly 42 and 805 has 45,
  // while 803 has none. 804 has none either, but his first round is on 14 June 2027 and still to
  // come.
  desk.Run(R"(
    update FDOPARAM set TYP2 = 'U', UZK1JE1K = 'A', UZK2JE1K = 'N', MINBODY1KOLO = 42 where FID = 1;
    update PRIHLASKA set UVPR = '90', UVPRPREZKUM = 'X', USPIS = 'O', UPDAT1 = date '2026-12-03', UUDAT1 = date '2027-06-20',
                         UUMIS1 = (select min(KOD) from MISTN) where UIDENT > 800;
    update PRIHLASKA set UPDAT1 = date '2027-06-14', UZK1 = null where UIDENT = 804)");
  CHECK(desk.Invite("rgKola=2|btnPDF", true) == 3);  // 804 hears in advance when the second round will be
  const std::string said = desk.Said.Take();
  for (const char* why : { "801 - neuspěl v prvním kole", "803 - nemá body z prvního kola" })
    CHECK_MESSAGE(said.find(why) != std::string::npos, said);
  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU") == "802|POZ2 804|POZ2 805|POZ2");

  // One point is taken from 802 after his letter was made. The rule that would keep a new
  // invitation from being made must also stop the waiting one, which is the first in the list of
  // deliveries.
  desk.Run("update PRIHLASKA set UZK1 = 41 where UIDENT = 802");
  CHECK(ObstacleToDispatch(desk.Deliveries("ID").section(' ', 0, 0).toInt()).contains("neuspěl v prvním kole"));

  SettingsForTests().NoCompletenessFaculty = "90010";  // may waive the second round for the best
  // This faculty waives the second round from 60 points on. 805 gets 60 and is told so in the
  // report, 802 gets 59 and is invited. The limit belongs to those who are excused.
  desk.Run(R"(
    delete from DORUCOVANI; update FDOPARAM set MINPRIJAT1KOLO = 60, MINBODY1KOLO = null where FID = 1;
    update PRIHLASKA set UZK1 = decode(UIDENT, 805, 60, 59) where UIDENT in (802, 805))");
  desk.Show("UIDENT in (802, 805)");
  desk.Said.Take();
  CHECK(desk.Invite("rgKola=2|btnPDF", true) == 1);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("805 - druhé kolo zkoušky je prominuto"));
}

TEST_CASE("invitations for latecomers go once more to the others only where the office wants so") {
  AdmissionDesk desk;
  desk.Run(R"(
    update PRIHLASKA set UVPR = '90', UVPRPREZKUM = 'X', USPIS = 'O', UNT1 = 'N', UZK1 = null, UZK = null, UPRIJAT = 'N',
                         UPDAT1 = decode(UIDENT, 803, null, date '2027-06-14'), UPMIS1 = (select min(KOD) from MISTN),
                         UUDAT1 = decode(UIDENT, 803, null, date '2027-06-20'), UUMIS1 = (select min(KOD) from MISTN)
     where UIDENT > 800)");
  CHECK(desk.Invite("btnPDF", true) == 4);
  desk.SetNow("2026-12-22 10:00:00");
  // All letters have left, and then something changes for three people: 802 has another day, 803
  // gets his first term, and 804 will be examined in another way. 801 and 805 are as they were and
  // make up the 2 in the question.
  desk.Run(R"(
    update DORUCOVANI set DATUMODESLANI = sysdate;
    update PRIHLASKA set UPDAT1 = date '2027-06-15' where UIDENT = 802;
    update PRIHLASKA set UPDAT1 = date '2027-06-14', UUDAT1 = date '2027-06-20' where UIDENT = 803;
    update PRIHLASKA set UPOZNDIST1 = 'přes internet' where UIDENT = 804)");
  ShownMessages said({ "Ne" });
  CHECK(desk.Invite("btnPDF", true) == 3);
  const std::string asked = said.Take();
  CHECK_MESSAGE(asked.find("termíny nezměnily: 2\n") != std::string::npos, asked);
  // The answer No keeps out the unchanged ones, and the three others are made after the four of
  // the first run. Had the answer been taken for the whole list, 803 would have got nothing.
  CHECK(desk.Deliveries("UIDENT") == "801 802 804 805 802 803 804");

  // Whose term is moved back has a last letter that names the other one. 801 had a substitute term, and gives it back.
  const auto sent = [&](const QString& day) {
    desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate where DATUMODESLANI is null");
    desk.SetNow(day + " 10:00:00");
  };
  sent("2026-12-23");
  desk.Run("update PRIHLASKA set UPDAT1 = date '2027-06-25', UNT1 = 'A' where UIDENT = 801");
  CHECK(desk.Invite("chbNT|btnPDF", true) == 1);
  sent("2026-12-24");
  // Both return to 14 June, the day of their very first letters. The comparison has to be made
  // with the last letter, which names 25 June for 801 and 15 June for 802; measured by the first
  // one nothing would seem to have changed.
  desk.Run("update PRIHLASKA set UPDAT1 = date '2027-06-14', UNT1 = 'N' where UIDENT in (801, 802)");
  CHECK(desk.Invite("btnPDF", true) == 2);
  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU").endsWith("801|POZVNT 801|POZV 802|POZV"));
  // Whose certificate does not count after all was not invited to that part.
  sent("2026-12-25");
  desk.Run("update FDOPARAM set TYP2 = 'P'; update PRIHLASKA set UZK1UZN = 'A', UPOZNDIST1 = null where UIDENT = 804");
  // 804 is the one whose invitation says something else now, since his first part is recognised
  // and he is called to the remaining one.
  CHECK(desk.Invite("btnPDF", true) == 1);
  sent("2026-12-26");
  // For 804 the recognition is withdrawn, and his last letter did not mention that part, so he is
  // invited anew. For 805 a part is added to the recognised ones, which takes something away from
  // his invitation and needs no new letter.
  desk.Run("update PRIHLASKA set UZK1UZN = decode(UIDENT, 804, 'N', 'A') where UIDENT in (804, 805)");
  CHECK(desk.Invite("btnPDF", true) == 1);
  // Whoever has heard that his admission was stopped is invited anew when it goes on.
  sent("2026-12-27");
  desk.Run(R"(
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT in (801, 802);
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KDY, DATUMODESLANI) values (801, 'USNENP', sysdate, sysdate))");
  sent("2026-12-28");
  // Both are resumed, but 801 is the one who was sent the resolution. 802 was merely marked and
  // has heard nothing, so his invitation has been valid throughout and is not repeated.
  desk.Run("update PRIHLASKA set UZASTAVENEPRIJRIZ = 'N' where UIDENT in (801, 802)");
  CHECK(desk.Invite("btnPDF", true) == 1);
  // Some faculties call each group to a day of its own.
  sent("2026-12-29");
  desk.Run("update PRIHLASKA set UKOM = '2' where UIDENT = 803");
  // A change of the committee alone says nothing new to the applicant. It does in the faculty set
  // next, where the group determines the day, and there the same data lead to a new letter.
  CHECK(desk.Invite("btnPDF", true) == 0);
  const QScopedValueRollback settings(SettingsForTests());
  SettingsForTests().FacultyCodeF = "90010";
  CHECK(desk.Invite("btnPDF", true) == 1);
}

TEST_CASE("an invitation that a deputy signs does not bear the picture of the dean's signature") {
  AdmissionDesk desk;
  QImage signature(60, 20, QImage::Format_RGB32);
  signature.fill(Qt::blue);
  QBuffer picture;
  signature.save(&picture, "PNG");
  Change(
      "insert into OBR4SEST (FAKULTA, TYP, JAZYK, DOD, OBRAZEK) values ('90010', 'PD', 'CZE', date '2000-01-01', :P)",
      { { "P", picture.data() } });
  // Makes the invitation of 801 anew and counts how often /Image occurs in its PDF. Earlier
  // letters are deleted so that a waiting one raises no question and the highest ID is that of
  // this run.
  const auto pictures = [&](const QString& signatory) {
    desk.Run("delete from DORUCOVANI");
    desk.Invite(signatory + "btnPDF");
    return StoredPdf(Value("select max(ID) from DORUCOVANI where UIDENT = 801").toInt(), "DOCYID").count("/Image");
  };
  const qsizetype ofDean = pictures({});
  // Other pictures may be in the letter, so the number itself is not fixed. Exactly one less
  // proves that the signature is gone and the rest has stayed.
  CHECK(pictures("ePodpisJmeno=Eva Malá|eFunkce=proděkanka|") == ofDean - 1);
}

TEST_CASE("who is invited with a list that has several languages of instruction is invited in his own") {
  AdmissionDesk desk;
  // All have both terms and no points, so that nobody is left out and the language is the single
  // difference: English for 801, Czech for the others. The list is made in one run, which has to
  // choose the wording per letter.
  desk.Run(R"(
    update PRIHLASKA set UVPR = '90', UVPRPREZKUM = 'X', USPIS = 'O', UZK1 = null, UZK = null, UPRIJAT = 'N',
                         UVYJAZYK = decode(UIDENT, 801, 'ENG', 'CZE'), UPDAT1 = date '2027-06-14',
                         UPMIS1 = (select min(KOD) from MISTN), UUDAT1 = date '2027-06-20', UUMIS1 = (select min(KOD) from MISTN)
     where UIDENT > 800)");
  desk.Show("UIDENT > 800");
  CHECK(desk.Invite("btnPDF", true) == 5);
  CHECK(desk.Letter("UIDENT = 801").contains("entrance exam"));
  CHECK(desk.Letter("UIDENT = 802").contains("Pozvánka"));
}

TEST_CASE("who has failed a part that is over is invited to no other one, only to a new term of the same") {
  AdmissionDesk desk;
  // The first part needs 20 points. 801 and 805 had it on 3 December with 19 and are out. 802 has
  // exactly 20. 803 also has 19, but a new term for that very part in June. 804 has it recognised
  // and needs no points. Three letters remain.
  desk.Run(R"(
    update FDOPARAM set TYP2 = 'U', MINB1 = 20, MINB2 = 10 where FID = 1;
    update PRIHLASKA set UVPR = '21', UVPRPREZKUM = 'X', USPIS = 'O', UPDAT1 = date '2026-12-03', UZK1 = 19, UZK2 = null,
                         UUDAT1 = date '2027-06-20', UUMIS1 = (select min(KOD) from MISTN) where UIDENT > 800;
    update PRIHLASKA set UZK1 = 20 where UIDENT = 802;
    update PRIHLASKA set UPDAT1 = date '2027-06-14', UPMIS1 = UUMIS1 where UIDENT = 803;
    update PRIHLASKA set UZK1 = null, UZK1UZN = 'A' where UIDENT = 804)");
  CHECK(desk.Invite("btnPDF", true) == 3);
  const std::string said = desk.Said.Take();
  CHECK_MESSAGE(said.find("801 - v předchozí části zkoušky nezískal dost bodů") != std::string::npos, said);
  CHECK(desk.Deliveries("UIDENT") == "802 803 804");
}

TEST_CASE("at the other schools whom last year's admission has refused on paper is not invited with this year's list") {
  AdmissionDesk desk;
  const OwnSettings settings;
  SettingsForTests().UniversityInstallation = "none";
  // The parameters speak of 2027, and 801 and 802 applied for 2026. Of the two just 801 has been
  // refused, with the result 30; 802 still waits with 90 and is invited together with the three of
  // this year.
  desk.Run(R"(
    update PARAMS set PAUCHSKR = '2027';
    update PRIHLASKA set UVPR = '30', UVPRPREZKUM = 'X', USPIS = 'O', UPDAT1 = date '2027-06-14' where UIDENT > 800;
    update PRIHLASKA set USKR = '2026' where UIDENT in (801, 802); update PRIHLASKA set UVPR = '90' where UIDENT = 802)");
  CHECK(desk.Invite("btnPDF", true) == 4);
  const std::string said = desk.Said.Take();
  CHECK_MESSAGE(said.find("801 - přihláška je z dřívějšího přijímacího řízení") != std::string::npos, said);
}

TEST_CASE(
    "nobody is decided by a result that was not computed or after his death, or invited to what is over for him") {
  AdmissionDesk desk;
  // Two reasons that lie outside the result itself: a mark that the result has to be computed
  // again, and the death of the person. What remains is the letter of 803.
  desk.Run(R"(
    update PRIHLASKA set UVPRPREPOCITAT = 'A' where UIDENT = 801; update OSOBA set OZEMREL = 'A' where OIDENT = 802)");
  CHECK(desk.Decide("btnPDF", true) == 1);
  const std::string decided = desk.Said.Take();
  for (const char* why : { "801 - výsledek přijímacího řízení neodpovídá bodům", "802 - osoba zemřela" })
    CHECK_MESSAGE(decided.find(why) != std::string::npos, decided);

  desk.Run(R"(
    update OSOBA set OZEMREL = null where OIDENT = 802;
    delete from DORUCOVANI; update PRIHLASKA set UPDAT1 = date '2027-06-14', UVPR = '90', UVPRPREZKUM = 'X' where UIDENT > 800;
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT = 801;
    update PRIHLASKA set UPDAT1 = date '2026-12-03' where UIDENT = 802;
    update PRIHLASKA set UVPR = '30' where UIDENT = 803;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (803, 'ROZH', 'N', sysdate))");
  // Four are left out for a reason of their own: stopped, term over, decided, and 804 with his
  // closed file. The last check on the deliveries shows that the decision of 803 stays and 805 is
  // invited.
  CHECK(desk.Invite("btnPDF", true) == 1);
  const std::string invited = desk.Said.Take();
  for (const char* why :
       { "801 - přijímací řízení je zastavené", "802 - termín zkoušky už uplynul", "803 - rozhodnutí" })
    CHECK_MESSAGE(invited.find(why) != std::string::npos, invited);
  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU") == "803|ROZH 805|POZV");

  desk.Run(R"(
    delete from DORUCOVANI where TYPSOUBORU = 'POZV';
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 805, 'U', 'S'))");
  // An approved request holds the invitation back. For a waiver (U) there is nothing to invite to.
  // For a substitute term (N) the regular term in the application is no longer his, and the letter
  // is made once UNT1 says that the term is the substitute one.
  CHECK(desk.Invite("btnPDF", true) == 0);
  CHECK(desk.Said.Take().find("805 - přijímací zkouška byla prominuta") != std::string::npos);
  desk.Run("update UZADOSTI set TYP = 'N'");
  CHECK(desk.Invite("btnPDF", true) == 0);
  CHECK(desk.Said.Take().find("805 - má povolený náhradní termín") != std::string::npos);
  desk.Run("update PRIHLASKA set UNT1 = 'A' where UIDENT = 805");
  CHECK(desk.Invite("btnPDF", true) == 1);
}

TEST_CASE("nobody is refused by a limit that has changed, or for an examination that is still ahead") {
  // A field whose sole part is a test of Czech, and an applicant with the citizenship 203 who does
  // not take it. There is no examination for him to miss, so his 90 cannot mean that he did not
  // come.
  static const char* const kOnlyForForeigners =
      "update FDOPARAM set UCHAZKOUS = 'Čeština*', TYP1 = 'J'; update OSOBA set OOBC = '203' where OIDENT = 801;"
      "update PRIHLASKA set UVPR = '90', UZK1 = null, UPDAT1 = null where UIDENT = 801";
  // Each case holds the change, a piece of the expected reason and the number of letters. An
  // example: 41 and 15 points make 56. With the result 30 and no limit the refusal is made; with
  // MINPRIJAT = 40 the 56 would be enough, so the result no longer fits the points and the letter
  // is withheld.
  const std::tuple<const char*, const char*, int> cases[] = {
    { "update PRIHLASKA set UVPR = '30', UPRIJAT = 'N', UZK2 = 15 where UIDENT = 801", "", 1 },
    { "update FDOPARAM set MINPRIJAT = 40; update PRIHLASKA set UVPR = '30', UPRIJAT = 'N', UZK2 = 15 where UIDENT = 801",
      "neodpovídá bodům", 0 },
    { "update PRIHLASKA set UVPR = '90' where UIDENT = 801; update PRIHLASKA set UZK1 = null", "teprve čeká", 0 },
    { "update PRIHLASKA set UVPR = '21', UUDAT1 = date '2027-06-20' where UIDENT = 801", "teprve čeká", 0 },
    { "update PRIHLASKA set UVPR = '21', UUDAT1 = date '2026-12-10' where UIDENT = 801", "", 1 },
    { "update FDOPARAM set TYP2 = 'J'; update OSOBA set OOBC = '203';"  // the test of Czech is ahead, but not for him
      "update PRIHLASKA set UVPR = '30', UPRIJAT = 'N', UZK2 = null, UUDAT1 = date '2027-06-20' where UIDENT = 801",
      "", 1 },
    { "update PRIHLASKA set UVPR = '90', UZK1 = null, UZK2 = null, UPDAT1 = date '2027-01-20', UNT1 = 'A',"
      " UUDAT1 = date '2026-12-10' where UIDENT = 801",
      "teprve čeká", 0 },  // he missed the interview, and is called to a substitute term of the other part
    // The first round has two tests. His points of one are too few for both, and the other is ahead; or he was excused.
    { "update FDOPARAM set UZK1JE1K = 'A', UZK2JE1K = 'A', MINBODY1KOLO = 45;"
      "update PRIHLASKA set UVPR = '20', UUDAT1 = date '2027-06-20' where UIDENT = 801",
      "teprve čeká", 0 },
    { "update FDOPARAM set UZK1JE1K = 'A', UZK2JE1K = 'A', MINBODY1KOLO = 45;"
      "update PRIHLASKA set UVPR = '20', UUDAT1 = date '2026-12-10' where UIDENT = 801;"
      "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 801, 'N', 'S')",
      "povolený náhradní termín", 0 },
    { "update FDOPARAM set UZK1JE1K = 'A', UZK2JE1K = 'A', MINBODY1KOLO = 45;"
      "update PRIHLASKA set UVPR = '20', UUDAT1 = date '2026-12-10' where UIDENT = 801",
      "", 1 },
    { "update FDOPARAM set PERCENTIL = 'A';"
      "update PRIHLASKA set UVPR = '90', UZK1 = null, UBODY1 = 31, UPDAT1 = date '2026-12-03' where UIDENT = 801",
      "ještě ne percentil", 0 },
    { "update PRIHLASKA set UPODKLADYPREPOCITAT = 'A' where UIDENT = 801", "přepočítejte \"Dodal podklady\"", 0 },
    { "update PRIHLASKA set UVPR = '90', UPDAT1 = null, UZK1 = null, UDPRIHL = date '2026-11-02' where UIDENT = 801",
      "teprve čeká", 0 },
    { "update PRIHLASKA set UVPR = '90', UPDAT1 = null, UZK1 = null, UDPRIHL = date '2025-11-02' where UIDENT = 801",
      "nedostal termín", 0 },  // the others of his field did
    { "update PRIHLASKA set UPDAT1 = null, UZK1 = null, UZK2 = null, UVPR = '90', UDPRIHL = date '2025-11-02'",
      "nedostal termín", 0 },  // nor did they: the examination of his field comes later than those of others
    { "update PRIHLASKA set UZK2 = null, UUDAT1 = null; update PRIHLASKA set UVPR = '21' where UIDENT = 801",
      "nedostal termín", 0 },  // the interviews will have their terms after the written test
    { "update PRIHLASKA set UUDAT1 = date '2026-12-10' where UIDENT = 805;"
      "update PRIHLASKA set UVPR = '21' where UIDENT = 801",
      "nedostal termín", 0 },  // the others have had theirs, and he was passed over
    { "update PRIHLASKA set UVPR = '21' where UIDENT = 801", "", 1 },  // nobody's term is kept here
    { "update PARAMS set PAUCHD90 = date '2027-06-30'; update FDOPARAM set UZK1SCIO = 'MAT';"
      "update PRIHLASKA set UVPR = '21', UPDAT1 = null, UUDAT1 = null where UIDENT = 801",
      "teprve čeká", 0 },  // he has the points of a national test, and the interviews have no terms yet
    { "update PARAMS set PAUCHD90 = null; update FDOPARAM set UZK1SCIO = 'MAT', UZK2SCIO = 'OSP';"
      "update PRIHLASKA set UVPR = '21', UPDAT1 = null, UUDAT1 = null where UIDENT = 801",
      "", 1 },  // he took one of two national tests, and the faculty examines nobody itself
    { "update PRIHLASKA set UUDAT1 = date '2026-12-10' where UIDENT = 805;"
      "update PRIHLASKA set UVPR = '21', UPDAT1 = null, UUDAT1 = null, UZK1UZN = 'A' where UIDENT = 801",
      "nedostal termín", 0 },  // his recognised part says nothing of the other
    { "update PRIHLASKA set UVPR = '40', UPDAT1 = null, UUDAT1 = null, UZK1 = null, UZK2 = null, UZK = null;"
      "update PRIHLASKA set UVPR = '90', UDPRIHL = date '2025-11-02' where UIDENT = 801",
      "v oboru nekonala", 0 },  // the dean had waived it for those who applied before him
    { "update PRIHLASKA set UVPR = '90', UPDAT1 = date '2026-12-03', UZK1 = null where UIDENT = 801;"
      "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 801, 'U', 'S')",
      "byla prominuta", 0 },
    // The field has no examination, and he came after the others had been admitted; or his documents have not come.
    { "update FDOPARAM set UCHAZKOUS = null;"
      "update PRIHLASKA set UVPR = '90', UZK1 = null, UPDAT1 = null where UIDENT = 801",
      "zadejte výsledek", 0 },
    { "update FDOPARAM set UCHAZKOUS = 'PRU*', TYP1 = 'A';"  // the average alone decides, and nobody has entered his
      "update PRIHLASKA set UVPR = '90', UZK1 = null, UPDAT1 = null where UIDENT = 801",
      "zadejte výsledek", 0 },
    { kOnlyForForeigners, "zadejte výsledek", 0 },
    { "update FDOPARAM set UCHAZKOUS = null; update PARAMS set PAUCHDPODKLADY = date '2026-12-10';"
      "update PRIHLASKA set UVPR = '90', UVZDELANI = 'N', UZK1 = null, UPDAT1 = null where UIDENT = 801",
      "", 1 },
    { "update FDOPARAM set UCHAZKOUS = null;"
      "update PARAMS set PAUCHDPODKLADY = date '2026-12-10', PAUCHSKR = '2028';"
      "update PRIHLASKA set UVPR = '90', UVZDELANI = 'N', UZK1 = null, UPDAT1 = null, UDRUH = 'P' where UIDENT = 801",
      "zadejte výsledek", 0 },  // nor has anybody considered who applied for a course, and the next admission is open
    { "update FDOPARAM set UCHAZKOUS = null; update PARAMS set PAUCHDPODKLADY = date '2026-12-10';"
      "update PRIHLASKA set UVPR = '90', UVZDELANI = 'N', UZK1 = null, UPDAT1 = null, UBEH = '2',"
      " UDPRIHL = date '2026-12-12' where UIDENT = 801",
      "zadejte výsledek", 0 },  // and he in the second round
    // The first part is the average of the secondary school.
    { "update FDOPARAM set TYP1 = 'A', UZK1JE1K = 'A';"
      "update PRIHLASKA set UVPR = '21', UUDAT1 = date '2026-12-10' where UIDENT = 801;"
      "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 801, 'U', 'S')",
      "byla prominuta", 0 },
    { "update FDOPARAM set TYP1 = 'A', UZK1JE1K = 'A';"
      "update PRIHLASKA set UVPR = '21', UUDAT1 = date '2026-12-10' where UIDENT = 801;"
      "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 801, 'U', 'X')",
      "o upuštění od přijímací zkoušky ještě není rozhodnuto", 0 },
    { "update FDOPARAM set TYP1 = 'A', UZK1JE1K = 'A'; update PARAMS set PAUCHD90 = date '2027-06-30';"
      "update PRIHLASKA set UVPR = '21', UPDAT1 = null, UUDAT1 = null where UIDENT = 801",
      "teprve čeká", 0 },
  };
  for (const auto& [change, why, letters] : cases) {
    AdmissionDesk desk;
    // Without points of anybody for the interview the run would ask whether they were forgotten
    // and make nothing. One entry in the field rules that out, so each case is decided by its own
    // change.
    desk.Run("update PRIHLASKA set UZK2 = 10 where UIDENT = 805");  // the points of the interview are there
    desk.Run(change);
    desk.Show("UIDENT = 801");
    const int made = desk.Decide("btnPDF", true);
    const std::string said = desk.Said.Take();
    const std::string outcome = change + (": " + said);
    // An empty reason is found in any text, so for the cases with a letter the number alone
    // decides. The change is put in front of the message, as otherwise a failure would not tell
    // which case it was.
    CHECK_MESSAGE((made == letters && said.find(why) != std::string::npos), outcome);
  }
  {
    AdmissionDesk office;
    office.Run(kOnlyForForeigners);
    QueryRows czech = Rows("select * from PRIHLASKA where UIDENT = 801");
    // For this applicant the computation has no result of its own to offer. The one that was
    // entered, 10, must be returned as it is and not turned into that of an absent person.
    CHECK(ResultIfGiven(czech, "10") == "10");
  }
  AdmissionDesk desk;
  SettingsForTests().NoCompletenessFaculty = "90010";  // counts what he has without the interview
  // The interview is on 20 June 2027. Even where a result is computed from what there is without
  // it, a refusal has to wait for that day.
  desk.Run("update PRIHLASKA set UVPR = '30', UZK1 = 25, UZK2 = null, UUDAT1 = date '2027-06-20' where UIDENT = 801");
  desk.Show("UIDENT = 801");
  CHECK(desk.Decide("btnPDF", true) == 0);
  CHECK(desk.Said.Take().find("teprve čeká") != std::string::npos);

  SettingsForTests().NoCompletenessFaculty = {};
  SettingsForTests().SevenPartFaculty = "90010";  // hears only who has enough points without the interview
  desk.Run(
      "update FDOPARAM set TYP1 = 'P', TYP2 = 'U', MINBODY1KOLO = 30; update PRIHLASKA set UZK8 = 25 where UIDENT = 801");
  // To be called to the interview he would need 30 points, and the first part gave him 25. He will
  // not be called, so the day ahead does not hold his refusal. The 25 in UZK8 must not be added,
  // or he would seem to have 50.
  CHECK_MESSAGE(desk.Decide("btnPDF", true) == 1, desk.Said.Take());

  SettingsForTests().SevenPartFaculty = {};
  SettingsForTests().TalentFaculty = "90010";  // whoever has failed the talent examination gets no further term
  desk.Run(R"(
    delete from DORUCOVANI where UIDENT = 801;
    update FDOPARAM set MINBODY1KOLO = null, MINTALENT = 50;
    update PRIHLASKA set UVPR = '20', UZK8 = null, UUDAT1 = null where UIDENT = 801;
    update PRIHLASKA set UZK2 = 10, UUDAT1 = date '2026-12-10' where UIDENT = 805)");
  // The others of the field have had their interview and he has no term for one, which elsewhere
  // would hold the letter as an oversight. Here he has failed the examination that comes before
  // it, with 41 of the 50 points required, and the refusal is made.
  CHECK_MESSAGE(desk.Decide("btnPDF", true) == 1, desk.Said.Take());
}

TEST_CASE("a request for a substitute term of a part that two fields have in common also holds the other refusal") {
  // An empty Why means that the refusal of 803 is made, otherwise it is held with this reason. The
  // changes concern 813, the other application of the same person, which shares one part of its
  // examination with 803.
  const struct {
    const char *Change, *Why;
  } cases[] = {
    { "update PRIHLASKA set UPOZN = 'x' where UIDENT = 803", "" },
    { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 813, 'N', 'S')",
      "813 má povolený náhradní termín" },
    { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 813, 'N', 'X')", "813 ještě není rozhodnuto" },
    { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 813, 'N', 'Z')", "" },
    { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 813, 'N', 'S');"
      "update FDOPARAM set UZKCAST2 = null where FID = 2",
      "" },  // about an interview of that field alone
    { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 813, 'N', 'S');"
      "update PRIHLASKA set UNT3 = 'A', UUDAT1 = date '2027-01-10' where UIDENT = 813",
      "teprve čeká" },
    { "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 813, 'N', 'S');"
      "update PRIHLASKA set UNT3 = 'A', UUDAT1 = date '2026-12-10' where UIDENT = 813",
      "" },  // he missed that, too
    { "update PRIHLASKA set UZK2 = 30 where UIDENT = 813", "skládal v přihlášce 813" },
    { "insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, BODY) values (813, '2027', '2', 0, 30)",
      "skládal v přihlášce 813" },
    { "insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, BODY)"
      " values (813, '2027', '2', 0, null), (813, '2027', '2', 1, 12), (813, '2027', '2', 2, 18)",
      "skládal v přihlášce 813" },
    { "update PRIHLASKA set UZK2 = 30, UZK2UZN = 'A' where UIDENT = 813", "" },
    { "update PRIHLASKA set UZK2 = 30, USPIS = 'U' where UIDENT = 813;"
      "update PRIHLASKA set UDPRIHL = date '2026-11-02' where UIDENT = 803;"
      "insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI) values (91, 813, 'ROZH', date '2026-12-15')",
      "skládal v přihlášce 813" },  // also after the decision on it, when its file was closed
    { "update PRIHLASKA set UZK2 = 30 where UIDENT = 813;"
      "update PRIHLASKA set UDPRIHL = date '2026-12-16' where UIDENT = 803;"
      "insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI) values (91, 813, 'ROZH', date '2026-12-15')",
      "" },  // he applied again, and missed the examination
  };
  for (const auto& [change, why] : cases) {
    AdmissionDesk desk;
    const QScopedValueRollback coded(ExamPartsAreCoded, true);
    // The shared part is the first one in field 1 and the second one in field 2. It can be
    // recognised by its code alone, not by its position, which is why the test switches the codes
    // on. 813 belongs to the same person through UOIDENT.
    desk.Run(R"(
      insert into UZKCASTI (KOD, NAZEV, ZKRATKA, TYP, SPOLECNA) values ('SPOL', 'Chemie', 'Che', 'P', 'A');
      update FDOPARAM set UZKCAST1 = 'SPOL' where FID = 1;
      update FDOPARAM set UZKCAST2 = 'SPOL', TERM2 = 3 where FID = 2;
      update PRIHLASKA set UNT1 = 'N' where UIDENT = 803;
      insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, USKR, UVPR)
      values (813, 803, '90010', 'O', 2, 'N', '2027', '90'))");
    desk.Run(change);
    desk.Show("UIDENT = 803");
    const int made = desk.Decide("btnPDF", true);
    const std::string said = desk.Said.Take(), outcome = change + (": " + said);
    // Points or an approved request found with 813 must keep 803 from being told that he did not
    // come. As above, the empty reason is contained in every message, so there the number decides.
    CHECK_MESSAGE((made == (*why ? 0 : 1) && said.find(why) != std::string::npos), outcome);
  }
}

TEST_CASE("what speaks against a decision or an invitation keeps one that is made from leaving, too") {
  const struct {
    bool Invitation;
    // The clock for the check of the finished letter. Most cases use the day after the letter was
    // made; the last two set it to the day after the examination and to the day itself, which is
    // still in time.
    const char *Change, *Why, *Today = "2026-12-22 10:00:00";
  } cases[] = {
    { false, "update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A'", "přijímací řízení je zastavené" },
    { false, "update PRIHLASKA set UPDAT1 = date '2027-01-20'", "zkouška uchazeče teprve čeká" },
    { false, "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 803, 'U', 'S')", "byla prominuta" },
    { false, "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 803, 'U', 'X')",
      "o jeho žádosti o upuštění od přijímací zkoušky ještě není rozhodnuto" },
    { false, "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 803, 'U', 'Z')", "" },
    { false,
      "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, PREZKUM, VYSLEDEKPR) values (81, 803, 'U', 'Z', 'A', 'S')",
      "byla prominuta" },  // on appeal
    { false,
      "update PRIHLASKA set UNT1 = 'N'; insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 803, 'N', 'S')",
      "má povolený náhradní termín" },
    { false,
      "update PRIHLASKA set UNT1 = 'N'; insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 803, 'N', 'X')",
      "o jeho žádosti o náhradní termín přijímací zkoušky ještě není rozhodnuto" },
    { false, "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (81, 803, 'N', 'S')",
      "" },  // he missed that, too
    { true, "update PRIHLASKA set UVPR = '40'", "přijat bez přijímací zkoušky" },
    { true, "update PRIHLASKA set UVPR = '21', UNELZEPR = 'A'", "nesplnil podmínku přijetí" },
    { true, "update PRIHLASKA set UPOZN = 'x'", "termín zkoušky už uplynul", "2027-06-15 10:00:00" },
    { true, "update PRIHLASKA set UPOZN = 'x'", "", "2027-06-14 10:00:00" },
  };
  for (const auto& [invitation, change, why, today] : cases) {
    INFO(change);
    AdmissionDesk desk;
    if (invitation) desk.Run("update PRIHLASKA set UPDAT1 = date '2027-06-14' where UIDENT = 803");
    desk.Show("UIDENT = 803");
    const auto make = [&] { return invitation ? desk.Invite("btnPDF") : desk.Decide("btnPDF"); };
    // The order matters: the letter is made and found free to leave, and just then the change is
    // applied. So an obstacle found afterwards can come from nothing but the change.
    REQUIRE(make() == 1);
    const int letter = desk.Deliveries("ID").toInt();
    CHECK(ObstacleToDispatch(letter) == "");
    desk.Run(change);
    desk.SetNow(today);
    const QString obstacle = ObstacleToDispatch(letter);
    CHECK_MESSAGE((*why ? obstacle.contains(why) : obstacle.isEmpty()), obstacle);
    // The finished letter is removed so that the second attempt starts afresh. It must fail with
    // the same words as the dispatch did, or succeed where there was no obstacle: both have to
    // follow the same rules.
    desk.Run("delete from DORUCOVANI");
    desk.Said.Take();
    CHECK(make() == (*why ? 0 : 1));
    CHECK(desk.Said.Take().find(why) != std::string::npos);
  }
}

TEST_CASE(
    "a doctoral decision does not leave once its supervisor is another, where the faculty wants him to be named") {
  const std::tuple<bool, const char*, const char*> cases[] = {
    { true, "btnPDF", "" },
    { false, "btnPDF", "" },
    { true, "rgJakeRozh=1|btnPDF", ", UVPR = '30', UDOPLNOVACI = 'A', UVPRDOPLNOVACI = 'A'" },
    { true, "rgJakeRozh=2|btnPDF", ", UVPR = '30', UPREZKUM = 'A', UVPRPREZKUM = 'D'" },
  };
  for (const auto& [named, decision, result] : cases) {
    INFO(decision);
    AdmissionDesk desk;
    // One update serves the three kinds of decision. The days for all three are set, and the piece
    // added from the case gives the results that make the wanted kind possible. With an empty
    // piece it is the first decision.
    desk.Run(R"(
      update PARAMS set PAUCHPGSUCIT = ')" +
             QString(named ? "A" : "N") + R"(';
      update PRIHLASKA set UDRUH = 'D', UUCIT = '00013', UDROZH = date '2026-12-01',
                           UDVPRDOPLNOVACI = date '2026-12-16', UDVPRPREZKUM = date '2026-12-16')" +
             result + " where UIDENT = 801");
    LoadFacultyParams();
    desk.Show("UIDENT = 801");
    REQUIRE_MESSAGE(desk.Decide(decision) == 1, desk.Said.Take());
    CHECK(desk.Letter("UIDENT = 801").toLower().contains("školitel:") == named);
    const int letter = Value("select max(ID) from DORUCOVANI where UIDENT = 801").toInt();
    CHECK(ObstacleToDispatch(letter) == "");
    desk.SetNow("2026-12-22 10:00:00");
    desk.Run("update PRIHLASKA set UUCIT = '00021' where UIDENT = 801");
    // The supervisor is another one now. A letter that names him is out of date and has to be
    // held; one that does not name him is as true as before and must be allowed to leave.
    CHECK(ObstacleToDispatch(letter).contains("školitel") == named);
  }
}

TEST_CASE("a decision that waits for its dispatch does not leave once its day, limits, points or places are others") {
  // Pairs of a change and the expected obstacle, empty if there is none. The letter refuses with
  // 41 and 15 points, 56 in all, on the 35th place and under a limit of 70. With 50 he would pass,
  // which contradicts the result. With 65 he is refused still, but the letter names the wrong
  // limit. With 42 and 14 the sum is the same and the parts are not.
  const std::tuple<const char*, const char*> cases[] = {
    { "update PRIHLASKA set UPORADI = 36 where UIDENT = 802; update DORUCOVANI set CJ = 'B'", "" },
    { "update FDOPARAM set MINPRIJAT = 50", "neodpovídá bodům" },
    { "update FDOPARAM set MINPRIJAT = 65", "body, pořadí nebo limity" },  // he is refused all the same
    { "update PRIHLASKA set UPORADI = 36 where UIDENT = 801", "body, pořadí nebo limity" },
    { "update PRIHLASKA set UZK1 = 42, UZK2 = 14 where UIDENT = 801", "body, pořadí nebo limity" },
    { "update FDOPARAM set MINPRIJAT = 65; update PARAMS set PAUCHSKR = '2028'", "" },  // the next year's
    { "update PRIHLASKA set UDROZH = date '2026-12-18' where UIDENT = 801", "datum rozhodnutí se" },
  };
  for (const auto& [change, obstacle] : cases) {
    INFO(change);
    AdmissionDesk desk;
    desk.Run(R"(
      update PARAMS set PAUCHPORADI = 'A'; update FDOPARAM set MINPRIJAT = 70, PRIJUCHBODY = 'T';
      update PRIHLASKA set UVPR = '30', UPRIJAT = 'N', UZK2 = 15, UZK = 56, UPORADI = 35 where UIDENT = 801)");
    LoadFacultyParams();
    desk.Show("UIDENT = 801");
    // The letter has to name the place, or a change of the place could not make it untrue. The
    // order and the limit are set before this point and loaded, since the wording depends on them.
    REQUIRE(desk.Decide("btnPDF") == 1);
    CHECK(desk.Letter("UIDENT = 801").contains("umístil se na 35. místě"));
    const int letter = Value("select max(ID) from DORUCOVANI where UIDENT = 801").toInt();
    CHECK(ObstacleToDispatch(letter) == "");
    desk.Run(change);
    LoadFacultyParams();
    const std::string why = ObstacleToDispatch(letter).toStdString();
    CHECK_MESSAGE((*obstacle ? why.find(obstacle) != std::string::npos : why.empty()), why);
    // What follows concerns letters that are out of date because of the figures in them. Cases
    // without an obstacle, or with one about the result or the day, end here.
    if (!why.starts_with("Písemnost už neodpovídá skutečnosti: body")) continue;
    {
      const QScopedValueRollback settings(SettingsForTests());
      SettingsForTests().UniversityInstallation = "1";
      // At this school the letters contain neither points nor limits nor a place, so a change of
      // these cannot make them untrue, and that obstacle must not be raised.
      SettingsForTests().InstallationB = InstallationCode;  // whose letters name none of them
      CHECK(!ObstacleToDispatch(letter).contains("limity"));
    }
    // Another file in its place, corrected elsewhere, names what it names.
    const WorkFile corrected("corrected.pdf");
    SaveFile(corrected.Path, StoredPdf(letter, "DOCYID"));
    QueryRows application = Rows("select * from NUCHA where UIDENT = 801");
    desk.SetNow("2026-12-22 10:00:00");
    // The same row is kept and gets another file. With it the figures to compare with are those of
    // today, as the person who corrected the letter had them in view, so the obstacle is gone.
    REQUIRE(
        SaveDeliveryRecord({ .Prefix = 'U', .PersonRow = &application, .DocType = "ROZH", .PdfFile = corrected.Path })
            .RowId == letter);
    CHECK(ObstacleToDispatch(letter) == "");
  }
}

TEST_CASE(
    "who deletes a decision on admission learns that its day stays in the application, and the day alone decides") {
  TestHouse house(kApplications + R"(;
    delete from DORUCOVANI;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU) values (1, 801, 'ROZH');
    update PRIHLASKA set UDROZH = date '2026-12-15', UVPR = '91' where UIDENT = 801)");
  ApplicantWindow window({ "Ano" });
  QueryRows letter = Rows("select * from DORUCOVANI");
  CHECK(DeleteDeliveryDocument(letter, nullptr));
  // Deleting the letter does not take back the decision. The message gives the day that stays in
  // the application, because that day and not the letter carries the result.
  CHECK(window.Said.Take().c_str() == doctest::Contains("zůstává datum rozhodnutí 15.12.2026"));
  // Clearing the day through the application's own editing, not by SQL, lets the result be
  // computed again: 91, refused as absent, goes back to 90, not yet decided.
  ChangeApplication(801, [](Dataset& application) { application["UDROZH"].Clear(); });
  CHECK(house.Value("select UVPR from PRIHLASKA where UIDENT = 801") == "90");
}

TEST_CASE("a decision of the supplementary procedure leaves with the day that its application has") {
  AdmissionDesk desk;
  desk.Run(R"(
    update PRIHLASKA set UVPR = '30', UDROZH = date '2026-12-01', UDOPLNOVACI = 'A', UVPRDOPLNOVACI = 'A',
                         UDVPRDOPLNOVACI = date '2026-12-16' where UIDENT = 801)");
  desk.Show("UIDENT = 801");
  REQUIRE_MESSAGE(desk.Decide("rgJakeRozh=1|btnPDF") == 1, desk.Said.Take());
  const int letter = Value("select max(ID) from DORUCOVANI where TYPSOUBORU = 'ROZHD'").toInt();
  CHECK(ObstacleToDispatch(letter) == "");
  // The letter bears 16 December and the application now says the 18th. The day compared here is
  // that of the supplementary procedure; the first decision has its own in UDROZH, which has not
  // changed.
  desk.Run("update PRIHLASKA set UDVPRDOPLNOVACI = date '2026-12-18' where UIDENT = 801");
  CHECK(ObstacleToDispatch(letter).contains("datum rozhodnutí se od té doby změnilo"));
  // The same application is taken out of the supplementary procedure and given an appeal with a
  // day of its own. The check has to choose the column by the kind of the letter.
  desk.Run(R"(
    update PRIHLASKA set UVPRDOPLNOVACI = 'X', UDVPRDOPLNOVACI = null, UPREZKUM = 'A', UVPRPREZKUM = 'D',
                         UDVPRPREZKUM = date '2026-12-16' where UIDENT = 801)");
  REQUIRE_MESSAGE(desk.Decide("rgJakeRozh=2|btnPDF") == 1, desk.Said.Take());
  const int onAppeal = Value("select max(ID) from DORUCOVANI where TYPSOUBORU = 'ROZH2'").toInt();
  CHECK(ObstacleToDispatch(onAppeal) == "");
  desk.Run("update PRIHLASKA set UDVPRPREZKUM = date '2026-12-18' where UIDENT = 801");
  CHECK(ObstacleToDispatch(onAppeal).contains("datum rozhodnutí se od té doby změnilo"));
  const WorkFile byHand("rozhodnutí.pdf");  // of that day
  SaveFile(byHand.Path, PdfSaying("jinak"));
  QueryRows application = Rows("select * from NUCHA where UIDENT = 801");
  // A file made by hand replaces the one in the row. Whoever supplies it vouches for the day of
  // today's data, so the change from the 16th to the 18th is no longer an obstacle.
  REQUIRE(SaveDeliveryRecord({ .Prefix = 'U', .PersonRow = &application, .DocType = "ROZH2", .PdfFile = byHand.Path })
              .RowId == onAppeal);
  CHECK(ObstacleToDispatch(onAppeal) == "");
}

TEST_CASE("nobody is called to bring documents for a decision that he has, or after their last day") {
  AdmissionDesk desk;
  desk.Run("update PRIHLASKA set UBEH = '1'");
  desk.Show("UIDENT in (801, 802)");
  // 801 gets a decision and 802, who owes documents, an invitation to enrol. The second is kept to
  // the end of the test for the check of its last day.
  REQUIRE(desk.Decide("rgBezPodkladu=1|btnPDF", true) == 2);
  const int invitation = Value("select ID from DORUCOVANI where TYPSOUBORU = 'POZVZAP'").toInt();
  CHECK(ObstacleToDispatch(invitation) == "");

  desk.Run(R"(
    update DORUCOVANI set DATUMODESLANI = sysdate where UIDENT = 801;
    update PRIHLASKA set UPODKLADY = 'N', UPRIJAT = 'N' where UIDENT = 801)");  // one of them was rejected later
  desk.Show("UIDENT = 801");
  desk.Said.Take();
  // 801 was admitted by a letter that has left, and a document was rejected afterwards. An
  // invitation asking for documents so that he can be decided about would contradict it.
  CHECK(desk.Decide("rgBezPodkladu=1|btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("801 - rozhodnutí o přijetí už bylo odesláno"));
  // Turns the sent decision into one on an appeal, which has no mark of admission or refusal. That
  // it admits has to be read from the result of the appeal, D, and it must hold the invitation
  // just like the first one.
  desk.Run(R"(
    update DORUCOVANI set TYPSOUBORU = 'ROZH2', KLADNEROZH = null where UIDENT = 801;
    update PRIHLASKA set UVPR = '30', UPREZKUM = 'A', UVPRPREZKUM = 'D' where UIDENT = 801)");
  CHECK(desk.Decide("rgJakeRozh=2|rgBezPodkladu=1|btnPDF", true) == 0);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("801 - rozhodnutí o přijetí už bylo odesláno"));
  desk.SetNow("2027-10-01 10:00:00");
  // The invitation asks for documents until 30 September 2027. It was free to leave in December,
  // but on 1 October it would ask for what can no longer be done.
  CHECK(ObstacleToDispatch(invitation).contains("lhůta pro doložení podkladů už uplynula"));
}

TEST_CASE("a late decision names neither documents nor examinations of the next admission") {
  AdmissionDesk desk;
  // The parameters and the field already belong to 2028, while the application is one of 2027: the
  // compulsory attachments may be other ones, and the first part has been renamed. A letter that
  // took them from there would name things he was not asked for.
  desk.Run(R"(
    delete from FDOP2PRILOHY; insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (1, 'DSS', '1');
    insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (1, 'PRIHL', '1');
    update PRIHLASKA set UPODKLADY = 'N', UPRIJAT = 'N', UZK2 = 15 where UIDENT = 801;
    update FDOPARAM set UZK1NAZ = 'Dějepis';
    update PARAMS set PAUCHSKR = '2028', PAUCHDPODKLADY = date '2028-09-30', PAUCHDTISKROZH = date '2027-10-05')");
  LoadFacultyParams();
  desk.SetNow("2027-10-05 10:00:00");
  desk.Show("UIDENT = 801");
  CHECK(desk.Decide("rgBezPodkladu=0|btnPDF", true) == 0);  // nobody knows what he lacked
  CHECK(desk.Said.Take().c_str() == doctest::Contains("napište do poznámky k podkladům"));
  // A rejected attachment of his own year is a fact about him, not about the present settings of
  // the field. It gives the missing reason, and the letter is made.
  desk.Run(
      "insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) values (901, 801, '2027', 'DSS', 'Z')");
  CHECK(desk.Decide("rgBezPodkladu=0|btnPDF", true) == 1);
  const QString letter = desk.Letter("UIDENT = 801");
  CHECK((letter.contains("nepředložil doklad o středním vzdělání.") && !letter.contains("nepředložil přihlášku")));
  // The sum of 41 points stays true and may be stated. The new name of the first part may not,
  // since he was examined under another one.
  CHECK((letter.contains("získal z přijímací zkoušky 41 bod") && !letter.contains("Dějepis")));
}

TEST_CASE("who has withdrawn gets no decision that he did not come") {
  AdmissionDesk desk;
  desk.Run("update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT = 803");
  // A list and a single application go through different messages in other tests. Here both have
  // to refuse the letter and give the same reason.
  for (const bool bulk : { true, false }) {
    desk.Show("UIDENT = 803");
    CHECK(desk.Decide("btnPDF", bulk) == 0);
    CHECK(desk.Said.Take().c_str() == doctest::Contains("803 - přijímací řízení je zastavené"));
  }
  // The result is still 90 and no day is stored. A letter saying that he did not come would have
  // turned it into 91.
  CHECK(desk.Decided().contains("90| "));
}

TEST_CASE(
    "who got a resolution that stops his admission is neither invited, called nor refused, also where nobody marked it") {
  AdmissionDesk desk;
  // Of the resolutions one was cancelled, one procedure resumed, and one fee paid after all.
  desk.Run(R"(
    update PRIHLASKA set UVPR = '90', UPLATBA = 'N', UVPRPREZKUM = 'X', USPIS = 'O', UPDAT1 = date '2026-12-03', UNT1 = 'N', UZK1 = null, UZK = null,
                         UPRIJAT = 'N' where UIDENT > 800;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI, STORNO)
    select UIDENT, decode(UIDENT, 805, 'USNENP', 'USNEZP'), date '2026-12-01', decode(UIDENT, 802, 'A', 'N')
      from PRIHLASKA where UIDENT in (801, 802, 804, 805);
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT = 804; update PRIHLASKA set UZASTAVENEPRIJRIZ = 'N' where UIDENT = 804;
    update PRIHLASKA set UPLATBA = 'A' where UIDENT = 805;
    insert into PRIHLASKA (UIDENT, UFAK, UFID, USKR, UBEH, UPDAT1, UPMIS1, UZK1)
    select 700 + rownum, UFAK, UFID, USKR, UBEH, UPDAT1, UPMIS1, 5
      from (select distinct UFAK, UFID, USKR, UBEH, UPDAT1, UPMIS1 from PRIHLASKA where UIDENT > 800))");
  // 802 to 805: cancelled, none, resumed, paid after all. Others have come to the examination.
  CHECK(desk.Decide("btnPDF", true) == 4);
  CHECK(desk.Said.Take().c_str() ==
        doctest::Contains("801 - usnesení o zastavení přijímacího řízení bylo odesláno 01.12.2026"));
  // The decisions have to go before the invitations can be tried: they would be an obstacle of
  // their own. The result and the day are reset with them, and the examination is moved into the
  // future.
  desk.Run(
      "delete from DORUCOVANI where TYPSOUBORU = 'ROZH'; update PRIHLASKA set UVPR = '90', UDROZH = null, UPDAT1 = date '2027-06-14' where UIDENT > 800");
  CHECK(desk.Invite("btnPDF", true) == 4);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("801 - usnesení o zastavení"));
  // Another kind of letter, the call, keeps to the same rule: four are made, and the resolution is
  // given as the reason for the fifth.
  CHECK(desk.Make({ "VYZVOV" }, "mmoVYZVOVCZ=podpis|chkHromadne|btnPDF") == 4);
  CHECK(desk.Said.Take().c_str() == doctest::Contains("usnesení o zastavení přijímacího řízení bylo odesláno"));
}

TEST_CASE("decisions of a list whose order is older than the points of some are made only after a question") {
  AdmissionDesk desk;
  const QScopedValueRollback list(CurrentAgendaTable, tbNUCHA);
  // The faculty ranks its applicants, but just 802 and 803 have a place. A preview is enough here,
  // since the question about the missing places comes before the letters.
  desk.Run(
      "update PARAMS set PAUCHPORADI = 'A'; update PRIHLASKA set UPORADI = UIDENT - 800 where UIDENT in (802, 803)");
  LoadFacultyParams();
  CHECK(desk.Decide("BNahled", true) == 0);
  const std::string asked = desk.Said.Take();
  CHECK_MESSAGE(asked.find("po změně bodů nemají pořadí: 2") != std::string::npos, asked);
  // With places for all five the same preview raises no question. No letter was stored by the
  // first one, so nothing else differs between the two runs.
  desk.Run("update PRIHLASKA set UPORADI = UIDENT - 800 where UIDENT > 800");
  desk.Decide("BNahled", true);
  CHECK(desk.Said.Take().find("nemají pořadí") == std::string::npos);
}

TEST_CASE("the applicant window makes the decision of its current application and shows the result") {
  TestHouse house(kNoDeliveries + kRound);
  // The applications of this test are set up without the desk, so the service, the file of 803 and
  // the dialog have to be prepared one by one. The file comes before the click, because the
  // decision takes its number from it.
  const RecordsServiceInUse service(house);
  const ApplicantWindow window;
  const ApplicantFile file = CreateApplicantSpis({ .Ident = "803", .Application = "803", .Person = "803" });
  house.Run("update PRIHLASKA set UCJ = '" + file.ReferenceNumber + "' where UIDENT = 803");
  const InWindow dialog("FRozhOK", [](TForm& form) { Click(form, "btnPDF"); });
  CHECK(!window->MPisemnosti.Items().empty());
  // The menu works on the current row, and 803 has to be it. The list of deliveries then has his
  // number alone, though five applications are in the table.
  REQUIRE(LocateApplication(803));
  window->MTisk1Rozh.Click();
  CHECK(house.Rows("select UIDENT from DORUCOVANI").join(' ') == "803");
  // The result is read from the window and not from the database: after the decision the window
  // has to show 91 without being opened again.
  CHECK(window->QUcha1["UVPR"].Text() == "91");
  // There is no desk here whose end would do this, and the day entered last would otherwise be
  // offered in the next test.
  ForgetDecisionDialogValues();
}
