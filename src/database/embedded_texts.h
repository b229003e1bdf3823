// The texts of schema/ and seed/ as the build put them into the library; database_image makes databases of them.
#pragma once

struct EmbeddedText {
  const char* Name;  // "schema/01_session.sql"
  const char* Text;
};

const std::vector<EmbeddedText>& EmbeddedTexts();
