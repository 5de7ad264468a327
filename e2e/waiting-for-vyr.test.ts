// Ada waits while Vyr rewrites a page: she plays, turns to something else, and is told when it is ready.
import { readFileSync } from 'node:fs';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const PLAN = 'harbour/Spring fair/Plan/index.html';

let service: SampleService;
const halfWay = Promise.withResolvers<void>();

beforeAll(async () => {
  service = await startSampleService({ aiPace: async (sent) => sent > 0.6 && halfWay.promise });
});
afterAll(() => service?.end());

test('a long wait has a game, can be spent elsewhere, and ends with a notification', async () => {
  const page = await service.open('ada', `/app/${PLAN}`, { permissions: ['notifications'] });
  const request = page.getByTestId('page-change-bar').getByRole('textbox');
  await request.waitFor();
  await page.evaluate((path) => {
    // She has waited for a while, and looks at another window.
    sessionStorage.setItem('lx_ai_gen_start', JSON.stringify({ [path]: Date.now() - 60_000 }));
    document.hasFocus = () => false;
    window.Notification = class extends Notification {
      // The browser of the tests grants none to a host below "localhost".
      static override readonly permission = 'granted';
      constructor(title: string, options?: NotificationOptions) {
        super(title, options);
        Object.assign(window, { told: this });
      }
    };
  }, PLAN);
  await request.fill('Add a summary');
  await request.press('Enter');

  const waiting = page.getByTestId('page-being-written');
  await waiting.getByText('What is asked for').waitFor();
  await expect.poll(() => waiting.getByRole('progressbar').getAttribute('value')).toMatch(/^[5-9]\d$/);
  await waiting.getByRole('button', { name: 'Try it' }).click();
  const tried = await page.evaluateHandle(() => window as unknown as { told?: Notification });
  await expect.poll(() => tried.evaluate(({ told }) => told?.body)).toBeTruthy();
  await waiting.getByRole('button', { name: 'Play a game' }).click();
  const game = page.getByTestId('wait-game');
  const phase = () => game.getAttribute('data-phase');
  await expect.poll(() => game.evaluate((area) => area === document.activeElement)).toBe(true);
  const first = await game.getAttribute('data-game');
  await page.keyboard.press('Space');
  expect(await phase()).toBe('playing');
  await expect.poll(async () => (await phase()) === 'over' || page.keyboard.press('Space')).toBe(true);
  await expect.poll(async () => (await phase()) === 'ready' || game.click()).toBe(true);
  expect(await game.getAttribute('data-game')).not.toBe(first);

  await waiting.getByRole('button', { name: 'Do something else' }).click();
  await page.getByTestId('ai-status').getByText('Vyr is changing “Plan”').waitFor();
  halfWay.resolve();
  await expect.poll(() => readFileSync(service.fileOf(PLAN), 'utf8')).toContain('In short:');
  const told = await page.evaluateHandle(() => window as unknown as { told?: Notification });
  await expect.poll(() => told.evaluate(({ told }) => told?.title)).toBe('“Plan” is ready');
  await told.evaluate(({ told }) => told!.onclick!.call(told!, new Event('click')));
  await (await documentFrame(page)).getByText('In short:').waitFor();
});
