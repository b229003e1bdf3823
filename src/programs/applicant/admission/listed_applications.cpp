/*
 * Gives the commands over listed applications their common steps: warnings before a run, writes to
 * single rows, and the memory that lets a walk continue. The Confirm functions count doubtful rows
 * in the database and ask only if there are some. Writes throw LeftOut with a reason when a row
 * cannot be changed. AskWhoWasInvited compares sent letters with the applications as they were
 * then and returns whom to leave out. ListShare is used in the order Begin, Reach, End, and keeps
 * its state for the next Begin.
 */
#include "programs/applicant/admission/listed_applications.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_terms.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/filters/batch_dialog.h"
#include "domain/letters/invitations/invitation.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

Event OpeningBatch(const std::function<TForm&()>& window, const std::function<void()>& start, const QString& refusal) {
  return WithApplication(
      [=](TFUchazec&) {
        if (!BroughtToFront(window())) start();
      },
      refusal);
}

QString NameOfListedApplicant(Dataset& listed) {
  return "Uchazeč: " + listed["UPRIJMENI"].Text() + " " + listed["UJMENO"].Text();
}

// The columns are the text of a SET list whose named parameters are in values. LOGIN and ID are
// taken: they are inserted last and replace entries of the same name. A closed file matches no
// row, just like a deleted application, so both end in LeftOut.
void WriteListedApplication(Dataset& listed, const QString& columns, const QVariantMap& values) {
  QVariantMap all = values;
  all.insert({ { "LOGIN", CurrentLogin }, { "ID", listed["UIDENT"].Value() } });
  const int written = Change("update PRIHLASKA set UDT = sysdate, UKDO = :LOGIN, " + columns +
                                 " where UIDENT = :ID and " + OpenFileCondition(),
                             all, "Nepodařil se zápis do databáze");
  if (written == 0) throw LeftOut{ "přihlášku mezitím někdo uzavřel nebo smazal" };
}

void ChangeListedApplication(Dataset& listed, const std::function<void(Dataset& application)>& change) {
  if (!ChangeApplication(listed["UIDENT"].AsInt(), change)) throw LeftOut{ "přihláška je uzamčena pro úpravy" };
}

static bool ConfirmOutdatedResultsOf(const QString& applications) {
  const int outdated =
      Value("select count(*) from NUCHA where UVPRPREPOCITAT = 'A' and " + OpenFileCondition() + " and " + applications,
            {}, "Nepodařilo se zjistit, zda jsou výsledky přepočítány")
          .toInt();
  return outdated == 0 ||
         AskYesNo(
             QString(
                 "Počet přihlášek, u nichž je nutno přepočítat výsledek přijímacího řízení: %1\r\nJejich celkové body nemusí odpovídat zkouškám. Chcete přesto pokračovat")
                 .arg(outdated),
             true);
}

bool ConfirmOutdatedResults() { return ConfirmOutdatedResultsOf(ShownListCondition()); }

bool ConfirmOutdatedResultsOfYear() {
  const QString ofFaculty = WorksForOneFaculty() ? " and UFAK = " + SqlLiteral(CurrentFaculty) : QString();
  return ConfirmOutdatedResultsOf(OfPresentAdmission() + ofFaculty);
}

// The outer brackets let the condition be joined to others by "and"; the table prefix brings its
// own dot, as in "p.". With uchSkR 2024 and uchSkR2 2023, a row needs USKR from 2024, or from 2023
// if UBEH is 2; an empty UBEH counts as 1. Types other than B, D, M and N pass from uchSkR - 1,
// here 2023.
QString OfPresentAdmission(const QString& table) {
  const TParamsF& faculty = GetFacultyParams();
  return QString(
             "(%1USKR >= decode(nvl(%1UBEH, '1'), '2', '%2', '%3')"
             " or %1UDRUH not in ('B', 'D', 'M', 'N') and %1USKR >= '%4')")
      .arg(table)
      .arg(faculty.uchSkR2)
      .arg(faculty.uchSkR)
      .arg(faculty.uchSkR - 1);
}

