/*
 * Reads who sits an examination in a term or a part, with the state of each sitting, and finds
 * people who are called to two at once. ReadSittings builds one query from the small helpers that
 * write conditions for each term, and groups its rows by the same examinee key that ReadExaminees
 * gives for a listed application, so the two results can be matched. CommonSittings works on such
 * sittings in memory: ReadParts must come first, then Note for the sittings known, and only then
 * can Elsewhere find one. Schedule counts out the times one after another. The check for double
 * calls reads the database again, so it sees only times already written there.
 */
#include "programs/applicant/tests/exam_sittings.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/letters/invitations/invitation.h"
#include "domain/rules/application_result.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

void Schedule::Advance() {
  // Without a time there is nothing to move, and with a gap of 0 all applicants get the same time.
  if (Next.isNull() || Gap == 0) return;
  Next = Next.addSecs(Gap);
  if (!Break) return;
  const int starts = Next.time().msecsSinceStartOfDay() / 1000;
  // A sitting that would overlap the break moves to its end. With a gap of 1800 and a break from
  // 43200 to 46800, a start at 11:30 stays, as it ends exactly at 12:00, while one at 12:00
  // becomes 13:00. The first time is not tested, since it does not pass through here.
  if (starts < Break->second && starts + Gap > Break->first) Next.setTime(QTime(0, 0).addSecs(Break->second));
}

bool Schedule::RunsIntoNight() const {
  const QTime evening(20, 0);
  // The evening counts only if the schedule began before it: from 19:00 a next time of 20:00 is
  // too late, while a schedule that starts at 20:30 may go on to 21:30. Passing midnight always
  // counts.
  return Next.date() > First.date() || (Next.time() >= evening && First.time() < evening);
}

// A sitting without a time is not over; one that begins at this very moment is.
bool Sitting::IsOver() const { return !Time.isNull() && Time <= Clock(); }

// An expression on the application p.
static QString ExamineeExpression() {
  // Joins person, year and round with slashes, so two applications of one person in the same round
  // get the same key. The alias is part of the text, so it fits only into a select list.
  return "p.UOIDENT || '/' || p.USKR || '/' || " + ExaminationRound("p.UBEH", "p.UOBOR") + " ZKOUSENY";
}

QHash<QString, QString> ReadExaminees() {
  QHash<QString, QString> examinees;
  for (Dataset& row :
       Rows("select p.UIDENT, " + ExamineeExpression() +
                " from PRIHLASKA p where p.UIDENT in (select UIDENT from NUCHA where " + ShownListCondition() + ")",
            {}, "Nepodařilo se načíst data z databáze"))
    examinees[row["UIDENT"].Text()] = row["ZKOUSENY"].Text();
  return examinees;
}

// A condition on the application p that differs by the term t.TERMIN.
static QString InTerm(const std::function<QString(int term)>& condition) {
  QStringList terms;
  for (int term = 1; term <= kExamTerms; ++term)
    terms << QString("t.TERMIN = %1 and (%2)").arg(QString::number(term), condition(term));
  return "(" + terms.join(" or ") + ")";
}

static QString ColumnOfTerm(const std::function<QString(int term)>& column) {
  QString columns;
  for (int term = 1; term <= kExamTerms; ++term)
    columns += QString(", %1, p.%2").arg(QString::number(term), column(term));
  return "decode(t.TERMIN" + columns + ")";
}

