// Folds a file's text so that people find what they type: without accents, capitals, and signs that nobody sees. Each
// character of the folded text knows the stretch of the source from which it came.
import { CHAR_MAP, LATIN_SPECIAL_FOLD } from '#shared/text/character-map.ts';

export interface FoldedText {
  s: string;
  /** For each unit of `s`, where its source begins. */
  at: Int32Array;
  /** For each unit of `s`, where its source ends. */
  end: Int32Array;
}

const ASCII = 0x80;
const SOFT_HYPHEN = 0xad;
const MOST_CLUSTERS = 20_000;

/** By their only unit: most letters of most languages are one, and found fastest so. */
const SINGLES: (string | undefined)[] = [];
/** Letters with their marks, and characters of two units. */
const clusters = new Map<string, string>();

export function fold(text: string): FoldedText {
  const folded = new Folding(text.length);
  for (let at = 0; at < text.length; ) {
    const unit = text.charCodeAt(at);
    if (unit < ASCII) {
      folded.add(unit >= 65 && unit <= 90 ? unit + 32 : unit, at, at + 1);
      at++;
      continue;
    }
    const end = clusterEnd(text, at);
    const form = end === at + 1 ? foldedSingle(unit, text.charCodeAt(end)) : foldedCluster(text.slice(at, end));
    if (form) for (let k = 0; k < form.length; k++) folded.add(form.charCodeAt(k), at, end);
    else folded.stretch(end);
    at = end;
  }
  return folded.done();
}

/** Grows as it is filled: a ligature gives several characters. */
class Folding {
  #units: Uint16Array;
  #at: Int32Array;
  #end: Int32Array;
  #length = 0;

  constructor(length: number) {
    const room = Math.max(16, length);
    this.#units = new Uint16Array(room);
    this.#at = new Int32Array(room);
    this.#end = new Int32Array(room);
  }

  add(unit: number, at: number, end: number): void {
    if (this.#length === this.#units.length) this.#grow();
    this.#units[this.#length] = unit;
    this.#at[this.#length] = at;
    this.#end[this.#length++] = end;
  }

  /** What folds to nothing belongs to the character before it. */
  stretch(end: number): void {
    if (this.#length > 0) this.#end[this.#length - 1] = end;
  }

  #grow(): void {
    const longer = <List extends Uint16Array | Int32Array>(list: List, empty: List): List => {
      empty.set(list);
      return empty;
    };
    const room = 2 * this.#units.length;
    this.#units = longer(this.#units, new Uint16Array(room));
    this.#at = longer(this.#at, new Int32Array(room));
    this.#end = longer(this.#end, new Int32Array(room));
  }

  done(): FoldedText {
    const length = this.#length;
    const s = new TextDecoder('utf-16le', { ignoreBOM: true }).decode(this.#units.subarray(0, length));
    return { s, at: this.#at.subarray(0, length), end: this.#end.subarray(0, length) };
  }
}

function clusterEnd(text: string, at: number): number {
  const unit = text.charCodeAt(at);
  let end = at + (unit >= 0xd800 && unit <= 0xdbff && at + 1 < text.length ? 2 : 1);
  while (end < text.length && joins(text.charCodeAt(end))) end++;
  return end;
}

/** Marks that are written over, under or around the letter before them: accents, points, choices of a form. */
const JOINING = /^[\p{M}\u200d]$/u;
const FIRST_MARK = 0x300;
const joining: (boolean | undefined)[] = [];

function joins(unit: number): boolean {
  return unit >= FIRST_MARK && (joining[unit] ??= JOINING.test(String.fromCharCode(unit)));
}

/** At the end of a line a soft hyphen is seen, and parts a word as others do. */
function foldedSingle(unit: number, next: number): string {
  if (unit === SOFT_HYPHEN && /\s/.test(String.fromCharCode(next))) return '-';
  return (SINGLES[unit] ??= foldOnce(String.fromCharCode(unit)));
}

function foldedCluster(cluster: string): string {
  const known = clusters.get(cluster);
  if (known !== undefined) return known;
  if (clusters.size > MOST_CLUSTERS) clusters.clear();
  const form = foldOnce(cluster);
  clusters.set(cluster, form);
  return form;
}

/** Signs for which keyboards have a plain one, and a letter with a form of its own at the end of words. */
const PLAIN: Readonly<Record<string, string>> = {
  '’': "'",
  '‘': "'",
  ʼ: "'",
  '“': '"',
  '”': '"',
  '„': '"',
  '‐': '-',
  '–': '-',
  '—': '-',
  '−': '-',
  ς: 'σ',
};

/** The marks of other scripts, and the two of kana, are letters to their readers. */
const ACCENTS =
  /[[\p{M}&&[\p{Script=Inherited}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Hebrew}\p{Script=Arabic}]]--[\u3099\u309a]]/gv;
/** Also the stroke that only stretches Arabic words. */
const INVISIBLE = /[\p{Default_Ignorable_Code_Point}\u0640]/gu;
/** No accent makes it: it is a letter of its own. */
const SHORT_I = '\u0439';

function foldOnce(cluster: string): string {
  const lower = cluster.toLowerCase().normalize('NFC');
  if (lower === SHORT_I) return lower;
  const bare = lower
    .normalize('NFKD')
    .replace(ACCENTS, '')
    .replace(INVISIBLE, '')
    .toLowerCase()
    .normalize('NFC');
  return PLAIN[bare] ?? CHAR_MAP.get(bare) ?? LATIN_SPECIAL_FOLD[bare] ?? bare;
}
