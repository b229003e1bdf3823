#include "shell/icon_message_windows.h"

#include "platform/data/session.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"

static constexpr int kIcon = 44;  // pixels at 100 %

// An icon and the text beside it; the window gets as large as the text needs.
static void SetIconText(TForm& window, TImage& image, TLabel& message, Symbol icon, const QString& text) {
  image.SetWidth(kIcon);
  image.SetHeight(kIcon);
  image.SetSymbol(icon);
  message.SetWordWrap(true);
  message.SetAccelerator(false);
  message.SetAlignment(Align::Center);
  message.SetText(ShownLines(text));
  window.OnShow = [&] {
    const auto px = [&](int pixels) { return qRound(pixels * window.Scale()); };
    int widest = px(200);
    for (const QString& line : message.Text().split('\n')) widest = std::max(widest, message.TextWidth(line) + px(4));
    widest = std::min(widest, px(480));
    message.SetMinWidth(widest);
    window.SetSize(widest + px(kIcon + 56), 0);
    window.FitHeight();
    window.SetFixedSize(true);
  };
}

namespace {
struct TZpravaObr : TVanteroForm {
  UI(TImage, imgObr)
  UI(TLabel, LMess)
  UI(TBitBtn, OKBtn, CancelBtn)
  TZpravaObr(const QString& caption, const QString& text, Symbol icon);
  bool Ask();
};

TZpravaObr::TZpravaObr(const QString& caption, const QString& text, Symbol icon) : TVanteroForm("ZpravaObr", caption) {
  Body({ Fill(Row({ imgObr, Gap(4), Fill(LMess) })), Gap(2),
         Row({ Spring, OKBtn("&OK"), CancelBtn("&Ne"), Spring }) });
  SetIconText(*this, imgObr, LMess, icon, text);
  CancelBtn.SetVisible(false);
  OKBtn.ModalResult = mrOk;
  OKBtn.SetCancel(true);
  CancelBtn.ModalResult = mrCancel;
}

bool TZpravaObr::Ask() {
  ActiveControl = CancelBtn.Visible() ? &CancelBtn : &OKBtn;
  const bool confirmed = ShowMessageWindow(*this, LMess.Text()) == mrOk;
  PaintWindows();
  return confirmed;
}

std::unique_ptr<TZpravaObr> waitWindow;
}  // namespace

static const Picture picture("ZpravaObr", [](const QString& text) {
  return new TZpravaObr("Varování", text.isEmpty() ? "Student má nezaplacený poplatek." : text, Symbol::Warning);
});

static bool LogInstead(const QString& text) {
  if (RunningProgram != 'K') return false;
  AppendLogLine(LogFileName, text);
  return true;
}

static void Show(const QString& caption, const QString& text, Symbol icon, bool left = false) {
  if (LogInstead(text)) return;
  if (MainSession().InWriteTransaction()) return Later([=] { Show(caption, text, icon, left); });
  TZpravaObr window(caption, text, icon);
  if (left) window.LMess.SetAlignment(Align::Left);
  window.Ask();
}

bool AskIcon(const QString& text) {
  if (LogInstead(text)) return true;
  TZpravaObr window("Dotaz", text + " ? ", Symbol::Question);
  window.OKBtn.SetCaption("&Ano");
  window.OKBtn.SetCancel(false);
  window.CancelBtn.SetCancel(true);
  window.CancelBtn.SetVisible(true);
  return window.Ask();
}

void ShowWarning(const QString& text) { Show("Varování", text, Symbol::Warning); }
void ShowInformation(const QString& text) { Show("Informace", text, Symbol::Information); }
void ShowInformationLeft(const QString& text) { Show("Informace", text, Symbol::Information, true); }
void ShowError(const QString& text) { Show("Chyba", text, Symbol::Failure); }
void ShowOkInfo(const QString& text) { Show("Info", text, Symbol::Done); }

static std::unique_ptr<TZpravaObr> OpenWaitWindow(const QString& text) {
  auto window = std::make_unique<TZpravaObr>(Variant().Title, text, Symbol::Waiting);
  window->OKBtn.SetVisible(false);
  window->Show();
  PaintWindows();  // painted before the work begins
  return window;
}

void ShowWaitWindow(const QString& text) {
  CloseWaitWindow();
  if (!LogInstead(text)) waitWindow = OpenWaitWindow(text);
}

void CloseWaitWindow() { waitWindow.reset(); }

void ShowWaitAndRun(const QString& text, const std::function<void()>& work) {
  const auto window = LogInstead(text) ? nullptr : OpenWaitWindow(text);
  work();
}

// ---- the dialog with any buttons

static QString ButtonCaption(int result, const DialogQuestion& question) {
  switch (result) {
    case mrOk:
      return "&OK";
    case mrCancel:
      return question.CancelCaption;
    case mrAbort:
      return "&Přerušit";
    case mrRetry:
      return "&Znovu";
    case mrIgnore:
      return "&Ignorovat";
    case mrYes:
      return question.YesCaption;
    case mrNo:
      return question.NoCaption;
    case mrAll:
      return "&Vše";
    case mrNoToAll:
      return "Ne vš&em";
    default:
      return question.YesToAllCaption;
  }
}

namespace {
struct TMessageDialog : TVanteroForm {
  UI(TImage, Image)
  UI(TLabel, Message)
  std::vector<std::unique_ptr<TButton>> Buttons;
  explicit TMessageDialog(const DialogQuestion& question);
};

TMessageDialog::TMessageDialog(const DialogQuestion& question)
    : TVanteroForm("MessSUNIQuestion", question.Caption.isEmpty() ? Variant().Title : question.Caption) {
  Items row = { Spring };
  for (const int result : question.Buttons) {
    Buttons.push_back(std::make_unique<TButton>("Button" + QString::number(result)));
    TButton& button = *Buttons.back();
    button.SetCaption(ButtonCaption(result, question));
    button.ModalResult = result;
    button.SetCancel(result == mrCancel || (result == mrNo && question.Buttons.size() == 2) ||
                     question.Buttons.size() == 1);
    if (result == question.Default || !ActiveControl) ActiveControl = &button;
    row.push_back(button);
  }
  if (question.Help) {
    Buttons.push_back(std::make_unique<TButton>("Help"));
    Buttons.back()->SetCaption("Nápově&da");
    Buttons.back()->OnClick = [help = question.Help](TComponent*) { help(); };
    row.push_back(*Buttons.back());
  }
  row.push_back(Spring);
  Body({ Fill(Row({ Image, Gap(4), Fill(Message) })), Gap(2), Row(row) });
  SetIconText(*this, Image, Message, question.Icon, question.Text);
  SetStayOnTop(question.StayOnTop);
}
}  // namespace

int ShowMessageDlgCz(const DialogQuestion& question) {
  TMessageDialog window(question);
  const int answer = ShowMessageWindow(window, window.Message.Text());
  PaintWindows();
  return answer;
}

static const Picture question("MessSUNIQuestion", [](const QString&) {
  return new TMessageDialog({ .Text = "Přepsat existující soubor?", .Buttons = { mrYes, mrNo, mrYesToAll } });
});
