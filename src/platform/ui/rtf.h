// Reads and writes formatted texts as RTF: fonts, sizes, bold, italic, underline, colours, paragraphs. The rich edit
// uses it for stored documents.
#pragma once
#include "platform/ui/rich_edit.h"

// Throws Error when it is no RTF; skips what it does not know.
std::vector<StyledParagraph> ReadRtf(const QByteArray& rtf);
QByteArray WriteRtf(const std::vector<StyledParagraph>& paragraphs);
