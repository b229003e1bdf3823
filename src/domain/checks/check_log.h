// The log of a check run, which some faculties keep in KONTRLOG, KONTRPLLOG and KONTRPLDLLOG. It is collected while the
// check runs and written when there is a verdict, so a run without one leaves nothing.
#pragma once

struct CheckDetail {  // a number that does not apply is -1
  QChar Kind = {};
  QChar Verdict = {};
  QString Subject = {}, Note = {};
  int Limit = -1, Credits = -1, CappedCredits = -1, Minimum = -1;
};

struct CheckRunEntry {
  int Study = 0, Year = 0;
  QString Plan = {}, Term = {};
  QChar Verdict = {};
};

class CheckLog {
 public:
  CheckLog();  // decides by the user's faculty and the installation's switch whether anything is logged
  bool Enabled() const { return enabled_; }

  void BeginTerm(const QString& subPlan);
  void EndTerm(QChar verdict);          // all terms of that sub-plan get the letter
  void Add(const CheckDetail& detail);  // to the term that was begun last
  // Writes all or nothing. The verdict stands either way; the user is told when it was not logged.
  void Write(const CheckRunEntry& run) const;

 private:
  struct Term {
    QString SubPlan = {};  // empty for the details that come before the first term
    QChar Verdict = '-';
    std::vector<CheckDetail> Details = {};
  };
  const bool enabled_;
  std::vector<Term> terms_{ 1 };
};
