/*
 * Loads DBF tables into rows of text and saves them again. Load checks the head, gathers the
 * fields and sends each value of the records not marked as deleted through Read, which gives
 * dates, numbers and truth values one common form. Save does the reverse through Written, which
 * fills every value up to its fixed width. Long texts stand in a second file beside the table, and
 * the records hold only the numbers of their blocks.
 */
#include "platform/files/dbf_table.h"

#include <numeric>

#include <QDir>
#include <QFileInfo>
#include <QtEndian>

#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"

static constexpr char kDeleted = '*', kEndOfFile = 0x1A, kEndOfFields = 0x0D;
static constexpr int kLongTextWidth = 10, kBlock = 512, kLongestName = 10;
static constexpr qint64 kMostValues = 20'000'000;  // all of them are held in memory

// Asked only when the caller names no page; every mark outside the set, 0 included, counts as
// 1250.
static int CodePageOf(uchar language) {
  static const std::set<uchar> dos = { 0x1F, 0x22, 0x23, 0x40, 0x64, 0x87 };
  return dos.count(language) ? 852 : 1250;
}

// The file beside the table, with its name in any case and the ending of one of the makers.
static QString LongTextFile(const QString& table) {
  const QFileInfo info(table);
  for (const QFileInfo& other : info.dir().entryInfoList({ "*.dbt", "*.fpt" }, QDir::Files)) {
    if (other.completeBaseName().compare(info.completeBaseName(), Qt::CaseInsensitive) == 0) return other.filePath();
  }
  throw Error("K tabulce " + table + " chybí soubor s dlouhými texty.");
}

namespace {
// The long texts of a table, in whichever of the three kinds of file its maker used.
class LongTexts {
 public:
  LongTexts(const QString& table, uchar version) : path_(LongTextFile(table)), bytes_(LoadFile(path_)) {
    fox_ = path_.endsWith(".fpt", Qt::CaseInsensitive);
    if (bytes_.size() < 24) return;
    // The size of a block stands in the head: at 6 with the high byte first in an .fpt file, at 20
    // with the low byte first for version 0x8B. The rest keep 512.
    if (fox_) block_ = qFromBigEndian<quint16>(bytes_.constData() + 6);
    if (version == 0x8B) block_ = qFromLittleEndian<quint16>(bytes_.constData() + 20);
    if (block_ == 0) block_ = fox_ ? 1 : kBlock;
  }

  // The view points into bytes_, so it is good only as long as this object lives. Number 0 means
  // that the record has no text.
  QByteArrayView At(quint64 number) {
    if (number == 0) return {};
    // The number is first held to the size of the file, so the product after it cannot overflow.
    if (number > quint64(bytes_.size()) || qint64(number) * block_ >= bytes_.size()) throw Damaged();
    QByteArrayView text = QByteArrayView(bytes_).sliced(qint64(number) * block_);
    // Two kinds begin with a head of 8 bytes that tells the length; in the one marked FF FF 08 00
    // that length includes the head, so 20 means 12 bytes of text. The third kind runs up to the
    // end mark, and a missing mark gives -1, which is refused below.
    const bool counted = fox_ || text.startsWith(QByteArrayView("\xFF\xFF\x08\x00", 4));
    if (counted && text.size() < kHead) throw Damaged();
    const qint64 length = !counted ? text.indexOf(kEndOfFile)
                          : fox_   ? qint64(qFromBigEndian<quint32>(text.data() + 4))
                                   : qint64(qFromLittleEndian<quint32>(text.data() + 4)) - kHead;
    if (counted) text = text.sliced(kHead);
    // Each text belongs to one record, so together they are no longer than their file.
    if (length < 0 || length > text.size() || (taken_ += length) > 2 * bytes_.size() + kSpare) throw Damaged();
    return text.first(length);
  }

 private:
  static constexpr qint64 kHead = 8, kSpare = 1 << 20;
  Error Damaged() const { return Error("Soubor s dlouhými texty " + path_ + " není celý, nebo je poškozený."); }
  // Must be declared before bytes_, which is loaded from it.
  const QString path_;
  const QByteArray bytes_;
  bool fox_ = false;
  qint64 block_ = kBlock, taken_ = 0;
};
}  // namespace

