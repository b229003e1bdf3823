/*
 * Drives messages, questions, choice lists, reports, the log and the wait window as a user would,
 * by keys, clicks and closing. Such a window holds up its caller until it is answered, so a test
 * first sets a hook, AtMessage for messages or AtDialog for file dialogs, which acts once the
 * window is up. With() does this for a single call, while ShownMessages gives prepared answers and
 * collects the texts for Take(). The hooks, RunningProgram, LogFileName and Clock are globals that
 * later tests share, so a test that swaps them puts them back through a scope guard.
 */
#include <doctest/doctest.h>

#include <QEvent>
#include <QFile>
#include <QTemporaryDir>
#include <QUrl>
#include <QWidget>

#include "common/sql/sql_execution.h"
#include "platform/desktop/open_file.h"
#include "platform/files/code_page.h"
#include "platform/house.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/rich_edit.h"
#include "shell/icon_message_windows.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

// The body of this function lives inside Qt, so the class, the template and the parameter types
// must match Qt's own declaration exactly, or the test no longer links.
QT_BEGIN_NAMESPACE
class Q_GUI_EXPORT QWindowSystemInterface {  // has no public header; keyboards hand their keys to it
 public:
  // An empty tag: as the template argument it makes Qt queue the key and return, instead of
  // delivering it before the call comes back.
  struct AsynchronousDelivery {};
  template <class Delivery>
  static bool handleKeyEvent(QWindow* window, QEvent::Type type, int key, Qt::KeyboardModifiers with,
                             const QString& text, bool repeated, ushort count);
};
QT_END_NAMESPACE

// Runs a message and does something in its window.
template <class Ask>
static auto With(const std::function<void(TForm&)>& hand, const Ask& ask) {
  // The old hook is kept and put back by the guard even when ask() throws. The result of ask() is
  // ready before the guard runs, so the hand is in force for the whole question.
  const auto before = std::exchange(AtMessage, [&](TForm& window, const QString&) { hand(window); });
  const auto back = qScopeGuard([&] { AtMessage = before; });
  return ask();
}

TEST_CASE("messages: a question is answered by Enter, Esc, letters and the window's own cross") {
  const auto question = [] { return AskYesNo("Smazat", true); };
  const auto iconQuestion = [] { return AskIcon("Smazat"); };
  // Enter alone means no, so the focus starts away from the yes. Shift+Tab merely moves it there,
  // which is why that case needs an Enter as well.
  for (const auto& [keys, yes] :
       { std::pair("Enter", false), { "Esc", false }, { "A", true }, { "N", false }, { "Shift+Tab", true } }) {
    CAPTURE(keys);
    const auto press = [keys = keys](TForm&) {
      Press(keys);
      if (QString(keys) == "Shift+Tab") Press("Enter");
    };
    CHECK(With(press, question) == yes);
    CHECK(With(press, iconQuestion) == yes);
  }
  // The cross counts as no for a question, while a plain message returns true even when Esc closes
  // it.
  CHECK_FALSE(With([](TForm& window) { window.Close(); }, question));
  CHECK(With([](TForm&) { Press("Esc"); }, [] { return ShowMsg("Hotovo"); }));
}

