/*
 * Reads the rows of decisions with one large query and passes them to PrepareLabelPrint, for a
 * single appeal or for a whole list. PrintAppealDecisions opens the query, refuses a PDF when
 * there is a reason against it, and prints. StoreDecisionsOfList asks its questions once, then
 * walks the list and opens a query of its own for each row that passes the first tests. A row that
 * cannot be printed is left by throwing LeftOut with the reason, and these reasons make up the
 * final report. An Appeal of 0 means the whole list to the query, so a walk over single rows must
 * never let it through.
 */
#include "domain/appeals/decision_printing.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/appeals/appeal_record.h"
#include "domain/appeals/appeal_rules.h"
#include "domain/appeals/listed_appeals.h"
#include "domain/applicants/applicant_records.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/letters/options/print_dialog.h"
#include "domain/rules/dead_people.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

static const QString kDecision = "ROZHOD";

bool AskHowToPrint(const QString& application, AppealDecisionPrint& print) {
  // Where the program does not ask who signs, print keeps its defaults and the answer counts as
  // given.
  if (!Variant().Appeals.AsksWhoSigns) return true;
  LetterOptions options;
  if (!ShowLetterPrintDialog({ .Kind = LetterKind::AppealDecision,
                               .Code = kDecision,
                               .Caption = "Tisk rozhodnutí o odvolání",
                               .Ident = application,
                               .ShowPrinter = false,
                               .ShowPdfOptions = false,
                               .ShowPdfButton = false },
                             options))
    return false;
  // The fields are copied after the dialog is confirmed, so a cancelled one leaves print as it
  // was.
  print.PrintReferentName = options.English;
  print.DeputyName = options.Signer.Name;
  print.DeputyTitle = options.Signer.Function;
  print.RefRef = options.Signature.RefPersonId;
  print.RefDek = options.Signature.DeanCode;
  print.RefZas = options.Signature.ViceDeanCode;
  return true;
}

// The reviews of students' fees ("PRPOPL") keep their attachments by the same column, and have numbers of their own.
static void OpenDecisions(Query& rows, const AppealDecisionPrint& print) {
  QVariantMap values{ { "SCHOOL", InstallationCode }, { "DEPUTY", print.DeputyName }, { "TITLE", print.DeputyTitle } };
  // ID is bound only when the statement contains :ID, which is the case for a single appeal.
  if (print.Appeal != 0) values["ID"] = print.Appeal;
  // Both parts go into one call of arg, which replaces %1 and %2 in a single pass, so a percent
  // sign inside the text from ListedAppeals is not taken for a place to fill. One appeal gets an
  // empty join and a where; 0 gets the join to the list and its order by PORADI. The title follows
  // the deputy's name through nvl2: when a name is given, its own title is used even if that is
  // missing, and never the one on record. In the count of attachments, nvl keeps those without
  // UPPAPLIKACE, which a comparison with null would drop.
  rows.SetSql(QString(R"(
    select a.UIDENT, a.UPRIJMENI || ' ' || a.UJMENO JM, a.UPRIJMENI, a.UJMENO, a.UTITUL, a.UTITULZA, a.UTITUL TIT,
           a.UPOHL POHL, a.URODC, a.UDATNAR, a.UPSKR SKR, a.UPCJ CJ, a.UPDVYSLEDEK DVYS, a.UCJROZHDEK UCJ, a.UDROZH,
           a.UPMAVADY, a.UPZPETVZETI, a.UPZRUSENOVPR, a.UPVYRAZEN, a.UPVYSLEDEK,
           a.UPIRNENI IRN, a.UPIRCHYBI IRC, a.UPIRNEOPR IRO, a.UPIROPOZD IRP, a.UPVYSLEDEK VYS, a.UIOTISK IOA,
           a.UIODUVOD IOD, a.UPREFERENT, a.UPDT,
           (select count(*) from UPPRILOHA where UPPUPID = a.UPID and nvl(UPPAPLIKACE, '-') <> 'PRPOPL') POC,
           a.USPIS, a.UFAK, f.TEXT FAK, f.TEXT6 FAK6, a.UDRUH DRU, a.UFST FST, a.UVYJAZYK JAZ, a.UFID, a.UOBOR, a.USTUPR,
           a.UNOBOR1, a.UNOBOR2, a.UDS, a.UOIDENT, a.UWEBID,
           a.UULICE ULICET, a.UBYT BYTT, a.UPSC PSCT, a.UMESTO MESTOT, a.USTAT STATT,
           a.UPULICE ADR, a.UPBYT BYT, a.UPPSC PSC, a.UPMESTO MES, a.UPSTAT ZEM, a.UPTRVADR ADRTRV,
           a.UPMTYPOSOBY, a.UPMJMENOZAST, a.UPMDATNAREVIDC, a.UPMULICE, a.UPMMESTO, a.UPMPSC, a.UPMSTAT,
           r.DEKAN REK, r.DEKANTITUL RKT, nvl(:DEPUTY, r.PRODEKAN) PRR, nvl2(:DEPUTY, :TITLE, r.PRODEKANTITUL) PRT
      from PREZKUMY a
      %1
      left join FAK f on f.KOD = a.UFAK
      left join FAK r on r.KOD = :SCHOOL
     %2)")
                  .arg(print.Appeal != 0 ? "" : "join " + ListedAppeals("UPID") + " l on l.UPID = a.UPID",
                       print.Appeal != 0 ? "where a.UPID = :ID" : "order by l.PORADI"),
              values);
  if (IsDebugAccount()) SaveDebugSql(rows, "prezkum_rozh", "txt");
  RunQuery(rows, "Nelze otevřít dotaz pro sestavu");
}

