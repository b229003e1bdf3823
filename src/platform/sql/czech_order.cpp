#include "platform/sql/czech_order.h"

int CompareCzech(QByteArrayView a, QByteArrayView b) { return CzechSortKey(a).compare(CzechSortKey(b)); }
QByteArray CzechSortKey(QByteArrayView text) { return text.toByteArray(); }
