// One admission from the numbers of the applications to the studies of those who came, through the windows that the
// offices use.
#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/text/separated_text.h"
#include "domain/documents/stored_pdfs.h"
#include "platform/desktop/open_file.h"
#include "platform/files/code_page.h"
#include "programs/applicant/admission/admission_batch.h"
#include "programs/applicant/statistics/faculty_statistics.h"
#include "programs/applicant/tests/test_desk.h"
#include "programs/student/running_window.h"
#include "shell/rights.h"

namespace {

// The field has a written test in three subjects and an interview. Its places are given by the order of the applicants.
const QString kField = R"(;
  update PARAMS set PAUCHSKR = '2027', PAPOPLATKYPR = null;
  update FDOPARAM set UCHAZKOUS = 'FYZ*CHE*BIO*-*POH*', TYP1 = 'P', TYP2 = 'P', TYP3 = 'P', TYP4 = 'N', TYP5 = 'U',
                      TERM1 = 1, TERM2 = 1, TERM3 = 1, TERM5 = 3, MINPRIJAT = null where FID = 2;
  delete from IMAT2USA; delete from PROMOCE_TERMIN; delete from PROMOCE_FAKULTA; delete from PROMOCE_KAPACITY;
  insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) values ('AULA', 'I', '2026', 5);
  insert into PROMOCE_TERMIN (TIDTERMIN, TSTAV, TUCEBNA, TOD, TTYP) values (1, 'O', 'AULA', date '2027-09-21', 'I');
  insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) values (1, '90010'))";
const QString kMaster = "UFID = 2, UDRUH = 'M', UOBOR = 'NINF'";
constexpr int kPlaces = 3;

// Members are built in this order and taken down in reverse: Folder must exist before Documents
// takes its path, and the three rollbacks put the global values back before Folder goes.
struct Round : AdmissionBatch {
  const QTemporaryDir Folder;
  QString Chosen;
  const QScopedValueRollback<QString> Documents{ DocumentsDir, Folder.path() + "/" };
  const QScopedValueRollback<decltype(OpenOnDesktop)> Open{ OpenOnDesktop, [](const QUrl&) { return true; } };
  // Chosen is read when the dialog comes up, not when the hook is set, so Bring can change the
  // file between two commands. The cast takes whatever dialog arrives for a file dialog, so a
  // command run here may ask through AtDialog for nothing else.
  const QScopedValueRollback<decltype(AtDialog)> Choice{ AtDialog, [this](CommonDialog& dialog) {
                                                          static_cast<FileDialog&>(dialog).FileName = Chosen;
                                                          return true;
                                                        } };

  using AdmissionBatch::AdmissionBatch;
  // The file stays the answer to later file dialogs until the next Bring, so the command that
  // reads it has to run before another file is brought.
  void Bring(const QString& name, const QStringList& lines) {
    Chosen = Folder.filePath(name);
    SaveFile(Chosen, lines.join("\r\n").toUtf8());
  }
  // Replaces the condition instead of adding to it, and opens the list anew. It also holds for the
  // commands that follow, which is why a narrowed list is set back with 1 = 1 afterwards.
  void Filter(const QString& condition) {
    CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList(condition);
    SetOpenQUchaVyber();
  }
  std::string RunInProgressWindow(TMenuItem& command) {
    // A named local, because it has to be alive as long as Run is at work.
    const StartWhenShown start;
    return Run(command);
  }
};

