// Writes the results of one examination record: checks its attempts, derives what follows from them, and hands
// everything back as it stands in the record. The windows and the import of results write through it.
//
// An attempt of which nothing was given stays as it is stored, and one that did not change is not checked again: a
// correction must not fail because of something old. The windows have the texts of the codes 13 to 124.
#include "database/routines/answers.h"
#include "database/routines/granted_attempts.h"
#include "database/routines/interruptions.h"
#include "platform/house.h"
#include "platform/one_of.h"

namespace {

// A typed result is one letter; a longer text is none of them.
bool IsGradeAmong(const QString& letter, const QString& letters) {
  // The test of the size also keeps out an empty result, which contains() would find in any text,
  // just as it would find "12" in "1234".
  return letter.size() == 1 && letters.contains(letter);
}

struct Attempt {
  QString Result = {}, Teacher = {}, Note = {};
  std::optional<qint64> Points = {};
  QDate Date = {};
  // Points, a teacher or a note alone do not make an attempt used. Counting, the checks and the
  // search for gaps all go by this.
  bool Used() const { return !Result.isEmpty() || Date.isValid(); }
  bool operator==(const Attempt&) const = default;
};
using Attempts = std::array<Attempt, 5>;
// Leaves out the teacher and the note, unlike operator==. WriteResults decides by this whether
// anything has to be derived anew, while Checks takes the full comparison, so a new teacher is
// still checked.
bool SameResult(const Attempt& one, const Attempt& other) {
  return one.Result == other.Result && one.Date == other.Date && one.Points == other.Points;
}

// Attempts are numbered from 0 in the code and from 1 in the names: ColumnOf("VYSL", 0) is
// "ZKVYSL1" for the examination and "ZZVYSL1" for the course credit, whose parameters are
// "P_ZKVYSL1" and "P_ZVYSL1". A refused result of an examination is reported at "ZVYSL", whichever
// attempt it was.
struct Part {  // the course credit or the examination
  QString Column, Param;
  bool HasPoints = false;
  QString ColumnOf(const char* what, int n) const { return Column + what + QString::number(n + 1); }
  QString ParamOf(const char* what, int n) const { return Param + what + QString::number(n + 1); }
  QString ResultItem(int n) const { return HasPoints ? "ZVYSL" : ColumnOf("VYSL", n); }
};
const Part examination{ "ZK", "P_ZK", true }, courseCredit{ "ZZ", "P_Z" };

struct Outcome {  // what the attempts at a part come to
  QString Result = "-";
  QDate Date = {};
  int Taken = 0, InForce = 0;  // without and with forfeited ones
  std::optional<qint64> Points = {};
};

// The last used attempt gives the result and the day. InForce is its position, and Taken leaves
// out the "-" ones: after "4", "-" and "2" the result is "2", InForce 3 and Taken 2. Points come
// from the last attempt that has some. With no used attempt the result stays "-" and both counts
// 0.
Outcome OutcomeOf(const Attempts& attempts) {
  Outcome outcome;
  for (int n = 0; n < 5; ++n) {
    const Attempt& attempt = attempts[n];
    if (!attempt.Used()) continue;
    if (outcome.Result != "=") outcome.Result = attempt.Result;  // failed for good, whatever follows
    outcome.Date = attempt.Date;
    outcome.InForce = n + 1;
    outcome.Taken += attempt.Result != "-";
    if (attempt.Points) outcome.Points = attempt.Points;
  }
  return outcome;
}

struct Exam {  // the record as it is stored, what holds for its subject, and what is to be written
  std::shared_ptr<RowSet> Rows = {};
  QString Kind = {}, Study = {};
  int Credits = 0, Exams = 0;  // attempts allowed
  bool Doctoral = false, LetterGrades = false, OldMarks = true, Points = false, Referent = false;
  Attempts CreditsBefore = {}, CreditsNow = {}, ExamsBefore = {}, ExamsNow = {};

