/** What can be made from a description, and which of it a query means. */
import type { FrameStringKey } from '#shared/frame/frame-strings.ts';
import { type ElementKindId, elementKind } from '#shared/page/making/element-kinds.ts';
import { fold } from '#shared/text/fold.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { readQuery } from './read-query.ts';

export interface CreateRow {
  kind: ElementKindId;
  source?: string;
  /** Its text stands under "toolDialogs.insertMenu." and this. */
  label: string;
  /** What an alias says of the element, before the person's own words. */
  phrase?: string;
}

export function createRows(query: string): CreateRow[] {
  const known = CREATE_ROWS.filter(({ kind }) => elementKind(kind));
  const alias = aliasOf(query);
  if (alias) return alias.rows.filter(({ kind }) => elementKind(kind));
  const { kind, source, description } = readQuery(query);
  if (!kind) return known;
  const own = known.filter((row) => row.kind === kind);
  // Two rows would make the same then: the one whose own source it is stays.
  const fromSource = source ? own.filter((row) => isBlankDrawing(row) || row.source === source) : own;
  const rows = fromSource.length ? fromSource : [{ ...own[0]!, source: source! }];
  return kind === 'diagram' && description
    ? rows.toSorted((a, b) => Number(isBlankDrawing(a)) - Number(isBlankDrawing(b)))
    : rows;
}

/** The rows whose shown name has the first typed word, also in the plural: whoever types "narration of the plan" means "Narration". */
export function rowsCalled(query: string): CreateRow[] {
  const [first = '', ...others] = fold(query).trim().split(/\s+/);
  if (first.length < (ALPHABET.test(first) ? LEAST_LETTERS : 2)) return [];
  // "Des idées" is no "image dessinée", and "con leche" no "tabla con datos".
  const mayBegin = others.length === 0 || first.length > LEAST_LETTERS;
  const isMeant = (word: string, at: number) =>
    (at === 0 || word.length > LEAST_LETTERS) &&
    ((mayBegin && word.startsWith(first)) ||
      (first.startsWith(word) && word.length >= LEAST_LETTERS && first.length - word.length < 3));
  return CREATE_ROWS.filter(({ kind, label }) => {
    const name = nameOf(label);
    const isCalledSo = UNSPACED.test(first)
      ? name.includes(first)
      : name.split(/[^\p{L}\p{M}\p{N}]+/u).some(isMeant);
    return isCalledSo && elementKind(kind);
  });
}

/** The rows whose whole shown name is typed. Just the word for a kind leaves the rows of that kind in their order. */
export function rowsNamed(query: string): CreateRow[] {
  const typed = `${fold(query).trim()} `;
  const read = readQuery(query);
  const isKindAlone = ({ kind }: CreateRow) => kind === read.kind && !read.description;
  const named = CREATE_ROWS.filter(
    (row) => typed.startsWith(`${nameOf(row.label)} `) && elementKind(row.kind) && !isKindAlone(row),
  );
  // "Vídeo explicativo" is also a "Vídeo".
  return named.sort((a, b) => nameOf(b.label).length - nameOf(a.label).length);
}

function nameOf(label: string): string {
  return fold(tr(`toolDialogs.insertMenu.${label}` as FrameStringKey));
}

/** Words of other scripts may have two letters. */
const ALPHABET = /[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}]/u;
/** Chinese and Japanese part no words. */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u;

export function rowKey({ kind, source = '' }: Pick<CreateRow, 'kind' | 'source'>): string {
  return `${kind}|${source}`;
}

/** The person draws it, without any AI. */
export function isBlankDrawing({ source }: CreateRow): boolean {
  return source === 'blank';
}

/** A name for one thing among what a kind can be, and the words typed behind it. */
export function aliasOf(query: string): { rows: readonly CreateRow[]; rest: string } | null {
  const typed = query.replace(/\s/g, ' ').trim();
  const folded = fold(typed);
  for (const { words, rows } of ALIASES) {
    const whole = words.find((word) => folded === word || folded.startsWith(`${word} `));
    if (whole) return { rows, rest: typed.slice(whole.length).trim() };
    if (folded.length >= LEAST_LETTERS && words.some((word) => word.startsWith(folded)))
      return { rows, rest: '' };
  }
  return null;
}

/** What was typed of how the element should be. */
export function typedDescription(query: string): string {
  return aliasOf(query)?.rest ?? readQuery(query).description;
}

const CREATE_ROWS: readonly CreateRow[] = [
  { kind: 'image', source: 'generate', label: 'drawImage' },
  { kind: 'diagram', source: 'blank', label: 'drawDiagram' },
  { kind: 'diagram', label: 'genDiagram' },
  { kind: 'figure', label: 'genFigure' },
  { kind: 'image', source: 'search', label: 'findPhoto' },
  { kind: 'chart', label: 'chart' },
  { kind: 'table', label: 'table' },
  { kind: 'video', source: 'search', label: 'findVideo' },
  { kind: 'video', source: 'explainer', label: 'explainer' },
  { kind: 'quiz', label: 'quiz' },
  { kind: 'form', label: 'form' },
  { kind: 'audio', source: 'narration', label: 'narration' },
  { kind: 'simulation', label: 'simulation' },
  { kind: 'game', label: 'game' },
  { kind: 'block', label: 'block' },
];

/** Of an alias that isn't typed to its end. */
const LEAST_LETTERS = 3;

const ALIASES: readonly { words: string[]; rows: readonly CreateRow[] }[] = [
  {
    words: ['flashcards', 'flash cards', 'flashcard'],
    rows: [{ kind: 'block', label: 'flashcards', phrase: 'Flashcards' }],
  },
  {
    words: ['timeline', 'time line'],
    rows: [
      { kind: 'diagram', label: 'timeline', phrase: 'Timeline' },
      { kind: 'block', label: 'liveTimeline', phrase: 'Interactive timeline' },
    ],
  },
  {
    words: ['matching', 'match pairs'],
    rows: [{ kind: 'block', label: 'matching', phrase: 'Matching exercise' }],
  },
  { words: ['memory'], rows: [{ kind: 'game', label: 'memory', phrase: 'Memory game' }] },
  { words: ['venn'], rows: [{ kind: 'figure', label: 'venn', phrase: 'Venn diagram' }] },
  {
    words: ['floor plan', 'floorplan'],
    rows: [{ kind: 'figure', label: 'floorPlan', phrase: 'Floor plan' }],
  },
];
