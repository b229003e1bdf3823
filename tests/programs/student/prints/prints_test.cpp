#include <QDir>
#include <QTemporaryDir>
#include <QUrl>

#include "../workshop/partners/web_application.h"
#include "common/sql/statements.h"
#include "domain/documents/pdf/pdf_kit.h"
#include "domain/reports/export_window.h"
#include "domain/reports/window_scripts.h"
#include "programs/student/exams/year_semester_dialog.h"
#include "programs/student/prints/special_outputs.h"
#include "programs/student/running_window.h"

namespace {

// The order of the members matters: Web works on the file of House, so House is built first, and
// Main opens when both are ready.
struct PrintingOffice {
  TestHouse House;
  WebApplicationStandIn Web{ House.File() };
  RunningWindow Main{ { "Ano" } };
  WindowScripts Windows;
  QTemporaryDir Folder;
  explicit PrintingOffice(const QString& rows = {}) : House(kStudies + rows) {
    House.Run(
        "insert into ALT_PERS_SESSION (STAV, DATABASE_LOGIN, DBKLIENT_APLIKACE, ZACATEK)"
        " values ('1ACT', 'REFERENT', 'VanteroStudentExe', sysdate)");
    // Study 901 is the current one for every print of a single study; a missing record ends the
    // test here.
    REQUIRE(Main->LocateRecord("901"));
    Windows.SavesAs(Folder.filePath("tisk.pdf"));
  }
  // Of each request, without its one-time key.
  QStringList Asked() {
    QStringList queries;
    for (const PartnerRequest& request : Web.Server.Requests())
      queries << QUrl::fromPercentEncoding(request.Target.toUtf8()).section('?', 1).section("&key=", 0, 0);
    return queries;
  }
  // Sorted by name, which puts tisk.pdf before tisk2.pdf.
  QStringList Files() { return QDir(Folder.path()).entryList(QDir::Files, QDir::Name); }
  QString Said() { return QString::fromStdString(Main.Said.Take()); }
};

// Numbers the new studies from 1001 up to 1000 + count, so 0 adds none. Every study in the table
// gets a plan, those of kStudies too, yet with count 0 nothing is printed: they are not doctoral
// ones.
QString MoreDoctoralStudies(int count) {
  QString rows;
  for (int study = 1001; study <= 1000 + count; ++study)
    rows += QString(";insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV) values (%1, 912, '90010', 'D', 'S')")
                .arg(study);
  return rows +
         ";delete from PHD_PLAN; insert into PHD_PLAN (PLANID, SIDENT, PLATNY) select SIDENT, SIDENT, 'T' from STUDIUM";
}

}  // namespace

TEST_CASE("confirmations: the study's state decides which are offered, and for which years") {
  // Change is put behind "update STUDIUM set" without a condition, so it applies to all studies;
  // the last case ends that update itself and adds two rows to CZV. Offered lists the numbers of
  // the enabled choices, Years the items of the year box. A study with SSKR 2024 gets each year
  // from 2026 down to 2024.
  const struct {
    QString Change, Offered, Years;
  } cases[] = {
    { "SSTAV = 'S'", "126", "2026 2025" },
    { "SROKP = 2026, SNSTAV = 'S'", "126", "2027 2026" },
    { "SSTAV = 'U', SSKR = 2024, SROKP = 2024", "126", "2026 2025 2024" },
    { "SSTAV = 'P'", "23", "" },
    { "SSTAV = 'A'", "24", "" },
    { "SSTAV = 'A', SDRUH = 'R'", "4", "" },
    { "SSTAV = 'A', SDRUH = 'P', SCZV = 'K9'; insert into CZV (KOD, FAKULTA, SKR, ZACATEK)"
      " values ('K9', '90010', '2024', null), ('K9', '90010', '2025', date '2025-10-01')",
      "4", "" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Change);
    // Every case needs its own office, since the update changes the studies for good.
    PrintingOffice office(";update STUDIUM set " + one.Change);
    QString offered, years;
    // Reads the dialog and leaves it by BtnNavrat, so nothing is printed. The results go out
    // through the captured strings, which stay empty if the dialog never opens.
    office.Windows["FTiskPotvrzeni"] = [&](Window dialog) {
      for (const QChar number : QString("123456")) {
        if (dialog.Get<TControl>(QString("rb_") + number).Enabled()) offered += number;
      }
      years = dialog.Get<TComboBox>("cbRok").Items().join(' ');
      dialog.Click("BtnNavrat");
    };
    office.Main->mTiskPDFDoklad.Click();
    CHECK(offered == one.Offered);
    CHECK(years == one.Years);
  }
}

