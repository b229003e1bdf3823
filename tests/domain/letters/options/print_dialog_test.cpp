/*
 * Operates the print dialogs as a user would and checks the LetterOptions that come back. Steps
 * are strings joined by '|': a bare name clicks a control, and name=text fills it in. They are
 * either handed to the LetterDesk before the dialog opens or carried out by a handler in
 * desk.Windows, which can also inspect the open window. Some entries are remembered from one
 * dialog to the next and the rows change along the way, so the order of the checks within a case
 * matters.
 */
#include "domain/letters/options/print_dialog.h"

#include "domain/documents/signing/signing_token.h"
#include "domain/letters/dispatcher/letter_desk.h"
#include "domain/letters/options/enrolment_call_options.h"
#include "shell/organisation_settings.h"
#include "user_hand.h"

// The steps are handed over first, because the call that shows the dialog returns only after it
// has been closed. The options go in as presets and come out as the user left them. A refused
// dialog shows in their Action, since the result of the call isn't passed on.
static LetterOptions Ask(LetterDesk& desk, LetterDialog dialog, const QString& steps, LetterOptions options = {}) {
  dialog.Ident = "1";
  desk.Hand(steps);
  ShowLetterPrintDialog(dialog, options);
  return options;
}

TEST_CASE("print dialog: the buttons wait until the kind has what it needs") {
  LetterDesk desk("update STUDIUM set SSTAV = 'Z', SZSTAV = 'M' where SIDENT = 1");
  // TooLittle leaves something missing or invalid and Enough is typed on top of it, so the second
  // step alone must release the buttons. "omyl." is too short a reason while "omylem" will do,
  // 31.2.2026 is no date, a blank doesn't count as filled in, and the number of days must be a
  // number.
  const struct {
    LetterKind Kind;
    QString Code, TooLittle, Enough;
  } cases[] = {
    { LetterKind::Cancellation, "STORNO", "mmoStorno=omyl.", "mmoStorno=omylem" },
    { LetterKind::Cancellation, "STORNO", "mmoStorno=omylem|chkHromadne|edtDatumOdeslani=31.2.2026",
      "edtDatumOdeslani=1.2.2026" },
    { LetterKind::MedicalCall, "VYZVPR", "edtKdyCZ=rok|edtDolozitDo= ", "edtDolozitDo=1.2." },
    { LetterKind::NonEnrolment, "PREK01", "", "edtCJNEZP=UZ/1" },
    { LetterKind::NonEnrolment, "NEZP02", "edtCJNEZP=UZ/1", "chkHromadne" },
    { LetterKind::Withdrawal, "SDELZS", "", "chkHromadne" },
    { LetterKind::BirthCertificate, "VYZVRL", "edtdny=x", "edtdny=8" },
    { LetterKind::Examination, "ZKPOTV", "edtNazevZK=a|edtDatumZK=b|edtCasZK=c", "edtMistoZK=d" },
    { LetterKind::EnrolmentCall, "VYZVYZ",
      "edtOpatreni=1|edtDatumZapisu=2|edtUredniOD=3|edtUredniDO=4|edtCJZ=", "edtCJZ=5" },
  };
  for (const auto& tried : cases) {
    // The handler refers to the current entry of the table. It runs inside the
    // ShowLetterPrintDialog call below, while that entry is still valid.
    desk.Windows["frmTiskVyzvy"] = [&](Window dialog) {
      INFO(tried.Code);
      Operate(dialog, tried.TooLittle);
      CHECK((!dialog.Get<TButton>("btnPDF").Enabled() && !dialog.Get<TButton>("btnTisk").Enabled()));
      Operate(dialog, tried.Enough);
      // Letters in bulk go to PDF only, so the print button must be off exactly when chkHromadne
      // is ticked.
      CHECK(dialog.Get<TButton>("btnTisk").Enabled() != dialog.Get<TCheckBox>("chkHromadne").Checked());
      // The PDF button is free in either case and closes the dialog with a true result.
      dialog.Click("btnPDF");
    };
    LetterOptions options;
    CHECK(ShowLetterPrintDialog({ .Kind = tried.Kind, .Code = tried.Code, .Ident = "1" }, options));
  }
}

