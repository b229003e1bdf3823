// Whether a payer has the fee already that a bulk charge is about to write for him. A list is charged again: a run that
// was interrupted goes on, and others came later.
//
// He has it if he was charged the same price for the same semester and days. Any other fee of its type for the
// same time may be for the same thing or for another, and so may all of a type such as that of courses: the clerk is
// asked, once for the day of each earlier run and for each price that was another. The rest are other fees.
#pragma once
#include "domain/fees/money.h"

struct ChargedFee {
  QString Type = {}, Year = {}, Semester = {}, Currency = {};
  Money Amount = 0;
  QDate From = {}, Until = {};
};

struct SimilarFee {
  QDate Origin = {};
  bool OfOtherStudy = false;
  QString OtherPrice = {};  // with its currency; empty: the same, which the price list may have for each payer
  std::strong_ordering operator<=>(const SimilarFee&) const = default;
};
struct EarlierFee {
  bool HasIt = false;
  bool OnlyVoid = false;                 // what he has
  bool Removed = false;                  // or made void: a clerk has let one like it go, perhaps to let the payer off
  std::vector<SimilarFee> Similar = {};  // the newest first
};
// Studies and applications are numbered apart. Who was transferred may have it with his former study, and who has two
// studies with the other one. Who has paid ahead for a study that ended before the time of that fee is asked about,
// too. Throws DbError.
EarlierFee FindEarlierFee(const QVariant& payer, const ChargedFee& fee);
