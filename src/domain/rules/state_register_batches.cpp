/*
 * Two batches over the fields of study, and three small translations of codes for exports.
 * RecalcSimsProgrammesBatch selects the distinct combinations of field and year, lets IsRight
 * derive and check the codes of each one, and gathers the complaints in one list that is shown at
 * the end; it has no update of its own. FillSecondFacultyBatch goes through its fields twice:
 * first it counts what would change and asks, then it updates STUDIUM with the values remembered
 * from the first pass. Both work behind the shared progress window.
 */
#include "domain/rules/state_register_batches.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/checks/error_lines_window.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/state_register_codes.h"
#include "domain/validation/study_record_checks.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

static const QString asterisks(76, '*');

// ---- codes of the register

static Where RecordsToCheck(const RegisterCheck& check) {
  // The letter of the kind is also the prefix of the columns. The statement is written with # in
  // its place and gets the letter at the very end, so #FID becomes SFID for studies and UFID for
  // applications.
  const QString k = check.Kind;
  // The outer brackets keep the "or" together when further conditions are added with "and".
  Where records{ QString("(#DRUH in ('B', 'M', 'N', 'D') or #DRUH = 'R')") };
  if (!AtUniversity()) AddCondition(records, { "#SKR > '1998'" });
  if (!WorksForWholeInstallation()) AddCondition(records, { "#FAK = :FAK", { { "FAK", CurrentFaculty } } });
  if (!check.Condition.Text.isEmpty())
    AddCondition(records, { "#FID " + check.Condition.Text, check.Condition.Values });
  // The year has no common name in the two tables, so it is written out in full and not with #.
  const QString year = k == "S" ? "SROKP" : "USKR";
  // Distinct also covers the four stored codes: a field and year whose records hold different
  // codes give several rows, and each of them is checked.
  records.Text = "select distinct #FID FID, " + year +
                 " SKR, #STUPR STUPR, #STUPR2 STUPR2, #NOBOR1 NOBOR1, #NOBOR2 NOBOR2 from " +
                 TableNames[k == "S" ? tbSTUD : tbNUCHA] + " where " + records.Text + " order by #FID, " + year;
  // Has to come after the last condition was added. It also reaches into the text of
  // check.Condition, so a # there becomes the prefix, too.
  records.Text.replace("#", k);
  return records;
}

namespace {
// One row of the check. IsRight fills Codes, and IsStoppedByFinancing relies on that; the other
// data are looked up by Fid when they are needed.
struct CheckedRecord {
  QString Fid = {};
  int Year = 0;
  SimsCodes Codes = {};
  QString Of(const char* column) const { return GetCodeListColumn("FDOP", Fid, column); }
};
}  // namespace

// Studies with financing "12" that would have to be put into a programme which does not allow it.
static bool IsStoppedByFinancing(const CheckedRecord& record, QStringList& errors) {
  // Where the derived programme allows the financing, no study has to be counted.
  if (AllowsFinancing12(record.Year, record.Of("DRUH").left(1), record.Codes.Programme)) return false;
  Where studies{ "SFID = :FID and SROKP = :ROK and SFINANCE = '12'",
                 { { "FID", record.Fid }, { "ROK", record.Year } } };
  QStringList differs;
  // Adds one comparison for each code and binds the derived value under the name of its column.
  // Nvl turns an empty code into '-' on both sides: two empty codes are equal, while an empty and
  // a filled one differ. A plain <> with null would never be true and would hide such studies.
  for (const auto& [column, code] : { std::pair("SSTUPR", record.Codes.Programme),
                                      { "SSTUPR2", record.Codes.Programme2 },
                                      { "SNOBOR1", record.Codes.Field1 },
                                      { "SNOBOR2", record.Codes.Field2 } }) {
    differs << QString("Nvl(%1, '-') <> Nvl(:%1, '-')").arg(column);
    studies.Values[column] = code;
  }
  studies.Text += " and (" + differs.join(" or ") + ")";
  Query count;
  count.SetSql("select Count(*) POCET from STUDIUM where " + studies.Text);
  count.Bind(studies.Values);
  // A count that fails is taken as a stop, so the batch cannot end as if everything were right. No
  // line is added for it here.
  if (!ExecQuery(count, { .ShowError = false })) return true;
  if (count["POCET"].AsInt() == 0) return false;
  const auto quoted = [](const QString& text) { return "\"" + text + "\""; };
  errors << ""
         << "U záznamů :     Fakulta = " + quoted(record.Of("FAKULTA"))
         << "            Druh studia = " + quoted(record.Of("DRUH"))
         << "           Forma studia = " + quoted(record.Of("FST"))
         << "                   Obor = " + quoted(record.Of("OBOR"))
         << "            Rok přijetí = " + quoted(QString::number(record.Year))
         << "Nelze přepočítat studijní program z důvodu výskytu Financování = \"12\""
         << "" << asterisks;
  return true;
}

