/*
 * Plays a clerk by taking over the program's hooks for modal windows, messages, dialogs and
 * printers, so that a command runs to its end without a person. Run presses the command; the modal
 * windows that it opens come back through AtModal into Work while the command is still running,
 * and afterwards Run itself goes through those that are not modal. Work calls FillIn, which types
 * the entries and presses the main button, and this may open the next window inside. Beside all
 * this a timer calls Look, which leaves whatever only waits. The counts in seen_ start anew with
 * each command and end repetitions.
 */
#include "workshop/office_hand.h"

#include <QBuffer>
#include <QDir>
#include <QImage>
#include <QThread>

#include "domain/letters/print_page_state.h"
#include "domain/services/partner_wait.h"
#include "platform/desktop/open_file.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "platform/printing/printer.h"
#include "platform/sql/server/server_link.h"
#include "platform/ui/data_grid.h"
#include "platform/ui/string_grid.h"
#include "platform/ui/tree_view.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "tests/user_hand.h"
#include "workshop/partners/partner.h"

constexpr int kSameWindow = 4;  // so often she tries

// The hooks belong to the whole program, so the hand that was made last is the one that answers.
OfficeHand::OfficeHand(const QString& folder) : folder_(folder + '/') {
  QDir().mkpath(folder_);
  AtModal = [this](TForm& window) { Work(window); };
  AtMessage = [this](TForm& question, const QString& text) { Answer(question, text); };
  AtDialog = [this](CommonDialog& dialog) { return Choose(dialog); };
  AtPopup = [](TPopupMenu&) {};
  for (Printer* printer : { &LetterPrinter(), &TFPokrok::The().PSD() }) printer->SetFile(folder_ + "print.pdf");
  AskForPrinter = [](Printer&) { return true; };
  AskUser = [this](const QString& text) {
    Said << text;
    return true;
  };
  OpenOnDesktop = [](const QUrl&) { return true; };
  AtPartnerPause = [](int) { QThread::msleep(5); };  // the stand-ins answer at once
  QObject::connect(&eyes_, &QTimer::timeout, [this] { Look(); });
  ServerLink::AtRoundTrip = [this](const auto&) { idle_ = 0; };  // who waits for a server is not idle
  eyes_.start(20);
}

// The hook of the round trips writes idle_, so it is cleared before the object goes.
OfficeHand::~OfficeHand() {
  eyes_.stop();
  ServerLink::AtRoundTrip = nullptr;
}

// The pointer is looked up in Forms() before it is used, so a window that has been destroyed gives
// false and is not read.
bool OfficeHand::IsOpen(const TForm* window) const {
  return std::ranges::count(Forms(), window) > 0 && window->Visible();
}

// Batches wait for their start in a window that is not modal. Some windows show a page and wait in a loop of their own,
// and an import for the end of an edit that was refused: where the program does nothing for a while, she leaves it.
void OfficeHand::Look() {
  TForm* window = FindForm("FPokrok");
  if (window && window->Visible()) {
    auto& progress = static_cast<TFPokrok&>(*window);
    // BZmiz gets its turn only when BPracuj is not in view, and one look presses at most one
    // button.
    for (TButton* button : { &progress.BPracuj, &progress.BZmiz }) {
      if (IsInView(*button)) return button->Click();
    }
  }
  const std::clock_t now = std::clock();
  // clock() counts processor time, so more than 5 ms of it since the last look means that the
  // program was working and not waiting.
  if (now - std::exchange(worked_, now) > CLOCKS_PER_SEC / 200) idle_ = 0;
  // With a look every 20 ms, the thirtieth comes after about 0.6 s without work.
  if (++idle_ < 30 || Forms().empty()) return;
  idle_ = 0;
  auto* editor = dynamic_cast<MainWindow*>(main_);
  // An edit in the main window is cancelled first; the other windows wait for a later look.
  if (TButton* cancel = editor && editor->Editing() ? CancelButton(*main_) : nullptr) return cancel->Click();
  for (TForm* form : std::vector(Forms().rbegin(), Forms().rend())) {
    if (form == main_ || form->Parent || !form->Visible()) continue;
    if (TButton* cancel = CancelButton(*form)) cancel->Click();
    // The cancel button may have closed or destroyed the form, hence the question before it is
    // touched again. Only one window is left in a look.
    if (IsOpen(form)) form->Close();
    return;
  }
}