TEST_CASE("messages: after an answer, keys pressed ahead and queued work wait until the command has ended") {
  struct Asking : TForm {
    UI(TButton, Run)
    Asking() : TForm("Asking", "") { Body({ Run("&Pracuj") }); }
  } window;
  window.Show();
  window.Run.SetFocus();
  // The rule is tried with three kinds of question, as each could run its own loop of events.
  for (const std::function<void()>& ask : std::initializer_list<std::function<void()>>{
           [] { AskYesNo("Smazat"); }, [] { AskIcon("Smazat"); },
           [] {
             ShowMessageDlgCz({ .Text = "Smazat?", .Buttons = { mrYes, mrNo } });
           } }) {
    std::string log;
    // The question is closed first, so what follows arrives after the answer but before the
    // handler of Run has ended. The keys go to the window of Run, not to the question: Run has the
    // focus there, and a Space that came through would click it again.
    const auto meanwhile = [&](TForm& question) {
      question.Close();
      for (const QEvent::Type type : { QEvent::KeyPress, QEvent::KeyRelease })
        QWindowSystemInterface::handleKeyEvent<QWindowSystemInterface::AsynchronousDelivery>(
            window.Widget()->windowHandle(), type, Qt::Key_Space, {}, {}, false, 1);
      Later([&] { log += "queued "; });
    };
    // The log equals "begin " in the first run alone, so the click made by the queued Space does
    // not ask again and the test ends. The comma gives With() a value to return, since ask() has
    // none.
    window.Run.OnClick = [&](TComponent*) {
      log += "begin ";
      if (log == "begin ") With(meanwhile, [&] { return ask(), true; });
      log += "end ";
    };
    window.Run.Click();
    // Had the queued work or the Space slipped in while the question was closing, "queued" or a
    // second "begin" would stand before the first "end".
    CHECK(log == "begin end ");
    ProcessMessages();
    // Now both are delivered in the order they were queued: the logged word first, then the Space,
    // which clicks Run and adds the second "begin end".
    CHECK(log == "begin end queued begin end ");
  }
}

TEST_CASE("messages: long texts become reports, marked parts stand out, a message may open above another") {
  // Gives a hand that checks which control shows the text and then closes the window; without the
  // close the call under test would never return.
  const auto shows = [](const char* control) {
    return [control](TForm& window) {
      CAPTURE(control);
      CHECK(dynamic_cast<TControl*>(window.FindComponent(control))->Visible());
      CHECK(window.Height() < 160);  // it fits its text
      window.Close();
    };
  };
  // The limit is 200 characters: a text of 200 stays in the label LMess, one of 201 moves to the
  // memo mmo1.
  With(shows("LMess"), [] { return ShowMsg(QString(200, 'x')); });
  With(shows("mmo1"), [] { return ShowMsg(QString(201, 'x')); });
  // "$12345$" is taken as a marked part and needs RichEdit1. The next text has dollar signs too,
  // but its "$1$" must stay ordinary text in the label.
  With(shows("RichEdit1"), [] { return AskYesNo("Uložit $12345$?"); });
  With(shows("LMess"), [] { return AskYesNo("$1$ nebo $2"); });

  // ShownMessages has set its own hook by now. It is kept in answer and wrapped, so that both
  // messages are still recorded and answered by it.
  ShownMessages said({ "Ano" });
  const auto answer = AtMessage;
  // The hook runs again for the inner message, whose text does not start with "Ven", so the
  // nesting stops at two. The inner one is answered before the outer one is passed on, hence
  // "Uvnitř" comes first in the record.
  AtMessage = [&](TForm& window, const QString& text) {
    if (text.startsWith("Ven")) ShowMsg("Uvnitř");
    answer(window, text);
  };
  CHECK(AskYesNo("Venku"));
  CHECK(said.Take() == "Uvnitř\nVenku");
}

TEST_CASE("messages: standard texts, the message of an aborted action") {
  ShownMessages said;
  // An empty value gives the request to fill in the field, whatever the number says. With the
  // value "x" the text of number 4 is used, headed by the name of the field and ended by "!".
  // ShowStdMsgEx with an empty second argument leaves the "!" out.
  ShowFieldMsg(4, "Obor", "");
  ShowFieldMsg(4, "Obor", "x", "!");
  ShowStdMsgEx(4, "", "!");
  CHECK(said.Take() == "Vyplňte položku: Obor\nObor: \nVyplňte pouze číslice!\nVyplňte pouze číslice");
  CHECK_THROWS(ShowStdMsg(39));
  // A message that contains the pending text is cut down to it, once: the first call uses the text
  // up, so the same message is shown whole the second time.
  PendingAbortText = "Akce bude přerušena.";
  ShowMsg("Chyba: Akce bude přerušena. [x]");
  ShowMsg("Chyba: Akce bude přerušena. [x]");
  CHECK(said.Take() == "Akce bude přerušena.\nChyba: Akce bude přerušena. [x]");
}

