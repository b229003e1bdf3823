/*
 * Checks the entries of a study record against code lists, the parameters of fields in FDOPARAM
 * and the history of earlier values. Functions that take a CheckedItem read its control, point the
 * user to it and return whether the entry may stay; others work on plain values and return a text
 * or an answer. FindFieldParams and CheckFieldOfStudy share ReadFieldParams, which only describes
 * the fault and leaves it to them to show it. The two history checks share LatestHistoryDate and
 * IsAfterHistory, so that a new date always follows the recorded ones.
 */
#include "domain/validation/study_record_checks.h"

#include "common/feature_switches.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_field_rules.h"
#include "domain/rules/study_history.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/personal_data_checks.h"
#include "domain/validation/value_checks.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// ---- the parameters of the field

// Condition on FDOPARAM, and the words that tell the user what was looked for.
static Where BuildFieldParamsQuery(const ProgrammeKey& key, QString& details) {
  // An id picks the row alone; field, faculty, kind and form are then ignored and no words are
  // added to details.
  if (!key.Fid.isEmpty()) return { "FID = :FID", { { "FID", key.Fid } } };
  Where rows("OBOR = :OBOR", { { "OBOR", key.Field } });
  const auto add = [&](const char* column, const QString& code, const QString& words) {
    if (code.isEmpty()) return;
    // The column name serves as the name of its parameter too: arg() replaces both marks, giving
    // "FAKULTA = :FAKULTA". An empty code neither narrows the search nor appears in the message.
    AddCondition(rows, { QString("%1 = :%1").arg(column), { { column, code } } });
    details += words;
  };
  add("FAKULTA", key.Faculty, ", fakulta: " + key.Faculty);
  add("DRUH", key.Kind, ", druh studia: " + GetCodeName("DRUH", key.Kind));
  add("FST", key.Form, ", FST: " + GetCodeName("FST", key.Form));
  return rows;
}

// Finds the row of FDOPARAM and completes it from the code lists. With no usable row it returns
// nothing and puts the reason into fault, which callers may show or drop.
static std::optional<FieldParams> ReadFieldParams(const ProgrammeKey& key, UsedFor program, QString& fault) {
  ProgrammeKey study = key;
  // With an id the caller's faculty and field may be empty or different, yet the message, language
  // and town below need them, so they are read from the same row.
  if (!key.Fid.isEmpty()) {
    study.Faculty = GetCodeListColumn("FDOP", key.Fid, "FAKULTA");
    study.Field = GetCodeListColumn("FDOP", key.Fid, "OBOR");
  }
  QString details;
  const Where rows = BuildFieldParamsQuery(study, details);
  Query found;
  found.SetSql("select FID, VYOBEC, FAKULTA2, FDSREF, FDSREF2, MUS, SPLATI, UPLATI from FDOPARAM where " + rows.Text);
  found.Bind(rows.Values);
  const bool known = ExecQuery(found, { .Caption = "Chyba (kontrola parametrů oboru)" }) && !found.Empty();
  // Several rows may match, for instance when the form is not given. The cursor stops at the first
  // one permitted for the application, and the values below are read from that row; Eof means that
  // none is permitted.
  if (known && program != UsedFor::Anything) {
    const char* column = program == UsedFor::Students ? "SPLATI" : "UPLATI";
    while (!found.Eof() && found[column].Text() != "T") found.Next();
  }
  if (!known || found.Eof()) {
    // Tells apart a combination that exists but is not permitted for the application from one that
    // was not found at all.
    const QString reason =
        known ? QString(" pro aplikaci ") + (program == UsedFor::Applicants ? "Uchazeč" : "Student") + " povolena"
              : " známa";
    fault = "Nelze zadat kombinaci\r\nobor: " + study.Field + details + "\r\n(v parametrech oborů není tato kombinace" +
            reason + ").";
    return {};
  }

  const auto text = [&](const char* column) { return found[column].Text(); };
  FieldParams params{ .Fid = text("FID"),
                      .Language = GetCodeListColumn("OBOR", study.Field, "JAZYK").toUpper(),
                      .Town = text("VYOBEC"),
                      .Mus = text("MUS"),
                      .SecondFaculty = text("FAKULTA2"),
                      .Referent = text("FDSREF").toUpper() };
  if (params.Language.isEmpty()) params.Language = "CZE";
  // The town comes from the field, then from the common setting, and only then from the faculty,
  // so the first value that is filled wins.
  if (params.Town.isEmpty()) params.Town = CommonFacultyTown;
  if (params.Town.isEmpty()) params.Town = GetCodeListColumn("FAK", study.Faculty, "OBEC").toUpper();
  // The second referent has a meaning only with a second faculty. The one given in the field's
  // parameters goes before the referent of that faculty.
  if (!params.SecondFaculty.isEmpty()) {
    const QString own = text("FDSREF2");
    params.SecondReferent =
        (own.isEmpty() ? GetCodeListColumn("FAK", params.SecondFaculty, "REFERENT") : own).toUpper();
  }
  if (!params.Mus.isEmpty()) {
    params.DiplomaType = GetCodeListColumn("MUS", params.Mus, "TYPDIPL");
    params.AllFields = GetCodeListColumn("MUS", params.Mus, "OBORVSE") == "T";
  }
  return params;
}

