/*
 * Turns the granted requests of the current study into examinations. A walk over the loaded
 * requests gathers subject codes, which go to PridejZkouskyZeSeznamu, and the ids of requests with
 * foreign courses, which go to ZapisCiziZkZeZadosti. There the user first answers the questions
 * about year and repeated courses; then one transaction checks the grants again and makes a
 * catalogue subject, an examination and the group entries for each course. Year, year of study and
 * reason travel in the global ExamCheckSettings, which gets its former values back at the end.
 */
#include "programs/student/exams/exams_from_requests.h"

#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/sql/locked_row.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/check_settings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/requests/review_request_rules.h"
#include "domain/subjects/foreign_subject.h"
#include "platform/house.h"
#include "programs/student/checks/check_commands.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_records.h"
#include "programs/student/exams/graduate_results.h"
#include "programs/student/exams/new_exams.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// ---- foreign courses

static bool IsValidCode(const QString& table, const QString& code) {
  return CodeExists({ .Table = table, .Code = code, .Faculty = CurrentFaculty, .ValidOn = Clock().date() });
}

// Returns the code of the new subject.
static QString AddSubjectOfCourse(Dataset& course, Dataset& catalogue) {
  // Copies one column under the same name after checking it. The first bad value throws, and its
  // message reaches the user through ZapisCiziZkZeZadosti. A column that the catalogue lacks is
  // still checked, just not copied.
  const auto take = [&](const char* column, const QString& fault, const auto& isValid) {
    const QString value = course[column].Text().trimmed();
    if (!isValid(value)) throw Error(fault);
    if (Field* field = catalogue.FindField(column)) field->Set(value);
  };
  const auto filled = [](const QString& value) { return !value.isEmpty(); };
  const auto number = [](const QString& value) { return IsIntegerTextInRange(value, 0, 999); };
  const auto codeOf = [](const char* table) { return [=](const QString& code) { return IsValidCode(table, code); }; };
  NovyPredmet(catalogue);
  const auto giveUp = qScopeGuard([&] { catalogue.Cancel(); });
  take("PNAZEV", "Název předmětu není vyplněn.", filled);
  take("PANAZEV", "Anglický název předmětu není vyplněn.", filled);
  take("BODY", "Kredity nejsou správně vyplněny.", number);
  take("PSTAT", "Kód země není správně vyplněn.", codeOf("ZEM"));
  // For country 203 the school is a code from VYS_VOS, for others free text in PPROFAK.
  // AskAboutRepeatedCourses chooses the column by the same test, so the two have to change
  // together.
  if (course["PSTAT"].Text() == "203") {
    take("PCIZIFAK", "Kód české VŠ/VOŠ není správně vyplněn.", codeOf("VYS_VOS"));
  } else {
    take("PPROFAK", "Název zahraniční VŠ není vyplněn.", filled);
  }
  take("PVYJAZYK", "Jazyk výuky není správně vyplněn.", codeOf("JAZYK"));
  take("VROZSAHPR1", "Rozsah přednášky není správně vyplněn.", number);
  take("VROZSAHCV1", "Rozsah cvičení není správně vyplněn.", number);
  // One character only, since ExamOfCourse writes a single part (ZNSEM 1) and decides between
  // credit and examination by comparing the whole type with "Z".
  take("VTYP", "Typ examinace není správně vyplněn.",
       [](const QString& type) { return type.size() == 1 && IsValidCode("TYPYPOV", type); });
  for (const char* column : { "V1BODY", "V1EBODY", "VBODY", "VEBODY" }) catalogue[column].Set(course["BODY"].Value());
  catalogue["VSEMZAC"].Set("3");
  catalogue["VSEMPOC"].Set("1");
  catalogue["PTEXT1"].Set(course["PTEXT1"].Text().trimmed());
  catalogue["PKDO"].Set(CurrentLogin);
  catalogue["PDT"].Set(Clock());
  catalogue.Post();
  return catalogue["POVINN"].Text();
}

