# Writes server_code_version.cpp: a digest of the files that server_code.txt lists.
file(STRINGS server_code.txt sources ENCODING UTF-8)
foreach(source ${sources})
  file(SHA256 ${source} digest)
  string(APPEND digests ${digest})
endforeach()
string(SHA256 digest "${digests}")
string(SUBSTRING ${digest} 0 12 digest)
file(WRITE server_code_version.cpp "const char* ServerCodeVersion() { return \"${digest}\"; }\n")
