/*
 * Enrols a study in the subjects of one academic year, plays out their credits and examinations
 * with the study's dice, and writes the rows of ZKOUS and DIPL. EnrolYear picks the subjects and
 * hands each to AddExamination, which lets Take decide every semester of it and then writes one
 * row for each. What they share lives in Study: earned credits and grades add up there, and a
 * failed subject waits there until the next call of EnrolYear enrols it again. Theses are written
 * apart from this, from the state the study has reached by then.
 */
#include "database/demo/studies.h"

namespace {

// Grades and Dates fill from the front, and Attempts says how many of them count. Slots not used
// stay zero or unset and reach the table as NULL. Result is a grade from '1' to '4' whenever Take
// has counted an attempt.
struct Part {  // one semester of an enrolled subject
  char Kind = 'K';
  char Result = '-';
  bool Credit = false, Passed = false;
  QDate CreditOn = {}, Done = {};
  int Attempts = 0;
  char Grades[3] = {};
  QDate Dates[3] = {};
};

// Turns the zero of an unused grade into an empty text, which Cell stores as NULL.
std::string One(char letter) { return letter ? std::string(1, letter) : std::string(); }

// Nobody examines on Saturdays, on Sundays and at Christmas.
QDate WorkingDay(QDate day) {
  // All conditions are asked again after each step, because leaving one kind of closed day may
  // lead into another. 23 December moves to 3 January, and on to Monday when that is a weekend.
  while (day.dayOfWeek() > 5 || (day.month() == 12 && day.day() > 22) || (day.month() == 1 && day.day() < 3))
    day = day.addDays(1);
  return day;
}

// Ability gives up to 60 points and luck 0 to 59. With ability 100 the sum is at least 60, so the
// worst grade is '2'; with ability 0 it ends at 59, so '1' is out of reach and 28 throws of 60
// fail.
char Grade(Dice& dice, int ability) {
  const int luck = ability * 6 / 10 + dice.Below(60);
  return luck >= 72 ? '1' : luck >= 50 ? '2' : luck >= 28 ? '3' : '4';
}

// Plays one semester of a subject. Nothing dated after the limit happens, so a running semester
// ends up partly done. Kind 'Z' asks for a credit alone, '*' for a credit and then an examination,
// and the other kinds for an examination alone.
Part Take(const Study& study, char kind, int semester, const QDate& limit) {
  Dice& dice = study.Luck;
  Part part{ kind };
  const bool needsCredit = kind == 'Z' || kind == '*', needsExamination = kind != 'Z';
  const int year = study.Year + 1;
  QDate day = WorkingDay(semester == 1 ? dice.Day(QDate(study.Year, 12, 8), QDate(year, 1, 12))
                                       : dice.Day(QDate(year, 5, 5), QDate(year, 5, 25)));
  // From an ability of 40 upwards the chance reaches 100 and everybody comes.
  if (!dice.Chance(60 + study.Ability)) return part;  // did not come
  if (needsCredit) {
    // Without the credit there is no examination either: the part goes back with the result '-'
    // and no attempts.
    if (day > limit || !dice.Chance(93)) return part;
    part.Credit = true;
    part.CreditOn = part.Done = day;
    part.Result = 'Z';
    // For '*' the credit alone is not enough, so Passed stays false until a grade decides. If the
    // limit comes first, the part keeps the result 'Z' without being passed.
    part.Passed = !needsExamination;
  }
  if (!needsExamination) return part;
  day = WorkingDay(day.addDays(dice.Between(12, 25)));
  // Three attempts at most, as Grades and Dates have three places. Result, Done and Passed follow
  // the latest attempt.
  while (part.Attempts < 3 && day <= limit) {
    const char grade = Grade(dice, study.Ability);
    part.Grades[part.Attempts] = grade;
    part.Dates[part.Attempts++] = day;
    part.Result = grade;
    part.Done = day;
    part.Passed = grade != '4';
    if (part.Passed) break;
    day = WorkingDay(day.addDays(dice.Between(7, 16)));
  }
  return part;
}

struct Topic {
  const char* Department;
  const char* Title;
  const char* English;
};
// Departments are matched by these codes. AddThesis needs at least one topic for the department of
// its field, since a draw from an empty list would divide by zero. OfferTheses needs a field of
// kind "N" for every department named here.
constexpr Topic topics[] = {
  { "INF", "Rozpoznávání ručně psaných číslic", "Recognition of Handwritten Digits" },
  { "INF", "Plánování rozvrhu pomocí heuristik", "Heuristic Timetabling" },
  { "INF", "Nástroj pro vizualizaci grafových algoritmů", "A Tool for Visualising Graph Algorithms" },
  { "INF", "Zabezpečení domácí sítě", "Securing a Home Network" },
  { "INF", "Mobilní aplikace pro turistické trasy", "A Mobile Application for Hiking Trails" },
  { "INF", "Komprese textu s předem známým slovníkem", "Text Compression with a Known Dictionary" },
  { "MAT", "Numerické řešení rovnice vedení tepla", "Numerical Solution of the Heat Equation" },
  { "MAT", "Markovské řetězce v pojišťovnictví", "Markov Chains in Insurance" },
  { "MAT", "Konvexní optimalizace a její užití", "Convex Optimisation and Its Applications" },
  { "MAT", "Odhady parametrů z malých výběrů", "Parameter Estimates from Small Samples" },
  { "BIO", "Společenstva bezobratlých v pramenech", "Invertebrate Communities of Springs" },
  { "BIO", "Vliv sucha na klíčení lučních rostlin", "Drought and the Germination of Meadow Plants" },
  { "BIO", "Hnízdění jiřičky obecné ve městě", "Nesting of the House Martin in Towns" },
  { "BIO", "Genetická proměnlivost populací čolka", "Genetic Variation of Newt Populations" },
  { "HIS", "Město a jeho cechy v 16. století", "A Town and Its Guilds in the 16th Century" },
  { "HIS", "Obecní kroniky jako historický pramen", "Village Chronicles as a Historical Source" },
  { "HIS", "Stavba železnice a proměna venkova", "The Railway and the Changing Countryside" },
  { "HIS", "Školství na panství v době josefinské", "Schools on an Estate in the Josephine Era" },
  { "CES", "Nářeční prvky v současné próze", "Dialect in Contemporary Prose" },
  { "CES", "Obraz domova v exilové poezii", "The Image of Home in the Poetry of Exile" },
  { "CES", "Slovosled v mluvených projevech", "Word Order in Spoken Czech" },
  { "CES", "Proměny české balady", "Changes of the Czech Ballad" },
  { "PSY", "Zvládání zátěže u studentů prvních ročníků", "Coping with Stress in First-Year Students" },
  { "PSY", "Spánek a pozornost dospívajících", "Sleep and Attention in Adolescents" },
  { "PSY", "Motivace dobrovolníků", "The Motivation of Volunteers" },
  { "PSY", "Paměť na tváře a věk svědka", "Memory for Faces and the Age of Witnesses" },
};

}  // namespace

