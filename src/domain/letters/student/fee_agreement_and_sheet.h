// Two printouts about one fee of a study. Each asks for the printer and prints; a failure cancels the job.
#pragma once

class Dataset;

// The agreement on instalments. `instalmentCount`: how many open ones the caller has counted.
void PrintInstalmentAgreement(const QString& study, const QString& fee, int instalmentCount);

struct FeePaymentSheet {
  QString PersonName = {}, BirthNumber = {}, FieldName = {}, StudyId = {};
  QString FeeTypeCode = {}, Amount = {}, PaidAmount = {}, Currency = {};
  QString RefNo = {}, VarSymbol = {}, SpecSymbol = {};
  QString NoticeSent = {};
  QDate ValidFrom = {}, ValidTo = {}, DueDate = {}, PaidOn = {};
};
// `payments` has the columns CASTKA and PRIPSANO; its first five rows are printed, and its cursor stays.
void PrintFeePaymentSheet(const FeePaymentSheet& sheet, Dataset& payments);