// Lists the columns of the new ZKOUS row except ZPOVINN and ZMARX, which the caller adds. A
// missing date becomes today and a missing result "S". Type "Z" fills the columns of the course
// credit, any other type those of the examination: with result S, "Z" gives ZZVYSL1 = S, ZPOKUS =
// 0, ZZAPVT = 1 and ZZAPSPLSEM = S, whereas "K" gives ZKVYSL1 = S, ZPOKUS = 1, ZZAPVT = 0,
// ZZAPVYSL = "-" and ZZAPSPLSEM = N.
static QVariantMap ExamOfCourse(Dataset& course) {
  const QDate date = course["DATUM"].IsNull() ? Clock().date() : course["DATUM"].AsDay();
  const QString result = DefaultIfEmpty(course["VYSL"].Text(), "S");
  const QString year = QString::number(ExamCheckSettings.ROK);
  const QString yearOfStudy = QString::number(ExamCheckSettings.Rocnik);
  const bool credit = course["VTYP"].Text() == "Z";
  return { { "ZIDENT", course["SIDENT"].Value() },
           { "ZNSEM", "1" },
           { "ZSKR", year },
           { "ZSKR2", year },
           { "ZSEM", course["SEM"].Value() },
           { "ZROC", yearOfStudy },
           { "ZROC2", yearOfStudy },
           { "ZTYP", course["VTYP"].Value() },
           { "ZVYSL", result },
           { "ZDATUM", date },
           { "ZSIGN", "C" },
           { "ZSPLSEM", "U" },
           { "ZSPLCELK", "S" },
           { "ZZACOU", ExamCheckSettings.UDuvod },
           { "ZPOKUS", credit ? "0" : "1" },
           { "ZVT", credit ? "0" : "1" },
           { credit ? "ZZVYSL1" : "ZKVYSL1", result },
           { credit ? "ZZDATUM1" : "ZKDATUM1", date },
           { "ZZAPVT", credit ? "1" : "0" },
           { "ZZAPVYSL", credit ? result : "-" },
           { "ZZAPSPLSEM", credit ? "S" : "N" },
           { "ZBODY", course["BODY"].Value() },
           { "ZBODYCELK", course["BODY"].Value() },
           { "ZDZAPIS", Clock().date() } };
}

static void AddToGroups(Dataset& course, const QString& subject) {
  ParamList params{ { "P_POVINN", subject },
                    { "P_SKR", QString::number(ExamCheckSettings.ROK) },
                    { "P_ZAMENNOST", course["ZAMENNOST"].Text() },
                    { "P_MS", course["MS"].Text() },
                    { "P_FS", course["FS"].Text() },
                    { "P_BODY", course["BODY"].Value() },
                    { "P_KDO", CurrentLogin } };
  try {
    MainSession().Call("PCKG_STUD_PLAN.VLOZ_POVINN_DO", params);
  } catch (const DbError&) {
    throw Error("Chyba při vkládání do záměnností/skupin.");
  }
}

static bool IsGranted(Dataset& request) {
  const auto is = [&](const char* column, const char* value) { return request[column].Text() == value; };
  // State 8 is settled here for good: with neither V from the rectorate nor M from the faculty the
  // answer is no, and the faculty rule below is not tried.
  if (is("STAV", "8")) return is("VYSLEDEKR", "V") || is("VYSLEDEKF", "M");
  return IsFeatureOn(Feature::CoursesFromRequests) && is("TYP", "I") && is("STAV", "2") &&
         IsOneOf(request["VYSLEDEKF"].Text(), "VM");
}

// The chosen request may also be one whose result was entered without its state, or that was settled before its
// subjects were taken over. With the rectorate its own answer counts, which may grant some of them.
static bool IsGrantedAnyway(Dataset& request) {
  // State 8 appears here and again in the return: it is refused in general and let through with
  // VYSLEDEKR M alone.
  static const QStringList others{ kRequestNew, "3", "4", "8", kRequestCancelled };
  const QString state = request["STAV"].Text();
  return IsFeatureOn(Feature::CoursesFromRequests) && request["TYP"].Text() == "I" && IsGrantedInPart(request) &&
         (!others.contains(state) || (state == "8" && request["VYSLEDEKR"].Text() == "M"));
}

bool GrantsCourses(Dataset& request) { return IsGranted(request) || IsGrantedAnyway(request); }

// A course that another request has given, or gives in this run, would bring its credits twice. Returns those that the
// user leaves out.
static QList<int> AskAboutRepeatedCourses(const QList<int>& requests) {
  // Maps course and school to the request that named them first. The query puts courses already
  // taken over ahead of waiting ones, so a waiting course is compared with the request whose
  // credits the student already has.
  QMap<QString, int> givenBy;
  QList<int> repeated;
  QStringList names;
  for (Dataset& course : Rows(R"(
         select * from XPOVINN
          where SIDENT = :STUDY and (XPOVINN is not null or PREVOD = 'A')
          order by case when XPOVINN is null then 1 else 0 end, ID)",
                              { { "STUDY", FStudent->CurrentKey().toInt() } })) {
    const int request = course["ID_ZADOSTI"].AsInt();
    const bool waits = course["XPOVINN"].IsNull();
    if (waits && !requests.contains(request)) continue;
    const QString name = course["PNAZEV"].Text().trimmed();
    const QString school = course["PSTAT"].Text() == "203" ? course["PCIZIFAK"].Text() : course["PPROFAK"].Text();
    const QString key = (name + '|' + school.trimmed()).toLower();
    if (!givenBy.contains(key)) givenBy[key] = request;
    // Repetition counts between requests, not within one. If request 5 has already given a course
    // and request 9 waits with the same, givenBy holds 5 and the course of 9 is listed; the same
    // course twice in request 9 alone raises no question.
    if (!waits || givenBy[key] == request) continue;
    repeated << course["ID"].AsInt();
    names << QString("- %1 (žádosti č. %2 a %3)").arg(name).arg(givenBy[key]).arg(request);
  }
  const bool all = repeated.isEmpty() ||
                   AskYesNo("Stejný předmět stejné školy uvádějí dvě žádosti studenta:\r\n" + names.join("\r\n") +
                                "\r\nChcete ho převést i podruhé a započítat jeho kredity dvakrát",
                            true);
  return all ? QList<int>() : repeated;
}

