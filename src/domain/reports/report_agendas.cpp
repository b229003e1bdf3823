#include "domain/reports/report_agendas.h"

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "domain/filters/agenda_fee_types.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "domain/reports/layout_lines.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// ---- the agendas

// clang-format off
static const std::vector<tCo> kOfStudents{
  tbSTUD, tbHIST, tbZKOUS, tbPOVINN, tbBLOK, tbDIPL, tbVYTIZEN, tbSTIP, tbSTIPARCH, tbKUPONY, tbUCIT, tbSTIP_PHD_NAROK,
  tbOSVED, tbMATRIKA, tbMCHYBY, tbSOCKA, tbZZPRAVY, tbPOPREZKUM, tbSZZKOUS, tbPSKUP, tbPLANY, tbPUBLIKACE, tbSTAZ2STUD,
  tbBANKA, tbETAPA, tbKATEDRA, tbKOLEJ, tbPTYP, tbUSTAV, tbSPEC, tbSREZ1, tbSREZ2, tbSREZ3, tbTYPYPOV, tbFINANCE,
  tbFINANCESIMS, tbMSEZNCH, tbTSTIP, tbTSTIPNAD, tbFISKJ,
  tbSTUDHIST, tbSTUDSTAZ, tbSTUDZKOUS, tbSTUDZDRAVOMEZ, tbSTUDDIPL, tbSTUDPUBL, tbSTUDKUPONY, tbSTUDSTIP, tbSTUDSTIPA,
  tbSTUDSZZKOUS, tbSTUDPISEMNOSTI, tbSTUDPOPL, tbSTUDAKCE, tbSTUDUPPR, tbSTUDDORU, tbMATRCH, tbUCITSTUD, tbPLANKONT,
  tbHARHARFY, tbAKCESTUD, tbPOVIPSKU, tbPOVIPREQ };
static const std::vector<tCo> kOfApplicants{
  tbNUCHA, tbNUCHA2TERMINY, tbWUCHA, tbAUCHA, tbNUCHSTAT, tbNUCHPOCT,
  tbNUCHZDRAVOMEZ, tbNUCHUPPR, tbNUCHDORU, tbNUCHPOPL, tbNUCHSTUD, tbNUCHAKCE, tbAKCEUCHA };
static const std::vector<tCo> kOfAppeals{ tbODVOSTUD, tbODVONUCHA };
static const std::vector<tCo> kOfAll{
  tbAKCE_TERMIN, tbPOPLATKY, tbOBOR, tbICO, tbFDOPARAM, tbSPREZKUMY, tbFISPRIJ, tbSULOZENE, tbDRUH, tbFAK, tbFST, tbKROK,
  tbREFERENT, tbZEM, tbVZD, tbOREZ1, tbOREZ2, tbOBEC, tbCOBEC, tbPSC, tbSTUPR, tbVYSKOLA };
// clang-format on

std::vector<tCo> PrintableAgendas() {
  std::set<tCo> all(kOfAll.begin(), kOfAll.end());
  if (Variant().ReportsOnStudents) all.insert(kOfStudents.begin(), kOfStudents.end());
  if (Variant().ReportsOnApplicants) {
    all.insert(kOfApplicants.begin(), kOfApplicants.end());
    // These are offered to the faculties that can also filter them.
    if (ShownAgendaTables.contains(tbNUCHTEST)) all.insert({ tbNUCHTEST, tbNUCHNTST });
    if (ShownAgendaTables.contains(tbPREZKUMY)) all.insert(tbPREZKUMY);
  }
  if (Variant().RoleChoosesAgenda) all.insert(kOfAppeals.begin(), kOfAppeals.end());
  return { all.begin(), all.end() };
}

std::vector<tCo> SingleRecordAgendas() {
  if (WorksOnApplications())
    return { tbNUCHA, tbNUCHZDRAVOMEZ, tbNUCHUPPR, tbNUCHDORU, tbNUCHPOPL, tbNUCHSTUD, tbNUCHAKCE };
  return { tbSTUD,     tbSTUDHIST, tbSTUDSTAZ,    tbSTUDZKOUS, tbSTUDZDRAVOMEZ,
           tbSTUDDIPL, tbSTUDPUBL, tbSTUDSZZKOUS, tbSTUDPOPL,  tbSTUDAKCE };
}

