/*
 * Builds a whole compound file in memory, with a root entry and a single stream. The number of
 * tables is settled first, because the sector numbers written everywhere else follow from it. The
 * parts are then joined in just the order in which they were numbered: stream, directory, tables,
 * tables of tables. Sector 0 is the one right after the head.
 */
#include "platform/files/compound_file.h"

#include <QtEndian>

static constexpr qsizetype kSector = 512, kNumbers = kSector / 4, kHeadNumbers = 109;
static constexpr qsizetype kShortest = 4096;  // shorter streams would need a second kind of sectors
static constexpr quint32 kEndOfChain = 0xFFFFFFFE, kFree = 0xFFFFFFFF, kTable = 0xFFFFFFFD, kTableOfTables = 0xFFFFFFFC;

static void Put(QByteArray& bytes, qsizetype place, quint32 number) { qToLittleEndian(number, bytes.data() + place); }

static qsizetype SectorsFor(qsizetype amount, qsizetype room) { return (amount + room - 1) / room; }

// Name, kind and links of an entry of the directory; its size stands at 120, its first sector at 116.
static QByteArray Entry(const QString& name, char kind, quint32 child) {
  QByteArray entry(128, '\0');
  for (qsizetype i = 0; i < name.size(); ++i) qToLittleEndian<quint16>(name[i].unicode(), entry.data() + 2 * i);
  // The length in bytes with the ending zero: 22 for the ten characters of "Root Entry". The name
  // has 64 bytes, so 31 characters at most.
  entry[64] = char(name.isEmpty() ? 0 : 2 * name.size() + 2);
  entry[66] = kind;
  entry[67] = 1;
  Put(entry, 68, kFree);
  Put(entry, 72, kFree);
  Put(entry, 76, child);
  return entry;
}

// Sectors: the stream, the directory, the tables that chain them, and the tables of these that the head has no room
// for.
QByteArray CompoundFile(const QString& streamName, const QByteArray& stream) {
  // A shorter stream is filled with zeros up to 4096 bytes, and the directory gives that larger
  // size.
  const qsizetype size = std::max(stream.size(), kShortest), streamSectors = SectorsFor(size, kSector);
  qsizetype tables = 0, tablesOfTables = 0;
  // The tables must also chain themselves, so their number is raised until it holds: 127 stream
  // sectors and the directory fill one table, that table makes it 129 and asks for two, and 130
  // still fit into two.
  while (true) {
    const qsizetype needed = SectorsFor(streamSectors + 1 + tables + tablesOfTables, kNumbers),
                    beyond = SectorsFor(std::max<qsizetype>(needed - kHeadNumbers, 0), kNumbers - 1);
    if (needed == tables && beyond == tablesOfTables) break;
    tables = needed;
    tablesOfTables = beyond;
  }
  const qsizetype directory = streamSectors, firstTable = directory + 1, firstOfTables = firstTable + tables;

  QByteArray head(kSector, '\0');
  head.replace(0, 8, QByteArray::fromHex("D0CF11E0A1B11AE1"));
  Put(head, 24, 0x0003003E);
  Put(head, 28, 0x0009FFFE);
  Put(head, 32, 6);
  Put(head, 44, quint32(tables));
  Put(head, 48, quint32(directory));
  Put(head, 56, quint32(kShortest));
  Put(head, 60, kEndOfChain);
  Put(head, 68, tablesOfTables ? quint32(firstOfTables) : kEndOfChain);
  Put(head, 72, quint32(tablesOfTables));
  for (qsizetype i = 0; i < kHeadNumbers; ++i) Put(head, 76 + 4 * i, i < tables ? quint32(firstTable + i) : kFree);

  QByteArray root = Entry("Root Entry", 5, 1), only = Entry(streamName, 2, kFree);
  // The root would hold the short streams; there are none, so its chain is empty.
  Put(root, 116, kEndOfChain);
  Put(only, 116, 0);
  Put(only, 120, quint32(size));

  // Filled with 0xFF, every number not set below already reads as kFree.
  QByteArray chains(tables * kSector, '\xFF');
  for (qsizetype i = 0; i < streamSectors; ++i)
    Put(chains, 4 * i, i + 1 < streamSectors ? quint32(i + 1) : kEndOfChain);
  Put(chains, 4 * directory, kEndOfChain);
  for (qsizetype i = 0; i < tables; ++i) Put(chains, 4 * (firstTable + i), kTable);
  for (qsizetype i = 0; i < tablesOfTables; ++i) Put(chains, 4 * (firstOfTables + i), kTableOfTables);

  QByteArray rest(tablesOfTables * kSector, '\xFF');
  for (qsizetype i = kHeadNumbers; i < tables; ++i) {
    const qsizetype place = i - kHeadNumbers;
    // Each sector holds 127 numbers and keeps its last place for the link to the next: table 109
    // comes first in the first sector, table 236 first in the second.
    Put(rest, place / (kNumbers - 1) * kSector + place % (kNumbers - 1) * 4, quint32(firstTable + i));
  }
  for (qsizetype i = 0; i < tablesOfTables; ++i)
    Put(rest, (i + 1) * kSector - 4, i + 1 < tablesOfTables ? quint32(firstOfTables + i + 1) : kEndOfChain);

  // Four entries of 128 bytes fill the one sector of the directory, hence the two empty ones.
  return head + stream + QByteArray(streamSectors * kSector - stream.size(), '\0') + root + only + Entry({}, 0, kFree) +
         Entry({}, 0, kFree) + chains + rest;
}