TEST_CASE("messages: choices") {
  bool never = false;
  {
    ShownMessages said({ "Ano" });
    // The first answer also sets never. From then on the question returns false without opening a
    // window, although the user had said yes, so the record holds the question once.
    CHECK(AskYesNoOnce("Pokračovat?", "Příště neptat", never, true));
    CHECK(never);
    CHECK_FALSE(AskYesNoOnce("Pokračovat?", "Příště neptat", never, true));
    CHECK(said.Take() == "Pokračovat?");
  }
  QStringList names, codes;
  // Filled backwards: "Obor 21" with code 11 comes first, "Obor 11" with code 1 last.
  for (int i = 11; i > 0; --i) {
    names << "Obor " + QString::number(i + 10);
    codes << QString::number(i);
  }
  // With eleven rows Enter returns code 1, which was added last but has the lowest caption.
  // Without the first row there are ten, and Enter returns code 10, the first one given.
  CHECK(With(
            [](TForm& window) {
              CHECK(window.Height() > 250);
              Press("Enter");
            },
            [&] { return ChooseFromTwoColumnList({ .Captions = names, .Values = codes })->first; }) == "1");
  CHECK(With([](TForm&) { Press("Enter"); },
             [&] { return ChooseFromTwoColumnList({ .Captions = names.mid(1), .Values = codes.mid(1) })->first; }) ==
        "10");
  // Esc gives an empty result, so a caller has to test it before reading the pair that the calls
  // above take for granted.
  CHECK_FALSE(With([](TForm&) { Press("Esc"); },
                   [&] { return ChooseFromTwoColumnList({ .Captions = names, .Values = codes }); }));

  // Down moves from "a" to "b", so the index counts from 0. The ticked box comes back as ForAll
  // next to the choice.
  const ListAnswer all = With(
      [](TForm& window) {
        dynamic_cast<TCheckBox&>(*window.FindComponent("cbPristeIgnorovat")).SetChecked(true);
        Press("Down");
        Press("Enter");
      },
      [] {
        return ChooseFromList({ .Items = { "a", "b", "c" }, .CheckCaption = "Pro všechny" });
      });
  CHECK(all.Index == 1);
  CHECK(all.ForAll);

  // One answer for each of the next three windows, in this order. "Smí" is option 1 counted from
  // 0; "Návrat" gives -1 even though option 1 was preselected.
  ShownMessages said({ "Smí", "Návrat", "24.12.2026 8:30" });
  CHECK(ChooseOption({ .Options = { "Nesmí", "Smí", "", "Nikdy" }, .Caption = "Smí?", .Mode = 2 }) == 1);
  CHECK(ChooseOption({ .Options = { "Nesmí", "Smí" }, .ItemIndex = 1 }) == -1);
  CHECK(AskDateTime("Vypraveno") == "24.12.2026 8:30");
  // 31 February does not exist, so Enter must leave the window open. The hand then closes it, as
  // the call would otherwise wait forever.
  With(
      [](TForm& window) {
        dynamic_cast<TEdit&>(*window.FindComponent("edtDateTime")).SetText("31.2.2026 8:30");
        Press("Enter");
        CHECK(window.Visible());
        window.Close();
      },
      [] { return AskDateTime("Vypraveno"); });
  // With no buttons listed the cross gives mrCancel. In the next dialog the letter M reaches
  // mrYesToAll.
  CHECK(With([](TForm& window) { window.Close(); }, [] { return ShowMessageDlgCz({ .Text = "?" }); }) == mrCancel);
  CHECK(With([](TForm&) { Press("M"); },
             [] {
               return ShowMessageDlgCz({ .Text = "?", .Buttons = { mrYes, mrNo, mrYesToAll } });
             }) == mrYesToAll);
}

