#include "domain/bulk_fill/bulk_fill_row_checks.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/stored_result.h"
#include "domain/bulk_fill/common_value_dialog.h"
#include "domain/bulk_fill/filled_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_letters.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/dispatcher/admission_conditions.h"
#include "domain/requests/request_rules.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/letter_texts.h"
#include "domain/rules/study_field_rules.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

namespace {

// ---- checks

class CellCheck {
 public:
  CellCheck(FilledRecords& records, const FillItem& item)
      : records_(records), item_(item), cell_(records.Table[item.Column]) {}
  bool Run();  // false: the type is unknown

 private:
  QString Of(const char* stem) const { return records_.Key(stem).Text(); }
  bool InRegister() const { return IsOneOf(Of("DRUH").left(1), "BDMN"); }
  void Require(bool holds, const QString& fault) const;
  QString Put(const QString& text);
  QString InCapitals() { return Put(cell_.Text().trimmed().toUpper()); }
  void CutToDay();
  void ConfirmYear();
  void CheckInternsDate();
  void CheckCode(const QString& table, bool required);
  void CheckFlag();
  void CheckUntypedFlag();
  void CheckRecognisedEducation();
  void CheckPlan();
  void CheckYear();
  void CheckSpecialisation();
  void CheckNumber();
  void CheckPoints();
  void RequireToBeDecided(Dataset& application);
  void CheckEmptied();
  void CheckApplication();

