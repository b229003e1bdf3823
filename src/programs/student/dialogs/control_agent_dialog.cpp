/*
 * Shows what the control agent has found wrong, either as a list of its checks over the studies
 * that the role sees or as the open errors of one study. One form serves both uses, told apart by
 * study_, which is 0 for the list. LoadFindings fills QKoa, and each move to another row calls
 * ShowCheck, which sets the details and the buttons. Marks are kept in STUDIUM.SKOAN, complaints
 * and resolved findings in KOA_ZAZNAMY. When the window closes, ShowControlAgent brings the main
 * window up to date from Changed and from the row left current in QKoa.
 */
#include "programs/student/dialogs/control_agent_dialog.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/filters/control_agent_runs.h"
#include "domain/filters/quick_selection.h"
#include "platform/house.h"
#include "platform/ui/bound_controls.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_header.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// Callers put their select list before this text and further conditions starting with "and" after
// it, and they rely on its aliases Z, S and D. It keeps findings in state 'P' of runs in state 'P'
// whose definition is in state 'A'.
static const char* const kOpenFindings =
    " from KOA_ZAZNAMY Z join KOA_SPUSTENI S on S.ID = Z.SPID join KOA_DEFINICE_VW D on D.ID = S.DID"
    " where D.STAV = 'A' and S.STAV = 'P' and Z.STAV = 'P' ";

// Trimmed, so that a filter of mere blanks counts as no filter in StudiesOfRole.
static QString RoleCondition() { return CurrentRights.UFiltr[tbSTUD].trimmed(); }

// The text must pass through PrepareSql before it reaches the database. The line break before the
// closing bracket keeps the bracket out of a "--" comment that might end the filter.
static QString StudiesOfRole() {  // in the programs' notation
  return "(select SIDENT from STUD" + (RoleCondition().isEmpty() ? "" : " where " + RoleCondition()) + "\n)";
}

// Counts findings, not studies: a study with two open errors adds two to Errors. A failed query
// shows no message and gives the same answer as no findings.
StartupFindings CountStartupFindings() {
  const QString runs = GetMatchingCheckRuns(RoleCondition());
  QString condition = "and Z.IDENTIFIKATOR in " + StudiesOfRole();
  // An empty text from GetMatchingCheckRuns adds no limit by run.
  if (!runs.isEmpty()) condition += " and S.ID in (" + runs + ")";
  Query count;
  // count() passes over nulls, so one reading gives both numbers. A finding of an error check with
  // PRISTARTU = 'A' is counted in both.
  count.Sql = {
    "select count(case when D.PRISTARTU = 'A' then 1 end) PENDING, count(case when D.TYP = 'E' then 1 end) ERRORS",
    kOpenFindings, condition
  };
  // The whole statement is prepared here, because the role's condition was added in the programs'
  // notation.
  PrepareSql(count.Sql, 0, 0, true);
  if (!ExecQuery(count, { .ShowError = false })) return {};
  return { count["PENDING"].AsInt() > 0, count["ERRORS"].AsInt() };
}

// The highest Z.ID comes first. A query that fails gives an empty list and no message.
QStringList GetStudentFindingsSummary(const QString& study) {
  Query findings;
  findings.Sql = { "select D.ID, D.TYP, D.NAZEV", kOpenFindings,
                   "and D.TYP = 'E' and Z.IDENTIFIKATOR = :STUDY order by Z.ID desc" };
  findings.Params["STUDY"].Value = study;
  QStringList lines;
  if (!ExecQuery(findings, { .ShowError = false })) return lines;
  // A line reads like "[12-E] name of the check". The loop has already moved past the third row
  // when it ends, so exactly three findings reach Eof and get no dots, while a fourth one adds
  // them.
  for (; !findings.Eof() && lines.size() < 3; findings.Next())
    lines << '[' + findings["ID"].Text() + '-' + findings["TYP"].Text() + "] " + findings["NAZEV"].Text();
  if (!findings.Eof()) lines << "...";
  return lines;
}

