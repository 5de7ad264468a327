/** Indenting a plain block of a document or a slide by its left margin. Rows of lists move by levels instead. */
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { caretContextFor } from '../session/text-hosts.ts';

const STEP_PX = 48;

/** Each changed block is an undo step. False, and nothing done, when a block lies outside documents and slides. */
export function indentBlocksByMargin(blocks: readonly HTMLElement[], direction: 'indent' | 'outdent'): boolean {
  if (!blocks.length || blocks.some((block) => !caretContextFor(block))) return false;
  for (const block of blocks) {
    getOrAssignElementId(block);
    const before = block.outerHTML;
    const margin = Number.parseFloat(getComputedStyle(block).marginLeft) || 0;
    const moved = direction === 'indent' ? margin + STEP_PX : Math.max(0, margin - STEP_PX);
    block.style.marginLeft = moved ? `${moved}px` : '';
    if (block.getAttribute('style') === '') block.removeAttribute('style');
    if (block.outerHTML === before) continue;
    pushElementReplace(block, before, block.outerHTML, direction);
    sendContentChanged(buildCssSelector(block), { elements: [block] });
  }
  return true;
}
