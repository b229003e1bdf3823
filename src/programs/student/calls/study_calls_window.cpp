/*
 * Lists the calls of one study and runs the commands on them: issue, correct, cancel or restore,
 * print, mail and deliver. A button's command that changes something runs inside a wrapper made in
 * Connect, which afterwards reads the list again, and moving to another row sets the buttons anew.
 * New and corrected calls both pass through Enter, which shows the dialog, remembers the entries
 * by faculty and stores. RunCallCommand drives the same methods from the main window; there the
 * row may belong to the documents window, and a new call is recognised by its higher key.
 */
#include "programs/student/calls/study_calls_window.h"

#include "common/private_folder.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/beside_list.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/dispatch/dispatch_one_document.h"
#include "domain/documents/import/document_import_dialog.h"
#include "domain/documents/mail/email_form.h"
#include "domain/documents/window/document_cancellation.h"
#include "domain/documents/window/documents_window.h"
#include "domain/letters/calls/study_call_cancellation.h"
#include "domain/letters/calls/study_calls_run.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/calls/call_issuing.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static bool MayChangeCalls() { return FStudent && FStudent->MayWrite("SSTAV") && !FStudent->Editing(); }

// Decides both whether the button is enabled and whether CorrectCall goes ahead, because
// CorrectCall also gets rows of the documents window, which that button knows nothing about.
static bool MayBeCorrected(Dataset& call) {
  return call["ULOZISTEID"].IsNull() && call["DATUMODESLANI"].IsNull() && call["SVSTAV"].Text().toUpper() != "S";
}

static void RunCalls(CallsRun run) {
  run.Year = StudyFacultyParams.pmAktSkr;
  // A run that reports false leaves the main window's study and list as they are.
  if (!GenerateEnrolmentCalls(run)) return;
  FStudent->QStud1.Close();
  FStudent->RefreshList();
}

TFStud2Vyzva::TFStud2Vyzva() : TVanteroForm("FStud2Vyzva", "Výzvy") {
  // Found once for the life of the window. One permitted kind is enough to enable "Nová".
  mayIssue_ = std::ranges::any_of(CallKinds(), [](const QString& kind) { return IsMultiKodAllowed('S', kind); });
  Arrange();
  AddColumns();
  Connect();
  dsVyzva.OnDataChange = [this](Field*) { RefreshTlacitek(); };
  // No query is open yet, so this first pass finds every column empty and disables the buttons
  // that need a row.
  RefreshTlacitek();
}

void TFStud2Vyzva::Arrange() {
  btnDorucit.SetHint("Zažádá o doručení PDF");
  btnViewDorucenky.SetHint("Umožní zobrazit PDF");
  btnViewStorno.SetHint("Umožní zobrazit PDF storno dokumentu");
  btnStornoEI.SetHint("Umožní exportovat a importovat PDF storno dokumentu");
  btnStornoEI.SetSymbol(Symbol::Down);
  btnStornoEI.SetWidth(24);
  Body({ Fill(dbgrdVyzva),
         Flow({ btnNova("&Nová"), btnStorno("&Storno"), btnTisk("&Tisk"), btnEmail("&E-mail"), btnUpdate("&Opravit"),
                btnSavePDF("Prohlédnout &PDF"), btnDorucit("Do&ručení"), btnViewDorucenky("Zobrazit doručenku"),
                btnViewStorno("Zobrazit storno"), btnStornoEI }),
         CallPages(dsVyzva) },
       1100, 420);
  btnEmail.SetVisible(false);  // only its key reaches it
}

void TFStud2Vyzva::AddColumns() {
  using enum Align;
  const struct {
    const char *Field, *Title;
    int Width = 105;
    Align Alignment = Center;
  } columns[] = {
    { "SVID", "ID výzvy", 47 },
    { "SVKOD", "Typ výzvy", 58, Right },
    { "SVCJ", "Jedn. číslo", 57, Right },
    { "SVDUVOD", "Důvod", 166, Left },
    { "SVADUVOD", "Důvod angl.", 166, Left },
    { "SVDNYVYJADRENI", "Dny k vyj.", 51 },
    { "SVSTAV", "Stav", 25 },
    { "PDFDOCY", "PDF", 22 },
    { "PJ", "Založil \\ Upravil", 123, Right },
    { "SVDT", "Založeno \\ Upraveno" },
    { "DATUMODESLANI", "Odesláno" },
    { "MAILID", "E", 18 },
    { "DATUMDORUCENI", "Doručeno" },
    { "DATUMPRECTENI", "Přečteno" },
    { "STORNOODESLANO", "Storno odesláno" },
    { "STORNODORUCENO", "Storno doručeno" },
    { "STORNOPRECTENO", "Storno přečteno" },
  };
  QVyzva.ReadOnly = true;
  dbgrdVyzva.SetDataSource(&dsVyzva);
  dbgrdVyzva.SetRowSelect(true);
  // The row key is PISID, not SVID, as one call can have several rows here; the query sorts them
  // by both.
  dbgrdVyzva.KeyColumns = { "PISID" };
  for (const auto& [field, title, width, alignment] : columns) {
    GridColumn& column = dbgrdVyzva.AddColumn(field, title, width, alignment);
    if (alignment == Left) column.SetWidth(width);  // a reason may be a page long
  }
  dbgrdVyzva.OnCellStyle = [](Field& field, CellStyle& style) {
    if (field.Name == "MAILID" || field.Name == "PDFDOCY") style.Text = field.IsNull() ? "" : "✓";
  };
}

