/*
 * Drives HromadnePIS through its print dialog on a test database and checks what it returns, says
 * and stores. A test gives its starting rows as SQL to a LetterDesk, chooses the list with Show or
 * Open, and makes letters with Make or with its own handler for frmTiskVyzvy. The outcome is read
 * from DORUCOVANI, from the text of the stored PDF and from the messages in Said. Taking the
 * messages empties them, so a run is not judged by those of the run before. Steps within a test
 * build on one database, so their order matters.
 */
#include <QScopedValueRollback>

#include "../workshop/partners/seal_service.h"
#include "common/private_folder.h"
#include "domain/documents/dispatch/contact_data.h"
#include "domain/documents/dispatch/outdated_letters.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/documents/signing/stored_document_signing.h"
#include "domain/letters/dispatcher/letter_desk.h"
#include "domain/letters/dispatcher/letters_menu.h"
#include "domain/services/records_service/typed_files.h"
#include "failing_statement.h"
#include "records_service_in_use.h"
#include "shell/organisation_settings.h"

// Both the number and the sum of a fee come from the study: study 2 has fee 52 of 7772. A sum
// found in a letter therefore tells whose fee it is, on which the search for strangers' data in
// the first test relies.
static const QString kFees = R"(
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, MENA, VARS, FAKULTA, ROK, CISJED, SP1CASTKA, SP1SPLATNOSTR)
    select 50 + SIDENT, SIDENT, 'XSAMO', 'S', 7770 + SIDENT, 'CZK', '31', '90010', '2026', 'UZ/5' || SIDENT, 7770 + SIDENT,
           date '2026-06-02' from STUDIUM;
    update PARAMS set PAPOPUCET = '77', PAPOPBANKA = '9010';)";
// The condition on ID leaves out the fees that the house had before kFees. The text ends with
// "and", so the caller must add a condition, for example "SIDENT = 1".
static const QString kFeeList = "select * from STUD join POPLATKY on PIDENT = SIDENT where ID > 50 and ";

// Each code is made for studies 1, 2 and 4 in one process, with the failure in the middle.
// Whatever the failed letter of study 2 left in memory or in the database would then show up in
// the letter of study 4.
TEST_CASE("every code is made for several people in turn, and a letter that fails leaves nothing to the next") {
  const QScopedValueRollback nurses(SettingsForTests().PracticalNurseFaculties, CodeList{ "*90010*" });
  LetterDesk desk(kFees + R"(
    update STUDIUM set SDDIPL = date '2027-03-05', SSTIP = 'A', SDRUH = 'M', SROC = '4';
    insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA) select 900 + SIDENT, SIDENT, 'PRO', 1 from STUDIUM;
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, CJ, DATUMODESLANI, DATUMVYPRAVENI, DATUMDORUCENI)
    select SIDENT, KOD, 'UZ/9', sysdate, sysdate, sysdate - 12 from STUDIUM, TPISEMNOSTI where KOD in ('VYZVOV', 'VYZVY');
    update PRIHLASKA set USIDENT = UIDENT, UDROZH = date '2026-06-30', UPLATBA = 'N';
    update FDOPARAM set DUPLATIDO = date '2026-11-30'; update OBOR set JAZYK = 'ENG';
    delete from POPLATKY where TYP like 'UPRIZ%';
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA) select UIDENT, 'UPRIZ', 'S', 500 from PRIHLASKA;
    insert into TISKSABLONA (ID, TYP, FAKULTA, JAZYK, VEREJNA) select KOD, KOD, '90000', 'CZE', 'A' from TISKTYP where KOD in ('3', '23');
    delete from UZADOSTI;
    insert into UZADOSTI (ID, UIDENT, TYP, CJZ, DZADOST, DVYSLEDEKZ, VADAPODPIS)
    select UIDENT, UIDENT, 'P', 'O/' || UIDENT, sysdate, sysdate, 'A' from PRIHLASKA;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, DATUMDORUCENI, ID_ZADOSTI)
    select UIDENT, KOD, 'R/' || UIDENT, sysdate - 12, decode(KOD, 'VYZVOO', UIDENT) from PRIHLASKA, TPISEMNOSTI where KOD in ('ROZH', 'VYZVOO'))");
  RecordsServiceInUse::ReloadParameters();
  const QStringList surnames = { "Vzorný", "Příkladná", "Zkušební", "Modelová" };
  // One row holds the codes that need the same typing and the same state of study. The first
  // letter of State goes to SSTAV and the rest to SZSTAV: "Z2" gives Z and 2, while "S" leaves
  // SZSTAV empty, which Oracle keeps as null.
  const struct {
    QString Codes, Steps = {}, State = "S";
  } cases[] = {
    { "ROZP VYZVP1 SDELPNR INFOS PRSE ZKPOTV SMLOUVA" },
    { "USNENP", "", "N" },
    { "POZVPROM", "", "A" },
    { "VYZVP2 USNEZP", "edtNaFakultu=8.12.2026", "N" },
    { "USNEPP", "edtNaFakultu=8.12.2026|edtNaPostu=4.12.2026", "N" },
    { "USNEZR", "mmoUSNEZRCZ=podpis", "N" },
    { "VYZVOV", "mmoVYZVOVCZ=podpis" },
    { "VYZVPR", "edtKdyCZ=31.8.2027|edtDolozitDo=1.2.2027" },
    { "VYZVRL", "edtdny=15" },
    { "USNEZPO", "rbPodpisDekan" },
    { "NEZP01", "edtCJNEZP=UZ/1|edtCJVYZVYNEZP=V/1|edtCJDTNEZP=5.10.2026|edtDTTerminNEZP=26.10.2026", "Z2" },
    { "NEZP02",
      "edtCJNEZP=UZ/1|edtCJVYZVYNEZP=V/1|edtCJDTNEZP=5.10.2026|edtDTTerminNEZP=26.10.2026|edtPreruseni=1.9.2026",
      "ZP" },
    { "PREK01", "edtCJNEZP=UZ/1", "ZM" },
    { "SDELZS", "", "Z3" },
    { "ROZS ROZSP ROZPUP ROZPOP ROZOPR ROZUP USNEIS SDELSZ SDELZZ STANDEKOD PRODLVIZ PROT ROZS04 ROZUKS ROZHUP ROZHMO "
      "NABFOST STUDPOTV ROZS12 ROZS12Z ROZSPHD ROZSPHDZ" },
  };
  for (const auto& [codes, steps, state] : cases) {
    const QString begun = state == "ZM" ? "date '2010-09-15'" : "SDSTUPR";  // the longest study has run out
    desk.Run(
        QString("update STUDIUM set SSTAV = '%1', SZSTAV = '%2', SDSTUPR = %3").arg(state[0], state.mid(1), begun));
    for (const QString& code : codes.split(' ')) {
      for (const int study : { 1, 2, 4 }) {
        INFO(code, " ", study);
        desk.Open(kFeeList + QString("SIDENT = %1").arg(study));
        LetterRequest request{ .Code = code, .RequestId = "1", .RecordId = "1", .ParenthoodNotified = "3.3.2026" };
        // VYZVP1 and VYZVP2 are about a fee and must be told which one. VYZVPR begins with the
        // same letters, but gets no fee, hence the exception.
        if (code.startsWith("VYZVP") && code != "VYZVPR") request.Fee.Id = QString::number(50 + study);
        request.Examination = { "INF101", "Péče", "12.6.2026", "9:00", "Aula" };
        // The second person's letter is laid out, and then cannot be stored.
        CurrentUserId = study == 2 ? "not a number" : "2";
        const int made = desk.Make(request, steps + "|btnPDF");
        const QString stored = QString("DOCYID is not null and TYPSOUBORU = '%1' and SIDENT = %2").arg(code).arg(study);
        const std::string said = desk.Said.Take();
        INFO(said);
        // The number made is 1 for studies 1 and 4 and 0 for study 2. The same number is then
        // expected as the count of stored rows, so a letter reported as failed may not have left a
        // document behind.
        CHECK(made == (study != 2));
        CHECK((said == "PDF bylo úspěšně uloženo.") == (study != 2));
        CHECK(desk.Value("select count(*) from DORUCOVANI where " + stored).toInt() == made);
        if (!made) continue;
        const QString text = desk.Letter(stored);
        INFO(text);
        CHECK((text.contains(surnames[study - 1]) || text.contains(QString(R"("sident": "%1")").arg(study))));
        // Looks for the surname and the fee of the two other studies. In the letter of study 4,
        // for example, neither 7771 nor 7772 may occur.
        for (const int other : { 1, 2, 4 })
          CHECK((other == study ||
                 !(text.contains(surnames[other - 1]) || text.contains(QString::number(7770 + other)))));
      }
    }
  }
  CHECK(desk.Rows("select distinct TYPSOUBORU from DORUCOVANI where POPLATEKID is not null order by 1").join(' ') ==
        "ROZP VYZVP1 VYZVP2");
  // A null POPLATEKID does not satisfy the comparison, so letters that are not about fees are left
  // out of this count.
  CHECK(desk.Value("select count(*) from DORUCOVANI where POPLATEKID <> 50 + SIDENT") == "0");
  // Fee 52 is missing because the letter of study 2 was never stored: the day of the decision is
  // entered on a fee only together with its letter. The same holds for the rows of KVALIFIKACE,
  // where study 2 is missing too.
  CHECK(desk.Rows("select ID from POPLATKY where ID > 50 and ROZHODNUTI is not null order by ID").join(' ') == "51 54");
  CHECK(desk.Rows("select QSIDENT, QPOVINN from KVALIFIKACE order by 1").join(' ') == "1|INF101 4|INF101");
  // The working rows in XPOMTAB must be gone after the failed letters as well as after the stored
  // ones.
  CHECK(desk.Value("select count(*) from XPOMTAB where NAZEV = 'Tisk_Z_Exe'") == "0");
}

// The two attempts differ in nothing but STAV of the call. The second success proves that the
// other values of the call, sent 11 days ago and delivered 10 days ago, were sufficient, so the
// first refusal can come only from STAV.
TEST_CASE("an application is stopped for defects only after a call that is in force") {
  LetterDesk desk(R"(
    update PRIHLASKA set USIDENT = UIDENT; update STUDIUM set SSTAV = 'N';
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, CJ, DATUMODESLANI, DATUMDORUCENI, STAV)
    values (1, 'VYZVOV', 'UZ/1', sysdate - 11, sysdate - 10, 'S'))");
  desk.Show("SIDENT = 1");
  CHECK(desk.Make({ "USNEZR" }, "mmoUSNEZRCZ=podpis|btnPDF") == 0);
  desk.Run("update DORUCOVANI set STAV = null");
  CHECK(desk.Make({ "USNEZR" }, "mmoUSNEZRCZ=podpis|btnPDF") == 1);
}

// The calls left 20 days ago and arrived 10 days ago. The first applicant's attachment is 25 days
// old, so it came before the call and does not help him. Those of the second and third are 15 days
// old, after the dispatch but before the delivery, and the third is left out: the day of dispatch
// is what counts.
TEST_CASE("a list that is stopped for defects leaves out who has handed in something since he was called") {
  LetterDesk desk(R"(
    delete from UPPRILOHA; update PRIHLASKA set USIDENT = null, UVPR = '90', UPRIJAT = 'N', USPIS = 'O' where UIDENT < 4;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, DATUMODESLANI, DATUMDORUCENI)
    select UIDENT, 'VYZVOV', 'UZ/' || UIDENT, sysdate - 20, sysdate - 10 from PRIHLASKA where UIDENT < 4;
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPDVLOZENI, UPSCHVALENO)
    select 800 + UIDENT, UIDENT, USKR, 'ZIV', sysdate - decode(UIDENT, 1, 25, 15), decode(UIDENT, 2, 'Z') from PRIHLASKA where UIDENT < 4)",
                  'U');
  desk.Show("UIDENT < 4");
  CHECK(desk.Make({ "USNEZR" }, "chkHromadne|mmoUSNEZRCZ=podpis|btnPDF") == 2);  // the second one's was rejected
  const std::string said = desk.Said.Take();
  CHECK_MESSAGE(said.find("po výzvě předložil přílohu") != std::string::npos, said);
  // Once the application is linked to a study, the attachment may hang on the study instead.
  // Moving it from UPUIDENT to UPSIDENT must not hide it, so the third one is still left out until
  // his attachment is rejected too.
  desk.Run(
      "update PRIHLASKA set USIDENT = 3 where UIDENT = 3; update UPPRILOHA set UPUIDENT = null, UPSIDENT = 3 where UPPID = 803");
  desk.Show("UIDENT = 3");
  CHECK(desk.Make({ "USNEZR" }, "chkHromadne|mmoUSNEZRCZ=podpis|btnPDF") == 0);  // he brought it to the study office
  desk.Run("update UPPRILOHA set UPSCHVALENO = 'Z' where UPPID = 803");
  CHECK(desk.Make({ "USNEZR" }, "chkHromadne|mmoUSNEZRCZ=podpis|btnPDF") == 1);
}

// The three calls give the reasons podpis, diplom and scan, the last one in a row that came from a
// file. With nothing typed, each letter must repeat the reason of its own call, and the note of
// the uploaded call is not taken for a reason.
TEST_CASE("whose application is stopped for defects is told those for which he was called himself") {
  LetterDesk desk(R"(
    delete from UPPRILOHA; update PRIHLASKA set USIDENT = null, UVPR = '90', UPRIJAT = 'N', USPIS = 'O' where UIDENT < 4;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI, POZNAMKA, IMPORTFILENAME)
    select UIDENT, 'VYZVOV', sysdate - 20, sysdate - 10, decode(UIDENT, 1, 'podpis', 2, 'diplom', 'scan'),
           decode(UIDENT, 3, 'vyzva.pdf')
      from PRIHLASKA where UIDENT < 4)",
                  'U');
  desk.Show("UIDENT < 4");
  // The n-th expected text belongs to the applicant with UIDENT n, so the list may be shortened
  // only at its end. Its length is also the number of letters expected.
  const auto says = [&](const char* steps, const QStringList& defects) {
    // Former letters are deleted first. Otherwise the second run would meet those of the first,
    // which give other reasons, and would have to ask about them.
    desk.Run("delete from DORUCOVANI where TYPSOUBORU = 'USNEZR'");
    CHECK(desk.Make({ "USNEZR" }, steps) == defects.size());
    for (int n = 1; n <= defects.size(); ++n) {
      const QString text = desk.Letter(QString("TYPSOUBORU = 'USNEZR' and UIDENT = %1").arg(n)).simplified();
      CHECK_MESSAGE(text.contains("náležitosti: " + defects[n - 1] + "."), text);
    }
  };
  says("chkHromadne|btnPDF", { "podpis", "diplom" });  // nor does the third one get the reason of the first
  // A typed reason takes precedence over those of the calls. It also gives the third applicant a
  // letter, since he now has a reason.
  says("chkHromadne|mmoUSNEZRCZ=adresa|btnPDF", { "adresa", "adresa", "adresa" });
}

