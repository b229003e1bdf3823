/*
 * Settles the whole course of one application first and then writes it down, so that the rows of
 * the different tables agree. Make draws the dates and the yes-or-no facts, derives the decision
 * from them and inserts the application; the key that comes back ties the fee, attachments,
 * requests, delivery and appeal to it. An application still undecided ends before the delivery,
 * and one whose appeal was not handed over ends before the row in UPREZKUM.
 */
#include "database/demo/applications.h"

void ApplicationMaker::Make(Dice& dice, const Person& person, const StudyField& field) {
  const int year = time_.Year + 1;
  // All dates are counted from today so that they stay in order: applied 30 to 48 days ago,
  // examined 25 days ago and decided 13 days ago. Other distances must keep that order.
  const QDate applied = time_.Today.addDays(-dice.Between(30, 48));
  const bool early = dice.Chance(50);  // the first examination is decided, the second is to come
  // An examination to come is at least 30 days away and not before 20 March: on 15 October 2026
  // that gives 20 March 2027, on 1 April 2027 it gives 1 May.
  const QDate examined = early ? time_.Today.addDays(-25) : std::max(time_.Today.addDays(30), QDate(year, 3, 20));
  // Each fact rules out those that would contradict it. Whoever has a decision has paid, nobody is
  // both waived and absent, and only an unpaid application can be stopped, which therefore is
  // never a decided one.
  const bool paid = early || dice.Chance(70), waived = early && dice.Chance(12),
             absent = early && !waived && dice.Chance(7), stopped = !paid && dice.Chance(10);
  const int first = dice.Between(8, 60), second = dice.Between(6, 40), points = first + second;
  const bool sat = early && !waived && !absent;
  // The order of the tests matters, as the minimum of each part comes before the sum: 45 + 8
  // points give 20 although 53 would be enough, 25 + 20 give 30, and 30 + 20 give 10.
  const auto decision = [&] {
    if (!early) return "90";
    if (waived) return "71";
    if (absent) return "91";
    if (first < 20 || second < 10) return "20";
    return points >= 50 ? "10" : "30";
  };
  const QString result = decision();
  const bool admitted = result == "10" || result == "71";
  const QDate decided = early ? time_.Today.addDays(-13) : QDate();
  const bool documents = admitted ? dice.Chance(80) : dice.Chance(50);
  // Only the results 20 and 30 can lead to an appeal. As `handedOver` implies `appeals`, and that
  // implies `early`, the code below may count on a valid `decided`.
  const bool appeals = early && !admitted && !absent && dice.Chance(85), handedOver = appeals && dice.Chance(80);
  const QString science = field.Faculty == "90010" ? "B2" : "B1";
  const auto examination = [&](const QDate& day, int hour) { return waived ? Cell() : Cell(day, QTime(hour, 0)); };

  // USTCISLO joins two digits of the year with the last six of the person's Id: 2027 and 1000123
  // give 27000123. UPRIJAT needs the documents as well as the admission, so an admitted applicant
  // can still have N there.
  const qint64 id = writer_.AddRow("PRIHLASKA", {
    { "UOIDENT", person.Id }, { "UFAK", field.Faculty }, { "UDRUH", field.Kind }, { "UFST", field.Form },
    { "UOBOR", field.Code }, { "UFID", field.Id }, { "USTUPR", field.Programme }, { "UNOBOR1", field.Register },
    { "UVYJAZYK", "CZE" }, { "USKR", QString::number(year) }, { "UREF", field.Officer }, { "UBEH", "1" },
    { "USTCISLO", QString("%1%2").arg(year % 100).arg(person.Id % 1'000'000, 6, 10, QChar('0')) },
    { "UCJ", QString("UZ/P%1/%2").arg(person.Id).arg(applied.year()) }, { "USPIS", "O" }, { "UDPRIHL", applied },
    { "UDVZNIK", applied }, { "UPLATBA", paid ? "A" : "N" }, { "UMAIL", person.Mail }, { "UPREDMOBIL", "+420" },
    { "UMOBIL", QString("7%1").arg(dice.Below(100'000'000), 8, 10, QChar('0')) }, { "UICO", person.School },
    { "USTATSS", person.SchoolCountry }, { "URMAT", QString::number(std::min(year, person.Born.year() + 19)) },
    { "UODKUD", field.Kind == "B" ? "2" : "7" }, { "UVZD", person.Foreign ? "Z" : "G" },
    { "UABSVS", field.Kind == "B" ? QString() : field.Faculty }, { "UCPRS", QString::number(dice.Between(100, 320) / 100.0) },
    { "UABSSTATVS", field.Kind == "B" ? "" : "203" },
    { "UPBUD1", waived ? QString() : science }, { "UPMIS1", waived ? "" : science == "B2" ? "M2" : "M1" },
    { "UPDAT1", examination(examined, 9) }, { "UUBUD1", waived ? QString() : science },
    { "UUMIS1", waived ? "" : science == "B2" ? "M2" : "M1" }, { "UUDAT1", examination(examined.addDays(1), 13) },
    { "UKOMISE1", field.Faculty == "90010" ? "2" : "6" }, { "UNT1", "N" }, { "UZK1", sat ? Cell(first) : Cell() },
    { "UZK2", sat ? Cell(second) : Cell() }, { "UZK", sat ? Cell(points) : Cell() }, { "UVPR", result },
    { "UPRIJAT", admitted && documents ? "A" : "N" }, { "UDROZH", decided },
    { "UROZHPODPIS", early ? Cell(field.Faculty == "90010" ? 13 : 15) : Cell() },
    { "UVZDELANI", documents ? "A" : "N" }, { "UPODKLADY", documents ? "A" : "N" },
    { "UZAPISU", admitted ? (dice.Chance(85) ? "A" : "N") : "" }, { "UZASTAVENEPRIJRIZ", stopped ? "A" : "N" },
    { "UDZASTAVENEPRIJRIZ", stopped ? time_.Today.addDays(-5) : QDate() }, { "UDUVODZASTAVENI", stopped ? "P" : "" },
    { "UVPRPREZKUM", "X" }, { "UVPRDOPLNOVACI", "X" }, { "UDOPLNOVACI", "N" }, { "UUJAKAADR", "T" },
    { "UVYSLVEREJNY", "N" }, { "UPREZKUM", appeals ? "A" : "N" }, { "UPREZKUMPREDAN", handedOver ? "A" : "N" },
    { "UPDPRIJETI", appeals ? decided.addDays(6) : QDate() }, { "UKDO", "REFERENT" },
    { "UDT", early ? decided : applied }
  });
  AddFee(dice, person, field, id, applied, paid);
  const auto attach = [&](const char* type, bool approved) {
    const qint64 file = writer_.AddRow("UPPRILOHA", {
      { "UPPAPLIKACE", type }, { "UPUIDENT", id }, { "UPOIDENT", person.Id }, { "UPSKR", QString::number(year) },
      { "UPSCHVALENO", approved ? "A" : "N" }, { "UPPDVLOZENI", applied }, { "UPOVERENO", approved ? "O" : "N" },
      { "UPPNAZEVS", QString(type).toLower() }, { "UPPTYPS", "txt" },
      { "UPPSOUBOR", "Ukázková příloha přihlášky.\r\n" }
    });
    // The row points to itself as its own parent, and its key is known only after the insert.
    writer_.Run("UPDATE UPPRILOHA SET UPPARENT = UPPID WHERE UPPID = " + QByteArray::number(file));
  };
  attach("PRIHL", true);
  if (documents) attach(field.Kind == "B" ? "DSS" : "DVS", true);
  if (person.Foreign) {
    writer_.AddRow("VZDELANIPRED", {
      { "PUOIDENT", person.Id }, { "PUIDENT", id }, { "PUFAK", field.Faculty }, { "PUSKR", QString::number(year) },
      { "PVYSL", documents ? "A" : "X" }, { "PDOKLAD", "25" }, { "PSTUPENVZD", "S" },
      { "PSTATS", person.SchoolCountry }, { "PUHRADA", paid ? "A1" : "N" }, { "PKDO", 2 }, { "PDT", applied }
    });
  }
  if (!early && dice.Chance(12)) {
    // The text below is chosen by the first letter, because comparing the pointers with == would
    // compare addresses and not contents.
    const char* kind = dice.Chance(50) ? "N" : "M";
    writer_.AddRow("UZADOSTI", {
      { "UIDENT", id }, { "TYP", kind }, { "STAV", "0" }, { "CJZ", QString("UZ/Z%1/%2").arg(id).arg(applied.year()) },
      { "DZADOST", time_.Today.addDays(-6) }, { "VYSLEDEKZ", "X" }, { "PREDANO", "N" },
      { "TEXTZ", *kind == 'N' ? "Žádám o náhradní termín." : "Žádám o prodloužení času zkoušky." }
    });
  }
  // Everything from here on is dated from `decided`, which is a null date for an undecided
  // application.
  if (!early) return;
  writer_.AddRow("DORUCOVANI", {
    { "UIDENT", id }, { "OIDENT", person.Id }, { "TYPSOUBORU", "ROZH" }, { "KDO", 2 }, { "KDY", decided },
    { "CJ", QString("UZ/P%1-R/%2").arg(person.Id).arg(decided.year()) }, { "REKTORATNI", "N" },
    { "KLADNEROZH", admitted ? "A" : "N" }, { "DATUMODESLANI", decided },
    { "DATUMDORUCENI", decided.addDays(dice.Between(1, 5)) }, { "STORNO", "N" }
  });
  if (appeals) Appeal(dice, id, decided);
  if (!handedOver) return;
  // Counted from today, the decision is 13 days old, its delivery 12 to 8, the appeal 7, the
  // handing over 4 and the settlement 1, so each step follows the one before.
  const QDate handed = decided.addDays(9);
  const bool settled = dice.Chance(30), granted = settled && dice.Chance(25);
  // An open case has N in UPVYSLEDEK just like a refused one; what tells them apart is the empty
  // UPDVYSLEDEK and UPREFERENT.
  const qint64 appeal = writer_.AddRow("UPREZKUM", {
    { "UPUIDENT", id }, { "UPSKR", QString::number(year) },
    { "UPCJ", QString("VQVESK/%1/%2").arg(id).arg(handed.year()) }, { "UPNEPLATNY", "N" }, { "UPMTYPOSOBY", "0" },
    { "UPDPRIJETI", decided.addDays(6) }, { "UPDPRIJETIVESK", handed }, { "UPREFERENT", settled ? "00021" : "" },
    { "UPVYSLEDEK", granted ? "A" : "N" }, { "UPDVYSLEDEK", settled ? time_.Today.addDays(-1) : QDate() },
    { "UPZVEREJNIT", settled ? "A" : "N" }, { "UPVYRAZEN", "N" }, { "UPIRCHYBI", "N" }, { "UIOTISK", "N" },
    { "UIODUVOD", !settled ? QString() : granted
        ? "ve kterém uvádí, že mu nebyly započteny všechny body.\r\n<B>!!! NEMAZAT !!!</B>\r\nV <I>bodování</I> přijímací zkoušky byla shledána chyba."
        : "neboť ze spisu vyplývá, že nezískal potřebný <B>minimální počet bodů</B> nutný pro přijetí." },
    { "UPDUVPRUBEH", "A" }, { "UPKDO", "SPRAVCE" }, { "UPDT", handed }
  });
  writer_.AddRow("UPREZKUM2DUVODY", { { "UPDUPID", appeal }, { "UPDDUVOD", "1" }, { "UPDPOUZITO", settled ? "A" : "N" } });
  // The insert above left X in UVPRPREZKUM, and it stays there until the appeal is settled.
  if (settled)
    writer_.Run("UPDATE PRIHLASKA SET UVPRPREZKUM = '" + QByteArray(granted ? "R" : "N") +
                "' WHERE UIDENT = " + QByteArray::number(id));
}

