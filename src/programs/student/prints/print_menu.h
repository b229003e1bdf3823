// The documents of the current study that the web application prints. The prints over the whole list share these.
#pragma once
class Dataset;
struct YearsAndSemesters;

inline const QString kPdfFilter = "PDF|*.pdf|Všechny soubory|*.*";

// Offers the years from the first study's beginning to the last one's end, and all in which they have examinations.
// `studies`: a key or "select SIDENT from …".
std::optional<YearsAndSemesters> AskYearsOfResults(const QString& studies);
QString YearsInAddress(const YearsAndSemesters& years);  // "&skr[]=2025&sem2025=1"
