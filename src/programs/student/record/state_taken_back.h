// A graduation, an end or an interruption that was entered by mistake and is taken back. What its save had ended goes
// on again, as the record of changes knows it; what nobody can give back by himself is named. The save of a study uses
// it.
#pragma once

class Dataset;

class StateTakenBack {
 public:
  // None unless the running edit lets the study go on since the day on which the wrong state began.
  static std::optional<StateTakenBack> In(Dataset& study);

  void GiveBackColumns(Dataset& study);   // of the edited row, before it is written
  void GiveBackRows(QStringList& notes);  // a part of the save
  QString Report() const;                 // afterwards: what was given back, and what is missing; "" = nothing

 private:
  int RowBefore();
  bool WasStoppedOn(const QDate& day) const;
  void GiveBackNextState(Dataset& study, Dataset& former);
  void GiveBackPayments();

  int study_ = 0;
  QString state_ = {};  // the wrong one
  QDate since_ = {};
  bool studies_ = false;  // else he was interrupted and not ended: nobody is paid then
  int change_ = 0;        // number of the change that entered it; 0 = the record does not reach so far
  int stop_ = 0;          // of the one that planned it, or else entered it; of the first of several wrong ones
  QDate goesOn_ = {}, scholarshipGoesOn_ = {};  // since these days, as if nothing had happened; null = since another
  QStringList given_, missing_;
};
