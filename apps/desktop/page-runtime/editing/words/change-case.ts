/** Rewrites words in small letters, in capitals, or with a capital at the start of each. Markup around them stays. */
import type { DocToolHost } from '../paragraphs/document-editor.ts';
import { DELETION, isOwnNew, type Place, suggestWords } from '../review/suggestion-edits.ts';
import { reportSuggestionsSoon, suggestingAs } from '../review/suggestions.ts';
import { sharedEnds } from '../session/text-offsets.ts';
import { ENDS_IN_WORD, recase } from './letter-case.ts';
import { lineBefore, textNodesIn, wordRangeAt } from './word-range.ts';

/** "lower", "upper", or any other mode for a capital at the start of each word. */
export function changeCase(host: DocToolHost, mode: string): boolean {
  // A bare caret grows to the word around it. Without a word there, nothing is touched and the
  // answer is false.
  const selection = getSelection();
  if (!selection?.rangeCount) return false;
  const chosen = selection.getRangeAt(0);
  const range = chosen.collapsed ? wordAt(host, chosen) : chosen;
  if (!range) return false;

  // Struck words are left out, so they keep their letters. Only the texts in which the range
  // starts and ends are cut; those between count whole.
  const pieces = textNodesIn(range)
    .filter((text) => !text.parentElement?.closest(DELETION))
    .map((text) => ({
      text,
      from: text === range.startContainer ? range.startOffset : 0,
      to: text === range.endContainer ? range.endOffset : text.length,
      block: host.blockOf(text) ?? text.parentElement!,
    }));
  const first = pieces[0];
  if (!first) return false;
  // Each block's markup is kept once, and before the first write, so that the commit can pass on
  // just the blocks that changed.
  const before = [...new Set(pieces.map(({ block }) => block))].map((el) => ({ el, before: el.outerHTML }));

  // A line's pieces are recased together, because markup can split a word: in "w<b>ord</b>" the
  // second piece is no new word. The strings come back in the order of the pieces, which the index
  // below relies on.
  const written = linesOf(pieces).flatMap((line) =>
    recase(
      line.map(({ text, from, to }) => text.data.slice(from, to)),
      mode,
      host.lang,
      ENDS_IN_WORD.test(textBefore(line[0]!)),
    ),
  );
  const ends = pieces.map((piece, i) => write(piece, written[i]!));
  const end = ends.at(-1)!;
  selection.setBaseAndExtent(first.text, first.from, end.node, end.offset);
  host.commit(
    before.filter((each) => each.el.outerHTML !== each.before),
    'Change case',
  );
  return true;
}

interface Piece {
  text: Text;
  from: number;
  to: number;
  block: HTMLElement;
}

/** Answers where the words end. Whoever suggests strikes the old ones, but only those that change. */
function write({ text, from, to }: Piece, words: string): Place {
  const was = text.data.slice(from, to);
  if (suggestingAs === null || isOwnNew(text, suggestingAs)) {
    if (was !== words) text.replaceData(from, to - from, words);
    // Counted from the new words, which may differ in length from the old.
    return { node: text, offset: from + words.length };
  }
  if (was === words) return { node: text, offset: to };
  // Both shared ends shrink to whole words. For "A Bc D" to "A BC D" they are "A B" and " D";
  // start falls back from 3 to 2 and rest is 2, so "Bc" is struck for "BC".
  const same = sharedEnds(was, words);
  const start = was.slice(0, same.start).replace(/\S+$/, '').length;
  const rest = /\s.*$/s.exec(was.slice(was.length - same.end))?.[0].length ?? 0;
  const stretch = document.createRange();
  stretch.setStart(text, from + start);
  stretch.setEnd(text, to - rest);
  const end = suggestWords(stretch, words.slice(start, words.length - rest), suggestingAs);
  reportSuggestionsSoon();
  // The untouched rest now stands in the text behind the new words, and the end belongs after it.
  return rest ? { node: end.node.parentNode!.nextSibling!, offset: rest } : end;
}

function wordAt(host: DocToolHost, caret: Range): Range | null {
  const block = host.blockOf(caret.startContainer);
  return block && wordRangeAt(block, caret);
}

/** No word goes on in the next line. */
function linesOf(pieces: readonly Piece[]): Piece[][] {
  const lines: Piece[][] = [];
  for (const piece of pieces) {
    // A piece with text before it in its line goes on with that line; one with none opens another.
    if (lines.length && textBefore(piece)) lines.at(-1)!.push(piece);
    else lines.push([piece]);
  }
  return lines;
}

function textBefore({ block, text, from }: Piece): string {
  const line = lineBefore(block, text, from);
  // At the start of a text, struck words right before it don't count: with "foo" struck in "a
  // foo", "a " remains, so the new word counts as a word's start.
  return from ? line : line.slice(0, line.length - struckBefore(text).length);
}

/** A new word stands right behind the one that it replaces. */
function struckBefore(text: Text): string {
  // The first text in an insertion has no sibling of its own, so the one before the insertion is
  // asked.
  const beside = text.previousSibling ?? text.parentElement?.closest('ins')?.previousSibling;
  return beside instanceof Element && beside.matches(DELETION) ? beside.textContent : '';
}
