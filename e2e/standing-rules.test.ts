// Ben says once that Ada can have invoices from his documents. She gets the next one while he does nothing; the contract beside it
// waits for him.
import { randomBytes } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * Ada is in a browser window of the service, Ben in the program on his computer. The tests run in
 * order and share all of this: the second begins with the ask that the first leaves open.
 */
let service: SampleService;
let program: Program;
let ada: Page;
let ben: Page;

beforeAll(async () => {
  service = await startSampleService();
  // The secret is made anew for each run, 32 random bytes written as base64.
  program = await startProgram(service.origin, { LX_KEYS_SECRET: randomBytes(32).toString('base64') });
  // Both files are there before Ben's window is opened. One is an invoice and one a contract, so
  // that a rule about invoices has something to leave out.
  const documents = join(program.home, 'Documents');
  mkdirSync(documents, { recursive: true });
  writeFileSync(join(documents, 'Invoice May 2026.txt'), 'Invoice\nfor the harbour mural, May 2026');
  writeFileSync(
    join(documents, 'Contract Harbour 2026.txt'),
    'Contract\nbetween the studio and the port, 2026',
  );
  // Ada's window is turned to Ben from the start; whatever is typed into its field is asked of
  // him.
  ada = await service.open('ada', '/teammate?t=person:ben');
  await ada.getByTestId('teammate-need').waitFor();
  ben = await program.open();
  await signInWithPassword(ben, 'ben');
  await ben.getByText('Files', { exact: true }).first().click();
  await ben.getByTestId('place-teammate').click();
}, 120_000);
// The program goes first, while the service that it was started with is still there.
afterAll(async () => {
  await program?.end();
  await service?.end();
});

/**
 * Returns as soon as the words are sent, not when they are answered. Callers wait for what follows
 * from them, in Ada's window or in Ben's.
 */
async function ask(words: string): Promise<void> {
  await ada.getByTestId('teammate-need').fill(words);
  await ada.keyboard.press('Enter');
}

test('a rule that was said and confirmed answers by itself, and only what it names', async () => {
  await ben.getByTestId('teammate-tab-shared').click();
  await ben.getByTestId('folders-share').click();
  await ben.getByRole('button', { name: /^Share with/ }).click();
  await ben.getByText('Everyone at Harbour Studio can ask').waitFor();
  await ben.keyboard.press('Escape');
  // What isn't read yet may be private, and would wait for him.
  await ben.getByTestId('teammate-tab-shared').click();
  // The two are the invoice and the contract from the start. Asking before both are counted could
  // make the invoice wait for Ben for a reason other than the missing rule.
  await ben.getByText('2 files can be found in your shared folders.').waitFor();
  await ben.keyboard.press('Escape');

  await ben.locator('.tt-rail-row', { hasText: 'My computers' }).click();
  await ben.getByTestId('mine-input').fill('Ada can always have invoices from Documents without asking');
  await ben.keyboard.press('Enter');
  const card = ben.getByTestId('rule-card');
  // Ben's sentence alone sets nothing up: the card says back how it was understood, and he has to
  // agree. The Stop button that follows shows that the rule now holds.
  await card.getByText('Ada can get invoices from Documents without asking').waitFor();
  await card.getByRole('button', { name: 'Yes, from now on' }).click();
  await card.getByRole('button', { name: /^Stop/ }).waitFor();

  // It ends with the sharing of its folder, and holds again once that is taken back.
  await ben.keyboard.press('Escape');
  await ben.getByTestId('teammate-tab-shared').click();
  await ben.getByTestId('folders-share').click();
  await ben.getByTestId('team-share-close').click();
  await ben.getByRole('button', { name: 'Undo' }).click();
  // The button to close the sharing is back once the folder is shared again. Ada's ask has to come
  // after that, or it could meet a rule that is at rest.
  await ben.getByTestId('team-share-close').waitFor();
  await ben.keyboard.press('Escape');

  await ask('the invoice for May 2026');
  // Ben presses nothing between the ask and the arrival, so the rule alone has let the invoice go.
  await ada.getByTestId('teammate-arrival').getByText('Invoice May 2026.txt').waitFor();
  await ask('the contract Harbour 2026');
  await ben.keyboard.press('Escape');
  await ben.locator('.tt-rail-row', { hasText: 'Ada' }).click();
  // The contract has to show up with Ben before Ada's arrivals are counted. Counted earlier, a
  // single one might only mean that the second ask hadn't been dealt with yet.
  await ben
    .getByTestId('teammate-dock')
    .getByText(/Contract/)
    .first()
    .waitFor();
  expect(await ada.getByTestId('teammate-arrival').count()).toBe(1);
  await ben.getByTestId('teammate-dock').getByRole('button', { name: 'Don’t send' }).click();

  // Under the file that went, the rule is named; from there, it is stopped.
  await ben
    .getByTestId('auto-sent')
    .getByRole('button', { name: /^Ada can get invoices/ })
    .click();
  const row = ben.getByTestId('grant-row');
  await row.getByRole('button', { name: /^Stop/ }).click();
  // The next ask waits for this notice; sent sooner, it could still be answered by the rule.
  await row.getByText('Stopped. You’re asked again.').waitFor();
  await ben.keyboard.press('Escape');
  await ask('the invoice of May');
  // The same invoice now waits with Ben, and Ada still has the one arrival from before. This ask
  // is left unanswered on purpose: the next test starts from it.
  await ben.getByTestId('teammate-dock').getByText('Invoice May 2026.txt').waitFor();
  expect(await ada.getByTestId('teammate-arrival').count()).toBe(1);
}, 120_000);

test('what lies in a folder that Ben closes is offered for Ada’s ask no longer, until he opens it again', async () => {
  const found = ben.getByTestId('teammate-dock').getByText('Invoice May 2026.txt');
  // Waiting for it to be hidden would also succeed if it had never been there, so it is seen
  // first. The locator looks anew at each use and serves for all three waits.
  await found.waitFor();
  await ben.getByTestId('teammate-tab-shared').click();
  await ben.getByRole('button', { name: 'Change who can ask for Documents' }).click();
  await ben.getByRole('button', { name: 'Stop sharing' }).click();
  await found.waitFor({ state: 'hidden' });
  await ben.getByTestId('folders-share').click();
  await ben.getByRole('button', { name: /^Share with/ }).click();
  // Ada hasn't asked again: her earlier ask finds the file once the folder is open to her.
  await found.waitFor();
});
