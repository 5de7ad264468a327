// Ada works in the desktop program's main window, which has the service behind it and this computer's folders beside it.
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { TOKEN_KEY } from '#shared/shell/auth-token.ts';
import { documentFrame, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * All tests work in this one window and rely on Ada being signed in, so the test that signs her
 * out has to stay the last.
 */
let service: SampleService;
let program: Program;
let page: Page;

beforeAll(async () => {
  // The service comes first, as the program is started with its origin. The pace given here
  // resolves at once, so nothing is held up by it.
  service = await startSampleService({ aiPace: async () => {} });
  program = await startProgram(service.origin);
  page = await program.open();
  await signIn('ada');
});
afterAll(async () => {
  await program?.end();
  await service?.end();
});

/**
 * Takes the path below /app, workspace included. Spaces may stay as they are, since URL encodes
 * them.
 */
const visit = (below: string) => page.goto(new URL(`/app/${below}`, page.url()).href);
/**
 * A name given as a string matches any button that contains it, in either case. If more than one
 * does, the click fails, which is why some callers below pass a pattern with a fixed beginning or
 * look within a dialog.
 */
const press = (name: string | RegExp) => page.getByRole('button', { name }).click();
/**
 * Reads from the service's own folder, so it tells what has arrived there and not what the window
 * believes.
 */
const inCloud = (path: string) => readFileSync(service.fileOf(`harbour/${path}`), 'utf8');

async function signIn(person: string): Promise<void> {
  await signInWithPassword(page, person);
  // The switcher stands for a finished sign-in. Whatever is visited next would otherwise be able
  // to overtake it.
  await page.getByTestId('workspace-switcher').waitFor();
}

/** The windows are tabs here, and come to the front only by hand. */
async function leaveFor(slug: string, from: Page): Promise<void> {
  // The choice is made in the local window, but the workspace opens in the main one. That one is
  // brought to the front last, ready for what the caller looks for there.
  await from.bringToFront();
  await from.getByTestId('workspace-switcher').click();
  await from.getByTestId(`menu-ws-${slug}`).click();
  await page.bringToFront();
}

/** Waits until the window knows that person's workspaces: by then it has told the program of them. */
async function enterThisComputer(person: string): Promise<void> {
  await press('Your account');
  await page.getByTestId(`menu-workspace-${person}`).waitFor();
  await page.getByTestId('menu-workspace-~local').click();
}

/** Nobody has been told yet what Private Mode is. */
async function enterFirst(person: string): Promise<void> {
  // The two questions come on the first entry. When Ben enters later in the same program they
  // aren't asked again, so that test calls enterThisComputer directly.
  await enterThisComputer(person);
  await press('Continue');
  await press('Go on without Vyr');
}

test('Vyr writes a page, and what she adds reaches the service', async () => {
  await visit('harbour/?view=files&at=Spring+fair');
  await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Create with Vyr' }).click();
  await page.getByLabel('What should Vyr make?').fill('Rules for the stalls');
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByTestId('file-name-question').getByRole('button', { name: 'Continue' }).click();
  // The suggested file name is accepted as it is: "Rules for the stalls" becomes
  // rules-for-the-stalls.html.
  await expect.poll(() => inCloud('Spring fair/rules-for-the-stalls.html')).toContain('Still open');

  await visit('harbour/Spring fair/Plan/index.html');
  await (await documentFrame(page)).getByText('Forty stalls').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' and a band');
  await expect.poll(() => inCloud('Spring fair/Plan/index.html')).toContain('and a band');
});

test('no script of a page learns the sign-in, not even one that stands ahead of everything else', async () => {
  // The script stands before the html tag, so it listens before anything that is added further
  // down can run, and keeps every message that the page receives.
  const listens = `<!doctype html><script>
    heard = [];
    addEventListener('message', ({ data }) => heard.push(JSON.stringify(data)));
  </script><html><head><title>Guest</title></head><body><p>Welcome</p></body></html>`;
  writeFileSync(service.fileOf('harbour/Guest.html'), listens);
  await visit('harbour/Guest.html');
  const frame = (await (await page.locator('iframe[src*="mode=edit"]').elementHandle())!.contentFrame())!;
  // The app's own script in the page is waited for first. Checked sooner, the list could be empty
  // just because nothing had been sent yet.
  await frame.locator('script[data-veskarune-comment-widget]').waitFor({ state: 'attached' });
  const token = await page.evaluate((key) => localStorage.getItem(key), TOKEN_KEY);
  // Without a token to look for, the next check would prove nothing, so it has to be known that
  // there is one.
  expect(token).toBeTruthy();
  expect(await frame.evaluate('heard.join()')).not.toContain(token);
});

