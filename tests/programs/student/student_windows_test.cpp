// The small windows of one student, and the batches over the persons of the list.
#include <QBuffer>
#include <QImage>
#include <QTemporaryDir>

#include "all_or_nothing.h"
#include "common/sql/statements.h"
#include "domain/filters/filter_slots.h"
#include "domain/persons/agreement_window.h"
#include "domain/persons/intern_import.h"
#include "domain/persons/person_payments_window.h"
#include "domain/persons/person_search.h"
#include "domain/persons/person_studies_window.h"
#include "domain/persons/photo_store.h"
#include "platform/files/file_bytes.h"
#include "programs/student/record/fee_liability.h"
#include "programs/student/running_window.h"
#include "programs/student/window/list_refresh.h"
#include "shell/about_and_screen_lock.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "window_hand.h"

// The image is encoded straight into memory, so a test can write the same bytes to disk and later
// compare them with what was stored. One bit per pixel keeps even 6700 x 4500 points below 4 MB
// while the picture is drawn.
static QByteArray PictureFile(int width, int height) {
  QImage picture(width, height, QImage::Format_Mono);
  // A new QImage has undefined pixels; without the fill the bytes would differ from run to run.
  picture.fill(0);
  QBuffer file;
  picture.save(&file, "PNG");
  return file.data();
}

// Five studies, 901 to 905, belong to persons 911 to 915, and a file is matched to its person by
// ORODC. The decode gives 911 to 913 their own number, 914 a text that cannot serve as a file name
// and 915 none, so each study after the first fails for a different reason.
TEST_CASE("photographs: the batch takes sound files, names the others, and gives them back as they came") {
  TestHouse house(kStudies + R"(;
    insert into OSOBA (OIDENT, OPRIJMENI) select 912 + level, 'Další' from DUAL connect by level <= 3;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK) select 902 + level, 912 + level, '90010' from DUAL connect by level <= 3;
    update OSOBA set ORODC = decode(OIDENT, 914, '../914', 915, null, to_char(OIDENT)) where OIDENT between 911 and 915)");
  RunningWindow window;
  const QTemporaryDir in, out;
  const QByteArray sound = PictureFile(30, 40);
  SaveFile(in.filePath("911.png"), sound);
  SaveFile(in.filePath("912.png"), "\xFF\xD8 damaged");
  // This is a valid PNG of about 30 million points, so it is refused for its size and not as
  // damaged.
  SaveFile(in.filePath("913.png"), PictureFile(6700, 4500));
  // The steps are registered before the menu click, because they run inside the dialog that the
  // click opens.
  const InWindow dialog("FPriPruk", [&](TForm& form) {
    Fill(form, "eAdresar", in.path());
    Fill(form, "eTypF", "png");
    Click(form, "bPracuj");
    const QString said = QString::fromStdString(window.Said.Take());
    for (const char* fault : { "902): Obrázek nelze otevřít", "903): Obrázek je příliš velký", "904): \"../914\" nelze",
                               "905): nemá rodné číslo" })
      CHECK(said.contains(fault));
    // The second choice of rgJak turns the batch round: the same button now writes stored
    // photographs into the folder. A separate empty folder is used, so the file found there
    // afterwards cannot be the one that was read in.
    Named<TRadioGroup>(form, "rgJak").SetItemIndex(1);
    Named<TRadioGroup>(form, "rgStart").SetItemIndex(0);
    Fill(form, "eAdresar", out.path());
    Click(form, "bPracuj");
  });
  window->MHromFoto.Click();
  // One row means that the four faulty studies left nothing behind, not even an empty record.
  CHECK(house.Rows("select OIDENT, SFRODC from STUDFOTO where OIDENT > 900 and OIDENT < 999") ==
        QStringList{ "911|911" });
  // The comparison is of bytes, not of pictures: decoding and encoding the photograph again on its
  // way would fail here.
  CHECK(LoadFile(out.filePath("911.png")) == sound);
}

