// Shapes, pictures, painted areas, progress bars and timers.
#include <QBuffer>
#include <QFile>
#include <QIcon>
#include <QImage>
#include <QMovie>
#include <QPainter>
#include <QProgressBar>
#include <QTimer>

#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
// Kind and Frame live here, but the ground is asked from the control at each painting, so a new
// one needs no more than update().
class ShapeWidget : public QWidget {
 public:
  explicit ShapeWidget(const TShape& shape) : shape_(shape) { setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed); }
  ShapeKind Kind = ShapeKind::Rectangle;
  QColor Frame = HouseTints().FieldLine;
  QSize sizeHint() const override { return QSize(22, 14) * FontScale(*this); }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    // Straight edges stay sharp without smoothing; only curves need it.
    painter.setRenderHint(QPainter::Antialiasing, Kind != ShapeKind::Rectangle);
    painter.setPen(Frame);
    painter.setBrush(ScreenColor(Softened(shape_.Ground())));
    // The outline of one pixel is drawn beyond the width and height of the rectangle. In a widget
    // 22 wide, a rectangle of 21 keeps the right edge visible.
    const QRect area = rect().adjusted(0, 0, -1, -1);
    if (Kind == ShapeKind::Ellipse) {
      painter.drawEllipse(area);
    } else if (Kind == ShapeKind::RoundRectangle) {
      painter.drawRoundedRect(area, 4, 4);
    } else {
      painter.drawRect(area);
    }
  }

 private:
  const TShape& shape_;
};
}  // namespace

TShape::TShape(const QString& name, TForm* owner) : TControl(name, owner) {
  Attach(new ShapeWidget(*this));
  plainClick_ = true;
}

void TShape::SetKind(ShapeKind kind) {
  static_cast<ShapeWidget*>(widget_)->Kind = kind;
  widget_->update();
}

void TShape::SetGround(Color color) {
  ground_ = color;
  widget_->update();
}

// The frame is converted once, here, and unlike the ground it is not softened.
void TShape::SetFrame(Color color) {
  static_cast<ShapeWidget*>(widget_)->Frame = ScreenColor(color);
  widget_->update();
}

namespace {
// Holds up to three things to show, and painting prefers them in a fixed order: the symbol, then
// the current frame of the movie, then the still picture.
class ImageWidget : public QWidget {
 public:
  QImage Picture;
  std::unique_ptr<QMovie> Movie;
  std::unique_ptr<QBuffer> MovieData;
  QIcon Symbol;
  bool Stretch = true;

  QSize sizeHint() const override {
    const QSize size = Movie ? Movie->currentImage().size() : Picture.size();
    // Each side is limited by itself, so that a large picture does not blow up the form: 1200 by
    // 300 asks for 600 by 300.
    return size.isEmpty() ? QSize(80, 60) * FontScale(*this) : size.boundedTo({ 600, 400 });
  }

  void Show(const QImage& picture) {
    // Movie and symbol would be painted in preference to the new picture, so they have to go.
    Movie.reset();
    Symbol = {};
    Picture = picture;
    updateGeometry();
    update();
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    if (!Symbol.isNull()) return Symbol.paint(&painter, rect());
    const QImage picture = Movie ? Movie->currentImage() : Picture;
    if (picture.isNull()) {  // its text says what is missing
      painter.setPen(HouseTints().Faint);
      return painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, property("text").toString());
    }
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // Stretching keeps the proportions: 200 by 100 in a widget of 300 by 300 is drawn as 300 by
    // 150 in the middle. Otherwise the picture has its own size and starts at the top left.
    QRect area(QPoint(), Stretch ? picture.size().scaled(size(), Qt::KeepAspectRatio) : picture.size());
    if (Stretch) area.moveCenter(rect().center());
    painter.drawImage(area, picture);
  }
};
}  // namespace

static ImageWidget& Image(const TControl& control) { return *static_cast<ImageWidget*>(control.Widget()); }

TImage::TImage(const QString& name, TForm* owner) : TControl(name, owner) {
  Attach(new ImageWidget);
  plainClick_ = true;
}

void TImage::SetPicture(const QImage& picture) { Image(*this).Show(picture); }

void TImage::SetSymbol(Symbol symbol) {
  // Covers a picture without removing it; the next Show() takes the symbol away again.
  Image(*this).Symbol = SymbolIcon(symbol);
  widget_->update();
}

// For an animation this is the still picture read at loading, not the frame on display.
QImage TImage::Picture() const { return Image(*this).Picture; }