// Each case starts with what was sent before and states whether the letter may still be made. For
// applicants the question is which request or call the earlier letter belonged to, and for
// students whether it still belongs to the current procedure.
TEST_CASE("what was sent about another request, call or procedure neither bars a letter nor justifies it") {
  struct Sent {
    const char* Type;
    int DaysAgo;
    bool Delivered = true;
    // Zero stands for a letter about no request: nullif turns it into null before it is stored.
    int Request = 0;
  };
  // The pairs differ in one thing each. A ROZHNT about request 71 does not bar the one about 72,
  // but one about 72 does. A VYZVY supports ROZUKS after 9 or 100 days, but not after 210 or 900.
  // A ROZUKS sent 9 days ago bars another, while one of 800 days ago does not, once a new call has
  // gone out.
  const struct {
    QChar Program;
    QString Code, Steps;
    std::vector<Sent> Before;
    int Made;
  } cases[] = {
    { 'U', "ROZHNT", "btnPDF", { { "ROZHNT", 9, true, 71 } }, 1 },
    { 'U', "ROZHNT", "btnPDF", { { "ROZHNT", 9, true, 72 } }, 0 },
    { 'U', "ROZHUP", "btnPDF", { { "VYZVOPR", 9, true, 72 } }, 1 },
    { 'U', "ROZHMO", "chkHromadne|btnPDF", { { "ROZHMO", 9, true, 71 } }, 1 },
    { 'U', "USNEZR", "mmoUSNEZRCZ=podpis|btnPDF", { { "VYZVOV", 60 } }, 1 },
    { 'U', "USNEZR", "mmoUSNEZRCZ=podpis|btnPDF", { { "VYZVOV", 60 }, { "VYZVOV", 2, false } }, 0 },
    { 'S', "ROZUKS", "btnPDF", { { "VYZVY", 9 } }, 1 },
    { 'S', "ROZUKS", "btnPDF", { { "VYZVY", 900 } }, 0 },
    { 'S', "ROZUKS", "btnPDF", { { "VYZVY", 100 } }, 1 },
    { 'S', "ROZUKS", "btnPDF", { { "VYZVY", 210 } }, 0 },  // after the winter semester
    { 'S', "ROZUKS", "btnPDF", { { "VYZVY", 20 }, { "ROZUKS", 9 } }, 0 },
    { 'S', "ROZUKS", "btnPDF", { { "VYZVY", 900 }, { "ROZUKS", 800 }, { "VYZVY", 9 } }, 1 },
  };
  for (const auto& [program, code, steps, before, made] : cases) {
    // Every case gets a fresh desk, so that neither the letters sent before nor the one just made
    // reach the next case. The request always has number 72, and its type follows the code.
    LetterDesk desk(QString(R"(
      delete from UZADOSTI;
      update STUDIUM set SSTAV = 'S', SSPLNIL2 = 'N', SDSPLNIL2 = trunc(sysdate);
      update PRIHLASKA set UVPR = '90', UVPRPREZKUM = 'X', UPREZKUM = 'N', USIDENT = null, UZASTAVENEPRIJRIZ = 'A';
      insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, DVYSLEDEKZ, DZADOST) values (72, 1, '%1', 'S', sysdate, sysdate - 9))")
                        .arg(code == "ROZHUP"   ? "U"
                             : code == "ROZHMO" ? "M"
                                                : "N"),
                    program);
    for (const Sent& letter : before) {
      // The program letter makes the name of the column: U gives UIDENT and S gives SIDENT. A
      // delivered letter arrives one day after it was sent, so one sent 9 days ago was delivered 8
      // days ago. An undelivered one gets null.
      desk.Run(QString(R"(
        insert into DORUCOVANI (%1IDENT, TYPSOUBORU, ID_ZADOSTI, DATUMODESLANI, DATUMDORUCENI)
        values (1, '%2', nullif(%3, 0), sysdate - %4, %5))")
                   .arg(program)
                   .arg(letter.Type)
                   .arg(letter.Request)
                   .arg(letter.DaysAgo)
                   .arg(letter.Delivered ? QString("sysdate - %1").arg(letter.DaysAgo - 1) : "null"));
    }
    desk.Show(program + QString("IDENT = 1"));
    desk.Windows["frmTiskVyzvy"] = [&](Window dialog) {
      if (made) Operate(dialog, steps);
      if (dialog.Form.ModalResult == mrNone) dialog.Form.ModalResult = mrCancel;
    };
    // Only ROZHNT is told the number of its request. The other codes get none and have to find out
    // by themselves what the earlier letters were about.
    LetterRequest request{ code };
    request.WholeList = code == "ROZHUP";
    if (code == "ROZHNT") request.RequestId = "72";
    CHECK_MESSAGE(HromadnePIS(request) == made, code, " ", before.size(), " ", desk.Said.Take());
  }
}

// The former decision, number UZ/9, was made 360 days ago and never sent, while the call of the
// new procedure is 20 days old. An unsent letter is normally replaced by the next one of its type,
// which here would change the document of the old procedure.
TEST_CASE("the decision of a new procedure takes neither the row nor the number of a former one that never left") {
  LetterDesk desk("update STUDIUM set SSTAV = 'S', SSPLNIL2 = 'N', SDSPLNIL2 = trunc(sysdate)");
  StoreDelivery(9, "ROZUKS", PdfSaying("loni"), "SIDENT = 1, CJ = 'UZ/9', KDY = sysdate - 360");
  desk.Run(R"(
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI)
    values (1, 'VYZVY', sysdate - 20, sysdate - 19))");
  desk.Show("SIDENT = 1");
  for (int again = 0; again < 2; ++again) CHECK_MESSAGE(desk.Make({ "ROZUKS" }) == 1, desk.Said.Take());
  // The expected text stands for two rows, the old one with its number and a new one with none.
  // With the old row reused the result would have no slash at the end, and had the second round
  // added another row instead of replacing the new one, there would be two.
  CHECK(desk.Rows("select CJ from DORUCOVANI where TYPSOUBORU = 'ROZUKS' order by ID").join('/') == "UZ/9/");
}

// The letter of an undisturbed run serves as the measure. The same letter is then made again and
// again, with the first, second, third and so on statement failing, and each time there must be
// either no document or one with exactly the same text.
TEST_CASE("a letter that lacks what the database failed to give is not stored") {
  LetterDesk desk("update PRIHLASKA set USIDENT = UIDENT");
  desk.Show("SIDENT = 2");
  const QString steps = "mmoVYZVOVCZ=podpis|btnPDF";
  REQUIRE(desk.Make({ "VYZVOV" }, steps) == 1);
  const QString whole = desk.Letter("1 = 1");
  desk.Said.Take();
  // The loop has no upper bound of its own. It ends when n is greater than the number of
  // statements that the run executes, so it adapts by itself when the program starts to read more
  // or less.
  for (int n = 1;; ++n) {
    INFO(n);
    desk.Run("delete from DORUCOVANI");
    int made = 0;
    {
      // The inner block ends the failures before the checks, which ask the database themselves and
      // must not be the ones to fail.
      const FailingStatement failing(desk, n);
      made = desk.Make({ "VYZVOV" }, steps);
      if (!failing.Reached()) break;
    }
    // Counting DOCYID passes over rows where it is null, so the number compared is that of stored
    // documents, not that of rows.
    CHECK(desk.Value("select count(DOCYID) from DORUCOVANI").toInt() == made);
    CHECK(QString::fromStdString(desk.Said.Take()).contains("úspěšně") == (made == 1));
    // Not every failed statement has to prevent the letter. If it is made all the same, nothing
    // may be missing from it.
    if (made) CHECK(desk.Letter("1 = 1") == whole);
  }
}

// One letter goes through its whole life: refused without an application, previewed, signed with a
// wrong and a right password, replaced, marked as sent and skipped in a run. The last letter, of
// another type, is sealed. Each stage needs the rows that the previous one left.
TEST_CASE("a letter in two languages and two copies is signed in its original, and a preview stores nothing") {
  LetterDesk desk(
      "update TPISEMNOSTI set PECETENI = 'A' where KOD = 'USNEZP'; update STUDIUM set SSTAV = 'N'; update FDOPARAM set DUPLATIDO = date '2026-11-30'");
  CHECK(desk.Make({ "USNEPP" }) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).endsWith("studium nemá přihlášku"));
  desk.Run("update PRIHLASKA set USIDENT = UIDENT");
  const QString days = "edtNaFakultu=8.12.2026|edtNaPostu=4.12.2026|";
  const QString both = days + "chkAnglictina|rgCoTisk=1|chkHlava|";
  CHECK(desk.Make({ "USNEPP" }, both + "btnTisk") == 0);
  // The preview holds both copies in one document, and the list of rows is still empty after it.
  CHECK((desk.Viewed.contains("ORIGINÁL") && desk.Viewed.contains("STEJNOPIS") && desk.Deliveries("ID").isEmpty()));

  const QString signing = "chbElPodpis|eElPodpis=" + TestKeyFile() + "|edtHeslo=";
  // A wrong password must end the attempt before anything is stored. The next attempt, with the
  // right one, then finds a clean table and its row is the only one, which is why Deliveries can
  // be read as a single number.
  CHECK(desk.Make({ "USNEPP" }, both + signing + "jiné|btnPDF") == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("špatného heslo"));
  CHECK(desk.Make({ "USNEPP" }, both + signing + "heslo|btnPDF") == 1);
  const int row = desk.Deliveries("ID").toInt();
  // The original is in DOCYID and the counterpart in DOCYID2. Only the original is signed, and the
  // counterpart must not show the mark of a signature either.
  CHECK((IsValidlySigned(StoredPdf(row)) && !IsValidlySigned(StoredPdf(row, "DOCYID2"))));
  const QString original = desk.Letter("1 = 1"), counterpart = desk.Letter("1 = 1", "DOCYID2");
  CHECK((original.contains("Translation") && original.indexOf("Translation") < original.indexOf("ORIGINÁL")));
  CHECK((counterpart.contains("STEJNOPIS") && !counterpart.contains("Official signed")));
  CHECK(desk.Deliveries("POZNAMKA, EPKPODPISDEK, POSLATMAIL") == "1|13|A");

  CHECK(desk.Make({ "USNEPP" }, days + "btnPDF") == 1);  // replaces both
  // The letter was made again in one copy. It keeps its row, and the counterpart has to disappear
  // from it, or the row would hold two copies of different letters. The bar at the end is the
  // empty second column.
  CHECK(desk.Deliveries("ID, DOCYID2") == QString("%1|").arg(row));
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  // The handler serves the dialog of the first person and then those that a run opens for the
  // others. The flag tells them apart: the first call ticks the run, the later ones only fill in
  // the days.
  desk.Windows["frmTiskVyzvy"] = [&, first = true](Window dialog) mutable {
    if (!std::exchange(first, false)) return Operate(dialog, days + "btnPDF");  // each person is asked for
    // The first person's letter has been sent, so he cannot be given another by himself. The
    // button appears again once the run is ticked, which the following step needs, as it checks
    // that the button can be used.
    CHECK(!dialog.Get<TButton>("btnPDF").Visible());
    Operate(dialog, days + "chkHromadne|btnPDF");
  };
  desk.Show("SIDENT < 3");
  desk.Said.Take();
  CHECK(HromadnePIS({ "USNEPP" }) == 1);
  CHECK(desk.Said.Take() ==
        "Nepovedlo se provést hromadné generování PDF pro následující studenty: \n\n"
        "1 - Vzorný Adam - není povolené opakované vkládání písemnosti");

  SealStandIn seal(TestKeyFile(), "heslo");
  const PatientPartners patient;
  // No key or password is typed here. The signature must come from the seal, because PECETENI was
  // set to A for this type at the start.
  CHECK(desk.Make({ "USNEZP" }, "edtNaFakultu=8.12.2026|btnPDF") == 1);
  CHECK(IsValidlySigned(StoredPdf(desk.Value("select max(ID) from DORUCOVANI").toInt())));
}

