/*
 * Prints call letters and cancellation notices from prepared rows, compares their text with what
 * is expected, and tries the dialog that asks for the dates of a call. The wording is tested by
 * printing one letter at a time from values passed in. Notices work from the database instead:
 * each starts from the ID of a cancelled row and is read back from the row it was stored in. The
 * dialog is operated by a handler that the desk runs when the window opens.
 */
#include "domain/letters/calls/call_detail_dialog.h"
#include "domain/letters/calls/study_call_letters.h"
#include "domain/letters/calls/study_calls_run.h"
#include "domain/letters/dispatcher/letter_desk.h"
#include "domain/letters/letter_house.h"
#include "records_service_in_use.h"

TEST_CASE("the wording of a call follows its kind, its values, the language and the installation") {
  LetterHouse house(R"(
      update REFERENT set ODDELENI = null, ODDELENI2 = null, AODDELENI = null, KONTAKTTISK = 'Hlavní 1', MISTOTISK = null,
                          UREDKYTISK = 'Po 9-12', AUREDKYTISK = null;
      update PARAMS set PAURLZAPIS = 'https://zapis.example')");
  // The house has just rewritten PARAMS, so the parameters are read again before a letter quotes
  // the enrolment address.
  RecordsServiceInUse::ReloadParameters();
  // Reason ends with a full stop and ReasonEn does not, yet both letters must close the sentence.
  // One day tests the singular: "1 day " with its space would not match "1 days".
  const StudentCall comment{ .Reason = "nesplnění zkoušky.", .ReasonEn = "a failed exam", .Days = "1" };
  const StudentCall enrol{
    .EnrolmentDate = "5.1.2027", .HoursFrom = "9", .HoursTo = "12", .Text = "0", .Measure = "7"
  };
  // Text "0" names 2025/2026, after the last year passed to PrintCallLetter, and "2024" names
  // 2024/2025. A closing date turns "na 5.1.2027" into "od 5.1.2027 do 7.1.2027".
  StudentCall placed = enrol, again = enrol;
  placed.Place = "aule";
  placed.Text = "2024";
  again.ClosingDate = "7.1.2027";
  again.Text = "1";
  again.Note = "na 1.12.2026";
  // A bare day must get its "na" from the letter, so the passage for this row includes the word
  // before it.
  StudentCall dayOnly = again;
  dayOnly.Note = "1.12.2026";
  // A passage with a leading exclamation mark must be absent from the letter.
  const struct {
    QString Code;
    StudentCall Call;
    QStringList Passages;
    bool English = false;
    QString Installation = {};
  } cases[] = {
    { "VYZVY",
      comment,
      { "č.j.: UZ/77/2026", "03.12.2026", "Vám oznamuje", "spočívající v nesplnění zkoušky. ", "ve lhůtě 1 dne",
        "nahlédnout Hlavní 1, Po 9-12.", "!Vážená" } },
    { "VYZVY",
      comment,
      { "Dear Ms", "namely a failed exam.", "In compliance with Section 36", "1 day ", "documents Hlavní 1." },
      true },
    { "VYZVY",
      comment,
      { "Call for inspection", "Rules. i.e. a failed exam.", "from delivery hereof", "Student Registry", "!Dear",
        "!namely" },
      true,
      "B" },
    { "VYZVY",
      comment,
      { "V Praze dne 3. prosince 2026", "pro vydání rozhodnutí", "Vážená studentko,", "seznámila", "v záhlaví",
        "!nesplnění zkoušky" },
      false,
      "C" },
    { "VYZVYZ",
      enrol,
      { "nezapsala", "v akademickém roce 2025/2026", "č. 7 - Harmonogram akademického roku 2026/2027",
        "studijního oddělení od 9 do 12 hodin, nebo", "https://zapis.example.", "do dalšího úseku studia, bude" } },
    { "VYZVYZ", placed, { "roku 2024/2025", "na 5.1.2027 od 9 do 12 v aule," } },
    { "VYZVYZ", placed, { "(set for 5.1.2027) in aule during" }, true },
    { "VYZVYP",
      again,
      { "Rozhodnutím o přerušení studia", "na 1.12.2026.", "od 5.1.2027 do 7.1.2027", "hodin. Podle",
        "termínu do studia, bude", "!zapis.example" } },
    { "VYZVYP", dayOnly, { "fakultě na 1.12.2026." } },
    { "VYZVYP",
      enrol,
      { "The decision terminating", "alternative day of 5.1.2027", "Student Registry between 9 and 12" },
      true },
  };
  for (const auto& [code, call, passages, english, installation] : cases) {
    INFO(code, installation);
    OrganisationSettings& settings = SettingsForTests();
    const OrganisationSettings before = settings;
    // The swap hands the value of UniversityInstallation to the flag of B or C. The copy taken
    // before undoes this, so the next row starts from the same settings.
    if (!installation.isEmpty())
      std::swap(installation == "B" ? settings.InstallationB : settings.InstallationC, settings.UniversityInstallation);
    PrintCallLetter(house.For(2, code, english), { call, QDate(2026, 12, 3), 2026, 2025 });
    house.Expect(passages);
    settings = before;
  }
}

