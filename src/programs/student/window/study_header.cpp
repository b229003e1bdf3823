/*
 * Turns the study row in QStud1 and the list's row in QStudVyber into the texts, colours, visible
 * panels and enabled buttons of the student window. ShowStudyHeader runs all the steps; the
 * personal part needs only the list, the others need QStud1 open. Steps that depend on one field
 * or dataset can also be called alone, after that part has changed. Controls outlive the study
 * they show, so most steps set both outcomes of a condition instead of just the positive one. The
 * control agent's button stands apart and works with counts of findings, not with the study.
 */
#include "programs/student/window/study_header.h"

#include "common/feature_switches.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_labels.h"
#include "platform/house.h"
#include "programs/student/dialogs/control_agent_dialog.h"
#include "programs/student/tabs/study_ceremony.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_header_indicators.h"
#include "programs/student/window/study_tabs.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

using Controls = std::initializer_list<TControl*>;

static void Show(Controls controls, bool shown) {
  for (TControl* control : controls) control->SetVisible(shown);
}

namespace {
// What the header is derived from: the study, and whether the user may read its fields.
struct Study {
  // A reference to the live dataset, not a copy: after a refresh or a move of the cursor the same
  // object reads the new values.
  Dataset& Row;
  QString Text(const char* column) const { return Row[column].Text(); }
  // Gives an empty text for an empty column, where indexing the first character would not be
  // allowed.
  QString Letter(const char* column) const { return Text(column).left(1); }
  bool Has(const char* column) const { return !Row[column].IsNull(); }
  // A label is shown only if there is a value and the user may read the group of its field.
  bool Shows(const char* column) const { return Has(column) && CurrentRights.MayReadGroup(Row[column].Group); }
  QString Kind() const { return Text("SDRUH"); }
  QString State() const { return Text("SSTAV"); }
};
}  // namespace

// ---- above the tabs

static void ShowPerson(TFStudent& f) {
  Dataset& row = f.QStudVyber;
  // A closed list gives empty texts, so the labels of the previous person are wiped instead of
  // kept.
  const auto listed = [&](const char* column) { return row.Active() ? row[column].Text() : QString(); };
  f.LidHvezdicka.SetText(row.Active() && !row.Empty() ? "*" : "");
  f.LidDatNar.SetText(listed("CDATUMNAR"));
  f.LidCJmeno.SetText(listed("CJMENO"));
  const QString left = listed("SVYJEZD");  // by the request, which a stay may lack
  f.LidSJeStazData.SetText(left.isEmpty() ? QString() : left + " - " + listed("SPRIJEZD"));
}

static void ShowIdentification(TFStudent& f, const Study& study) {
  const QString faculty = study.Text("SFAK");
  // Joined as faculty, dash, kind of study, space, form of study. Without a faculty the whole
  // label is emptied, so that no lone dash is left.
  f.LidFST.SetText(faculty.isEmpty() ? QString()
                                     : GetCodeName("FAK", faculty).trimmed() + '-' +
                                           GetCodeName("DRUH", study.Letter("SDRUH")).trimmed() + ' ' +
                                           GetCodeName("FST", study.Text("SFST")).trimmed());
  // The captions disappear together with the row, since they would otherwise stand beside empty
  // fields.
  const bool any = !study.Row.Empty();
  f.LidSobor.SetText(any ? "Obor" : "");
  f.LidSStuPr.SetText(any ? "Program" : "");
  f.LidSPlan.SetText(any ? "Plán" : "");
  f.LidISP.SetText(study.Has("SISP") ? "ISP" : "");
  f.LidEtapa.SetText(SameCode(Settings().FacultyCodeK, faculty) && study.Has("SETAPA")
                         ? GetCodeName("ETAPA", study.Text("SETAPA"))
                         : QString());
  f.DBTsplan.Hint = GetCodeName("PLANY", study.Text("SPLAN"));
  // The else branch takes the ground of the neighbouring panel, which removes the green left by a
  // previous study.
  f.PanelObor.SetGround(study.Text("SFINANCE") == "11" ? clMoneyGreen : f.PanelID.Ground());
}

