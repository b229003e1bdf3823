/*
 * Lists the passed subjects of a source study and returns those the user leaves marked. The query
 * decides what is offered, in the light of the target study and two faculty parameters. The marks
 * live apart from it, in a set of ZMARX values, so all rows of one subject are marked and unmarked
 * together. Nothing is copied here: the caller gets the marked pairs with the date and the two
 * options, or nothing after a cancel.
 */
#include "programs/student/exams/completed_subjects.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/exam_grid_columns.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

namespace {

// A subject is offered whole or not at all: no part may be older than ten years. The target must not have it in the
// same semester, nor have passed it otherwise where it counts only once.
constexpr char kCompleted[] = R"(
  select z.* from ZKOUS z
   where z.ZIDENT = :SOURCE and z.ZSPLCELK = 'S' and z.ZTYP not in ('1', 'D', 'I', 'M')
     and not exists (
       select 1 from ZKOUS p
        where p.ZIDENT = z.ZIDENT and p.ZMARX = z.ZMARX and p.ZSPLCELK = 'S'
          and (p.ZDATUM < sysdate - 3653
               or p.ZVYSL = '3' and :THREES = 0
               or p.ZSPLSEM = 'U' and :RECOGNISED = 0
               or p.ZNSEM = '1' and exists (select 1 from ZKOUS t
                                             where t.ZIDENT = :TARGET and t.ZPOVINN = p.ZPOVINN and t.ZNSEM = '1'
                                               and (t.ZSKR = p.ZSKR and t.ZSEM = p.ZSEM
                                                    or t.ZSPLCELK in ('S', 'U')
                                                       and t.ZPOVINN not in (select POVINN from POVINN
                                                                              where PLZEOPAKOVAT = 'T')))))
   order by z.ZMARX, z.ZNSEM)";

constexpr char kMark[] = "VYBRANO";  // the column that shows what will be copied

// VYBRANO is a calculated column that only gives the grid a cell to draw in; Marked is what
// counts, and it is read once the window has closed.
struct TFDuplStDetail : TVanteroForm {
  UI(TOraQuery, QDuplStDetail)
  DataSource dsDuplStDetail{ &QDuplStDetail };
  UI(TDBGrid, gDuplStDetail)
  UI(TEdit, EDatum)
  UI(TCheckBox, CBUznano, CBBody)
  UI(TButton, bVyberVse, bZrusVse, BOK, BCancel)
  QSet<QString> Marked;

  explicit TFDuplStDetail(const CompletedSubjectsQuery& query);

 private:
  // Reads the row on which the query stands, so whoever needs another row must move there first.
  QString Pair() { return QDuplStDetail["ZMARX"].Text(); }
  void TurnMark();
  void MarkAll(bool marked);
  void BOKClick(TComponent*);
};

