/*
 * Checks an application in edit against its course of lifelong learning, the places left in that
 * course and the compulsory attachments of its field. The checks read the open window through
 * EditedApplication and answer true when the save may go on. CheckCourse may also fill or clear
 * UCZV in the row, so the capacity check has the right code only after it. PlacesOfCourse does not
 * touch the window and works from its arguments and the database alone.
 */
#include "programs/applicant/record/course_and_attachment_checks.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/applicants/exam_summary.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/application_result.h"
#include "domain/rules/offered_courses.h"
#include "domain/validation/checked_item.h"
#include "programs/applicant/record/edited_application.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

QString CourseColumn(const QString& column) {
  const EditedApplication a;
  return GetCourseColumn(column, { .Code = a.Now("UCZV"), .Faculty = a.Now("UFAK"), .Year = a.Now("USKR") });
}

static bool IsCourseOpen(const EditedApplication& a) {
  // A saved application whose course and field are untouched passes without the query, so a course
  // that has closed since does not block edits of other data.
  if (!a.IsNew && !a.Changed("UCZV") && !a.Changed("UOBOR")) return true;
  const CourseQuestion course{ .Faculty = a.Now("UFAK"),
                               .Kind = a.Now("UDRUH"),
                               .Field = a.Now("UOBOR"),
                               .Year = a.Row["USKR"].AsInt(),
                               .Code = a.Now("UCZV") };
  return CountCzvCourses(course).Count > 0;
}

bool CheckCourse(const QString& courseOfField) {
  const EditedApplication a;
  if (!Settings().CourseYearInstallations.Contains(InstallationCode)) return true;
  const CheckedItem item{ a.Window.EditUCZV };
  // The course taken over from the field is not put to IsCourseOpen, but it still goes through the
  // checks below.
  if (a.Now("UCZV").isEmpty()) {
    a.Row["UCZV"].Set(courseOfField);
  } else if (!IsCourseOpen(a)) {
    return Refuse(item, "Pro zadanou fakultu, druh studia a obor neexistuje\r\nkurz CŽV s běžícím přij. řízením.");
  }
  // Comes after the filling above: a kind of study without courses loses its code again, even one
  // set a moment ago.
  if (!a.IsCourse()) {
    a.Row["UCZV"].Clear();
    return true;
  }
  const QString course = a.Now("UCZV"), result = a.Now("UVPR");
  if (course.isEmpty() || course == "0") return Refuse(item, "Vyberte kurz CŽV");
  if (CourseColumn("DRUH") != a.Kind()) return Refuse(item, "Vyberte kurz CŽV odpovídající zvolenému druhu studia");
  // Results 90 and 32 pass whatever the state of the course; with another result the course must
  // not have NEVEREJNY = 'Z'.
  return result == "90" || result == "32" || CourseColumn("NEVEREJNY") != "Z" ||
         Refuse({ a.Window.cbUVPR }, "Výsledek přijímacího řízení\r\n" + Quoted(GetCodeName("VPR", result)) +
                                         "\r\nnelze použít u kurzů CŽV ve stavu\r\n\"přijímací řízení zastaveno\"");
}