// Ground and ink are chosen as a pair to keep the code legible: black on white or sky blue, white
// on navy or grey. State "V" in group "S" gets sky blue, other states of "S" and both "K" and "k"
// get white, "P" gets navy, and anything else, such as an unknown group, gets grey.
static void ColorStateCode(TLabel& code, const QString& state) {
  // An empty text has no first character to index, so a null character is passed instead.
  const QString group = GetStudyStateGroup(state.isEmpty() ? QChar() : state[0], true);
  const bool studying = group == "S", interrupted = group == "P", ended = group == "K" || group == "k";
  code.SetGround(studying && state == "V" ? clSkyBlue : studying || ended ? clWhite : interrupted ? clNavy : clGray);
  code.SetInk(studying || ended ? clBlack : clWhite);
}

static void ShowStates(TFStudent& f, const Study& study) {
  const Color ground = study.Row["SKREDITNI"].AsFlag() ? Color(0xF4F0D7) : f.PanelID.Ground();
  f.PanelSkr.SetGround(ground);
  f.PanelNSkr.SetGround(ground);
  f.PanelSkr.SetVisible(study.Has("SSTAV"));
  // The contents are set only while the panel is visible. A hidden one keeps its old texts, which
  // are replaced before it is shown for another study.
  if (study.Has("SSTAV")) {
    ColorStateCode(f.EidSskr, study.Letter("SSTAV"));
    f.LidSstav.SetText(GetCodeName("STAV", study.Text("SSTAV")));
    Show({ &f.LidSJeStaz, &f.LidSJeStazData }, f.QStudVyber.Active() && f.QStudVyber["SJESTAZ"].AsFlag());
    f.DBTsspec.Hint = GetCodeName("SPEC", study.Text("SSPEC"));
    Show({ &f.LidSspec, &f.DBTsspec }, study.Shows("SSPEC"));
    Show({ &f.LidSroc, &f.DBTsroc }, study.Shows("SROC"));
    Show({ &f.LidSkruh, &f.DBTskruh }, study.Shows("SKRUH"));
  }
  f.PanelNSkr.SetVisible(study.Has("SNSTAV"));
  if (study.Has("SNSTAV")) {
    ColorStateCode(f.Nskr, study.Letter("SNSTAV"));
    f.LidSnstav.SetText(GetCodeName("NSTAV", study.Text("SNSTAV")));
    Show({ &f.LidSnroc, &f.DBTsnroc }, study.Shows("SNROC"));
    Show({ &f.LidSnkruh, &f.DBTsnkruh }, study.Shows("SNKRUH"));
  }
}

void ShowSecondFacultyLabels() {
  TFStudent& f = *FStudent;
  const QString faculty = f.QStud1["SFAK2"].Text();
  const bool any = !faculty.isEmpty();
  f.LSFak2.SetText(any ? "Fakulta 2" : "");
  f.LFak2.SetText(any ? GetCodeName("FAK", faculty) : QString());
  f.LSRef2.SetText(any ? "Referent 2" : "");
  // Depends on the second faculty, not on SREF2: without that faculty the referee is left blank
  // even if one is stored.
  f.LRef2.SetText(any ? GetCodeName("REFERENT", f.QStud1["SREF2"].Text()) : QString());
}

// ---- the tab "Škola"