std::optional<FieldParams> FindFieldParams(const ProgrammeKey& key, UsedFor program, TControl* focus) {
  QString fault;
  const std::optional<FieldParams> params = ReadFieldParams(key, program, fault);
  // Without a control the search is silent, which suits callers that only want to know whether the
  // parameters exist.
  if (!params && focus) Refuse({ *focus }, fault);
  return params;
}

bool CheckFieldOfStudy(const CheckedItem& item, const ProgrammeKey& study, UsedFor program) {
  ProgrammeKey key = study;
  key.Field = TrimEntry(item.Control);
  if (key.Field.isEmpty()) return !item.Required || CheckFilled(item.Control, "OBOR", item.ShowErrors);
  // The combination is not checked at all at one installation, and at the other not for fields
  // starting with P.
  if (AtInstallation(Settings().InstallationB) ||
      (AtInstallation(Settings().InstallationD) && key.Field.startsWith('P')))
    return true;
  // The id must go, because BuildFieldParamsQuery would search by it alone and the field just
  // typed would never be tested.
  key.Fid.clear();
  QString fault;
  return ReadFieldParams(key, program, fault) || Refuse(item, fault);
}

bool CheckStudyYear(const CheckedItem& item, const QString& fid) {
  // A missing MAXROC converts to 0, and then 20 is the highest year allowed.
  const int highest = fid.isEmpty() ? 0 : GetFdoparamColumnById("MAXROC", fid).toInt();
  CheckedItem year = item;
  year.Label = "Ročník";
  return CheckIntRange(year, 1, highest ? highest : 20);
}

// ---- specialisations

bool CheckSpecialization(const CheckedItem& item, const ProgrammeKey& study) {
  // The specialisation must exist in SPEC and belong to the kind and field of the study. An empty
  // code and a wrong one get different messages.
  const QString code = TrimEntry(item.Control);
  const CodeQuestion question{ .Table = "SPEC",
                               .Code = code,
                               .Faculty = study.Faculty,
                               .Condition = BuildSpecializationCondition(study.Kind, study.Field),
                               .Required = item.Required,
                               .ReportErrors = true };
  if (CodeExists(question)) return Settle(item.Control, true);
  return Settle(item.Control,
                Refuse(item, code.isEmpty() ? StdMessage(10) + ": zaměření" : "Vyplněné zaměření nepřísluší k oboru"));
}

