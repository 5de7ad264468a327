/*
 * Plays random edits on a small sheet and checks three laws after them. Each edit goes through the
 * same functions that the page uses, and the operations it posts are applied to a separate copy,
 * which must then match the sheet. Working out the whole table once more must change nothing, or a
 * dependent cell was missed. At the end everything is undone, and both sheet and copy must be back
 * at the first markup. The choices come from a seeded generator, so a seed plays the same edits
 * again.
 */
import { expect, test } from 'vitest';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { seedsToPlay, toldAgainBy } from '../../../../scripts/seeded-random.ts';
import { performRedo, performUndo, undoManager } from '../core/history/undo-history.ts';
import { stripTransientEditorChrome } from '../core/operations/clean-markup.ts';
import { applyToolbarAction } from '../editing/toolbar/dispatcher.ts';
import { recalcGridTable } from './cells/recalculate.ts';
import { pasteIntoGrid, setGridClipboard } from './commands/paste.ts';
import { commitSheetEntry } from './entry/sheet-entry.ts';
import { type OpenedSheet, openSheet } from './opened-sheet.ts';
import { performGridFill } from './pointer/fill.ts';
import { applyToGridBlock, gridCopyPayload } from './selection/block.ts';
import { gridSelectionCells, setGridSelection } from './selection/grid-selection.ts';
import { arriveAtGridCell } from './selection/moves.ts';

const STEPS = 25;

test('a copy follows every edit, what depends on a cell is worked out with it, and all of it can be undone', () => {
  for (const seed of seedsToPlay(6)) {
    const random = randomFrom(seed);
    // Even seeds play in German and odd ones without a language, so texts like 1.200 and 1,200 are
    // met under both.
    const sheet = openSheet(
      [
        ['Item', 'One', 'Two', 'Sum'],
        ['Bread', '3', '4.5', '=B2+C2'],
        ['Soup', '<b>10</b>', '1.200', '=B3+C3'],
        ['Tea', '7', '', '=B4*2'],
        ['All', '=SUM(B2:B4)', '=SUM(C2:C4)', '=SUM(D2:D4)'],
      ],
      seed % 2 ? '' : 'lang="de"',
    );
    // Coloured before the copy is made, since no operation is posted for a style that is set by
    // hand here.
    for (const at of ['A1', 'B3', 'D5']) sheet.cell(at).style.backgroundColor = 'red';
    const copy = document.createElement('template');
    copy.innerHTML = written(sheet);
    const first = written(sheet);
    const done: string[] = [];
    const say = () => `${done.join('; ')}: ${toldAgainBy(seed)}`;
    for (let step = 0; step < STEPS; step++) {
      done.push(edit(sheet, random));
      // Has to come before the comparison: until then the copy lacks the edit.
      follow(copy.content, sheet);
      expect(plain(copy.innerHTML), say()).toBe(plain(written(sheet)));
      const worked = sheet.saved();
      recalcGridTable(sheet.table());
      expect(sheet.saved(), say()).toBe(worked);
    }
    // Undoing posts operations too. They pile up here and are applied in order by the one `follow`
    // after the loop.
    while (undoManager.undoStack.length) performUndo();
    follow(copy.content, sheet);
    expect(plain(written(sheet)), `${say()}; all undone`).toBe(plain(first));
    expect(plain(copy.innerHTML), `${say()}; copy of all undone`).toBe(plain(first));
  }
});