void GiveTerms(Round& round) {
  CHECK_FALSE(round.WorkInModal(round->MGOsCis, "FUCisloP", [](TForm&) {}).empty());  // names the closed application
  CHECK(round.Work(&round->MZkous, "FUchZkouNew", [](TForm& form) {
    Choose(form, "rgPro", 0);
    Tick(form, { "chbMist", "chbUKomise", "chbDH" });
    Fill(form, "EMistZkr", "P1");
    Fill(form, "eUKomise", "2");
    Fill(form, "eDH", "10.6.2027 8:00");
    Fill(form, "EOdstup", "20");
    Fill(form, "Epocet", "99");
  }) == "");
  // Work returns with the window still open, so it has to be closed separately.
  Click(*FindForm("FUchZkouNew"), "BZmiz");
  // With 20 minutes between them, six applicants from 08:00 on end at 09:40. Application 7 is
  // closed and 8 belongs to the other faculty, so both rows stay empty.
  CHECK(round.Applications("to_char(UPDAT1, 'HH24:MI'), UPMIS1, UKOMISE1") ==
        "08:00|M2|2 08:20|M2|2 08:40|M2|2 09:00|M2|2 09:20|M2|2 09:40|M2|2 || ||");
  int expected = 0;
  // The count is taken while the window is open. If the window never came, expected would stay 0
  // and the check below would fail.
  const InWindow attendance("FPrezencniList",
                            [&](TForm& form) { expected = Named<TDBGrid>(form, "gPrez").Source()->Data()->Count(); });
  round.Run(round->MPrezencnilistiny);
  CHECK(expected == 6);
}

// Everybody answers so many questions rightly and leaves out the others.
void WriteTest(Round& round, const QList<int>& right) {
  QStringList key, sheets;
  // The 3 given for each question is the same 3 that the sheets below repeat for a right answer,
  // so the two have to change together.
  for (int question = 1; question <= kTestQuestions; ++question) key << QString("1;%1;1;3;").arg(question);
  round.Bring("key.csv", key);
  const InWindow keys("FUOKTest", [](TForm& form) {
    Choose(form, "RGKomu", 1);
    Tick(form, { "cbCSVformat" });
    Click(form, "BPracuj");
  });
  CHECK(round.Run(round->MCistOKOdp) == "Ukládání proběhlo v pořádku.");
  for (int applicant = 1; applicant <= right.size(); ++applicant) {
    // Each sheet keeps one column for every question: 40 right answers give ";3" 40 times and then
    // kTestQuestions - 40 empty columns. The values of right must therefore lie between 0 and
    // kTestQuestions. Applications count from 1 and the list from 0; whoever is beyond its end has
    // no sheet.
    sheets << SheetNumber(applicant) + ";" +
                  round.House.Value(QString("select USTCISLO from PRIHLASKA where UIDENT = %1").arg(applicant)) +
                  ";X;" + QString(";3").repeated(right[applicant - 1]) +
                  QString(";").repeated(kTestQuestions - right[applicant - 1]);
  }
  round.Bring("NUCHTEST.csv", sheets);
  const InWindow answers("FUchTest", [](TForm& form) { Click(form, "bPracuj"); });
  CHECK(round.Run(round->MCistTesty) == "");
  round.RunInProgressWindow(round->MTestyDoZk);
}

void Decide(Round& round) {
  CHECK(round.WorkInModal(round->MPoradi, "FGenPor", [](TForm&) {}) == "");
  // Applications 2 and 3 both have 60 points, so they share 2 in UPORADI and 3 in UPORADI2, and
  // application 4 with 50 points goes on with 4.
  CHECK(round.Applications("UPORADI, UPORADI2") == "1|1 2|3 2|3 4|4 5|5 6|7 | |");
  // The next command admits the first kPlaces applicants, so the list must be in order of place by
  // then. UIDENT settles the order of those who share one.
  round.SortBy({ "UPORADI", "UIDENT" });
  CHECK(round.Work(&round->MHromPrij, "FUchPrij", [](TForm& form) {
    Fill(form, "eVPR", "10");
    Fill(form, "ePocet", QString::number(kPlaces));
  }) == "");
  Click(*FindForm("FUchPrij"), "BZmiz");

  // The click on BVyber opens this second window while Work is still busy with the first, so what
  // to do in it has to be set up beforehand.
  const InWindow terms("FImatrikulace", [](TForm& form) { Click(form, "bVybrat"); });
  round.Work(&round->MHromTerminImatr, "FImatrHrom", [](TForm& form) { Click(form, "BVyber"); });
  Click(*FindForm("FImatrHrom"), "BZmiz");
  CHECK(round.House.Rows("select UIDENT from IMAT2USA order by UIDENT").join(' ') == "1 2 3");

  // This has to come after the admission: applications 1 to 4 all had 30, but 1 to 3 have changed
  // to 10 meanwhile, so the condition now finds application 4 alone.
  round.Filter("UVPR = '30'");
  CHECK(round.WorkInModal(round->MHromNelzePr, "FHromNelzePr", [](TForm& form) {
    Tick(form, { "chbNelze" });
    Fill(form, "eDuvod", "Málo bodů");
  }) == "");
  // The condition fits applications 6, 7 and 8, yet the test expects only 6 to be stopped, since 7
  // is closed and 8 is of the other faculty.
  round.Filter("UVPR = '90'");
  round.WorkInModal(round->MZastaveniRizeni, "FHromZastavPr", [](TForm& form) {
    Fill(form, "eDatum", "20.12.2026");
    Fill(form, "eDuvod", "P");
  });
  round.Filter("1 = 1");
}

