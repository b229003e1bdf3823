// The commands that delete applications or move them into the archive: what refuses them, and what they ask.
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/money.h"
#include "domain/fees/payment_records.h"
#include "domain/requests/request_rules.h"
#include "domain/rules/application_result.h"
#include "platform/house.h"
#include "programs/applicant/record/application_removal.h"
#include "programs/applicant/record/new_application.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"

static void ShowListFromTop() { RefreshApplicantSelection({ .Application = -9 }); }

// Returns what went wrong in the records service afterwards.
static QStringList Remove(int application, Removal removal) {
  QStringList errors;
  // The application is removed first. What goes wrong while its file is cancelled is collected in
  // errors and reported beside a removal that has already been done.
  if (const std::optional<RemovedFile> file = VymazPrihlasku(application, removal)) CancelRemovedFile(*file, errors);
  return errors;
}

// The addition goes on after a comma, so the text passed in must be a clause without a full stop:
// "HOTOVO" becomes "HOTOVO, ale vyskytly se chyby...". Without errors the text comes back
// unchanged.
static QString WithErrors(const QString& text, const QStringList& errors) {
  if (errors.isEmpty()) return text;
  return text + ", ale vyskytly se chyby při odstraňování návazných dat\r\n\r\n" + errors.join("\r\n");
}

// ---- the current application

static QString WhyNotDeletedHere(Dataset& application) {
  // The general refusal takes precedence and is passed on in its own words. Attachments are looked
  // up just for a faculty where IsSpslActive holds.
  if (const QString refusal = WhyNotDeleted(application); !refusal.isEmpty()) return refusal;
  if (!IsSpslActive(application["UFAK"].Text(), true)) return {};
  QStringList filed;
  // An attachment blocks the deletion when it has a UPSPSLPODID and is not cancelled; an empty
  // UPSTORNO means not cancelled. The application form itself, type PRIHL, does not count.
  for (Dataset& attachment : Rows(R"(
    select (select NAZEV from TYPYPRILOH where KOD = UPPAPLIKACE) NAZEV, UPSPSLCJ
      from UPPRILOHA
     where UPUIDENT = :ID and UPSPSLPODID is not null and nvl(UPSTORNO, '-') <> 'T' and UPPAPLIKACE <> 'PRIHL'
     order by UPPID)",
                                  { { "ID", application["UIDENT"].Value() } }))
    filed << attachment["NAZEV"].Text() + " - " + attachment["UPSPSLCJ"].Text();
  if (filed.isEmpty()) return {};
  return "Odstranit přihlášku není možné, obsahuje načtené přílohy z podatelny:\r\n\r\n" + filed.join("\r\n");
}

// An empty answer means that nothing stands in the way. ArchiveStopped uses the same test to
// choose its rows, so a new reason added here narrows the bulk command as well.
static QString WhyNotArchived(Dataset& application) {
  if (!application["UZASTAVENEPRIJRIZ"].AsFlag()) return "Nelze zaarchivovat přihlášku s běžícím přijímacím řízením.";
  const QString head = "Archivaci přihlášky nelze provést.\r\n", file = application["USPIS"].Text();
  // O is an open file and K one that waits for its closing. Any other value, also an empty one,
  // lets the archiving go on.
  if (file == "O")
    return head + "Má otevřený spis.\r\nJe třeba podat žádost o uzavření spisu a počkat na jeho uzavření";
  return file == "K" ? head + "Čeká se na uzavření spisu." : QString();
}

// A letter counts as delivered after ten days; then he has fifteen.
static QString MayAppealAgainstStop(const QString& application) {
  // Gives an SQL condition in its own parentheses, so that it can be joined with others. The
  // argument goes into the statement as it stands; both callers pass a column name. A letter that
  // left on 1 March and has no delivery date counts as delivered on the 11th, and 11 + 15 makes
  // the 26th the last day on which the condition holds.
  return QString(R"((exists (
    select 1 from DORUCOVANI d
     where d.UIDENT = %1 and d.TYPSOUBORU in ('USNENP', 'USNEPP', 'USNEZP', 'USNEZR') and %2 and not %3
       and trunc(nvl(d.DATUMDORUCENI, %4 + 10)) + 15 >= trunc(sysdate))))")
      .arg(application, NotCancelled("d"), InLegalForce("d"), DayOfLeaving("d"));
}

