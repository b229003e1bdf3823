/*
 * Decides which delivery rows of one person a bulk run sends and hands them to DispatchInRun one
 * at a time. DispatchDocumentsOf goes through the codes of the run; for each it lets DispatchType
 * query the candidates, newest first, and pass them to DispatchWaiting for a first dispatch or to
 * RepeatNewest for a repetition. Refusals travel up as exceptions, become lines of the report and
 * end the work on that person, whereas Abort is not caught here and leaves the walk. Answers meant
 * for later people are kept in BulkDispatchRun as optional values, where an empty one means that
 * the user has not been asked yet.
 */
#include "domain/documents/dispatch/bulk_dispatch_one_person.h"

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/row_helpers.h"
#include "common/text/dates_and_holidays.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/bulk_dispatch_one_document.h"
#include "domain/documents/dispatch/data_box_only.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/personal_handover.h"
#include "domain/rules/dead_people.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/records_service/dispatch_types.h"
#include "domain/services/records_service/records_service_values.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {
// Holds references, so it must not outlive the call it is built for.
struct PersonsType {  // one type of documents of one person
  const Addressee& Person;
  const QString& Code;
  BulkDispatchRun& Run;
  QVariantMap Values() const { return { { "IDENT", Person.Ident }, { "KIND", Code } }; }
};
}  // namespace

// The agenda letter completes the column name, for example U gives UIDENT. The values IDENT and
// KIND must be bound by the query that uses it.
static QString OfPersonAndType() { return AgendaLetter() + QString("IDENT = :IDENT and TYPSOUBORU = :KIND"); }

// Identifies what a letter is about. Empty parts leave the dashes: fee 12 alone gives "12--", and
// a letter tied to nothing gives "--". It needs the table alias d.
static const QString kMatter = "d.POPLATEKID || '-' || d.ID_ZADOSTI || '-' || d.ID_SPREZKUMY";

// Returns the rows that may be sent, newest first, which both callers rely on. A repetition takes
// rows that were sent and not delivered, a first dispatch takes unsent ones.
static QueryRows Candidates(const QVariantMap& values, bool repeated) {
  // The first arg call fills %1 to %5 and leaves %6 open, so the same statement can be completed
  // with different conditions below. SOUBOR is filled just for papers written by the office.
  const QString statement =
      QString(R"(
      select d.ID, d.REKTORATNI, d.CJ, d.KDY, d.DATUMODESLANI, d.DATUMNEDORUCENI, %4 VEC,
             case when %5 then d.IMPORTFILENAME end SOUBOR
        from DORUCOVANI d left join DOCY y on y.DOCID = d.DOCYID
       where %1 and %2 and %3 and %6
       order by d.ID desc)")
          .arg(OfPersonAndType(), CallInForce("d"), NotCancelled("d"), kMatter, WrittenByOffice("d"));
  const QString stored = "(y.DOCUMENT is not null or d.ULOZISTEID is not null)";
  if (repeated) {
    // Nobody gets again what he has received, be it by a repetition or made anew.
    const QString received = QString(R"(
      and not exists (select 1 from DORUCOVANI r
                       where r.%1IDENT = d.%1IDENT and r.DATUMDORUCENI is not null
                         and (%2 or r.ID > d.ID and r.TYPSOUBORU = d.TYPSOUBORU and %3 and %4 <> '--' and %5 = %4)))")
                                 .arg(QString(AgendaLetter()), IsRepetitionOf("r", "d"), NotCancelled("r"), kMatter,
                                      QString(kMatter).replace("d.", "r."));
    return Rows(statement.arg(stored +
                              " and d.CJ is not null and d.DATUMODESLANI is not null and d.DATUMDORUCENI is null and " +
                              IsFirstDispatch("d") + received),
                values);
  }
  const QString open = " and d.DATUMODESLANI is null";
  // Rows with a stored file take precedence. Only if there are none are the rows marked X in
  // SPSLVYPRAVENI taken, so the two kinds are not mixed.
  const bool any = !Value(statement.arg(stored + open), values).isNull();
  return Rows(statement.arg((any ? stored : "d.SPSLVYPRAVENI = 'X'") + open), values);
}

