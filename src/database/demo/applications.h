// Applications of the demonstration data for the next academic year, in all stages up to the appeal.
#pragma once
#include "database/demo/studies.h"

class ApplicationMaker {
 public:
  ApplicationMaker(TableWriter& writer, const University& university, const DemoTime& time)
      : writer_(writer), university_(university), time_(time) {}
  void Make(Dice& dice, const Person& person, const StudyField& field);  // for the next academic year

 private:
  void Appeal(Dice& dice, qint64 id, const QDate& decided);
  void AddFee(Dice& dice, const Person& person, const StudyField& field, qint64 id, const QDate& applied, bool paid);

  TableWriter& writer_;
  const University& university_;
  const DemoTime time_;
};
