// The time of a filmed page. Until a film begins it runs as ever; then it stands, and passes only as the film's frames
// do, however long their pictures take. The page's timers and animation frames follow it.

export interface PageClock {
  now(): number;
  /** From now on time passes only by `advance`. */
  hold(): void;
  /** In steps of a frame, each followed by `afterEach`. */
  advance(ms: number, afterEach: () => void): Promise<void>;
}

interface Timer {
  due: number;
  every: number | null;
  run(): void;
  native: number;
}

const FRAME_MS = 1000 / 30;
/** In one frame; a page that asks for more has lost itself. */
const MOST_TIMERS = 2000;
/** The browser's own ids stay below. */
const FIRST_ID = 1_000_000_000;

export function wrapClock(): PageClock {
  const native = {
    setTimeout: setTimeout.bind(window),
    clearTimeout: clearTimeout.bind(window),
    requestAnimationFrame: requestAnimationFrame.bind(window),
    cancelAnimationFrame: cancelAnimationFrame.bind(window),
    now: performance.now.bind(performance),
  };
  const dateAtStart = Date.now() - native.now();
  const timers = new Map<number, Timer>();
  const frames = new Map<number, { draw: FrameRequestCallback; native: number }>();
  let lastId = FIRST_ID;
  let held: number | null = null;
  const now = () => held ?? native.now();

  function arm(id: number, timer: Timer): void {
    if (held === null)
      timer.native = native.setTimeout(() => fire(id, timer), Math.max(0, timer.due - native.now()));
  }

  function fire(id: number, timer: Timer): void {
    if (timer.every === null) timers.delete(id);
    else {
      timer.due += timer.every;
      arm(id, timer);
    }
    safely(timer.run);
  }

  const begin =
    (isRepeated: boolean) =>
    (handler: TimerHandler, ms?: number, ...args: unknown[]) => {
      if (typeof handler !== 'function') return native.setTimeout(handler, ms);
      const wait = Math.max(isRepeated ? 4 : 0, Number(ms) || 0);
      const timer = {
        due: now() + wait,
        every: isRepeated ? wait : null,
        run: () => handler(...args),
        native: 0,
      };
      timers.set(++lastId, timer);
      arm(lastId, timer);
      return lastId;
    };
  const end = (id?: number) => {
    native.clearTimeout(timers.get(id ?? 0)?.native ?? id);
    timers.delete(id ?? 0);
  };
  Object.assign(window, {
    setTimeout: begin(false),
    setInterval: begin(true),
    clearTimeout: end,
    clearInterval: end,
    requestAnimationFrame(draw: FrameRequestCallback) {
      const id = ++lastId;
      const run = (time: number) => frames.delete(id) && draw(time);
      frames.set(id, { draw, native: held === null ? native.requestAnimationFrame(run) : 0 });
      return id;
    },
    cancelAnimationFrame(id: number) {
      native.cancelAnimationFrame(frames.get(id)?.native ?? id);
      frames.delete(id);
    },
  });
  performance.now = now;
  Date.now = () => Math.floor(dateAtStart + now());

  function runTimers(until: number): void {
    for (let count = 0; count < MOST_TIMERS; count++) {
      const [next] = [...timers].filter(([, { due }]) => due <= until).sort((a, b) => a[1].due - b[1].due);
      if (!next) return;
      held = Math.max(held!, next[1].due);
      fire(...next);
    }
  }

  return {
    now,
    hold() {
      if (held !== null) return;
      held = native.now();
      for (const timer of timers.values()) native.clearTimeout(timer.native);
      for (const frame of frames.values()) native.cancelAnimationFrame(frame.native);
    },
    async advance(ms, afterEach) {
      const until = now() + ms;
      while (until - held! > 0.01) {
        const next = until - held! < FRAME_MS * 1.5 ? until : held! + FRAME_MS;
        runTimers(next);
        held = next;
        const due = [...frames.values()];
        frames.clear();
        for (const { draw } of due) safely(() => draw(next));
        afterEach();
        // What the page awaits goes on.
        await null;
      }
    },
  };
}

function safely(work: () => void): void {
  try {
    work();
  } catch (error) {
    reportError(error);
  }
}