TEST_CASE("print dialog: it opens in the reason, and whoever types replaces that of the letter before") {
  LetterDesk desk;
  const struct {
    LetterKind Kind;
    QString Code, Reason;
  } cases[] = { { LetterKind::Call, "VYZVY", "mmoDuvodVyzvy" },
                { LetterKind::ReasonedCall, "VYZVOV", "mmoVYZVOVCZ" },
                { LetterKind::FeeNotice, "USNEZR", "mmoUSNEZRCZ" },
                { LetterKind::Cancellation, "STORNO", "mmoStorno" } };
  for (const auto& tried : cases) {
    CAPTURE(tried.Code);
    // The kinds don't keep their reason in the same field, so both are filled with the text of an
    // earlier letter.
    LetterOptions before{ .Reason = { "Chybí diplom" } };
    before.Call.Reason = "Chybí diplom";
    desk.Windows["frmTiskVyzvy"] = [&](Window dialog) {
      auto& reason = dialog.Get<TMemo>(tried.Reason);
      // Types into whatever has the focus. The check below therefore holds only if the dialog
      // opened in this field with the old text selected, otherwise the new words would land
      // elsewhere or be added to it.
      Type("Chybí podpis");
      CHECK(reason.Text() == "Chybí podpis");
      dialog.Form.ModalResult = mrCancel;
    };
    ShowLetterPrintDialog({ .Kind = tried.Kind, .Code = tried.Code, .Ident = "1" }, before);
  }
}

TEST_CASE("print dialog: who signs, who handles, and how the PDF is signed") {
  // The shared number 555 ties the clerk's entry REFP to person 1000006, which is how a signing
  // clerk gets a RefPersonId below.
  LetterDesk desk(
      "update REFERENT set NAZEV = 'Jana Malá', SPISOIDOS = '555' where KOD = 'REFP';"
      "update OSOBA set OIDOS = '555' where OIDENT = 1000006");
  // Joins name, function, the clerk's person, the dean's code and the handler, so an empty place
  // between two bars shows that a value must not be set.
  const auto signer = [](const LetterOptions& options) {
    return QStringList{ options.Signer.Name, options.Signer.Function, options.Signature.RefPersonId,
                        options.Signature.DeanCode, options.Signer.AdministeredBy }
        .join('|');
  };
  CHECK(signer(Ask(desk, {}, "btnTisk")) == "prof. RNDr. Petr Děkan|děkan||13|Jana Malá");
  // With the clerk as signatory the dean's code has to be empty, or the letter would name two
  // people who sign.
  CHECK(signer(Ask(desk, {}, "rbPodpisRef|rbOsobaVP1|btnTisk")) == "Jana Malá|referent/ka|1000006||Tomáš Referent");
  // Choosing a vice-dean without saying which one keeps the letter from being printed, and a
  // message asks for the name.
  CHECK(Ask(desk, {}, "rbPodpisProDekan|btnTisk").Action == LetterAction::Cancelled);
  CHECK(desk.Said.Take() == "Doplňte \"Podpis proděkan/prorektor\"");
  CHECK(Ask(desk, { LetterKind::AppealNotice }, "btnTisk").Signer.Kind == SignerKind::Named);

  const LetterDialog notice{ LetterKind::FeeNotice, "VYZVP2" };
  // "brzy" is no number of days, so the preset gives way to 30. English is set without a click, as
  // this letter has no Czech wording.
  const LetterOptions first = Ask(desk, notice, "rbJineVP1|eVyrizujeVP=Podatelna|btnTisk", { .Days = "brzy" });
  CHECK((first.English && first.Days == "30"));
  // The handler typed in the last dialog is offered again without any step. The next line switches
  // back to the one from the parameters, so that the name doesn't stay.
  CHECK(Ask(desk, notice, "btnTisk").Signer.AdministeredBy == "Podatelna");
  Ask(desk, notice, "rbDleParamVP1|btnTisk");
  desk.Windows["frmTiskVyzvy"] = [](Window dialog) {
    CHECK(!dialog.Get<TCheckBox>("chkAnglictina").CanFocus());  // there is no Czech text
    dialog.Form.ModalResult = mrCancel;
  };
  LetterOptions none;
  ShowLetterPrintDialog(notice, none);

  // The first attempt has no path and the second names a file that doesn't exist. Both are
  // stopped, so their messages arrive together.
  Ask(desk, {}, "chbElPodpis|btnPDF|eElPodpis=/není|btnPDF");
  CHECK(desk.Said.Take() ==
        "Pro tvorbu podepsaného PDF je nutné nastavit cestu k elektronickému podpisu\n"
        "Není možné pokračovat, soubor s elektronickým podpisem nebyl nalezen");
  const QString keyFile = "chbElPodpis|eElPodpis=" + TestKeyFile();
  CHECK((Ask(desk, {}, keyFile + "|btnPDF").KeyFile == TestKeyFile() && SigningMode == kSignWithKeyFile));
  desk.Run("update TPISEMNOSTI set PECETENI = 'A'");
  // Once the letter's entry allows a seal, ticking it takes precedence over the key file entered
  // in the same dialog, and no key file may come back.
  CHECK((Ask(desk, { .Code = "INFOS" }, keyFile + "|chkPecet|btnPDF").KeyFile.isEmpty() && SigningMode == kSeal));
  // The signing mode lives outside the dialog and would otherwise carry over into later cases.
  ResetSigningSession();
}

