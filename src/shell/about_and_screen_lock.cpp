/*
 * Builds the About box and the screen lock, shows them modally and registers both as pictures. The
 * lock draws into an image of its own: each timer tick smears it, writes a word over it and
 * repaints the window from it. A click asks to close, and the window goes only when the
 * reauthenticate callback returns true.
 */
#include "shell/about_and_screen_lock.h"

#include <QImage>
#include <QPainter>
#include <QRandomGenerator>

#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "platform/ui/window_cover.h"
#include "shell/base_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"

namespace {

struct TFAbout : TVanteroForm {
  UI(TLabel, Label1, LNotice, LVerze, LKontakt)
  UI(TButton, BOK)

  TFAbout() : TVanteroForm("FAbout", "O tomto programu...") {
    Body({ Label1(Variant().Title + " " + ExeVersion.left(ExeVersion.indexOf('.', 3))), LNotice("© Vantero, s.r.o."),
           Label("Studijní informační systém"), LKontakt(Settings().AboutBoxLines.split(';').join('\n')),
           LVerze("Build: " + ExeVersion), Buttons({}, { BOK("&OK") }) },
         360);
    SetFixedSize(true);
    Label1.SetFont({ .Size = 16, .Bold = true });
    LVerze.SetAlignment(Align::Right);
    LKontakt.SetVisible(!LKontakt.Text().isEmpty());
    BOK.ModalResult = mrOk;
    BOK.SetDefault(true);
  }
};

// Gives 0 to limit - 1; a limit of zero or less gives 0, as bounded needs a positive one.
int Below(int limit) { return QRandomGenerator::global()->bounded(std::max(limit, 1)); }

struct TFSaver : TForm {
  UI(TPaintBox, Plocha)
  UI(TTimer, Timer1)

  explicit TFSaver(const std::function<bool()>& reauthenticate);

 private:
  void Smear(QPainter& painter);
  void DrawWord(QPainter& painter);

  QImage screen_{ DesktopArea().size(), QImage::Format_RGB32 };
  std::optional<WindowCover> cover_;
};

TFSaver::TFSaver(const std::function<bool()>& reauthenticate) : TForm("FSaver", Variant().Title) {
  Body({ Fill(Plocha) });
  SetBorder(false);
  SetGround(clSilver);
  screen_.fill(qRgb(192, 192, 192));
  OnActivate = [this] {
    // The window can be activated repeatedly, and emplacing again would tear down the cover and
    // build another.
    if (!cover_) cover_.emplace(*this);
  };
  Plocha.OnPaint = [this](Canvas& canvas, const QRect& area) { canvas.DrawPicture(area, screen_); };
  Plocha.OnMouseDown = [this](TComponent*, const MousePoint&) { Close(); };
  Timer1.OnTimer = [this](TComponent*) {
    QPainter painter(&screen_);
    Smear(painter);
    DrawWord(painter);
    Plocha.Repaint();
  };
  Timer1.SetEnabled(true);
  OnCloseQuery = [this, reauthenticate] {
    // Drawing pauses while the user is asked and resumes only after a refusal.
    Timer1.SetEnabled(false);
    const bool known = reauthenticate();
    Timer1.SetEnabled(!known);
    return known;
  };
}

// Each ellipse takes the mean colour of four random pixels from its own box, so older words
// dissolve bit by bit. One sample with red 255 and three with 0 give red 63. The painter works on
// the image it samples, so later drops mix earlier ones.
void TFSaver::Smear(QPainter& painter) {
  constexpr QSize drop(18, 12);
  constexpr int drops = 10'000, samples = 4;
  painter.setPen(Qt::NoPen);
  for (int i = 0; i < drops; ++i) {
    const QPoint corner(Below(screen_.width() - drop.width()), Below(screen_.height() - drop.height()));
    int red = 0, green = 0, blue = 0;
    for (int sample = 0; sample < samples; ++sample) {
      const QRgb pixel = screen_.pixel(corner + QPoint(Below(drop.width()), Below(drop.height())));
      red += qRed(pixel);
      green += qGreen(pixel);
      blue += qBlue(pixel);
    }
    painter.setBrush(QColor(red / samples, green / samples, blue / samples));
    painter.drawEllipse(QRect(corner, drop));
  }
}

void TFSaver::DrawWord(QPainter& painter) {
  static constexpr Color inks[] = { clYellow, clLime, Color::Rgb(128, 255, 255), clFuchsia, clRed, clBlue, clSilver,
                                    clWhite,  clBlack };
  // Of nine equal chances four show the title, three the fixed name, one the time and one the
  // date.
  const int pick = Below(9);
  const QString word = pick < 4   ? Variant().Title.toUpper()
                       : pick < 7 ? "Vantero"
                                  : Clock().toString(pick == 7 ? "hh:mm:ss" : "dd.MM.yyyy");
  const int height = 20 + Below(180);
  // The height runs from 20 to 199, and a larger word stays longer before the next tick.
  Timer1.SetInterval(height > 150 ? 5000 : height <= 90 ? 500 : 1200);

  Canvas canvas(painter);
  canvas.SetResolution(72);  // a point is a pixel
  canvas.SetFont({ .Size = -height, .Bold = true, .Italic = true });
  // A word larger than the screen has no room left and starts within the first 20 pixels.
  const auto place = [](int room) { return Below(room > 0 ? room : 20); };
  const QPoint at(place(screen_.width() - canvas.TextWidth(word)), place(screen_.height() - canvas.TextHeight(word)));
  const Color ink = inks[Below(std::size(inks))];
  // White minus the ink is its complement, drawn one pixel off, so the word stays legible on a
  // ground of its own colour.
  canvas.SetInk(Color(clWhite.Stored - ink.Stored));
  canvas.DrawText(at + QPoint(1, 1), word);
  canvas.SetInk(ink);
  canvas.DrawText(at, word);
}

}  // namespace

void ShowAboutBox() { TFAbout().ShowModal(); }

void ShowScreenLock(const std::function<bool()>& reauthenticate) { TFSaver(reauthenticate).ShowModal(); }

static const Picture picture("FAbout", [](const QString&) { return new TFAbout; });
static const Picture lock("FSaver", [](const QString&) {
  // This callback always agrees, so a click closes the window without a question.
  auto* window = new TFSaver([] { return true; });
  window->OnActivate = [window] { window->Maximize(); };  // and no cover: the other windows are pictured, too
  return window;
});