// The first update gives each study its own day by adding SIDENT to 10 November: study 1 gets the
// 11th and study 3 the 13th. Study 2 gets none and study 4 keeps its former state, so two letters
// are made and two people are listed, each with his reason.
TEST_CASE("a bulk run gives each person his own values, lists whom it passes over, and stops at a failure") {
  LetterDesk desk(R"(
    update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SDSTAV = decode(SIDENT, 2, null, date '2026-11-10' + SIDENT) where SIDENT < 4;
    update STUDIUM set SDDIPL = date '2027-03-05' where SIDENT <> 3;
    update PRIHLASKA set USIDENT = UIDENT)");
  desk.Show("SIDENT < 5");
  CHECK(desk.Make({ "SDELZS" }, "chkHromadne|btnPDF") == 2);
  CHECK(QString::fromStdString(desk.Said.Take())
            .endsWith("2 - Příkladná Beata - nemá datum zanechání studia\n"
                      "4 - Modelová Dita - nesprávný stav, nebo důvod zanechání studia"));
  // The third person's letter is the one to look at, because two people before him were handled in
  // the same run. It must carry his own day and the clerk of his own faculty.
  const QString third = desk.Letter("SIDENT = 3");
  CHECK((third.contains("13.11.2026") && third.contains("Referent FF") && !third.contains("Referent PřF")));
  // A run goes through the whole list and must then return to the row on which the user stood.
  CHECK(desk.List.Row() == 0);

  desk.Run(R"(update STUDIUM set SSTAV = decode(SIDENT, 4, 'Z', 'A'), SDIPLNE = decode(SIDENT, 2, 'A'))");
  // Only the first person is left: the second does not take part, the third has no SDDIPL, as the
  // earlier update passed over him, and the fourth has another state.
  CHECK(desk.Make({ .Code = "POZVPROM", .WholeList = true }) == 1);
  CHECK(QString::fromStdString(desk.Said.Take())
            .endsWith("2 - Příkladná Beata - nezúčastní se promoce\n3 - Zkušební Cyril - nemá termín promoce\n"
                      "4 - Modelová Dita - neabsolvoval"));
  {
    // With this user nothing can be stored. The first failure ends the run and the message says
    // that the remaining records were not processed, in contrast to a person who merely does not
    // qualify and is only listed.
    const QScopedValueRollback storesNothing(CurrentUserId, QString("not a number"));
    CHECK(desk.Make({ .Code = "POZVPROM", .WholeList = true }) == 0);
    CHECK(desk.Said.Take().ends_with("Další záznamy už zpracovány nebyly."));
  }
  desk.Said.Take();
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  // The letter was marked as sent today, so the run makes none and names the day of dispatch. The
  // messages of the former run were taken just before, so the text can only come from this one.
  CHECK(desk.Make({ .Code = "POZVPROM", .WholeList = true }) == 0);
  CHECK(desk.Said.Take().find("1 - Vzorný Adam - písemnost už má, odeslána 21.12.2026") != std::string::npos);
  desk.Run(R"(
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, KDY, DATUMODESLANI, SPSLVYPRAVENIIDENT)
    values (1, 'POZVPROM', sysdate, sysdate, 'PISEMNOST-90010-3-v2'))");  // it came back
  desk.SetNow("2026-12-22 10:00:00");
  desk.Run("update STUDIUM set SDDIPL = date '2027-03-19' where SIDENT = 1");
  // Although the newest row is a sent one, the letter may be made again now that SDDIPL has moved
  // from 5 to 19 March and a day has passed. The clock is set back afterwards for the steps that
  // follow.
  CHECK(desk.Make({ .Code = "POZVPROM", .WholeList = true }) == 1);
  desk.SetNow("2026-12-21 10:00:00");
  desk.Said.Take();
  desk.Run("update STUDIUM set SSTAV = 'S'");
  // This time all four qualify, and the message has nothing but the count: no heading of a list of
  // failures may appear.
  CHECK(desk.Make({ "VYZVOV" }, "mmoVYZVOVCZ=podpis|chkHromadne|btnPDF") == 4);
  CHECK(desk.Said.Take() == "Hromadná akce generování PDF ukončena.\nPočet vygenerovaných dokumentů: 4");
  const QScopedValueRollback nurses(SettingsForTests().PracticalNurseFaculties, CodeList{ "*90010*" });
  desk.Run("update STUDIUM set SDRUH = 'M', SROC = '4'");
  // One of the four gets the letter, and the row in KVALIFIKACE shows that it is study 2. After
  // its dispatch the same run makes nothing.
  CHECK(desk.Make({ "PRSE" }, "edtZkKODPr=INF101|chkHromadne|btnPDF") == 1);
  CHECK(desk.Letter("TYPSOUBORU = 'PRSE'").contains("20.01.2026"));
  CHECK(desk.Value("select QSIDENT from KVALIFIKACE") == "2");
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate where TYPSOUBORU = 'PRSE'");
  CHECK(desk.Make({ "PRSE" }, "edtZkKODPr=INF101|chkHromadne|btnPDF") == 0);
}

// Two people have letters and the first one's is then signed. When a third joins the list, the run
// is repeated, and the question is whether the signed letter may be lost.
TEST_CASE(
    "a run for latecomers keeps the letters that were signed since the run before, unless the user wants others") {
  LetterDesk desk("update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-11-10' where SIDENT < 4");
  desk.Show("SIDENT < 3");
  REQUIRE(desk.Make({ "SDELZS" }, "chkHromadne|btnPDF") == 2);
  // The mode is switched on just for signing and off again, so that the runs that follow do not
  // sign their letters.
  SigningMode = kSignWithKeyFile;
  const int first = desk.Value("select min(ID) from DORUCOVANI").toInt();
  REQUIRE(SignStoredDeliveryDocument({ first, TestKeyFile(), "heslo" }).Signed);
  SigningMode = kNoSignature;
  desk.Show("SIDENT < 4");
  // The answer No has to come first: Yes replaces the signed letter, after which there would be
  // nothing left to keep. No makes the letters of the second and third person, Yes those of all
  // three.
  for (const bool replaces : { false, true }) {
    // This local object gives the answers and collects the messages of the round, so the text is
    // read from it and not from the desk.
    ShownMessages said({ replaces ? "Ano" : "Ne" });
    CHECK(desk.Make({ "SDELZS" }, "chkHromadne|btnPDF") == (replaces ? 3 : 2));
    CHECK((said.Take().find("1 - Vzorný Adam - podepsaná písemnost už čeká") == std::string::npos) == replaces);
    CHECK(IsValidlySigned(StoredPdf(first)) != replaces);
  }
  // Three rows after both rounds mean that the new letters took the place of the old ones.
  CHECK(desk.Deliveries("SIDENT") == "1 2 3");
}

// With UniversityInstallation set to 1 a letter may have been posted without any record of it. Its
// age must then decide: one of today is replaced without a question, one of a former day is kept
// unless the user says otherwise.
TEST_CASE("elsewhere than at the university a run for latecomers keeps letters of former days, which may be posted") {
  LetterDesk desk("update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-11-10' where SIDENT < 4");
  const QScopedValueRollback settings(SettingsForTests());
  SettingsForTests().UniversityInstallation = "1";
  desk.Show("SIDENT < 3");
  REQUIRE(desk.Make({ "SDELZS" }, "chkHromadne|btnPDF") == 2);
  REQUIRE(desk.Make({ "SDELZS" }, "chkHromadne|btnPDF") == 2);  // nobody posts them before he has seen them
  desk.Show("SIDENT < 4");
  desk.SetNow("2026-12-28 10:00:00");
  // This makes the second person's letter untrue, so it is made again even when the user answers
  // No. That answer therefore yields two letters, the corrected one and that of the third person,
  // while the first person keeps his.
  desk.Run("update STUDIUM set SDSTAV = date '2026-11-09' where SIDENT = 2");  // his letter is wrong
  for (const bool replaces : { false, true }) {
    ShownMessages said({ replaces ? "Ano" : "Ne" });
    CHECK(desk.Make({ "SDELZS" }, "chkHromadne|btnPDF") == (replaces ? 3 : 2));
    CHECK((said.Take().find("1 - Vzorný Adam - písemnost už má, ze dne 21.12.2026") == std::string::npos) == replaces);
  }
  CHECK(desk.Deliveries("SIDENT") == "1 2 3");
}

// Four people stand for four cases: a letter edited and put back in its own row, a plain letter, a
// separate recent file, and a file more than a year old. On No the second and the fourth get a
// letter, so the old file does not count. On Yes all four do.
TEST_CASE("a run for latecomers leaves out who has the letter from a file, unless the user wants others") {
  LetterDesk desk("update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-11-10' where SIDENT < 5");
  desk.Show("SIDENT < 3");
  REQUIRE(desk.Make({ "SDELZS" }, "chkHromadne|btnPDF") == 2);
  desk.Run("update DORUCOVANI set IMPORTFILENAME = 'upravené.pdf' where SIDENT = 1");  // in the place of the letter
  StoreDelivery(90, "SDELZS", PdfSaying("jiné"), "SIDENT = 3, IMPORTFILENAME = 'vlastní.pdf'");
  StoreDelivery(91, "SDELZS", PdfSaying("sken"), "SIDENT = 4, IMPORTFILENAME = 'sken.pdf', KDY = date '2025-11-20'");
  desk.Show("SIDENT < 5");
  for (const bool repeats : { false, true }) {
    ShownMessages said({ repeats ? "Ano" : "Ne" });
    CHECK(desk.Make({ "SDELZS" }, "chkHromadne|btnPDF") == (repeats ? 4 : 2));
    CHECK((said.Take().find("1 - Vzorný Adam - písemnost nahraná ze souboru") == std::string::npos) == repeats);
    // The person with a separate file keeps it beside the new letter, hence two rows after Yes. An
    // uploaded file of this kind is never overwritten.
    CHECK(desk.Value("select count(*) from DORUCOVANI where SIDENT = 3") == (repeats ? "2" : "1"));
  }
}

// Each type of letter is first made for one person with his own text or day, then for a list with
// another. The delivered calls inserted at the start are there for the last type, which needs a
// call before it can be made.
TEST_CASE("a letter that was made for one person with another text or day is not replaced by those of a list unasked") {
  LetterDesk desk(R"(
    update STUDIUM set SSTAV = 'N'; update PRIHLASKA set USIDENT = UIDENT, UVZDELANI = 'N';
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, CJ, DATUMODESLANI, DATUMDORUCENI)
    select SIDENT, 'VYZVOV', 'UZ/1', sysdate - 61, sysdate - 60 from STUDIUM)");
  const struct {
    QString Code, Own, OfList;
  } calls[] = { { "VYZVOV", "mmoVYZVOVCZ=diplom|", "mmoVYZVOVCZ=podpis|" },
                { "VYZVPR", "edtKdyCZ=1.1.2027|edtDolozitDo=29.1.2027|", "edtKdyCZ=1.1.2027|edtDolozitDo=15.1.2027|" },
                { "USNEZR", "mmoUSNEZRCZ=diplom|", "mmoUSNEZRCZ=podpis|" } };
  for (const auto& [code, own, ofList] : calls) {
    CAPTURE(code);
    desk.Show("SIDENT = 1");
    REQUIRE(desk.Make({ code }, own + "btnPDF") == 1);
    desk.Show("SIDENT < 3");
    // Packs the number of letters and the appearance of the question into one text, such as "1
    // asked", so that a single comparison covers both.
    const auto run = [&](const QString& answer) {
      ShownMessages said({ answer });
      const int made = desk.Make({ code }, ofList + "chkHromadne|btnPDF");
      return QString::number(made) + (said.Take().find("jiný den nebo jiné vady") == std::string::npos ? "" : " asked");
    };
    // On No only the second person gets a letter. On Yes both do, and from then on the stored
    // texts are equal to the typed ones, so the third run makes both again without asking.
    CHECK(run("Ne") == "1 asked");
    CHECK(run("Ano") == "2 asked");
    CHECK(run("Ne") == "2");  // they say the same now
    // Marks the first person's letter as edited outside. The reason to leave it alone is now that
    // it came from a file, not that it differs, so the question about another day or reason must
    // not appear.
    desk.Run("update DORUCOVANI set IMPORTFILENAME = 'upravené.pdf' where SIDENT = 1 and DATUMODESLANI is null");
    CHECK(run("Ne") == "1");
    CHECK(run("Ano") == "2");  // in the place of the edited one, not beside it
    // Counting only unsent rows keeps the calls inserted at the start out of the result when the
    // code is VYZVOV itself.
    CHECK(desk.Value("select count(*) from DORUCOVANI where DATUMODESLANI is null and TYPSOUBORU = '" + code + "'") ==
          "2");
  }
}

// The description in the template, a name and a caption with a colon between them, gives the
// dialog one text field for the reason. A reason typed for one person must survive a later run
// that types another.
TEST_CASE("a decision that gives one person reasons of his own is not replaced by those of a list unasked") {
  LetterDesk desk(R"(
    update STUDIUM set SSTIP = 'A', SSTAV = 'S'; delete from STIP;
    insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA)
    select 900 + SIDENT, SIDENT, (select min(KOD) from TSTIP where STIPX = 'A'), 1000 from STUDIUM;
    update TISKSABLONA set POPISEK = 'text_duvod:Důvod' where TYP = '4')");
  // The sign "<" in the condition decides whether the run for the whole list is ticked. A
  // condition for a single person therefore has to be written with "=".
  const auto run = [&](const QString& list, const QString& reason, const QString& answer = "Ne") {
    ShownMessages said({ answer });
    desk.Show(list);
    desk.Windows["frmTiskVyzvy"] = [&](Window dialog) {
      Window{ *FindForm("FTiskSablona") }.Get<TEdit>("EC_0").SetText(reason);
      Operate(dialog, list.contains('<') ? "chkHromadne|btnPDF" : "btnPDF");
    };
    const int made = HromadnePIS({ "ROZS04" });
    return QString::number(made) + (said.Take().find("která uvádí jiné údaje") == std::string::npos ? "" : " asked");
  };
  // The first run gives all three the letter without a reason. The first person then gets one of
  // his own, a run with another reason asks and on No makes only two, and on Yes all three. The
  // last run types the same reason again and has nothing to ask about.
  CHECK(run("SIDENT < 4", "") == "3");
  CHECK(run("SIDENT = 1", "olympiáda") == "1");
  CHECK(run("SIDENT < 4", "prospěch") == "2 asked");
  CHECK(desk.Letter("SIDENT = 1").contains("olympiáda"));
  CHECK(run("SIDENT < 4", "prospěch", "Ano") == "3 asked");
  CHECK(run("SIDENT < 4", "prospěch") == "3");
  CHECK(desk.Value("select count(*) from DORUCOVANI") == "3");
}

// The list is opened first and the rows are changed behind it, so its values are out of date when
// the letter is made. Each person has another change: new name and address, another state, a
// deleted study and another kind of study.
TEST_CASE("a letter says what is true now, whatever the list showed in the morning") {
  LetterDesk desk("update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-11-10' where SIDENT < 5");
  desk.Show("SIDENT < 5");
  desk.Run(R"(
    update STUDIUM set SDRUH = 'C' where SIDENT = 4;
    update OSOBA set OPRIJMENI = 'Provdaná', OPOHL = '2', OULICE = 'Nová 9' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1);
    update STUDIUM set SSTAV = 'S', SZSTAV = null where SIDENT = 2;
    delete from STUDIUM where SIDENT = 3)");
  CHECK(desk.Make({ "SDELZS" }, "chkHromadne|btnPDF") == 1);
  const std::string said = desk.Said.Take();
  // The second person's reason stands before the third one's: people are listed in the order of
  // the list, even when a row no longer exists.
  CHECK_MESSAGE(said.find("nesprávný stav") < said.find("smazal jiný uživatel"), said);
  CHECK_MESSAGE(said.find("tento druh studia nekončí prohlášením") != std::string::npos, said);
  const QString letter = desk.Letter("SIDENT = 1").simplified();
  // The salutation has to follow the changed OPOHL as well as the name and address. Otherwise the
  // letter would mix old and new facts about one person.
  CHECK_MESSAGE((letter.contains("Provdaná Nová 9") && letter.contains("Vážená paní")), qPrintable(letter));
}

