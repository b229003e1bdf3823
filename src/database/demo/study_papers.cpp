// Money and papers of the demonstration studies: fees with their payments, scholarships, decisions and their
// delivery, calls and requests.
#include "database/demo/studies.h"

// The study is const, yet its dice still advance, because Luck is a reference. Each draw moves all
// later ones of this study, so changing their number or order changes the rest of its data.
void StudyMaker::AddFee(const Study& study, const Fee& fee, int year) {
  const int amount = fee.Amount;
  // The decision is at least three days old even when November has yet to come. That leaves room
  // for a payment date, capped at yesterday, which still falls after the decision.
  const QDate decided = std::min(time_.Today.addDays(-3), QDate(year, 11, study.Luck.Between(2, 25))),
              due = decided.addDays(90);
  const int luck = study.Luck.Below(100);
  // Of a hundred throws, 0 to 59 pay everything, 60 to 69 pay half and the others nothing.
  // Cancelled fees are the throws 97 to 99, which lie among the unpaid, so a cancelled fee has no
  // payment.
  const int paid = luck < 60 ? amount : luck < 70 ? amount / 2 : 0;
  const QDate on = std::min(time_.Today.addDays(-1), decided.addDays(study.Luck.Between(5, 100)));
  const bool whole = paid == amount, cancelled = luck > 96;
  const qint64 id = writer_.AddRow("POPLATKY", {
    { "PIDENT", study.Id }, { "TYP", fee.Type }, { "STAV", cancelled ? "X" : whole ? "F" : "S" }, { "CASTKA", amount },
    { "ACASTKA", amount }, { "MENA", "CZK" }, { "VARS", fee.Symbol }, { "SPECSYMB", study.Owner.Number },
    { "FAKULTA", study.Field.Faculty }, { "ROK", QString::number(year) }, { "PODTYP", "H" },
    { "VYROZUMENI", study.State == 'P' ? "P" : study.State == 'A' || study.State == 'Z' ? "X" : "S" },
    { "CISJED", QString("UZ/F%1/%2").arg(study.Id).arg(year) }, { "ZALOZENA", decided },
    { "VZNIK", QDate(year, 10, 1) }, { "ROZHODNUTI", decided }, { "PLATNOSTOD", QDate(year, 10, 1) },
    { "PLATNOSTDO", QDate(year + 1, 9, 30) }, { "ASPLATNOST", due }, { "UHRAZENO", paid },
    { "DUHRAZENO", paid ? on : QDate() }, { "SP1STAV", cancelled ? "N" : whole ? "Z" : "S" }, { "SP1TYP", "A" },
    { "SP1CASTKA", amount }, { "SP1SPLATNOSTR", due }, { "SP1SPLACENO", whole ? on : QDate() },
    { "SP1STAVPOV", !whole && !cancelled && due < time_.Today ? "Y" : "" }, { "DKDO", "REFERENT" }, { "DDT", decided }
  });
  if (!paid) return;
  // The payment takes its number from the fee's row: fee 57 gives payment 10000000057. The sum
  // does not fit into 32 bits, so it must stay a qint64.
  const qint64 payment = 10'000'000'000 + id;
  writer_.AddRow("FISPRIJ", {
    { "ID", payment }, { "FAKULTA", study.Field.Faculty },
    { "NAZEV_UCTU", study.Owner.Surname + ' ' + study.Owner.Name },
    { "CISLO_UCTU", AccountNumber(study.Luck) + "/9010" }, { "VAR_SMB", fee.Symbol },
    { "SPEC_SMB", study.Owner.Number }, { "CASTKA", paid }, { "CASTKA_MENA", "CZK" }, { "PRIPSANO", on },
    { "APAROVAT", "A" }
  });
  // About one payment in ten gets no row that joins it to its fee.
  if (study.Luck.Chance(90))
    writer_.AddRow("FISMEZI", {
    { "ID_FIS", payment }, { "FAKULTA", study.Field.Faculty }, { "ID_DLUH", id }, { "DSPAROVANI", on },
    { "POUZITO", paid }, { "ZDROJ", "NAHRAVANI_PLATEB" }
  });
}