  // The column must be one that examQuery selects, spelled as in the result. Row 0 exists because
  // Read throws when the record is missing.
  QVariant Value(const QString& column) const {
    const auto found = std::find_if(Rows->Columns.begin(), Rows->Columns.end(),
                                    [&](const ResultColumn& one) { return one.Name == column; });
    return Rows->Value(0, int(found - Rows->Columns.begin()));
  }
  QString Text(const QString& column) const { return Value(column).toString(); }
  // A course credit of kind H has its own scale: C is an allowed mark there, as GradesOf shows,
  // but does not pass. In the other kinds C passes.
  bool Passed(const QString& result) const { return IsGradeAmong(result, Kind == "H" ? "ABU" : "123ABCDESUPZ"); }
};

// Both lists grow together, so that the code and the item at the same place belong to each other
// when WriteResults joins them with "|".
struct Refusals {
  QStringList Codes = {}, Items = {};
  void Add(int code, const QString& item) {
    Codes << QString::number(code);
    Items << item;
  }
};

// Keeps no points apart from 0 points: an empty value gives nullopt, which CheckResult may refuse,
// while 0 is a valid count.
std::optional<qint64> WholeNumber(const QVariant& value) {
  return value.toString().isEmpty() ? std::nullopt : std::optional(value.toLongLong());
}

Attempts Stored(const Exam& exam, const Part& part) {
  Attempts attempts;
  for (int n = 0; n < 5; ++n) {
    const auto text = [&](const char* what) { return exam.Text(part.ColumnOf(what, n)); };
    // The course credit has no columns for points, and Value must not be asked for a column that
    // the record lacks.
    attempts[n] = { text("VYSL"), text("UCIT"), text("POZN"),
                    part.HasPoints ? WholeNumber(exam.Value(part.ColumnOf("VYSLB", n))) : std::nullopt,
                    exam.Value(part.ColumnOf("DATUM", n)).toDate() };
  }
  return attempts;
}

// Starts from a copy of the stored attempts and replaces an attempt whole as soon as one of its
// values is given. A caller who sends just a new note for attempt 2 thereby empties its result,
// day and teacher, so the five belong together. An empty text is a valid value, unlike null, and
// so can take an attempt back.
Attempts Given(ParamList& params, const Part& part, Attempts attempts) {
  for (int n = 0; n < 5; ++n) {
    const auto value = [&](const char* what) {
      return part.HasPoints || qstrcmp(what, "VYSLB") != 0 ? params[part.ParamOf(what, n)].Value : QVariant();
    };
    const auto text = [&](const char* what) { return value(what).toString().trimmed(); };
    const auto isGiven = [&](const char* what) { return value(what).isValid(); };
    if (!isGiven("VYSL") && !isGiven("VYSLB") && !isGiven("DATUM") && !isGiven("UCIT") && !isGiven("POZN")) continue;
    attempts[n] = { text("VYSL").toUpper(), text("UCIT"), text("POZN"), WholeNumber(value("VYSLB")),
                    value("DATUM").toDate() };
  }
  return attempts;
}

// Outer joins keep the record when its subject or faculty is not found. POCZK and POCZA come from
// the stored functions for attempts, which go by the kind: "K" gives 3 examinations and no course
// credit, "Z" no examination but a credit. A NEWMARKS row without a faculty holds for all, and the
// highest value wins.
constexpr char examQuery[] =
    R"(
    select z.*, FCE_VRAT_POCTY_ZKPOKUSU(:TYP, :DRUH, p.PFAKULTA, p.VPOCZAPOCET) POCZK,
           FCE_VRAT_POCTY_ZAPPOKUSU(:TYP, :DRUH, p.PFAKULTA, p.VPOCZAPOCET) POCZA, p.PLZEOPAKOVAT, f.PASMIPROPAD,
           f.PASMIPROPADZAP, f.PAAFROKOD, (select max(PAAFROKOD) from PARAMS where PATAG = :SFAK) SAFROKOD,
           (select max(CVALUE) from WCONFIG
             where CMODUL = 'zkous_uc2' and CNAME = 'vysledek_zapocet' and nvl(CFAK, f.PATAG) = f.PATAG) NEWMARKS
      from ZKOUS z
      left join POVINN p on p.POVINN = z.ZPOVINN and z.ZSKR between p.VPLATIOD and p.VPLATIDO
      left join PARAMS f on f.PATAG = p.PFAKULTA
     where z.ZIDENT = :STUDY and z.ZMARX = :MARX and z.ZNSEM = :NSEM)";

Exam Read(Connection& database, ParamList& params) {
  const auto text = [&](const char* name) { return params[name].Value.toString().trimmed(); };
  const auto flag = [&](const char* name) { return params[name].Value.toBool(); };
  Exam exam{ .Kind = text("P_TYP").left(1),
             .Study = text("P_SIDENT"),
             .Doctoral = text("P_DRUH") == "D",
             .Points = flag("P_POUZIVAJIBODY"),
             .Referent = flag("P_REFERENT") };
  exam.Rows = Ask(database, examQuery,
                  { { "STUDY", exam.Study },
                    { "MARX", text("P_MARX") },
                    { "NSEM", text("P_NSEM") },
                    { "TYP", exam.Kind },
                    { "DRUH", text("P_DRUH") },
                    { "SFAK", text("P_SFAK") } });
  // Must come before the first Value(), which reads row 0.
  if (exam.Rows->Count() == 0) ThrowOra(20000, -1, "zkouška už neexistuje");
  exam.Credits = exam.Value("POCZA").toInt();
  exam.Exams = exam.Value("POCZK").toInt();
  // Letter grades need three things at once: the caller's flag, and a year in PAAFROKOD both for
  // the faculty of the subject and for the one given in P_SFAK.
  exam.LetterGrades = flag("P_AFZNAMKY") && !exam.Value("PAAFROKOD").isNull() && !exam.Value("SAFROKOD").isNull();
  const int newMarksFrom = exam.Value("NEWMARKS").toInt();
  // NEWMARKS is the first year with the new marks; none reads as 0 and leaves the old ones. With
  // 2025, a P_SKR2 of 2024 still has K and Z, and 2025 has N and P.
  exam.OldMarks = newMarksFrom == 0 || text("P_SKR2").toInt() < newMarksFrom;
  exam.CreditsBefore = Stored(exam, courseCredit);
  exam.CreditsNow = Given(params, courseCredit, exam.CreditsBefore);
  exam.ExamsBefore = Stored(exam, examination);
  exam.ExamsNow = Given(params, examination, exam.ExamsBefore);
  return exam;
}