  FilledRecords& records_;
  const FillItem& item_;
  Field& cell_;
};

void CellCheck::Require(bool holds, const QString& fault) const {
  if (!holds) throw Error(fault.startsWith(" - ") ? item_.Heading + fault : fault);
}

QString CellCheck::Put(const QString& text) {
  if (text != cell_.Text()) cell_.Set(text);
  return text;
}

void CellCheck::CutToDay() {
  if (!cell_.IsNull() && cell_.AsDate().time() != QTime(0, 0)) cell_.Set(cell_.AsDay());
}

// A day typed without its year is that of this one: in January a day of December would be to come, and in autumn one of
// the coming spring long over. For a common value the user has been told the year. Sheets on which students have
// enrolled for the next year in June are typed in August.
void CellCheck::ConfirmYear() {
  static const QStringList coming{ "SDOSTAV", "SDNSTAV", "SDOISP", "UDSTAV",        "UDOSTAV",    "UPDAT1",    "UPDAT2",
                                   "UUDAT1",  "UUDAT2",  "UDAT5",  "UDDO_PODKLADY", "ASPLATNOST", "DKODLOZENO" };
  if (CommonValueRunning || !cell_.Changed()) return;
  const QDate day = cell_.AsDay();
  const bool fits =
      coming.contains(item_.Column)
          ? AcceptsDeadline(item_.Heading, day)
          : !IsFarAhead(day) ||
                AskYesNo(item_.Heading + ": zadali jste budoucí datum " + DateToText(day) + ". Je to v pořádku", true);
  if (!fits) throw Abort();
}

void CellCheck::CheckInternsDate() {
  Require(records_.OfStudies && Of("FINANCE") == "11" && !Of("STAV").isEmpty(),
          "Lze hromadně nastavovat jen u přijíždějících stážistů s vyplněným aktuálním stud. stavem");
  CutToDay();
  Require(cell_.IsNull() || cell_.AsDate() > records_.Key("DSTAV").AsDate(),
          "Vyplněné datum musí být větší než datum aktuálního studijního stavu");
}

// A committee that has been dissolved may stay, but is not given anew. An application takes the codes of its faculty;
// of a study its own rules say that.
void CellCheck::CheckCode(const QString& table, bool required) {
  const QString code = InCapitals();
  const bool ofApplication = records_.Kind == FillKind::Agenda && !records_.OfStudies && cell_.Changed();
  const bool committee = table == "KOMISE" || table == "KOMUCHA";
  Require(CodeExists({ .Table = !committee                ? table
                                : code == cell_.OldText() ? "KOMISE"
                                                          : "KOMUCHA",
                       .Code = code,
                       .Faculty = ofApplication ? Of("FAK") : QString(),
                       .Required = required,
                       .ReportErrors = true }),
          " - nesprávná hodnota");
  Require(committee || !cell_.Changed() || ValidityOfEntry(table, code) != '2', " - neplatná položka číselníku");
}

void CellCheck::CheckFlag() {
  const QString flag = InCapitals();
  Require(flag == "A" || flag == "N", " - nesprávná hodnota. Vyplňte A nebo N");
  if (item_.Type == 'J') CheckRecognisedEducation();
  Require(item_.Type != 'K' || flag == "N" || !InRegister(), " - \"A\" lze vyplnit jen u nematričních studentů");
}

// The catalogue takes these for any text, but lists and letters look for the capital.
void CellCheck::CheckUntypedFlag() {
  static const QStringList flags{ "SDIPLNE", "STERMOK", "PREDANOPRAVNIKUM", "PZPROMINUTI", "PZSNIZENI" };
  if (!flags.contains(item_.Column) || !cell_.Changed()) return;
  const QString flag = InCapitals();
  Require(flag.isEmpty() || flag == "A" || flag == "N", " - nesprávná hodnota. Vyplňte A nebo N");
}

void CellCheck::CheckRecognisedEducation() {
  Require(!InRegister() || !GetFacultyParams(Of("FAK")).uchVzdelaniDlePriloh,
          " - nelze změnit, nastavuje se schválením přílohy");
  const ForeignDocument document = GetForeignDocumentState(Of("IDENT").toInt());
  Require(document.Kind == 0 || cell_.AsLetter() == document.Recognised,
          " - nelze změnit, uchazeč žádá o posouzení vzdělání");
}

void CellCheck::CheckPlan() {
  CheckCode("PLANY", true);
  const bool credits =
      Value("select SKREDITNI from STUDIUM where SIDENT = :ID", { { "ID", Of("IDENT").toInt() } }) == "A";
  Require(CheckCreditPlan(cell_.Text(), credits, Of("DRUH").left(1), false),
          credits ? "Student kreditního studia" : "Student nekreditního studia");
  if (!CommonValueRunning && cell_.Changed() && IsJudgedByPlan(records_.Table) &&
      !AskYesNo("Splnil 2 je vyhodnocené podle původního plánu, proto se vymaže.\r\nOpravdu chcete plán změnit", true))
    throw Abort();
}

void CellCheck::CheckYear() {
  if (Put(cell_.Text().trimmed()).isEmpty()) return;
  bool number = false;
  const int year = cell_.Text().toInt(&number);
  Require(number, "Nesprávně vyplněné číslo (rok)");
  Require(year >= 0, "Nesprávný rok");
  Put(QString::number(year + (year <= 30 ? 2000 : year <= 99 ? 1900 : 0)));
}

void CellCheck::CheckSpecialisation() {
  if (records_.OfStudies && Of("STAV").isEmpty()) Put({});
  Require(CodeExists({ .Table = "SPEC",
                       .Code = InCapitals(),
                       .Faculty = Of("FAK"),
                       .Condition = BuildSpecializationCondition(Of("DRUH").left(1), Of("OBOR")),
                       .ReportErrors = true }),
          "Vyplněné zaměření nepřísluší k oboru");
}

// Also for columns that the database keeps as text.
void CellCheck::CheckNumber() {
  const QString text = cell_.Text().trimmed().replace(',', '.');
  if (text.isEmpty()) return void(Put({}));
  bool valid = false;
  const double number = item_.Type == 'I' ? text.toInt(&valid) : text.toDouble(&valid);
  Require(valid && std::isfinite(number), "Nesprávně vyplněné číslo");
  Require(item_.Type != 'p' || int(number) == 0 || number > 99, "Průměr smí být 0 nebo větší než 99");
  if (item_.Type == 'p' && int(number) == 0 && cell_.Changed()) return void(Put({}));  // the record would refuse it
  Require(item_.Type != 'p' || number <= 500 || !cell_.Changed(), "Průměr smí být nejvýše 500");
  if (!cell_.Changed()) return;
  const double unit = item_.Type == 'f' ? 1e3 : 1e4;
  Put(item_.Type == 'I' ? text : QString::number(std::round(number * unit) / unit, 'g', 15));
}

void CellCheck::CheckPoints() {
  static const QRegularExpression exam("^UZK([1-8])$");
  const int part = exam.match(item_.Column).captured(1).toInt();
  if (part == 0 || !cell_.Changed() || cell_.IsNull()) return;
  QueryRows application = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", Of("IDENT").toInt() } });
  const QString why = application.Empty() ? QString() : WhyTooManyPoints(application, part, cell_.AsNumber());
  if (why.isEmpty()) return;
  Require(!CommonValueRunning, " - " + why);
  if (!AskYesNo(item_.Heading + ": " + why + ". Je to v pořádku", true)) throw Abort();
}

// By the day of a decision whoever has no result is one who did not come. In a list that is dated as a whole there are
// also those whose examination is still ahead.
void CellCheck::RequireToBeDecided(Dataset& application) {
  if (cell_.IsNull() || application["UVPR"].Text() != "90" || application["UZASTAVENEPRIJRIZ"].AsFlag()) return;
  const QScopedValueRollback params(AdmissionParams);  // of the application in the window
  QueryRows letter = Rows("select * from NUCHA where UIDENT = :ID", { { "ID", application["UIDENT"].Value() } });
  if (letter.Empty()) return;
  if (AwaitsItsPoints(application)) {  // the result follows them with this day
    LoadParamsOfApplication(application);
    if (EvaluateAdmission(InputsOf(application), AdmissionParams).Result != "90") return;
    letter["UVPRPREPOCITAT"].Set("N");
  }
  const QString why = WhyUntrue({ .Code = "ROZH", .Application = letter });
  Require(why.isEmpty(), " - nelze hromadně vyplnit, " + why);
}

// As in the windows of the single records. A fee without its state or due date would leave the lists and reminders.
void CellCheck::CheckEmptied() {
  static const QStringList required{ "UREF", "UDPRIHL", "STAV", "ASPLATNOST", "DPODATELNA" };
  Require(!cell_.Changed() || !cell_.IsNull() || !required.contains(item_.Column),
          StdMessage(10) + ": " + item_.Heading);
}

// What the save of the single application refuses, too.
void CellCheck::CheckApplication() {
  const QString& column = item_.Column;
  if (records_.Kind != FillKind::Agenda || records_.OfStudies || !cell_.Changed()) return;
  static const QStringList published{ "N", "1", "B", "V", "A", "I" };
  Require(column != "UVYSLVEREJNY" || published.contains(InCapitals()),
          " - nesprávná hodnota. Vyplňte N (nic), 1 (jen 1. kolo), B (body), V (výsledky), A (vše) nebo I (vše ihned)");
  // The last term is that of the enrolment.
  const bool ofExam = CommonValueRunning && QStringList{ "UPDAT1", "UPDAT2", "UUDAT1", "UUDAT2" }.contains(column);
  if (!ofExam && !QStringList{ "UVPR", "UDROZH", "UZAPIS", "UPLATBA" }.contains(column)) return;
  QueryRows application = Rows(R"(
    select a.*, (select max(ID) from POPLATKY where PIDENT = UIDENT and TYP in ('UPRIZ', 'UPRIZP') and STAV = 'S') DLUH,
           (select max(ID) from POPLATKY where PIDENT = UIDENT and TYP in ('UPRIZ', 'UPRIZP') and STAV = 'F') UHRADA
      from PRIHLASKA a where UIDENT = :ID)",
                               { { "ID", Of("IDENT").toInt() } });
  if (application.Empty()) return;
  const QDateTime present = ofExam ? application[column].AsDate() : QDateTime();
  if (column == "UVPR" || column == "UDROZH" || (present.isValid() && present < Clock())) {
    const QString why = WhyResultStands(application);
    Require(why.isEmpty(), " - nelze změnit, " + why);
  }
  if (column == "UDROZH" && CommonValueRunning) RequireToBeDecided(application);
  Require(column != "UVPR" || !IsResultOfCourses(cell_.Text()) || !InRegister(),
          " - nelze použít u uchazečů o matriční studium");
  Require(column != "UZAPIS" || !IsOneOf(cell_.Text(), "BPV") || application["UPRIJAT"].AsFlag(),
          " - zapsat lze jen přijatého uchazeče");
  // He would begin to study with all others. Who has come after all is entered alone.
  const bool declines = application["UZAPIS"].IsNull() && StaysAway(application);
  Require(column != "UZAPIS" || !IsOneOf(cell_.Text(), "BPV") || !CommonValueRunning || !declines,
          " - uchazeč nemá o zápis zájem. Pokud přesto přišel, zadejte to jen u něj");
  const QDate term = application["UDAT5"].AsDay();
  Require(column != "UZAPIS" || cell_.Text() != "N" || !CommonValueRunning || !application["UPRIJAT"].AsFlag() ||
              declines || !term.isValid() || term <= Clock().date(),
          " - uchazeč má termín zápisu až " + DateToText(term) + ". Pokud nepřijde, zadejte to jen u něj");
  Require(column != "UPLATBA" || !IsAdmissionFeePaid(cell_.Text()) || application["DLUH"].IsNull(),
          " - uchazeč má neuhrazený poplatek za přijímací řízení");
  Require(column != "UPLATBA" || cell_.Text() != "N" || application["UHRADA"].IsNull(),
          " - uchazeč má uhrazený poplatek za přijímací řízení");
  Require(column != "UPLATBA" || !IsAdmissionFeePaid(cell_.Text()) || !application["UZASTAVENEPRIJRIZ"].AsFlag() ||
              application["UDUVODZASTAVENI"].Text() != "P",
          " - přijímací řízení je zastavené pro nezaplacený poplatek");
}

