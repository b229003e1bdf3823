/*
 * Keeps the plans of a study's future state in BUDSSTAV, one of which may lie ahead at a time. The
 * RecordEditor drives the work: it asks MayAdd or StartsLater before a row is opened for editing,
 * Check before it is saved, and Store to post it, and OpenPlans loads the list again. The check is
 * the one for a new state of a study, with the present state as the one before. With each plan a
 * copy of the study's main values is saved.
 */
#include "programs/student/dialogs/future_state.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/state_exam_deadline.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_length.h"
#include "domain/validation/study_state_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

// Columns of a plan that remember the study as it was when the plan was saved.
constexpr std::pair<const char*, const char*> kSnapshot[] = {
  { "BFAKKONTR", "SFAK" },         { "BSKRKONTR", "SSKR" },         { "BDRUHKONTR", "SDRUH" },
  { "BSTAVKONTR", "SSTAV" },       { "BSTAVODKONTR", "SDSTAV" },    { "BSTAVDOKONTR", "SDOSTAV" },
  { "BPSTAVKONTR", "SPSTAV" },     { "BSTAZKONTR", "SSTAZ" },       { "BSTAZSTATKONTR", "SSTAZSTAT" },
  { "BSTAZSMLKONTR", "SSTAZSML" }, { "BFINANCEKONTR", "SFINANCE" },
};

// Must not outlive the study row it is given, which it reads for checks and for the saved copy but
// does not change itself.
struct TFBudStav : TVanteroForm {
  UI(TOraQuery, QBudStav)
  UI(TDBGrid, GBudStav)
  UI(TPanel, pEdit)
  UI(TLabel, LSkr)
  UI(TDBEdit, editStav, EditBSTAVOD, EditBSTAVDO, EditBDUVODP, EditBDUVODZ, EditBPOZN)
  UI(TDBEdit, EditBSTAZ, EditBSTAZSTAT, EditBSTAZSML, EditBSTAZPOZN)
  UI(TComboBox, cbStav, cbDuvodP, cbDuvodZ)
  UI(TEdit, EStaz, EStazStat, EStazSml)
  UI(TBitBtn, btStaz, btStazStat, btStazSml)
  UI(TButton, bNovy, bOprava, bSmazat, bOK, bNavrat, bZmiz)

  TFBudStav(Dataset& study, const QString& sident, bool mayEdit);
  void OpenPlans(const QString& id);

 private:
  void LayOut();
  void AddColumns();
  void BindCodeLists();
  // A plan that starts today no longer counts as future. Neither does one without a start date, so
  // the colouring of rows and Check test for a missing date first.
  bool StartsLater() { return QBudStav["BSTAVOD"].AsDay() > Clock().date(); }
  bool MayAdd();
  void FillFromContract();
  bool Check();
  bool CheckState();
  void Store();

  Dataset& study_;
  const int sident_;
  TDBEdit noOtherState_{ "editJinyStav" };  // the check of a state asks for the next year's beside it; a plan has none
  // Connects the buttons, the grid and the edits with the rules of this window. A new row gets the
  // number of its study in Added, without which OpenPlans would not find it. Changes are refused
  // once a plan has started.
  RecordEditor editor_{ { .Rows = QBudStav,
                          .Key = "BID",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bNovy,
                          .Edit = &bOprava,
                          .Delete = &bSmazat,
                          .Grid = &GBudStav,
                          .Fields = &pEdit,
                          .FirstField = &cbStav,
                          .MayAdd = [this] { return MayAdd(); },
                          .MayChange = [this] { return StartsLater(); },
                          .Added = [this] { QBudStav["BSIDENT"].Set(sident_); },
                          .Save = { .Check = [this] { return Check(); }, .Store = [this](QStringList&) { Store(); } },
                          .Reopen = [this](const QString& id) { OpenPlans(id); } } };
};

TFBudStav::TFBudStav(Dataset& study, const QString& sident, bool mayEdit)
    : TVanteroForm("FBudStav", "Budoucí studijní stav"), study_(study), sident_(sident.toInt()) {
  LayOut();
  AddColumns();
  LSkr.SetText("Akad. rok: " + study["SSKR"].Text());
  // The first load has no row to return to, hence the empty key.
  OpenPlans({});
  // Without the permission to edit, the window serves for viewing the plans.
  editor_.Start(mayEdit);
  BindCodeLists();
}

