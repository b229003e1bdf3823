#include <QScopedValueRollback>
#include <QTemporaryDir>
#include <QUrl>

#include "../workshop/partners/thesis_file_service.h"
#include "../workshop/partners/web_application.h"
#include "applicant_window.h"
#include "domain/documents/output/external_generator.h"
#include "domain/documents/pdf/pdf_kit.h"
#include "platform/desktop/open_file.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/dialogs.h"
#include "programs/applicant/tests/test_desk.h"
#include "records_service_in_use.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "window_hand.h"

namespace {
// Answers every dialog for a file or a folder with the path.
struct ChosenPath {
  // The handler keeps its own copy of the path, so a temporary string may be passed. There is one
  // global AtDialog, and the destructor empties it instead of restoring an earlier handler, so two
  // of these must not be nested.
  explicit ChosenPath(const QString& path) {
    AtDialog = [path](CommonDialog& dialog) {
      // The pointer cast gives null for a folder dialog, which then takes the other branch; a
      // dialog of a third kind would make the reference cast there throw std::bad_cast.
      auto* file = dynamic_cast<FileDialog*>(&dialog);
      (file ? file->FileName : dynamic_cast<FolderDialog&>(dialog).Folder) = path;
      return true;
    };
  }
  ~ChosenPath() { AtDialog = {}; }
};
}  // namespace

// All rows of JOB_MAIL name person 811, so the other columns decide. For 801, mail 11 matches by
// application, 13 by web key 71 and 14 by the person alone, while 12 comes from the JOB_AMAIL
// tables. Left out are 21, known by the person only and dated a day earlier, 22 with sender
// -90020, and 23 with POSLANO '4'. Mail 24 carries web key 71 too, but names application 802 and
// so belongs there.
TEST_CASE("the tab of e-mails lists those that concern the application") {
  TestHouse house(kApplications + R"(;
    update PRIHLASKA set UWEBID = 71 where UIDENT = 801;
    insert into JOB_MAIL_TEXT (MAIL, SUBJECT, TEXT) values (1, 'Pozvánka', 'Přijďte');
    insert into JOB_AMAIL_TEXT (MAIL, SUBJECT, TEXT) values (2, 'Starý', 'Bylo');
    insert into JOB_AMAIL (MAIL_ID, MAIL, OD_OIDENT, KOMU_UIDENT) values (12, 2, -1, 801);
    insert into JOB_MAIL (MAIL_ID, MAIL, OD_OIDENT, KOMU_UIDENT, KOMU_UWEBID, KOMU_OIDENT, DTPOSLANO, POSLANO)
    select ID, 1, OD, U, W, 811, date '2026-11-20' + D, P from (
      select 11 ID, -1 OD, 801 U, 71 W, 0 D, '1' P from DUAL
      union all select 13, -90010, null, 71, 0, '1' from DUAL
      union all select 14, 5, null, null, 0, '1' from DUAL
      union all select 21, -1, null, null, -1, '1' from DUAL
      union all select 22, -90020, 801, null, 0, '1' from DUAL
      union all select 23, -1, 801, null, 0, '4' from DUAL
      union all select 24, -1, 802, 71, 0, '1' from DUAL))");
  ApplicantWindow window;
  LocateApplication(801);
  window->NastavActivePage(window->tsEmaily);
  CHECK(ListFieldValues(window->QEmaily, "MAIL_ID") == QStringList{ "14", "13", "12", "11" });
  CHECK(window->dbmEmailText.Text() == "Přijďte");
  // The tab is not opened again: moving to another application has to refresh the list by itself.
  LocateApplication(802);
  CHECK(ListFieldValues(window->QEmaily, "MAIL_ID") == QStringList{ "24" });
  CHECK(window.Said.Take() == "");
}

// Of the three listed applications, 802 lacks a specialisation under its new codes once NEPOVSPEC
// is 'T', and 803 has a closed file. Only 801 remains, hence the single page of the joined PDF.
TEST_CASE("enrolment sheets of the list are joined, and those left out are named") {
  TestHouse house(kApplications + R"(;
    update PRIHLASKA set USTUPR = 'B0613A1', UNOBOR1 = 'B0613A1400010000' where UIDENT = 802;
    update FDOPARAM set NEPOVSPEC = 'T' where FID = 1)");
  const WebApplicationStandIn web(house.File());
  ApplicantWindow window;
  RegisterDbSession();
  const QTemporaryDir folder;
  const ChosenPath target(folder.filePath("listy.pdf"));
  // Set up before the click, because the options window opens and is answered while the click is
  // still being handled.
  const InWindow options("formUniDotaz", [](TForm& form) {
    Named<TRadioButton>(form, "rbJedenSouborZL").SetChecked(true);
    Click(form, "btnOK");
  });
  window->MHromTiskZL.Click();
  const QString said = QString::fromStdString(window.Said.Take());
  CHECK(said.contains("802 - Adam Petr - nevyplněná specializace"));
  CHECK(said.contains("803 - Zelený Jan - uzavřený spis"));
  CHECK_FALSE(said.contains("801"));
  PdfKit joined;
  joined.LoadFromFile(folder.filePath("listy.pdf"));
  CHECK(joined.GetPageCount() == 1);
}