bool CellCheck::Run() {
  CheckEmptied();
  CheckApplication();
  const auto is = [this](const char* types) { return IsOneOf(item_.Type, types); };
  if (is("A")) CheckUntypedFlag();
  if (is("D")) CutToDay();
  if (is("CDE")) ConfirmYear();
  if (is("E")) CheckInternsDate();
  if (is("FGMN")) CheckCode(item_.CodeList, is("GM"));
  if (is("Ifip")) CheckNumber();
  if (is("f")) CheckPoints();
  if (is("JKL")) CheckFlag();
  if (is("P")) CheckPlan();
  if (is("R")) CheckYear();
  if (is("S")) CheckSpecialisation();
  if (is("U")) InCapitals();
  return is("ABCDEFGHIJKLMNPQRSUZfip");
}

// ---- storing

struct StoredTable {
  QString Name, Key, Who, When;
  QVariant Id;
};

StoredTable MainTableOf(FilledRecords& records) {
  if (records.Kind == FillKind::Fees) return { "POPLATKY", "ID", "DKDO", "DDT", records.Table["ID"].Value() };
  if (records.Kind == FillKind::ReviewRequests)
    return { "POPREZKUM", "ID", "KDO", "DT", records.Table["PRPID"].Value() };
  if (records.OfStudies) return { "STUDIUM", "SIDENT", "SKDO", "SDT", records.Key("IDENT").Value() };
  return { "PRIHLASKA", "UIDENT", "UKDO", "UDT", records.Key("IDENT").Value() };
}

