// The commands of the manual pairing window beside the pairing itself: taking payments out of it and back, the earlier
// payments of a person, the exports, and the splitting of a fee.
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "common/text/counted_words.h"
#include "common/text/text_functions.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_splitting.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/pairing_payers.h"
#include "domain/fees/pairing_window.h"
#include "domain/reports/dbase_viewer.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static void Export(Dataset& rows, const QString& fileName, const QString& whenEmpty) {
  if (rows.Empty()) throw Error(whenEmpty);
  const std::optional<QString> file = ChooseSaveFile({ .Title = "Výběr souboru pro uložení", .FileName = fileName });
  if (!file) return;
  try {
    ExportDatasetToExcel(rows, { .FileName = *file });
  } catch (const Error& error) {
    throw Error("Chyba při exportu.\r\n" + error.Text);
  }
  ShowMsg("Export úspěšně dokončen.");
}

static void ExportOtherPayments(TComponent*) {
  QueryRows rows = Rows(R"(
    select * from FISPRIJ join FISNEPAROVAT on FNID = ID and FNFAKULTA = FAKULTA
     where FAKULTA = :FAK and FNTYP in ('N', 'Z')
     order by PRIPSANO, ID)",
                        { { "FAK", CurrentFaculty } }, "nepoplatkove platby");
  Export(rows, "nepoplatkove_platby.xls", "Neexistují nepoplatkové platby.");
}

// One that was settled has been returned, and would be so again.
static void ExportRemainders(TComponent*) {
  // The inner join leaves out payments without a link, and the comparison those used up exactly. A
  // signed amount of 1000 with links of 600 gives ZBYLO 400; links of 1100 give -100, which is
  // listed, too. kUsedOfPayment names its tables m and p, so the inner query must keep these
  // aliases.
  QueryRows rows = Rows(QString(R"(
    select FISPRIJ.*, POUZITO, round(%1 - POUZITO, 2) ZBYLO
      from FISPRIJ
      join (select ID_FIS, round(sum(%2), 2) POUZITO
              from FISMEZI m join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
             where m.FAKULTA = :FAK
             group by ID_FIS) USES on ID_FIS = ID
     where FAKULTA = :FAK and POUZITO <> %1
       and not exists (select 1 from FISNEPAROVAT where FNID = ID and FNFAKULTA = FAKULTA and FNTYP = 'V')
     order by PRIPSANO, ID)")
                            .arg(kSignedAmount, kUsedOfPayment),
                        { { "FAK", CurrentFaculty } }, "nenulove zustatky u pouzitych plateb");
  Export(rows, "nenulove_zustatky_pouzitych_plateb.xls", "Neexistují nenulové zůstatky.");
}

// The row lock comes before the look for links and lasts until the commit. In the other order a
// link committed between the look and the insert would go unnoticed. Each call is a transaction of
// its own.
static void MarkPayment(const PaymentKey& payment, PaymentMark mark, bool alsoWhenUsed) {
  DbTransaction together;
  LockedPayment(payment);  // nobody pairs it meanwhile
  if (!alsoWhenUsed && HasLinks(payment, "Chyba při kontrolním dotazu před označením")) {
    throw Error("Platba je použita, není možné ji označit!");
  }
  InsertPaymentMark(payment, mark, "Označení se nezdařilo");
  together.Commit();
}

constexpr int kNamed = 5;

// Both programs pair the payments of one list: what is no fee of a study may be that of an applicant, who would be
// called as a debtor.
static QString WhoOwes(const std::vector<PaymentKey>& payments) {
  QStringList payers;
  for (const PaymentKey& payment : payments) {
    // Once more than five different payers are known, the payments left are not looked up and a
    // general sentence replaces the names.
    if (payers.size() > kNamed) return "Symboly nebo názvy účtů některých plateb patří k neuhrazeným poplatkům.\r\n";
    // A payment already linked, or one with an unpaired negative payment under the same symbols,
    // gives no hint of a debt.
    if (HasLinks(payment) || HasUnpairedNegativePayment(payment)) continue;
    // The symbols decide first, and the account name is asked only when they lead to nobody.
    // Duplicates are removed after each payment, so three payments of one payer count as one.
    const QString bySymbols = DefaultIfEmpty(OnlyPayerOf(payment), DebtorByNumber(payment));
    payers << (bySymbols.isEmpty() ? PayersByName(payment) : QStringList(bySymbols));
    payers.removeDuplicates();
  }
  return payers.isEmpty() ? QString()
                          : "Symboly nebo název účtu patří k neuhrazenému poplatku: " + payers.join(", ") + ".\r\n";
}

// Takes the selected rows, or the current one when none is selected. Keys and captions are
// gathered before the question, so the marking no longer depends on where QPlatby stands.
void TFParovaniVQ::MarkPayments(PaymentMark mark) {
  if (!HasRow(QPlatby)) return;
  const char* what = mark == PaymentMark::NotAFee     ? "označit platbu k vyřazení z plateb za poplatky"
                     : mark == PaymentMark::DoNotPair ? "označit vybranou platbu aby se již nepoužívala k párování"
                                                      : "vypořádat vybranou platbu aby se již nepoužívala k párování";
  std::vector<PaymentKey> payments;
  QStringList named;  // the list may stand on another one after the last mark, or before a search
  for (const int row : dbPlatby.SelectedCount() > 0 ? dbPlatby.SelectedRows() : std::vector{ QPlatby.Row() }) {
    const Dataset::RowScope chosen(QPlatby, row);
    payments.push_back(PaymentKeyOf(QPlatby));
    named << QPlatby["NAZEV_UCTU"].Text() + " (" + MoneyText(QPlatby["CASTKA"].AsMoney()) + ")";
  }
  // Five payments are listed by account name and amount, six are given only as a count.
  const QString which =
      named.size() > kNamed ? Counted(named.size(), { "platba", "platby", "plateb" }) : named.join(", ");
  if (!AskYesNo(WhoOwes(payments) + "Opravdu chcete " + what + ": " + which, true)) return;
  // The check box has no say over NotAFee: a payment with links is refused that mark whatever it
  // says.
  const bool alsoWhenUsed = mark != PaymentMark::NotAFee && cbOznacitPouzitou.Checked();
  // Each payment is committed alone, so a refused one does not undo the marks set before it.
  for (const PaymentKey& payment : payments) Attempt([&] { MarkPayment(payment, mark, alsoWhenUsed); });
  RefreshLists();
}

