/*
 * Runs both hooks in a small component over a service held in memory. The component prints the
 * number of sources and whether copies are held, so each reload after a stop shows as text, while
 * `done` records the calls in order.
 */
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { type ReadyService, useLabsOffStopsReady, useReadyState } from './use-ready-state.ts';

function Ready({ service, isOn }: { service: ReadyService; isOn: boolean }): ReactNode {
  const { state, reload } = useReadyState(service);
  useLabsOffStopsReady(service, isOn, state, reload);
  return <p>{state ? `${state.sources.length} ${state.holding}` : 'none'}</p>;
}

test('switched off, the feature leaves no copy behind, and shows what it couldn’t stop', async () => {
  const done: unknown[] = [];
  let state = { sources: [{ path: '/a' }, { path: '/b' }], holding: true };
  const service: ReadyService = {
    state: async () => state,
    async setFolder(path, to) {
      done.push([path, to]);
      // The first call makes `done` one long and fails; by the second round it is four long and
      // passes. The steps after the failure must still run.
      if (path === '/a' && done.length < 3) throw new Error('not now');
      state = { ...state, sources: state.sources.filter((one) => one.path !== path) };
    },
    async setHolding(on) {
      done.push(on);
      state = { ...state, holding: on };
    },
  };
  const screen = await render(<Ready service={service} isOn />);
  // The state has to be read before the switch: while it is null, turning off stops nothing and
  // isn't made up for later.
  await expect.element(screen.getByText('2 true')).toBeVisible();
  await screen.rerender(<Ready service={service} isOn={false} />);
  await expect.element(screen.getByText('1 false')).toBeVisible();
  expect(done).toEqual([['/a', null], ['/b', null], false]);
  await screen.rerender(<Ready service={service} isOn />);
  await screen.rerender(<Ready service={service} isOn={false} />);
  await expect.element(screen.getByText('0 false')).toBeVisible();
  // Only what the first round left is tried again: /b is gone and holding is already false.
  expect(done.slice(3)).toEqual([['/a', null]]);
});
