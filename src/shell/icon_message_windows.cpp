#include "shell/icon_message_windows.h"

#include <QImage>
#include <QPainter>
#include <QPainterPath>

#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/session_state.h"

static constexpr int kIcon = 44;  // pixels at 100 %

// ---- the icons: drawn on a field of 48 by 48, so that they are sharp at every zoom

static void DrawHourglass(QPainter& painter, const QColor& ink) {
  painter.setPen(QPen(ink, 3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.setBrush(Qt::white);
  QPainterPath glass(QPointF(13, 7));
  glass.cubicTo(13, 17, 21, 19, 21, 24);
  glass.cubicTo(21, 29, 13, 31, 13, 41);
  glass.lineTo(35, 41);
  glass.cubicTo(35, 31, 27, 29, 27, 24);
  glass.cubicTo(27, 19, 35, 17, 35, 7);
  glass.closeSubpath();
  painter.drawPath(glass);
  painter.drawLine(9, 6, 39, 6);
  painter.drawLine(9, 42, 39, 42);
  painter.setPen(Qt::NoPen);
  painter.setBrush(ink);
  painter.drawPolygon(QPolygonF({ { 18, 16 }, { 30, 16 }, { 24, 23 } }));
  painter.drawPolygon(QPolygonF({ { 16, 39 }, { 32, 39 }, { 24, 32 } }));
}

static QImage IconPicture(MsgIcon icon, int size) {
  static const QColor colors[] = { { 0x2B, 0x66, 0xA8 }, { 0xE0, 0x9A, 0x1A }, { 0x2B, 0x66, 0xA8 }, { 0xC4, 0x36, 0x36 }, { 0x3E, 0x8E, 0x4E }, { 0x2B, 0x66, 0xA8 } };
  const QColor& color = colors[int(icon)];
  QImage picture(size, size, QImage::Format_ARGB32_Premultiplied);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(size / 48.0, size / 48.0);
  if (icon == MsgIcon::Hourglass) {
    DrawHourglass(painter, color);
    return picture;
  }
  painter.setBrush(color);
  if (icon == MsgIcon::Warning) {
    painter.setPen(QPen(color, 5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolygon(QPolygonF({ { 24, 7 }, { 43, 41 }, { 5, 41 } }));
  } else {
    painter.setPen(Qt::NoPen);
    painter.drawEllipse(QPointF(24, 24), 21, 21);
  }
  painter.setPen(QPen(Qt::white, 4.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.setBrush(Qt::NoBrush);
  switch (icon) {
    case MsgIcon::Question: {
      QPainterPath mark(QPointF(17.5, 18));
      mark.cubicTo(17.5, 9.5, 30.5, 9.5, 30.5, 18);
      mark.cubicTo(30.5, 23, 24, 22.5, 24, 28);
      painter.drawPath(mark);
      painter.drawPoint(24, 36);
      break;
    }
    case MsgIcon::Warning:
      painter.drawLine(24, 18, 24, 28);
      painter.drawPoint(24, 36);
      break;
    case MsgIcon::Information:
      painter.drawPoint(24, 14);
      painter.drawLine(24, 22, 24, 35);
      break;
    case MsgIcon::Error:
      painter.drawLine(17, 17, 31, 31);
      painter.drawLine(31, 17, 17, 31);
      break;
    default:
      painter.drawPolyline(QPolygonF({ { 14.5, 25 }, { 21.5, 32 }, { 34, 17.5 } }));
  }
  return picture;
}

void SetMessageIcon(TImage& image, MsgIcon icon) {
  image.SetPicture(IconPicture(icon, qRound(kIcon * image.Owner->Scale())));
}

// ---- the window

// An icon and the text beside it; the window gets as large as the text needs.
static void SetIconText(TForm& window, TImage& image, TLabel& message, MsgIcon icon, const QString& text) {
  message.SetWordWrap(true);
  message.SetAccelerator(false);
  message.SetAlignment(Align::Center);
  message.SetText(ShownLines(text));
  window.OnShow = [&, icon] {
    SetMessageIcon(image, icon);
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
  TZpravaObr(const QString& caption, const QString& text, MsgIcon icon);
  bool Ask();
};

TZpravaObr::TZpravaObr(const QString& caption, const QString& text, MsgIcon icon) : TVanteroForm("ZpravaObr", caption) {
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
  ProcessMessages();
  return confirmed;
}

std::unique_ptr<TZpravaObr> waitWindow;
}  // namespace

static const Picture picture("ZpravaObr", [](const QString& text) { return new TZpravaObr("Varování", text.isEmpty() ? "Student má nezaplacený poplatek." : text, MsgIcon::Warning); });

static bool LogInstead(const QString& text) {
  if (ProgramKind != 'K') return false;
  AppendLogLine(LogFileName, text);
  return true;
}

static void Show(const QString& caption, const QString& text, MsgIcon icon, bool left = false) {
  if (LogInstead(text)) return;
  TZpravaObr window(caption, text, icon);
  if (left) window.LMess.SetAlignment(Align::Left);
  window.Ask();
}

bool AskIcon(const QString& text) {
  if (LogInstead(text)) return true;
  TZpravaObr window("Dotaz", text + " ? ", MsgIcon::Question);
  window.OKBtn.SetCaption("&Ano");
  window.OKBtn.SetCancel(false);
  window.CancelBtn.SetCancel(true);
  window.CancelBtn.SetVisible(true);
  return window.Ask();
}

void ShowWarning(const QString& text) { Show("Varování", text, MsgIcon::Warning); }
void ShowInformation(const QString& text) { Show("Informace", text, MsgIcon::Information); }
void ShowInformationLeft(const QString& text) { Show("Informace", text, MsgIcon::Information, true); }
void ShowError(const QString& text) { Show("Chyba", text, MsgIcon::Error); }
void ShowOkInfo(const QString& text) { Show("Info", text, MsgIcon::Done); }

static std::unique_ptr<TZpravaObr> OpenWaitWindow(const QString& text) {
  auto window = std::make_unique<TZpravaObr>(" ", text, MsgIcon::Hourglass);
  window->OKBtn.SetVisible(false);
  window->Show();
  ProcessMessages();  // painted before the work begins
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

TMessageDialog::TMessageDialog(const DialogQuestion& question) : TVanteroForm("MessSUNIQuestion", question.Caption) {
  Items row = { Spring };
  for (const int result : question.Buttons) {
    Buttons.push_back(std::make_unique<TButton>("Button" + QString::number(result)));
    TButton& button = *Buttons.back();
    button.SetCaption(ButtonCaption(result, question));
    button.ModalResult = result;
    button.SetCancel(result == mrCancel || (result == mrNo && question.Buttons.size() == 2) || question.Buttons.size() == 1);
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
  ProcessMessages();
  return answer;
}
