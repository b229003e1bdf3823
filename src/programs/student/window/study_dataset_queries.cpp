// The statements behind the tabs, for the study in the list's row; study_datasets opens them.
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "domain/documents/mail/email_list.h"
#include "domain/fees/fee_context.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filter_words.h"
#include "domain/requests/thesis_request_count.h"
#include "domain/rules/study_codes.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// -1 while the list is empty: then the statements find nothing.
static QVariant Listed(const char* column) {
  Dataset& list = FStudent->QStudVyber;
  return list.Active() && !list.Empty() ? list[column].Value() : QVariant(-1);
}

// Clears the parameters as well, so no value of the previous study survives. Parameters must
// therefore be set after this call.
static void Begin(Query& query, const QStringList& sql) {
  query.Sql = sql;
  query.Params.clear();
}

// What the user's role may see, and his own filter and sort.
static void Finish(Query& query, tCo table, const QString& sortUnlessHis = {}) {
  // The role's condition is added with "and", so the statement needs its where clause before
  // Finish is called. The table is compared with the limit first because UFiltr is indexed by it.
  if (table < TPrava::Tables && !CurrentRights.UFiltr[table].isEmpty())
    query.Sql << " and " + CurrentRights.UFiltr[table];
  AddFilterToQuery(query, table);
  // Added last and only when the user has no sort of his own; otherwise the statement would get
  // two order by clauses.
  if (!sortUnlessHis.isEmpty() && CurrentFilters[table].AktualniSQLTrideni.isEmpty()) query.Sql << sortUnlessHis;
}

static void Trace(const Query& query, const char* name) {
  if (IsDebugAccount()) SaveDebugSql(query, name, "txt");
}

static QString FilterText(tCo table) { return FilterInWords(table, CurrentFilters[table].AktualniTextFiltr); }

void BuildHistoryQuery() {
  TFStudent& f = *FStudent;
  // The query belongs to the history editor, while the captions belong to the window.
  Query& query = HistoryEditor().QHist;
  Begin(query, { "select * from HIST" });
  AddIdWhere(tbHIST, query, { Listed("SIDENT"), Listed("SOIDENT") });
  Finish(query, tbHIST);
  f.LhistF.SetText(GetFilterCaptionWithRights(tbHIST));
  f.LhistT.SetText(GetSortCaption(tbHIST));
}

void BuildThesesQuery() {
  TFStudent& f = *FStudent;
  // The requests are counted by subqueries for each thesis: DNEVEREJNEALL takes all rows of
  // DIPLZADOSTI with its DID, DNEVEREJNE what GetDiplomaRequestCountSql selects.
  Begin(f.QDiplS,
        { "select D.DIDENT, D.DID, D.DTYP, D.DSKR, D.DNAZEV, D.DFAK, D.DUSTAV, D.DNOBOR, D.DDZADANO, D.DOBHAJOBA,"
          " D.DTEMA, D.DVEDOUCI, D.DKONZULT1, D.DKONZULT2, D.DKONZULT3,",
          " D.DOPONENT, D.DOPONENT2, D.DOPONENT3, D.DOPONENT4, D.DZAMEK, D.DUZAVRENO, D.DDPRIHLASEN, D.DEXPORT, "
          "D.DNEDOKONCENIDUVOD,",
          GetDiplomaRequestCountSql() +
              " DNEVEREJNE, (select count(*) from DIPLZADOSTI Z where Z.DID = D.DID) DNEVEREJNEALL from DIPL D" });
  AddIdWhere(tbDIPL, f.QDiplS, { Listed("SIDENT") });
  AddFilterToQuery(f.QDiplS, tbDIPL);
  Trace(f.QDiplS, "Synchronizuj_QDiplS");
  f.LDiplF.SetText(FilterText(tbDIPL));
  f.LDiplT.SetText(GetSortCaption(tbDIPL));
}

void BuildPublicationsQuery() {
  TFStudent& f = *FStudent;
  // The decoded PUTISK keeps the column's name: 'T' arrives as "Ano", any other value as null.
  Begin(f.qPublik,
        { "select PUID, PUSIDENT, PUTYP, PUROKV, PUNAZEVCAST, PUIDOBD, decode(PUTISK, 'T', 'Ano') PUTISK, PUPOR,"
          " PUVYZNAMNEPORADI from PUBLIKACE" });
  AddIdWhere(tbPUBLIKACE, f.qPublik, { Listed("SIDENT") });
  AddFilterToQuery(f.qPublik, tbPUBLIKACE);
  Trace(f.qPublik, "Synchronizuj_QPublik");
  f.LpublikF.SetText(GetFilterCaptionWithRights(tbPUBLIKACE));
  f.LpublikT.SetText(GetSortCaption(tbPUBLIKACE));
}