namespace {

// How a check's type letter is shown: its word in the grid, the label over its text and the colour
// of its row.
struct FindingType {
  const char *Name, *InfoLabel;
  Color Ground;
};

// Takes the type from the current row of the dataset, so the caller has to stand on the right row.
// A letter that is not in the map gets question marks on white.
FindingType TypeOf(Dataset& check) {
  static const QMap<QChar, FindingType> types = { { 'E', { "chyby", "Doplňující informace", Color::Rgb(255, 99, 71) } },
                                                  { 'I', { "oznámení", "Text oznámení", Color::Rgb(135, 206, 235) } },
                                                  { 'W', { "varování", "Text varovnání", clYellow } },
                                                  { 'O', { "jiné", "Poznámka", clWhite } } };
  return types.value(check["TYP"].AsLetter(), { "???", "???", clWhite });
}

// Notices and warnings follow the errors, without counts.
constexpr char kOverview[] = R"(
  select d.ID KOD, d.NAZEV, d.TYP, d.INFO, s.SDT, s.ID SPID, decode(d.TYP, 'E', CELKEM) CELKEM,
         decode(d.TYP, 'E', REKLAMOVANO) REKLAMOVANO, decode(d.TYP, 'E', VYRESENO) VYRESENO, decode(d.TYP, 'E', ZBYVA) ZBYVA
    from KOA_DEFINICE_VW d
    join KOA_SPUSTENI s on s.DID = d.ID and s.STAV = 'P'
    join (select SPID, count(case when STAV <> 'Z' then 1 end) CELKEM, count(case when STAV = 'V' then 1 end) VYRESENO,
                 count(case when STAV = 'P' and REKLAMACE = 'A' then 1 end) REKLAMOVANO,
                 count(case when STAV = 'P' then 1 end) ZBYVA
            from KOA_ZAZNAMY where IDENTIFIKATOR in %1 group by SPID) z on z.SPID = s.ID
   where d.STAV = 'A' and (d.TYP <> 'E' or z.ZBYVA > 0 %2)
   order by decode(d.TYP, 'E', 0, 1), d.ID, s.ID)";

struct TFKontrolniAgent : TVanteroForm {
  // ShowControlAgent still reads the chosen check from this query after the window has closed.
  UI(TOraQuery, QKoa)
  DataSource dsKoa{ &QKoa };
  UI(TDBGrid, dbKoa)
  UI(TRadioGroup, rgReklamace)
  UI(TButton, bOznacit, bOdznacit, bPrepocitat)
  UI(TLabel, LInfo, LDInfo, LReklamoval)
  UI(TMemo, dbInfo)
  UI(TPanel, pReklamace)
  UI(TMemo, mReklamace)
  UI(TButton, bReklamace, bZrusReklamaci, bRychlyFiltr, BZmiz)
  bool Changed = false;  // marks or findings

  // An empty study turns into 0 and so opens the overview.
  explicit TFKontrolniAgent(const QString& study);

 private:
  void LayOut();
  void LoadFindings();
  void ShowCheck();
  void RemoveMarks();
  void bOznacitClick(TComponent*);
  void bOdznacitClick(TComponent*);
  bool IsStillFound(int check);
  void Resolve(int check, int run);
  void bPrepocitatClick(TComponent*);
  void SetComplaint(const QString& reason);

  const int study_;  // 0 in the overview
};

TFKontrolniAgent::TFKontrolniAgent(const QString& study)
    : TVanteroForm("FKontrolniAgent", "Kontrolní agent"), study_(study.toInt()) {
  LayOut();
  // The handlers are attached after LayOut, so its settings of the controls cannot reach them. The
  // first load comes last, when everything is in place.
  dsKoa.OnDataChange = [this](Field*) { ShowCheck(); };
  rgReklamace.OnClick = [this](TComponent*) { LoadFindings(); };
  ON(bOznacit, Click);
  ON(bOdznacit, Click);
  ON(bPrepocitat, Click);
  bReklamace.OnClick = [this](TComponent*) {
    const QString reason = mReklamace.Text().trimmed();
    // An empty reason has to be stopped here, since SetComplaint would take it for a withdrawal.
    reason.isEmpty() ? void(ShowMsgAndFocus(mReklamace, "Vyplňte důvod reklamace!")) : SetComplaint(reason);
  };
  bZrusReklamaci.OnClick = [this](TComponent*) {
    if (AskYesNo("Opravdu chcete zrušit reklamaci", true)) SetComplaint({});
  };
  // mrOk makes ShowControlAgent open the quick selection with the current check. An empty list has
  // no check to hand over, so the window stays open.
  bRychlyFiltr.OnClick = [this](TComponent*) { QKoa.Empty() ? Beep() : void(ModalResult = mrOk); };
  LoadFindings();
}