// Eight letters are made, but six rows remain: the second request for examination B and the second
// one for scholarship 77 replace the letters they repeat, while the others concern different
// matters.
TEST_CASE("a letter takes the place of the last one only when both are about one matter") {
  LetterDesk desk(R"(
    update STUDIUM set SSTIP = 'A'; delete from STIP;
    insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA) select 76 + level, 1, 'PRO', level from DUAL connect by level <= 2)");
  desk.Show("SIDENT = 1");
  const LetterRequest first{ .Code = "ZKPOTV", .Examination = { "A", "Anatomie", "12.6.2026", "9:00", "Aula" } };
  const LetterRequest second{ .Code = "ZKPOTV", .Examination = { "B", "Biologie", "14.6.2026", "9:00", "Aula" } };
  for (const LetterRequest& request : { LetterRequest{ "INFOS" },
                                        { .Code = "ROZS04", .RecordId = "77" },
                                        { .Code = "ROZS04", .RecordId = "78" },
                                        first,
                                        second,
                                        second,
                                        { "PRODLVIZ" },
                                        { .Code = "ROZS04", .RecordId = "77" } })
    CHECK(desk.Make(request) == 1);
  // Some ten weeks later the old INFOS and PRODLVIZ are not reused. The first of each adds a row
  // and the repeated INFOS replaces the one just made, which brings the six rows to eight.
  desk.SetNow("2027-03-01 10:00:00");
  CHECK(desk.Make({ "INFOS" }) + desk.Make({ "INFOS" }) + desk.Make({ "PRODLVIZ" }) == 3);
  CHECK(desk.Deliveries("TYPSOUBORU") == "INFOS ROZS04 ROZS04 ZKPOTV ZKPOTV PRODLVIZ INFOS PRODLVIZ");
  // Each of the two scholarships points to its own decision, also after the one for 77 has been
  // made twice.
  CHECK(desk.Value("select count(distinct IDROZH) from STIP") == "2");
}

// With the service in use a letter has to get its number before its PDF can be complete. The test
// follows a preview, repeated letters, a refusal that concerns one person and a failure of the
// service itself.
TEST_CASE("the records service numbers a letter once and gets its PDF; its refusal is never a success") {
  LetterDesk desk("update TPISEMNOSTI set KONTROLOVATDS = 'N'; update PRIHLASKA set USIDENT = UIDENT");
  RecordsServiceInUse service(desk);
  // A preview must not use up a number, so the letter shows a notice in its place.
  desk.Make({ "VYZVOV" }, "mmoVYZVOVCZ=podpis|btnTisk");
  CHECK(desk.Viewed.contains("Bude generováno SPSL"));
  // VYZVOV is made twice and has one row at the end, so the second letter keeps the row. Each time
  // the number in the row has to be printed in the stored letter too.
  for (const QString code : { "VYZVOV", "VYZVOV", "PRODLVIZ" }) {
    CHECK(desk.Make({ code }, (code == "VYZVOV" ? "mmoVYZVOVCZ=podpis|" : "") + QString("btnPDF")) == 1);
    CHECK(desk.Said.Take() == "PDF bylo úspěšně uloženo.");
    const QString number = desk.Value(QString("select CJ from DORUCOVANI where TYPSOUBORU = '%1'").arg(code));
    CHECK((!number.isEmpty() && desk.Letter("CJ = '" + number + "'").contains(number)));
  }
  CHECK(desk.Deliveries("TYPSOUBORU") == "VYZVOV PRODLVIZ");

  // The service refuses the letter for the closed file. That is the matter of one person: he is
  // listed with the reason the service gave, and the run goes on to the second one, who gets his
  // letter.
  CloseStudentFile("1");
  desk.Show("SIDENT < 3");
  CHECK(desk.Make({ "INFOS" }, "chkHromadne|btnPDF") == 1);
  CHECK(desk.Said.Take().ends_with("\n1 - Vzorný Adam - Spis není otevřen."));
  CHECK(desk.Deliveries("SIDENT, TYPSOUBORU").endsWith("1|PRODLVIZ 2|INFOS"));

  // Here the service itself fails, so going on would fail for the others as well. The run ends
  // with no letter and says that the rest was not processed.
  service.Server.Fail(kPartnerFaults[0]);
  desk.Show("SIDENT in (2, 4)");
  CHECK(desk.Make({ "VYZVOV" }, "mmoVYZVOVCZ=podpis|chkHromadne|btnPDF") == 0);
  const std::string said = desk.Said.Take();
  CHECK_MESSAGE(said.ends_with("Další záznamy už zpracovány nebyly."), said);
}

// The requests get numbers 7 and 8 from the studies 1 and 2. Both belong to the same student, so
// their letters can be told apart only by the request.
TEST_CASE("a template letter carries the typed values, keeps its original second, and is whole or not at all") {
  LetterDesk desk(R"(
    update TISKSABLONA set POPISEK = 'area_duvod:Důvod' where TYP = '13';
    insert into SPREZKUMY (ID, IDENT, TYP) select 6 + SIDENT, 1, 'I' from STUDIUM where SIDENT < 3)");
  const LetterRequest request{ .Code = "ROZUP", .ReferenceNumber = "F/7-1", .RequestId = "7" };
  // The typed text holds characters that could have a meaning of their own in a template or a
  // transfer, as well as a line break. They must reach the service unchanged.
  desk.Windows["frmTiskVyzvy"] = [](Window dialog) {
    Window{ *FindForm("FTiskSablona") }.Get<TMemo>("MAREA_0").SetText("a~b #SKR\nZAVINAC");
    dialog.Click("btnPDF");
  };
  CHECK(HromadnePIS(request) == 1);
  CHECK(desk.Letter("1 = 1").contains(R"("area_duvod": "a~b #SKR\nZAVINAC")"));
  // In this letter the value of orig is 2 in the first document and 1 in the second, so a change
  // of the order in which the two copies are requested would be noticed here.
  CHECK(desk.Letter("1 = 1").contains(R"("orig": "2")"));
  CHECK(desk.Letter("1 = 1", "DOCYID2").contains(R"("orig": "1")"));
  // Only request 7 gets a day in DPROVEDENI. Request 8 has no letter yet and must stay untouched.
  CHECK(desk.Rows("select ID from SPREZKUMY where DPROVEDENI is not null").join(' ') == "7");

  const QString before = desk.Deliveries("DOCYID, DOCYID2");
  // The letter already exists, so each fault strikes while it is being replaced. If the new one is
  // not made, both old documents must still be there; one new and one old copy is what must not
  // happen.
  for (const PartnerFault fault : kPartnerFaults) {
    desk.Web.Server.Fail(fault);
    if (desk.Make(request) == 0) CHECK(desk.Deliveries("DOCYID, DOCYID2") == before);
  }
  desk.Web.Server.Fail(PartnerFault::None);
  CHECK(desk.Make({ .Code = "ROZUP", .RequestId = "8" },
                  "rbOrig|chbElPodpis|eElPodpis=" + TestKeyFile() + "|edtHeslo=heslo|btnPDF") == 1);
  // The sign of a document number is 1 where there is one and null otherwise. The first row thus
  // has a counterpart and the reference number from the request, while the second, made only as an
  // original, has neither.
  CHECK(desk.Deliveries("ID_SPREZKUMY, CJ, sign(DOCYID2)") == "7|F/7-1|1 8||");
  CHECK(IsValidlySigned(StoredPdf(desk.Value("select max(ID) from DORUCOVANI").toInt())));
  // Two documents belong to request 7 and one to request 8. Those replaced on the way must have
  // been removed.
  CHECK(desk.Value("select count(*) from DOCY") == "3");
}

// The result of the request changes four times and the letter is made anew after each change.
// Before that, from the second round on, the old letter has to be reported as outdated, and
// afterwards it may leave.
TEST_CASE("an answer to a student may leave when it was made anew after his request got another result") {
  LetterDesk desk("insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) values (7, 1, 'C', '2', 'X')");
  desk.Show("SIDENT = 1");
  const auto why = [&] {
    return WhyOutdated(ReadOutgoingDocument(desk.Value("select max(ID) from DORUCOVANI").toInt()));
  };
  // The result M comes twice on purpose. A letter is compared with the result for which it was
  // last made, so the return to M after V counts as a change like any other.
  for (const char* result : { "M", "V", "M", "N" }) {
    CAPTURE(result);
    desk.Run(QString("update SPREZKUMY set VYSLEDEKF = '%1'").arg(result));
    if (desk.Deliveries("ID") != "") CHECK(why() == "výsledek se od té doby změnil");
    CHECK(desk.Make({ .Code = "ROZPOP", .RequestId = "7" }) == 1);
    CHECK(why() == "");
  }
  CHECK(desk.Deliveries("TYPSOUBORU") == "ROZPOP");
}

// Studies 1, 2, 3 and 6 have a doctoral decision and study 4 has none. Study 3 is marked for
// recalculation, and study 6 ended on 30 September, just before the first month, 202610. After the
// merit scholarships the test turns to these decisions and changes a few values at a time, so each
// expectation rests on all the changes before it.
TEST_CASE("decisions on scholarships check each study and choose their variant") {
  LetterDesk desk(R"(
    update STUDIUM set SSTIP = 'A' where SIDENT < 3;
    delete from STIP; insert into STIP (STIPID, SIDENT, TYPSTIP) select 75 + level, 1, 'PRO' from DUAL connect by level <= 2;
    insert into SPREZKUMY (ID, IDENT, TYP, OBDRZENO, SKR) values (1, 1, 'E', date '2026-09-30', '2026');
    insert into SPREZKUMY (ID, IDENT, TYP, OBDRZENO, SKR) values (2, 2, 'C', date '2026-10-01', '2025');
    insert into DP_ROZHODNUTI (ID, SIDENT, ID_ZADOSTI, HODNOCENI, PREPOCITAT)
    select SIDENT, SIDENT, SIDENT, 'A', decode(SIDENT, 3, 'A', 'N') from STUDIUM where SIDENT in (1, 2, 3, 6);
    update DP_ROZHODNUTI set OBDOBIOD = '202610', SKR = '2026';
    update STUDIUM set SDSTAV = date '2026-09-30' where SIDENT = 6;
    update STUDIUM set SFST = 'E', SDDRUHFST = date '2026-11-01' where SIDENT = 2;
    insert into DP_DOPLATEK (ID, IDROZHODNUTI) select ID, ID from DP_ROZHODNUTI)");
  desk.Show("SIDENT in (1, 2, 3, 6)");
  CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 1);
  CHECK(QString::fromStdString(desk.Said.Take())
            .endsWith("Beata - neznámá výše stipendia\n3 - Zkušební Cyril - nemá nárok na prospěchové stipendium\n"
                      "6 - Modelová Dita - nemá odpovidající stav studia"));
  // The scholarship has to point to the letter just made. This link is what later tells that it
  // has been decided on.
  CHECK(desk.Value("select max(IDROZH) from STIP") == desk.Deliveries("ID"));
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 0);  // it was for the former months, too
  CHECK(QString::fromStdString(desk.Said.Take()).contains("1 - Vzorný Adam - rozhodnutí o stipendiu už bylo odesláno"));
  desk.Show("SIDENT in (1, 2, 3, 4, 6)");
  // The list now includes study 4. Two letters are made, for studies 1 and 2, and the other three
  // are named with three different reasons.
  CHECK(desk.Make({ .Code = "ROZS12", .WholeList = true }) == 2);
  CHECK(QString::fromStdString(desk.Said.Take())
            .endsWith("má rozhodnutí určené k přepočtu\n4 - Modelová Dita - nemá vygenerované rozhodnutí stran DSP\n"
                      "6 - Modelová Dita - studium skončilo dřív, než rozhodnutí začíná platit"));
  // One run chooses a variant for each person: the request of study 1 has type E and gets ROZS12,
  // that of study 2 has type C and gets ROZSPHDZ. Each decision is joined to its own letter.
  CHECK(desk.Rows("select r.ID, TYPSOUBORU from DP_ROZHODNUTI r join DORUCOVANI d on d.ID = r.ID_ROZHODNUTI order by 1")
            .join(' ') == "1|ROZS12 2|ROZSPHDZ");
  // Lifting the mark for recalculation lets study 3 in. The other two letters have been sent, so
  // he is the only one to get a letter.
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate; update DP_ROZHODNUTI set PREPOCITAT = 'N'");
  CHECK(desk.Make({ .Code = "ROZS12", .WholeList = true }) == 1);  // the latecomer's
  CHECK(desk.Rows("select SIDENT from DORUCOVANI where DATUMODESLANI is null").join(' ') == "3");
  desk.Run("update DORUCOVANI set SIDENT = 5 where SIDENT = 3");  // the study from which he has passed into this one
  CHECK(desk.Make({ .Code = "ROZS12", .WholeList = true }) == 1);
  CHECK(desk.Rows("select SIDENT from DORUCOVANI where DATUMODESLANI is null order by 1").join(' ') == "3 5");
  // From here the choice of the variant is asked for directly, without making a letter. Decision 9
  // is the newer one of study 1 and shares request 1 with the first. What matters is whether it
  // belongs to the same year.
  desk.Run("insert into DP_ROZHODNUTI (ID, SIDENT, ID_ZADOSTI, SKR) values (9, 1, 1, '2026')");
  CHECK(DoctoralDecisionOf("1").Code == "ROZS12Z");                // it changes the first one on the request
  desk.Run("update DP_ROZHODNUTI set SKR = '2027' where ID = 9");  // nobody asks anew each September
  CHECK(DoctoralDecisionOf("1").Code == "ROZS12");
  desk.Run("update SPREZKUMY set TYP = 'EZ', OBDRZENO = date '2027-02-01' where ID = 1");  // changed last year's
  CHECK(DoctoralDecisionOf("1").Code == "ROZSPHD");
  desk.Run("update SPREZKUMY set OBDRZENO = null, DSTAV = date '2027-09-12' where ID = 1");  // nobody has opened it yet
  CHECK(DoctoralDecisionOf("1").Code == "ROZSPHD");
  desk.Run("delete from DP_ROZHODNUTI where ID = 9");
  // Study 2 changed SFST to E on 1 November before, after the starting month 202610, and got a
  // letter. With the change on 15 October, within that month, it gets none.
  desk.Run("delete from DORUCOVANI; update STUDIUM set SDDRUHFST = date '2026-10-15' where SIDENT = 2");
  desk.Show("SIDENT = 2");
  CHECK(desk.Make({ .Code = "ROZS12", .WholeList = true }) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("už nestuduje prezenčně"));
  desk.Run("update STUDIUM set SFST = 'D' where SIDENT = 2");

  desk.Run("delete from DORUCOVANI; update TISKSABLONA set POPISEK = 'area_duvod:Důvod' where TYP = '45'");
  desk.Show("SIDENT = 2");
  desk.Windows["frmTiskVyzvy"] = [](Window dialog) {
    Window{ *FindForm("FTiskSablona") }.Get<TMemo>("MAREA_0").SetText("vyšší úvazek");
    // This button makes a preview from the template in a private folder. The file is found by the
    // end of its name, and it must already hold the number of the record.
    dialog.Click("btnNahledSablony");
    const QDir previews = QFileInfo(PrivateFileName()).dir();
    const QString preview = previews.filePath(previews.entryList({ "*TMP_2.PDF" }).value(0));
    CHECK(TextOfPdf(LoadFile(preview)).contains(R"("id_zaznamu": "2")"));
    // The dialog is still open after the preview, so the typed reason has to reach the stored
    // letter without being typed again.
    dialog.Click("btnPDF");
  };
  CHECK(HromadnePIS(DoctoralDecisionOf("2")) == 1);
  CHECK(desk.Letter("TYPSOUBORU = 'ROZSPHDZ'").contains("vyšší úvazek"));

  SettingsForTests().UniversityInstallation = "1";  // elsewhere nobody records the legal force of what left on paper
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate - 40");
  // All letters were sent 40 days ago. While the day of posting is missing or only 20 days old,
  // legal force is still awaited; after 40 days it is taken as reached, although nobody has
  // recorded it.
  for (const auto& [posted, waits] : { std::pair("null", true), { "sysdate - 20", true }, { "sysdate - 40", false } }) {
    desk.Run(QString("update DORUCOVANI set DATUMVYPRAVENI = ") + posted);
    CHECK(HasDspDecisionWithoutLegalForce("2", "0") == waits);
  }
  // Nor its dispatch. The next year's decision on the same request leaves it as it is.
  desk.Run(R"(
    insert into DP_ROZHODNUTI (ID, SIDENT, ID_ZADOSTI, HODNOCENI, PREPOCITAT, OBDOBIOD, SKR) values (9, 2, 2, 'A', 'N', '202710', '2027');
    insert into DP_DOPLATEK (ID, IDROZHODNUTI) values (9, 9); update TISKSABLONA set POPISEK = null)");
  // The letter for the first year is unsent. At an age of 20 days it still holds back the next
  // year's decision, and at 40 days it counts as gone, so the new decision gets a letter of its
  // own.
  for (const auto& [posted, made] : { std::pair("20", 0), { "40", 1 } }) {
    desk.Run(QString("update DORUCOVANI set DATUMODESLANI = null, KDY = sysdate - ") + posted);
    CHECK(desk.Make({ .Code = "ROZS12", .WholeList = true }) == made);
  }
  CHECK(desk.Value("select count(distinct ID_ROZHODNUTI) from DP_ROZHODNUTI where SIDENT = 2") == "2");

  // One that is overtaken before it has a letter never gets any.
  for (const auto& [former, made] : { std::pair("null", 0), { "1", 1 } }) {
    desk.Run(
        QString("delete from DORUCOVANI; update DP_ROZHODNUTI set ID_ROZHODNUTI = decode(ID, 2, %1) where SIDENT = 2")
            .arg(former));
    CHECK(desk.Make({ .Code = "ROZS12", .WholeList = true }) == made);
    CHECK(QString::fromStdString(desk.Said.Take()).contains("dřívější rozhodnutí bez písemnosti") == !made);
  }
}

