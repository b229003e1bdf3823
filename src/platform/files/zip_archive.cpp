/*
 * Reads and writes ZIP archives wholly in memory. ZipReader finds the end record from the back and
 * lists the directory in entries_; a file is unpacked and checked only when Read asks for it.
 * ZipWriter collects packed files in bytes_ and their directory in directory_, and Finish joins
 * both with an end record. At and Put turn the little-endian numbers of the format into those of
 * the machine and back.
 */
#include "platform/files/zip_archive.h"

#include <zlib.h>

#include <QtEndian>

#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "platform/files/inflate64.h"

static constexpr quint32 kLocalMark = 0x04034b50, kEntryMark = 0x02014b50, kEndMark = 0x06054b50;
static constexpr quint32 kLongEndMark = 0x06064b50, kLongEndPointerMark = 0x07064b50;
static constexpr int kUtf8Names = 0x800, kEncrypted = 1, kStored = 0, kDeflated = 8, kDeflated64 = 9;

[[noreturn]] static void Damaged() { throw Error("Archiv ZIP je poškozený."); }

// A number of the archive; outside it the archive is damaged.
template <class Number>
static Number At(const QByteArray& bytes, quint64 place) {
  // The place is compared alone first, because a huge one read from the archive could wrap round
  // when the size is added.
  if (place > quint64(bytes.size()) || place + sizeof(Number) > quint64(bytes.size())) Damaged();
  return qFromLittleEndian<Number>(bytes.constData() + place);
}

ZipReader ZipReader::Open(const QString& path) { return ZipReader(LoadFile(path)); }

ZipReader::ZipReader(const QByteArray& bytes) : bytes_(bytes) {
  // The end record takes 22 bytes, and its comment at most 65,535 more, so the search runs
  // backwards over that stretch. With fewer than 22 bytes, end is negative, the loop does not
  // start and the error below follows.
  qsizetype end = bytes.size() - 22;
  const qsizetype lowest = std::max<qsizetype>(end - 0xFFFF, 0);  // a comment may follow
  while (end >= lowest && At<quint32>(bytes, quint64(end)) != kEndMark) --end;
  if (end < lowest) throw Error("Soubor není archiv ZIP.");

  quint64 count = At<quint16>(bytes, quint64(end) + 10), at = At<quint32>(bytes, quint64(end) + 16);
  // The pointer takes the 20 bytes right before the end record, and its bytes 8 to 15, at end -
  // 12, tell where the long end record is. Its numbers then replace the short ones.
  if (end >= 20 && At<quint32>(bytes, quint64(end) - 20) == kLongEndPointerMark) {  // the end with numbers of 64 bits
    const quint64 longEnd = At<quint64>(bytes, quint64(end) - 12);
    if (At<quint32>(bytes, longEnd) != kLongEndMark) Damaged();
    count = At<quint64>(bytes, longEnd + 32);
    at = At<quint64>(bytes, longEnd + 48);
  }
  // A count that is too high does not run on: each round moves at least 46 bytes ahead, and one
  // that meets no entry mark ends in Damaged.
  for (quint64 i = 0; i < count; ++i) {
    if (At<quint32>(bytes, at) != kEntryMark) Damaged();
    const int nameLength = At<quint16>(bytes, at + 28), extraLength = At<quint16>(bytes, at + 30),
              commentLength = At<quint16>(bytes, at + 32);
    Entry entry{ .Method = At<quint16>(bytes, at + 10),
                 .Flags = At<quint16>(bytes, at + 8),
                 .Crc = At<quint32>(bytes, at + 16),
                 .Packed = At<quint32>(bytes, at + 20),
                 .Size = At<quint32>(bytes, at + 24),
                 .Header = At<quint32>(bytes, at + 42) };
    // An entry is 46 fixed bytes, then the name, the extra blocks and the comment.
    const quint64 extra = at + 46 + quint64(nameLength), next = extra + quint64(extraLength) + quint64(commentLength);
    if (next > quint64(bytes.size())) Damaged();
    const QByteArray name = bytes.mid(qsizetype(at) + 46, nameLength);
    // The flag tells UTF-8; names without it are read in code page 852. Backslashes become
    // slashes, so one spelling finds the file.
    entry.Name = FromCodePage(name, entry.Flags & kUtf8Names ? 65001 : 852).replace('\\', '/');
    // Some programs keep the numbers of every file in a block for large ones.
    for (quint64 block = extra; block + 4 <= extra + quint64(extraLength); block += 4 + At<quint16>(bytes, block + 2)) {
      if (At<quint16>(bytes, block) != 1) continue;
      quint64 number = block + 4;
      // The block holds only the numbers whose short field is full of ones, in this order. If only
      // Header is, its value is the first in the block, so the place moves on only after a number
      // was read.
      for (quint64* value : { &entry.Size, &entry.Packed, &entry.Header }) {
        if (*value != 0xFFFFFFFF) continue;
        *value = At<quint64>(bytes, number);
        number += 8;
      }
    }
    // A name that ends in a slash is a folder and is not listed.
    if (!entry.Name.endsWith('/')) entries_.push_back(entry);
    at = next;
  }
}

QStringList ZipReader::Names() const {
  QStringList names;
  for (const Entry& entry : entries_) names << entry.Name;
  return names;
}

const ZipReader::Entry* ZipReader::Find(const QString& name) const {
  // Of names that differ only in case, the first in the directory is found.
  for (const Entry& entry : entries_) {
    if (entry.Name.compare(name, Qt::CaseInsensitive) == 0) return &entry;
  }
  return nullptr;
}

