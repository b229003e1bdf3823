/*
 * Draws and measures Qt widgets in one look, as a proxy over the Fusion style: what the overrides
 * do not handle goes on to it. Colours come from the house tints, but a colour that a window put
 * into its palette is asked for first in many places. Most sizes are written for a font 15 pixels
 * high and grow with the font. Measuring and drawing depend on each other: the rectangles from
 * subControlRect tell where arrows, titles, frames and sliders are painted, and sizeFromContents
 * has to leave room for them.
 */
#include "platform/ui/house_style.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QMenuBar>
#include <QPainter>
#include <QPainterPath>
#include <QPushButton>
#include <QStyleFactory>
#include <QStyleOption>
#include <QTabBar>

#include "platform/ui/appearance.h"

// The font of the widget counts before that of the option; with neither the scale is 1. A font 20
// pixels high gives 20 / 15 = 1.33, so a size of 22 becomes 29.
static double ScaleFor(const QStyleOption* option, const QWidget* widget) {
  const int height = widget ? widget->fontMetrics().height() : option ? option->fontMetrics.height() : 15;
  return height / 15.0;
}

// Halves are rounded up: 2.5 at scale 1 gives 3.
static int Scaled(double pixels, const QStyleOption* option, const QWidget* widget) {
  return qRound(pixels * ScaleFor(option, widget));
}

// The painter comes back as it was, so callers may draw a box between steps of their own. A
// transparent ground leaves just the edge, a transparent line just the ground.
static void DrawBox(QPainter& painter, const QRect& area, const QColor& ground, const QColor& line, double radius = 3,
                    double width = 1) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(line, width));
  painter.setBrush(ground);
  // A pen paints half its width on either side of its path. Moving the path in by that half keeps
  // the whole edge inside the area: 0.5 for a width of 1, 0.8 for the 1.6 of a focused control.
  const double inset = width / 2;
  painter.drawRoundedRect(QRectF(area).adjusted(inset, inset, -inset, -inset), radius, radius);
  painter.restore();
}