/** Makes one change as a person can, and tells which. */
function edit(sheet: OpenedSheet, random: () => number): string {
  const pick = <T>(from: readonly T[]): T => from[Math.floor(random() * from.length)]!;
  // Reaches one column and two rows past the data at the start. Two draws of 0.5 give C4.
  const place = () => pick('ABCDE'.split('')) + (1 + Math.floor(random() * 7));
  const [at, to] = [place(), place()];
  const cell = sheet.cell(at);
  // Makes this the active cell and the whole selection, on which the commands without a `block()`
  // of their own work.
  arriveAtGridCell(cell);
  const block = () => setGridSelection(cell, sheet.cell(to));
  const run = (command: string, value?: string) => applyToolbarAction({ command, value } as never);
  // The order of these kinds is part of what a seed means: a new one, or a moved one, changes
  // which edits are played.
  const kinds: Record<string, () => void> = {
    type: () => {
      // The whole list is built before one is picked, so both `place()` calls draw numbers
      // whichever text is taken.
      const text = pick([
        '5',
        '0.1',
        '12%',
        'word',
        '',
        '1,200',
        '1.250',
        '=1/0',
        '=A1',
        `=${place()}*2`,
        `=SUM(${at}:${to})`,
      ]);
      done = text;
      commitSheetEntry(cell, text);
    },
    // A second name for typing makes it twice as likely as another kind.
    again: () => kinds.type!(),
    // The places are drawn freely, so a formula may refer to its own cell.
    formula: () => {
      done = `=SUM(${place()}:${place()})-${place()}`;
      commitSheetEntry(cell, done);
    },
    clear: () => {
      block();
      applyToGridBlock('clearCells');
    },
    bold: () => {
      block();
      applyToGridBlock('bold');
    },
    fill: () => performGridFill([cell], sheet.cell(to)),
    paste: () => void pasteIntoGrid('1\t2\nx\t=A1+1', cell),
    copy: () => {
      block();
      const copied = gridCopyPayload();
      if (copied) setGridClipboard(copied);
    },
    cut: () => {
      // The payload is taken before the cells are cleared, or it would hold emptied ones.
      block();
      const copied = gridCopyPayload();
      if (!copied) return;
      setGridClipboard({ ...copied, isCut: true });
      applyToGridBlock('clearCells');
    },
    place: () => void pasteIntoGrid('', cell),
    format: () => {
      block();
      run('gridNumberFormat', pick(['{"kind":"percent"}', '{"kind":"currency","currency":"EUR"}', '']));
    },
    merge: () => {
      block();
      // Cells that a filter hides don't count. Two rows of three are merged; a block with seven
      // shown cells is left alone.
      if (gridSelectionCells().length < 7) run('mergeCells');
    },
    split: () => run('splitCell'),
    undo: performUndo,
    redo: performRedo,
  };
  for (const name of ['insertRowAbove', 'insertColumnRight', 'deleteRow', 'deleteColumn'])
    kinds[name] = () => run(name);
  kinds.sort = () => run('gridSort', pick(['asc', 'desc']));
  kinds.filter = () => run('gridFilter', pick(['5', 'Soup', '']));
  kinds.freeze = () => run('gridFreeze', pick(['{"rows":1,"cols":1}', '{}']));
  let done = '';
  const kind = pick(Object.keys(kinds));
  kinds[kind]!();
  return `${kind} ${at}:${to} ${done}`;
}

/** What the shell does with what is posted. */
function follow(copy: DocumentFragment, { posted }: OpenedSheet): void {
  // `splice` empties the list, so no operation is applied twice.
  for (const { channel, payload } of posted.splice(0)) {
    if (channel !== 'operation') continue;
    const op = payload as unknown as EditOp;
    const el = copy.querySelector(`[data-lumivex-ele-id="${op.elementId}"]`);
    if (!el) throw new Error(`${op.type} names an element that the copy hasn't got`);
    if (op.type === 'elementReplace') el.outerHTML = op.newOuterHTML;
    else if (op.type === 'sheetCells') {
      // `r` and `c` count the row and cell elements that are there, not the columns of the grid;
      // the two differ beside a merged cell.
      const rows = [...(el as HTMLTableElement).rows];
      for (const { r, c, html } of op.cells) rows[r]!.cells[c]!.outerHTML = html;
      for (const { name, value } of op.tableAttrs ?? []) {
        if (value === null) el.removeAttribute(name);
        else el.setAttribute(name, value);
      }
    } else throw new Error(`A sheet posted ${op.type}`);
  }
}

function written(sheet: OpenedSheet): string {
  return stripTransientEditorChrome(sheet.table().outerHTML);
}

/** Ids come and go with elements, and the order of attributes says nothing. */
function plain(html: string): string {
  const template = document.createElement('template');
  template.innerHTML = html;
  for (const el of template.content.querySelectorAll('*')) {
    // Copied first, because `el.attributes` is live and shrinks as they are removed. Putting them
    // back sorted fixes the order in `innerHTML`.
    const attributes = [...el.attributes]
      .map(({ name, value }) => [name, value] as const)
      .sort(([a], [b]) => (a < b ? -1 : 1));
    for (const [name] of attributes) el.removeAttribute(name);
    for (const [name, value] of attributes) {
      if (name !== 'data-lumivex-ele-id' && !(name === 'style' && !value)) el.setAttribute(name, value);
    }
  }
  return template.innerHTML;
}

function randomFrom(seed: number): () => number {
  let state = seed * 2654435761;
  return () => {
    state = Math.imul(state ^ (state >>> 15), 2246822519) + 0x9e3779b9;
    // `>>> 0` makes the result unsigned, so the quotient is at least 0 and below 1, and `pick`
    // can't run past its list.
    return ((state ^ (state >>> 13)) >>> 0) / 2 ** 32;
  };
}