// The two answers serve the third and the fourth run. In the third, 911 keeps the newer picture
// after "Ne" while 912 still gets his first one, so a refusal does not stop the batch. In the
// fourth, "Ano" puts the former picture back.
TEST_CASE("photographs: a folder that is read again replaces another photograph only if the user wants it") {
  TestHouse house(kStudies + "; update OSOBA set ORODC = to_char(OIDENT) where OIDENT in (911, 912)");
  RunningWindow window({ "Ne", "Ano" });
  const QTemporaryDir folder;
  const QByteArray former = PictureFile(30, 40), newer = PictureFile(60, 80);
  SaveFile(folder.filePath("911.png"), former);
  const InWindow dialog("FPriPruk", [&](TForm& form) {
    Fill(form, "eAdresar", folder.path());
    Fill(form, "eTypF", "png");
    const auto run = [&] {
      Named<TRadioGroup>(form, "rgStart").SetItemIndex(0);
      Click(form, "bPracuj");
      return QString::fromStdString(window.Said.Take());
    };
    // Starting from the current row, which is now the last one, leaves only study 902, and there
    // is no 912.png yet. The result is therefore 0, although 911.png lies in the folder.
    window->QStudVyber.Last();
    Named<TRadioGroup>(form, "rgStart").SetItemIndex(1);  // the others' files are not nobody's
    Click(form, "bPracuj");
    CHECK(Named(form, "LVysledek").Text() == "Načteno fotografií: 0");
    run();
    CHECK(Named(form, "LVysledek").Text() == "Načteno fotografií: 1");
    SaveFile(folder.filePath("newer.png"), newer);
    // This stores the picture past the batch, so the database and 911.png now disagree. The copy
    // in newer.png matches no person's number and is the one file reported as nobody's.
    StorePhotoFile(911, folder.filePath("newer.png"), "png");  // he has brought it
    SaveFile(folder.filePath("912.png"), former);              // he comes late
    CHECK(run().contains("(ID studia 901): už má jinou fotografii"));
    CHECK(Named(form, "LVysledek").Text().endsWith("nikomu z nich: 1"));
    CHECK(LoadLargePhoto(911).Bytes == newer);
    CHECK(LoadLargePhoto(912).Bytes == former);
    // Only 911 is asked about. 912 already has exactly the bytes of his file, and an equal
    // photograph is no conflict.
    CHECK(run().count("má jinou fotografii") == 1);
    CHECK(LoadLargePhoto(911).Bytes == former);
  });
  window->MHromFoto.Click();
}

TEST_CASE("photographs: that of a trainee comes from his web application") {
  TestHouse house(kStudies + "; insert into WUCHA_DOCY (DOCID, DOCTYP, DOCUMENT) values (7, 'foto', 'YWJj')");
  // The transfer is made twice because a repeated one must not add a second row; the count below
  // would then be 2. The document is kept as encoded text and has to arrive as the decoded bytes.
  for (int twice = 0; twice < 2; ++twice) Change("BEGIN stdowner.prenes_foto_stazisty(7, '1', 911, '911'); END;");
  CHECK(LoadLargePhoto(911).Bytes == "abc");
  CHECK(house.Value("select count(*) from STUDFOTO where OIDENT = 911") == "1");
}

