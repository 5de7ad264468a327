// Somebody writes a formula in a cell, or gives it a colour, while a colleague moves its row: the cell stands elsewhere then, without what
// its tag has just got. Whoever gave it that takes it there.
import type * as Y from 'yjs';
import { isInTag } from '#shared/page/mend-blocks.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import type { PageMemory } from '../page-memory.ts';
import { textNow } from '../shared-text.ts';
import type { TakenStep } from './after-step.ts';
import { placeBefore } from './changed-places.ts';
import { cellAround, type NamedCell, placeOfCell } from './left-in-rows.ts';

export interface LeftAttribute {
  cell: NamedCell;
  /** With the space before it. */
  text: string;
}

/**
 * Those of this person among the strays that the step has left, from the end of the text to its start. A formula is whose it was when it was
 * typed: others may have carried it along with their rows since, and written it anew.
 */
export function ownLeftAttributes(
  memory: PageMemory,
  shared: Y.Text,
  { before, told, hasTypedFormula }: TakenStep,
  strays: readonly TextSplice[],
): LeftAttribute[] {
  return strays.flatMap(({ index, deleteCount }) => {
    const was = placeBefore(told, index);
    const cell = was !== null && isInTag(before, was) ? cellAround(before, was) : null;
    const text = textNow(shared).slice(index, index + deleteCount);
    const isFormula = text.startsWith(` ${GRID_ATTRS.formula}=`);
    return cell && (isFormula ? hasTypedFormula(cell) : memory.hasWritten(shared, index))
      ? [{ cell, text }]
      : [];
  });
}

/** What puts them into the tags of their cells, as far as these are there, from the end of the text to its start. */
export function attributesAlong(now: string, left: readonly LeftAttribute[]): TextSplice[] {
  return left
    .flatMap(({ cell, text }) => {
      const place = placeOfCell(now, cell);
      if (place < 0) return [];
      const start = now.lastIndexOf('<', place);
      const tag = now.slice(start, now.indexOf('>', place));
      const name = text.slice(0, text.indexOf('=') + 1);
      const at = tag.indexOf(name);
      const old = at < 0 ? '' : tag.slice(at, tag.indexOf('"', at + name.length + 1) + 1);
      return old === text
        ? []
        : [{ index: start + (at < 0 ? tag.length : at), deleteCount: old.length, insert: text }];
    })
    .sort((one, other) => other.index - one.index);
}