void BuildFeesQuery() {
  TFStudent& f = *FStudent;
  // A sum over no rows is null, and then the fee's own UHRAZENO counts. Payments of 200 and 100 in
  // FISMEZI give 300; without rows there, UHRAZENO = 500 gives 500, and a null one gives 0.
  Begin(f.qPopS,
        { "select P.*, (select nvl(sum(POUZITO), nvl(P.UHRAZENO, 0)) from FISMEZI where ID_DLUH = P.ID) RUHRAZENO"
          " from POPLATKY P" });
  AddIdWhere(tbPOPLATKY, f.qPopS, { Listed("SIDENT") });
  // A fee with a null STAV drops out too, since a comparison with null is not true.
  f.qPopS.Sql << " and STAV <> 'O' and " + kStudyFeeTypes;
  if (SameCode(Settings().InstallationC, CurrentFaculty)) f.qPopS.Sql << " and TYP like 'X%'";
  // At the university the user's filter applies only to the faculties in the settings. For the
  // others it is not added, and both captions are emptied so that they do not announce a filter
  // that is not used.
  const bool filtered = !AtUniversity() || Settings().FilteredFeesFaculties.Contains(CurrentFaculty);
  if (filtered) AddFilterToQuery(f.qPopS, tbPOPLATKY);
  f.LPopF.SetText(filtered ? GetFilterCaptionWithRights(tbPOPLATKY) : QString());
  f.LpopT.SetText(filtered ? GetSortCaption(tbPOPLATKY) : QString());
}

void BuildConsolidatedFeesQuery() {
  TFStudent& f = *FStudent;
  Begin(f.orqryQPopSXKonsol,
        { "select P.*, (select nvl(sum(POUZITO), 0) from FISMEZI where ID_DLUH = P.ID) RUHRAZENO from POPLATKY P"
          " where KONSOLIDACE_ID = :FEE" });
  // Depends on the current row of qPopS, so the fees must be open and positioned before this is
  // built. On a fee of another type, or with no fee at all, -1 is bound in place of an ID.
  const bool consolidation = f.qPopS.Active() && !f.qPopS.Empty() && f.qPopS["TYP"].Text() == "XKONSOL";
  f.orqryQPopSXKonsol.Params["FEE"].Value = consolidation ? f.qPopS["ID"].AsInt() : -1;
}

void BuildRequestsQuery() {
  TFStudent& f = *FStudent;
  // LHUTA_DATUM is the deadline of the lowest step not yet fulfilled: with step 1 done and 2 and 3
  // open it is that of step 2. When all are done, min gives null and so does the deadline. NYNI
  // brings the database's own time along with the row.
  Begin(f.QSP, { "select (select LHUTA_DATUM from SPREZPRUCHOD where IDSPREZ = P.ID and KROK = (select min(KROK)"
                 " from SPREZPRUCHOD where IDSPREZ = P.ID and DSPLNENO is null)) LHUTA_DATUM,",
                 " SYSDATE NYNI, P.* from SPREZKUMY P" });
  AddIdWhere(tbSPREZKUMY, f.QSP, { Listed("SIDENT") });
  f.QSP.Sql << " and STAV is not null";
  Finish(f.QSP, tbSPREZKUMY, " order by ID desc");
  Trace(f.QSP, "Synchronizuj.QSP(zadosti)");
  f.LSPrezF.SetText(GetFilterCaptionWithRights(tbSPREZKUMY));
  f.LSPrezT.SetText(GetSortCaption(tbSPREZKUMY));
}

void BuildStateExamConditionsQuery() {
  TFStudent& f = *FStudent;
  // CTYP has two values: 'KLP' stays, everything else, null included, becomes 'SZ'. The max makes
  // sure that a subject with several names valid in the period still gives one value, as a
  // subquery in the select list must.
  const QString sql = R"(
    select SZZKOUS.*, decode(TYP, 'KLP', 'KLP', 'SZ') CTYP,
           (select max(PNAZEV) from POVINN p
             where p.POVINN = SZZKOUS.POVINN and '%1' between VPLATIOD and VPLATIDO) CPOVINN
      from SZZKOUS)";
  Begin(f.QTSZ, { sql.arg(StudyFacultyParams.pmAktSkr) });
  AddIdWhere(tbSZZKOUS, f.QTSZ, { Listed("SIDENT") });
  AddFilterToQuery(f.QTSZ, tbSZZKOUS);
  f.LSZZkousF.SetText(GetFilterCaptionWithRights(tbSZZKOUS));
  f.LSZZkousT.SetText(GetSortCaption(tbSZZKOUS));
}

