// The wording of letters. It stands in the files of ../texts, which are built into the programs; an office replaces
// single texts by a file of the same name in the folder LetterTextFolder. README.md describes the files.
#pragma once

// A text lacks a value that its file declares as needed: the letter must not leave the house. README.md shows how.
struct LetterLacks : Error {
  explicit LetterLacks(const QStringList& values, bool ofDialog)
      : Error("Písemnost nelze vytvořit, chybí: " + values.join(", ") + "."), Values(values), OfDialog(ofDialog) {}
  QStringList Values;
  bool OfDialog;  // one of them is typed in the print dialog, so the letters of a whole list lack it
};

// Set by the tools: sees each value that a text shows, and may empty it.
inline std::function<void(const QString& name, QString& value)> OnLetterValue;

class LetterWording {
 public:
  // A value is a text, a number or a flag.
  LetterWording(const QString& file, bool english, const QVariantMap& values = {});
  void Add(const QVariantMap& values);

  // The text of that name with its placeholders filled. Throws Error for a text or a placeholder that is not known, and
  // LetterLacks.
  QString operator()(const QString& name, const QVariantMap& more = {}) const;
  QStringList Paragraphs(const QString& name) const;  // those of one text, which empty lines separate; none is empty

 private:
  struct Versions {
    std::optional<QString> Czech, English;
  };
  using Texts = QMap<QString, Versions>;
  static Texts Parse(const QString& file, const QString& content);
  const Texts& TextsOf(const QString& file) const;
  class Filler;
  QString Filled(const QString& name, const QVariantMap& values) const;

  QString file_;
  bool english_;
  QVariantMap values_;
  mutable std::map<QString, Texts> read_;
};

// The content of every file in ../texts by its name without the ending; the build writes it.
const std::map<QString, const char*>& BuiltInLetterTexts();
