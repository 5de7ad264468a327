/** Indenting a plain block of a document or a slide by its left margin. Rows of lists move by levels instead. */
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import { documentEditor } from '../paragraphs/document-editor.ts';
import { caretContextFor, isCaretTextHost } from '../session/text-hosts.ts';

const STEP_PX = 48;
/** As much room as a few words need. */
const FEWEST_LETTERS = 8;

/** One undo step, however many blocks move. False, and nothing done, when a block lies outside documents and slides. */
export function indentBlocksByMargin(chosen: readonly HTMLElement[], direction: 'indent' | 'outdent'): boolean {
  // A box has its place on the slide, also when it is a line of text itself.
  const blocks = chosen.filter((block) => !isCaretTextHost(block));
  if (!blocks.length || blocks.some((block) => !caretContextFor(block))) return false;
  const changed = blocks.flatMap((el) => {
    getOrAssignElementId(el);
    const before = el.outerHTML;
    moveMargin(el, direction);
    return el.outerHTML === before ? [] : [{ el, before }];
  });
  documentEditor.commit(changed, direction);
  return true;
}

/** The caller records it. Nothing moves so far in that its words would stand outside the page. */
export function moveMargin(el: HTMLElement, direction: 'indent' | 'outdent'): void {
  const { marginLeft, fontSize } = getComputedStyle(el);
  const isNarrow = el.offsetWidth - STEP_PX < FEWEST_LETTERS * Number.parseFloat(fontSize);
  if (direction === 'indent' && isNarrow) return;
  const margin = Number.parseFloat(marginLeft) || 0;
  const moved = Math.max(0, margin + (direction === 'indent' ? STEP_PX : -STEP_PX));
  el.style.marginLeft = moved ? `${moved}px` : '';
  dropEmptyStyle(el);
}