// Writes the request and its reason under one date, six days after the decision. Make puts the
// same day into UPDPRIJETI of the application and of UPREZKUM, so a change here must be made there
// too.
void ApplicationMaker::Appeal(Dice& dice, qint64 id, const QDate& decided) {
  writer_.AddRow("UZADOSTI", {
    { "UIDENT", id }, { "TYP", "P" }, { "STAV", "0" }, { "CJZ", QString("UZ/O%1/%2").arg(id).arg(decided.year()) },
    { "DZADOST", decided.addDays(6) }, { "VYSLEDEKZ", "X" }, { "PREDANO", "N" },
    { "TEXTZ", "Odvolávám se proti rozhodnutí." }
  });
  writer_.AddRow("UPREZKDUVODY", {
    { "UIDENT", id }, { "DPRKOD", dice.Chance(60) ? "1" : "2" }, { "DPRPOZN", "Uchazeč žádá o nové posouzení." },
    { "KDO", "REFERENT" }, { "KDY", decided.addDays(6) }
  });
}

void ApplicationMaker::AddFee(Dice& dice, const Person& person, const StudyField& field, qint64 id,
                              const QDate& applied, bool paid) {
  // As the application is at least 30 days old, a payment within 10 days of it never lies in the
  // future, and an unpaid fee fell due today or up to 18 days ago. `paid` must be the value stored
  // in UPLATBA, or the two rows disagree.
  const QDate on = applied.addDays(dice.Between(1, 10)), due = applied.addDays(30);
  writer_.AddRow("POPLATKY", {
    { "PIDENT", id }, { "TYP", "UPRIZ" }, { "STAV", paid ? "F" : "S" }, { "CASTKA", 800 }, { "ACASTKA", 800 },
    { "MENA", "CZK" }, { "VARS", "41" }, { "SPECSYMB", person.Number }, { "FAKULTA", field.Faculty },
    { "ROK", QString::number(time_.Year + 1) }, { "VYROZUMENI", "U" }, { "ZALOZENA", applied }, { "VZNIK", applied },
    { "ASPLATNOST", due }, { "UHRAZENO", paid ? 800 : 0 }, { "DUHRAZENO", paid ? on : QDate() },
    { "SP1STAV", paid ? "Z" : "S" }, { "SP1CASTKA", 800 }, { "SP1SPLATNOSTR", due },
    { "SP1SPLACENO", paid ? on : QDate() }
  });
}