// The caller opens the rows beforehand. A single print passes null for bulk, while the walk over a
// list passes the same BulkPrint for row after row.
static bool Print(const AppealDecisionPrint& print, Dataset& rows, BulkPrint* bulk) {
  return PrepareLabelPrint({ .Rows = rows,
                             .Type = ReportType::Appeal,
                             .Faculty = InstallationCode,
                             .Output = print.Output,
                             .SignPdf = print.SignPdf,
                             .SeparateExemplars = print.SeparateExemplars,
                             .PrintReferentName = print.PrintReferentName,
                             .RefRef = print.RefRef,
                             .RefDek = print.RefDek,
                             .RefZas = print.RefZas,
                             .Bulk = bulk });
}

// The first reason found is the one shown; the second check runs only when the first has no
// objection.
static QString WhyNotStored(Dataset& decision) {
  const QString why = WhyNoAppealDecision(decision);
  return why.isEmpty() ? WhyPerhapsNotLate(decision["UIDENT"].Text()) : why;
}

bool PrintAppealDecisions(const AppealDecisionPrint& print) {
  Query rows;
  OpenDecisions(rows, print);
  // What is stored can be sent. A draft may be the beginning of a text of its own.
  if (const QString why = print.Output == ReportOutput::Pdf ? WhyNotStored(rows) : ""; !why.isEmpty()) {
    ShowMsg(why);
    return false;
  }
  return Print(print, rows, nullptr);
}

static bool IsDispatched(const QString& application) {
  // A delivery without STAV counts as dispatched, because nvl turns null into 'Q', which differs
  // from 'S'. Without a DATUMODESLANI it does not count.
  return Value(R"(
    select count(*) from DORUCOVANI
     where UIDENT = :ID and TYPSOUBORU = 'ROZHOD' and DATUMODESLANI is not null and nvl(STAV, 'Q') <> 'S')",
               { { "ID", application } })
             .toInt() > 0;
}

// The list may have been read before the appeal got its record. 0 = it has none yet.
static int AppealOf(Dataset& listed, const QString& application) {
  if (!listed["UPID"].IsNull()) return listed["UPID"].AsInt();
  QueryRows appeal = ValidAppeal(application);
  return appeal.Empty() ? 0 : appeal["UPID"].AsInt();
}

