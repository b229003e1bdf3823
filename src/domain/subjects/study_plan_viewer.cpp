/*
 * Shows a study plan in a single window that is kept and reused, colouring its rows by kind of
 * block and by the student's results. Load does the work in two parts: the plan is queried only
 * when its parameters have changed, while the student's marks are read on every call. The grid is
 * then repainted, and PaintCell decides the colours from the current row and the two sets of
 * codes. SetStudyPlanLegend has to come first, because ShowStudyPlan does nothing until the window
 * exists and is visible.
 */
#include "domain/subjects/study_plan_viewer.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/obligation_evaluation.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/main_window.h"

namespace {

// Kind is compared with B_TYP_BLOKU. Block colours the heading row, Subject the rows below it, and
// Enrolled is the lighter shade for subjects the student is enrolled in.
struct BlockLook {
  QChar Kind;
  Color Block, Subject, Enrolled;
  const char *BlockWords, *SubjectWords;
};
// The order is that of the legend shapes 1 to 3. The second entry also lends its colour to
// headings of an unknown kind.
const BlockLook kLooks[] = {
  { 'A', Color::Rgb(173, 161, 150), Color::Rgb(222, 207, 192), Color::Rgb(234, 224, 215), "Blok povinných předmětů",
    "Povinné předměty" },
  { 'B', Color::Rgb(87, 150, 183), Color::Rgb(163, 205, 204), Color::Rgb(198, 223, 222),
    "Blok povinně volitelných  předmětů", "Povinně volitelné  předměty" },
  { 'C', Color::Rgb(132, 148, 93), Color::Rgb(182, 205, 129), Color::Rgb(207, 222, 173),
    "Blok dop. volitelných  předmětů", "Doporučené volitelné předměty" },
};

struct TFStudPlan : TVanteroForm {
  UI(TOraQuery, QPlan)
  DataSource SPlan{ &QPlan };
  UI(TRadioGroup, rgJazyk)
  UI(TEdit, edRok)
  UI(TCheckBox, chbZamennosti, chbZapsane, chbSplnene)
  UI(TDBGrid, GPlan)
  Numbered<TShape, 3> shBlok{ "shBlok" }, shPredmet{ "shPredmet" };
  UI(TShape, shSplnene)
  UI(TLabel, LZapsane)
  UI(TButton, bPredchozi, bDalsi, BZmiz)

  TFStudPlan();
  // Clearing the pointer lets the next SetStudyPlanLegend make a new window instead of using a
  // deleted one.
  ~TFStudPlan() override { Instance = nullptr; }
  static inline TFStudPlan* Instance = nullptr;  // made on first use
  void Load(const QString& plan, int study);

 private:
  void OpenPlan(const QVariantMap& values);
  void ReadMarks();
  void PaintCell(Field& field, CellStyle& style);
  void MoveInList(bool forward);