// Persons 911 and 912 each start with a current coupon. The whole test edits that of 911, so the
// second number in each expected pair stays 2602; a change there would mean that the wrong person
// was touched.
TEST_CASE("coupons: one is current, and cancelling a returned one goes back to the coupon before") {
  TestHouse house(kStudies + R"(;
    insert into KUPONY (KFAK, KOIDENT, KKUPON, KSKR, KDAKCE, KPLATNY)
      select '90010', 911, '2501', '2025', date '2025-10-01', 'T' from DUAL
      union all select '90010', 912, '2602', '2026', date '2026-10-01', 'T' from DUAL)");
  RunningWindow window;
  LocateStudyInList(901);
  window->MStKupony.Click();
  // This window stays open beside the main one, so the test finds it and drives it from its own
  // body while it also moves in the list.
  TForm& form = *FindForm("FObrazek");
  // Gives the current coupons in the order of persons, each number followed directly by its KAKCE.
  // An empty KAKCE adds nothing, so "2603V 2602" is a marked 2603 and a plain 2602. Two current
  // coupons of one person would show as a third item.
  const auto current = [&] {
    return house.Rows("select KKUPON || KAKCE from KUPONY where KPLATNY = 'T' order by KOIDENT").join(' ');
  };
  Click(form, "BKNovy");
  // Neither refusal ends the edit: 2701 has the wrong beginning and 2602 is already held by the
  // other person. The next number is typed into the same unfinished coupon.
  for (const auto& [number, refusal] : { std::pair("2701", "musí začínat 26"), std::pair("2602", "Adam Petr -") }) {
    Fill(form, "EKKupon", number);
    Click(form, "BOK");
    CHECK(window.Said.Take().ends_with(refusal));
  }
  // Ctrl+Down would step to the next study, and the unfinished edit has to hold it back.
  KeyStroke next{ .Code = keyDown, .Ctrl = true };
  form.OnKeyDown(&form, next);
  CHECK(window.Said.Take().starts_with("Nejprve dokončete opravu"));
  LocateStudyInList(902);  // the coupon stays hers
  CHECK_FALSE(window->Close());
  Fill(form, "EKKupon", "2603");
  Click(form, "BOK");
  CHECK(current() == "2603 2602");
  // Once the coupon is saved, the window catches up with the list, which has stood on study 902
  // since the middle of the edit.
  CHECK(form.Caption().startsWith("Petr Adam"));

  LocateStudyInList(901);
  // The steps build on each other: BKNepl marks 2603 with V but leaves it current, and BKStorno
  // then removes it, which makes 2501 current again.
  for (const auto& [button, expected] : { std::pair("BKNepl", "2603V 2602"), std::pair("BKStorno", "2501 2602") }) {
    REQUIRE(Named(form, button).Enabled());
    Click(form, button);
    Click(form, "BOK");
    CHECK(current() == expected);
  }
  form.Close();
}

// The answer "Ne" is for the question raised when the list moves away from an unsaved text. The
// edit then still belongs to study 901, and BtnOK must store it there although the list already
// stands on 902.
TEST_CASE("notebook: its text is neither lost nor given to another student, and an emptied one leaves nothing") {
  TestHouse house(kStudies);
  RunningWindow window({ "Ne" });
  LocateStudyInList(901);
  window->TSNotes.Click();
  TForm& form = *FindForm("FSNotes");
  // One line for each study, in the order of SIDENT; a study without a note gives an empty text,
  // which shows that 902 received nothing.
  const QString texts = "select (select DOCUMENT from DOCY where DOCID = SNOTES) from STUDIUM order by SIDENT";
  Click(form, "bZmena");
  Fill(form, "mSNotes", "Volala");
  LocateStudyInList(902);
  CHECK(window.Said.Take().starts_with("Text v notýsku"));
  Click(form, "BtnOK");
  CHECK(house.Rows(texts) == QStringList{ "Volala", "" });
  CHECK(Named(form, "mSNotes").Text() == "");

  LocateStudyInList(901);
  Click(form, "bZmena");
  Click(form, "bClear");
  // The document changes behind the open edit. The first BtnOK must fail and show the other text,
  // and only the second, pressed with that text known, may go through.
  house.Run("update DOCY set DOCUMENT = 'Kolega' where DOCTYP = 'SNOTES'");
  CHECK(ErrorsShown([&] { Click(form, "BtnOK"); }).ends_with("Kolega"));
  Click(form, "BtnOK");
  // The sum counts both the references in STUDIUM and the documents themselves, so 0 rules out a
  // dangling reference as well as an orphaned document.
  CHECK(house.Value("select count(SNOTES) + (select count(*) from DOCY where DOCTYP = 'SNOTES') from STUDIUM") == "0");
  form.Close();
}

TEST_CASE("undelivered mail: the dates follow the deposit, and the item is saved whole") {
  TestHouse house(kStudies);
  RunningWindow window;
  const InWindow dialog("FNeZasil", [&](TForm& form) {
    Dataset& items = *Named<TDBGrid>(form, "GSuloz").Data();
    const auto type = [&] {
      items.Refresh();
      Click(form, "bNova");
      Fill(form, "EditDULOZ", "1.3.2026");
      // Filling the field does not leave it, so its exit handler is fired by hand; the other dates
      // depend on it.
      Fire(Named(form, "EditDULOZ").OnExit, nullptr);
    };
    CheckAllOrNothing(house, { .Row = items, .Type = type, .Save = [&] { Click(form, "bUlozit"); } });
  });
  window->MstNeZasil.Click();
  // From 1 March the delivery falls 15 days later, on 16 March, and DWEB another 29 days later, on
  // 14 April. The single row also shows that the failed attempts saved no item.
  CHECK(house.Rows("select to_char(DDORUC, 'DD.MM.'), to_char(DWEB, 'DD.MM.') from SULOZ") ==
        QStringList{ "16.03.|14.04." });
}

