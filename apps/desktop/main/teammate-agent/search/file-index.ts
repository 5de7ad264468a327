// What is known of the searched folders' files: names at once, words as they are read. One database file, which can be
// thrown away at any time: it is made again from the files.
import { createHash } from 'node:crypto';
import type { DatabaseSync, StatementSync } from 'node:sqlite';
import type { PeriodReading } from '#shared/asks/documents/periods.ts';
import type { SensitiveLabel } from '#shared/asks/records/doc-record.ts';
import { editDistance } from '#shared/asks/time/edit-distance.ts';
import { factsOf, isFact } from './fact-words.ts';
import { openOrAnew } from './index-database.ts';
import { indexText, matchOf, wordsOf } from './index-words.ts';
import type { MediaFacts } from './reading/media-facts.ts';
import type { PaperFacts } from './reading/paper-facts.ts';

/** A file as a walk through its folder meets it. */
export interface MetFile {
  path: string;
  /** The shared folder whose rule it has. */
  root: string;
  /** As it is shown; its path may end in another one. */
  name: string;
  /** Below the shared folder, with that one's name. */
  folder: string;
  kind: string;
  sizeBytes: number;
  mtimeMs: number;
}

export interface IndexedFile extends MetFile {
  id: number;
  ref: string;
  /** Empty as long as it wasn't read. */
  sha256: string;
  reading: FileReading['state'] | 'waiting';
  family: string | null;
  periods: PeriodReading | null;
  sensitive: SensitiveLabel[];
  /** Null as long as it wasn't read. */
  paper: PaperFacts | null;
}

/** What an ask can bound or sort by, of each file. Null where the file doesn't say. */
export interface Measured {
  id: number;
  root: string;
  kind: string;
  sizeBytes: number;
  mtimeMs: number;
  /** In seconds. */
  durS: number | null;
  pages: number | null;
  pixels: number | null;
  amount: number | null;
  currency: string | null;
  /** By the clock on the wall, where the photo was taken. */
  takenMs: number | null;
  device: string | null;
}

/** What reading a file has given. */
export interface FileReading {
  /** "part": more is in it than could be read, a picture among other things. */
  state: 'whole' | 'part' | 'none';
  text: string;
  /** The same with its tables in rows, where they don't stand so in the text. */
  laidOut?: string;
  sha256: string;
  family: string | null;
  periods: PeriodReading | null;
  sensitive: SensitiveLabel[];
  paper: PaperFacts | null;
  /** The numbers and codes that it says. */
  literals: string[];
  media: MediaFacts;
}

/** From there on, two letters may be wrong. */
const LONG_WORD = 8;
const ENDING = /^(?:e[mnrs]?|n|s)$/;

const COLUMNS =
  'id, ref, path, root, name, folder, kind, sizeBytes, mtimeMs, reading, sha256, family, periods, sensitive, paper';
const MEASURES = 'id, root, kind, sizeBytes, mtimeMs, durS, pages, pixels, amount, currency, takenMs, device';

export class FileIndex {
  readonly #db: DatabaseSync;
  readonly #statements = new Map<string, StatementSync>();
  readonly #salt: string;

  constructor(path: string) {
    this.#db = openOrAnew(path);
    this.#salt = String(this.#get('SELECT value FROM facts WHERE name = ?', 'salt')!.value);
  }

  #measured: Map<number, Measured> | null = null;
  #hasTerms = false;