// Unlike the Build functions, this one also opens its query. The study comes from the caller, but
// the person is taken from the list's row, so both should mean the same student.
void OpenAttachmentsQuery(int sident, int attachment) {
  TFStudent& f = *FStudent;
  const Dataset::Hold hold(f.QPriloha);
  f.QPriloha.Close();
  const auto user = [](const char* key, const char* name) {
    return QString("(select ONAZEV from OSOBAUZIV where OIDENT = P.%1) %2").arg(key, name);
  };
  // MB is the file's length in megabytes: 2621440 bytes give 2.5. A file uploaded by the student
  // himself says "student", with "(PŘ)" when UPUIDENT is filled; otherwise the uploader's ONAZEV
  // is shown or, if null, a form such as "Černá, E.". A null UPSCHVALENO is returned as 'N' but
  // leaves SCHVALENO empty, while 'Z' reads "NE".
  Begin(f.QPriloha,
        { "select P.UPPID, P.UPPTYPS, P.UPPNAZEVS, P.UPPAPLIKACE, T.NAZEV, P.UPSIDENT, P.UPUIDENT, P.UPSKR,"
          " round(length(P.UPPSOUBOR) / 1048576, 2) MB,",
          " P.UPULOZISTEID, P.UPULOZISTETYP, P.UPDPLATIDO, case"
          " when P.UPPSOUBOR is null then 0 else 1 end UPPSOUBORI, P.UPSTORNO, P.UPSPSLCJ, P.UPPDVLOZENI, "
          "P.UPPKDOVLOZIL,",
          " case when P.UPPKDOVLOZIL = :PERSON then decode(P.UPUIDENT, null, 'student', 'student (PŘ)')",
          " else (select nvl(ONAZEV, OPRIJMENI || ', ' || substr(OJMENO, 1, 1) || '.') from OSOBAWEB"
          " where OIDENT = P.UPPKDOVLOZIL and rownum = 1) end UPPKDOVLOZIL2,",
          " nvl(P.UPSCHVALENO, 'N') UPSCHVALENO, decode(P.UPSCHVALENO, 'A', 'ano', 'Z', 'NE') SCHVALENO,"
          " P.UPKDOSCHVALIL, " +
              user("UPKDOSCHVALIL", "UPKDOSCHVALIL2") + ",",
          " nvl(P.UPOVERENO, 'N') UPOVERENO, case when nvl(P.UPOVERENO, 'N') = 'N' then 'NE' else (select NAZEV"
          " from TYPOVERENI where KOD = P.UPOVERENO) end OVERENO,",
          " P.UPKDOOVERIL, " + user("UPKDOOVERIL", "UPKDOOVERIL2"),
          " from UPPRILOHA P, TYPYPRILOH T where P.UPPAPLIKACE = T.KOD and P.UPSIDENT = :STUDY" });
  f.QPriloha.Params["PERSON"].Value = Listed("SOIDENT");
  f.QPriloha.Params["STUDY"].Value = sident;
  Finish(f.QPriloha, tbUPPRILOHA, " order by P.UPPNAZEVS");
  Trace(f.QPriloha, "SetQPriloha");
  f.LPrilohaF.SetText(FilterText(tbUPPRILOHA));
  f.LPrilohaT.SetText(CurrentFilters[tbUPPRILOHA].AktualniTextTrideni);
  // The row is looked up only after a successful opening; an attachment of 0 or less asks for no
  // particular row.
  if (ExecQuery(f.QPriloha, { .Caption = "Přílohy nelze otevřít" }) && attachment > 0)
    f.QPriloha.Locate({ "UPPID" }, { QString::number(attachment) });
}

// ---- the register of students