// Nobody could enter it any more. It may be an appeal against the stop.
static QString WhyAppealComesFirst(int application) {
  // The answer is half a sentence without a full stop, because the callers put it after a comma or
  // after "Pozor, ". Empty means that no appeal has to be waited for.
  QueryRows appeal =
      Rows("select UPREZKUM, UVPRPREZKUM, case when UZASTAVENEPRIJRIZ = 'A' and " +
               MayAppealAgainstStop("PRIHLASKA.UIDENT") + " then 'A' end LHUTA from PRIHLASKA where UIDENT = :ID",
           { { "ID", application } });
  // An empty result and X both mean that the appeal is undecided. This reason goes before the one
  // about the running term.
  if (appeal["UPREZKUM"].AsFlag() && DefaultIfEmpty(appeal["UVPRPREZKUM"].Text(), "X") == "X")
    return "odvolání uchazeče zatím nemá výsledek";
  return appeal["LHUTA"].AsFlag() ? "uchazeč se ještě může odvolat proti zastavení řízení" : QString();
}

// The fees go with the application, and whoever returns the money must know of it.
static QString PaidFor(int application) {
  // If the recognition fee passes on to another application, it is not lost with this one, so
  // XNOSTRI is left out of the note. Otherwise the dash stands in the query and excludes no fee.
  const bool passesOn = !HeirOfRecognitionFee(application).isNull();
  QStringList paid;
  // Fees whose type begins with U are listed in any case, those with W or X just when VYROZUMENI
  // is U. A type without a name shows its code, and a missing currency is taken for CZK.
  for (Dataset& fee : Rows(R"(
         select nvl((select max(NAZEV) from POTYPX where KOD = TYP), TYP) NAZEV, UHRAZENO, nvl(MENA, 'CZK') MENA
           from PLATNE_POPLATKY
          where PIDENT = :ID and UHRAZENO > 0 and (TYP like 'U%' or (TYP like 'W%' or TYP like 'X%') and VYROZUMENI = 'U')
            and TYP <> :PASSED_ON
          order by ID)",
                           { { "ID", application }, { "PASSED_ON", passesOn ? "XNOSTRI" : "-" } }))
    paid << fee["NAZEV"].Text() + " " + MoneyText(fee["UHRAZENO"].AsMoney()) + " " + fee["MENA"].Text();
  if (paid.isEmpty()) return {};
  // Ends with an empty line because the question follows directly behind it.
  return "Na přihlášku je uhrazeno: " + paid.join(", ") + ". Zkontrolujte, zda se má úhrada vrátit.\r\n\r\n";
}

static void OdstranPrihlasku(TFUchazec& f, Removal removal) {
  // The key is kept before the list is read again. Afterwards the cursor may stand on another row,
  // and then nothing may be removed, since the user meant the first one.
  const QString meant = f.CurrentKey();
  RefreshApplicantSelection();
  if (!f.HasRow() || f.CurrentKey() != meant) return void(ShowMsg("Není co mazat"));
  const bool archives = removal == Removal::Archive;
  // These reasons stop the command before any question is asked.
  if (const QString refusal = archives ? WhyNotArchived(f.QUcha1) : WhyNotDeletedHere(f.QUcha1); !refusal.isEmpty())
    return void(ShowMsg(refusal));
  // An appeal that comes first forbids the archiving, but for a deletion it is merely a warning in
  // the question, which the user may override.
  const QString why = WhyAppealComesFirst(meant.toInt());
  if (archives && !why.isEmpty()) return void(ShowMsg("Archivaci přihlášky nelze provést, " + why + "."));
  // A deletion may ask in three parts: what was paid, the warning about an appeal, and the
  // question itself. Either of the first two is empty when there is nothing to say.
  const QString question = archives ? "Opravdu chcete zaarchivovat přihlášku"
                                    : PaidFor(meant.toInt()) + (why.isEmpty() ? why : "Pozor, " + why + ".\r\n\r\n") +
                                          "Opravdu chcete odstranit všechny údaje o přihlášce";
  if (!AskYesNo(question + "\r\n" + f.Listed("CJMENO"), true)) return;
  const QStringList errors = Remove(meant.toInt(), removal);
  ShowListFromTop();
  ShowMsg(errors.isEmpty() ? "Akce úspěšně dokončena" : WithErrors("Přihláška z Uchazeče smazána", errors));
}

