/*
 * Feeds the hook one list after another, as polling would, and checks which rows it shows and how
 * many it holds back.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useHeldRows } from './held-rows.ts';

/**
 * The first letter is the identity, so "b open" and "b done" are one row that has changed.
 */
const idOf = (row: string): string => row[0]!;

test('rows stay where they are, each as it is now, until the new ones are taken in', async () => {
  const { result, rerender, act } = await renderHook(
    ([question, now]: [string, string[]?] = ['all', undefined]) => useHeldRows(question, now, idOf),
  );
  const shown = () => [result.current.rows, result.current.waiting];
  expect(shown()).toEqual([undefined, 0]);
  await rerender(['all', ['b open', 'c open']]);
  await rerender(['all', ['a open', 'b done']]);
  // The c row has left the list but keeps its place and last text; a is new and waits.
  expect(shown()).toEqual([['b done', 'c open'], 1]);
  await act(() => result.current.takeIn());
  expect(shown()).toEqual([['a open', 'b done'], 0]);
  await rerender(['bugs', ['x open']]);
  expect(shown()).toEqual([['x open'], 0]);
});