// Of each faculty: who applied, who wrote the test and who was admitted.
void CountPeople(Round& round, const QString& expected) {
  const QScopedValueRollback allowed(CurrentRights.akUchSpec, true);
  // Makes both codes equal for the length of this call, and the expected rows then cover both
  // faculties. The rollbacks restore the code and the right above even if a check throws.
  const QScopedValueRollback<QString> whole(InstallationCode, CurrentFaculty);
  const InWindow report("FUchVESK", [](TForm& form) {
    // Belongs inside the handler, because here the click on BPriprava starts the work and not the
    // menu command itself.
    const StartWhenShown start;
    Click(form, "BPriprava");
  });
  CHECK(round.Run(round->MZprOPrijRiz).ends_with("Příprava zprávy úspěšně dokončena\nVýpočet ukončen"));
  CHECK(round.House.Rows("select FAK, PRIHLCELKD, KONALD, PRIJCELKD from NUCHPOCT where DRUH = 'ZZ' order by FAK")
            .join(' ') == expected);
}

}  // namespace

TEST_CASE("an admission round: who came, who was admitted and who was not add up in every window") {
  Round round(kField + Applicant(1, "Adam", kMaster) + Applicant(2, "Bílá", kMaster) +
              Applicant(3, "Cibulka", kMaster) + Applicant(4, "Dvořák", kMaster) + Applicant(5, "Eliáš", kMaster) +
              Applicant(6, "Nepřišel", kMaster) + Applicant(7, "Uzavřený", kMaster + ", USPIS = 'U'") +
              Applicant(8, "Jiná fakulta", kMaster + ", UFAK = '90020'"));
  SettingsForTests().FacultyCodeE = "90010";
  GiveTerms(round);
  WriteTest(round, { 60, 50, 50, 40, 10 });
  // Right answers fill the subjects in order, 20 to each: 50 of them give 20, 20 and 10. A subject
  // without a right answer stays empty and does not become 0, as with the 10 answers of
  // application 5.
  CHECK(round.Applications("UZK1, UZK2, UZK3") == "20|20|20 20|20|10 20|20|10 20|20| 10|| || || ||");

  // The choices count from 0, so 4 is the fifth entry of UCHAZKOUS in kField, POH. Application 6
  // has no line here either.
  round.Bring("pohovor.txt", { "1;10", "2;10", "3;10", "4;10", "5;10" });
  CHECK(round.WorkInModal(round->MCistBody, "FUBImpo", [](TForm& form) { Choose(form, "rgZk", 4); }) == "");
  round.RunInProgressWindow(round->MNepr);
  // The totals add 10 for the interview to the test: 20 + 20 + 10 + 10 = 60 for applications 2 and
  // 3. Those without any points keep an empty total and get 90.
  CHECK(round.Applications("UZK, UVPR") == "70|30 60|30 60|30 50|30 20|20 |90 |90 |90");

  Decide(round);
  CHECK(round.Applications("UVPR, UPRIJAT, UNELZEPR, UZASTAVENEPRIJRIZ") ==
        "10|A|| 10|A|| 10|A|| 21|N|A| 20|N|| 90|N||A 90|N|| 90|N||");
  // Seven applied at 90010, the closed application 7 among them; five wrote the test and kPlaces
  // were admitted.
  CountPeople(round, "90010|7|5|3 90020|1|0|0");
}

// ---- a whole year, with people such as every office has

