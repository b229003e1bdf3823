/*
 * Loads and writes the IMAT2USA row of a person's matriculation, which holds either a planned term
 * or a date typed by hand. Both save functions open a transaction, lock the table and read the row
 * again before they compare, because what a window shows may be old. Row 0 means that there is no
 * row yet, and so decides between insert and update. IDIMAT is positive for a term, 0 for a bare
 * date and negative for a term taken away.
 */
#include "domain/ceremonies/matriculation_dialog.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/ceremonies/ceremony_picker.h"
#include "domain/ceremonies/ceremony_state.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static const QString kNotWritten = "Nepodařil se zápis do databáze";

MatriculationData LoadMatriculationData(const Matriculated& who) {
  QVariantMap values{ { "ID", who.Key } };
  if (WorksOnApplications()) values["SKR"] = who.Year;
  // If several rows match, the one with the highest ID is used. An applicant is found by key and
  // year, a study by its key alone.
  QueryRows row = Rows(QString("select ID, DATIMAT, IDIMAT, DMAIL from IMAT2USA where %1 order by ID desc")
                           .arg(WorksOnApplications() ? "UIDENT = :ID and SKR = :SKR" : "SIDENT = :ID"),
                       values, "Chyba při načítání imatrikulačních dat");
  const bool hasTerm = row["IDIMAT"].AsInt() > 0;
  // After term 57 is taken away, IDIMAT is -57 and DATIMAT is null. The row number is still
  // returned, so that the next save updates this row and does not insert a second one.
  if (!hasTerm && row["DATIMAT"].IsNull()) return { .Row = row["ID"].AsInt() };
  return { row["ID"].AsInt(), hasTerm ? row["IDIMAT"].Text() : QString(), row["DATIMAT"].AsDate(),
           row["DMAIL"].AsDate() };
}

// Two offices must not both find that there is no row yet.
static MatriculationData LoadLocked(const Matriculated& who) {
  // The lock lasts until the transaction ends, so this must be called inside one. Others can still
  // read the table meanwhile.
  Change("lock table IMAT2USA in share row exclusive mode", {}, kNotWritten);
  return LoadMatriculationData(who);
}

// A term is seen from both programs, so its row names the application and the study.
static QVariantMap KeysOfNewRow(const Matriculated& who, bool shared) {
  QVariantMap keys{ { "SIDENT", {} }, { "UIDENT", {} }, { "SKR", {} } };
  if (WorksOnApplications()) {
    keys["UIDENT"] = who.Key;
    if (shared) keys["SIDENT"] = Value("select USIDENT from PRIHLASKA where UIDENT = :ID", { { "ID", who.Key } });
  } else {
    keys["SIDENT"] = who.Key;
    if (shared) {
      keys["UIDENT"] = Value("select max(UIDENT) from PRIHLASKA where USIDENT = :ID and USKR = :SKR",
                             { { "ID", who.Key }, { "SKR", who.Year } },
                             "Ke studiu se nepodařilo dohledat přihlášku. Termín se nepromítne v Uchazeči");
    }
  }
  // A row that names only a study keeps a null SKR.
  if (!keys["UIDENT"].isNull()) keys["SKR"] = who.Year;
  return keys;
}

void SaveMatriculationTerm(const Matriculated& who, const ChosenTerm& term) {
  DbTransaction together;
  const MatriculationData before = LoadLocked(who);
  // Choosing the same term again writes nothing, so DIDIMAT and DMAIL stay as they are; an update
  // to another term clears DMAIL.
  if (term.Id != before.Term) {
    // This must come before the write: the person is not yet counted in the new term, so the last
    // free place is still open to him.
    if (!term.Id.isEmpty()) RequireCeremonyPlace(Ceremony::Matriculation, term.Id);
    // A term that was taken away stays as a negative number, so that the student can be told.
    QVariantMap values{ { "TERM", term.Id.isEmpty() ? -before.Term.toInt() : term.Id.toInt() },
                        { "TIME", term.Time },
                        { "KDO", CurrentUserId } };
    if (before.Row) {
      values["ID"] = before.Row;
      Change(R"(
        update IMAT2USA set IDIMAT = :TERM, DATIMAT = :TIME, DIDIMAT = sysdate, DMAIL = null, KDO = :KDO
         where ID = :ID)",
             values, kNotWritten);
    } else {
      values.insert(KeysOfNewRow(who, true));
      Change(R"(
        insert into IMAT2USA (ID, SIDENT, UIDENT, SKR, IDIMAT, DATIMAT, DIDIMAT, KDO)
        values (0, :SIDENT, :UIDENT, :SKR, :TERM, :TIME, sysdate, :KDO))",
             values, kNotWritten);
    }
  }
  together.Commit();
}