// Writes one enrolled subject, one row for each semester it lasts, and adds its outcome to the
// study. Kinds may hold two characters at most, the size of the array of parts.
void StudyMaker::AddExamination(Study& study, const Enrolment& enrolment) {
  const auto& [subject, semester, times] = enrolment;
  // A year that breaks off early has no examinations after the break, and no year has any after
  // today.
  const QDate limit = study.Breaks.isValid() ? std::min(study.Breaks, time_.Today) : time_.Today;
  // The number counts the subjects of the whole study and is padded to five digits, so the seventh
  // is "00007". Both semesters of a subject share it and differ in ZNSEM.
  const QString marx = QString("%1").arg(++study.Marx, 5, 10, QChar('0')), year = QString::number(study.Year),
                roc = QString::number(study.YearOfStudy);
  const auto& teachers = university_.Teachers.at(subject.Department);
  // The last two digits of the code choose the teacher, so a subject keeps the same one for all
  // students. With four teachers, a code ending in 07 takes the one at index 3.
  const QString teacher = teachers[size_t(subject.Code.right(2).toInt()) % teachers.size()];
  const bool final = subject.Kinds == "1" || subject.Kinds == "D";
  const int parts = int(subject.Kinds.size());
  const bool recognised = study.Fate == 'T' && study.Year == study.Begun && semester == 1;
  Part taken[2];
  bool whole = true;
  for (int i = 0; i < parts; ++i) {
    taken[i] = Take(study, subject.Kinds[i].toLatin1(), semester + i, limit);
    // A state examination must not fail here, because the graduation has already been decided. Its
    // last attempt becomes a '3', and if there was no attempt, a first one is made up.
    if (final && !taken[i].Passed)
      taken[i].Attempts = std::max(1, taken[i].Attempts),
      taken[i].Result = taken[i].Grades[taken[i].Attempts - 1] = '3', taken[i].Passed = true;
    // The whole part is replaced, which also drops its attempts and grades. A recognised subject
    // therefore earns its credits but stays out of the average.
    if (recognised)
      taken[i] = { .Kind = taken[i].Kind, .Result = 'U', .Passed = true, .Done = QDate(study.Year, 10, 12) };
    if (final) taken[i].Done = taken[i].Dates[std::max(0, taken[i].Attempts - 1)] = study.Graduates;
    // An unset date sorts before every set one, so a part that never took place changes nothing.
    study.LastExamination = std::max(study.LastExamination, taken[i].Done);
    whole &= taken[i].Passed;
  }
  // A second loop, because each row also says whether the whole subject was passed, and that is
  // known only after its last semester.
  for (int i = 0; i < parts; ++i) {
    const Part& part = taken[i];
    const std::string attempts = std::to_string(part.Attempts);
    // Grades 1 to 4 become A, C, E and F. Without an attempt the result may be '-', 'Z' or 'U',
    // none of which may serve as an index here.
    const char ects = part.Attempts == 0 ? 0 : "ACEF"[part.Result - '1'];
    writer_.AddRow("ZKOUS", {
      { "ZIDENT", study.Id }, { "ZMARX", marx }, { "ZNSEM", i + 1 }, { "ZPOVINN", subject.Code }, { "ZSKR", year },
      { "ZSKR2", year }, { "ZSEM", semester + i }, { "ZTYP", subject.Kinds }, { "ZROC", roc }, { "ZROC2", roc },
      { "ZBODY", subject.Credits[i] }, { "ZBODYCELK", i == 0 ? subject.Credits[0] + subject.Credits[1] : 0 },
      { "ZDZAPIS", QDate(study.Year, 9, 28) }, { "ZSIGNR", times > 1 ? std::to_string(times) : "" },
      { "ZPOKUS", attempts }, { "ZVT", attempts }, { "ZVYSL", One(part.Result) }, { "ZVYSLECTS", One(ects) },
      { "ZDATUM", part.Done }, { "ZSPLSEM", recognised ? "U" : part.Passed ? "S" : "N" },
      { "ZZACOU", recognised ? "V" : "" }, { "ZSPLCELK", whole ? "S" : "N" }, { "ZZAPVT", part.Credit ? "1" : "0" },
      { "ZZAPVYSL", part.Credit ? "Z" : "-" }, { "ZZAPSPLSEM", part.Credit ? "S" : "N" },
      { "ZZVYSL1", part.Credit ? "Z" : "" }, { "ZZDATUM1", part.CreditOn },
      { "ZZUCIT1", part.Credit ? teacher : QString() }, { "ZKVYSL1", One(part.Grades[0]) },
      { "ZKDATUM1", part.Dates[0] }, { "ZKUCIT1", part.Attempts > 0 ? teacher : QString() },
      { "ZKVYSL2", One(part.Grades[1]) }, { "ZKDATUM2", part.Dates[1] },
      { "ZKUCIT2", part.Attempts > 1 ? teacher : QString() }, { "ZKVYSL3", One(part.Grades[2]) },
      { "ZKDATUM3", part.Dates[2] }, { "ZKUCIT3", part.Attempts > 2 ? teacher : QString() }, { "ZKDO", "REFERENT" },
      { "ZDT", part.Done.isValid() ? part.Done : QDate(study.Year, 9, 28) }
    });
    // Credits are counted by semester, even when the other semester of the subject failed. The
    // average takes passed grades only, so a '4' never enters it.
    if (part.Passed) study.Credits += subject.Credits[i];
    if (part.Passed && part.Attempts) study.GradeSum += part.Result - '0', ++study.Grades;
  }
  if (!whole) study.Failed.push_back({ subject, times });
}

