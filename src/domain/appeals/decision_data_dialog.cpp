/*
 * Asks how decisions on admission are to be made and returns the answers as DecisionOptions. The
 * form takes one application, or null for the whole list, and fills itself in two layers: Preset
 * from the faculty and the application, then Restore from the values of the last use. The Follow
 * methods keep dependent controls in step with the kind, the date box and the referent box. Finish
 * checks the entries, fills Options and closes with mrOk; Remember then keeps the controls in
 * DecisionDialogValues for the next opening.
 */
#include "domain/appeals/decision_data_dialog.h"

#include <QFileInfo>

#include "common/forms/zoom_and_forms.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/documents/output/letter_finishing.h"
#include "domain/letters/options/letter_signers.h"
#include "domain/letters/options/print_dialog_bands.h"
#include "domain/letters/options/signatory_panel.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Lives as long as the program and is shared by all openings of the dialog. Faculty, Applicants
// and OfferedDay record the circumstances in which Controls were entered; Restore compares them
// with the present ones to decide what still holds.
static struct {
  QString Faculty, Applicants;
  QDate OfferedDay;
  QStringList Controls;
  TUdaje Signatory;
} DecisionDialogValues;

void ForgetDecisionDialogValues() { DecisionDialogValues = {}; }

// The kind is used as an index, so the list must keep the order of DecisionKind, as must the items
// of rgJakeRozh. An added kind needs an entry in both.
static QString SuffixOf(DecisionKind kind) { return QStringList{ "", "D", "2" }[int(kind)]; }

// The two schools with layouts of their own have no invitation to enrolment.
static bool InvitesToEnrol() {
  return !AtInstallation(Settings().InstallationB) && !AtInstallation(Settings().InstallationC);
}

QString DecisionDocumentCode(Dataset& application, DecisionKind kind, bool inviteToEnrol) {
  // Both flags are needed; one missing is enough for an applicant to count as lacking documents.
  const bool documented = application["UVZDELANI"].AsFlag() && application["UPODKLADY"].AsFlag();
  // Decides for the first instance only. The later kinds read fields of their own: UVPRDOPLNOVACI,
  // or the first letter of UVPRPREZKUM, which must be D, P or R.
  const bool passed = IsAdmittingResult(application["UVPR"].Text());
  // Who is refused again in the later procedure gets that decision, not an invitation.
  const bool admitted = kind == DecisionKind::FirstInstance ? passed
                        : kind == DecisionKind::Supplementary
                            ? application["UVPRDOPLNOVACI"].AsFlag()
                            : IsOneOf(application["UVPRPREZKUM"].Text().left(1), "DPR");
  // All conditions must hold, else it is a plain decision. Somebody admitted to a degree study in
  // the supplementary procedure, with UPODKLADY not set, gets "POZVZAPD"; with both document flags
  // set he gets "ROZHD".
  const bool invited = inviteToEnrol && InvitesToEnrol() && admitted && !documented &&
                       IsDegreeStudy(application["UDRUH"].Text().left(1));
  return (invited ? "POZVZAP" : "ROZH") + SuffixOf(kind);
}

namespace {

// The controls and the path of one contract PDF in one language. The handlers capture this, so the
// object must stay where it was built.
struct ContractFile {
  TCheckBox Box;
  TSpeedButton Pick;
  TLabel Shown;
  QString Path;

