/*
 * Edits one request for a stay abroad, a row of STAZ2STUD, or adds one for a study when the
 * request carries no Id. The constructor lays out the form, binds the code lists and opens the
 * row; from then on the state in ZADOST decides which buttons can be used. The three saving
 * buttons share Save, which checks, stamps and posts the row and fills Saved. The study itself is
 * not changed here: the caller gets the saved values and learns from Begins and Ends whether the
 * stay starts or finishes.
 */
#include "programs/student/dialogs/stay_abroad_dialog.h"

#include "common/feature_switches.h"
#include "common/forms/picker_key.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

struct TFVyjezdNaStazEdit : TVanteroForm {
  UI(TOraQuery, QStaz)
  DataSource SStaz{ &QStaz };
  UI(TPanel, pEdit)
  UI(TDBEdit, EditSSTAZ, EditSSTAZSTAT, EditZAHRVS, EditUSTAV, EditDOD, EditDDO, EditDVYJEZD, EditDPRIJEZD, EditSPOSTAZ,
     EditZADOST, EditVYSLEDEK, EditSPOZNSO)
  UI(TDBMemo, MemoMOTIVACE)
  UI(TEdit, eStaz, eStat, eSkola, eUstav)
  UI(TBitBtn, bStaz, bStat, bSkola, bUstav)
  UI(TComboBox, cbStav, cbVysledek)
  UI(TLabel, LStat, LPoznSO, LPredschvaleno, txKdo, txKdy)
  UI(TButton, bOK, bPrenes, bUkoncit, bNavrat)

  SavedStay Saved;

  explicit TFVyjezdNaStazEdit(const StayRequest& request);
  // The row is in editing from the start, so leaving without a save must drop the unfinished
  // change.
  ~TFVyjezdNaStazEdit() override {
    if (QStaz.Editing()) QStaz.Cancel();
  }

 private:
  void LayOut();
  void Open();
  void EnableButtons();
  void PickSchool();
  void TakeCountryOfSchool();
  bool CheckPeriod(TDBEdit& from, TDBEdit& to, const QString& name, bool planned);
  bool Check();
  void Save(TButton& button);

  // A copy, since the caller may pass a temporary.
  const StayRequest request_;
};

TFVyjezdNaStazEdit::TFVyjezdNaStazEdit(const StayRequest& request)
    : TVanteroForm("FVyjezdNaStazEdit", "Editace žádosti o výjezd na stáž"), request_(request) {
  LayOut();
  BindFields(*this, SStaz);
  BindCodeList({ .Table = "STAZ",
                 .CodeEdit = &EditSSTAZ,
                 .NameEdit = &eStaz,
                 .Picker = &bStaz,
                 .Required = true,
                 .Condition = "STAZOUT = 'A'" });
  BindCodeList({ .Table = "ZEM", .CodeEdit = &EditSSTAZSTAT, .NameEdit = &eStat, .Picker = &bStat, .Required = true });
  // Not required, like the outcome in VYSLEDEK below: both may stay empty.
  BindCodeList({ .Table = "USTAV", .CodeEdit = &EditUSTAV, .NameEdit = &eUstav, .Picker = &bUstav });
  BindCodeList({ .Table = "ZASTAZ", .CodeEdit = &EditZADOST, .Picker = &cbStav, .Required = true });
  BindCodeList({ .Table = "VYSTAZ", .CodeEdit = &EditVYSLEDEK, .Picker = &cbVysledek });
  // The school is wired by hand, not bound like the other codes: its name follows the text,
  // leaving the field may fill in the country, and the picker is narrowed by the country.
  EditZAHRVS.OnChange = [this](TComponent*) { eSkola.SetText(GetCodeName("ZAHRVS", EditZAHRVS.Text())); };
  EditZAHRVS.OnExit = [this](TComponent*) { TakeCountryOfSchool(); };
  OpenPickerByKey(EditZAHRVS, bSkola);
  bSkola.OnClick = [this](TComponent*) { PickSchool(); };
  for (TButton* button : { &bOK, &bPrenes, &bUkoncit })
    button->OnClick = [this, button](TComponent*) { Save(*button); };
  SStaz.OnDataChange = [this](Field*) { EnableButtons(); };
  // Copies the handler that OnExit has at this moment, so it must come after everything that sets
  // OnExit.
  cbStav.OnCloseUp = cbStav.OnExit;  // the buttons follow the choice at once
  Open();

  // Replaces the caption given in LayOut. The button that ends a stay is offered only when the
  // switch is on.
  bPrenes.SetCaption(StudyStateVExpired ? "&Zahájit výjezd" : "OK + &Přenes do studia");
  bUkoncit.SetVisible(StudyStateVExpired);
  ::SetVisible({ bOK, bPrenes }, request.MayEdit);
  SetEnabled({ bStaz, bStat, bSkola, bUstav, cbStav, cbVysledek }, request.MayEdit);
  // Goes through the components, so a TDBEdit added to the form later is covered as well.
  // MemoMOTIVACE is read-only for everybody and needs no case here.
  for (TComponent* component : Components) {
    if (auto* edit = dynamic_cast<TDBEdit*>(component)) edit->SetReadOnly(!request.MayEdit);
  }
}

