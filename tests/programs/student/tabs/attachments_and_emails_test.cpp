/*
 * Drives the attachments, e-mail and SMS commands of the student window by clicking its own
 * controls, then reads the database or a printed PDF to see what they did. Each case seeds a
 * TestHouse with SQL before it opens a RunningWindow, because the window works on that data.
 * Dialogs are answered through the global hooks AtModal, AtDialog and OpenOnDesktop, which have to
 * be set before the click that opens them. Messages gather in Said, and Take empties it, so a
 * message can be tied to one click.
 */
#include <QImage>
#include <QTemporaryDir>
#include <QUrl>

#include "platform/desktop/open_file.h"
#include "platform/desktop/processes.h"
#include "programs/student/running_window.h"

// Works through the global FStudent, so a RunningWindow must already exist. The study is chosen
// before the page is opened.
static void TurnTo(TTabSheet& page) {
  FStudent->LocateRecord("901");
  FStudent->NastavActivePage(page);
}

TEST_CASE("attachments tab: added, approved, rejected, made the photograph, cancelled and restored") {
  // Both attachments share a name, but only 801 belongs to study 901 and has a date of insertion,
  // from which the later 01.03.27 is derived: one year after 2026-03-01. The photograph row starts
  // as bmp with no image, so finding png beside a filled FOTO proves that the row was rewritten.
  TestHouse house(kStudies + R"(;
      update OSOBA set OMAIL = 'eva@skola.test' where OIDENT = 911;
      insert into STUDFOTO (OIDENT, FSIZE, SFRODC, FTYP) values (911, 'L', 'jiné', 'bmp');
      insert into UPPRILOHA (UPPID, UPSIDENT, UPPAPLIKACE, UPPNAZEVS, UPPTYPS, UPPDVLOZENI)
      select 801, 901, 'SLPO', 'a', 'pdf', date '2026-03-01' from DUAL union all
      select 802, 902, 'SLPO', 'a', 'pdf', null from DUAL)");
  RunningWindow window({ "Ano" });
  TurnTo(window->tsPriloha);
  const QTemporaryDir folder;
  QImage(30, 40, QImage::Format_Mono).save(folder.filePath("foto.png"));
  AtDialog = [&](CommonDialog& dialog) {
    return !(dynamic_cast<FileDialog&>(dialog).FileName = folder.filePath("foto.png")).isEmpty();
  };
  // The word is typed only in the window that offers values; any other modal window just gets
  // Enter.
  AtModal = [](TForm& form) {
    ProcessMessages();
    if (form.Name == "FOknoVyberHodnot") Type("foto");
    Press("Enter");
  };
  // One group per attachment in order of UPPID: SLPO|A|01.03.27|| reads as approved, valid until
  // that day, neither verified nor cancelled.
  const auto state = [&] {
    return house
        .Rows(
            "select UPPAPLIKACE, UPSCHVALENO, to_char(UPDPLATIDO, 'dd.mm.yy'), UPOVERENO, UPSTORNO from UPPRILOHA order by UPPID")
        .join(' ');
  };
  window->bNovaPril.Click();
  window->bFoto.Click();
  CHECK(house.Rows("select FTYP from STUDFOTO where OIDENT = 911 and FOTO is not null") == QStringList("png"));

  window->QPriloha.First();
  window->bSchval.Click();
  // The approval went to 801, yet the cursor now stands on the new FOTO row, so the verification
  // and rejection that follow fall on that one.
  CHECK(window->QPriloha["UPPAPLIKACE"].Text() == "FOTO");
  window->editUPOvereno.SetText("O");
  window->bOver.Click();
  // Drops what was said so far, as the next check compares the whole text.
  window.Said.Take();
  window->bZamitni.Click();
  CHECK(window.Said.Take() == "Studentovi byl odeslán e-mail o zamítnutí přílohy (fotografie).");
  CHECK(house.Rows("select KOMU_SIDENT from JOB_MAIL") == QStringList("901"));
  CHECK(state() == "SLPO|A|01.03.27|| SLPO|||| FOTO|Z||O|");

  window->QPriloha.First();
  window->bZrus.Click();
  CHECK(state() == "SLPO|Z|01.03.27||T SLPO|||| FOTO|Z||O|");
  // The same button cancels and restores. Restoring clears the T but does not bring the approval
  // back: 801 had A, and stays at Z.
  window->bZrus.Click();
  CHECK(state() == "SLPO|Z|01.03.27|| SLPO|||| FOTO|Z||O|");
  AtModal = {};
  AtDialog = {};
}

