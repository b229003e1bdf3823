/*
 * Answers the document menu actions with the notice that they are not built yet. Each passes the
 * same title to NotBuiltYet and ignores the clicked item, so nothing here reads the list or
 * touches the database.
 */
#include "domain/documents/bulk/bulk_document_actions.h"

#include "shell/not_built_yet.h"

void TMenuActions::HromadneDoruceni(TComponent*) { NotBuiltYet("Písemnosti"); }
void TMenuActions::OpakovaneHromadneDoruceni(TComponent*) { NotBuiltYet("Písemnosti"); }
void TMenuActions::HromadnePredani(TComponent*) { NotBuiltYet("Písemnosti"); }
void TMenuActions::HromadnyExport(TComponent*) { NotBuiltYet("Písemnosti"); }
void TMenuActions::HromadneMazaniNedoruc(TComponent*) { NotBuiltYet("Písemnosti"); }
void TMenuActions::HromadneZaznamenaniDPM(TComponent*) { NotBuiltYet("Písemnosti"); }
void TMenuActions::HromadneDodatPodepis(TComponent*) { NotBuiltYet("Písemnosti"); }
void TMenuActions::HromadnaRezervaceCJ(TComponent*) { NotBuiltYet("Písemnosti"); }