void TFParovaniVQ::ShowPreviousPayments() {
  if (!HasRow(QPoplatky)) return;
  const TStudP payer = LoadFeeStudyData(QPoplatky["PIDENT"].AsInt());
  const QString own = AtInstallation(Settings().InstallationB) ? QString::number(payer.sid) : payer.idos;
  // Finds payments under the payer's own number, whichever of the two symbols holds it. Used or
  // marked ones are not left out.
  Where where(":SYMBOL in (SPEC_SMB, VAR_SMB)", { { "SYMBOL", own } });
  // Here the fee's variable symbol replaces the personal number altogether. The second form finds
  // payments that lost a leading zero: VARS 0123 also matches a payment with VAR_SMB 123.
  if (WorksOnStudies() && UsesIndexNumbers()) {
    where = { ":SYMBOL in (VAR_SMB, '0' || VAR_SMB)", { { "SYMBOL", QPoplatky["VARS"].Text() } } };
  }
  // Has to follow the assignment above, which would throw the faculty condition away.
  if (!WorksForWholeInstallation()) AddCondition(where, { "FAKULTA = :FAK", { { "FAK", CurrentFaculty } } });
  const QString select = "select ID, FAKULTA, PRIPSANO, NAZEV_UCTU, CISLO_UCTU, " + kSignedAmount +
                         " CASTKA, CASTKA_MENA, SPEC_SMB, VAR_SMB, NAZEV_UCTU_KAM, CISLO_UCTU_KAM, TEXT from FISPRIJ";
  if (OpenList(QPredesle, select, where, "PRIPSANO desc, ID", {})) ShowPanel(&pPredesle);
}

void TFParovaniVQ::ConnectMarks() {
  const auto marks = [this](TButton& button, PaymentMark mark, const char* hint) {
    button.SetHint(hint);
    // The handler runs after this method has returned, so mark is captured by value.
    button.OnClick = [this, mark](TComponent*) { MarkPayments(mark); };
  };
  marks(bNeparovat, PaymentMark::DoNotPair, "Vybranou platbu nepárovat, vyřadit");
  marks(bNeniPoplatek, PaymentMark::NotAFee, "Vybraná platba není poplatková, vyřadit");
  marks(bVyporadat, PaymentMark::Settled, "Vybranou platbu vypořádat, již nepárovat.");
  bVratitDoPlateb.SetHint("Vrátit z Nepárovat či Není poplatek do poplatků");
  bVratitVyporadanou.SetHint("Vrátit platbu z Vypořádaných do poplatků");
  // Both buttons do the same: they act on the current row alone, not on the selection, and delete
  // its marks of every type without a question.
  bVratitDoPlateb.OnClick = bVratitVyporadanou.OnClick = [this](TComponent*) {
    if (!HasRow(QPlatby)) return;
    RemovePaymentMarks(PaymentKeyOf(QPlatby));
    RefreshLists();
  };
  bNePopXLS.SetHint("Vyexportovat všechny nepoplatkové platby do XLS");
  bNePopXLS.OnClick = ExportOtherPayments;
  bNenuloveXLS.SetHint("Vyexportovat všechny ne plně využité platby do XLS");
  bNenuloveXLS.OnClick = ExportRemainders;
  bRozlozNa2fs.OnClick = bRozlozNa2vzorec.OnClick = [this](TComponent* sender) {
    if (!HasRow(QPoplatky)) return;
    SplitFeeIntoTwoFees(QPoplatky["ID"].AsInt(), sender == &bRozlozNa2fs ? SplitRule::Fs : SplitRule::Formula);
    RefreshP(QPoplatky);
  };
  bPredesle.OnClick = [this](TComponent*) { ShowPreviousPayments(); };
  dbPredesle.SetDataSource(&dsPredesle);
  // The names must match the columns selected in ShowPreviousPayments, where CASTKA is the alias
  // of the signed amount.
  SetListColumns(dbPredesle, { { "ID", "ID", 12 },
                               { "FAKULTA", "Fakulta", 6 },
                               { "PRIPSANO", "Připsáno", 10 },
                               { "NAZEV_UCTU", "Název účtu", 18 },
                               { "CISLO_UCTU", "Číslo účtu", 18 },
                               { "CASTKA", "Částka", 10 },
                               { "CASTKA_MENA", "Měna", 3 },
                               { "SPEC_SMB", "SS", 10 },
                               { "VAR_SMB", "VS", 10 },
                               { "NAZEV_UCTU_KAM", "Název příjmového účtu", 15 },
                               { "CISLO_UCTU_KAM", "Účet příjmový", 15 },
                               { "TEXT", "Text", 30 } });
}