// Days since the beginning of the Julian period, then milliseconds of the day.
static QString ReadMoment(const char* data) {
  const qint32 day = qFromLittleEndian<qint32>(data), milliseconds = qFromLittleEndian<qint32>(data + 4);
  if (day == 0) return {};
  // Half a second is added to round to whole seconds: 43,199,999 milliseconds become 12:00:00 and
  // not 11:59:59.
  const QTime time = QTime(0, 0).addSecs((qint64(milliseconds) + 500) / 1000);
  return QDate::fromJulianDay(day).toString("dd.MM.yyyy") + (time == QTime(0, 0) ? "" : time.toString(" hh:mm:ss"));
}

static QString ReadMoney(const char* data) {  // in ten-thousandths
  const qint64 amount = qFromLittleEndian<qint64>(data);
  // Five digits at least leave one before the point: -50 becomes "00050" and then "-0.0050". The
  // sign is cut from the text because the smallest amount has no positive counterpart.
  const QString digits = QString::number(amount).remove('-').rightJustified(5, '0');
  return (amount < 0 ? "-" : "") + digits.chopped(4) + '.' + digits.right(4);
}

// One value as Text() gives it.
static QString Read(const DbfField& field, QByteArrayView bytes, int codePage, LongTexts* longTexts) {
  const char* data = bytes.data();
  const auto Plain = [&] { return QString::fromLatin1(bytes).remove(QChar(0)).trimmed(); };
  switch (field.Type) {
    case 'M': {
      // Four bytes are a binary number, any other width holds digits. A blank field gives 0 and so
      // an empty text. Load has opened the long texts by then, as it does so at the first field of
      // this type.
      const quint64 number = bytes.size() == 4 ? qFromLittleEndian<quint32>(data) : Plain().toULongLong();
      return FromCodePage(longTexts->At(number), codePage).trimmed();
    }
    case 'D':
      return QDate::fromString(Plain(), "yyyyMMdd").toString("dd.MM.yyyy");
    case 'L':
      // An empty text is contained in every text, so blanks need the second test to come out as
      // unknown.
      return QString("TtYyAa").contains(Plain()) && !Plain().isEmpty() ? "T"
             : QString("FfNn").contains(Plain()) && !Plain().isEmpty() ? "F"
                                                                       : "";
    case 'I':
      return bytes.size() == 4 ? QString::number(qFromLittleEndian<qint32>(data)) : QString();
    case 'B':
      // The shortest digits that still read back as the same number.
      return bytes.size() == 8 ? QString::number(qFromLittleEndian<double>(data), 'g', QLocale::FloatingPointShortest)
                               : QString();
    case 'Y':
      return bytes.size() == 8 ? ReadMoney(data) : QString();
    case 'T':
      // Eight zeros or blanks are an empty moment, not a day to be converted.
      return bytes.size() == 8 && !Plain().isEmpty() ? ReadMoment(data) : QString();
    case 'N':
    case 'F':
      return Plain();
    default:
      return FromCodePage(bytes, codePage).remove(QChar(0)).trimmed();
  }
}

// Makes the fields fit for saving: names of ten characters at most, unique in any case, and sizes
// that go into one byte. A second "POZNAMKA_STUDENTA" finds "POZNAMKA_S" taken and becomes
// "POZNAMKA_2".
DbfTable::DbfTable(std::vector<DbfField> fields) : fields_(std::move(fields)) {
  QSet<QString> taken;
  for (DbfField& field : fields_) {
    const QString wanted = field.Name.isEmpty() ? "POLE" : field.Name;
    field.Name = wanted.left(kLongestName);
    for (int number = 2; taken.contains(field.Name.toUpper()); ++number) {
      const QString ending = '_' + QString::number(number);
      field.Name = wanted.left(kLongestName - ending.size()) + ending;
    }
    taken << field.Name.toUpper();
    if (field.Type == 'M') field.Size = kLongTextWidth;
    if (field.Type == 'D') field.Size = 8;
    if (field.Type == 'L') field.Size = 1;
    field.Size = std::clamp(field.Size, 1, 254);
  }
}

