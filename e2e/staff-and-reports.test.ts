// What people report reaches the staff, who help where it came from: the account, the page, the workspace.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * One service serves both tests, but they touch different people: the first Ada and Ben, the
 * second Chiara and Emil.
 */
let service: SampleService;
beforeAll(async () => {
  // Mail that the service hands over here goes nowhere.
  service = await startSampleService({ sendMail: () => {} });
});
afterAll(() => service?.end());

/**
 * Playwright ignores exact for a pattern, so /Repair the page/ also finds a button that says more
 * than that. Taking the first match avoids the error that a click on several would give.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).first().click();
/**
 * Without exact, a plain name matches any part of the label, in either case.
 */
const write = (page: Page, name: string | RegExp, text: string) =>
  page.getByRole('textbox', { name }).first().fill(text);

test('from Ben’s report Ada comes to his account: suspended, he is out at once; reinstated, he is back', async () => {
  const ada = await service.open('ada', '/sys-admin/tickets');
  // The list stands before Ben reports anything, so the ticket has to arrive in an open window.
  await ada.getByRole('list', { name: 'Tickets' }).waitFor();
  const ben = await service.open('ben', '/app/');
  await ben.getByRole('button', { name: 'Create new' }).waitFor();
  const bug = { description: 'My table jumps around', accessConsent: true, url: 'http://x/app/ben' };
  expect((await service.ask(ben, '/support/bugs', bug)).status).toBe(200);
  // It comes by itself.
  await ada.getByRole('button', { name: /My table jumps around/ }).click({ timeout: 30_000 });
  await ada.getByRole('link', { name: 'ben@lumivex.test' }).click();
  await write(ada, 'Why this account is suspended', 'Plays tricks');
  await ada.keyboard.press('Enter');
  await press(ada, 'Suspend');
  // Ben's window isn't reloaded: the suspension has to reach it as it stands. The 401 then shows
  // that the service refuses him too, not just the screen.
  await ben.getByText('Sign in again').waitFor();
  expect((await service.ask(ben, '/workspaces')).status).toBe(401);
  await press(ada, 'Reinstate');
  await ada.getByText('In service').waitFor();
  // A new window is opened for Ben here; the one that was put out isn't used again.
  await (await service.open('ben', '/app/')).getByRole('button', { name: 'Create new' }).waitFor();
});

test('a reported page is mended while Chiara has it open, and on the web', async () => {
  const path = 'chiara/For everybody/The price list/index.html';
  // The parts are encoded one by one so that the slashes between them remain: "For everybody"
  // becomes "For%20everybody".
  const chiara = await service.open('chiara', `/app/${path.split('/').map(encodeURIComponent).join('/')}`);
  const sees = (words: string) =>
    expect
      .poll(async () => {
        // The text can be in any of the page's frames. One that is replaced while it is being read
        // throws; it counts as empty, and the next poll reads again.
        const texts = await Promise.all(chiara.frames().map((frame) => frame.content().catch(() => '')));
        return texts.some((text) => text.includes(words));
      })
      .toBe(true);
  // Chiara's copy has to be open before Emil begins, since the repair is expected to reach a live
  // copy as well.
  await sees('First grey hair');
  const emil = await service.open('emil', '/sys-admin');
  await press(emil, /Reported page/);
  await press(emil, /Repair the page/);
  await write(emil, 'Find', 'First grey hair');
  await write(emil, 'Replace with', 'The first grey hair');
  await press(emil, 'Preview');
  await emil.getByText('live copy will be patched').waitFor();
  await write(emil, 'Reason', 'As reported');
  await press(emil, 'Apply');
  await emil.getByText('Repaired — v1 + live copy patched').waitFor();
  // The new words can't be mistaken for the old: "First" has become "first", and the comparison
  // minds the case. Nothing reloads Chiara's page in between.
  await sees('The first grey hair');
});
