/** How a paragraph's first line stands to the others: level with them, further in, or further out. */
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import type { DocToolHost } from './document-editor.ts';
import { readStartRoom, writeStartRoom } from './start-room.ts';

/** Half an inch. */
const STEP_PT = 36;

/** "first" or "hanging"; any other kind takes the indent away. Answers whether the block changed. */
export function applyFirstLineIndent(block: HTMLElement, kind: string): boolean {
  const before = block.getAttribute('style');
  const { border, hanging } = readStartRoom(block);
  if (hanging) writeStartRoom(block, { border, hanging: 0 });
  block.style.textIndent = '';
  if (kind === 'first') {
    block.style.textIndent = `${STEP_PT}pt`;
  } else if (kind === 'hanging' && !hasBoxInFront(block)) {
    writeStartRoom(block, { border, hanging: STEP_PT });
    block.style.textIndent = `-${STEP_PT}pt`;
  }
  dropEmptyStyle(block);
  return block.getAttribute('style') !== before;
}

/** Runs a change on each block that the selection touches. False when it touches none. */
export function eachBlock(host: DocToolHost, label: string, change: (block: HTMLElement) => void): boolean {
  const blocks = host.blocks();
  if (!blocks.length) return false;
  const before = blocks.map((el) => ({ el, before: el.outerHTML }));
  for (const block of blocks) {
    change(block);
    dropEmptyStyle(block);
  }
  host.commit(
    before.filter((each) => each.el.outerHTML !== each.before),
    label,
  );
  return true;
}

/** The first line of a checklist's row would lie over its box. */
function hasBoxInFront(block: Element): boolean {
  return block.matches('[data-lx-list="check"] > li');
}