void TFVyjezdNaStazEdit::LayOut() {
  const Item fields = Lines({
      { Label("Typ stáže:"), Coded(EditSSTAZ, eStaz, bStaz) },
      { LStat("Stát stáže:"), Coded(EditSSTAZSTAT, eStat, bStat) },
      { Label("Škola:"), Coded(EditZAHRVS, eSkola, bSkola) },
      { Label("Ústav:"), Coded(EditUSTAV, eUstav, bUstav) },
      { Label("Předpokládané období stáže od:"), EditDOD, Row({ Label("do:"), EditDDO, Spring }) },
      { Label("Skutečné období stáže od:"), EditDVYJEZD, Row({ Label("do:"), EditDPRIJEZD, Spring }) },
      { Label("Poznámka:"), EditSPOSTAZ },
      { Label("Stav žádosti:"), Coded(EditZADOST, cbStav), Row({ LPredschvaleno("Předschváleno") }) },
      { Label("Upřesnění:"), Coded(EditVYSLEDEK, cbVysledek), Row({ Label("(Dodatečná informace - vysvětlení  stavu žádosti)") }) },
      { LPoznSO("Poznámka SO:"), EditSPOZNSO },
      { Label("Podrobný popis:"), MemoMOTIVACE },
  });
  Body({ Fill(In(pEdit, { fields })), Row({ Label("Naposledy změnil:"), txKdo, txKdy, Spring }),
         Buttons({ bPrenes("OK + &Přenes do studia"), bUkoncit("&Ukončit výjezd") }, { bOK("&OK"), bNavrat("&Návrat") }) },
       760, 0);
  for (TDBEdit* date : { &EditDOD, &EditDDO, &EditDVYJEZD, &EditDPRIJEZD }) date->SetWidth(86);
  eSkola.SetReadOnly(true);
  MemoMOTIVACE.SetReadOnly(true);
  LPredschvaleno.SetBold();
  LPredschvaleno.SetHint("Předběžné neoficiální rozhodnutí o schválení stáže");
  LStat.SetHint("Kam vyjíždí, odkud přijíždí");
  LPoznSO.SetHint("Poznámka studijního oddělení");
  bOK.SetHint("Uloží se provedené změny.");
  bPrenes.SetHint(
      "Uloží se provedené změny a položky \"Typ stáže\", \"Stát stáže\", \"Poznámka\",\r\n\"Předpokládané období stáže od-do\" se přenesou do studia.\r\nJe-li vyplněno, přenese se \"Skutečné období\" místo \"Předpokládaného\".");
}

