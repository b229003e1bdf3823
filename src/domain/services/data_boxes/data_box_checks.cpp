/*
 * Finds out whether people of the current list have a data box, either before a document is made
 * for them or on the user's command. CheckDataBoxesForDocument decides whether a check applies and
 * leaves the rest to RunDataBoxCheck, which either quietly names those with a box or sends the
 * rows through BoxCheck and shows its report. CheckDataBoxesBulk instead records requests in the
 * database and, for a single person, polls through WaitForDataBoxCheck until DescribeDataBoxState
 * finds a result. Both walks go through ForRows, which hands out copies of the rows. A result of
 * true from the document checks means that the document may be made.
 */
#include "domain/services/data_boxes/data_box_checks.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/partner_wait.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/service_gate.h"
#include "domain/services/records_service/soap_exchange.h"
#include "platform/data/memory_table.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"

namespace {

// The wait looks at 0, 10 and so on up to 170 seconds, which is 18 times, and once more at the
// end.
constexpr int kLongestWait = 180, kLookEvery = 10;  // seconds

// Columns are named by the agenda's letter and a common rest: with the letter "S", "IDENT" reads
// SIDENT. Callers pass the name without the letter.
QString Of(Dataset& row, const char* column) { return ColumnText(&row, AgendaLetter() + QString(column)); }

QString LineOf(Dataset& row, const QString& detail = {}) {
  return Of(row, "IDENT") + " - " + Of(row, "JMENO") + ' ' + Of(row, "PRIJMENI") +
         (detail.isEmpty() ? "" : " - " + detail) + "\r\n";
}

// Null when there is no main window, or its list is closed or empty, so callers need not test for
// an empty list again.
Dataset* FilledList() {
  Dataset* list = HostMainWindow ? HostMainWindow->List() : nullptr;
  return list && list->Active() && !list->Empty() ? list : nullptr;
}

// ForRows copies just these columns, and ReadAnew selects the same ones. A step that needs another
// column must have it added here. NeedsCheck reads DRUH, SKR and FAK, so it has to be given the
// list itself and not a copied row.
const char* const kPersonColumns[] = { "IDENT",    "OIDENT", "DS",     "JMENO", "STREDJMENO",
                                       "PRIJMENI", "RODC",   "DATNAR", "RMISTO" };

// The list may be hours old, and by a former name or day of birth the register finds somebody else, or nobody.
QueryRows ReadAnew(Dataset& listed) {
  // The list's own identifier is the key; it also picks the table when the agenda is applications.
  const QString letter = AgendaLetter(), ident = Of(listed, "IDENT");
  QStringList columns;
  for (const char* column : kPersonColumns) columns << letter + column;
  return Rows(QString("select %1 from %2 where %3IDENT = :ID")
                  .arg(columns.join(", "), WorksOnStudies() ? "STUD" : ApplicationTable(ident), letter),
              { { "ID", ident } });
}

// The list does not move for it, so a caller that is itself on a walk through the list keeps its place.
void ForRows(Dataset& list, bool allRows, const std::function<void(Dataset& row)>& step) {
  const MainWindowLock lock;
  // Puts the former pointer back on leaving by any path, also when a step throws.
  const auto restore = qScopeGuard([before = ScreenPointer()] { SetScreenPointer(before); });
  if (allRows) SetScreenPointer(Pointer::Wait);
  const QString letter = AgendaLetter();
  MemoryTable rows;
  std::vector<Field*> fields;
  for (const char* column : kPersonColumns) {
    rows.AddField(letter + column, DataType::Text);
    // The fields belong to the list, so their texts below are those of the row that RowScope has
    // set.
    fields.push_back(&list[letter + column]);
  }
  // For a single row the bounds enclose the current one: at row 4 the loop runs from 4 to below 5,
  // once.
  const int end = allRows ? list.Count() : list.Row() + 1;
  for (int row = allRows ? 0 : list.Row(); row < end; ++row) {
    const Dataset::RowScope scope(list, row);
    QVariantList values;
    for (const Field* field : fields) values << field->Text();
    rows.Append(values);
  }
  // The steps start after the copying is finished and get the memory table, so a step that takes
  // long or opens a window does not hold the list on a foreign row.
  for (rows.First(); !rows.Eof(); rows.Next()) step(rows);
}

// ---- before a document is made

bool NeedsCheck(Dataset& row) {
  const bool student = WorksOnStudies();
  const QString ident = student ? Of(row, "IDENT") : QString();
  // Financing "11" marks a visitor from a school abroad, see IsVisiting. At this faculty he needs
  // the check whatever IsSpisRequired would say of his study.
  if (RunningProgram == 'S' && SameCode(Settings().FacultyCodeG, Of(row, "FAK")) &&
      Value("select SFINANCE from STUDIUM where SIDENT = :ID", { { "ID", ident } }).toString() == "11") {
    return true;
  }
  return IsSpisRequired({ .StudyType = Of(row, "DRUH"), .StartYear = Of(row, "SKR").toInt(), .Ident = ident }) > 0;
}

// Without a set of addressees the question concerns everybody; an empty set concerns nobody.
bool Concerns(const DataBoxQuestion& question, Dataset& row) {
  return !question.Addressees || question.Addressees->contains(Of(row, "IDENT"));
}

// Who pays for his studies, or is in a short course, may keep no file. The others of the list do.
bool AnyNeedsCheck(Dataset& list, const DataBoxQuestion& question) {
  const auto needs = [&] { return Concerns(question, list) && NeedsCheck(list); };
  // The current row is tried first, as it needs no move in the list. One person in need is enough,
  // so the walk ends at the first one found.
  if (needs()) return true;
  for (int row = 0; question.AllRows && row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    if (needs()) return true;
  }
  return false;
}

QString PersonsWithBoxes(Dataset& list, const DataBoxQuestion& question) {
  // Links marked 'X' still wait for a manual verification. They are read once for the whole list
  // rather than by a query per person.
  QSet<QString> waiting;
  for (Dataset& link : Rows("select distinct OIDENT from DATSCHR2OSOBA where VERIFIKACE = 'X'"))
    waiting << link["OIDENT"].Text();
  QString lines;
  ForRows(list, question.AllRows, [&](Dataset& row) {
    if (!Concerns(question, row)) return;
    if (!Of(row, "DS").isEmpty() || waiting.contains(Of(row, "OIDENT"))) lines += LineOf(row);
  });
  return lines;
}

// Gathers the outcome of one run. Check is called for one person at a time and adds his line to at
// most one of the five texts, which Report joins. The run counts as completed while Open is empty,
// so a person without a box does not spoil it.
class BoxCheck {
 public:
  void Check(Dataset& listed);
  bool Completed() const { return Open.isEmpty(); }
  QSet<QString> Open = {};  // whose box could not be checked, or waits for its verification
  QString Report() const;