TEST_CASE("messages: a report and its lists of keys are saved, a failure is told") {
  const QTemporaryDir folder;
  QString file = folder.filePath("hlášení");
  // The hook answers the file dialog with a name that has no ending, and returns true as for a
  // confirmed choice. It reads file by reference, so the later change of file redirects the next
  // save.
  const auto dialog = std::exchange(AtDialog, [&](CommonDialog& asked) {
    dynamic_cast<FileDialog&>(asked).FileName = file;
    return true;
  });
  const auto back = qScopeGuard([&] { AtDialog = dialog; });
  // Looks for the item in the menu pmSave and clicks it there; a name that the menu does not know,
  // such as "btnSave", means the button itself.
  const auto save = [](const char* item) {
    return [item](TForm& window) {
      if (auto* menu =
              dynamic_cast<TMenuItem*>(dynamic_cast<TPopupMenu&>(*window.FindComponent("pmSave")).Find(item))) {
        menu->Click();
      } else {
        dynamic_cast<TButton&>(*window.FindComponent("btnSave")).Click();
      }
      window.Close();
    };
  };
  // Saved files are in code page 1250, so the bytes are converted before they are compared with
  // the UTF-8 texts here.
  const auto saved = [&](const char* ending) {
    QFile read(file + ending);
    CHECK(read.open(QIODevice::ReadOnly));
    return FromCodePage(read.readAll(), 1250).toStdString();
  };
  RunningProgram = 'U';
  const auto kind = qScopeGuard([] { RunningProgram = ' '; });
  const auto report = [] { return ShowMsgWithIdentLists("Založeno:\r\nŘehoř", "11\r\n12", "", { .AsMemo = true }); };
  With(save("btnSave"), report);
  // The last line gets a line break too. A list of keys is saved under a heading line and with the
  // ending .CSV instead of .TXT.
  CHECK(saved(".TXT") == "Založeno:\r\nŘehoř\r\n");
  With(save("mniSaveExists"), report);
  CHECK(saved(".CSV") == "Seznam UIDENTů existujících spisů\r\n11\r\n12\r\n");

  // The folder "není" was never made, so opening must fail, and the message names the full path
  // with the ending already added.
  file = folder.filePath("není/tu");
  CHECK(ErrorsShown([&] {
          With(save("btnSave"), report);
        }).starts_with("Soubor " + file.toStdString() + ".TXT nelze otevřít"));
}

TEST_CASE("messages: runs without a user write them to a log") {
  const QTemporaryDir folder;
  LogFileName = folder.filePath("log.txt");
  RunningProgram = 'K';
  // The clock is fixed so that the time at the start of a log line can be compared to the second.
  const auto clock = std::exchange(Clock, [] { return QDateTime({ 2026, 1, 2 }, { 3, 4, 5 }); });
  const auto back = qScopeGuard([&] {
    LogFileName.clear();
    RunningProgram = ' ';
    Clock = clock;
  });
  ShownMessages said;
  // Nobody can answer in such a run: the message and the question both return true at once and go
  // to the log.
  CHECK(ShowMsg("Á\r\nB"));
  CHECK(AskIcon("C"));
  AppendLogLine(LogFileName, "D", "E");
  AppendLogLine(LogFileName, "");
  QFile log(LogFileName);
  CHECK(log.open(QIODevice::ReadOnly));
  const std::string time = "02.01.2026 03:04:05\t";
  // A line break inside a message becomes two spaces, which keeps one entry on one line. Two parts
  // are joined by "; ", and an empty text draws 82 dashes without a time.
  CHECK(FromCodePage(log.readAll(), 1250).toStdString() ==
        time + "Á  B\r\n" + time + "C\r\n" + time + "D; E\r\n" + std::string(82, '-') + "\r\n");
  CHECK(said.Take() == "");
}

