/*
 * Fills the header's labels, hints and button states from the current rows of QStud1 and QPriloha
 * and from a few short queries. The functions keep no row-dependent state between calls, so they
 * have to run again whenever the row or a code changes. Columns are read only after a check that
 * the dataset is open; without a study the texts become empty or the labels hidden.
 * FillFromFieldParams is the one function here that writes into the study record. The doctoral
 * functions read PHD_PLAN and PHD_ROCNI and turn their codes into the words for labels and hints.
 */
#include "programs/student/window/study_header_indicators.h"

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/persons/person_facts.h"
#include "domain/rules/study_labels.h"
#include "domain/validation/study_record_checks.h"
#include "platform/house.h"
#include "programs/student/window/main_window.h"
#include "shell/debug_window.h"
#include "shell/rights.h"
#include "shell/saved_field_values.h"
#include "shell/session_state.h"

// ---- codes of the state register

void ShowSimsLabels(const SimsLabelCodes& given) {
  TFStudent& f = *FStudent;
  const auto text = [&](const char* column) { return f.QStud1.Active() ? f.QStud1[column].Text() : QString(); };
  // An empty Obor means that all six codes come from the study, even if other members of the
  // argument are filled. While QStud1 is closed they are all empty.
  const SimsLabelCodes codes = given.Obor.isEmpty()
                                   ? SimsLabelCodes{ text("SOBOR"),   text("SDRUH"),   text("SSTUPR"),
                                                     text("SSTUPR2"), text("SNOBOR1"), text("SNOBOR2") }
                                   : given;
  const SpecializationLabel field = GetSpecializationLabel(codes.Stupr, codes.NObor1, codes.Druh);
  const TFLadeni* debug = DebugWindow();
  // The three labels disappear only for a field of the new programme without a specialisation,
  // unless the debug window's check box forces them.
  const bool shown = !field.NewProgramme || field.HasSpecialisation || (debug && debug->chbOborSims.Checked());
  for (TLabel* label : { &f.LOborSims, &f.LNObor1, &f.LNObor2 }) label->SetVisible(shown);
  f.LOborSims.SetText(field.Label);

  f.DBTsobor.Hint = GetCodeName("OBOR", codes.Obor);
  f.DBTsstupr.Hint = GetCodeName("STUPR", codes.Stupr);
  f.DBTsstupr2.Hint = GetCodeName("STUPR", codes.Stupr2);
  f.LStuprLom.SetVisible(!codes.Stupr2.isEmpty());
  const struct {
    TLabel& Label;
    QString Table, Code;
  } names[] = { { f.LStupr, "STUPR", codes.Stupr },
                { f.LStupr2, "STUPR", codes.Stupr2 },
                { f.LNObor1, "NOBOR", codes.NObor1 },
                { f.LNObor2, "NOBOR", codes.NObor2 } };
  for (const auto& name : names) {
    // Label and hint carry the code followed by its name; trimmed() removes the joining space when
    // either of the two is empty.
    name.Label.Hint = (name.Code + ' ' + GetCodeName(name.Table, name.Code)).trimmed();
    name.Label.SetText(name.Label.Hint);
  }
}

// ---- what follows from the parameters of the field

void SetFieldSpecialisationEditable(bool newStudy) {
  TFStudent& f = *FStudent;
  const QString field = f.QStud1.Active() ? f.QStud1["SNOBOR1"].Text() : QString();
  // The kind of study is left out here, because only NoSpecialisation is wanted. A study without
  // SNOBOR1 does not count as one of a base field.
  const bool baseField =
      !field.isEmpty() && GetSpecializationLabel(f.QStud1["SSTUPR"].Text(), field, {}).NoSpecialisation;
  // Even a new study needs the right to write SOBORSPEC.
  const bool editable = (newStudy || baseField) && f.MayWrite("SOBORSPEC");
  for (TDBEdit* edit : { &f.editSOborSpec, &f.EditSSpecPul1 }) {
    edit->Tag = editable ? -1 : 0;
    edit->SetReadOnly(!editable);
  }
  for (TComponent* picker : { &f.btSOborSpec, &f.BTSSpecPul1 }) picker->Tag = editable ? -1 : 0;
}

// Copies the town, SMUS and the diploma type from the parameters of the field into the study. An
// edited study whose SFID equals the saved one is left alone, so its values survive; an unknown or
// empty SFID changes nothing either.
void FillFromFieldParams(bool newStudy) {
  TFStudent& f = *FStudent;
  const QString fid = f.editSFID.Text();
  if (fid.isEmpty() || (!newStudy && fid == GetSavedFieldValue("SFID"))) return;
  const std::optional<FieldParams> field = FindFieldParams({ .Fid = fid }, UsedFor::Students);
  if (!field) return;
  // The town stands before the next test on purpose of order: it follows each change of SFID,
  // while SMUS and STYPDIPL also need a changed SOBOR and parameters that are not for all fields.
  if (CommonProgrammeTown.isEmpty() && !field->Town.isEmpty()) f.QStud1["SVYOBEC"].Set(field->Town);
  if (field->AllFields || (!newStudy && f.editSObor.Text() == GetSavedFieldValue("SOBOR"))) return;
  f.QStud1["SMUS"].Set(field->Mus);
  f.QStud1["STYPDIPL"].Set(field->DiplomaType);
  f.chbMus.SetChecked(!field->Mus.isEmpty());
}

