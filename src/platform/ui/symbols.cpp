// The small drawings of buttons: lines on a field of 16 by 16, so that they are sharp at every zoom.
#include <QIcon>
#include <QIconEngine>
#include <QPainter>
#include <QPainterPath>

#include "platform/ui/appearance.h"

// M x y = go to, L x y = line to, Z = close, O x y r = circle, R x y w h = rectangle. What follows | is in the accent
// colour: the plus of all commands that add something.
#define PLUS " | M 12.2 9.2 L 12.2 14.8 M 9.4 12 L 15 12"
// A frame from x 1.5 to 7 with three small circles on its middle line, 1.5 + 5.5 / 2 = 4.25; the
// room to its right is left for an accent part. As a macro it is joined with the literals beside
// it. It ends without a space, so what follows must begin with one or with the bar.
#define LIGHTS "R 1.5 1.5 5.5 13 O 4.25 4.6 .6 O 4.25 8 .6 O 4.25 11.4 .6"
// Every letter and number must stand apart by a space, since PathOf cuts the text there. A symbol
// that has a colour in GroundOf must do without the bar: paint then hands its drawing over whole,
// and PathOf would take the bar for a Z.
static const char* Drawing(Symbol symbol) {
  switch (symbol) {
    case Symbol::None:
      return "";
    case Symbol::Pick:
      return "O 4 8 .8 O 8 8 .8 O 12 8 .8";
    case Symbol::Search:
      return "O 7 7 4.5 M 10.3 10.3 L 14 14";
    case Symbol::Filter:
      return "M 2 3 L 14 3 L 9.5 8.5 L 9.5 13 L 6.5 11.5 L 6.5 8.5 Z";
    case Symbol::Refresh:
      // The second literal begins with a space because the two are joined as they are: without it
      // "10" and "M" would be the one word "10M", which reads as 0, and the arrow head would lose
      // its M.
      return "M 13 6 L 10.5 3.6 L 7 3 L 4 4.6 L 2.8 8 L 4 11.4 L 7 13 L 10.5 12.4 L 12.6 10"
             " M 13.4 2.6 L 13.2 6.2 L 9.6 6";
    case Symbol::First:
      return "M 3.5 3 L 3.5 13 M 12.5 3 L 7 8 L 12.5 13";
    case Symbol::Prior:
      return "M 10.5 3 L 5 8 L 10.5 13";
    case Symbol::Next:
      return "M 5.5 3 L 11 8 L 5.5 13";
    case Symbol::Last:
      return "M 3.5 3 L 9 8 L 3.5 13 M 12.5 3 L 12.5 13";
    case Symbol::Up:
      return "M 3 10.5 L 8 5 L 13 10.5";
    case Symbol::Down:
      return "M 3 5.5 L 8 11 L 13 5.5";
    case Symbol::Add:
      return "M 8 3 L 8 13 M 3 8 L 13 8";
    case Symbol::Edit:
      return "M 3 13 L 3.6 10 L 11 2.6 L 13.4 5 L 6 12.4 Z M 9.4 4.2 L 11.8 6.6";
    case Symbol::Remove:
      return "M 3 4.5 L 13 4.5 M 6 4.5 L 6 2.5 L 10 2.5 L 10 4.5 M 4.2 4.5 L 5 13.5 L 11 13.5 L 11.8 4.5";
    case Symbol::Accept:
      return "M 3 8.5 L 6.5 12 L 13 4.5";
    case Symbol::Cancel:
      return "M 4 4 L 12 12 M 12 4 L 4 12";
    case Symbol::Print:
      return "M 4.5 6 L 4.5 2.5 L 11.5 2.5 L 11.5 6 R 2.5 6 11 5 R 4.5 9.5 7 4";
    case Symbol::Save:
      return "M 2.5 2.5 L 11 2.5 L 13.5 5 L 13.5 13.5 L 2.5 13.5 Z R 5 9 6 4.5 M 5.5 2.5 L 5.5 5.5 L 10 5.5 L 10 2.5";
    case Symbol::Open:
      return "M 2 13 L 2 3.5 L 6 3.5 L 7.5 5 L 12.5 5 L 12.5 7 M 2 13 L 4.5 7 L 14.5 7 L 12 13 Z";
    case Symbol::Mail:
      return "R 2 3.5 12 9 M 2 4 L 8 9 L 14 4";
    case Symbol::Calendar:
      return "R 2.5 3.5 11 10 M 2.5 6.5 L 13.5 6.5 M 5.5 2 L 5.5 4.5 M 10.5 2 L 10.5 4.5";
    case Symbol::Settings:
      return "M 2 4.5 L 14 4.5 M 2 11.5 L 14 11.5 O 10 4.5 1.8 O 6 11.5 1.8";
    case Symbol::Help:
      // The dot of the question mark is a line only 0.1 long, from 11.4 to 11.5; the round caps of
      // the pen make a dot as wide as the pen out of it. The signs on coloured grounds below do
      // the same.
      return "O 8 8 6 M 6 6.4 L 6.6 5 L 8 4.5 L 9.6 5 L 10 6.4 L 9.2 7.6 L 8 8.4 L 8 9.4 M 8 11.4 L 8 11.5";
    case Symbol::Copy:
      return "R 5.5 5.5 8 8 M 10.5 5.5 L 10.5 2.5 L 2.5 2.5 L 2.5 10.5 L 5.5 10.5";
    case Symbol::Person:
      return "O 8 5 2.7 M 2.8 13.5 L 3.6 11 L 6 9.7 L 10 9.7 L 12.4 11 L 13.2 13.5";
    case Symbol::Document:
      return "M 3.5 2 L 9.5 2 L 12.5 5 L 12.5 14 L 3.5 14 Z M 9.5 2 L 9.5 5 L 12.5 5 M 5.5 8 L 10.5 8"
             " M 5.5 10.5 L 10.5 10.5";
    case Symbol::Cut:
      return "O 4.2 12 1.9 O 11.8 12 1.9 M 5.3 10.4 L 11 2.5 M 10.7 10.4 L 5 2.5";
    case Symbol::Bookmark:
      return "M 4 2.5 L 12 2.5 L 12 13.8 L 8 10.6 L 4 13.8 Z";
    case Symbol::Note:
      return "M 2.5 2.5 L 13.5 2.5 L 13.5 9.8 L 9.8 13.5 L 2.5 13.5 Z M 13.5 9.8 L 9.8 9.8 L 9.8 13.5"
             " M 5 5.5 L 11 5.5 M 5 8 L 8.5 8";
    case Symbol::Windows:
      return "R 2 2.5 8.5 7 M 2 4.8 L 10.5 4.8 M 13 6 L 14 6 L 14 13.5 L 5.5 13.5 L 5.5 12";
    case Symbol::Speech:
      return "M 2 2.5 L 14 2.5 L 14 11.5 L 8 11.5 L 5 14.3 L 5 11.5 L 2 11.5 Z M 5.8 9.3 L 8 4.6 L 10.2 9.3"
             " M 6.6 7.8 L 9.4 7.8";
    case Symbol::Receive:
      return "M 8 2 L 8 9 M 5.2 6.4 L 8 9.2 L 10.8 6.4 M 2.5 9.5 L 2.5 13.5 L 13.5 13.5 L 13.5 9.5";
    // The calendar is left open at its lower right, from 13.5 7 round to 6 13.5, so that the
    // accent arrow, which lies between x 8 and 14.6, crosses no line of the frame.
    case Symbol::NextYear:
      return "M 13.5 7 L 13.5 3.5 L 2.5 3.5 L 2.5 13.5 L 6 13.5 M 2.5 6.5 L 13.5 6.5 M 5.5 2 L 5.5 4.5"
             " M 10.5 2 L 10.5 4.5 | M 8 11.3 L 14.6 11.3 M 12 8.7 L 14.6 11.3 L 12 13.9";
    case Symbol::CheckList:
      return "M 5.5 3.3 L 3 3.3 L 3 14 L 13 14 L 13 3.3 L 10.5 3.3 R 5.5 1.8 5 3 | M 5.3 9.3 L 7.3 11.3 L 10.9 7.3";
    case Symbol::Results:
      return "M 2 3.5 L 10 3.5 M 2 8 L 6.5 8 M 2 12.5 L 5.5 12.5 | M 8 10.2 L 10.3 12.6 L 14.6 6.2";
    case Symbol::EditRow:
      return "M 2 3 L 13 3 M 2 6.8 L 8 6.8 M 2 10.6 L 5 10.6 M 7 14 L 7.6 11.4 L 12.3 6.7 L 14.3 8.7 L 9.6 13.4 Z";
    case Symbol::RecountSignals:
      return LIGHTS
          " | M 14.6 6.8 L 12.8 5 L 10.6 5.6 L 9.6 7.8 L 10.6 10 L 12.8 10.6 L 14.4 9.4"
          " M 14.8 3.8 L 14.6 6.8 L 11.8 6.8";
    case Symbol::ClearSignals:
      return LIGHTS " | M 9.8 5.6 L 14.6 10.4 M 14.6 5.6 L 9.8 10.4";
    // All drawings that end in PLUS keep the lower right corner free, where the plus fills 9.4 to
    // 15 across and 9.2 to 14.8 down. Here the right shoulder therefore stops at 7.6.
    case Symbol::AddPerson:
      return "O 6.5 4.6 2.5 M 1.5 13.5 L 2.3 10.6 L 4.6 9.3 L 7.6 9.3" PLUS;
    case Symbol::AddByNumber:
      return "M 4.8 2 L 3.6 10 M 8.6 2 L 7.4 10 M 2 4.5 L 10.4 4.5 M 1.4 7.5 L 9.8 7.5" PLUS;
    case Symbol::AddChosen:
      return "O 3.4 3.6 1.6 O 3.4 8.6 1.6 O 3.4 8.6 .5 M 7.4 3.6 L 14 3.6 M 7.4 7.4 L 10.5 7.4" PLUS;
    case Symbol::AddFromBlock:
      return "R 2 2 4 4 R 8.5 2 4 4 R 2 8.5 4 4" PLUS;
    case Symbol::AddAtOnce:
      return "M 7.6 1.5 L 2.8 7.8 L 5.9 7.8 L 4.6 12.8 L 9.8 6.1 L 6.6 6.1 Z" PLUS;
    case Symbol::AddFromPlan:
      return "M 7.5 13.8 L 2.5 13.8 L 2.5 1.8 L 8.3 1.8 L 11.3 4.8 L 11.3 7 M 8.3 1.8 L 8.3 4.8 L 11.3 4.8"
             " M 4.8 7.5 L 8.6 7.5 M 4.8 10.3 L 7 10.3" PLUS;
    case Symbol::AddDifference:
      return "M 2 4.3 L 10 4.3 M 2 7.9 L 10 7.9 M 8.4 1.6 L 3.6 10.6" PLUS;
    case Symbol::AddForeign:
      return "O 6.3 6.3 4.7 M 1.6 6.3 L 11 6.3 M 6.3 1.6 L 4.4 4.2 L 4.4 8.4 L 6.3 11"
             " M 6.3 1.6 L 8.2 4.2 L 8.2 7.6" PLUS;
    case Symbol::AddFromClipboard:
      return "M 4.5 3.2 L 2 3.2 L 2 13.8 L 7.5 13.8 M 9 3.2 L 11.5 3.2 L 11.5 7 R 4.5 1.8 4.5 3" PLUS;
    case Symbol::Signals:
      return LIGHTS;
    // On a coloured ground, see GroundOf.
    case Symbol::Question:
      return "M 6 6.3 L 6.6 5 L 8 4.4 L 9.5 5 L 10 6.3 L 9.3 7.5 L 8 8.4 L 8 9.4 M 8 11.3 L 8 11.4";
    // The stroke goes from 6 to 11.9 and so sits in the lower, wider part of the triangle that
    // paint draws from y 2.2 to 13.6.
    case Symbol::Warning:
      return "M 8 6 L 8 9.8 M 8 11.8 L 8 11.9";
    case Symbol::Information:
      return "M 8 7.2 L 8 11.4 M 8 4.7 L 8 4.8";
    case Symbol::Failure:
      return "M 5.7 5.7 L 10.3 10.3 M 10.3 5.7 L 5.7 10.3";
    case Symbol::Done:
      return "M 5 8.3 L 7.2 10.5 L 11 5.8";
    case Symbol::Waiting:
      return "M 8 4.5 L 8 8 L 10.4 9.6";
  }
  // Reached only by a value without a case above. There is no default, so that a compiler that
  // checks enumerations can point out a new symbol that has no drawing yet.
  return "";
}