// The applications with the term in which each takes the chosen part by the parameters of its field. Who has been
// admitted takes it no more.
static QString TermsOfPart(const QString& part, QVariantMap& values) {
  QString terms;
  // Pairs each part code with its term. A field that has the part without a term gives 0, and a
  // field without the part gives null, which ReadSittings drops.
  for (int number = 1; number <= kExamParts; ++number) terms += QString(", UZKCAST%1, nvl(TERM%1, 0)").arg(number);
  QString sql = "select UIDENT, decode(:PART" + terms + R"() TERMIN
              from PRIHLASKA, FDOPARAM
             where UFAK = FAKULTA and UDRUH = DRUH and UFST = FST and UOBOR = OBOR
               and nvl(UVPR, '-') not in ('10', '40', '50', '71', '79', '89') and nvl(UVPRDOPLNOVACI, '-') <> 'A'
               and nvl(UVPRPREZKUM, '-') not in ('R', 'D', 'P') and )" +
                OpenFileCondition();
  values["PART"] = part;
  // An applicant who has chosen no subject stays in, because nvl then compares the part with
  // itself.
  if (SameCode(Settings().ChosenSubjectFaculty, CurrentFaculty)) sql += " and nvl(UREZTXT1, :PART) = :PART";
  if (WorksForOneFaculty()) {
    sql += " and UFAK = :FACULTY";
    values["FACULTY"] = CurrentFaculty;
  }
  return sql;
}

// Of other applications of a listed person those in which the examination has a term and is still ahead.
static QString Followed(const QString& entered) {
  const QString ahead = InTerm([](int term) { return "p." + GetTermColumns(term).Date + " > sysdate"; });
  // Person, faculty, year and round must all agree with a listed application. The sitting must
  // also have been entered already and lie in the future.
  return QString(
             "(p.UOIDENT, p.UFAK, p.USKR, %1) in (select UOIDENT, UFAK, USKR, %2 from NUCHA where %3)"
             " and %4 and %5 and nvl(p.UZASTAVENEPRIJRIZ, 'N') <> 'A'")
      .arg(ExaminationRound("p.UBEH", "p.UOBOR"), ExaminationRound("UBEH", "UOBOR"), ShownListCondition(), entered,
           ahead);
}

// The argument is put into the query as an expression, so it may name a column of the outer query,
// as ReadSittings does with p.UIDENT. Letters without a day of leaving, cancelled ones and those
// in state S are not counted.
QString LettersWithTerm(const QString& application) {
  return "(select count(*) from DORUCOVANI d where d.UIDENT = " + application + " and " + DayOfLeaving("d") +
         " is not null and nvl(d.STORNO, 'N') <> 'A' and nvl(d.STAV, '-') <> 'S' and d.TYPSOUBORU in (" +
         QuoteList((kExaminationInvitations + QStringList{ "ROZH" }).join(',')) + "))";
}

