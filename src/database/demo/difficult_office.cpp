#include "database/demo/difficult_office.h"

#include "database/demo/tools.h"

namespace {
struct Copy {  // of somebody in the demonstration, with all that belongs to him
  int Key;
  const char* Like;  // the first who is not taken yet
};

struct Belongings {
  const char *Table, *Column;
  const char* Only = "";    // a condition
  const char* Unique = "";  // a column that no two rows share: left empty
};
}  // namespace

static constexpr Copy kStudies[] = {
  // The first is the record in front: he studies and everything is in order.
  { 9001, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'S' and SROC = '2'" },
  { 9002, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'S' and SROC = '2'" },  // studies also as 9003
  { 9003, "SFAK = '90020' and SDRUH = 'B' and SSTAV = 'S' and SROC = '1'" },
  { 9004, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'S' and SROC = '2'" },  // her file is closed
  { 9005, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'P'" },                 // interrupted
  { 9006, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'Z'" },                 // ended
  { 9007, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'A'" },                 // graduated, studies on as 9008
  { 9008, "SFAK = '90010' and SDRUH = 'N' and SSTAV = 'S' and SROC = '1'" },
  { 9009, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'S' and SROC = '1'" },  // prepared for the next year
  { 9010, "SFAK = '90010' and SDRUH = 'D' and SSTAV = 'S'" },
  { 9011, "SFAK = '90010' and SDRUH = 'C'" },                                 // a course
  { 9012, "SFAK = '90010' and SDRUH = 'V'" },                                 // a trainee from abroad
  { 9013, "SFAK = '90010' and SDRUH = 'N' and SSTAV = 'V'" },                 // away on a stay
  { 9014, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'O'" },                 // repeats the year
  { 9015, "SFAK = '90020' and SDRUH = 'B' and SSTAV = 'X'" },                 // has not come yet
  { 9016, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'S' and SROC = '3'" },  // 9016 and 9017: one name
  { 9017, "SFAK = '90010' and SDRUH = 'N' and SSTAV = 'S' and SROC = '2'" },  // and one birth date
  { 9018, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'S' and SROC = '1'" },  // no address
  { 9019, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'S' and SROC = '1'" },  // a data box only
  { 9020, "SFAK = '90020' and SDRUH = 'B' and SSTAV = 'S' and SROC = '2'" },  // pays in instalments
  { 9021, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'D' or SFAK = '90020' and SSTAV = 'D'" },  // on conditions
  { 9022, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'A'" },  // has passed everything and is about to graduate
  { 9023, "SFAK = '90010' and SDRUH = 'N' and SSTAV = 'A'" },  // has graduated and waits for the diploma
  { 9024, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'U'" },  // only the state examination is left
  { 9025, "SFAK = '90010' and SDRUH = 'B' and SSTAV = 'S' and SROC = '1'" },  // a newcomer without a present state
};

static constexpr Copy kApplications[] = {
  { 9001, "UFAK = '90010' and UDRUH = 'B' and UVPR = '90' and UPODKLADY = 'A'" },  // the record in front: undecided
  { 9002, "UFAK = '90010' and UDRUH = 'B' and UVPR = '10' and UPRIJAT = 'A'" },    // admitted, decision delivered
  { 9003, "UFAK = '90020' and UDRUH = 'B' and UVPR = '90'" },  // the same person at the other faculty
  { 9004, "UFAK = '90010' and UDRUH = 'B' and UVPR = '20' and UPREZKUM = 'N'" },  // refused, no appeal
  { 9005, "UFAK = '90010' and USPIS = 'R' and UVPRPREZKUM = 'X'" },               // appeal at the rectorate
  { 9006, "UFAK = '90010' and USPIS = 'U' and UVPRPREZKUM = 'N'" },               // appeal refused, file closed
  { 9007, "UFAK = '90020' and USPIS = 'K' and UVPRPREZKUM = 'N'" },  // appeal refused, file at the records service
  { 9008, "UVPRPREZKUM = 'R'" },                                     // admitted on appeal
  { 9009, "UVPRPREZKUM = 'Z'" },                                     // the refusal is annulled
  { 9010, "UFAK = '90010' and UDRUH = 'B' and UVPR = '10' and UPRIJAT = 'A'" },  // is student 9015 already
  { 9011, "UIDENT in (select UPUIDENT from UPREZKUM where UPMTYPOSOBY = '2') and USPIS = 'R'" },  // has an attorney
  { 9012, "UIDENT in (select UPUIDENT from UPREZKUM where UPMTYPOSOBY = '1') and USPIS = 'O'" },  // a mother appeals
  { 9013, "UFAK = '90010' and UVPR = '90' and UPLATBA = 'N'" },  // paid a part of the fee
  { 9014, "UFAK = '90010' and UVPR = '90' and UPLATBA = 'A'" },  // paid twice
  { 9015, "UFAK = '90010' and UVPR = '30' or UFAK = '90020' and UVPR = '30' and USPIS = 'O'" },  // no address
  { 9016, "UFAK = '90010' and UVPR = '10' and UDRUH = 'N'" },                                    // a data box only
  { 9017, "UFAK = '90010' and UVPR = '90' and UDRUH = 'N'" },  // 9017 and 9018: one name and one
  { 9018, "UFAK = '90010' and UVPR = '90' and UDRUH = 'B'" },  // birth date
  { 9019, "UFAK = '90010' and UDRUH = 'D' and UVPR = '90'" },
  { 9020, "UFAK = '90010' and UVPR = '71' and UPRIJAT = 'A'" },  // admitted by hand, without examination
  { 9021, "UFAK = '90010' and UVPR = '90' and UZASTAVENEPRIJRIZ = 'A' or UZASTAVENEPRIJRIZ = 'A'" },  // stopped
};

static constexpr Belongings kOfStudies[] = {
  { "HIST", "HIDENT", "and HTAB = 'S'" },
  { "ZKOUS", "ZIDENT" },
  { "PZAPIS", "PZSIDENT" },
  { "DORUCOVANI", "SIDENT" },
  { "SPREZKUMY", "IDENT" },
  { "STUD2VYZVA", "SVSIDENT" },
  { "DIPL", "DIDENT" },
  { "SZZKOUS", "SID" },
  { "ZAM2STUDIUM", "SIDENT" },
  { "IMAT2USA", "SIDENT" },
  { "STAZ2STUD", "SIDENT" },
  { "STIP", "SIDENT" },
  { "STIPARCH", "SIDENT" },
  { "DP_ROZHODNUTI", "SIDENT", "", "ID_ZADOSTI" },
  { "DP_FINANCE", "SIDENT" },
  { "POPLATKY", "PIDENT", "and TYP not like 'U%' and TYP <> 'XNOSTRI'" },
  { "PHD_PLAN", "SIDENT" },
  { "ROZVST", "RSSTUDENT" },
};
static constexpr Belongings kOfApplications[] = {
  { "UPPRILOHA", "UPUIDENT", "and UPZADOST is null" },
  { "DORUCOVANI", "UIDENT" },
  { "UZADOSTI", "UIDENT" },
  { "UPREZKUM", "UPUIDENT", "", "UPSEKVROK" },
  { "UPREZKDUVODY", "UIDENT" },
  { "NUCHZKOUS", "UIDENT" },
  { "NUCHA_ZNAMKY", "ZNIDENT" },
  { "NUCHA_TESTY", "TIDENT" },
  { "VZDELANIPRED", "PUIDENT" },
  { "POPLATKY", "PIDENT", "and (TYP like 'U%' or TYP = 'XNOSTRI')" },
};

// `chosen`: the new KEY of each OLD one. Keys of the rows' own are given by the database.
static void CopyRows(TableWriter& writer, const QByteArray& chosen, const Belongings& rows) {
  const QByteArray table = rows.Table, column = rows.Column;
  const QString others = writer.Rows(R"(
    select group_concat('"' || name || '"', ', ') from pragma_table_info(')" +
                                     table + R"(')
     where name not in (')" + column +
                                     "', '" + rows.Unique + R"(')
       and not (pk = 1 and (select max(pk) from pragma_table_info(')" +
                                     table + "')) = 1)")[0][0];
  writer.Run("insert into " + table + " (" + column + ", " + others.toUtf8() + ") select KEY, " + others.toUtf8() +
             " from " + table + " join " + chosen + " on OLD = " + column + " where true " + rows.Only +
             " order by KEY, " + table + ".rowid");
}

static void AddDocumentsOfTheirOwn(TableWriter& writer) {
  writer.Run(R"(
    create temp table OWN as select ID, DOCYID from DORUCOVANI where DOCYID is not null and (SIDENT > 9000 or UIDENT > 9000);
    insert into DOCY (DOCTYP, DOCUMENT, KDY) select DOCTYP, DOCUMENT, KDY from OWN join DOCY on DOCID = DOCYID order by ID;
    update DORUCOVANI set DOCYID = (select max(DOCID) from DOCY) - (select count(*) from OWN o where o.ID > DORUCOVANI.ID)
     where ID in (select ID from OWN);
    drop table OWN)");
}

template <size_t Count>
static void Choose(TableWriter& writer, const Copy (&copies)[Count], const QByteArray& table, const QByteArray& key,
                   const QByteArray& person, int firstPerson, const char* unique = "") {
  const QByteArray chosen = "CHOSEN_" + table;
  writer.Run("create temp table " + chosen + " (KEY integer primary key, OLD, PERSON, OLDPERSON)");
  for (const Copy& copy : copies) {
    const QByteArray number = QByteArray::number(copy.Key);
    writer.Run("insert into " + chosen + " select " + number + ", " + key + ", " + number + " + " +
               QByteArray::number(firstPerson) + ", " + person + " from " + table + " where (" + copy.Like + ") and " +
               key + " not in (select OLD from " + chosen + ") and " + person + " not in (select OLDPERSON from " +
               chosen + ") order by " + key + " limit 1");
    if (writer.Rows("select count(*) from " + chosen + " where KEY = " + number)[0][0] != "1")
      throw Error("The demonstration has nobody like " + number + " of " + table + ".");
  }
  writer.Run("create temp view PERSONS_" + table + " as select PERSON KEY, OLDPERSON OLD from " + chosen);
  CopyRows(writer, "PERSONS_" + table, { "OSOBA", "OIDENT" });
  CopyRows(writer, chosen, { table, key, "", unique });
  writer.Run("update " + table + " set " + person + " = " + key + " + " + QByteArray::number(firstPerson) + " where " +
             key + " > 9000");
}

void AddDifficultOffice(TableWriter& writer) {
  Choose(writer, kStudies, "STUDIUM", "SIDENT", "SOIDENT", 1'900'000);
  for (const Belongings& rows : kOfStudies) CopyRows(writer, "CHOSEN_STUDIUM", rows);
  Choose(writer, kApplications, "PRIHLASKA", "UIDENT", "UOIDENT", 1'910'000, "UWEBID");
  for (const Belongings& rows : kOfApplications) CopyRows(writer, "CHOSEN_PRIHLASKA", rows);
  AddDocumentsOfTheirOwn(writer);
}
