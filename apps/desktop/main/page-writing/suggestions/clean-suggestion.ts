// Makes a model's words fit the place at the caret: nothing that already stands there, no cut marks, no word torn apart.

import { oneLine } from '#shared/text/one-line.ts';
import { CURRENT_BLOCK } from '../writer/writer-calls.ts';
import { lineOf } from '../writer/writer-input.ts';
import type { SuggestionForm } from './read-suggestion.ts';
import { META, NOTHING, REFUSAL } from './reply-screens.ts';

export interface SuggestionPlace {
  before: string;
  after: string;
  mode: 'block' | 'sentence' | 'word' | 'box';
  next?: string;
  /** In characters, of a box or a cell. */
  room?: number;
  /** The slide's text. */
  slide?: string;
  form?: SuggestionForm;
  /**
   * Caps the suggestion at 30 words, half of a sentence's 60, whatever the mode is.
   */
  taken?: boolean;
}

const MOST_WORDS = { word: 8, sentence: 60, block: 220, box: 60 };
const LINE_MARK = /^\s*(?:#{1,6} |[-*] |\d+[.)] |[a-z]\) |!?> )/;
/**
 * Scripts that don't put spaces between words, tested at the end of a text.
 */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]$/u;

/**
 * Rejects whole replies first, then shortens what is left: to one line, to the word limit, by what
 * already follows the caret, and to the room. The leading space comes last, since it depends on
 * how the final text begins.
 */
export function cleanSuggestion(suggestion: string, place: SuggestionPlace): string {
  const { before, after, mode, room, slide, form, taken } = place;
  let text = suggestion.replaceAll('\r', '');
  if (NOTHING.test(text) || REFUSAL.test(text) || META.test(text)) return '';
  if (switchedToEnglish(before, text) || (slide && repeatsABox(text, slide))) return '';
  // Keeps what stands before the first line break, so a reply that begins with a break ends up
  // empty here. Blocks and `:::` elements may span lines.
  if (form !== 'blocks' && mode !== 'block' && !text.trimStart().startsWith(':::'))
    text = text.replace(/\n[\s\S]*$/, '');
  text = closeCutMarks(capWords(text, taken ? MOST_WORDS.sentence / 2 : MOST_WORDS[mode]));
  text = finish(text, after);
  // One character more than the room is taken, so a word that ends exactly at the limit survives:
  // with room 5, `hello world` is cut to `hello ` and then to `hello`. A first word longer than
  // the room leaves nothing.
  if (room && text.length > room) text = closeCutMarks(text.slice(0, room + 1).replace(/\s*\S*$/, ''));
  if (!text || mode === 'block' || mode === 'box') return text;
  return needsSpaceAfterPunctuation(before, text) ? ` ${text}` : text;
}

/** The caret's line in another form; empty when it is none. */
export function rewriteOf(rewrite: string, before: string, after: string): string {
  const old = lineOf(before) + after.split('\n')[0]!;
  let line = rewrite
    .replaceAll('⟨CURSOR⟩', '')
    .replace(/<\/?CURSOR\s*\/?>/g, '')
    .replaceAll(CURRENT_BLOCK, '')
    .trim();
  // The answer replaces a single line, so several lines or a `:::` element can't be used.
  if (!line || line.includes('\n') || line.startsWith(':::')) return '';
  // The mark of the old line isn't part of the answer: for `- old text`, a rewrite `- new text`
  // comes back as `new text`.
  const mark = LINE_MARK.exec(old)?.[0] ?? '';
  if (mark && line.startsWith(mark.trimStart())) line = line.slice(mark.trimStart().length);
  const folded = (text: string) => oneLine(text);
  return folded(line) === folded(old.slice(mark.length)) ? '' : line;
}

/**
 * Cuts the suggestion at its first line that repeats one of `next`; everything behind that line
 * goes as well. Lines with fewer than four characters after folding are ignored on both sides, as
 * they match too easily.
 */
