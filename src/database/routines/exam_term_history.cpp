// What has happened to a student's sign-ups for the terms of one subject, as their journal keeps it. Waiting lists
// leave no trace here, so every event is one of a term.
#include "database/routines/answers.h"

// A change is named after the first column in which it differs from the snapshot before.
constexpr char events[] = R"(
  select to_char(m.CAS, 'YYYY-MM-DD HH24:MI:SS'),
         case when m.PODDRUH = 'DELETE' then 'del'
              when b.MASTER_ID is null then 'ins'
              when decode(j.ZTSTVYSL, b.ZTSTVYSL, 0, 1) = 1 then 'chn.vysl'
              when decode(j.ZTSTCAS, b.ZTSTCAS, 0, 1) = 1 then 'chn.cas'
              when decode(j.ZTSTBODY, b.ZTSTBODY, 0, 1) = 1 then 'chn.body'
              when decode(j.ZTSTZAMEK, b.ZTSTZAMEK, 0, 1) = 1 then 'chn.propadly'
              else 'chn.other' end,
         'T', to_char(t.ZTDATUM, 'YYYY-MM-DD HH24:MI:SS'),
         case when j.NEXT_MASTER_ID = 999999999999999999 then 'A' else 'N' end,
         j.TERMIN, j.ZTSTSKR, j.ZTSTSEM, j.ZTSTTYP, to_char(j.ZTSTCAS, 'HH24:MI'), j.ZTSTVYSL, j.ZTSTCAST, j.ZTSTBODY,
         j.ZTSTUCIT, j.ZTSTTRM, j.ZTSTZAMEK, null, s.AUT_LOGIN, o.OMAIL, s.KLIENT_URL, o.OIDENT, o.ONAZEV, o.OJMENO,
         o.OPRIJMENI, j.MASTER_ID
    from ZZZL_ZKTRMST j
    left join ZZZL_ZKTRMST b on b.STUDENT = j.STUDENT and b.NEXT_MASTER_ID = j.MASTER_ID and b.MASTER_ID < j.MASTER_ID
    left join ZKTERMIN t on t.ZTID = j.TERMIN
    left join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
    left join ALT_PERS_SESSION s on s.PERS_SESSION_ID = m.PERS_SESSION_ID
    left join OSOBAWEB o on o.OLOGIN = s.AUT_LOGIN
   where j.STUDENT = :STUDY and j.ZTSTZPOV = :SUBJECT
   order by j.MASTER_ID)";

static std::vector<ResultColumn> Columns() {
  const QStringList numbers{ "TERMIN", "ZTSTTRM", "IDENT", "PORADI" };
  std::vector<ResultColumn> columns;
  for (const char* name :
       { "DATUM",    "UDALOST",   "CO",       "ZTDATUM",  "AKTUALNI", "TERMIN",   "ZTSTSKR",   "ZTSTSEM", "ZTSTTYP",
         "ZTSTCAS",  "ZTSTVYSL",  "ZTSTCAST", "ZTSTBODY", "ZTSTUCIT", "ZTSTTRM",  "ZTSTZAMEK", "REQ",     "KDO_LOGIN",
         "KDO_MAIL", "IP_ADRESA", "IDENT",    "ALTNAZEV", "JMENO",    "PRIJMENI", "PORADI" }) {
    columns.push_back(numbers.contains(name) ? ResultColumn{ .Name = name, .Type = DataType::Number }
                                             : ResultColumn{ .Name = name, .Size = 250 });
  }
  return columns;
}

static void EventsOfSubject(Connection& database, const QVariantList& arguments, RowSet& rows) {
  const std::shared_ptr<RowSet> found =
      Ask(database, events, { { "STUDY", arguments[0] }, { "SUBJECT", arguments[1] } });
  for (int row = 0; row < found->Count(); ++row) {
    for (int column = 0; column < int(found->Columns.size()); ++column) rows.AddCell(found->Cell(row, column));
    rows.EndRow();
  }
}

static const StoredTable history("FCE_HISTORIE_TERMIN", { NumberIn("P_SIDENT"), TextIn("P_POVINN") }, Columns(),
                                 EventsOfSubject);
