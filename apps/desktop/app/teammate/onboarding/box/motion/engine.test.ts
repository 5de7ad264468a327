/*
 * Drives the engine with a clock and a frame request kept in variables, so that no test waits for
 * real time. The helper moves the clock, calls the pending draw and lets promises go on, until the
 * time is up or no frame is asked for. The slow-device test needs no engine and feeds its watch
 * directly.
 */
import { expect, test } from 'vitest';
import { Engine, type FrameHost } from './engine.ts';
import { SlowWatch } from './slow-watch.ts';

/** Frames come when the test says so. */
function scriptedFrames() {
  let time = 0;
  let asked: (() => void) | null = null;
  const host: FrameHost = {
    raf: (draw) => {
      asked = draw;
      return 1;
    },
    caf: () => {
      asked = null;
    },
    now: () => time,
  };
  /** Answers how many frames were asked for. */
  async function run(ms: number, aFrame = 16): Promise<number> {
    let frames = 0;
    for (let passed = 0; passed < ms && asked; passed += aFrame) {
      const draw = asked;
      // Cleared before the draw, which may itself ask for the next frame; clearing it afterwards
      // would lose that request and end the loop.
      asked = null;
      time += aFrame;
      draw();
      frames++;
      await Promise.resolve();
    }
    return frames;
  }
  return { host, run };
}

// The engine counts at most 100 ms for a frame, so the 60 frames of 1000 ms give the springs only
// 6 seconds to settle.
test.each([4, 16, 66, 250, 1000])('every spring comes to rest with a frame every %i ms', async (aFrame) => {
  const { host, run } = scriptedFrames();
  const engine = new Engine({}, host);
  const springs = [60, 90, 170, 420, 620].flatMap((k) => [
    engine.spring(0, k).to(1),
    engine.spring(0, k, engine.bouncy(k, 0.7)).to(1, { u: 8 }),
  ]);
  let furthest = 0;
  engine.render = () => {
    furthest = Math.max(furthest, ...springs.map(({ v }) => Math.abs(v)));
  };
  await run(60_000, aFrame);
  expect(springs.map(({ v, moving }) => [v, moving])).toEqual(springs.map(() => [1, false]));
  expect(furthest).toBeLessThan(2);
});

test('at rest there are no frames, and a wait alone draws nothing', async () => {
  const { host, run } = scriptedFrames();
  const engine = new Engine({}, host);
  engine.spring(0).set(3);
  expect(await run(1000)).toBe(1);
  let isOver = false;
  void engine.wait(200).then(() => {
    isOver = true;
  });
  await run(1000);
  // The wait is over at the 13th frame of 16 ms, at 208 ms, yet the count of drawn frames stays at
  // 1.
  expect([engine.frames, isOver, await run(1000)]).toEqual([1, true, 0]);
});

test('who asks for less motion sees each end at once, and nothing is kicked', async () => {
  const { host, run } = scriptedFrames();
  const engine = new Engine({ reduced: true }, host);
  const spring = engine.spring(0).to(5, { k: 400 }).kick(100);
  const shares: number[] = [];
  await engine.tween(500, (share) => shares.push(share));
  expect([spring.v, spring.u, spring.k, spring.c, shares]).toEqual([5, 0, 400, 40, [1]]);
  expect(await run(1000)).toBe(1);
});

test('a hurried engine is at the end of all that moves, and of what follows', async () => {
  const { host, run } = scriptedFrames();
  const engine = new Engine({}, host);
  const spring = engine.spring(0).to(1);
  const told: string[] = [];
  void (async () => {
    await engine.tween(300, () => {});
    told.push('moved');
    await engine.wait(5000);
    told.push('waited');
  })();
  await run(50);
  // Four frames, 64 ms, have passed, so the tween of 300 ms is still under way; it ends here, and
  // the wait after it resolves at once.
  engine.hurry(true);
  await run(50);
  expect([spring.v, told]).toEqual([1, ['moved', 'waited']]);
  engine.hurry(false);
  expect(engine.spring(0).to(1).v).toBe(0);
});

test('a device is slow after 25 windows in which a quarter of the frames came late', () => {
  const watch = new SlowWatch();
  // All calls push into the same watch, so the 24 frames of 30 ms and the one after them add up.
  const isSlow = (frames: number, ms: number) => Array.from({ length: frames }, () => watch.push(ms)).at(-1);
  expect(isSlow(19, 200)).toBe(false);
  expect(isSlow(24, 30)).toBe(false);
  expect(isSlow(1, 30)).toBe(true);
  expect(isSlow(60, 16)).toBe(false);
});