void TFKontrolniAgent::LayOut() {
  const Item complaint =
      In(pReklamace, { Row({ Label("&Důvod reklamace"), Spring, LReklamoval }), Fill(mReklamace),
                                          Row({ Spring, bReklamace("&Reklamovat"), bZrusReklamaci("Zr&ušit reklamaci") }) });
  Body({ Fill(dbKoa), rgReklamace,
         Flow({ bOznacit("&Označit problemové záznamy"), bOdznacit("Zrušit vš&echna označení"), bPrepocitat("Z&kontrolovat") }),
         LInfo, Row({ Fill(Col({ LDInfo, dbInfo })), Fill(complaint) }),
         Buttons({}, { bRychlyFiltr("&Vyhledat záznamy rychlým výběrem"), BZmiz("&Zmiz") }) },
       880, 540);
  AsksAtEscape = false;
  dbKoa.AddColumn("KOD", "Kód", 44);
  dbKoa.AddColumn("NAZEV", "Název kontroly", 340);
  dbKoa.AddColumn("TYP", "Typ", 80);
  // The query for one study has no counts, and the overview shows them instead of the time of the
  // run.
  if (study_) {
    dbKoa.AddColumn("SDT", "Spuštěno", 130);
  } else {
    for (const auto& [count, title] :
         { std::pair("CELKEM", "Celkem dotčených"), std::pair("REKLAMOVANO", "Reklamováno"),
           std::pair("VYRESENO", "Vyřešeno"), std::pair("ZBYVA", "Zbývá") })
      dbKoa.AddColumn(count, title, 50);
  }
  // A check can be listed once for each of its runs, so the run identifies a row and the check's
  // own number would not.
  dbKoa.KeyColumns = { "SPID" };
  dbKoa.SetRowSelect(true);
  // Several rows can be chosen for one study, where the recheck goes through them. Marking in the
  // overview takes the current row.
  dbKoa.SetMultiSelect(study_);
  dbKoa.SetDataSource(&dsKoa);
  dbKoa.OnCellStyle = [this](Field& field, CellStyle& style) {
    DrawColoredCell(field, style, TypeOf(QKoa).Ground);
    if (field.Name == "TYP") style.Text = TypeOf(QKoa).Name;
  };
  rgReklamace.SetItems({ "všechny", "reklamované", "nereklamované" });
  rgReklamace.SetColumns(3);
  rgReklamace.SetItemIndex(0);
  rgReklamace.SetFieldLabel("Zobrazené chyby");
  LInfo.SetWordWrap(true);
  LInfo.SetBold();
  dbInfo.SetReadOnly(true);
  dbInfo.SetMinHeight(90);
  mReklamace.SetFieldLabel("Důvod reklamace");
  mReklamace.SetMaxLength(4000);
  // Complaints and their filter belong to a single study. The quick selection, enabled just below,
  // belongs to the overview.
  SetVisible({ rgReklamace, pReklamace }, study_);
  bRychlyFiltr.SetEnabled(!study_);
}

// Remembers the current run before closing, so that the user returns to the same row if it is
// still listed.
void TFKontrolniAgent::LoadFindings() {
  const QString run = QKoa.Active() ? QKoa["SPID"].Text() : QString();
  QKoa.Close();
  if (study_) {
    // The position in the radio group picks one letter of "*AN": 0 gives '*', which lets every
    // error through, 1 gives 'A' for disputed ones and 2 gives 'N'. A missing REKLAMACE counts as
    // 'N'.
    QKoa.SetSql(
        QString("select D.ID KOD, D.NAZEV, D.TYP, D.INFO, S.SDT, Z.SPID, Z.POZNAMKA, Z.RDT,"
                " (select ONAZEV from OSOBAUZIV where OIDENT = Z.RKDO) RKDO") +
            kOpenFindings +
            "and D.TYP = 'E' and Z.IDENTIFIKATOR = :STUDY and :SHOWN in ('*', nvl(Z.REKLAMACE, 'N')) order by D.ID, S.ID",
        { { "STUDY", study_ }, { "SHOWN", QString("*AN").mid(rgReklamace.ItemIndex(), 1) } });
  } else {
    // The runs limit the errors alone, because %2 stands inside the bracket after "or": notices
    // and warnings pass by their type. Both texts go into one call of arg, so a "%2" that happened
    // to be in the role's filter would not be replaced.
    const QString runs = GetMatchingCheckRuns(RoleCondition());
    QKoa.SetSql(QString(kOverview).arg(PrepareSql(StudiesOfRole()),
                                       runs.isEmpty() ? runs : PrepareSql("and s.ID in (" + runs + ")")));
  }
  RunQuery(QKoa);
  dbKoa.ClearSelection();
  QKoa.Locate({ "SPID" }, { run });
  ShowCheck();
}