export function dropRepeatOfNext(suggestion: string, next: string): string {
  if (!suggestion || !next.trim()) return suggestion;
  const known = next
    .split('\n')
    .map(bare)
    .filter((line) => line.length >= 4);
  if (known.length === 0) return suggestion;
  const lines = suggestion.split('\n');
  const first = lines[0]!.trim() ? 0 : 1;
  const repeated = lines.findIndex((line, at) => {
    const own = bare(line);
    if (at < first || own.length < 4) return false;
    // From 12 characters on, a line also counts as repeated when it is only the beginning of a
    // known one.
    return known.some((one) => one === own || (own.length >= 12 && one.length >= 12 && one.startsWith(own)));
  });
  if (repeated === -1) return suggestion;
  return lines.slice(0, repeated).join('\n').trimEnd();
}

/** A suggestion goes on with the typed word when the document has the two as one. */
export function joinByDocument(suggestion: string, before: string, document: string): string {
  // With `data` before the caret, a suggestion ` base is` becomes `base is` if the document has
  // `database` somewhere. Only a lower-case word behind exactly one space is considered.
  const partial = /[\p{L}\p{N}\p{M}]+$/u.exec(before)?.[0];
  const first = /^ ([\p{Ll}\p{M}][\p{L}\p{M}]*)/u.exec(suggestion)?.[1];
  if (!partial || !first) return suggestion;
  const word = (partial + first).toLowerCase();
  // The word consists of letters, marks and digits, so it needs no escaping in the pattern.
  // Lookarounds stand in for `\b`, which doesn't take letters such as é for part of a word.
  const stands = new RegExp(`(?<![\\p{L}\\p{M}])${word}(?![\\p{L}\\p{M}])`, 'iu').test(document);
  return stands ? suggestion.slice(1) : suggestion;
}

/**
 * Says yes only when the text before ends in punctuation and the suggestion opens with a letter, a
 * digit, a bracket or a quote. Emphasis marks between the two are ignored.
 */
