// Stands in for a model that writes along: it goes on with the words of the page, in the forms that a real one answers in.
import { elementKind, elementKindFromWord, foldKindWord } from '#shared/page/making/element-kinds.ts';
import type { DocAutocompleteReply, WriterAsk, WriterContextInput } from '#shared/page/making/writer-ask.ts';
import {
  endsSentence,
  lastLineOf,
  lineOf,
  modeFor,
} from '../../../desktop/main/page-writing/writer/writer-input.ts';

export type WrittenPage = Pick<WriterContextInput, 'kind' | 'title' | 'heading'> & { doc: string };

const MOST_WORDS = 12;
/** In letters: of what people type, of the page before the caret, and of all of it. */
const [MOST_TYPED, MOST_BEFORE, MOST_READ] = [1000, 10_000, 100_000];
/**
 * A blank or the end has to follow the mark: “3.5” and “-5” begin no item, a bare “-” does.
 */
const ITEM = /^[ \t]*(?:[-*+•]|\d{1,3}[.)]|[a-z]\))(?:[ \t]|$)/;

/** The whole answer; what is sent before is its beginning. */
export function writeHere(whole: WrittenPage, sent: WriterAsk): DocAutocompleteReply {
  const [page, ask] = [shortPage(whole), aroundCaret(sent)];
  const { before = '', element, boxes, instruction, cell, box } = ask;
  // An empty suggestion becomes a reply with the reason `empty`, so the helpers can return '' for
  // “nothing to say”.
  const answer = (suggestion: string, mode: string, more: DocAutocompleteReply = {}): DocAutocompleteReply =>
    suggestion
      ? { done: true, suggestion, mode, ...more }
      : { done: true, suggestion: '', mode, reason: 'empty' };
  const topic = topicOf(page);
  // What was asked for outright goes before what the text at the caret suggests. `rank` has to be
  // looked at first, as any element would satisfy the next check.
  if (element?.rank) return answer(ideas(topic, element.hint), 'elements');
  if (element) return answer(description(topic, element), 'element');
  if (boxes) return answer(slideBoxes(boxes.refs ?? []), 'boxes');
  if (instruction?.trim()) return asked(page, ask, answer);

  const line = lineOf(before);
  // “It is is late” becomes “It is late”. Case is ignored and the first spelling stays, so “The
  // the” becomes “The”.
  const mended = line.replace(/\b(\p{L}+) \1\b/giu, '$1');
  if (mended !== line && !box && !cell) return answer(withoutMark(mended), 'sentence', { rewrite: true });
  if (cell) return answer(cellAbove(before), 'sentence');
  // With `wordDone`, a word at the caret counts as finished, and the answer goes on after it
  // instead of lengthening it.
  const mode = ask.wordDone && modeFor(before) === 'word' ? 'sentence' : modeFor(before);
  if (mode === 'word') {
    const rest = restOfWord(page.doc, before);
    // Without a longer word on the page, the code runs on to the sentences below.
    if (rest) return answer(rest, 'word');
  }
  if (mode === 'block') return answer(nextBlock(page, before), 'block');
  // The suggestion is put right behind `before`, so it brings its own blank unless one is there or
  // nothing is.
  const gap = /\s$/.test(before) || !before ? '' : ' ';
  if (endsSentence(before) || !line.trim()) return answer(gap + sentence(before), 'sentence');
  return answer(gap + (asElsewhere(page.doc, line) || 'before the end of the month.'), 'sentence');
}

/** A page may ask with texts of any length, and nobody else is answered while they are read. */
function aroundCaret({ before, instruction, element, ...more }: WriterAsk): WriterAsk {
  const { kind, typed, hint } = element ?? {};
  // `before` keeps its end, where the caret is; the other texts keep their beginning. `element` is
  // added only if it was sent, since its mere presence decides the answer in `writeHere`.
  return {
    ...more,
    before: before === undefined ? before : String(before).slice(-MOST_BEFORE),
    instruction: short(instruction),
    ...(element && { element: { ...element, kind: short(kind), typed: short(typed), hint: short(hint) } }),
  };
}

function shortPage({ title, heading, doc, ...more }: WrittenPage): WrittenPage {
  return { ...more, title: short(title)!, heading: short(heading)!, doc: doc.slice(0, MOST_READ) };
}

function short(text: string | undefined): string | undefined {
  return text === undefined ? text : String(text).slice(0, MOST_TYPED);
}

type Answer = (suggestion: string, mode: string, more?: DocAutocompleteReply) => DocAutocompleteReply;

/**
 * Tries the forms in a fixed order: a rewrite if the line has words, a list, a table, a named
 * element, and last a plain sentence. An instruction that fits several gets the first, so “a table
 * of steps” gives a list.
 */
