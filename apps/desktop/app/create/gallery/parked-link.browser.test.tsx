/*
 * Mounts the hook at an address that names a parked build, and looks at whether the run is read
 * and its designs are offered. The link comes from the current address or, once in a window, from
 * the query with which the person arrived. That one use is remembered in the module, across mounts
 * and tests, so the order of the tests matters.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { arrivalQuery } from '../../core/address/arrival-address.ts';
import { type ParkedBuildsHost, useParkedBuilds } from './parked-builds.ts';

// With spy the module keeps its real behaviour, but a test can set what arrivalQuery returns.
vi.mock('../../core/address/arrival-address.ts', { spy: true });

/**
 * Capitals and small letters are mixed on purpose: both are accepted in an id.
 */
const ID = '0f8fad5b-d9cb-469f-a165-70867728950E';
const home = location.href;

afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  history.replaceState(null, '', home);
});

function Linked(host: ParkedBuildsHost) {
  useParkedBuilds(true, host);
  return null;
}

async function follow(query: string, run: object, address = `?a=1&pickDesign=${query}#part`) {
  // The state is there to show that removing the parameter keeps it.
  history.replaceState({ kept: 1 }, '', address);
  const fetched = vi.fn(async () => Response.json({ runs: [run] }));
  vi.stubGlobal('fetch', fetched);
  const offerDesigns = vi.fn();
  await render(<Linked offerDesigns={offerDesigns} resume={vi.fn()} />);
  await new Promise((resolve) => setTimeout(resolve, 50));
  // A function, so that expect.poll counts anew at every look.
  return () => ({
    asked: fetched.mock.calls.length,
    offered: offerDesigns.mock.calls.map(([folder]) => folder),
  });
}

/**
 * The slash at the end is cut off: the offer is for ws/Fair.
 */
const parked = { id: ID, folderPath: 'ws/Fair/', state: 'cancelled', stopPhase: 'awaiting_choice' };

// Has to stay first: any mount uses up the arrival query, and the first expectation would then see
// no request.
test('it does so once in a window when the address has changed before', async () => {
  vi.mocked(arrivalQuery).mockReturnValue(`?pickDesign=${ID}`);
  await expect.poll(await follow('', parked, '/app/harbour')).toEqual({ asked: 1, offered: ['ws/Fair'] });
  await expect.poll(await follow('', parked, '/app/harbour')).toEqual({ asked: 0, offered: [] });
});

test('a link leads to the designs for a build that still waits, once', async () => {
  await expect.poll(await follow(ID, parked)).toEqual({ asked: 1, offered: ['ws/Fair'] });
  expect([location.search, location.hash, history.state]).toEqual(['?a=1', '#part', { kept: 1 }]);
  // The run is read but no longer counts as parked, so nothing is offered. The parameter goes all
  // the same, since it is removed before the reading.
  await expect.poll(await follow(ID, { ...parked, resumable: false })).toEqual({ asked: 1, offered: [] });
  await expect.poll(() => location.search).toBe('?a=1');
});

// One is a character short; the other has the right length, but x is no hexadecimal digit. Neither
// is asked for, and the address stays untouched.
test.each([ID.slice(1), `${ID.slice(1)}x`])('%s is no id of a build', async (id) => {
  await expect.poll(await follow(id, parked)).toEqual({ asked: 0, offered: [] });
  expect(location.search).toBe(`?a=1&pickDesign=${id}`);
});
