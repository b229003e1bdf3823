// While the variable TZ is not set, the C library looks at the file of the time zone anew for every single local date
// that Qt makes: a list of 10,000 rows with ten dates took half a second longer. Set once, before anything asks.
static const bool zoneIsSet = [] {
  if (!qEnvironmentVariableIsSet("TZ")) qputenv("TZ", ":/etc/localtime");
  return true;
}();
