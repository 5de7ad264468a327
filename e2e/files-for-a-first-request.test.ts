// A visitor of the public home gives files along with what they ask for there: Vyr reads them, whoever takes the request up.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
/**
 * Held in a variable that tests may replace: aiPace reads it at each call, so a new promise takes
 * effect without starting the service again.
 */
let mayEnd = Promise.withResolvers<void>();
/**
 * Grows through the whole file, so the newest mail is the last entry.
 */
const mails: string[] = [];

beforeAll(async () => {
  // Calls other than the chat's go on at once, and so does the chat while sent is below 0.9. From
  // there on it waits for mayEnd: at 0.5 it passes, at 0.95 it is held.
  service = await startSampleService({
    sendMail: (_address, text) => mails.push(text),
    // The chat ends an answer when the scenario lets it. Pages are written at once.
    aiPace: async (sent, { callId }) => callId !== 'chat.assistant' || sent < 0.9 || mayEnd.promise,
  });
});
afterAll(() => service?.end());

/**
 * These words stand in the text file and not in any request, so finding them in an answer or a
 * page shows that the file was read.
 */
const WORDS = 'Nine tents behind the mill';
const plan = { name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.from(WORDS) };
const picture = {
  name: 'quay.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
};

async function askWithFiles(page: Page, words: string): Promise<void> {
  // Waiting for the file chooser starts before the click that opens it.
  const chooser = page.waitForEvent('filechooser');
  await page.getByTestId('materials-open').click();
  await (await chooser).setFiles([plan, picture]);
  // Sending waits for the chip of the picture, the last of the two files, so that the request does
  // not leave before them.
  await page.getByTestId('material-chip').getByText('quay.png').waitFor();
  await page.getByTestId('feed-prompt').fill(words);
  await page.getByTestId('feed-send').click();
}

test('the chat answers somebody who is signed in, in their own workspace and from their files', async () => {
  mayEnd.resolve();
  const page = await service.open('ada', '/');
  await page.getByTestId('materials-open').waitFor();
  // The chat may be on screen before it is known whether it answers this person.
  const isOnScreen = page.waitForRequest(/\/chat\/threads/);
  // Holds back the answer to who may chat until the chat has asked for its threads, which forces
  // the rare order of events. The route is set after the home page has loaded, so it catches
  // requests from then on.
  await page.route('**/platform-flags/public', (route) => isOnScreen.then(() => route.continue()));
  await askWithFiles(page, 'What do these say?');
  await page.waitForURL(/\/app\/ada\/.*view=chat/);
  await page.getByTestId('chat-answer').getByText(WORDS).waitFor();
});

test('what the chat makes of them is new, also when the window was loaded again before it was begun', async () => {
  // A fresh promise, as the one before is already resolved. It keeps the chat's answer unfinished
  // across the reload.
  mayEnd = Promise.withResolvers();
  const page = await service.open('ada', '/');
  const essay = service.fileOf('ada/Reading list/index.html');
  // The essay is there already and is compared at the end: the chat must make a new page and leave
  // this one as it was.
  const before = readFileSync(essay, 'utf8');
  await askWithFiles(page, 'Make a presentation about our fair');
  await page.getByTestId('chat-answer').getByText('is being made').waitFor();
  await page.reload();
  // Released after the reload, so the old window cannot have seen the end of the answer. The
  // building then waits for the button.
  mayEnd.resolve();
  await page.getByRole('button', { name: 'Build “Fair” now' }).click();
  const made = service.fileOf('ada/A presentation about our fair/index.html');
  // Gives false until the file exists, which fails the check and lets the poll try again, where
  // reading at once would throw.
  await expect.poll(() => existsSync(made) && readFileSync(made, 'utf8')).toContain(WORDS);
  expect(readFileSync(essay, 'utf8')).toBe(before);
});

test('what was begun before the window was loaded again is made once', async () => {
  // Resolving twice does no harm, and it lets this test run without the one before.
  mayEnd.resolve();
  const page = await service.open('ada', '/');
  const begun = page.waitForResponse(/\/ai\/stream$/);
  await askWithFiles(page, 'Make a presentation about our quay');
  // A response counts from its headers, so the stream may still be running when the reload cuts
  // the window off from it.
  await begun;
  await page.reload();
  await page.getByTestId('chat-card').getByText('In Files').waitFor();
  // Looks for names that begin alike, so a second making under a longer name would show up as a
  // second entry.
  const made = readdirSync(service.fileOf('ada')).filter((name) =>
    name.startsWith('A presentation about our quay'),
  );
  expect(made).toEqual(['A presentation about our quay']);
});