// The shape points down, 7 wide and 3.5 high at scale 1, and is turned clockwise about the middle
// of the area: 0 is down, 90 left, 180 up, -90 right. The translation has to come before the
// rotation, or it would turn about the corner of the widget.
static void DrawChevron(QPainter& painter, const QRectF& area, int degrees, const QColor& color, double scale) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(area.center());
  painter.rotate(degrees);
  painter.setPen(QPen(color, 1.4 * scale, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  const double half = 3.5 * scale;
  painter.drawPolyline(QPolygonF({ { -half, -half / 2 }, { 0, half / 2 }, { half, -half / 2 } }));
  painter.restore();
}

// The ground that a window gave to a field or button wins over that of the house.
static QColor Own(const QPalette& palette, QPalette::ColorRole role, const QColor& usual) {
  // Nothing records who set a colour, so one that differs from the house palette counts as given,
  // and one set to the very same value does not. The active group is read in every state, so a
  // control in an inactive window or a disabled one gives the same answer.
  const QColor given = palette.color(QPalette::Active, role);
  return given == HousePalette().color(QPalette::Active, role) ? usual : given;
}

// A field that only shows is a plate, even when it is marked as one of an edit.
static QColor FieldGround(const QPalette& palette, bool shows) {
  const QColor usual = shows ? HouseTints().Plate : HouseTints().Surface, ground = Own(palette, QPalette::Base, usual);
  // Only the entry tint is dropped here. Another colour that the window gave stays, even on a
  // field that only shows.
  return shows && ground == HouseTints().Entry ? usual : ground;
}

static QColor FieldLine(const QStyleOption& option) {
  const Tints& tints = HouseTints();
  // Disabled is asked first, so a disabled field gets the plain line even if its state still has
  // the focus flag.
  if (!(option.state & QStyle::State_Enabled)) return tints.Line;
  return option.state & QStyle::State_HasFocus ? tints.Accent : tints.FieldLine;
}

// The proxy owns the Fusion style it is given and deletes it.
HouseStyle::HouseStyle() : QProxyStyle(QStyleFactory::create("Fusion")) {}

// A case that returns has finished its element, and one that returns without painting makes it
// invisible; only the default reaches Fusion. The option is read before the switch, so it must not
// be null.
void HouseStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                               const QWidget* widget) const {
  const Tints& tints = HouseTints();
  const State state = option->state;
  const bool enabled = state & State_Enabled;
  const double scale = ScaleFor(option, widget);
  switch (element) {
    case PE_PanelButtonCommand: {
      // The cast gives null when the option is not a button's. The tests below allow for that and
      // then draw an ordinary button.
      const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
      QColor ground = Own(option->palette, QPalette::Button, tints.Surface), line = tints.FieldLine;
      // A default button that is disabled does not enter here and looks like any other disabled
      // one. drawControl turns the label white under the same condition, so the two have to change
      // together.
      if (button && button->features & QStyleOptionButton::DefaultButton && enabled) {
        ground = line = state & State_Sunken      ? tints.AccentDark
                        : state & State_MouseOver ? tints.Accent.lighter(112)
                                                  : tints.Accent;
        // Edge and ground have the same colour here, so an accent edge could not be seen on the
        // accent ground; the focus is shown in ink instead.
        if (state & State_HasFocus) line = tints.Ink;
      } else if (!enabled) {
        if (button && button->text.isEmpty()) return;  // a picker without a choice leaves its place quiet
        ground = tints.Ground, line = tints.Line;
      } else {
        if (state & (State_Sunken | State_On)) {
          ground = tints.Press;
        } else if (state & State_MouseOver) {
          // The usual ground has its own hover tint. A colour given by the window is made a little
          // lighter instead, so that it can still be recognised under the mouse.
          ground = ground == tints.Surface ? tints.Hover : ground.lighter(106);
        }
        if (state & State_HasFocus) line = tints.Accent;
      }
      DrawBox(*painter, option->rect, ground, line, 3, state & State_HasFocus ? 1.6 : 1);
      return;
    }
    case PE_PanelButtonTool:
      // They lie on the tabs.
      if (widget && qobject_cast<const QTabBar*>(widget->parentWidget())) painter->fillRect(option->rect, tints.Ground);
      // True for a disabled button and for an auto-raise one that is neither under the mouse,
      // pressed, switched on nor focused. These get no panel, apart from the two boxes below,
      // which exclude each other: one needs an enabled button, the other a disabled one.
      if (!enabled ||
          !(state & (State_MouseOver | State_Sunken | State_On | State_HasFocus) || !(state & State_AutoRaise))) {
        // The invalid colour stands for nothing given, so isValid tells whether the window chose a
        // ground.
        const QColor given = Own(option->palette, QPalette::Button, QColor());
        if (given.isValid() && enabled) DrawBox(*painter, option->rect, given, tints.Line);
        // The option is not cast to that of a tool button here, so the caption is read from the
        // property of the widget.
        const bool captioned = widget && !widget->property("text").toString().isEmpty() && !(state & State_AutoRaise);
        if (captioned && !enabled)
          DrawBox(*painter, option->rect, tints.Ground, tints.Line);  // else it looks like a label
        return;
      }
      // Pressed or switched on wins over hover, and hover over the ground that the window gave.
      // For the edge, focus wins over auto-raise.
      DrawBox(*painter, option->rect,
              state & (State_Sunken | State_On) ? tints.Press
              : state & State_MouseOver         ? tints.Hover
                                                : Own(option->palette, QPalette::Button, tints.Surface),
              state & State_HasFocus    ? tints.Accent
              : state & State_AutoRaise ? tints.Line
                                        : tints.FieldLine,
              3, state & State_HasFocus ? 1.6 : 1);
      return;
    case PE_PanelLineEdit: {
      const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
      // A field without a frame, such as the one inside an editable combo box, just fills its
      // ground. An edge here would stand inside the edge of its container.
      if (frame && frame->lineWidth <= 0) {
        painter->fillRect(option->rect, option->palette.base());
        return;
      }
      const bool shows = state & State_ReadOnly || !enabled;  // a plate without an edge: nothing to type into
      // A read-only field can still take the focus, and then it gets the accent edge although its
      // ground stays a plate.
      DrawBox(*painter, option->rect, FieldGround(option->palette, shows),
              shows && !(state & State_HasFocus) ? tints.PlateLine : FieldLine(*option), 3,
              state & State_HasFocus ? 1.6 : 1);
      return;
    }
    // The edge was already drawn together with the ground in PE_PanelLineEdit.
    case PE_FrameLineEdit:
      return;
    case PE_Frame: {
      // Only scroll areas show the focus in their frame. The widget itself is asked for it, not
      // the state in the option.
      const bool view = widget && widget->inherits("QAbstractScrollArea");
      DrawBox(*painter, option->rect, Qt::transparent, view && widget->hasFocus() ? tints.Accent : tints.Line, 2);
      return;
    }
    case PE_FrameGroupBox:
      DrawBox(*painter, option->rect, Qt::transparent, tints.Line, 4);
      return;
    case PE_FrameFocusRect:
      // Item views get no dotted rectangle around the current item.
      if (widget && widget->inherits("QAbstractItemView")) return;
      painter->save();
      painter->setRenderHint(QPainter::Antialiasing);
      painter->setPen(QPen(tints.Accent, 1, Qt::DotLine));
      painter->drawRoundedRect(QRectF(option->rect).adjusted(0.5, 0.5, -0.5, -0.5), 2, 2);
      painter->restore();
      return;
    case PE_IndicatorCheckBox:
    case PE_IndicatorItemViewItemCheck: {
      const bool on = state & State_On, half = state & State_NoChange;
      // The box is a square from the shorter side, centred, so a wide or high rectangle does not
      // stretch it.
      const int side = std::min(option->rect.width(), option->rect.height());
      QRect box(0, 0, side, side);
      box.moveCenter(option->rect.center());
      // A box with this property may be enabled and still looks passive: its tick is pale, its
      // empty ground is a plate, and the mouse over it does not light the edge. The focus still
      // does while it is empty, so the keyboard user sees where he is.
      const bool shows = widget && widget->property(OnlyShows).toBool();
      const QColor accent = !enabled ? tints.Faint : shows ? QColor(0x8D, 0xAA, 0xCB) : tints.Accent;
      DrawBox(*painter, box,
              on || half          ? accent
              : enabled && !shows ? Own(option->palette, QPalette::Base, tints.Surface)
                                  : tints.Plate,
              on || half                                              ? accent
              : (shows || !enabled) && !(state & State_HasFocus)      ? tints.Line
              : state & (State_HasFocus | State_MouseOver) && enabled ? tints.Accent
                                                                      : tints.FieldLine,
              2.5);
      if (on || half) {
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(QPen(Qt::white, side / 8.0, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        painter->translate(box.topLeft());
        // The points of the tick and the dash are given for a box of 15 pixels. With a side of 30
        // the unit is 2, and the tick starts at 7.6, 15.6.
        const double unit = side / 15.0;
        if (on) {
          painter->drawPolyline(
              QPolygonF({ { 3.8 * unit, 7.8 * unit }, { 6.4 * unit, 10.4 * unit }, { 11.2 * unit, 4.9 * unit } }));
        } else {
          painter->drawLine(QPointF(4 * unit, 7.5 * unit), QPointF(11 * unit, 7.5 * unit));
        }
        painter->restore();
      }
      return;
    }
    case PE_IndicatorRadioButton: {
      const bool on = state & State_On;
      const double side = std::min(option->rect.width(), option->rect.height());
      // The centre of a QRect is a whole pixel, so half a pixel is added to reach its middle. For
      // 15 pixels from 0 on the centre is 7, and 7 + 0.5 - 7.5 puts the circle exactly at 0.
      const QRectF box(option->rect.center().x() + 0.5 - side / 2, option->rect.center().y() + 0.5 - side / 2, side,
                       side);
      const QColor accent = enabled ? tints.Accent : tints.Faint;
      painter->save();
      painter->setRenderHint(QPainter::Antialiasing);
      painter->setPen(
          QPen(on || (state & (State_HasFocus | State_MouseOver) && enabled) ? accent : tints.FieldLine, 1));
      painter->setBrush(enabled ? tints.Surface : tints.Ground);
      painter->drawEllipse(box.adjusted(0.5, 0.5, -0.5, -0.5));
      if (on) {
        painter->setPen(Qt::NoPen);
        painter->setBrush(accent);
        // The dot keeps 44 percent of the side: 15 pixels lose 4.2 at each edge and leave 6.6.
        const double inset = side * 0.28;
        painter->drawEllipse(box.adjusted(inset, inset, -inset, -inset));
      }
      painter->restore();
      return;
    }
    case PE_IndicatorArrowDown:
      DrawChevron(*painter, option->rect, 0, enabled ? tints.Ink : tints.Faint, scale);
      return;
    case PE_IndicatorArrowUp:
      DrawChevron(*painter, option->rect, 180, enabled ? tints.Ink : tints.Faint, scale);
      return;
    case PE_IndicatorArrowRight:
      DrawChevron(*painter, option->rect, -90, enabled ? tints.Ink : tints.Faint, scale);
      return;
    case PE_IndicatorArrowLeft:
      DrawChevron(*painter, option->rect, 90, enabled ? tints.Ink : tints.Faint, scale);
      return;
    case PE_IndicatorBranch:
      // Rows without children draw nothing, and no lines join the rows of a tree. An open branch
      // points down, a closed one to the right.
      if (state & State_Children) DrawChevron(*painter, option->rect, state & State_Open ? 0 : -90, tints.Faint, scale);
      return;
    case PE_PanelMenu:
    case PE_PanelTipLabel:
      // Menus and tips differ only in their ground; both run on into the next case for the edge.
      painter->fillRect(option->rect,
                        element == PE_PanelMenu ? tints.Surface : option->palette.color(QPalette::ToolTipBase));
      [[fallthrough]];
    case PE_FrameMenu:
      painter->setPen(tints.FieldLine);
      painter->setBrush(Qt::NoBrush);
      // With a pen one pixel wide drawRect reaches one pixel past the rectangle on the right and
      // at the bottom, so it is made smaller by that.
      painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
      return;
    case PE_FrameTabWidget:
      DrawBox(*painter, option->rect, tints.Surface, tints.Line, 2);
      return;
    // Returning without painting keeps Fusion's line under the tabs and its frames in the status
    // bar away.
    case PE_FrameTabBarBase:
    case PE_FrameStatusBarItem:
      return;
    case PE_PanelMenuBar:
      return;
    default:
      QProxyStyle::drawPrimitive(element, option, painter, widget);
  }
}

// A tab that is neither selected nor under the mouse paints nothing, so what lies behind it shows
// through.
static void DrawTab(const QStyleOptionTab& tab, QPainter& painter, double scale) {
  const Tints& tints = HouseTints();
  const bool selected = tab.state & QStyle::State_Selected;
  QRect area = tab.rect;
  if (selected) {
    // One row more than the tab itself, so that the selected tab runs into the page below it. The
    // stripe at the top comes last and covers the ends of the side lines.
    painter.fillRect(area.adjusted(0, 0, 0, 1), tints.Surface);
    painter.setPen(tints.Line);
    painter.drawLine(area.topLeft(), area.bottomLeft());
    painter.drawLine(area.topRight(), area.bottomRight());
    painter.fillRect(QRect(area.left(), area.top(), area.width(), qRound(3 * scale)), tints.Accent);
  } else if (tab.state & QStyle::State_MouseOver && tab.state & QStyle::State_Enabled) {
    painter.fillRect(area.adjusted(1, qRound(3 * scale), -1, -1), tints.Hover);
  }
}

// A case that breaks goes on to the base style at the end, with or without something painted
// first; a case that returns has replaced it.
void HouseStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                             const QWidget* widget) const {
  const Tints& tints = HouseTints();
  const double scale = ScaleFor(option, widget);
  switch (element) {
    case CE_PushButtonLabel:
      if (const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
          button && button->features & QStyleOptionButton::DefaultButton && button->state & State_Enabled) {
        // The option belongs to the caller and is const, so the white text goes into a copy.
        QStyleOptionButton light(*button);
        light.palette.setColor(QPalette::ButtonText, Qt::white);
        return QProxyStyle::drawControl(element, &light, painter, widget);
      }
      break;
    case CE_TabBarTabShape:
      if (const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option)) return DrawTab(*tab, *painter, scale);
      break;
    case CE_HeaderSection:
    case CE_HeaderEmptyArea:
      painter->fillRect(option->rect,
                        option->state & State_Sunken && element == CE_HeaderSection ? tints.Press : tints.Ground);
      painter->setPen(tints.Line);
      painter->drawLine(option->rect.bottomLeft(), option->rect.bottomRight());
      // The empty area behind the last section has no divider, only the line along the bottom.
      if (element == CE_HeaderSection) painter->drawLine(option->rect.topRight(), option->rect.bottomRight());
      return;
    case CE_MenuBarEmptyArea:
      painter->fillRect(option->rect, tints.Ground);
      return;
    case CE_MenuBarItem:
      if (const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option)) {
        // The highlight below is two pixels shorter at the top and at the bottom, so the whole
        // item needs its ground first.
        painter->fillRect(option->rect, tints.Ground);
        const bool open = item->state & (State_Selected | State_Sunken) && item->state & State_Enabled;
        if (open)
          DrawBox(*painter, option->rect.adjusted(0, 2, 0, -2), item->state & State_Sunken ? tints.Press : tints.Hover,
                  Qt::transparent);
        drawItemText(painter, option->rect, Qt::AlignCenter | Qt::TextShowMnemonic | Qt::TextSingleLine, item->palette,
                     item->state & State_Enabled, item->text, QPalette::ButtonText);
        return;
      }
      break;
    case CE_MenuItem:  // the arrows stop at a command that is off, too
      // Of the two flags only the selected one is set: the item is current but disabled. The base
      // style then draws the item over this ground.
      if ((option->state & (State_Selected | State_Enabled)) == State_Selected)
        painter->fillRect(option->rect, tints.Hover);
      break;
    case CE_ProgressBar:  // its place stays empty until the work begins
      if (const auto* bar = qstyleoption_cast<const QStyleOptionProgressBar*>(option);
          bar && bar->progress <= bar->minimum)
        return;
      break;
    case CE_ProgressBarGroove:
      DrawBox(*painter, option->rect, tints.Surface, tints.Line);
      return;
    case CE_ProgressBarContents:
      if (const auto* bar = qstyleoption_cast<const QStyleOptionProgressBar*>(option)) {
        // For 50 on a bar from 0 to 200 the part is 0.25, and 100 pixels inside the groove give
        // 25. An empty range counts as 0 and avoids a division by zero; the clamp below holds
        // values outside the range to the groove.
        const double part =
            bar->maximum > bar->minimum ? double(bar->progress - bar->minimum) / (bar->maximum - bar->minimum) : 0;
        // One pixel on each side stays free for the edge that the groove has drawn.
        QRect done = option->rect.adjusted(1, 1, -1, -1);
        done.setWidth(qRound(done.width() * std::clamp(part, 0.0, 1.0)));
        if (done.width() > 0) painter->fillRect(done, Own(bar->palette, QPalette::Highlight, QColor(0xA9, 0xC8, 0xE9)));
        return;
      }
      break;
    default:
      break;
  }
  QProxyStyle::drawControl(element, option, painter, widget);
}

