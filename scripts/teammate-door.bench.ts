// From the press on the teammate's door to a field that takes letters, in a browser that has never been there: it makes its
// key on the way. The reference opens the list of recent files.
import type { Page } from 'playwright-core';
import { startSampleService } from '../e2e/sample-service.ts';

const ROUNDS = 5;
/** The teammate's code has been fetched by then: that begins once nobody has done anything for ten seconds. */
const IDLE_MS = 20_000;
/** Here it comes with the press. */
const SOON_MS = 2000;

export const measures = [
  ['from the press on Tiravel to a field that takes letters, ms', IDLE_MS] as const,
  ['the same for whoever presses at once, ms', SOON_MS] as const,
].map(([name, waitMs]) => {
  return {
    name,
    async run() {
      const service = await startSampleService();
      try {
        const [ours, reference]: number[][] = [[], []];
        for (let round = 0; round < ROUNDS; round++) {
          const page = await service.open('ada', '/app/harbour/?view=files');
          await page.getByTestId('place-teammate').waitFor();
          await page.waitForTimeout(waitMs);
          reference!.push(await until(page, 'place-recent', '[data-testid="place-recent"][aria-current]'));
          await page.waitForTimeout(500);
          ours!.push(await until(page, 'place-teammate', '[data-testid="teammate-need"]:enabled'));
          await page.context().close();
        }
        return { ours: middle(ours!), reference: middle(reference!), aim: { under: 300 } };
      } finally {
        await service.end();
      }
    },
  };
});

/** From a press to the picture in which something stands that wasn't there. */
function until(page: Page, door: string, wanted: string): Promise<number> {
  return page.evaluate(
    `new Promise((resolve) => {
      const began = performance.now();
      document.querySelector('[data-testid="${door}"]').click();
      const look = () =>
        document.querySelector('${wanted}') ? resolve(performance.now() - began) : requestAnimationFrame(look);
      look();
    })`,
  );
}

function middle(times: number[]): number {
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!;
}
