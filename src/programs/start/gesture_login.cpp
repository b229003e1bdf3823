#include "programs/start/gesture_login.h"

#include <QElapsedTimer>
#include <QImage>
#include <QPainter>
#include <QRegularExpression>

#include "common/workstation_settings.h"
#include "platform/desktop/settings_store.h"
#include "platform/security/digests.h"
#include "platform/security/protected_text.h"
#include "platform/ui/pictures.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// ---- what is kept: for each login its password, which only the same user of this computer can read, and only with the
// gesture

static const QRegularExpression storedName("^G_([A-Za-z0-9_-]+)$");

static SettingsStore Store() { return SettingsStore(RegistryBaseKey + "Gesture"); }

static QStringList StoredLogins() {
  QStringList logins;
  for (const QString& name : Store().Names()) {
    if (const auto match = storedName.match(name); match.hasMatch()) logins << match.captured(1).toUpper();
  }
  logins.sort();
  return logins;
}

static QString Entropy(const QString& login, const QString& gesture) {
  return Settings().GestureEntropyPrefix + login + gesture;
}

static void StorePassword(const QString& login, const QString& gesture, const QString& password) {
  if (Settings().GestureEntropyPrefix.isEmpty())
    StoreSecret("GestureEntropyPrefix", QString::fromLatin1(RandomBytes(20).toHex()));
  Store().Write("G_" + login, Protect(password, Entropy(login, gesture)));
}

static QString StoredPassword(const QString& login, const QString& gesture) {
  return Unprotect(Store().ReadOwn("G_" + login), Entropy(login, gesture)).value_or(QString());
}

// ---- the pad

namespace {
constexpr int kWidth = 400, kHeight = 440;   // all sizes at 100 %
constexpr int kBorderX = 50, kBorderY = 70;  // around the grid of dots
constexpr int kDots = 4, kStep = 100;        // in a row and in a column, and between them
constexpr int kRadius = 10, kLineWidth = 4;  // of a dot and of the path
constexpr int kFewest = 6, kMost = 12;       // dots of a gesture
constexpr double kFadesIn = 5000;            // milliseconds that a piece of the path is seen
constexpr Color kGround = Color::Rgb(48, 48, 48);
constexpr QPointF kAway(-100, -100);

QString Invitation() { return QString("Nakreslete gesto spojením %1 až %2 bodů.").arg(kFewest).arg(kMost); }

struct TFGesto : TForm {
  UI(TComboBox, cbLogin)
  UI(TButton, BDelete)
  UI(TPaintBox, img)
  UI(TTimer, Timer1)
  explicit TFGesto(GestureUse use);
  TEdit *Login = nullptr, *Password = nullptr;  // of the login window

  void BDeleteClick(TComponent*);

 private:
  struct Dot {
    QPoint At;  // column and row
    qint64 Time;
  };
  static QPointF Centre(const QPoint& dot) {
    return { double(kBorderX + dot.x() * kStep), double(kBorderY + dot.y() * kStep) };
  }
  double Zoom() const { return img.Width() / double(kWidth); }
  void Begin(const QString& message);
  void MouseDown(const QPointF& point);
  void MouseMove(const QPointF& point);
  void MouseUp();
  void KeepGesture(const QString& gesture);
  void LogIn(const QString& gesture);
  QImage Drawing() const;

  const GestureUse use_;
  QString message_, first_;  // first_: the new gesture as it was drawn once
  std::vector<Dot> dots_;
  QPointF mouse_ = kAway;  // on a dot when it is near one
  bool drawing_ = false;
  QElapsedTimer clock_;
};
}  // namespace

TFGesto::TFGesto(GestureUse use)
    : TForm("FGesto", use == GestureUse::SetUp ? "Nastavení přihlašovacího gesta uživatele" : "Přihlášení gestem"),
      use_(use) {
  Body({ Row({ cbLogin, Spring, BDelete("Odstranit") }), img });
  cbLogin.SetFieldLabel("Login");
  SetFixedSize(true);
  cbLogin.SetCharacters(24);
  BDelete.SetVisible(use == GestureUse::SetUp);
  ON(BDelete, Click);
  img.SetWidth(kWidth);
  img.SetHeight(kHeight);
  img.OnPaint = [this](Canvas& canvas, const QRect& area) { canvas.DrawPicture(area, Drawing()); };
  img.OnMouseDown = [this](TComponent*, const MousePoint& mouse) {
    if (mouse.Left) MouseDown(QPointF(mouse.At) / Zoom());
  };
  img.OnMouseMove = [this](TComponent*, const MousePoint& mouse) { MouseMove(QPointF(mouse.At) / Zoom()); };
  img.OnMouseUp = [this](TComponent*, const MousePoint&) { MouseUp(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyEscape) ModalResult = mrCancel;
  };
  Timer1.SetInterval(100);  // the path fades
  Timer1.OnTimer = [this](TComponent*) { img.Repaint(); };
  Timer1.SetEnabled(true);
  clock_.start();
  Begin(Invitation());
}

// A new drawing, with what is said to it.
void TFGesto::Begin(const QString& message) {
  message_ = message;
  dots_.clear();
  img.Repaint();
}

void TFGesto::MouseDown(const QPointF& point) {
  Begin(first_.isEmpty() ? Invitation() : message_);
  drawing_ = true;
  MouseMove(point);
}

