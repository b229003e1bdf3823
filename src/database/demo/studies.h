// Studies of the demonstration data: each student lives through his years, passes and fails, interrupts, repeats,
// leaves or graduates, and what the offices would have written down about it is written.
#pragma once
#include "database/demo/people.h"

struct Subject {
  QString Code = {}, Kinds = {}, Department = {};  // kinds of examination, one character for each semester
  int Credits[2] = {};
};

struct StudyField {
  int Id = 0, Accreditation = 0, Years = 0;
  QString Faculty = {}, Kind = {}, Form = {}, Code = {}, Programme = {}, Register = {}, Officer = {}, Plan = {},
          Department = {};
  std::map<std::pair<int, int>, std::vector<Subject>> Subjects = {};  // by year of study and semester
  std::vector<Subject> Optional = {};
};

struct University {
  explicit University(TableWriter& writer);
  std::vector<StudyField> Fields = {};
  std::map<QString, std::vector<QString>> Teachers = {};                         // by department
  const StudyField* Follow(const StudyField& field, const QString& kind) const;  // the department's field of that kind
};

// A study while it is made; the row of STUDIUM is written last.
struct Study {
  const StudyField& Field;
  const Person& Owner;
  Dice& Luck;
  int Id = 0;
  int Begun = 0;    // academic year
  int Ability = 0;  // 0 to 100
  char State = 'S';
  QDate Enters = {};  // the programme
  QDate Since = {}, Until = {};
  int YearOfStudy = 1, Year = 0;  // SROC, SSKR
  QString Reason = {}, Result = {};
  int Marx = 0;                                      // subjects enrolled so far
  int Enrolled = 0;                                  // year of study whose subjects were enrolled last
  QSet<QString> Chosen = {};                         // optional subjects
  int Credits = 0, GradeSum = 0, Grades = 0;         // credits of the last finished year
  std::vector<std::pair<Subject, int>> Failed = {};  // with the times enrolled
  QString Financing = "1";
  QString Supervisor = {};
  QDate LastExamination = {}, Graduates = {};  // the state examination is passed on the day of the graduation
  QDate Breaks = {};                           // the running year ends here before its time
  char Fate = 0;                               // a state that must occur this year; T came from another school
};

struct DemoTime {
  QDate Today;
  int Year;  // academic year that runs
};

class StudyMaker {
 public:
  StudyMaker(TableWriter& writer, const University& university, const DemoTime& time)
      : writer_(writer), university_(university), time_(time) {}
  // The study and, after a bachelor's degree, perhaps the one that follows. Returns the number of studies made.
  int Make(Dice& dice, const Person& person, const StudyField& field, int begun, char fate = 0);
  void OfferTheses();  // topics that nobody has yet

 private:
  void Live(Study& study);
  void EndOfYear(Study& study, int enrolled);
  void Change(Study& study, char state, const QDate& date);  // the state before goes into the history
  void Interrupt(Study& study, const QDate& from);
  void Graduate(Study& study);
  void WriteStudy(const Study& study);

  // study_records.cpp
  struct Enrolment {
    const Subject& What;
    int Semester = 1, Times = 1;
  };
  int EnrolYear(Study& study);  // credits enrolled
  void AddExamination(Study& study, const Enrolment& enrolment);
  void AddThesis(const Study& study);

  // study_papers.cpp
  struct Fee {
    const char* Type;
    const char* Symbol;
    int Amount;
  };
  void AddMoney(const Study& study);  // fees, payments, scholarships
  void AddFee(const Study& study, const Fee& fee, int year);
  void AddPapers(const Study& study);  // decisions, calls, requests

  TableWriter& writer_;
  const University& university_;
  const DemoTime time_;
  int next_ = 1;
};