void TFVyjezdNaStazEdit::Open() {
  QStaz.SetSql("select * from STAZ2STUD where ID = :ID", { { "ID", request_.Id } });
  QStaz.GuardedColumns = { "ZADOST" };
  RunQuery(QStaz, "Chyba otevírání stáže");
  // An empty result is normal for a new request, but with an Id it means that the row has gone
  // since the caller read it.
  if (request_.Id && QStaz.Empty()) throw Error("Chyba otevírání stáže: záznam mezitím smazal jiný uživatel.");
  // Read before Edit or Insert, so it tells of the last writer. The student's own entry shows as
  // "student"; others are looked up in OSOBAWEB, where a person without ONAZEV appears as surname
  // and initial, such as "Nová,J.".
  const int writer = QStaz["KDO"].AsInt();
  const char writerName[] =
      "select nvl(ONAZEV, OPRIJMENI || ',' || substr(OJMENO, 1, 1) || '.') from OSOBAWEB where OIDENT = :ID order by OZDROJ desc";
  txKdo.SetText(writer && writer == request_.Person
                    ? "student"
                    : Value(writerName, { { "ID", writer } }, "Chyba otevírání stáže").toString());
  txKdy.SetText(QStaz["KDY"].Text());
  LPredschvaleno.SetVisible(QStaz["PREDSCHVAL"].AsFlag());
  if (request_.Id) {
    QStaz.Edit();
  } else {
    QStaz.Insert();
    QStaz["SIDENT"].Set(request_.Study);
    // A new request starts in "S", the state in which bPrenes can be used at once if the study
    // runs and is not being edited.
    QStaz["ZADOST"].Set("S");
  }
  NameFieldsByLabels(*this, QStaz);
  EnableButtons();
}

// The two buttons exclude each other: bPrenes needs the state "S", bUkoncit needs "U" and a study
// whose state begins with "V". While the study is being edited, neither can be used. Data changes
// may be reported before the query is open, hence the test of Active.
void TFVyjezdNaStazEdit::EnableButtons() {
  const QString state = QStaz.Active() ? QStaz["ZADOST"].Text() : QString();
  bPrenes.SetEnabled(!request_.StudyIsEdited && request_.StudyRuns && state == "S");
  bUkoncit.SetEnabled(!request_.StudyIsEdited && request_.State.startsWith('V') && state == "U");
}

void TFVyjezdNaStazEdit::PickSchool() {
  const QString country = EnteredText(EditSSTAZSTAT);
  CodeChoice choice{ .Table = "ZAHRVS" };
  // Without a country the whole list of schools is offered.
  if (!country.isEmpty()) choice.Condition = { "ZEM = :COUNTRY", { { "COUNTRY", country } } };
  if (PickCodeIntoEdits(choice, { .CodeEdit = &EditZAHRVS, .NameEdit = &eSkola })) TakeCountryOfSchool();
}

void TFVyjezdNaStazEdit::TakeCountryOfSchool() {
  const QString school = EnteredText(EditZAHRVS);
  // Only fills a gap: a country already entered is never overwritten, and Check later refuses one
  // that differs from the school's. The row must be in editing, or its field could not be set.
  if (!request_.MayEdit || !QStaz.Editing() || school.isEmpty() || !EnteredText(EditSSTAZSTAT).isEmpty()) return;
  QStaz["SSTAZSTAT"].Set(GetCodeListColumn("ZAHRVS", school, "ZEM"));
}

// The planned period must have both dates and may lie in the future. The actual one may be empty
// or half filled: with a departure and no return there is nothing to compare, and it passes.
bool TFVyjezdNaStazEdit::CheckPeriod(TDBEdit& from, TDBEdit& to, const QString& name, bool planned) {
  const DateRule rule{ .After = planned ? Future::Allowed : Future::Asked };
  if (!CheckDateEdit({ from, name + " - OD", planned }, rule) || !CheckDateEdit({ to, name + " - DO", planned }, rule))
    return false;
  if (EnteredText(from).isEmpty() || EnteredText(to).isEmpty()) return true;
  return CompareDateEdits({ to, name + " od-do: datum DO" }, { from, "datum OD" }, { .Order = DateOrder::Later });
}

