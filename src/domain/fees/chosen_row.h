// The row that the clerk has chosen in a list of a pairing window. When a list is read again, that row may be gone, and
// the cursor stands on somebody else's: the next "Spáruj" must not book money there unasked.
#pragma once
#include "domain/fees/fee_lists.h"
#include "shell/message_window.h"

class ChosenRow {
 public:
  ChosenRow(Query& list, QStringList key) : list_(list), key_(std::move(key)) {}
  void Reread() {  // and back to the same row, if it is still there
    const QStringList before = Current();
    RefreshP(list_);
    if (!before.isEmpty()) list_.Locate(key_, before);
    if (Current() != before) unchosen_ = Current();
  }
  void Choose() { unchosen_.clear(); }
  bool IsChosen() { return unchosen_.isEmpty() || unchosen_ != Current(); }

 private:
  QStringList Current() {
    QStringList texts;
    for (const QString& column : HasRow(list_) ? key_ : QStringList()) texts << list_[column].Text();
    return texts;
  }

  Query& list_;
  const QStringList key_;
  QStringList unchosen_;
};

inline void AskAboutUnchosenRows(ChosenRow& fee, ChosenRow& payment, Dataset& fees, Dataset& payments) {
  if (fee.IsChosen() && payment.IsChosen()) return;
  const QString question =
      "Po minulém párování stojí seznam na jiném řádku. Opravdu chcete spárovat platbu %1 (%2)"
      " s poplatkem %3 (%4)";
  if (!AskYesNo(question.arg(payments["NAZEV_UCTU"].Text(), MoneyText(payments["CASTKA"].AsMoney()),
                             fees["JMENO"].Text(), MoneyText(fees["ACASTKA"].AsMoney())),
                true)) {
    throw Abort();
  }
}
