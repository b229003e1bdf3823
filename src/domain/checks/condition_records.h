// What the recomputation of state-exam conditions and that of the deadlines of clausura papers share: the rows of
// SZZKOUS, the log and the transaction. Only these two include it.
#pragma once
#include "domain/checks/state_exam_condition_check.h"

struct ConditionDates {
  QDate Met = {}, From = {}, To = {};  // VZNIK, TERMINOD, TERMINDO
  bool operator==(const ConditionDates&) const = default;
};

struct ConditionRecord {
  QString Subject = {};
  QString FormerSubject = {};  // before it was changed by hand
  QString Type = {};           // empty computed, KLP a clausura paper, RUC entered by hand
  ConditionDates Dates = {};
  bool DatesByHand = false;
  bool Passed = false;

  bool HasDates(const ConditionDates& dates) const { return !DatesByHand && Dates == dates; }
  bool WasChangedByHand() const { return DatesByHand || !FormerSubject.isEmpty(); }
};

class ConditionRun {
 public:
  explicit ConditionRun(const StateExamConditionsQuery& query) : query_(query) {}
  virtual ~ConditionRun() = default;
  StateExamConditions Run(const QString& title);  // the title heads the log

 protected:
  virtual QChar Recompute() = 0;                           // throws Error
  void WriteTogether(const std::function<void()>& write);  // one transaction, with the study and its records_ locked in
  const ConditionRecord* Find(const QString& type, QString ConditionRecord::*column, const QString& subject) const;
  void Insert(const ConditionRecord& record, const QDate& firstDeadline = {}) const;
  void Update(const ConditionRecord& record, const ConditionDates& dates) const;
  bool Delete(const ConditionRecord& record, const QString& caption) const;  // false: it was changed by hand and stays
  void Log(const QString& text) const;

  const StateExamConditionsQuery& query_;
  StateExamConditions result_;
  std::vector<ConditionRecord> records_;
};
