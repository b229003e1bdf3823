/*
 * Gives the fee rules one view of a payer, whether the program works on studies or on
 * applications, and does the basic writing of fee rows. FeePayerSource() brings both kinds of
 * payer to the same column names, and LoadFeeStudyData() turns such a row into a TStudP. New fees
 * pass the check in InsertFee() before they reach the general insert, while changes go through
 * UpdateFee(), which stamps them. LockedFee() is the read that makes other writers wait.
 */
#include "domain/fees/fee_context.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_lists.h"
#include "domain/persons/person_facts.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/session_state.h"

QString PayerTable() { return WorksOnApplications() ? "NUCHA" : "STUD"; }

QString PayerColumn(const QString& name) { return (WorksOnApplications() ? "U" : "S") + name; }

QString FeeTypeTable() {
  if (!IsFeatureOn(Feature::FeeTypesByAgenda)) return "POTYPX";
  return WorksOnApplications() ? "POTYPXU" : "POTYPXS";
}

QString OtherApplicantFeeTypes() {
  QString own = InList("TYP", kOtherFeesOfApplications);
  if (IsFeatureOn(Feature::FeeTypesByAgenda)) own += " or TYP like 'X%' and TYP in (select KOD from POTYPXU)";
  return "(TYP = 'XNOSTRI' or nvl(VYROZUMENI, 'U') = 'U' and (" + own + "))";
}

bool MayStudyPay(const QString& type) { return IsOneOf(type, "SWX") && type != "XNOSTRI"; }

bool MayBePaidHere(const QString& type) {
  if (!WorksOnApplications()) return MayStudyPay(type);
  return IsOneOf(type, "UW") || kOtherFeesOfApplications.contains(type) ||
         (type.startsWith('X') && IsFeatureOn(Feature::FeeTypesByAgenda));
}

QString FeePayerSource() {
  if (WorksOnApplications()) {
    // The columns of NUCHA take the names of those of STUD, and what applications lack comes as
    // null. A column added to one list must be added to the other, or LoadFeeStudyData() would
    // miss it for one kind of payer.
    return R"(
      UIDENT SIDENT, URODC SRODC, UIDOS SIDOS, UFAK SFAK, UFST SFST, UDRUH SDRUH, USTUPR SSTUPR, UOBOR SOBOR,
      UUSTAV SUSTAV, UOIDENT SOIDENT, nvl(UVYJAZYK, 'CZE') SVYJAZYK, UCZV SCZV, UFID SFID, UDVZNIK, null SSTAV,
      null SDSTUPR, null SDSTAV, null SDOSTAV, null SNSTAV, null SDNSTAV, null SDONSTAV, null SFINANCE
      from NUCHA)";
  }
  return R"(
    SIDENT, SRODC, SIDOS, SFAK, SFST, SDRUH, SSTUPR, SOBOR, SUSTAV, SOIDENT, nvl(SVYJAZYK, 'CZE') SVYJAZYK, SCZV, SFID,
    null UDVZNIK, SSTAV, SDSTUPR, SDSTAV, SDOSTAV, SNSTAV, SDNSTAV, SDONSTAV, SFINANCE
    from STUD)";
}

static QString PersonNumberOf(Dataset& payer) {
  const QString number = payer["SIDOS"].Text();
  return WorksOnApplications() ? number : StudentPaysAs(number, payer["SOIDENT"].Text());
}