static void ShowSchool(TFStudent& f, const Study& study) {
  const bool degree = IsDegreeStudy(study.Kind());
  f.PanelSocka.SetVisible(degree);
  Show({ &f.chbPrukZdarma, &f.LSPrukZdarma }, !degree);
  ShowSecondFacultyLabels();
  ShowSimsLabels();
  NastavExInstitut(study.Text("SIDENT"), f.LExInstitut);
  // Needs a bachelor's or master's study without a second field in SNOBOR2. A missing state is
  // accepted as well as one of the listed letters.
  f.pSlucovani.SetVisible(IsBachelorOrMaster(study.Kind()) && !study.Has("SNOBOR2") &&
                          (!study.Has("SSTAV") || IsOneOf(study.State(), "DORSVX")));
  // What follows applies to the university only; elsewhere these controls keep the state they had.
  if (!AtUniversity()) return;
  f.chbSNePoplatky.SetEnabled(degree && f.MayWrite("SNEPOPLATKY"));
  f.LOdKdyPlatit.SetText("Od kdy platit (orientační datum)");
  Show({ &f.LOdKdyPlatit, &f.LDKcSpocteno, &f.TDKc, &f.textDKcOd, &f.textDKcKdy }, false);
  f.textDKcOd.Tag = f.textDKcKdy.Tag = 99999;
}

// ---- the tab "Stav"

void ShowStatePanels(bool showState, bool showResult, bool showNextState) {
  TFStudent& f = *FStudent;
  f.PanelStav.SetVisible(showState);
  f.PanelCVysl.SetVisible(showResult);
  f.PanelNstav.SetVisible(showNextState);
}

static void ShowState(TFStudent& f, const Study& study) {
  const bool ahead = StudyFacultyParams.pmAktSkr < study.Text("SSKR").toInt(), next = study.Has("SNSTAV");
  // With pmAktSkr 2023 and SSKR 2024, a filled SNSTAV shows the next state alone, and an empty one
  // shows the present state alone. If the study is not ahead, the present state is shown, and the
  // next one too unless the study has ended without one. An empty SSKR converts to 0 and is never
  // ahead.
  ShowStatePanels(!ahead || !next, true, ahead || IsEnded(study.State()) ? next : true);
  ShowUnboundControl("SCVYSL");
  const auto colour = [&](const QString& ok) {
    return ok == "A" ? clMoneyGreen : ok == "N" ? clRed : f.PanelZapis.Ground();
  };
  f.txSTermInfo.SetGround(colour(study.Text("STERMOK")));
  f.txSNTermInfo.SetGround(colour(study.Text("SNTERMOK")));
  const auto group = [&](const char* column) {
    // The check for a value comes first because the state's first character is taken by index.
    return study.Has(column) ? GetStudyStateGroup(study.Text(column)[0], false) : QString();
  };
  f.LSStavText.SetText(group("SSTAV"));
  f.LSNStavText.SetText(group("SNSTAV"));
  f.bBudeStav.SetVisible(IsRestrictedMode || Settings().DebugAccounts.Contains(CurrentLogin));
  f.bBudeStav.SetEnabled(!IsEnded(study.State()));
}

// ---- the tab "Studium"

static void ShowDiplomaField(TFStudent& f, const Study& study) {
  const QString first = study.Text("SNOBOR1"), second = study.Text("SNOBOR2"), chosen = study.Text("SDIPLOBOR"),
                common = "XXXXX";
  f.PanelDiplObor.SetVisible(!second.isEmpty());
  if (second.isEmpty()) return f.RGDiplObor.SetItemIndex(0);
  QStringList items{ "Není určen", first + '-' + GetCodeName("NOBOR", first),
                     second + '-' + GetCodeName("NOBOR", second) };
  // A shared field that is already stored is offered even if the faculty's code list no longer has
  // it; otherwise the stored choice could not be displayed.
  if (chosen == common || CodeExists({ .Table = "NOBORFAK", .Code = common, .Faculty = study.Text("SFAK") }))
    items << "Společný základ";
  f.RGDiplObor.SetItems(items);
  for (int field : { 1, 2 }) f.RGDiplObor.SetItemHint(field, items[field]);
  // The shared field is tested first and its item was added above in that case, so with four items
  // the index is 3. A stored code that matches neither field falls back to 0, like an empty one.
  f.RGDiplObor.SetItemIndex(chosen == common   ? int(items.size()) - 1
                            : chosen.isEmpty() ? 0
                            : chosen == first  ? 1
                            : chosen == second ? 2
                                               : 0);
}

