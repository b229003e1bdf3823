// How a fee was paid, in the words that windows and letters show.
#pragma once

struct FeePaymentQuery {
  QString PersonId = {}, FeeId = {};
  QString Condition = {};   // written by the program
  QString FisFaculty = {};  // also payments whose record is missing there
};
QString GetFeePaymentText(const FeePaymentQuery& query);  // how a fee was paid
