// Ada answers Ben from her phone's notifications. Her computer has the files; the phone only decides.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type TestAgent, testAgent } from '../apps/service/teammate/test-agent.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * beforeAll fills these variables and both tests share them, so whatever the first test sends is
 * still there when the second one runs.
 */
let folder: string;
let service: SampleService;
/**
 * Taking two names out of an empty array leaves both undefined until beforeAll has run. That is
 * why later code writes ada! and ben!, and why afterAll uses ?. on them.
 */
let [ada, ben]: TestAgent[] = [];

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-phone-'));
  service = await startSampleService();
  const place = { origin: service.origin, folder };
  [ada, ben] = await Promise.all([
    testAgent(place, 'ada', 'Ada Lindqvist'),
    testAgent(place, 'ben', 'Ben Okafor'),
  ]);
  // The two papers are written before their folder is added, so the count awaited below can be
  // reached without any later change on disk.
  ada.write('Papers/Insurance certificate 2025.txt', 'Insurance certificate for the year 2025');
  ada.write(
    'Papers/Lease Harbour Street.txt',
    'Lease agreement. Rent is paid to IBAN DE89 3704 0044 0532 0130 00',
  );
  for (const { core } of [ada, ben]) await vi.waitUntil(() => core.service!.connected);
  await ada.core.folders.add(join(ada.home, 'Papers'));
  // A folder that is merely not indexing could also be one that has not counted its files yet.
  // Asking for a total of 2, one for each paper written above, rules that out.
  const isRead = () => ada!.core.folders.list().some(({ indexing, total }) => !indexing && total === 2);
  await vi.waitUntil(isRead);
}, 90_000);
afterAll(async () => {
  // If the setup fails halfway, some of these are still undefined. The ?. lets the rest be ended
  // all the same.
  await Promise.all([ada?.end(), ben?.end()]);
  await service?.end();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Opens Ada's phone, signs her in and has her computer confirm the device. The switches are spread
 * after the default for pushes, so a caller can add to it or override it.
 */
async function phone(switches: object): Promise<Page> {
  const page = await service.open('ada', '/sign-in', { viewport: { width: 390, height: 844 }, hasTouch: true });
  const at = service.appOrigin.replace(/\/\/[^:]*/, '//phone.localhost');
  const kept = JSON.stringify({ pushes: 'granted', ...switches });
  // An init script runs before the page's own scripts, and again at each load of this page. The
  // switches are thus in place from the start, and a reload puts these same values back.
  await page.addInitScript((set) => {
    localStorage.setItem('scripted-phone', set);
    // They are through their first run.
    localStorage.setItem('lx.tm.phoneRun', '1');
  }, kept);
  await page.goto(`${at}/sign-in/ada?next=/teammate`);
  await page.getByText('Ben Okafor').first().waitFor();
  // Only a device that her computer knows may decide for it.
  const own = async () =>
    (await ada!.core.devices.mine()).find((device) => device.platform === 'ios' && !device.confirmedBy?.length);
  // The device turns up some time after the page has loaded, hence the poll. Once confirmed it no
  // longer matches own, so the next phone that is opened finds its own device and not this one.
  await expect.poll(own).toBeTruthy();
  await ada!.call('agent:confirmOwnDevice', [(await own())!.id]);
  return page;
}

/**
 * Posts the ask through Ben's own connection and under his device id. Then it notes the ask's id
 * with his agent, together with the person it went to.
 */
async function benAsks(text: string): Promise<void> {
  const body = { workspaceId: 'ws-harbour', scope: 'person', toUserId: 'ada', text } as const;
  const { core, call } = ben!;
  const { ask } = await core.service!.ask(
    'POST /teammate/asks',
    {},
    { body: { ...body, deviceId: core.device.id } },
  );
  await call('agent:noteAsk', [ask.id, ['ada']]);
}

/**
 * Reads afresh what Ben's agent has received, as file names, so it can be polled.
 */
const benHas = async () =>
  ((await ben!.call('agent:received', [])) as { name: string }[]).map(({ name }) => name);

test('an ordinary file goes by one tap on the notification; a private one only after the fingerprint', async () => {
  const page = await phone({ biometrics: 'refuses' });
  await benAsks('the insurance certificate 2025');
  // The name must match exactly, because the card may have a button whose name merely contains
  // this word.
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await expect.poll(benHas).toEqual(['Insurance certificate 2025.txt']);
  // The card has to be gone before the second ask, or the next steps could find the old one.
  await page.getByTestId('phone-card').waitFor({ state: 'detached' });

  await benAsks('the lease for Harbour Street');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  const send = page.getByTestId('phone-card-send');
  await send.click();
  await page.getByText('Your phone couldn’t tell that it’s you').waitFor();
  // Still one file: the refused fingerprint has let nothing through.
  expect(await benHas()).toHaveLength(1);

  // Changes the switches in the running page. A reload would not do here, since the init script
  // would write the refusing ones back.
  await page.evaluate(() => {
    localStorage.setItem('scripted-phone', JSON.stringify({ pushes: 'granted', biometrics: 'asks' }));
  });
  // The same button as before: the refusal has left the card open, and a second press tries again.
  await send.click();
  await page.getByRole('button', { name: 'Touch' }).click();
  await expect.poll(benHas).toContain('Lease Harbour Street.txt');
  await page.close();
});

test('over another place of the app, a notification leads to its ask, and a reload repeats nothing', async () => {
  const page = await phone({});
  await page.goto(`${new URL(page.url()).origin}/app/harbour/?view=files`);
  await page.getByText('Spring fair').first().waitFor();
  await benAsks('the insurance certificate');
  await page.getByRole('button', { name: 'Look', exact: true }).click();
  const card = page.getByTestId('phone-card');
  await card.getByText('Insurance certificate 2025.txt').waitFor();
  const address = new URL(page.url());
  // The address has dropped its act parameter by now, so the reload below has no act to carry out
  // again.
  expect(address.search).not.toContain('act=');
  // Compared with what Ben has at this moment and not with an empty list, since he may still hold
  // the files of the first test.
  const before = await benHas();
  await page.reload();
  await page.getByText('Ben Okafor').first().waitFor();
  // count() does not wait, so Ben's name is awaited first to know that the page has drawn itself.
  expect(await card.count()).toBe(0);
  expect(await benHas()).toEqual(before);
  await page.close();
});
