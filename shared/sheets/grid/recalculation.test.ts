import { expect, test } from 'vitest';
import { addressKey } from './dependents.ts';
import type { GridModel } from './grid-model.ts';
import { dirtyClosure, recalcGrid } from './recalculation.ts';

/** The same numbers for the same seed. */
function random(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return Math.floor((state / 0x7fffffff) * below) % below;
  };
}

const [ROWS, COLS] = [12, 5];

function randomFormula(pick: (below: number) => number): string {
  const cell = () => String.fromCharCode(65 + pick(COLS)) + (pick(ROWS) + 1);
  return [
    `=${cell()}+1`,
    `=SUM(${cell()}:${cell()})`,
    `=IF(${cell()}>5,${cell()},${cell()}*2)`,
    `=IFERROR(${cell()}/${cell()},0)`,
    `=COUNTIF(${cell()}:${cell()},">3")+${cell()}`,
  ][pick(5)]!;
}

test('working out what depends on an edit gives the same as working out everything', () => {
  for (let seed = 1; seed <= 150; seed++) {
    const pick = random(seed * 7919);
    const model: GridModel = {
      text: Array.from({ length: ROWS }, () => Array.from({ length: COLS }, () => String(pick(9)))),
      formula: Array.from({ length: ROWS }, () =>
        Array.from({ length: COLS }, () => (pick(3) ? undefined : randomFormula(pick))),
      ),
      locale: { decimal: '.' },
    };
    let previous = recalcGrid(model);
    for (let edit = 0; edit < 12; edit++) {
      const [row, col] = [pick(ROWS), pick(COLS)];
      model.formula[row]![col] = pick(2) ? undefined : randomFormula(pick);
      model.text[row]![col] = String(pick(99));
      previous = recalcGrid(model, { changed: [{ row, col }], previous });
      expect(previous, `seed ${seed}, edit ${edit}`).toEqual(recalcGrid(model));
    }
  }
});

test('dependents are found through ranges and through each other', () => {
  const model: GridModel = {
    text: [['1', '', '', '', '5']],
    formula: [[undefined, '=A1', '=SUM(B1:B1)+SUM($A$1:B1)', '=E1', undefined]],
    locale: { decimal: '.' },
  };
  expect([...dirtyClosure(model, [{ row: 0, col: 0 }])].sort()).toEqual(
    [0, 1, 2].map((col) => addressKey(0, col)),
  );
});