static void DrawCombo(const QStyle& style, const QStyleOptionComboBox& combo, QPainter& painter,
                      const QWidget* widget) {
  const Tints& tints = HouseTints();
  const bool enabled = combo.state & QStyle::State_Enabled, focus = combo.state & QStyle::State_HasFocus;
  // Without a frame only the arrow is painted, and the ground is left as it is. The text is not
  // drawn here: Qt asks for it as a control of its own.
  if (combo.frame) {
    const QColor ground = enabled ? FieldGround(combo.palette, false) : tints.Plate;
    DrawBox(painter, combo.rect, ground,
            !enabled ? tints.PlateLine
            : focus  ? tints.Accent
                     : tints.FieldLine,
            3, focus ? 1.6 : 1);
  }
  // The rectangle comes from the style, so the arrow is painted where subControlRect places it, on
  // the left in a right-to-left layout.
  const QRect arrow = style.subControlRect(QStyle::CC_ComboBox, &combo, QStyle::SC_ComboBoxArrow, widget);
  DrawChevron(painter, arrow, 0, enabled ? Own(combo.palette, QPalette::Text, tints.Ink) : tints.Line,
              ScaleFor(&combo, widget));
}

void HouseStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                                    const QWidget* widget) const {
  const Tints& tints = HouseTints();
  if (const auto* combo = qstyleoption_cast<const QStyleOptionComboBox*>(option); combo && control == CC_ComboBox)
    return DrawCombo(*this, *combo, *painter, widget);
  if (const auto* box = qstyleoption_cast<const QStyleOptionGroupBox*>(option); box && control == CC_GroupBox) {
    DrawBox(*painter, subControlRect(CC_GroupBox, option, SC_GroupBoxFrame, widget), Qt::transparent, tints.Line, 4);
    if (box->text.isEmpty()) return;
    QFont font = painter->font();
    // Bold letters are wider than the metrics of the option say; sizeFromContents adds a fifth to
    // the title for them.
    font.setBold(true);
    painter->setFont(font);
    const QRect title = subControlRect(CC_GroupBox, option, SC_GroupBoxLabel, widget);
    drawItemText(painter, title, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextShowMnemonic, box->palette,
                 box->state & State_Enabled, box->text.trimmed(), QPalette::WindowText);
    return;
  }
  if (const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option); bar && control == CC_ScrollBar) {
    // With nothing to scroll the bar becomes a plain strip without a slider.
    const bool active = option->state & State_Enabled && bar->minimum != bar->maximum;
    painter->fillRect(option->rect, active ? tints.Ground : tints.Surface);
    QRect slider = subControlRect(CC_ScrollBar, option, SC_ScrollBarSlider, widget);
    if (!active) return;
    // Across the bar the slider loses this on both sides, along it just one pixel: at scale 1 a
    // bar 13 wide shows a slider 7 thick. Only the painting is narrower; the rectangle that
    // answers the mouse keeps the full width.
    const int inset = Scaled(2.5, option, widget);
    slider.adjust(bar->orientation == Qt::Vertical ? inset : 1, bar->orientation == Qt::Vertical ? 1 : inset,
                  bar->orientation == Qt::Vertical ? -inset : -1, bar->orientation == Qt::Vertical ? -1 : -inset);
    // This is also true while the mouse merely rests on the slider; the sunken state tells whether
    // it is pressed.
    const bool held = option->activeSubControls & SC_ScrollBarSlider;
    DrawBox(*painter, slider,
            held && option->state & State_Sunken ? tints.Faint
            : held                               ? tints.FieldLine.darker(112)
                                                 : tints.FieldLine,
            Qt::transparent, 3);
    return;
  }
  if (control == CC_ToolButton && option->state & State_AutoRaise && option->state & State_Enabled &&
      !(option->state & State_MouseOver)) {
    // A colour given to an auto-raise button shows while it is at rest, too. It has to be painted
    // before the base style, which puts icon and text on top.
    const QColor given = Own(option->palette, QPalette::Button, QColor());
    if (given.isValid()) DrawBox(*painter, option->rect.adjusted(1, 1, -1, -1), given, given.darker(112));
  }
  QProxyStyle::drawComplexControl(control, option, painter, widget);
}