void StudyMaker::AddMoney(const Study& study) {
  if (study.State == 'X') return;
  const bool ended = study.State == 'A' || study.State == 'Z', doctoral = study.Field.Kind == "D";
  if (!doctoral) {
    // The years of the programme and one more are free. A study of three years begun in 2018 pays
    // first for 2022, and the loop does nothing when the study ended before that.
    for (int year = study.Begun + study.Field.Years + 1; year <= study.Year; ++year)
      AddFee(study, { "SDE", "31", 24000 }, year);
  }
  if (study.Financing == "6") {
    // Goes back two academic years before the running one at most, however long the study has
    // lasted.
    for (int year = std::max(study.Begun, time_.Year - 2); year <= study.Year; ++year)
      AddFee(study, { "XSAMO", "54", 60000 }, year);
  }
  // An average of 1.4 or better, reckoned in whole numbers: ten grades with the sum 14 give 140 <=
  // 140 and qualify, the sum 15 does not. Fewer than nine grades are too few.
  const bool merit = study.Begun < time_.Year && study.Grades > 8 && study.GradeSum * 10 <= study.Grades * 14;
  if (ended || study.State == 'P' || (!doctoral && !merit)) return;
  const int amount = doctoral ? 14500 : 1500;
  // One row for each month begun since October. On 10 December, October and November go to
  // STIPARCH and December, whose next month is still ahead, goes to STIP.
  for (QDate month(time_.Year, 10, 1); month <= time_.Today; month = month.addMonths(1)) {
    const bool current = month.addMonths(1) > time_.Today;
    writer_.AddRow(current ? "STIP" : "STIPARCH", {
      { "SIDENT", study.Id }, { "TYPSTIP", doctoral ? "DOK" : "PRO" }, { "CASTKA", amount }, { "VYPLATIT", "A" },
      { "ROKMES", month.toString("yyyyMM") }
    });
  }
}

void StudyMaker::AddPapers(const Study& study) {
  const QString number = QString::number(study.Id);
  // A letter arrives 1 to 14 days after it was sent and takes legal force 30 days after that.
  // Either date stays unset while it lies in the future.
  const auto deliver = [&](const char* type, const QDate& sent, const QString& key = {}) {
    const QDate delivered = sent.addDays(study.Luck.Between(1, 14));
    const bool arrived = delivered <= time_.Today;
    writer_.AddRow("DORUCOVANI", {
      { "OIDENT", study.Owner.Id }, { "SIDENT", study.Id }, { "TYPSOUBORU", type }, { "KDO", 2 }, { "KDY", sent },
      { "CJ", QString("UZ/%1-%2/%3").arg(number, type).arg(sent.year()) }, { "REKTORATNI", "N" },
      { "DATUMODESLANI", sent }, { "DATUMDORUCENI", arrived ? delivered : QDate() },
      { "PRAVNIMOC", delivered.addDays(30) <= time_.Today ? "A" : "N" },
      { "DATUMPRAVNIMOCI", delivered.addDays(30) <= time_.Today ? delivered.addDays(30) : QDate() }, { "STORNO", "N" },
      { "POZNAMKA", key }
    });
  };
  const auto request = [&](const char* type, const char* state, const char* result, const QDate& received) {
    writer_.AddRow("SPREZKUMY", {
      { "IDENT", study.Id }, { "TYP", type }, { "STAV", state }, { "VYSLEDEKF", result }, { "VYSLEDEKR", "X" },
      { "OBDRZENO", received }, { "DSTAV", received.addDays(2) }, { "SKR", QString::number(study.Year) },
      { "CJFAK", QString("UZ/%1-%2/%3").arg(number, type).arg(received.year()) }, { "KDO", "REFERENT" },
      { "DT", received }
    });
  };
  // The request comes twelve days before the state begins and the decision leaves five days
  // before, so the papers precede what they permit.
  if (study.State == 'P') {
    request("C", "13", "V", study.Since.addDays(-12));
    deliver("ROZPOP", study.Since.addDays(-5));
  } else if (study.State == 'Z') {
    if (study.Reason == "1" || study.Since.addMonths(2) < time_.Today)  // who left lately waits for his letter
      deliver(study.Reason == "1" ? "ROZUKS" : study.Reason == "2" ? "NEZP01" : "SDELZS", study.Since.addDays(2));
  } else if (study.State != 'A' && study.State != 'X') {
    // The age of the request is drawn only when the chance succeeds, so the number of dice used
    // differs between studies.
    if (study.Luck.Chance(5)) request("I", "0", "X", time_.Today.addDays(-study.Luck.Between(1, 9)));
    if (study.Luck.Chance(3)) request("IP", "1", "X", time_.Today.addDays(-study.Luck.Between(5, 30)));
  }
  // The call is written once fewer than 300 days remain until the end of the state, and also when
  // that end has passed. The quotes in the date format put the word before the date as it stands.
  if (study.State == 'P' && study.Until.addDays(-300) < time_.Today) {
    writer_.AddRow("STUD2VYZVA", {
      { "SVSIDENT", study.Id }, { "SVKOD", "VYZVYP" }, { "SVSTAV", "A" },
      { "SVCJ", "UZ/" + number + "-V/" + QString::number(time_.Year) }, { "SVDUVOD", "Výzva k opětovnému zápisu" },
      { "SVHODINYOD", "9:00" }, { "SVHODINYDO", "12:00" }, { "SVTEXT", "1" }, { "SVPOZNAMKA", study.Until.addDays(-14).toString("'na' dd.MM.yyyy") },
      { "SVDZAPISU", study.Until.toString("dd.MM.yyyy") }, { "SVKDO", 2 }, { "SVDT", time_.Today.addDays(-4) }
    });
  }
}