// The ending of the name decides: a .pdf becomes a document with the text, a .jpg a plain grey
// picture of 90 x 120, and anything else is the text itself.
static QByteArray BytesOf(const OfficeFile& file) {
  const QString name = file.Name;
  if (name.endsWith(".pdf")) return SamplePdf({ file.Text });
  if (!name.endsWith(".jpg")) return file.Text;
  QImage photograph(90, 120, QImage::Format_RGB32);
  photograph.fill(Qt::gray);
  QBuffer bytes;
  photograph.save(&bytes, "JPG");
  return bytes.data();
}

QStringList OfficeHand::MakeFiles() const {
  QDir().mkpath(Files());
  QStringList names;
  for (const OfficeFile& file : OfficeFiles()) {
    if (command_ != file.Command) continue;
    names << Files() + file.Name;
    SaveFile(names.last(), BytesOf(file));
  }
  return names;
}

bool OfficeHand::Choose(CommonDialog& dialog) {
  // The files are written before the kind of dialog is known, since a folder dialog passes on only
  // a path and the files must already lie there.
  const QStringList made = MakeFiles();
  if (auto* folder = dynamic_cast<FolderDialog*>(&dialog)) {
    folder->Folder = Files();
    return true;
  }
  if (auto* open = dynamic_cast<TOpenDialog*>(&dialog)) {
    open->Files = made;
    open->FileName = made.value(0);
    // A command without files in the table cancels the dialog.
    return !made.isEmpty();
  }
  auto* file = dynamic_cast<TSaveDialog*>(&dialog);
  if (!file) return false;
  // Only the last part of the proposed path is kept, so "lists/2026/a.csv" is saved as "a.csv" in
  // the clerk's own folder.
  const QString name = file->FileName.section('/', -1);
  file->FileName = folder_ + (name.isEmpty() ? "file" : name);
  return true;
}

void OfficeHand::Answer(TForm& question, const QString& text) {
  Said << text.simplified();
  if (const QString typed = Entries.value(question.Name);
      !typed.isEmpty() && question.FindComponent("RGVyber") &&
      dynamic_cast<TControl&>(*question.FindComponent("RGVyber")).Visible())
    Type(question, typed);
  // Supplies what is still open: the first option where none is chosen, and today's date in an
  // empty edit. What is already filled in stays.
  for (TComponent* component : question.Components) {
    auto* control = dynamic_cast<TControl*>(component);
    if (!control || !control->Visible()) continue;
    if (auto* options = dynamic_cast<TRadioGroup*>(control); options && options->ItemIndex() < 0) {
      options->SetItemIndex(0);
    } else if (auto* edit = dynamic_cast<TEdit*>(control); edit && edit->Text().isEmpty()) {
      edit->SetText(Clock().toString("d.M.yyyy"));
    }
  }
  // When the same text comes for the twenty-first time within one command, it counts as a loop and
  // is refused. An empty pattern would match every text, hence the test before contains().
  const bool again = ++seen_[text] > 20 || (!Doubts.pattern().isEmpty() && text.contains(Doubts));
  TButton* chosen = nullptr;
  // The first button with a result is kept until a better one comes: normally one whose caption
  // starts with "Ano", in a refusal the one that cancels. A message with a single OK button is
  // thus answered by that button in both cases.
  for (TComponent* component : question.Components) {
    auto* button = dynamic_cast<TButton*>(component);
    if (!button || !button->Visible() || !button->ModalResult) continue;
    const bool yes = button->Caption().remove('&').startsWith("Ano");
    if (!chosen || (again ? button->Cancel() : yes)) chosen = button;
  }
  if (chosen) chosen->Click();
  // Without a result the question would stay open.
  if (question.ModalResult == mrNone) question.ModalResult = mrCancel;
}

// ---- entries

