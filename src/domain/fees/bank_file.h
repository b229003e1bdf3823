// Reads the statement files of the bank: that of the crown account, and that of the euro account.
#pragma once
#include "domain/fees/money.h"

struct BankPayment {
  // The day and the number of the line within it: the same file gives the same numbers every time.
  QString Id = {};
  QDate Credited = {};
  Money Amount = 0;  // in its own currency
  QString Currency = "CZK";
  QString Account = {}, AccountName = {}, VariableSymbol = {}, SpecificSymbol = {}, Text = {};
  bool FromEuroAccount = false;
  int Twins = 0;     // payments of the file that say the same and are stored before this one
  int FreeFrom = 0;  // from this number of the day on, no line of the file has one
  QString IdOf(int numberOfDay) const;
  QString Payer() const;  // his account; the file of the euro account has only his name
  bool SaysTheSame(const BankPayment& other) const;
};

struct BankFile {
  int DataLines = 0;
  QDate FirstDay = {};
  std::vector<BankPayment> Credits = {};
  std::vector<BankPayment> Debits = {};  // money that left the account, with amounts below zero
};

// A file that is cut, damaged or in another encoding is refused whole, by an Error that names the line.
BankFile ReadBankFile(const QByteArray& bytes, bool euroAccount);
