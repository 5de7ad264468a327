// "Send the lease to Ben", Enter, Enter: Ada's own file is in Ben's hands, and no other.
import { randomBytes } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../apps/service/service.ts';
import { DIST } from '../scripts/folders.ts';
import { type Program, startProgram } from './program.ts';
import { signInWithPassword } from './sign-in.ts';

let folder: string;
let service: Service;
let ada: Program;
let ben: Program;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-sending-'));
  service = await startService({ port: 0, folder, built: DIST, desktopPort: 0 });
  const computer = () => startProgram(service.origin, { LX_KEYS_SECRET: randomBytes(32).toString('base64') });
  [ada, ben] = await Promise.all([computer(), computer()]);
}, 120_000);
afterAll(async () => {
  await Promise.all([ada?.end(), ben?.end()]);
  await service?.close();
  rmSync(folder, { recursive: true, force: true });
});

async function teammateOf(program: Program, person: string): Promise<Page> {
  const page = await program.open();
  await signInWithPassword(page, person);
  await page.getByTestId('workspace-switcher').waitFor();
  await page.goto(new URL('/app/harbour/?view=files', page.url()).href);
  await page.getByTestId('place-teammate').click();
  await page.getByTestId('teammate').waitFor();
  return page;
}

test('a file of one’s own goes to somebody by a sentence, and stands in their thread by its name', async () => {
  mkdirSync(join(ada.workspace, 'Flat'), { recursive: true });
  writeFileSync(join(ada.workspace, 'Flat/Lease Harbour Street.txt'), 'The second floor, from May');
  writeFileSync(join(ada.workspace, 'Flat/Plumber.txt'), 'Comes on Monday');
  const theirs = await teammateOf(ben, 'ben');
  const page = await teammateOf(ada, 'ada');
  await page.keyboard.press('Control+k');
  // As long as a file isn't read, nobody knows whether it is private, and one more press is asked for.
  await page.keyboard.type('second floor');
  await page.getByRole('option', { name: /Lease Harbour Street/ }).waitFor();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('send the lease to Ben');
  await page.getByRole('option', { name: /Lease Harbour Street/ }).waitFor();
  await page.keyboard.press('Enter');
  await page.getByTestId('summon-card').getByText('Lease Harbour Street.txt').waitFor();
  // A card that came late takes no press that was made before anybody could read it, and its button says so.
  await page.locator('[data-testid="summon-card-send"]:not([aria-disabled])').waitFor();
  await page.keyboard.press('Enter');
  await page.getByTestId('summon-undo').waitFor();
  await page.getByText('Ben Okafor: sent').waitFor();
  await theirs.getByText('Ada Lindqvist').first().click();
  await theirs
    .getByTestId('teammate-arrival')
    .getByText(/Lease Harbour Street/)
    .waitFor();
  expect(await theirs.getByText(/Plumber/).count()).toBe(0);
}, 120_000);
