/*
 * Carries a bulk action over the persons in a list. The action asks MayRunOver first, gives
 * WalkDocumentList a step that takes the data of one person, and passes the returned end with its
 * own failures to ShowWalkReport. Persons are told apart by the key column, whose name starts with
 * the letter of the current agenda.
 */
#include "domain/documents/bulk/document_list_walk.h"

#include "common/program_kind.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "shell/list_walk.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

static QString KeyColumn() { return AgendaLetter() + QString("IDENT"); }

TMenuItem* ClickedDocumentItem(TComponent* sender) {
  const bool listed = DocumentActionList && DocumentActionList->Active() && !DocumentActionList->Empty();
  return listed ? dynamic_cast<TMenuItem*>(sender) : nullptr;
}

QString CurrentListKey(Dataset& list) { return list[KeyColumn()].Text(); }

QString PersonsWord() { return WorksOnApplications() ? "uchazečů" : "studentů"; }

// Rows are counted, not persons. With a limit of 100, a list of 100 goes on without a question and
// one of 101 asks.
bool MayRunOver(const Dataset& list, const QString& action, int limit) {
  return list.Count() <= limit ||
         AskYesNo(action + " je časově poměrně náročná akce a proto není doporučeno provádět ji pro více než " +
                      QString::number(limit) + " " + PersonsWord() + " najednou. Přejete si pokračovat",
                  true);
}

DocumentWalkEnd WalkDocumentList(Dataset& list, const DocumentWalk& walk,
                                 const std::function<void(const Addressee& person)>& step) {
  // Read before the walk moves the list, since the way back to this row needs it.
  const QString key = CurrentListKey(list);
  MainWindow* const host = HostMainWindow && HostMainWindow->List() == &list ? HostMainWindow : nullptr;
  if (host) host->ShowListTab();
  QSet<QString> seen;  // a list of appeals may hold an application twice
  TFPokrok::The().StartAtOnce(walk.Caption);
  // The key is marked just before the step runs, so a person whose step threw is not tried again
  // at a second row. Keys 5, 7, 5 lead to two steps.
  const WalkEnd end =
      WalkInProgressWindow(list,
                           { .Key = KeyColumn(),
                             .StopAtFault = false,
                             .InTransaction = false,
                             .Name = [](Dataset& row) { return CurrentListKey(row) + " - " + PersonNameOf(&row); },
                             .Before = [&](Dataset& row) { return !seen.contains(CurrentListKey(row)); } },
                           [&](Dataset& row) { step(ReadAddressee(*seen.insert(CurrentListKey(row)))); });
  Attempt([&] {
    if (walk.Reopens && host) return host->RefreshList(key);
    if (walk.Reopens) list.Refresh();
    list.Locate({ KeyColumn() }, { key });
    if (host) host->RefreshTabs();
  });
  return { end.Why != WalkEnd::Finished, end.Faults };
}

void ShowWalkReport(const WalkReport& report, const DocumentWalkEnd& end) {
  // When Nothing is set, the action's own failures are dropped, but the faults of the walk are
  // still shown.
  const QStringList failures = (report.Nothing.isEmpty() ? report.Failures : QStringList()) + end.Faults;
  const QString stopped = end.Stopped ? "Akce byla přerušena." : "";
  if (!failures.isEmpty()) {
    ShowMsg((stopped + "\r\n\r\n" + report.FailuresTitle + "\r\n\r\n" + failures.join("\r\n")).trimmed(),
            { .Alignment = Align::Left, .AsMemo = true });
  } else {
    ShowMsg(end.Stopped ? stopped : report.Nothing.isEmpty() ? report.Done : report.Nothing);
  }
}
