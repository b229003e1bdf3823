/*
 * Turns the text files of letters into finished wording. The built-in file is parsed once for the
 * program; each LetterWording lays the office's own file over a copy and keeps the result. A
 * Filler then reads one text from left to right, putting values, choices and other texts in place
 * of the braces, and notes needed values that are empty. Paragraph ends travel as a separator of
 * their own until the text is handed out as one string or as a list.
 */
#include "domain/letters/engine/letter_wording.h"

#include <QDir>

#include "platform/desktop/settings_store.h"
#include "platform/files/file_bytes.h"
#include "shell/organisation_settings.h"

// Differs from CR, so a line end inside a value does not split a paragraph.
static const QChar kParagraphEnd = QChar::ParagraphSeparator;
static const QChar kNeeded = '!';  // begins the line that declares a needed value, and its name among the texts

static Error Fault(const QString& place, const QString& what) {
  return Error("Chyba v textu písemnosti (" + place + "): " + what);
}

LetterWording::LetterWording(const QString& file, bool english, const QVariantMap& values)
    : file_(file), english_(english), values_(values) {}

// A value of the same name is replaced.
void LetterWording::Add(const QVariantMap& values) { values_.insert(values); }

LetterWording::Texts LetterWording::Parse(const QString& file, const QString& content) {
  Texts texts;
  // Where the next lines belong: the text last named and its language version. Both point into the
  // map, whose entries stay in place when others are added.
  Versions* versions = nullptr;
  QString* text = nullptr;
  bool afterEmptyLine = false;
  int number = 0;
  for (const QString& written : content.split('\n')) {
    const QString line = written.trimmed();
    const auto fault = [&](const QString& what) { return Fault(file + ", řádek " + QString::number(number), what); };
    ++number;
    if (written.startsWith('#')) continue;
    if (line.isEmpty()) {
      afterEmptyLine = true;
      continue;
    }
    if (written.startsWith(kNeeded)) {
      // "!name Jméno" is kept under the key "!name" with "Jméno" as its Czech text, which NoteGap
      // looks up.
      texts[line.section(' ', 0, 0)].Czech = line.section(' ', 1).trimmed();
    } else if (written.startsWith('[') && line.endsWith(']')) {
      const QString name = line.mid(1, line.size() - 2);
      if (texts.contains(name)) throw fault("text " + name + " je v souboru podruhé.");
      versions = &texts[name];
      // Without this, a line between [name] and cs: would be added to the text before instead of
      // being reported.
      text = nullptr;
    } else if (versions && (written.startsWith("cs:") || written.startsWith("en:"))) {
      text = &(written.startsWith("cs:") ? versions->Czech : versions->English).emplace(line.mid(3).trimmed());
    } else if (text) {
      // Lines are joined by a blank; one or more empty lines between them make a single paragraph
      // end.
      if (!text->isEmpty()) *text += afterEmptyLine ? kParagraphEnd : QChar(' ');
      *text += line;
    } else {
      throw fault("text má začínat řádkem [název] a řádkem cs: nebo en:.");
    }
    afterEmptyLine = false;
  }
  return texts;
}

// The office's file is read for every letter, so a correction holds at once.
const LetterWording::Texts& LetterWording::TextsOf(const QString& file) const {
  if (const auto known = read_.find(file); known != read_.end()) return known->second;
  static std::map<QString, Texts> parsed;
  if (!parsed.contains(file)) {
    const auto builtIn = BuiltInLetterTexts().find(file);
    if (builtIn == BuiltInLetterTexts().end()) throw Fault(file, "takový soubor textů není.");
    parsed[file] = Parse(file + ".txt", QString::fromUtf8(builtIn->second));
  }
  // A copy, so the office's changes do not reach the built-in texts that later letters start from.
  Texts texts = parsed[file];
  const QDir folder(QDir(SettingsFolder()).filePath(Settings().LetterTextFolder));
  if (const QString path = folder.filePath(file + ".txt"); QFile::exists(path)) {
    const QString content = QString::fromUtf8(LoadFile(path)).remove(QChar::ByteOrderMark);
    // fromUtf8 puts this character in place of bytes it cannot decode, so a file in another
    // encoding is refused instead of printed with gaps.
    if (content.contains(QChar::ReplacementCharacter)) throw Fault(path, "soubor není v kódování UTF-8.");
    const Texts own = Parse(path, content);
    for (auto text = own.begin(); text != own.end(); ++text) {
      if (!texts.contains(text.key())) throw Fault(path, "text " + text.key() + " program nezná.");
      // Each language is replaced by itself: a file with only cs: keeps the built-in English. An
      // empty cs: counts too and empties the text.
      if (text->Czech) texts[text.key()].Czech = text->Czech;
      if (text->English) texts[text.key()].English = text->English;
    }
  }
  return read_[file] = texts;
}

// Fills one text. Both branches of a choice are read, so that a fault shows whichever the person's data choose.
class LetterWording::Filler {  // declared in the header
 public:
  struct Gaps {
    QStringList Values = {};
    bool OfDialog = false;
  };
  Filler(const LetterWording& wording, const QVariantMap& values, Gaps& gaps, bool shown = true, int depth = 0)
      : wording_(wording), values_(values), gaps_(gaps), shown_(shown), depth_(depth) {}