TEST_CASE("other studies: one names a school here or abroad") {
  TestHouse house(kStudies + "; delete from HISTVS");
  RunningWindow window;
  LocateStudyInList(901);
  const InWindow dialog("FHistVS", [&](TForm& form) {
    Click(form, "bNove");
    // Saving an empty record is refused but leaves it open, so the school abroad is filled into
    // the same record. The later bOprava must change that row and not add a second one.
    Click(form, "bOK");
    CHECK(window.Said.Take() == "Vyplňte VŠ+fakulta nebo Zahraniční VŠ");
    Fill(form, "EditZAHRVS", "Sorbonne");
    Click(form, "bOK");
    Click(form, "bOprava");
    Fill(form, "EditOBOR", "Dějiny");
    Click(form, "bOK");
  });
  window->MStJinaVS.Click();
  CHECK(house.Rows("select OIDENT, ZAHRVS, OBOR from HISTVS") == QStringList{ "911|Sorbonne|Dějiny" });
}

// A period ends the day before the next begins: 15 September 2025 to 28 February 2026 is 167 days,
// and 1 March to 13 September 2026 is 197. The record of 1 May has another subtype and must not
// cut the second period in two.
TEST_CASE("periods studied: the history gives them, each up to the next and the last up to today or the end") {
  TestHouse house(kStudies + R"(;
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HSKR, HROC) values (901, 'S', 'S', 'S', date '2025-09-15', 2025, 1);
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HSKR, HROC) values (901, 'S', 'S', 'P', date '2026-03-01', 2025, 1);
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HTRIDA) values (901, 'S', 'S', 'V', date '2026-05-01', '9'))");
  RunningWindow window;
  LocateStudyInList(901);
  QStringList periods;
  // The steps run again at the second click, which is why the list is emptied in between.
  const InWindow dialog("FStudRozpad", [&](TForm& form) {
    Dataset& shown = *Named<TDBGrid>(form, "GRozpad").Data();
    for (shown.First(); !shown.Eof(); shown.Next())
      periods << shown["STAV_PUVODNI"].Text() + " " + shown["DATUM_OD"].Text() + " " + shown["POCET"].Text();
  });
  window->TRozpadStud.Click();
  const QStringList past{ "S 15.09.2025 167", "P 01.03.2026 197" };
  // The running period includes today, hence the 1. Today is taken from the server's clock, so
  // that the test does not depend on the clock of the machine.
  const QString now = QString::number(QDate(2026, 9, 14).daysTo(GetServerDateTime().date()) + 1);
  CHECK(periods == past + QStringList{ "S 14.09.2026 " + now });
  house.Run("update STUDIUM set SSTAV = 'Z'");
  periods.clear();
  window->TRozpadStud.Click();
  CHECK(periods == past);
}

// Begins with a semicolon because it is appended to other statements.
static const QString kAgreement = R"(;
  insert into SMLOUVY (KOD, SMLKOD, FAKULTA, NAZEV, STAZSTAT, TYPSTAZE, SMLDO)
  values ('S1', 'S1', '90010', 'Výměna', '276', 'E', date '2027-08-31'))";

// The beginning is not typed: the old agreement ends on 31 August 2027, so the new one starts on 1
// September. KOD is the key and must differ, while SMLKOD stays S1, which is why the query looks
// for the row by its other KOD.
TEST_CASE("agreements: a continuation begins the day after and keeps the code") {
  TestHouse house(kStudies + kAgreement);
  RunningWindow window;
  const InWindow dialog("FESmlouva", [&](TForm& form) {
    Fill(form, "EditKVOTA", "2");
    Fill(form, "EditSMLDO", "31.8.2030");
    Click(form, "bOK");
  });
  CHECK(ShowAgreementDetail({ "S1", AgreementDetail::Continue, "90010" }));
  CHECK(house.Rows("select SMLKOD, NAZEV, to_char(SMLOD, 'DD.MM.') from SMLOUVY where KOD <> 'S1'") ==
        QStringList{ "S1|Dod. - Výměna|01.09." });
}

