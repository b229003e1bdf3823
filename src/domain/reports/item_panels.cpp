/*
 * Composes one line of a section from what the user enters, and shows an existing line for
 * correction. Both panels work in the same order: the Connect methods set up the controls,
 * ShowItemPanel or ShowSpecial decides which are visible and fills in usual values,
 * ShowFieldSettings or ShowSpecialSettings puts those of a line over them, and FieldLine or
 * SpecialLine builds the new line. Visibility is shared state: the later steps judge by it which
 * controls count.
 */
#include "domain/reports/item_panels.h"

#include "common/text/text_functions.h"
#include "domain/letters/print_page_state.h"
#include "domain/reports/item_list.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

// What stands in the edit, when it is a whole number within the bounds; else the user is led there.
static std::optional<QString> NumberIn(TEdit& edit, const QString& label, int least, int most) {
  const QString text = edit.Text().trimmed();
  // Written anew from the number, so that blanks and leading zeros do not use up the fixed places
  // of a line: 020 becomes 20.
  if (IsIntegerTextInRange(text, least, most)) return QString::number(text.toInt());
  ShowMsgAndFocus(edit, QString("%1 zadejte v rozsahu %2 až %3").arg(label).arg(least).arg(most));
  return {};
}

// ---- a field

static constexpr int kNoDecimals = 101;  // functions above it print so many decimals more than one

Item FieldPanel::FieldBox() {
  return In(GBPolozka(" Položka "),
            { LPolozka, Lines({ { Label("Na&dpis položky"), ENadpis }, { LSirka("Šířk&a"), Row({ ESirka, Spring }) } }),
              Row({ ChBVelka("Velká"), ChBStred("Střed"), ChBScitat("Sčítat "), Spring }), RGCiselnik("Číselnik"),
              RGDatum("Datum"), RGDesetiny("Desetiny"), Row({ Spring, SBUlozPol("&Přidat") }) });
}

void FieldPanel::ConnectField(const Event& changed) {
  LPolozka.SetBold();
  LPolozka.SetAccelerator(false);
  ENadpis.SetMaxLength(40);
  ESirka.SetMaxLength(3);
  ESirka.SetFieldLabel("Šířka");
  // The order is that of the modes: the index goes into the line, and InDateForm in
  // item_values.cpp chooses the form by it.
  RGDatum.SetItems({ "dd.mm.rrrr", "d.m.rrrr", "\"česky\"", "\"česky\" ve 2. pádě" });
  RGDesetiny.SetItems({ "dle hodnoty", "vždy 2", "vždy 3", "vždy 4" });
  for (TRadioGroup* group : { &RGCiselnik, &RGDatum, &RGDesetiny }) group->SetColumns(2);
  SBUlozPol.SetHint("Přidání vybrané položky do sestavy");
  ENadpis.OnChange = ESirka.OnChange = changed;
  ChBVelka.OnClick = ChBStred.OnClick = ChBScitat.OnClick = RGCiselnik.OnClick = RGDesetiny.OnClick = changed;
  RGDatum.OnClick = [this, changed](TComponent* sender) {
    // A click replaces the width, even one typed by hand: both numeric forms fit into 10
    // characters, those in words need more.
    ESirka.SetText(RGDatum.ItemIndex() < 2 ? "10" : "17");
    changed(sender);
  };
}

static QString ProposedHeading(const CatalogueField& field) {
  // A column SSTIP3 looks at entry 3 of pmStudSl, a column of another name at entry 0; an empty
  // entry leaves the heading of the catalogue.
  const int column = field.Sql.startsWith("SSTIP", Qt::CaseInsensitive) ? field.Sql.mid(5).toInt() : 0;
  const QString scholarship = GetFacultyParams().pmStudSl[column];
  return scholarship.isEmpty() ? field.Heading : scholarship;
}

void FieldPanel::ShowDecimals(int function) {
  // Functions 101 and 102 both choose "vždy 2", 103 gives "vždy 3" and 104 "vždy 4". Others, such
  // as 0, fall back to "dle hodnoty".
  const int more = function == kNoDecimals ? 1 : function - kNoDecimals;
  RGDesetiny.SetItemIndex(more >= 1 && more <= 3 ? more : 0);
}