TStudP LoadFeeStudyData(Dataset& payer) {
  // The letter is put into the column names: with SSTAV null the state and its days come from
  // SNSTAV, SDNSTAV and SDONSTAV, otherwise from SSTAV, SDSTAV and SDOSTAV. Applications select
  // SSTAV as null, so they get nextState true and no state.
  const QString next = payer["SSTAV"].IsNull() ? "N" : "";
  TStudP study{ .sid = payer["SIDENT"].AsInt(),
                .rc = payer["SRODC"].Text(),
                .oident = payer["SOIDENT"].Text(),
                .idos = PersonNumberOf(payer),
                .fak = payer["SFAK"].Text(),
                .stav = payer["S" + next + "STAV"].AsLetter(),
                .dzapis = payer["SDSTUPR"].AsDay(),
                .stavod = payer["SD" + next + "STAV"].AsDay(),
                .stavdo = payer["SDO" + next + "STAV"].AsDay(),
                .fst = payer["SFST"].Text().left(1),
                .druh = payer["SDRUH"].Text().left(1),
                .obor = payer["SOBOR"].Text(),
                .ustav = payer["SUSTAV"].Text(),
                .stupr = payer["SSTUPR"].Text(),
                .nextState = !next.isEmpty(),
                .jazyk = payer["SVYJAZYK"].Text(),
                .czv = payer["SCZV"].Text(),
                .finance = payer["SFINANCE"].Text(),
                .fid = payer["SFID"].Text(),
                .udvznik = payer["UDVZNIK"].AsDay() };
  // Set after the initializer because it depends on the state just loaded, which may be that of
  // the next state.
  study.vyrozumen = QLatin1Char(WorksOnApplications() ? 'U' : study.stav == 'P' ? 'P' : 'S');
  return study;
}

TStudP LoadFeeStudyData(int payer) {
  // The condition needs the real column name, UIDENT or SIDENT, because an alias of the select
  // list is not visible in "where".
  QueryRows row =
      Rows("select " + FeePayerSource() + " where " + PayerColumn("IDENT") + " = :PAYER", { { "PAYER", payer } });
  return row.Empty() ? TStudP() : LoadFeeStudyData(row);
}

static bool IsComplete(const NewFee& fee) {
  const auto exists = [](const char* table, const QString& code, const QString& faculty = {}) {
    return CodeExists({ .Table = table, .Code = code, .Faculty = faculty, .Required = true });
  };
  const bool codes = exists("FAK", fee.FAK, fee.FAK) && exists("POTYPX", fee.TYP, fee.FAK) &&
                     exists("CMENA", fee.MENA) && exists("POSTAV", fee.STAV) && exists("SPTYP", fee.SP1TYP) &&
                     exists("SPSTAV", fee.SP1STAV);
  const bool letters = IsOneOf(fee.TYP306, "AN") && IsOneOf(fee.VYROZUMENI, "PSU") &&
                       (fee.PODTYP.isEmpty() || IsOneOf(fee.PODTYP, "HU")) && IsOneOf(fee.SP1TYP, "AM");
  // PLATNOSTDO needs no test of its own: an invalid QDate sorts before a valid one, so the
  // comparison with PLATNOSTOD fails. A period of a single day passes.
  const bool dates = fee.ZALOZENA.isValid() && fee.VZNIK.isValid() && fee.PLATNOSTOD.isValid() &&
                     fee.PLATNOSTDO >= fee.PLATNOSTOD && fee.ASPLATNOST.isValid() && fee.SP1SPLATNOST.isValid() &&
                     fee.SP1SPLATNOSTR.isValid();
  // All three amounts must be above 0, so a fee that starts at 0 cannot be stored through
  // InsertFee(). UHRAZENO is not tested.
  return fee.PIDENT > 0 && codes && letters && dates && fee.CASTKA > 0 && fee.ACASTKA > 0 && fee.SP1CASTKA > 0;
}

// The lock is taken on PRIHLASKA or STUDIUM, although the data of the payer are read from NUCHA or
// STUD.
LockedRow LockedPayer(const QVariant& payer) { return { WorksOnApplications() ? "PRIHLASKA" : "STUDIUM", payer }; }