// The user has refused the personal data of the web application that was just taken over.
static void UndoNewApplication() {
  // Zero means that the application was never saved, so there is nothing to take back.
  if (!NewApplication.Saved) return;
  Attempt([] {
    const QStringList errors = Remove(NewApplication.Saved, Removal::Undo);
    // Cleared after the removal, so that a second call does nothing. If Remove throws, this line
    // is not reached and the key is kept.
    NewApplication.Saved = 0;
    ShowMsg(WithErrors("Přihláška " + NewApplication.Source.WebNumber + " nebyla načtena", errors));
  });
}

// ---- all of the list

static void ArchiveStopped(TFUchazec& f) {
  if (!f.HasRow()) return void(ShowMsg("Není co archivovat"));
  f.ShowListTab();
  // The counts and the walk should both start from the list as it is now.
  RefreshApplicantSelection();
  // decode gives null for any other value and count skips nulls, so each column counts one state
  // of the file.
  QueryRows counts = Rows(
      "select count(*) CELKEM, count(decode(USPIS, 'O', 1)) O, count(decode(USPIS, 'K', 1)) K from NUCHA"
      " where UZASTAVENEPRIJRIZ = 'A' and " +
      ShownListCondition());
  // Files that wait for closing are included in the open ones: with 2 in state O and 3 in state K,
  // open is 5 and closing 3.
  const int total = counts["CELKEM"].AsInt(), closing = counts["K"].AsInt(), open = counts["O"].AsInt() + closing;
  // This has to come before the next test, as zero would also equal zero there and the user would
  // read about open files that do not exist.
  if (total == 0) return void(ShowMsg("Ve filtru není žádná přihláška se zastaveným přijímacím řízením."));
  if (open == total) {
    return void(ShowMsg(
        QString(
            "Ve filtru jsou přihlášky se zastaveným přijímacím řízením,\r\nale mají otevřený spis (celkem %1, z toho %2 čeká na uzavření).\r\nPřed archivací je třeba podat žádost o uzavření spisů a/nebo počkat na jejich uzavření.")
            .arg(total)
            .arg(closing)));
  }
  if (!AskYesNo(
          QString(
              "UPOZORNĚNÍ !!!\r\nToto je dost obtížně vratná operace.\r\n\r\nJste si opravdu jistí, že chcete z nastaveného filtru zaarachivovat všechny přihlášky\r\nse zastaveným přij. řízením (celkem %1)")
              .arg(total),
          true))
    return;
  // Rows that WhyNotArchived refuses are filtered out by Before. A pending appeal is found in the
  // step itself, which throws LeftOut with the reason instead of archiving.
  const WalkEnd end =
      WalkList(f.QUchaVyber, { .Key = "UIDENT", .Before = [](Dataset& row) { return WhyNotArchived(row).isEmpty(); } },
               [](Dataset& row) {
                 const int application = row["UIDENT"].AsInt();
                 if (const QString why = WhyAppealComesFirst(application); !why.isEmpty()) throw LeftOut{ why };
                 VymazPrihlasku(application, Removal::Archive);
               });
  ShowListFromTop();
  // The total was counted before the walk and includes the open files: of 10 stopped applications
  // with 5 open ones, at most 5/10 can be reported, and the next line accounts for the rest.
  QStringList report{ end.Why == WalkEnd::Finished ? "Archivace dokončena." : "Archivace přerušena.",
                      QString("Úspěšně zaarchivováno přihlášek: %1/%2").arg(end.Done).arg(total) };
  if (open > 0)
    report << QString("Nezaarchivováno přihlášek z důvodu otevřeného spisu: %1,\r\nz toho %2 čeká na uzavření.")
                  .arg(open)
                  .arg(closing);
  ShowMsg((report + end.Faults).join("\r\n"));
}