// Each month from October to December is granted 5000 by a decision entered at noon on 20
// November. October was paid before that day, and December was paid with the same 5000. November
// was paid with 9000 on the very day of entry, so it is the one to be named. The check runs for
// one person and for a whole list.
TEST_CASE("a doctoral decision names the months that the former one has paid while it waited for its letter") {
  for (const bool list : { false, true }) {
    LetterDesk desk(R"(
      delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK'); delete from WSTIP;
      insert into DP_ROZHODNUTI (ID, SIDENT, HODNOCENI, PREPOCITAT, OBDOBIOD, KDY)
        values (2, 2, 'A', 'N', '202610', date '2026-11-20' + 0.5);
      insert into DP_DOPLATEK (ID, IDROZHODNUTI, ROKMESOD, VYPLATIT)
        select level, 2, 202609 + level, 5000 from DUAL connect by level <= 3;
      insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, CASTKA, WDP)
        select 2, 'DOK', '202610', 9000, date '2026-11-01' from DUAL union all select 2, 'DOK', '202611', 9000, date '2026-11-20' from DUAL
        union all select 2, 'DOK', '202612', 5000, date '2026-12-01' from DUAL)");
    desk.Show("SIDENT = 2");
    CHECK(desk.Make({ .Code = "ROZS12", .WholeList = list }) == 1);
    CHECK(QString::fromStdString(desk.Said.Take()).contains("Za 2026/11 už byla vyplacena jiná částka."));
  }
}

// The first person has 1500 of one type and 7000 of another, and the second one only 1500. A
// letter decides on one scholarship, so the message has to say which other one still waits, or it
// would be forgotten.
TEST_CASE("who has merit scholarships of two types or sums is named in a run until both are decided on") {
  LetterDesk desk(R"(
    update STUDIUM set SSTIP = 'A'; delete from STIP;
    insert into TSTIP (KOD, NAZEV, STIPX) values ('PRZ', 'stipendium za soutěž', 'A');
    insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, ROKMES) select 80 + SIDENT, SIDENT, 'PRO', 1500, '202610' from STUDIUM where SIDENT < 3;
    insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, ROKMES) values (90, 1, 'PRZ', 7000, '202610'))");
  const char other[] = "1 - Vzorný Adam - má i prospěchové stipendium 1500 Kč bez rozhodnutí";
  desk.Show("SIDENT < 3");
  desk.Run("update STIP set VYPLATIT = 'N' where SIDENT = 2");
  CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 1);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("stipendium se mu nemá vyplatit"));
  // Each person's own mark takes a scholarship out. With the 7000 marked, the choice falls on the
  // 1500, which the link to scholarship 81 confirms.
  desk.Run("update STIP set VYPLATIT = 'N' where STIPID = 90");  // only that one of his two
  CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 1);
  CHECK(desk.Value("select STIPID from STIP where IDROZH = (select max(ID) from DORUCOVANI)") == "81");
  desk.Run("update STIP set VYPLATIT = null, IDROZH = null where SIDENT = 1; delete from DORUCOVANI");
  desk.Said.Take();
  // The same mark on the whole type does not take anybody out, so both people get a letter and the
  // remaining scholarship is named.
  desk.Run("update TSTIP set VYPLATIT = 'N' where KOD = 'PRO'");  // nobody's is
  CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 2);
  CHECK(QString::fromStdString(desk.Said.Take()).contains(other));
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains(other));
  // The waiting scholarship is decided on by giving its number, since the run chooses the other.
  // After that nothing is left to report.
  CHECK(desk.Make({ .Code = "ROZS04", .RecordId = "81" }) == 1);
  CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 0);
  CHECK(!QString::fromStdString(desk.Said.Take()).contains("má i"));
  // What waits for its dispatch when its month is closed stays beside the next month's, if that is on another one.
  const auto nextMonth = [&](const QString& type, const QString& amount, const QString& month = "202611") {
    desk.Run(
        "insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, ROKMES, IDROZH) select SIDENT, TYPSTIP, CASTKA, ROKMES, IDROZH from STIP; delete from STIP");
    desk.Run(QString("insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, ROKMES) values (100, 1, '%1', %2, '%3')")
                 .arg(type, amount, month));
    CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 1);
    return desk.Value("select count(*) from DORUCOVANI where DATUMODESLANI is null");
  };
  desk.Run(
      "delete from STIPARCH; delete from STIP where SIDENT = 2; delete from DORUCOVANI; update STIP set IDROZH = null");
  CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 1);
  desk.Run(  // nobody has archived the month before
      "insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, ROKMES) values (91, 1, 'PRZ', 7000, '202611')");
  CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 1);
  CHECK(desk.Value("select count(*) from DORUCOVANI") == "1");
  // The same type and sum as before is the same matter, so one letter waits. Another type makes
  // two, and the same type in the next academic year makes three.
  CHECK(nextMonth("PRZ", "7000") == "1");
  CHECK(nextMonth("PRO", "7000") == "2");
  CHECK(nextMonth("PRO", "7000", "202711") == "3");  // the next year's
  desk.Run(R"(
    update STIP set IDROZH = null;
    insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, ROKMES) values (101, 1, 'PRO', 3000, '202711');
    insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, ROKMES) values (99, 1, 'PRO', 900, '202606'))");  // last year's
  desk.Said.Take();
  CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 1);
  // The scholarship of 7000 is named as the one without a decision. The 900 belongs to a month of
  // the year before and must not be brought up.
  CHECK(QString::fromStdString(desk.Said.Take()).contains("má i prospěchové stipendium 7000 Kč bez rozhodnutí"));
}

// The first person had 1500 decided on for 202610 and it was sent. The second has no history and
// shows that the run goes on. The same sum for 202701 falls in the same year and raises the
// question, while another sum or the month 202709 does not.
TEST_CASE(
    "a scholarship that is granted month by month is decided on once in an academic year, unless the user insists") {
  const struct {
    const char *Granted, *Answer;
    int Made;
    const char* Said;
  } cases[] = {
    { "1500, '202701'", "Ne", 1, "Adam - rozhodnutí o stejném stipendiu už bylo odesláno 12.10.2026" },
    { "1500, '202701'", "Ano", 2, "Hromadná akce generování PDF ukončena." },
    { "1800, '202701'", "", 2, "Hromadná akce generování PDF ukončena." },
    { "1500, '202709'", "", 2, "Hromadná akce generování PDF ukončena." },
    { "1500, '202606'", "", 0, "neznámá výše stipendia" },  // last year's
  };
  for (const auto& [granted, answer, made, text] : cases) {
    INFO(granted, " ", answer);
    LetterDesk desk(QString(R"(
      update STUDIUM set SSTIP = 'A'; delete from STIP; delete from STIPARCH;
      insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DATUMODESLANI) values (900, 1, 'ROZS04', date '2026-10-12');
      insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, ROKMES, STIPID, IDROZH) values (1, 'PRO', 1500, '202610', 77, 900);
      insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, ROKMES)
      select 80 + SIDENT, SIDENT, 'PRO', %1 from STUDIUM where SIDENT < 3)")
                        .arg(granted));
    // An empty answer goes with the cases where no question is expected.
    ShownMessages said({ answer });
    desk.Show("SIDENT < 3");
    CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == made);
    CHECK(said.Take().ends_with(text));
  }
  // The office has written one itself. Only the name of its file may say which scholarship it decides on. That of the
  // last one belonged to a month that an interruption has deleted.
  const std::tuple<const char*, const char*, const char*> withoutMonth[] = { { "'ROZS04_1.pdf'", "sysdate", "null" },
                                                                             { "'ROZS04_1.pdf'", "null", "null" },
                                                                             { "'ROZS04_1.pdf'", "null", "900" },
                                                                             { "null", "sysdate", "null" } };
  // The letter of the first person has no month on record, whether it was sent, waits, or is still
  // linked. In all four cases he is left out on No, so the single letter made is the second
  // person's and his own row stays the only one.
  for (const auto& [file, sent, linked] : withoutMonth) {
    LetterDesk desk(QString(R"(
      update STUDIUM set SSTIP = 'A'; delete from STIP;
      insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, IMPORTFILENAME, KDY, DATUMODESLANI)
      values (900, 1, 'ROZS04', %1, sysdate, %2);
      insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, ROKMES, IDROZH)
      select 80 + SIDENT, SIDENT, 'PRO', 1500, '202612', decode(SIDENT, 1, %3) from STUDIUM where SIDENT < 3)")
                        .arg(file, sent, linked));
    ShownMessages said({ "Ne" });
    desk.Show("SIDENT < 3");
    CHECK(desk.Make({ "ROZS04" }, "chkHromadne|btnPDF") == 1);
    CHECK(desk.Value("select count(*) from DORUCOVANI where SIDENT = 1") == "1");
    // Plays a scholarship that is entered again after its decision was sent. With the same 1500
    // the decision still holds and nothing is made; with 1200 a new one is needed. Both people's
    // letters are marked as sent, so the count concerns the first person alone.
    const auto correct = [&](const char* sum) {
      desk.Run("update STIP set IDROZH = 900 where SIDENT = 1; update DORUCOVANI set DATUMODESLANI = sysdate");
      desk.Run(QString("update STIP set IDROZH = null, CASTKA = %1 where SIDENT = 1").arg(sum));
      return desk.Make({ "ROZS04" }, "chkHromadne|btnPDF");
    };
    CHECK(correct("1500") == 0);
    CHECK(correct("1200") == 1);
  }
}

