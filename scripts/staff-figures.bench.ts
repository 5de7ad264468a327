// From the press on a tab of the growth section to its figures, as staff wait for them. The slowest tab counts, and is named; the
// reference is the quickest one.
import type { Page } from 'playwright-core';
import type { Measure } from '#shared/measure.ts';
import { startSampleService } from '../e2e/sample-service.ts';

const ROUNDS = 5;
const TABS = '[aria-label="Growth"] button';

export const measures: Measure[] = [
  {
    name: 'from the press on a tab of growth to its figures, ms',
    async run() {
      const service = await startSampleService({ sendMail() {} });
      try {
        // The last tab: the first press is on the first one.
        const page = await service.open('ada', '/sys-admin/growth?tab=teammate-week2&days=90');
        await page.locator('.sh-cards:not([role])').waitFor({ timeout: 120_000 });
        const names = await page.locator(TABS).allTextContents();
        // The past is worked out by the first round, and the code of the tabs is there.
        for (let at = 0; at < names.length; at++) await untilFigures(page, at);
        const times = names.map((): number[] => []);
        for (let round = 0; round < ROUNDS; round++)
          for (const [at, own] of times.entries()) own.push(await untilFigures(page, at));
        const usual = times.map((own) => own.sort((a, b) => a - b)[ROUNDS >> 1]!);
        const ours = Math.max(...usual);
        return { ours, reference: Math.min(...usual), aim: { under: 300 }, note: names[usual.indexOf(ours)] };
      } finally {
        await service.end();
      }
    },
  },
];

/** To the picture in which the tab's own cards stand. */
function untilFigures(page: Page, tab: number): Promise<number> {
  return page.evaluate(
    `new Promise((resolve) => {
      const before = document.querySelector('.sh-sheet');
      const began = performance.now();
      document.querySelectorAll('${TABS}')[${tab}].click();
      const look = () => {
        const cards = document.querySelector('.sh-cards:not([role], [data-old])');
        return cards && !before?.isConnected ? resolve(performance.now() - began) : requestAnimationFrame(look);
      };
      requestAnimationFrame(look);
    })`,
  );
}