static void Enter(TControl& control, const QString& text) {
  if (auto* box = dynamic_cast<TCheckBox*>(&control)) return box->SetChecked(text == "A");
  if (auto* button = dynamic_cast<TRadioButton*>(&control)) return button->SetChecked(text == "A");
  if (auto* list = dynamic_cast<TList*>(&control)) {
    bool isNumber = false;
    int index = text.toInt(&isNumber);
    const QStringList items = list->Items();
    if (!isNumber) {
      // Without a match the index equals items.size(), so an unknown text and a number that is too
      // large end in the same error below.
      index =
          int(std::ranges::find_if(items, [&](const QString& item) { return item.contains(text); }) - items.begin());
    }
    if (index >= items.size()) throw Error(control.Name + " has no item " + text);
    list->SetItemIndex(index);
    if (dynamic_cast<TRadioGroup*>(list)) return;
    Fire(list->OnChange, list);
    Fire(list->OnClick, list);
    return;
  }
  if (auto* tree = dynamic_cast<TTreeView*>(&control)) {
    TreeNode* node = tree->Find([&](TreeNode& one) { return one.Text().contains(text); });
    if (!node) throw Error(control.Name + " has no " + text);
    return tree->Select(node);
  }
  control.SetFocus();
  control.SetText(text);
  // The bound field is set before OnExit fires, so that the handler finds the new value in the
  // control and in the data alike.
  if (auto* bound = dynamic_cast<BoundControl*>(&control); bound && bound->BoundField()) bound->BoundField()->Set(text);
  if (auto* edit = dynamic_cast<TEdit*>(&control)) edit->SetModified(true);
  Fire(control.OnExit, &control);
}

// The name of a component goes before that of a column. "GZk.ZKVYSL" gives null when no form is
// called GZk, and Type then takes it for a cell of a grid.
static TComponent* Find(TForm& window, const QString& name) {
  if (name.contains('.')) {
    TForm* docked = FindForm(name.section('.', 0, 0));
    return docked ? Find(*docked, name.section('.', 1)) : nullptr;
  }
  if (TComponent* component = window.FindComponent(name)) return component;
  const auto showing = std::ranges::find_if(window.Components, [&](TComponent* component) {
    auto* bound = dynamic_cast<BoundControl*>(component);
    return bound && bound->BoundField() && bound->BoundField()->Name == name;
  });
  return showing == window.Components.end() ? nullptr : *showing;
}

// Writes into the current row, so the entry that chooses the row has to come first, as in "GZk=0;
// GZk.ZKVYSL=2".
static void EnterCell(DataGrid& grid, const QString& column, const QString& text) {
  GridColumn* cell = grid.FindColumn(column);
  if (!cell) throw Error(grid.Name + " has no column " + column);
  grid.SetFocus();
  grid.SetCurrentColumn(*cell);
  ::Press("F2");
  ::Type(text);
  grid.StoreTypedText();
}

void OfficeHand::Type(TForm& window, const QString& entries) {
  // A text cannot contain a semicolon, but it may contain further equals signs, since only the
  // first one ends the name.
  for (const QString& entry : entries.split(';', Qt::SkipEmptyParts)) {
    const QString name = entry.section('=', 0, 0).trimmed(),
                  text = entry.section('=', 1).trimmed().replace("{folder}/", folder_);
    TComponent* component = Find(window, QString(name).remove('!'));
    // If nothing has the full name, the part before the last dot is tried as a grid: "GZk" for
    // "GZk.ZKVYSL".
    auto* grid = dynamic_cast<DataGrid*>(component ? component : Find(window, name.section('.', 0, -2)));
    if (!component && !grid) throw Error(window.Name + " has no " + name);
    if (auto* tab = dynamic_cast<TTabSheet*>(component)) {
      tab->PageControl()->SelectPage(*tab);
    } else if (!component) {
      EnterCell(*grid, name.section('.', -1), text);
    } else if (grid && name.endsWith('!')) {
      Fire(grid->OnDblClick, grid);
    } else if (grid) {
      // In a grid of 3 rows "GHist=7" goes to 7 % 3 = 1. An empty grid is passed over, which also
      // avoids the division by zero.
      if (Dataset* rows = grid->Data(); rows && !rows->Empty()) rows->GoTo(text.toInt() % rows->Count());
    } else if (entry.contains('=')) {
      // The sign alone decides: "eDatum=" enters an empty text, while a name without it is
      // pressed. A control that is not in view is then passed over without an error.
      Enter(dynamic_cast<TControl&>(*component), text);
    } else if (const auto* control = dynamic_cast<TControl*>(component); !control || IsInView(*control)) {
      PressCommand(*component);
    }
    ProcessMessages();
    // A press may have closed the window, and the remaining entries have nowhere to go.
    if (!IsOpen(&window)) return;
  }
}

// ---- windows

