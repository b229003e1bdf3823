// "Individuální studijní plán": the valid plan of a doctoral student with the results of its subjects and its yearly
// evaluations. It is kept in the web application; this window only shows it, and follows the main window's list.
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_header_indicators.h"
#include "programs/student/window/study_tabs.h"

namespace {

// An obligation names its subject, or is met by the examinations that were assigned to it.
constexpr char kObligations[] = R"(
  select o.KOD, p.PNAZEV, z.ZSKR, z.ZVYSL, z.ZDATUM, decode(z.ZSPLCELK, 'S', 'ano', 'N', 'ne', 'nezapsáno') SPLNENO
    from (select POVID, POVINN KOD, null ZMARX from PHD_POV where PLANID = :PLAN and TYP = '1'
          union all
          select v.POVID, v.POVINN, a.ZMARX from PHD_POV v left join PHD_PAR a on a.POVID = v.POVID
           where v.PLANID = :PLAN and v.TYP = '2') o
    left join ZKOUS z on z.ZIDENT = :STUDY and (z.ZMARX = o.ZMARX or o.ZMARX is null and z.ZPOVINN = o.KOD)
    left join POVINN p on p.POVINN = nvl(z.ZPOVINN, o.KOD) and nvl(z.ZSKR, '9999') between p.VPLATIOD and p.VPLATIDO
   order by o.POVID, z.ZSKR, z.ZSEM)";

// One window serves the whole run of the program: The makes it on first use, and ShowIspContent
// fills it again for each study. The two grids read the queries through their data sources, so new
// rows appear as soon as the queries are run. The button and the movement in the main list both
// lead to ShowIspContent, which takes the row of a study with SIDENT, CJMENO and SROKP.
struct TFStudPlanISP : TVanteroForm {
  UI(TOraQuery, QPov, QRocni)
  DataSource dsPov{ &QPov }, dsRocni{ &QRocni };
  UI(TLabel, LStudent, LStav)
  UI(TDBGrid, GPov, GRocni)
  UI(TButton, BZmiz)

  TFStudPlanISP();
  static TFStudPlanISP& The();  // made on first use
  void ShowIspContent(Dataset& study);
};

TFStudPlanISP::TFStudPlanISP() : TVanteroForm("FStudPlanISP", "Individuální studijní plán") {
  Body({ Row({ Fill(LStudent), LStav }), Label("&Povinnosti"), Fill(GPov), Label("&Roční hodnocení"), Fill(GRocni),
         Buttons({}, { BZmiz("&Zmiz") }) },
       720, 520);
  ClosesWithMainWindow = true;
  LStudent.SetBold();
  LStudent.SetAccelerator(false);
  GPov.AddColumn("KOD", "Kód", 80);
  GPov.AddColumn("PNAZEV", "Předmět", 260);
  GPov.AddColumn("ZSKR", "Ak. rok", 60, Align::Center);
  GPov.AddColumn("ZVYSL", "Výsledek", 60, Align::Center);
  GPov.AddColumn("ZDATUM", "Datum", 86, Align::Center);
  GPov.AddColumn("SPLNENO", "Splněno", 80);
  GRocni.AddColumn("ROK", "Ak. rok", 60, Align::Center);
  GRocni.AddColumn("DRUH", "Záznam", 130);
  GRocni.AddColumn("CISLORH", "Měsíc", 60, Align::Center);
  GRocni.AddColumn("STAV", "Stav", 200);
  GRocni.AddColumn("HODN", "Hodnocení", 90);
  GRocni.AddColumn("DATUMOR", "Oborová rada", 100, Align::Center);
  // The rows keep the codes and only the drawn text is replaced by words, so code that reads the
  // fields still gets the codes.
  GRocni.OnCellStyle = [](Field& field, CellStyle& style) {
    if (field.Name == "STAV") style.Text = DescribeDoctoralPlanState(field.Text());
    if (field.Name == "HODN") style.Text = DescribeDoctoralEvaluation(field.Text());
  };
  GPov.SetDataSource(&dsPov);
  GRocni.SetDataSource(&dsRocni);
  for (TDBGrid* grid : { &GPov, &GRocni }) grid->SetRowSelect(true);
}

TFStudPlanISP& TFStudPlanISP::The() {
  // Made once and never deleted here, so the reference stays valid for later calls and closing
  // must not free the window.
  static TFStudPlanISP* const window = new TFStudPlanISP;
  return *window;
}

void TFStudPlanISP::ShowIspContent(Dataset& study) {
  // Both queries are closed first, so that the rows of the former student are gone while the new
  // plan is looked up.
  QPov.Close();
  QRocni.Close();
  QString lastYear;
  const int plan = GetDoctoralPlanId(study["SIDENT"].Text(), &lastYear);
  const QString state = Value("select STAV from PHD_PLAN where PLANID = :PLAN", { { "PLAN", plan } }).toString();
  LStudent.SetText(study["CJMENO"].Text());
  // A positive number is a plan, and 0 means that the student has no valid one. A negative number
  // leaves the label empty.
  LStav.SetText(plan > 0 ? "Stav plánu: " + DescribeDoctoralPlanState(state) : plan ? "" : "Student nemá platný plán.");
  // An obligation stays in the list without any examination and then reads "nezapsáno"; with
  // several examinations it takes several rows. The name of the subject is the one valid in the
  // year of the examination, or in 9999 when there is none.
  QPov.SetSql(kObligations, { { "PLAN", plan }, { "STUDY", study["SIDENT"].Value() } });
  QRocni.SetSql(R"(
    select r.*, decode(TYP, 'z', 'roční hodnocení', 'výsledek hodnocení') DRUH from PHD_ROCNI r
     where PLANID = :PLAN
     order by ROK, ROCID)",
                { { "PLAN", plan } });
  RunQuery(QPov);
  RunQuery(QRocni);
  // This can only follow RunQuery, as it searches the loaded rows. It moves to the year reported
  // with the plan, or to the study's SROKP when that year is "0".
  QRocni.Locate({ "ROK" }, { lastYear == "0" ? study["SROKP"].Text() : lastYear });
}

}  // namespace

static const StudyFollower follower([](StudyEvent event) {
  // The window is looked up and not taken from The, which would create it at the first movement in
  // the list, even for a user who never asked for it.
  const TForm* window = FindForm("FStudPlanISP");
  // Only a visible window is refilled, which spares the queries on each movement. A hidden one is
  // filled by the button before it is shown.
  if (event == StudyEvent::Row && window && window->Visible() && FStudent->QStudVyber.Active())
    TFStudPlanISP::The().ShowIspContent(FStudent->QStudVyber);
});

static const StudentCommands commands([](TFStudent& f) {
  f.bObsahISP.OnClick = [&f](TComponent*) {
    // Without a current study there is no row to read the plan from, so the command stops before
    // the window is made.
    if (f.CurrentKey().isEmpty()) throw Error("Není komu ...");
    TFStudPlanISP::The().ShowIspContent(f.QStudVyber);
    TFStudPlanISP::The().Show();
  };
});

static const Picture picture("FStudPlanISP", [](const QString&) {
  // Only studies with a yearly evaluation are taken, so that the lower grid has something to show.
  // The name is put together as CJMENO, the column that ShowIspContent reads.
  QueryRows study = Rows(R"(
    select SIDENT, SROKP, SJMENO || ' ' || SPRIJMENI CJMENO from STUD
     where SIDENT in (select SIDENT from PHD_ROCNI) order by SIDENT)");
  TFStudPlanISP::The().ShowIspContent(study);
  return &TFStudPlanISP::The();
});
