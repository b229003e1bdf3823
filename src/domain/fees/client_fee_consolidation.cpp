// Consolidation in the university's fee detail: the unpaid rest of a fee moves into a consolidation fee of the same
// person, and back. It happens in the transaction that saves the fee.
#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_balance.h"
#include "domain/validation/checked_item.h"
#include "platform/house.h"
#include "shell/message_window.h"

// Moves the unpaid rest of a fee into a consolidation fee and takes it out again. Consolidate
// compares the stored link with the choice in the box, detaches from the old fee and then attaches
// to the new one. The fee itself changes through the fields of the open record, the consolidation
// fee by updates of its stored row. Both directions must move the same rest, so CheckConsolidation
// refuses changes of the amounts while the link stays. What needs the clerk's attention is
// gathered in the notes.
static QString NoteOf(int consolidation) {
  return QString("Poplatek konsolidován poplatkem ID = %1").arg(consolidation);
}

// As it is stored, whatever has been typed in this edit: the consolidation fee got just that.
static Money StoredRest(Dataset& fee) {
  // Stored as 5000 with 2000 paid, the rest is 3000, even if 4000 has just been typed as paid.
  return MoneyOf(fee["ACASTKA"].OldValue()) - MoneyOf(fee["UHRAZENO"].OldValue());
}

static QueryRows OpenInstalmentsOf(int fee) {
  // An instalment whose state is empty is not found either, as SQL does not count null as
  // different from F.
  return Rows("select ID, CASTKA from POPSPLATKY where IDPOP = :FEE and STAV <> 'F'", { { "FEE", fee } });
}

// Only works out the new values, the caller stores them. Detach passes a negative sum: 13000 by
// -3000 gives 10000.
static QVariantMap Raised(Dataset& fee, Money by) {
  return { { "CASTKA", SqlMoney(fee["CASTKA"].AsMoney() + by) },
           { "ACASTKA", SqlMoney(fee["ACASTKA"].AsMoney() + by) } };
}

void TFPopEditVQ::FillConsolidationFees() {
  // Read before the items are replaced, since that loses the choice. A choice in the box goes
  // before the stored link.
  const int chosen = ChosenConsolidation() ?: Fee("KONSOLIDACE_ID").AsInt();
  SetVisible({ lblKonsol, cbbKonsol }, !WorksOnApplications() && IsFeatureOn(Feature::FeeConsolidation));
  cbbKonsol.SetItems({ "" });
  cbbKonsol.SetItemIndex(0);
  if (WorksOnApplications()) return;
  // The fee's own consolidation is listed even when it is no longer open. Otherwise the box would
  // stand on the empty entry, which means none. Those of all studies of the person are offered.
  for (Dataset& fee : Rows(R"(
         select ID, CISJED from POPLATKY
          where TYP = 'XKONSOL' and (STAV = 'S' or ID = :OWN)
            and PIDENT in (select SIDENT from STUDIUM where SOIDENT = :PERSON)
          order by ID)",
                           { { "PERSON", payer_.oident.toInt() }, { "OWN", Fee("KONSOLIDACE_ID").AsInt() } })) {
    cbbKonsol.Add(fee["CISJED"].Text(), fee["ID"].AsInt());
    if (fee["ID"].AsInt() == chosen) cbbKonsol.SetItemIndex(cbbKonsol.Count() - 1);
  }
}

int TFPopEditVQ::ChosenConsolidation() const {
  return cbbKonsol.ItemIndex() > 0 ? cbbKonsol.Data(cbbKonsol.ItemIndex()).toInt() : 0;
}

void TFPopEditVQ::FollowState() {
  const bool consolidated = Fee("STAV").Text() == "K";
  cbbKonsol.SetEnabled(consolidated && cbStav.Enabled());
  if (!consolidated) cbbKonsol.SetItemIndex(0);
  // A consolidation fee cannot go into another one, so its state returns to S before the clerk is
  // told.
  if (!consolidated || Type() != "XKONSOL" || !QPop.Editing()) return;
  Fee("STAV").Set("S");
  ShowMsg("Není možné nastavit stav konsolidačního poplatku na konsolidovaný. Změňte prosím nastavení stavu.");
}

bool TFPopEditVQ::CheckConsolidation() {
  if (Fee("STAV").Text() != "K") return true;
  const int chosen = ChosenConsolidation();
  const Money rest = FinalAmount() - Fee("UHRAZENO").AsMoney();
  // The consolidation fee holds the rest as it was stored. If 3000 went in and another 500 is
  // typed as paid, the rest would be 2500 and no longer match.
  if (chosen != 0 && chosen == Fee("KONSOLIDACE_ID").AsInt() && (rest != StoredRest(QPop) || Fee("CASTKA").Changed())) {
    return Refuse({ cbStav }, "Poplatek je konsolidovaný. Jeho výši a úhradu lze změnit až po vyjmutí z konsolidace.");
  }
  const auto refuse = [this](const QString& why, const char* which) {
    return Refuse({ cbStav }, why + " Změňte prosím nastavení stavu, nebo vyberte " + which + "konsolidační poplatek.");
  };
  if (chosen == 0) return refuse("Pro stav konsolidovaný je nutné vybrat konsolidační poplatek.", "");
  // The rest is added without conversion, so both must have one currency.
  if (Value("select MENA from POPLATKY where ID = :FEE", { { "FEE", chosen } }).toString() != Fee("MENA").Text()) {
    return refuse("Měna poplatku neodpovídá měně konsolidačního poplatku.", "jiný ");
  }
  // Open instalments are asked for only if the fee is in no consolidation yet.
  return Fee("KONSOLIDACE_ID").AsInt() != 0 || !OpenInstalmentsOf(chosen).Empty() ||
         refuse("Konsolidační poplatek nemá otevřený splátkový kalendář a proto jej nelze použít.", "jiný ");
}