// Builds the condition for fields that may serve as a specialisation of the programme. Whether a
// new focus was chosen decides which half of the fields is open: those tied to a focus or the
// others.
static Where SpecializationsOfProgramme(const ProgrammeFields& fields) {
  // "SPOBOR is not null" is essential for the "not in" below: a single null in the list would make
  // that condition true for no row.
  const QString focuses = "select SPOBOR from SPEC where SPOBOR is not null and NEPLATNOST is null and AKRID is null";
  Where allowed(
      "STUPR = :PROGRAMME and KOD in (select OBOR from FDOPARAM where SPLATI is not null"
      " and (Substr(NOBOR1, -4) <> '0000' or NEPOVSPEC is not null))",
      { { "PROGRAMME", fields.Programme.mid(1) } });
  if (fields.NewFocus.isEmpty()) {
    AddCondition(allowed, { "KOD not in (" + focuses + ")" });
  } else {
    AddCondition(allowed, { "KOD in (" + focuses + " and KOD = :NEW_FOCUS)", { { "NEW_FOCUS", fields.NewFocus } } });
  }
  return allowed;
}

bool CheckSpecializationForProgramme(const CheckedItem& item, const ProgrammeFields& fields) {
  const QString code = TrimEntry(item.Control);
  Settle(item.Control, true);
  if (code.isEmpty()) return !item.Required || Settle(item.Control, Refuse(item, StdMessage(10) + ": specializace"));
  // Only a main field can have a specialisation. It is known by a register code of at least 16
  // characters ending in "0000", together with a programme of at least 6.
  const bool isMainField = fields.Programme.size() >= 6 && fields.MainFieldInRegister.size() >= 16 &&
                           fields.MainFieldInRegister.endsWith("0000");
  if (isMainField && CodeExists({ .Table = "OBOR",
                                  .Code = code,
                                  .Faculty = fields.Faculty,
                                  .Condition = SpecializationsOfProgramme(fields),
                                  .Required = true,
                                  .ReportErrors = true }))
    return true;

  const QString newFocus = Quoted("Nové zaměření vybrané studentem");
  const QString fault =
      !isMainField ? "Chyba: " + Quoted(fields.MainField) + " není kmenový obor, specializaci nelze zadat."
                   : "Chyba: Nepovolená specializace" + QString(fields.NewFocus.isEmpty() ? "" : " a zaměření") +
                         " pro studijní program " + fields.Programme + ". Změňte specializaci nebo " +
                         (fields.NewFocus.isEmpty() ? "vyplňte " : "") + newFocus;
  const auto* edit = dynamic_cast<const TEdit*>(&item.Control);
  // Normally a wrong specialisation is refused and the user corrects it. If the caller wants to
  // clear it, or the edit is read-only and he cannot correct it, he is offered its removal
  // instead.
  if (!fields.AskToClear && !(edit && edit->ReadOnly())) return Settle(item.Control, Refuse(item, fault));
  const QString question =
      fields.AskToClear
          ? "Student si k původnímu oboru vybral Specializaci " + Quoted(code) +
                ". Změnou oboru a stud. programu dojde ke smazání Specializace.\r\nOpravdu si přejete pokračovat"
          : QString("Specializace bude smazána. Souhlasíte");
  if (!Ask(item, fault + "\r\n\r\n" + question)) return Settle(item.Control, false);
  // Consent clears the entry and the check passes, since an empty specialisation no longer
  // conflicts with the programme.
  ClearEntry(item.Control);
  return true;
}

// ---- results, plans, financing

bool CheckStateExamResult(const CheckedItem& item, const QString& faculty) {
  const QString result = TrimEntry(item.Control);
  // The letters A to E are accepted only where the faculty has pmAFRokOd filled in; the message
  // lists them under the same condition.
  const bool letters = !GetFacultyParams(faculty).pmAFRokOd.isEmpty();
  if (result.isEmpty() ? !item.Required : IsOneOf(result, letters ? "123PSABCDE" : "123PS"))
    return Settle(item.Control, true);
  const QString fault = result.isEmpty() ? StdMessage(10) + ": celkový výsledek státní zkoušky"
                                         : "Přípustné hodnoty pro celkový výsledek SZ jsou:\r\nnic, 1, 2, 3," +
                                               QString(letters ? " A až E," : "") + " P nebo S.";
  return Settle(item.Control, Refuse(item, fault));
}