static void UploadMissing(const QVariantMap& values, BulkDispatchRun& run) {
  for (Dataset& row : Rows(
           "select ID from DORUCOVANI where " + OfPersonAndType() + " and " + kAwaitsUpload + " order by ID", values)) {
    const OutgoingDocument document = ReadOutgoingDocument(row["ID"].AsInt());
    // An empty result means that the upload succeeded. A document with the number of another is
    // passed over without a try.
    if (document.HasNumberOfAnother || UploadToRecordsService(document).isEmpty()) continue;
    if (!run.SkipsFailedUploads) {
      const int answer = ShowMessageDlgCz(
          { .Caption = "Info",
            .Text =
                "Nepodařilo se doplnit PDF do spisovky.\rPřejete si akci přerušit, pokračovat dalším studentem/uchazečem, nebo pokračovat a přeskakovat tento dotaz a vše zobrazit až v závěrečném reportu?",
            .Buttons = { mrCancel, mrYes, mrYesToAll },
            .YesCaption = "Pokračovat",
            .YesToAllCaption = "Přeskakovat",
            .CancelCaption = "Přerušit" });
      if (answer == mrCancel) throw Abort();
      // Continuing once leaves this false, so the next failure asks again. In both cases the
      // exception below ends the work on this person and puts him in the report.
      run.SkipsFailedUploads = answer == mrYesToAll;
    }
    throw DispatchSkipped{ "nepodařilo se doplnit PDF do spisovky" };
  }
}

// The question names the type that first needed the answer, but the answer then holds for later
// people and types of the run.
static bool TakesOlderDocuments(const QString& code, BulkDispatchRun& run) {
  if (!run.AllDocuments) {
    run.AllDocuments = AskWithButtons(
        { .Text =
              QString(
                  "Přejete si %1vypravit všechny nevypravené dokumenty typu %2, nebo jen poslední vygenerovaný dokument?")
                  .arg(run.Repeated ? "opakovaně " : "", code),
          .YesCaption = "Všechny",
          .NoCaption = "Poslední" });
  }
  return *run.AllDocuments;
}

// The last one may have left by an earlier run, whose user kept this one back. A letter about another fee or
// request does not replace it.
static bool IsOlderThanSent(int id, const QString& matter, const QVariantMap& values) {
  // The maximum over no rows is null, so null means that nothing newer on the same matter has been
  // sent, and the row counts as the last one.
  return !Value("select max(ID) from DORUCOVANI d where " + OfPersonAndType() +
                    " and ID > :ROW and DATUMODESLANI is not null and " + IsFirstDispatch("d") + " and " + kMatter +
                    " = :MATTER and " + OwnDocuments("d") + " and " + NotCancelled("d"),
                { { "IDENT", values["IDENT"] }, { "KIND", values["KIND"] }, { "ROW", id }, { "MATTER", matter } })
              .isNull();
}

// What a student was handed without a record, or never got, stays unsent, and the next year's list finds it. So does
// what last year's applicants have got on paper elsewhere than at the university.
static bool TakesForgotten(int id, const QDate& made, BulkDispatchRun& run) {
  // Applications do not ask the user: at a university the row is taken, elsewhere it is refused if
  // it was posted in a former year.
  if (WorksOnApplications())
    return AtUniversity() ||
           Value("select 1 from DORUCOVANI d where ID = :ID and " + PostedInFormerYear("d"), { { "ID", id } }).isNull();
  // A row with an obstacle is let through without the question, because DispatchInRun refuses it
  // anyway and gives the real reason. A stored yes also ends the matter here, while a stored no is
  // returned at the end.
  if (!WorksOnStudies() || made >= Clock().date().addMonths(-3) || run.SendsForgotten.value_or(false) ||
      !ObstacleToDispatch(id).isEmpty())
    return true;
  if (!run.SendsForgotten)
    run.SendsForgotten =
        AskYesNo("Některé nevypravené písemnosti jsou starší než tři měsíce. Mají se vypravit i ty", true);
  return *run.SendsForgotten;
}

static QStringList OpenWays(int id, const QString& code) {
  // Skipping empty parts matters: an empty answer would otherwise give a list with one empty
  // string and look like an open dispatch.
  return GetDispatchIdents(QString::number(id), code).split(',', Qt::SkipEmptyParts);
}