TEST_CASE("print dialog: the other programs have their own signers") {
  LetterDesk desk("insert into UPREZKUM (UPID, UPUIDENT, UPREFERENT) select 99, 1, min(KOD) from ZAM", 'U');
  QueryRows appeal = Rows("select * from UPREZKUM where UPID = 99");
  // Stands in for the appeal that is open in the program. The function returns a pointer to a
  // local variable, so it is cleared again as soon as the check is done.
  OpenAppeal = [&] { return &appeal; };
  CHECK(Ask(desk, {}, "rbPodpisRef|btnTisk").Signer.Name == GetCodeName("ZAM", appeal["UPREFERENT"].Text()));
  OpenAppeal = {};

  RunningProgram = 'O';
  CHECK(Ask(desk, {}, "btnTisk").Signature.DeanCode == "11");
  CHECK(Ask(desk, { LetterKind::AppealDefects }, "btnTisk").Signature.ViceDeanCode == "12");  // there is only one
  // Without the table of signatories the vice-dean's name has to come from elsewhere. Both buttons
  // are clicked, and the later one decides.
  UsesSignatoryTable = false;
  LetterOptions defects;
  // Both defects are marked as present, yet only the missing reasons get legal grounds as a
  // preset. The signature's grounds stay empty.
  defects.Defects.Reasons.Present = defects.Defects.Signature.Present = true;
  defects = Ask(desk, { LetterKind::AppealDefects }, "rbPodpisDekan|rbPodpisProDekan|btnTisk", defects);
  CHECK(defects.Signer.Name == "doc. Ing. Jan Prorektor");
  CHECK((defects.Defects.Signature.Grounds.isEmpty() && defects.Defects.Reasons.Grounds.contains("§ 37")));
  CHECK(Ask(desk, { LetterKind::AppealDecision }, "eProdekanVL=Jan Malý|btnTisk").English);
}

