/** Types what somebody says, with the capitals and spaces that speech does not have. */

import type { DictationPiece } from '#shared/documents/tool-commands.ts';
import { LETTER, runTogether } from '#shared/text/words.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { codeText } from '../code/code-text.ts';
import { insertParagraph } from '../keys/line-splits.ts';
import { typeText } from '../keys/typed-text.ts';
import { docLang, documentEditor } from '../paragraphs/document-editor.ts';
import { strikeSelection } from '../review/suggestion-typing.ts';
import { caretInTab, currentTab } from '../session/document-places.ts';
import { BESIDE_TEXT } from '../session/text-hosts.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';

/**
 * The value is a JSON list of pieces. Without a value the list is empty, and JSON that is no list
 * is passed over.
 */
export const DICTATION_COMMANDS: ToolbarCommands = {
  docDictate({ value = '[]' }) {
    const pieces: unknown = JSON.parse(value);
    if (Array.isArray(pieces)) dictate(pieces);
  },
};

/**
 * Types the pieces in turn at the caret, or at the end of the tab if it has none. Every step works
 * on the live selection, so the caret is set again after writeAt, and each piece reads anew what
 * stands beside it.
 */
export function dictate(pieces: readonly DictationPiece[]): void {
  if (blockedByReadOnly()) return;
  const caret = caretInTab() ?? endOfTab();
  const host = caret && editableAround(caret);
  if (!caret || !host) return;
  writeAt(host);
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(caret.cloneRange());
  // Words take the place of what is selected by themselves.
  if (pieces[0] && !('text' in pieces[0])) strikeSelection(host);
  for (const piece of pieces.slice(0, MOST_PIECES)) {
    // No line begins with the space that kept its words apart.
    if (!('text' in piece) && /^\s\S/.test(textBesideCaret('behind'))) document.execCommand('forwardDelete');
    // The key alone tells what a piece is, whatever its value.
    if ('paragraph' in piece) {
      insertParagraph(host);
    } else if ('line' in piece) {
      document.execCommand('insertLineBreak');
    } else if (typeof piece.text === 'string') {
      typeText(spokenText(piece.text.slice(0, LONGEST_PIECE), textBesideCaret('before'), docLang()));
    }
  }
  // Words in front of "tent" would run into it, so a space is typed and the caret steps back over
  // it: "a big^ tent". A list that ends with a break needs none.
  const endsWithWords = 'text' in (pieces.at(-1) ?? {});
  if (!endsWithWords || !runTogether(textBesideCaret('before'), textBesideCaret('behind'))) return;
  // What is said next goes on in front of the space.
  typeText(' ');
  selection?.modify('move', 'backward', 'character');
}

/** The words as they are written behind the text that stands there. */
export function spokenText(text: string, before: string, lang: string): string {
  // Nothing said must not become a lone space.
  if (!text) return '';
  const upper = (letter: string) => upperCase(letter, lang);
  const written = text.replace(/([.!?]\s+)(\p{Ll})/gu, (_, end: string, letter: string) => end + upper(letter));
  // Taken as a whole code point, so a letter outside the basic plane is not cut in half.
  const [first = ''] = written;
  // An empty block counts as the beginning of a sentence, and spaces behind the last full stop do
  // not matter.
  const begins = /(?:^|[.!?])$/.test(before.trimEnd());
  const capital = begins ? upper(first) + written.slice(first.length) : written;
  // True where no space is due: behind white space or nothing, in front of closing punctuation,
  // and between letters of scripts written without spaces. "(two" behind "one" is none of these
  // and becomes " (two".
  const isApart =
    /^$|\s$/.test(before) ||
    /^[.,!?;:)、。！？]/.test(text) ||
    (LETTER.test(first) && !runTogether(before, first));
  return isApart ? capital : ` ${capital}`;
}

const MOST_PIECES = 40;
const LONGEST_PIECE = 2000;

/**
 * A language tag that is not well-formed makes toLocaleUpperCase throw, and the plain capital is
 * taken. An empty one means the locale of the browser.
 */
function upperCase(letter: string, lang: string): string {
  try {
    return letter.toLocaleUpperCase(lang || undefined);
  } catch {
    return letter.toUpperCase();
  }
}

/**
 * Reads no further than the block of the caret, on a copy of the range, so the selection stays as
 * it is.
 */
function textBesideCaret(side: 'before' | 'behind'): string {
  const selection = getSelection();
  const caret = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
  const block = caret && documentEditor.blockOf(caret.startContainer);
  if (!caret || !block) return '';
  const { startContainer, startOffset } = caret;
  if (side === 'before') {
    caret.setStart(block, 0);
    caret.setEnd(startContainer, startOffset);
  } else caret.setEnd(block, block.childNodes.length);
  return codeText(caret.cloneContents());
}

function endOfTab(): Range | null {
  const lines = [...(currentTab()?.querySelectorAll('p, li, h1, h2, h3, h4, h5, h6') ?? [])];
  // The last line may belong to a footer, which is not where the text goes on.
  const block = lines.findLast((line) => !line.closest(BESIDE_TEXT));
  if (!block) return null;
  const end = document.createRange();
  end.selectNodeContents(block);
  end.collapse(false);
  return end;
}

function editableAround({ startContainer }: Range): HTMLElement | null {
  const el = startContainer instanceof Element ? startContainer : startContainer.parentElement;
  return el?.closest<HTMLElement>('[contenteditable="true"]') ?? null;
}
