/*
 * Turns the field lines of a text template into input controls and the answers back into
 * "name:value" lines. The form loads the Czech and the English template, builds a separate field
 * list for both, and shows the one whose radio button is checked; validation and reading go to
 * that same list. A field list creates its controls once and keeps for each field a function that
 * reads the control later, so the controls must live as long as the list.
 */
#include "domain/letters/options/template_values_form.h"

#include <QRegularExpression>
#include <deque>

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "platform/ui/pictures.h"
#include "shell/message_window.h"

class TemplateFieldList {  // declared in the header
 public:
  // The letter is "C" for the Czech template and "A" for the English one; the names of the controls carry it.
  TemplateFieldList(const TemplateFields& fields, const QString& letter);
  Items Layout() const { return lines_.empty() ? Items() : Items{ Lines(lines_) }; }
  bool Validate() const;
  TemplateValues Values() const;

 private:
  // The member pointer says to which list of TemplateValues the answer is added, so that Values
  // can treat fields of different kinds alike.
  struct Asked {
    QStringList TemplateValues::*List;
    QString Name;
    std::function<QString()> Value;
  };
  // A code field that Validate looks up in its table; the label is for the message.
  struct Coded {
    TEdit* Edit;
    QString Table, Label;
  };

  // Creates a control that the list owns and numbers it by prefix from 0: the first two text
  // fields of the Czech template are EC_0 and EC_1. The returned reference stays valid while more
  // controls are added, because the control itself lies on the heap and just its pointer is stored
  // in the deque.
  template <class Control>
  Control& Make(const QString& prefix) {
    controls_.push_back(std::make_unique<Control>(prefix + QString::number(made_[prefix]++)));
    return static_cast<Control&>(*controls_.back());
  }
  void AddText(QStringList TemplateValues::*list, TControl& control, const QString& line);
  void AddCode(const QString& line);
  void AddChoice(const QString& line, bool several);

  const QString letter_;
  std::map<QString, int> made_;
  std::deque<std::unique_ptr<TControl>> controls_;
  std::vector<Items> lines_;
  std::vector<Asked> asked_;
  std::vector<Coded> codes_;
};

// The Unicode option lets \w match letters with diacritics. A line that does not fit the pattern
// gives an empty string, not an error, so its field appears without a name and label.
static QString Part(const char* pattern, const QString& line, int group) {
  return QRegularExpression(pattern, QRegularExpression::UseUnicodePropertiesOption)
      .match(line)
      .captured(group)
      .trimmed();
}

// A label takes a single & as the mark of a shortcut key, so it is doubled to be shown.
static Item FieldLabel(QString text) { return Label(text.replace("&", "&&")); }

// The kinds are laid out in this fixed order, whatever their order in the template.
TemplateFieldList::TemplateFieldList(const TemplateFields& fields, const QString& letter) : letter_(letter) {
  for (const QString& line : fields.Texts) AddText(&TemplateValues::Texts, Make<TEdit>("E" + letter + "_"), line);
  for (const QString& line : fields.Areas) {
    TMemo& memo = Make<TMemo>(letter == "C" ? "MAREA_" : "MAAREA_");
    memo.SetHeight(70);
    AddText(&TemplateValues::Areas, memo, line);
  }
  for (const QString& line : fields.Codes) AddCode(line);
  for (const QString& line : fields.Choices) AddChoice(line, false);
  for (const QString& line : fields.MultiChoices) AddChoice(line, true);
}

// The line "note:Remark" gives a control labelled Remark whose answer is returned as "note:" and
// the typed text. The control is captured by reference and read when Values is called.
void TemplateFieldList::AddText(QStringList TemplateValues::*list, TControl& control, const QString& line) {
  const char* form = R"(^(\w+):(.*)$)";
  lines_.push_back({ FieldLabel(Part(form, line, 2)), control });
  asked_.push_back({ list, Part(form, line, 1), [&control] { return control.Text(); } });
}

// The line "FAK__unit:Faculty" gives the table FAK, the field unit and the label Faculty. The
// first group is greedy, so in a line with several double underscores the last one separates the
// table from the field.
void TemplateFieldList::AddCode(const QString& line) {
  const char* form = R"(^(\w+)__(\w+):(.*)$)";
  const QString table = Part(form, line, 1).toUpper(), label = Part(form, line, 3);
  TEdit& code = Make<TEdit>("E" + letter_ + "kod_");
  TEdit& name = Make<TEdit>("E" + letter_ + "2_");
  TSpeedButton& picker = Make<TSpeedButton>("B" + letter_ + "_");
  code.SetLetters(Letters::Upper);
  // The handlers outlive this call, so they copy the table name; the controls may be captured by
  // reference because the list owns them.
  code.OnChange = [&code, &name, table](TComponent*) { name.SetText(GetCodeName(table, code.Text().trimmed())); };
  name.SetEnabled(false);
  picker.OnClick = [&code, &name, table](TComponent*) {
    try {
      PickCodeIntoControls({ .Table = table }, { &code, &name });
    } catch (const Error& error) {
      ShowMsg("Tisk. šablona, otevření číselníku " + table + ": " + error.Text);
    }
  };
  // The global Coded builds the row of controls. Inside the class the bare name would mean the
  // struct.
  lines_.push_back({ FieldLabel(label), ::Coded(code, name, picker) });
  asked_.push_back({ &TemplateValues::Codes, Part(form, line, 2), [&code] { return code.Text(); } });
  codes_.push_back({ &code, table, label });
}