// ---- checks

struct Grades {
  QString Allowed;
  int Refusal;
};

// Chooses the letters for one part and the code that refuses any other. The order of the tests
// matters: H, Q and # go before the doctoral rule, and the kinds of the state examination before
// the general doctoral one. For an examination of kind F with new marks and no letter grades, the
// answer is "1234NPSU" and 15.
Grades GradesOf(const Exam& exam, const Part& part) {
  const QString marks = exam.OldMarks ? "KZ" : "NP", grades = exam.LetterGrades ? "1234ABCDEF" : "1234";
  const auto byGrades = [&](const QString& others, int withLetters, int without) {
    return Grades{ grades + others, exam.LetterGrades ? withLetters : without };
  };
  if (!part.HasPoints) {
    if (exam.Kind == "H") return { "ABC", 20 };
    if (exam.Kind == "Q") return { "NPSU=", 22 };
    if (exam.Kind == "#") return { "NPSU", 17 };
    if (exam.Doctoral) return { (exam.OldMarks ? "KZNPU" : "NPU"), 28 };
    return { marks + "SU=", 13 };
  }
  if (IsOneOf(exam.Kind, "1DIMPR")) return exam.Doctoral ? Grades{ "NP", 31 } : byGrades({}, 30, 29);
  if (exam.Doctoral) return { "NPU", 27 };
  if (exam.Kind == "F") return byGrades(marks + "SU", 19, 15);
  if (exam.Kind == "B") return byGrades("NPSU", 24, 23);
  return byGrades("SU", 18, 14);
}

bool Exists(Connection& database, const QString& table, const QString& condition, ParamList values) {
  return OneValue(database, "SELECT COUNT(*) FROM " + table + " WHERE " + condition, std::move(values)).toInt() > 0;
}

// Keeps references to the parameters and the record, which must outlive it. Found() adds to the
// same list, so one object serves for one call. Codes come out in the order course credit,
// examination, thesis.
class Checks {
 public:
  Checks(Connection& database, ParamList& params, const Exam& exam)
      : database_(database), params_(params), exam_(exam) {}
  Refusals Found() {
    Check(courseCredit, exam_.CreditsBefore, exam_.CreditsNow,
          AttemptsWithGranted(exam_.Credits, exam_.Text("ZREPAZ"), OutcomeOf(exam_.CreditsBefore).InForce));
    Check(examination, exam_.ExamsBefore, exam_.ExamsNow,
          AttemptsWithGranted(exam_.Exams, exam_.Text("ZREPAK"), OutcomeOf(exam_.ExamsBefore).InForce));
    CheckThesis();
    return refusals_;
  }

 private:
  void Check(const Part& part, const Attempts& before, const Attempts& now, int allowed) {
    for (int n = 0; n < 5; ++n) {
      // An attempt that was emptied is not checked either, so a result can be taken back; a gap
      // that this leaves shows at the next changed attempt.
      if (now[n] == before[n] || !now[n].Used()) continue;
      const QString date = part.ColumnOf("DATUM", n);
      // n counts from 0: with three attempts allowed, n = 3 is the fourth and gets 104. A gap is
      // reported at the attempt that was left out: a third one without a second gives 108 at the
      // day of the second. Neither case goes on to the checks of result, day and teacher.
      if (n >= allowed) {
        refusals_.Add(104, date);
      } else if (n > 0 && !now[n - 1].Used()) {
        refusals_.Add(108, part.ColumnOf("DATUM", n - 1));
      } else {
        const bool last =
            std::none_of(now.begin() + n + 1, now.end(), [](const Attempt& later) { return later.Used(); });
        CheckResult(part, now[n], n, last);
        CheckDate(now[n].Date, n > 0 ? now[n - 1].Date : QDate(), date, now[n].Result);
        CheckTeacher(now[n].Teacher, part.ColumnOf("UCIT", n));
      }
    }
  }

