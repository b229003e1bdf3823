// Tells the accounting system, which keeps the receivables of one installation, that a payment was paired with a fee.
// The message goes through a queue of the database.
#pragma once
#include "domain/fees/money.h"

struct TNip {
  int cislo_dokladu = 0;        // the fee
  QString uloha = {}, id = {};  // the payment as the accounting system knows it: its task, and its number there
  Money castka = 0;
};

// Commits what the session has open. False means that the queue gave no receipt; throws Error for a source other than
// "F", and DbError.
bool SendAqPairing(const TNip& nip, const QString& source);