  QString Fill(const QString& file, const QString& name) {
    // "invitations.title" is the text title of the file invitations; without a dot the name
    // belongs to the current file.
    file_ = name.contains('.') ? name.section('.', 0, 0) : file;
    name_ = name.section('.', -1);
    // Texts that refer to each other in a circle end here, at the ninth level, instead of
    // exhausting the stack.
    if (depth_ > kDeepest) throw FaultHere("texty odkazují jeden na druhý.");
    const Texts& texts = wording_.TextsOf(file_);
    const auto found = texts.find(name_);
    if (found == texts.end()) throw FaultHere("takový text není.");
    // Without an English version, an English letter shows the Czech one.
    text_ = wording_.english_ && found->English ? *found->English : found->Czech.value_or(QString());
    const QString filled = ReadUntil(u"}");
    if (at_ < text_.size()) throw FaultHere("závorka } nemá začátek.");
    return filled;
  }

 private:
  static constexpr int kDeepest = 8;
  Error FaultHere(const QString& what) const { return Fault(file_ + ".txt, " + name_, what); }

  bool Take(QChar character) { return at_ < text_.size() && text_[at_] == character && ++at_; }

  // Stops before the end character and leaves it to the caller. Inner placeholders consume their
  // own braces, and filled values are not read again, so a brace in a value is plain text.
  QString ReadUntil(QStringView ends) {
    QString filled;
    while (at_ < text_.size() && !ends.contains(text_[at_])) {
      if (Take('{'))
        filled += ReadPlaceholder();
      else
        filled += text_[at_++];
    }
    return filled;
  }

  QString ReadBranch(bool taken, QStringView ends) {
    // Inside a branch not taken, everything stays hidden, even the taken branch of an inner
    // choice; its empty values are no gaps.
    const bool shown = std::exchange(shown_, shown_ && taken);
    const QString branch = ReadUntil(ends);
    shown_ = shown;
    return branch;
  }

  void NoteGap(const QString& value) {
    // The text's own file is asked before common, and "!" before "!!", which marks a value of the
    // dialog. An undeclared value may stay empty.
    for (const QString& file : { file_, QString("common") }) {
      for (const QString& mark : { QString(kNeeded), QString(2, kNeeded) }) {
        const QString name = wording_.TextsOf(file).value(mark + value).Czech.value_or(QString());
        if (name.isEmpty()) continue;
        if (!gaps_.Values.contains(name)) gaps_.Values << name;
        gaps_.OfDialog |= mark.size() == 2;
        return;
      }
    }
  }

  QString ReadPlaceholder() {
    // The name may itself contain a placeholder, which is filled first: with kind = "Oral",
    // {@exam{kind}} shows the text examOral.
    const QString name = ReadUntil(u"?}");
    QString filled;
    if (name.startsWith('@')) {
      filled = Filler(wording_, values_, gaps_, shown_, depth_ + 1).Fill(file_, name.mid(1));
    } else {
      const auto value = values_.find(name);
      if (value == values_.end()) throw FaultHere("neznámý údaj {" + name + "}.");
      const bool flag = value->typeId() == QMetaType::Bool;
      filled = value->toString();
      // Must come before `set` is worked out, so that a value emptied here counts as missing.
      if (OnLetterValue && shown_ && !flag) OnLetterValue(name, filled);
      // A number 0 is set, for its text "0" is not empty; a text of blanks is not.
      const bool set = flag ? value->toBool() : !filled.trimmed().isEmpty();
      if (Take('?')) {
        const QString whenSet = ReadBranch(set, u"|}");
        const QString otherwise = Take('|') ? ReadBranch(!set, u"}") : QString();
        filled = set ? whenSet : otherwise;
      } else if (shown_ && !set) {
        NoteGap(name);
      }
    }
    if (!Take('}')) throw FaultHere("závorka {" + name + " nemá konec.");
    return filled;
  }

  const LetterWording& wording_;
  const QVariantMap& values_;
  Gaps& gaps_;
  bool shown_;  // false in a branch that is not taken
  int depth_;
  QString file_, name_, text_;
  qsizetype at_ = 0;
};

QString LetterWording::Filled(const QString& name, const QVariantMap& values) const {
  Filler::Gaps gaps;
  const QString filled = Filler(*this, values, gaps).Fill(file_, name);
  // Thrown only after the whole text is read, so the message names all its missing values at once.
  if (!gaps.Values.isEmpty()) throw LetterLacks(gaps.Values, gaps.OfDialog);
  return filled;
}

QString LetterWording::operator()(const QString& name, const QVariantMap& more) const {
  QVariantMap values = values_;
  values.insert(more);
  return Filled(name, values).replace(kParagraphEnd, '\r');
}

QStringList LetterWording::Paragraphs(const QString& name) const {
  QStringList paragraphs = Filled(name, values_).split(kParagraphEnd);
  // Split after filling, so a paragraph whose choice came out empty disappears.
  paragraphs.removeIf([](const QString& paragraph) { return paragraph.trimmed().isEmpty(); });
  return paragraphs;
}