bool CheckCreditPlan(const QString& plan, bool creditStudy, const QString& kind, bool showErrors) {
  // Passes without a plan, or when study and plan agree: both with credits or both without.
  if (plan.isEmpty() || creditStudy == (GetCodeListColumn("PLANY", plan, "KREDITNI") == "T")) return true;
  if (!showErrors) return false;
  // The kind changes only the wording of the message; the result is false either way.
  if (IsFeatureOn(Feature::CreditsByKind) && !IsBachelorOrMaster(kind)) {
    ShowMsg(creditStudy ? "Studentovi se do zkoušek zapisují kredity, ale má nekreditní studijní plán"
                        : "Studentovi se do zkoušek zapisují body, ale má kreditní studijní plán");
  } else {
    ShowMsg(creditStudy ? "Student má kreditní studium a nekreditní studijní plán"
                        : "Student má nekreditní studium a kreditní studijní plán");
  }
  return false;
}

// Returns an empty text if the combination is allowed. Financing 6 excludes Czech and financing 1
// requires it, except for kind D: "1" with "ENG" is a fault for kind B but not for D.
QString FaultOfFinancing(const QString& financing, const QString& language, const QString& kind) {
  const bool czech = language == "CZE";
  if (financing == "6" && czech) return "Kombinace financování 6 a jazyk výuky \"čeština\" není povolena.";
  if (financing == "1" && !czech && kind != "D")
    return "Financování 1 je povolené pouze v kombinaci s jazykem výuky \"čeština\".";
  return {};
}

bool AllowsFinancing12(int admissionYear, const QString& kind, const QString& programme) {
  // Skips the first character and takes the next four: "B7501" gives "7501", which is allowed,
  // while "B7502" and "B7508" are the exceptions within the group 75.
  const QString field = programme.mid(1, 4);
  return admissionYear == 2014 && IsBachelorOrMaster(kind) && field.startsWith("75") && field != "7502" &&
         field != "7508";
}

// Holds for one field of one faculty and for enrolment in February 2016, both end days included;
// an empty date is below the range and gives false.
bool RequiresFinancing13(const QString& faculty, const QString& field, const QDate& enrolled) {
  return SameCode(Settings().OrgFac16, faculty) && field == "N SPPG" && enrolled >= QDate(2016, 2, 1) &&
         enrolled <= QDate(2016, 2, 29);
}

// Here true means trouble, the reverse of the other checks: a duplicate was found or could not be
// ruled out. The study itself is excluded by its id, so checking a saved record does not find the
// record itself.
bool CheckDuplicateProgramme(const DuplicateProgramme& study) {
  if (!IsDegreeStudy(study.Kind)) return false;
  const std::optional<int> count = CountRows(
      "STUDIUM",
      { "SOIDENT = :PERSON and SFAK = :FACULTY and SSTUPR = :PROGRAMME and SDSTUPR = :DAY and SIDENT <> :STUDY",
        { { "PERSON", study.Person },
          { "FACULTY", study.Faculty },
          { "PROGRAMME", study.Programme },
          { "DAY", study.Enrolled },
          { "STUDY", study.Study } } },
      "Chyba při kontrole duplicitního stud. programu");
  // A failed count blocks like a duplicate, because the change cannot be shown to be harmless.
  if (!count) return true;
  if (!*count) return false;
  static const std::map<DuplicateFor, QString> purposes = {
    { DuplicateFor::NewStudy, "Studium nelze založit.\r\n" },
    { DuplicateFor::EnrolmentChange,
      "Tato změna data zápisu, provede i změnu zápisu do stud. programu. Tuto změnu nelze provést.\r\n" },
    { DuplicateFor::ProgrammeEnrolmentChange, "Nelze provést změnu data zápisu do stud. programu.\r\n" }
  };
  const auto purpose = purposes.find(study.Purpose);
  // The purpose adds only the first sentence; one that is not in the map leaves just the
  // description of the duplicate.
  const QString text = (purpose == purposes.end() ? QString() : purpose->second) +
                       "U osoby nalezeno shodné studium se stejným stud. programem (" + study.Programme +
                       ") a zápisem do stud. programu (" + DateToText(study.Enrolled) + ").";
  // A caller that passes Message gets the text to use itself and no window appears.
  if (study.Message) {
    *study.Message = text;
  } else {
    ShowMsg(text);
  }
  return true;
}