  explicit ContractFile(const QString& language)
      : Box("chkPripojitSOS" + language), Pick("btnPripojitSOS" + language), Shown("lblPripojitSOS" + language) {
    Box.SetText("Připojit " + language + " PDF soubor");
    Pick.SetSymbol(Symbol::Open);
    Pick.SetHint("Vybrat soubor PDF");
    Pick.SetEnabled(false);
    Shown.SetAccelerator(false);
    // When no file comes back from the choice, the path chosen before is kept.
    Pick.OnClick = [this](TComponent*) { Take(DefaultIfEmpty(ChooseAttachmentPdf(), Path)); };
    Box.OnClick = [this](TComponent*) {
      Pick.SetEnabled(Box.Checked());
      // A click on the box drops the file whether it ticks or unticks, so a file picked earlier
      // does not come back with the tick.
      Take({});
    };
  }
  // Stores the whole path but shows only the file name: "dir/smlouva.pdf" appears as
  // "smlouva.pdf". An empty path clears the label.
  void Take(const QString& path) { Shown.SetText(QFileInfo(Path = path).fileName()); }
  Item Layout() { return Row({ Box, Pick, Shown, Spring }); }
};

struct TFRozhOK : TVanteroForm {
  UI(TRadioGroup, rgJakeRozh, rgGenerovat, rgBezPodkladu, rgFormaCZV)
  UI(TGroupBox, pPoznamka, pPodpis, pSmlouva)
  UI(TLabel, LPoznamka, LKde2, LKdeA2, LDatum2, LPriloh, LVyrizuje, LDekani)
  UI(TEdit, eKde2, eKdeA2, eDatum2, ePriloh, eVyrizuje)
  UI(TCheckBox, chbHlava, chbVrListinny, chbVrElektronicky, chbAnglicky, chbJednaStranka, chbHlavickovy,
     chbNepouzitDatum, chbReferent, chbNekontrolovatDS, chbSmlouva)
  UI(TButton, btnPDF, BNahled, BZmiz)
  SignatoryPanel Signatory;
  PdfBand Pdf;
  ContractFile CzechContract{ "CZ" }, EnglishContract{ "EN" };
  // Filled by Finish alone, so it is meaningful only after mrOk.
  DecisionOptions Options;

  explicit TFRozhOK(Dataset* application);
  void Remember();

 private:
  void Lay();
  void Preset();
  void Restore();
  void FollowKind();
  void FollowDateBox();
  void FollowReferentBox();
  bool CheckParams();
  void Finish(LetterAction action);
  DecisionKind Kind() const { return DecisionKind(rgJakeRozh.ItemIndex()); }
  // Tells for whom the dialog is open: the UIDENT of one application, or the condition of the
  // shown list. Remember stores it and Restore uses it to see whether the applicants have changed.
  QString Applicants() const { return application_ ? (*application_)["UIDENT"].Text() : ShownListCondition(); }
  // A list has no single applicant whose documents could be looked at, so it counts as a decision
  // of the chosen kind, never as an invitation.
  QString UrciTypDokumentu() const {
    return application_ ? DecisionDocumentCode(*application_, Kind(), rgBezPodkladu.ItemIndex() == 1)
                        : "ROZH" + SuffixOf(Kind());
  }

  // Null when the dialog serves the whole list.
  Dataset* const application_;
  const bool privateSchool_ = AtInstallation(Settings().InstallationC);
  const bool ownDeans_ = WorksForAllFaculties();
  // tabDate_ is the application's own decision date as text, empty for a list or where none is
  // set. handler_ keeps the name typed in eVyrizuje while the referent box replaces it.
  QString tabDate_, handler_;
};

}  // namespace

TFRozhOK::TFRozhOK(Dataset* application) : TVanteroForm("FRozhOK", "Údaje pro rozhodnutí"), application_(application) {
  // Needed before Lay, which writes the date into a caption, and before Preset, which chooses the
  // signing dean by it.
  if (application) tabDate_ = DateToText((*application)["UDROZH"].AsDay());
  Lay();
  Signatory.Faculty = [] { return CurrentFaculty; };
  Signatory.PrintDate = [this] { return DateToText(DateOf(eDatum2.Text())); };
  Pdf.TokenChanged = [] {};
  chbAnglicky.OnClick = [this](TComponent*) {
    SetVisible({ LKdeA2, eKdeA2 }, chbAnglicky.Checked() && !privateSchool_);
  };
  chbNepouzitDatum.OnClick = [this](TComponent*) { FollowDateBox(); };
  chbReferent.OnClick = [this](TComponent*) { FollowReferentBox(); };
  chbSmlouva.OnClick = [this](TComponent*) {
    SetEnabled({ CzechContract.Box, EnglishContract.Box, rgFormaCZV }, chbSmlouva.Checked());
    // The boxes of both languages start unticked each time the contract is switched on or off.
    for (TCheckBox* box : { &CzechContract.Box, &EnglishContract.Box }) box->SetChecked(false);
  };
  btnPDF.OnClick = [this](TComponent*) { Finish(LetterAction::Pdf); };
  BNahled.OnClick = [this](TComponent*) { Finish(LetterAction::Preview); };
  Preset();
  Restore();
  // Must follow Restore, which may have changed both the date and its box; here the application's
  // own date takes its place again unless the box sets it aside.
  FollowDateBox();
  Pdf.Load(UrciTypDokumentu());
  // Connected only now, so that setting the indexes in Preset and Restore cannot start FollowKind
  // before the PDF band is loaded. The call below then does it once for the final state.
  rgJakeRozh.OnClick = rgBezPodkladu.OnClick = [this](TComponent*) { FollowKind(); };
  FollowKind();
}