DbfTable DbfTable::Load(const QString& path, int codePage) {
  const QByteArray bytes = LoadFile(path);
  const auto Damaged = [&] { return Error("Soubor " + path + " není tabulka DBF, nebo je poškozený."); };
  // The head of 32 bytes and the mark that ends the fields are the least a table can have.
  if (bytes.size() < 33) throw Damaged();
  const char* data = bytes.constData();
  const auto version = uchar(data[0]);
  const qsizetype start = qFromLittleEndian<quint16>(data + 8), length = qFromLittleEndian<quint16>(data + 10);
  if (!codePage) codePage = CodePageOf(uchar(data[29]));

  // Begins without fields and adds them directly, so names and sizes from the file are not altered
  // by the constructor.
  DbfTable table({});
  table.declared_ = qFromLittleEndian<qint32>(data + 4);
  table.changed_ = QDate(1900 + uchar(data[1]), uchar(data[2]), uchar(data[3]));
  std::optional<LongTexts> longTexts;
  // Each record begins with one byte that marks it as deleted or not.
  qsizetype width = 1;
  for (qsizetype at = 32; at + 32 <= std::min(start, bytes.size()) && data[at] != kEndOfFields; at += 32) {
    const char* described = data + at;
    DbfField field{ .Name =
                        FromCodePage(QByteArrayView(described, qsizetype(strnlen(described, 11))), codePage).trimmed(),
                    .Type = described[11],
                    .Size = uchar(described[16]),
                    .Decimals = uchar(described[17]) };
    // Here the decimals are the high byte of the width: 44 and 1 make 300.
    if (field.Type == 'C') field.Size += 256 * std::exchange(field.Decimals, 0);  // wide texts of some makers
    if (field.Type == 'M' && !longTexts) longTexts.emplace(path, version);
    if (field.Size == 0) throw Damaged();
    width += field.Size;
    table.fields_.push_back(field);
  }
  // The fields must fit into the record. The loop below relies on it: it checks only that the
  // whole record lies in the file, then reads field by field.
  if (table.fields_.empty() || width > length || start > bytes.size() || table.declared_ < 0) throw Damaged();

  // Tested before the first record is read, so that a false count in the head cannot fill the
  // memory.
  if (qint64(table.declared_) * qint64(table.fields_.size()) > kMostValues)
    throw Error("Tabulka " + path + " je příliš rozsáhlá.");

  int read = 0;
  for (qsizetype at = start; read < table.declared_ && at + length <= bytes.size(); at += length, ++read) {
    if (data[at] == kEndOfFile) break;
    // A deleted record still counts as read, because the number in the head includes it; Count()
    // can therefore be lower than declared_.
    if (data[at] == kDeleted) continue;
    QStringList values;
    qsizetype place = at + 1;
    for (const DbfField& field : table.fields_) {
      values << Read(field, QByteArrayView(data + place, field.Size), codePage, longTexts ? &*longTexts : nullptr);
      place += field.Size;
    }
    table.records_.push_back(values);
  }
  // A table cut short is refused as a whole rather than returned with some of its records.
  if (read < table.declared_)
    throw Error(
        QString("Tabulka %1 není celá: má mít %2 záznamů, je v ní %3.").arg(path).arg(table.declared_).arg(read));
  return table;
}

int DbfTable::FieldIndex(const QString& name) const {
  for (size_t i = 0; i < fields_.size(); ++i) {
    if (fields_[i].Name.compare(name, Qt::CaseInsensitive) == 0) return static_cast<int>(i);
  }
  return -1;
}

// A record out of range throws, but a field out of range gives an empty text, so the -1 of
// FieldIndex may be passed on. SetText has no such leniency: its field must exist.
QString DbfTable::Text(int record, int field) const { return records_.at(size_t(record)).value(field); }
QDate DbfTable::Date(int record, int field) const {
  // The first ten characters are the date, also where a time follows.
  return QDate::fromString(Text(record, field).left(10), "dd.MM.yyyy");
}

int DbfTable::Append() {
  records_.push_back(QStringList(qsizetype(fields_.size())));
  return Count() - 1;
}

void DbfTable::SetText(int record, int field, const QString& text) { records_.at(size_t(record))[field] = text; }
void DbfTable::Remove(int record) { records_.erase(records_.begin() + record); }

// One value as the file holds it, filled up to the width of its field.
static QByteArray Written(const DbfField& field, const QString& text, int codePage) {
  QByteArray bytes;
  const QString value = text.trimmed();
  if (field.Type == 'D') {
    // Takes days and months with or without a leading zero. An empty value gives an empty text
    // here and ends as eight blanks.
    const QDate date = QDate::fromString(value, "d.M.yyyy");
    if (!date.isValid() && !value.isEmpty()) throw Error("\"" + value + "\" není datum (pole " + field.Name + ").");
    bytes = date.toString("yyyyMMdd").toLatin1();
  } else if (field.Type == 'N' || field.Type == 'F') {
    bytes = value.toLatin1().replace(',', '.');
    // An empty value passes as a number and stays blank, so it is not turned into 0.
    bool number = value.isEmpty();
    const double amount = number ? 0 : bytes.toDouble(&number);
    // Only surplus decimals are rounded: 3.14159 with two decimals becomes 3.14, while 3.1 is
    // written as it stands.
    if (bytes.contains('.') && bytes.size() - bytes.indexOf('.') - 1 > field.Decimals)
      bytes = QByteArray::number(amount, 'f', field.Decimals);
    bytes = bytes.rightJustified(field.Size);
    // A number too long is an error, since cutting it would change its value. Other texts are cut
    // to the width in the last line.
    if (!number || bytes.size() > field.Size)
      throw Error("\"" + value + "\" není číslo, nebo se nevejde do pole " + field.Name + ".");
  } else {
    bytes = ToReadableCodePage(text, codePage);
  }
  return bytes.leftJustified(field.Size, ' ', true);
}

