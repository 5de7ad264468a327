/*
 * Checks in a browser how a scene's beats are ordered, how its text is revealed, how its clock
 * runs and how its boxes are measured. The beat, typing and clock tests share LOOP, whose `phases`
 * must be pushed in order of time, since reaching a beat is decided by its place in the list.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { type SceneMoment, useSceneClock } from './clock.ts';
import { phaseReached, pushTyping, type SceneBeat, type SceneLoop, STILL, typedCount } from './loop.ts';
import { boxWithin } from './measure.ts';
import { revealedChars, typeSteps, useTyping } from './typing.ts';

// Runs after a failed test too, so the clock test can't leave its fake timers to the next one.
afterEach(() => void vi.useRealTimers());

const phases: SceneBeat[] = [{ id: 'idle', at: 0 }];
const typed = pushTyping(phases, 100, 3, 50);
phases.push({ id: 'typed', at: typed }, { id: 'rest', at: typed + 100 });
const LOOP: SceneLoop = { duration: 400, phases, still: STILL };

test.each([
  ['idle', 0, false],
  ['type-2', 2, false],
  ['type-30', 3, false],
  ['typed', 3, true],
  ['rest', 3, true],
  [STILL, 3, false],
])('at "%s", %i of three steps are typed', (phase, count, isTyped) => {
  // "type-30" is no beat of LOOP: its number is read from the name and capped at 3.
  expect(typedCount(LOOP, phase, 'type', 3)).toBe(count);
  // Neither "type-30" nor the still picture has a place in the list, so both count as -1, before
  // "typed" at 4.
  expect(phaseReached(LOOP, phase, 'typed')).toBe(isTyped);
  // Without a "type-1" beat there is nothing to have passed, so the count stays 0.
  expect(typedCount({ ...LOOP, phases: phases.slice(0, 1) }, 'idle', 'type', 3)).toBe(0);
});

test('what follows the typing is counted from one interval after its last step', () => {
  expect(phases.map(({ id, at }) => `${id} ${at}`)).toEqual([
    'idle 0',
    'type-1 100',
    'type-2 150',
    'type-3 200',
    'typed 250',
    'rest 350',
  ]);
});

test('a text of any length is empty before the first step, whole after the last, and never shrinks', () => {
  for (const length of [0, 1, 23, 24, 25, 70]) {
    const steps = typeSteps(length);
    // One entry more than there are steps, for none taken. With 70 letters in 24 steps, the first
    // shows round(2.92) = 3.
    const shown = Array.from({ length: steps + 1 }, (_, taken) => revealedChars(taken, steps, length));
    expect([shown[0], shown.at(-1)]).toEqual([0, length]);
    expect(shown).toEqual(shown.toSorted((a, b) => a - b));
  }
});

test.each([
  ['en', '👩‍🚀é!', 'type-1', '👩‍🚀'],
  ['ja', '文書です', 'type-1', '文書です'],
  ['ja', '文書です', 'idle', ''],
])('in %s, “%s” shows “%s” as “%s”', async (locale, text, phase, shown) => {
  // In "en" three graphemes make three steps, so "type-1" shows one; "ja" has a single step, which
  // shows everything.
  const { result } = await renderHook(() => useTyping(LOOP, phase, text, locale));
  expect(result.current.shown).toBe(shown);
});

test('a scene goes through its beats, holds where it is stopped, and ends in its still picture', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const shown = { playing: true, reduced: false, replay: 0 };
  // Each render passes a new copy of LOOP: a clock that restarted for every new object would never
  // get through the beats.
  const { result, rerender } = await renderHook(() =>
    useSceneClock({ ...LOOP }, shown.playing, shown.reduced, { passes: 2, replay: shown.replay }),
  );
  const after = async (ms: number, change: Partial<typeof shown> = {}): Promise<SceneMoment> => {
    await rerender(Object.assign(shown, change));
    // Small steps with a render after each let state set by one timer take effect before the next
    // is due.
    for (let passed = 0; passed < ms; passed += 5) {
      await vi.advanceTimersByTimeAsync(5);
      await rerender();
    }
    return result.current;
  };
  expect((await after(95)).phase).toBe('idle');
  expect((await after(10)).phase).toBe('type-1');
  expect(await after(125)).toEqual({ phase: 'type-3', snap: false, done: false });
  // The pass stands at 230 ms; these 5000 don't count, so "typed" at 250 is still 20 ms of playing
  // away.
  expect((await after(5000, { playing: false })).phase).toBe('type-3');
  expect((await after(15, { playing: true })).phase).toBe('type-3');
  expect((await after(10)).phase).toBe('typed');
  // 255 + 150 = 405: 5 ms into the second of two passes.
  expect(await after(150)).toEqual({ phase: 'idle', snap: true, done: false });
  expect(await after(400)).toEqual({ phase: STILL, snap: true, done: true });
  expect((await after(0, { replay: 1 })).phase).toBe('idle');
  expect(await after(0, { reduced: true })).toEqual({ phase: STILL, snap: true, done: false });
});

test('a box is told in the scene’s own pixels; what lies outside the scene has none', () => {
  document.body.innerHTML = `
    <div id="root" style="position: relative; width: 300px; transform: scale(0.5) translateX(80px)">
      <div style="position: absolute; left: 20px; top: 30px; border: 4px solid">
        <div id="in" style="position: absolute; left: 5px; top: 6px; width: 70px; height: 8px"></div>
      </div>
    </div>
    <div id="out"></div>`;
  const root = document.getElementById('root');
  // Offsets are summed up to the root, 5 + 20 and 6 + 30; its transform doesn't touch them.
  expect(boxWithin(document.getElementById('in'), root)).toEqual({ x: 25, y: 36, w: 70, h: 8 });
  expect([boxWithin(document.getElementById('out'), root), boxWithin(null, root)]).toEqual([null, null]);
});