// Fills record.Codes first, since both the accreditation and the financing are judged by the
// derived codes and not by the stored ones. Codes that could not be derived bring their own error
// text and are not checked for accreditation.
static bool IsRight(const RegisterCheck& check, CheckedRecord& record, QStringList& errors) {
  record.Codes =
      DeriveSimsCodes(record.Fid, record.Year, { .ShowErrors = false, .EmptyFieldFails = check.EmptyFieldFails });
  const SimsCodes& codes = record.Codes;
  QStringList faults;
  if (codes.Ok()) {
    CheckAccreditation({ .Fid = record.Fid,
                         .Programme = codes.Programme,
                         .Programme2 = codes.Programme2,
                         .Field1 = codes.Field1,
                         .Field2 = codes.Field2,
                         .Date = GetServerDateTime().date(),
                         .Purpose = check.Kind == 'U' ? AccreditedFor::Expiry : AccreditedFor::Existence,
                         .Errors = &faults });
  } else {
    faults << codes.Error;
  }
  for (const QString& fault : faults) errors << "" << fault << "" << asterisks;
  // The financing comes last and just for studies: it needs derived codes without faults, and it
  // costs a query for a field that does not allow it.
  return faults.isEmpty() && (check.Kind != 'S' || !IsStoppedByFinancing(record, errors));
}

void RecalcSimsProgrammesBatch(const RegisterCheck& check) {
  const QString suffix = check.Kind == 'S' ? " (STUDENT)" : check.Kind == 'U' ? " (UCHAZEČ)" : "";
  const QString repair = " opravte číselník oborů a spusťte znovu";
  TFPokrok& progress = TFPokrok::The();
  Later([&progress] { progress.BPracuj.Click(); });  // nothing has to be set up first
  if (!progress.WaitForStart("Kontrola st. programu a oboru SIMS" + suffix, "Spusťte výpočet", "Z&kontrolovat")) return;
  progress.LCoDelam.SetText("Čekejte prosím, počítám ...");
  QStringList errors;
  // Stays empty when an error ended the work; this is how the code after the catch knows that
  // there is no result to announce.
  QString closing;
  bool allRight = true;
  try {
    Query records;
    const Where statement = RecordsToCheck(check);
    records.SetSql(statement.Text);
    records.Bind(statement.Values);
    if (IsDebugAccount()) SaveDebugSql(records, "prepocet oboru SIMS 1_kontr", "txt");
    records.Open();
    const WalkEnd end = WalkInProgressWindow(records, { .InTransaction = false }, [&](Dataset& row) {
      CheckedRecord record{ .Fid = row["FID"].Text(), .Year = row["SKR"].AsInt() };
      if (!IsRight(check, record, errors)) allRight = false;
    });
    // Passes a failed walk to the handler below, so that it ends like an error of the select
    // itself.
    if (end.Why == WalkEnd::Failed) throw Error(end.Faults.last());
    // Three ways to end: finished without faults, finished with the advice to repair the code
    // list, or interrupted. After an interruption without faults the advice is just to run it
    // again, as the remaining rows were not checked.
    closing = end.Why == WalkEnd::Finished ? "HOTOVO" + suffix + (allRight ? QString() : " - " + repair)
                                           : "Kontrola přerušena, " + (allRight ? QString(" spusťte znovu") : repair);
  } catch (const Error& error) {
    errors << "Systémová chyba : " + error.Text;
    progress.Close();
  }
  if (!closing.isEmpty()) {
    ShowMsg(closing);
    if (!allRight) errors << closing;
  }
  ShowErrorLines({ .Lines = errors, .Caption = "Kontrola st. programu a oborů SIMS" + suffix });
}