// Decides between the two ways of painting: a symbol with a colour here becomes a white sign on a
// filled shape, any other one is drawn in lines alone. A new sign of the first kind needs a case
// both here and in Drawing.
static QColor GroundOf(Symbol symbol) {
  switch (symbol) {
    case Symbol::Warning:
      return QColor(0xD9, 0x8A, 0x1F);
    case Symbol::Failure:
      return QColor(0xB9, 0x3A, 0x32);
    case Symbol::Done:
      return QColor(0x3F, 0x8F, 0x55);
    case Symbol::Question:
    case Symbol::Information:
      return HouseTints().Accent;
    case Symbol::Waiting:
      return HouseTints().Faint;
    default:
      // A QColor made without values is invalid, and paint asks for just that with isValid.
      return {};
  }
}

// Reads the words by position: each letter is followed by a fixed count of numbers, and the index
// moves on by that count plus one. "O 4 8 .8" gives a circle round 4, 8 with the radius 0.8 and
// moves the index from 0 to 4.
static QPainterPath PathOf(const QString& drawing) {
  QPainterPath path;
  // Cutting at the bar leaves a space at the edge of a part; kept as an empty word, it would be
  // taken for a command of its own.
  const QStringList words = drawing.split(' ', Qt::SkipEmptyParts);
  const auto number = [&](int at) { return words.value(at).toDouble(); };
  for (int at = 0; at < words.size();) {
    const QString& word = words[at];
    if (word == "M") {
      path.moveTo(number(at + 1), number(at + 2));
      at += 3;
    } else if (word == "L") {
      path.lineTo(number(at + 1), number(at + 2));
      at += 3;
    } else if (word == "O") {
      path.addEllipse(QPointF(number(at + 1), number(at + 2)), number(at + 3), number(at + 3));
      at += 4;
    } else if (word == "R") {
      path.addRect(number(at + 1), number(at + 2), number(at + 3), number(at + 4));
      at += 5;
    } else {
      // Z and every unknown word come here. The index moves on by one in any case, so the loop
      // ends whatever the text holds.
      path.closeSubpath();
      ++at;
    }
  }
  return path;
}