AgendaPair GetAgendaPair(tCo agenda) {
  static const std::map<tCo, AgendaPair> pairs{
    { tbSTUDHIST, { tbSTUD, tbHIST, "HIDENT", "SIDENT", "HIDENT", "SOIDENT" } },
    { tbSTUDSTAZ, { tbSTUD, tbSTAZ2STUD, "SIDENT", "SIDENT" } },
    { tbSTUDZKOUS, { tbSTUD, tbZKOUS, "ZIDENT", "SIDENT" } },
    { tbSTUDZDRAVOMEZ, { tbSTUD, tbZDRAVOMEZ, "ZOSIDENT", "SIDENT" } },
    { tbSTUDDIPL, { tbSTUD, tbDIPL, "DIDENT", "SIDENT" } },
    { tbSTUDPUBL, { tbSTUD, tbPUBLIKACE, "PUSIDENT", "SIDENT" } },
    { tbSTUDKUPONY, { tbSTUD, tbKUPONY, "KOIDENT", "SOIDENT" } },
    { tbSTUDSTIP, { tbSTUD, tbSTIP, "SIDENT", "SIDENT" } },
    { tbSTUDSTIPA, { tbSTUD, tbSTIPARCH, "SIDENT", "SIDENT" } },
    { tbSTUDSZZKOUS, { tbSTUD, tbSZZKOUS, "SID", "SIDENT" } },
    { tbSTUDPISEMNOSTI, { tbSTUD, tbPISEMNOSTI, "SIDENT", "SIDENT" } },
    { tbSTUDPOPL, { tbSTUD, tbPOPLATKY, "PIDENT", "SIDENT" } },
    { tbSTUDAKCE, { tbSTUD, tbAKCE_TERMIN, "AKCE_TERMIN.ID", "SIDENT", "", "", tbAKCE_STUD } },
    { tbSTUDUPPR, { tbSTUD, tbUPPRILOHA, "UPSIDENT", "SIDENT" } },
    { tbSTUDDORU, { tbSTUD, tbDORUCOVANI, "SIDENT", "SIDENT" } },
    { tbNUCHZDRAVOMEZ, { tbNUCHA, tbZDRAVOMEZ, "ZOUIDENT", "UIDENT" } },
    { tbNUCHUPPR, { tbNUCHA, tbUPPRILOHA, "UPUIDENT", "UIDENT" } },
    { tbNUCHDORU, { tbNUCHA, tbDORUCOVANI, "UIDENT", "UIDENT" } },
    { tbNUCHPOPL, { tbNUCHA, tbPOPLATKY, "PIDENT", "UIDENT", "ROK", "USKR" } },
    { tbNUCHDUVODY, { tbNUCHA, tbUPREZKDUVODY, "UIDENT", "UIDENT" } },
    { tbNUCHDIPL, { tbNUCHA, tbDIPL, "DID", "UDIPL" } },
    { tbNUCHNTST, { tbNUCHA, tbNUCHTEST, "CTESTU", "USTCISLO" } },
    { tbNUCHODPO, { tbNUCHA, tbNUCHODPOVED, "UIDENT", "UIDENT" } },
    { tbNUCHSTUD, { tbNUCHA, tbSTUD, "SOIDENT", "UOIDENT" } },
    { tbNUCHAKCE, { tbNUCHA, tbAKCE_TERMIN, "AKCE_TERMIN.ID", "UIDENT", "", "", tbAKCE_UCHA } },
    { tbMATRCH, { tbMATRIKA, tbMCHYBY, "MCHPOR", "MPOR" } },
    { tbUCITSTUD, { tbUCIT, tbSTUD, "SUCIT", "KOD" } },
    { tbFISPRIJMEZI, { tbFISPRIJ, tbFISMEZI } },  // not offered; old reports of it are still maintained
    { tbPLANKONT, { tbPLANY, tbKONTROLY, "LKOD", "KOD" } },
    { tbHARHARFY, { tbHAR, tbHARFY, "HARID", "HARID" } },
    { tbAKCESTUD, { tbAKCE_TERMIN, tbSTUD, "SIDENT", "ID", "", "", tbAKCE_STUD } },
    { tbAKCEUCHA, { tbAKCE_TERMIN, tbNUCHA, "NUCHA.UIDENT", "ID", "", "", tbAKCE_UCHA } },
    { tbPOVIZKTERMIN, { tbPOVINN, tbZKTERMIN, "ZTPOVINN", "POVINN" } },
    { tbPOVIPAMELA, { tbPOVINN, tbPAMELA, "POVINN", "POVINN" } },
    { tbPOVIPSKU, { tbPOVINN, tbPSKUP, "PSPOVINN", "POVINN" } },
    { tbPOVIPREQ, { tbPOVINN, tbPREQ, "POVINN", "POVINN" } },
  };
  const auto found = pairs.find(agenda);
  return found == pairs.end() ? AgendaPair{ agenda, agenda } : found->second;
}