// Returns the credits enrolled. Those earned gather in study.Credits, which starts from zero on
// each call.
int StudyMaker::EnrolYear(Study& study) {
  int credits = 0;
  study.Credits = 0;
  const auto enrol = [&](const Subject& subject, int semester, int times) {
    credits += subject.Credits[0] + subject.Credits[1];
    AddExamination(study, { subject, semester, times });
  };
  // The list is taken out of the study first, because AddExamination appends to it again while
  // this loop runs. A subject of one semester returns to the semester its code tells: last digit 3
  // gives the first, 4 the second.
  for (const auto& [subject, times] : std::exchange(study.Failed, {}))
    enrol(subject, subject.Kinds.size() > 1 ? 1 : 1 + (subject.Code.back().digitValue() + 1) % 2, times + 1);
  // Whoever repeats a year has had its subjects already and enrols just the failed ones.
  if (study.Enrolled == study.YearOfStudy || study.Field.Subjects.empty()) return credits;
  study.Enrolled = study.YearOfStudy;
  // A field with subjects must have optional ones as well, since Below divides by their number.
  const int firstOptional = study.Luck.Below(int(study.Field.Optional.size()));
  for (int semester : { 1, 2 }) {
    const auto subjects = study.Field.Subjects.find({ study.YearOfStudy, semester });
    if (subjects == study.Field.Subjects.end()) continue;
    for (const Subject& subject : subjects->second) enrol(subject, semester, 1);
    if (study.YearOfStudy == study.Field.Years) continue;
    const auto& offered = study.Field.Optional;
    // The start moves with semester and year: from 3, in the second year with ten subjects
    // offered, it is 8 in the first semester and 9 in the second. If every subject of that kind
    // has been chosen before, the semester gets none.
    const size_t first = size_t(firstOptional + semester + 2 * study.YearOfStudy) % offered.size();
    for (size_t next = 0; next < offered.size(); ++next) {  // or another one of that kind, when he has had it
      const Subject& subject = offered[(first + next) % offered.size()];
      if (subject.Kinds != offered[first].Kinds || study.Chosen.contains(subject.Code)) continue;
      study.Chosen << subject.Code;
      enrol(subject, semester, 1);
      break;
    }
  }
  return credits;
}

