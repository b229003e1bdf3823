// The actions of the document menus. Each works on all rows of the main window's list, for the document types in the
// hint of the menu item that was clicked.
#pragma once

class Dataset;
struct TComponent;

inline Dataset* DocumentActionList = nullptr;  // the main window's list; filling a document menu sets it

struct TMenuActions {
  static void HromadneDoruceni(TComponent* sender);
  static void OpakovaneHromadneDoruceni(TComponent* sender);
  static void HromadnePredani(TComponent* sender, bool repeated = false);  // the tag 1 marks a nonstandard way
  static void HromadnyExport(TComponent* sender);
  static void HromadneMazaniNedoruc(TComponent* sender);
  static void HromadneZaznamenaniDPM(TComponent* sender);
  static void HromadneDodatPodepis(TComponent* sender);
  // From a button it reserves for one record: the hint is the code, or the code, "~" and a count; the tag is the key of
  // an application, or -1 for the current row.
  static void HromadnaRezervaceCJ(TComponent* sender);
};
