/*
 * Checks the moving face in a browser by reading the styles and attributes that its engine leaves
 * in the markup. Time is faked before each test, so timers and frames run only as far as a test
 * advances them. A test mounts the mark through `face`, changes its props with the function that
 * comes back, advances the clock and then reads. The mark is unmounted before mocks and real
 * timers return, so it is torn down under the clock it was started with.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { AgentMark, type AgentMarkProps } from './agent-mark.tsx';
import { faceBus } from './face-bus.ts';

/**
 * Runs on through all tests and is never reset; `framesOf` therefore compares two readings.
 */
let frames = 0;

beforeEach(() => {
  vi.useFakeTimers({
    toFake: [
      'performance',
      'Date',
      'setTimeout',
      'clearTimeout',
      'requestAnimationFrame',
      'cancelAnimationFrame',
    ],
  });
  // Taken after the timers are faked, so the counting spy hands each request on to the fake clock.
  // The real function would draw outside `advanceTimersByTime`.
  const request = window.requestAnimationFrame;
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation((draw) => {
    frames += 1;
    return request(draw);
  });
});

afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const mark = () => document.querySelector<HTMLElement>('.zam')!;
const prop = (kind: string) => mark().querySelector<SVGElement>(`[data-prop="${kind}"]`)!;
/**
 * The smile's path has a length of 1, so the offset is the share not drawn yet: below 0.5, more
 * than half of it stands.
 */
const isSmiling = () =>
  Number(mark().querySelector<SVGElement>('.zam-smile path')!.style.strokeDashoffset) < 0.5;

async function face(props: AgentMarkProps) {
  // It looks at nothing else while the pointer is over it, which rests wherever the last test has left it.
  const shown = (props: AgentMarkProps) => (
    <div style={{ pointerEvents: 'none' }}>
      <AgentMark live {...props} />
    </div>
  );
  const screen = await render(shown(props));
  // Rerenders the same mount, so the running engine gets the new props instead of starting over.
  return (next: AgentMarkProps) => screen.rerender(shown(next));
}

function framesOf(ms: number): number {
  const before = frames;
  vi.advanceTimersByTime(ms);
  return frames - before;
}

test('a face at rest asks for no frame; one at work draws each', async () => {
  const change = await face({});
  // Three minutes let whatever the face still does run out before the minute that is measured.
  vi.advanceTimersByTime(180_000);
  expect(framesOf(60_000)).toBe(0);
  await change({ activity: 'thinking' });
  // At about 60 frames a second, a face that draws each frame asks for some 60 here; 55 leaves a
  // little room.
  expect(framesOf(1000)).toBeGreaterThan(55);
  await change({ activity: 'error' });
  vi.advanceTimersByTime(180_000);
  expect(framesOf(60_000)).toBe(0);
});

test('a face that appears after the turn goes on smiling where the last one was', async () => {
  await face({ activity: 'done', doneAt: Date.now() - 300 });
  vi.advanceTimersByTime(50);
  expect(isSmiling()).toBe(true);
  expect(Number(prop('sparks').style.opacity)).toBeGreaterThan(0.5);
  await cleanup();
  // With the 50 ms below, this face joins 2050 ms after the end, when the smile is over; the first
  // one joined at 350 ms. The empty opacity further down means that the sparks were not even
  // written, since hiding them would write `0`.
  await face({ activity: 'done', doneAt: Date.now() - 2000 });
  vi.advanceTimersByTime(50);
  expect(isSmiling()).toBe(false);
  expect(prop('sparks').style.opacity).toBe('');
});

test('it looks where somebody types', async () => {
  // A face looks about by itself, each in its own way: this one does so later.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  await face({ size: 72 });
  vi.advanceTimersByTime(500);
  faceBus.emit({ kind: 'caret', x: 900, y: 40 });
  vi.advanceTimersByTime(600);
  const gaze = mark().querySelector<SVGElement>('.zam-gaze')!;
  // `e` is the matrix's horizontal shift, positive to the right. Two seconds without another caret
  // event bring it back near the middle.
  expect(new DOMMatrix(gaze.style.transform).e).toBeGreaterThan(2);
  vi.advanceTimersByTime(2000);
  expect(Math.abs(new DOMMatrix(gaze.style.transform).e)).toBeLessThan(0.5);
});

test('what was made is handed over, and work that goes on takes the next sheet', async () => {
  const change = await face({ activity: 'making' });
  vi.advanceTimersByTime(1500);
  expect(prop('sheet').style.opacity).toBe('1');
  // The higher count sets off the handing over: the sheet has mostly faded after 505 ms, and 600
  // ms later one is fully there again.
  await change({ activity: 'making', made: 1 });
  vi.advanceTimersByTime(505);
  expect(Number(prop('sheet').style.opacity)).toBeLessThan(0.3);
  vi.advanceTimersByTime(600);
  expect(prop('sheet').style.opacity).toBe('1');
});

test('without its engine nothing of it is left in the markup', async () => {
  const change = await face({ activity: 'writing' });
  vi.advanceTimersByTime(1500);
  // A second activity has the engine write more than one state's styles, all of which must be gone
  // once `live` is off.
  await change({ activity: 'error' });
  vi.advanceTimersByTime(1500);
  expect(mark().dataset.engine).toBe('');
  await change({ live: false });
  expect(mark().dataset.engine).toBeUndefined();
  expect(mark().style.transform).toBe('');
  for (const part of mark().querySelectorAll<SVGElement>('svg *'))
    expect(part.getAttribute('style') ?? '').toBe('');
});

test('people who ask for less motion see a still face', async () => {
  // Kept before the spy takes its place, for the queries that aren't about motion, and bound
  // because `matchMedia` needs `window` as its `this`.
  const ask = window.matchMedia.bind(window);
  vi.spyOn(window, 'matchMedia').mockImplementation((query) =>
    query.includes('reduced-motion') ? ({ ...quiet, matches: true } as unknown as MediaQueryList) : ask(query),
  );
  await face({ activity: 'thinking' });
  expect(mark().dataset.engine).toBeUndefined();
  expect(framesOf(1000)).toBe(0);
});

/**
 * May stand below its use: the test body runs only after the whole module has been evaluated.
 */
const quiet = { addEventListener: () => {}, removeEventListener: () => {} };