void Update(const StoredTable& table, QVariantMap values, const QString& failure) {
  if (values.isEmpty()) return;
  values[table.Who] = CurrentLogin;
  QString sql = "update " + table.Name + " set " + table.When + " = sysdate";
  for (const QString& column : values.keys()) sql += ", " + column + " = :" + column;
  values["ROWKEY"] = table.Id;
  if (Change(sql + " where " + table.Key + " = :ROWKEY", values, failure) == 0)
    throw Error(failure + "\r\nZáznam mezitím někdo smazal.");
}

// The list stays open for hours: a value entered elsewhere meanwhile is not in it, and must not go unseen.
void RefuseNewerValue(const StoredTable& table, const QString& column, const QString& heading, const Field& cell) {
  QueryRows stored = Rows("select " + column + " from " + table.Name + " where " + table.Key + " = :ROWKEY for update",
                          { { "ROWKEY", table.Id } });
  if (stored.Empty()) return;  // the update tells it
  const QString now = stored[column].Text();
  if (now == cell.OldText() || now == cell.Text()) return;
  throw Error(heading + " - hodnota se mezitím změnila, " +
              (now.isEmpty() ? "nyní není vyplněna" : "nyní je \"" + now + '"') +
              ". Vraťte svou změnu (F12) a otevřete okno znovu.");
}