void TFStud2Vyzva::Connect() {
  // The list is read again after a failure as well. `call` is then still empty, so the list stays
  // on the call it showed. The command is captured by value because the handler outlives this
  // method.
  const auto changing = [this](const std::function<QString()>& command) -> Event {
    return [this, command](TComponent*) {
      QString call;
      Attempt([&] { call = command(); });
      MyRefreshQuery(call);
    };
  };
  // For commands that yield no key: the empty string keeps the list on its current call.
  const auto onRow = [&](const std::function<void()>& command) {
    return changing([command] { return command(), QString(); });
  };
  // The column is read at the click, not now, so the file belongs to the row that is current then.
  // Viewing changes nothing, hence no refresh.
  const auto view = [this](const char* row, DeliveryPart part) -> Event {
    return [this, row, part](TComponent*) { SaveDeliveryFile(DeliveryFileMode::View, { Column(row).toInt(), part }); };
  };
  btnNova.OnClick = changing([this] { return NewCall(); });
  btnUpdate.OnClick = changing([this] { return CorrectCall(QVyzva); });
  btnStorno.OnClick = onRow([this] { CancelCall(QVyzva); });
  btnTisk.OnClick = onRow([this] { RunCalls({ .Call = &QVyzva }); });
  btnEmail.OnClick = onRow([this] { SendByEmail(); });
  btnDorucit.OnClick = onRow([this] { Dispatch(); });
  btnSavePDF.OnClick = view("ID", DeliveryPart::Document);
  btnViewDorucenky.OnClick = view("ID", DeliveryPart::Receipt);
  btnViewStorno.OnClick = view("SVIDDORUCSTORNO", DeliveryPart::Cancellation);
  pmStorno.Add("mniExportovatstorno1", "Exportovat storno PDF", [this](TComponent*) {
    DocumentPerson student(study_);
    ExportCancellationNotice(student, QVyzva);
  });
  pmStorno.Add("mniImportovatstornoPDF1", "Importovat storno PDF",
               onRow([this] { ShowDocumentImport({ .Mode = ImportMode::Cancellation, .Ident = study_ }); }));
  btnStornoEI.OnClick = [this](TComponent*) {
    // Asked each time the menu opens, since the answer depends on the current row.
    const bool waiting = IsNoticeWaiting(QVyzva);
    for (TMenuItem* item : pmStorno.Items()) item->SetEnabled(waiting);
    TFPisemnosti::PopupUnder(pmStorno, btnViewStorno);
  };
}

// A closed or empty query gives an empty string instead of a failed read. RefreshTlacitek takes
// that as "not there", and a key converted from it becomes 0.
QString TFStud2Vyzva::Column(const char* name) {
  return QVyzva.Active() && !QVyzva.Empty() ? QVyzva[name].Text() : QString();
}

void TFStud2Vyzva::ShowStudy(const QString& study) {
  study_ = study;
  MyRefreshQuery();
}

