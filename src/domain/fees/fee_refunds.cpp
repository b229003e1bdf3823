/*
 * Answers both kinds of refund alike, so the parameter stays unnamed.
 */
#include "domain/fees/fee_refunds.h"

#include "shell/message_window.h"

bool PrepareFeeRefunds(RefundsTo) {
  ShowMsg("Systém refundace poplatků nepočítá a nevytváří pro ně soubor pro banku.");
  return false;
}
