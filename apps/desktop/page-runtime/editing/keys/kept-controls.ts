/**
 * Three clicks on a label select its whole line, or up to the next words, with every field on the way; on a question, also
 * its number, and the beginning of the first option. Whoever writes over it, or deletes it, means the words.
 *
 * In a paragraph, they mean all of it, and the browser selects only what lies between two references, equations or notes.
 */
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { type TextPart, textsIn } from '../blocks/range-nodes.ts';
import { editingElement } from '../session/editing-state.ts';
import { INNER_BLOCKS } from '../session/text-hosts.ts';

export function installLabelPresses(): void {
  document.addEventListener('click', ({ detail, target, clientX, clientY }) => {
    if (detail !== 3 || !editingElement?.contains(target as Node)) return;
    const pressed = document.caretPositionFromPoint(clientX, clientY)?.offsetNode;
    const run = wordsBesideControls()?.find((words) => words.some(({ text }) => text === pressed));
    if (run) select(run);
    else if (pressed) selectWholeLine(pressed);
  });
}

function selectWholeLine(pressed: Node): void {
  const block = elementOf(pressed)?.closest<HTMLElement>(TEXT_BLOCKS);
  if (!block?.isContentEditable || !block.querySelector(CLOSED)) return;
  const ends = [...block.querySelectorAll(`br, ${INNER_BLOCKS}`)].filter((el) => !el.closest(CLOSED));
  const isBefore = (el: Element) => el.compareDocumentPosition(pressed) === Node.DOCUMENT_POSITION_FOLLOWING;
  const [before, behind] = [ends.findLast(isBefore), ends.find((el) => !isBefore(el))];
  const line = document.createRange();
  line.selectNodeContents(block);
  if (before) line.setStartAfter(before);
  if (behind) line.setEndBefore(behind);
  getSelection()!.setBaseAndExtent(line.startContainer, line.startOffset, line.endContainer, line.endOffset);
}

const CLOSED = '[contenteditable="false"]';

/** Draws a selection over the words of one label in to these words, when fields stand beside them. */
export function keepControls(): void {
  const runs = wordsBesideControls();
  if (runs?.length === 1) select(runs[0]!);
}

/** The selected words, parted by the fields between them; null when there is nothing to keep, or more than a line. */
function wordsBesideControls(): TextPart[][] | null {
  const selection = getSelection();
  if (!selection?.rangeCount || selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  if (!elementOf(range.commonAncestorContainer)?.querySelector(CONTROLS)) return null;
  const words = textsIn(range).filter(({ text, from, to }) => /\S/.test(text.data.slice(from, to)));
  const [first, last] = [words[0], words.at(-1)];
  const line = first && lineOf(first.text);
  if (!first || !last || !line || line !== lineOf(last.text)) return null;
  const question = words.filter(({ text }) => text.parentElement?.closest('[data-lx-prompt]'));
  // Its number may be selected with it. Whoever selects options, too, means all of them.
  if (question.at(-1) === last && question.length >= words.length - 1) return [question];
  const label = first.text.parentElement!.closest('label, legend');
  const leavesLabel = label?.contains(last.text) && !label.contains(range.commonAncestorContainer);
  if (!leavesLabel && !range.cloneContents().querySelector(CONTROLS)) return null;
  const runs = [[first]];
  for (const part of words.slice(1)) {
    const between = document.createRange();
    between.setStartAfter(runs.at(-1)!.at(-1)!.text);
    between.setEndBefore(part.text);
    if (between.cloneContents().querySelector(CONTROLS)) runs.push([part]);
    else runs.at(-1)!.push(part);
  }
  return runs;
}

const CONTROLS = 'input, select, textarea';

function lineOf(text: Text): Element | null {
  return elementOf(text)!.closest(`legend, div, form, ${TEXT_BLOCKS}`);
}

function select(words: readonly TextPart[]): void {
  const [first, last] = [words[0]!, words.at(-1)!];
  getSelection()!.setBaseAndExtent(first.text, first.from, last.text, last.to);
}