namespace {

// One row both creates an applicant and says what must become of him. Changes holds column
// assignments for Applicants; empty points mean that nothing was entered, which differs from 0.
struct Person {
  int Application;
  QString Name, Changes;
  // What the committees enter: both halves of mathematics, which all fields have in common, and the interview.
  QString Algebra, Geometry, Interview;
  // At the end: the time of mathematics; total, result, admitted, place, matriculation; the first year of the study.
  QString Term, Result, Study = {};
};

// Ends with a comma, so another column has to follow. In the table below that is UOIDENT, which
// gives application 2 the same person as application 1.
const QString kAlso = "UFID = 2, UDRUH = 'N', UOBOR = 'NINF', USTUPR = 'N9001', ";

// Rows must stay in order of Application, because the expected texts are joined in this order and
// compared with rows ordered by UIDENT. Application 2 takes over the mathematics of application 1:
// 20 + 20 + 5 = 45. Application 5 lacks a half, so its 20 points of algebra do not count and the
// interview alone makes the total.
const std::vector<Person> kPeople{
  { 1, "Adam", "", "20", "20", "15", "08:00", "55|10|A|3|901", "2027" },
  { 2, "Adam", kAlso + "UOIDENT = 1001", "", "", "5", "08:00", "45|20|N|1|" },  // sits once, and fails one interview
  { 3, "Bílá", "", "30", "25", "20", "08:30", "75|10|A|2|901", "2027" },
  { 4, "Cibulka", "", "15", "10", "15", "09:00", "40|30|A|4|901", "2027" },  // in the supplementary round
  { 5, "Dvořák", "", "20", "", "20", "09:30", "20|21|N|5|" },                // a half is missing
  { 6, "Odstoupil", "UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'Z'", "", "", "", "", "|90|N|6|" },
  { 7, "Bez zkoušky", "UVPR = '71', UPRIJAT = 'A'", "", "", "", "", "|71|A|1|901", "2027" },
  { 8, "Uzavřený", "USPIS = 'U'", "", "", "", "", "|90|N||" },
  { 9, "Jiná fakulta", "UFAK = '90020'", "", "", "", "", "|90|N||" },
  { 10, "Loňský", "USKR = '2026', UZK1 = 30, UZK2 = 22, UZK = 52, UVPR = '10', UPRIJAT = 'A'", "", "", "", "",
    "52|10|A||" },
};

// Mathematics is common to the fields and has two halves, numbered 1 and 2; the interview has
// none, so EnterPoints uses 0 for it. The term 901 is the last figure in the expected results.
const QString kYear = R"(;
  update PARAMS set PAUCHSKR = '2027', PAUCHPORADI = 'A', PAUCHD90 = date '2027-12-31';
  update FDOPARAM set TERM1 = 1, TERM2 = 3, UZKCAST1 = 'MAT', UZKCAST2 = 'POH';
  delete from FDOP2PRILOHY; delete from UZKCASTI; delete from UZKCASTIDZK; delete from NUCHZKOUS;
  insert into UZKCASTI (KOD, NAZEV, ZKRATKA, TYP, SPOLECNA) values ('MAT', 'Matematika', 'Mat', 'P', 'A');
  insert into UZKCASTI (KOD, NAZEV, ZKRATKA, TYP) values ('POH', 'Pohovor', 'Poh', 'U');
  insert into UZKCASTIDZK (ID, UZKKOD, NAZEV, PORADI) values (1, 'MAT', 'Algebra', 1);
  insert into UZKCASTIDZK (ID, UZKKOD, NAZEV, PORADI) values (2, 'MAT', 'Geometrie', 2);
  delete from IMAT2USA; delete from PROMOCE_TERMIN; delete from PROMOCE_FAKULTA; delete from PROMOCE_KAPACITY;
  insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) values ('AULA', 'I', '2026', 5);
  insert into PROMOCE_TERMIN (TIDTERMIN, TSTAV, TUCEBNA, TOD, TTYP) values (901, 'O', 'AULA', date '2027-09-21', 'I');
  insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) values (901, '90010'))";

QString Applicants() {
  const QString committees = R"(
    UREF = 'REFP', UKOMISE1 = '2', UKOMISE3 = '2', UUDAT1 = date '2027-06-12', UNOBOR1 = '9001R001', UBEH = '1',
    UDPRIHL = date '2026-11-20', UODKUD = '2', URMAT = '2027', UICO = '900000010', USTATSS = '203', UUJAKAADR = 'T')";
  QString rows;
  for (const Person& person : kPeople)
    rows += Applicant(person.Application, person.Name, JoinFilled({ person.Changes, committees }, ", "));
  return rows;
}