TEST_CASE("messages: errors of handlers are told once, also those of painting") {
  // The captures copy both handlers here, before ShowErrorsInMessages() may replace them; made any
  // later, the copies could be the new ones.
  const auto back = qScopeGuard([report = ReportError, ask = AskUser] {
    ReportError = report;
    AskUser = ask;
  });
  ShowErrorsInMessages();
  struct Broken : TForm {
    UI(TPaintBox, Picture)
    UI(TButton, BRun)
    Broken() : TForm("Broken", "") {
      Body({ Picture, BRun("&Spustit") });
      Picture.OnPaint = [](Canvas&, const QRect&) { throw Error("Nelze kreslit"); };
      BRun.OnClick = [](TComponent*) { throw Error("Nelze spustit"); };
    }
  } window;
  ShownMessages said;
  window.BRun.Click();
  CHECK(said.Take() == "Nelze spustit");
  // The update names a table that does not exist. The failure of the database is told with the
  // name of the error file in front of Oracle's own code.
  TestHouse house;
  window.BRun.OnClick = [](TComponent*) { MainSession().Run("update NIC set A = 1"); };
  window.BRun.Click();
  CHECK(said.Take().starts_with("Chyba\n(viz soubor " + ErrorFileName().toStdString() + "): ORA-00942"));
  window.Show();
  for (int i = 0; i < 3; ++i) ProcessMessages();
  window.Picture.Repaint();
  CHECK(said.Take().starts_with("Nelze kreslit"));
  // A hidden window is not painted any more; each further painting would throw again.
  window.Hide();
}

TEST_CASE("messages: they are shown although the user's zoom cannot be read") {
  // Without the table ROLEDATA the lookup for user 4711 fails. The message must come up all the
  // same, and nothing about the failed lookup may be shown beside it.
  TestHouse house("drop table ROLEDATA");
  const QString user = std::exchange(CurrentUserId, "4711");
  const auto back = qScopeGuard([&] { CurrentUserId = user; });
  ShownMessages said;
  ShowMsg("Databáze neodpovídá");
  CHECK(said.Take() == "Databáze neodpovídá");
}

TEST_CASE("messages: the hourglass stays while the program works") {
  // Counts the visible wait windows by form name, as a hidden one may still be in the list of
  // forms.
  const auto open = [] {
    return std::count_if(Forms().begin(), Forms().end(),
                         [](const TForm* form) { return form->Name == "ZpravaObr" && form->Visible(); });
  };
  ShowWaitWindow("Načítám");
  // A second call while the window is open must not add another one, and an error shown in between
  // must not take it away.
  ShowWaitWindow("Počítám");
  CHECK(open() == 1);
  ShownMessages said;
  ShowError("Chyba při výpočtu");
  CHECK(open() == 1);
  CloseWaitWindow();
  CloseWaitWindow();
  CHECK(open() == 0);
  // The work throws while the window is open: the window has to go, and the exception still has to
  // reach the caller.
  CHECK_THROWS_AS(ShowWaitAndRun("Tisknu",
                                 [&] {
                                   CHECK(open() == 1);
                                   throw Error("Papír došel");
                                 }),
                  Error);
  CHECK(open() == 0);
}

TEST_CASE("messages: addresses are opened, files are not") {
  QStringList opened;
  OpenOnDesktop = [&](const QUrl& target) {
    opened << target.toString();
    return true;
  };
  const auto back = qScopeGuard([] { OpenOnDesktop = nullptr; });
  With(
      [](TForm& window) {
        auto& text = dynamic_cast<TRichEdit&>(*window.FindComponent("RichEdit1"));
        for (const char* address : { "https://www.example.cz/a", "jan@example.cz" }) text.OnLink(address);
        // Created inside the hand on purpose: the refusal is a message itself, and under the outer
        // hook it would run this hand again without end.
        ShownMessages said;
        text.OnLink("file:///etc/passwd");
        CHECK(said.Take() != "");
        window.Close();
      },
      [] { return ShowMsg("https://www.example.cz/a jan@example.cz", { .RichText = true }); });
  // The mail address gets "mailto:" in front, and the refused file never reached the desktop.
  CHECK(opened.join(' ').toStdString() == "https://www.example.cz/a mailto:jan@example.cz");
}

TEST_CASE("messages: names of files that are proposed") {
  // Colon, slash and star are dropped without a replacement, so "1/2*" becomes "12"; spaces, the
  // dot and accented letters stay.
  CHECK(KeepFileNameChars("Výpis: 1/2*.txt") == "Výpis 12.txt");
}
