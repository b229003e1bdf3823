/*
 * Keeps the known data boxes and their links to persons in step with what the records service
 * answers and what a clerk decides. A check of one known box goes from the recorded box through
 * the service to the stored state, while a search's answer is matched against the person and
 * stored as links with a letter. The letter and the state of the box then drive the person's own
 * record, where the box and the choice of address may change. Later steps read what earlier ones
 * wrote to the same tables, so letters must be written before the person's record is adjusted.
 */
#include "domain/services/data_boxes/data_box_register.h"

#include "common/program_kind.h"
#include "common/sql/row_merging.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/services/records_service/service_gate.h"
#include "domain/services/records_service/soap_exchange.h"
#include "platform/house.h"
#include "platform/web/xml_element.h"

// ---- the person

bool HasVerifiedDataBox(const QString& person) {
  // The type of the box plays no part here, unlike in VerifiedBoxOf, so this can be true while
  // that one returns nothing. STATE and PLATNA agree because SetBoxState and StoreInRegister write
  // them together.
  return !Value(R"(
    select 1
      from DATSCHR2OSOBA l
      join DATSCHR d on d.KOD = l.KOD
     where l.OIDENT = :PERSON and l.VERIFIKACE in ('A', 'P') and d.STATE = 1)",
                { { "PERSON", person } })
              .isNull();
}

QString VerifiedBoxOf(const QString& person) {
  // With several confirmed boxes the descending order puts the highest KOD first, so the choice
  // does not vary from call to call.
  return Value(R"(
    select l.KOD
      from DATSCHR2OSOBA l
      join DATSCHR d on d.KOD = l.KOD
     where l.OIDENT = :PERSON and d.TYP = 'FO' and l.VERIFIKACE in ('A', 'P') and d.PLATNA = 'A'
     order by l.KOD desc)",
               { { "PERSON", person } })
      .toString();
}

QString UsableDataBox(const QString& box, const QString& person) {
  if (box.isEmpty()) return box;
  // Only a rejected link to this very person counts. A box without a link, or one that still
  // waits, passes unchanged, so a newly typed box can still be asked about.
  const QVariant rejected =
      Value("select 1 from DATSCHR2OSOBA where KOD = :BOX and OIDENT = :PERSON and VERIFIKACE = 'Z'",
            { { "BOX", box }, { "PERSON", person } });
  return rejected.isNull() ? box : VerifiedBoxOf(person);
}

void ReplaceRejectedDataBox(const QString& person) {
  const QString recorded = Value("select ODS from OSOBA where OIDENT = :PERSON", { { "PERSON", person } }).toString();
  // An empty record is filled with the confirmed box and a rejected one is exchanged for it. When
  // the person has no confirmed box, a rejected one leaves ODS empty.
  const QString usable = recorded.isEmpty() ? VerifiedBoxOf(person) : UsableDataBox(recorded, person);
  // Without a change the row is not written, so OSTAVREPLIKACE stays as it was.
  if (usable == recorded) return;
  Change("update STOSOBA set ODS = :BOX, OSTAVREPLIKACE = 'X' where OIDENT = :PERSON",
         { { "BOX", usable }, { "PERSON", person } });
}

void UpdatePersonAddressChoice(const QString& person, bool valid) {
  QVariantMap values{ { "PERSON", person } };
  QueryRows address = Rows("select OJAKAADR, OMESTOP from OSOBA where OIDENT = :PERSON", values);
  const bool toBox = address["OJAKAADR"].Text() == "S";
  // "S" in OJAKAADR means that letters go to the data box. Nothing is to be done when the choice
  // already agrees with the validity.
  if (valid == toBox) return;
  // Turning the choice to the box also needs an application or a study that has a box recorded.
  // Turning away from it has no such condition, because `valid` is tested first.
  if (valid && Value(WorksOnApplications() ? "select 1 from NUCHA where UOIDENT = :PERSON and UDS is not null"
                                           : "select 1 from STUD where SOIDENT = :PERSON and SDS is not null",
                     values)
                   .isNull()) {
    return;
  }
  // A person who loses the box falls back on a postal address: with OMESTOP empty the choice
  // becomes "T", otherwise "P".
  values["CHOICE"] = valid ? "S" : address["OMESTOP"].IsNull() ? "T" : "P";
  Change("update STOSOBA set OJAKAADR = :CHOICE, OSTAVREPLIKACE = 'X' where OIDENT = :PERSON", values);
}