// Returns how many were taken over. `context` names the course that is being worked on.
static int TakeOverCourses(const QList<int>& requests, const QList<int>& leftOut, QString& context,
                           QStringList& notes) {
  const int study = FStudent->CurrentKey().toInt();
  const QString waiting =
      "select * from XPOVINN where SIDENT = :STUDY and XPOVINN is null and PREVOD = 'A' order by ID";
  QueryRows catalogue = Rows("select * from POVINN where POVINN = '!!!!!'");
  int taken = 0;
  // Spans the checks, the inserts and the commit. A throw below leaves without Commit, so a fault
  // in the third course also undoes the first two.
  DbTransaction together;
  for (const int id : requests) {  // a colleague may have taken the result back while the settings were chosen
    context = "ze žádosti č. " + QString::number(id);
    // The grant is read again under a lock, and for each request before the first insert, so that
    // nothing is made from a grant that has been withdrawn.
    LockedRow request("SPREZKUMY", id);
    if (!GrantsCourses(request)) throw Error("Žádost mezitím změnil jiný uživatel.");
  }
  const ResultsInUse results(study, FStudent->QStud1["SSTAV"].Text());
  // Treated as the highest pair number in use, not as a free one: with 7 the courses get 8, 9 and
  // so on, because taken is raised before it is added.
  const int highest = NextExamPairNumber(study);
  for (Dataset& course : Rows(waiting, { { "STUDY", study } })) {
    if (!requests.contains(course["ID_ZADOSTI"].AsInt()) || leftOut.contains(course["ID"].AsInt())) continue;
    context = "ID: " + course["ID"].Text() + " " + course["PNAZEV"].Text().trimmed();
    const QString subject = AddSubjectOfCourse(course, catalogue);
    // The condition on XPOVINN settles a race: if another user has filled it meanwhile, no row
    // changes and the throw also discards the subject just created.
    if (Change("update XPOVINN set XPOVINN = :SUBJECT, KDYPREVEDENO = sysdate where ID = :ID and XPOVINN is null",
               { { "SUBJECT", subject }, { "ID", course["ID"].Value() } }) == 0)
      throw Error("Předmět mezitím převedl jiný uživatel.");
    QVariantMap exam = ExamOfCourse(course);
    exam.insert({ { "ZPOVINN", subject }, { "ZMARX", PairNumberText(highest + ++taken) } });
    AppendExamRow(exam, notes);
    AddToGroups(course, subject);
  }
  if (taken > 0) FollowRequisites(study);
  if (const QString changed = results.Follow(); !changed.isEmpty()) notes << changed;
  together.Commit();
  return taken;
}

// From early summer on new examinations belong to the next academic year, while the student has passed these courses in
// his present one. They can neither be moved nor deleted afterwards.
static bool ChooseYearOfCourses() {
  // Asks only if new examinations would go to a later year than that of the study: 2023 against
  // 2024 asks, while 2024 against 2024 or an unknown year (0) goes on with the settings as they
  // are.
  const int present = FStudent->QStud1["SSKR"].AsInt();
  if (present == 0 || ExamCheckSettings.ROK <= present) return true;
  const QString now = FormatAcademicYear(QString::number(present), 4),
                next = FormatAcademicYear(QString::number(ExamCheckSettings.ROK), 4);
  const QString question =
      "Do kterého akad. roku se mají předměty ze žádosti zapsat?\r\nStudium je v akad. roce %1, nové zkoušky se zapisují do %2.";
  const int answer = ShowMessageDlgCz({ .Caption = "Předměty ze žádosti",
                                        .Text = question.arg(now, next),
                                        .Buttons = { mrYes, mrNo, mrCancel },
                                        .YesCaption = "&Do " + now,
                                        .NoCaption = "&Až do " + next });
  // Yes moves both the academic year and the year of study back, since the latter depends on the
  // former. No keeps the settings, and cancel ends the takeover.
  if (answer == mrYes) {
    ExamCheckSettings.ROK = present;
    ExamCheckSettings.Rocnik = YearOfNewExams(FStudent->QStud1, present);
  }
  return answer == mrYes || answer == mrNo;
}