// Counts rows with points but no place where somebody of the same UFID, USKR and UBEH has one, so
// a group without any places is not reported. The slashes keep the joined keys apart: 1/12 and
// 11/2 would otherwise both be 112.
bool ConfirmOutdatedPlaces() {
  const int outdated = Value(R"(
    select count(*) from NUCHA
     where UZK is not null and UPORADI is null and UFID || '/' || USKR || '/' || nvl(UBEH, '1') in
           (select UFID || '/' || USKR || '/' || nvl(UBEH, '1') from PRIHLASKA where UPORADI is not null) and )" +
                                 OpenFileCondition() + " and " + ShownListCondition(),
                             {}, "Nepodařilo se zjistit, zda pořadí odpovídá bodům")
                           .toInt();
  return outdated == 0 ||
         AskYesNo(
             QString(
                 "Počet přihlášek, které po změně bodů nemají pořadí: %1\r\nPořadí ostatních jim nemusí odpovídat, vygenerujte ho znovu. Chcete přesto pokračovat")
                 .arg(outdated),
             true);
}

QSet<QString> KeysOfListed(Dataset& list) {
  QSet<QString> keys;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    keys << list["UIDENT"].Text();
  }
  return keys;
}

bool HaveStudiesBegun(Dataset& application) {
  // With USKR 2024 a degree study begins on 1 October 2024, or on 1 March 2025 for UBEH 2, and a
  // course counts as begun from 1 October 2025. The day itself is included, and a year of 0 gives
  // false.
  const int year = application["USKR"].AsInt();
  const QDate begin = !IsDegreeStudy(application["UDRUH"].AsLetter()) ? QDate(year + 1, 10, 1)  // courses run all year
                      : application["UBEH"].Text() == "2"             ? QDate(year + 1, 3, 1)
                                                                      : QDate(year, 10, 1);
  return year > 0 && Clock().date() >= begin;
}

QSet<QString> OfFormerAdmissions(Dataset& list) {
  QSet<QString> former;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    if (HaveStudiesBegun(list)) former << list["UIDENT"].Text();
  }
  // Only a mixed list yields a result: where all rows are former ones, or there are none, the set
  // is empty.
  return former.size() < list.Count() ? former : QSet<QString>();
}

// Concerned applicants outside the list are passed over, and without a match the answer is true
// with no question. The question needs two places, for the count and the names; of 12 people ten
// are named and three dots follow.
bool AskAboutApplicants(Dataset& list, const QSet<QString>& concerned, const QString& question) {
  constexpr qsizetype kNamed = 10;
  QStringList names;
  for (int row = 0; row < list.Count() && !concerned.isEmpty(); ++row) {
    const Dataset::RowScope scope(list, row);
    if (concerned.contains(list["UIDENT"].Text()))
      names << list["UPRIJMENI"].Text() + " " + list["UJMENO"].Text() + " (" + list["UIDENT"].Text() + ")";
  }
  return names.isEmpty() ||
         AskYesNo(question.arg(names.size())
                      .arg(names.mid(0, kNamed).join("\r\n") + (names.size() > kNamed ? "\r\n..." : "")),
                  true);
}