// ---- the second faculty

std::optional<SecondFaculty> ReadSecondFaculty(const QString& fid) {
  // Gives three kinds of answer: none when the query failed or there is no row, an empty Faculty
  // when the field has no second one, otherwise the faculty with its referent in upper case.
  Query field;
  field.SetSql("select FAKULTA2, FDSREF2 from FDOPARAM where FID = :FID");
  field.Params["FID"].Value = fid;
  if (!ExecQuery(field, { .Caption = "Chyba dotazu na fakultu 2 ..." })) return {};
  if (field.Empty()) {
    ShowMsg("Nenalezen záznam v parametrech oborů (FID " + fid + ")");
    return {};
  }
  SecondFaculty second{ .Faculty = field["FAKULTA2"].Text() };
  // Without a second faculty a referent left in FDSREF2 is ignored, so both values go on empty.
  if (second.Faculty.isEmpty()) return second;
  second.Referent = field["FDSREF2"].Text().toUpper();
  // The field's own referent has precedence; that of the faculty is just a substitute.
  if (second.Referent.isEmpty()) second.Referent = GetCodeListColumn("FAK", second.Faculty, "REFERENT").toUpper();
  return second;
}

namespace {
struct SecondFaculties {  // by the field's key
  QHash<QString, SecondFaculty> Fields = {};
  int Empty = 0, Other = 0;  // studies to fill, and those that hold something else than the parameters say
};
}  // namespace

// Studies of a field whose values are not those of the parameters. Null is compared as '0', so
// SFAK2 null against '11' differs. A different referent alone does not count when the parameters
// name a faculty but no referent: the study then keeps the one it has. The brackets are needed
// because more conditions follow with "and".
static const QString kDiffers = R"(SFID = :FID
       and (nvl(SFAK2, '0') <> nvl(:FAK2, '0')
            or nvl(SREF2, '0') <> nvl(:REF2, '0') and (:FAK2 is null or :REF2 is not null)))";
// Filling such a study loses nothing: it has no referent, and its faculty is missing or already
// the right one. With '11' in the parameters, a study with '12' and no referent does not belong
// here, nor does one with a referent but no faculty.
static const QString kIsEmpty = "(:FAK2 is not null and SREF2 is null and nvl(SFAK2, :FAK2) = :FAK2)";

static QVariantMap ValuesOf(const QString& fid, const SecondFaculty& second) {
  return { { "FAK2", second.Faculty }, { "REF2", second.Referent }, { "FID", fid } };
}

static SecondFaculties CompareSecondFaculties(Dataset& fields) {
  SecondFaculties found;
  for (fields.First(); !fields.Eof(); fields.Next()) {
    const QString fid = fields["SFID"].Text();
    const std::optional<SecondFaculty> second = ReadSecondFaculty(fid);
    // A field that could not be read gets no entry, and the update later passes over it for that
    // reason.
    if (!second) continue;
    found.Fields[fid] = *second;
    QueryRows counts = Rows("select count(*) STUDIA, sum(case when " + kIsEmpty +
                                " then 1 else 0 end) PRAZDNE from STUDIUM where " + kDiffers,
                            ValuesOf(fid, *second), "Nepodařilo se zjistit, co se má doplnit");
    found.Empty += counts["PRAZDNE"].AsInt();
    // Those that differ without being empty: of 10 different studies with 7 to fill, 3 hold
    // something else.
    found.Other += counts["STUDIA"].AsInt() - counts["PRAZDNE"].AsInt();
  }
  return found;
}

