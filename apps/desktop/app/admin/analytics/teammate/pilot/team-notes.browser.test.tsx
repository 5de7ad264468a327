import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanup, renderHook } from 'vitest-browser-react';
import type { PilotTeam } from '#shared/service/admin/analytics/teammate-pilot.ts';
import { useTeamNotes } from './team-notes.ts';

/**
 * Each request keeps its resolver, so the test decides when and how it is answered.
 */
const asked: { url: string; body: unknown; answer(said: Response): void }[] = [];

beforeEach(() => {
  asked.length = 0;
  vi.spyOn(window, 'fetch').mockImplementation(
    (url, init) =>
      new Promise((answer) => {
        // The path ends in the workspace id, so its last segment tells whose note it is.
        asked.push({ url: String(url).split('/').at(-1)!, body: JSON.parse(String(init?.body)), answer });
      }),
  );
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const teamOf = (workspaceId: string) => ({ workspaceId, pilot: false, payment: null }) as PilotTeam;

test('notes of two teams are saved one after the other; a refused one shows its old value, the other stays', async () => {
  const reload = vi.fn(async () => {});
  const { result, act } = await renderHook(() => useTeamNotes(reload));
  // Pilot mark, payment and whether it is being saved, as a row of the table would show them.
  const seen = (team: string) => {
    const { saving, noted } = result.current;
    return [noted(teamOf(team)).pilot, noted(teamOf(team)).payment, saving.has(team)];
  };
  await act(() => {
    result.current.onNote('a', { pilot: true });
    result.current.onNote('b', { payment: 'paid' });
  });
  // Two notes are made but one request is out: the second waits for the first, though both already
  // show as saving.
  await expect.poll(() => asked.length).toBe(1);
  await expect
    .poll(() => [seen('a'), seen('b')])
    .toEqual([
      [true, null, true],
      [false, 'paid', true],
    ]);

  await act(() => asked[0]!.answer(Response.json({ pilot: true, payment: null })));
  await expect.poll(() => asked.length).toBe(2);
  await expect.poll(() => seen('a')).toEqual([true, null, false]);
  expect(asked.map(({ url, body }) => [url, body])).toEqual([
    ['a', { pilot: true }],
    ['b', { payment: 'paid' }],
  ]);
  expect(reload).not.toHaveBeenCalled();

  // The answer that is reloaded is to come.
  reload.mockImplementation(() => new Promise(() => {}));
  // The refused payment goes back to null. The pilot mark of the other team is still the local
  // choice, as the reload never ends here and so never clears it.
  await act(() => asked[1]!.answer(Response.json({ message: 'The disk is full' }, { status: 507 })));
  await expect.poll(() => reload.mock.calls.length).toBe(1);
  await expect
    .poll(() => [seen('a'), seen('b')])
    .toEqual([
      [true, null, false],
      [false, null, false],
    ]);
});
