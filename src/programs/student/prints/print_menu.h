// The documents of the current study that the web application prints. The prints over the whole list share these.
#pragma once
class Dataset;
struct YearsAndSemesters;

inline const QString kPdfFilter = "PDF|*.pdf|Všechny soubory|*.*";

// Offers the years from the study's beginning to its end, and all in which it has an examination.
std::optional<YearsAndSemesters> AskYearsOfResults(int study);
QString YearsInAddress(const YearsAndSemesters& years);  // "&skr[]=2025&sem2025=1"