  // Adds one refusal at most. Points come first, and both 0 and 100 are within the range. A
  // missing result is 102 when points are in use and missing too, otherwise 117. A "-" depends on
  // a setting of the faculty, one for each part, and "U" is left to the Referent.
  void CheckResult(const Part& part, const Attempt& attempt, int n, bool last) {
    const QString &result = attempt.Result, item = part.ResultItem(n);
    const bool points = part.HasPoints && exam_.Points;
    if (points && attempt.Points && (*attempt.Points < 0 || *attempt.Points > 100))
      return refusals_.Add(103, part.ColumnOf("VYSLB", n));
    if (result.isEmpty())
      return points && !attempt.Points ? refusals_.Add(102, part.ColumnOf("VYSLB", n)) : refusals_.Add(117, item);
    if (result == "-") {
      if (exam_.Text(part.HasPoints ? "PASMIPROPAD" : "PASMIPROPADZAP") != "A") refusals_.Add(115, item);
    } else if (result == "U" && !exam_.Referent) {
      refusals_.Add(105, item);
    } else if (const Grades grades = GradesOf(exam_, part);
               !IsGradeAmong(result, grades.Allowed + (n == 0 ? "=" : "") + (last ? "" : "4FNK"))) {
      refusals_.Add(grades.Refusal, item);
    }
  }

  void CheckDate(const QDate& date, const QDate& attemptBefore, const QString& item, const QString& result) {
    // A missing day is excused for "=" alone. What follows needs a valid day.
    if (!date.isValid()) return result == "=" ? void() : refusals_.Add(108, item);
    const QString state = params_["P_STAV"].Value.toString().left(1);
    const QDate since = params_["P_DSTAV"].Value.toDate(), most = params_["P_MAXDATUM"].Value.toDate();
    // The last part of the state examination makes the day of the graduation, so its own is put right first.
    const bool follows = state == "A" && IsOneOf(exam_.Kind, "1DIMPR");
    // The day on which the state began is still good; a later one is not. The kinds of the state
    // examination are excused in state A, but not in state Z.
    const bool ended = (state == "A" || state == "Z") && since.isValid() && date > since && !follows;
    if (date < QDate(1992, 1, 1)) return refusals_.Add(124, item);
    if (date > Clock().date()) return refusals_.Add(109, item);
    // Attempts may share one day, but not go back in time. A limit or an earlier attempt without a
    // valid day sets no bound.
    if (ended || (most.isValid() && date > most) || (attemptBefore.isValid() && date < attemptBefore))
      return refusals_.Add(110, item);
    std::vector<Interruption> interruptions = FormerInterruptions(database_, exam_.Study, since);
    // The present interruption has no end yet, so a day far ahead stands for it. In the test below
    // the first day belongs to an interruption and Until does not: from 1 March until 1 September,
    // 31 August is refused and 1 September is not.
    if (state == "P" && since.isValid()) interruptions.push_back({ since, QDate(9999, 1, 1) });
    if (std::any_of(interruptions.begin(), interruptions.end(),
                    [&](const Interruption& one) { return date >= one.From && date < one.Until; }))
      refusals_.Add(121, item);
  }

  // The Referent may leave the teacher out, but a code that is given must exist for anybody.
  void CheckTeacher(const QString& teacher, const QString& item) {
    if (teacher.isEmpty()) return exam_.Referent ? void() : refusals_.Add(116, item);
    if (!Exists(database_, "UCIT", "KOD = :KOD", { { "KOD", teacher } })) refusals_.Add(100, item);
  }

  // A defence whose thesis is closed for good.
  void CheckThesis() {
    if (!IsOneOf(exam_.Kind, "DI")) return;
    for (int n = 0; n < 5; ++n) {
      const Attempt& before = exam_.ExamsBefore[n];
      // What counts is the day as it was stored: changing or taking back the result of a day on
      // which a closed thesis was defended is refused. A new attempt had no day before and passes,
      // and so does a new teacher or note.
      if (!before.Date.isValid() || SameResult(before, exam_.ExamsNow[n])) continue;
      const ParamList values{ { "STUDY", exam_.Study }, { "DAY", before.Date } };
      if (Exists(database_, "DIPL", "DIDENT = :STUDY AND DUZAVRENO IN ('V', 'W', 'X') AND TRUNC(DDOBHAJOBA) = :DAY",
                 values))
        refusals_.Add(120, examination.ResultItem(n));
    }
  }

  Connection& database_;
  ParamList& params_;
  const Exam& exam_;
  Refusals refusals_;
};

// ---- what follows from the attempts

// The examination decides; without one, and before its first attempt, the course credit.
Outcome InForceOf(const Exam& exam, const Attempts& credits, const Attempts& examinations) {
  const Outcome credit = OutcomeOf(credits), examined = OutcomeOf(examinations);
  // With no course credit at all the examination answers even before its first attempt, and the
  // result is then "-".
  return exam.Exams > 0 && (examined.InForce > 0 || exam.Credits == 0) ? examined : credit;
}

struct Standing {  // of the whole record
  // Fulfilled is N for not yet, S for fulfilled and U for recognised. Reason goes with U alone.
  QString Result = {}, Fulfilled = {}, Ects = {}, Reason = {};
  QDate Date = {}, FirstDate = {};
};