void SaveDataBoxCheckRow(const QString& person, DataBoxCheck check) {
  // A confirmation and a request have their own columns, and the statement leaves the other column
  // alone. Names of columns cannot be bound, so they are put into the text, which is harmless as
  // they come from these fixed strings.
  const QString column = check == DataBoxCheck::Confirmed ? "DPOSKONTROLADS" : "DVERIFIKACEDS";
  // RequestedToday is stored as midnight, RequestedNow with the time of day, so the two can be
  // told apart later.
  const QString time = check == DataBoxCheck::RequestedToday ? "trunc(CURRENT_DATE)" : "CURRENT_DATE";
  const QVariantMap values{ { "PERSON", person }, { "WHO", CurrentUserId }, { "NOW", Clock() } };
  DbTransaction together;
  // Two sessions could both find no row to update and both insert one. The lock lets one of them
  // at a time through the update and the insert, and it lasts until the commit.
  Change("lock table OSOBA_KONTROLA_DS in share row exclusive mode");
  if (Change(QString("update OSOBA_KONTROLA_DS set %1 = %2, KDO = :WHO, KDY = :NOW where OIDENT = :PERSON")
                 .arg(column, time),
             values) == 0) {
    Change(QString("insert into OSOBA_KONTROLA_DS (OIDENT, %1, KDO, KDY) values (:PERSON, %2, :WHO, :NOW)")
               .arg(column, time),
           values);
  }
  together.Commit();
}

void SetDataBoxVerification(const DataBoxDecision& decision) {
  DbTransaction together;
  for (int i = 0; i < decision.Boxes.size(); ++i) {
    // Index counts from 1. For three boxes with Index 2 and Letter "P", the second gets "P" and
    // the first and third get "Z"; with -1 each of them gets "P".
    const bool chosen = decision.Index == -1 || decision.Index == i + 1;
    Change(R"(
      update DATSCHR2OSOBA set VERIFIKACE = :LETTER, DVERIFIKACE = CURRENT_DATE, KDO = :WHO
       where KOD = :BOX and OIDENT = :PERSON)",
           { { "LETTER", chosen ? decision.Letter : "Z" },
             { "WHO", CurrentUserId },
             { "BOX", decision.Boxes[i] },
             { "PERSON", decision.Person } });
  }
  // Both calls read the letters written above: first a box rejected just now leaves the person's
  // record, then the address follows whether a confirmed active box remains.
  ReplaceRejectedDataBox(decision.Person);
  UpdatePersonAddressChoice(decision.Person, HasVerifiedDataBox(decision.Person));
  together.Commit();
}

// ---- one known box

static void SetBoxState(const QString& box, const QString& state) {
  // PLATNA is derived from STATE: "1" gives "A", any other state "N". Change them only together,
  // since some queries here test one column and some the other.
  Change("update DATSCHR set STATE = :STATE, PLATNA = :VALID where KOD = :BOX",
         { { "STATE", state }, { "VALID", state == "1" ? "A" : "N" }, { "BOX", box } });
}

static void StoreVerifiedState(const QString& box, const QString& person, const QString& state) {
  DbTransaction together;
  const bool changed = Rows("select STATE from DATSCHR where KOD = :BOX", { { "BOX", box } })["STATE"].Text() != state;
  // The date and the user on the link are renewed only when the state differs from the stored one.
  // The letter stays, because the service tells whether a box is active, not whose it is.
  if (changed) {
    SetBoxState(box, state);
    Change("update DATSCHR2OSOBA set KDO = :WHO, DVERIFIKACE = CURRENT_DATE where KOD = :BOX and OIDENT = :PERSON",
           { { "WHO", CurrentUserId }, { "BOX", box }, { "PERSON", person } });
  }
  // An active box is passed on even when its state is old news, because the person may have gained
  // a study or application with a box since. An inactive one matters only at the moment it
  // changes.
  if (changed || state == "1") UpdatePersonAddressChoice(person, state == "1");
  together.Commit();
}

static const QString kNoBox = "Nepodařilo se najít datovou schránku";

