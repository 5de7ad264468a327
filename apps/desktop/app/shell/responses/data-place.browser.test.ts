/*
 * Takes the hook through a series of places, checking which doors it calls and what its ref holds
 * after each step.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { type DataPlace, useDataPlace } from './data-place.ts';

test('the data place opens for each workspace, and closes once', async () => {
  const calls: string[] = [];
  const doors = { open: () => calls.push('open'), close: () => calls.push('close') };
  const { rerender, result } = await renderHook((place?: Partial<DataPlace>) =>
    useDataPlace({ atData: false, workspaceId: 'a', ...place, ...doors }),
  );
  const docked = [];
  for (const [atData, workspaceId] of [
    [false, 'b'],
    [true, 'b'],
    [true, 'b'],
    [true, 'c'],
    [false, 'c'],
    [false, 'd'],
  ] as const) {
    await rerender({ atData, workspaceId });
    docked.push(result.current.dockedRef.current);
  }
  // The repeated 'b' changes no dependency, so nothing opens again; 'c' opens without a close
  // before it, and 'd' comes when nothing is docked.
  expect([calls, docked]).toEqual([
    ['open', 'open', 'close'],
    [false, true, true, true, false, false],
  ]);
});
