/*
 * Drives the hook through frame reports and faked ticks, first while something else has the
 * person's attention and then without it. Whichever kind of report tells of the end, one offer
 * must come of it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { takeFrameReport } from '../../../editor/reports/frame-reports.ts';
import { type GuestEndOfWork, TICK_MS, useGuestEndOfWork } from './end-of-work.ts';

afterEach(async () => {
  await cleanup();
  // Both rows share one uid and path, so a note left in storage would stop the second row from
  // watching.
  sessionStorage.clear();
  vi.useRealTimers();
});

function Reader(work: GuestEndOfWork) {
  useGuestEndOfWork(work);
  return null;
}

test.each([
  ['a page', (isAtEnd: boolean) => takeFrameReport('page:reading-at', { y: 1, inSight: [], isAtEnd })],
  [
    'a deck',
    (isAtEnd: boolean) => takeFrameReport('deck:counter', { id: '', text: isAtEnd ? '3 / 3' : '1 / 3' }),
  ],
])('a guest who has come to the end of %s is asked once, when nothing else is open', async (_, tell) => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const offer = vi.fn();
  const work = { armed: true, uid: 'guest', filePath: 'guest/a.html', offer };
  const screen = await render(<Reader {...work} busy />);
  const pass = (ticks: number) => vi.advanceTimersByTime(ticks * TICK_MS);
  tell(false);
  pass(3);
  tell(true);
  // The second tick at the end is the arrival; while busy it is held, not lost.
  pass(5);
  expect(offer).not.toHaveBeenCalled();
  await screen.rerender(<Reader {...work} busy={false} />);
  pass(5);
  expect(offer).toHaveBeenCalledTimes(1);
});