// The committees do it on the web.
void EnterPoints(Round& year) {
  for (const Person& person : kPeople) {
    const std::tuple<int, int, QString> records[] = { { 1, 1, person.Algebra },
                                                      { 1, 2, person.Geometry },
                                                      { 2, 0, person.Interview } };
    for (const auto& [part, exam, points] : records) {
      // Leaves the record as it is, so that a missing half stays missing and does not turn into 0
      // points.
      if (points.isEmpty()) continue;
      // An update writes nothing if the record does not exist, so MGKomise must have created the
      // records before this runs.
      year.House.Run(
          QString("update NUCHZKOUS set BODY = %1 where UIDENT = %2 and UZKCIS = '%3' and ZKCAST = %4")
              .arg(points, QString::number(person.Application), QString::number(part), QString::number(exam)));
    }
  }
}

void TakeOverPoints(Round& year) {
  // Each pair of field and part is taken over separately. The part is the position of a choice and
  // counts from 0, while the records number the same parts from 1.
  for (const int field : { 1, 2 }) {
    for (const int part : { 0, 1 }) {
      year.WorkInModal(year->MImportBodyProt, "FUBImpo_Prot", [=](TForm& form) {
        Named<TDBGrid>(form, "DBGrid1").Source()->Data()->Locate({ "FID" }, { QString::number(field) });
        Choose(form, "rgZk", part);
        Click(form, "bPracuj");
      });
    }
  }
}

void Matriculate(Round& year) {
  const InWindow terms("FImatrikulace", [](TForm& form) { Click(form, "bVybrat"); });
  year.Work(&year->MHromTerminImatr, "FImatrHrom", [](TForm& form) { Click(form, "BVyber"); });
  Click(*FindForm("FImatrHrom"), "BZmiz");
}

void Decide(Round& year, int kind) {
  const InWindow decisions("FRozhOK", [=](TForm& form) {
    Choose(form, "rgJakeRozh", kind);
    Fill(form, "eDatum2", "20.6.2027");
    Click(form, "btnPDF");
  });
  year.Run(year->MTiskRozh);
  // Stamps every letter, including those of an earlier call.
  year.House.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
}

// What the letters say: admitted (A) or not (N).
std::string Decisions(Round& year) {
  QStringList decisions;
  // The ID serves to fetch the PDF and is then cut off. Ordering by it within an application puts
  // the first letter before the supplementary one. A letter without the word of refusal counts as
  // an admission.
  for (const QString& row : year.House.Rows("select ID, UIDENT, TYPSOUBORU from DORUCOVANI order by UIDENT, ID"))
    decisions << row.section('|', 1) +
                     (TextOfPdf(StoredPdf(row.section('|', 0, 0).toInt())).contains("NEPŘIJÍMÁ") ? "|N" : "|A");
  return decisions.join(' ').toStdString();
}

// There is still a place for the best of those who were refused.
void AdmitInSupplementaryRound(Round& year, int application) {
  // Only the fields of the supplementary round are edited. UVPR of application 4 stays 30, while
  // UPRIJAT is expected to become A.
  year.Main->Edit(application,
                  { { "UDOPLNOVACI", "A" }, { "UVPRDOPLNOVACI", "A" }, { "UDVPRDOPLNOVACI", QDate(2027, 6, 20) } });
  year->BUchaPostRefresh.Click();
  CHECK(year.Main->Said.Take() == "");
}

// The inner select may find one matriculation at most for an application, so a second row from a
// repeated Matriculate would make the whole query fail.
std::string Outcome(Round& year) {
  return year.House
      .Rows(R"(
    select a.UIDENT, UZK, UVPR, UPRIJAT, UPORADI, (select IDIMAT from IMAT2USA i where i.UIDENT = a.UIDENT)
      from PRIHLASKA a order by 1)")
      .join('\n')
      .toStdString();
}

}  // namespace