void SetAgendaPairState(InformaceOSestavach& report, tCo agenda) {
  const AgendaPair pair = GetAgendaPair(agenda);
  report.Catalogue = LoadFieldCatalogue(CatalogueTables(pair.Master));
  report.Chosen = agenda;
  report.Agenda = pair;
}

// ---- the conditions

// The brackets keep an "or" inside from opening rows that the other conditions close.
static void Require(QStringList& where, const QString& condition) {
  if (!condition.trimmed().isEmpty()) where << "(" + condition + "\n)";
}

static QString FilterInForce(tCo table) {
  return table < FilterableTables ? CurrentFilters[table].AktualniSQLFiltr.join('\n') : QString();
}

static QString RowsOfRole(tCo table) { return table < TPrava::Tables ? CurrentRights.UFiltr[table] : QString(); }

static void TakeSortInForce(InformaceOSestavach& report) {
  const tCo master = report.Agenda.Master;
  if (master < FilterableTables) {
    report.SortLines = CurrentFilters[master].AktualniPolozkyTrideni;
    report.OrderBy = CurrentFilters[master].AktualniSQLTrideni;
    CollectSelectColumns(report.SortLines, report.Select, false);
  } else {
    report.OrderBy = master == tbRN_MISTNOST ? "ZKRATKA" : "NAZEV";
    AddSelectColumns(report.OrderBy, report.Select);
  }
}

static void BuildMasterConditions(InformaceOSestavach& report, bool resetSort) {
  static const std::map<tCo, QString> keys{
    { tbSTUD, "SIDENT" }, { tbDIPL, "DID" }, { tbNUCHA, "UIDENT" }, { tbAKCE_TERMIN, "ID" }
  };
  const tCo master = report.Agenda.Master;
  if (!keys.contains(master)) report.ReportKey.clear();
  if (resetSort) {
    report.SortLines.clear();
    report.Select.clear();
    report.OrderBy.clear();
    report.PodSelect.clear();
    report.PodOrderBy.clear();
    report.SortCaption = GetSortCaption(master);
  }
  report.FilterCaption = ShownCaption(master);
  if (!report.ReportKey.isEmpty()) return Require(report.Where, keys.at(master) + " = :REPORT_KEY");
  if (resetSort) TakeSortInForce(report);
  Require(report.Where, ShownConditions(master).join("\n and "));  // whom the list shows, also by a quick selection
  // As the filter dialog counts them.
  if (master == tbPOPLATKY) {
    Require(report.Where, R"(STAV <> "O" and )" + AgendaFeeTypes());
    Require(report.Where, FeesOfRole());
  }
  if (master == tbPREZKUMY) Require(report.Where, R"(Nvl(UPVRACENONAFAK, "X") <> "A")");  // as its window lists them
  if (master == tbFISPRIJ && !WorksForWholeInstallation())
    Require(report.Where, "FAKULTA = " + FormatSqlString(CurrentFaculty, true));
  Require(report.Where, GetTableOwnerCondition(master));
}