// Four fees belong to one student: 51 and 52 are ordinary, 53 has another type and 54 already has
// a sent decision. The later parts take mostly one fee and set up one obstacle after another, each
// recognised by its message, as the number made is usually 0.
TEST_CASE("the decision on a fee: each fee has its own letter, and a sent one is not made again") {
  LetterDesk desk(kFees + R"(
    update POPLATKY set PIDENT = 1 where ID in (52, 53, 54); update POPLATKY set TYP = 'SDE' where ID = 53;
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POPLATEKID, DATUMODESLANI) values (1, 'ROZP', 54, sysdate))");
  desk.Open(kFeeList + "SIDENT = 1 order by ID");
  // A preview must not enter the day of the decision on the fee, since that day is kept later.
  desk.Make({ "ROZP" }, "btnTisk");
  CHECK(desk.Value("select count(ROZHODNUTI) from POPLATKY where ID > 50") == "0");
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 2);
  CHECK(QString::fromStdString(desk.Said.Take())
            .endsWith("typ poplatku. ID poplatku = 53\n"
                      "1 - Vzorný Adam není možné znovu vygenerovat - již bylo odesláno. ID poplatku = 54"));
  // The rows follow their IDs, so the letter that was there at the start comes first, and 51 and
  // 52 have one each.
  CHECK(desk.Deliveries("POPLATEKID") == "54 51 52");
  desk.SetNow("2026-12-22 10:00:00");  // the dialog offers another day
  // The letters are made again a day later, but with the day already entered on each fee. The user
  // is told for how many, because he saw another day in the dialog.
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 2);
  CHECK(desk.Said.Take().ends_with("ponechala dřívější datum z detailu poplatku: 2"));
  // One that the office has written itself names no fee.
  desk.Run(R"(
    delete from DORUCOVANI where POPLATEKID = 52; update POPLATKY set CISJED = null, ZALOZENA = sysdate where ID = 52;
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, IMPORTFILENAME, KDY, DATUMODESLANI)
    values (1, 'ROZP', 'ROZP_1.pdf', sysdate, sysdate))");
  // The uploaded decision cannot be matched to a fee by number. As a sent one it bars the letter
  // outright, and as an unsent one it leaves the choice to the user.
  desk.Open(kFeeList + "ID = 52");
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("již bylo odesláno"));
  desk.Run("update DORUCOVANI set DATUMODESLANI = null where POPLATEKID is null");
  for (const char* answer : { "Ne", "Ano" }) {
    ShownMessages said({ answer });
    CHECK(desk.Make({ "ROZP" }) == (QString(answer) == "Ano"));
    CHECK(QString::fromStdString(said.Take()).contains("Má se vytvořit další"));
  }
  desk.Run("delete from DORUCOVANI where POPLATEKID = 52");
  desk.Run("delete from DORUCOVANI where POPLATEKID is null; update POPLATKY set SP1ROZHODES = sysdate where ID = 52");
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);  // on paper
  CHECK(QString::fromStdString(desk.Said.Take()).contains("již bylo odesláno"));
  desk.Run("update POPLATKY set SP1ROZHODES = null, DNABYTIPRAVNIMOCI = sysdate where ID = 52");
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 1);  // a day that some schools enter with each new fee
  desk.Open(kFeeList + "SIDENT = 1 order by ID");
  desk.SetNow("2027-06-01 10:00:00");
  // After more than five months the user has to confirm that an old decision is to be made again.
  // The list with three ordinary fees then shows both reasons: one fee is too old and two were
  // stopped by the answer.
  CHECK(desk.Make({ "ROZP" }) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("přegenerování písemnosti přerušeno referentem"));
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);
  const QString renewed = QString::fromStdString(desk.Said.Take());
  CHECK((renewed.count("starší 100 dnů") == 1 && renewed.count("přerušeno referentem") == 2));
  // From here on fee 51 meets obstacles in the study itself. First it ends on 20 December, before
  // the decision was made.
  desk.Run("update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-12-20' where SIDENT = 1");
  desk.Open(kFeeList + "ID = 51");
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("studium skončilo 20.12.2026, dřív než se o poplatku"));
  // The interruption covers the whole period of the fee, from 1 October to 30 September, so there
  // was nothing to pay for. An interruption that ends in February is refused too, but for another
  // reason: the decision says that the study goes on.
  desk.Run(
      "update POPLATKY set PLATNOSTOD = date '2026-10-01', PLATNOSTDO = date '2027-09-30' where ID = 51;"
      "update STUDIUM set SSTAV = 'P', SDSTAV = date '2026-10-01', SDOSTAV = date '2027-09-30' where SIDENT = 1");
  desk.Open(kFeeList + "ID = 51");
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("po celé toto období přerušené"));
  for (const char* state : { "P", "X" }) {  // away for the winter, or never enrolled
    desk.Run(QString("update STUDIUM set SSTAV = '%1', SDOSTAV = date '2027-02-28' where SIDENT = 1").arg(state));
    CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);
    CHECK(QString::fromStdString(desk.Said.Take()).contains("rozhodnutí však uvádí, že studium trvá"));
  }
  desk.Run(R"(
    delete from ZKOUS; delete from SZZKOUS; update STUDIUM set SSTAV = 'S', SSMIPOSLSZ = 'A' where SIDENT = 1;
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSKR2, ZSEM, ZROC, ZTYP, ZVYSL, ZDATUM, ZSPLSEM, ZSPLCELK)
    values (1, 'OBH', 1, 1, '2025', '2025', '2', '3', 'D', '1', date '2026-09-10', 'S', 'S'))");
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("státní zkoušku má splněnou od 10.09.2026, zadejte absol"));
  // The other studies take over the faculty and the kind of study 1, so that they can serve as its
  // comparison. Nobody has a day of enrolment yet.
  desk.Run(R"(
    delete from ZKOUS; update STUDIUM set SSKR = '2026', SROKP = '2025', SDZAPIS = null, SDZAPIS2 = null, SSTAV = 'S',
                              (SFAK, SDRUH) = (select SFAK, SDRUH from STUDIUM where SIDENT = 1))");
  // Nothing is made in either round, so the message is what distinguishes them. If only study 2
  // has a day of enrolment, its absence in study 1 is not held against it. If all the others have
  // one, it is.
  for (const auto& [enrolled, refused] : { std::pair("SIDENT = 2", false), { "SIDENT > 1", true } }) {
    desk.Run(QString("update STUDIUM set SDZAPIS = date '2026-09-20' where ") + enrolled);
    CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);  // he has missed the enrolment, or failed before it
    CHECK(QString::fromStdString(desk.Said.Take()).contains("nemá datum zápisu na období poplatku") == refused);
  }
  desk.Run("update STUDIUM set SROKP = '2026' where SIDENT = 1");  // taken over as studying, without such a day
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);
  CHECK(!QString::fromStdString(desk.Said.Take()).contains("nemá datum zápisu"));
  // The fee arose on 1 September and SFINANCE changed from 6 to 7 on 20 September, after it. The
  // decision would then address a person who no longer pays for himself.
  desk.Run(R"(
    update POPLATKY set VZNIK = date '2026-09-01' where ID = 51;
    update STUDIUM set SFINANCE = '7', SDFINANCE = date '2026-09-20', SDSTUPR = date '2025-09-20' where SIDENT = 1;
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM) values (1, 'S', 'M', 'N', '6', date '2025-09-20'))");
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("student už není samoplátce"));
  // The change now carries the same day as the fee, but the history shows that it was entered on 8
  // October. The day of entry therefore counts as well, and the letter is still refused.
  desk.Run(
      "update STUDIUM set SDFINANCE = date '2026-09-01'; update HIST set HDT = date '2026-10-08' where HPODTYP = 'N'");
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);  // entered since, with an earlier day
  CHECK(QString::fromStdString(desk.Said.Take()).contains("student už není samoplátce"));
  desk.Run("delete from HIST where HIDENT = 1 and HPODTYP = 'N'");
  desk.Run(
      "update STUDIUM set SDZAPIS = date '2026-09-20' where SIDENT = 1; delete from DORUCOVANI;"
      "update POPLATKY set ROK = '2027', ROZHODNUTI = null where ID = 51");
  // The fee is moved to the next year, whose period begins on 1 October 2027. A decision dated 1
  // June of that year would come before it.
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("začíná až 01.10.2027, rozhodnutí ze dne 01.06.2027 však"));
  // The price list was corrected after the fee had been made.
  desk.Run(
      "update POPLATKY set ROK = '2026', CASTKA = 59000, ACASTKA = 59000, MENA = 'CZK', ROZHODNUTI = null where ID = 51");
  desk.Open(kFeeList + "ID = 51");
  // The sum differs from the price list by 1000 and the user answers No, so nothing is made.
  ShownMessages said({ "Ne" });
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 0);
  CHECK(QString::fromStdString(said.Take())
            .contains("má poplatek 59000 CZK, podle ceníku je pro toto studium 60000 CZK"));
  // CASTKA now agrees with the price list while ACASTKA stays at 59000. That is a deliberate
  // reduction, and the letter is made without a question.
  desk.Run("update POPLATKY set CASTKA = 60000 where ID = 51");  // lowered by a clerk
  CHECK(desk.Make({ .Code = "ROZP", .WholeList = true }) == 1);
  SettingsForTests().UniversityInstallation = "1";  // elsewhere it has left on paper, unrecorded
  desk.SetNow("2027-06-10 10:00:00");
  const ShownMessages posted({ "Ano" });
  CHECK(desk.Make({ "ROZP" }) == 0);
  // Yes records the dispatch instead of making another letter, which is why the number made is 0.
  // The day entered is that of the letter, 1 June, not today's 10 June.
  CHECK(desk.Value("select to_char(KDY, 'DD.MM.') || to_char(DATUMODESLANI, 'DD.MM.') from DORUCOVANI") ==
        "01.06.01.06.");
}

// HromadnePIS is called directly and no handler is set for the dialog: the refusal has to come
// before one is opened. The fourth case is refused by the state of the student, the others by the
// program or the window from which the letter is made.
TEST_CASE("each program refuses the letters that it does not have, before any dialog") {
  const struct {
    QChar Program;
    QString Code, Said;
  } cases[] = {
    { 'S', "VYZVOO", "není v tomto programu" },   { 'S', "VYZVPL", "bylo zrušeno" },
    { 'S', "VYZVP1", "z okna poplatku" },         { 'S', "ROZUKS", "nebo ještě nebyla doručena" },
    { 'U', "POZVPROM", "není v tomto programu" }, { 'U', "VYZVOO", "z okna příchozích dokumentů" },
    { 'O', "ROZHNT", "není v tomto programu" },
  };
  for (const auto& [program, code, said] : cases) {
    LetterDesk desk({}, program);
    CHECK(HromadnePIS({ code }) == 0);
    CHECK_MESSAGE(QString::fromStdString(desk.Said.Take()).contains(said), code);
  }
}

// The first applicant has three requests, two of them decided, and the second has none. The number
// of letters thus follows the requests and not the people.
TEST_CASE("letters to applicants follow their requests and their payment") {
  LetterDesk desk(R"(
    update PRIHLASKA set UPLATBA = 'B' where UIDENT = 1; update FDOPARAM set DUPLATIDO = date '2026-11-30';
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA) select UIDENT, 'UPRIZ', 'S', 500 from PRIHLASKA where UIDENT < 4;
    delete from UZADOSTI;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) select UIDENT, 1, 'M', decode(UIDENT, 3, 'X', 'S') from PRIHLASKA where UIDENT < 4)",
                  'U');
  desk.Show("UIDENT < 3");
  CHECK(desk.Make({ "USNENP" }, "chkHromadne|btnPDF") == 1);
  CHECK(QString::fromStdString(desk.Said.Take())
            .endsWith("uchazeče: \n\n1 - Pokusný Gustav není možné vygenerovat - má již zaplaceno"));
  // Both letters belong to the first applicant, one for each decided request. The undecided one is
  // named with its number, so that the clerk knows which of the three is meant.
  CHECK(desk.Make({ "ROZHMO" }, "chkHromadne|btnPDF") == 2);
  CHECK(QString::fromStdString(desk.Said.Take())
            .endsWith("není rozhodnutá (ID žádosti: 3)\n2 - Cvičná Hedvika - nemá žádost"));
  CHECK(desk.Make({ "STUDPOTV" }) + desk.Make({ "NABFOST" }) == 0);
  CHECK(desk.Said.Take() ==
        "Uchazeč nesplňuje parametry pro generování dané písemnosti. Akce bude přerušena\nNelze nabídnout změnu FST");

  // A series joins several calls into one action. The first call shows the dialog and the later
  // ones work from what the series remembers.
  LetterSeries series;
  CHECK(desk.Make({ .Code = "ROZHUP", .RequestId = "1", .Series = &series }, "btnPDF") == 1);
  // Without a handler the second letter of the series can only be made if no dialog has to be
  // answered.
  desk.Windows.clear();
  CHECK(HromadnePIS({ .Code = "ROZHUP", .RequestId = "2", .Series = &series }) == 1);
  CHECK((desk.Said.Take().empty() && !series.Interrupted));
  desk.Run("update DORUCOVANI set IMPORTFILENAME = 'upravené.pdf' where TYPSOUBORU = 'ROZHUP'");
  {
    ShownMessages said({ "Ne" });
    // Two letters now come from a file and both are refused, but the question is asked once: the
    // first No holds for the rest of the series.
    for (const char* edited : { "1", "2" })
      CHECK(HromadnePIS({ .Code = "ROZHUP", .RequestId = edited, .Series = &series }) == 0);
    CHECK(QString::fromStdString(said.Take()).count("nahrána ze souboru") == 1);
  }
  desk.Run("update OSOBA set OZEMREL = 'A'");
  CHECK(HromadnePIS({ .Code = "ROZHUP", .RequestId = "2", .Series = &series }) == 0);
  // Within a series the reason is collected in Faults and left to the caller.
  CHECK(series.Faults.join("").endsWith("osoba zemřela"));

  CHECK(desk.Deliveries("UIDENT, TYPSOUBORU, ID_ZADOSTI") == "2|USNENP| 1|ROZHMO|1 1|ROZHMO|2 1|ROZHUP|1 1|ROZHUP|2");
}

// Decisions were sent to the first and third applicant. That of the third no longer holds, as his
// UVPRPREZKUM is Z, and the second has none. So two of the three get each letter, and the first is
// named with the reason.
TEST_CASE("an admission that has been decided is neither stopped nor called for anything") {
  LetterDesk desk(R"(
    update FDOPARAM set DUPLATIDO = date '2026-11-30';
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA) select UIDENT, 'UPRIZ', 'S', 500 from PRIHLASKA where UIDENT < 4;
    update PRIHLASKA set UPLATBA = 'N', UPODKLADY = 'N', UPREZKUM = 'N', UVPRPREZKUM = decode(UIDENT, 3, 'Z', 'X'), USIDENT = null,
                         UVPR = decode(UIDENT, 2, '90', '10') where UIDENT < 4;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) select UIDENT, 'ROZH', sysdate - 9 from PRIHLASKA where UIDENT in (1, 3))",
                  'U');
  desk.Show("UIDENT < 4");
  const std::pair<QString, QString> letters[] = { { "USNENP", "" },
                                                  { "VYZVOV", "mmoVYZVOVCZ=podpis|" },
                                                  { "VYZVPR", "edtKdyCZ=1.9.2027|edtDolozitDo=1.2.2027|" } };
  for (const auto& [code, steps] : letters) {
    INFO(code);
    CHECK(desk.Make({ code }, steps + "chkHromadne|btnPDF") == 2);
    const QString said = QString::fromStdString(desk.Said.Take());
    CHECK_MESSAGE(said.contains("rozhodnutí děkana už bylo odesláno"), said);
    CHECK(desk.Value("select count(*) from DORUCOVANI where UIDENT = 1 and TYPSOUBORU = '" + code + "'") == "0");
  }
}

