// Vyr at work for Ada, with the development service's sample replies. Each reply waits half way until the scenario lets
// it go on, so that what she does meanwhile happens while Vyr is writing.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const FAIR = 'harbour/Spring fair';
const PLAN = `${FAIR}/Plan/index.html`;
const AGREEMENT = 'ada/Papers/Stall agreement/index.html';

let service: SampleService;
let page: Page;
/**
 * This is the gate for the replies: while the promise is open they stand still, and once it is
 * resolved they run to their end.
 */
let halfWay = Promise.withResolvers<void>();

beforeAll(async () => {
  // The pace is asked with how much has been sent. At 0.5 the comparison gives false and nothing
  // is waited for; at 0.7 the reply waits for the gate. The variable is read at that moment, so
  // the gate of the current scenario counts.
  service = await startSampleService({ aiPace: async (sent) => sent > 0.6 && halfWay.promise });
});
afterEach(async () => {
  // The gate is opened before the window closes, because a scenario may end with a reply still
  // held. The next one sets up a new gate, and the old reply would then wait for good.
  goOn();
  await page.context().close();
});
afterAll(() => service?.end());

/**
 * Resolving twice does no harm, and an opened gate stays open: replies asked for later in the same
 * scenario are not held either.
 */
const goOn = () => halfWay.resolve();
const stored = (path: string) => readFileSync(service.fileOf(path), 'utf8');
const status = () => page.getByTestId('ai-status');
const watched = () => page.getByTestId('page-being-written').frameLocator('iframe');

async function open(address: string): Promise<void> {
  // The new gate has to be in place before the page can ask for anything. The service and its
  // files stay the same from scenario to scenario, so changes to a page remain.
  halfWay = Promise.withResolvers();
  page = await service.open('ada', `/app/${address}`);
}

async function askAt(frame: Frame, element: string, request: string, where = {}): Promise<void> {
  await frame
    .locator(element)
    .first()
    .click({ ...where, button: 'right' });
  await page.getByTestId('popup-prompt').fill(request);
  await page.getByTestId('popup-prompt').press('Enter');
  // The menu must be gone before the scenario goes on, or it could cover what is clicked next.
  await page.getByTestId('element-menu').waitFor({ state: 'detached' });
}

async function createInFair(request: string): Promise<void> {
  await open(`harbour/?view=files&at=Spring fair`);
  await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Create with Vyr' }).click();
  await page.getByLabel('What should Vyr make?').fill(request);
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  // The proposed file name is taken as it is; a scenario below finds the page under a name made
  // from the request.
  await page.getByTestId('file-name-question').getByRole('button', { name: 'Continue' }).click();
  // On return the build is still under way: its first heading can be seen and the rest is held at
  // the gate.
  await page.getByTestId('gen-stream').frameLocator('iframe').getByText('What we want').waitFor();
}

test('an element changes while she writes beside it, and a second request for it waits its turn', async () => {
  await open(PLAN);
  const frame = await documentFrame(page);
  await askAt(frame, 'p', 'Say more');
  // The lock shows that the first request is at work. Only then does the second one for the same
  // element meet it and raise the question of waiting.
  await frame.locator('[data-lxp-ai-lock]').waitFor();
  await askAt(frame, 'p', 'In capitals');
  await page.getByRole('button', { name: 'Start it afterwards' }).click();
  await status().getByText('Waiting in line: 1').waitFor();

  await frame.locator('li').first().click();
  await page.keyboard.press('End');
  await page.keyboard.type(' and sails');
  goOn();
  await frame.getByText('THE DETAILS TOGETHER NEXT WEEK.', { exact: false }).waitFor();
  // The waiting request works on the outcome of the first: the capitals run on from the paragraph
  // into the sentence that was added.
  await expect.poll(() => stored(PLAN)).toContain('LOOKS AFTER IT. WE WILL GO THROUGH');
  // There is no click before these words. The caret has to have stayed in the list item while the
  // paragraph beside it was replaced twice.
  await page.keyboard.type(' and ropes');
  await expect.poll(() => stored(PLAN)).toContain('boat builders and sails and ropes');
});

test('of selected words, only those change', async () => {
  await open(PLAN);
  // Nothing is watched half way here, so the gate is opened at the start.
  goOn();
  const frame = await documentFrame(page);
  // The right click uses the same point as the double click, so that it falls inside the selection
  // and does not undo it.
  const onFirstWord = { position: { x: 12, y: 10 } };
  await frame.locator('h2').first().dblclick(onFirstWord);
  // A double click may also select the space behind the word, hence the trimming.
  await expect.poll(() => frame.evaluate(() => String(getSelection()).trim())).toBe('What');
  await askAt(frame, 'h2', 'In capitals', onFirstWord);
  await expect.poll(() => stored(PLAN)).toContain('WHAT visitors find');
});

