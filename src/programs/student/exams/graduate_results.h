// Results of a study that has ended change only after a question, and the average at the graduation follows them. The
// windows of results and the deletion of examinations ask here.
#pragma once
#include "platform/data/dataset.h"

// "Opravdu chcete smazat zkoušku"; the answer is yes for a study that goes on.
bool ConfirmChangeAfterEnd(const QString& state, const QString& exam, const QString& question);

// Made before the results change, in the same transaction.
class AverageOfGraduate {
 public:
  AverageOfGraduate(int study, const QString& state);
  // Stores the new one, unless the former was typed by hand. The text tells the user; "" = nothing has changed.
  QString Follow() const;

 private:
  int study_ = 0, before_ = 0;  // study_ 0 = it stays as it is
  QString faculty_ = {};
};