// A common part is taken once for all applications of a person, so one that comes later follows the one in which it is
// still ahead of him, also when that one is not listed.
QHash<QString, std::vector<Sitting>> ReadSittings(const SittingsToRead& which) {
  const bool byPart = which.Term == 0;
  QVariantMap values;
  // Both forms give the same two columns, UIDENT and TERMIN, so the main query need not know which
  // was chosen. A given term is simply the same number in each row.
  const QString terms =
      byPart ? TermsOfPart(which.Part, values)
             : QString("select UIDENT, %1 TERMIN from PRIHLASKA where ").arg(which.Term) + OpenFileCondition();
  const QString entered = InTerm([&](int term) { return which.Entered[term]; });
  QStringList examined;
  // Parts and terms are numbered apart: if part 2 of a field is held in term 1, a filled UZK2
  // makes the sitting of term 1 examined.
  for (int part = 1; part <= kExamParts; ++part)
    examined << QString("f.TERM%1 = t.TERMIN and p.UZK%1 is not null").arg(part);
  const QString listed = "p.UIDENT in (select UIDENT from NUCHA where " + ShownListCondition() + ")";
  // Others are followed when a part is chosen and taken once for each person, or when a term is
  // chosen and OncePerPerson is not set; in the two mixed cases only listed applications are read.
  const bool follows = ExamPartsAreCoded && byPart == which.OncePerPerson;
  const QStringList columns{
    "p.UIDENT, p.UFID, p.UOBOR, t.TERMIN",
    ExamineeExpression(),
    "case when " + entered + " then 1 else 0 end ZADANO",
    "(select count(*) from FDOPARAM f where f.FID = p.UFID and (" + examined.join(" or ") + ")) VYSLEDEK",
    LettersWithTerm("p.UIDENT") + " POZVANO",
    "case when nvl(p.UVPR, '-') in ('40', '50', '71', '79', '89') or nvl(p.UVPRPREZKUM, '-') <> 'Z' and " +
        DayOfDispatch("p.UIDENT") + " is not null then 1 else 0 end NESKLADA",
    "case when " + listed + " then 1 else 0 end VYBRANA",
    ColumnOfTerm([](int term) { return GetTermColumns(term).Date; }) + " CAS",
    ColumnOfTerm([](int term) { return GetTermColumns(term).Substitute; }) + " NAHRADNI",
  };
  // The brackets around the listed and followed applications are needed, because otherwise the or
  // would let rows past the join with t. The order makes the sittings of each examinee come by
  // their key.
  const QString sql = "select " + columns.join(", ") + " from PRIHLASKA p, (" + terms +
                      ") t where p.UIDENT = t.UIDENT and t.TERMIN is not null and (" + listed +
                      (follows ? " or " + Followed(entered) : "") + ") order by p.UIDENT";
  QHash<QString, std::vector<Sitting>> sittings;
  for (Dataset& row : Rows(sql, values, "Nepodařilo se načíst data z databáze")) {
    const int term = row["TERMIN"].AsInt();
    // A term above kExamTerms is stored as 0, so later code can use Term as an index of terms
    // after testing for 0.
    sittings[row["ZKOUSENY"].Text()].push_back({ .Application = row["UIDENT"].AsInt(),
                                                 .Term = term <= kExamTerms ? term : 0,
                                                 .FieldKey = row["UFID"].AsInt(),
                                                 .Field = row["UOBOR"].Text(),
                                                 .Entered = row["ZADANO"].AsInt() > 0,
                                                 .Examined = row["VYSLEDEK"].AsInt() > 0,
                                                 .Invited = row["POZVANO"].AsInt() > 0,
                                                 .SitsNoMore = row["NESKLADA"].AsInt() > 0,
                                                 .Substitute = row["NAHRADNI"].AsFlag(),
                                                 .Listed = row["VYBRANA"].AsInt() > 0,
                                                 .Time = row["CAS"].AsDate() });
  }
  return sittings;
}

// A common part is one examination, so it has one room, too; for one of the fields that may not be entered yet.
static QStringList CalledTwiceAtOnce(const QSet<QString>& applications, int seconds) {
  if (applications.isEmpty()) return {};
  struct Call {
    QString Application, Field, Room;
    QDateTime Time;
  };
  QHash<QString, std::vector<Call>> calls;  // of each person
  QStringList lines;
  // Takes people with at least two applications in the same year and faculty, one of them among
  // the given keys, and reads all their matching rows, so that the other side of a clash is there
  // too.
  for (Dataset& row : Rows(R"(
         select * from NUCHA
          where nvl(UVPR, '90') in ('21', '90') and nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A' and (UOIDENT, USKR, UFAK) in
                (select own.UOIDENT, own.USKR, own.UFAK
                   from PRIHLASKA own
                   join PRIHLASKA other on other.UOIDENT = own.UOIDENT and other.USKR = own.USKR and other.UFAK = own.UFAK
                                       and other.UIDENT <> own.UIDENT
                  where )" + BetweenListed("own.UIDENT", applications) +
                               ") order by UPRIJMENI, UJMENO, UIDENT",
                           {}, "Nepodařilo se zjistit, kdo má ve stejnou dobu jinou zkoušku")) {
    std::vector<Call>& own = calls[row["UOIDENT"].Text()];
    // Fixed before this application adds its own calls, so its terms are compared only with
    // earlier applications and not with each other. Each pair is also looked at just once.
    const size_t ofOthers = own.size();
    for (int term = 1; term < kExamTerms; ++term) {  // the last one is that of the enrolment
      const TermColumns columns = GetTermColumns(term);
      const Call call{ row["UIDENT"].Text(), row["UOBOR"].Text(), row[columns.Room].Text(),
                       row[columns.Date].AsDate() };
      // A term without a time or one already past cannot clash, and it is not kept for later
      // comparison either.
      if (call.Time.isNull() || call.Time <= Clock()) continue;
      for (size_t i = 0; i < ofOthers; ++i) {
        const Call& other = own[i];
        const bool given = applications.contains(call.Application) || applications.contains(other.Application);
        // The same time in the same room is taken as one common examination; a missing room on
        // either side is enough for that.
        const bool common =
            other.Time == call.Time && (other.Room == call.Room || other.Room.isEmpty() || call.Room.isEmpty());
        // With 3600 seconds, 9:00 and 9:59 clash but 9:00 and 10:00 do not. With the default of 0
        // the limit becomes 1, so only equal times in different rooms are reported.
        if (!given || common || std::abs(other.Time.secsTo(call.Time)) >= std::max(seconds, 1)) continue;
        lines << QString("%1 %2: %3 %4 (%5) a %6 %7 (%8)")
                     .arg(row["UPRIJMENI"].Text(), row["UJMENO"].Text(), other.Field,
                          other.Time.toString("dd.MM.yyyy HH:mm"), other.Application, call.Field,
                          call.Time.toString("HH:mm"), call.Application);
      }
      own.push_back(call);
    }
  }
  return lines;
}

