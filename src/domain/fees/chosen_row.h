// The row that the clerk has chosen in a list of a pairing window. When a list is read again, that row may be gone, and
// the cursor stands on somebody else's. It does so too when what was typed to search for has not been searched yet. The
// next "Spáruj" must not book money there unasked.
#pragma once
#include "domain/fees/fee_lists.h"
#include "domain/fees/pairing_payers.h"
#include "shell/message_window.h"

class ChosenRow {
 public:
  ChosenRow(Query& list, QStringList key, std::vector<const TEdit*> search)
      : list_(list), key_(std::move(key)), search_(std::move(search)) {}
  void Reread() {  // and back to the same row, if it is still there
    const QStringList before = Current();
    RefreshP(list_);
    if (!before.isEmpty()) list_.Locate(key_, before);
    if (Current() != before) unchosen_ = Current();
  }
  void Keep() { unchosen_.clear(); }  // the other list is searched for what belongs to it
  void Choose() {
    Keep();
    searched_ = Typed();
  }
  bool IsChosen() { return IsSearched() && (unchosen_.isEmpty() || unchosen_ != Current()); }
  bool IsSearched() const { return Typed() == searched_ || Typed().join("").isEmpty(); }

 private:
  QStringList Current() {
    QStringList texts;
    for (const QString& column : HasRow(list_) ? key_ : QStringList()) texts << list_[column].Text();
    return texts;
  }
  QStringList Typed() const {
    QStringList texts;
    for (const TEdit* edit : search_) texts << edit->Text().trimmed();
    return texts;
  }

  Query& list_;
  const QStringList key_;
  const std::vector<const TEdit*> search_;
  QStringList unchosen_, searched_;
};

// Symbols that several people pay under, as for a course, do not tell whose fee is meant.
inline void AskAboutUnchosenRows(ChosenRow& fee, ChosenRow& payment, Dataset& fees, Dataset& payments) {
  if (fee.IsChosen() && payment.IsChosen()) return;
  const bool fits =
      fees["SPECSYMB"].Text() == payments["SPEC_SMB"].Text() && fees["VARS"].Text() == payments["VAR_SMB"].Text();
  if (fits && !OnlyPayerOf(PaymentKeyOf(payments)).isEmpty()) return;
  const bool searched = fee.IsSearched() && payment.IsSearched();
  const QString question = QString(searched ? "Po minulém párování stojí seznam na jiném řádku."
                                            : "Podle zadaných hodnot se ještě nehledalo.") +
                           " Opravdu chcete spárovat platbu %1 (%2) s poplatkem %3 (%4)";
  if (!AskYesNo(question.arg(payments["NAZEV_UCTU"].Text(), MoneyText(payments["CASTKA"].AsMoney()),
                             fees["JMENO"].Text(), MoneyText(fees["ACASTKA"].AsMoney())),
                true)) {
    throw Abort();
  }
  fee.Choose();
  payment.Choose();
}
