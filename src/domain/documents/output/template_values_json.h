// The values from which the web application lays out a letter of a text template, as the JSON of its hand-over row.
// The text is bound as it is: no quote in it needs replacing.
#pragma once

struct TemplateValues {  // lines "name:value"; a list whose first line has no name travels as an array of its lines
  QStringList Texts = {}, Areas = {}, Codes = {};
  QStringList Choices = {}, MultiChoices = {};  // the items of the latter are separated by ";"
};

struct TemplateSignatory {
  QString HandledBy = {};                   // "inp_vyrizuje"
  std::optional<QString> Responsible = {};  // "inp_zaspravnost"; none: it is not sent
  QString Name = {}, Function = {}, FunctionEn = {};
  QString ReferenceNumber = {}, Author = {};
  QString EvenPages = {};  // "suda"
  QString SignatureType = {};
};

struct TemplateLetterValues {
  QString Faculty = {};  // empty: the values alone
  QString Language = {}, Ident = {};
  QString Type = {}, Original = {};  // the code of the template type; the copy type
  QString RecordId = {}, RequestId = {};
  bool NoSeal = false;   // tells the web application not to seal
  bool Colours = false;  // a preview shows the filled values in colour
  std::optional<TemplateSignatory> Signatory = {};
  TemplateValues Values = {};
};
QString BuildTemplatePrintJson(const TemplateLetterValues& letter);
