// What a page asks while somebody writes, made sure of: where the caret is, what is wanted there, and how much has room.
import { AC_CALL } from '#shared/device-ai/routing/call-ids.ts';
import { line } from '#shared/device-ai/words/clean-text.ts';
import { elementKind, elementKindFromWord, foldKindWord } from '#shared/page/making/element-kinds.ts';
import type { WriterAsk } from '#shared/page/making/writer-ask.ts';
import { buildInlineTail, type CaretPlace } from './editor-window.ts';
import { BUDGET, CURSOR, oneLine, type WriterCall } from './writer-calls.ts';

export type WriterMode = 'block' | 'sentence' | 'word' | 'box';

export interface BoxAsk {
  /** The slide's text, with the caret in it. */
  slide: string;
  n: number;
  of: number;
  /** In characters. */
  room: number;
}

export interface CellAsk {
  column: string;
  room: number;
}

export interface WriterInput {
  before: string;
  after: string;
  next: string;
  mode: WriterMode;
  box?: BoxAsk;
  cell?: CellAsk;
  /** Element kinds that the person passed over here. */
  declined: string[];
  /** What the person usually takes and leaves. */
  habits: string;
  forced: boolean;
  speculative: boolean;
  taken: boolean;
  newWord: boolean;
  instruction?: string;
  /** Facts that were looked up for this ask. */
  lookedUp?: string;
}

/** What is known about a page, kept between its asks. */
export interface WriterContext {
  kind: string;
  stable: string;
  stableText?: string;
  stableBare?: string;
  /** The page tells of one of the workspace's datasets. */
  dataAbout?: boolean;
  /** The text that the mark of the current block stands for. */
  marked?: string;
}

export interface PreparedInput {
  box?: BoxAsk;
  gap: boolean;
  taken: boolean;
  midSentence: boolean;
  paragraph: boolean;
  callId: WriterCall;
  /** The stable text to begin with. */
  text0: string;
  tail: string;
}

const MOST_BEFORE = 5000;
const MOST_SLIDE = 6000;
const MOST_INSTRUCTION = 300;
const MOST_DECLINED = 8;

const LIST_MARKER = /^[ \t]*(?:[-*+•]|\d{1,3}[.)]|[a-z]\))(?:[ \t]|$)/;
const EMPTY_ITEM = /^[ \t]*(?:[-*+•]|\d{1,3}[.)]|[a-z]\))[ \t]*$/;
const HEADING = /^#{1,6}\s/;
const SENTENCE_END = /[.!?…。！？:]["'”’»)\]]*\s*$/;
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]$/u;

/** The caret's line, as far as it is written. */
export function lineOf(before: string): string {
  return before.slice(before.lastIndexOf('\n') + 1);
}

/** The last line that holds something. */
export function lastLineOf(before: string): string {
  return lineOf(before.replace(/\n+$/, ''));
}

export function endsSentence(before: string): boolean {
  return SENTENCE_END.test(before);
}

export function modeFor(before: string): WriterMode {
  const line = lineOf(before);
  if (LIST_MARKER.test(line)) return 'block';
  if (!line && before) {
    const above = lastLineOf(before);
    if (HEADING.test(above) || /:\s*$/.test(above) || LIST_MARKER.test(above) || before.endsWith('\n\n'))
      return 'block';
  }
  if (UNSPACED.test(before)) return 'sentence';
  return /[\p{L}\p{N}]$/u.test(before) ? 'word' : 'sentence';
}

export function normalizeWriterInput(context: WriterContext, ask: WriterAsk, habits = ''): WriterInput {
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const before = text(ask.before).slice(-MOST_BEFORE);
  const after = text(ask.after).slice(0, 2 * BUDGET.after);
  const next = text(ask.next).slice(0, 3 * BUDGET.after);
  const box = context.kind === 'deck' ? cleanBoxAsk(ask.box) : undefined;
  const instruction = line(ask.instruction, MOST_INSTRUCTION);
  const flags = { speculative: ask.speculative === true, taken: false, newWord: false };
  if (instruction) {
    const mode = !before.trim() || /\n[ \t]*$/.test(before) ? 'block' : 'sentence';
    return {
      before,
      after,
      next,
      box,
      instruction,
      mode,
      declined: [],
      habits: '',
      forced: true,
      ...flags,
    };
  }

  const cell = box ? undefined : cleanCellAsk(ask.cell);
  const typed = box && /(?:^|\n)[ \t]*$/.test(before) ? 'box' : modeFor(before);
  const newWord = typed === 'word' && ask.wordDone === true;
  const mode = newWord || (cell && typed === 'block') ? 'sentence' : typed;
  return {
    before,
    after,
    next,
    mode,
    box,
    cell,
    habits,
    newWord,
    declined: declinedKinds(ask.declined, before),
    forced: ask.forced === true,
    speculative: flags.speculative,
    taken: ask.taken === true && !box && !cell,
  };
}