// Three requests wait, and only the first names a study, 902. Importing it prolongs that study at
// once, whereas the third, without a study, is handed over in CurrentIntern and recorded only when
// ReturnToInternImport brings the new study's number. The second is never chosen and must keep its
// state 1.
TEST_CASE("trainees: the request that was handed over is the one recorded, and only once") {
  TestHouse house(kStudies + kAgreement + R"(;
    insert into WSTUD (STID, STSIDENT, STFAKULTA, STSMLOUVA, STSTAV, STDATNAR, STPOHLAVI)
      select level, decode(level, 1, 902), '90010', 'S1', '1', date '1990-03-05', '2' from DUAL connect by level <= 3;
    update WSTUD set STDO = date '2027-06-30', STEMAIL = 'a@b.test', STPREDTELEFON = '+49', STTELEFON = '777';
    update STUDIUM set SFINANCE = '11', SSTAV = 'S', SDSTAV = date '2026-09-14', SDOSTAV = date '2027-02-12')");
  RunningWindow window;
  // With an empty function in its place, the handed-over request stays in CurrentIntern for the
  // test to look at. The guard puts the former function back even if a REQUIRE ends the test.
  const auto restore = qScopeGuard([before = std::exchange(BeginInternStudy, [] {})] { BeginInternStudy = before; });
  const InWindow dialog("FImportWstud", [&](TForm& form) {
    // The window opens again after the return, now with fewer than three requests. Without this
    // line the steps would import the remaining one too.
    if (Named<TDBGrid>(form, "gWStud").Data()->Count() < 3) return;
    Click(form, "bImport");
    Named<TDBGrid>(form, "gWStud").Data()->Last();
    Click(form, "bImport");
  });
  ShowInternImport();
  REQUIRE(CurrentIntern);
  // The key begins with the date of birth in the Czech form, where 50 is added to a woman's month:
  // 5 March 1990 gives 90, 53, 05.
  CHECK(CurrentIntern->Key == "90530590X93");
  QStringList contacts;
  // The contacts are the last three lines; simplified() removes the padding between name and
  // value.
  for (const QString& line : CurrentIntern->Lines.mid(CurrentIntern->Lines.size() - 3)) contacts << line.simplified();
  CHECK(contacts == QStringList{ "SMAIL a@b.test", "SPREDTELEFON +49", "STELEFON 777" });
  ReturnToInternImport(901);
  CHECK(house.Rows("select STSTAV from WSTUD order by STID") == QStringList{ "P", "1", "P" });
  CHECK(house.Rows("select SISIDENT, SITYP from STAZINFO order by 1") == QStringList{ "901|P", "902|V" });
  const QString ends = "select SIDENT, to_char(SDOSTAV, 'DD.MM.') from STUDIUM where SIDENT in (901, 902) order by 1";
  CHECK(house.Rows(ends) == QStringList{ "901|12.02.", "902|30.06." });  // a second request prolongs the stay

  // Only the first request is left open, the one that names study 902.
  house.Run("update WSTUD set STSTAV = 'O'; update WSTUD set STSTAV = '1' where STID = 1");
  house.Run("update STUDIUM set SSTAV = 'Z' where SIDENT = 902");
  const InWindow late("FImportWstud", [](TForm& form) { Click(form, "bImport"); });
  ShowInternImport();
  CHECK(CurrentIntern);  // his study has ended meanwhile, so he gets a new one
  // The request is a global, so it is cleared lest a later test find it.
  CurrentIntern.reset();
}