TEST_CASE("prints of one study: the web application is asked for what the user chose") {
  PrintingOffice office(
      ";update STUDIUM set SDRUH = 'D' where SIDENT = 901; delete from ZKOUS;"
      "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZSKR) values (901, '00001', '1', '2023');"
      "insert into PHD_PLAN (PLANID, SIDENT, PLATNY) values (77, 901, 'T');"
      "insert into PHD_ROCNI (PLANID, SIDENT, ROK, TYP) values (77, 901, '2025', 'z');"
      "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP) values (88, 901, '00021', 'S')");
  // The first BtnOK is pressed without a year: the dialog complains and stays open, so the same
  // script can go on. Index 1 is the second year offered, which gives rok=2025.
  office.Windows["FTiskPotvrzeni"] = [&](Window dialog) {
    dialog.Get<TRadioButton>("rb_1").SetChecked(true);
    dialog.Click("BtnOK");
    CHECK(office.Said() == "Vyberte akademický rok");
    dialog.Get<TComboBox>("cbRok").SetItemIndex(1);
    dialog.Get<TRadioGroup>("rgKam").SetItemIndex(0);
    dialog.Click("BtnOK");
  };
  // Both years are ticked but a semester is chosen for 2026 alone, so the request has sem2026=1
  // and nothing similar for 2023.
  office.Windows["FRokySemestry"] = [](Window dialog) {
    for (const char* year : { "chb2023", "chb2026" }) dialog.Get<TCheckBox>(year).SetChecked(true);
    dialog.Get<TComboBox>("cb2026").SetItemIndex(0);
    dialog.Click("BOK");
  };
  office.Main->mTiskPDFDoklad.Click();
  office.Main->MTiskPDFVyslZk.Click();
  office.Main->MTisk1ZapisovyList.Click();
  // The script is registered anew for each choice, which it captures by value. The choices 1, 2
  // and 4 lead to the last three requests: the yearly assessment with plan 77, the appointment,
  // and the decree with zsid 88, the ID of the row in ZAM2STUDIUM.
  for (const int choice : { 1, 2, 4 }) {
    office.Windows["FTiskISP"] = [choice](Window dialog) {
      dialog.Get<TRadioGroup>("rgKam").SetItemIndex(0);
      dialog.Get<TRadioGroup>("rgDoklad").SetItemIndex(choice);
      dialog.Click("BOK");
    };
    office.Main->MTiskPDFISP.Click();
  }
  const QString user = CurrentUserId;
  // The requests are compared as one text, so their order, that of the clicks above, counts as
  // well.
  CHECK(office.Asked().join('\n') ==
        "redir=potvrz&kod=stud&sident=901&uziv=" + user +
            "&rok=2025&logo=1\n"
            "sident=901&skr[]=2023&skr[]=2026&sem2026=1\n"
            "redir=zaplist&sident=901&kod=stud\n"
            "sident=901&fak=90010&planid=77&kdoid=" +
            user +
            "&skr[]=2025&typ=Tisk_rocni_hodnoceni_ISP\n"
            "sident=901&fak=90010&funkce=S&kdo_zdroj=referent&kdoid=REFP&typ=Tisk_jmenovani_do_funkce\n"
            "typ=dekret&zsid=88&kdo_zdroj=referent&kdoid=REFP");
}

TEST_CASE("bulk prints: doctoral plans go fifty to a file, and a failed batch ends the run") {
  // 50 studies just fill one file and the 51st opens tisk2.pdf. In the failing case the message
  // has to name study 1002 and no file may remain.
  const struct {
    int Studies;
    bool Fails;
    QString Files, Said;
  } cases[] = {
    { 0, false, "", "Tisk do PDF (0x) úspěšně dokončen." },
    { 50, false, "tisk.pdf", "Tisk do PDF (50x) úspěšně dokončen." },
    { 51, false, "tisk.pdf tisk2.pdf", "Tisk do PDF (51x) úspěšně dokončen." },
    { 51, true, "", "1002      Adam Petr" },
  };
  for (const auto& one : cases) {
    PrintingOffice office(MoreDoctoralStudies(one.Studies));
    if (one.Fails) office.Web.PrintError = "1002;1001";
    // Confirms each window that opens during the run, since no scripts are registered here.
    AtModal = [](TForm& form) { form.ModalResult = mrOk; };
    office.Main->MHromTiskISP.Click();
    CHECK(office.Files().join(' ') == one.Files);
    CHECK(office.Said().contains(one.Said));
    // One request makes one file. After a failure the second batch of the 51 is not asked for,
    // hence the single request.
    CHECK(office.Asked().size() == (one.Fails ? 1 : office.Files().size()));
  }
}