test('a page is built from them for a guest, and the next one when they have made an account', async () => {
  // The icon is fetched as Ada without running the app, so this browser does not learn that
  // somebody has an account. With the cookies gone, the visitor is a guest.
  const page = await service.open('ada', '/favicon.svg');
  await page.context().clearCookies();
  await page.goto(service.appOrigin);
  await askWithFiles(page, 'A poster for our fair');
  await page.waitForURL(/\/app\/guest\w+\/A%20poster%20for%20our%20fair\//);
  // Takes what stands between /app/ and a question mark, still encoded; decoding turns %20 back
  // into spaces for the file path.
  const [, path = ''] = /\/app\/([^?]+)/.exec(page.url()) ?? [];
  const file = service.fileOf(decodeURIComponent(path));
  await expect.poll(() => readFileSync(file, 'utf8')).toContain(WORDS);

  await page.goto(service.appOrigin);
  await askWithFiles(page, 'A plan for the garden');
  await page.getByLabel('Email address').fill('mia.berg@example.test');
  const goOn = page.getByRole('button', { name: 'Continue', exact: true });
  await goOn.click();
  const code = page.getByRole('textbox', { name: 'Code' });
  await code.waitFor();
  // Read after the field for the code has appeared, since the list may still end with a mail from
  // before. The code is its first run of six digits.
  await code.fill(/\d{6}/.exec(mails.at(-1)!)![0]);
  await goOn.click();
  await page.getByLabel('Your name').fill('Maja Berg');
  await goOn.click();
  // Lies beside the guest's first page: up from its folder and into the new one. So the workspace
  // keeps its folder when the guest gets an account.
  const next = join(dirname(file), '../A plan for the garden/index.html');
  await expect.poll(() => existsSync(next) && readFileSync(next, 'utf8')).toContain(WORDS);
});

test('the next one is built from them also when the guest logs in to an account that they have', async () => {
  const page = await service.open('ada', '/favicon.svg');
  await page.context().clearCookies();
  await page.goto(service.appOrigin);
  await askWithFiles(page, 'A poster for our quay');
  await page.waitForURL(/\/app\/guest\w+\/A%20poster%20for%20our%20quay\//);

  await page.goto(service.appOrigin);
  await askWithFiles(page, 'A plan for the harbour');
  // This address has an account, so no name is asked for, and the page is made in Ada's workspace
  // instead of the guest's.
  await page.getByLabel('Email address').fill('ada@lumivex.test');
  const goOn = page.getByRole('button', { name: 'Continue', exact: true });
  await goOn.click();
  const code = page.getByRole('textbox', { name: 'Code' });
  await code.waitFor();
  await code.fill(/\d{6}/.exec(mails.at(-1)!)![0]);
  await goOn.click();
  await page.waitForURL(/\/app\/ada\/A%20plan%20for%20the%20harbour\//);
  const made = service.fileOf('ada/A plan for the harbour/index.html');
  await expect.poll(() => existsSync(made) && readFileSync(made, 'utf8')).toContain(WORDS);
});

test('whoever has to sign in first is offered no files', async () => {
  const page = await service.open('ada', '/app/');
  // From now on this browser knows that somebody has an account.
  await page.waitForFunction(() => localStorage.getItem('lx_known_account'));
  await page.goto(service.appOrigin);
  // Seen here while Ada is signed in, so that its absence later means something.
  await page.getByTestId('materials-open').waitFor();
  // Clearing cookies signs her out but leaves localStorage, where the mark of a known account
  // stays.
  await page.context().clearCookies();
  // The button comes once the service has said who may be a guest.
  await page.reload({ waitUntil: 'networkidle' });
  await page.getByTestId('feed-top-card').waitFor();
  // Counting does not wait, so the quiet network and the top card have to come first; otherwise
  // zero could simply mean too early.
  expect(await page.getByTestId('materials-open').count()).toBe(0);
});