void FieldPanel::ShowItemPanel(const CatalogueField& field, tCo agenda) {
  static const QStringList inLatin{ "FAK", "KATEDRA", "NOBOR", "OBOR", "RN_MISTNOST", "STUPR", "USTAV" };
  // Kept for FieldLine, which takes from it whatever the panel does not let the user change.
  field_ = field;
  const int function = field.Function.toInt();
  const bool number = field.DataType == 'I', longText = field.DataType == 'M';
  QStringList names{ "Kód", "Název", "Anglický název" };
  if (inLatin.contains(field.CodeList)) names << "Latinský název";
  RGCiselnik.SetItems(names);
  RGCiselnik.SetItemIndex(1);
  // In the agenda of subjects, a subject's own code gets no choice of names.
  RGCiselnik.SetVisible(field.Coded() && !(agenda == tbPOVINN && field.CodeList == "POVINN"));
  RGDatum.SetItemIndex(0);
  RGDatum.SetVisible(field.DataType == 'D' && !field.Coded());
  ShowDecimals(function);
  // Offered just where the function is free to carry the decimals. A number with another function
  // keeps it, because FieldLine takes the function of the catalogue when this group is hidden.
  RGDesetiny.SetVisible(number && !field.Coded() && (function == 0 || (function >= 101 && function <= 109)));
  LPolozka.SetText(field.Name);
  ENadpis.SetText(ProposedHeading(field).left(ENadpis.MaxLength()));
  // A long text gets the largest width that FieldLine accepts, and its edit is hidden below.
  ESirka.SetText(longText ? "999" : field.Width.isEmpty() ? "20" : field.Width);
  SetVisible({ LSirka, ESirka }, !longText);
  // Numbers are offered the sum, other short values capitals and centring; so the marks that share
  // one flag in FieldLine are not offered together.
  SetVisible({ ChBVelka, ChBStred }, !longText && !number);
  ChBScitat.SetVisible(number && function != 5);
  for (TCheckBox* box : { &ChBVelka, &ChBStred, &ChBScitat }) box->SetChecked(false);
}

// Needs ShowItemPanel for the same field before it: the mode in the line means a form of date or a
// name of a code, and the visible group tells which.
void FieldPanel::ShowFieldSettings(const QString& line) {
  (RGDatum.Visible() ? RGDatum : RGCiselnik).SetItemIndex(GetLayoutItemMode(line));
  ShowDecimals(GetLayoutItemFunction(line));
  ENadpis.SetText(GetLayoutItemHeading(line));
  ESirka.SetText(QString::number(GetLayoutItemWidth(line)));
  ChBVelka.SetChecked(IsLayoutItemUpper(line));
  ChBStred.SetChecked(IsLayoutItemCentred(line));
  ChBScitat.SetChecked(IsLayoutItemSummed(line));
}

std::optional<QString> FieldPanel::FieldLine() {
  const auto width = NumberIn(ESirka, "Šířku", 1, 999);
  if (!width) return {};
  const bool upper = ChBVelka.Checked(), centred = ChBStred.Checked();
  // A field that is neither coded nor a date has mode 0.
  const int mode = RGCiselnik.Visible() ? RGCiselnik.ItemIndex() : RGDatum.Visible() ? RGDatum.ItemIndex() : 0;
  const int decimals = RGDesetiny.ItemIndex();
  // The reverse of ShowDecimals: index 2, "vždy 3", gives function 103.
  const QString ofNumber = decimals > 0 ? QString::number(kNoDecimals + decimals) : QString();
  // One character holds all the marks: x for a sum, C for capitals and centred, U for capitals, c
  // for centred. The heading font is the usual one until ApplyHeadingFonts sets it by the item's
  // place in the list. A mode of -1, when nothing is chosen in the group, becomes 0.
  return ComposeDataItem(field_, { .Width = *width,
                                   .Flag = ChBScitat.Checked() ? 'x'
                                           : upper             ? (centred ? 'C' : 'U')
                                           : centred           ? 'c'
                                                               : ' ',
                                   .Mode = std::max(0, mode),
                                   .Function = RGDesetiny.Visible() ? ofNumber : field_.Function,
                                   .Heading = ENadpis.Text(),
                                   .HeadingFont = DefaultPrintFontSpec });
}

