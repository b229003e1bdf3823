/*
 * Gives an empty text whatever change is passed in.
 */
#include "codelists/history_change_texts.h"

QString DescribeHistoryChange(QChar, QChar, const QString&) { return {}; }