namespace {
// An application is in exactly one of the lists, and they are filled in the order of UIDENT, on
// which the binary search of the bulk deletion relies. PastDue is the one that gets deleted.
struct UnpaidApplications {
  QList<int> PastDue;
  QList<int> Waiting;     // may still be paid
  QList<int> Appealable;  // stopped, and the applicant may still appeal
  QList<int> MaybePaid;
};
}  // namespace

// Of the list as it is shown. One that may not be deleted, or for which anything was paid, is never among them. Nor is
// one that lacks the fee which its faculty should have given it, or whose fee a clerk has cancelled. A stop cancels it,
// too.
static UnpaidApplications FindUnpaidApplications() {
  UnpaidApplications found;
  // The columns WAITS to MAYBE_PAID just sort the rows; what may not appear at all is kept out by
  // the where clause. There the test for PIDENT not being null must stay in the subquery of paid
  // fees: a single null in the list of "not in" would make the condition fail for all rows, and
  // nothing would ever be found.
  for (Dataset& row : Rows(R"(
    select UIDENT,
           case when UIDENT in (select PIDENT from DLUZNE_POPLATKY
                                 where (TYP like 'UPRIZ%' or TYP = 'XCZVZ' and VYROZUMENI = 'U') and PIDENT is not null
                                   and SPLATNE >= trunc(sysdate)) then 'A' end WAITS,
           case when nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A'
                 and UFID in (select FID from FDOPARAM where DUPLATIDO + )" +
                               QString::number(kDaysAfterDeadline) + R"( >= trunc(sysdate)) then 'A' end PROLONGED,
           case when UZASTAVENEPRIJRIZ = 'A' and )" +
                               MayAppealAgainstStop("NUCHA.UIDENT") + " then 'A' end APPEALS, case when " +
                               MayHavePaidAdmission("NUCHA.UIDENT") + R"( then 'A' end MAYBE_PAID
      from NUCHA
     where UPLATBA not in (select KOD from ZPUSOBPLATBY where ZAPLACENO = 'A') and UPLATBA <> 'C'
       and UIDENT not in (select PIDENT from PLATNE_POPLATKY
                           where ()" +
                               kApplicantFeeTypes + R"( or TYP = 'XNOSTRI' or TYP like 'X%' and VYROZUMENI = 'U')
                             and PIDENT is not null and UHRAZENO > 0)
       and (UFAK not in )" + FacultiesWithAdmissionFees() +
                               R"(
            or UIDENT in (select PIDENT from POPLATKY
                           where (STAV in ('S', 'F') or STAV = 'X' and UZASTAVENEPRIJRIZ = 'A')
                             and (TYP like 'UPRIZ%' or TYP = 'XCZVZ' and VYROZUMENI = 'U')))
       and nvl(USPIS, 'U') = 'U'
       and USIDENT is null and nvl(UPREZKUM, 'N') <> 'A' and nvl(UPREZKUMPREDAN, 'N') <> 'A'
       and nvl(UVPRPREZKUM, 'X') = 'X' and nvl(UVPRDOPLNOVACI, 'X') <> 'A' and )" +
                               DayOfDispatch("NUCHA.UIDENT") + " is null and not " + IsFeeWaiverOpen("NUCHA.UIDENT") +
                               " and " + ShownListCondition() + " order by UIDENT",
                           {}, "Chyba při zjišťování počtu nezaplacených přihlášek: ")) {
    // Several marks may hold at once, and the first in this order decides: maybe paid, waiting,
    // appealable. A stopped application that may have been paid is thus in MaybePaid, not in
    // Appealable. The last day to pay is worked out just for rows marked PROLONGED and not already
    // waiting, and a payment due today still waits.
    const int application = row["UIDENT"].AsInt();
    // The deadline for applications may have been prolonged since the fee was made.
    const bool waits =
        row["WAITS"].AsFlag() || (row["PROLONGED"].AsFlag() && LastDayToPayAdmission(application) >= Clock().date());
    (row["MAYBE_PAID"].AsFlag() ? found.MaybePaid
     : waits                    ? found.Waiting
     : row["APPEALS"].AsFlag()  ? found.Appealable
                                : found.PastDue)
        << application;
  }
  return found;
}