void TFRozhOK::Lay() {
  rgJakeRozh.SetItems({ "Prvoinstanční", "Doplňovací", "Přezkumné" });
  rgGenerovat.SetItems({ "Originál", "Originál a Stejnopis" });
  rgBezPodkladu.SetItems({ "Rozhodnutí", "Pozvánku k zápisu" });
  rgFormaCZV.SetItems({ "Prezenční", "Kombinovaná" });
  LPoznamka.SetWordWrap(true);
  LPoznamka.SetAccelerator(false);
  // Only for one application can the caption name the date; in a list each application has its
  // own.
  const QString tab = !application_ ? "" : " (hodnota: " + DefaultIfEmpty(tabDate_, "nevyplněno") + ")";
  Body({ In(pPoznamka("Poznámka k podkladům"), { LPoznamka }),
         Row({ rgJakeRozh("Jaké rozhodnutí"), rgGenerovat("Generovat"), rgBezPodkladu("Přijatým bez podkladů generovat"),
               Col({ chbHlava("do záhlaví \"ORIGINÁL/STEJNOPIS\""), chbVrListinny("\"v. r.\" na stejnopis listinný"),
                     chbVrElektronicky("\"v. r.\" na stejnopis elektronický"), chbHlavickovy("Tisk na hlavičkový papír"), Spring }),
               Fill(Col({ chbAnglicky("Tisk rozhodnutí v angličtině"),
                          chbJednaStranka("Přizpůsobit velikost písma pro tisk na jednu stránku"),
                          chbNekontrolovatDS("nekontrolovat DS (osobní předání ROZH)"), Spring })) }),
         Lines({ { LDatum2("&Datum rozhodnutí"),
                   Row({ eDatum2, chbNepouzitDatum("Nepoužít při tisku \"Datum rozhodnutí\" ze záložky \"Rozhodnutí\"" + tab), Spring }) },
                 { LKde2("\"Kde\" pro český text"), eKde2, LKdeA2("\"Kde\" pro anglický text"), eKdeA2 },
                 { LPriloh("Přílohy:"), ePriloh },
                 { LVyrizuje("Vyřizuje / Za správnost vyhotovení"),
                   Row({ Fill(eVyrizuje), chbReferent("Do údaje \"vyřizuje\" v rozhodnutí přenést jméno z položky \"&Referent\"") }) } }),
         Row({ Fill(In(pPodpis("Podpis"), { Lines(Signatory.Rows()) })),
               In(pSmlouva("Smlouva"), { Row({ Col({ chbSmlouva("Smlouva o studiu"), CzechContract.Layout(), EnglishContract.Layout() }),
                                               rgFormaCZV("Forma studia pro CŽV") }) }) }),
         LDekani("Rozhodnutí podepisuje děkan té fakulty, na kterou je přihláška podána."), Pdf.Layout(), Spring,
         Buttons({}, { btnPDF("&PDF"), BNahled("&Náhled"), BZmiz("&Zmiz") }) },
       1000);
  btnPDF.SetDefault(false);  // a stored decision is not made by a stray Enter
  BZmiz.ModalResult = mrCancel;
  eDatum2.SetMaxLength(10);
  chbHlava.SetHint(
      "Na originále (výtisk č. 1) bude v záhlaví vytištěno \"ORIGINÁL\"\r\nNa stejnopisu (výtisk č. 2) bude v záhlaví vytištěno \"STEJNOPIS\"");
  LDatum2.SetHint(
      "Datum z této položky se pro tisk použije, pokud:\r\n--> je \"Datum rozhodnutí\" ze záložky \"Rozhodnutí\" prázdné \r\n--> nebo je zatržena volba \"Nepoužít při tisku \"Datum rozhodnutí\" ze záložky \"Rozhodnutí\"\"");
}

