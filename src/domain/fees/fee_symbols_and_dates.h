// The payment symbols and the due date of a new fee.
#pragma once

class Dataset;
struct TStudP;

inline const QString kNoSymbol = "???";

struct SymbolQuery {                   // what a caller does not have stays empty
  QString Faculty = {}, Purpose = {};  // Purpose: the type of the fee
  QString PayerId = {}, Kind = {}, BirthNumber = {}, PersonNumber = {}, Year = {}, Semester = {}, ProgrammeField = {};
  QString Programme = {}, Form = {}, Field = {}, Institute = {}, OrderNo = {}, Language = {}, Cid = {}, Financing = {};
  QDate Date = {};
  QString ReferenceNumber = {};
  bool ShowErrors = false;
};
SymbolQuery SymbolQueryOf(const TStudP& payer, const QString& year, const QString& feeType);  // dated today

bool UsesIndexNumbers();  // there the student's number is the variable symbol, by which the bank's payments are found

enum class PaymentSymbol { Variable, Specific };
// The student's number, where payments are found by it, or what the database's rule gives: kNoSymbol when that has none
// or fails, which leaves an open transaction sound.
QString GetPaymentSymbols(const SymbolQuery& query, PaymentSymbol what);

struct DueDateQuery {
  QString FeeType = {}, FieldId = {};
  QDate ValidFrom = {}, Origin = {};  // Origin: of the application; null = today
};
QDate GetFeeDueDate(const DueDateQuery& query);
constexpr int kDaysToPay = 14;         // for who is charged when that day is over
constexpr int kDaysAfterDeadline = 3;  // for applications
// By which the admission fees of a field (a row of FDOPARAM) are due, unless the day of the application decides: null.
QDate DueByDeadline(Dataset& field);
inline bool NeedsDueDate(const QString&) { return true; }  // every type has one
