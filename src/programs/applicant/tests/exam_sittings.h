// Who sits which examination, and when, as "Rozdělování ke zkouškám" finds it before it gives the terms.
#pragma once
#include "domain/applicants/exam_terms.h"
#include "shell/faculty_parameters.h"

class Dataset;

// The times of the applicants, one after another.
struct Schedule {
  QDateTime First = {}, Next = {};                // null = no time is given
  int Gap = 0;                                    // seconds
  std::optional<std::pair<int, int>> Break = {};  // seconds of the day

  void Advance();
  bool RunsIntoNight() const;  // more applicants were chosen than fit into a day
};

struct Sitting {
  int Application = 0, Term = 0;  // 0 = the field has none for this part
  int FieldKey = 0;
  QString Field = {};
  bool Entered = false;  // some of what is to be written was given before
  bool Examined = false, Invited = false;
  bool SitsNoMore = false;  // is admitted without an examination, or his decision has left
  bool Substitute = false;
  bool Listed = true;   // else only the person's listed applications follow it
  QDateTime Time = {};  // the present one
  bool Settled() const { return Entered || Examined; }
  bool IsOver() const;  // whoever has applied since, or did not come, sits the examination at another time
};

// Who is examined: a person in one admission. An earlier one, and another round of the year, had examinations of their
// own. By the key of each listed application.
QHash<QString, QString> ReadExaminees();

struct SittingsToRead {
  int Term = 0;       // 0 = the part decides which one it is
  QString Part = {};  // its code
  bool OncePerPerson = false;
  NumberedValues<QString, 1, kExamTerms> Entered = {};  // of each term: the condition that some of it was given before
};

// Of each examinee those of the listed applications, and of others that they follow.
QHash<QString, std::vector<Sitting>> ReadSittings(const SittingsToRead& which);

// An expression on the key of an application: how many invitations and decisions have left, after which the applicant
// does not hear of another time by himself.
QString LettersWithTerm(const QString& application);

// Shows who of the applications with these keys, which have got a term, is examined for another field of the faculty,
// too, before this examination is over, which takes so many seconds.
void ShowCalledTwiceAtOnce(const QSet<QString>& applications, int seconds = 0);

// By its term an examination is given to each application. Those that share a common part are examined together.
class CommonSittings {
 public:
  void ReadParts(int term);  // 0 = none
  void Forget() { sat_.clear(); }
  void Note(const QString& examinee, const Sitting& sitting);
  // Another application of the person in which a part is examined that this one shares.
  Sitting Elsewhere(const QString& examinee, const Sitting& sitting) const;

 private:
  QHash<int, QStringList> parts_;                // of each field, in the chosen term
  QHash<QString, QHash<QString, Sitting>> sat_;  // of each examinee: such parts, and where he sits them
};