// One row for each stage of a study. What is the same in all stages is shown in the first one: columns with _U.
void BuildSimsQuery() {
  // These helpers return subqueries as text, to be put among the columns of the inner select. The
  // code may itself be an expression, which `kind` uses to look up 'P' under 'D'.
  const auto name = [](const QString& table, const QString& code) {
    return QString("(select NAZEV from %1 where KOD = %2)").arg(table, code);
  };
  const auto kind = [&](const QString& column) {
    return name("DRUH", "decode(S." + column + ", 'P', 'D', S." + column + ")");
  };
  const auto school = [](const QString& column) {
    return QString("(select %1 from VYSKOLA where KOD = S.%2)").arg("VS_ZKR", column);
  };
  // Stages with equal DZAPIS, VSFAK and STUPR are one study: they share RNK, so two stages and
  // then another study are numbered 1, 1, 2. POM joins the same three values into one text for
  // comparing neighbouring rows. STDOBSTUD is stored in tenths, 30 meaning 3. The left join keeps
  // stages for which no free time has been calculated.
  const QString rows =
      "select dense_rank() over (order by S.DZAPIS, S.VSFAK, S.STUPR) RNK, trunc(S.LASTZMENA) NAHRANO, S.RODC, " +
      school("VSFAK") + " VS, " + name("VYSKOLA", "S.VSFAK") + " FAK, " + kind("TYPSTUPR") +
      " DRUH, decode(S.FST, 'X', 'distanční', " + name("FST", "S.FST") +
      ") FST, S.STUPR, S.OBOR1, S.OBOR2, S.DZAPIS, S.DZAHVETA, S.DUKOVETA, S.PRERUSENI, " +
      name("FINANCESIMS", "S.FINANC") + " FINANC, " + name("FINANCESIMS", "S.FINANC_VER") +
      " FINANC_VER, S.STDOBSTUD / 10 STDOBSTUD, S.DUKONSTUD, S.UKONSTUD, " + school("PO_VSFAK") + " PO_VS, " +
      name("VYSKOLA", "S.PO_VSFAK") + " PO_FAK, " + kind("PO_TYPSTUPR") +
      " PO_TYPSTUPR, S.PO_OBOR1, S.PO_OBOR2, S.PO_DZAPIS, S.PO_DUKONSTUD, S.PO_UKONSTUD, "
      "S.PO_STDOBSTUD / 10 PO_STDOBSTUD, S.PO_STUPR, " +
      school("PR_VSFAK") + " PR_VS, " + name("VYSKOLA", "S.PR_VSFAK") +
      " PR_FAK, S.PR_STUPR, S.PR_DZAPIS, S.VSFAK, S.UBYTSTIP, FUN_NAHRAD_DLE_CISELNIKU(S.UBYTSTIP, "
      "'PROCNEUBYT', '; ') DUVOD, '*' || S.VSFAK || '*' || S.STUPR || '*' || S.DZAPIS || '*' POM,"
      " D.LEFT_FREE NEZPOPLATNENA_DOBA_STUDIA, D.DATUM_VYPOCTU"
      " from POPSIMS S left join (select RODC PERSON, VSFAK SCHOOL, STUPR PROGRAMME, DZAPIS ENROLLED,"
      " NEZPOPLATNENA_DOBA - ODSTUDOVANA_DOBA LEFT_FREE, DATUM_VYPOCTU from POPLATKY_ODST_DOBA) D"
      " on PERSON = S.RODC and SCHOOL = S.VSFAK and PROGRAMME = S.STUPR and ENROLLED = S.DZAPIS";

  // The windows of lag and lead use the same order as the final sort, so the neighbour they
  // compare is the neighbour on the screen. Change both together.
  const QString order = "(order by DZAPIS, VSFAK, STUPR, DZAHVETA)";
  QStringList columns;
  for (const char* column :
       { "RNK",          "NAHRANO",      "RODC",        "VS",           "FAK",       "DRUH",
         "FST",          "STUPR",        "OBOR1",       "OBOR2",        "DZAPIS",    "DZAHVETA",
         "DUKOVETA",     "PRERUSENI",    "FINANC",      "FINANC_VER",   "STDOBSTUD", "DUKONSTUD",
         "UKONSTUD",     "PO_VS",        "PO_FAK",      "PO_TYPSTUPR",  "PO_OBOR1",  "PO_OBOR2",
         "PO_DZAPIS",    "PO_DUKONSTUD", "PO_UKONSTUD", "PO_STDOBSTUD", "PO_STUPR",  "PR_VS",
         "PR_FAK",       "PR_STUPR",     "PR_DZAPIS",   "VSFAK",        "DUVOD",     "NEZPOPLATNENA_DOBA_STUDIA",
         "DATUM_VYPOCTU" })
    columns << column;
  // The opposite of the _U columns: the value appears in the last stage of a study. Three stages
  // give null, null and the value.
  columns << "case when POM = lead(POM) over " + order + " then null else UBYTSTIP end UBYTSTIP";
  for (const char* shown : { "RNK", "VS", "FAK", "DRUH", "STUPR", "DZAPIS", "STDOBSTUD", "DUKONSTUD", "UKONSTUD",
                             "NEZPOPLATNENA_DOBA_STUDIA", "DATUM_VYPOCTU" }) {
    // A name that begins with D is taken for a date and turned into text, DRUH being the
    // exception. Another column with D that is not a date would need one as well. Example: two
    // stages with RNK 2 have 2 and null in RNK_U, while RNK stays 2 in both.
    const QString column = shown,
                  text = column.startsWith('D') && column != "DRUH" ? "to_char(" + column + ", 'DD.MM.YYYY')" : column;
    columns << QString("case when POM = lag(POM) over %1 then null else %2 end %3_U").arg(order, text, column);
  }
  Query& query = FStudent->QSIMS;
  // The parenthesis opened here is closed after AddIdWhere, so the person's condition lands in the
  // inner select. Ranks and neighbours are then worked out from his rows alone.
  Begin(query, { "select " + columns.join(", "), " from (" + rows });
  AddIdWhere(tbPOPSIMS, query, { Listed("SRODC") });
  query.Sql << ") order by DZAPIS, VSFAK, STUPR, DZAHVETA";
  Trace(query, "OpenQSIMS");
}