// The second applicant starts with a refusal and is later admitted by the supplementary procedure.
// The contract must name the day of the decision that admitted him, 10 September, and not that of
// the refusal.
TEST_CASE("only who was admitted gets a contract, and nobody an offer after his admission was stopped") {
  LetterDesk desk("update PRIHLASKA set UDROZH = sysdate, UVPRPREZKUM = 'X', UVPR = decode(UIDENT, 2, '20', '40')",
                  'U');
  desk.Show("UIDENT < 4");
  CHECK(desk.Make({ "SMLOUVA" }, "chkHromadne|btnPDF") == 2);
  CHECK(desk.Said.Take().ends_with("Hedvika - nemá rozhodnutí o přijetí"));
  desk.Run("update PRIHLASKA set UVPRDOPLNOVACI = 'A', UDVPRDOPLNOVACI = date '2026-09-10' where UIDENT = 2");
  CHECK(desk.Make({ "SMLOUVA" }, "chkHromadne|btnPDF") == 3);
  CHECK(desk.Letter("UIDENT = 1").contains("ze dne 21.12.2026"));
  CHECK(desk.Letter("UIDENT = 2").contains("ze dne 10.09.2026"));  // not that of the refusal
  // Points have come since. They count for nobody whom an appeal or the supplementary procedure has admitted.
  desk.Run(
      "update PRIHLASKA set UVPRPREPOCITAT = 'A'; "
      "update PRIHLASKA set UVPRPREZKUM = 'D', UDVPRPREZKUM = date '2026-10-01' where UIDENT = 3");
  // The mark for recalculation is set for all three. It stops the first applicant, while the
  // second and third keep their contracts, as points no longer decide about them.
  CHECK(desk.Make({ "SMLOUVA" }, "chkHromadne|btnPDF") == 2);
  CHECK(desk.Said.Take().find("je nutno přepočítat") != std::string::npos);
  // One that was made together with the decision is replaced, too.
  desk.Run("update DORUCOVANI set IMPORTFILENAME = UIDENT || '_SMLOUVA_Eva_Nová_SML.PDF'");
  // The name of the file follows the pattern of a contract made by the program, so it is not taken
  // for an uploaded one. Two letters are replaced and the number of rows stays at three.
  CHECK(desk.Make({ "SMLOUVA" }, "chkHromadne|btnPDF") == 2);
  CHECK(desk.Value("select count(*) from DORUCOVANI") == "3");
  desk.Run(R"(
    update ZEM set VIZOVAPOV = 'A';
    update DORUCOVANI set DATUMODESLANI = sysdate where UIDENT = 2;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (2, 'STUDPOTV', sysdate))");
  const QString stay = "eOd12=1.9.2027|eDo12=30.6.2030|eZapisStud12=v aule|";
  // The second applicant has both letters already sent. On No he is left out and one letter is
  // made; on Yes there are two. The question has to name him and the day of dispatch, and must not
  // be the one about different data.
  const auto asksOnce = [&] {
    for (const auto& [code, typed] : { std::pair("SMLOUVA", QString()), { "STUDPOTV", stay } }) {
      for (const char* answer : { "Ne", "Ano" }) {
        ShownMessages said({ answer });
        CHECK(desk.Make({ code }, "chkHromadne|" + typed + "btnPDF") == (answer == std::string("Ne") ? 1 : 2));
        const QString text = QString::fromStdString(said.Take());
        CHECK((text.contains("2 - Cvičná Hedvika už má písemnost ") && text.contains(", odeslanou 21.12.2026")));
        CHECK_FALSE(text.contains("jiný den"));
      }
    }
  };
  asksOnce();
  desk.Run(R"(  -- the study office has sent them
    update PRIHLASKA set USIDENT = 2 where UIDENT = 2;
    update DORUCOVANI set UIDENT = null, SIDENT = 2 where UIDENT = 2 and DATUMODESLANI is not null)");
  // The sent letters now hang on the study and no longer on the application. The link between the
  // two has to lead to the same question.
  asksOnce();
  // Makes the contracts with the discount, so that the next run without it finds a difference. The
  // confirmation of study is given another first day for the same purpose. On No nothing is
  // replaced, so both yield 0.
  desk.Make({ "SMLOUVA" }, "chkHromadne|chkSleva|btnPDF");
  for (const auto& [code, typed] : { std::pair("SMLOUVA", ""), { "STUDPOTV", "eOd12=1.10.2027|" } }) {
    ShownMessages said({ "Ne" });  // the discount or the stay may be each person's own
    CHECK(desk.Make({ code }, QString("chkHromadne|") + typed + "btnPDF") == 0);
    CHECK(said.Take().find("písemnost, která uvádí jiné údaje") != std::string::npos);
  }
  desk.Run("update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A'");
  CHECK(desk.Make({ "NABFOST" }) == 0);
  CHECK(desk.Said.Take().ends_with("přijímací řízení je zastavené"));
}

// The decision is stored under the application and the letter is made for the student. It must be
// found through USIDENT, and so the first student is refused the call.
TEST_CASE("a student gets no letter that his state contradicts") {
  LetterDesk desk(R"(
    update PRIHLASKA set USIDENT = UIDENT; update STUDIUM set SSTAV = 'S';
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (1, 'ROZH', sysdate))");
  desk.Show("SIDENT < 3");
  CHECK(desk.Make({ "VYZVOV" }, "mmoVYZVOVCZ=podpis|chkHromadne|btnPDF") == 1);
  CHECK(desk.Said.Take().find("1 - Vzorný Adam není možné vygenerovat - rozhodnutí děkana už bylo odesláno") !=
        std::string::npos);
  desk.Run("update STUDIUM set SSTAV = 'A' where SIDENT = 2");
  for (const int student : { 1, 2 }) {
    desk.Show("SIDENT = " + QString::number(student));
    CHECK(desk.Make({ "PRODLVIZ" }) == (student == 1));
  }
}

// Each dialog that opens gets its own text, numbered in order: the first has 1. The numbers found
// in the letters then prove that every person was asked and that nobody got another's answer.
TEST_CASE("in a run, what a letter says of its own person is asked for each one") {
  // Only the template for ROZHMO is left. It asks in the form of the template, while ROZHNT uses
  // fields of the dialog itself, so the handler has to serve both.
  LetterDesk desk(R"(
    delete from TISKSABLONA where TYP not in (select TISKTYP from TPISEMNOSTI where KOD = 'ROZHMO');
    update TISKSABLONA set POPISEK = 'area_duvod:Důvod'; delete from UZADOSTI;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, DZADOST) select UIDENT, UIDENT, 'N', 'Z', sysdate from PRIHLASKA;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) select 50 + UIDENT, UIDENT, 'M', 'S' from PRIHLASKA)",
                  'U');
  desk.Show("UIDENT < 3");
  QStringList asked;
  desk.Windows["frmTiskVyzvy"] = [&](Window dialog) {
    asked << dialog.Form.Caption();
    if (TForm* fields = FindForm("FTiskSablona"))
      Window{ *fields }.Get<TMemo>("MAREA_0").SetText("potíže" + QString::number(asked.size()));
    else
      Operate(dialog, "edtKomuODV=rektor|mmoDuvody=potíže" + QString::number(asked.size()));
    // The third dialog is the first one of the run, after two calls of the series. The fourth is
    // then opened by the run for the second applicant.
    if (asked.size() == 3) Operate(dialog, "chkHromadne");
    dialog.Click("btnPDF");
  };
  LetterSeries series;
  for (const int row : { 0, 1 }) {
    desk.List.GoTo(row);
    CHECK(HromadnePIS({ .Code = "ROZHNT", .RequestId = desk.List["UIDENT"].Text(), .Series = &series }) == 1);
  }
  desk.List.GoTo(0);
  CHECK(HromadnePIS({ "ROZHMO" }) == 2);
  INFO(desk.Said.Take());
  INFO(asked.join('|'));
  int next = 0;
  for (const char* code : { "ROZHNT", "ROZHMO" }) {
    for (const int application : { 1, 2 }) {
      const QString letter = desk.Letter(QString("TYPSOUBORU = '%1' and UIDENT = %2").arg(code).arg(application));
      CHECK_MESSAGE(letter.contains("potíže" + QString::number(++next)), qPrintable(letter));
    }
  }
}

// A filter gives the second student a template of his own, which asks for another value than that
// of the others. The dialog shows the fields of the first student's template, so a value typed
// there has no place in his.
TEST_CASE("nobody gets a letter from a template that asks for other values than were typed for the run") {
  LetterDesk desk(R"(
    update STUDIUM set SSTIP = 'A', SSTAV = 'S'; delete from STIP;
    insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA)
    select 900 + SIDENT, SIDENT, (select min(KOD) from TSTIP where STIPX = 'A'), 1000 from STUDIUM;
    insert into FILTRSEZNAM (ID, TABULKA, PODMINKA) values (90, 'STUD', 'SIDENT = 2');
    update TISKSABLONA set POPISEK = 'text_duvod:Důvod' where TYP = '4';
    insert into TISKSABLONA (ID, TYP, FAKULTA, JAZYK, FILTR, VEREJNA, TEXT, POPISEK)
    values (1, '4', '90010', 'CZE', 90, 'A', 'x', 'text_poradi:Pořadí'))");
  desk.Show("SIDENT in (1, 2, 4)");
  const auto makes = [&](const QString& reason) {
    desk.Windows["frmTiskVyzvy"] = [&](Window dialog) {
      if (!reason.isEmpty()) Window{ *FindForm("FTiskSablona") }.Get<TEdit>("EC_0").SetText(reason);
      Operate(dialog, "chkHromadne|btnPDF");
    };
    const int made = HromadnePIS({ "ROZS04" });
    // The message about the other template must appear exactly when one of the three is left out.
    CHECK((desk.Said.Take().find("2 - Příkladná Beata - jeho šablona se ptá na jiné údaje") != std::string::npos) ==
          (made == 2));
    return made;
  };
  // With nothing typed no value can get lost, so all three get a letter. With a reason typed, the
  // second is left out. He is also left out when the others' template asks for nothing, because
  // his own would still lack its value.
  CHECK(makes("") == 3);
  CHECK(makes("výborný prospěch") == 2);
  desk.Run(
      "delete from DORUCOVANI; update TISKSABLONA set POPISEK = null where TYP = '4' and ID <> 1");  // nobody is asked
  CHECK(makes("") == 2);
}

// The row with a reserved number has no document and is waiting to be filled. The row with a file
// is complete, although it has no number. The first is used and keeps its number, while the
// contract gets a third row beside the file.
TEST_CASE("a letter takes the number that was reserved for it, and never the place of an uploaded file") {
  LetterDesk desk(
      "update TPISEMNOSTI set KONTROLOVATDS = 'N';"
      "update PRIHLASKA set USIDENT = UIDENT, UDROZH = date '2026-06-30'");
  StoreDelivery(1, "INFOS", {}, "CJ = 'VQUZ/437/2026-1', DATUMREZCJ = sysdate");
  StoreDelivery(2, "SMLOUVA", PdfSaying("sken"), "IMPORTFILENAME = 'sken.pdf'");
  const RecordsServiceInUse service(desk);
  CHECK(desk.Make({ "INFOS" }) == 1);
  CHECK(desk.Make({ "SMLOUVA" }) == 1);
  INFO(desk.Said.Take());
  CHECK(desk.Deliveries("ID, TYPSOUBORU, CJ") == "1|INFOS|VQUZ/437/2026-1 2|SMLOUVA| 3|SMLOUVA|");
  CHECK(TextOfPdf(StoredPdf(2)) == "sken");

  desk.Run("delete from DORUCOVANI");
  desk.Run(
      "update STUDIUM set SSTIP = 'A'; delete from STIP; insert into STIP (STIPID, SIDENT, TYPSTIP) values (77, 1, 'PRO')");
  // This number was reserved 360 days ago and used on paper. The new decision must not take it, so
  // it gets a row and a number of its own, which its text has to show.
  StoreDelivery(1, "ROZS04", {}, "CJ = 'VQUZ/437/2025-1', DATUMREZCJ = sysdate - 360");  // on paper
  CHECK(desk.Make({ .Code = "ROZS04", .RecordId = "77" }) == 1);
  CHECK(desk.Letter("ID > 1").contains(desk.Value("select CJ from DORUCOVANI where ID > 1")));
}

// The first application is handled without the records service and the second with it. In both the
// call with 1 February is replaced by that with 8 February, so one row is left for each, with the
// later day in its note.
TEST_CASE("a call with another day takes the place of the one that has not left") {
  LetterDesk desk("update PRIHLASKA set UVPR = '90', UVPRPREZKUM = 'X', UPODKLADY = 'N'; delete from UZADOSTI", 'U');
  std::optional<RecordsServiceInUse> service;
  for (const int application : { 1, 2 }) {
    // The service starts only before the second round, so it has to take over the rows that are
    // already in the database.
    if (application == 2) service.emplace(desk).AdoptDatabase();
    desk.Show("UIDENT = " + QString::number(application));
    for (const char* day : { "1.2.2027", "8.2.2027" })
      CHECK(desk.Make({ "VYZVPR" }, QString("edtKdyCZ=31.8.2027|edtDolozitDo=%1|btnPDF").arg(day)) == 1);
  }
  INFO(desk.Said.Take());
  CHECK(desk.Deliveries("UIDENT, POZNAMKA, nvl2(CJ, 'numbered', null)") == "1|8.2.2027| 2|8.2.2027|numbered");
}

// The preview and the final letter are made in one dialog. The days are typed once, before the
// preview, and have to be in both.
TEST_CASE("a preview keeps the dialog with all that was typed") {
  LetterDesk desk("update PRIHLASKA set USIDENT = UIDENT");
  CHECK(desk.Make({ "VYZVPR" }, "edtKdyCZ=31.8.2027|edtDolozitDo=1.2.2027|btnTisk|btnPDF") == 1);
  CHECK((desk.Viewed.contains("31.8.2027") && desk.Letter("1 = 1").contains("31.8.2027")));
}

