/*
 * Fills the labels above the grid from the key fields of the current row. ShowBulkFillRecordHeader
 * writes the person and the faculty for studies and applications alike, and passes on to
 * ShowStates for studies only. It has to be called again when the cursor moves, as the labels keep
 * plain text.
 */
#include "domain/bulk_fill/record_header.h"

#include "common/text/text_functions.h"
#include "domain/bulk_fill/filled_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

// An empty value takes its label away, too, so no lone "Kruh: " is left.
static QString Labelled(const QString& label, const QString& value) { return value.isEmpty() ? value : label + value; }

RecordHeader::RecordHeader() {
  // These show data, where an & is part of the text and marks no key.
  for (TLabel* text : { &lCeleJmeno, &LidFST, &LidEtapa, &LidStav, &LidObor, &LidSpec, &LidPristi })
    text->SetAccelerator(false);
  lCeleJmeno.SetBold();
}

Item RecordHeader::HeaderLines() {
  return Col({ Row({ lCeleJmeno, LidNarozen, LidFST, LidEtapa, Spring }),
               Row({ EidSskr, LidStav, LidRocnik, LidObor, LidSpec, LidKruh, Spring, LidPristi }) });
}

void RecordHeader::ShowStates(FilledRecords& study) {
  const auto of = [&](const char* stem) { return study.Key(stem).Text(); };
  // A study without a STAV shows nothing of its present state, even if the other columns are
  // filled.
  const auto now = [&](const char* stem) { return of("STAV").isEmpty() ? QString() : of(stem); };
  LidEtapa.SetText(SameCode(Settings().FacultyCodeK, of("FAK")) ? GetCodeName("ETAPA", of("ETAPA")) : QString());
  EidSskr.SetText(Labelled("Akad. rok: ", now("SKR")));
  LidStav.SetText(GetCodeName("STAV", of("STAV")) + Labelled(" od ", now("DSTAV")));
  LidRocnik.SetText(Labelled("Ročník: ", now("ROC")));
  LidObor.SetText(Labelled("Obor: ", now("OBOR")));
  LidObor.SetHint(GetCodeName("OBOR", now("OBOR")));
  LidSpec.SetText(Labelled("Zaměření: ", now("SPEC")));
  LidSpec.SetHint(GetCodeName("SPEC", now("SPEC")));
  LidKruh.SetText(Labelled("Kruh: ", now("KRUH")));
  // With pmAktSkr 2024 the line speaks of 2025. It is shown only if NSTAV is filled.
  const QString next = QString("Akad. rok %1: ").arg(GetFacultyParams(of("FAK")).pmAktSkr + 1) +
                       GetCodeName("NSTAV", of("NSTAV")) + Labelled(" od ", of("DNSTAV")) +
                       Labelled(", ročník ", of("NROC")) + Labelled(", kruh ", of("NKRUH"));
  LidPristi.SetText(of("NSTAV").isEmpty() ? QString() : next);
}

void RecordHeader::ShowBulkFillRecordHeader(FilledRecords& records) {
  const auto of = [&](const char* stem) { return records.Key(stem).Text(); };
  // A name or birth date that the role may not read is left blank. Applications have no such check
  // here.
  const auto readable = [&](const char* stem) {
    return !records.OfStudies || CurrentRights.MayReadGroup(records.Key(stem).Group);
  };
  lCeleJmeno.SetText(readable("PRIJMENI") ? of("PRIJMENI") + " " + of("JMENO") : QString());
  // DATNAR serves when no date comes from the birth number; the right to RODC covers both.
  LidNarozen.SetText(readable("RODC") ? DefaultIfEmpty(BirthNumberToDateText(of("RODC")), of("DATNAR")) : QString());
  LidFST.SetText(GetCodeName("FAK", of("FAK")) + "-" + GetCodeName("DRUH", of("DRUH")) + " " +
                 GetCodeName("FST", of("FST")) + (records.OfStudies ? "" : ", obor: " + of("OBOR")));
  if (records.OfStudies) ShowStates(records);
}