// ---- attachments

void EnableAttachmentButtons() {
  TFStudent& f = *FStudent;
  Dataset& row = f.QPriloha;
  // Every button that acts on an existing attachment depends on W, which is false without a row.
  // That matters below, where the empty texts of a missing row make live and own true.
  const bool any = row.Active() && !row.Empty(), write = CurrentRights.MayWrite(tbSTUD), W = any && write;
  const auto text = [&](const char* column) { return any ? row[column].Text() : QString(); };
  const bool content = any && (row["UPPSOUBORI"].AsInt() != 0 || !text("UPPTYPS").isEmpty());
  const bool live = text("UPSTORNO") != "T", own = text("UPUIDENT").isEmpty();
  const bool stored = !text("UPULOZISTEID").isEmpty() || (any && row["UPPSOUBORI"].AsInt() != 0);
  for (TButton* button : { &f.bZmenTyp, &f.bSouborDB }) button->SetEnabled(content && W && live);
  f.bNovaPril.SetEnabled(write);
  f.bZrus.SetEnabled(W && own && text("UPSTORNO") != "V");  // the application's own rest on its approval
  f.bFoto.SetEnabled(W && live && text("UPPAPLIKACE") == "FOTO" && stored);
  f.bTiskDolozilPril.SetEnabled(W && live && own && text("UPSCHVALENO") == "A" && text("UPPAPLIKACE") == "SLPO");
  SetEnabled({ f.bSchval, f.bZamitni, f.bNevim, f.bOver, f.cbUPOvereno }, W && live && own);
  // One button cancels and restores. A cancelled attachment offers its renewal; a live one is
  // cancelled if it has content and deleted if it has none.
  f.bZrus.SetText(live ? "Zrušit" : "Obnovit");
  f.bZrus.Hint = !live     ? "Obnoví platnost přílohy"
                 : content ? "Stornuje přílohu. Lze zpětně obnovit."
                           : "Vymaže přílohu";
}

// ---- special needs, fees, conditional expulsion

void ShowSpecialNeedsText() {
  Dataset& study = FStudent->QStud1;
  // The feature decides which column holds the key of the text; 0 means that there is nothing to
  // look up and empties the field.
  const char* const key = IsFeatureOn(Feature::NeedsInDocuments) ? "SZVLASTNITXT" : "SIDENT";
  const int document = study.Active() && !study.Empty() ? study[key].AsInt() : 0;
  FStudent->mUZvlastni.SetText(document ? GetSpecialNeedsText(document) : QString());
}

// The statement must contain the parameter :STUDY. A failed query gives false like an empty one,
// so callers cannot tell the two apart.
static bool AnyRow(const QString& statement, const QVariant& study, const QString& errorCaption) {
  Query found;
  found.SetSql(statement);
  found.Params["STUDY"].Value = study;
  return ExecQuery(found, { .Caption = errorCaption }) && !found.Empty();
}

bool HasOverdueFees(int studyId) {
  return AnyRow("select ID from POPLATKY where PIDENT = :STUDY and " + kStudyFeeTypes + " and " + OverdueFees(),
                studyId, "Chyba poplatky po splatnosti:");
}

bool HasActiveStudyCondition(const QString& studyId) {
  // SYSDATE is cut to midnight, so the day in DO still counts. A row whose OD or DO is null does
  // not match.
  return AnyRow("select ID from STUD2PODMINKA where SIDENT = :STUDY and trunc(SYSDATE) between OD and \"DO\"", studyId,
                {});
}

// ---- the doctoral plan

int GetDoctoralPlanId(const QString& studyId, QString* lastYear) {
  // Set before the first query, so that the caller gets a defined year on each way out, also after
  // a failure.
  if (lastYear) *lastYear = "0";
  Query plan;
  plan.SetSql("select PLANID from PHD_PLAN where SIDENT = :STUDY and PLATNY = 'T'");
  plan.Params["STUDY"].Value = studyId;
  if (!ExecQuery(plan, { .Caption = "Nepodařilo se zjistit číslo plánu studenta" })) return -1;
  const int id = plan.Empty() ? 0 : plan["PLANID"].AsInt();
  if (!lastYear || id == 0) return id;
  Query year;
  year.SetSql("select max(ROK) ROK from PHD_ROCNI where PLANID = :PLAN and TYP = 'z'");
  year.Params["PLAN"].Value = id;
  // max() over no rows still returns one row, with a null, hence the test for null and not for an
  // empty result. If this query fails, the plan's number is still returned.
  if (ExecQuery(year, { .Caption = "Nepodařilo se zjistit rok nejnovějšího ročního hodnocení" }) &&
      !year["ROK"].IsNull())
    *lastYear = year["ROK"].Text();
  return id;
}