// The fields, the mark column and the calculation are set up before the query runs. Marking comes
// last, as it walks through the loaded rows.
TFDuplStDetail::TFDuplStDetail(const CompletedSubjectsQuery& query)
    : TVanteroForm("FDuplStDetail", "Splněné předměty vybraného studia pro kopírování") {
  Body({ Fill(gDuplStDetail),
         Row({ Label("&Datum uznání"), EDatum, CBUznano("Zkopírovat s výsledkem &U"),
               CBBody("Zkopírovat s nulovými &body"), Spring }),
         Buttons({ bVyberVse("&Vybrat vse"), bZrusVse("&Zrusit vse") }, { BOK("&OK"), BCancel("&Návrat") }) },
       1100, 480);
  EDatum.SetMaxLength(10);
  gDuplStDetail.SetDataSource(&dsDuplStDetail);
  gDuplStDetail.OnCellStyle = [this](Field& field, CellStyle& style) {
    if (field.Name == kMark) style.Text = Marked.contains(Pair()) ? "✓" : "";
  };
  gDuplStDetail.OnDblClick = [this](TComponent*) { TurnMark(); };
  // A single click turns the mark only in the mark column, so the user can move about in the other
  // columns without changing anything.
  gDuplStDetail.OnCellClick = [this](GridColumn& column) {
    if (column.FieldName == kMark) TurnMark();
  };
  gDuplStDetail.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code != keySpace) return;
    TurnMark();
    // The key is used up here, so that the grid does not act on the space as well.
    key.Code = 0;
  };
  bVyberVse.OnClick = [this](TComponent*) { MarkAll(true); };
  bZrusVse.OnClick = [this](TComponent*) { MarkAll(false); };
  ON(BOK, Click);

  const TParamsF& faculty = GetFacultyParams();
  QDuplStDetail.ReadOnly = true;
  // The two parameters arrive as 0 or 1. With THREES 0, one part with the result 3 keeps its whole
  // subject off the list; with 1 it is no obstacle. RECOGNISED does the same for parts with
  // ZSPLSEM 'U'.
  QDuplStDetail.SetSql(kCompleted, { { "SOURCE", query.SourceStudy },
                                     { "TARGET", query.TargetStudy },
                                     { "THREES", int(faculty.pmZkUznat3) },
                                     { "RECOGNISED", int(faculty.pmZkUznatUznane) } });
  SetupExamGridFields(QDuplStDetail, gDuplStDetail);
  QDuplStDetail.AddCalculated(kMark, DataType::Text, 1);
  gDuplStDetail.AddColumn(kMark, "Kopírovat", 70, Align::Center).SetIndex(0);
  // The language is copied into the function, because it is called while the window lives and the
  // query is only a reference to the caller's object.
  QDuplStDetail.CalcFields = [this, language = query.Language] { FillExamCalcFields(QDuplStDetail, language); };
  RunQuery(QDuplStDetail, "Není přístup k databázi Student: ");
  // Everything offered starts as marked, so the user only takes away what is not to be copied.
  MarkAll(true);
}

void TFDuplStDetail::TurnMark() {
  // Removing tells whether the mark was there; if it was not, it is added. The whole grid is
  // repainted, since another row of the same subject may change too.
  if (!QDuplStDetail.Empty() && !Marked.remove(Pair())) Marked << Pair();
  gDuplStDetail.Repaint();
}

// Clearing comes first, and with false the loop does not run at all. Two rows with the same ZMARX
// leave one mark in the set.
void TFDuplStDetail::MarkAll(bool marked) {
  Marked.clear();
  for (int row = 0; marked && row < QDuplStDetail.Count(); ++row) {
    const Dataset::RowScope scope(QDuplStDetail, row);
    Marked << Pair();
  }
  gDuplStDetail.Repaint();
}

// An empty list has nothing to mark, so it can be left only by cancelling. The date is looked at
// once something is marked.
void TFDuplStDetail::BOKClick(TComponent*) {
  if (Marked.isEmpty()) {
    ShowMsgAndFocus(gDuplStDetail, "Vyberte předměty pro kopírování");
  } else if (CheckDateEdit({ EDatum, "Datum uznání", true })) {
    ModalResult = mrOk;
  }
}

}  // namespace

// The pairs come from a set, so their order means nothing. The date can be read without another
// test, because only BOKClick sets mrOk, after its check.
std::optional<RecognisedSubjects> ShowCompletedSubjects(const CompletedSubjectsQuery& query) {
  TFDuplStDetail window(query);
  if (window.ShowModal() != mrOk) return {};
  return RecognisedSubjects{ .Pairs = window.Marked.values(),
                             .Date = EnteredDate(window.EDatum).date(),
                             .WithResultU = window.CBUznano.Checked(),
                             .WithoutCredits = window.CBBody.Checked() };
}

// The key of the picture is that of the source study.
static const Picture picture("FDuplStDetail", [](const QString& key) {
  const QVariant source =
      key.isEmpty() ? Value("select min(ZIDENT) from ZKOUS where ZSPLCELK = 'S' and ZROC = '2'") : key;
  return new TFDuplStDetail({ .SourceStudy = source.toInt() });
});
