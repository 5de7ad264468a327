/*
 * Drives a sheet stack against the page's real history and address. Pushes and replacements show
 * in the address at once, but a step back lands later, so what follows one is polled with
 * settled(). Each test gets a stack of its own that already follows the address.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pushedNow } from './pushed-sheets.ts';
import { createSheetStack, readStack, type SheetStack } from './sheet-stack.ts';

let stack: SheetStack;
let stop: () => void;

/** What is on the screen, and what the address says. */
const now = (): string[] => [stack.shown.get().join(' '), readStack().join(' ')];
const settled = (sheets: string, depth: number) =>
  expect.poll(() => [...now(), pushedNow()]).toEqual([sheets, sheets, depth]);

beforeEach(() => {
  // An entry with state, query and hash that aren't the stack's own, so a test can see that they
  // outlive its writes. It holds no depth, so pushedNow() starts at 0.
  history.pushState({ lxTeammate: true }, '', '?t=self#a');
  stack = createSheetStack();
  stop = stack.follow();
});

afterEach(() => {
  stop();
  history.replaceState(null, '', location.pathname);
});

// The depth counts entries, not writes: two go() calls make it 2, replace() leaves it at 2, and
// close() goes back over both entries at once, to 0.
test('each sheet is a step of the history, and the address names them', async () => {
  stack.go('people');
  stack.go('person:ben');
  expect([location.search, location.hash]).toEqual(['?t=self&sheet=people~person%3Aben', '#a']);
  expect([history.state.lxTeammate, pushedNow()]).toEqual([true, 2]);

  history.back();
  await settled('people', 1);
  history.forward();
  await settled('people person:ben', 2);
  stack.replace('person:chiara');
  await settled('people person:chiara', 2);
  stack.close();
  await settled('', 0);
  expect(location.search).toBe('?t=self');
});

test('sheets that came with the address are closed in place', async () => {
  stop();
  // The state is null, so the depth is 0 and there is no entry of the stack's own to go back over:
  // back() and close() must rewrite this one, and history.length stays. "nonsense" is no known
  // step, so reading ends before it.
  history.replaceState(null, '', '?sheet=people~person:ben~nonsense');
  stop = stack.follow();
  expect(stack.shown.get()).toEqual(['people', 'person:ben']);
  const length = history.length;
  stack.back();
  await settled('people', 0);
  const closed = vi.fn();
  stack.close(closed);
  await settled('', 0);
  expect([history.length, closed.mock.calls.length]).toEqual([length, 1]);
});

// close() goes back over one entry, and both later steps wait in the queue until that has landed.
// The callback runs between the landing and the writing of "teams", which is why it must find an
// empty address.
test('what is opened right after a step back waits for it', async () => {
  const closed = vi.fn(() => expect(readStack()).toEqual([]));
  stack.go('people');
  stack.close(closed);
  stack.go('teams');
  stack.go('person:ben');
  // It is shown at once.
  expect(now()).toEqual(['teams person:ben', 'people']);
  await settled('teams person:ben', 2);
  expect(closed).toHaveBeenCalledOnce();
  history.back();
  await settled('teams', 1);
});

test('a sheet closes with the place over which it lay', async () => {
  stack.go('people');
  // pushState fires no popstate, so the event is sent by hand. The new address names no sheets,
  // and the stack takes that over as a change made by somebody else.
  history.pushState(null, '', '?t=person:ben');
  window.dispatchEvent(new PopStateEvent('popstate'));
  expect(stack.shown.get()).toEqual([]);
});