// An empty letter fits anything, and a missed or "=" result fits no letter. An unfulfilled record
// takes F alone. Otherwise the grade sets the choice: "1" goes with A or B but not with C, and a
// result without a row in the table, such as "S", with A to E.
bool EctsFits(const QString& ects, const Standing& exam) {
  if (ects.isEmpty()) return true;
  if (IsGradeAmong(exam.Result, "-=")) return false;
  if (exam.Fulfilled == "N") return ects == "F";
  static const QMap<QString, QString> letters = { { "1", "AB" }, { "2", "BCD" }, { "3", "DE" } };
  return IsGradeAmong(ects, letters.value(exam.Result, "ABCDE"));
}

// Works out what the whole record will say. Without a change of results, the stored result, day
// and fulfilment stand, and just the ECTS letter, the recognition and its reason can change. It
// refuses nothing; CheckStanding does that with what comes out here.
Standing StandingOf(const Exam& exam, ParamList& params, bool changed) {
  const auto text = [&](const char* name) { return params[name].Value.toString().trimmed(); };
  Standing now{ .Result = exam.Text("ZVYSL"),
                .Ects = text("P_VYSLECTS").toUpper(),
                .Date = exam.Value("ZDATUM").toDate() };
  // An omitted P_SPLSEM means that the stored state is still wanted, so a recognition is not lost
  // by silence.
  const QString before = exam.Text("ZSPLSEM"), asked = text("P_SPLSEM").isEmpty() ? before : text("P_SPLSEM");
  bool fulfilled = !before.isEmpty() && before != "N", examinedAnew = false;
  if (changed) {
    const Outcome former = InForceOf(exam, exam.CreditsBefore, exam.ExamsBefore),
                  inForce = InForceOf(exam, exam.CreditsNow, exam.ExamsNow);
    // Anew means that both result and day differ from the stored ones, or that the number of
    // attempts in force changed after there had been one. A "3" corrected to "2" on the same day
    // is not anew; a second attempt after a "4" is.
    examinedAnew = (inForce.Result != now.Result && inForce.Date != now.Date) ||
                   (former.InForce > 0 && inForce.InForce != former.InForce);
    now.Result = inForce.Result;
    now.Date = inForce.Date;
    // A subject that was recognised as a whole has attempts at one part only, and keeps it when that is corrected.
    const auto passed = [&exam, whole = fulfilled](int allowed, const Attempts& earlier, const Attempts& attempts) {
      const Outcome outcome = OutcomeOf(attempts);
      return allowed == 0 || exam.Passed(outcome.Result) ||
             (whole && outcome.InForce == 0 && OutcomeOf(earlier).InForce == 0);
    };
    fulfilled = passed(exam.Credits, exam.CreditsBefore, exam.CreditsNow) &&
                passed(exam.Exams, exam.ExamsBefore, exam.ExamsNow);
  }
  // A new result ends a recognition, a corrected grade or day does not.
  const bool recognised = now.Result == "U" || (asked == "U" && (before != "U" || !examinedAnew));
  now.Fulfilled = !fulfilled ? "N" : recognised ? "U" : "S";
  if (now.Fulfilled == "U") {
    now.Reason = text("P_ZACOU");
    now.FirstDate = params["P_PUVDATUM"].Value.toDate();
  }
  // It belonged to the former result.
  if (changed && now.Ects == exam.Text("ZVYSLECTS") && !EctsFits(now.Ects, now)) now.Ects.clear();
  return now;
}

void CheckStanding(Connection& database, const Exam& exam, const Standing& now, Refusals& refusals) {
  if (!EctsFits(now.Ects, now)) refusals.Add(123, "ZVYSLECTS");
  // A stored reason is not looked up again, so a code that has since left UDUVOD does no harm to a
  // correction.
  if (!now.Reason.isEmpty() && now.Reason != exam.Text("ZZACOU") &&
      !Exists(database, "UDUVOD", "KOD = :KOD", { { "KOD", now.Reason } }))
    refusals.Add(100, "ZZACOU");
  // The search for a second fulfilment is made when this record turns from N to fulfilled, unless
  // the subject may be repeated.
  if (now.Fulfilled == "N" || exam.Text("ZSPLSEM") != "N" || exam.Text("PLZEOPAKOVAT") == "T") return;
  // A three may be improved.
  const ParamList values{ { "STUDY", exam.Study },
                          { "POVINN", exam.Text("ZPOVINN") },
                          { "MARX", exam.Text("ZMARX") },
                          { "NSEM", exam.Text("ZNSEM") },
                          { "SKR", exam.Text("ZSKR2") } };
  // Looks for the same subject, half and year under another ZMARX. Without the nvl a record with
  // an empty result would drop out, as null <> '3' is not true.
  if (Exists(database, "ZKOUS",
             "ZIDENT = :STUDY AND ZPOVINN = :POVINN AND ZMARX <> :MARX AND ZNSEM = :NSEM AND ZSKR2 = :SKR"
             " AND ZSPLSEM IN ('S', 'U') AND nvl(ZVYSL, '-') <> '3'",
             values))
    refusals.Add(122, "ZVYSL");
}

