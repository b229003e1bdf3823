// Writes one other fee for each study or application of a list. The bulk generation window reads its entries once and
// hands over the records one by one.
#pragma once
#include "domain/fees/charged_before.h"

class Dataset;

struct BulkFeeEntries {  // with ByAdmissionYear, what is empty comes from the price list
  QString Type = {}, Currency = {};
  std::optional<Money> Price = {};
  QString PriceListOf = {};  // the year whose price list had the price; empty: it was typed
  QDate Origin = {}, Due = {}, From = {}, Until = {}, InForce = {}, Delivered = {};
  QString Year = {}, PriceYear = {};
  int Semester = 0;
  QString VariableSymbol = {}, SpecificSymbol = {}, Letter = {}, Point = {};
  bool AsksVariableSymbol = false, AsksSpecificSymbol = false;  // of the database, for each record
  bool ByAdmissionYear = false, NoLetter = false, NoPoint = false, PriceYearIsAdmissionYear = false;
  QString LacksPriceOf = {};  // the year without a price of the faculty, which had one the year before
};

QString BulkFeeRecordSource();  // the columns that a record needs, with their "from"

class BulkFeeRun {
 public:
  QStringList Log;
  bool HadErrors = false;
  int Done = 0, Doubtful = 0;  // of the first those who may have been charged before
  int Leaving = 0;             // and those who interrupt or leave, or have asked to
  int Removed = 0;             // and those whose same fee a clerk has removed or made void
  int OtherPrice = 0;          // and those for whose study the price list has another price
  int CommonPrice = 0;         // and those for whom the faculty may not have entered the new one yet

  int Had = 0;       // who has the same fee already, and got no other
  int OnlyVoid = 0;  // and whose same fee is void

  explicit BulkFeeRun(const BulkFeeEntries& entries) : entries_(entries) {}
  void Generate(Dataset& listed);  // throws Abort when the user refuses empty symbols
  QString Summary() const;         // of those to look at, and of those who had it; mostly empty

 private:
  bool FindSymbols(Dataset& record, BulkFeeEntries& fee, const QString& year);
  void Insert(Dataset& record, const BulkFeeEntries& fee);
  std::optional<bool> IsForOtherThing(const SimilarFee& fee) const;  // none: the user has not told it
  const SimilarFee* PerhapsForSameThing(const std::vector<SimilarFee>& similar) const;
  bool MayChargeAgain(const QString& whoHasIt, const SimilarFee& similar);

  const BulkFeeEntries entries_;
  bool emptySymbolsAccepted_ = false;
  std::map<SimilarFee, bool> forOtherThing_;  // those that payers have already; the user has told it
};

struct FeePeriod {
  QDate From = {}, Until = {};
};
// Fills the empty ends from the faculty's calendar: the academic year for the period kind "R", else the semester.
FeePeriod NaplnPlatnosti(FeePeriod period, const QString& faculty, const QString& kind, int year, int semester);