// Sets controls whose state has to be translated from the column's value, one column per call.
// Other column names change nothing, so callers may pass any column of QStud1.
void ShowUnboundControl(const QString& column) {
  TFStudent& f = *FStudent;
  const QString value = f.QStud1[column].Text();
  if (column == "SDIPLOBOR") ShowDiplomaField(f, { f.QStud1 });
  if (column == "SDIPLRODNEPRIJ") f.rgSDiplRodnePrij.SetItemIndex(value == "A" ? 1 : value == "N" ? 2 : 0);
  if (column == "SCVYSL") f.chbCVysl.SetChecked(value == "1");
  if (column == "STEVORJAZYKENG") f.chbSTevorJazykEng.SetChecked(value == "T");
  if (column == "SMUS") f.chbMus.SetChecked(!value.isEmpty());
  // Can only reveal the panel; hiding it is left to ShowState, which also weighs the year and the
  // present state.
  if (column == "SNSTAV" && !value.isEmpty()) f.PanelNstav.SetVisible(true);
}

static void ShowEndOfStudy(TFStudent& f, const Study& study) {
  for (const char* column : { "SDIPLOBOR", "SDIPLRODNEPRIJ" }) ShowUnboundControl(column);
  const QDate next = study.Row["SDNSTAV"].AsDay();
  // Counts as graduating in state "A", or with "A" as the next state once its date has come: a
  // date of 10 June counts from 10 June on. The validity check is needed because an empty QDate
  // compares as earlier than any real date and would pass.
  const bool graduates =
      study.Text("SSTAV") == "A" || (study.Text("SNSTAV") == "A" && next.isValid() && next <= Clock().date());
  f.TSIdDipl.SetVisible(!AtInstallation(Settings().InstallationF) && IsOneOf(study.Kind(), kKindsWithGraduation) &&
                        IsFacultyView && graduates);
  f.LSDIdDiplMail.SetVisible(study.Has("SDIDDIPLMAIL"));
  Show({ &f.TOborRada, &f.LOborRada }, IsOneOf(study.Kind(), "D"));
  NastavTerminPromoce(
      { .TermId = study.Text("SIDDIPL"), .Study = &study.Row, .Place = &f.LSIdDiplKde, .Time = &f.LSIdDiplKdy });
  NastavDatTiskRozh(study.Text("SIDENT"), &f.LDatTisk);
}

// ---- prints and plans

static void EnablePrints(TFStudent& f, const Study& study) {
  // The plan is looked up for doctoral studies only, as the condition stops before the call for
  // other kinds. An ID of 0 or less means there is no plan.
  const bool doctoral = IsOneOf(study.Kind(), "D"), plan = doctoral && GetDoctoralPlanId(study.Text("SIDENT")) > 0;
  const bool planPrint = doctoral && study.Text("SFINANCE") != "11";
  f.MTiskPDFISP.SetEnabled(planPrint);
  f.MHromTiskPDFISP.SetEnabled(IsFacultyView && planPrint);
  f.MHromTiskISP.SetEnabled(plan);
  f.MHromTiskRH.SetEnabled(plan);
  f.bObsahISP.SetEnabled(plan);
  f.bObsahSPlanu.SetEnabled(study.Has("SPLAN"));
  f.mTiskPDFDoklad.SetEnabled(IsFacultyView &&
                              (IsDegreeStudy(study.Kind()) || (AtUniversity() && study.Text("SSTAV") == "A")));
}

// ---- the tabs "Zkoušky" and "Podmínky SZ"

