// Runs every enabled menu item, tool and button of the main windows once, with its tab in front, and closes what opens.
// Then it does the same during an edit, which must survive. Hidden ones, too, must have their work.
//   commands [WINDOW...]
#include <QTimer>

#include "platform/data/session.h"
#include "platform/ui/pictures.h"
#include "platform/ui/widget_support.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "workshop/demo_session.h"
#include "workshop/tools.h"
#include "workshop/window_commands.h"

namespace {
// Presses the commands of one main window in turn and reports to the session what goes wrong.
// Browse must come before Edit: it finds the command that opens the current record for editing,
// and without it Edit does nothing. Both go through EachCommand, which hands each command that
// outlives its own press to a callback; the callback brings the window back to the record and the
// state that the next command expects. CheckConnected presses nothing and only looks for commands
// without work.
class CommandWalk {
 public:
  CommandWalk(DemoSession& session, TForm& form)
      : session_(session), form_(form), main_(dynamic_cast<MainWindow&>(form)) {}
  void Browse();
  void Edit();
  void CheckConnected();

 private:
  void EachCommand(const QString& mode, const std::function<void(TComponent& command)>& after);
  void Run(TComponent& command);
  bool BeginEdit();
  void LeaveEdit();
  DemoSession& session_;
  TForm& form_;
  MainWindow& main_;
  TComponent* edit_ = nullptr;  // the command that edits the current record
  // The memo that BeginEdit filled with kTyped; Edit compares its text after each command.
  TControl* typed_ = nullptr;
};
}  // namespace

static const QString kTyped = "Rozepsáno";

void CommandWalk::Run(TComponent& command) {
  session_.Said.clear();
  PressCommand(command);
  ProcessMessages();
  session_.CloseAllBut(&form_);
  ProcessMessages();
  if (!form_.Visible()) form_.Show();  // it was the button that ends the program
  // Rolled back once it is reported, or the next command would work inside it and be blamed as
  // well.
  if (MainSession().InTransaction()) {
    session_.Fault(command.Name + " leaves a transaction open. Use DbTransaction.");
    MainSession().Rollback();
  }
}

void CommandWalk::EachCommand(const QString& mode, const std::function<void(TComponent& command)>& after) {
  // The components are gone through again for each page; this keeps a command from running twice.
  QSet<const TComponent*> done;
  session_.EachPage(form_, [&](TTabSheet* page) {
    for (size_t at = 0; at < form_.Components.size(); ++at) {  // a command may add and remove menu items
      TComponent& command = *form_.Components[at];
      if (done.contains(&command) || !IsCommand(command)) continue;
      done << &command;
      session_.Doing(form_.Name + ", " + command.Name + mode);
      // A command may delete itself while it runs. The weak pointer tells this without touching
      // the object, and then the callback is left out.
      const std::weak_ptr<const void> life = command.Life();
      Run(command);
      if (!life.expired()) after(command);
      // The command may have turned to another tab; the next ones need this page in front again.
      if (page && page->TabVisible()) page->PageControl()->SelectPage(*page);
    }
  });
  std::fprintf(stderr, "%s: %d commands ran%s.\n", qPrintable(form_.Name), int(done.size()), qPrintable(mode));
}

void CommandWalk::LeaveEdit() {
  if (TButton* cancel = CancelButton(form_); cancel && main_.Editing()) Run(*cancel);
  // The commands that follow would run in the wrong state, so the walk ends here.
  if (main_.Editing()) throw Error("\"Návrat\" does not leave the edit.");
}

void CommandWalk::Browse() {
  const QString key = main_.CurrentKey();
  EachCommand({}, [&](TComponent& command) {
    // Adding a record leads to an edit, too, but in the state Insert. Edit needs a command that
    // opens an existing record.
    if (!edit_ && main_.Editing() && main_.Detail()->State() != DatasetState::Insert) edit_ = &command;
    LeaveEdit();
    if (main_.CurrentKey() != key) main_.LocateRecord(key);
  });
}

// Types into the first memo that can be written to. Without one the result is false, and typed_ is
// not set.
bool CommandWalk::BeginEdit() {
  main_.ShowListTab();
  Run(*edit_);
  for (TComponent* component : form_.Components) {
    auto* memo = dynamic_cast<TDBMemo*>(component);
    if (!memo || memo->ReadOnly() || !memo->FieldEditable()) continue;
    memo->BringIntoView();
    memo->SetFocus();
    memo->SetText(kTyped);
    typed_ = memo;
    return true;
  }
  return false;
}

void CommandWalk::Edit() {
  session_.Doing(form_.Name);
  if (!edit_) return;  // the window edits no record itself
  if (!BeginEdit())
    return session_.Fault("the edit has no memo to type into. Let BeginEdit in this tool choose a field.");
  const QString key = main_.CurrentKey();
  EachCommand(" during an edit", [&](TComponent& command) {
    const QString mend = " Disable it during an edit.";
    if (main_.CurrentKey() != key) session_.Fault(command.Name + " moves the list off the edited record." + mend);
    // With edit, text and record as before, the next command can follow at once. Otherwise the
    // edit is begun anew, so that the next command is not blamed for the damage of this one.
    if (main_.Editing() && typed_->Text() == kTyped && main_.CurrentKey() == key) return;
    if (!main_.Editing() || typed_->Text() != kTyped) session_.Fault(command.Name + " loses what was typed." + mend);
    LeaveEdit();
    main_.LocateRecord(key);
    BeginEdit();
  });
  session_.Doing(form_.Name);
  // Leaving an edit with typed text may raise a question. It is answered with OK, and then the
  // handler from before returns.
  const auto others = std::exchange(AtMessage, [](TForm& question, const QString&) { question.ModalResult = mrOk; });
  LeaveEdit();
  AtMessage = others;
}

static bool HasWork(const TComponent* component) {
  if (const auto* item = dynamic_cast<const TMenuItem*>(component))
    return item->OnClick || !item->Items().empty() || item->Caption() == "-";
  const auto* control = dynamic_cast<const TControl*>(component);
  const auto* button = dynamic_cast<const TButton*>(component);
  if (!button && !dynamic_cast<const TSpeedButton*>(component)) return true;
  // A button with a ModalResult closes its dialog without any handler.
  return control->OnClick || control->OnMouseDown || (button && button->ModalResult);
}

void CommandWalk::CheckConnected() {
  for (TComponent* component : form_.Components) {
    if (!HasWork(component)) session_.Fault(component->Name + " has no work. Connect it, or remove it.");
    if (const auto* menu = dynamic_cast<MainMenu*>(component)) {
      menu->ForEach([&](TMenuItem& item) {
        if (!HasWork(&item)) session_.Fault(item.Name + " has no work. Connect it, or remove it.");
      });
    }
  }
}

int RunCommands(const QStringList& only) {
  const QStringList mainWindows{ "FStudent", "FUchazec", "FOdvolani" };
  if (!AreKnown(only, mainWindows)) return 2;
  DemoSession session;
  for (const QString& name : mainWindows) {
    if (!Picture::All().contains(name) || (!only.isEmpty() && !only.contains(name))) continue;
    Guarded([&] {
      session.Doing(name);
      TForm& form = session.Open(name);
      QTimer impatience;  // for windows that wait for the user without being modal
      QObject::connect(&impatience, &QTimer::timeout, [&] { session.CloseAllBut(&form); });
      impatience.start(500);
      form.Widget()->setUpdatesEnabled(false);
      CommandWalk walk(session, form);
      walk.Browse();
      walk.Edit();
      walk.CheckConnected();
      form.Hide();
    });
  }
  return session.Faults() > 0;
}
