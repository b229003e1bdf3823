// One admission from the numbers of the applications to the statistics, through the windows that an office uses.
#include <QScopedValueRollback>

#include "platform/desktop/open_file.h"
#include "platform/files/code_page.h"
#include "programs/applicant/admission/admission_batch.h"
#include "programs/applicant/tests/test_desk.h"
#include "shell/rights.h"

namespace {

// The field has a written test in three subjects and an interview. Its places are given by the order of the applicants.
const QString kField = R"(;
  update PARAMS set PAUCHSKR = '2027';
  update FDOPARAM set UCHAZKOUS = 'FYZ*CHE*BIO*-*POH*', TYP1 = 'P', TYP2 = 'P', TYP3 = 'P', TYP4 = 'N', TYP5 = 'U',
                      TERM1 = 1, TERM2 = 1, TERM3 = 1, TERM5 = 3, MINPRIJAT = null where FID = 2;
  delete from IMAT2USA; delete from PROMOCE_TERMIN; delete from PROMOCE_FAKULTA; delete from PROMOCE_KAPACITY;
  insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) values ('AULA', 'I', '2026', 5);
  insert into PROMOCE_TERMIN (TIDTERMIN, TSTAV, TUCEBNA, TOD, TTYP) values (1, 'O', 'AULA', date '2027-09-21', 'I');
  insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) values (1, '90010'))";
const QString kMaster = "UFID = 2, UDRUH = 'M', UOBOR = 'NINF'";
constexpr int kPlaces = 3;

struct Round : AdmissionBatch {
  const QTemporaryDir Folder;
  QString Chosen;
  const QScopedValueRollback<QString> Documents{ DocumentsDir, Folder.path() + "/" };
  const QScopedValueRollback<decltype(OpenOnDesktop)> Open{ OpenOnDesktop, [](const QUrl&) { return true; } };
  const QScopedValueRollback<decltype(AtDialog)> Choice{ AtDialog, [this](CommonDialog& dialog) {
                                                          static_cast<FileDialog&>(dialog).FileName = Chosen;
                                                          return true;
                                                        } };

  using AdmissionBatch::AdmissionBatch;
  void Bring(const QString& name, const QStringList& lines) {
    Chosen = Folder.filePath(name);
    SaveFile(Chosen, lines.join("\r\n").toUtf8());
  }
  void Filter(const QString& condition) {
    CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList(condition);
    SetOpenQUchaVyber();
  }
  std::string RunInProgressWindow(TMenuItem& command) {
    TestDesk::StartWhenShown();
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
  Click(*FindForm("FUchZkouNew"), "BZmiz");
  CHECK(round.Applications("to_char(UPDAT1, 'HH24:MI'), UPMIS1, UKOMISE1") ==
        "08:00|M2|2 08:20|M2|2 08:40|M2|2 09:00|M2|2 09:20|M2|2 09:40|M2|2 || ||");
  int expected = 0;
  const InWindow attendance("FPrezencniList",
                            [&](TForm& form) { expected = Named<TDBGrid>(form, "gPrez").Source()->Data()->Count(); });
  round.Run(round->MPrezencnilistiny);
  CHECK(expected == 6);
}

// Everybody answers so many questions rightly and leaves out the others.
void WriteTest(Round& round, const QList<int>& right) {
  QStringList key, sheets;
  for (int question = 1; question <= kTestQuestions; ++question) key << QString("1;%1;1;3;").arg(question);
  round.Bring("key.csv", key);
  const InWindow keys("FUOKTest", [](TForm& form) {
    Choose(form, "RGKomu", 1);
    Tick(form, { "cbCSVformat" });
    Click(form, "BPracuj");
  });
  CHECK(round.Run(round->MCistOKOdp) == "Ukládání proběhlo v pořádku.");
  for (int applicant = 1; applicant <= right.size(); ++applicant) {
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
  CHECK(round.Applications("UPORADI, UPORADI2") == "1|1 2|3 2|3 4|4 5|5 6|7 | |");
  round.SortBy({ "UPORADI", "UIDENT" });
  CHECK(round.Work(&round->MHromPrij, "FUchPrij", [](TForm& form) {
    Fill(form, "eVPR", "10");
    Fill(form, "ePocet", QString::number(kPlaces));
  }) == "");
  Click(*FindForm("FUchPrij"), "BZmiz");

  const InWindow terms("FImatrikulace", [](TForm& form) { Click(form, "bVybrat"); });
  round.Work(&round->MHromTerminImatr, "FImatrHrom", [](TForm& form) { Click(form, "BVyber"); });
  Click(*FindForm("FImatrHrom"), "BZmiz");
  CHECK(round.House.Rows("select UIDENT from IMAT2USA order by UIDENT").join(' ') == "1 2 3");

  round.Filter("UVPR = '30'");
  CHECK(round.WorkInModal(round->MHromNelzePr, "FHromNelzePr", [](TForm& form) {
    Tick(form, { "chbNelze" });
    Fill(form, "eDuvod", "Málo bodů");
  }) == "");
  round.Filter("UVPR = '90'");
  round.WorkInModal(round->MZastaveniRizeni, "FHromZastavPr", [](TForm& form) {
    Fill(form, "eDatum", "20.12.2026");
    Fill(form, "eDuvod", "P");
  });
  round.Filter("1 = 1");
}

// Of each faculty: who applied, who wrote the test and who was admitted.
void CountPeople(Round& round) {
  const QScopedValueRollback allowed(CurrentRights.akUchSpec, true);
  const QScopedValueRollback<QString> whole(InstallationCode, CurrentFaculty);
  const InWindow report("FUchVESK", [](TForm& form) {
    TestDesk::StartWhenShown();
    Click(form, "BPriprava");
  });
  CHECK(round.Run(round->MZprOPrijRiz).ends_with("Příprava zprávy úspěšně dokončena\nVýpočet ukončen"));
  CHECK(round.House.Rows("select FAK, PRIHLCELKD, KONALD, PRIJCELKD from NUCHPOCT where DRUH = 'ZZ' order by FAK") ==
        QStringList{ "90010|7|5|3", "90020|1|0|0" });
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
  CHECK(round.Applications("UZK1, UZK2, UZK3") == "20|20|20 20|20|10 20|20|10 20|20| 10|| || || ||");

  round.Bring("pohovor.txt", { "1;10", "2;10", "3;10", "4;10", "5;10" });
  CHECK(round.WorkInModal(round->MCistBody, "FUBImpo", [](TForm& form) { Choose(form, "rgZk", 4); }) == "");
  round.RunInProgressWindow(round->MNepr);
  CHECK(round.Applications("UZK, UVPR") == "70|30 60|30 60|30 50|30 20|30 |90 |90 |90");

  Decide(round);
  CHECK(round.Applications("UVPR, UPRIJAT, UNELZEPR, UZASTAVENEPRIJRIZ") ==
        "10|A|| 10|A|| 10|A|| 21|N|A| 21|N|A| 90|N||A 90|N|| 90|N||");
  CountPeople(round);
}