static bool HasOpenDispatch(int id, const QString& code, const BulkDispatchRun& run) {  // it is not repeated
  const QStringList open = OpenWays(id, code);
  // An automatic run is blocked by any open way, since its own way is not known yet. A chosen way
  // is blocked just by itself: with S still open, a run by D may go on.
  return run.Type == way::kAutomatic ? !open.isEmpty() : open.contains(GetTypVypraveni(run.Type));
}

// Who has got this year's letter may never have read last year's, or it came back and was left at that.
static void AskAboutOld(const QDate& sent, BulkDispatchRun& run) {
  // Letters sent within three months pass without a question. A stored no skips the older ones one
  // by one, with the date in the report.
  if (sent >= Clock().date().addMonths(-3) || run.RepeatsOld.value_or(false)) return;
  if (!run.RepeatsOld)
    run.RepeatsOld = AskYesNo(
        "Některé písemnosti, které nebyly doručeny, odešly už před více než třemi měsíci. Mají se opakovaně vypravit i ty",
        true);
  if (!*run.RepeatsOld) throw DispatchSkipped{ "nedoručená písemnost je ze dne " + DateToText(sent) };
}

// A list that is sent again for those whose letters came back may hold the others, too. Who has not read his in the web
// application gets it by post.
static void AskAboutOpen(int id, const QString& code, BulkDispatchRun& run) {
  // In an automatic run any open way already stops the repetition in HasOpenDispatch, so there is
  // nothing to ask about.
  if (run.Type == way::kAutomatic) return;
  QStringList open = OpenWays(id, code);
  const QStringList closed = WaysClosedToRole(code);
  // Open ways that do not call for the question are taken out: S, and those closed to the role of
  // the user.
  open.removeIf([&](const QString& other) { return other == "S" || closed.contains(other); });
  if (open.isEmpty() || run.RepeatsOpen.value_or(false)) return;
  if (!run.RepeatsOpen)
    run.RepeatsOpen =
        AskYesNo("Některé písemnosti ještě nebyly doručeny, ani se nevrátily. Mají se opakovaně vypravit i ty", true);
  if (!*run.RepeatsOpen) throw DispatchSkipped{ "předchozí vypravení ještě neskončilo" };
}

// Sends a copy of the row, so the original keeps its own record of the first dispatch. The claim
// must be held before the checks, or two users could both find no open repetition and each make
// one.
static void DispatchAgain(int id, const QString& code, BulkDispatchRun& run) {
  const HeldRow claim("DORUCOVANI", id);  // a colleague may be repeating it, too
  if (!claim) throw DispatchSkipped{ "písemnost právě odesílá někdo jiný" };
  if (HasOpenDispatch(id, code, run))
    throw DispatchSkipped{ "nebylo vypraveno z důvodu existence shodného neukončeného předchozího vypravení" };
  // A repetition that was begun earlier and not finished is used again instead of adding a second
  // copy. BegunRepetition gives 0 when there is none.
  const int begun = BegunRepetition(id);
  const int copy = begun ? begun : CopyDeliveryRowForRepeat(id).Id;
  try {
    DispatchInRun(copy, id, run);
  } catch (...) {
    // Just a copy made here is removed, and it is read anew first: if it has left despite the
    // error, its row must stay. The exception then goes on to the caller unchanged.
    if (!begun && !ReadOutgoingDocument(copy).Dispatched) DeleteDeliveryRow(copy);
    throw;
  }
}

// The user hears of what else came back lately. Each ROZS04 is about another scholarship, and each file that the office
// has put in is another paper.
static void ReportReturned(Dataset& row, const PersonsType& type, const QString& newestMatter,
                           const QString& newestFile) {
  const bool lately = row["DATUMNEDORUCENI"].AsDay() >= Clock().date().addMonths(-3);
  const QString file = row["SOUBOR"].Text();
  // Two files differ as papers just when both names are known. With one of them empty, the matter
  // alone decides.
  const bool otherPaper = type.Code == "ROZS04" || (!file.isEmpty() && !newestFile.isEmpty() && file != newestFile);
  const bool sameMatter = row["VEC"].Text() == newestMatter && !otherPaper;
  // Nothing is reported if the letter came back long ago, if the newest one covers the same
  // matter, or if this one still has an open dispatch.
  if (!lately || sameMatter || !OpenWays(row["ID"].AsInt(), type.Code).isEmpty()) return;
  type.Run.Errors << type.Person.Line() + ": vrátila se i písemnost " + row["CJ"].Text() +
                         " v jiné věci, opakovaně ji vypravte jednotlivě";
}