// ---- writing

QString FurtherAttempt(const QString& granted, int ordinary, int takenBefore, int taken) {
  // "0" comes back while the granted attempt is unused. With 3 ordinary attempts and "0", a fourth
  // gives "1"; taking it back gives "0" again. If "0" stands when 4 attempts are there already,
  // the limit rises to 4 and the fifth is the one that uses it. An empty value means nothing
  // granted and stays empty.
  const int without = granted == "0" ? std::max(ordinary, takenBefore) : ordinary;
  return granted.isEmpty() ? QString() : taken <= without ? "0" : granted == "0" ? "1" : granted;
}

QVariantMap ColumnsOf(const Exam& exam, const Standing& now, bool changed) {
  const Outcome credit = OutcomeOf(exam.CreditsNow), examined = OutcomeOf(exam.ExamsNow);
  QVariantMap columns{ { "ZVYSL", now.Result },   { "ZDATUM", now.Date },   { "ZSPLSEM", now.Fulfilled },
                       { "ZVYSLECTS", now.Ects }, { "ZZACOU", now.Reason }, { "ZPUVDATUM", now.FirstDate } };
  // Counts and partial results are left out when no result changed, and so keep what is stored.
  // HandBack then answers with the stored values.
  if (changed) {
    columns["ZPOKUS"] = examined.Taken;
    columns["ZVT"] = examined.InForce;
    columns["ZZAPVYSL"] = credit.Result;
    columns["ZZAPVT"] = credit.InForce;
    columns["ZZAPSPLSEM"] = credit.Result == "U" ? "U" : exam.Passed(credit.Result) ? "S" : "N";
    columns["ZREPAZ"] =
        FurtherAttempt(exam.Text("ZREPAZ"), exam.Credits, OutcomeOf(exam.CreditsBefore).InForce, credit.InForce);
    columns["ZREPAK"] =
        FurtherAttempt(exam.Text("ZREPAK"), exam.Exams, OutcomeOf(exam.ExamsBefore).InForce, examined.InForce);
    if (examined.Points) columns["ZVYSLB"] = *examined.Points;
    // Separate columns for the examination are filled when the subject has both parts, as with
    // kind "*", where ZVYSL may still show the course credit.
    if (exam.Credits > 0 && exam.Exams > 0) {
      columns["ZZKVYSL"] = examined.Result;
      columns["ZZKSPLSEM"] = examined.Result == "U" ? "U" : exam.Passed(examined.Result) ? "S" : "N";
    }
  }
  // All attempts are written, even if `changed` is false, since a teacher or a note may be new.
  for (const auto& [part, attempts] :
       { std::pair(&courseCredit, &exam.CreditsNow), std::pair(&examination, &exam.ExamsNow) }) {
    for (int n = 0; n < 5; ++n) {
      const Attempt& attempt = (*attempts)[n];
      columns[part->ColumnOf("VYSL", n)] = attempt.Result;
      columns[part->ColumnOf("DATUM", n)] = attempt.Date;
      columns[part->ColumnOf("UCIT", n)] = attempt.Teacher;
      columns[part->ColumnOf("POZN", n)] = attempt.Note;
      if (part->HasPoints)
        columns[part->ColumnOf("VYSLB", n)] = attempt.Points ? QVariant(*attempt.Points) : QVariant();
    }
  }
  return columns;
}

void Store(Connection& database, const Exam& exam, const QVariantMap& columns) {
  QStringList changes;
  // The prefix keeps these names apart from the placeholders of the columns, which are named after
  // the columns themselves.
  ParamList values{ { "KEY_STUDY", exam.Study },
                    { "KEY_MARX", exam.Text("ZMARX") },
                    { "KEY_NSEM", exam.Text("ZNSEM") } };
  for (auto column = columns.begin(); column != columns.end(); ++column) {
    changes << column.key() + " = :" + column.key();
    values.push_back({ column.key(), column.value() });
  }
  database.Run("UPDATE ZKOUS SET " + changes.join(", ") +
                   " WHERE ZIDENT = :KEY_STUDY AND ZMARX = :KEY_MARX AND ZNSEM = :KEY_NSEM",
               values);
  if (columns["ZSPLSEM"].toString() == exam.Text("ZSPLSEM")) return;
  // The whole subject: both halves of one that takes two semesters.
  ParamList subject{ { "STUDY", exam.Study }, { "MARX", exam.Text("ZMARX") } };
  // Has to follow the update above, so that the count sees the new state. One half with N makes
  // the subject N in both rows; S and U both count as fulfilled.
  const QString open =
      OneValue(database, "SELECT COUNT(*) FROM ZKOUS WHERE ZIDENT = :STUDY AND ZMARX = :MARX AND ZSPLSEM = 'N'",
               subject)
                  .toInt() > 0
          ? "N"
          : "S";
  subject.push_back({ "STATE", open });
  database.Run("UPDATE ZKOUS SET ZSPLCELK = :STATE, ZSPLVSESEM = :STATE WHERE ZIDENT = :STUDY AND ZMARX = :MARX",
               subject);
}

