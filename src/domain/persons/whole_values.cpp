// Which columns of persons, applications, appeals and theses mean something only together.
#include "platform/data/whole_values.h"

static const bool named = [] {
  WholeValues = {
    // addresses of persons: permanent, postal, in a hall of residence
    { "OULICE", "OCPORI", "OBYT", "OMESTO", "OPSC", "OCOBEC", "OOBEC", "OSTAT", "OKROK" },
    { "OULICEP", "OCPORIP", "OBYTP", "OMESTOP", "OPSCP", "OCOBECP", "OOBECP", "OSTATP", "OKROKP" },
    { "OKOLEJ", "OKOLPOKOJ" },
    // their accounts: in crowns, in a foreign currency, abroad
    { "OBANKA", "OUCET", "OIBAN", "OMAJITEL", "OSPECSYM" },
    { "OCBANKA", "OCUCET", "OCMENA", "OCIBAN", "OCMAJITEL" },
    { "OZUCET", "OZMENA", "OZBANKANAZEV", "OZSWIFT", "OZIBAN", "OZMAJITEL", "OZMESTO", "OZADRESA" },
    { "OPREDTELEF1", "OTELEF1" },
    { "OPREDTELEF2", "OTELEF2" },
    { "OPREDMOBIL", "OMOBIL" },
    // of an application: for deliveries, for the invoice
    { "UULICEP2", "UCPORIP2", "UBYTP2", "UMESTOP2", "UPSCP2", "USTATP2" },
    { "UULICEF", "UCPORIF", "UMESTOF", "UPSCF", "USTATF", "UKROKF" },
    // of an appeal: of the appellant, of his representative
    { "UPULICE", "UPMESTO", "UPPSC", "UPSTAT" },
    { "UPMULICE", "UPMMESTO", "UPMPSC", "UPMSTAT" },
    // of a thesis: its title, which is also the Czech or the English one
    { "DNAZEV", "DCNAZEV", "DANAZEV" },
  };
  return true;
}();
