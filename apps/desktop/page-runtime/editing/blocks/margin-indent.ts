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
  const margins = movedMargins(blocks, direction);
  const changed = blocks.flatMap((el, at) => {
    getOrAssignElementId(el);
    const before = el.outerHTML;
    setMargin(el, margins[at] ?? null);
    return el.outerHTML === before ? [] : [{ el, before }];
  });
  documentEditor.commit(changed, direction);
  return true;
}

/** The caller records it. */
export function moveMargins(blocks: readonly HTMLElement[], direction: 'indent' | 'outdent'): void {
  for (const [at, margin] of movedMargins(blocks, direction).entries()) setMargin(blocks[at]!, margin);
}

/**
 * Null for a block that stays: nothing moves so far in that its words would stand outside the page. All are measured before the first
 * one moves, since a long page would be laid out anew for each.
 */
function movedMargins(blocks: readonly HTMLElement[], direction: 'indent' | 'outdent'): (number | null)[] {
  return blocks.map((el) => {
    const { marginLeft, fontSize } = getComputedStyle(el);
    const isNarrow = el.offsetWidth - STEP_PX < FEWEST_LETTERS * Number.parseFloat(fontSize);
    if (direction === 'indent' && isNarrow) return null;
    const margin = Number.parseFloat(marginLeft) || 0;
    return Math.max(0, margin + (direction === 'indent' ? STEP_PX : -STEP_PX));
  });
}

function setMargin(el: HTMLElement, margin: number | null): void {
  if (margin === null) return;
  el.style.marginLeft = margin ? `${margin}px` : '';
  dropEmptyStyle(el);
}
