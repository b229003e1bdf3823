/*
 * Keeps the differences between the programs in one constant table and a pointer to the entry that
 * applies. An entry states only what departs from the defaults in the structure, so the first,
 * which names no Kind, is that of 'S'. The program's start calls ChooseVariant with its letter,
 * and from then on Variant hands out a reference to that entry, not a copy. Before that call it
 * answers with the first entry.
 */
#include "shell/program_variant.h"

#include "shell/rights.h"

// Designated initializers must follow the order in which the header declares the fields, and what
// an entry leaves out takes its default there: 'S' thus keeps MainTable STUDIUM, while 'U' and 'O'
// name PRIHLASKA. The entries hold strings and vectors, so they are built during static
// initialization, and a static object of another source file must not count on them.
static const ProgramVariant variants[] = {
  { .MayRun = [] { return CurrentRights.akStudent || CurrentRights.akImpoExpo; },
    .WindowList = {
        { "Student", "FStudent" },
        { "Skok", "FSkok" },
        { "Záložky", "FZalozky" },
        { "Rozdělení do kruhů", "FKruh" },
        { "Hrom. příprava pro nový ak.rok", "FPripr2" },
        { "Hrom. postup PHD 2. běhu", "FPostupPHD2" },
        { "Generování zkoušek", "FZkGener" },
        { "Notýsek", "FNotysek" },
        { "Fotografie studenta", "FObrazek" },
        { "Kontrola údajů pro doklady o absolvování", "FKontrAbs" },
        { "Osobní údaje studenta", "FStudos" },
        { "Přidělení čísla diplomu", "FDiplCis" },
        { "Generování čísla diplomu", "FDiplCisVQ" },
        { "Přidělení termínu promoce", "FPromoceHrom" },
        { "Přidělení termínu imatrikulace", "FImatrHromStud" },
        { "Studentův notýsek", "FSNotes" },
        { "Studijní plán", "FStudPlan" },
        { "Individuální studijní plán", "FStudPlanISP" },
        { "Návrhy na výjezd na stáž", "FVyjezdNaStaz" },
        { "Ladící okno", "FLadeni" },
    } },
  { .Kind = 'U', .Title = "Uchazeč", .LaunchCode = "UCHA", .Version = "27.01.0.1",
    .MayRun = [] { return CurrentRights.akUchazec; }, .NoRightText = "Nemáte právo spouštět program UCHAZEČ",
    .MayReconnect = true, .MainTable = "PRIHLASKA", .MainKey = "UIDENT", .SettingsKey = "Uchazec",
    .CodeTableColumn = "TUCHAZEC", .AsksAboutSemaphore = false, .HasSubjectPicker = false,
    .ReportsOnStudents = false, .ReportsOnApplicants = true, .RunsWholeScripts = true,
    .Persons = { .ConsentsOfStudies = false, .HandsOverCards = false, .TestsOfAdmissionYear = true },
    .WindowList = {
        { "Skok", "FSkok" },
        { "Rozdělování do skupin", "FUchKruh" },
        { "Rozdělování ke zkouškám", "FUchZkouNew" },
        { "Rozdělování ke zkouškám", "FUchZkou" },
        { "Rozdělování na termín imatrikulace", "FUchImat" },
        { "Hromadné přijetí", "FUchPrij" },
        { "Výpočet známek z bodů", "FUchZnam" },
        { "Přidělení termínu imatrikulace", "FImatrHrom" },
        { "Notýsek", "FNotysek" },
        { "Záložky", "FZalozky" },
        { "Osobní údaje", "FStudos" },
        { "Nezpracovaná podatelna", "FormSPSLPodatelna" },
        { "Životopis/Důvody modif. podmínek/Zájmy", "FSNotes" },
        { "Ladící okno", "FLadeni" },
    } },
  { .Kind = 'O', .Title = "Odvolání", .LaunchCode = "ODVO", .Version = "04.01.0.1",
    .MayRun = [] { return CurrentRights.akOdvolani == 1 || CurrentRights.akOdvolani == 2; }, .NoRightText = "Nemáte právo spouštět program Odvolání",
    .RoleChoosesAgenda = true, .MayReconnect = true, .MainTable = "PRIHLASKA", .MainKey = "UIDENT",
    .SettingsKey = "Odvolani", .CodeTableColumn = "TUCHAZEC", .HasGestureLogin = false, .AsksAboutSemaphore = false,
    .ChoosesCodesOfAllFaculties = true, .ReportsOnApplicants = true,
    .Persons = { .KeepsRecords = false, .ConsentsOfStudies = false },
    .Appeals = { .WholeRecord = true, .List = tbODVONUCHA, .LawyerWritesUnusual = true, .DeanOfDecisionDay = true, .ChecksSpelling = true,
                 .BulkCancelsDeanDecision = false, .CommonValueLevel = 1, .BulkShowsDispatch = true, .AsksWhoSigns = true },
    .WindowList = {
        { "Skok", "FSkok" },
        { "Notýsek", "FNotysek" },
        { "Záložky", "FZalozky" },
        { "Osobní údaje", "FStudos" },
    } },
};
// Not null at any time, so Variant needs no test.
static const ProgramVariant* chosen = &variants[0];

const ProgramVariant& Variant() { return *chosen; }

// A letter that no entry has leaves the choice as it was. With 'O' the loop passes the entries of
// 'S' and 'U' and moves the pointer to the third.
void ChooseVariant(QChar kind) {
  for (const ProgramVariant& variant : variants) {
    if (variant.Kind == kind) chosen = &variant;
  }
}