// ---- previous education

bool CheckPreviousEducation(TComboBox* combo, QChar level, const QString& kind, const QString& label, bool showErrors) {
  // The level of education must come after Above in the alphabet, not equal it: for kind B the
  // level 'J' is not enough and 'K' is.
  struct Needed {
    const char* Study;
    QChar Above;  // in the order of the letters
    const char* Name;
  };
  static const std::map<QChar, Needed> needs = { { 'B', { "bakalářského", 'J', "SŠ s maturitou" } },
                                                 { 'M', { "magisterského", 'J', "SŠ s maturitou" } },
                                                 { 'N', { "navazujícího", 'Q', "bakalářské" } },
                                                 { 'D', { "doktorského", 'S', "vysokoškolské" } } };
  // Only the first letter of the kind counts. An empty or unlisted kind requires nothing and
  // passes.
  const auto need = needs.find(kind.isEmpty() ? QChar() : kind[0]);
  if (need == needs.end()) return true;
  // A combo that is shown but empty fails whatever level was passed; without a combo the level
  // alone decides.
  const bool empty = combo && combo->Text().trimmed().isEmpty();
  if (!empty && level > need->second.Above) return true;
  if (!showErrors) return false;
  if (combo) LeadTo(*combo);
  ShowStdMsg(10, label + ":\r\n u " + need->second.Study + " studia se vyžaduje\r\nvzdělání minimálně " +
                     Quoted(need->second.Name));
  return false;
}

// Compares the country with the school according to the education reached: 'S' secondary, 'V'
// university. The order matters, since a missing country is settled first and the later conflicts
// are judged from the texts read at the start. Other kinds of education meet none of the refusals.
bool CheckSecondarySchool(const SecondarySchool& school) {
  const QString country = TrimEntry(school.Country), code = EnteredText(school.School),
                abroad = EnteredText(school.ForeignSchool);
  const bool secondary = school.Education == 'S', university = school.Education == 'V';
  const bool czech = !code.isEmpty() && !IsForeignSchool(code);
  const QString countryName = Quoted(school.CountryLabel), schoolName = Quoted(school.SchoolLabel);

  const bool higherKind = IsOneOf(school.Kind, "DNR");
  // The country is needed where the education fits the kind of study, a university for D, N and R
  // and a secondary school for the others. It is not needed for lifelong kinds or when neither
  // school code is filled.
  const bool needed = !IsLifelongKind(school.Kind) && ((university && higherKind) || (secondary && !higherKind)) &&
                      !(code.isEmpty() && school.SecondCode.isEmpty());
  if (AtUniversity() && needed && country.isEmpty()) return RefuseEmpty({ school.Country, school.CountryLabel });
  // Outside the university a Czech secondary school brings its country by itself instead of a
  // refusal.
  if (!AtUniversity() && secondary && country.isEmpty() && czech) {
    WriteEntry(school.Country, "203");
    return true;
  }
  if (secondary && czech && !abroad.isEmpty())
    return Refuse({ school.ForeignSchool },
                  "Jedná-li se o školu v ČR, nemůže být vyplněna položka \"Absolvovaná SŠ (zahraniční)\"");

  // With a foreign country a secondary school needs a code, and it must be one of the foreign
  // ones; for a university the code has to stay empty.
  if (!country.isEmpty() && country != "203") {
    if (secondary && code.isEmpty())
      return Refuse({ school.School },
                    "Jedná-li se o zahraniční školu,\r\nvyplňte do " + schoolName + " kód 999999999");
    const QString czechOnly = "Jedná-li se o školu v ČR,\r\n" + countryName + " musí být také ČR!";
    if (secondary && czech) return Refuse({ school.Country }, czechOnly);
    if (university && !code.isEmpty())
      return Refuse({ school.Country },
                    czechOnly + "\r\nJedná-li se o zahraniční školu, vyplňte položku\r\n" + schoolName);
  }
  // What remains is a university in the Czech Republic with no code but a foreign school filled
  // in. This is refused only for years after 1999: 1999 passes, 2000 does not.
  if (!university || country != "203" || !code.isEmpty() || abroad.isEmpty() || school.Year <= 1999) return true;
  return Refuse({ school.Country },
                "Jedná-li se o zahraniční školu,\r\n" + countryName +
                    " nemůže být ČR!\r\nJedná-li se o školu v ČR, vyplňte položku\r\n\"Absolvovaná fakulta - VŠ\"");
}