TEST_CASE("print dialog: a notice of non-enrolment finds the call that it answers") {
  // Adding SIDENT 1 and 2 to the fixed parts gives call 11 with V/1 of 2 October and call 12 with
  // V/2 of 3 October. The delivery rows refer to their call by its number in POZNAMKA.
  LetterDesk desk(R"(
    update STUDIUM set SSTAV = 'Z', SZSTAV = 'P' where SIDENT = 1;
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVCJ, SVDT, SVPOZNAMKA, SVDZAPISU)
    select 10 + SIDENT, 1, 'VYZVYP', 'A', 'V/' || SIDENT, date '2026-10-01' + SIDENT, 'na ' || SIDENT || '.9.', SIDENT || '.11.'
      from STUDIUM where SIDENT < 3;
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, CJ, KDY, DATUMODESLANI)
    select 1, SVKOD, SVID, SVCJ, SVDT, SVDT from STUD2VYZVA where SVSIDENT = 1)");
  // Returns the call that the dialog chose, with its number, its date and both enrolment dates,
  // for a notice made with the same steps each time.
  const auto answered = [&] {
    const NonEnrolmentOptions found =
        Ask(desk, { LetterKind::NonEnrolment, "NEZP02" }, "edtCJNEZP=1|btnTisk").NonEnrolment;
    return QStringList{ found.CallId, found.CallNumber, found.CallDate, found.OriginalDate, found.SubstituteDate }.join(
        '|');
  };
  desk.Run("update DORUCOVANI set KDY = KDY + 1");  // both letters were made again without a change
  // The newest call is taken. Its date stays 3 October although KDY has just moved on by a day, so
  // that column must not supply it.
  CHECK(answered() == "12|V/2|03.10.2026|na 2.9.|2.11.");
  // A notice that has been sent uses up the call named after IDVYZVY_, so the search goes back to
  // call 11.
  desk.Run(
      "insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, DATUMODESLANI) values (1, 'NEZP02', 'IDVYZVY_12', sysdate)");
  CHECK(answered() == "11|V/1|02.10.2026|na 1.9.|1.11.");
  // With STAV 'S' the notice no longer counts and call 12 is free again.
  desk.Run("update DORUCOVANI set STAV = 'S' where TYPSOUBORU = 'NEZP02'");
  CHECK(answered().startsWith("12|V/2"));
  desk.Run("update DORUCOVANI set STAV = null where TYPSOUBORU = 'NEZP02'");
  // STAV is back to null, so only the missing date of dispatch is tested here: a notice that
  // wasn't sent doesn't use up its call either.
  desk.Run("update DORUCOVANI set DATUMODESLANI = null where TYPSOUBORU = 'NEZP02'");
  CHECK(answered().startsWith("12|V/2"));
  // Call 13 was delivered yesterday and the unsent notice was made the day before, so the call is
  // the later of the two.
  desk.Run(R"(
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVCJ, SVDT) values (13, 1, 'VYZVYP', 'V/3', sysdate);
    update DORUCOVANI set KDY = sysdate - 2 where TYPSOUBORU = 'NEZP02';
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POZNAMKA, CJ, KDY, DATUMODESLANI) values (90, 1, 'VYZVYP', '13', 'V/3', sysdate - 1, sysdate - 1))");
  CHECK(answered().startsWith("13|V/3"));  // he was called anew while the notice waited
  desk.Run("delete from DORUCOVANI where ID = 90; delete from STUD2VYZVA where SVID = 13");

  desk.Run(R"(update STUDIUM set SZSTAV = '2'; update STUD2VYZVA set SVKOD = 'VYZVYZ', SVOPATRENI = '7/2026';
              update DORUCOVANI set TYPSOUBORU = 'VYZVYZ' where TYPSOUBORU = 'VYZVYP')");
  LetterOptions ofParameters;
  // The preset differs from the measure stored with the call. The notice must quote the one under
  // which the student was called, 7/2026.
  ofParameters.NonEnrolment.Measure = "9/2027";  // the faculty's next one
  CHECK(Ask(desk, { LetterKind::NonEnrolment, "NEZP01" }, "edtCJNEZP=1|btnTisk", ofParameters).NonEnrolment.Measure ==
        "7/2026");
}

TEST_CASE("print dialog of calls: a stored call comes back as it was, and its dates are checked") {
  LetterDesk desk(R"(
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVCJ, SVPOZNAMKA, SVDZAPISU, SVHODINYOD, SVHODINYDO, SVTEXT)
    values (9, 1, 'VYZVYP', 'A', 'V/9', 'na 01.10.2026', '5.11.2026', '8', '12', '1'))");
  // The id decides what opens: "9" a stored call, "-1" a new one, and an empty id a call for many
  // students at once.
  const auto show = [&](const QString& code, const QString& id, const QString& steps) {
    desk.Hand(steps);
    return ShowEnrolmentCallDialog({ .Code = code, .CallId = id, .StudyId = "1", .ReferentCode = "REFP" });
  };
  const StudentCall again = show("VYZVYP", "9", "btnPDF").Call;
  CHECK(QStringList{ again.Note, again.ReferenceNumber, again.Text }.join('|') == "na 01.10.2026|V/9|1");
  // Each entry breaks one rule against the stored dates. The end of the term must lie after
  // 1.10.2026 and before 5.11.2026, and equality with either is refused. The substitute enrolment
  // can't end on 4.11., before the day on which it starts.
  for (const auto& [steps, said] : { std::pair("edtDatumZapisuPDo=4.11.2026", "termín náhradního zápisu"),
                                     { "editTerminPDo=zítra", "do studia - DO" },
                                     { "editTerminPDo=1.10.2026", "datum DO zadejte větší" },
                                     { "editTerminPDo=5.11.2026", "(termín DO musí být menší" } }) {
    CHECK(show("VYZVYP", "9", steps + QString("|btnPDF")).Action == LetterAction::Cancelled);
    CHECK_MESSAGE(QString::fromStdString(desk.Said.Take()).contains(said), steps);
  }
  const StudentCall enrol = show("VYZVYZ", "-1", "").Call;
  CHECK(QStringList{ enrol.Text, enrol.HoursTo, enrol.ReferenceNumber }.join('|') == "2026|12|");
  // The hours belong to the faculty, so a study at another one must not inherit the 12 seen above.
  // The faculty is set back afterwards for the letters that follow.
  desk.Run("update STUDIUM set SFAK = '90020' where SIDENT = 1");
  CHECK(show("VYZVYZ", "-1", "").Call.HoursTo.isEmpty());  // of the other faculty
  desk.Run("update STUDIUM set SFAK = '90010' where SIDENT = 1");

  // Ticking the bulk box and clearing it again must leave an ordinary single letter, with the
  // clerk's room filled in.
  const LetterOptions single =
      show("VYZVY", "-1", "chkHromadne|chkHromadne|edtDnyVyjadreni=5|mmoDuvodVyzvy=Dluh|edtCJ=V/1|btnPDF");
  CHECK(QStringList{ single.Office.Room, single.Call.ReferenceNumber, single.Call.State }.join('|') ==
        "č. dv. 10|V/1|A");
  // In bulk no single clerk's room applies, so it stays empty. The reason typed for the letter
  // before is offered again.
  const LetterOptions all = show("VYZVY", "", "edtCJ=V/2|btnPDF");
  CHECK((all.Bulk && all.Office.Room.isEmpty() && all.Call.Reason == "Dluh"));
}

