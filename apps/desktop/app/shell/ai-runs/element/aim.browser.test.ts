import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { announceSelectionTarget } from '../../../editor/reports/page-selection.ts';
import { useAim } from './aim.ts';

test('who wants the whole page changed is asked about no part of it until they select another one', async () => {
  const { result, act } = await renderHook(useAim);
  const tell = (label: string, since: number) =>
    act(() => announceSelectionTarget({ kind: 'element', label, tag: 'p', since }));
  await tell('four minutes', 1);
  expect(result.current.aimed?.label).toBe('four minutes');
  await act(() => result.current.unaim());
  // What Vyr has made of it.
  await tell('three minutes', 1);
  expect(result.current.aimed).toBeNull();
  await tell('Tea for two', 2);
  expect(result.current.aimed?.label).toBe('Tea for two');
});