// What can be typed into, as the entries name it; the main button has a star.
static QString Describe(const TForm& window) {
  QStringList parts;
  for (const TComponent* component : window.Components) {
    const auto* control = dynamic_cast<const TControl*>(component);
    if (!control || !IsInView(*control)) continue;
    if (const auto* button = dynamic_cast<const TButton*>(control)) {
      if (!button->Cancel()) parts << button->Name + (button->Default() ? "*" : "");
    } else if (const auto* box = dynamic_cast<const TCheckBox*>(control)) {
      parts << box->Name + (box->Checked() ? "=A" : "=N");
    } else if (const auto* list = dynamic_cast<const TList*>(control)) {
      parts << list->Name + '=' + QString::number(list->ItemIndex()) + " (" + list->Items().join('|').left(60) + ')';
    } else if (dynamic_cast<const TEdit*>(control) || dynamic_cast<const TMemo*>(control)) {
      parts << control->Name + '=' + control->Text().simplified().left(20);
    }
  }
  return '[' + window.Name + ": " + parts.join(' ').left(1500) + ']';
}

void OfficeHand::FillIn(TForm& window) {
  QStringList before, after;
  // This text is typed whole before the main button; only rows of the table are split at "->".
  if (Entries.contains(window.Name)) before << Entries[window.Name];
  for (const OfficeEntry& entry : OfficeEntries()) {
    if (Entries.contains(window.Name)) break;
    if (window.Name != entry.Window || (*entry.Command && command_ != entry.Command)) continue;
    const QString typed = entry.Typed;
    before << typed.section("->", 0, 0);
    after << typed.section("->", 1);
  }
  const auto step = [&](const std::function<void()>& work) {  // as if the program's own event loop had called it
    ProcessMessages();
    // Once an earlier step has closed the window or given it a result, the later ones are skipped.
    // A typed button that finishes the window is therefore not followed by the main button.
    if (!IsOpen(&window) || window.ModalResult != mrNone) return;
    Fire([&](TComponent*) { work(); }, &window);
  };
  step([&] { Type(window, before.join(';')); });
  step([&] {
    if (TButton* button = MainButton(window)) button->Click();
  });
  step([&] { Type(window, after.join(';')); });
  ProcessMessages();
}

void OfficeHand::Work(TForm& window) {
  Said << Describe(window);
  // From its fifth visit in one command a window is no longer filled in, only closed below, and
  // the same holds for a window inside five others that are being filled in. The count stands
  // first in the condition so that it rises in either case.
  if (++seen_[window.Name] <= kSameWindow && depth_ < 5) {
    ++depth_;
    FillIn(window);
    --depth_;
  }
  if (!IsOpen(&window) || window.ModalResult != mrNone) return;
  for (const TComponent* component : window.Components) {  // its report
    const auto* memo = dynamic_cast<const TMemo*>(component);
    if (memo && memo->ReadOnly() && IsInView(*memo)) Said << memo->Text().simplified();
  }
  // A window may refuse to close; it is then hidden so that the work can go on.
  if (!window.Close() && IsOpen(&window)) window.Hide();
  if (window.ModalResult == mrNone) window.ModalResult = mrCancel;
}

void OfficeHand::Run(TForm& main, TComponent& command) {
  main_ = &main;
  command_ = command.Name;
  seen_.clear();
  // FPokrok is left out because Look attends to it.
  const auto isNew = [&](const TForm* form) {
    return form != main_ && !form->Parent && form->Visible() && form->Name != "FPokrok";
  };
  Fire([&](TComponent*) { PressCommand(command); }, &command);
  ProcessMessages();
  auto* editor = dynamic_cast<MainWindow*>(main_);
  if (editor && editor->Editing()) {  // in the main window itself
    FillIn(main);
    // If filling in has not ended the edit, it is given up, so that the next command does not
    // start in the middle of it.
    if (TButton* cancel = CancelButton(main); cancel && editor->Editing()) cancel->Click();
  }
  // Working in one window may open or close others, so the search starts anew each time; ten
  // rounds are the limit.
  for (int round = 0; round < 10; ++round) {
    const auto open = std::ranges::find_if(Forms(), isNew);
    if (open == Forms().end()) break;
    TForm* window = *open;
    window->ModalResult = mrNone;  // one that stays has that of its last time
    Work(*window);
    // A window that still showed would be found again in the next round.
    if (IsOpen(window)) window->Hide();
  }
  if (!main.Visible()) main.Show();
}