void TFGesto::MouseMove(const QPointF& point) {
  if (!drawing_) return;
  mouse_ = point;
  const QPoint near(qRound((point.x() - kBorderX) / kStep), qRound((point.y() - kBorderY) / kStep));
  const QPointF away = point - Centre(near);
  if (QRect(0, 0, kDots, kDots).contains(near) && QPointF::dotProduct(away, away) < 4 * kRadius * kRadius) {
    mouse_ = Centre(near);
    if (dots_.size() < kMost && (dots_.empty() || dots_.back().At != near)) dots_.push_back({ near, clock_.elapsed() });
  }
  img.Repaint();
}

void TFGesto::MouseUp() {
  if (!std::exchange(drawing_, false)) return;
  mouse_ = kAway;
  if (dots_.size() < kFewest) {
    first_.clear();
    return Begin(Invitation());
  }
  QString gesture;
  for (const Dot& dot : dots_) gesture += QString("%1%2").arg(dot.At.x()).arg(dot.At.y());
  if (use_ == GestureUse::SetUp) {
    KeepGesture(gesture);
  } else {
    LogIn(gesture);
  }
}

void TFGesto::KeepGesture(const QString& gesture) {
  if (first_.isEmpty()) {
    first_ = gesture;
    Begin(QString("Zopakujte gesto spojením %1 bodů.").arg(dots_.size()));
  } else if (std::exchange(first_, {}) != gesture) {
    Begin("Gesta se neshodují, začněte znovu.");
  } else {
    StorePassword(cbLogin.Text(), gesture, Password->Text());
    Begin("Gesto uloženo.");
    ModalResult = mrOk;
  }
}

void TFGesto::LogIn(const QString& gesture) {
  const QString login = cbLogin.Text(), password = StoredPassword(login, gesture);
  if (password.isEmpty()) return Begin("Nesprávné gesto!");
  Begin("Gesto nalezeno.");
  Login->SetText(login);
  Password->SetText(password);
  ModalResult = mrOk;
}

void TFGesto::BDeleteClick(TComponent*) {
  if (!AskYesNo("Opradu odstranit gesto pro aktuálního uživatele", true)) return;
  Store().Remove("G_" + cbLogin.Text());
  ModalResult = mrCancel;
}

QImage TFGesto::Drawing() const {
  QImage picture(img.Width(), img.Height(), QImage::Format_RGB32);
  picture.fill(ScreenColor(kGround));
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(Zoom(), Zoom());

  const QColor dot = ScreenColor(clSilver), active(192, 240, 192);
  QFont font = painter.font();
  font.setPixelSize(13);
  painter.setFont(font);
  painter.setPen(dot);
  painter.drawText(QRect(0, 0, kWidth, kBorderY / 2), Qt::AlignHCenter | Qt::AlignBottom, message_);

  const auto disc = [&](const QPointF& centre, double radius, const QColor& color) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawEllipse(centre, radius, radius);
  };
  for (int i = 0; i < kDots * kDots; ++i) disc(Centre({ i % kDots, i / kDots }), kRadius, dot);

  const auto line = [&](const QPointF& from, const QPointF& to, double opacity) {
    QColor color = ScreenColor(clLime);
    color.setAlphaF(std::max(0.0, opacity));
    painter.setPen(QPen(color, kLineWidth, Qt::SolidLine, Qt::RoundCap));
    painter.drawLine(from, to);
  };
  for (size_t i = 1; i < dots_.size(); ++i)
    line(Centre(dots_[i - 1].At), Centre(dots_[i].At), 1 - (clock_.elapsed() - dots_[i].Time) / kFadesIn);
  if (drawing_ && !dots_.empty() && dots_.size() < kMost) line(Centre(dots_.back().At), mouse_, 1);

  // Below: how many dots the gesture has.
  const bool enough = dots_.size() >= kFewest;
  painter.setOpacity(enough ? 1 : 0.3);
  for (size_t i = 0; i < dots_.size(); ++i) {
    disc({ kWidth / 2.0 + (double(i) - (double(dots_.size()) - 1) / 2) * 3 * kRadius, kHeight - kBorderY / 2.0 },
         kRadius / 2.0, enough ? active : dot);
  }
  painter.setOpacity(0.5);
  painter.setPen(QPen(active, 2));
  painter.setBrush(Qt::NoBrush);
  painter.drawEllipse(mouse_, 2 * kRadius, 2 * kRadius);
  return picture;
}

bool ShowGestureDialog(const GestureQuestion& question, TEdit& login, TEdit& password) {
  const bool setUp = question.Use == GestureUse::SetUp;
  const QStringList stored = setUp ? QStringList{ CurrentLogin.toUpper() } : StoredLogins();
  const int chosen = int(setUp ? 0 : stored.indexOf(login.Text().trimmed().toUpper()));
  if (stored.isEmpty() || (chosen < 0 && !question.ChooseLogin)) {
    ShowMsg("V profilu nejsou uložena žádná gesta. Nejprve se přihlašte pomocí loginu a hesla.");
    return false;
  }
  if (setUp && !storedName.match("G_" + stored[0]).hasMatch()) {
    ShowMsg("Pro login " + stored[0] + " nelze gesto uložit.");
    return false;
  }
  TFGesto window(question.Use);
  window.Login = &login;
  window.Password = &password;
  window.cbLogin.SetItems(stored);
  window.cbLogin.SetItemIndex(std::max(0, chosen));
  window.cbLogin.SetEnabled(question.ChooseLogin);
  window.BDelete.SetEnabled(StoredLogins().contains(stored[0]));
  return window.ShowModal() == mrOk;
}

static const Picture picture("FGesto", [](const QString&) {
  auto* window = new TFGesto(GestureUse::LogIn);
  window->cbLogin.SetItems({ "REFERENT" });
  window->cbLogin.SetItemIndex(0);
  return window;
});