void TFStud2Vyzva::MyRefreshQuery(const QString& callId) {
  // Must come before Close, because Column reads the row that closing takes away.
  const QString shown = DefaultIfEmpty(callId, Column("SVID"));
  const Dataset::Hold hold(QVyzva);
  QVyzva.Close();
  // In Oracle, joining a null to a text gives the text, so PDFDOCY is null only when both of its
  // parts are. The prefix test takes in longer kinds such as VYZVYP and VYZVYZ. Without a study,
  // -1 is bound, so the statement still has a valid number.
  QVyzva.SetSql(R"(
      select PISID, ID, SIDENT, SVID, KOD SVKOD, KOD TYPSOUBORU, SVCJ, CJ, SVDUVOD, SVADUVOD, SVDNYVYJADRENI, SVSTAV,
             SVOPATRENI, SVDZAPISU, SVDZAPISUDO, SVHODINYOD, SVHODINYDO, SVZAPISMISTO, SVZAPISMISTOEN, SVTEXT, SVPOZNAMKA,
             DOCYID || ULOZISTEID PDFDOCY, ULOZISTEID, PJ, KDY SVDT, DATUMODESLANI, MAILID, DATUMDORUCENI, DATUMPRECTENI,
             DORUCENKYID, SVIDDORUCSTORNO, STORNOODESLANO, STORNODORUCENO, STORNOPRECTENO
        from PISEMNOSTI
       where SIDENT = :STUDY and substr(KOD, 1, 5) = 'VYZVY'
       order by SVID, PISID)",
                { { "STUDY", study_.isEmpty() ? -1 : study_.toInt() } });
  if (ExecQuery(QVyzva, { .Caption = "Výzvy nelze otevřít" }) && !shown.isEmpty()) QVyzva.Locate({ "SVID" }, { shown });
}

void TFStud2Vyzva::RefreshTlacitek() {
  const auto has = [this](const char* column) { return !Column(column).isEmpty(); };
  const bool right = MayChangeCalls(), row = has("SVID"), sent = has("DATUMODESLANI");
  const bool cancelled = Column("SVSTAV").toUpper() == "S";
  // The cancellation has a document of its own, the call itself has left, and the notice of
  // cancellation has not.
  const bool noticeWaits = has("SVIDDORUCSTORNO") && sent && !has("STORNOODESLANO");
  btnNova.SetEnabled(right && mayIssue_ && !study_.isEmpty());
  btnStorno.SetEnabled(right && row);
  btnStorno.SetText(cancelled ? "Obnovit" : "&Storno");
  // PressByKey reads this flag: the same button answers to Z while it restores and to S while it
  // cancels.
  btnStorno.Tag = cancelled;
  btnTisk.SetEnabled(row && !sent && !cancelled);
  btnEmail.SetEnabled(row && has("PDFDOCY") && !cancelled);
  btnSavePDF.SetEnabled(has("PDFDOCY"));
  btnViewDorucenky.SetEnabled(row && has("DORUCENKYID"));
  SetEnabled({ btnViewStorno, btnStornoEI }, row && has("SVIDDORUCSTORNO"));
  btnUpdate.SetEnabled(right && row && MayBeCorrected(QVyzva));
  // A waiting notice can be delivered although the call is cancelled, and this is the one way for
  // a cancelled row. Otherwise the call needs a PDF and an empty ULOZISTEID. So a sent and then
  // cancelled call with a waiting notice has "Tisk" and "Opravit" disabled but "Doručení" enabled.
  btnDorucit.SetEnabled(right && row && (noticeWaits || (!cancelled && !has("ULOZISTEID") && has("PDFDOCY"))));
  ShowCallOf(QVyzva);
}

void TFStud2Vyzva::PressByKey(KeyStroke& key) {
  const std::map<int, TButton*> buttons = { { 'E', &btnEmail },
                                            { 'N', &btnNova },
                                            { 'P', &btnSavePDF },
                                            { btnStorno.Tag ? 'Z' : 'S', &btnStorno },
                                            { 'T', &btnTisk } };
  const auto found = buttons.find(key.Code);
  if (found == buttons.end()) return;
  // The key is used up even if its button is disabled, so a known letter does not go on to another
  // handler.
  key.Code = 0;
  if (found->second->Enabled()) found->second->Click();
}

// A faculty met for the first time gets an empty entry. References into a std::map survive later
// insertions, so callers may hold on to the result. It depends on `study_`, which ShowStudy must
// have set.
TFStud2Vyzva::Entered& TFStud2Vyzva::LastEntered() { return entered_[FacultyOfRecord(study_)]; }

QString TFStud2Vyzva::NewCall() {
  if (!mayIssue_) throw Error("Žádný typ výzvy nelze zakládat opakovaně.");
  const Entered& last = LastEntered();
  // A copy, because the key and the reference number must come from this study and not from the
  // one entered last.
  StudentCall call = last.Call;
  call.StudyKey = study_;
  call.ReferenceNumber = Value("select SSTCISLO from STUDIUM where SIDENT = :ID", { { "ID", study_ } }).toString();
  call.Measure = DefaultIfEmpty(last.Call.Measure, QString::number(StudyFacultyParams.pmAktSkr));
  return Enter({ .Call = call, .Numbers = last.Numbers });
}