// What a thesis shows of an attempt at its defence; nothing of one that was missed or recognised.
struct Defence {
  QString Result = {};  // O defended, N not
  QDate Day = {};
};

Defence DefenceOf(const Exam& exam, const Attempt& attempt) {
  if (!attempt.Date.isValid() || attempt.Result.isEmpty() || IsOneOf(attempt.Result, "-U")) return {};
  return { exam.Passed(attempt.Result) ? "O" : "N", attempt.Date };
}

// The thesis of a defence has the result, too, until that is corrected or taken back. After a failed one the student
// may come again with the same thesis or with another.
void NoteDefence(Connection& database, const ParamList& author, const Exam& exam, const Standing& now) {
  const bool examined = exam.Exams > 0;
  const Attempts &before = examined ? exam.ExamsBefore : exam.CreditsBefore,
                 &attempts = examined ? exam.ExamsNow : exam.CreditsNow;
  // MAX makes one answer of many rows, and null of none, which the callers take as no such thesis.
  const auto find = [&](const QString& condition, ParamList values = {}) {
    values.push_back({ "STUDY", exam.Study });
    return OneValue(database, "SELECT MAX(DID) FROM DIPL WHERE DIDENT = :STUDY AND " + condition, values);
  };
  // A thesis without a day of defence matches by its result alone.
  const auto thesisOf = [&](const Defence& defence) {
    return find("DOBHAJOBA = :RESULT AND NVL(TRUNC(DDUSPECH), :DAY) = :DAY",
                { { "RESULT", defence.Result }, { "DAY", defence.Day } });
  };
  // An empty Defence clears the result and the day of the thesis; this is how a defence is taken
  // back. `author` must bring WHO and NOW.
  const auto mark = [&](const QVariant& thesis, const Defence& defence) {
    ParamList values{ { "RESULT", defence.Result }, { "DAY", defence.Day }, { "THESIS", thesis } };
    values.insert(values.end(), author.begin(), author.end());
    database.Run("UPDATE DIPL SET DOBHAJOBA = :RESULT, DDUSPECH = :DAY, DKDO = :WHO, DDT = :NOW WHERE DID = :THESIS",
                 values);
  };
  const QString open =
      "DTYP IN ('B', 'D', 'I', 'G', 'Z') AND DZAMEK IS NOT NULL"
      " AND NOT (NVL(DUZAVRENO, '-') IN ('V', 'W', 'X') AND NVL(DEXPORT, '-') = 'N')";
  const auto hasAnother = [&] { return !find(open + " AND NVL(DOBHAJOBA, '-') <> 'N'").isNull(); };
  Defence latest;
  for (int n = 0; n < 5; ++n) {
    const Defence former = DefenceOf(exam, before[n]), present = DefenceOf(exam, attempts[n]);
    // A missed or recognised attempt empties `latest`, so an earlier defence is not put on a
    // thesis again after it.
    if (attempts[n].Used()) latest = present;
    if (former.Result.isEmpty() || SameResult(before[n], attempts[n])) continue;
    // Written over the failure: on another day he came with the other thesis.
    if (former.Result == "N" && present.Result == "O" && former.Day != present.Day && hasAnother()) continue;
    if (const QVariant thesis = thesisOf(former); !thesis.isNull()) mark(thesis, present);
  }
  if (now.Fulfilled == "U" || latest.Result.isEmpty() || !thesisOf(latest).isNull()) return;
  const QString others = latest.Result == "O" ? "('N', 'U')" : "('N', 'U', 'O')";
  // HAVING gives no row unless there is exactly one candidate, so nothing is chosen among several.
  // If no open thesis is left but failed ones, the student came again with the same: after N at
  // the first attempt and a pass at the second, the thesis with N is found in the next line and
  // becomes O.
  QVariant thesis = find(open + " AND NVL(DOBHAJOBA, '-') NOT IN " + others + " HAVING COUNT(*) = 1");
  if (thesis.isNull() && !hasAnother()) thesis = find(open + " AND DOBHAJOBA = 'N'");
  if (!thesis.isNull()) mark(thesis, latest);
}

void HandBack(ParamList& params, const Exam& exam, const QVariantMap& columns) {
  for (const Part* part : { &courseCredit, &examination }) {
    for (const char* what : { "VYSL", "DATUM", "UCIT", "POZN", "VYSLB" }) {
      for (int n = 0; n < 5; ++n) {
        // The course credit has no column for points, so that name is skipped.
        if (columns.contains(part->ColumnOf(what, n)))
          params[part->ParamOf(what, n)].Value = columns[part->ColumnOf(what, n)];
      }
    }
  }
  // A column that is not going to be written answers with its stored value, so the caller sees the
  // whole record. The parameter is the column without its first letter: "ZZAPVYSL" goes to
  // "P_ZAPVYSL".
  const auto stands = [&](const char* column) {
    return columns.contains(column) ? columns[column] : exam.Value(column);
  };
  for (const char* column :
       { "ZVYSL", "ZSPLSEM", "ZZAPVYSL", "ZVYSLECTS", "ZZACOU", "ZREPAZ", "ZREPAK", "ZPUVDATUM", "ZPOKUS", "ZDATUM" })
    params["P_" + QString(column).mid(1)].Value = stands(column);
}