// ---- a special

const std::vector<ItemType> SpecialPanel::kOfAllBands{ itNewLine, itRule,  itBar,   itText, itTitle,
                                                       itBlanks,  itRun,   itShift, itFont, itHeadingFont,
                                                       itCentre,  itRight, itUnder };

Item SpecialPanel::SpecialBox() {
  const Item values =
      Lines({ { LText("Text"), EText },
                              { LZnak("Znak"), EZnak },
                              { LPocet("Počet"), EPocet },
                              { LVpravo("Vpravo"), EVpravo },
                              { LDolu("Dolů"), EDolu },
                              { LPodCo("Pod co"), CBPodCo },
                              { LSoucet("Součet za"), CBSoucet } });
  return In(GBSpeciality(" Speciality "), { RGSpec, values, Row({ BPismo("Pí&smo..."), Fill(LUkazka("Ábč")) }),
                                            Row({ Spring, SBUlozSpec("&Přidat") }) });
}

void SpecialPanel::ConnectSpecial(const Event& changed, const FieldCatalogue& catalogue) {
  QStringList kinds;
  // The buttons must keep the order of kOfAllBands, as ShowSpecial turns a kind into the index of
  // its button by its place there.
  for (const ItemType type : kOfAllBands) kinds << (type == itRun ? "Znak" : SpecialItemCaption(type));
  RGSpec.SetItems(kinds);
  RGSpec.SetColumns(2);
  RGSpec.SetFieldLabel("Druh speciality");
  EText.SetMaxLength(100);
  EZnak.SetMaxLength(1);
  EPocet.SetMaxLength(3);
  for (TEdit* shift : { &EVpravo, &EDolu }) {
    shift->SetMaxLength(5);
    shift->SetHint("V bodech tiskárny: 24 bodů je asi 1 mm");
  }
  // The list and the combo box grow side by side, so that SpecialLine can use the index in one for
  // the other. Neither is emptied here, so a second call would double the fields.
  for (const CatalogueField& field : catalogue) {
    if (field.DataType != 'I' || field.Function == "5") continue;
    summable_.push_back(field);
    CBSoucet.Add(field.Name, field.Number);
  }
  EText.OnChange = EZnak.OnChange = EPocet.OnChange = EVpravo.OnChange = EDolu.OnChange = changed;
  CBPodCo.OnChange = CBSoucet.OnChange = changed;
  BPismo.OnClick = [this, changed](TComponent* sender) {
    TFontDialog dialog;
    dialog.Chosen = font_;
    // Giving up the dialog keeps the old font and reports no change.
    if (!dialog.Execute()) return;
    ShowFont(dialog.Chosen);
    changed(sender);
  };
}

void SpecialPanel::ShowFont(const TextFont& font) {
  constexpr int kLargestSample = 24;
  font_ = font;
  TextFont sample = font;
  // Just the sample is made smaller: a font of 36 points is shown in 24, but font_ keeps 36 for
  // the line.
  sample.Size = std::min(font.Size, kLargestSample);
  LUkazka.SetFont(sample);
}

void SpecialPanel::FillSubItemCombo(const QStringList& lines, int position) {
  CBPodCo.SetItems({});
  // Each entry carries the item's place in the list, which differs from its place in the combo box
  // as soon as some item is left out.
  for (const int index : AnchorCandidates(lines, position)) CBPodCo.Add(DescribeLayoutItem(lines[index]), index);
  CBPodCo.SetItemIndex(CBPodCo.Count() > 0 ? 0 : -1);
}