 private:
  void Verify(Dataset& row);
  void Search(Dataset& row);
  void Fail(Dataset& row, const QString& why);

  QString confirmed_, deactivated_, notFound_, notVerified_, waiting_;
};

// Besides the line in the report the person becomes open, and one such person makes Completed
// false.
void BoxCheck::Fail(Dataset& row, const QString& why) {
  Open << Of(row, "IDENT");
  notVerified_ += LineOf(row, why);
}

void BoxCheck::Verify(Dataset& row) {
  const QString box = Of(row, "DS");
  const VerifiedDataBox verified = VerifyDataBox(box, AgendaLetter(), Of(row, "IDENT"));
  if (verified) {
    // Saved before the line is added: if the database fails, Check reports the person as not
    // verified and he is not listed as confirmed as well.
    SaveDataBoxCheckRow(Of(row, "OIDENT"), DataBoxCheck::Confirmed);
    // The answer may name another box than the one on file. The old one is then listed as
    // deactivated, though the check itself was saved as confirmed.
    verified.Box == box ? confirmed_ += LineOf(row) : deactivated_ += LineOf(row, box);
  } else if (verified.Message.contains("0002")) {
    notFound_ += LineOf(row);
  } else {
    notVerified_ += LineOf(row, verified.Message);
  }
}

void BoxCheck::Search(Dataset& row) {
  const SpslAnswer answer =
      SendSpslRequest({ .Kind = SpslKind::FindDataBox,
                        .PersonName = PersonNameOf(&row),
                        .Params = { "FO", {}, Of(row, "JMENO"), Of(row, "PRIJMENI"), BirthDateInRegister(row) } });
  // Status "0002" is a valid answer, that no box was found, and not a failure. The person stays
  // out of Open and the document can still be made for him.
  if (!answer && answer.Status == "0002") {
    notFound_ += LineOf(row);
    return;
  }
  if (!answer)
    return Fail(row, DefaultIfEmpty(answer.ErrorText, "Nepodařilo se najít aktivní datovou schránku ve spisovce."));
  const std::optional<QString> letter = ParseFindDataBoxAnswer(row, answer);
  if (!letter) return Fail(row, "Nepodařilo se automaticky ověřit datovou schránku.");
  // A box was found but somebody must verify it by hand, so the person is open until then.
  if (*letter == "X") {
    Open << Of(row, "IDENT");
    waiting_ += LineOf(row);
  }
  // "X" ends here as well, having been noted above; a confirmation is saved for "A" alone.
  if (*letter != "A") return;
  SaveDataBoxCheckRow(Of(row, "OIDENT"), DataBoxCheck::Confirmed);
  confirmed_ += LineOf(row);
}

void BoxCheck::Check(Dataset& listed) {
  try {
    QueryRows now = ReadAnew(listed);
    // When the person is no longer in the table, the values copied from the list have to do.
    Dataset& row = now.Empty() ? listed : now;
    // A box on file is verified; without one the register is searched by name and date of birth.
    Of(row, "DS").isEmpty() ? Search(row) : Verify(row);
  } catch (const DbError& error) {
    // A database failure is booked to this one person, and the walk goes on with the next.
    Fail(listed, error.Text);
  }
}

QString BoxCheck::Report() const {
  // A group without people drops out together with its title.
  const auto part = [](const QString& title, const QString& lines) {
    return lines.isEmpty() ? QString() : title + "\r\n" + lines + "\r\n";
  };
  return (Completed() ? "Akce kontroly DS ukončena\r\n\r\n" : "Akce kontroly DS nebyla kompletně ukončena\r\n\r\n") +
         part("Pro následující studenty/uchazeče byly potvrzené datové schránky", confirmed_) +
         part("Pro následující studenty/uchazeče byly jejích datové schránky deaktivované", deactivated_) +
         part("Pro následující studenty/uchazeče nebyla nalezena datová schránka", notFound_) +
         part("Pro následující studenty/uchazeče nedošlo k ověření datové schránky", notVerified_) +
         part("Pro následující studenty/uchazeče je nutná verifikace datové schránky",
              waiting_.isEmpty()
                  ? QString()
                  : waiting_ + "(nabídka Hromadné, příkaz \"Hromadná verifikace datových schránek\")\r\n");
}

// ---- on the user's command

std::optional<QString> WaitForDataBoxCheck(const QString& person, const QDateTime& since) {
  TFPokrok& window = TFPokrok::The();
  // Remembers which buttons were visible, so that the guard shows those again and not ones that
  // were hidden before.
  std::vector<TButton*> hidden;
  for (TButton* button : { &window.BCancel, &window.BPracuj, &window.btnPDF, &window.BTiskarna, &window.BZmiz }) {
    if (button->Visible()) hidden.push_back(button);
    button->SetVisible(false);
  }
  const auto close = qScopeGuard([&] {
    window.FPokrokClose = true;
    window.Close();
    window.SetStayOnTop(false);
    for (TButton* button : hidden) button->SetVisible(true);
  });
  window.SetStayOnTop(true);
  window.StartAtOnce("Ověřování existence DS");
  window.FPokrokClose = false;
  for (int elapsed = 0; elapsed < kLongestWait; ++elapsed) {
    window.Step(QString("Čekejte probíhá ověřování existence DS...%1 s").arg(kLongestWait - elapsed));
    // True at 0 too, so a result that is already there ends the wait at once.
    if (elapsed % kLookEvery == 0) {
      if (const auto state = DescribeDataBoxState(person, since)) return state;
    }
    PauseForPartner(1000);
  }
  // Catches a result written after the look at 170 seconds; empty means that the time ran out.
  return DescribeDataBoxState(person, since);
}

}  // namespace