test('a change of the whole page is watched, and goes together with what Ben writes meanwhile', async () => {
  await open(PLAN);
  await documentFrame(page);
  await page.getByTestId('page-change-bar').getByRole('textbox').fill('Add a summary');
  await page.getByTestId('page-change-bar').getByRole('textbox').press('Enter');
  await watched().getByText('In short:').waitFor();

  // Ben has a browser context of his own, so closing it further down leaves Ada's page alone.
  const ben = await service.open('ben', `/app/${PLAN}`);
  await (await documentFrame(ben)).getByText('Do we rent the stage').click();
  await ben.keyboard.press('End');
  await ben.keyboard.type(' Yes.');
  // His answer has to be in the file before the gate opens. That way the change is certain to meet
  // a page that is different from the one it started with.
  await expect.poll(() => stored(PLAN)).toContain('Yes.');
  await ben.context().close();

  goOn();
  await page.getByTestId('page-being-written').waitFor({ state: 'detached' });
  await expect.poll(() => stored(PLAN)).toMatch(/In short:[\s\S]*Yes\./);
});

test('after a change of the whole page she writes on where she was, and is offered no words meanwhile', async () => {
  await open(AGREEMENT);
  const frame = await documentFrame(page);
  await frame.getByText('Two copies are signed').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Ben');
  const offered = frame.locator('[data-veskarune-overlay="ac-ghost"]');
  // An offer must be seen first; otherwise its absence during the change would say nothing.
  await offered.getByText('to accept').waitFor();
  await page.getByTestId('page-change-bar').getByRole('textbox').fill('Add a summary');
  await offered.getByText('to accept').waitFor({ state: 'hidden' });
  await page.getByTestId('page-change-bar').getByRole('textbox').press('Enter');
  await watched().getByText('In short:').waitFor();
  // Asked once and without waiting, as the change is held at the gate and this is the moment that
  // matters.
  expect(await offered.count()).toBe(0);
  goOn();
  await page.getByTestId('page-being-written').waitFor({ state: 'detached' });
  await (await documentFrame(page)).getByText('In short:').waitFor();
  // Again nothing is clicked: the words have to follow " Ben", although the whole page has been
  // changed in between.
  await page.keyboard.type(' asks.');
  await expect.poll(() => stored(AGREEMENT)).toMatch(/In short:[\s\S]*Two copies are signed[^<]* Ben asks\./);
  // Behind her own words, undo takes back what Vyr has changed.
  await page.keyboard.press('Control+z');
  // The first undo is for " asks.", this second one for the summary. The polling gives the file
  // time to follow.
  await page.keyboard.press('Control+z');
  await expect.poll(() => stored(AGREEMENT)).not.toContain('In short:');
  // And behind that, what she wrote before.
  expect(stored(AGREEMENT)).toMatch(/Two copies are signed[^<]* Ben/);
  await page.keyboard.press('Control+z');
  await expect.poll(() => stored(AGREEMENT)).not.toMatch(/Two copies are signed[^<]* Ben/);
});

test('a build is stopped in an old folder and discarded: the old pages stay', async () => {
  // The names are noted before the build, so that the end can show that its file is gone and
  // nothing else has come or gone.
  const before = readdirSync(service.fileOf(FAIR));
  await createInFair('A letter to the neighbours');
  const dock = page.getByTestId('gen-stream-dock');
  await dock.getByRole('button', { name: 'Stop' }).click();
  await page.getByTestId('gen-stop-confirm').getByRole('button', { name: 'Stop' }).click();
  await dock.getByRole('button', { name: 'Continue writing' }).waitFor();
  // Stopping keeps what was written so far, with a mark that it was interrupted. The button to
  // continue has been waited for, so the file is read just once.
  expect(stored(`${FAIR}/a-letter-to-the-neighbours.html`)).toMatch(
    /What we want[\s\S]*generation-interrupted/,
  );

  await dock.getByRole('button', { name: 'Discard' }).click();
  await expect.poll(() => readdirSync(service.fileOf(FAIR))).toEqual(before);
  expect(existsSync(service.fileOf(PLAN))).toBe(true);
});

test('a build goes on through a reload, and its page opens for writing when it is done', async () => {
  await createInFair('A list of the stalls');
  // The reply is still held at the gate, so the reload falls in the middle of the build. The page
  // has to find the running build again by itself.
  await page.reload();
  await page.getByTestId('page-being-written').waitFor();
  goOn();
  await page.getByTestId('page-being-written').waitFor({ state: 'detached' });
  await page.frameLocator('iframe[src*="mode=edit"]').getByText('Two things depend on others').waitFor();
});

test('a script that fails is told of, and mended', async () => {
  const path = `${FAIR}/Counter.html`;
  // Nothing defines the function that is called, so the script throws as soon as the page runs it.
  const body = '<h1>Visitors</h1>\n<script>\ncountVisitors();\n</script>';
  writeFileSync(
    service.fileOf(path),
    `<!doctype html>\n<html>\n<head></head>\n<body>\n${body}\n</body>\n</html>\n`,
  );
  await open(path);
  goOn();
  await page.getByTestId('page-intel-chip').getByText('1 issue').click();
  await page.getByTestId('page-intel-sheet').getByRole('button', { name: 'Fix it with AI' }).click();
  // The mending puts the call into a try block; the line itself stays as it was.
  await expect.poll(() => stored(path)).toContain('try {\ncountVisitors();');
  await status().waitFor({ state: 'detached' });
  await expect.poll(() => page.getByTestId('page-intel-chip').getByText('issue').count()).toBe(0);
});