function asked(page: WrittenPage, { before = '', instruction = '' }: WriterAsk, answer: Answer) {
  const line = withoutMark(lineOf(before)).trim();
  const topic = subjectOf(instruction) || topicOf(page);
  const isNew = !line;
  const under = (text: string) => (isNew ? text : `\n${text}`);
  if (line && /\b(?:shorter|friendlier|rewrite|rephrase|correct|capitals?)\b/i.test(instruction)) {
    // “Shorter” keeps the line up to the first comma, semicolon or full stop before a blank:
    // “Late, as ever” becomes “Late,”.
    const said = /shorter/i.test(instruction)
      ? line.split(/(?<=[,;.]) /)[0]!
      : `${line.replace(/\.$/, '')}, gladly.`;
    return answer(/capital/i.test(instruction) ? line.toUpperCase() : said, 'sentence', { rewrite: true });
  }
  if (/\b(?:list|points|steps|ideas)\b/i.test(instruction)) return answer(under(LIST), 'block');
  if (/\b(?:table|compare)\b/i.test(instruction)) return answer(under(TABLE), 'block');
  const kind = kindIn(instruction);
  if (kind) return answer(`::: ${kind} ${topic}`, 'block', { block: true });
  const text = `Here is what matters about ${topic}: it has to be simple, early and open to everybody.`;
  return answer(isNew || /\s$/.test(before) ? text : ` ${text}`, isNew ? 'block' : 'sentence');
}

