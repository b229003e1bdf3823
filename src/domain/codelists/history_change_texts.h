// Words for the rows of the study history: what a change of a tracked field was about. The windows with the history of
// a study show them beside the codes.
#pragma once

// Kind and sub-kind are the letters of HTYP and HPODTYP (0 = empty), value is HINFO. Empty for a change without a text.
QString DescribeHistoryChange(QChar kind, QChar subKind, const QString& value);