// The scaled numbers are pixels at a font height of 15: an indicator of 15 becomes 20 when the
// font is 20 high. Edges of 1 and the zeros stay the same for every font.
int HouseStyle::pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const {
  switch (metric) {
    case PM_IndicatorWidth:
    case PM_IndicatorHeight:
    case PM_ExclusiveIndicatorWidth:
    case PM_ExclusiveIndicatorHeight:
      return Scaled(15, option, widget);
    case PM_CheckBoxLabelSpacing:
    case PM_RadioButtonLabelSpacing:
      return Scaled(6, option, widget);
    case PM_SmallIconSize:
    case PM_ButtonIconSize:
    case PM_TabBarIconSize:
    case PM_ToolBarIconSize:
      return Scaled(16, option, widget);
    case PM_ScrollBarExtent:
      return Scaled(13, option, widget);
    case PM_ScrollBarSliderMin:
      // subControlRect uses the same 28 for the shortest slider, so change both together.
      return Scaled(28, option, widget);
    case PM_TabBarTabHSpace:
      return Scaled(22, option, widget);
    case PM_TabBarTabVSpace:
      return Scaled(12, option, widget);
    // With no shift a label stays in place when its tab is selected or its button pressed.
    case PM_TabBarTabShiftHorizontal:
    case PM_TabBarTabShiftVertical:
    case PM_ButtonShiftHorizontal:
    case PM_ButtonShiftVertical:
      return 0;
    case PM_MenuBarItemSpacing:
      return 0;
    case PM_MenuBarHMargin:
      return Scaled(6, option, widget);
    case PM_MenuBarVMargin:
      return 1;
    case PM_HeaderMargin:
      return Scaled(4, option, widget);
    case PM_SplitterWidth:
      return Scaled(6, option, widget);
    case PM_DefaultFrameWidth:
      return 1;
    default:
      return QProxyStyle::pixelMetric(metric, option, widget);
  }
}

int HouseStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                          QStyleHintReturn* data) const {
  switch (hint) {
    // Zero turns these off: no etched or dithered disabled text, no animations, a combo box that
    // opens a list and not a menu over itself, and no activation of items by a single click.
    case SH_EtchDisabledText:
    case SH_DitherDisabledText:
    case SH_Widget_Animation_Duration:
    case SH_ComboBox_Popup:
    case SH_ItemView_ActivateItemOnSingleClick:
      return 0;
    case SH_UnderlineShortcut:
      return 1;
    case SH_Menu_AllowActiveAndDisabled:  // the same number of arrows leads to the same command for every record
      // True for menus and false for the menu bar, where the arrows skip disabled entries. A null
      // widget counts as a menu.
      return !qobject_cast<const QMenuBar*>(widget);
    case SH_ToolTip_WakeUpDelay:
      return 500;
    case SH_TabBar_ElideMode:
      // Titles of tabs are not shortened with dots.
      return Qt::ElideNone;
    case SH_ScrollBar_ContextMenu:
      return 0;
    default:
      return QProxyStyle::styleHint(hint, option, widget, data);
  }
}

QSize HouseStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                                   const QWidget* widget) const {
  // The common height of combo boxes and tool buttons and the least height of text fields and push
  // buttons, so that they line up in a row.
  const int field = Scaled(Space.Field, option, widget);
  switch (type) {
    case CT_LineEdit:
      return { size.width() + 4, std::max(size.height(), field) };
    case CT_ComboBox:
      // At scale 1 the 30 hold the 22 of the arrow and the 5 to the left of the text that
      // subControlRect takes away, with 3 to spare.
      return { size.width() + Scaled(30, option, widget), field };
    case CT_PushButton: {
      // An option of another kind counts as having text. A button with only an icon gets less room
      // at its sides and no least width. The static cast is reached only after the checked one has
      // succeeded.
      const bool text = !qstyleoption_cast<const QStyleOptionButton*>(option) ||
                        !static_cast<const QStyleOptionButton*>(option)->text.isEmpty();
      return { std::max(size.width() + Scaled(text ? 26 : 12, option, widget),
                        text ? Scaled(Space.Button, option, widget) : 0),
               std::max(field, size.height() + Scaled(8, option, widget)) };
    }
    case CT_GroupBox: {
      const auto* box = qstyleoption_cast<const QStyleOptionGroupBox*>(option);
      // The title is drawn bold but measured in the normal font, so a fifth is added: 100 becomes
      // 120, and 122 with the frame. Whole numbers are multiplied before they are divided, or the
      // fifth would be lost.
      return { std::max(size.width(), option->fontMetrics.horizontalAdvance(box ? box->text : QString()) * 12 / 10) + 2,
               size.height() };
    }
    case CT_ToolButton:
      // At least as wide as high, so a button with a small icon is a square.
      return { std::max(field, size.width() + Scaled(10, option, widget)), field };
    case CT_MenuBarItem:
      return { size.width() + Scaled(16, option, widget), size.height() + Scaled(10, option, widget) };
    default:
      return QProxyStyle::sizeFromContents(type, option, size, widget);
  }
}

