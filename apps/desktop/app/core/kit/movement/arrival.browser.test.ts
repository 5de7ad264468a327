/*
 * Checks in a real browser, where rows have boxes to measure, that `letArrive` marks only rows in
 * view, holds their step numbers at a cap, and takes the marks away through the function it
 * returns or by its timer.
 */
import { afterEach, expect, test } from 'vitest';
import { letArrive } from './arrival.ts';

afterEach(() => document.body.replaceChildren());

/**
 * Twenty rows of 8px take 160px, so a list without a style of its own lies wholly in view.
 */
function listOf(rows: number, style = ''): HTMLElement {
  const list = document.createElement('div');
  list.style.cssText = style;
  list.innerHTML = '<p data-ds-item style="height:8px;margin:0">x</p>'.repeat(rows);
  document.body.replaceChildren(list);
  return list;
}

const steps = (list: HTMLElement) =>
  [...list.querySelectorAll<HTMLElement>('[data-ds-in]')].map((row) =>
    Number(row.style.getPropertyValue('--ds-i')),
  );

// With "last", rows 6 to 20 share step 5, since steps stop at cap - 1.
test.each([
  ['none', [0, 1, 2, 3, 4, 5]],
  ['last', [0, 1, 2, 3, 4, ...Array(15).fill(5)]],
] as const)('of twenty rows six arrive one by one; of the rest, %s', (rest, expected) => {
  const list = listOf(20);
  const end = letArrive(list, { cap: 6, rest });
  expect(steps(list)).toEqual(expected);
  end!();
  expect(list.querySelector('[data-ds-in], [style*="--ds-i"]')).toBeNull();
  expect(list.hasAttribute('data-ds-arriving')).toBe(false);
});

test('a list out of sight has nothing to show, and the marks leave by themselves', async () => {
  const away = listOf(5, 'position:absolute;top:4000px');
  expect(letArrive(away)).toBeUndefined();
  expect(away.hasAttribute('data-ds-arriving')).toBe(false);
  const list = listOf(3);
  // A negative wait counts as 0, so the marks go after 20ms.
  letArrive(list, { windowMs: 20, baseMs: -5 });
  expect(list.hasAttribute('data-ds-arriving')).toBe(true);
  await expect.poll(() => list.hasAttribute('data-ds-arriving')).toBe(false);
});
