// Bars for texts in the fonts "Code 128" and "Code39 Notext"; Canvas draws them in place of letters.
#pragma once

// Widths in modules of bars and gaps in turn, beginning with a bar. A Code 128 text holds the start, check
// and stop characters already; Code 39 has an asterisk at both ends. A character without bars is a wide gap.
std::vector<int> Code128Bars(const QString& fontText);
std::vector<int> Code39Bars(const QString& fontText);
