// Ada asks Ben for a lease again and again. He passes over two files and sends the third: his computer learns it, and shows that
// one first. When he says that it was wrong, it stops.
import { randomBytes } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { TeammateAgentBridge } from '../shared/shell/teammate-agent.ts';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * Plays two people against one sample service: Ben in the desktop program, whose home folder holds
 * the files, and Ada in a page that the service opens for her. Setup signs Ben in, shares his
 * folder and waits for its index before Ada's page opens. Both tests work on these same two pages
 * and in this order: the second counts on Ben having sent the lease in the first.
 */
let service: SampleService;
let program: Program;
let ada: Page;
let ben: Page;

beforeAll(async () => {
  service = await startSampleService();
  program = await startProgram(service.origin, { LX_KEYS_SECRET: randomBytes(32).toString('base64') });
  const papers = join(program.home, 'Documents');
  mkdirSync(papers, { recursive: true });
  // The request that Ada types has none of the words "one", "two" and "three" in it, so its
  // wording prefers none of these files.
  for (const name of ['one', 'two', 'three'])
    writeFileSync(join(papers, `Lease ${name}.txt`), `Lease agreement for Harbour Street, part ${name}`);
  ben = await program.open();
  await signInWithPassword(ben, 'ben');
  await ben.getByTestId('workspace-switcher').waitFor();
  await ben.evaluate(async (path) => {
    const { lxTeammateAgent: agent } = window as unknown as { lxTeammateAgent: TeammateAgentBridge };
    await agent.shareSuggestedFolder(path);
    // Asks every 100 ms until the three files are counted and the indexing is over. The loop has
    // no limit of its own: the hook's 120 seconds end it.
    for (;;) {
      const [folder] = await agent.folders();
      if (folder && folder.total === 3 && !folder.indexing) return;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  }, papers);
  ada = await service.open('ada', '/teammate?t=person:ben');
}, 120_000);
afterAll(async () => {
  // If setup fails halfway, these may still be unset, and the question marks keep a second error
  // from hiding the first.
  await program?.end();
  await service?.end();
});

const card = () => ben.getByTestId('teammate-review-card');

/** The name on the first card of Ben's. */
async function ask(): Promise<string> {
  await ada.getByTestId('teammate-need').fill('the lease for Harbour Street');
  await ada.keyboard.press('Enter');
  // What has just come can't be answered yet.
  await ben.locator('[data-testid="teammate-send"]:not([aria-disabled])').waitFor();
  // Fails if there is more than one heading, so the earlier card must be gone before somebody asks
  // again.
  return card().getByRole('heading').innerText();
}

test('the third file comes first after it was sent, until that is said to be wrong', async () => {
  await ada.getByTestId('teammate-need').waitFor();
  await ben.getByText('Files', { exact: true }).first().click();
  await ben.getByTestId('place-teammate').click();
  await ben.getByText('Ada Lindqvist').first().click();

  const first = await ask();
  // Waits for the old heading to go, or the next read could give the same name once more.
  const passOver = async (name: string): Promise<void> => {
    await ben.getByTestId('teammate-review-no').click();
    await card().getByRole('heading', { name, exact: true }).waitFor({ state: 'detached' });
  };
  await passOver(first);
  await passOver(await card().getByRole('heading').innerText());
  const third = await card().getByRole('heading').innerText();
  await ben.getByTestId('teammate-send').click();
  await card().waitFor({ state: 'detached' });

  // Card by card, or in the list.
  for (const isListed of [false, true]) {
    // Sends the third file twice more. With the sending above that makes three, which the list of
    // what was learned must show below: nth(2) counts from zero.
    expect(await ask()).toBe(third);
    if (isListed) await ben.getByTestId('teammate-review-all').click();
    await ben.getByTestId('teammate-send').click();
    await card().waitFor({ state: 'detached' });
  }

  await ben.getByTestId('teammate-settings-open').click();
  await ben.getByTestId('settings-tab-account').click();
  await ben.getByTestId('learned').click();
  await ben.getByTestId('learn-choices').getByText(third).nth(2).waitFor();
  // Takes back two of the three, so the count goes from 3 to 2 to 1. Waiting for the count keeps
  // the second press off a row that is just leaving.
  for (const left of [2, 1]) {
    await ben.getByTestId('learn-wrong').first().click();
    await expect.poll(() => ben.getByTestId('learn-wrong').count()).toBe(left);
  }
  await ben.getByTestId('learn-paused').getByText('Ada Lindqvist').waitFor();
  await ben.getByRole('button', { name: 'Close' }).click();
  await ben.getByTestId('learn-paused-here').waitFor();
  // One sending is still in the list, yet the order is again that of the very first request.
  expect(await ask()).toBe(first);
  await ben.getByTestId('learn-paused-here').getByRole('button').click();
  await ben.getByTestId('learn-paused-here').waitFor({ state: 'detached' });
});

test('whoever has sent the like of it is proposed, and gets the words by one press', async () => {
  // Starts in Chiara's thread, so that the proposal has to lead to another one and carry the typed
  // words along.
  await ada.getByText('Chiara Rossi').first().click();
  await ada.getByTestId('teammate-need').fill('the old lease for Harbour Street');
  await ada.getByTestId('likely-holder').getByText('Ask Ben').waitFor();
  await ada.getByTestId('likely-holder').click();
  await ada.locator('[data-testid="teammate-thread"][data-thread="person:ben"]').waitFor();
  await expect
    .poll(() => ada.getByTestId('teammate-need').inputValue())
    .toBe('the old lease for Harbour Street');
});