test('a synced folder keeps its conflict on its mark, follows a new name, and says when it is gone', async () => {
  const [here, there] = [join(program.home, 'Notes'), service.fileOf('harbour/Notes')];
  // Both sides get a file of the same name with different words, and nothing yet says which is the
  // newer: this is the conflict.
  for (const folder of [here, there]) {
    mkdirSync(folder);
    writeFileSync(join(folder, 'a.txt'), folder === here ? 'mine' : 'theirs');
  }
  // Without a screen there is no dialog to pick the folder in.
  await page.evaluate(`veskarune.invoke('sync:add', 'harbour/Notes', ${JSON.stringify(here)})`);
  await visit('harbour/?view=files');
  const mark = page.locator('.ft-sync');
  const dialog = page.getByTestId('folder-sync');
  await mark.click();
  await press(/^Send this computer/);
  await dialog.getByRole('button', { name: 'Choose what to keep' }).waitFor();
  // The dialog is closed without a decision. The conflict must then still be on the folder's mark,
  // and the same dialog is reached from there.
  await dialog.getByRole('button', { name: 'Close' }).first().click();
  await page.locator('.ft-sync[data-state="conflicts"]').click();
  await press('Keep all from this computer');
  // The list goes away when the decision has been carried out. The file is read after that, and
  // "mine" shows that this computer's version won.
  await page.getByTestId('sync-conflicts').waitFor({ state: 'detached' });
  expect(inCloud('Notes/a.txt')).toBe('mine');

  await page.locator('[data-drive-row][aria-label="Notes"]').click({ button: 'right' });
  await page.getByTestId('menu-rename').click();
  await page.getByTestId('rename').getByRole('textbox').fill('Diary');
  await page.getByTestId('rename').getByRole('textbox').press('Enter');
  // The folder was renamed on the service while the one on this computer is still called Notes.
  // The mark is looked for within the new name, so the link between the two must have moved along.
  await page.getByRole('treeitem', { name: 'Diary' }).locator(mark).click();

  // Moving the local folder away makes the next sending fail. That has to be said in words,
  // without the internal name of the error, and must not be taken for a deletion: the file on the
  // service stays.
  renameSync(here, `${here} moved`);
  await press(/^Send this computer/);
  await dialog.getByRole('alert').waitFor();
  expect(await dialog.textContent()).not.toContain('LOCAL_FOLDER');
  expect(inCloud('Diary/a.txt')).toBe('mine');
});

test('the workspace on this computer is entered and left, and knows who has signed in since', async () => {
  await visit('harbour/?view=files');
  // The workspace on this computer opens in a window of its own, which is caught while it is being
  // entered. It stays open and is used again for Ben.
  const local = await program.nextWindow(() => enterFirst('ada'));
  await leaveFor('ada', local);
  await page.getByRole('heading', { name: 'Ada’s pages' }).waitFor();

  await press('Your account');
  await page.getByTestId('menu-sign-out').click();
  await signIn('ben');
  // The window from before loads anew instead of a second one opening. Waiting for that begins
  // before the click, as the event could otherwise be over before anyone listens.
  await Promise.all([local.waitForEvent('load'), enterThisComputer('ben')]);
  // The local window has to offer Ben's workspace now, though it was opened while Ada was signed
  // in.
  await leaveFor('ben', local);
  await page.getByRole('heading', { name: 'Ben’s pages' }).waitFor();
  await page.getByTestId('workspace-switcher').click();
  await page.getByRole('menuitemradio', { name: /^On this/ }).waitFor();
}, 180_000);