static QString LinkCondition(const AgendaPair& pair) {
  if (pair.Detail == tbHIST) return R"(HTAB = "O" and HIDENT = :MASTER_KEY2 or HTAB = "S" and HIDENT = :MASTER_KEY)";
  if (pair.Through != tbNic) {
    const QString through = TableNames.at(pair.Through);
    const QString term = through + ".TEID", person = through + (pair.Through == tbAKCE_STUD ? ".STUDENT" : ".UIDENT");
    const bool ofTerm = pair.Master == tbAKCE_TERMIN;
    return QString("%1 = %2 and %3 = :MASTER_KEY").arg(ofTerm ? person : term, pair.LinkColumn, ofTerm ? term : person);
  }
  // Fees for courses name no year.
  const QString second =
      pair.LinkColumn2.isEmpty() ? QString() : "nvl(" + pair.LinkColumn2 + ", :MASTER_KEY2) = :MASTER_KEY2 and ";
  return second + pair.LinkColumn + " = :MASTER_KEY";
}

static void BuildDetailOrder(InformaceOSestavach& report) {
  const AgendaPair& pair = report.Agenda;
  if (pair.Detail == tbKONTROLY) {
    report.PodOrderBy = "TERMIN,TYP";
  } else if (pair.Through != tbNic) {
    const char* name = pair.Detail == tbSTUD ? "SPRIJMENI,SJMENO," : pair.Detail == tbNUCHA ? "UPRIJMENI,UJMENO," : "";
    report.PodOrderBy = "CAS," + (name + pair.LinkColumn);
  } else if (pair.Detail < FilterableTables) {
    report.PodOrderBy = CurrentFilters[pair.Detail].AktualniSQLTrideni;
    return CollectSelectColumns(CurrentFilters[pair.Detail].AktualniPolozkyTrideni, report.PodSelect, false);
  } else {
    report.PodOrderBy = pair.Detail == tbUPREZKDUVODY ? "DPRKOD,ID" : pair.Detail == tbPISEMNOSTI ? "KDY" : "";
    return;
  }
  AddSelectColumns(report.PodOrderBy, report.PodSelect);
}

// It may be left from another task, and the sums of the report rest on it.
static void NameFilterOfDetail(InformaceOSestavach& report) {
  const tCo detail = report.Agenda.Detail;
  const QString filter = detail < FilterableTables ? CurrentFilters[detail].AktualniTextFiltr.trimmed() : QString();
  if (!filter.isEmpty()) report.FilterCaption += QString("; ") + TableCaptions[detail] + ": " + filter;
}

static void BuildDetailConditions(InformaceOSestavach& report, bool resetSort) {
  const AgendaPair& pair = report.Agenda;
  if (resetSort) BuildDetailOrder(report);
  AddSelectColumns(pair.LinkColumn + ',' + pair.LinkColumn2, report.PodSelect);
  if (pair.Detail == tbKONTROLY) return;  // the checks of a plan are found by a query of their own
  if (pair.Through == tbNic) {
    Require(report.PodWhere, FilterInForce(pair.Detail));
    NameFilterOfDetail(report);
  }
  if (pair.Detail != tbDIPL) Require(report.PodWhere, RowsOfRole(pair.Detail));
  if (pair.Detail == tbZDRAVOMEZ) return;  // the database gives them by the keys, as far as the user may see them
  if (pair.Detail == tbPOPLATKY) {
    QString types = pair.Master == tbNUCHA ? kApplicantFeeTypes + " or " + OtherApplicantFeeTypes() : kStudyFeeTypes;
    Require(report.PodWhere, types.replace('\'', '"'));
  }
  Require(report.PodWhere, LinkCondition(pair));
}

void BuildAgendaConditions(InformaceOSestavach& report, bool resetSort) {
  report.Where.clear();
  report.PodWhere.clear();
  BuildMasterConditions(report, resetSort);
  if (report.Agenda.Paired()) BuildDetailConditions(report, resetSort);
}