// The second request is refused first, and the second click must then hit the third. Had the list
// jumped back to its beginning, the states would read O, O, 1, 1.
TEST_CASE("trainees: once a stay is refused, the next request is marked and not the list's first") {
  TestHouse house(kStudies + kAgreement + R"(;
    insert into WSTUD (STID, STFAKULTA, STSMLOUVA, STSTAV)
      select level, '90010', 'S1', '1' from DUAL connect by level <= 4)");
  RunningWindow window({ "Ano" });
  const InWindow dialog("FImportWstud", [](TForm& form) {
    Named<TDBGrid>(form, "gWStud").Data()->Next();
    for (int refused = 0; refused < 2; ++refused) Click(form, "bOdmitnout");
  });
  ShowInternImport();
  CHECK(house.Rows("select STSTAV from WSTUD order by STID") == QStringList{ "1", "O", "O", "1" });
}

// The name is found without its accents and capitals, and the slash in a birth number is ignored.
// Percent signs and quotes count as ordinary characters, so such a surname matches nobody, and -1
// means that no person was found.
TEST_CASE("search of persons: typed characters are only looked for") {
  TestHouse house(kStudies + "; update OSOBA set OID_OSOBA = 5 where OIDENT = 911");
  ShownMessages said;
  const InWindow dialog("FHledejOsobu", [](TForm& form) { Click(form, "bPouzij"); });
  CHECK(FindPerson({ .Surname = "cerna", .BirthNumber = "9999" }) == 5);
  house.Run("update OSOBA set OID_OSOBA = 6, ORODC = '0552119999' where OIDENT = 912");
  CHECK(FindPerson({ .BirthNumber = "055211/9999" }) == 6);  // before those whose number is not recorded
  CHECK(FindPerson({ .Surname = "%\" or 1=1" }) == -1);
  CHECK(FindPerson({ .Passport = "12" }) == -1);
  CHECK(said.Take() == "Omezte výběr !!");
}

// Study 903 is at another faculty and 904 at the same one in state X, so F and Q must each pick a
// different row. The modes U, A and J open no window here: the count of shown windows is still 2
// at the end.
TEST_CASE("studies of one person: each mode offers its own") {
  TestHouse house(kStudies + R"(;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SSKR)
      select 903, 911, '90020', 'N', 'S', '2020' from DUAL union all select 904, 911, '90010', 'B', 'X', '2021' from DUAL)");
  RunningWindow window;
  LocateStudyInList(901);
  const InWindow dialog("FDuplStud", [](TForm& form) { Click(form, "BOK"); });
  CHECK(ShowDuplicateStudies({ "911", 'F' }) == "903");
  CHECK(ShowDuplicateStudies({ "911", 'Q' }) == "904");
  for (const char mode : { 'U', 'A', 'J' }) ShowDuplicateStudies({ "911", mode });
  // Nothing has been paid yet, so these two calls end in a message without a window. The first
  // names the number searched for, and the second, which has none, gives the shorter text.
  ShowPersonPayments({ "123", "456", "90010" });
  ShowPersonPayments({ .Key = "901", .Mode = 'S' });
  house.Run("insert into FISPRIJ (ID, FAKULTA, VAR_SMB, SPEC_SMB) values (1, '90010', '54', '456')");
  const InWindow payments("FPrijatePlatby", [](TForm& form) { Click(form, "BZmiz"); });
  ShowPersonPayments({ "901", "456", "90010", 'S' });  // he paid under his own number
  // The payment was inserted without an amount, so the condition hides it. The window must open
  // nevertheless, otherwise the user could not get at the filter.
  CurrentFilters[tbFISPRIJ].AktualniSQLFiltr = QStringList("CASTKA > 5");
  CurrentFilters[tbFISPRIJ].AktualniTextFiltr = "Částka:>5";
  ShowPersonPayments({ "901", "456", "90010", 'S' });  // the filter hides it, and can be changed in the window
  CHECK(payments.Shown == 2);
  CHECK(dialog.Shown == 2);
  CHECK(window.Said.Take().ends_with("nebo VQČO 456 se nenašly žádné přijaté platby\nNenašly se žádné přijaté platby"));
}