void TFBudStav::LayOut() {
  const Item fields = Lines({
      { Label("Studijní stav"), Coded(editStav, cbStav) },
      { Label("Od"), Row({ EditBSTAVOD, Label("Do"), EditBSTAVDO, Spring }) },
      { Label("Důvod přerušení"), Coded(EditBDUVODP, cbDuvodP) },
      { Label("Důvod zanechání"), Coded(EditBDUVODZ, cbDuvodZ) },
      { Label("Poznámka k budoucímu stud. stavu"), EditBPOZN },
      { Label("Smlouva ke stáži"), Coded(EditBSTAZSML, EStazSml, btStazSml) },
      { Label("Typ stáže:"), Coded(EditBSTAZ, EStaz, btStaz) },
      { Label("Stát stáže:"), Coded(EditBSTAZSTAT, EStazStat, btStazStat) },
      { Label("Poznámka ke stáži"), EditBSTAZPOZN },
  });
  Body({ LSkr, Fill(GBudStav), In(pEdit, { fields }),
         Buttons({ bNovy("No&vý bud. stav"), bOprava("O&prava"), bSmazat("&Smazat") },
                 { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       680, 480);
  // The other bound edits carry their column in their names; this one does not, so its column is
  // given here.
  editStav.DataField = "BSTAV";
  AsksAtEscape = false;  // the editor asks
  for (TDBEdit* date : { &EditBSTAVOD, &EditBSTAVDO }) date->SetWidth(86);
  // These show the names that belong to the codes and are not stored; the codes are in the bound
  // edits beside them.
  for (TEdit* name : { &EStaz, &EStazStat, &EStazSml }) name->SetReadOnly(true);
}

void TFBudStav::AddColumns() {
  GBudStav.AddColumn("BSTAV", "Stav", 44, Align::Center);
  GBudStav.AddColumn("BSTAVOD", "Od", 86, Align::Center);
  GBudStav.AddColumn("BSTAVDO", "Do", 86, Align::Center);
  GBudStav.AddColumn("BDUVODP", "Důvod přerušení", 110);
  GBudStav.AddColumn("BDUVODZ", "Důvod zanechání", 110);
  GBudStav.AddColumn("BPOZN", "Poznámka", 180);
  GBudStav.OnCellStyle = [this](Field& field, CellStyle& style) {
    // Silver marks the plans that have started, the same ones that the editor no longer lets be
    // changed.
    if (!QBudStav["BSTAVOD"].IsNull() && !StartsLater()) style.Ground = clSilver;
    // A note may have several lines, which are joined into one for the grid.
    if (field.Name == "BPOZN") style.Text = field.Text().simplified();
  };
}

void TFBudStav::BindCodeLists() {
  // The contract can be typed or picked with the button, so leaving either of them fills in the
  // internship.
  EditBSTAZSML.OnExit = btStazSml.OnExit = [this](TComponent*) { FillFromContract(); };
  // The state and the two reasons are picked from combo boxes. The internship's codes are picked
  // with a button and show their names in separate edits.
  const CodeListBinding bindings[] = {
    { .Table = "STAV", .CodeEdit = &editStav, .Picker = &cbStav },
    { .Table = "PSTAV", .CodeEdit = &EditBDUVODP, .Picker = &cbDuvodP },
    { .Table = "ZSTAV", .CodeEdit = &EditBDUVODZ, .Picker = &cbDuvodZ },
    { .Table = "STAZ", .CodeEdit = &EditBSTAZ, .NameEdit = &EStaz, .Picker = &btStaz },
    { .Table = "ZEM", .CodeEdit = &EditBSTAZSTAT, .NameEdit = &EStazStat, .Picker = &btStazStat },
    { .Table = "SMLOUVY", .CodeEdit = &EditBSTAZSML, .NameEdit = &EStazSml, .Picker = &btStazSml },
  };
  for (const CodeListBinding& binding : bindings) BindCodeListEdit(binding);
}

void TFBudStav::OpenPlans(const QString& id) {
  QBudStav.Close();
  // The plan that starts last comes first, and BID gives plans with the same start a fixed order.
  QBudStav.SetSql("select * from BUDSSTAV where BSIDENT = :STUDY order by BSTAVOD desc, BID", { { "STUDY", sident_ } });
  if (ExecQuery(QBudStav, { .Caption = "Nelze otevřít tabulku BUDSSTAV" })) QBudStav.Locate({ "BID" }, { id });
}

// Asks the database and not the grid, so plans that others have saved meanwhile count too. Plans
// that have already started do not stand in the way of a new one.
bool TFBudStav::MayAdd() {
  const int plans =
      Value("select count(*) from BUDSSTAV where BSIDENT = :STUDY and BSTAVOD > sysdate", { { "STUDY", sident_ } })
          .toInt();
  if (plans == 0) return true;
  QString text = "Lze zadat pouze jeden budoucí studijní stav.";
  // Older data may hold more than one future plan; the user is told how many, for example 2, and
  // cannot add another.
  if (plans > 1) text += QString("\r\nUpozornění: Pro toto studium existuje více než jeden (%1)").arg(plans);
  ShowMsg(text);
  return false;
}

void TFBudStav::FillFromContract() {
  // Outside editing the row must not be written to, so leaving the field then does nothing.
  const QString contract = QBudStav.Editing() ? QBudStav["BSTAZSML"].Text() : QString();
  if (contract.isEmpty()) return;
  // The contract's type goes to BSTAZ and its country to BSTAZSTAT, each only into an empty
  // column. What the user has already entered is kept, even if the contract says otherwise.
  for (const auto& [column, ofContract] : { std::pair("BSTAZ", "TYPSTAZE"), { "BSTAZSTAT", "STAZSTAT" } }) {
    if (QBudStav[column].IsNull()) QBudStav[column].Set(GetCodeListColumn("SMLOUVY", contract, ofContract));
  }
}

bool TFBudStav::CheckState() {
  const StudyStateValues now = ReadStudyState(study_);
  ParenthoodRecord parenthood;
  // The parenthood record is looked up when the study is now interrupted for that reason, as the
  // check needs its number for the state before. Its message is shown but does not stop the save.
  if (IsParenthoodInterruption(now.State, now.InterruptionReason)) {
    parenthood = CheckParenthoodRecord({ .Person = study_["SOIDENT"].AsInt(), .Start = now.Since, .End = now.Until });
    if (!parenthood.Message.isEmpty()) ShowMsg(parenthood.Message);
  }
  // The controls are given by position, so their order must follow the structure's. noOtherState_
  // fills the place of the next year's state.
  const StudyStateControls controls{ editStav,      EditBSTAVOD, EditBSTAVDO,   EditBDUVODP,
                                     EditBDUVODZ,   cbStav,      cbDuvodP,      cbDuvodZ,
                                     noOtherState_, EditBSTAZ,   EditBSTAZSTAT, EditBSTAZSML,
                                     EditBSTAZPOZN, btStaz,      btStazStat,    btStazSml };
  // A plan that ends the study passes its first day as the end of studies; for other plans the end
  // stays null.
  const bool ends = IsEnded(QBudStav["BSTAV"].Text());
  FoundRecords found;
  // The plan's values are reached through its controls, while the year, faculty and financing come
  // from the study as it is today. FutureAllowed is needed because Check insists on a start after
  // today.
  return CheckNewStudyState({ .Controls = controls,
                              .Study = study_,
                              .Before = now,
                              .ParenthoodBefore = parenthood.Id,
                              .Year = study_["SSKR"].Text(),
                              .Faculty = study_["SFAK"].Text(),
                              .Financing = study_["SFINANCE"].Text(),
                              .End = ends ? QBudStav["BSTAVOD"].AsDay() : QDate(),
                              .FutureAllowed = true },
                            found);
}

bool TFBudStav::Check() {
  // Today and earlier days are refused before the longer checks. A missing date is left to
  // CheckState.
  if (!QBudStav["BSTAVOD"].IsNull() && !StartsLater()) {
    return Refuse({ EditBSTAVOD }, "Datum budoucího studijního stavu musí být větší než aktuální datum.");
  }
  // The length of study is examined once the state itself has been accepted, for the period that
  // the plan covers.
  return CheckState() &&
         CheckMaxStudyLength(
             { .Study = sident_, .AtDate = QBudStav["BSTAVOD"].AsDay(), .StateEnd = QBudStav["BSTAVDO"].AsDay() });
}

void TFBudStav::Store() {
  // The copy is renewed at each save, also when an old plan is changed, so it shows the study as
  // it was at the last save and not when the plan was first made.
  for (const auto& [column, ofStudy] : kSnapshot) QBudStav[column].Set(study_[ofStudy].Value());
  QBudStav["BDT"].Set(Clock());
  QBudStav["BKDO"].Set(CurrentLogin);
  // Must come last, since the values above are set while the row is still being edited.
  QBudStav.Post();
}

}  // namespace

bool EditFutureStudyState(Dataset& study, const QString& sident, bool mayEdit) {
  TFBudStav(study, sident, mayEdit).ShowModal();
  return true;
}

// Plans may be edited when the main window's TStEdit is enabled; otherwise they can be viewed.
static const StudentCommands commands([](TFStudent& f) {
  f.bBudeStav.OnClick = [&f](TComponent*) {
    if (!f.CurrentKey().isEmpty()) EditFutureStudyState(f.QStud1, f.CurrentKey(), f.TStEdit.Enabled());
  };
});

// The key of the picture is that of a study.
static const Picture picture("FBudStav", [](const QString& key) {
  // The window keeps a reference to this query, so it must not be a local variable of the
  // function.
  auto* study = new Query;  // lives as long as the window
  // Without a key the study with the number 1 is taken.
  study->SetSql("select * from STUDIUM where SIDENT = :STUDY", { { "STUDY", key.isEmpty() ? 1 : key.toInt() } });
  study->Open();
  return new TFBudStav(*study, (*study)["SIDENT"].Text(), true);
});