// Both failures are thrown before the widget is touched, so the former picture stays when a file
// cannot be read.
void TImage::LoadFile(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) throw Error("Obrázek " + path + " nelze otevřít: " + file.errorString());
  const QByteArray data = file.readAll();
  ImageWidget& image = Image(*this);
  const QImage still = QImage::fromData(data);
  if (still.isNull()) throw Error("Soubor " + path + " není obrázek.");
  // Comes before the movie is built because Show() drops any movie. It also ends the former one
  // before its buffer is replaced below.
  image.Show(still);
  if (!data.startsWith("GIF8")) return;
  // The movie goes on reading from the buffer while it plays, so the widget has to keep both.
  image.MovieData = std::make_unique<QBuffer>();
  image.MovieData->setData(data);
  image.MovieData->open(QIODevice::ReadOnly);
  image.Movie = std::make_unique<QMovie>(image.MovieData.get());
  // The widget paints the current frame itself and has to be told of each new one.
  QObject::connect(image.Movie.get(), &QMovie::frameChanged, &image, [&image] { image.update(); });
  image.Movie->start();
}

void TImage::SetStretch(bool stretch) {
  Image(*this).Stretch = stretch;
  widget_->update();
}

void TImage::Draw(const std::function<void(Canvas& canvas)>& drawing) {
  ImageWidget& image = Image(*this);
  // The first drawing gets a white sheet in the widget's present size. Later drawings go on top of
  // what is there, and a loaded picture is drawn into as well.
  if (image.Picture.isNull()) {
    image.Picture = QImage(widget_->size(), QImage::Format_RGB32);
    image.Picture.fill(Qt::white);
  }
  QPainter painter(&image.Picture);
  Canvas canvas(painter);
  drawing(canvas);
  // Ended explicitly, so that the picture is finished before it is shown.
  painter.end();
  widget_->update();
}

namespace {
class PaintWidget : public QWidget {
 public:
  explicit PaintWidget(TPaintBox& box) : box_(box) { setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding); }
  QSize sizeHint() const override { return QSize(160, 100) * FontScale(*this); }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    // OnPaint runs at each repaint and has to draw everything again, as nothing is kept in
    // between. Without a handler only PaintItem() does its part.
    PaintItem(painter, box_,
              [this](Canvas& canvas, const DrawnItem& item) {
                if (box_.OnPaint) box_.OnPaint(canvas, item.Area);
              },
              { 0, rect(), false, isEnabled() });
  }

 private:
  TPaintBox& box_;
};
}  // namespace

TPaintBox::TPaintBox(const QString& name, TForm* owner) : TControl(name, owner) {
  Attach(new PaintWidget(*this));
  plainClick_ = true;
}

static QProgressBar& Bar(const TControl& control) { return *static_cast<QProgressBar*>(control.Widget()); }

TProgressBar::TProgressBar(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* bar = new QProgressBar;
  bar->setRange(0, 100);
  bar->setValue(0);
  Attach(bar);
}

int TProgressBar::Position() const { return Bar(*this).value(); }
// Qt ignores a value out of range, so 120 of 100 would leave the bar where it was; clamped, it
// shows 100. The limit is the maximum of the moment, so SetMax() belongs before this call.
void TProgressBar::SetPosition(int position) { Bar(*this).setValue(std::clamp(position, 0, Max())); }
int TProgressBar::Max() const { return Bar(*this).maximum(); }
// At least 1, because a range from 0 to 0 makes Qt show a busy bar without a position.
void TProgressBar::SetMax(int max) { Bar(*this).setMaximum(std::max(1, max)); }

void TProgressBar::SetBarColor(Color color) {
  QPalette palette = widget_->palette();
  palette.setColor(QPalette::Highlight, ScreenColor(Softened(color)));
  widget_->setPalette(palette);
}

// The timer's real type is known only in this source; elsewhere it is just a name.
struct TTimer::Clockwork : QTimer {};

TTimer::TTimer(const QString& name, TForm* owner) : TComponent(name, owner), work_(new Clockwork) {
  // One second until SetInterval() says otherwise. The timer stands still until it is enabled or
  // restarted.
  work_->setInterval(1000);
  QObject::connect(work_.get(), &QTimer::timeout, work_.get(), [this] { Fire(OnTimer, this); });
}

// Defined here, where Clockwork is complete, so that work_ can delete it.
TTimer::~TTimer() = default;
bool TTimer::Enabled() const { return work_->isActive(); }

void TTimer::SetEnabled(bool enabled) {
  // Enabling a running timer must not begin its interval anew, which start() would do.
  if (enabled == Enabled()) return;
  if (enabled) {
    work_->start();
  } else {
    work_->stop();
  }
}

int TTimer::Interval() const { return work_->interval(); }
void TTimer::SetInterval(int milliseconds) { work_->setInterval(milliseconds); }
// Begins the interval anew, and also sets a stopped timer going.
void TTimer::Restart() { work_->start(); }
