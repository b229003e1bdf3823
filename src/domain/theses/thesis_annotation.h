// The annotation of a thesis in its four parts: annotation, principles, literature and English annotation. It stands
// joined in DIPL.DANOTACE, or in rows of DIPL_ANOTACE where the installation keeps it in parts.
#pragma once

using ThesisAnnotation = std::array<QString, 4>;

ThesisAnnotation LoadAnnotation(int thesis, const QString& column);    // column: the thesis's DANOTACE
QString AnnotationColumn(const ThesisAnnotation& parts);               // what DANOTACE gets
void StoreAnnotationParts(int thesis, const ThesisAnnotation& parts);  // in the transaction that writes DANOTACE