// Sets the values of a first opening. Restore may replace many of them afterwards, so a default
// that must hold every time does not belong here alone.
void TFRozhOK::Preset() {
  const TParamsF& faculty = GetFacultyParams();
  const QString note = application_ ? (*application_)["UPODKLADYPOZN"].Text().trimmed() : QString();
  LPoznamka.SetText(note);
  pPoznamka.SetVisible(!note.isEmpty());
  // A review wins over the supplementary procedure when both flags are set; with neither, or for a
  // list, the first instance is offered.
  rgJakeRozh.SetItemIndex(!application_                                ? 0
                          : (*application_)["UPREZKUM"].AsFlag()       ? 2
                          : (*application_)["UVPRDOPLNOVACI"].AsFlag() ? 1
                                                                       : 0);
  rgGenerovat.SetItemIndex(0);
  // The invitation stays selected even where the group is hidden, so Finish asks InvitesToEnrol()
  // again before it uses the choice.
  rgBezPodkladu.SetItemIndex(1);
  rgBezPodkladu.SetVisible(InvitesToEnrol());
  rgFormaCZV.SetItemIndex(0);
  chbHlava.SetChecked(faculty.uchHlava);
  chbVrListinny.SetChecked(true);
  chbVrElektronicky.SetVisible(AtUniversity());
  chbSmlouva.SetChecked(true);
  SetVisible({ chbHlavickovy, pSmlouva }, privateSchool_);
  SetVisible({ LKde2, eKde2 }, !privateSchool_);
  SetVisible({ LKdeA2, eKdeA2 }, false);
  eKde2.SetText(faculty.KdeTisk);
  eKdeA2.SetText(faculty.KdeTiskA);
  eDatum2.SetText(DateToText(faculty.uchDTiskRozh));
  // An application without a date of its own has nothing to set aside. Restore also reads this
  // state, so it must be set before.
  chbNepouzitDatum.SetEnabled(!application_ || !tabDate_.isEmpty());
  pPodpis.SetVisible(!ownDeans_);
  LDekani.SetVisible(ownDeans_);
  // The dean is looked up for the day of the decision: the application's own date if there is one,
  // otherwise the day offered by the faculty.
  if (!ownDeans_) Signatory.Show(DeanOf(CurrentFaculty, DefaultIfEmpty(tabDate_, eDatum2.Text())));
}

// What belongs to one application or to one run is not offered again: the kind, the files and the data-box exception.
void TFRozhOK::Remember() {
  static const QStringList kKept = { "rgGenerovat",   "rgBezPodkladu",
                                     "rgFormaCZV",    "eKde2",
                                     "eKdeA2",        "ePriloh",
                                     "eVyrizuje",     "chbHlava",
                                     "chbVrListinny", "chbVrElektronicky",
                                     "chbAnglicky",   "chbJednaStranka",
                                     "chbHlavickovy", "chbNepouzitDatum",
                                     "chbReferent",   "chbSmlouva",
                                     "chbStranka",    "eDatum2" };
  QStringList values = CollectFormValues(*this);
  // Each value has the form "name:value", and the part before the first colon decides. A read-only
  // eDatum2 holds the date of one application, and eVyrizuje under a ticked chbReferent holds the
  // placeholder and no name, so neither is kept.
  values.removeIf([&](const QString& value) {
    const QString name = value.section(':', 0, 0);
    return !kKept.contains(name) || (name == "eDatum2" && eDatum2.ReadOnly()) ||
           (name == "eVyrizuje" && chbReferent.Checked());
  });
  // The faculty's offered day is stored beside the typed one, so that Restore can tell whether the
  // faculty has changed it since.
  DecisionDialogValues = { CurrentFaculty, Applicants(), GetFacultyParams().uchDTiskRozh, values, Signatory.Officer() };
}