void TFPopEditVQ::Attach(int consolidation, QStringList& notes) {
  // Taken before the paid sum is rewritten below. Of 5000 with 3000 owed, 2000 is then paid.
  const Money rest = OwedOf(QPop);
  Fee("UHRAZENO").Set(SqlMoney(Fee("ACASTKA").AsMoney() - rest));  // of an old half perhaps only the day was known
  QueryRows whole = LockedFee(consolidation);
  // Checked again here, as the fee may have been closed since the list was filled.
  if (whole["STAV"].Text() != "S") throw Error("Konsolidační poplatek už není otevřený.");
  QVariantMap values = Raised(whole, rest);
  // The first fee to come in lends its symbols and due dates, later ones find them filled.
  if (whole["SPECSYMB"].IsNull() && whole["VARS"].IsNull()) {
    for (const char* taken : { "SPECSYMB", "VARS", "ASPLATNOST", "SP1SPLATNOST", "SP1SPLATNOSTR" })
      values[taken] = Fee(taken).Value();
  }
  UpdateFee(consolidation, values);
  QueryRows open = OpenInstalmentsOf(consolidation);
  // A single open instalment grows by the rest, from 4000 to 7000 for 3000. With none or several
  // it is unclear which to raise: the total has grown all the same, so the clerk gets a note.
  if (open.Count() == 1) {
    UpdateById("POPSPLATKY", open["ID"].AsInt(), { { "CASTKA", SqlMoney(open["CASTKA"].AsMoney() + rest) } });
  } else {
    notes << QString(
                 "U konsolidačního poplatku %1 a proto nedošlo k úpravě splátky. Proveďte kontrolu u poplatku s ID %2.")
                 .arg(open.Empty() ? "nebyla nalezena žádná neuzavřena splátka"
                                   : "bylo nalezeno více neuzavřených splátek")
                 .arg(consolidation);
  }
  Fee("KONSOLIDACE_ID").Set(consolidation);
  Fee("STAV").Set("K");
  Fee("SP1STAV").Set("X");
  Fee("NEPLATNA").Set(Clock().date());
  // Detach looks for exactly this text to remove it, so a new wording would leave the notes
  // already stored in place.
  Fee("POZNAMKAU").Set(NoteOf(consolidation) + "\r" + Fee("POZNAMKAU").Text());
}

// The consolidation fee is paid under the symbols of a fee that is still in it.
QVariantMap TFPopEditVQ::SymbolsOfOtherPart(int consolidation) {
  // The fee that is leaving is excluded by its ID, since its stored row may still say K. Of the
  // others, the one attached first is taken.
  QueryRows other = Rows(R"(
    select SPECSYMB, VARS from POPLATKY
     where KONSOLIDACE_ID = :WHOLE and ID <> :FEE and STAV = 'K'
     order by NEPLATNA, ID)",
                         { { "WHOLE", consolidation }, { "FEE", FeeId() } });
  return { { "SPECSYMB", other["SPECSYMB"].Value() }, { "VARS", other["VARS"].Value() } };
}

void TFPopEditVQ::Detach() {
  const int consolidation = Fee("KONSOLIDACE_ID").AsInt();
  const Money rest = StoredRest(QPop);
  QueryRows whole = LockedFee(consolidation);
  QVariantMap values = Raised(whole, -rest);
  // Symbols change only if the consolidation fee bears those of the fee that leaves.
  if (whole["SPECSYMB"].Text() == Fee("SPECSYMB").Text() && whole["VARS"].Text() == Fee("VARS").Text())
    values.insert(SymbolsOfOtherPart(consolidation));
  UpdateFee(consolidation, values);
  // The new amount comes from the values just stored, as the row read before still has the old
  // one.
  FitInstalments(consolidation, MoneyOf(values["ACASTKA"]));
  BalanceFee(consolidation);
  QString note = Fee("POZNAMKAU").Text();
  if (const qsizetype at = note.indexOf(NoteOf(consolidation)); at >= 0) note.remove(at, NoteOf(consolidation).size());
  Fee("POZNAMKAU").Set(note.trimmed());
  Fee("KONSOLIDACE_ID").Set(0);
  // X is what Attach had set. Any other state stays.
  if (Fee("SP1STAV").Text() == "X") Fee("SP1STAV").Set("S");
}

// Detaching leaves the payments of the consolidation fee as they are: the clerk must see to them.
static void TellWhatStays(int consolidation, QStringList& notes) {
  // Read again, because Detach has lowered the amount: with 10000 left and 12000 paid, 2000 is
  // overpaid.
  QueryRows whole = LockedFee(consolidation);
  if (const Money owed = OwedOf(whole); owed < 0) {
    notes << QString("Konsolidační poplatek je přeplacen o %1. Proveďte kontrolu u poplatku s ID %2.")
                 .arg(MoneyText(-owed))
                 .arg(consolidation);
  }
}

void TFPopEditVQ::Consolidate(QStringList& notes) {
  const int before = Fee("KONSOLIDACE_ID").AsInt();
  // Any state but K counts as no choice, so a fee that is given another state is detached.
  const int chosen = Fee("STAV").Text() == "K" ? ChosenConsolidation() : 0;
  // An unchanged link must stop here, or each save would add the rest once more.
  if (before == chosen) return;
  // Detaching comes first, because it needs the old link, which Attach overwrites.
  if (before != 0) {
    Detach();
    TellWhatStays(before, notes);
  }
  if (chosen != 0) Attach(chosen, notes);
}