// The box of an appellant's representative is taken as it was typed. There is no answer for one who has none.
static std::optional<VerifiedDataBox> BoxOfRepresentative(const QString& application, const QString& year) {
  // No value tells VerifyDataBox to go on with the applicant's own box, whereas a result with
  // kNoBox ends the check there.
  if (year.isEmpty()) return {};
  QueryRows appeal = ValidAppeal(application);
  const QString kind = appeal["UPMTYPOSOBY"].Text();
  // Kind "0" stands for no representative. An empty kind means the same except in program 'O',
  // where UPMDS is looked at all the same.
  if (kind == "0" || (kind.isEmpty() && RunningProgram != 'O')) return {};
  if (appeal["UPMDS"].IsNull()) return VerifiedDataBox{ .Message = kNoBox };
  return VerifiedDataBox{ .Valid = true, .Box = appeal["UPMDS"].Text() };
}

static QString FailureText(const SpslAnswer& answer) {
  if (answer.Status == "2011") return "Neexistujíci datová schránka.";
  const QString text = DefaultIfEmpty(answer.ErrorText, "Nepodařilo se ověřit datovou schránku ve spisovce.");
  // The code is put before the text unless the text already has it: status 0003 with "Chyba"
  // becomes "0003 - Chyba".
  return text.contains(answer.Status) ? text : answer.Status + " - " + text;
}

// Whoever typed it may have taken it from somebody else. A clerk's or a search's confirmation counts for more than the
// day of birth, which the register may have wrong.
static bool IsBoxOfAnother(const QString& box, const QString& person, const QString& ownerBorn) {
  // A row found means that the box is another's. A person without a day of birth gives no row,
  // since a comparison with null is not true in SQL, and so passes.
  return !Value(R"(
            select 1 from OSOBA
             where OIDENT = :PERSON and to_char(ODATNAR, 'YYYY-MM-DD') <> :BORN
               and not exists (select 1 from DATSCHR2OSOBA l
                                where l.OIDENT = OSOBA.OIDENT and l.KOD = :BOX and l.VERIFIKACE in ('A', 'P')))",
                { { "PERSON", person }, { "BORN", ownerBorn }, { "BOX", box } })
              .isNull();
}

// A search has found one that differs in something, and a clerk has yet to look at it.
static bool MayHaveBox(const QString& person) {
  return !Value(R"(
            select 1 from DATSCHR2OSOBA l join DATSCHR d on d.KOD = l.KOD
             where l.OIDENT = :PERSON and l.VERIFIKACE = 'X' and d.PLATNA = 'A')",
                { { "PERSON", person } })
              .isNull();
}

VerifiedDataBox VerifyDataBox(const QString& box, QChar agenda, const QString& ident, const QString& documentType) {
  // The letter becomes the prefix of the column names below, 'U' giving UPRIJMENI for example, so
  // nothing but S and U may get further.
  if (!IsOneOf(agenda, "SU")) return { .Message = "Nepodařilo se ověřit tabulku pro zjištění datové schránky." };
  const QString table = agenda == 'S' ? "STUD" : ApplicationTable(ident);
  QueryRows record = Rows(
      QString(
          "select %1PRIJMENI SURNAME, %1JMENO FIRSTNAME, %1OIDENT PERSON, %1SKR SKR, %1DS BOX from %2 where %1IDENT = :ID")
          .arg(agenda, table),
      { { "ID", ident } });
  // A representative's box ends the check before the service is asked, and no state is stored for
  // it.
  if (agenda == 'U' && IsLetterOnAppeal(documentType)) {
    if (const auto represented = BoxOfRepresentative(ident, record["SKR"].Text())) return *represented;
  }
  const QString person = record["PERSON"].Text();
  QString asked = box;
  // An archived application keeps the box that its person had then.
  if (asked.isEmpty() && table == "AUCHA") asked = VerifiedBoxOf(person);
  // The box passed in comes first, then for an archived application the confirmed one, and last
  // the recorded one. Whichever it is, UsableDataBox then exchanges it if it was rejected for this
  // person.
  if (asked.isEmpty()) asked = record["BOX"].Text();
  asked = UsableDataBox(asked, person);
  // There is nothing to ask the service about. A valid box waiting for a clerk makes the outcome
  // open rather than negative.
  if (asked.isEmpty()) {
    return MayHaveBox(person)
               ? VerifiedDataBox{ .Message =
                                      "Nalezená schránka čeká na příkaz \"Hromadná verifikace datových schránek\".",
                                  .Unanswered = true }
               : VerifiedDataBox{ .Message = kNoBox };
  }

  const SpslAnswer answer = SendSpslRequest({ .Kind = SpslKind::FindDataBox,
                                              .PersonName = record["SURNAME"].Text() + ' ' + record["FIRSTNAME"].Text(),
                                              .Params = { "FO", asked, {}, {}, {} } });
  // Statuses 2011 and 0002 count as a definite answer. Any other failure leaves it open whether
  // the person has a box.
  if (!answer)
    return { .Message = FailureText(answer), .Unanswered = answer.Status != "2011" && answer.Status != "0002" };
  const auto told = [&](const char* name) {
    return ReadSoapValue(answer, { "findDataBoxResponse", "dbResults", "DbOwnerInfo" }, name).trimmed();
  };
  // The first ten characters are the day, as in 1990-05-17T00:00:00. This test comes before
  // StoreVerifiedState, so that another person's box changes neither the link nor the address
  // choice.
  if (IsBoxOfAnother(asked, person, told("biDate").left(10)))
    return { .Message = "Datová schránka " + asked + " patří někomu jinému.", .OfAnother = true };
  const QString state = told("dbState");
  // An inactive state is stored as well, before the refusal is returned, so the lists and later
  // checks know of it.
  StoreVerifiedState(asked, person, state);
  if (state != "1") return { .Message = "Neplatná datová schránka." };
  return { .Valid = true, .Box = asked };
}

