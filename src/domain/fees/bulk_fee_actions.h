// What the fees overview does with one fee or with all that it lists. Each change is one transaction, and throws Error
// with its reason.
#pragma once

class Dataset;

// Checks the rights, asks, and removes the fee of the row. False means that the user did not want to.
bool AskAndCancelFee(Dataset& fee);
void RequireMayCancel(Dataset& fee);
void CancelFee(int fee);  // it gets the state O, and its payments are free again
bool HoldsConsolidated(int fee);

// These two leave study, admission and recognition fees as they are, and those bound by a consolidation.
void SetFeeStates(const QVariantList& fees, const QString& state, const QString& paymentState);
void RemoveFees(const QVariantList& fees);  // as CancelFee

// The payment flag of an application once a fee of this type is no longer in force; empty = the fees do not say.
QString PaymentWithoutFee(const QString& type, int application);

void MarkFeesPaid(const QVariantList& fees);  // the open ones, as paid in full when they were due, or today
void WipeFeeTables();                         // of a test installation

// Writes the mark to the applications that these fees belong to, and takes it from all others of the role.
void MarkApplicants(const QString& column, const QString& mark, const QVariantList& fees);
