/*
 * Answers single questions by one short query each, or from a record and codes that the caller
 * already holds. The functions do not depend on each other, apart from the shared Joined, so they
 * need no order. What a failure gives differs: the checks on ceremonies and diplomas answer true,
 * while the lookups give an empty text, "-1" or the caller's substitute. The only state kept
 * between calls is CheckRunsCache, which is read here but not filled.
 */
#include "common/domain_lookups.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql_dialect.h"
#include "common/sql_execution.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

// After a failed statement inRoomPM0 keeps its old value, so the caller must set it beforehand.
bool IsCeremonyTermStateU(int term, bool* inRoomPM0) {
  Query query;
  query.SetSql("select TSTAV, TUCEBNA from PROMOCE_TERMIN where TIDTERMIN = :TERM");
  query.Params["TERM"].Value = term;
  if (!ExecQuery(query, { .Caption = "Chyba při zjišťování termínu" })) return true;
  if (inRoomPM0) *inRoomPM0 = query["TUCEBNA"].Text() == "PM0";
  return query["TSTAV"].Text() == "U";
}

// True only when the study has records and none of them has a cover. Two records with one cover
// give RECORDS 2 and COVERS 1, so false; a study without records also gives false.
bool HasDiplomaRecordWithoutCover(int study) {
  if (study == 0) return true;
  Query query;
  query.SetSql(
      "select count(*) RECORDS, sum(case when Nvl(MOBALKA, 0) = 0 then 0 else 1 end) COVERS from DIPLMAT_STUD where MSIDENT = :STUDY");
  query.Params["STUDY"].Value = study;
  if (!ExecQuery(query, { .Caption = "Chyba: matrika diplomů" })) return true;
  return query["RECORDS"].AsInt() > 0 && query["COVERS"].AsInt() == 0;
}

// A filled cache is returned before the condition is looked at. Otherwise the stored query of each
// run is counted together with the run's own limit and the condition, and runs with at least one
// row are listed. An error ends the loop, and the runs matched until then are still returned.
QString GetMatchingCheckRuns(const QString& condition) {
  if (!CheckRunsCache.isEmpty()) return CheckRunsCache;
  QStringList matching;
  try {
    Query runs;
    // Grouping by DATOMEZENI too means that one definition can give several rows, one for each
    // different limit, each with its highest run ID. The left join and Nvl keep runs that have no
    // line in KOA_ZAZNAMY.
    runs.Sql = { "select D.ID, max(S.ID) RUN, to_char(D.SQLDOTAZ) SQLDOTAZ, D.ENTITA, S.DATOMEZENI",
                 " from KOA_DEFINICE_VW D join KOA_SPUSTENI S on S.DID = D.ID left join KOA_ZAZNAMY Z on Z.SPID = S.ID",
                 " where D.STAV = 'A' and S.STAV = 'P' and Nvl(Z.STAV, 'P') = 'P'",
                 " group by D.ID, to_char(D.SQLDOTAZ), D.ENTITA, S.DATOMEZENI order by D.ID" };
    // Needs its name: an unnamed temporary would end on this line, while this object lives until
    // the end of the try block.
    const Session::ReadingOnly storedQueriesOnlyRead;
    for (runs.Open(); !runs.Eof(); runs.Next()) {
      const QString stored = runs["SQLDOTAZ"].Text();
      QString joiner = stored.isEmpty() ? " where (" : " and (";  // a stored query ends with its conditions
      Query count;
      count.Sql = { "select count(*) POCET from (",
                    stored.isEmpty() ? "select * from " + runs["ENTITA"].Text() : stored };
      // Empty limits are skipped, and the joiner turns to "and" after the first one used. For
      // entity E with limits A=1 and B=2 the inner part is "select * from E where (A=1) and
      // (B=2)". The brackets keep an "or" inside a limit from reaching beyond it.
      for (const QString& limit : { runs["DATOMEZENI"].Text(), condition }) {
        if (limit.isEmpty()) continue;
        count.Sql << joiner + limit + ")";
        joiner = " and (";
      }
      count.Sql << ")";
      PrepareSql(count.Sql, 0, 0, true);
      count.Open();
      if (count["POCET"].AsInt() > 0) matching << '"' + runs["RUN"].Text() + '"';
    }
  } catch (const Error& error) {
    ShowMsg("Chyba KoaDefiniceProMne: " + error.Text);
  }
  return matching.join(',');
}

PhoneAndMail GetPersonPhoneAndMail(int person) {
  Query query;
  query.SetSql("select OTELEFON, OMAIL from OSOBAUZIV where OIDENT = :PERSON");
  query.Params["PERSON"].Value = person;
  if (!ExecQuery(query, { .ShowError = false })) return {};
  return { query["OTELEFON"].Text(), query["OMAIL"].Text() };
}

