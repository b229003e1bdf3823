// Whether a payer has the fee already that a bulk charge is about to write for him. A list is charged again: a run that
// was interrupted goes on, also on another day, and others came later.
#pragma once
#include "domain/fees/price_list.h"

struct ChargedFee {  // what tells the fees of a payer apart
  QString Type = {}, Year = {}, Semester = {}, Letter = {}, Point = {}, Currency = {}, SpecificSymbol = {};
  Money Amount = 0;
  QDate From = {}, Until = {}, Origin = {};
  QDateTime Written = {};
  bool InForce = true;
  bool ByHand = false;  // for this payer alone
};

struct PriceListTerms {
  FeePrice Own = {};         // what the price list has for this study
  bool GavePrice = false;    // the new fee has its price from there, perhaps from another row
  QStringList Grounds = {};  // of all its rows for the type, as GroundOf tells them
};
QString GroundOf(const QString& letter, const QString& point);

// A clerk may have put right what an earlier fee says, or have entered it by hand, mostly without its year; the price
// list and the calendar may have changed; and each run may be entered in another way.
bool IsSameFee(const ChargedFee& had, const ChargedFee& fee, const PriceListTerms& listed);
// With other days, or another price for the year, it may be another fee. That is for the clerk to say.
bool IsSimilarFee(const ChargedFee& had, const ChargedFee& fee, const PriceListTerms& listed);

enum class ChargedBefore { No, Similar, Same };
struct SimilarFee {
  QDate Origin = {};
  bool OfOtherStudy = false;
  QString Price = {};  // with its currency
};
struct EarlierFee {
  ChargedBefore Found = ChargedBefore::No;
  bool InForce = true;
  bool Removed = false;                  // or made void: a clerk has let one like it go, perhaps to let the payer off
  std::vector<SimilarFee> Similar = {};  // the newest first; none beside the same one
};
// Studies and applications are numbered apart. Who was transferred may have it with his former study, and who has two
// studies with the other one. Throws DbError.
EarlierFee FindEarlierFee(const QVariant& payer, const ChargedFee& fee, const PriceListTerms& listed);