// ---- since when changed values hold

// None: it could not be read, and the user knows.
static std::optional<QDate> LatestHistoryDate(const TrackedValue& value) {
  Query latest;
  // Type "S" is looked up without a subtype. The parameter is bound under the same condition as
  // the text uses it, and the two must stay in step.
  latest.SetSql(
      "select Max(HDATUM) LATEST from PLATNA_HISTORIE where HIDENT = :ID and HTAB = :TABLE_LETTER"
      " and HTYP = :TYPE" +
      QString(value.Type == "S" ? "" : " and HPODTYP = :SUBTYPE"));
  latest.Params["ID"].Value = value.Id;
  latest.Params["TABLE_LETTER"].Value = QString(value.Table);
  latest.Params["TYPE"].Value = value.Type;
  if (value.Type != "S") latest.Params["SUBTYPE"].Value = value.Subtype;
  if (!OpenQuery(latest)) return {};
  // Max over no rows is null, so a null date inside the result means that there is no history yet,
  // while an empty optional means failure. Callers must test both.
  return latest["LATEST"].AsDay();
}

static bool IsAfterHistory(const CheckedItem& date, const QDate& latest) {
  if (!CheckDateEdit(date, { .After = Future::Allowed })) return false;
  // The date must be strictly later: with the latest record from 1 September, 1 September is
  // refused and 2 September passes. An empty date passes only if there is no history.
  return latest.isNull() || EnteredDate(date.Control).date() > latest ||
         Refuse(date, date.Label + " vyplňte větší než nejvyšší datum \"Od\" v Průběhu studia " + DateToText(latest));
}

// Checks the date from which a tracked value holds, against the history first and then against the
// study and the value being replaced. Where the user may have changed only one of the two by
// mistake, he is asked. An untouched pair passes without any query.
bool CheckHistoryValidFrom(const CheckedItem& date, const TrackedValue& value) {
  if (!value.ValueChanged && !value.DateChanged) return true;
  const std::optional<QDate> latest = LatestHistoryDate(value);
  if (!latest) return false;
  const QString label = "Datum od kdy platí " + date.Label;
  // Once there is a history the date is compulsory, as the new value has to follow the recorded
  // ones.
  const CheckedItem since{
    .Control = date.Control, .Label = label, .Required = !latest->isNull(), .Errors = date.Errors
  };
  if (!IsAfterHistory(since, *latest)) return false;
  // For type "S" the comparison with the history is enough; the limits below are for the other
  // types.
  if (value.Type == "S") return true;

  const auto confirm = [&](const QString& question) { return Settle(date.Control, Ask(since, question)); };
  const QDate entered = EnteredDate(date.Control).date();
  // Reached only without a history. A new value with no date overwrites the old one from the
  // beginning, so the user must confirm that he is correcting a mistake.
  if (value.ValueChanged && entered.isNull()) {
    const QString begin = value.Table == 'S' ? "od zápisu do st. programu" : "\"odjakživa\"";
    return confirm(Quoted(label) + ": původní hodnota může být zachována jen při změně " + begin +
                   ". Opravdu je to oprava chyby");
  }
  if (entered.isNull()) return true;
  if (entered < value.Enrolled) return Refuse(since, label + " nesmí být menší než datum zápisu do st. programu");
  if (!value.End.isNull() && entered > value.End)
    return Refuse(since, label + " nesmí být větší než datum konce studia");
  // When both are new, the replacement may start on the same day as the value it replaces but not
  // earlier.
  if (value.ValueChanged && value.DateChanged && entered < value.Replaced) {
    return Refuse(since, label + " nesmí být menší než datum, od kdy platí nahrazovaná hodnota (" +
                             DateToText(value.Replaced) + ")");
  }
  if (!value.DateChanged) return confirm("Opravdu chcete změnit údaj " + date.Label + " a ne datum od kdy platí");
  // A new date with the old value is confirmed first; when both changed there is no doubt and no
  // question. The day itself must then also pass AcceptsDayOfChange.
  return (value.ValueChanged || confirm("Opravdu chcete změnit " + label + " a ne údaj " + date.Label)) &&
         Settle(date.Control, AcceptsDayOfChange(since, entered));
}