// The last letter counts, also one to a substitute term, or one that was cancelled after he had got it. Whose admission
// was stopped and goes on has heard of no term since.
QSet<QString> AskWhoWasInvited(Dataset& list, const QString& type) {
  const bool examines = kExaminationInvitations.contains(type);
  // Decode treats two nulls as equal, so a term empty both then and now is no change.
  QString same = "decode(j.UFID, p.UFID, 1, 0) = 1";
  for (int term = 1; term <= kExamTerms; ++term) {
    const TermColumns columns = GetTermColumns(term);
    for (const QString& column : { columns.Date, columns.Building, columns.Room, columns.DistanceNote })
      same += QString(" and decode(j.%1, p.%1, 1, 0) = 1").arg(column);
  }
  // Nobody is called to a part for which his certificate counts. If it does not after all, he has to come.
  for (int part = 1; part <= kExamParts && examines; ++part)
    same += QString(" and (nvl(j.UZK%1UZN, 'N') <> 'A' or nvl(p.UZK%1UZN, 'N') = 'A')").arg(part);
  if (NamesExamGroup(CurrentFaculty, type)) same += " and decode(j.UKOM, p.UKOM, 1, 0) = 1";
  // Whoever has brought his documents since gets his decision, and no other invitation to enrol.
  if (type.startsWith("POZVZAP")) same += " and 'N' in (nvl(p.UVZDELANI, 'N'), nvl(p.UPODKLADY, 'N'))";
  const QSet<QString> listed = KeysOfListed(list);
  if (listed.isEmpty()) return {};
  const QString resolutions = "'USNENP', 'USNEPP', 'USNEZP', 'USNEZR'";
  QSet<QString> invited;
  // Each letter is joined to the version of the application valid at d.KDY, from m.CAS up to but
  // not including n.CAS. PLATI is N for a resolution or if something has changed since, A for an
  // uncancelled letter of the wanted type, otherwise null.
  for (Dataset& letter :
       Rows("select d.UIDENT, case when d.TYPSOUBORU in (" + resolutions + ") or not (" + same +
                ") then 'N' when d.TYPSOUBORU = :TYPE and " + NotCancelled("d") + R"( then 'A' end PLATI
      from DORUCOVANI d
      join PRIHLASKA p on p.UIDENT = d.UIDENT
      join ZZZL_PRIHLASKA j on j.UIDENT = p.UIDENT
      join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
      left join LMT_MASTER n on n.MASTER_ID = j.NEXT_MASTER_ID
     where d.TYPSOUBORU in ()" +
                QuoteList(examines ? kExaminationInvitations.join(',') : type) + ", " + resolutions +
                R"() and d.DATUMODESLANI is not null
       and m.CAS <= d.KDY and (n.CAS is null or n.CAS > d.KDY) and )" +
                OfPresentAdmission("p.") + " and " + BetweenListed("d.UIDENT", listed) + " order by d.KDY, d.ID",
            { { "TYPE", type } }, "Nepodařilo se zjistit, kdo už byl pozván")) {
    const QString key = letter["UIDENT"].Text();
    // Letters come in order of time and the latest verdict wins: A then N takes him out of the
    // set, a further A puts him back, and null changes nothing.
    if (letter["PLATI"].AsFlag())
      invited << key;
    else if (!letter["PLATI"].IsNull())
      invited.remove(key);
  }
  invited.intersect(listed);
  if (invited.isEmpty() ||
      AskYesNo(
          QString(
              "Počet uchazečů, kteří už pozvánku dostali a od té doby se jim termíny nezměnily: %1\r\nPo odpovědi Ne se vynechají. Chcete ji vytvořit znovu i jim")
              .arg(invited.size()),
          true))
    return {};
  return invited;
}

QStringList ListShare::GroupOf(Dataset& listed) const {
  QStringList group;
  for (const QString& column : watched_) group << column + "=" + listed[column].Text();
  return group;
}

// Goes on only if the last walk was left open, this one does not start from the first row, and
// entries and group are the same; otherwise Taken restarts at 0. GroupOf needs watched_ set first.
// Clearing open_ means that a walk which never gets to End cannot be continued.
bool ListShare::Begin(const ListWalk& walk, Dataset& list, const QStringList& entries) {
  watched_ = walk.StopAtChangeOf;
  const bool goesOn = open_ && !walk.FromFirst && entries == entries_ && GroupOf(list) == group_;
  if (!goesOn) Taken = 0;
  entries_ = entries;
  open_ = false;
  return goesOn;
}

void ListShare::Reach(Dataset& listed) {
  group_ = GroupOf(listed);
  reached_ = listed["UIDENT"].Text();
}

// After a failure the list is put back on the reached row. A cursor standing on that row means it
// is undone, and the next Begin may continue there; it may also when finished is false. A
// completed walk or an empty list leaves open_ as Begin set it, false.
bool ListShare::End(const WalkEnd& end, Dataset& list, bool finished) {
  if (end.Why == WalkEnd::Finished || !list.Active() || list.Empty()) return false;
  if (end.Why == WalkEnd::Failed) list.Locate({ "UIDENT" }, { reached_ });
  const bool undone = list["UIDENT"].Text() == reached_;
  open_ = undone || !finished;
  return undone;
}