  /** Every file, by its id. */
  measured(): ReadonlyMap<number, Measured> {
    this.#measured ??= new Map(
      this.#all(`SELECT ${MEASURES} FROM files`).map((row) => [Number(row.id), row as unknown as Measured]),
    );
    return this.#measured;
  }

  /** With very many files, taking all of them in again would hold up the next search. */
  #measure(id: number): void {
    const row = this.#measured && this.#get(`SELECT ${MEASURES} FROM files WHERE id = ?`, id);
    if (row) this.#measured!.set(id, row as unknown as Measured);
  }

  /** Everything in it happens, or nothing. */
  together(work: () => void): void {
    this.#db.exec('BEGIN');
    try {
      work();
      this.#db.exec('COMMIT');
    } catch (error) {
      this.#db.exec('ROLLBACK');
      this.#measured = null;
      throw error;
    }
  }

  /** Answers its id. A file that has changed waits to be read again. */
  meet(file: MetFile): number {
    const { path, root, name, folder, kind, sizeBytes, mtimeMs } = file;
    const known = this.#get(
      'SELECT id, root, sizeBytes, mtimeMs, folder, name FROM files WHERE path = ?',
      path,
    );
    const isSame = known?.sizeBytes === sizeBytes && known.mtimeMs === mtimeMs;
    if (isSame && known.folder === folder && known.name === name) {
      if (known.root !== root) {
        this.#run('UPDATE files SET root = ? WHERE id = ?', root, Number(known.id));
        this.#run("UPDATE facts SET value = value + 1 WHERE name = 'moves'");
        this.#measure(Number(known.id));
      }
      return Number(known.id);
    }
    if (known) this.#forget(Number(known.id));
    const { lastInsertRowid } = this.#run(
      'INSERT INTO files (ref, path, root, name, folder, kind, sizeBytes, mtimeMs) VALUES (?, ?, ?, ?, ?, ?, ?, ?)',
      this.#refOf(path),
      path,
      root,
      name,
      folder,
      kind,
      sizeBytes,
      mtimeMs,
    );
    const id = Number(lastInsertRowid);
    this.#measure(id);
    this.#index(id, { name, folder, text: '', facts: [] });
    return id;
  }

  /** After a walk: what it didn't meet is gone. */
  forgetUnmet(root: string, met: ReadonlySet<number>): void {
    for (const { id } of this.#all('SELECT id FROM files WHERE root = ?', root))
      if (!met.has(Number(id))) this.#forget(Number(id));
  }

  /**
   * After a look at one folder: what it didn't meet there is gone, with the folders that aren't in it any more, whose names it
   * answers.
   */
  forgetUnmetIn(
    root: string,
    folder: string,
    { met, inside }: { met: ReadonlySet<number>; inside: ReadonlySet<string> },
  ): Set<string> {
    for (const { id } of this.#all('SELECT id FROM files WHERE root = ? AND folder = ?', root, folder))
      if (!met.has(Number(id))) this.#forget(Number(id));
    // "0" is the sign after "/".
    const below = this.#all(
      'SELECT DISTINCT folder FROM files WHERE root = ? AND folder > ? AND folder < ?',
      root,
      `${folder}/`,
      `${folder}0`,
    );
    const gone = new Set<string>();
    for (const { folder: one } of below) {
      const path = String(one);
      const name = path.slice(folder.length + 1).split('/', 1)[0]!;
      if (inside.has(name)) continue;
      gone.add(name);
      for (const { id } of this.#all('SELECT id FROM files WHERE root = ? AND folder = ?', root, path))
        this.#forget(Number(id));
    }
    return gone;
  }

  /** Only what lies in these folders is kept. Of the others, `leaveNoTrace` takes the words off the disk, too. */
  keepOnly(roots: readonly string[]): void {
    for (const { root } of this.#all('SELECT DISTINCT root FROM files')) {
      if (roots.includes(String(root))) continue;
      this.forgetUnmet(String(root), new Set());
      this.#run("INSERT OR IGNORE INTO facts VALUES ('traces', 1)");
    }
  }

  /** After folders were removed, also before the program last ended. The words of deleted rows stay until all are put together anew. */
  leaveNoTrace(): void {
    if (!this.#get("SELECT value FROM facts WHERE name = 'traces'")) return;
    this.#run("INSERT INTO words (words) VALUES ('optimize')");
    const { busy } = this.#get('PRAGMA wal_checkpoint(TRUNCATE)')!;
    if (!busy) this.#run("DELETE FROM facts WHERE name = 'traces'");
  }

  /** The newest in these folders of those that were never read. */
  nextToRead(roots: readonly string[]): IndexedFile | null {
    // The sign before "root" keeps SQLite from sorting all of them for each file.
    const row = this.#get(
      `SELECT ${COLUMNS} FROM files WHERE reading = 'waiting' AND +root IN (SELECT value FROM json_each(?))
       ORDER BY mtimeMs DESC LIMIT 1`,
      JSON.stringify(roots),
    );
    return row ? fileOf(row) : null;
  }

  /** Nothing happens when the file has changed or gone meanwhile. */
  noteReading({ id, name, folder, mtimeMs }: IndexedFile, reading: FileReading): void {
    const { state, text, laidOut = null, sha256, family, periods, sensitive, paper, media } = reading;
    this.together(() => {
      const { changes } = this.#run(
        `UPDATE files SET reading = ?, sha256 = ?, family = ?, periods = ?, sensitive = ?, paper = ?, durS = ?, pages = ?,
         pixels = ?, amount = ?, currency = ?, takenMs = ?, device = ? WHERE id = ? AND mtimeMs = ?`,
        state,
        sha256,
        family,
        JSON.stringify(periods),
        JSON.stringify(sensitive),
        JSON.stringify(paper),
        media.durS ?? null,
        media.pages ?? null,
        media.pixels ?? null,
        paper?.amount ?? null,
        paper?.currency ?? null,
        media.takenMs ?? null,
        media.device ?? null,
        id,
        mtimeMs,
      );
      if (!changes) return;
      this.#measure(id);
      if (text) this.#run('REPLACE INTO texts (id, text, laidOut) VALUES (?, ?, ?)', id, text, laidOut);
      this.#run('DELETE FROM words WHERE rowid = ?', id);
      this.#index(id, { name, folder, text, facts: factsOf(reading) });
    });
  }

  /** Documents of which the words are known, the newest first. */
  newestPapers(roots: readonly string[], most: number): IndexedFile[] {
    return this.#all(
      `SELECT ${COLUMNS} FROM files WHERE reading IN ('whole', 'part') AND +root IN (SELECT value FROM json_each(?))
       AND (kind IN ('pdf', 'doc', 'sheet', 'slides') OR name LIKE '%.txt' OR name LIKE '%.md' OR name LIKE '%.rtf')
       ORDER BY mtimeMs DESC LIMIT ?`,
      JSON.stringify(roots),
      most,
    ).map(fileOf);
  }

  /** How many files of each kind there are, and how many of them were read. */
  countsByKind(roots: readonly string[]): { kind: string; total: number; read: number }[] {
    return this.#all(
      `SELECT kind, count(*) AS total, count(*) FILTER (WHERE reading <> 'waiting') AS read FROM files
       WHERE root IN (SELECT value FROM json_each(?)) GROUP BY kind`,
      JSON.stringify(roots),
    ) as unknown as { kind: string; total: number; read: number }[];
  }

  counts(root: string): { total: number; read: number } {
    const { total, waiting } = this.#get(
      "SELECT count(*) AS total, count(*) FILTER (WHERE reading = 'waiting') AS waiting FROM files WHERE root = ?",
      root,
    )!;
    return { total: Number(total), read: Number(total) - Number(waiting) };
  }

  /** The ids of files in which the word stands, in one of its forms. */
  having(word: string, isTyped: boolean, where: 'name' | 'folder' | 'title' | 'text'): number[] {
    return this.#matching(`${where} : ${matchOf(word, isTyped)}`);
  }

  /** Whether any file has the word, or one that begins so. */
  knows(word: string): boolean {
    const row = this.#get(
      'SELECT rowid FROM words WHERE words MATCH ? LIMIT 1',
      `{name folder title text} : "${word}"*`,
    );
    return row !== undefined;
  }

  /** The word of the files that is closest to one that none of them has; of several, the one that most of them say. */
  nearest(word: string): string | null {
    if (!this.#hasTerms) this.#db.exec("CREATE VIRTUAL TABLE temp.terms USING fts5vocab(main, words, 'row')");
    this.#hasTerms = true;
    const most = word.length < LONG_WORD ? 1 : 2;
    let best: { term: string; far: number; files: number } | null = null;
    // Whoever swaps the first two letters begins with the second.
    for (const first of new Set(word.slice(0, 2))) {
      const terms = this.#all(
        'SELECT term, doc AS files FROM temp.terms WHERE term >= ? AND term < ? AND length(term) BETWEEN ? AND ?',
        first,
        String.fromCodePoint(first.codePointAt(0)! + 1),
        word.length - most,
        word.length + most,
      );
      for (const row of terms) {
        const term = String(row.term);
        const files = Number(row.files);
        const far = editDistance(word, term, most);
        // "Offene" is another form of "offen", and no mistake.
        if (word.startsWith(term) && ENDING.test(word.slice(term.length))) continue;
        const isBetter = !best || far < best.far || (far === best.far && files > best.files);
        if (far <= most && isBetter && !isFact(term)) best = { term, far, files };
      }
    }
    return best?.term ?? null;
  }

  /** The same for one of these words as it is. */
  havingJust(words: readonly string[], where: 'name' | 'folder' | 'title' | 'text'): number[] {
    return this.#matching(`${where} : (${words.map((word) => `"${word}"`).join(' OR ')})`);
  }

  /** The ids of files that say one of these, as `factWord` writes it. */
  stating(facts: readonly string[]): number[] {
    if (facts.length === 0) return [];
    const wanted = facts.map((fact) => `"${fact}"`).join(' OR ');
    return this.#matching(`facts : (${wanted})`);
  }

  /** In one row: very many files have a common word. */
  #matching(match: string): number[] {
    const row = this.#get('SELECT json_group_array(rowid) AS ids FROM words WHERE words MATCH ?', match)!;
    return JSON.parse(String(row.ids));
  }

  /** The newest files in whose text one of the phrases stands. */
  saying(phrases: readonly string[], roots: readonly string[], most: number): IndexedFile[] {
    const wanted = phrases
      .map((phrase) => `"${wordsOf(phrase).join(' ')}"`)
      .filter((phrase) => phrase !== '""');
    return this.#all(
      `SELECT ${COLUMNS} FROM files WHERE root IN (SELECT value FROM json_each(?))
       AND id IN (SELECT rowid FROM words WHERE words MATCH ?) ORDER BY mtimeMs DESC LIMIT ?`,
      JSON.stringify(roots),
      `text : (${wanted.join(' OR ')})`,
      most,
    ).map(fileOf);
  }

  /** The ids of files with such a folder and name. */
  placed(isSuch: (place: string) => boolean): number[] {
    return this.#all("SELECT id, folder || '/' || name AS place FROM files").flatMap(({ id, place }) =>
      isSuch(String(place)) ? Number(id) : [],
    );
  }

  /** All folders that hold files, as they are shown. */
  folders(roots?: readonly string[]): string[] {
    const rows = roots
      ? this.#all(
          'SELECT DISTINCT folder FROM files WHERE root IN (SELECT value FROM json_each(?))',
          JSON.stringify(roots),
        )
      : this.#all('SELECT DISTINCT folder FROM files');
    return rows.map(({ folder }) => String(folder));
  }

  /** In the order of their names. */
  inFolders(folders: readonly string[]): IndexedFile[] {
    return this.#all(
      `SELECT ${COLUMNS} FROM files WHERE folder IN (SELECT value FROM json_each(?)) ORDER BY folder, name`,
      JSON.stringify(folders),
    ).map(fileOf);
  }

  /** So many files that were met after that one, the first met first. */
  after(id: number, most: number): IndexedFile[] {
    return this.#all(`SELECT ${COLUMNS} FROM files WHERE id > ? ORDER BY id LIMIT ?`, id, most).map(fileOf);
  }

  byId(ids: readonly number[]): IndexedFile[] {
    return this.#all(
      `SELECT ${COLUMNS} FROM files WHERE id IN (SELECT value FROM json_each(?))`,
      JSON.stringify(ids),
    ).map(fileOf);
  }

  /** In their order. */
  byRefs(refs: readonly string[]): IndexedFile[] {
    return refs.flatMap((ref) => this.byRef(ref) ?? []);
  }

  byRef(ref: string): IndexedFile | null {
    const row = this.#get(`SELECT ${COLUMNS} FROM files WHERE ref = ?`, ref);
    return row ? fileOf(row) : null;
  }

  withBytes(sha256: string): IndexedFile[] {
    return this.#all(`SELECT ${COLUMNS} FROM files WHERE sha256 = ?`, sha256).map(fileOf);
  }

  /** The paths of all files that hold one of these, by what they hold. */
  copiesOf(digests: readonly string[]): Record<string, string[]> {
    const copies: Record<string, string[]> = {};
    for (const { sha256, path } of this.#all(
      'SELECT sha256, path FROM files WHERE sha256 IN (SELECT value FROM json_each(?))',
      JSON.stringify(digests),
    )) {
      copies[String(sha256)] ??= [];
      copies[String(sha256)]!.push(String(path));
    }
    return copies;
  }

  /** Its beginning, or all of it. */
  textOf(id: number, most = -1): string {
    const text = most < 0 ? 'text' : 'substr(text, 1, ?2)';
    const values = most < 0 ? [id] : [id, most];
    return String(this.#get(`SELECT ${text} AS text FROM texts WHERE id = ?1`, ...values)?.text ?? '');
  }

  /** The text with its tables in rows. */
  laidOutOf(id: number): string {
    return String(this.#get('SELECT coalesce(laidOut, text) AS text FROM texts WHERE id = ?', id)?.text ?? '');
  }

  close(): void {
    this.#db.close();
  }

  #forget(id: number): void {
    this.#measured?.delete(id);
    this.#run('DELETE FROM words WHERE rowid = ?', id);
    this.#run('DELETE FROM texts WHERE id = ?', id);
    this.#run('DELETE FROM files WHERE id = ?', id);
  }

  #index(
    id: number,
    { name, folder, text, facts }: { name: string; folder: string; text: string; facts: readonly string[] },
  ): void {
    this.#run(
      'INSERT INTO words (rowid, name, folder, title, text, facts) VALUES (?, ?, ?, ?, ?, ?)',
      id,
      // "HarbourLease2024" is three words.
      indexText(`${name} ${name.replace(/(?<=\p{Ll})(?=\p{Lu}|\p{N})|(?<=\p{N})(?=\p{L})/gu, ' ')}`),
      indexText(folder),
      indexText(titleOf(text)),
      indexText(text),
      facts.join(' '),
    );
  }

  /** The same for a path as long as the index lives, and of no use to whoever guesses paths. */
  #refOf(path: string): string {
    return createHash('sha256').update(`${this.#salt}\n${path}`).digest('base64url').slice(0, 22);
  }

  #statement(sql: string): StatementSync {
    let statement = this.#statements.get(sql);
    if (!statement) {
      statement = this.#db.prepare(sql);
      this.#statements.set(sql, statement);
    }
    return statement;
  }

  #run(sql: string, ...values: Values) {
    const statement = this.#statement(sql);
    // The text index numbers its own rows beyond what a number holds.
    statement.setReadBigInts(true);
    return statement.run(...values);
  }
  #get = (sql: string, ...values: Values) => this.#statement(sql).get(...values);
  #all = (sql: string, ...values: Values) => this.#statement(sql).all(...values);
}

type Values = (string | number | null)[];

const TITLE_CHARS = 80;

/** The first line, unless it is a sentence or more. */
function titleOf(text: string): string {
  const line = /\S[^\r\n\f]*/.exec(text)?.[0].trim() ?? '';
  return line.length <= TITLE_CHARS ? line : '';
}

function fileOf(row: Record<string, unknown>): IndexedFile {
  const { periods, sensitive, paper } = row as {
    periods: string | null;
    sensitive: string;
    paper: string | null;
  };
  return {
    ...(row as unknown as IndexedFile),
    periods: periods === null ? null : JSON.parse(periods),
    sensitive: JSON.parse(sensitive),
    paper: paper === null ? null : JSON.parse(paper),
  };
}