static void SmazNezaplacenePrihlasky(TComponent*) {
  const QString limit =
      IsSpslActiveApplicant(true) ? "Mazat lze pouze přihlášky s uzavřeným nebo nezaloženým spisem.\r\n\r\n" : "";
  if (!AskYesNo(limit + "Opravdu máte zpracované platby a chcete v nastaveném filtru smazat nezaplacené přihlášky",
                true))
    return;
  // This first search serves the numbers in the question, and its PastDue is the set to which the
  // user agrees. Nothing is deleted on its strength alone.
  const auto [counted, mayPay, mayAppeal, maybePaid] = FindUnpaidApplications();
  QString others;
  if (!mayPay.isEmpty())
    others += QString("\r\nNezaplacené přihlášky, u kterých ještě běží lhůta k zaplacení, zůstanou (%1×).")
                  .arg(mayPay.size());
  if (!mayAppeal.isEmpty())
    others += QString("\r\nZastavené přihlášky, u kterých ještě běží lhůta k odvolání, zůstanou (%1×).")
                  .arg(mayAppeal.size());
  if (!maybePaid.isEmpty())
    others += QString("\r\nPřihlášky, které mohou být zaplacené (nespárovaná platba, doklad), zůstanou (%1×).")
                  .arg(maybePaid.size());
  if (counted.isEmpty()) return void(ShowMsg("Nebyly nalezeny žádné nezaplacené přihlášky ke smazání." + others));
  const qsizetype count = counted.size();
  // Czech has three forms here: 1 přihláška, 2 to 4 přihlášky, 5 and more přihlášek. Zero has been
  // dealt with above.
  const QString sentence = count == 1  ? "Bude smazána %1 přihláška."
                           : count < 5 ? "Budou smazány %1 přihlášky."
                                       : "Bude smazáno %1 přihlášek.";
  if (!AskYesNo(sentence.arg(count) + others + "\r\nSouhlasíte", true)) return;

  // The files are gathered during the transaction and cancelled after it. If the deletion fails,
  // no file has been cancelled for an application that is still there.
  std::vector<RemovedFile> files;
  try {
    // All applications go together or none: an error in one of them leaves the block before
    // Commit.
    DbTransaction together;
    // Some may have been paid while the user was asked.
    for (const int application : FindUnpaidApplications().PastDue) {
      // Deletes just what is in both searches. If the user agreed to 3, 5 and 8 and the new search
      // gives 5, 8 and 9, then 5 and 8 go; 9 was never in the question. The search needs counted
      // in ascending order.
      if (!std::ranges::binary_search(counted, application)) continue;
      if (const auto file = VymazPrihlasku(application, Removal::DeleteUnpaid)) files.push_back(*file);
    }
    together.Commit();
  } catch (const Error& error) {
    throw Error("Hromadné mazání nezaplacených přihlášek se nezdařilo\r\n" + error.Text);
  }
  QStringList errors;
  // The deletion is committed by now, so errors from here are added to the final message and do
  // not bring an application back.
  for (const RemovedFile& file : files) CancelRemovedFile(file, errors);
  ShowListFromTop();
  ShowMsg(WithErrors("HOTOVO", errors));
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MStZrus.OnClick = [&f](TComponent*) { OdstranPrihlasku(f, Removal::Delete); };
  f.MStArchZastavene.OnClick = [&f](TComponent*) { OdstranPrihlasku(f, Removal::Archive); };
  f.MHromArchivZastavenePR.OnClick = [&f](TComponent*) { ArchiveStopped(f); };
  f.MHromMazNezaplPrihl.OnClick = SmazNezaplacenePrihlasky;
  // Undoing a new application has no menu item here; it is offered to the person part through this
  // hook.
  PersonHost.DeleteNewApplication = UndoNewApplication;
});
