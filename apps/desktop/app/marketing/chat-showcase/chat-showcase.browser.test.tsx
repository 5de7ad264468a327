// The chat of the public home: its clock, its frames, and the pages that it builds.
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render, renderHook } from 'vitest-browser-react';
import { saidBriefly } from '../../../../../scripts/said-briefly.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { ShowcaseTimeline } from '../motion/showcase-timeline.ts';
import { ChatShowcase } from './chat-showcase.tsx';
import { frame, runLoop } from './frame-loop.ts';
import { useShowcaseClock } from './showcase-clock.ts';
import { PageFrame } from './showcase-pages.tsx';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the clock', () => {
  beforeEach(() => void vi.useFakeTimers());

  const timeline = (duration: number, ...starts: number[]): ShowcaseTimeline => ({
    duration,
    phases: starts.map((at) => ({ id: `at ${at}`, at })),
  });
  // Two phases of the second begin at once.
  const timelines = [timeline(3000, 0, 2000), timeline(500, 0, 0.5)];

  test('goes from phase to phase and from example to example, and waits a phase in full after a pause', async () => {
    const clock = await renderHook(
      ({ playing = true, reduced = false }: { playing?: boolean; reduced?: boolean } = {}) =>
        useShowcaseClock(timelines, playing, reduced),
      { initialProps: {} },
    );
    const now = () => `${clock.result.current.ex}.${clock.result.current.cycle} ${clock.result.current.phase}`;
    const wait = (ms: number) => clock.act(() => void vi.advanceTimersByTime(ms));

    await wait(1500);
    await clock.rerender({ playing: false });
    await wait(5000);
    await clock.rerender({});
    await wait(1999);
    expect(now()).toBe('0.0 at 0');
    await wait(1);
    expect(now()).toBe('0.0 at 2000');
    await wait(1000);
    expect(now()).toBe('1.1 at 0');
    await wait(15);
    expect(now()).toBe('1.1 at 0');
    await wait(1);
    expect(now()).toBe('1.1 at 0.5');
    await wait(500);
    expect(now()).toBe('0.2 at 0');

    await clock.rerender({ reduced: true });
    await wait(9000);
    expect(now()).toBe('0.2 still');
    await clock.act(() => clock.result.current.jump(0));
    expect(now()).toBe('0.3 still');
  });
});

test('all showcases share one frame, which is asked for only while one can be seen', () => {
  const asked = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(7);
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  const ticks: string[] = [];
  const loop = (name: string, visible: boolean) => ({
    visible,
    tick: (ms: number) => void ticks.push(name + ms),
  });
  const [seen, unseen] = [loop('a', true), loop('b', false)];
  const ends = [runLoop(seen), runLoop(unseen)];
  expect(asked).toHaveBeenCalledTimes(1);
  frame(1000);
  frame(1020);
  // The machine was busy.
  frame(1520);
  expect(ticks.splice(0)).toEqual(['a16', 'a20', 'a64']);

  isHidden.mockReturnValue(true);
  asked.mockClear();
  frame(1600);
  expect([ticks.length, asked.mock.calls.length]).toEqual([0, 0]);
  isHidden.mockReturnValue(false);
  frame(90_000);
  expect(ticks.splice(0)).toEqual(['a16']);

  ends[0]!();
  asked.mockClear();
  frame(90_016);
  expect([ticks.length, asked.mock.calls.length]).toEqual([0, 0]);
  ends[1]!();
});

test.each([
  ['quiz', 0, false, ''],
  ['quiz', 2, false, 'sp-meta sp-title sp-card'],
  ['quiz', 3, true, 'sp-meta sp-title sp-card sp-option sp-foot sp-right'],
  ['signup', 1, false, 'sp-title sp-lede'],
  ['signup', 3, true, 'sp-title sp-lede sp-form sp-input sp-pill'],
] as const)('the page "%s" shows what is built at level %i', async (ex, level, used, shown) => {
  const { container } = await render(<PageFrame t={t} ex={ex} level={level} used={used} />);
  const on = [...container.querySelectorAll('[data-on], [data-chosen]')];
  expect(on.map((part) => part.className.replace('sp-part ', '')).join(' ')).toBe(shown);
});

test('it plays while it is in view, until it is paused, and begins the example that is pressed', async () => {
  await page.viewport(1200, 800);
  const { container } = await render(<ChatShowcase />);
  const phase = () => container.querySelector<HTMLElement>('[data-phase]')!.dataset.phase!;
  await expect.poll(phase).toMatch('type-');
  await saidBriefly(expect.poll(phase).toBe('attach'), () => page.getByTestId('chat-showcase-quiz').click());
  await page.getByRole('button', { name: 'Pause' }).click();
  const now = phase();
  await new Promise((resolve) => setTimeout(resolve, 1200));
  expect(phase()).toBe(now);
  await page.getByRole('button', { name: 'Play' }).click();
  await expect.poll(phase).toMatch('type-');
  await page.getByRole('button', { name: 'Pause' }).click();
  await page.getByTestId('chat-showcase-signup').click();
  await expect.poll(phase).toMatch('type-');
});