void TFKontrolniAgent::ShowCheck() {
  // LoadFindings closes the query before it opens it again, and a change reported in between finds
  // no row to show.
  if (!QKoa.Active()) return;
  const bool error = QKoa["TYP"].AsLetter() == 'E';
  // With no row there is no type letter, so the label of an error is used instead of question
  // marks.
  LDInfo.SetText(QKoa.Empty() ? "Doplňující informace" : TypeOf(QKoa).InfoLabel);
  dbInfo.SetText(QKoa["INFO"].Text());
  // Marks need an error check, the overview and the right akStudUloz. The recheck and the
  // complaint need an error and a single study.
  SetEnabled({ bOznacit, bOdznacit }, error && !study_ && CurrentRights.akStudUloz);
  SetEnabled({ pReklamace, bPrepocitat, bReklamace, bZrusReklamaci }, error && study_);
  // The fields below are selected for a single study and do not exist in the overview's query.
  if (!study_) return;
  mReklamace.SetText(QKoa["POZNAMKA"].Text());
  LReklamoval.SetText(QKoa["RKDO"].Text() + "  " + QKoa["RDT"].Text());
}

// ---- marks of studies

void TFKontrolniAgent::RemoveMarks() {
  // Clears the marks of all checks, not just the current one, but leaves those on studies that the
  // role does not see.
  Change("update STUDIUM set SKOAN = null where SKOAN is not null and SIDENT in " + PrepareSql(StudiesOfRole()));
}

// Replaces the earlier marks by those of the current check. The run may hold studies of other
// roles, so the update is limited to the role's studies once more.
void TFKontrolniAgent::bOznacitClick(TComponent*) {
  if (!AskYesNo("Opravdu označit (zruší se všechna dřívější označení)", true)) return;
  const QString mark = R"(
    update STUDIUM set SKOAN = :MARK
     where SIDENT in (select IDENTIFIKATOR from KOA_ZAZNAMY
                       where SPID = :RUN and STAV = 'P' and nvl(REKLAMACE, 'N') = :DISPUTED)
       and SIDENT in )" +
                       PrepareSql(StudiesOfRole());
  // Removing the old marks and setting the new ones are committed as one, so that other users do
  // not see the studies with no marks in between.
  DbTransaction together;
  RemoveMarks();
  // For check 12 an open finding without a complaint marks its study "N12" and a disputed one
  // "R12". Resolve relies on this form, one letter and then the number.
  for (const auto& [letter, disputed] : { std::pair("N", "N"), std::pair("R", "A") })
    Change(mark,
           { { "MARK", letter + QKoa["KOD"].Text() }, { "RUN", QKoa["SPID"].Value() }, { "DISPUTED", disputed } });
  together.Commit();
  LInfo.SetText("Záznamy byly označeny.");
  Changed = true;
}

void TFKontrolniAgent::bOdznacitClick(TComponent*) {
  if (!AskYesNo("Opravdu chcete zrušit všechna dřívější označení", true)) return;
  RemoveMarks();
  LInfo.SetText("Všechna označení byla zrušena.");
  Changed = true;
}

// ---- findings of one study

bool TFKontrolniAgent::IsStillFound(int check) {
  // Runs the stored query of the check again and looks for this one study in its result.
  // Definitions in state 'O' are accepted too, although the lists show those in state 'A'.
  QueryRows definition =
      Rows("select SQLDOTAZ, IDENTIFIKATOR from KOA_DEFINICE_VW where ID = :ID and STAV in ('A', 'O')",
           { { "ID", check } }, "Chyba při dohledání definice kontroly!");
  // bPrepocitatClick catches this and shows the text in LInfo.
  if (definition.Empty()) throw Error("Definice kontroly nenalezena!");
  // "S.SIDENT" becomes "SIDENT", and a name without a dot stays as it is.
  const QString key = definition["IDENTIFIKATOR"].Text().section('.', -1);  // the table is not known outside the query
  // The stored text may end in a "--" comment, and the line break keeps the closing bracket out of
  // it.
  const QString found =
      "select count(*) from (" + PrepareSql(definition["SQLDOTAZ"].Text()) + "\n) where " + key + " = :STUDY";
  // Holds until the method returns and so covers the run of the stored text, but not the reading
  // of the definition above.
  const Session::ReadingOnly storedQueriesOnlyRead;
  return Value(found, { { "STUDY", study_ } }, "Chyba při znovuspouštění kontroly!").toInt() > 0;
}