bool RunDataBoxCheck(const DataBoxQuestion& question, QString* text) {
  if (text) text->clear();
  Dataset* list = question.List ? question.List : FilledList();
  // With no list there is nobody to check, which passes in program 'U' and stops the document
  // elsewhere.
  if (!list) return RunningProgram == 'U';
  // Just "N" in the code list switches the check off; another value, or an empty one, leaves it
  // on.
  if (GetCodeListColumn("TPISEMNOSTI", question.DocumentType, "KONTROLOVATDS") == "N" ||
      !AnyNeedsCheck(*list, question))
    return true;
  // Asks nothing of the service and shows no window. It answers false when somebody has a box or
  // waits for verification, with the names in text.
  if (question.Quiet) {
    const QString persons = PersonsWithBoxes(*list, question);
    if (text && !persons.isEmpty()) *text = persons + "\r\n";
    return persons.isEmpty();
  }
  ShowMsg(
      "Dle nastavení v DB bude pro danou písemnost před generováním/importem provedena automatická kontrola existence datových schránek");
  BoxCheck check;
  ForRows(*list, question.AllRows, [&](Dataset& row) { check.Check(row); });
  ShowMsg(check.Report(), { .AsMemo = true });
  // Filled on this path alone. The earlier returns leave the caller's set as it was, so it should
  // come in empty.
  if (question.Unverified) *question.Unverified = check.Open;
  return check.Completed();
}