CoursePlaces PlacesOfCourse(const QString& code, const QString& year, const QString& faculty) {
  // With a single faculty FAK is empty, so nvl in the queries compares the faculty column with
  // itself and the condition does not restrict.
  const QVariantMap course{ { "CZV", code }, { "SKR", year }, { "FAK", IsMultiFaculty ? faculty : QString() } };
  const int capacity =
      Value("select max(MAXPOC) from CZV where KOD = :CZV and SKR = :SKR and FAKULTA = nvl(:FAK, FAKULTA)", course,
            "Chyba při zjišťování kapacity kurzu CŽV (1)")
          .toInt();
  // Without a positive limit nothing is counted; all three numbers stay 0 and Full() is false.
  if (capacity <= 0) return {};
  // A web application that was taken over stands where the office has put it since. Who was refused, or does not come
  // after all, has left his place to a substitute.
  QueryRows taken = Rows(R"(
    select count(decode(UPLATNA, 'A', 1)) OBSAZENO, count(decode(UPLATNA, 'F', 1)) NAHRADNI
      from (select w.UPLATNA
              from WUCHA w
             where w.UCZV = :CZV and w.USKR = :SKR and w.UFAK = nvl(:FAK, w.UFAK) and w.UPLATNA in ('A', 'F')
               and nvl(w.UZRUSENO, 'N') = 'N' and not exists (select 1 from PRIHLASKA p where p.UWEBID = w.UIDENT)
            union all
            select nvl(w.UPLATNA, 'A')
              from PRIHLASKA p left join WUCHA w on w.UIDENT = p.UWEBID
             where p.UCZV = :CZV and p.USKR = :SKR and p.UFAK = nvl(:FAK, p.UFAK)
               and nvl(p.UZASTAVENEPRIJRIZ, 'N') = 'N' and coalesce(p.UZAPIS, p.UZAPISU, '-') <> 'N'
               and (p.UPRIJAT = 'A'
                    or nvl(p.UVPR, '90') not in ('20', '21', '30', '31', '32', '91') and not )" +
                             RefusalMade("p.UIDENT") + " or " + AwaitsTheOffice("p.") + "))",
                         course, "Chyba při zjišťování kapacity kurzu CŽV (2)");
  // A web application counts in the first half of the union only until a row of PRIHLASKA refers
  // to it, then in the second, so nobody holds two places. One on paper has no WUCHA row and
  // counts as 'A'. With a capacity of 20, 20 rows of 'A' and 3 of 'F' give Full() and Waiting = 3.
  return { .Capacity = capacity, .Taken = taken["OBSAZENO"].AsInt(), .Waiting = taken["NAHRADNI"].AsInt() };
}

// While he was stopped or deleted, or did not come, a substitute may have got his place.
static bool ReturnsToCourse(const EditedApplication& a) {
  // A new application returns when it comes from a web one whose UZRUSENO is "A". One on paper has
  // no web number, so the query finds no row.
  if (a.IsNew)
    return Value("select UZRUSENO from WUCHA where UIDENT = :WEB", { { "WEB", a.Row["UWEBID"].Value() } }) == "A";
  // The values from before the edit tell whether he was away, the present ones whether he still
  // is; only the change from one to the other claims a place again.
  const bool away =
      a.Before("UZASTAVENEPRIJRIZ") == "A" || DefaultIfEmpty(a.Before("UZAPIS"), a.Before("UZAPISU")) == "N";
  return away && !a.Flag("UZASTAVENEPRIJRIZ") && !StaysAway(a.Row);
}

bool CheckCourseCapacity(bool blocking) {
  const EditedApplication a;
  const bool arrives = a.IsNew ? a.Now("UWEBID").isEmpty() : a.Changed("UCZV");  // the web has asked for its own
  if (a.Now("UCZV").isEmpty() || !(arrives || ReturnsToCourse(a))) return true;
  const CoursePlaces places = PlacesOfCourse(a.Now("UCZV"), a.Now("USKR"), a.Now("UFAK"));
  // Who arrives is also told when a place is free but substitutes wait for it: with a capacity of
  // 20, 19 taken and 1 waiting, a new application gets the message and a returning one passes.
  if (!places.Full() && (!arrives || places.Waiting == 0)) return true;
  const QString text =
      QString("UPOZORNĚNÍ !\r\nKapacita kurzu je naplněna. Toto je přihláška nad stanovený limit (%1).")
          .arg(places.Capacity);
  return blocking ? Ask({ a.Window.EditUCZV }, text + "\r\n\r\nChcete pokračovat v ukládání přihlášky") : ShowMsg(text);
}

// The day of dispatch counts only while UFID is unchanged in this edit, since the decision was
// made for the former value.
static bool IsDecidedForField(Dataset& application) {
  return !application["UFID"].Changed() &&
         !Value("select " + DayOfDispatch(":ID") + " from DUAL", { { "ID", application["UIDENT"].Value() } }).isNull();
}

// A field has one list of them, which each admission year changes. Whoever has supplied all that his own year asked
// for, or all that was asked for before his decision left, lacks nothing of what was added since, also when he had
// handed in such a one that nobody needed to look at.
QStringList MissingAttachments(Dataset& application) {
  std::vector<CompulsoryAttachment> missing = CompulsoryAttachments(application);
  std::erase_if(missing, [](const CompulsoryAttachment& attachment) { return attachment.Approved; });
  // OldText looks at the tick from before this edit, so ticking the box now does not bring the
  // relief. If it applies, only attachments that were judged and not approved stay: of three
  // missing ones with one judged, that one is returned.
  if (!missing.empty() && application["UPODKLADY"].OldText() == "A") {
    LoadParamsOfApplication(application);
    if (!LimitsHoldFor(application) || IsDecidedForField(application))
      std::erase_if(missing, [](const CompulsoryAttachment& attachment) { return !attachment.Judged; });
  }
  QStringList names;
  for (const CompulsoryAttachment& attachment : missing) names << attachment.Name;
  return names;
}

bool CheckCompulsoryAttachments() {
  const EditedApplication a;
  // Without the tick nothing is looked up and the check passes.
  const QStringList missing = a.Flag("UPODKLADY") ? MissingAttachments(a.Row) : QStringList();
  if (missing.isEmpty()) return true;
  LoadParamsOfApplication(a.Row);
  // Past the limits the list may be out of date, so the user decides; while they hold, the tick is
  // refused below without a question.
  if (!LimitsHoldFor(a.Row)) {  // nobody knows any more which of them its own year asked for
    return Ask({ a.Window.chbUPodklady },
               "Povinné přílohy oboru už patří k dalšímu přijímacímu řízení. Schválené nejsou:\r\n" +
                   missing.join("\r\n") + "\r\n\r\nMá být \"Dodal podklady\" přesto zaškrtnuto");
  }
  LeadTo(a.Window.chbUPodklady);
  ShowMsgLarge("\"Dodal podklady\" nelze zaškrtnout. Nejsou ještě schválené následující doklady:\r\n" +
               missing.join("\r\n"));
  return false;
}