QString TFStud2Vyzva::CorrectCall(Dataset& call) {
  if (!MayBeCorrected(call)) throw Error("Odeslanou nebo stornovanou výzvu nelze opravit.");
  // The values come from the stored record, not from what was entered last.
  return Enter({ .Id = call["SVID"].Text(), .Call = ReadStudentCall(call["SVID"].Text()) });
}

// The values are remembered first, so that what could not be stored is offered again.
QString TFStud2Vyzva::Enter(CallDetail detail) {
  // A dialog that was not confirmed leaves both the records and the remembered values untouched.
  if (!ShowCallDetail(detail)) return {};
  auto& [last, numbers] = LastEntered();
  const StudentCall& call = detail.Call;
  // Reasons and days are taken over from kind VYZVY only; other kinds keep those remembered
  // before.
  const StudentCall& reasons = call.Kind == "VYZVY" ? call : last;
  if (offered_.Take(call.Kind, !detail.Id.isEmpty(), detail.Bulk)) {
    // The right side is built in full before it is assigned, so it may read the old `last`, also
    // through `reasons`. Fields not named here fall back to their defaults. After a VYZVYZ call
    // the new measure is remembered, while the reason, the days and the text stay.
    last = { .Reason = reasons.Reason,
             .ReasonEn = reasons.ReasonEn,
             .Days = reasons.Days,
             .EnrolmentDate = call.EnrolmentDate,
             .ClosingDate = call.ClosingDate,
             .HoursFrom = call.HoursFrom,
             .HoursTo = call.HoursTo,
             .Text = call.Kind == "VYZVYP" ? call.Text : last.Text,  // the kind of decision
             .Note = call.Note,
             .Measure = call.Kind == "VYZVYZ" ? call.Measure : last.Measure,
             .Place = call.Place,
             .PlaceEn = call.PlaceEn };
  }
  if (detail.Generate) numbers = detail.Numbers;
  if (!detail.Bulk) return StoreCall(detail);
  FStudent->ShowListTab();
  ProcessCallsInBulk(detail, FStudent->QStudVyber);
  // A list yields many calls, so there is no single key to stand on.
  return {};
}

void TFStud2Vyzva::CancelCall(Dataset& call) {
  // Record and sending date are read before the cancellation, which may change both.
  const StudentCall before = ReadStudentCall(call["SVID"].Text());
  const bool sent = !call["DATUMODESLANI"].IsNull();
  // Only an unsent VYZVY call passes on its reasons: they are offered in the next new call, so a
  // call cancelled because of a mistake need not be typed again.
  if (!CancelOrRestoreCalls({ call, lastNoticeReason_, &call != &QVyzva }) || sent || before.Kind != "VYZVY") return;
  StudentCall& last = LastEntered().Call;
  last.Reason = before.Reason;
  last.ReasonEn = before.ReasonEn;
  last.Days = before.Days;
}

void TFStud2Vyzva::SendByEmail() {
  const int call = Column("SVID").toInt();
  const WorkFile file(Column("SVID") + "_VYZVA_" + FormatNow("yyyyMMdd_HHmmssz") + ".PDF");
  try {
    const QByteArray pdf = ReadDeliveryPdf({ Column("ID").toInt() });
    if (pdf.isEmpty()) throw Error("Výzva nemá uložené PDF.");
    SaveFile(file.Path, pdf);
  } catch (const Error& error) {
    // The missing PDF reported above is caught here too, so the user gets one message with the
    // file name and the cause.
    throw Error("Soubor pro odeslání " + Quoted(file.Path.section('/', -1)) + " se nepodařilo vytvořit\r\n" +
                error.Text);
  }
  // Without a confirmed result nothing is recorded. A first mail on 3 May stores 3 May as sent and
  // 4 May as delivered; another on 10 May keeps both days but sets SVSTAV and SVDT again.
  if (!ShowEmailForm({ .Ident = study_,
                       .Subject = "Řízení o ukončení studia",
                       .AttachmentFile = file.Path,
                       .ResultWanted = true }))
    return;
  // The day on which a call first left is evidence, and stays.
  Change(R"(
      update STUD2VYZVA
         set SVDODESLANI = nvl(SVDODESLANI, :DEN), SVDDORUCENI = nvl(SVDDORUCENI, :ZITRA), SVSTAV = 'O', SVDT = sysdate
       where SVID = :ID)",
         { { "DEN", Clock().date() }, { "ZITRA", Clock().date().addDays(1) }, { "ID", call } },
         "chyba update STUD2VYZVA");
}