// A variant for a date that has to follow the history. Without a history no date is needed, and
// one already entered is cleared unless the type is "S"; otherwise it is required and must be
// later than the latest record.
bool CheckChangeDateAfterHistory(const CheckedItem& date, const TrackedValue& value) {
  const std::optional<QDate> latest = LatestHistoryDate(value);
  if (!latest) return false;
  if (latest->isNull()) {
    if (value.Type != "S") ClearEntry(date.Control);
    return true;
  }
  return Settle(date.Control, IsAfterHistory({ .Control = date.Control,
                                               .Label = "Datum od kdy platí " + date.Label,
                                               .Required = true,
                                               .Errors = date.Errors },
                                             *latest));
}

// ---- single questions

int CountForeignStays(int study) {
  // A failed count gives 0, the same as a study without stays.
  return CountRows("STUDIUM2ZAHRVS", { "SIDENT = :STUDY", { { "STUDY", study } } }).value_or(0);
}

bool CheckSemesterEvents(int year, const QString& faculty) {
  for (const char* semester : { "1", "2" }) {
    const std::optional<QDate> begin = GetCalendarDate({ .Column = "OD",
                                                         .Event = "AKADSEM",
                                                         .Year = year,
                                                         .Faculty = faculty,
                                                         .Condition = { QString("SEM = '%1'").arg(semester) } });
    // A date that could not be read counts as missing, like an event that has none. The first
    // semester without a beginning ends the check, so one message covers both.
    if (begin && !begin->isNull()) continue;
    ShowMsg(QString("Chybí událost AKADSEM pro rok %1. Doplňte oba semestry AKADSEM do harmonogramu").arg(year));
    return false;
  }
  return true;
}

bool SupervisorRequiredFor(const QString& value) {
  const QString& pattern = GetFacultyParams().pmWMusiBytVedouci;
  // The parameter lists values, and a leading "-" turns the list round: with "PK" a supervisor is
  // required for P, with "-PK" for all but P and K. "*" means always, an empty parameter never.
  return !pattern.isEmpty() && (pattern == "*" || pattern.contains(value) != pattern.startsWith('-'));
}

bool CheckDecisionId(const CheckedItem& item, int study) {
  const QString id = TrimEntry(item.Control);
  if (!study) return Settle(item.Control, Refuse(item, "Neznámé id.studia"));
  // "0" is treated as no decision, like an empty entry.
  if (id.isEmpty() || id == "0") return Settle(item.Control, true);
  bool number = false;
  // The conversion refuses other characters and also numbers too large for 32 bits, so the query
  // gets only a plain number.
  if (id.toUInt(&number); !number) return Settle(item.Control, Refuse(item, "Do id.rozhodnutí vyplňujte jen číslice"));
  // The study is part of the condition, so an existing decision of another study is refused. A
  // failed query is refused too, with a message of its own.
  const std::optional<int> count =
      CountRows("DORUCOVANI", { "ID = :ID and SIDENT = :STUDY", { { "ID", id }, { "STUDY", study } } });
  if (count && *count) return Settle(item.Control, true);
  return Settle(item.Control, Refuse(item, count ? "Chybné id.rozhodnutí" : "Nelze ověřit id.rozhodnutí"));
}
