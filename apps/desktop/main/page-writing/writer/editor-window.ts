// The few lines around the caret, as a model reads them. They change with every key; what stands before them stays.

import { BUDGET, CURSOR, openTag, tagged } from './writer-calls.ts';
import type { WriterContext, WriterInput } from './writer-input.ts';

export type CaretPlace =
  | 'gap'
  | 'table-cell'
  | 'slide-slot'
  | 'mid-word'
  | 'list-item'
  | 'fresh-line'
  | 'heading-end'
  | 'line-end'
  | 'mid-sentence';

const MOST_BEFORE = 2500;
const TYPED_WORD = /[\p{L}\p{N}\p{M}'’-]+$/u;

export function buildInlineTail(
  { kind }: Pick<WriterContext, 'kind'>,
  input: WriterInput,
  place: CaretPlace,
  taken = false,
): string {
  const { box, cell, before, after, next, declined, habits } = input;
  const isTyping = place === 'mid-word' || (place === 'table-cell' && /[\p{L}\p{N}\p{M}]$/u.test(before));
  const typed = isTyping ? TYPED_WORD.exec(before)?.[0].replaceAll('"', '') : undefined;
  const room = (characters: number) => `about ${characters} characters`;
  return [
    box ? `${openTag('slide', { n: box.n, of: box.of })}${box.slide}</slide>\n` : '',
    openTag('editor', {
      kind,
      ...(place === 'gap' ? { mode: 'gap' } : { at: place }),
      taken: taken && (place === 'line-end' || place === 'heading-end') && 'yes',
      typed,
      column: !box && cell?.column ? cell.column : undefined,
      room: box ? room(box.room) : cell && room(cell.room),
    }),
    `\n${before.slice(-MOST_BEFORE)}${CURSOR}${after.slice(0, BUDGET.after)}\n</editor>`,
    following(next),
    declined.length > 0 ? `\n<declined>${declined.join(', ')}</declined>` : '',
    habits ? `\n<habits>${habits.replace(/[<>]/g, '')}</habits>` : '',
  ].join('');
}

export interface ElementWindow {
  mode: 'element' | 'elements';
  before: string;
  after: string;
  next: string;
  source?: string;
  hint?: string;
  room?: number;
}

/** For an element to be inserted at the caret. */
export function buildTail({ kind }: Pick<WriterContext, 'kind'>, wanted: ElementWindow): string {
  const { mode, before, after, next, source, hint, room } = wanted;
  const attributes = {
    kind,
    mode,
    source: source && /^[a-z-]{1,20}$/.test(source) && source,
    hint: hint ? hint.replace(/["<>\n]/g, ' ') : undefined,
    room: room && `about ${room} characters`,
  };
  return (
    `${openTag('editor', attributes)}\n${before.slice(-MOST_BEFORE)}${CURSOR}${after.slice(0, BUDGET.after)}\n</editor>` +
    following(next)
  );
}

function following(next: string): string {
  const text = next.trim().slice(0, 3 * BUDGET.after);
  return text ? `\n${tagged('following', text)}` : '';
}
