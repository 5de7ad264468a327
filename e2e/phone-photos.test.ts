// Ada looks for photos on her phone, in words, and sends some to Ben, who has asked for them.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type TestAgent, testAgent } from '../apps/service/teammate/test-agent.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

let folder: string;
let service: SampleService;
let ben: TestAgent;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-phone-photos-'));
  service = await startSampleService();
  ben = await testAgent({ origin: service.origin, folder }, 'ben', 'Ben Okafor');
  // Ben's agent has to be connected before a test lets him ask for something or looks at what he
  // has received.
  await vi.waitUntil(() => ben.core.service!.connected);
}, 90_000);
afterAll(async () => {
  await ben?.end();
  await service?.end();
  rmSync(folder, { recursive: true, force: true });
});

async function phone(switches: object): Promise<Page> {
  const page = await service.open('ada', '/sign-in', { viewport: { width: 390, height: 844 }, hasTouch: true });
  const at = service.appOrigin.replace(/\/\/[^:]*/, '//phone.localhost');
  // This script runs at each loading of a page. It writes the switches only where none are stored,
  // so a change that a test makes later outlasts a reload. The switches given by the test come
  // last and win over the two set here.
  await page.addInitScript(
    (set) => localStorage.getItem('scripted-phone') ?? localStorage.setItem('scripted-phone', set),
    JSON.stringify({ pushes: 'granted', contacts: 'denied', ...switches }),
  );
  await page.goto(`${at}/sign-in/ada?next=/teammate`);
  return page;
}

/**
 * Two steps belong together: the service stores the question and gives it an id, and then Ben's
 * agent notes under that id that Ada was asked.
 */
async function benAsks(text: string): Promise<void> {
  const { core, call } = ben;
  const body = { workspaceId: 'ws-harbour', scope: 'person', toUserId: 'ada', text } as const;
  const asked = { body: { ...body, deviceId: core.device.id } };
  const { ask } = await core.service!.ask('POST /teammate/asks', {}, asked);
  await call('agent:noteAsk', [ask.id, ['ada']]);
}

test('“photos from last summer”: access is asked for, several are picked by dragging, and Ben has them', async () => {
  const page = await phone({ photos: 'notDetermined' });
  await benAsks('photos of the beach');
  await page.getByRole('button', { name: 'Later' }).click();
  await page.getByText('My computers').click();
  const need = page.getByTestId('teammate-need');
  await need.fill('photos from last summer');
  const section = page.getByTestId('phone-media');
  await section.getByRole('button', { name: 'Allow photos' }).click();
  await page.getByRole('button', { name: 'Allow all' }).click();
  const tiles = section.getByTestId('phone-photo');
  // The tiles with the indexes 0 to 4 are used below, so there must be at least five.
  await expect.poll(() => tiles.count()).toBeGreaterThan(4);
  await tiles.nth(0).tap();
  await page.getByRole('button', { name: 'Info' }).click();
  await page.getByTestId('phone-photo-info').getByText('Comporta').waitFor();
  await page.keyboard.press('Escape');
  // Down a column: the list doesn't scroll away below the finger.
  await drag(page, tiles.nth(0), tiles.nth(3));
  await section.getByText('4 selected').waitFor();
  await section.getByRole('button', { name: 'Send to Ben' }).click();
  await section.getByText('4 files sent').waitFor();
  // One number for each delivery that Ben received. A single 4 means that the photos came
  // together, not one by one.
  const arrived = async () =>
    ((await ben.call('agent:received', [])) as { entries?: unknown[] }[]).map(({ entries }) => entries?.length);
  await expect.poll(arrived).toEqual([4]);

  // In this mode a click picks a tile instead of opening it. The dialog then counts one file, so
  // the four sent before are no longer picked.
  await section.getByTestId('phone-photos-select').click();
  await tiles.nth(4).click();
  await section.getByTestId('phone-photos-link').click();
  await page.getByRole('dialog', { name: 'Share by a link' }).getByText('1 file').waitFor();
});

test('an older program finds the same by words alone, once access that was refused is given', async () => {
  const page = await phone({ photos: 'denied', program: 'old' });
  await page.getByText('My computers').click();
  await page.getByTestId('teammate-need').fill('the beach last summer');
  const section = page.getByTestId('phone-media');
  await section.getByText('This app may not see your photos.').waitFor();
  // Changes the stored answer for photos and tells the page that its visibility changed, as
  // happens when someone comes back from the settings. The section has to look again without a
  // reload.
  await page.evaluate(() => {
    const switches = JSON.parse(localStorage.getItem('scripted-phone')!);
    localStorage.setItem('scripted-phone', JSON.stringify({ ...switches, photos: 'authorized' }));
    document.dispatchEvent(new Event('visibilitychange'));
  });
  const tiles = section.getByTestId('phone-photo');
  await expect.poll(() => tiles.count()).toBeGreaterThan(2);
  for (const name of await tiles.evaluateAll((all) => all.map((tile) => tile.ariaLabel))) {
    // The label has the month after a comma, and last summer means 06, 07 or 08.
    expect(name).toMatch(/, 0[678]\//);
  }
});

/** A finger rests on one tile, and goes on to another. */
async function drag(page: Page, from: Locator, to: Locator): Promise<void> {
  // The finger aims at the middle of a tile: one at x 100 that is 50 wide is touched at 125.
  const [start, end] = (await Promise.all([from.boundingBox(), to.boundingBox()])).map((box) => ({
    x: box!.x + box!.width / 2,
    y: box!.y + box!.height / 2,
  }));
  // Raw touch events go through the browser's own protocol, since a tap can neither rest nor move.
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', start!);
  // It has rested there long enough.
  await expect.poll(() => from.getAttribute('aria-pressed')).toBe('true');
  // The way is cut into four moves, so that the tiles between are passed too. From y 100 to y 300
  // the finger is at 150, 200, 250 and 300; the last move lands on the middle of the target.
  for (const part of [0.25, 0.5, 0.75, 1]) {
    await touch('touchMove', {
      x: start!.x + (end!.x - start!.x) * part,
      y: start!.y + (end!.y - start!.y) * part,
    });
  }
  // The end of a touch has no points, as the finger is no longer there.
  await touch('touchEnd');
}