// The setup takes something from several people: the first has paid his fee, the third has no
// application and the fourth has no UFID. Single letters show how the dialog holds the user back,
// and the runs how such a person is left out.
TEST_CASE("what a letter cannot do without is named in the dialog, which stays, and leaves a person out of a run") {
  LetterDesk desk(R"(
    update PRIHLASKA set USIDENT = UIDENT, UFID = decode(UIDENT, 4, null, UFID) where UIDENT <> 3;
    update FDOPARAM set DUPLATIDO = date '2026-11-30'; update STUDIUM set SSTAV = 'N';)" +
                  kFees + R"(
    update POPLATKY set ROZHODNUTI = sysdate, UHRAZENO = ACASTKA where ID = 51)");
  desk.Show("SIDENT = 1");
  // The first press must be refused with the missing item named, and the dialog must still be open
  // for the second one. The message is taken inside the handler, as the later one would otherwise
  // be mixed with it.
  desk.Windows["frmTiskVyzvy"] = [&](Window dialog) {
    Operate(dialog, "mmoVYZVOVCZ=|btnPDF");
    CHECK(desk.Said.Take() == "Písemnost nelze vytvořit, chybí: důvod výzvy.");
    Operate(dialog, "mmoVYZVOVCZ=podpis|btnPDF");
  };
  CHECK(HromadnePIS({ "VYZVOV" }) == 1);

  // The days of a late application are each person's own, and nobody gets another's.
  desk.Show("SIDENT < 5");
  QStringList asked;
  // Notes what the two fields hold when the dialog opens, before anything is typed. Three empty
  // entries mean that no day typed for the person before was carried over. The number typed as the
  // day grows with each dialog, so the second person has 2 December.
  desk.Windows["frmTiskVyzvy"] = [&](Window dialog) {
    auto& delivered = dialog.Get<TEdit>("edtNaFakultu");
    asked << delivered.Text() + dialog.Get<TEdit>("edtNaPostu").Text();
    if (asked.size() == 1) Operate(dialog, "chkHromadne");
    Operate(dialog, QString("edtNaFakultu=%1.12.2026|edtNaPostu=4.12.2026|btnPDF").arg(asked.size()));
  };
  desk.Said.Take();
  CHECK(HromadnePIS({ "USNEPP" }) == 2);
  CHECK(asked == QStringList{ "", "", "" });  // not for the third one, who never applied
  CHECK(QString::fromStdString(desk.Said.Take())
            .endsWith("3 - Zkušební Cyril není možné vygenerovat - studium nemá přihlášku\n"
                      "4 - Modelová Dita - chybí: poslední den pro podávání přihlášek"));
  CHECK(desk.Letter("TYPSOUBORU = 'USNEPP' and SIDENT = 2").contains("2.12.2026"));
  desk.Run("delete from DORUCOVANI");
  // The first dialog gets 4 December, which is after the last day of 30 November, and the next
  // ones 1 January. The latter applied in time, so they cannot be told that they were late.
  desk.Windows["frmTiskVyzvy"] = [first = true](Window dialog) mutable {
    const bool late = std::exchange(first, false);
    Operate(dialog, QString(late ? "chkHromadne|edtNaPostu=4.12.2026|" : "edtNaPostu=1.1.2026|") +
                        "edtNaFakultu=8.12.2026|btnPDF");
  };
  CHECK(HromadnePIS({ "USNEPP" }) == 1);
  CHECK(QString::fromStdString(desk.Said.Take()).contains("přihláška byla podána včas"));

  desk.Open(kFeeList + "SIDENT = 1");
  CHECK(desk.Make({ .Code = "VYZVP1", .Fee = { .Id = "51" } }) == 0);
  CHECK(desk.Said.Take() == "Poplatek je uhrazen, není k čemu vyzývat.");
}

// Calls 11, 12 and 14 belong to studies 1, 2 and 4, and each has its own number and day. Study 2
// also has a later call that is no longer valid, with STAV S, which must not be used. Study 4 has
// an open request, so it gets no notice.
TEST_CASE(
    "a notice of non-enrolment for a list takes each student's own valid call, and leaves out who has asked to interrupt") {
  LetterDesk desk(R"(
    update STUDIUM set SSTAV = 'Z', SZSTAV = 'P' where SIDENT in (1, 2, 4); delete from STUD2VYZVA;
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, OBDRZENO) values (90, 4, 'C', '1', date '2026-12-01');
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVCJ, SVDT, SVPOZNAMKA, SVDZAPISU, SVTEXT)
    select 10 + SIDENT, SIDENT, 'VYZVYP', 'A', 'V/' || SIDENT, date '2026-10-01', '1.9.2026', SIDENT || '.11.2026', 2 - SIDENT
      from STUDIUM where SIDENT in (1, 2, 4);
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVCJ, SVDT, SVPOZNAMKA, SVDZAPISU)
    values (20, 2, 'VYZVYP', 'S', 'V/OMYL', date '2026-10-02', '1.9.2026', '9.9.2026'))");
  desk.Show("SIDENT in (1, 2, 4)");
  CHECK(desk.Make({ "NEZP02" }, "edtCJNEZP=UZ/1|chkHromadne|btnPDF") == 2);
  const std::string said = desk.Said.Take();
  CHECK_MESSAGE(said.find("ze dne 01.12.2026 ještě není vyřízená") != std::string::npos, said);
  const QString first = desk.Letter("SIDENT = 1").simplified();
  // SVTEXT is 1 for study 1 and 0 for study 2. It chooses the wording: the first notice speaks of
  // an interruption and the second of its end.
  CHECK((first.contains("tj. k 1.11.2026") && first.contains("v rozhodnutí o přerušení studia na 1.9.2026")));
  const QString second = desk.Letter("SIDENT = 2").simplified();
  CHECK_MESSAGE((second.contains("tj. k 2.11.2026") && second.contains("č. j. V/2 ") &&
                 second.contains("v rozhodnutí o ukončení přerušení studia")),
                qPrintable(second));
  // The note ties each notice to the call on which it is based, 11 and 12 as computed from the
  // studies.
  CHECK(desk.Deliveries("POZNAMKA") == "IDVYZVY_11 IDVYZVY_12");
  // A period replaces the single day. The English text needs a wording of its own, so the Czech
  // "od" and "do" become a dash between the two days.
  desk.Run("update STUD2VYZVA set SVPOZNAMKA = 'od 1.9.2026 do 5.9.2026'");
  CHECK(desk.Make({ "NEZP02" }, "edtCJNEZP=UZ/1|chkHromadne|chkAnglictina|btnPDF") == 2);
  CHECK(desk.Letter("SIDENT = 1").simplified().contains("interruption of your study on 1.9.2026 - 5.9.2026 set in"));
}

// The day of the call grows by 365 for the second row: call 11 is of 1 December 2025 and call 12
// of 1 December 2026. The notice is made in January 2027, so a search limited to the calendar year
// would find neither. It must choose the newer one.
TEST_CASE("a notice of non-enrolment names the call and its day also in the next calendar year") {
  LetterDesk desk(R"(
    update PARAMS set PANAHRTERMIN = '30.9.2026'; update STUDIUM set SSTAV = 'Z', SZSTAV = 'P' where SIDENT = 1;
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVCJ, SVDT, SVPOZNAMKA, SVDZAPISU, SVTEXT)
    select N, 1, 'VYZVYP', 'V/' || N, date '2025-12-01' + (N - 11) * 365, '23.11.2026', '5.1.2027', '1'
      from (select 11 N from DUAL union all select 12 from DUAL);
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, KDY, CJ, DATUMODESLANI)
    select SVSIDENT, SVKOD, to_char(SVID), SVDT, SVCJ, SVDT from STUD2VYZVA where SVID > 10)");
  // The desk has just changed PARAMS by SQL, so the parameters are loaded again before the letter
  // needs them.
  LoadFacultyParams();
  desk.SetNow("2027-01-12 10:00:00");
  desk.Show("SIDENT = 1");
  REQUIRE_MESSAGE(desk.Make({ "NEZP02" }, "edtCJNEZP=UZ/1|btnPDF") == 1, desk.Said.Take());
  const QString notice = desk.Letter("TYPSOUBORU = 'NEZP02'").simplified();
  CHECK_MESSAGE((notice.contains("č. j. V/12 ze dne 01.12.2026") && notice.contains("tj. k 5.1.2027")), notice);
}

// All generators but three are removed, and PRSE is no longer valid, which leaves a short menu
// that can be compared as a whole. An empty hint stands for an item that is no letter, hence the
// doubled bars.
TEST_CASE("the menu of letters offers the valid types of its program, whatever their names hold") {
  LetterDesk desk(R"(
    update TPISEMNOSTI set GENERATOR = null where KOD not in ('SDELZS', 'NABFOST', 'PRSE');
    update TPISEMNOSTI set NAZEV = 'Sdělení, první~' where KOD = 'SDELZS';
    update TPISEMNOSTI set NEPLATNOST = 'T' where KOD = 'PRSE')");
  for (const auto& [program, hints] :
       { std::pair('S', "SDELZS||INFOS||VYZVY|VYZVYZ|VYZVYP||Umožní upravit aktuální výzvu"), { 'U', "NABFOST" } }) {
    RunningProgram = program;
    TMenuItem menu("MPisemnosti", nullptr);
    // The menu is built twice into the same object. The second time has to replace the items, not
    // add to them.
    for (int twice = 0; twice < 2; ++twice) BuildLettersMenu(menu, desk.List);
    QStringList found;
    for (const TMenuItem* item : menu.Items()) found << item->Hint;
    CHECK(found.join('|') == hints);
    // The comma and the tilde in the name have to survive on the way into the caption.
    CHECK((program == 'U' || menu.Items()[0]->Caption() == "Sdělení, první~"));
  }
}

// Request 71 is granted and 72 is not. Codes that begin with VYZV are calls and take request 72,
// the others take 71. In each letter one passage is looked for that can come only from the
// request, the decision or the typed text.
TEST_CASE("the letters about an applicant's requests and appeal take their facts from the request and the dialog") {
  LetterDesk desk(R"(;
      delete from TISKSABLONA;
      update ZEM set VIZOVAPOV = 'A';
      update PRIHLASKA set UVPR = '40', UDROZH = date '2026-11-02', UPDPRIJETI = null where UIDENT = 1;
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VYSLEDEKZ, VADAPLNAMOC) values (71, 1, 'U', date '2026-12-01', 'S', 'A');
      insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, VYSLEDEKZ, VADAPLNAMOC) values (72, 1, 'U', date '2026-12-01', 'X', 'A');
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ) values (1, 'ROZH', 'UZ/5'))",
                  'U');
  const std::tuple<QChar, const char*, const char*, const char*> cases[] = {
    { 'U', "ROZHNT", "btnPDF", "Dne 01.12.2026 byla na fakultu" },
    { 'U', "ROZHUP", "btnPDF", "vyhověl všem požadavkům" },
    { 'U', "STUDPOTV", "eOd12=1.9.2027|eDo12=30.6.2030|eZapisStud12=v aule|btnPDF", "místo): v aule" },
    { 'U', "VYZVOPR", "edtDolozitCZ=vysvědčení|btnPDF", "doložit vysvědčení" },
    { 'U', "VYZVOO", "btnPDF", "ze dne 02.11.2026, č. j.: UZ/5" },
    { 'O', "VYZVOP", "eProdekanVL=Eva Malá|eFunkceVL=prorektorka|eFunkceA=Vice-Rector|btnPDF", "v z. Eva Malá" },
  };
  desk.Show("UIDENT = 1");
  for (const auto& [program, code, steps, passage] : cases) {
    // The last case belongs to another program than the others, so the program is set for every
    // letter and not once for the desk.
    RunningProgram = program;
    UsesSignatoryTable = false;
    CHECK_MESSAGE(desk.Make({ .Code = code, .RequestId = QString(code).startsWith("VYZV") ? "72" : "71" }, steps) == 1,
                  desk.Said.Take());
    const QString letter = desk.Letter(QString("TYPSOUBORU = '%1'").arg(code)).simplified();
    CHECK_MESSAGE(letter.contains(passage), qPrintable(letter));
  }
  RunningProgram = 'U';
  UsesSignatoryTable = true;
  CurrentFaculty = InstallationCode;
  // Request 72 becomes an appeal of 8 December that mends the one of 5 December. The call has to
  // name the later day, although the application itself still holds the earlier one.
  desk.Run(R"(
    update PRIHLASKA set UPDPRIJETI = date '2026-12-05' where UIDENT = 1;
    insert into UZADOSTI (ID, UIDENT, TYP, DZADOST) values (70, 1, 'P', date '2026-12-05');
    update UZADOSTI set TYP = 'P', SPSLPODID = 'P2', DZADOST = date '2026-12-08' where ID = 72)");
  CHECK_MESSAGE(desk.Make({ .Code = "VYZVOO", .RequestId = "72" }) == 1, desk.Said.Take());
  const QString call = desk.Letter("TYPSOUBORU = 'VYZVOO'");
  CHECK(!call.contains("v zastoupení"));  // the rector is nobody's deputy
  CHECK(call.contains("08.12.2026"));     // what mends a faulty appeal is called by its own day
  CurrentFaculty = "90010";
  RunningProgram = 'O';
  UsesSignatoryTable = false;

  // With MULTIKOD set to N a sent letter bars any other of its type. Even a preview is refused
  // then, with a message of its own.
  desk.Run("update DORUCOVANI set DATUMODESLANI = sysdate; update TPISEMNOSTI set MULTIKOD = 'N'");
  desk.Said.Take();
  CHECK(desk.Make({ "VYZVOP" }, "eProdekanVL=Eva Malá|btnTisk") == 0);
  CHECK(desk.Said.Take() == "Nelze vygenerovat, již bylo odesláno");
}

// The appeal names a representative with an address of his own, and the applicant has another one.
// The letter is compared with what GetContactData returns for the same code, so that the address
// printed and the address of the dispatch cannot drift apart.
TEST_CASE("letters on an appeal are addressed to whom the dispatch sends them") {
  LetterDesk desk(R"(
    delete from UPREZKUM; update PRIHLASKA set UDROZH = date '2026-11-02';
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPMTYPOSOBY, UPMJMENOZAST, UPMULICE, UPMMESTO, UPULICE, UPMESTO)
    select 5, UIDENT, USKR, 'N', '2', 'JUDr. Paragraf', 'Soudní 7', 'Soudov', 'Domácí 3', 'Domov' from PRIHLASKA where UIDENT = 1;
    insert into UZADOSTI (ID, UIDENT, TYP, DZADOST, CJZ, VADAPODPIS) values (71, 1, 'P', date '2026-12-01', 'O/1', 'A');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, CJ, STORNO, DATUMDORUCENI) values (1, 'ROZH', 'UZ/5', 'N', date '2026-11-10');
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, ID_ZADOSTI, KDY, DATUMDORUCENI, DATUMODESLANI, STORNO)
    values (1, 'VYZVOO', 71, date '2026-12-02', date '2026-12-05', date '2026-12-03', 'N'))",
                  'O');
  desk.Show("UIDENT = 1");
  UsesSignatoryTable = false;
  for (const auto& [code, steps] :
       { std::pair("VYZVOP", "eProdekanVL=Eva Malá|eFunkceVL=prorektorka|eFunkceA=Vice-Rector|btnPDF"),
         { "VYZVOO", "btnPDF" },
         { "USNEZPO", "rbPodpisDekan|btnPDF" } }) {
    CHECK_MESSAGE(desk.Make({ .Code = code, .RequestId = "71" }, steps) == 1, desk.Said.Take());
    // One VYZVOO was sent before the test begins, so only the unsent row is the letter just made.
    const QString letter = desk.Letter(QString("TYPSOUBORU = '%1' and DATUMODESLANI is null").arg(code)).simplified();
    // An empty line would be found in any text, so each one must first be known to hold something.
    for (const QString& line : { GetContactData('U', "1", code).FirstName, GetContactData('U', "1", code).Street })
      CHECK_MESSAGE((!line.isEmpty() && letter.contains(line)), qPrintable(letter.left(400)));
    CHECK(!letter.contains("Domácí"));
  }
}