void SpecialPanel::ShowSpecial(std::optional<ItemType> type, const QStringList& lines, int position) {
  // Without a kind, type_ still gets a value, but the comparisons below use the empty type and
  // match nothing.
  type_ = type.value_or(itNewLine);
  const auto place = std::ranges::find(kOfAllBands, type);
  // A page sum is not among kOfAllBands, so it leaves no button chosen.
  RGSpec.SetItemIndex(place == kOfAllBands.end() ? -1 : int(place - kOfAllBands.begin()));
  const bool hasLength = IsOneOf(QChar(type_), "KLR");
  SetVisible({ LText, EText }, type == itText || type == itTitle);
  SetVisible({ LZnak, EZnak }, type == itRun);
  SetVisible({ LPocet, EPocet }, type == itRun || type == itBlanks || hasLength);
  SetVisible({ LVpravo, EVpravo, LDolu, EDolu }, type == itShift);
  SetVisible({ BPismo, LUkazka }, type == itFont || type == itHeadingFont);
  SetVisible({ LPodCo, CBPodCo }, type == itUnder);
  SetVisible({ LSoucet, CBSoucet }, type == itPageSum);
  LPocet.SetText(hasLength ? "délka" : "Počet");
  EText.SetText({});
  EZnak.SetText({});
  // Usual counts: 30 for the kinds with a length, 20 for blanks, 1 for a run of characters.
  EPocet.SetText(hasLength ? "30" : type == itBlanks ? "20" : "1");
  EVpravo.SetText("0");
  EDolu.SetText("0");
  ShowFont(ReadFontSpec(DefaultPrintFontSpec));
  FillSubItemCombo(lines, position);
  CBSoucet.SetItemIndex(HasPageSums() ? 0 : -1);
}

// Without a match the choice stays as it was, here the one made by ShowSpecial.
static void SelectByData(TComboBox& combo, const QVariant& data) {
  for (int i = 0; i < combo.Count(); ++i) {
    if (combo.Data(i) == data) combo.SetItemIndex(i);
  }
}

// Relies on ShowSpecial having been called for the kind of this line, since type_ and the visible
// controls decide what is read from it.
void SpecialPanel::ShowSpecialSettings(const QString& line) {
  if (EText.Visible()) EText.SetText(GetLayoutItemText(line));
  if (EZnak.Visible()) EZnak.SetText(GetLayoutItemChar(line));
  if (EPocet.Visible()) EPocet.SetText(QString::number(GetLayoutItemCount(line)));
  if (BPismo.Visible()) ShowFont(ReadFontSpec(GetLayoutItemParam(line)));
  if (type_ == itUnder) SelectByData(CBPodCo, GetLayoutItemAnchor(line));
  if (type_ == itPageSum) SelectByData(CBSoucet, GetLayoutItemFieldNo(line));
  if (type_ != itShift) return;
  EVpravo.SetText(QString::number(GetLayoutItemShift(line).x()));
  EDolu.SetText(QString::number(GetLayoutItemShift(line).y()));
}

// The parameter of a special is made of parts of fixed width, so each part is padded to its full
// size even when it is short or empty.
std::optional<QString> SpecialPanel::SpecialLine() {
  if (EText.Visible()) return ComposeTextItem(EText.Text(), type_);
  if (BPismo.Visible()) return ComposeSpecialItem(type_, MakeFontSpec(font_));
  if (EPocet.Visible()) {
    const auto count = NumberIn(EPocet, "Počet znaků", 0, 999);
    // One place for the character and three for the count: * and 12 give *12 and a blank. Kinds
    // without a character leave the first place blank.
    if (!count) return {};
    return ComposeSpecialItem(type_, PadOrCut(EZnak.Text(), 1) + PadOrCut(*count, 3));
  }
  if (type_ == itShift) {
    // The bounds are what five characters can hold, the minus sign included.
    const auto right = NumberIn(EVpravo, "Posun vpravo", -9999, 99999);
    // Asked only when the first number is right, so that the user gets one message at a time.
    const auto down = right ? NumberIn(EDolu, "Posun dolů", -9999, 99999) : std::nullopt;
    if (!down) return {};
    return ComposeSpecialItem(type_, PadOrCut(*right, 5) + PadOrCut(*down, 5));
  }
  if (type_ != itUnder && type_ != itPageSum) return ComposeSpecialItem(type_);
  const int chosen = (type_ == itUnder ? CBPodCo : CBSoucet).ItemIndex();
  // Happens when no earlier line offers an anchor, or no field can be summed.
  if (chosen < 0) {
    Beep();
    return {};
  }
  if (type_ == itPageSum) return ComposePageSumItem(summable_.at(chosen));
  // Writes the place in the list, not the index in the combo box: with candidates 0, 2 and 5, the
  // third gives 5.
  return ComposeSpecialItem(type_, PadOrCut(CBPodCo.Data(chosen).toString(), 3));
}