// The line "agree:[A|Ano|Yes;N|Ne|No] Consent" gives the field agree, the codes A and N, and the
// label Consent.
void TemplateFieldList::AddChoice(const QString& line, bool several) {
  const char* form = R"(^([^:]+):\s*\[(.*)\]\s*(.*)$)";
  QStringList codes, names;
  for (const QString& item : Part(form, line, 2).split(';')) {
    const QStringList parts = item.split('|');  // the code, the Czech and the English name
    // An incomplete item is left out of both lists, so that the position of a name still leads to
    // its code.
    if (parts.size() < 3) continue;
    codes << parts[0].trimmed();
    names << parts[1].trimmed();
  }
  const QString english = letter_ == "A" ? "A" : "", field = Part(form, line, 1);
  TList* list = nullptr;
  if (several) {
    TCheckListBox& boxes = Make<TCheckListBox>("CHL" + english + "CASTM_");
    boxes.SetHeight(70);
    // The codes are copied into the function, as the local list is gone when it runs. With the
    // first and third of A, B, C ticked the answer is "A;C"; with nothing ticked it is empty.
    asked_.push_back({ &TemplateValues::MultiChoices, field, [&boxes, codes] {
                        QStringList chosen;
                        for (int i = 0; i < codes.size(); ++i) {
                          if (boxes.Checked(i)) chosen << codes[i];
                        }
                        return chosen.join(';');
                      } });
    list = &boxes;
  } else {
    list = &Make<TComboBox>("CB" + english + "CAST_");
    // With nothing selected the index is -1, for which value() returns an empty string.
    asked_.push_back({ &TemplateValues::Choices, field, [list, codes] { return codes.value(list->ItemIndex()); } });
  }
  list->SetItems(names);
  lines_.push_back({ FieldLabel(Part(form, line, 3)), *list });
}

// Stops at the first code that its table does not contain and names the field by its label.
bool TemplateFieldList::Validate() const {
  for (const Coded& code : codes_) {
    if (CodeExists({ .Table = code.Table, .Code = code.Edit->Text().trimmed(), .ReportErrors = true })) continue;
    return !ShowMsgAndFocus(*code.Edit, Quoted(code.Label) + ": zadaný kód v číselníku neexistuje");
  }
  return true;
}

// A field left empty is still listed, as "name:" with nothing after it.
TemplateValues TemplateFieldList::Values() const {
  TemplateValues values;
  for (const Asked& field : asked_) values.*field.List << field.Name + ":" + field.Value().trimmed();
  return values;
}

// Works on its own copy of the search. A missing template is accepted quietly, since the other
// language may have one; a failed search ends the construction with Abort.
static PrintTemplate TemplateIn(const QString& language, TemplateSearch search) {
  search.Language = language;
  search.ShowMessages = false;
  const PrintTemplate found = LoadPrintTemplate(search);
  if (found.Id < 0) throw Abort();
  return found;
}

TFTiskSablona::TFTiskSablona(const TemplateSearch& search)
    : TVanteroForm("FTiskSablona", "Tisk ze šablony - nastavení hodnot ze šablony") {
  // Both languages are searched even if the search fixes one, so that the other can stand in for
  // it.
  const PrintTemplate czech = TemplateIn("CZE", search), english = TemplateIn("ENG", search);
  if (!czech.Found() && !english.Found()) throw Error("Nepodařilo se nalézt šablonu.");
  // A template that was not found has no fields, so its list is empty and its panel stays blank.
  czech_ = std::make_unique<TemplateFieldList>(czech.Fields, "C");
  english_ = std::make_unique<TemplateFieldList>(english.Fields, "A");
  Body({ In(pJazyk, { Row({ Label("Tisknout:"), rbCj("česky"), rbAj("anglicky"), Spring, lblLadeni }) }),
         In(pCj, czech_->Layout()), In(pAj, english_->Layout()), Spring });
  rbCj.OnClick = rbAj.OnClick = [this](TComponent*) {
    pCj.SetVisible(rbCj.Checked());
    pAj.SetVisible(rbAj.Checked());
  };
  // English is preselected when it is the sole template, or when it was asked for and found. If
  // "ENG" is asked for and just the Czech one exists, Czech is checked and Language() returns
  // "CZE".
  const bool inEnglish = !czech.Found() || (search.Language == "ENG" && english.Found());
  (inEnglish ? rbAj : rbCj).SetChecked(true);
  rbCj.SetEnabled(czech.Found());
  rbAj.SetEnabled(english.Found());
  // A language given by the caller locks the switch.
  pJazyk.SetEnabled(search.Language.isEmpty());
  lblLadeni.SetVisible(IsDebugSession);
  // The values are passed in one call, so a percent sign within a filter is not taken for a
  // placeholder.
  lblLadeni.SetText(QString("Šablona č.: %1   ID: %2   Filtr: %3   ID (aj): %4   Filtr (aj): %5")
                        .arg(search.Code, QString::number(czech.Id), DefaultIfEmpty(czech.Filter, "-"),
                             QString::number(english.Id), DefaultIfEmpty(english.Filter, "-")));
}

// Defined here because destroying the unique_ptr members needs the complete TemplateFieldList,
// which the header just declares.
TFTiskSablona::~TFTiskSablona() = default;

bool TFTiskSablona::ValidateTemplateValues() { return (rbAj.Checked() ? english_ : czech_)->Validate(); }

TemplateValues TFTiskSablona::Values() const { return (rbAj.Checked() ? english_ : czech_)->Values(); }

// The empty language leaves the switch between both templates usable. The row may be local, as the
// form uses it during construction and keeps no reference to it.
static const Picture picture("FTiskSablona", [](const QString& type) {
  QueryRows study = Rows("select * from STUD where SIDENT = 1");
  return new TFTiskSablona({ .Record = study, .Code = DefaultIfEmpty(type, "PRODLVIZ"), .Language = {} });
});