TEST_CASE("a notice is stored for the person of the cancelled row, also an archived one, and replaces no other") {
  // Row 501 names 500 as the document it repeats, so its notice quotes 01.06.2026, the day of row
  // 500, and not 20 June.
  LetterDesk desk(R"(
      insert into AUCHA (UIDENT, UOIDENT, UFAK, UPRIJMENI, UJMENO, UPOHL, UULICE, UMESTO, USKR)
      values (77, 2, '90010', 'Archivní', 'Alena', '2', 'Dlouhá 1', 'Brod', '2025');
      insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KDY, DATUMODESLANI, SPSLVYPRAVENIIDENT) values
        (500, 77, 'ROZH', date '2026-06-01', sysdate, null),
        (501, 77, 'ROZH', date '2026-06-20', sysdate, 'PISEMNOST-90010-500-v2'))",  // sent again
                  'U');
  const LetterOptions options{ .English = true, .Reason = { "Zasláno omylem.<NP>Druhá strana textu" } };
  // Cancelling 500 twice adds a second notice beside the first. Three calls give three rows, with
  // the cancelled ID in POZNAMKA.
  MakeCancellationNotice(500, options);
  MakeCancellationNotice(500, options);
  MakeCancellationNotice(501, options);
  CHECK(desk.Rows("select UIDENT, POZNAMKA from DORUCOVANI where TYPSOUBORU = 'STORNO'").join(' ') ==
        "77|500 77|500 77|501");
  LetterHouse::ExpectIn(
      desk.Letter("POZNAMKA = '501'").simplified(),
      { "Archivní", "01.06.2026", "Re: Storno document", "Zasláno omylem.", "Věc: Storno dokument", "!č.j." });
  CHECK_THROWS_AS(MakeCancellationNotice(499, options), Error);
  CHECK_THROWS_AS(MakeCancellationNotice(500, { .KeyFile = TestKeyFile(), .KeyPassword = "jiné" }), Abort);
  // Two inserted rows and three notices make five, so neither of the failed calls has left a row
  // behind.
  CHECK(desk.Value("select count(*) from DORUCOVANI") == "5");
}

TEST_CASE("the notice of a cancelled decision on an appeal has the rectorate's head in both programs") {
  LetterDesk desk(R"(
      insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI)
      select 500, min(UIDENT), 'ROZHOD', sysdate from PRIHLASKA union all select 501, min(UIDENT), 'VYZVOP', sysdate from PRIHLASKA)",
                  'U');
  // Row 501 runs under both programs and gets the rectorate's head in O but not in U.
  for (const auto& [program, document, ofRectorate] :
       { std::tuple('U', 500, true), std::tuple('U', 501, false), std::tuple('O', 501, true) }) {
    RunningProgram = program;
    MakeCancellationNotice(document, {});
    CHECK(desk.Letter("TYPSOUBORU = 'STORNO'").startsWith("Univerzita ve Zkušebově") == ofRectorate);
  }
}

TEST_CASE("the detail of a call to enrol again closes only with dates that fit") {
  LetterDesk desk;
  // A Term equal to From is accepted, one a day later is refused. The two rows with a wrong
  // enrolment date have an early Term, so that the date is their one fault.
  const struct {
    QString From, To, Term, Fault = {};
  } cases[] = {
    { "10.1.2027", "", "10.1.2027" },
    { "10.1.2027", "5.1.2027", "1.1.2027", "náhradního zápisu" },
    { "leden", "", "1.1.2027", "náhradního zápisu" },
    { "10.1.2027", "12.1.2027", "11.1.2027", "opětovného zápisu" },
  };
  for (const auto& one : cases) {
    desk.Windows["FormDetailVyzvy"] = [&](Window dialog) {
      CHECK(!dialog.Get<TButton>("btnBtnOK").Enabled());
      Operate(dialog,
              QString("edtDatumZapisuP=%1|edtDatumZapisuPDo=%2|edtTerminP=%3|edtUredniODP=9|edtUredniDOP=12|btnBtnOK")
                  .arg(one.From, one.To, one.Term));
      // A refused OK leaves mrNone and the dialog open; cancelling lets AskImportCallDefaults
      // return.
      if (dialog.Form.ModalResult == mrNone) dialog.Form.ModalResult = mrCancel;
    };
    StudentCall call{ .Kind = "VYZVYP" };
    CHECK(AskImportCallDefaults(call) == one.Fault.isEmpty());
    CHECK(QString::fromStdString(desk.Said.Take()).contains(one.Fault));
    // After a refusal these three fields must still be empty.
    CHECK(call.State + call.Reason + call.Note == (one.Fault.isEmpty() ? "-Výzva k opětovnému zápisu10.1.2027" : ""));
  }
}