// The day since when an item of a person holds, in a column of its own; its history keeps the former value and day. The
// values are read anew: a colleague, or the row of the person's other study, may have changed them meanwhile.
void KeepPersonHistory(FilledRecords& records, const FillItem& item, QVariantMap& person) {
  static const QHash<QString, QString> tracked = { { "OOBC", "S" }, { "OOBCQ", "Q" }, { "OTRVCR", "T" } };
  const QString column = "O" + item.Column.mid(1), since = "OD" + column.mid(1);
  if (!tracked.contains(column)) return;
  const QVariant id = records.Key("OIDENT").Value();
  QueryRows stored = Rows("select " + column + ", " + since + " from OSOBA where OIDENT = :ID", { { "ID", id } });
  const QString former = stored[column].Text();
  if (former.isEmpty() || former == records.Table[item.Column].Text()) return;
  const QDate today = Clock().date(), began = stored[since].AsDay();
  if (began > today)
    throw Error(item.Heading + " - nahrazovaná hodnota platí až od " + DateToText(began) +
                ", opravte ji v osobních údajích.");
  person[since] = today;
  if (UsesPersonRegistry) return;  // it keeps this history itself
  QStringList errors;
  const bool corrected = began == today;  // two values cannot hold since one day
  const HistoryRow row{ .Table = 'O',
                        .Id = id.toInt(),
                        .Type = corrected ? "N" : "M",
                        .Subtype = tracked[column],
                        .Since = began,
                        .Info = former,
                        .Errors = &errors };
  if (InsertHistoryRow(row) < 0) throw Error("Nepodařil se zápis do databáze (z).\r\n" + errors.join("\r\n"));
  CurrentFilters[tbHIST].Zmeneno = true;
}

bool IsSharedByApplications(const QString& column) {
  static const QRegularExpression always("^(UVZDELANI|UZK[1-8])$"), tests("^UREZC[1-4]$"),
      organisation("^U([PU](BUD|MIS|DAT)[12]|(BUD|MIS|DAT)5|(KOMISE|POZNDIST|NT)[1-5]|BODY[1-4])$");
  return column.contains(always) || (ExamPartsAreCoded && column.contains(organisation)) ||
         (SameCode(Settings().FacultyCodeE, CurrentFaculty) && column.contains(tests));
}

// The total and the result follow once all rows are filled in. Until then the application says that it waits, also when
// the program ends before or a statement fails; and a decided one tells by it that its points have changed.
bool FeedsResult(const QString& column) {
  static const QRegularExpression inputs("^U(VPR|ZK[1-8](UZN)?|REZC[1-4]|BODY[12]|PRS[1-6]|PRAXE|DOD|REZTXT1|UREZ3)$");
  return column.contains(inputs);
}

// What the web shows and allows, and the days of letters, leave every result as it is.
bool IsApartFromResult(const QString& column) {
  static const QStringList apart{ "UVYSLVEREJNY", "UTERMINVEREJNY", "UZAMEKUCHAK", "UDDO_PODKLADY", "UDPOSTA" };
  return apart.contains(column);
}

void NoteFilledApplication(FilledRecords& records, QStringList changed, bool personChanged) {
  const QString result = changed.contains("UVPR") ? records.Table["UVPR"].Text() : QString();
  const bool staysAway = changed.contains("UZAPIS") && records.Table["UZAPIS"].Text() == "N";
  std::optional<bool> published;
  if (changed.contains("UVYSLVEREJNY")) {
    const Field& cell = records.Table["UVYSLVEREJNY"];
    if (ShowsResult(cell.Text()) != ShowsResult(cell.OldText())) published = ShowsResult(cell.Text());
  }
  const bool recomputed = personChanged || !std::ranges::all_of(changed, IsApartFromResult);
  changed.removeIf(std::not_fn(IsSharedByApplications));
  const int key = records.Key("IDENT").AsInt();
  records.Unshared[key] = { .Application = key,
                            .Person = records.Key("OIDENT").AsInt(),
                            .Faculty = records.Key("FAK").Text(),
                            .SharedColumns = changed,
                            .Result = result,
                            .StaysAway = staysAway,
                            .Published = published,
                            .Recomputed = recomputed,
                            .PersonChanged = personChanged };
}

}  // namespace

