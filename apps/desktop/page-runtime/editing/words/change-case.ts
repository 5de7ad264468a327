/** Rewrites words in small letters, in capitals, or with a capital at the start of each. Markup around them stays. */
import type { DocToolHost } from '../paragraphs/document-editor.ts';
import { lineBefore, textNodesIn, wordRangeAt } from './word-range.ts';

/** "lower", "upper", or any other mode for a capital at the start of each word. */
export function changeCase(host: DocToolHost, mode: string): boolean {
  const selection = getSelection();
  if (!selection?.rangeCount) return false;
  const chosen = selection.getRangeAt(0);
  const range = chosen.collapsed ? wordAt(host, chosen) : chosen;
  if (!range) return false;

  const pieces = textNodesIn(range).map((text) => ({
    text,
    from: text === range.startContainer ? range.startOffset : 0,
    to: text === range.endContainer ? range.endOffset : text.length,
    block: host.blockOf(text) ?? text.parentElement!,
  }));
  const first = pieces[0];
  const last = pieces.at(-1);
  if (!first || !last) return false;
  const before = [...new Set(pieces.map(({ block }) => block))].map((el) => ({ el, before: el.outerHTML }));

  const written = linesOf(pieces).flatMap((line) =>
    recase(
      line.map(({ text, from, to }) => text.data.slice(from, to)),
      mode,
      host.lang,
      ENDS_IN_WORD.test(textBefore(line[0]!)),
    ),
  );
  for (const [i, { text, from, to }] of pieces.entries()) {
    if (text.data.slice(from, to) !== written[i]) text.replaceData(from, to - from, written[i]!);
  }
  selection.setBaseAndExtent(first.text, first.from, last.text, last.from + written.at(-1)!.length);
  host.commit(
    before.filter((each) => each.el.outerHTML !== each.before),
    'Change case',
  );
  return true;
}

/** The pieces are one text in several parts. `afterLetter`: it begins inside a word. */
export function recase(pieces: readonly string[], mode: string, lang: string, afterLetter = false): string[] {
  const locale = usableLocale(lang);
  if (mode === 'lower') return pieces.map((piece) => piece.toLocaleLowerCase(locale));
  if (mode === 'upper') return pieces.map((piece) => piece.toLocaleUpperCase(locale));
  let inWord = afterLetter;
  return pieces.map((piece) => {
    const head = inWord ? (WORD_GOES_ON.exec(piece)?.[0] ?? '') : '';
    const rest = piece.slice(head.length);
    if (piece) inWord = rest ? ENDS_IN_WORD.test(rest) : true;
    return head.toLocaleLowerCase(locale) + rest.replace(WORDS, (word) => capitalised(word, locale));
  });
}

interface Piece {
  text: Text;
  from: number;
  to: number;
  block: HTMLElement;
}

function wordAt(host: DocToolHost, caret: Range): Range | null {
  const block = host.blockOf(caret.startContainer);
  return block && wordRangeAt(block, caret);
}

/** No word goes on in the next line. */
function linesOf(pieces: readonly Piece[]): Piece[][] {
  const lines: Piece[][] = [];
  for (const piece of pieces) {
    if (lines.length && textBefore(piece)) lines.at(-1)!.push(piece);
    else lines.push([piece]);
  }
  return lines;
}

function textBefore({ block, text, from }: Piece): string {
  return lineBefore(block, text, from);
}

/** An apostrophe right after a letter belongs to the word: Don't. */
const WORDS = /[\p{L}\p{M}\p{N}][\p{L}\p{M}\p{N}'’]*/gu;
const WORD_GOES_ON = /^[\p{L}\p{M}\p{N}'’]+/u;
const ENDS_IN_WORD = /[\p{L}\p{M}\p{N}]['’]*$/u;

/** The word is put into small letters whole: how a letter looks at its end can depend on those before it. */
function capitalised(word: string, locale: string): string {
  const [first = ''] = word;
  const small = word.toLocaleLowerCase(locale);
  const [capital = '', ...others] = first.toLocaleUpperCase(locale);
  return (
    capital + others.join('').toLocaleLowerCase(locale) + small.slice(first.toLocaleLowerCase(locale).length)
  );
}

/** Without a usable language the rules hold that are the same everywhere, not those of this computer. */
function usableLocale(lang: string): string {
  try {
    return Intl.getCanonicalLocales(lang)[0] ?? 'und';
  } catch {
    return 'und';
  }
}