// Closes the finding and removes the study's mark in one transaction, so that a resolved finding
// does not leave its mark behind.
void TFKontrolniAgent::Resolve(int check, int run) {
  DbTransaction together;
  Change("update KOA_ZAZNAMY set STAV = 'V', RDT = sysdate, RKDO = :WHO where SPID = :RUN and IDENTIFIKATOR = :STUDY",
         { { "WHO", CurrentUserId.toInt() }, { "RUN", run }, { "STUDY", study_ } });
  // In LIKE the underscore stands for exactly one character: for check 12 the pattern "_12" fits
  // "N12" and "R12" but not "N112". The mark of another check therefore stays.
  Change("update STUDIUM set SKOAN = null, SDT = sysdate, SKDO = :LOGIN where SIDENT = :STUDY and SKOAN like :MARK",
         { { "LOGIN", CurrentLogin }, { "STUDY", study_ }, { "MARK", "_" + QString::number(check) } });
  together.Commit();
  Changed = true;
}

void TFKontrolniAgent::bPrepocitatClick(TComponent*) {
  // Without a selection the current row is checked.
  std::vector<int> rows = dbKoa.SelectedRows();
  if (rows.empty()) rows.push_back(QKoa.Row());
  // One error that is still found is enough for the negative message, even if others were
  // resolved.
  bool remains = false;
  try {
    for (const int row : rows) {
      // Brings QKoa to the row for one pass. The row numbers hold for the loaded result, so the
      // list is reloaded after the loop and not within it.
      const Dataset::RowScope scope(QKoa, row);
      if (IsStillFound(QKoa["KOD"].AsInt())) {
        remains = true;
      } else {
        Resolve(QKoa["KOD"].AsInt(), QKoa["SPID"].AsInt());
      }
    }
    LInfo.SetText(remains ? "Kontrola proběhla, problém(y) ale NEBYL(Y) odstraněn(y)..."
                          : "Kontrola proběhla, problém(y) byl(y) odstraněn(y)...");
  } catch (const Error& error) {
    // An error ends the loop, but the rows resolved before it stay resolved, since each has its
    // own transaction. The reload below shows them gone.
    LInfo.SetText(error.Text.simplified());
  }
  LoadFindings();
}

// Without a reason the complaint is withdrawn.
void TFKontrolniAgent::SetComplaint(const QString& reason) {
  // The finding's STAV is not touched, so a disputed error is still an open one. A withdrawal
  // writes 'N' and empties the reason, the time and the person.
  const bool made = !reason.isEmpty();
  Change(R"(
    update KOA_ZAZNAMY set REKLAMACE = :DISPUTED, POZNAMKA = :REASON, RDT = :MADE, RKDO = :WHO
     where SPID = :RUN and IDENTIFIKATOR = :STUDY)",
         { { "DISPUTED", made ? "A" : "N" },
           { "REASON", reason },
           { "MADE", made ? Clock() : QVariant() },
           { "WHO", made ? CurrentUserId.toInt() : QVariant() },
           { "RUN", QKoa["SPID"].Value() },
           { "STUDY", study_ } });
  // The row may no longer fit the filter: a new complaint leaves the list of "nereklamované".
  LoadFindings();
}

}  // namespace

// The window object outlives ShowModal, because Changed and the current row of QKoa are read
// afterwards. The main window is refreshed before the quick selection opens.
void ShowControlAgent(const QString& study) {
  TFKontrolniAgent window(study);
  const bool selects = window.ShowModal() == mrOk;
  UpdateControlAgentButton(false);
  if (window.Changed) FStudent->TObnova.Click();
  if (!selects) return;
  FStudent->TRychlyFiltr.Click();
  // The click need not have produced the quick selection window, so the pointer is tested.
  if (FiltryNoveRVyber) FiltryNoveRVyber->ChooseFinding(window.QKoa["KOD"].Text());
}

// The main window's two buttons open the two uses of the form. The one for a single study does
// nothing while no study is current.
static const StudentCommands commands([](TFStudent& f) {
  f.bKOA.OnClick = [](TComponent*) { ShowControlAgent(); };
  f.bChybyKoa.OnClick = [&f](TComponent*) {
    if (!f.CurrentKey().isEmpty()) ShowControlAgent(f.CurrentKey());
  };
});

// The key of the picture is that of a study.
static const Picture picture("FKontrolniAgent", [](const QString& study) { return new TFKontrolniAgent(study); });