QString DescribeDoctoralPlanState(const QString& state) {
  static const std::map<QString, QString> words = { { "OK", "schváleno" },
                                                    { "ST", "zodpovídá student/ka" },
                                                    { "SK", "zodpovídá školitel/ka" },
                                                    { "OR", "zodpovídá oborová rada" } };
  const auto found = words.find(state);
  return found == words.end() ? QString() : found->second;
}

// A code outside the table comes back in lower case, so "P" is shown as "p".
QString DescribeDoctoralEvaluation(const QString& code) {
  static const std::map<QString, QString> words = { { "X", "nehodnoceno" }, { "1", "A" }, { "2", "B" }, { "3", "C" } };
  const auto found = words.find(code);
  return found == words.end() ? code.toLower() : found->second;
}

static void ShowWithHint(TLabel& label, const QString& text, const QString& hint) {
  label.SetText(text);
  label.SetHint(hint);
}

void ShowDoctoralPlanState() {
  TFStudent& f = *FStudent;
  const bool doctoral = f.QStud1.Active() && !f.QStud1.Empty() && f.QStud1["SDRUH"].Text().startsWith('D');
  for (TLabel* label : { &f.LPhDStavISP, &f.LPhDStavRH, &f.LPhdRokRH, &f.LPhdCisloRH, &f.LPhdVyslRH })
    label->SetVisible(doctoral);
  // The values are emptied before any return, otherwise those of the previous study would stay
  // after a failed query.
  for (TLabel* label : { &f.DPhDStavISP, &f.DPhDStavRH, &f.DPhdRokRH, &f.DPhdCisloRH, &f.DPhdVyslRH }) {
    label->SetVisible(doctoral);
    label->SetText("");
    label->Hint.clear();
  }
  if (!doctoral) return;
  // One statement, because the state is shown for every study that the user passes. The latest evaluations come first;
  // a yearly one, without a month, is later than those of the months.
  Query rows;
  // The ninth column is compared as text: '202399', a yearly evaluation of 2023, precedes
  // '202310', and that precedes '202299'. The plan comes before all of them, since '0' sorts
  // before '1'.
  rows.SetSql(
      R"(
        select '0' EVALUATION, STAV, null ROK, null CISLORH, null HODN, null TYP, null KOHO, null AKTUALIZACE,
               null LATEST
          from PHD_PLAN
         where SIDENT = :STUDY and PLATNY = 'T'
         union all
        select '1', STAV, ROK, CISLORH, HODN, TYP, KOHO, AKTUALIZACE, ROK || nvl(CISLORH, '99')
          from PHD_ROCNI
         where SIDENT = :STUDY
         order by 1, 9 desc)");
  rows.Params["STUDY"].Value = f.QStud1["SIDENT"].AsInt();
  if (!ExecQuery(rows)) return;
  bool evaluated = false, approved = false;
  for (; !rows.Eof(); rows.Next()) {
    const QString state = rows["STAV"].Text(), type = rows["TYP"].Text(),
                  year = FormatAcademicYear(rows["ROK"].Text(), 2), month = rows["CISLORH"].Text();
    if (!rows["EVALUATION"].AsInt()) {
      ShowWithHint(f.DPhDStavISP, state, DescribeDoctoralPlanState(state));
      continue;
    }
    // std::exchange lets only the first row of type "z" through, which is the latest. If 2023 is
    // in state ST and 2022 in OK, this label shows ST with 2023, while the labels below take their
    // values from 2022.
    if (type == "z" && !std::exchange(evaluated, true))
      ShowWithHint(f.DPhDStavRH, state, DescribeDoctoralPlanState(state) + " (" + year + ")");
    if (state != "OK") continue;
    if (type == "z" && !std::exchange(approved, true)) f.DPhdCisloRH.SetText(month);
    // The year needs an approved evaluation without a month, so it may come from an older row than
    // the number above.
    if (type == "z" && month.isEmpty() && f.DPhdRokRH.Text().isEmpty()) f.DPhdRokRH.SetText(year);
    if (type == "0" && rows["KOHO"].Text() == "2" && rows["AKTUALIZACE"].IsNull() && f.DPhdVyslRH.Text().isEmpty())
      f.DPhdVyslRH.SetText(DescribeDoctoralEvaluation(rows["HODN"].Text()));
  }
}
