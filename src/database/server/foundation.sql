-- What a database on a server has beside its tables and the functions of the extension, in the server's own SQL.
-- It is run again at every upgrade. Names that begin with ~ are not in the catalogue, so no statement of the programs
-- can reach them.

-- The Oracle text of all tables and views, the names of the sequences, and the versions.
CREATE TABLE IF NOT EXISTS "~SCHEMA" ("KIND" text, "NAME" text, "TEXT" text, PRIMARY KEY ("KIND", "NAME"));
CREATE TABLE IF NOT EXISTS "~COLUMNS" (
  "OWNER" text, "TABLE_NAME" text, "COLUMN_NAME" text, "DATA_TYPE" text, "DATA_LENGTH" numeric, "COLUMN_ID" numeric,
  "NULLABLE" text
);
-- Row numbers of the tables whose key is not one number.
CREATE SEQUENCE IF NOT EXISTS "~ROWS";

-- ---- definitions

-- An empty text is NULL: other clients must not store it either.
CREATE OR REPLACE FUNCTION "~make_text_type"(size integer) RETURNS void LANGUAGE plpgsql AS $$
BEGIN
  IF to_regtype(format('"VARCHAR2(%s)"', size)) IS NULL THEN
    EXECUTE format('CREATE DOMAIN "VARCHAR2(%s)" AS varchar(%s) CONSTRAINT "NOT_EMPTY" CHECK (VALUE <> '''')', size, size);
  END IF;
END $$;

-- Writes the text of a table for the catalogue, or removes it when the table is gone.
CREATE OR REPLACE FUNCTION "~describe_table"(table_name text) RETURNS void LANGUAGE sql AS $$
  DELETE FROM "~SCHEMA" WHERE "KIND" = 'table' AND "NAME" = table_name;
  INSERT INTO "~SCHEMA"
  SELECT 'table', table_name, format('CREATE TABLE "%s" (%s%s)', table_name,
           string_agg(format('"%s" %s%s%s', attname,
             CASE atttypid WHEN 'numeric'::regtype THEN replace(format_type(atttypid, atttypmod), 'numeric', 'NUMBER')
                           WHEN 'timestamp'::regtype THEN 'DATE' WHEN 'text'::regtype THEN 'CLOB'
                           WHEN 'bytea'::regtype THEN 'BLOB' ELSE trim(format_type(atttypid, NULL), '"') END,
             CASE WHEN attgenerated <> '' THEN ' AS (0)' END, CASE WHEN attnotnull THEN ' NOT NULL' END), ', ' ORDER BY attnum),
           (SELECT ', ' || pg_get_constraintdef(oid) FROM pg_constraint WHERE conrelid = attrelid AND contype = 'p'))
    FROM pg_attribute
   WHERE attrelid = to_regclass(format('public.%I', table_name)) AND attnum > 0 AND NOT attisdropped AND attname <> '~ROW'
   GROUP BY attrelid;
$$;

-- ---- journals

-- Only their triggers write them. Those functions run as their owner: whoever hung one on a table of his own could pass it
-- values whose conversion is code of his. So nobody may do that, and the owner can do no more than the functions need.
CREATE OR REPLACE FUNCTION "~guard_journals"() RETURNS void LANGUAGE plpgsql AS $$
DECLARE
  journal regclass;
  routine regprocedure;
BEGIN
  FOR journal IN SELECT oid FROM pg_class WHERE relnamespace = 'public'::regnamespace AND relkind = 'r'
                                            AND (relname LIKE 'ZZZL\_%' OR relname = 'LMT_MASTER') LOOP
    EXECUTE format('REVOKE INSERT, UPDATE, DELETE ON %s FROM vantero_users', journal);
    EXECUTE format('GRANT SELECT, INSERT, UPDATE ON %s TO vantero_journals', journal);
  END LOOP;
  GRANT SELECT ON "ALT_PERS_SESSION" TO vantero_journals;
  GRANT ALL ON ALL SEQUENCES IN SCHEMA public TO vantero_journals;
  FOR routine IN SELECT oid FROM pg_proc WHERE pronamespace = 'public'::regnamespace AND prosecdef
                                           AND prorettype = 'trigger'::regtype LOOP
    EXECUTE format('REVOKE ALL ON FUNCTION %s FROM PUBLIC', routine);
    EXECUTE format('ALTER FUNCTION %s OWNER TO vantero_journals', routine);
  END LOOP;
END $$;

-- ---- sessions

-- Work tables whose rows belong to one session stand in front of the shared ones, which nobody may write. They belong
-- to the group, for an account that owns something cannot be dropped. No trigger gives them keys: an account that may
-- hang the functions of the shared tables on its own ones could write whatever their owner may.
CREATE OR REPLACE FUNCTION "~open_session"() RETURNS void LANGUAGE plpgsql SET role = vantero_users AS $$
DECLARE
  work text;
BEGIN
  FOR work IN SELECT "TABLE_NAME" FROM "TABLE_TRAITS" WHERE "OF_SESSION" = 'A' LOOP
    EXECUTE format('CREATE TEMP TABLE %1$I (LIKE public.%1$I INCLUDING ALL)', work);
  END LOOP;
END $$;

-- The journals tell by ALT_PERS_SESSION who made a change. So an account registers sessions under its own name, whatever
-- it brings, and can only end them. A login "NOVAK/PRF.SKOLA.TEST" belongs to the account "P_NOVAK".
CREATE OR REPLACE FUNCTION "~own_session"() RETURNS trigger LANGUAGE plpgsql SET search_path = public, pg_temp AS $$
DECLARE
  account text := ora_user_t();
BEGIN
  IF session_user = 'STDOWNER' OR pg_has_role(session_user, 'vantero_web', 'MEMBER') THEN
    RETURN CASE WHEN TG_OP = 'DELETE' THEN OLD ELSE NEW END;
  ELSIF TG_OP = 'INSERT' THEN
    NEW."DATABASE_LOGIN" := account;
    IF (NEW."AUT_LOGIN" LIKE '%/%' AND account = left(account, 1) || '_' || split_part(NEW."AUT_LOGIN", '/', 1)) IS NOT TRUE
    THEN
      NEW."AUT_LOGIN" := account;
    END IF;
  ELSIF TG_OP = 'DELETE' OR OLD."DATABASE_LOGIN" IS DISTINCT FROM account
        OR to_jsonb(NEW) - 'STAV' <> to_jsonb(OLD) - 'STAV' THEN
    RAISE insufficient_privilege;
  END IF;
  RETURN NEW;
END $$;

-- A row's lock is an advisory lock with this number; a table's lock is that of its row NULL.
CREATE OR REPLACE FUNCTION "~lock"(table_name text, row_number numeric) RETURNS bigint LANGUAGE sql IMMUTABLE
  RETURN hashtextextended(table_name, COALESCE(row_number::bigint, -9223372036854775807));

-- Whether no other session holds the lock. UPDATE and DELETE ask it of every row and fail rather than wait, for by then
-- they hold the row itself.
CREATE OR REPLACE FUNCTION "~free"(lock bigint) RETURNS boolean LANGUAGE sql
  RETURN CASE WHEN pg_try_advisory_lock_shared(lock) THEN pg_advisory_unlock_shared(lock) ELSE false END;

-- ---- what the dialect computes in the server's own way

-- A text beside a column of numbers: one that is no number meets nothing.
CREATE OR REPLACE FUNCTION "~number_or_null"(value text) RETURNS numeric LANGUAGE sql IMMUTABLE
  RETURN CASE WHEN value ~ '^ *[-+]?([0-9]+[.]?[0-9]*|[.][0-9]+) *$' THEN value::numeric END;

-- Of two binds, whose types nothing tells: as numbers where both are.
CREATE OR REPLACE FUNCTION "~compare"(a text, b text) RETURNS numeric LANGUAGE sql IMMUTABLE
  RETURN COALESCE(sign("~number_or_null"(a) - "~number_or_null"(b)), (a > b)::integer - (a < b)::integer);

CREATE OR REPLACE FUNCTION "~list_distinct"(items text[], separator text) RETURNS text LANGUAGE sql IMMUTABLE AS $$
  SELECT string_agg(item, separator ORDER BY place)
    FROM (SELECT item, min(place) AS place FROM unnest(items) WITH ORDINALITY AS u(item, place) GROUP BY item) AS once
$$;

CREATE OR REPLACE FUNCTION "~median"(numbers numeric[]) RETURNS numeric LANGUAGE sql IMMUTABLE AS $$
  SELECT percentile_cont(0.5) WITHIN GROUP (ORDER BY n)::numeric FROM unnest(numbers) AS n
$$;
-- A single row varies by 0.
CREATE OR REPLACE FUNCTION "~variance"(numbers numeric[]) RETURNS numeric LANGUAGE sql IMMUTABLE AS $$
  SELECT COALESCE(var_samp(n + 0.000000000000000000), var_pop(n)) FROM unnest(numbers) AS n
$$;
CREATE OR REPLACE FUNCTION "~deviation"(numbers numeric[]) RETURNS numeric LANGUAGE sql IMMUTABLE
  RETURN sqrt("~variance"(numbers));

-- ---- accounts: the roles of the group vantero_users

-- Makes an account, gives it another password or, without a verifier, drops it. Everybody may change his own password;
-- the rest is for the group vantero_keepers, for the tables that give people their rights can be written by everybody.
-- Other roles of the server are never touched, nor are accounts that may do more there than these groups.
CREATE OR REPLACE FUNCTION "~store_account"(account text, verifier text, only_password boolean) RETURNS void
  LANGUAGE plpgsql SECURITY DEFINER SET search_path = pg_catalog, pg_temp AS $$
DECLARE
  known boolean := EXISTS (SELECT FROM pg_roles WHERE rolname = account);
  groups text[] := ARRAY(SELECT m.roleid::regrole::text FROM pg_auth_members m JOIN pg_roles r ON r.oid = m.member
                          WHERE r.rolname = account AND NOT (r.rolsuper OR r.rolcreaterole OR r.rolreplication));
BEGIN
  IF NOT (only_password AND account = session_user) AND session_user <> 'STDOWNER'
     AND NOT pg_has_role(session_user, 'vantero_keepers', 'MEMBER')
     OR known AND NOT (groups @> '{vantero_users}' AND groups <@ '{vantero_users, vantero_keepers, vantero_web}')
     OR octet_length(account) > 63 OR verifier NOT LIKE 'SCRAM-SHA-256$%' THEN
    RAISE insufficient_privilege;
  END IF;
  IF only_password THEN
    IF NOT known THEN RAISE 'ORA-01918: user ''%'' does not exist', account; END IF;
    EXECUTE format('ALTER ROLE %I PASSWORD %L', account, verifier);
  ELSIF verifier IS NULL THEN
    EXECUTE format('DROP ROLE IF EXISTS %I', account);
  ELSIF known THEN
    EXECUTE format('ALTER ROLE %I LOGIN PASSWORD %L', account, verifier);
  ELSE
    EXECUTE format('CREATE ROLE %I LOGIN PASSWORD %L IN ROLE vantero_users', account, verifier);
  END IF;
END $$;