// Gives an empty text for a column that the list lacks, so lists with different columns can share
// the code that makes the names.
static QString TextOf(Dataset& row, const char* column) {
  const Field* field = row.FindField(column);
  return field ? field->Text() : QString();
}

bool StoreDecisionsOfList(Dataset& list, bool separateExemplars) {
  if (!list.Active() || list.Empty() || !AskYesNo("Skutečně si přejete provést hromadné generování PDF", true))
    return false;
  // The lists name the applicant's column differently, and the walk and the checks below have to
  // use the same one.
  const QString key = list.FindField("UIDENT") ? "UIDENT" : "UPUIDENT";
  const auto ident = [&](Dataset& row) { return row[key].Text(); };
  AppealDecisionPrint print{ .Output = ReportOutput::Pdf, .SeparateExemplars = separateExemplars };
  QSet<QString> unverified;
  if (Variant().Appeals.AsksWhoSigns &&
      !CheckDataBoxesForDocument(
          { .DocumentType = kDecision, .AllRows = true, .List = &list, .Unverified = &unverified }))
    return false;
  // The dialog is shown once, with the applicant of the row where the list stands, and its answers
  // hold for the whole run.
  if (!AskHowToPrint(ident(list), print)) return false;
  const bool again = IsMultiKodAllowed(AgendaLetter(), kDecision);
  // Read once before the walk instead of being asked for row by row.
  const QSet<QString> dead = DeadPeople();
  BulkPrint bulk;
  // With StopAtFault off, one refused row does not end the run.
  const ListWalk walk{ .Key = key, .StopAtFault = false, .InTransaction = false, .Name = [&](Dataset& row) {
                        const QString name = TextOf(row, "UPRIJMENI") + ' ' + TextOf(row, "UJMENO");
                        return ident(row) + " - " + (row.FindField("JMENO") ? TextOf(row, "JMENO") : name);
                      } };
  TFPokrok::The().StartAtOnce("Generování rozhodnutí");
  const WalkEnd end = WalkInProgressWindow(list, walk, [&](Dataset& row) {
    // The tests that need just the list's row come first and spare the large query for rows that
    // are refused anyway.
    if (unverified.contains(ident(row))) throw LeftOut{ kDataBoxUnverified };
    if (!again && IsDispatched(ident(row))) throw LeftOut{ "Nelze vygenerovat, již bylo odesláno" };
    print.Appeal = AppealOf(row, ident(row));
    // This has to stand before OpenDecisions: with 0 it would read every listed appeal in place of
    // this one.
    if (print.Appeal == 0) throw LeftOut{ "Není co tisknout, odvolání ještě nebylo zpracováno" };
    Query decision;
    OpenDecisions(decision, print);
    if (dead.contains(decision["UOIDENT"].Text())) throw LeftOut{ kPersonDied };
    const QString file = decision["USPIS"].Text();  // a closed one is opened again for its dispatch
    if (file != "U" && IsApplicantFileElsewhere(file)) throw LeftOut{ "spis je uzavřen nebo předán" };
    if (const QString why = WhyNotStored(decision); !why.isEmpty()) throw LeftOut{ why };
    if (!Print(print, decision, &bulk)) throw LeftOut{ bulk.Messages.isEmpty() ? "Není co tisknout" : bulk.Messages };
  });
  const QString made = "Počet vytvořených rozhodnutí: " + QString::number(end.Done);
  QStringList report = end.Faults;
  // An interrupted run gets the long report even when no row was refused, since this sentence
  // makes the list non-empty.
  if (end.Why != WalkEnd::Finished) report << "Zpracování bylo přerušeno.";
  if (report.isEmpty())
    ShowMsg("Generování PDF dokončeno.\r\n" + made);
  else
    ShowMsg("Generování rozhodnutí\r\n" + made + "\r\n\r\n" + report.join("\r\n"), { .AsMemo = true });
  // True says that the walk ran, also when it was interrupted or made no PDF.
  return true;
}