export function cleanCellAsk(raw: unknown): CellAsk | undefined {
  if (!raw || typeof raw !== 'object') return undefined;
  const { column, room } = raw as Record<string, unknown>;
  return { column: oneLine(column, /["<>\n]/g, 60), room: within(room, 12, 120, 40) };
}

export function cleanBoxAsk(raw: unknown): BoxAsk | undefined {
  if (!raw || typeof raw !== 'object') return undefined;
  const { slide, n, of, room } = raw as Record<string, unknown>;
  const text = typeof slide === 'string' ? slide.replace(/<\/?slide\b[^>]*>/gi, '').slice(0, MOST_SLIDE) : '';
  if (!text.includes(CURSOR)) return undefined;
  return { slide: text, n: within(n, 1, 999, 1), of: within(of, 1, 999, 1), room: within(room, 12, 600, 12) };
}

/** Not those that the person names in the line just now. */
export function declinedKinds(raw: unknown, before: string): string[] {
  if (!Array.isArray(raw)) return [];
  const words = (text: string) =>
    ` ${foldKindWord(text)
      .replace(/[^\p{L}\p{N}]+/gu, ' ')
      .trim()} `;
  const line = words(lastLineOf(before));
  const kinds = raw.slice(0, MOST_DECLINED).flatMap((entry) => {
    const name = String((entry as { kind?: unknown } | null)?.kind ?? '').slice(0, 24);
    const known = elementKind(name) ?? elementKindFromWord(name);
    const isNamed = known && [known.kind, ...known.words].some((word) => line.includes(words(word)));
    return known && !isNamed ? known.kind : [];
  });
  return [...new Set(kinds)];
}

export function prepareWriterInput(context: WriterContext, input: WriterInput): PreparedInput {
  const { mode, box, before } = input;
  const isSentence = mode === 'sentence';
  const isHeading = HEADING.test(lineOf(before));
  const gap = mode === 'block' && !box && input.next.trim() !== '' && !input.instruction;
  const taken = input.taken && isSentence && !box && !gap;
  const midSentence = isSentence && !box && !taken && !endsSentence(before) && !isHeading;
  const paragraph =
    !box && !taken && ((isSentence && !isHeading) || (mode === 'word' && context.dataAbout === true));
  const isLocal = mode === 'word' || midSentence || EMPTY_ITEM.test(lineOf(before));
  const place = gap ? 'gap' : input.cell ? 'table-cell' : caretAt(input, taken);
  return {
    box,
    gap,
    taken,
    midSentence,
    paragraph,
    callId: callFor({ gap, midSentence, paragraph }, input, context),
    text0: (isLocal ? context.stableBare : undefined) ?? context.stableText ?? context.stable,
    tail: buildInlineTail(context, input, place, taken),
  };
}

function callFor(
  { gap, midSentence, paragraph }: Pick<PreparedInput, 'gap' | 'midSentence' | 'paragraph'>,
  { forced, mode }: WriterInput,
  { dataAbout }: WriterContext,
): WriterCall {
  if (gap) return AC_CALL.nextBlockGap;
  if (forced) return AC_CALL.nextBlockAsked;
  if (mode === 'word' && !dataAbout) return AC_CALL.word;
  if (midSentence && !dataAbout) return AC_CALL.sentence;
  return paragraph ? AC_CALL.paragraph : AC_CALL.nextBlock;
}

/** After a suggestion was taken, its line counts as finished. */
export function caretAt({ mode, before }: Pick<WriterInput, 'mode' | 'before'>, taken = false): CaretPlace {
  if (mode === 'box') return 'slide-slot';
  if (mode === 'word') return 'mid-word';
  if (mode === 'block') return EMPTY_ITEM.test(lineOf(before)) ? 'list-item' : 'fresh-line';
  if (HEADING.test(lineOf(before))) return 'heading-end';
  return taken || endsSentence(before) ? 'line-end' : 'mid-sentence';
}

function within(value: unknown, least: number, most: number, otherwise: number): number {
  const number = typeof value === 'number' ? value : Number.NaN;
  return Number.isFinite(number) ? Math.min(most, Math.max(least, Math.round(number))) : otherwise;
}