/** What the place is about, as words inside a sentence. */
function topicOf({ heading, title }: WrittenPage): string {
  const name = (heading || title).replace(/^#+\s*/, '').trim();
  return !name || /^untitled/i.test(name) ? 'this page' : `“${name}”`;
}

/**
 * Takes what follows the first such preposition, without closing marks and at most 80 signs: “a
 * chart of visitors” gives “visitors”. If there is none, '' lets `asked` fall back on the page's
 * topic.
 */
function subjectOf(instruction: string): string {
  return /\b(?:about|on|of|for|with)\s+(.+?)[.!?]*$/i.exec(instruction.trim())?.[1]?.slice(0, 80) ?? '';
}

/** The element that a text names. */
function kindIn(text: string): string | undefined {
  const words = foldKindWord(text).split(/[^\p{L}-]+/u);
  // A table is passed over, because `asked` and `nextBlock` answer with a written-out `TABLE`
  // instead of a `:::` line.
  const found = words.map((word) => elementKindFromWord(word)).find((kind) => kind && kind.kind !== 'table');
  return found?.kind;
}

/** A longer word of the page that begins so, with what follows it there. */
function restOfWord(doc: string, before: string): string {
  // Holds letters and digits alone, so it can go into the pattern below without escaping.
  const typed = /[\p{L}\p{N}]+$/u.exec(before)?.[0] ?? '';
  if (typed.length < 2) return '';
  // The first group ends the word, the second takes up to three more: “har” finds “bour” and “
  // opens at nine”. The lookbehind keeps it from matching inside a word.
  const found = new RegExp(`(?<![\\p{L}\\p{N}])${typed}([\\p{L}\\p{N}]+)((?: [\\p{L}\\p{N}’']+){0,3})`, 'iu');
  for (const line of doc.split('\n')) {
    const match = line !== lineOf(before) && found.exec(line);
    if (match) return match[1]! + match[2]!;
  }
  return '';
}

/** How the page goes on elsewhere after the same last word. */
function asElsewhere(doc: string, line: string): string {
  const last = /([\p{L}\p{N}]+)\s*$/u.exec(line)?.[1];
  if (!last) return '';
  const follows = new RegExp(`(?<![\\p{L}\\p{N}])${last} ([^.!?\\n|]+[.!?]?)`, 'iu');
  for (const other of doc.split('\n')) {
    // Passes over lines that contain the one being written, which would only repeat it, and
    // headings and element lines, which aren't running text.
    const rest = !other.includes(line.trim()) && !/^(?:#|:::)/.test(other) && follows.exec(other)?.[1];
    if (!rest) continue;
    const words = rest.replace(/\*\*|[*~=+[\]]/g, '').split(' ');
    return words.slice(0, MOST_WORDS).join(' ');
  }
  return '';
}

function sentence(before: string): string {
  return unsaid(before, [
    'The next step is to agree on a date.',
    'Everybody who helps hears of it this week.',
    'If it rains, we move inside.',
    'Small things can be decided at once, the others wait for the next meeting.',
    'What is still open stands at the end of this page.',
  ]);
}

function nextBlock(page: WrittenPage, before: string): string {
  const topic = topicOf(page);
  const line = lineOf(before);
  // The line above the caret's decides the form when the caret's own line is no list item.
  const above = lastLineOf(before.slice(0, before.length - line.length));
  if (ITEM.test(line)) {
    const item = unsaid(before, ITEMS);
    // An item with words gets a new line and mark; a bare mark gets the words alone.
    return item && withoutMark(line).trim() ? `\n- ${item}` : item;
  }
  if (/\|/.test(above)) return rowLike(above);
  const kind = kindIn(above);
  // A kind counts only in a heading or before a colon, so a chart mentioned in passing inserts
  // nothing. “## Quiz” gives “::: quiz” and the topic.
  if (kind && /^#|:\s*$/.test(above)) return `::: ${kind} ${topic}`;
  if (/:\s*$/.test(above)) return /\b(?:table|prices|compare|dates)\b/i.test(above) ? TABLE : LIST;
  return sentence(before);
}

const ITEMS = [
  'One person who decides',
  'A date that suits everybody',
  'A list of what it costs',
  'Five people who try it first',
  'A place to keep things dry',
];

/**
 * Takes three of the five items, so that a list taken over from here can still go on: `unsaid`
 * then offers the fourth.
 */
const LIST = ITEMS.slice(0, 3)
  .map((item) => `- ${item}`)
  .join('\n');

const TABLE = `| When | What | Who |
| --- | --- | --- |
| Monday | Collect ideas | Everybody |
| Friday | Choose one | The team |`;

/** One more row, with numbers that go on. */
function rowLike(above: string): string {
  // Without the outer bars, the split yields the cells alone: “| 2024 | 80 |” leads to “| 2025 |
  // 81 |”.
  const cells = above.replace(/^\s*\||\|\s*$/g, '').split('|');
  return `| ${cells.map((cell) => nextValue(cell.trim())).join(' | ')} |`;
}

/**
 * Finds the cell by counting the separators in the unfinished last row. With “2024 | 80” above and
 * “2025 | 8” typed, the value is 81 and “1” is suggested; if the typed text doesn't begin the
 * value, nothing is.
 */
function cellAbove(before: string): string {
  const rows = before.split('\n');
  const row = rows.at(-1)!.split(' | ');
  const typed = row.at(-1)!;
  const above = rows.at(-2)?.split(' | ')[row.length - 1] ?? '';
  const value = nextValue(above);
  return value.startsWith(typed) ? value.slice(typed.length) : '';
}

function nextValue(value: string): string {
  // The lookahead picks the last number: “Room 2, seat 9” becomes “Room 2, seat 10”. Text without
  // digits stays as it is.
  return value.replace(/\d+(?!.*\d)/, (number) => String(Number(number) + 1));
}

function slideBoxes(refs: readonly string[]): string {
  const texts = ['## Why\nIt brings people together', '## When\nIn the first week of May'];
  // One box at least and two at most; without `refs` the single box is `like=p1`.
  return texts
    .slice(0, Math.max(1, Math.min(2, refs.length)))
    .map((text, at) => `=== BOX like=${refs[at] ?? refs[0] ?? 'p1'} ===\n${text}`)
    .join('\n');
}

function ideas(topic: string, hint = ''): string {
  const all = [
    `::: chart How many people take part in ${topic}`,
    `::: image A picture that sets the mood for ${topic} {source="generate"}`,
    `::: table Who does what for ${topic}`,
    `::: quiz Five questions about ${topic}`,
    `::: diagram The steps from the idea to ${topic}`,
  ];
  const wanted = kindIn(hint);
  // The wanted kind moves to the top and the others keep their order, as the sort is stable.
  // Without a known kind in the hint, no line matches and nothing moves.
  return all
    .toSorted((a, b) => Number(b.includes(`::: ${wanted} `)) - Number(a.includes(`::: ${wanted} `)))
    .join('\n');
}

function description(topic: string, { kind = '', typed = '' }: NonNullable<WriterAsk['element']>): string {
  const label = (elementKind(kind)?.label ?? 'An element').toLowerCase();
  return typed.trim() ? `for ${topic}` : `A ${label} that shows what ${topic} is about`;
}

/** The first that isn't written there yet. */
function unsaid(before: string, sentences: readonly string[]): string {
  // Looks just at the text before the caret, as cut by `aroundCaret`; '' once all of them are
  // there.
  return sentences.find((one) => !before.includes(one)) ?? '';
}

/**
 * Takes off one mark, and only with a blank behind it: “# Tides” becomes “Tides”, “#tides” stays.
 */
function withoutMark(line: string): string {
  return line.replace(/^(?:#{1,6}|[-*+•]|\d{1,3}[.)]|!?>)\s+/, '');
}
