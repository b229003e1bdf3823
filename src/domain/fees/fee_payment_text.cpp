/*
 * Chooses one fee and puts into words whether and how it was paid. A paid fee is judged by its
 * links to incoming payments, an open one by the mark on the application, and other states give an
 * empty text. Nothing is written, and a database error ends as an empty text, too, so callers
 * cannot tell it from a fee that was not found.
 */
#include "domain/fees/fee_payment_text.h"

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_dialect.h"
#include "shell/faculty_parameters.h"

// How the money of a paid fee came, as its links to incoming payments tell.
static QString PaymentText(const QString& fee, bool byCard, const QString& fisFaculty) {
  const bool ifis = GetFacultyParams().pmFIS == "IFIS";
  bool cheque = false, cash = false, transfer = false;
  Query links;
  links.SetSql(
      R"(
        select FISPRIJ.ID, upper(NAZEV_UCTU) as PAYER, CISLO_UCTU
          from FISMEZI, FISPRIJ
         where ID_DLUH = :FEE and ID_FIS = FISPRIJ.ID and FISMEZI.FAKULTA = FISPRIJ.FAKULTA)");
  links.Params["FEE"].Value = fee;
  for (links.Open(); !links.Eof(); links.Next()) {
    const QString kind = links["ID"].Text().left(1);
    // Outside IFIS a post office payment without an account sets both cheque and cash; the order
    // of the tests below makes it a cheque.
    const bool post = links["PAYER"].Text().startsWith("CESKA POSTA"), account = !links["CISLO_UCTU"].IsNull();
    byCard |= ifis && kind == "K";
    cheque |= ifis ? kind == "S" : post;
    cash |= ifis ? kind == "H" : !account;
    transfer |= ifis ? kind == "P" : account && !post;
  }
  // One fee may have several payments of different kinds: card wins over cheque, cheque over cash,
  // cash over transfer.
  if (byCard) return "uhrazeno kartou";
  if (cheque) return "uhrazeno složenkou";
  if (cash) return "uhrazeno hotově pokladnou";
  if (transfer) return "uhrazeno převodem";
  // Reached when no joined record set a flag. A used link may still exist alone, since the join
  // above drops links without their FISPRIJ row.
  const Where used("ID_DLUH = :FEE and FAKULTA = :FAK and POUZITO <> 0", { { "FEE", fee }, { "FAK", fisFaculty } });
  if (!fisFaculty.isEmpty() && SelectValues("FISMEZI", "ID_DLUH", used) != "") return "uhrazeno (chybí data FISPRIJ)";
  return "úhrada zaznamenána ručně";
}

static QString FeeText(const FeePaymentQuery& asked) {
  Query fee;
  fee.Sql = { "select ID, PIDENT, TYP, STAV, IDPLATBY from POPLATKY where" };
  if (asked.FeeId.isEmpty()) {
    fee.Sql << " PIDENT = :KEY";
    fee.Params["KEY"].Value = asked.PersonId;
    if (WorksOnApplications()) fee.Sql << " and TYP like 'UPRIZ%'";
  } else {
    fee.Sql << " ID = :KEY";
    fee.Params["KEY"].Value = asked.FeeId;
  }
  if (!asked.Condition.isEmpty()) fee.Sql << PrepareSql(" and " + asked.Condition);
  // Only the first row is read, so a paid fee hides open ones, and among equals the highest ID
  // wins.
  fee.Sql << " order by decode(STAV, 'F', 0, 'S', 1, 2), ID desc";  // an application may have had several
  fee.Open();
  if (fee.Empty()) return {};
  if (fee["STAV"].Text() == "F") return PaymentText(fee["ID"].Text(), !fee["IDPLATBY"].IsNull(), asked.FisFaculty);
  if (fee["STAV"].Text() != "S") return {};
  const Where paid("UIDENT = :ID and UPLATBA = 'A'", { { "ID", fee["PIDENT"].Value() } });
  if (fee["TYP"].Text().startsWith("UPRIZ") && SelectValues("PRIHLASKA", "UIDENT", paid) != "")
    return "úhrada zaznamenána ručně v přihlášce";
  return "neuhrazeno";
}

QString GetFeePaymentText(const FeePaymentQuery& query) {
  if (query.PersonId.isEmpty() && query.FeeId.isEmpty()) return {};
  try {
    return FeeText(query);
  } catch (const Error&) {
    return {};
  }
}
