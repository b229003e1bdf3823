// The Czech order of texts: "ch" after "h"; č, ř, š and ž are letters of their own; other accents, then the case
// decide only between texts that are otherwise equal. The collation CZECH, NLSSORT and lists in memory use it.
#pragma once

int CompareCzech(QByteArrayView a, QByteArrayView b);  // UTF-8; below 0, 0, above 0
QByteArray CzechSortKey(QByteArrayView text);          // keys compare byte by byte as CompareCzech does