TEST_CASE(
    "bulk prints: decrees are made for today's supervisors of running studies, and results for every listed one") {
  // Of the rows in ZAM2STUDIUM just 81 gets a decree: its delivery 62 has no DOCYID. Row 86 points
  // to delivery 61, which has one, and is counted as already having a decree. Row 83 ended before
  // today, 85 belongs to a study that is over and 87 to a person who died. No request goes out for
  // 82, of type K, nor for 84, whose study has SFINANCE 11.
  PrintingOffice office(R"(; update STUDIUM set SDRUH = 'D'; update STUDIUM set SFINANCE = '11' where SIDENT = 902;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV) values (903, 912, '90010', 'D', 'A');
    insert into OSOBA (OIDENT, OPRIJMENI, OZEMREL) values (914, 'Mrtvá', 'A');
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV) values (904, 914, '90010', 'D', 'S');
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DOCYID) values (61, 901, 'DEKRET', 7);
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU) values (62, 901, 'DEKRET');
    insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, DDO, JMENOVANI)
      select 81, 901, '00021', 'S', null, 62 from DUAL union all select 82, 901, '00013', 'K', null, null from DUAL union all
      select 83, 901, '00013', 'S', date '2026-01-01', null from DUAL union all
      select 84, 902, '00021', 'S', null, null from DUAL union all
      select 85, 903, '00021', 'S', null, null from DUAL union all
      select 87, 904, '00021', 'S', null, null from DUAL union all select 86, 901, '00014', 'S', null, 61 from DUAL)");
  office.Windows["FTiskISP"] = [](Window dialog) { dialog.Click("BOK"); };
  office.Windows["FRokySemestry"] = [](Window dialog) {
    dialog.Get<TCheckBox>("chbVse").SetChecked(true);
    dialog.Click("BOK");
  };
  // Stands in for the messages of the running window here, because this run asks more than one
  // question and needs differing answers in this order.
  ShownMessages answered({ "Ano", "Ne", "Ano" });
  office.Main->MHromTiskJmenovani.Click();
  const QString said = QString::fromStdString(answered.Take());
  CHECK(said.contains("kteří už jmenovací dekret mají: 1"));
  CHECK(said.contains("už skončil studium"));
  CHECK(said.contains("osoba zemřela"));
  CHECK(office.Asked().join(' ') == "typ=dekret&zsid=81&kdo_zdroj=referent&kdoid=REFP");
  office.Main->MHromTiskPDFVyslZk.Click();
  // The results are asked for in one request that names all four studies, including the finished
  // 903 and the deceased person's 904.
  CHECK(office.Asked().last() ==
        "redir=pdf_vysledky&skr[]=2025&skr[]=2026&sident[]=901&sident[]=902&sident[]=903&sident[]=904");
}

TEST_CASE("the overview of examinations counts the credits of passed subjects of the semester") {
  // For 901 the columns give the results 2 and 4 and the credits 5: the 3 credits of the failed
  // 9-B are left out. The examination of 902 lies in semester 2, so that study is listed with
  // empty columns. The code 9-B begins with a digit and has a hyphen, so it could not serve as a
  // bare column name.
  PrintingOffice office(
      R"(; delete from ZKOUS; insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSEM, ZVYSL, ZSPLSEM, ZBODY)
    select 901, '00001', '1', 'A1', '2026', '1', '2', 'S', 5 from DUAL union all
    select 901, '00002', '1', '9-B', '2026', '1', '4', 'N', 3 from DUAL union all
    select 902, '00001', '1', 'A1', '2026', '2', '1', 'S', 5 from DUAL)");
  CHECK(office.House.Rows(ExamOverviewSql({ "2026", "1" }, { "A1", "9-B" })).join(' ') ==
        "901|Černá Eva|2|4|5 902|Adam Petr|||");
}