int InsertFee(const NewFee& fee) {
  if (!IsComplete(fee)) throw Error("Jeden z parametrů funkce je chybný.");
  // No column of a second half is given here. The balance rules read a null SP2CASTKA as a fee in
  // one part, so SP1CASTKA is expected to carry the whole amount.
  const QVariantMap row = { { "PIDENT", fee.PIDENT },
                            { "FAKULTA", fee.FAK },
                            { "TYP", fee.TYP },
                            { "PODTYP", fee.PODTYP },
                            { "TYP306", fee.TYP306 },
                            { "STAV", fee.STAV },
                            { "VYROZUMENI", fee.VYROZUMENI },
                            { "ZALOZENA", fee.ZALOZENA },
                            { "VZNIK", fee.VZNIK },
                            { "PLATNOSTOD", fee.PLATNOSTOD },
                            { "PLATNOSTDO", fee.PLATNOSTDO },
                            { "ASPLATNOST", fee.ASPLATNOST },
                            { "CASTKA", SqlMoney(fee.CASTKA) },
                            { "ACASTKA", SqlMoney(fee.ACASTKA) },
                            { "MENA", fee.MENA },
                            { "UHRAZENO", SqlMoney(fee.UHRAZENO) },
                            { "SP1SPLATNOST", fee.SP1SPLATNOST },
                            { "SP1SPLATNOSTR", fee.SP1SPLATNOSTR },
                            { "SP1CASTKA", SqlMoney(fee.SP1CASTKA) },
                            { "SP1STAV", fee.SP1STAV },
                            { "SP1TYP", fee.SP1TYP },
                            { "SEMESTR", "0" },
                            { "DKDO", CurrentLogin },
                            { "DDT", Clock() },
                            { "VARS", fee.VARS },
                            { "ROK", fee.ROK },
                            { "ROKPOPCENY", fee.ROKPOPCENY } };
  return InsertWithKey("POPLATKY", row, "neuspesne vlozeni poplatku");
}

static QString InsertOf(const QString& table, const QVariantMap& values) {
  // Each key serves as column and as bind name, so keys A and B give "(A, B) values (:A, :B)". The
  // values are bound, but the names go into the text as they are and must come from the code.
  return "insert into " + table + " (" + values.keys().join(", ") + ") values (:" + values.keys().join(", :") + ")";
}

void InsertValues(const QString& table, const QVariantMap& values, const QString& caption) {
  Change(InsertOf(table, values), values, caption);
}

int InsertWithKey(const QString& table, const QVariantMap& values, const QString& caption) {
  Query insert;
  insert.SetSql(InsertOf(table, values), values);
  QStringList errors;
  const int key = ExecInsertReturning(insert, "ID", &errors);
  // A key of 0 or less counts as failure, and the collected database messages follow the caption.
  if (key <= 0) throw DbError((caption.isEmpty() ? "" : caption + "\r\n") + errors.join("\r\n"));
  return key;
}

void UpdateById(const QString& table, int key, QVariantMap values, const QString& caption) {
  QStringList assignments;
  // The assignments are built before ID joins the values, which keeps the key out of the "set"
  // list. An empty map would leave that list empty and the statement invalid, so callers pass at
  // least one column.
  for (const QString& column : values.keys()) assignments << column + " = :" + column;
  values["ID"] = key;
  Change("update " + table + " set " + assignments.join(", ") + " where ID = :ID", values, caption);
}

void UpdateFee(int fee, QVariantMap values, const QString& caption) {
  // Overwrites a stamp that the caller may have put into the map, and ensures that there is
  // something to set.
  values.insert({ { "DKDO", CurrentLogin }, { "DDT", Clock() } });
  UpdateById("POPLATKY", fee, values, caption);
}

QueryRows LockedFee(int fee) {
  // Reading the same fee again within the transaction does not wait for its own lock, so
  // BalanceFee() can reread a row that its caller already holds and see the caller's changes.
  return Rows("select * from POPLATKY where ID = :FEE for update", { { "FEE", fee } },
              "Nepodařilo se nalézt poplatek...");
}