// ---- boxes that a search found

static void StoreInRegister(const XmlElement& record) {
  static const std::pair<const char*, const char*> columns[] = {
    { "STATE", "dbState" },
    { "TYP", "dbType" },
    { "FIRSTNAME", "pnFirstName" },
    { "MIDDLENAME", "pnMiddleName" },
    { "LASTNAME", "pnLastName" },
    { "LASTNAMEATBIRTH", "pnLastNameAtBirth" },
    { "FIRMNAME", "firmName" },
    { "BICITY", "biCity" },
    { "BICOUNTY", "biCounty" },
    { "BISTATE", "biState" },
    { "ADCITY", "adCity" },
    { "ADSTREET", "adStreet" },
    { "ADZIPCODE", "adZipCode" },
    { "ADSTATE", "adState" },
    { "ADNUMBERINSTREET", "adNumberInStreet" },
    { "ADNUMBERINMUNICIPALITY", "adNumberInMunicipality" },
  };
  // A date that cannot be read is stored as null, not as an invalid value.
  const QDate born = QDate::fromString(ChildText(&record, "biDate").left(10), Qt::ISODate);
  QVariantMap values{ { "BIDATE", born.isValid() ? QVariant(born) : QVariant() },
                      { "PLATNA", ChildText(&record, "dbState") == "1" ? "A" : "N" } };
  for (const auto& [column, element] : columns) values[column] = ChildText(&record, element);
  MergeRow("DATSCHR", { { "KOD", ChildText(&record, "dbID") } }, values);
}

// The letter is the one that a new link gets. The answer is the letter that counts.
static QString StoreFoundDataBox(const XmlElement& record, const QString& person, const QString& letter) {
  const QString box = ChildText(&record, "dbID");
  const QString state = ChildText(&record, "dbState");
  // A record without its id, state or type is not stored, yet the letter passed in is still
  // returned.
  if (box.isEmpty() || state.isEmpty() || ChildText(&record, "dbType").isEmpty()) return letter;
  QVariantMap link{ { "BOX", box }, { "PERSON", person } };
  QueryRows known =
      Rows("select VERIFIKACE from DATSCHR2OSOBA where KOD = :BOX and OIDENT = :PERSON order by ID", link);
  // What a clerk rejected or has yet to judge is not overruled by a new search, even one that
  // matches exactly.
  if (IsOneOf(known["VERIFIKACE"].Text(), "ZX")) return known["VERIFIKACE"].Text();
  if (!known.Empty()) {
    Change("update DATSCHR2OSOBA set VERIFIKACE = 'A' where KOD = :BOX and OIDENT = :PERSON", link);
    SetBoxState(box, state);
    // When this box is inactive, another confirmed one still keeps the person's letters going to a
    // box.
    UpdatePersonAddressChoice(person, state == "1" || HasVerifiedDataBox(person));
    return state == "1" ? "A" : letter;
  }
  link.insert({ { "LETTER", letter }, { "WHO", CurrentUserId } });
  Change(R"(
    insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE, DVERIFIKACE, KDO)
    values (:BOX, :PERSON, :LETTER, CURRENT_DATE, :WHO))",
         link);
  StoreInRegister(record);
  // "A" is passed in only for a record that IsActiveBoxOf accepted, so the box is known to be
  // active and its state needs no test here.
  if (letter == "A") {
    UpdatePersonAddressChoice(person, true);
    SaveDataBoxCheckRow(person, DataBoxCheck::Confirmed);
  }
  return letter;
}