  // The plan and study last asked for, kept so that a change of a control can load them again.
  QString plan_;
  int study_ = 0;
  // Empty when the plan has to be read in any case: at the start, after closing and after a failed
  // read.
  QVariantMap loaded_;  // what the rows were read for
  // Codes of subjects, filled only while the matching box is ticked.
  QSet<QString> enrolled_, fulfilled_;
};

TFStudPlan::TFStudPlan() : TVanteroForm("FStudPlan", "Studijní plán") {
  Body({ Row({ rgJazyk("Jazyk"),
               Col({ Row({ Label("&Rok studijního plánu:"), edRok, Spring }),
                     Row({ chbZamennosti("Zobrazovat záměnnosti"), chbZapsane("Zobrazovat zapsané"),
                           chbSplnene("Zobrazovat splněné") }) }),
               Spring }),
         Fill(GPlan), Legend({ shBlok[1], shBlok[2], shBlok[3] }), Legend({ shPredmet[1], shPredmet[2], shPredmet[3], shSplnene }),
         LZapsane("Světlejší odstín = předmět je zapsaný"),
         Buttons({ bPredchozi("&Předcházející student"), bDalsi("&Další student") }, { BZmiz("&Zmiz") }) },
       860, 620);
  ClosesWithMainWindow = true;
  rgJazyk.SetItems({ "České názvy předmětů", "Anglické názvy předmětů" });
  rgJazyk.SetItemIndex(0);
  edRok.SetMaxLength(4);
  LZapsane.SetVisible(false);
  // The shapes are numbered from 1, the looks from 0.
  for (int at = 0; at < 3; ++at) {
    shBlok[at + 1].SetGround(kLooks[at].Block);
    shBlok[at + 1].SetHint(kLooks[at].BlockWords);
    shPredmet[at + 1].SetGround(kLooks[at].Subject);
    shPredmet[at + 1].SetHint(kLooks[at].SubjectWords);
  }
  shSplnene.SetGround(clMoneyGreen);
  shSplnene.SetHint("Kódy splněných předmětů");

  QPlan.ReadOnly = true;
  GPlan.SetDataSource(&SPlan);
  GPlan.AddColumn("POVINN", "Kód bloku/předmětu.", 90);
  GPlan.AddColumn("NAZEV", "Název bloku/předmětu", 360);
  GPlan.AddColumn("B_LIMIT", "Limit", 40);
  GPlan.AddColumn("ROCNIK", "Roč", 36);
  GPlan.AddColumn("B_SEM", "Sem", 36);
  GPlan.AddColumn("P_ZAMENNOST", "Záměnnost", 90).SetVisible(false);
  GPlan.OnCellStyle = [this](Field& field, CellStyle& style) { PaintCell(field, style); };

  // Cheap when nothing about the plan has changed, because Load then reads the marks alone.
  const Event reload = [this](TComponent*) { Load(plan_, study_); };
  rgJazyk.OnClick = chbZamennosti.OnClick = chbZapsane.OnClick = chbSplnene.OnClick = edRok.OnExit = reload;
  // Enter applies the year without leaving the field, which is what OnExit waits for.
  edRok.OnKeyDown = [reload](TComponent* sender, KeyStroke& key) {
    if (key.Code == keyEnter) reload(sender);
  };
  bPredchozi.OnClick = bDalsi.OnClick = [this](TComponent* sender) { MoveInList(sender == &bDalsi); };
  // Forces the plan to be read afresh when the window is opened again, even for the same plan and
  // year.
  OnClose = [this] { loaded_.clear(); };
}

void TFStudPlan::Load(const QString& plan, int study) {
  plan_ = plan;
  study_ = study;
  SetCaption("Studijní plán  " + plan);
  LZapsane.SetVisible(chbZapsane.Checked());
  enrolled_.clear();
  fulfilled_.clear();
  // Repaints even when reading fails. It is also needed when the rows stay the same, since the new
  // marks alone change the colours.
  const auto repaint = qScopeGuard([this] { GPlan.Repaint(); });
  // The study is deliberately not among these values: going from one student to another on the
  // same plan reads only the marks.
  const QVariantMap values{ { "PLAN", plan },
                            { "SKR", edRok.Text().trimmed() },
                            { "JAZYK", rgJazyk.ItemIndex() == 1 ? "E" : "C" },
                            { "ZAMENNOSTI", chbZamennosti.Checked() ? 1 : 0 } };
  if (values != loaded_) OpenPlan(values);
  ReadMarks();
}

void TFStudPlan::OpenPlan(const QVariantMap& values) {
  // Cleared before the query and set after it, so that an exception in between leaves it empty and
  // the next Load tries again.
  loaded_.clear();
  QPlan.Close();
  // Blocks are grouped by kind first, except in a plan with Sibling set, where BLOK alone gives
  // their order.
  const QString byKind = CatalogueReader().Plan(plan_).Sibling ? "" : "B_TYP_BLOKU, ";
  // The row with PORADI_V_BLOKU 0 is the heading of its block and takes the block's name; higher
  // numbers are subjects. A B_ROCNIK of '0' is shown as a dash.
  const QString sql = R"(
    select p.*, nvl(P_POVINN, B_POVINN) POVINN, decode(PORADI_V_BLOKU, 0, B_PNAZEV, P_PNAZEV) NAZEV,
           decode(B_ROCNIK, '0', '-', B_ROCNIK) ROCNIK
      from table(pckg_stud_plan.stud_plan_trid(:PLAN, :SKR, :JAZYK)) p
     where :ZAMENNOSTI = 1 or P_ZAMENNOST is null
     order by %1BLOK, PORADI_V_BLOKU)";
  QPlan.SetSql(sql.arg(byKind), values);
  RunQuery(QPlan);
  GPlan.FindColumn("P_ZAMENNOST")->SetVisible(chbZamennosti.Checked());
  loaded_ = values;
}