void ShowExamLockLabel() {
  TFStudent& f = *FStudent;
  const QString locked = f.QStud1["SZAMSKRSEM"].Text();
  // SZAMSKRSEM holds the year in its first four characters and the semester in the fifth: "20232"
  // is shown as "2023-2".
  f.LZamSkrSem.SetText("Zamčené zkoušky do " + locked.left(4) + '-' + locked.mid(4, 1));
  f.LZamSkrSem.SetVisible(!locked.isEmpty() || (IsRestrictedMode && Settings().DebugAccounts.Contains(CurrentLogin)));
}

void EnableStateExamConditions() {
  TFStudent& f = *FStudent;
  if (!f.QStud1.Active()) return;
  const Study study{ f.QStud1 };
  const bool write = CurrentRights.MayWrite(tbZKOUS), insert = CurrentRights.MayInsert(tbZKOUS);
  // Whether a row exists is asked only of an open QTSZ. The buttons fit the rows present at the
  // time of the call, so this has to run again after QTSZ is opened or changed.
  const bool byPlan = StudyFacultyParams.pmBrisaKontrSZ && study.Has("SPLAN"), any = f.QTSZ.Active() && !f.QTSZ.Empty();
  // The two modes exclude each other. With the right to insert and no governing plan, conditions
  // are added and removed by hand; otherwise the right to write opens the controls for changing
  // them. A user with both rights gets the second mode only when the plan governs.
  const bool byHand = insert && !byPlan, change = !byHand && write;
  f.bLhutaNova.SetVisible(byHand);
  f.bLhutaPryc.SetVisible(byHand && any);
  f.bLhutaDopln.SetVisible(insert && byPlan);
  f.gbSZ.SetVisible(change);
  SetEnabled({ f.bZmenVznik, f.bPuvodniDatumVzniku }, change && any);
  f.pZmenSZ.SetVisible((byHand || change) && any);
  // The row is tested first, so the column is not read without one.
  f.bPuvodniPredmet.SetVisible(any && !f.QTSZ["POVINNPUV"].IsNull());
  f.gbKLP.SetEnabled(!byHand);
  f.bZmenaKLP.SetEnabled(change);
  const bool allow =
      CurrentRights.MayWrite(tbSTUD) && write && (!StudyFacultyParams.pmBrisaKontrSZ || IsOneOf(study.Kind(), "D"));
  f.bSmiPoslSZ.SetEnabled(allow);
  f.bSmiPoslSZ.Tag = allow ? 100 : 99999;
}

void ShowStudyHeader() {
  TFStudent& f = *FStudent;
  ShowPerson(f);
  // With the study closed only the person is refreshed, and the remaining controls stay as they
  // were.
  if (!f.QStud1.Active()) return;
  const Study study{ f.QStud1 };
  ShowIdentification(f, study);
  ShowStates(f, study);
  ShowSchool(f, study);
  ShowState(f, study);
  ShowEndOfStudy(f, study);
  EnablePrints(f, study);
  ShowExamLockLabel();
  EnableStateExamConditions();
}

// ---- the control agent's button

static StartupFindings findingsAtStart;

void LoadControlAgentCounts() {
  if (IsFeatureOn(Feature::ControlAgent) && Settings().ControlAgentFaculties.Contains(CurrentFaculty))
    findingsAtStart = CountStartupFindings();
}

void UpdateControlAgentButton(bool atStart) {
  TFStudent& f = *FStudent;
  // Leaves before any counting, so a hidden button costs no query.
  if (!f.bKOA.Visible()) return;
  // At start the counts taken earlier are reused; later calls count again, because the user may
  // have settled some findings since.
  const StartupFindings findings = atStart ? findingsAtStart : CountStartupFindings();
  const bool any = findings.Errors > 0;
  f.bKOA.Hint = any ? QString("Kontrolní agent: %1 chyb").arg(findings.Errors) : "Kontrolní agent";
  f.bKOA.SetInk(any ? clRed : clBlack);
  f.bKOA.SetBold(any);
  // The dialog opens by itself only at start and only with pending findings; later updates change
  // just the button.
  if (atStart && findings.Pending) ShowControlAgent();
}