TEST_CASE("enrolment sheets: those of the list are joined, and whoever gets none is named") {
  // 903 is in its first year and 904 is no longer studying, so neither gets a sheet. The row in
  // HIST turns the kind of sheet for 902 from stud into prer.
  PrintingOffice office(
      ";insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SROC) values (903, 912, '90010', 'B', 'S', 1);"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SROC) values (904, 912, '90010', 'B', 'Z', 2);"
      "insert into HIST (HTAB, HTYP, HPODTYP, HIDENT, HSKR) values ('S', 'S', 'P', 902, '2026')");
  office.Windows["formUniDotaz"] = [](Window dialog) {
    dialog.Get<TRadioButton>("rbJedenSouborZL").SetChecked(true);
    dialog.Click("btnOK");
  };
  office.Main->MHromTiskZL.Click();
  QStringList asked = office.Asked();
  // Sorted because the order of the sheets is not what this test is about.
  asked.sort();
  CHECK(asked == QStringList{ "redir=zaplist&sident=901&kod=stud", "redir=zaplist&sident=902&kod=prer" });
  const QString report = office.Said();
  CHECK(report.contains("903 - Adam Petr - 1. ročník matričního studia"));
  CHECK(report.contains("904 - Adam Petr - studium zanechal/absolvoval"));
  PdfKit joined;
  joined.LoadFromFile(office.Folder.filePath("tisk.pdf"));
  // One page for each of the two sheets shows that both went into the same file.
  CHECK(joined.GetPageCount() == 2);
}

TEST_CASE("self-payers: what was paid goes to the oldest fees, and only the last year shows an overpayment") {
  // For 901 the fees of 1000 and 500 were paid with 800 and 800,50. The 200 missing for 2024 is
  // taken from the later payment, leaving 600,50 against 500, so 2024 shows 0,00 and 2026 shows
  // 100,50. The fee of 2025 in state O does not count, and the year stays empty.
  TestHouse house(kStudies + R"(; update STUDIUM set SSTCISLO = SIDENT; delete from POPLATKY;
    insert into POPLATKY (PIDENT, TYP, STAV, VZNIK, ACASTKA, UHRAZENO)
      select SIDENT, 'XSAMO', 'S', date '2024-10-01', 1000, 800 from STUDIUM union all
      select 901, 'XSAMO', 'F', date '2026-10-01', 500, 800.5 from DUAL union all
      select 902, 'XSAMO', 'S', date '2026-10-01', 500, null from DUAL union all
      select 901, 'XSAMO', 'O', date '2025-10-01', 700, null from DUAL union all
      select 902, 'XSAMO', 'X', date '2025-10-01', 700, 100 from DUAL;
    insert into POPLATKY (PIDENT, TYP, STAV, SP1STAV, VZNIK, ACASTKA, UHRAZENO)
      values (902, 'XSAMO', 'F', 'X', date '2026-10-01', 900, null);
    insert into POPLATKY (ID, PIDENT, TYP, STAV, VZNIK, ACASTKA, UHRAZENO, KONSOLIDACE_ID, ODPIS)
      select 71, 902, 'XKONSOL', 'S', date '2026-11-01', 800, 200, null, null from DUAL union all
      select 72, 902, 'XSAMO', 'K', date '2024-10-01', 600, 200, 71, null from DUAL union all
      select 73, 902, 'XSAMO', 'S', date '2024-10-01', 50, null, null, 'A' from DUAL)");
  // The heading is skipped. The last line adds up the columns: 100,50 - 500 gives -399,50 for
  // 2026, and together with the -500 of 2024 this makes -899,50.
  CHECK(MakeSelfPayersTable("90010").Lines.mid(1) ==
        QStringList{ "2024;902;Adam;Petr;-500,00;2025;;;;;2026;902;Adam;Petr;-500,00;-1000,00",
                     "2024;901;Černá;Eva;0,00;2025;;;;;2026;901;Černá;Eva;100,50;100,50",
                     ";;;;-500,00;;;;;0,00;;;;;-399,50;-899,50/-899,50" });

  // The fees of 2026 are now in EUR at 25. For 901 it is 800,50 * 25 - 500 * 25 - 200 = 7312,50
  // and for 902 it is -12500, together the -5187,50 expected below.
  house.Run(
      R"(delete from FISKURZY; insert into FISKURZY (MENA, DEN, KURZ, JEDNOTKA, PROPOPLATKY) values ('EUR', date '2026-09-01', 25, 1, '2026');
               update POPLATKY set MENA = case when VZNIK < date '2026-01-01' then 'CZK' else 'EUR' end)");
  CHECK(MakeSelfPayersTable("90010").Lines.last() == ";;;;-500,00;;;;;0,00;;;;;-5187,50;-5687,50/-5687,50");
}