TEST_CASE("print dialog of a template: its fields, its language, its allowed signers and its preview") {
  // The lines of POPISEK define the fields: a list with several choices, a code from a code list
  // and a plain text. Entry X has no English name, so in an English template it drops out and the
  // list reads Z, U, S. The line breaks inside the SQL string separate the fields and must stay.
  LetterDesk desk(R"(
    update TPISEMNOSTI set PODPISDEK = 'N' where KOD = 'PRODLVIZ';
    update TISKSABLONA set JAZYK = 'ENG', POPISEK = 'arrm_pril:[Z|známky|marks;X|bez angličtiny;U|ubytování|room;S|stipendium|grant] Přílohy
inum_ZEM__zeme:Země
text_urad:Úřad' where TYP = '14')");
  desk.Windows["frmTiskVyzvy"] = [&](Window dialog) {
    // The template's fields stand in a form of their own beside the dialog, so both have to be
    // operated.
    const Window values{ *FindForm("FTiskSablona") };
    CHECK(!values.Get<TRadioButton>("rbCj").Enabled());
    // The blanks around the text must be gone in the result. X9 isn't in the code list, so the
    // first click on PDF is refused and the dialog stays open for the correction.
    Operate(values, "EA_0= cizinecká |EAkod_0=X9");
    // Positions 0 and 2 of the shortened list are Z and S, which gives "pril:Z;S" below.
    for (const int item : { 0, 2 }) values.Get<TCheckListBox>("CHLACASTM_0").SetChecked(item, true);
    dialog.Click("btnPDF");
    CHECK(desk.Said.Take() == "\"Země\": zadaný kód v číselníku neexistuje");
    Operate(values, "EAkod_0=276");
    Operate(dialog, "btnNahledSablony|rbOrig");
    CHECK((FindForm("FWebPreview")->Visible() && !dialog.Get<TControl>("pZaSpravnostVP").Enabled()));
    dialog.Click("btnPDF");
  };
  LetterOptions options;
  options.Template.Type = "14";
  const LetterDialog dialog{ .Kind = LetterKind::Template, .Code = "PRODLVIZ", .Ident = "1" };
  REQUIRE(ShowLetterPrintDialog(dialog, options));
  const TemplateValues& values = options.Template.Values;
  CHECK((values.Texts + values.Codes + values.MultiChoices).join(' ') == "text_urad:cizinecká zeme:276 pril:Z;S");
  // PODPISDEK 'N' bars the dean, so the clerk signs without having been chosen.
  CHECK((options.Template.Language == "ENG" && options.Signature.Kind == SignatureChoice::Referent &&
         !options.Counterpart));
  // The preview opened from the dialog must close along with it.
  CHECK(!FindForm("FWebPreview")->Visible());

  // A template type that doesn't exist has to end in a message and a false result.
  options.Template.Type = "99";
  CHECK(!ShowLetterPrintDialog(dialog, options));
  CHECK(desk.Said.Take() == "Nepodařilo se nalézt šablonu.");
}
