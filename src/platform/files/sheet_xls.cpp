#include <bit>

#include <QColor>
#include <QtEndian>

#include "platform/files/compound_file.h"
#include "platform/files/sheet.h"

namespace {

constexpr int kMostRows = 65536, kMostColumns = 256, kLongestRecord = 8224, kStyleLooks = 15;

// A record of the file: put together number by number.
struct Record {
  QByteArray Bytes;
  Record& Byte(int value) { return Bytes += char(value), *this; }
  Record& Short(int value) { return Number(quint16(value)); }
  Record& Long(quint32 value) { return Number(value); }
  Record& Real(double value) { return Number(std::bit_cast<quint64>(value)); }
  Record& Characters(const QString& text) {  // without their length
    for (const QChar character : text) Short(character.unicode());
    return *this;
  }
  Record& Name(const QString& text) { return Byte(int(text.size())).Byte(1).Characters(text); }

 private:
  template <class T>
  Record& Number(T value) {
    value = qToLittleEndian(value);
    Bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    return *this;
  }
};

void Put(QByteArray& file, int kind, const Record& record) {
  file += Record().Short(kind).Short(int(record.Bytes.size())).Bytes + record.Bytes;
}

void Begin(QByteArray& file, int kind) {
  Put(file, 0x0809, Record().Short(0x0600).Short(kind).Short(0x0DBB).Short(0x07CC).Long(0x41).Long(6));
}

// The texts of all cells, each once, in records of limited length: a text may go on in the next one, which then
// says again how its characters are kept.
class Texts {
 public:
  int NumberOf(const QString& text) {
    ++uses_;
    const auto [entry, fresh] = numbers_.try_emplace(text, int(order_.size()));
    if (fresh) order_.push_back(&entry->first);
    return entry->second;
  }
  void WriteTo(QByteArray& file) const {
    int kind = 0x00FC;
    Record record;
    record.Long(quint32(uses_)).Long(quint32(order_.size()));
    const auto Next = [&] {
      Put(file, kind, record);
      kind = 0x003C;
      record = {};
    };
    for (const QString* text : order_) {
      if (record.Bytes.size() + 5 > kLongestRecord) Next();
      record.Short(int(text->size())).Byte(1);
      for (qsizetype at = 0; at < text->size();) {
        const qsizetype room = (kLongestRecord - record.Bytes.size()) / 2;
        if (room == 0) {
          Next();
          record.Byte(1);
          continue;
        }
        record.Characters(text->mid(at, room));
        at += room;
      }
    }
    Next();
  }