bool TFVyjezdNaStazEdit::Check() {
  if (!CheckCodeListBinding(bStaz, "Typ stáže:") || !CheckCodeListBinding(bStat, "Stát stáže:") ||
      !CheckCode({ EditZAHRVS, "Škola" }, { .Table = "ZAHRVS" }))
    return false;
  const QString school = QStaz["ZAHRVS"].Text();
  // Compared only when a school is given, after both codes have passed their own checks.
  if (!school.isEmpty() && GetCodeListColumn("ZAHRVS", school, "ZEM") != QStaz["SSTAZSTAT"].Text())
    return Refuse({ EditZAHRVS }, "Stát stáže a stát školy se neshoduje");
  const QString planned = "Předpokládané období stáže";
  if (!CheckCodeListBinding(bUstav, "Ústav:") || !CheckPeriod(EditDOD, EditDDO, planned, true)) return false;
  // The planned dates have passed CheckPeriod by now, so AcceptsPeriod gets a complete period.
  return AcceptsPeriod("Stáž", EditDOD, EditDDO) &&
         CheckPeriod(EditDVYJEZD, EditDPRIJEZD, "Skutečné období stáže", false) &&
         CheckCodeListBinding(cbStav, "Stav žádosti:") && CheckCodeListBinding(cbVysledek, "Upřesnění:");
}

void TFVyjezdNaStazEdit::Save(TButton& button) {
  if (!LeaveFieldFor(button)) return;
  // The actual date wins over the planned one: with DVYJEZD empty and DOD 1 September the stay is
  // reported from 1 September.
  const auto known = [this](const char* actual, const char* planned) {
    return QStaz[QStaz[actual].IsNull() ? planned : actual].AsDay();
  };
  const auto check = [&] {
    // The state is tested again at the save, because it may have changed since the button was
    // enabled. If it no longer fits, or bOK was pressed, both marks are false and the click is a
    // plain save.
    Saved.Begins = &button == &bPrenes && request_.StudyRuns && QStaz["ZADOST"].Text() == "S";
    Saved.Ends = &button == &bUkoncit && QStaz["ZADOST"].Text() == "U";
    // Filled in before Check, so that the actual period is judged with the date that will be
    // stored. For a stay planned from 1 February to 30 June, beginning sets DVYJEZD to 1 February
    // and ending sets DPRIJEZD to 30 June, unless a date was entered.
    if (Saved.Begins && QStaz["DVYJEZD"].IsNull()) QStaz["DVYJEZD"].Set(QStaz["DOD"].Value());
    if (Saved.Ends && QStaz["DPRIJEZD"].IsNull()) QStaz["DPRIJEZD"].Set(QStaz["DDO"].Value());
    return Check();
  };
  const auto store = [this](QStringList&) {
    // An outcome that was already chosen is kept.
    if ((Saved.Begins || Saved.Ends) && QStaz["VYSLEDEK"].IsNull()) QStaz["VYSLEDEK"].Set("P");
    QStaz["KDO"].Set(CurrentUserId);
    QStaz["KDY"].Set(GetServerDateTime());
    QStaz.Post();
  };
  // On failure the dialog stays open. Saved may already carry its marks then, but the caller
  // receives it only with mrOk.
  if (!SaveRecord(QStaz, { .Check = check, .Store = store, .Failure = "Záznam se nepodařilo uložit." })) return;
  // Read after the save, because the form never sets the ID of a new row itself.
  Saved.Id = QStaz["ID"].AsInt();
  Saved.Type = QStaz["SSTAZ"].Text();
  Saved.Country = QStaz["SSTAZSTAT"].Text();
  Saved.Note = QStaz["SPOSTAZ"].Text();
  Saved.From = known("DVYJEZD", "DOD");
  Saved.To = known("DPRIJEZD", "DDO");
  ModalResult = mrOk;
}

}  // namespace

// An empty result means that the dialog was left without a save.
std::optional<SavedStay> EditStayRequest(const StayRequest& request) {
  TFVyjezdNaStazEdit dialog(request);
  if (dialog.ShowModal() != mrOk) return {};
  return dialog.Saved;
}

static const Picture picture("FVyjezdNaStazEdit", [](const QString&) {
  // Shows the request with the lowest ID. In an empty table min(ID) is null, which becomes 0, and
  // the picture is that of a new request for study 1.
  return new TFVyjezdNaStazEdit({ .Id = Value("select min(ID) from STAZ2STUD").toInt(), .Study = 1 });
});
