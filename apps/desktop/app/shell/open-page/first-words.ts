// A page is there, and its person goes on writing in it. What they have typed for it already comes first, where it replaces nothing that
// they haven't seen: a new deck has it in its first title, and a page from a template in a line of its own.
import type { WritingPlace } from '#shared/frame/frame-channels.ts';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import type { PageKind } from '#shared/page/format/page-kind.ts';
import type { FrameTarget } from '../../editor/frame/frame-target.ts';
import { coverUntilDrawn } from '../../editor/frame/page-cover.ts';
import { offerKeyboard } from '../../editor/view/keyboard-return.ts';
import { type Press, pressInPage } from '../../editor/view/page-presses.ts';
import { isPressedBeside } from '../../editor/view/pressed-beside.ts';
import { typeInPage } from '../../editor/view/type-in-page.ts';
import { pressAtKeyboard } from '../../editor/view/typed-after-enter.ts';
import type { Letters } from './written-ahead.ts';

/** On a slide, it leads to the first box, which is the title of a new deck. */
const TO_FIRST_BOX = '\t';
const UP = '\uE003';
const BOLD = '\uE010';
/** Enter, Tab and the arrow down. */
const LEAVES_TITLE: readonly unknown[] = ['\n', '\t', '\uE004'];

export function goOnWriting(
  frame: FrameTarget,
  kind: PageKind,
  text: string,
  { page, presses, search, isLeft }: Letters & { isLeft: boolean },
): void {
  // Nobody has seen yet what stands in the first cell of an old sheet, or on the first slide.
  const takesWords = page !== 'old' || kind === 'doc';
  const isTyped = presses.length > 0;
  const first = page === 'empty' && kind === 'slides' ? TO_FIRST_BOX : '';
  const lead = page === 'template' && isTyped ? goBesideTitle(frame, kind, text) : first;
  const beginsWithTitle = page === 'empty' && kind !== 'sheet';
  const words = takesWords ? [lead, ...(beginsWithTitle ? asTitle(presses) : presses)] : [];
  // A page of any other kind may have no place to write.
  const hasPlace = kind !== 'page' || (takesWords && isTyped);
  const giveKeyboard = hasPlace ? offerKeyboard : () => {};
  // Whoever has pressed a box on the slide by now goes on there.
  const isThere = kind === 'slides' && document.activeElement === frame;
  if (isTyped && takesWords) coverUntilDrawn();
  if (isLeft || search.length) {
    pressInPage(words);
    if (search.length) pressAtKeyboard(search);
    else giveKeyboard();
  } else if (isTyped || lead || (page !== 'old' && isPressedBeside())) {
    typeInPage(words, { giveKeyboard, isTaken: takesWords });
  } else if (!isThere) giveKeyboard();
}

/** A title is bold already: whoever asks for that before they can see it wants it no other way. */
function asTitle(presses: readonly Press[]): Press[] {
  const end = presses.findIndex((press) => LEAVES_TITLE.includes(press));
  return presses.filter((press, at) => press !== BOLD || (end >= 0 && at > end));
}

/** Answers the keys that lead to a line of its own. A sheet has the words in its first cell. */
function goBesideTitle(frame: FrameTarget, kind: PageKind, text: string): string {
  if (kind === 'sheet') return '';
  // A document opens with the caret in front of its first line.
  if (kind === 'doc') return `\n${UP}`;
  const title = titlePlace(text);
  if (title) frame.send('page:write-on', title);
  return '\n';
}

function titlePlace(text: string): WritingPlace | null {
  const words = inertTemplate(text).content.querySelector('h1, h2')?.textContent;
  return words ? { id: '', words, at: words.length } : null;
}