export function needsSpaceAfterPunctuation(before: string, suggestion: string): boolean {
  const text = suggestion.replace(/^[*_~`]+/, '');
  const old = before.replace(/[*_~`]+$/, '');
  if (!/^[\p{L}\p{N}([{"“‘«]/u.test(text)) return false;
  // `3.` and `5` may be one number.
  if (/\d[.,]$/.test(old) && /^\d/.test(text)) return false;
  // A straight quote behind a space or at the start opens a quotation, so its words follow
  // directly.
  if (/(?:^|\s)["']$/.test(old)) return false;
  // An apostrophe inside a word, as in `don'` and `t`.
  if (/\p{L}['’]$/u.test(old) && /^\p{Ll}/u.test(text)) return false;
  if (!/[.,;:!?…)\]}”’»"'%]$/.test(old)) return false;
  // Looks at the script in front of the punctuation: after Han or Thai letters no space is added.
  return !UNSPACED.test(old.replace(/[^\p{L}\p{N}]+$/u, ''));
}

/**
 * Keeps whole sentences as long as they fit. With a limit of 8, `Yes.` followed by a sentence of
 * nine words is cut to `Yes.`. If even the first sentence is too long, the first `most` words are
 * kept instead.
 */
export function capWords(text: string, most: number): string {
  const count = (words: string) => words.split(/\s+/).filter(Boolean).length;
  if (count(text) <= most) return text;
  let kept = '';
  for (const sentence of text.split(/(?<=[.!?。！？])(?=\s)/)) {
    if (count(kept + sentence) > most) break;
    kept += sentence;
  }
  const whole = kept.trim() ? kept : (new RegExp(`^\\s*(?:\\S+\\s*){0,${most}}`).exec(text)?.[0] ?? '');
  return closeCutMarks(whole.trimEnd());
}

/**
 * Half a formula can't be shown, so the text is cut before its last unmatched opening: `so $$a$$
 * and $$b` has three marks and becomes `so $$a$$ and`.
 */
export function dropOpenMath(text: string): string {
  const count = (one: string, mark: string) => one.split(mark).length - 1;
  const cutAt = (one: string, mark: string) => one.slice(0, one.lastIndexOf(mark)).trimEnd();
  let closed = text;
  if (count(closed, '\\[') > count(closed, '\\]')) closed = cutAt(closed, '\\[');
  if (count(closed, '$$') % 2 === 1) closed = cutAt(closed, '$$');
  if (count(closed, '\\(') > count(closed, '\\)')) closed = cutAt(closed, '\\(');
  return closed;
}

/**
 * Unlike formulas, cut links and bold keep their words: `[report](htt` becomes `report`, and `a
 * **bold wo` loses just the two asterisks. An odd number of `**` on the last line means that one
 * is open.
 */
export function closeCutMarks(text: string): string {
  const closed = dropOpenMath(text)
    .replace(/\[([^\][\n]*)\]\([^)\n]*$/, '$1')
    .replace(/\[([^\][\n]*)$/, '$1');
  const last = lineOf(closed);
  const isOpen = (last.split('**').length - 1) % 2 === 1;
  const at = closed.lastIndexOf('**');
  return (isOpen ? closed.slice(0, at) + closed.slice(at + 2) : closed).trimEnd();
}

/** Without what already follows the caret. */
export function finish(text: string, after: string): string {
  let own = text.replace(/\[([^\][\n]*)\]\{[^}\n]*$/, '$1').replace(/\[([^\][\n]*)$/, '$1');
  const rest = after.trimStart().slice(0, 80);
  // The longest overlap is tried first. `the end of the year` before ` of the year.` shares 11
  // characters and becomes `the end`. Below four characters a match may be chance and is left
  // alone.
  for (let length = Math.min(own.length, rest.length); length >= 4; length--) {
    if (!own.endsWith(rest.slice(0, length))) continue;
    own = own.slice(0, -length);
    break;
  }
  own = own.trimEnd();
  // Punctuation alone is no suggestion.
  return /^[\s.,;:!?…-]*$/.test(own) ? '' : own;
}

export function repeatsABox(suggestion: string, slide: string): boolean {
  const folded = (text: string) =>
    text
      .replace(/…\s*$/, '')
      .toLowerCase()
      .replace(/[^\p{L}\p{N}]+/gu, ' ')
      .trim();
  const own = folded(suggestion);
  if (own.length < 4) return false;
  // The boxes are read from the slide's text as what stands between double quotes on one line.
  // Beginnings count in both directions, but only from 12 characters on.
  return [...slide.matchAll(/"([^"\n]*)"/g)].some(([, text]) => {
    const box = folded(text!);
    if (box === own) return true;
    return box.length >= 12 && own.length >= 12 && (box.startsWith(own) || own.startsWith(box));
  });
}

const SMALL_WORDS = new Set(
  'a an and are as at be by for from has in is it of on or that the their this to was were will with'.split(
    ' ',
  ),
);

/** "In", "was" and "on" are words elsewhere, too; these aren't. "US" is a country. */
const ENGLISH_ALONE =
  /\b(?:[Aa]nd|[Ff]rom|[Tt]hat|[Tt]he|[Tt]heir|[Tt]hey|[Tt]his|[Tt]here|[Ww]ere|[Ww]ith|[Yy]ou|[Yy]our|[Oo]ur|[Uu]s|[Ww]ould|[Ss]hould|[Cc]ould|[Bb]een|[Ww]hich)\b/g;
/** A title or what somebody has said. */
const QUOTED = /"[^"]*"/g;

/**
 * Tells whether an English suggestion follows text in another language. It decides only when the
 * last 300 characters hold at least three letters outside ASCII; other text is let through.
 */
export function switchedToEnglish(before: string, suggestion: string): boolean {
  const recent = before.slice(-300);
  if ((recent.match(/[^\p{ASCII}]/gu) ?? []).filter((one) => /\p{L}/u.test(one)).length < 3) return false;
  const own = suggestion.replace(QUOTED, ' ');
  const words = own.split(/\s+/).filter(Boolean);
  if (words.length < 3 || !/^\p{ASCII}*$/u.test(own) || !own.match(ENGLISH_ALONE)) return false;
  const inAll = (text: string) => text.toLowerCase().match(/[\p{L}\p{M}']+/gu) ?? [];
  const small = inAll(own).filter((word) => SMALL_WORDS.has(word)).length;
  // The text before counts as English itself once one word in fifty is unmistakably so.
  const isEnglish = (recent.match(ENGLISH_ALONE)?.length ?? 0) >= 0.02 * inAll(recent).length;
  // Of ten suggested words, two must be small English ones, as 12% asks for more than one.
  return small >= 0.12 * inAll(own).length && !isEnglish;
}

/** Without marks, capitals and punctuation. */
function bare(line: string): string {
  return line
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}