// What was chosen by hand cannot be got back. None: the user gave up.
static std::optional<bool> AskToOverwrite(const SecondFaculties& found) {
  // Nothing would be lost, so there is no question and just the empty ones are filled.
  if (found.Other == 0) return false;
  const int answer = ShowMessageDlgCz(
      { .Caption = "2. fakulta, 2. referent",
        .Text = QString("Týká se všech studií fakulty, nejen vypsaných.\r\n\r\nStudia bez 2. fakulty nebo referenta: "
                        "%1\r\nStudia, která mají jiné než Parametry oborů: %2\r\n\r\nChcete přepsat i ta druhá ?")
                    .arg(found.Empty)
                    .arg(found.Other),
        .Buttons = { mrYes, mrNo, mrCancel },
        .Default = mrNo });
  return answer == mrCancel ? std::nullopt : std::optional(answer == mrYes);
}

bool FillSecondFacultyBatch() {
  TFPokrok& progress = TFPokrok::The();
  if (!progress.WaitForStart("Doplnění 2. fakulty, 2. referenta podle Parametrů oborů", "Spusťte výpočet", "&Doplnit"))
    return false;
  progress.LCoDelam.SetText("Čekejte prosím, počítám ...");
  // Closes the window when the user gives up or an error leaves the function. It is dismissed
  // before the second pass, which works in that window.
  auto close = qScopeGuard([&progress] { progress.Close(); });
  Query fields;
  fields.SetSql(
      "select distinct SFID from STUD where SFID is not null and (:FAK is null or SFAK = :FAK) order by SFID");
  // With no faculty bound, the first half of the condition holds and the fields of all faculties
  // are taken.
  fields.Params["FAK"].Value = WorksForWholeInstallation() ? QString() : CurrentFaculty;
  fields.Open();
  const SecondFaculties found = CompareSecondFaculties(fields);
  const std::optional<bool> overwrites = AskToOverwrite(found);
  if (!overwrites) return false;
  close.dismiss();

  int changed = 0;
  const auto name = [](Dataset& field) { return "FID " + field["SFID"].Text(); };
  const WalkEnd end = WalkInProgressWindow(fields, { .Name = name }, [&](Dataset& field) {
    const auto second = found.Fields.constFind(field["SFID"].Text());
    if (second == found.Fields.cend()) return;
    // Repeats the conditions of the count, so studies that are already right are not touched and
    // do not add to the number shown. Unless the user agreed to overwrite, kIsEmpty protects what
    // differs.
    changed += Change("update STUDIUM set SFAK2 = :FAK2, SREF2 = :REF2 where " + kDiffers +
                          (*overwrites ? QString() : " and " + kIsEmpty),
                      ValuesOf(second.key(), *second));
  });
  ShowWalkFaults(end);
  const bool done = end.Why == WalkEnd::Finished;
  ShowMsg((done ? "Hotovo" : "Doplňování přerušeno") + QString("\r\nPočet změněných studií: %1").arg(changed));
  // True also after an interruption if something was changed until then.
  return changed > 0;
}

// ---- how exports write codes

QString SimsFacultyCode(const QString& faculty) {
  // One configured faculty is reported under the code of a workplace, the others under their own.
  return SameCode(Settings().OrgFac18, faculty) ? Settings().SimsWorkplaceFac18 : faculty;
}

// Two configured schools are reported under one common code.
QString SimsSchoolCode(const QString& school) {
  return SameCode(Settings().OrgSimsA, school) || SameCode(Settings().OrgSimsB, school) ? Settings().OrgSimsC : school;
}

// Whatever is neither S nor E, an empty form included, becomes P.
QChar SimsStudyFormCode(const QString& form) { return form == "S" ? 'D' : form == "E" ? 'K' : 'P'; }
