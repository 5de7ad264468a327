// The database file of what is known of the searched folders: its tables, and how it is made anew.
import { randomBytes } from 'node:crypto';
import { rmSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';

/** Another one has all files read again: also when more is read in them than before. */
const VERSION = 16;
const BUSY_MS = 5000;
const SQLITE_BUSY = 5;

const TABLES = `
  CREATE TABLE files (
    id INTEGER PRIMARY KEY AUTOINCREMENT, ref TEXT NOT NULL UNIQUE, path TEXT NOT NULL UNIQUE, root TEXT NOT NULL,
    name TEXT NOT NULL, folder TEXT NOT NULL, kind TEXT NOT NULL, sizeBytes INTEGER NOT NULL, mtimeMs REAL NOT NULL,
    reading TEXT NOT NULL DEFAULT 'waiting', sha256 TEXT NOT NULL DEFAULT '', family TEXT,
    periods TEXT, sensitive TEXT NOT NULL DEFAULT '[]', paper TEXT,
    durS REAL, pages INTEGER, pixels INTEGER, amount REAL, currency TEXT, takenMs REAL, device TEXT
  );
  CREATE INDEX files_root ON files (root, reading);
  CREATE INDEX files_folder ON files (root, folder);
  CREATE INDEX files_reading ON files (reading, mtimeMs);
  CREATE INDEX files_family ON files (family);
  CREATE TABLE texts (id INTEGER PRIMARY KEY, text TEXT NOT NULL, laidOut TEXT);
  CREATE VIRTUAL TABLE words USING fts5 (
    name, folder, title, text, facts, content = '', contentless_delete = 1, prefix = '2 3',
    tokenize = 'unicode61 remove_diacritics 2'
  );
  CREATE TABLE facts (name TEXT PRIMARY KEY, value TEXT NOT NULL);
`;

/** A damaged index, or one of another version, gives way to a new one. */
export function openOrAnew(path: string): DatabaseSync {
  for (const isLast of [false, true]) {
    let db: DatabaseSync | undefined;
    try {
      // The same person's last index may still be closing.
      db = new DatabaseSync(path, { timeout: BUSY_MS });
      // What is shared no more is to leave no trace.
      db.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA secure_delete = ON');
      // What is sorted for an index in memory stays there, too.
      if (path === ':memory:') db.exec('PRAGMA temp_store = MEMORY');
      const version = Number(db.prepare('PRAGMA user_version').get()!.user_version);
      if (version === VERSION) {
        db.prepare("SELECT value FROM facts WHERE name = 'salt'").get();
        return db;
      }
      if (version === 0) {
        db.exec(`BEGIN; ${TABLES}; PRAGMA user_version = ${VERSION}`);
        db.prepare("INSERT INTO facts VALUES ('salt', ?)").run(randomBytes(16).toString('hex'));
        // How often files have come below another of the added folders.
        db.exec("INSERT INTO facts VALUES ('moves', 0)");
        db.exec("INSERT INTO words (words, rank) VALUES ('secure-delete', 1); COMMIT");
        return db;
      }
      throw new Error('another version');
    } catch (error) {
      db?.close();
      if (isLast || Object(error).errcode === SQLITE_BUSY) throw error;
      for (const end of ['', '-wal', '-shm']) rmSync(path + end, { force: true });
    }
  }
  throw new Error('unreachable');
}