// Expects both sets to be empty and the plan to be open, because the subjects to evaluate are
// taken from its rows.
void TFStudPlan::ReadMarks() {
  if (chbZapsane.Checked()) {
    // There is no condition on the year, so a subject from any year of the study counts as
    // enrolled.
    for (Dataset& exam : Rows("select distinct ZPOVINN from ZKOUS where ZIDENT = :STUDY", { { "STUDY", study_ } })) {
      enrolled_ << exam["ZPOVINN"].Text();
    }
  }
  if (!chbSplnene.Checked()) return;
  QStringList subjects, notices;  // a faulty group is for the checks to report, not for every move in the list
  for (int row = 0; row < QPlan.Count(); ++row) {
    const Dataset::RowScope scope(QPlan, row);
    // Headings carry the code of a block, not of a subject to be fulfilled.
    if (QPlan["PORADI_V_BLOKU"].AsInt() > 0) subjects << QPlan["POVINN"].Text();
  }
  CatalogueReader catalogue(&notices);
  catalogue.ReadAhead(subjects);
  // Read once and used for all subjects of the plan; in the loop below only the code of the
  // obligation changes.
  ExamLines exams = LoadExamRecordLines({ .Study = study_ });
  ObligationQuery obligation{ .Year = edRok.Text().toInt(),
                              .Study = study_,
                              .UseInterchangeable = catalogue.Plan(plan_).AllowsInterchange };
  for (const QString& subject : subjects) {
    obligation.Code = subject;
    if (IsObligationMet(obligation, exams)) fulfilled_ << subject;
  }
}

// The order of the branches sets the priority. A subject both enrolled and fulfilled has a green
// code cell and the lighter shade in the others; one that is only enrolled keeps the normal shade
// in its code cell. Subjects in a block of unknown kind get no colour unless fulfilled.
void TFStudPlan::PaintCell(Field& field, CellStyle& style) {
  const auto look = std::ranges::find(kLooks, QPlan["B_TYP_BLOKU"].AsLetter(), &BlockLook::Kind);
  const bool known = look != std::end(kLooks);
  const QString code = QPlan["POVINN"].Text();
  if (QPlan["PORADI_V_BLOKU"].AsInt() == 0) {
    DrawBoldColoredCell(field, style, known ? look->Block : kLooks[1].Block);
  } else if (field.Name == "POVINN" && fulfilled_.contains(code)) {
    DrawBoldColoredCell(field, style, clMoneyGreen);
  } else if (known) {
    DrawColoredCell(field, style, field.Name != "POVINN" && enrolled_.contains(code) ? look->Enrolled : look->Subject);
  }
}

// Moves the list of the main window and loads nothing itself. It refuses while a record is being
// edited there.
void TFStudPlan::MoveInList(bool forward) {
  if (!HostMainWindow || HostMainWindow->Editing()) return Beep();
  forward ? HostMainWindow->NextRecord() : HostMainWindow->PriorRecord();
  BringToFront();
}

}  // namespace

// Sets the year without loading a plan.
void SetStudyPlanLegend(int year) {
  if (!TFStudPlan::Instance) TFStudPlan::Instance = new TFStudPlan;
  TFStudPlan::Instance->edRok.SetText(QString::number(year));
  TFStudPlan::Instance->Show();
}

void ShowStudyPlan(const QString& plan, int study) {
  if (TFStudPlan::Instance && TFStudPlan::Instance->Visible()) TFStudPlan::Instance->Load(plan, study);
}

// The key of the picture is that of a study.
static const Picture picture("FStudPlan", [](const QString& key) {
  const int study = key.isEmpty() ? 1 : key.toInt();
  // This creates the window, so it has to precede the lines that use Instance. The boxes are
  // ticked before ShowStudyPlan because Load reads marks only for ticked boxes.
  SetStudyPlanLegend(GetFacultyParams().pmAktSkr);
  TFStudPlan::Instance->chbZapsane.SetChecked(true);
  TFStudPlan::Instance->chbSplnene.SetChecked(true);
  ShowStudyPlan(Value("select SPLAN from STUDIUM where SIDENT = :STUDY", { { "STUDY", study } }).toString(), study);
  return TFStudPlan::Instance;
});
