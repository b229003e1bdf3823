// The client of the state's public register of businesses: a subject by its company number, and standardised addresses
// by a free text. The dialog of institutions uses it. Members are named as the keys of the register's JSON.
#pragma once

struct TARESAdresa {
  QString kodStatu = "CZ", nazevStatu = "Česká republika";
  QString kodKraje = {}, nazevKraje = {}, kodOkresu = {}, nazevOkresu = {}, kodObce = {}, nazevObce = {};
  QString kodSpravnihoObvodu = {}, nazevSpravnihoObvodu = {}, kodMestskehoObvodu = {}, nazevMestskehoObvodu = {};
  QString kodMestskeCastiObvodu = {}, nazevMestskeCastiObvodu = {}, kodCastiObce = {}, nazevCastiObce = {};
  QString kodUlice = {}, nazevUlice = {}, cisloDomovni = {}, cisloOrientacni = {}, cisloOrientacniPismeno = {};
  QString doplnekAdresy = {}, cisloDoAdresy = {}, psc = {}, textovaAdresa = {};
  QString kodAdresnihoMista = {}, kodStavebnihoObjektu = {};
  QString typCisloDomovni = {}, typStavebnihoObjektu = {};  // "P" a descriptive number, "E" a registration number
  bool standardizaceAdresy = false;
};

struct TARESSubjekt {
  QString ico = {}, obchodniJmeno = {};
  TARESAdresa sidlo = {};
  QString pravniForma = {}, financniUrad = {};
  QDate datumVzniku = {}, datumZaniku = {}, datumAktualizace = {};
};

enum TARESStavStandardizace { sstNeznama, sstNeuspesna, sstUspesna, sstUplna, sstUlice, sstCastObce, sstObec };
enum TARESKodChyby { chkNeznamy, chkUspech, chkChybaVstupu };
enum TARESSubKodChyby { schkNeznamy, schkPrilisMnohoVysledku, schkNevalidniFormatAtributu };

struct TARESSeznamAdres {
  std::vector<TARESAdresa> AdresyList = {};
  int zacatek = -1, pocet = -1, celkem = -1;  // as asked for, and all that match
  TARESStavStandardizace standard = sstNeznama;
  bool uspech = false;
  TARESKodChyby kodChyby = chkNeznamy;
  TARESSubKodChyby subKod = schkNeznamy;
  QString popisChyby = {};
};

// A failure is shown as "API error: …" and leaves a row in WLOG.
struct TARESApi {
  int StatusCode = 0;  // of the last answer; 404 also for a question that was not worth sending; 0 = none came
  std::optional<TARESSubjekt> VratEkonomickySubjekt(const QString& ico);
  // There is a list also when the register refused the text; it then says why.
  std::optional<TARESSeznamAdres> VyhledejAdresu(const QString& text, int start, int count);
};