void ShowCalledTwiceAtOnce(const QSet<QString>& applications, int seconds) {
  const QStringList twice = CalledTwiceAtOnce(applications, seconds);
  if (twice.isEmpty()) return;
  ShowMsg(
      "Tito uchazeči mají ve stejnou dobu i zkoušku pro jiný obor. Dejte jim jiný termín:\r\n\r\n" + twice.join("\r\n"),
      { .Alignment = Align::Left, .AsMemo = true });
}

void CommonSittings::ReadParts(int term) {
  parts_.clear();
  // The old parts are already gone here, so after such a call Note stores nothing and Elsewhere
  // finds nothing. Noted sittings stay until Forget.
  if (term == 0 || !ExamPartsAreCoded) return;
  QSet<QString> codes;
  for (Dataset& part : Rows("select KOD from UZKCASTI where SPOLECNA = 'A'")) codes << part["KOD"].Text();
  // Without common parts the query that gives no row spares reading the whole table.
  for (Dataset& field : codes.isEmpty() ? Rows("select * from FDOPARAM where 1 = 0") : Rows("select * from FDOPARAM")) {
    for (int part = 1; part <= kExamParts; ++part) {
      const QString code = field[QString("UZKCAST%1").arg(part)].Text();
      // A code is kept for the field only if it is common and held in the chosen term, so the same
      // part in another term joins nobody.
      if (field[QString("TERM%1").arg(part)].AsInt() == term && codes.contains(code))
        parts_[field["FID"].AsInt()] << code;
    }
  }
}

void CommonSittings::Note(const QString& examinee, const Sitting& sitting) {
  for (const QString& part : parts_.value(sitting.FieldKey)) {
    Sitting& sat = sat_[examinee][part];
    // An Application of 0 marks an entry just created by the lookup. A listed sitting, once noted,
    // stays; one that is not listed gives way to the next. After 10 not listed, 20 listed and 30
    // listed, 20 remains.
    if (sat.Application == 0 || !sat.Listed) sat = sitting;
  }
}

Sitting CommonSittings::Elsewhere(const QString& examinee, const Sitting& sitting) const {
  const QHash<QString, Sitting> sat = sat_.value(examinee);
  for (const QString& part : parts_.value(sitting.FieldKey)) {
    // A part that nobody noted falls back to the given sitting itself, so it compares as equal and
    // is passed over. The first shared part with another application decides.
    if (const Sitting other = sat.value(part, sitting); other.Application != sitting.Application) return other;
  }
  // An Application of 0 tells the caller that there is no other one.
  return {};
}