 private:
  std::map<QString, int> numbers_;
  std::vector<const QString*> order_;
  int uses_ = 0;
};

// The file knows 56 colours: those in use, then a spread for the user who goes on.
std::vector<QRgb> PaletteOf(const Sheet& sheet) {
  std::vector<QRgb> colors;
  const auto Add = [&](QRgb color) {
    if (colors.size() < 56 && std::find(colors.begin(), colors.end(), color) == colors.end()) colors.push_back(color);
  };
  for (const CellLook& look : sheet.Looks) Add(look.Ink.Stored < 0 ? qRgb(0, 0, 0) : ScreenColor(look.Ink).rgb());
  for (int i = 0; i < 27; ++i)
    Add(qRgb(std::min(i % 3 * 128, 255), std::min(i / 3 % 3 * 128, 255), std::min(i / 9 * 128, 255)));
  for (int grey = 4; colors.size() < 56; grey += 4) Add(qRgb(grey, grey, grey));
  return colors;
}

void PutLooks(QByteArray& file, const Sheet& sheet) {
  const std::vector<QRgb> palette = PaletteOf(sheet);
  const auto PutFont = [&](const CellLook& look) {
    const QRgb color = look.Ink.Stored < 0 ? qRgb(0, 0, 0) : ScreenColor(look.Ink).rgb();
    const auto found = std::find(palette.begin(), palette.end(), color);
    const TextFont& font = look.Font;
    Put(file, 0x0031,
        Record()
            .Short(20 * std::abs(font.Size))
            .Short(font.Bold + font.Italic * 2 + font.Underline * 4 + font.StrikeOut * 8)
            .Short(found == palette.end() ? 0x7FFF : int(found - palette.begin()) + 8)
            .Short(font.Bold ? 700 : 400)
            .Short(0)
            .Byte(font.Underline)
            .Byte(0)
            .Byte(0)
            .Byte(0)
            .Name(font.Family.left(31)));
  };
  for (int i = 0; i < 4; ++i) PutFont(sheet.Looks[0]);  // there is no font number 4: those of the looks begin at 5
  for (const CellLook& look : sheet.Looks) PutFont(look);
  for (size_t i = 0; i < sheet.Looks.size(); ++i) {
    const QString& format = sheet.Looks[i].Format;
    if (format != "General")
      Put(file, 0x041E, Record().Short(164 + int(i)).Short(int(format.size())).Byte(1).Characters(format));
  }
  for (int i = 0; i < kStyleLooks; ++i)
    Put(file, 0x00E0,
        Record().Short(0).Short(0).Short(0xFFF5).Byte(0x20).Byte(0).Byte(0).Byte(0xF4).Long(0).Long(0).Short(0x20C0));
  static constexpr int alignments[] = { 0, 1, 3, 2 };
  for (size_t i = 0; i < sheet.Looks.size(); ++i) {
    const CellLook& look = sheet.Looks[i];
    Put(file, 0x00E0,
        Record()
            .Short(int(i) + 5)
            .Short(look.Format == "General" ? 0 : 164 + int(i))
            .Short(1)
            .Byte(0x20 + 8 * look.Lines + alignments[int(look.Alignment)])
            .Byte(0)
            .Byte(0)
            .Byte(0xF8)
            .Long(0)
            .Long(0)
            .Short(0x20C0));
  }
  Put(file, 0x0293, Record().Short(0x8000).Byte(0).Byte(0xFF));
  Record colors;
  colors.Short(int(palette.size()));
  for (const QRgb color : palette) colors.Byte(qRed(color)).Byte(qGreen(color)).Byte(qBlue(color)).Byte(0);
  Put(file, 0x0092, colors);
}

QByteArray CellsOf(const Sheet& sheet, Texts& texts, int columns) {
  QByteArray file;
  Begin(file, 0x0010);
  for (const auto& [column, width] : sheet.Widths) {
    if (column <= kMostColumns)
      Put(file, 0x007D,
          Record()
              .Short(column - 1)
              .Short(column - 1)
              .Short(int((width + 0.7109375) * 256))
              .Short(kStyleLooks)
              .Short(0)
              .Short(0));
  }
  Put(file, 0x0200, Record().Long(0).Long(quint32(sheet.Rows.size())).Short(0).Short(columns).Short(0));
  for (size_t row = 0; row < sheet.Rows.size(); ++row) {
    qsizetype lines = 1;  // programs do not fit the height of a row to its texts by themselves
    for (const SheetCell& cell : sheet.Rows[row]) lines = std::max(lines, cell.Text.count('\n') + 1);
    if (lines > 1)
      Put(file, 0x0208,
          Record()
              .Short(int(row))
              .Short(0)
              .Short(columns)
              .Short(std::min(int(lines) * 255, 8190))
              .Short(0)
              .Short(0)
              .Long(0x000F0140));
    for (size_t column = 0; column < sheet.Rows[row].size(); ++column) {
      const SheetCell& cell = sheet.Rows[row][column];
      if (cell.Empty() && !cell.Look) continue;
      Record record;
      record.Short(int(row)).Short(int(column)).Short(kStyleLooks + cell.Look);
      if (cell.Number) {
        Put(file, 0x0203, record.Real(*cell.Number));
      } else if (cell.Text.isEmpty()) {
        Put(file, 0x0201, record);
      } else {
        Put(file, 0x00FD, record.Long(quint32(texts.NumberOf(QString(cell.Text).remove('\r')))));
      }
    }
  }
  Put(file, 0x023E, Record().Short(0x06B6).Short(0).Short(0).Long(64).Short(0).Short(0).Long(0));
  Put(file, 0x000A, {});
  return file;
}

}  // namespace

QByteArray XlsOf(const Sheet& sheet) {
  size_t columns = 0;
  for (const std::vector<SheetCell>& cells : sheet.Rows) columns = std::max(columns, cells.size());
  if (sheet.Rows.size() > kMostRows || columns > kMostColumns) {
    throw Error(QString("Do souboru .xls se vejde nejvýše %1 řádků a %2 sloupců, uložte tabulku jako .xlsx.")
                    .arg(kMostRows)
                    .arg(kMostColumns));
  }
  Texts texts;
  const QByteArray cells = CellsOf(sheet, texts, int(columns));
  QByteArray file;
  Begin(file, 0x0005);
  Put(file, 0x0042, Record().Short(1200));
  Put(file, 0x003D,
      Record().Short(0).Short(0).Short(0x3A5C).Short(0x23BE).Short(0x38).Short(0).Short(0).Short(1).Short(600));
  PutLooks(file, sheet);
  QByteArray after;
  texts.WriteTo(after);
  Put(after, 0x000A, {});
  const Record name = Record().Byte(0).Byte(0).Name(sheet.Name);
  const qsizetype start = file.size() + 4 + 4 + name.Bytes.size() + after.size();  // where the cells begin
  Put(file, 0x0085, { Record().Long(quint32(start)).Bytes + name.Bytes });
  return CompoundFile("Workbook", file + after + cells);
}
