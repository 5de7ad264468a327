/** What typing costs in a sheet of 10,000 rows, against the same keys in a sheet of one screen. */
import type { Figures, Measure } from '#shared/measure.ts';

const ROWS = 10_000;
const KEYS = 20;

export const measures: Measure[] = [
  {
    name: 'a figure typed in a sheet of 10,000 rows with a formula in each, until it is laid out, ms',
    run: () => compare('letter'),
  },
  { name: 'Enter after it, which works out the formula and records the step, ms', run: () => compare('Enter') },
];

const DATA = Array.from({ length: ROWS }, (_, r) => [
  String(r + 1),
  `word ${r % 97}`,
  String((r * 7) % 1000),
  `=A${r + 1}*C${r + 1}`,
]);

async function compare(what: 'letter' | 'Enter'): Promise<Figures> {
  const reference = await typeInto(DATA.slice(0, 30), what);
  return { ours: await typeInto(DATA, what), reference, aim: { under: 16 } };
}

async function typeInto(rows: string[][], what: 'letter' | 'Enter'): Promise<number> {
  const { openSheet } = await import('./opened-sheet.ts');
  const { arriveAtGridCell } = await import('./selection/moves.ts');
  const sheet = openSheet(rows);
  arriveAtGridCell(sheet.cell('C5'));
  const spent = { letter: [] as number[], Enter: [] as number[] };
  for (let n = 0; n < KEYS; n++) {
    spent.letter.push(timed(writeSeven));
    await quiet();
    spent.Enter.push(timed(() => press('Enter')));
    await quiet();
  }
  if (sheet.cell('D5').textContent !== '35') throw new Error('the figure was not taken');
  return typical(spent[what]);
}

/** The browser announces a key's letter, but not what a script inserts. */
function writeSeven(): void {
  press('7');
  const init = { inputType: 'insertText', data: '7', bubbles: true, cancelable: true };
  document.activeElement!.dispatchEvent(new InputEvent('beforeinput', init));
  document.execCommand('insertText', false, '7');
}

function press(key: string): boolean {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  return document.activeElement!.dispatchEvent(event);
}

function timed(run: () => unknown): number {
  const begun = performance.now();
  run();
  document.body.getBoundingClientRect();
  return performance.now() - begun;
}

function typical(times: number[]): number {
  return times.sort((a, b) => a - b)[times.length >> 1]!;
}

function quiet(): Promise<void> {
  return new Promise((done) => setTimeout(done, 60));
}