namespace {
// Draws the lines anew for each size asked for instead of scaling a finished picture. The symbol
// is its whole state; colours are fetched from HouseTints during each painting.
class SymbolEngine : public QIconEngine {
 public:
  explicit SymbolEngine(Symbol symbol) : symbol_(symbol) {}
  QIconEngine* clone() const override { return new SymbolEngine(symbol_); }

  // The painter belongs to the caller and may go on drawing other things, so both ways out of here
  // have to restore what was saved at the start.
  void paint(QPainter* painter, const QRect& area, QIcon::Mode mode, QIcon::State) override {
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->translate(area.topLeft());
    // From here on all measures, pen widths too, are in units of the 16 by 16 field: in an area of
    // 24 by 24 the factor is 1.5 and a pen of 1.3 becomes 1.95 pixels wide. The shift comes first
    // because the corner of the area is still in the caller's units.
    painter->scale(area.width() / 16.0, area.height() / 16.0);
    if (GroundOf(symbol_).isValid()) {
      const QColor ground = mode == QIcon::Disabled ? HouseTints().FieldLine : GroundOf(symbol_);
      // The triangle gets an outline in its own colour, whose round joins blunt the corners. It
      // adds 0.75 on each side, so the base from 1.5 to 14.5 reaches from 0.75 to 15.25 and still
      // fits the field. The disc needs no outline.
      painter->setPen(symbol_ == Symbol::Warning ? QPen(ground, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin)
                                                 : QPen(Qt::NoPen));
      painter->setBrush(ground);
      if (symbol_ == Symbol::Warning) {
        painter->drawPolygon(QPolygonF({ { 8, 2.2 }, { 14.5, 13.6 }, { 1.5, 13.6 } }));
      } else {
        painter->drawEllipse(QPointF(8, 8), 7, 7);
      }
      painter->setBrush(Qt::NoBrush);
      // The sign stays white when disabled, too; there only the ground changes to the pale tint.
      painter->setPen(QPen(Qt::white, 1.4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
      painter->drawPath(PathOf(Drawing(symbol_)));
      painter->restore();
      return;
    }
    // Without a bar there is one part, drawn in the dark ink. With one, as in CheckList, part 0 is
    // the board and part 1 the accent tick, drawn later and so on top.
    const QStringList parts = QString(Drawing(symbol_)).split('|');
    for (int part = 0; part < parts.size(); ++part) {
      // Disabled is asked first, so that the accent part turns pale as well; it remains
      // recognisable by its wider pen.
      const QColor ink = mode == QIcon::Disabled ? HouseTints().FieldLine
                         : part                  ? HouseTints().Accent
                                                 : QColor(0x3D, 0x4F, 0x63);
      painter->setPen(QPen(ink, part ? 1.7 : 1.3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
      painter->drawPath(PathOf(parts[part]));
    }
    painter->restore();
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
    QPixmap picture(size);
    // A new QPixmap has undefined contents; without this, the places between the lines would show
    // them.
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    paint(&painter, QRect(QPoint(), size), mode, state);
    return picture;
  }

 private:
  Symbol symbol_;
};
}  // namespace

// None gives an icon without an engine, so that isNull tells the caller that there is nothing to
// show. In the other case the QIcon takes over the engine and deletes it.
QIcon SymbolIcon(Symbol symbol) { return symbol == Symbol::None ? QIcon() : QIcon(new SymbolEngine(symbol)); }
