// The fee for the admission procedure of one application. The applicants' main window asks for it when an application
// is saved, and for all listed applications that have none yet.
#pragma once
#include "domain/fees/price_list.h"

class Dataset;

struct AdmissionFeeRequest {
  int UIdent = 0;
  QString ReferenceNo = {}, BirthNo = {};
  bool ShowErrors = true;  // else they only stand in the outcome, for a protocol
};

struct AdmissionFeeResult {
  QString Outcome = {};       // one line for a protocol
  QString PaymentState = {};  // the application's new UPLATBA; empty when it stays
};

// application: its row of PRIHLASKA. A fee that was stored stays, also when its pairing with a web payment fails.
AdmissionFeeResult GenerateAdmissionFee(Dataset& application, const AdmissionFeeRequest& request);
bool HasAdmissionFee(int application);  // that is not cancelled

// What the price list asks for the application as it stands in this row, or as it did before its changes; none when it
// has no price. Throws DbError.
std::optional<FeePrice> PriceOfAdmission(Dataset& application, bool beforeChanges = false);