TEST_CASE("statements: languages of the form V 11-01 and the teaching load are counted from the examinations") {
  TestHouse house(kStudies + R"(; delete from ZKOUS; update STUDIUM set SFST = 'E', SSTAV = 'V' where SIDENT = 902;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SDSTUPR, SDSTAV) values (903, 912, '90010', 'R', 'A', date '2025-01-01', date '2026-10-31');
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SFST, SDRUH, SSTAV, SDSTUPR, SDSTAV, SDNOVAAKR)
      select 904, 911, '90010', 'D', 'B', 'Z', date '2025-09-01', date '2026-11-20', date '2026-11-20' from DUAL union all
      select 905, 911, '90010', 'D', 'B', 'S', date '2026-11-20', date '2026-11-20', null from DUAL;
    insert into POVINN (POVINN, VPLATIOD, VPLATIDO, PFAKULTA, VROZSAHPR1, VROZSAHCV1) values ('AJ', '1348', '9999', '90010', '2', '1');
    insert into PATRIB (POVINN, FAKULTA, PATRTYP, PATROD, PATRDO)
      select 'AJ', '90010', 'V11-A', '2020', '2030' from DUAL union all select 'NJ', '90010', 'V11-N', '2020', '2030' from DUAL;
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSEM, ZKUCIT1)
      select SIDENT, '00001', '1', 'AJ', '2026', '2', '00021' from STUDIUM union all select 901, '00002', '1', 'NJ', '2026', '1', null from DUAL;
    delete from ZKOUS where ZIDENT = 904)");  // they went along with the transfer
  QStringList lines;
  // Keeps the part of TEXT behind its last " - " and writes the two counts as CELKEM/PREZ_ABS.
  for (Dataset& row : Rows(StatementV11Sql(2026)))
    lines << row["RADKA"].Text() + " " + row["TEXT"].Text().section(" - ", -1) + " " + row["CELKEM"].Text() + "/" +
                 row["PREZ_ABS"].Text();
  CHECK(
      lines.join(';') ==
      "001 V11-A 3/2;001 V11-N 1/1;011 Celkem 3/2;012 v tom 1 jaz. 2/1;012 v tom 2 jaz. 1/1;020  /;030  /;400 celkem 0/1");
  // 42 hours are the 2 of VROZSAHPR1 and the 1 of VROZSAHCV1 times 14. Students are counted as
  // persons, not as studies.
  CHECK(
      house.Rows(
          "select UCITEL, PREDMET, STUDENTU, HODIN from table(pkg_pedagogicke_vykony.zobraz('2026', '90010', 14, 13))") ==
      QStringList{ "00021|AJ|2|42" });  // Adam has it in two studies
}

TEST_CASE("exports: an interrupted or failed run leaves no file") {
  TestHouse house;
  ShownMessages said;
  WindowScripts windows;
  const QTemporaryDir folder;
  TForm* shown = nullptr;
  // BPracuj runs the export inside the click. Without a ModalResult the run did not succeed and
  // the window is still open, so BZmiz has to close it. The form is kept in shown so that the
  // export can press a button of it while it runs.
  windows["FTinlib"] = [&](Window window) {
    shown = &window.Form;
    window.Get<TEdit>("EAdresar").SetText(folder.path());
    window.Click("BPracuj");
    if (!window.Form.ModalResult) window.Click("BZmiz");
  };
  const auto run = [&](const std::function<void()>& meanwhile) {
    // The line is written before meanwhile interferes, so the run already has output when it is
    // broken off. Step comes right after, as the place where a pressed BPrerusit can take effect.
    const auto write = [&](ExportRun& files) {
      files.WriteExportLine("první");
      meanwhile();
      files.Step();
      files.Table->Append();
    };
    const bool written = PrepareExportFile({ .Kind = ExportKind::StatisticsOfLastYear, .Year = 2026, .Write = write });
    return QString(written ? "written " : "") + QDir(folder.path()).entryList(QDir::Files, QDir::Name).join(' ');
  };
  // An empty text means two things at once: PrepareExportFile returned false and the folder holds
  // no file.
  CHECK(run([&] { Window{ *shown }.Click("BPrerusit"); }) == "");
  CHECK(run([] { throw Error("dotaz selhal"); }) == "");
  CHECK(run([] {}) == "written UCH90015.DBF UCH90015.TXT");
}

TEST_CASE("what needs rules or formats of other offices says that it is not done") {
  PrintingOffice office;
  TFStudent& f = *FStudent;
  // Each of these commands must answer with a message that begins "Systém ne", and none may leave
  // a file behind.
  for (TMenuItem* item : { &f.MPojistVypocet, &f.MPojistKontrola, &f.MPojistVystup, &f.MPojistUzavreni, &f.MHlaseni,
                           &f.MMatrika, &f.MTinlib, &f.MPodaciArch, &f.MStOsobaEdok, &f.MSpravaEDok }) {
    item->Click();
    CHECK_MESSAGE(office.Said().startsWith("Systém ne"), item->Name);
  }
  CHECK(office.Files().isEmpty());
}