void ZapisCiziZkZeZadosti(const QList<int>& requests) {
  // Puts the whole settings back on every return, because ChooseYearOfCourses may have overwritten
  // ROK and Rocnik for this run alone.
  const QScopedValueRollback settings(ExamCheckSettings);
  if (!ChooseYearOfCourses() || !ConfirmAfterEnd()) return;
  const QList<int> leftOut = AskAboutRepeatedCourses(requests);
  Dataset& exams = FStudent->QZkous;
  SynchronizeDetailDataset(exams, "ZIDENT");
  QStringList notes;
  {
    // Kept until the query has been opened again, which happens after a failure too, so the grid
    // shows what is really stored.
    const Dataset::Hold hold(exams);
    QString context;
    try {
      const int taken = TakeOverCourses(requests, leftOut, context, notes);
      notes << FormatCzechPlural(taken, { "Převeden 1 předmět.", "Převedeny %d předměty.", "Převedeno %d předmětů." });
    } catch (const Error& error) {
      // Replaces the notes gathered so far, as they speak of examinations that were not kept.
      notes = QStringList("Převod předmětu " + context + " se nezdařil. " + error.Text);
    }
    OpenExamsQuery();
  }
  ShowMsg(notes.join("\r\n"));
}

// ---- the requests

namespace {
struct GrantedRequests {
  QStringList Codes = {};
  bool CodesMissing = false;
  QList<int> WithCourses = {};
};
}  // namespace

// The document is one text whose fields are divided by #@#; the sixth holds the codes, one per
// line. At least seven fields are needed, so an empty or shorter document yields an empty text,
// which Collect takes as codes missing.
static QString SubjectCodesOf(Dataset& request) {
  const QStringList fields =
      Value("select DOCUMENT from DOCY where DOCTYP = 'PREZKUM' and DOCID = :ID",
            { { "ID", request["ZADOST"].Value() } }, "Nepodařilo se otevřít dotaz do tabulky DOCY: ")
          .toString()
          .split("#@#");
  return fields.size() > 6 ? fields[5].trimmed() : QString();
}

static void Collect(Dataset& request, bool chosen, GrantedRequests& granted) {
  const auto is = [&](const char* column, const char* value) { return request[column].Text() == value; };
  const bool byFaculty = is("STAV", "2"), byRector = is("STAV", "8");
  if ((is("TYP", "D") && byFaculty && is("VYSLEDEKF", "V")) || (byRector && is("VYSLEDEKR", "V"))) {
    const QString codes = SubjectCodesOf(request);
    granted.CodesMissing = granted.CodesMissing || codes.isEmpty();
    granted.Codes << QString(codes).remove('\r').split('\n', Qt::SkipEmptyParts);
  }
  if (IsGranted(request) || (chosen && IsGrantedAnyway(request))) granted.WithCourses << request["ID"].AsInt();
}

void SPrezkum_ZapisPredm() {
  TFStudent& f = *FStudent;
  if (!f.QSP.Active() || f.QSP.Empty()) throw Error("Není co zapisovat");
  GrantedRequests granted;
  try {
    // Starts at the selected request and wraps round: from row 2 of 4 it goes 2, 3, 0, 1. Step 0
    // is therefore the chosen request, and its codes and courses come first.
    for (int step = 0; step < f.QSP.Count(); ++step) {
      const Dataset::RowScope scope(f.QSP, (f.QSP.Row() + step) % f.QSP.Count());
      Collect(f.QSP, step == 0, granted);
    }
  } catch (const Error& error) {
    throw Error("Chyba při přípravě předmětů pro zapsání:\r\n" + error.Text);
  }
  if (!granted.Codes.isEmpty()) {
    if (granted.CodesMissing) {
      ShowMsg(
          "UPOZORNĚNÍ!\r\nSeznam kódů předmětů pro zapsání není úplný.\r\nZ některých žádostí se je nepodařilo zjistit.");
    }
    f.NastavActivePage(f.TSZkousky);
    if (KamZkousky(false)) PridejZkouskyZeSeznamu(granted.Codes);
  }
  // KamZkousky is asked again for the foreign courses, so a no for the codes does not stop them.
  if (granted.WithCourses.isEmpty() || !KamZkousky(false)) return;
  f.NastavActivePage(f.TSZkousky);
  ZapisCiziZkZeZadosti(granted.WithCourses);
}
