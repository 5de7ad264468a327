// What is done on a page in more than one demo.
import type { StageBlock, StageStep } from '../steps.ts';
import { SALES } from './blocks.ts';

/** Vyr proposes how the text of a block goes on, and Tab takes it. */
export function writeOn(at: string, text: string, cap?: number): StageStep[] {
  return [
    { ms: 1100, cap, focus: at, caret: at, ghost: { at, text } },
    { ms: 450, key: 'Tab' },
    { ms: 800, key: null, ghost: null, set: { [at]: text } },
  ];
}

/** Below the block `under`, a line with "@" and a word is typed, and Vyr makes what it names. */
export function makeBlock(
  { id, kind }: Pick<StageBlock, 'id' | 'kind'>,
  under: string,
  shown: readonly string[],
  cap?: number,
): StageStep[] {
  return [
    { ms: 600, cap, focus: under, caret: under, at: { make: kind }, type: { at: 'at', text: '@' } },
    { ms: 800, type: { at: 'at', text: kind } },
    { ms: 350, key: 'Enter' },
    { ms: 1500, key: null, at: null, atQ: '', caret: null, shown, focus: id, media: { [id]: 'making' } },
    { ms: 1600, media: { [id]: 'done' }, flash: [id] },
    { ms: 200, flash: [] },
  ];
}

/** One formula is written, and drawn down over the rows below. */
export function sumSales(cap?: number): StageStep[] {
  const cells = ['E2', 'E3', 'E4', 'E5'];
  const formula = SALES.kind === 'sheet' ? SALES.formulas.E2! : '';
  return [
    { ms: 700, cap, focus: 'sales', cursor: 'cell:E2' },
    { ms: 300, click: true, cell: 'E2' },
    { ms: 400, type: { at: 'fx', text: formula } },
    { ms: 350, key: 'Enter' },
    { ms: 600, key: null, fxDraft: '', filled: ['E2'], cursor: 'fill:E2' },
    { ms: 700, click: true, range: cells, cursor: 'cell:E5' },
    { ms: 900, filled: cells },
    { ms: 300, range: null, cell: null, cursor: null },
  ];
}

/** Something is asked of Vyr beside the page, and one block changes. */
export function askForChange(at: string, request: string, text: string, cap?: number): StageStep[] {
  return [
    { ms: 500, cap, focus: at, cursor: 'box' },
    { ms: 300, click: true, cursor: null, type: { at: 'box', text: request } },
    { ms: 1200, sent: 'box' },
    { ms: 1400, boxSent: false, boxDraft: '', flash: [at], set: { [at]: text } },
    { ms: 300, flash: [] },
  ];
}