QStringList CheckFilledRow(FilledRecords& records) {
  QStringList unknown;
  for (const FillItem& item : records.Items) {
    if (item.Editable && !CellCheck(records, item).Run())
      unknown << "Neumím zkontrolovat: " + item.Column + " / " + item.Type;
  }
  return unknown;
}

// Changes a study as its edit does. What followed is shown in the row, so that it is not taken for a colleague's
// change.
static void StoreStudy(FilledRecords& records, const QVariantMap& values) {
  const QVariantMap changed = FillingOfStudies(records.Key("IDENT").AsInt(), values);
  for (const auto& [column, value] : changed.asKeyValueRange()) {
    if (records.Table.FindField(column) && !values.contains(column)) records.Table[column].Set(value);
  }
}

// The state and the due date of a fee belong to its payments and instalments. Among those that are called off together
// some may have been paid already, and nobody would return the money.
static void StoreFee(const StoredTable& fees, const QVariantMap& values, const QString& failure) {
  const int id = fees.Id.toInt();
  QueryRows before = LockedFee(id);
  if (const Money paid = PaidOf(before);
      CommonValueRunning && IsOneOf(values.value("STAV").toString(), "NX") && paid > 0)
    throw Error("Stav - na poplatek je uhrazeno " + MoneyText(paid) + ". Má-li se přesto zrušit, zadejte to jen u něj");
  Update(fees, values, failure);
  if (values.contains("STAV") || values.contains("ASPLATNOST"))
    FollowFilledFee(id, before["STAV"].Text(), TermsOf(before));
}

static void StoreReview(const StoredTable& reviews, const QVariantMap& values, const QString& failure) {
  Update(reviews, values, failure);
  if (!values.contains("DPODATELNA") && !values.contains("DDORUCENI")) return;
  QueryRows review =
      Rows("select POPID, DPODATELNA, DDORUCENI from POPREZKUM where ID = :ID", { { "ID", reviews.Id } });
  PutOffLegalForce(review["POPID"].AsInt(), review["DPODATELNA"].AsDay(), review["DDORUCENI"].AsDay());
}

void StoreFilledRow(FilledRecords& records) {
  const StoredTable main = MainTableOf(records),
                    persons{ PersonTablePrefix + "OSOBA", "OIDENT", "OKDO", "ODT", records.Key("OIDENT").Value() };
  QVariantMap own, person;
  DbTransaction together;
  if (const QString why = WhyOutOfReach(records.Key("IDENT").Value()); !why.isEmpty()) throw Error(why);
  if (!records.OfStudies) RequireOpenFile(records.Key("IDENT").AsInt());
  for (const FillItem& item : records.Items) {
    const Field& cell = records.Table[item.Column];
    if (!item.Editable || cell.Text() == cell.OldText()) continue;
    const QString column = item.OfPerson ? "O" + item.Column.mid(1) : item.Column;
    RefuseNewerValue(item.OfPerson ? persons : main, column, item.Heading, cell);
    (item.OfPerson ? person[column] : own[column]) = cell.Value();
    if (item.OfPerson && records.OfStudies) KeepPersonHistory(records, item, person);
  }
  if (!person.isEmpty() && !PersonTablePrefix.isEmpty()) person["OSTAVREPLIKACE"] = "X";
  const QString failure = "Nepodařil se zápis do databáze (z).";
  if (records.Kind == FillKind::Agenda && !records.OfStudies && std::ranges::any_of(own.keys(), FeedsResult))
    own["UVPRPREPOCITAT"] = "A";
  if (records.Kind == FillKind::Agenda && records.OfStudies && !own.isEmpty())
    StoreStudy(records, own);
  else if (records.Kind == FillKind::Fees)
    StoreFee(main, own, failure);
  else if (records.Kind == FillKind::ReviewRequests)
    StoreReview(main, own, failure);
  else
    Update(main, own, failure);
  Update(persons, person, "Nepodařil se zápis do databáze (o).");
  together.Commit();
  if (own.isEmpty() && person.isEmpty()) return;
  // The main window reads its own list again in any case, and keeps a quick selection.
  if (records.Kind != FillKind::Agenda) CurrentFilters.at(size_t(TemplateTable(records.Kind))).Zmeneno = true;
  if (!records.OfStudies) NoteFilledApplication(records, own.keys(), !person.isEmpty());
}