// Reads, derives, checks and then writes. With a refusal it returns 2 and the codes, and leaves
// the given values and the database as they were. Otherwise it returns 1 and hands back the
// derived values.
void WriteResults(Connection& database, ParamList& params) {
  const Exam exam = Read(database, params);
  const auto sameResults = [](const Attempts& one, const Attempts& other) {
    return std::equal(one.begin(), one.end(), other.begin(), SameResult);
  };
  const bool changed =
      !sameResults(exam.CreditsNow, exam.CreditsBefore) || !sameResults(exam.ExamsNow, exam.ExamsBefore);
  const Standing now = StandingOf(exam, params, changed);
  Refusals refusals = Checks(database, params, exam).Found();
  CheckStanding(database, exam, now, refusals);
  params["P_ERRKODY"].Value = refusals.Codes.join('|');
  params["P_ERRPOLOZKY"].Value = refusals.Items.join('|');
  params["RESULT"].Value = refusals.Codes.isEmpty() ? 1 : 2;
  if (!refusals.Codes.isEmpty()) return;
  QVariantMap columns = ColumnsOf(exam, now, changed);
  HandBack(params, exam, columns);
  // Comes after HandBack, so a caller can try out the input: without P_ZAPIS the derived values
  // are returned and nothing is stored.
  if (!params["P_ZAPIS"].Value.toBool()) return;
  columns["ZKDO"] = params["P_PACHATEL"].Value;
  columns["ZDT"] = Clock();
  Store(database, exam, columns);
  if (changed && IsOneOf(exam.Kind, "DI"))
    NoteDefence(database, { { "WHO", columns["ZKDO"] }, { "NOW", columns["ZDT"] } }, exam, now);
}

// Builds the list of parameters, all optional but the result. The names must agree with those that
// Part::ParamOf and HandBack put together, such as "P_ZKVYSLB1" or "P_ZPOZN5"; the course credit
// has none for points, which is why Given does not ask for them.
std::vector<RoutineParam> Declared() {
  constexpr auto In = ParamDirection::In, InOut = ParamDirection::InOut, Out = ParamDirection::Out;
  std::vector<RoutineParam> params{ ResultOf(DataType::Number) };
  const auto add = [&](const QStringList& names, DataType type, ParamDirection direction) {
    for (const QString& name : names) params.push_back({ "P_" + name, type, direction, true });
  };
  add({ "SIDENT", "SKR", "SEM", "MARX", "NSEM", "TYP", "SKR2" }, DataType::Text, In);
  add({ "VYSL", "SPLSEM" }, DataType::Text, InOut);
  add({ "SPLCELK" }, DataType::Text, In);
  add({ "ZAPVYSL" }, DataType::Text, InOut);
  for (const char* n : { "1", "2", "3", "4", "5" }) {
    add({ QString("ZKVYSL") + n }, DataType::Text, InOut);
    add({ QString("ZKVYSLB") + n }, DataType::Number, InOut);
    add({ QString("ZKDATUM") + n }, DataType::Date, InOut);
    add({ QString("ZKUCIT") + n, QString("ZKPOZN") + n, QString("ZVYSL") + n }, DataType::Text, InOut);
    add({ QString("ZDATUM") + n }, DataType::Date, InOut);
    add({ QString("ZUCIT") + n, QString("ZPOZN") + n }, DataType::Text, InOut);
  }
  add({ "PITAG", "AKTSKR" }, DataType::Text, In);
  add({ "WZKOUS", "ZAPIS", "REFERENT", "AFZNAMKY", "POUZIVAJIBODY" }, DataType::Number, In);
  add({ "SFAK", "DRUH", "STAV" }, DataType::Text, In);
  add({ "DSTAV", "MAXDATUM" }, DataType::Date, In);
  add({ "PACHATEL" }, DataType::Text, In);
  add({ "ERRKODY", "ERRPOLOZKY" }, DataType::Text, Out);
  add({ "VYSLECTS", "ZACOU" }, DataType::Text, InOut);
  add({ "REPA" }, DataType::Text, In);
  add({ "REPAZ", "REPAK" }, DataType::Text, Out);
  add({ "PUVDATUM" }, DataType::Date, InOut);
  add({ "POKUS" }, DataType::Text, Out);
  add({ "DATUM" }, DataType::Date, Out);
  return params;
}

}  // namespace

static const StoredProcedure writeResults("ZAPISVYSLEDEK7", Declared(), WriteResults);