// The letters follow their preview. But the form of one course is not that of the next one, the day that one decision
// gets in the place of the one on its tab is nobody else's, who may still bring his documents is not refused with those
// whose time is over, who gets no contract, as he has one, is not followed by others without any, and what was enclosed
// to a decision is not named in that of the next one.
void TFRozhOK::Restore() {
  if (DecisionDialogValues.Faculty != CurrentFaculty) return;
  RestoreFormValues(DecisionDialogValues.Controls, *this, { "eKdeA2" });
  // A program may stay open until the faculty has set the day of its next decisions.
  const QDate day = GetFacultyParams().uchDTiskRozh;
  // A changed offer wins over the remembered date, even one the user typed himself. If 1 June was
  // offered then and 15 June is now, 15 June is shown.
  if (DecisionDialogValues.OfferedDay != day) eDatum2.SetText(DateToText(day));
  const bool others = DecisionDialogValues.Applicants != Applicants();
  if (others) {
    rgFormaCZV.SetItemIndex(0);
    rgBezPodkladu.SetItemIndex(1);
    chbSmlouva.SetChecked(true);
    ePriloh.SetText({});
  }
  // The tick must also go where the box is disabled, as the user could not remove it himself.
  if (others || !chbNepouzitDatum.Enabled()) chbNepouzitDatum.SetChecked(false);
  // Without a remembered officer the dean chosen by Preset stays.
  if (!DecisionDialogValues.Signatory.Oident.isEmpty()) Signatory.Show(DecisionDialogValues.Signatory);
}

// Once a decision of the chosen kind has been sent to the applicant, only the preview remains: the
// PDF button and its settings are hidden.
void TFRozhOK::FollowKind() {
  bool warn = false;
  const bool sent =
      application_ &&
      IsDocumentAlreadySent({ .DocType = "ROZH" + SuffixOf(Kind()), .Ident = (*application_)["UIDENT"].Text() }, warn);
  // True when the visibility is about to change: the button is shown though the decision was sent,
  // or hidden though it was not.
  const bool resized = sent == btnPDF.Visible();
  SetVisible({ btnPDF, Pdf.pnlVlastnostiPDF }, !sent);
  SetupSealCheckBox(UrciTypDokumentu(), &Pdf.chkPecet);
  // The constructor calls this before the window is shown, when there is no height to adjust yet.
  if (resized && Visible()) FitHeight();
}

void TFRozhOK::FollowDateBox() {
  // Unless the box is ticked, the application's own date is shown and cannot be edited. Ticking
  // unlocks the field but leaves that date in it as a starting value.
  const bool fixed = !tabDate_.isEmpty() && !chbNepouzitDatum.Checked();
  eDatum2.SetReadOnly(fixed);
  if (fixed) eDatum2.SetText(tabDate_);
}

void TFRozhOK::FollowReferentBox() {
  eVyrizuje.SetEnabled(!chbReferent.Checked());
  // The typed name is saved before the placeholder overwrites it: "Novák" becomes "REFERENT" with
  // the tick and "Novák" again without it.
  if (chbReferent.Checked()) handler_ = eVyrizuje.Text();
  eVyrizuje.SetText(chbReferent.Checked() ? kHandledByReferent : handler_);
}