// Only the newest is sent again. Returns whether any is the user's own.
static bool RepeatNewest(QueryRows& rows, const PersonsType& type) {
  bool found = false;
  QString matter, file;
  // A skip is held back until the loop ends, so the older returned letters are still reported. A
  // DispatchFailure is not caught here and leaves at once.
  std::optional<DispatchSkipped> skipped;
  for (Dataset& row : rows) {
    if (!IsOwnDocument(row)) continue;
    // The first own row was the newest and has been dealt with. The rows after it are just
    // compared with it, not sent.
    if (found) {
      ReportReturned(row, type, matter, file);
      continue;
    }
    found = true;
    matter = row["VEC"].Text();
    file = row["SOUBOR"].Text();
    const int id = row["ID"].AsInt();
    if (!IsDecisionValidForDispatch(id)) {
      type.Run.Invalid << type.Person.Line();
      // An invalid decision ends the loop, but found is already true, so the caller does not
      // mistake this for missing rights.
      break;
    }
    try {
      // Tested before the questions so that the user is not asked about a letter which
      // DispatchAgain will refuse. That test is repeated there under the claim.
      if (!HasOpenDispatch(id, type.Code, type.Run)) {
        AskAboutOld(row["DATUMODESLANI"].AsDay(), type.Run);
        AskAboutOpen(id, type.Code, type.Run);
      }
      DispatchAgain(id, type.Code, type.Run);
    } catch (const DispatchSkipped& why) {
      skipped = why;
    }
  }
  if (skipped) throw DispatchSkipped(*skipped);
  return found;
}

// The first row that fails ends the work on this type, unless it is only out of date: an older one may answer another
// request. Returns whether any is the user's own.
static bool DispatchWaiting(QueryRows& rows, const PersonsType& type) {
  bool found = false;
  for (Dataset& row : rows) {
    const int id = row["ID"].AsInt();
    if (!IsOwnDocument(row)) continue;
    // The exchange marks the row as found and gives the former value. The first own row is thus
    // older just if a newer one has been sent, and the following ones are older without a query.
    const bool older = std::exchange(found, true) || IsOlderThanSent(id, row["VEC"].Text(), type.Values());
    // With rows 30 and 20 and the answer "Poslední", 30 is sent and 20 ends here with a line in
    // the report. What was sent before stays sent.
    if (older && !TakesOlderDocuments(type.Code, type.Run))
      throw DispatchSkipped{ "nebyly vypraveny starší písemnosti dle volby užívatele" };
    if (!IsDecisionValidForDispatch(id)) {
      type.Run.Invalid << type.Person.Line();
      break;
    }
    if (const QDate made = row["KDY"].AsDay(); !TakesForgotten(id, made, type.Run)) {
      type.Run.Errors << type.Person.Line() + ": nevypravená písemnost je ze dne " + DateToText(made);
      // A forgotten row is reported and passed over, and the loop goes on, because an even older
      // one gets its own check.
      continue;
    }
    try {
      DispatchInRun(id, 0, type.Run);
    } catch (const DispatchOutdated& outdated) {
      // With one code the outdated row is noted and the next one tried. With several, the
      // exception goes up and holds back the codes that follow.
      if (type.Run.Codes.size() > 1) throw;  // what was to go with it stays, too
      type.Run.Errors << type.Person.Line() + ": " + outdated.Reason;
    }
  }
  return found;
}

// Returns false when there was nothing to do or to report.
static bool DispatchType(const PersonsType& type) {
  const auto& [person, code, run] = type;
  if (run.UploadsMissing) UploadMissing(type.Values(), run);
  QueryRows rows = Candidates(type.Values(), run.Repeated);
  if (rows.Empty()) {
    if (run.Repeated)
      run.WithoutDocument << person.Line() + ": neexistuje odpovídající typ dokumentu k opakovanému vypravení";
    // A repetition has just written its line. A first dispatch returns false, and
    // DispatchDocumentsOf finds out why there was no row.
    return run.Repeated;
  }
  if (code == "ROZH" && WorksOnApplications() && !IsSpslActive() && !person.Admitted())
    throw DispatchSkipped{ "uchazeč není přijat" };
  if (run.Dead.contains(person.Person)) throw DispatchSkipped{ kPersonDied };
  // There are rows by now, so false from either function means that none of them belongs to the
  // user, which is a matter of rights and not of a missing document.
  if (!(run.Repeated ? RepeatNewest : DispatchWaiting)(rows, type))
    throw DispatchSkipped{ "nedostatečná oprávnění pro vypravení" };
  return true;
}