// Writes the thesis as the study's present state and year leave it: defended in state 'A', given
// up when the year is over or the state is 'Z', and otherwise still in work.
void StudyMaker::AddThesis(const Study& study) {
  const StudyField& field = study.Field;
  std::vector<const Topic*> offered;
  for (const Topic& topic : topics) {
    if (field.Department == topic.Department) offered.push_back(&topic);
  }
  const Topic& topic = *study.Luck.Of(offered);
  const auto& teachers = university_.Teachers.at(field.Department);
  const QString supervisor = study.Supervisor.isEmpty() ? study.Luck.Of(teachers) : study.Supervisor;
  const bool defended = study.State == 'A', late = study.Year < time_.Year || study.State == 'Z';
  // The day of handing in is drawn even when the thesis is not defended and the date goes unused.
  const QDate assigned = std::min(time_.Today, QDate(study.Year, 10, study.Luck.Between(10, 30))),
              handedIn(study.Year + 1, 5, study.Luck.Between(5, 15));
  // An undefended thesis has DZAMEK 'Z' in 70 cases of 100, 'A' in 18 (60 % of the other 30) and
  // nothing in 12. The opponent is the teacher after the supervisor in the list, and after the
  // last comes the first.
  writer_.AddRow("DIPL", {
    { "DIDENT", study.Id }, { "DOBOR", field.Code }, { "DNOBOR", field.Register }, { "DFAK", field.Faculty },
    { "DFST", field.Form }, { "DTYP", field.Kind == "B" ? "B" : field.Kind == "N" ? "D" : "I" },
    { "DZAMEK", defended || study.Luck.Chance(70) ? "Z" : study.Luck.Chance(60) ? "A" : "" },
    { "DUZAVRENO", defended ? "V" : late ? "W" : "" }, { "DNEDOKONCENIDUVOD", !defended && late ? "V" : "" },
    { "DEXPORT", !defended && late ? "N" : "" },
    { "DOBHAJOBA", defended ? "O" : "" }, { "DDOBHAJOBA", defended ? study.Since : QDate() },
    { "DDUSPECH", defended ? study.Since : QDate() }, { "DSKR", QString::number(study.Year) },
    { "DUSTAV", field.Department }, { "DNAZEV", topic.Title }, { "DANAZEV", topic.English }, { "DJAZYK", "CZE" },
    { "DVEDOUCI", supervisor },
    { "DOPONENT", defended ? teachers[(size_t(std::ranges::find(teachers, supervisor) - teachers.begin()) + 1) %
                                      teachers.size()] : QString() },
    { "DDVYPSANO", assigned.addDays(-30) }, { "DDPRIHLASEN", assigned.addDays(-7) }, { "DDZADANO", assigned },
    { "DDTERMINODEVZDANI", QDate(study.Year + 1, 5, 15) }, { "DDODEVZDANI", defended ? handedIn : QDate() },
    { "DDODEVZDANIELEKTRONICKE", defended ? handedIn : QDate() }, { "DODEVZDALVSE", defended ? "T" : "" },
    { "DODEVZDALVTERMINU", defended ? "T" : "" }, { "DKDO", "REFERENT" }, { "DDT", defended ? study.Since : assigned }
  });
}

// These rows carry no DIDENT, so they belong to no study. Each takes the first field of kind "N"
// in the topic's department, which must exist because the result of the search is used directly.
void StudyMaker::OfferTheses() {
  const QDate offered = time_.Today.addDays(-20);
  for (const Topic& topic : topics) {
    const auto field = std::find_if(university_.Fields.begin(), university_.Fields.end(), [&](const StudyField& any) {
      return any.Department == topic.Department && any.Kind == "N";
    });
    const qint64 id =
        writer_.AddRow("DIPL", {
      { "DOBOR", field->Code }, { "DNOBOR", field->Register }, { "DFAK", field->Faculty }, { "DTYP", "D" },
      { "DSKR", QString::number(time_.Year) }, { "DUSTAV", field->Department }, { "DNAZEV", topic.Title },
      { "DANAZEV", topic.English }, { "DJAZYK", "CZE" }, { "DVEDOUCI", university_.Teachers.at(field->Department)[0] },
      { "DDVYPSANO", offered }, { "DKDO", "REFERENT" }, { "DDT", offered }
    });
    writer_.AddRow("DIPLOBOR", { { "DID", id }, { "OBOR", field->Code } });
  }
}
