/*
 * Drives the hook through the browser's real address and history. What the address was before is
 * put back after each test, since it is shared by the whole page.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { enumCodec, useUrlState } from './url-state.ts';

const home = location.pathname + location.search;
afterEach(() => history.replaceState(null, '', home));

const STATUS = enumCodec(['', 'open', 'closed'], '');

test('the address says it, a reload reads it, and Back leads to the value before', async () => {
  history.replaceState(null, '', '?status=open&other=1#place');
  const { result, act } = await renderHook(() => useUrlState('status', STATUS, { push: true }));
  expect(result.current[0]).toBe('open');
  await act(() => result.current[1]('closed'));
  expect([result.current[0], location.search, location.hash]).toEqual([
    'closed',
    '?status=closed&other=1',
    '#place',
  ]);
  // The fallback is written as null, so the key leaves the query and `other=1` stays.
  await act(() => result.current[1](''));
  expect([result.current[0], location.search]).toEqual(['', '?other=1']);
  history.back();
  await vi.waitFor(() => expect(result.current[0]).toBe('closed'));
  await act(() => history.replaceState(null, '', '?status=elsewhere'));
  // `replaceState` fires no `popstate` by itself, so the hook has to be told.
  dispatchEvent(new PopStateEvent('popstate'));
  await vi.waitFor(() => expect(result.current[0]).toBe(''));
});