// Documents that are dispatched together wait for each other.
static void RequireAll(const Addressee& person, BulkDispatchRun& run) {
  if (run.Codes.size() < 2 || run.Repeated) return;
  for (const QString& code : run.Codes) {
    for (Dataset& row : Candidates({ { "IDENT", person.Ident }, { "KIND", code } }, false)) {
      const QString obstacle = IsOwnDocument(row) ? ObstacleToDispatch(row["ID"].AsInt()) : QString();
      if (!obstacle.isEmpty()) throw DispatchSkipped{ code + " - " + obstacle };
    }
  }
  // The uploads for the whole group come first as well: a failed one throws while nothing of this
  // person has been sent.
  for (const QString& code : run.UploadsMissing ? run.Codes : QStringList())
    UploadMissing({ { "IDENT", person.Ident }, { "KIND", code } }, run);
}

static void Report(const DispatchFailure& failure, const Addressee& person, BulkDispatchRun& run) {
  const QString what =
      QString("se nepodařilo %1zaznamenat žádost o %2")
          .arg(failure.AtWeb ? "v Tevoru " : "", IsSpslActive(person.Faculty) ? "vypravení" : "doručení");
  // The line is written before the question, so it is in the report even if the user interrupts
  // the run.
  run.Errors << person.Line() + ": " + what + failure.Reason;
  if (failure.Asks && AskYesNo(QString(WorksOnApplications() ? "Pro uchazeče " : "Pro studenta ") + person.Name() +
                               " " + what + ". Přejete si akci přerušit? " + failure.Reason))
    throw Abort();
}

void DispatchDocumentsOf(const Addressee& person, BulkDispatchRun& run) {
  bool accounted = false;  // he has got a document or a line of the report
  // For a file kept elsewhere the list is empty, so nothing is tried and the reason is found
  // below.
  for (const QString& code : person.FileElsewhere ? QStringList() : run.Codes) {
    try {
      // Done once per person and inside the try, so its refusals are reported like those of a
      // dispatch.
      if (code == run.Codes.first()) RequireAll(person, run);
      // The call stands to the left of the operator on purpose: the other way round, a person
      // already accounted for would not get his next type dispatched.
      accounted = DispatchType({ person, code, run }) || accounted;
      continue;
    } catch (const DispatchSkipped& skipped) {
      run.Errors << person.Line() + ": " + skipped.Reason;
    } catch (const DispatchFailure& failure) {
      Report(failure, person, run);
    } catch (const DbError& error) {
      // An error with the connection alive concerns this person and is reported with the offer to
      // interrupt. Without a connection the others would fail too, so it is passed on.
      if (!MainSession().Connected()) throw;
      Report({ "\r\nERROR: " + error.Text }, person, run);
    }
    accounted = true;
    break;  // what was to go with it stays, too
  }
  if (accounted) return;
  // Picks the reason for the report. With a file elsewhere any row of the type counts, otherwise
  // it must have been sent: one sent row and no waiting one reads as already handed over, no row
  // as a missing document.
  const bool hasRow = std::ranges::any_of(run.Codes, [&](const QString& code) {
    return !Value("select 1 from DORUCOVANI where " + OfPersonAndType() +
                      (person.FileElsewhere ? "" : " and DATUMODESLANI is not null"),
                  { { "IDENT", person.Ident }, { "KIND", code } })
                .isNull();
  });
  run.WithoutDocument << person.Line() + (!hasRow ? ": neexistuje odpovídající typ dokumentu k vypravení"
                                          : person.FileElsewhere
                                              ? ": spis uchazeče je uzavřený, nelze vypravit"
                                              : ": písemnost tohoto typu byla již předána do SPSL k vypravení");
}