bool ZipReader::Contains(const QString& name) const { return Find(name) != nullptr; }

static QByteArray Inflate(QByteArrayView packed, qsizetype size) {
  QByteArray result(size, '\0');
  z_stream stream{};
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
  stream.avail_in = static_cast<uInt>(packed.size());
  stream.next_out = reinterpret_cast<Bytef*>(result.data());
  stream.avail_out = static_cast<uInt>(size);
  // Negative window bits mean bare deflate data, without the zlib header that ZIP does not store.
  if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) throw std::bad_alloc();
  const int outcome = inflate(&stream, Z_FINISH);
  inflateEnd(&stream);
  // The data must end exactly where the buffer is full. Longer data does not reach the end of the
  // stream, shorter data leaves room over. The stream is released before this check, as Damaged
  // throws.
  if (outcome != Z_STREAM_END || stream.avail_out != 0) Damaged();
  return result;
}

QByteArray ZipReader::Read(const QString& name, qint64 limit) const {
  const Entry* entry = Find(name);
  if (!entry) throw Error("V archivu není soubor " + name + ".");
  if (entry->Flags & kEncrypted) throw Error("Soubor " + name + " je v archivu chráněný heslem.");
  if (entry->Size > quint64(limit)) throw Error("Soubor " + name + " v archivu je příliš velký.");
  if (entry->Header > quint64(bytes_.size()) || At<quint32>(bytes_, entry->Header) != kLocalMark) Damaged();
  // The lengths come from the local header, whose extra block may differ from the one in the
  // directory. Its fixed part has 30 bytes.
  const quint64 start =
      entry->Header + 30 + At<quint16>(bytes_, entry->Header + 26) + At<quint16>(bytes_, entry->Header + 28);
  // Written as a subtraction because start + Packed could overflow; the first comparison keeps the
  // difference from falling below zero.
  if (start > quint64(bytes_.size()) || entry->Packed > quint64(bytes_.size()) - start) Damaged();
  const QByteArrayView packed = QByteArrayView(bytes_).sliced(qsizetype(start), qsizetype(entry->Packed));

  // No method packs better than this: a size beyond it is a lie that would only take memory.
  if (entry->Size > 70000 + entry->Packed * 40000) Damaged();
  QByteArray result;
  if (entry->Method == kStored) {
    result = packed.toByteArray();
  } else if (entry->Method == kDeflated) {
    result = Inflate(packed, qsizetype(entry->Size));
  } else if (entry->Method == kDeflated64) {
    result = Inflate64(packed, qsizetype(entry->Size));
  } else {
    throw Error("Soubor " + name + " je v archivu zabalený neznámým způsobem.");
  }
  // For stored data this is the first comparison of the two sizes. The checksum covers all three
  // methods.
  if (quint64(result.size()) != entry->Size ||
      crc32_z(0, reinterpret_cast<const Bytef*>(result.constData()), size_t(result.size())) != entry->Crc)
    Damaged();
  return result;
}

template <class Number>
static void Put(QByteArray& bytes, Number number) {
  number = qToLittleEndian(number);
  bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

void ZipWriter::Add(const QString& name, const QByteArray& bytes) {
  z_stream stream{};
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY) != Z_OK)
    throw std::bad_alloc();
  // Room for the worst case, so that a single call of deflate can finish; the rest is cut off
  // afterwards.
  QByteArray packed(qsizetype(deflateBound(&stream, uLong(bytes.size()))), '\0');
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.constData()));
  stream.avail_in = static_cast<uInt>(bytes.size());
  stream.next_out = reinterpret_cast<Bytef*>(packed.data());
  stream.avail_out = static_cast<uInt>(packed.size());
  deflate(&stream, Z_FINISH);
  packed.truncate(qsizetype(stream.total_out));
  deflateEnd(&stream);

  const QByteArray utf8 = name.toUtf8();
  // These 26 bytes and the mark make the 30 of a local header. A directory entry has the mark, 2
  // more bytes before them, then 10 zeros and the 4 of the offset: 46 in all.
  QByteArray common;  // what both headers say
  Put<quint16>(common, 20);
  Put<quint16>(common, kUtf8Names);
  Put<quint16>(common, kDeflated);
  // A fixed time, so the same content does not give another archive merely because it is written
  // later.
  Put<quint32>(common, 0x00210000);  // the first day that the format knows
  Put<quint32>(common, quint32(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.constData()), size_t(bytes.size()))));
  Put<quint32>(common, quint32(packed.size()));
  Put<quint32>(common, quint32(bytes.size()));
  Put<quint16>(common, quint16(utf8.size()));
  Put<quint16>(common, 0);

  Put(directory_, kEntryMark);
  Put<quint16>(directory_, 20);
  directory_ += common + QByteArray(10, '\0');
  // The place of the local header is the size of bytes_ before this file is appended, so the entry
  // must be written first.
  Put<quint32>(directory_, quint32(bytes_.size()));
  directory_ += utf8;
  Put(bytes_, kLocalMark);
  bytes_ += common + utf8 + packed;
  ++count_;
}

QByteArray ZipWriter::Finish() {
  QByteArray end;
  Put(end, kEndMark);
  Put<quint32>(end, 0);
  Put<quint16>(end, quint16(count_));
  Put<quint16>(end, quint16(count_));
  Put<quint32>(end, quint32(directory_.size()));
  // The directory begins where the packed files end, so their size is its offset; the order in the
  // return below must stay the same.
  Put<quint32>(end, quint32(bytes_.size()));
  Put<quint16>(end, 0);
  return bytes_ + directory_ + end;
}