// The list has 57 new applications, 900 to 956, and 801 to 803, which makes 60. They go out as 50
// and 10, so the last request holds ten keys and two files are written. The closed 803 is printed
// but not marked, which leaves 59 marks.
TEST_CASE("cover sheets go out fifty at a time, and only printed ones are marked") {
  TestHouse house(kApplications);
  for (int key = 900; key < 957; ++key) {
    house.Run(QString("insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR) values (%1, 811, '90010', 1, '2027')")
                  .arg(key));
  }
  WebApplicationStandIn web(house.File());
  ApplicantWindow window({ "Ano" });
  RegisterDbSession();
  const QTemporaryDir folder;
  const ChosenPath target(folder.filePath("kosilky.pdf"));
  const InWindow options("FVyberTiskKP", [](TForm& form) {
    Named<TRadioGroup>(form, "rgKosilka").SetItemIndex(4);
    Named<TRadioGroup>(form, "rgJaz").SetItemIndex(2);
    Click(form, "bOK");
  });
  const auto print = [&] {
    window->MHromTiskPrihlProt.OnClick(nullptr);
    return QString::fromStdString(window.Said.Take());
  };
  const QString marked = "select count(*) from PRIHLASKA where UTISKPRIHL = 'A'";
  // A run that the web application refuses must mark nothing; otherwise the sheets would count as
  // printed without existing. The same command is then repeated with the error lifted.
  web.PrintError = "Nelze";
  CHECK(print().endsWith("vyskytly se chyby."));
  CHECK(house.Value(marked) == "0");
  web.PrintError.clear();
  REQUIRE(print().endsWith("úspěšně dokončen."));
  // The chosen name kosilky.pdf gets the number of the batch before its extension, so the second
  // batch does not overwrite the first.
  CHECK(QDir(folder.path()).entryList(QDir::Files) == QStringList{ "kosilky1.pdf", "kosilky2.pdf" });
  const QString last = QUrl::fromPercentEncoding(web.Server.Requests().back().Target.toUtf8());
  CHECK(last.contains("?skr=2027&prihlaska=D&typprot=celk&jazyk[]=cs&jazyk[]=en&uident[]="));
  CHECK(last.count("uident[]") == 10);
  CHECK(house.Value(marked) == "59");  // not the closed one, nor another faculty's
}

// Study 1 is given to person 811, so 801 gets a certificate, while person 812 of application 802
// has no such study and is named. Application 803 keeps UDRUH 'B' and appears in neither part of
// the message.
TEST_CASE("certificates of earlier graduations are made for applicants, and who graduated nowhere is named") {
  TestHouse house(kApplications + R"(;
    update PRIHLASKA set UDRUH = 'N' where UIDENT in (801, 802);
    update STUDIUM set SOIDENT = 811, SDRUH = 'B', SSTAV = 'A' where SIDENT = 1)");
  WebApplicationStandIn web(house.File());
  ApplicantWindow window;
  RegisterDbSession();
  const QTemporaryDir folder;
  const QScopedValueRollback<QString> work(DocumentsDir, folder.path() + "/");
  QStringList opened;
  // Replaces the opening of files on the desktop by a list of their names, so the test starts no
  // viewer; the rollback restores the real function even if a check ends the test early.
  const QScopedValueRollback<decltype(OpenOnDesktop)> desktop(OpenOnDesktop, [&](const QUrl& file) {
    opened << file.fileName();
    return true;
  });
  const StartWhenShown start;
  window->MHromPotvrAbsUch.Click();
  CHECK(window.Said.Take() ==
        "Generování potvrzení o absolvování dokončeno, počet potvrzení: 1\n\n"
        "Pro následující uchazeče nebylo generováno potvrzení:\n802 - Adam Petr");
  CHECK(web.Server.Requests().back().Target.contains("sident=1&"));
  CHECK(opened.size() == 1);
}