QString GetSpecialNeedsText(int study) {
  Query query;
  if (IsFeatureOn("15805-0")) {
    query.SetSql("select DOCUMENT from WUCHA_DOCY where DOCTYP = 'zvlastni' and DOCID = :STUDY");
  } else {  // the application itself, then the archive
    // Sorting by the second column, ORIGIN, puts the application before both archives, and the
    // text is taken from the row that comes first.
    query.Sql = { "select to_char(UZVLASTNITXT) DOCUMENT, 'A' ORIGIN from PRIHLASKA where USIDENT = :STUDY",
                  " union all select to_char(UZVLASTNITXT), 'B' from AUCHA_ZAPSANI where USIDENT = :STUDY",
                  " union all select to_char(UZVLASTNITXT), 'C' from AUCHA where USIDENT = :STUDY order by 2" };
  }
  query.Params["STUDY"].Value = study;
  if (IsDebugAccount()) SaveDebugSql(query, "ZvlastniZachazeni", "txt");
  return ExecQuery(query, { .ShowError = false }) ? query["DOCUMENT"].Text() : QString();
}

// With several active sessions the one that started last is used. A failed query gives "-1" as
// well.
QString GetPersSessionId(const QString& applicationPrefix) {
  Query query;
  query.Sql = { "select PERS_SESSION_ID from ALT_PERS_SESSION where STAV = '1ACT' and DATABASE_LOGIN = :LOGIN",
                " and DBKLIENT_APLIKACE like :APPLICATION || '%' order by ZACATEK desc" };
  query.Params["LOGIN"].Value = CurrentDbUser;
  query.Params["APPLICATION"].Value = applicationPrefix;
  return ExecQuery(query, { .ShowError = false }) && !query.Empty() ? query["PERS_SESSION_ID"].Text() : "-1";
}

// Empty parts are dropped first, so a missing title or name leaves no stray separator.
static QString Joined(const QStringList& parts, const QString& between) {
  QStringList filled = parts;
  filled.removeAll({});
  return filled.join(between);
}

// The program kind is the first letter of the columns read, so 'U' reads UJMENO. Titles are filled
// only for 'U', a document code with "---" and a faculty that has uchTitulTisk set; otherwise Name
// equals PlainName. With "Ing.", "Ph.D.", first name A and surname B, Name is "Ing. A B, Ph.D.",
// or "B A, Ing., Ph.D." with the surname first.
PersonNames GetPersonNameWithTitles(Dataset& person, const QString& documentCode, bool surnameFirst) {
  PersonNames names;
  try {
    const QChar agenda = GetProgramKind();
    const auto read = [&](const QString& column) { return person[agenda + column].Text().trimmed(); };
    const bool onlyTitles = documentCode == "---IDSTITEK";
    QString titleBefore, titleAfter;
    if (agenda == 'U' && documentCode.contains("---") && GetFacultyParams(person["UFAK"].Text()).uchTitulTisk) {
      titleBefore = read("TITUL");
      titleAfter = read("TITULZA");
    }
    // This document gets the titles alone, and PlainName stays empty.
    if (onlyTitles) return { .Name = Joined({ titleBefore, titleAfter }, ", ") };

    const QString firstName = read("JMENO"), surname = read("PRIJMENI");
    names.PlainName = Joined(surnameFirst ? QStringList{ surname, firstName } : QStringList{ firstName, surname }, " ");
    names.Name = surnameFirst ? Joined({ names.PlainName, titleBefore, titleAfter }, ", ")
                              : Joined({ Joined({ titleBefore, names.PlainName }, " "), titleAfter }, ", ");
  } catch (const Error& error) {
    ShowMsg("Nepodařilo se dohledat tituly uchazeče: " + error.Text);
  }
  return names;
}

// An empty SPISID, "0" and a failed query all lead to the substitute.
QString GetReferentSpisId(const QString& referent, const QString& otherwise) {
  Query query;
  query.SetSql("select SPISID from REFERENT where KOD = :REFERENT");
  query.Params["REFERENT"].Value = referent;
  const QString id =
      ExecQuery(query, { .Caption = "Nepodařilo se ověřit SPISID referenta" }) ? query["SPISID"].Text() : QString();
  return id.isEmpty() || id == "0" ? otherwise : id;
}

// A programme code of 6 or more characters counts as new; a shorter one gives "Obor SIMS" whatever
// the rest. A field of 16 or more characters ending in "0000" gives "Bez special.", even for kind
// "D". With a shorter field both specialisation flags stay false and kind alone chooses the label.
SpecializationLabel GetSpecializationLabel(const QString& programme, const QString& field, const QString& kind) {
  SpecializationLabel label;
  label.NewProgramme = programme.size() >= 6;
  if (label.NewProgramme && field.size() >= 16) {
    label.NoSpecialisation = field.endsWith("0000");
    label.HasSpecialisation = !label.NoSpecialisation;
  }
  label.Label = !label.NewProgramme      ? "Obor SIMS"
                : label.NoSpecialisation ? "Bez special."
                : kind == "D"            ? "Profilace"
                                         : "Specializace";
  return label;
}