// ---- e-mails

// To the person for this study; without a study, to one of its applications; to one of its web applications; and with
// none of these to the person, from the university or the study's faculties while he studied.
static QStringList EmailRecipients(bool ofTeachers, bool ended) {
  // arg replaces both places of %1 with the same column, so one text serves for UIDENT and for
  // UWEBID.
  const QString applications =
      "(select %1 from NUCHA where USIDENT = :P_SIDENT union all select %1 from AUCHA where USIDENT = :P_SIDENT)";
  // Each later condition demands that the more exact addresses are null, so a mail fits one of
  // them at most. A mail addressed to another study of the same person has KOMU_SIDENT filled and
  // fits none.
  QStringList recipients = {
    "M.KOMU_OIDENT = :P_OIDENT and M.KOMU_SIDENT = :P_SIDENT",
    "M.KOMU_SIDENT is null and M.KOMU_UIDENT in " + applications.arg("UIDENT"),
    "M.KOMU_SIDENT is null and M.KOMU_UIDENT is null and M.KOMU_UWEBID in " + applications.arg("UWEBID"),
    "M.KOMU_SIDENT is null and M.KOMU_UIDENT is null and M.KOMU_UWEBID is null and M.KOMU_OIDENT = :P_OIDENT"
    " and M.OD_OIDENT in (-1, :P_OUNI, :P_OFAK1, :P_OFAK2)"
    " and M.DTPOSLANO >= :P_SDSTUPR" +
        QString(ended ? " and M.DTPOSLANO <= :P_SDSTAV" : ""),
  };
  // Each condition is a plain chain of "and", so this text can be appended without parentheses. An
  // "or" added above would need them.
  for (QString& recipient : recipients) recipient += ofTeachers ? "" : " and M.KDOJEKDO is null";
  return recipients;
}

void BuildEmailsQuery() {
  TFStudent& f = *FStudent;
  Dataset& row = f.QStudVyber;
  // Without a row the values are bound as null; comparisons with null are not true, so no mail is
  // found.
  const bool any = row.Active() && !row.Empty(), ended = any && IsEnded(row["SSTAV"].Text());
  const bool ofTeachers = f.chbMailyKdojekdo.Checked();
  Begin(f.QEmaily, { SelectEmails(EmailRecipients(ofTeachers, ended), "nvl(M.KOMU_SIDENT, :P_SIDENT) SIDENT") });
  // Faculties are compared as negative numbers: 45100 becomes -45100. A null faculty stays null
  // and matches no sender.
  const auto sender = [&](const char* column) {
    return any && !row[column].IsNull() ? QVariant(-row[column].AsInt()) : QVariant();
  };
  // The university's number is made from the first two characters of the installation's code: "45"
  // gives 45000, bound as -45000.
  f.QEmaily.Params = { { "P_SIDENT", any ? row["SIDENT"].Value() : QVariant() },
                       { "P_OIDENT", any ? row["SOIDENT"].Value() : QVariant() },
                       { "P_OUNI", -(InstallationCode.left(2) + "000").toInt() },
                       { "P_OFAK1", sender("SFAK") },
                       { "P_OFAK2", sender("SFAK2") },
                       { "P_SDSTUPR", any ? row["SDSTUPR"].Value() : QVariant() } };
  // EmailRecipients writes :P_SDSTAV into the statement only for an ended study, so the value is
  // bound under the same flag.
  if (ended) f.QEmaily.Params["P_SDSTAV"].Value = row["SDSTAV"].Value();
}