TEST_CASE(
    "invitations of a list name who got none, also when an application has left the role's reach or is gone since") {
  TestHouse house(kApplications + R"(;
    update PARAMS set PAUCHDTISKPOZV = date '2026-12-15'; update OSOBA set OZEMREL = 'A' where OIDENT = 811)");
  ApplicantWindow window;
  const InWindow options("FPozvFF", [](TForm& form) { Click(form, "btnPDF"); });
  // The role is narrowed and 803 deleted only after the window has loaded its list. The list
  // therefore still holds all three keys, and the command has to find out for each one why it can
  // no longer be invited.
  const QScopedValueRollback role(CurrentRights.UFiltr[tbNUCHA], QString("UIDENT <> 802"));
  house.Run("delete from PRIHLASKA where UIDENT = 803");
  window->MTiskPozv.OnClick(nullptr);
  const QString said = QString::fromStdString(window.Said.Take());
  for (const char* left : { "dokončeno", "801 - osoba zemřela", "802: už je mimo rozsah vaší role",
                            "803: záznam mezitím smazal jiný uživatel" })
    CHECK_MESSAGE(said.contains(left), said);
}

// Number 11 also belongs to 804 of another faculty and 807 of 2026, yet only 801 counts and gets
// the file. Number 12 is shared by 802 and 805, so its file is not loaded. The others fail because
// 803 is closed, 806 lies outside the role and 808 is from 2024; abc is nobody's number.
TEST_CASE("files of a folder become attachments of the one open application with their number") {
  TestHouse house(kApplications + R"(;
    update PRIHLASKA set USTCISLO = decode(UIDENT, 802, '12', 803, '13', '11');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USKR, USTCISLO)
      select 805, 811, '90010', '2027', '12' from DUAL union all select 806, 811, '90010', '2027', '14' from DUAL
      union all select 807, 811, '90010', '2026', '11' from DUAL union all select 808, 811, '90010', '2024', '15' from DUAL)");
  ApplicantWindow window;
  const QScopedValueRollback role(CurrentRights.UFiltr[tbNUCHA], QString("UIDENT <> 806"));
  const QTemporaryDir folder;
  for (const char* name : { "11.pdf", "12.pdf", "13.pdf", "14.pdf", "15.pdf", "abc.pdf" }) {
    QFile file(folder.filePath(name));
    REQUIRE(file.open(QFile::WriteOnly));
    file.write("obsah");
  }
  const ChosenPath chosen(folder.path());
  window->MNacteniSouboruPR.OnClick(nullptr);
  const QString said = QString::fromStdString(window.Said.Take()).remove('\r');
  CHECK(
      said.endsWith("soubor nebyl načten.\nNeznámé USTCISLO: abc\nCelkový počet souborů: 6\nNačteno: 1\n"
                    "Přihláška nenalezena, uzamčena nebo z dřívějšího řízení: 13.pdf, 14.pdf, 15.pdf"));
  CHECK(house.Rows("select UPUIDENT from UPPRILOHA where UPPAPLIKACE = 'POMPR'") == QStringList{ "801" });
  for (const char* content : { "obsah", "opravený obsah" }) {  // only another file is attached by a further run
    SaveFile(folder.filePath("11.pdf"), content);
    window->MNacteniSouboruPR.OnClick(nullptr);
    // The count stands on the last line but one, before the list of files without an application.
    // The first pass writes the same bytes as before and loads 0, the second writes different ones
    // and loads 1.
    CHECK(QString::fromStdString(window.Said.Take()).remove('\r').section('\n', -2, -2) ==
          (QByteArray(content) == "obsah" ? "Načteno: 0" : "Načteno: 1"));
  }
}

TEST_CASE("the auxiliary file of an application is stored, fetched and deleted") {
  TestHouse house(kApplications + "; update PRIHLASKA set USTCISLO = UIDENT");
  const PatientPartners partners;
  const ThesisFileStandIn service;
  ApplicantWindow window({ "Ano" });
  RecordsServiceUrl = service.Address();
  RecordsServiceLogin = ThesisFileStandIn::kLogin;
  RecordsServicePassword = ThesisFileStandIn::kPassword;
  const QTemporaryDir folder;
  const QString path = folder.filePath("podklad.pdf");
  const QString stored = "select UIDENT, UFILENAME from PRIHLASKA where UFILEWEBID is not null";
  SaveFile(path, "obsah");
  const ChosenPath chosen(path);
  // The closed application comes first and accounts for the one message. The loop ends on 801, and
  // the download and deletion below work on that current row.
  for (const int application : { 803, 801 }) {
    LocateApplication(application);
    window->bNahrat.OnClick(nullptr);
  }
  CHECK(window.Said.Take() == "Přihláška je uzamčena pro úpravy.");
  CHECK(house.Rows(stored) == QStringList{ "801|podklad.pdf" });
  // Without the local copy, the content read afterwards can only have come back from the service.
  QFile::remove(path);
  window->bStahnout.OnClick(nullptr);
  CHECK(LoadFile(path) == "obsah");
  window->bSmazat.OnClick(nullptr);
  CHECK(house.Rows(stored).isEmpty());
}