// Only a to z count as equal to their capitals: whatever else differs is for a clerk to judge.
static QString Compared(const QStringList& words) {
  // Empty words are skipped, so a missing middle name leaves no double blank. "Malá" becomes
  // "MALá", which does not equal "MALÁ".
  QString text = JoinFilled(words, " ");
  for (QChar& c : text) {
    if (c >= 'a' && c <= 'z') c = c.toUpper();
  }
  return text;
}

QString BirthDateInRegister(Dataset& list) {
  // The birth number goes before the recorded day of birth. Both ways give the form yyyy-MM-dd,
  // which IsActiveBoxOf compares as text.
  const QString number = ColumnText(&list, AgendaLetter() + QString("RODC"));
  return number.isEmpty() ? DateOf(ColumnText(&list, AgendaLetter() + QString("DATNAR"))).toString(Qt::ISODate)
                          : FormatBirthNumberDate(number, "yyyy-MM-dd");
}

static bool IsActiveBoxOf(const XmlElement& record, Dataset& list) {
  const auto told = [&](const char* name) { return ChildText(&record, name); };
  const auto own = [&](const char* column) { return ColumnText(&list, AgendaLetter() + QString(column)); };
  // State, name, place and day of birth must all agree. If no record passes, the boxes found are
  // stored for a clerk instead of being confirmed.
  return told("dbState") == "1" && !told("dbID").isEmpty() &&
         Compared({ told("pnFirstName"), told("pnMiddleName"), told("pnLastName") }) ==
             Compared({ own("JMENO"), own("STREDJMENO"), own("PRIJMENI") }) &&
         Compared({ told("biCity") }) == Compared({ own("RMISTO") }) && told("biDate") == BirthDateInRegister(list);
}

std::optional<QString> ParseFindDataBoxAnswer(Dataset& list, const SpslAnswer& answer) {
  const XmlElement* body = FindSoapElement(answer, {});
  const XmlElement* results = ChildAt(ChildAt(body, 0), 0);
  // The body must hold exactly one element with the results inside it. Any other shape ends here,
  // before a lock is taken or a row written.
  if (!results || ChildAt(body, 1)) return {};
  const std::vector<XmlElement*> records = results->Children();
  const auto match = std::ranges::find_if(records, [&](XmlElement* record) { return IsActiveBoxOf(*record, list); });
  const QString person = list[AgendaLetter() + QString("OIDENT")].Text();
  const QVariantMap ofPerson{ { "PERSON", person } };

  DbTransaction together;
  // StoreFoundDataBox looks for a link and then inserts it, so two searches at once could make it
  // twice. The window where clerks decide takes the same lock, so a decision and a search cannot
  // mix.
  Change("lock table DATSCHR2OSOBA in share row exclusive mode");
  QString letter;
  if (match != records.end()) {
    // With an exact match only that box is stored and the other records are left out. Without one,
    // each record becomes a candidate.
    letter = StoreFoundDataBox(**match, person, "A");
  } else {
    for (const XmlElement* record : records) letter = StoreFoundDataBox(*record, person, "X");
  }
  // One doubtful box makes the clerk look at all of them.
  if (!Value("select 1 from DATSCHR2OSOBA where OIDENT = :PERSON and VERIFIKACE = 'X'", ofPerson).isNull()) {
    // Links that were already confirmed go back to waiting too, and rejected ones stay rejected.
    // The nvl takes in links without a letter, for which a plain comparison with 'Z' would not be
    // true.
    Change("update DATSCHR2OSOBA set VERIFIKACE = 'X' where OIDENT = :PERSON and nvl(VERIFIKACE, '-') <> 'Z'",
           ofPerson);
    letter = "X";
  }
  together.Commit();
  return letter;
}