void TFStud2Vyzva::Dispatch() {
  const QString what = Column("SVIDDORUCSTORNO").isEmpty() ? "" : "storno ";
  // The question is put here because its wording depends on the row; `.Ask = false` keeps
  // DispatchDocument from putting its own.
  if (AskYesNo("Skutečně si přejete podat žádost o doručení " + what + "dokumentu", true))
    DispatchDocument({ .Row = QVyzva, .Ask = false });
}

// ---- in the main window

static TFStud2Vyzva& DockedCalls() {
  // The window is made on first need and then kept by the main window. ShowStudy runs on each
  // call, so the commands that follow work on the current study even if the tab was never opened.
  TFStudent& f = *FStudent;
  if (!f.FStud2Vyzva) {
    f.FStud2Vyzva = std::make_shared<TFStud2Vyzva>();
    KeepCommandsOnList(*f.FStud2Vyzva);
    f.FStud2Vyzva->DockInto(f.tsVyzva);
    f.FStud2Vyzva->Show();
  }
  f.FStud2Vyzva->ShowStudy(f.CurrentKey());
  return *f.FStud2Vyzva;
}

static void Run(CallCommand command, const QString& kind, Dataset* document) {
  using enum CallCommand;
  TFStud2Vyzva& window = DockedCalls();
  // With the calls tab in front its own row counts, otherwise the one handed in, which may be
  // null. The next check therefore stops every command except New, which needs no row.
  Dataset* call = FStudent->SNotes.ActivePage() == &FStudent->tsVyzva ? &window.QVyzva : document;
  if (command != New && (!call || !call->Active() || call->Empty() || (*call)["SVID"].IsNull()))
    throw Error("Nepodařilo se vyvolat formulář pro editaci výzvy (neznáme ID výzvy).");
  // The menu does not pass through this window's buttons, so their enabled state does not protect
  // this path.
  if ((command == New || command == Correct) && !MayChangeCalls())
    throw Error("Výzvy může zakládat a opravovat jen ten, kdo smí měnit stav studia.");
  // Its letter would wait for ever.
  if (command == Correct && (*call)["SVSTAV"].Text().toUpper() == "S")
    throw Error("Odeslanou nebo stornovanou výzvu nelze opravit.");
  if (command == Cancel)
    window.CancelCall(*call);
  else if (command == Print || AtUniversity())
    RunCalls({ .Code = kind, .Call = command == New ? nullptr : call });
  else
    command == New ? window.NewCall() : window.CorrectCall(*call);
}

void RunCallCommand(CallCommand command, const QString& kind) {
  TFStudent& f = *FStudent;
  if (f.CurrentKey().isEmpty() || f.Editing()) {
    ShowMsg(f.Editing() ? "Nejprve dokončete opravu studia." : "Není komu vystavit výzvu.");
    return;
  }
  // Asked anew each time, because a command can switch tabs: a bulk run brings the list to the
  // front.
  const auto documents = [&f] { return f.SNotes.ActivePage() == &f.tsPisemnosti ? f.FPisemnosti.get() : nullptr; };
  const auto newest = [&f] {
    return Value("select max(SVID) from STUD2VYZVA where SVSIDENT = :ID", { { "ID", f.CurrentKey() } }).toInt();
  };
  const int before = newest();
  int call = documents() ? documents()->Column("SVID").toInt() : 0;
  try {
    Run(command, kind, documents() ? &documents()->qDorucovani : nullptr);
  } catch (const Error& error) {
    // The message does not end the method; the lists are still read again below.
    ShowMsg(error.Text);
  }
  // The commands' own results are dropped in Run, so the highest key tells what happened: 120
  // before and 121 after means that 121 is shown. If it did not grow, the documents row stays, or
  // with 0 the call already shown.
  if (const int made = newest(); made > before) call = made;
  if (f.FStud2Vyzva) f.FStud2Vyzva->MyRefreshQuery(call ? QString::number(call) : QString());
  if (!documents()) return;
  documents()->MyRefreshQuery();
  documents()->RefreshData(call);
}

// The calls are read only while they are seen.
static const StudyFollower follower([](StudyEvent) {
  if (FStudent->SNotes.ActivePage() == &FStudent->tsVyzva) DockedCalls();
});

// The key of the picture is that of a study.
static const Picture picture("FStud2Vyzva", [](const QString& key) {
  const auto window = new TFStud2Vyzva;
  // Without a key, the lowest study number that has a call is taken.
  window->ShowStudy(key.isEmpty() ? Value("select min(SVSIDENT) from STUD2VYZVA").toString() : key);
  return window;
});