QRect HouseStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                                 const QWidget* widget) const {
  const QRect all = option->rect;
  if (control == CC_ComboBox) {
    // The edit field ends where the arrow begins, and visualRect mirrors both for right-to-left
    // layouts. As right() is the last pixel inside, a box from 0 to 99 has its arrow from 78 to
    // 99.
    const int arrow = Scaled(22, option, widget);
    if (part == SC_ComboBoxArrow)
      return visualRect(option->direction, all, QRect(all.right() - arrow + 1, all.top(), arrow, all.height()));
    if (part == SC_ComboBoxEditField) return visualRect(option->direction, all, all.adjusted(5, 2, -arrow, -2));
  }
  if (control == CC_GroupBox) {  // the title stands above the frame
    const auto* box = qstyleoption_cast<const QStyleOptionGroupBox*>(option);
    // Without a title the frame takes the whole box. With a font 15 high the title takes 15 + 4 =
    // 19, the frame starts at 19 and the contents at 20, inside its edge.
    const int title = !box || box->text.isEmpty() ? 0 : option->fontMetrics.height() + Scaled(4, option, widget);
    if (part == SC_GroupBoxLabel) return QRect(all.left() + 1, all.top(), all.width() - 1, title);
    if (part == SC_GroupBoxFrame) return all.adjusted(0, title, 0, 0);
    if (part == SC_GroupBoxContents) return all.adjusted(1, title + 1, -1, -1);
    return {};
  }
  if (control == CC_ScrollBar) {  // without arrow buttons
    const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
    if (!bar) return {};
    // Empty rectangles for the arrow buttons leave the full length to the slider.
    if (part == SC_ScrollBarAddLine || part == SC_ScrollBarSubLine) return {};
    const bool upright = bar->orientation == Qt::Vertical;
    const int length = upright ? all.height() : all.width();
    // Computed in 64 bits, as the distance between two ints may not fit into one.
    const qint64 range = qint64(bar->maximum) - bar->minimum;
    // The slider is to the bar what a page is to the whole: length 200, range 300 and page 100
    // give 200 * 100 / 400 = 50. Without a range it fills the bar. The lower bound is cut to the
    // length, since clamp needs it not to exceed the upper one on a very short bar.
    int slider = length;
    if (range > 0)
      slider = std::clamp(int(qint64(bar->pageStep) * length / (range + bar->pageStep)),
                          std::min(length, Scaled(28, option, widget)), length);
    // The slider can travel only what it leaves free. In the same example that is 150, so position
    // 100 of 300 starts at 50.
    const int start =
        sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition, length - slider, bar->upsideDown);
    // Turns a stretch along the bar into a rectangle of its full thickness. The part before the
    // slider, the slider and the part after it join without gap or overlap, so each click on the
    // bar meets exactly one of them.
    const auto piece = [&](int from, int size) {
      return upright ? QRect(all.left(), all.top() + from, all.width(), size)
                     : QRect(all.left() + from, all.top(), size, all.height());
    };
    switch (part) {
      case SC_ScrollBarGroove:
        return all;
      case SC_ScrollBarSlider:
        return piece(start, slider);
      case SC_ScrollBarSubPage:
        return piece(0, start);
      case SC_ScrollBarAddPage:
        return piece(start + slider, length - start - slider);
      default:
        return {};
    }
  }
  return QProxyStyle::subControlRect(control, option, part, widget);
}

QRect HouseStyle::subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const {
  // Keeps the text off the rounded edge. These margins do not grow with the font, and neither does
  // the edge.
  if (element == SE_LineEditContents) return option->rect.adjusted(3, 1, -3, -1);
  return QProxyStyle::subElementRect(element, option, widget);
}