TEST_CASE("attachments tab: what is approved here counts for the admission that still waits for it") {
  for (const char* application : { "UIDENT", "null" }) {  // whose it is, or it was added here
    CAPTURE(application);
    // Both places of %1 get the same word. With UIDENT the attachment carries the application and
    // its USKR; with null it carries neither, and nvl2 gives it 2020. The two applications differ
    // in UPRIJAT, N for the first and A for the second.
    TestHouse house(kStudies + QString(R"(;
      update PARAMS set PAUCHVZDELANIDLEPRILOH = 'A';
      delete from FDOP2PRILOHY; insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) select FID, 'DSS', '1' from FDOPARAM;
      update PRIHLASKA set USIDENT = decode(UIDENT, 1, 901, 2, 902), USPIS = 'P', UDRUH = 'B', UFID = 1, UVZDELANI = 'N',
                           UPODKLADY = 'N', UPRIJAT = decode(UIDENT, 1, 'N', 'A');
      insert into UPPRILOHA (UPPID, UPUIDENT, UPSIDENT, UPSKR, UPPAPLIKACE)
      select 800 + UIDENT, %1, USIDENT, nvl2(%1, USKR, '2020'), 'DSS' from PRIHLASKA where UIDENT < 3)")
                                   .arg(application));
    const QString folder = WorkDir;
    LoadFacultyParams();
    WorkDir = folder;  // failed statements are written there
    RunningWindow window;
    // Three flags and a count run together. With null the count starts at 0, so AAA1 also demands
    // that the approval ties the attachment to the application.
    const auto states = [&] {
      return house.Rows(R"(
        select UVZDELANI || UVPRPREPOCITAT || UPODKLADYPREPOCITAT || (select count(*) from UPPRILOHA where UPUIDENT = UIDENT and UPSKR = USKR)
          from PRIHLASKA where UIDENT < 3 order by UIDENT)");
    };
    const QStringList before = states();
    for (const char* study : { "901", "902" }) {
      REQUIRE(window->LocateRecord(study));
      window->NastavActivePage(window->tsPriloha);
      window->bZamitni.Click();
      // In the first round the rejection must change nothing. In the second the first application
      // keeps what its approval gave it, and the other one stays untouched even after its own
      // approval below.
      CHECK(states() == (study == std::string("901") ? before : QStringList{ "AAA1", before[1] }));
      window->bSchval.Click();
    }
    CHECK(states() == QStringList{ "AAA1", before[1] });
  }
}

TEST_CASE("e-mails tab: a mail with a long subject and a word wider than the page is printed whole") {
  // The subject has 90 * 6 + 4 = 544 characters, and the 2000 letters W form a single word with no
  // place to break.
  TestHouse house(kStudies + R"(;
      insert into JOB_MAIL_TEXT (MAIL, SUBJECT, TEXT) values (801, ')" +
                  QString("Zápis ").repeated(90) + R"(dnes', ')" + QString("slovo ").repeated(900) +
                  QString(2000, 'W') + R"( konec');
      insert into JOB_MAIL (MAIL, KOMU_OIDENT, KOMU_SIDENT, KDOJEKDO) values (801, 911, 901, 'U');
      insert into JOB_MAIL_ATTACH (MAIL, NAZEV) values (801, 'rozvrh.pdf'))");
  RunningWindow window;
  TurnTo(window->tsEMaily);
  window->TTisk.Click();
  CHECK(window.Said.Take() == "Ve filtru není žádný e-mail, není co tisknout.");
  // Until this is ticked the list is empty and printing ends with the message above.
  window->chbMailyKdojekdo.SetChecked(true);
  window->LEmailText.OnDblClick(&window->LEmailText);  // it is no column of the study, which has a history
  CHECK(window.Said.Take() == "");
  QString text;
  // Reads the PDF instead of showing it. Runs of white space are collapsed, so a phrase split
  // between two lines is still found.
  OpenOnDesktop = [&](const QUrl& file) {
    text = RunProgram({ "pdftotext", { "-layout", file.toLocalFile(), "-" } }).Output.simplified();
    return true;
  };
  window->TTisk.Click();
  OpenOnDesktop = {};
  CHECK(text.count('W') == 2000);
  for (const char* part : { "Zápis dnes", "Přílohy: rozvrh.pdf", "(ID studia: 901)", "strana 2 z 2", "konec" })
    CHECK(text.contains(part));
}

TEST_CASE("SMS: one is queued for each listed person with a number, and none for the dead") {
  // The first update has no condition, so 912 has a number as well and is left out only for
  // OZEMREL. The queued number is the prefix and the mobile number without spaces.
  TestHouse house(kStudies +
                  "; update OSOBA set OPREDMOBIL = '+420', OMOBIL = '600 100 200';"
                  " update OSOBA set OZEMREL = 'A' where OIDENT = 912");
  RunningWindow window({ "Ano" });
  AtModal = [](TForm&) {
    ProcessMessages();
    Type("Zítra zavřeno");
    Press("Alt+O");
  };
  window->MHromSMS.Click();
  AtModal = {};
  CHECK(house.Rows("select OIDENT, CISLO, TEXT, POSLANO from JOB_SMS") ==
        QStringList("911|+420600100200|Zítra zavřeno|F"));
}