// "zdarn r" fits one place once case, accents and spaces are ignored, so 901 gets K2 and loses its
// mark. Lhotice lies in two districts, so 902 is asked about and marked X. Bonn is abroad and
// gives 7777, Nikde is unknown and is marked, and 905 already has a district and stays as it is.
TEST_CASE("districts of birth: clear ones are written, and the others are asked about or marked") {
  TestHouse house(kStudies + R"(;
    insert into KROK (KOD, NAZEV) select 'K' || level, 'Okres ' || level from DUAL connect by level <= 2;
    insert into OBEC (KOD, NAZEV, KROK) select 'O' || level, decode(level, 3, 'Žďár n Ř', 'Lhotice'), 'K' || least(level, 2)
      from DUAL connect by level <= 3;
    insert into OSOBA (OIDENT, OPRIJMENI, ORSTAT, ORMISTO, ORKROK)
      select 913, 'C', '276', 'Bonn', null from DUAL union all select 914, 'D', '203', 'Nikde', null from DUAL
      union all select 915, 'E', '203', 'Lhotice', 'K2' from DUAL;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK) select 902 + level, 912 + level, '90010' from DUAL connect by level <= 3;
    update STUDIUM set SSIGN = decode(SIDENT, 901, 'X', 904, 'p', 905, 'p');
    update OSOBA set ORMISTO = decode(OIDENT, 911, 'zdarn r', 'Lhotice') where OIDENT in (911, 912))");
  RunningWindow window({ "Ano" });
  const InWindow dialog("FMNarozeni", [](TForm& form) {
    // The batch waits for a choice inside the click on bOkres, which does not return until the
    // end. The timer therefore plays the user and presses bPouzit while the batch is waiting.
    TTimer user("user", nullptr);
    user.SetInterval(1);
    user.OnTimer = [&](TComponent*) { Click(form, "bPouzit"); };
    user.SetEnabled(true);
    Named<TRadioGroup>(form, "rgZnaceni").SetItemIndex(2);
    Click(form, "bOkres");
  });
  window->MDoplnMNarozeni.Click();
  CHECK(house.Rows("select ORKROK, SSIGN from STUDIUM, OSOBA where OIDENT = SOIDENT order by SIDENT") ==
        QStringList{ "K2|", "K1|X", "7777|", "|X", "K2|p" });  // "p" is the mark of a colleague
  // The batch walks through the list but has to return to the row where the user stood.
  CHECK(window->CurrentKey() == "901");
}

// Persons, not rows, decide the counters: 901 and 903 belong to 911 and both get 2, while 902
// stands alone with 1. Study 903 is in state X, so the SDKCOD it was given must be emptied.
TEST_CASE("counters of studies and the beginning of fees are computed for the whole list") {
  TestHouse house(kStudies + R"(;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SDKCOD) values (903, 911, '90010', 'X', sysdate);
    update STUDIUM set SSTAV = 'P', SDSTAV = '01.12.2026', SDOSTAV = '30.11.2027' where SIDENT = 902)");
  SettingsForTests().FeeRuleInstallations = {};
  RunningWindow window;
  for (TMenuItem* command : { &window->MDuplicity, &window->MHromKc }) {
    // The click on the start button is queued first, because the command does not return before
    // its progress window has finished.
    Later([] { TFPokrok::The().BPracuj.Click(); });
    command->Click();
  }
  CHECK(window.Said.Take() == "HOTOVO\nPřepočet dokončen");
  CHECK(house.Rows("select SDUPL, SDUPLS, to_char(SDKCOD, 'YYYY') from STUD order by SIDENT") ==
        QStringList{ "2|1|2029", "1|0|2030", "2|1|" });  // the second one interrupts for a year
  LocateStudyInList(901);
  // Both ends count: 15 and 16 September 2025 make 2 days.
  CHECK(CountStudyDays(window->QStud1, QDate(2025, 9, 16)) == 2);
}

// Each attempt to close asks the callback once. The first answer is false, so the window stays;
// the second is true and lets it go. The timer is fired by hand and must not use up an attempt.
TEST_CASE("screen lock: it stays until the user is known") {
  int attempts = 0;
  const InWindow lock("FSaver", [](TForm& form) {
    Fire(Named<TTimer>(form, "Timer1").OnTimer, nullptr);
    CHECK_FALSE(form.Close());
    CHECK(form.Close());
  });
  TestHouse house;
  ShowScreenLock([&] { return ++attempts > 1; });
}