void DbfTable::Save(const QString& path, int codePage) const {
  const bool hasLongTexts =
      std::any_of(fields_.begin(), fields_.end(), [](const DbfField& field) { return field.Type == 'M'; });
  const int length = std::accumulate(fields_.begin(), fields_.end(), 1,
                                     [](int sum, const DbfField& field) { return sum + field.Size; });
  // The head, 32 bytes for each field and the end mark: 129 for three fields. This and the length
  // of a record are stored in 16 bits, hence the limits below.
  const int start = 32 * (static_cast<int>(fields_.size()) + 1) + 1;
  if (fields_.empty() || length > 0xFFFF || start > 0xFFFF) throw Error("Tabulka DBF nemůže mít tolik polí.");

  QByteArray bytes(32, '\0');
  const QDate today = Clock().date();
  bytes[0] = static_cast<char>(hasLongTexts ? 0x83 : 0x03);
  // The year is one byte counted from 1900, so 2025 is 125; Load adds the 1900 again.
  bytes[1] = static_cast<char>(today.year() - 1900);
  bytes[2] = static_cast<char>(today.month());
  bytes[3] = static_cast<char>(today.day());
  qToLittleEndian<qint32>(Count(), bytes.data() + 4);
  qToLittleEndian<quint16>(quint16(start), bytes.data() + 8);
  qToLittleEndian<quint16>(quint16(length), bytes.data() + 10);
  bytes[29] = static_cast<char>(codePage == 852 ? 0x64 : codePage == 1250 ? 0xC8 : 0);
  for (const DbfField& field : fields_) {
    // Ten bytes of name at most, so that a zero always ends it within its eleven.
    bytes += ToCodePage(field.Name, codePage).left(10).leftJustified(11, '\0') + field.Type + QByteArray(4, '\0');
    bytes += static_cast<char>(field.Size);
    bytes += static_cast<char>(field.Decimals) + QByteArray(14, '\0');
  }
  bytes += kEndOfFields;

  // The first block is the head of the second file. The first text thus gets number 1, and 0 is
  // never given to a text.
  QByteArray longTexts(kBlock, '\0');
  bytes.reserve(bytes.size() + qsizetype(length) * Count() + 1);
  for (const QStringList& record : records_) {
    bytes += ' ';
    for (size_t i = 0; i < fields_.size(); ++i) {
      const QString& text = record[qsizetype(i)];
      if (fields_[i].Type != 'M') {
        bytes += Written(fields_[i], text, codePage);
        continue;
      }
      // The number is taken before the text is added, and is right only because longTexts always
      // ends on a whole block here.
      bytes += (text.isEmpty() ? QByteArray() : QByteArray::number(longTexts.size() / kBlock))
                   .rightJustified(kLongTextWidth);
      if (text.isEmpty()) continue;
      longTexts += ToReadableCodePage(text, codePage) + kEndOfFile + kEndOfFile;
      // Fills the last block: 600 bytes get 424 more. The outer remainder adds nothing when the
      // block is already full.
      longTexts += QByteArray((kBlock - longTexts.size() % kBlock) % kBlock, '\0');
    }
  }
  bytes += kEndOfFile;
  if (hasLongTexts) {
    // The head gives the number of the next free block, known only now that all texts are in.
    qToLittleEndian<quint32>(quint32(longTexts.size() / kBlock), longTexts.data());
    longTexts[16] = 3;
    const QFileInfo info(path);
    // The ending follows the case of the table's own, so "A.DBF" gets "A.DBT".
    SaveFile(info.path() + '/' + info.completeBaseName() + (info.suffix().isUpper() ? ".DBT" : ".dbt"), longTexts);
  }
  SaveFile(path, bytes);
}
