// The agenda tables: those that the programs list, filter and give rights on. Their order is data: rights, filters and
// saved states are kept by it.
#pragma once

// clang-format off
enum tCo {
  tbSTUD, tbHIST, tbZKOUS, tbPOVINN, tbBLOK, tbDIPL, tbPREZKUMY, tbVYTIZEN, tbNUCHA, tbNUCHA2TERMINY, tbAKCE_TERMIN,
  tbUPPRILOHA, tbODVOSTUD, tbODVONUCHA, tbPOPCENY, tbPOPLATKY, tbWUCHA, tbAUCHA, tbSTIP, tbSTIPARCH, tbKUPONY,
  tbUCIT, tbZAM, tbOBOR, tbICO, tbFDOPARAM, tbRSTIP, tbSTIP_PHD_NAROK, tbOSVED, tbMATRIKA, tbMCHYBY, tbSOCKA,
  tbZZPRAVY, tbNUCHSTAT, tbNUCHPOCT, tbVYTIZENA, tbVYTIZENARCH, tbZKTERMIN, tbUPREZKUM, tbSPREZKUMY, tbUZADOSTI,
  tbVZDELANIPRED, tbSOUHLAS2STUD, tbPOPREZKUM, tbPOPRCHAT, tbPOPULEVY, tbSELECTY, tbFISPRIJ, tbFISMEZI, tbFISKURZY,
  tbSZZKOUS, tbSTATNICETERMINY, tbHAR, tbHARFY, tbPRUCHODY, tbPLAN_PREDMETY, tbPLAN_PREDMETY_PV, tbPLAN_PREDMETY_SZ,
  tbPLAN_PODPLAN, tbPSKUP, tbPREQ, tbPLANY, tbKONTROLY, tbSULOZENE, tbPUBLIKACE, tbJAZYKST, tbJAZYKP, tbSTUDZAM,
  tbNUCHTEST, tbFILTRSEZNAM, tbPAMELA, tbPZAPIS, tbSZTERMINY2AKR, tbNUCHODPOVED, tbFDPFILTRSZN, tbZKTRMDET,
  tbZKTRMST, tbZKTRMPOV, tbDORUCOVANI, tbOSOBA2RODIC, tbSTUD2PODMINKA, tbSTAZ2STUD, tbSULOZ, tbFDOP2PRILOHY,
  tbDIPLZADOSTI, tbSPREZKUMY2REF, tbPRAXE_STUD, tbDP_FINANCE, tbZDRAVOMEZ,
  tbNic = 1200  // no table
};
// clang-format on

inline tCo CurrentAgendaTable = tbSTUD;  // of the main window's active list

// Indexed by tCo, not by tbNic: the table in the database, and what the user calls it.
extern const std::array<const char*, 89> TableNames, TableCaptions;
tCo GetTableIndex(const QString& name);  // without regard to case; tbNic when there is none
