// What a drawn rectangle costs on a page of 10,000 elements. What it takes is worked out anew in every animation frame;
// the reference only measures the page.
import type { Measure } from '#shared/measure.ts';
import { assignIdsToDescendants } from '../identity/element-ids.ts';
import { measurePage } from './area-hits.ts';
import { caughtByRectangle } from './marquee.ts';
import { isOutOfArea } from './select-modes.ts';

const FRAMES = 60;

export const measures: Measure[] = [
  {
    name: 'Marquee over 10,000 elements, script time per frame, ms',
    async run() {
      document.body.innerHTML = `<main>${Array.from(
        { length: 2500 },
        (_, i) => `<article><h2>Tree ${i}</h2><p>Apples from the <em>north</em> side.</p></article>`,
      ).join('')}</main>`;
      assignIdsToDescendants(document.body);
      const area = { left: 0, top: 0, right: innerWidth, bottom: innerHeight };
      const reference = timed(measurePage);
      const page = measurePage();
      const ours = timed(() => caughtByRectangle(area, isOutOfArea, page));
      document.body.innerHTML = '';
      return { ours, reference, aim: { under: 2 } };
    },
  },
];

function timed(work: () => unknown): number {
  const times = Array.from({ length: FRAMES }, () => {
    const begun = performance.now();
    work();
    return performance.now() - begun;
  });
  return times.sort((a, b) => a - b)[FRAMES / 2]!;
}