bool CheckDataBoxesForDocument(const DataBoxQuestion& question, QString* text) {
  if (text) text->clear();
  // The order matters: RunDataBoxCheck may show windows and send requests, so it comes last, once
  // the service is active and a document type is given.
  if (!IsSpslActive(CurrentFaculty, true) || question.DocumentType.isEmpty() || RunDataBoxCheck(question, text))
    return true;
  if (question.AllRows && question.Unverified && !question.Unverified->isEmpty()) {
    const Dataset* list = question.List ? question.List : FilledList();
    const int open = int(question.Unverified->size());
    // With 3 open out of 20 the user may go on for the other 17; with 20 out of 20 nobody is left
    // and the document is refused. After a yes the caller must leave out those in Unverified.
    if (list && open < list->Count()) {
      return AskYesNo(QString("Počet osob, jejichž datová schránka není ověřena: %1\r\nPísemnost se jim nevytvoří. "
                              "Chcete ji vytvořit ostatním")
                          .arg(open),
                      true);
    }
  }
  if (!question.Quiet) {
    ShowMsg(
        "Není možné provést import/generování tohoto souboru. Neproběhla korektně kontrola datových schránek. Akce bude přerušena.");
  }
  return false;
}

std::optional<QString> DescribeDataBoxState(const QString& person, const QDateTime& since) {
  // A person may have several links, and the first row decides: a valid box, then one awaiting
  // verification, an invalid one, a rejected one, and last a box without a known state. Among
  // equals the newest link wins. The left join keeps links whose box has no row in DATSCHR.
  QueryRows link = Rows(R"(
    select l.KOD, l.VERIFIKACE, d.STATE
      from DATSCHR2OSOBA l
      left join DATSCHR d on d.KOD = l.KOD
     where l.OIDENT = :PERSON and l.DVERIFIKACE >= :SINCE and l.VERIFIKACE in ('A', 'P', 'X', 'Z')
     order by case when l.VERIFIKACE = 'X' then 2
                   when l.VERIFIKACE = 'Z' then 4
                   when d.STATE = 1 then 1
                   when d.STATE is not null then 3
                   else 5 end,
              l.ID desc)",
                        { { "PERSON", person }, { "SINCE", since } });
  if (link.Empty()) return {};
  const QString box = link["KOD"].Text();
  if (link["VERIFIKACE"].Text() == "X") return "nalezena DS - je nutná její ruční verifikace";
  if (link["VERIFIKACE"].Text() == "Z") return box + " - zamítnutá DS";
  // An unknown state is not reported as invalid; the box is given as it is.
  return link["STATE"].IsNull() || link["STATE"].AsInt() == 1 ? box : box + " - neplatná DS";
}

void CheckDataBoxesBulk(bool allRows) {
  Dataset* list = FilledList();
  // The question is put for a single person; a run over the whole list starts without it.
  if (!list || (!allRows && !AskYesNo("Skutečně si přejete provést kontrolu exitence datové schránky?"))) return;
  QString requested, found, notVerified, waiting;
  ForRows(*list, allRows, [&](Dataset& row) {
    const QString person = Of(row, "OIDENT");
    // Taken from the database and before the request is saved, because it is compared with
    // DVERIFIKACE: a workstation clock running ahead would hide a fresh result.
    const QDateTime start = allRows ? QDateTime() : Value("select CURRENT_DATE from DUAL").toDateTime();
    try {
      SaveDataBoxCheckRow(person, allRows ? DataBoxCheck::RequestedToday : DataBoxCheck::RequestedNow);
    } catch (const Error&) {
      // One failed request is noted and the walk continues with the next person.
      notVerified += LineOf(row, "Nepodařilo se zaznamenat požadavek pro zjištění datové schránky");
      return;
    }
    // For the whole list the requests are merely recorded, since waiting could take three minutes
    // a person.
    if (allRows) {
      requested += LineOf(row, "Žádost zaznamenaná");
    } else if (const auto state = WaitForDataBoxCheck(person, start)) {
      found += LineOf(row, *state);
    } else {
      // Nothing here withdraws the request after the time limit, so the closing message tells the
      // user to look at the personal data later.
      waiting += LineOf(row, "vypršel časový limit");
    }
  });
  const auto part = [](const QString& title, const QString& lines) {
    return lines.isEmpty() ? QString() : "\r\n" + title + "\r\n" + lines;
  };
  ShowMsg(
      "Akce ukončena\r\n" +
          part("Pro následující studenty/uchazeče došlo k podání žádosti o kontrolu existence datové schránky:",
               requested) +
          part("Byly nalezeny tyto datové schránky:", found) +
          part("Pro následující studenty/uchazeče nedošlo k ověření datových schránek:", notVerified) +
          part(
              "Pro následující studenty/uchazeče nedošlo k ověření DS, vyčkejte a zkontrolujte exitenci DS v osobních údajích:",
              waiting),
      { .AsMemo = true });
}