TEST_CASE("an admission year: everybody sits once and gets one result, and the next year's limits change nobody's") {
  Round year(kYear + Applicants());
  ExamPartsAreCoded = true;
  FeatureFlags.prepend("17660-0=A");
  // Runs even when REQUIRE leaves the test by an exception, so the switch does not stay on for
  // other tests.
  const auto off = qScopeGuard([] { ExamPartsAreCoded = false; });
  year.Work(&year->MZkous, "FUchZkouNew", [](TForm& form) {
    Choose(form, "rgPro", 5);
    Fill(form, "eCastZk", "MAT");
    Tick(form, { "chbMist", "chbUKomise" }, false);
    Tick(form, { "chbDH" });
    Fill(form, "eDH", "10.6.2027 8:00");
    Fill(form, "EOdstup", "30");
    Fill(form, "Epocet", "50");
  });
  Click(*FindForm("FUchZkouNew"), "BZmiz");
  year.RunInProgressWindow(year->MGKomise);
  EnterPoints(year);
  year.RunInProgressWindow(year->MGKomise);  // a late applicant came: nothing that was entered is lost
  TakeOverPoints(year);
  year.RunInProgressWindow(year->MNepr);
  // Leaves out application 10 of the year before, which is admitted but must get neither a place
  // nor a term here.
  year.Filter("USKR = '2027'");
  year.WorkInModal(year->MPoradi, "FGenPor", [](TForm&) {});
  Matriculate(year);
  year.House.SetNow("2027-06-20 10:00:00");  // the examinations are over
  Decide(year, 0);
  AdmitInSupplementaryRound(year, 4);
  Decide(year, 1);
  CHECK(Decisions(year) == "1|ROZH|A 2|ROZH|N 3|ROZH|A 4|ROZH|N 4|ROZHD|A 5|ROZH|N 7|ROZH|A");
  // By now application 4 is admitted too and gets its term; those who have one keep it.
  Matriculate(year);
  year.Filter("1 = 1");

  QStringList times, results, studies;
  for (const Person& person : kPeople) {
    times << person.Term;
    studies << QString::number(person.Application) + "|" + person.Study;
    results << QString::number(person.Application) + "|" + person.Result;
  }
  CHECK(year.Applications("to_char(UPDAT1, 'HH24:MI')") == times.join(' ').toStdString());
  CHECK(Outcome(year) == results.join('\n').toStdString());

  MemoryTable counts;
  CountApplications(counts);
  REQUIRE(counts.Locate({ "NAZEV" }, { "celkem uchazecu" }));
  CHECK(counts["CELKEM_PRIHLASEK"].Text() == "7");
  // The eight are applications 1 to 8, the five are 1 to 5, and admitted are 1, 3, 4 and 7.
  // Application 10 is of another year.
  CountPeople(year, "90010|8|5|4 90020|1|0|0");

  // The office prepares the next admission, and goes on with this year's people.
  year.House.Run("update PARAMS set PAUCHSKR = '2028'; update FDOPARAM set MINPRIJAT = 90, MINB1 = 55" +
                 Applicant(11, "Příští", "USKR = '2028', UVPR = '71', UPRIJAT = 'A'"));
  results << "11||71|A||";
  studies << "11|";
  // The best total of this year is 75, below the new limit of 90, so judging this year's people
  // again would refuse them all.
  year.RunInProgressWindow(year->MNepr);
  year.WorkInModal(year->MGOsCis, "FUCisloP", [](TForm&) {});
  CHECK(Outcome(year) == results.join('\n').toStdString());

  // The applicant window is closed before the other program starts. From here on year may be used
  // only through House.
  year.Main.reset();
  RunningWindow korvel({ "Ano" });
  const InWindow transfer("FUchStud", [](TForm& form) {
    Fill(form, "eRok", "2027");
    Fill(form, "ESDStav", "6.9.2027");
    Click(form, "BPracuj");
    Click(form, "BZmiz");
  });
  korvel->MUcha.Click();
  INFO(korvel.Said.Take());
  // The left join keeps those without a study, whose year is then empty, as in "2|".
  CHECK(year.House.Rows("select UIDENT, SROKP from PRIHLASKA left join STUDIUM on SIDENT = USIDENT order by UIDENT")
            .join('\n') == studies.join('\n'));
}
