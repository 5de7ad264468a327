// What people do with Vyr's offers while they write is counted, and the staff read it.
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { PageEditingStats } from '#shared/service/admin/analytics/page-editing.ts';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * The service and Ada's window last for the whole file. The counts are asked for through her
 * window, so it has to be open before the first of them.
 */
let service: SampleService;
let ada: Page;
beforeAll(async () => {
  // A pace that resolves at once adds no waiting of its own to the suggestions.
  service = await startSampleService({ aiPace: async () => {} });
  ada = await service.open('ada', '/sys-admin/growth?tab=page-editing');
}, 90_000);
afterAll(() => service?.end());

/** Nobody else lives in Dana's country. */
async function counted(): Promise<Map<string, number>> {
  // The days and the country are the ones that the staff's screen is set to at the end, so both
  // show the same numbers. A key reads like "autocomplete text accepted"; what has no entry in the
  // totals is missing from the map, not zero.
  const answer = await service.ask(ada, '/sys-admin/analytics/page-editing?days=7&country=CZ');
  const { totals } = (await answer.json()) as PageEditingStats;
  return new Map(totals.map(({ feature, part, action, n }) => [`${feature} ${part} ${action}`, n]));
}

/**
 * Opens a paragraph below the first one, types into it and returns once a suggestion stands there.
 * The Tab or Escape that a caller presses next is then an answer to that suggestion.
 */
async function write(page: Page, frame: Frame, text: string): Promise<void> {
  await frame.locator('[data-lx-doc-tab] > p').first().click();
  for (const key of ['ArrowDown', 'End', 'Enter']) await page.keyboard.press(key);
  await page.keyboard.type(text, { delay: 20 });
  await frame.locator('.ac-ghost').waitFor();
}

test('one suggestion taken and one refused are one and one for the staff', async () => {
  // What was counted earlier is taken off later, so the test doesn't need to begin at zero: 3
  // before and 4 after is one more.
  const before = await counted();
  const dana = await service.open('dana', '/app/harbour/Spring fair/Plan/index.html');
  const frame = await documentFrame(dana);
  await write(dana, frame, 'The weather may change. ');
  await dana.keyboard.press('Tab');
  // What was taken stands in the text; the next suggestion may follow it at once.
  await frame.locator('p', { hasText: /The weather may change\.\s+\w/ }).waitFor();
  await write(dana, frame, 'It is far. ');
  await dana.keyboard.press('Escape');
  await dana.goto('about:blank');
  const more = async (what: string) => ((await counted()).get(what) ?? 0) - (before.get(what) ?? 0);
  // Counts may reach the service some time after the keys, so the later act, the refusal, is
  // polled for. The earlier one is then read once, and a suggestion counted twice would show as 2.
  await expect.poll(() => more('autocomplete text dismissed')).toBe(1);
  expect(await more('autocomplete text accepted')).toBe(1);

  await ada.getByRole('button', { name: 'Generations' }).click();
  // The country is chosen under Generations and has to be still chosen under Page editing.
  await ada.getByRole('button', { name: 'Czechia' }).click();
  await ada.getByRole('button', { name: 'Page editing' }).click();
  await expect.poll(() => ada.getByLabel('Country').inputValue()).toBe('CZ');
  const shown = (await counted()).get('autocomplete text shown')!;
  await ada.getByRole('button', { name: '7 days', exact: true }).click();
  // The space after the number ends it: with 2 shown, a row that says 25 doesn't match.
  await ada.getByRole('row', { name: new RegExp(`^The next words ${shown} `) }).waitFor();
});
