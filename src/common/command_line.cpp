/*
 * Compares whole arguments, so a word inside a longer argument does not count.
 */
#include "common/command_line.h"

#include <QCoreApplication>

bool IsCommandLineSwitch(const QString& word) {
  return QCoreApplication::arguments().contains(word, Qt::CaseInsensitive);
}
