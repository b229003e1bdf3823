// Windows for hand-written queries. Here so far: the whole text of one long value, beside the rows of a result.
#pragma once

inline QString DetailColumn;  // whose values the window follows; empty = none
void ShowBlobDetail(const QString& text, const QString& columnName);
void CloseBlobDetail();
