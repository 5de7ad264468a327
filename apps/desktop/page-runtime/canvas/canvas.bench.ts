// What it costs to point at, drag and let go one of 500 boxes on a slide, with all that the runtime does meanwhile. The
// references do the least that shows a box under the pointer: they measure it, and write where it is.
import type { Measure } from '#shared/measure.ts';

/**
 * Laid out by openSlide in 25 columns and 20 rows, with ids box-0 to box-499.
 */
const BOXES = 500;
/**
 * Samples per median. Every frame is awaited, so more moves make each measure run longer.
 */
const MOVES = 120;

export const measures: Measure[] = [
  {
    name: 'Dragging a box among 500 with snapping, script time per frame, ms',
    async run() {
      await openSlide();
      const box = document.getElementById('box-250')!;
      // The reference writes to the same box that is dragged afterwards, so its translate has to
      // be cleared before the middle is measured.
      const reference = await perFrame((i) => {
        box.style.translate = `${i}px 0`;
        box.getBoundingClientRect();
      });
      box.style.translate = '';
      const { x, y } = middleOf(box);
      mouse('mousedown', x, y);
      const ours = await perFrame((i) => mouse('mousemove', x + 10 + i, y + (i % 40), { altKey: true }));
      // Checked while the button is still down. Without it, a press that missed the box would give
      // a fast and meaningless figure.
      if (middleOf(box).x === x) throw new Error('The box stayed where it was.');
      mouse('mouseup', x, y);
      return { ours, reference, aim: { under: 4 } };
    },
  },
  {
    name: 'Pointing at boxes among 500, script time per frame, ms',
    async run() {
      await openSlide();
      const reference = await perFrame((i) =>
        document.elementFromPoint(40 + i * 7, 100)?.getBoundingClientRect(),
      );
      const ours = await perFrame((i) => mouse('mousemove', 40 + i * 7, 100 + (i % 9) * 40, { buttons: 0 }));
      return { ours, reference, aim: { under: 4 } };
    },
  },
  {
    name: 'Sizing a box among 500 with snapping, script time per frame, ms',
    async run() {
      await openSlide();
      const box = document.getElementById('box-250')!;
      const { x, y } = middleOf(box);
      // A whole click selects the box first. The lookup of the "se" handle in the next line relies
      // on this having put the handles into the page.
      for (const type of ['mousedown', 'mouseup', 'click']) mouse(type, x, y);
      const handle = document.querySelector('[data-lx-handle="se"]')!;
      const at = middleOf(handle);
      const reference = await perFrame((i) => {
        box.style.width = `${20 + i}px`;
        box.getBoundingClientRect();
      });
      // The handle is passed as the target, because the reference has changed the width since its
      // middle was measured and the point may now hit something else.
      mouse('mousedown', at.x, at.y, {}, handle);
      const ours = await perFrame((i) => mouse('mousemove', at.x + i, at.y + (i % 40), { altKey: true }));
      // The reference has written the width inline but never the height, so only a height proves
      // that the handle did its work.
      if (!box.style.height) throw new Error('The box kept its size.');
      mouse('mouseup', at.x, at.y);
      return { ours, reference, aim: { under: 4 } };
    },
  },
  {
    name: 'Letting go of a box among 500, ms',
    // Takes 20 samples, box-100 to box-157, and times the release alone. There is no reference
    // here, so the aim is 50 ms outright.
    async run() {
      await openSlide();
      const times: number[] = [];
      // Every third: the handles of the last one reach over its neighbour.
      for (let n = 100; n < 160; n += 3) {
        const { x, y } = middleOf(document.getElementById(`box-${n}`)!);
        mouse('mousedown', x, y);
        mouse('mousemove', x + 9, y);
        mouse('mousemove', x + 19, y + 5);
        times.push(timed(() => mouse('mouseup', x + 19, y + 5)));
        await nextFrame();
      }
      // Box 157 is in column 157 % 25 = 7 and began at 7 * 4 = 28%. The same value after the
      // release means that the drag was not kept.
      if (document.getElementById('box-157')!.style.left === '28%') throw new Error('The box fell back.');
      return { ours: median(times), reference: 0, aim: { under: 50 } };
    },
  },
];

/**
 * Each call builds a new slide, but the runtime module is evaluated only at the first import;
 * later calls get the module that is already loaded.
 */
async function openSlide(): Promise<void> {
  history.replaceState(null, '', '?mode=edit');
  document.body.innerHTML = `<style>
      body { margin: 0 } section { position: relative; width: 1000px; height: 562px }
      section > * { position: absolute; box-sizing: border-box; width: 3%; height: 3%; background: #cde }
    </style><main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas>${Array.from(
      { length: BOXES },
      (_, i) =>
        `<div data-lumivex-box id="box-${i}" style="left:${(i % 25) * 4}%;top:${Math.floor(i / 25) * 5}%"></div>`,
    ).join('')}</section></main>`;
  await import('../start-runtime.ts');
  // No shell will say that the deck may show.
  document.getElementById('lx-start-hold')?.remove();
  await nextFrame();
}

/**
 * The event goes to whatever is topmost at the point, as with a real pointer, unless a target is
 * given. The button counts as held by default, so mere pointing has to pass buttons: 0.
 */
function mouse(type: string, clientX: number, clientY: number, more: MouseEventInit = {}, on?: Element): void {
  const target = on ?? document.elementFromPoint(clientX, clientY) ?? document.body;
  const event = { bubbles: true, cancelable: true, detail: 1, buttons: 1, clientX, clientY, ...more };
  target.dispatchEvent(new MouseEvent(type, event));
}

/** The median over many frames: the event, the layout that it makes necessary, and what it left for the next frame. */
async function perFrame(work: (i: number) => void): Promise<number> {
  const times: number[] = [];
  for (let i = 0; i < MOVES; i++) {
    const spent = timed(() => work(i));
    times.push(spent + (await nextFrame()));
  }
  return median(times);
}

/** Answers how long the work of that frame took. */
function nextFrame(): Promise<number> {
  return new Promise((done) => {
    let begun = 0;
    requestAnimationFrame(() => (begun = performance.now()));
    // Both callbacks run in the same frame, in the order in which they were asked for. Asking for
    // the second in a microtask puts it behind those that earlier microtasks of the work have
    // requested, so their time is counted too.
    queueMicrotask(() => requestAnimationFrame(() => done(performance.now() - begun)));
  });
}

function middleOf(el: Element): { x: number; y: number } {
  const { left, top, width, height } = el.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}

/**
 * Sorts the caller's array in place. With an even count it takes the upper of the two middle
 * values: of 120 times, the one at index 60.
 */
function median(times: number[]): number {
  return times.sort((a, b) => a - b)[times.length >> 1]!;
}

function timed(work: () => void): number {
  const begun = performance.now();
  work();
  return performance.now() - begun;
}