// The points may say another result than the one that was filled in. Returns whose that is, and shows it in the row.
static QString OtherResult(FilledRecords& records, const FilledApplication& filled) {
  if (filled.Result.isEmpty() || filled.Result == "90") return {};
  const QString stored =
      Value("select UVPR from PRIHLASKA where UIDENT = :ID", { { "ID", filled.Application } }).toString();
  Dataset& rows = records.Table;
  if (stored == filled.Result || !rows.Locate({ "UIDENT" }, { QString::number(filled.Application) })) return {};
  const QScopedValueRollback before(rows.BeforePost, Hook()), after(rows.AfterPost, Hook());
  rows["UVPR"].Set(stored);
  rows.Post();
  return records.Key("PRIJMENI").Text() + " " + records.Key("JMENO").Text() +
         QString(" (%1): %2 - %3").arg(QString::number(filled.Application), stored, GetCodeName("VPR", stored));
}

// Some were transferred before it turned out that they would not come, and would study on. Others need not come at all,
// as they have asked to enrol from a distance.
static void NameSomeWhoStayAway(const QSet<int>& applications) {
  QStringList students, distant;
  for (Dataset& row : Rows(R"(
         select UIDENT, UPRIJMENI || ' ' || UJMENO JMENO, SIDENT, case when )" +
                           IsDistanceEnrolmentOpen("NUCHA.UIDENT") + R"( then 'A' end DISTANCNE
           from NUCHA left join STUDIUM on SIDENT = USIDENT and nvl(SSTAV, SNSTAV) not in ('A', 'Z')
          where UZAPIS = 'N' order by UPRIJMENI, UJMENO, UIDENT)")) {
    if (!applications.contains(row["UIDENT"].AsInt())) continue;
    if (!row["SIDENT"].IsNull()) students << row["JMENO"].Text() + " (ID studia " + row["SIDENT"].Text() + ")";
    if (row["DISTANCNE"].AsFlag()) distant << row["JMENO"].Text() + " (" + row["UIDENT"].Text() + ")";
  }
  const auto tell = [](const QString& who, const QStringList& names) {
    if (!names.isEmpty()) ShowMsg(who + ":\r\n\r\n" + names.join("\r\n"), { .AsMemo = true });
  };
  tell("Nezapsaní, kteří už byli převedeni do studia, kde se tím nic nemění. Dejte o nich vědět studijnímu oddělení",
       students);
  tell("Nezapsaní, kteří požádali o distanční zápis do studia, takže se dostavit nemuseli. Zkontrolujte je", distant);
}

void ShareFilledApplications(FilledRecords& records) {
  QStringList others;
  QSet<int> stayAway;
  std::optional<bool> movesTerms;
  const Dataset::Hold hold(records.Table);
  const auto back = qScopeGuard([&records, row = records.Table.Row()] { records.Table.GoTo(row); });
  for (const auto& [key, change] : std::exchange(records.Unshared, {})) {
    Attempt([&, &filled = change] { FillingOfApplications.ShareAndRecompute(filled, movesTerms); });
    Attempt([&, &filled = change] { others << OtherResult(records, filled); });
    if (change.StaysAway) stayAway << key;
  }
  others.removeAll(QString());
  if (!others.isEmpty()) {
    ShowMsg("Výsledek přijímacího řízení neodpovídá bodům a parametrům oboru. Uložen byl výsledek:\r\n\r\n" +
                others.join("\r\n"),
            { .AsMemo = true });
  }
  if (!stayAway.isEmpty()) Attempt([&] { NameSomeWhoStayAway(stayAway); });
}