void SaveMatriculationDate(const Matriculated& who, const QDateTime& date) {
  DbTransaction together;
  const MatriculationData before = LoadLocked(who);
  // An empty date removes the whole row, even one that holds a planned term.
  if (before.Row && date.isNull()) {
    Change("delete from IMAT2USA where ID = :ID", { { "ID", before.Row } }, kNotWritten);
  } else if (before.Row && date != before.Date) {
    // A typed date replaces a planned term, hence IDIMAT 0. An unchanged date does not get here
    // and leaves the term in place.
    Change("update IMAT2USA set IDIMAT = 0, DATIMAT = :TIME, DIDIMAT = null, DMAIL = null, KDO = :KDO where ID = :ID",
           { { "TIME", date }, { "KDO", CurrentUserId }, { "ID", before.Row } }, kNotWritten);
  } else if (!before.Row && !date.isNull()) {
    QVariantMap values = KeysOfNewRow(who, false);
    values["TIME"] = date;
    Change(
        "insert into IMAT2USA (ID, SIDENT, UIDENT, SKR, IDIMAT, DATIMAT) values (0, :SIDENT, :UIDENT, :SKR, 0, :TIME)",
        values, kNotWritten);
  }
  together.Commit();
}

bool EditMatriculationTerm(const Matriculated& who, const QString& shown) {
  const QString present = LoadMatriculationData(who).Term;
  // The answer is also true when the term cannot be read, so the change is refused then as well.
  if (!present.isEmpty() && IsCeremonyTermStateU(present.toInt()))
    return !ShowMsg("Termín imatrikulace je již uzavřen.\r\nNelze ho změnit ani odebrat.");
  const std::optional<ChosenTerm> chosen = PickMatriculationTerm(present, true, present != shown);
  // A choice with an empty Id is saved too and takes the present term away. Only leaving the
  // window changes nothing.
  if (chosen) SaveMatriculationTerm(who, *chosen);
  return chosen.has_value();
}

namespace {

struct TFDatumImatrikulace : TVanteroForm {
  UI(TEdit, eDatum)
  UI(TButton, bOK, bNavrat)

  explicit TFDatumImatrikulace(const Matriculated& who) : TVanteroForm("FDatumImatrikulace", "Termín imatrikulace") {
    Body({ Row({ Label("Zadejte termín imatrikulace:"), eDatum }), Buttons({}, { bOK("&OK"), bNavrat("&Návrat") }) });
    eDatum.SetMaxLength(19);
    const QDateTime before = LoadMatriculationData(who).Date;
    eDatum.SetText(before.toString("dd.MM.yyyy HH:mm"));
    // The key and the old date are copied into the handler, because it runs after the constructor
    // has returned.
    bOK.OnClick = [this, who, before](TComponent*) {
      if (!CheckDateEdit({ eDatum, "Datum a čas imatrikulace" },
                         { .Parts = DateParts::DateTime, .After = Future::Allowed }))
        return;
      const QDateTime entered = EnteredDate(eDatum);
      // The deadline is asked about only for a changed date, so an old one can be confirmed
      // without the question.
      if (entered != before && !AcceptsDeadline({ eDatum, "Imatrikulace" }, entered.date())) return;
      SaveMatriculationDate(who, entered);
      ModalResult = mrOk;
    };
  }
};

}  // namespace

bool EnterMatriculationDate(const Matriculated& who) { return TFDatumImatrikulace(who).ShowModal() == mrOk; }

static const Picture picture("FDatumImatrikulace", [](const QString&) { return new TFDatumImatrikulace({ 1 }); });