// False means that the dialog stays open. The date is checked first, then the blanks that may be
// intended, and last the person who signs.
bool TFRozhOK::CheckParams() {
  const CheckedItem date = { eDatum2, "Datum rozhodnutí" };
  if (!CheckDateEdit(date)) return false;
  const TParamsF& faculty = GetFacultyParams();
  // The limit itself is refused. At the private school with uchSkR 2025 it is 1 October 2024, so 2
  // October is the first day that passes; elsewhere it is 1 January of uchSkR2.
  const QDate limit = privateSchool_ ? QDate(faculty.uchSkR - 1, 10, 1) : QDate(faculty.uchSkR2, 1, 1);
  // An empty date gets through here and is asked about in the loop below.
  if (!eDatum2.Text().isEmpty() && DateOf(eDatum2.Text()) <= limit)
    return Refuse(date, Quoted(date.Label) + " zadejte větší než " + Quoted(DateToText(limit)));
  for (const CheckedItem& item :
       { date, CheckedItem{ eKde2, LKde2.Caption() }, CheckedItem{ eKdeA2, LKdeA2.Caption() } }) {
    // Hidden fields are passed over, so the English place is asked about only while it is shown.
    if (item.Control.Visible() && TrimEntry(item.Control).isEmpty() &&
        !Ask(item, "Opravdu má být " + Quoted(item.Label) + " prázdné"))
      return false;
  }
  // Where each dean signs for his own faculty the panel is hidden and has nothing to check.
  if (ownDeans_ || !AtUniversity()) return true;
  if (!CheckFilled(Signatory.ePodpisJmeno, "jméno (pro)děkana") ||
      !CheckFilled(Signatory.eFunkce, "funkce (pro)děkana") ||
      (chbAnglicky.Checked() && !CheckFilled(Signatory.eFunkceA, "funkce (pro)děkana (aj)")))
    return false;
  // An error raised while the person is being confirmed becomes a message and does not leave this
  // method.
  try {
    return Signatory.Confirmed();
  } catch (const Error& error) {
    return ShowMsg("Kontrola osoby pro podpis: " + error.Text);
  }
}

void TFRozhOK::Finish(LetterAction action) {
  const bool stored = action == LetterAction::Pdf;
  // The PDF settings matter only when a file is made, so a preview is not held up by them.
  if (!CheckParams() || (stored && !Pdf.Check())) return;
  LetterOptions& letter = Options.Letter;
  // Replaces the whole structure, so nothing of an earlier use remains. Pdf.Read and the contract
  // must therefore come after it.
  letter = { .Action = action,
             .Bulk = !application_,
             .English = chbAnglicky.Checked(),
             .FitOnOnePage = chbJednaStranka.Checked(),
             .Counterpart = stored && rgGenerovat.ItemIndex() == 1,
             .CopyHeading = chbHlava.Checked(),
             .Place = { eKde2.Text(), eKdeA2.Text() },
             .Date = eDatum2.Text(),
             .Signer = { .AdministeredBy = eVyrizuje.Text().trimmed() } };
  Pdf.Read(letter);
  // Preset ticks chbSmlouva at every school, also where its group is hidden, so the school has to
  // be tested as well.
  Options.Contract = privateSchool_ && chbSmlouva.Checked();
  if (Options.Contract) letter.Contract.Form = rgFormaCZV.ItemIndex() == 0 ? "D" : "E";
  // Contract files go only with a stored decision, as does the counterpart above; a preview has
  // neither.
  if (Options.Contract && stored) letter.Contract.Files = { CzechContract.Path, EnglishContract.Path };
  Options.Kind = Kind();
  if (!ownDeans_) Options.Signatory = Signatory.Officer();
  Options.InviteToEnrol = InvitesToEnrol() && rgBezPodkladu.ItemIndex() == 1;
  Options.DateOfApplication = !chbNepouzitDatum.Checked();
  Options.ConformedOnPaper = chbVrListinny.Checked();
  Options.ConformedElectronically = chbVrElektronicky.Checked();
  Options.CheckDataBoxes = !chbNekontrolovatDS.Checked();
  Options.Letterhead = privateSchool_ && chbHlavickovy.Checked();
  Options.Attachments = ePriloh.Text().trimmed();
  ModalResult = mrOk;
}

std::optional<DecisionOptions> ShowDecisionDataDialog(Dataset* application) {
  TFRozhOK dialog(application);
  const bool chosen = dialog.ShowModal() == mrOk;
  // Runs after a cancel too, so the entries are offered again. It reads the controls and must come
  // before the dialog is destroyed.
  dialog.Remember();
  return chosen ? std::optional(dialog.Options) : std::nullopt;
}

static const Picture picture("FRozhOK", [](const QString&) { return new TFRozhOK(nullptr); });
