// Two people write in one page of the service, each in their own browser, and one of them is cut off for a while. Both
// end with the same page, every paragraph once, the words of both in it.

import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, type BrowserContext, chromium, type Frame, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { oneLine } from '#shared/text/one-line.ts';
import { type Service, startService } from '../apps/service/service.ts';
import { DIST } from '../scripts/folders.ts';
import { TEST_BROWSER } from '../scripts/test-browser.ts';
import { documentFrame } from './program.ts';
import { SETTLED, settle } from './settled-person.ts';

/**
 * A context has cookies and a connection of its own. That is why two people can be signed in at
 * once, and why one can be offline while the other is not.
 */
interface Writer {
  context: BrowserContext;
  page: Page;
  frame: Frame;
}

const folder = mkdtempSync(join(tmpdir(), 'lx-service-'));
/**
 * This is the page on disk that both write in. The tests read it directly, to see what has been
 * saved and not just what is on a screen.
 */
const file = join(folder, 'workspaces/harbour/Spring fair/Plan/index.html');
let service: Service;
let browser: Browser;
/**
 * These two stay open from the first test to the last, so a test starts with the text that the
 * earlier ones left. The tests depend on their order.
 */
let ada: Writer;
let ben: Writer;

// The service must run before anybody signs in, since its address is part of theirs. The two then
// open the page side by side.
beforeAll(async () => {
  service = await startService({ port: 0, folder, built: DIST, desktopPort: 0 });
  browser = await chromium.launch(TEST_BROWSER);
  [ada, ben] = await Promise.all([open('ada'), open('ben')]);
}, 60_000);
// If the start failed halfway, browser or service may be unset, hence the question marks. The
// folder goes last, when the service no longer uses it.
afterAll(async () => {
  await browser?.close();
  await service?.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Signs a person in and goes on to the page named in "next", within a new context, so the same
 * person can be opened again beside an earlier window.
 */
async function open(person: string, item = 'Plan'): Promise<Writer> {
  const context = await browser.newContext();
  // An init script runs before the scripts of a page, so it has to be added before the first
  // address is opened.
  await context.addInitScript(settle, SETTLED);
  const page = await context.newPage();
  await page.goto(`${service.appOrigin}/sign-in/${person}?next=/app/harbour/Spring%20fair/${item}/index.html`);
  const frame = await documentFrame(page);
  return { context, page, frame };
}

/**
 * Clicks into the first element that matches and types behind its line. A text that starts with a
 * line break presses Enter first, and so begins a new paragraph or list item after that element.
 */
async function writeAtEnd({ frame, page }: Writer, block: string, text: string): Promise<void> {
  await frame.locator(block).first().click();
  await page.keyboard.press('End');
  await page.keyboard.type(text, { delay: 10 });
}

/** Others' tests may run on this machine, too. */
const soon = <T>(read: () => T) => expect.poll(read);
/**
 * Gives the visible text blocks in document order, each brought to one line. Two people's lists
 * can then be compared directly: a lost, doubled or displaced paragraph makes them differ.
 */
const blocks = async ({ frame }: Writer): Promise<string[]> => {
  const texts = await frame
    .locator('h1, h2, p, li, td')
    .evaluateAll((all) => all.filter((el) => el.checkVisibility()).map((el) => el.textContent));
  return texts.map((text) => oneLine(text) ?? '');
};
/**
 * The row is known by its beginning, because the tests add words only at its end. Without such a
 * row the result is undefined.
 */
const firstRow = async (writer: Writer) =>
  (await blocks(writer)).find((text) => text.startsWith('Forty stalls'));
/**
 * Tags are taken out, so words are found even where markup divides them.
 */
const stored = (): string => readFileSync(file, 'utf8').replace(/<[^>]*>/g, '');

test('both see each other, and what the other writes as it is written', async () => {
  await writeAtEnd(ada, 'h1', ' in May');
  await soon(() => ben.frame.locator('h1').first().textContent()).toBe('Plan for the spring fair in May');
  // Ben's bar and the document itself both have to tell that Ada is there, the latter exactly
  // once.
  await soon(() => ben.page.getByTestId('presence').getAttribute('title')).toBe('Ada Lindqvist');
  await soon(() => ben.frame.getByText('Ada Lindqvist').count()).toBe(1);
});

test('they write at the same time, in the same list', async () => {
  // Ada lengthens the first item while Ben adds an item after the second, so one change is within
  // a line and the other alters the list around it.
  await Promise.all([writeAtEnd(ada, 'li', ' and sails'), writeAtEnd(ben, 'li:nth-child(2)', '\nA band')]);
  await soon(() => blocks(ada)).toContain('A band');
  await soon(async () => (await blocks(ben)).join()).toContain('boat builders and sails');
  // Each has seen the other's words by now, so the two pages can be compared without further
  // waiting.
  expect(await blocks(ada)).toEqual(await blocks(ben));
});

test('one is cut off; both go on, and nothing of either is lost or doubled', async () => {
  const before = await blocks(ada);
  // Only Ben's context loses its connection. Ada's goes on, and so does the service.
  await ben.context.setOffline(true);
  // Ben and Ada each put a paragraph right behind the same heading and words at the end of the
  // same list item. These are the places where two changes can collide.
  await writeAtEnd(ben, 'h1', '\nBen wrote this on the ferry');
  await writeAtEnd(ben, 'li', ', says Ben');
  await soon(() => firstRow(ben)).toContain(', says Ben');
  await writeAtEnd(ada, 'h1', '\nAda wrote this at her desk');
  await writeAtEnd(ada, 'li', ' (Ada asked)');
  // Ben's page must have noticed the loss before the connection returns, or the test would not
  // cover coming back from it.
  await soon(() => ben.page.getByTestId('save-state').getAttribute('data-tone')).toBe('warn');
  await ben.context.setOffline(false);

  const added = ['Ben wrote this on the ferry', 'Ada wrote this at her desk'];
  // Both paragraphs belong in the same spot, so either may come first. Their order is left open
  // here.
  await soon(() => blocks(ada)).toEqual(expect.arrayContaining(added));
  await soon(() => firstRow(ada)).toContain(', says Ben');
  await soon(() => blocks(ben)).toEqual(await blocks(ada));
  const after = await blocks(ben);
  // Two paragraphs came in, and the words in the list item only made a line longer. A doubled
  // paragraph would give three more lines instead of two.
  expect(after).toHaveLength(before.length + added.length);
  // The two lookaheads accept the additions in either order, as long as both stand in the one row.
  expect(await firstRow(ben)).toMatch(/(?=.*, says Ben)(?=.* \(Ada asked\))/);
  await soon(stored).toContain(added[0]);
  expect(stored()).toContain(added[1]);
  await soon(() => ben.page.getByTestId('save-state').getAttribute('data-tone')).toBe('calm');
});

// The old path leads to a different page when Ben returns. Going by the path alone would put his
// words into that one.
test('one is cut off, and the other renames the page and makes a new one of its name: the words go to the first', async () => {
  const ferry = 'harbour/Spring fair/Ferry';
  // The request is made inside Ada's page and so carries her sign-in. The function runs in the
  // browser and cannot see variables from here, so route and body are handed over as arguments.
  const post = (route: string, body: object) =>
    ada.page.evaluate(
      async ([route, body]) => {
        const headers = { 'Content-Type': 'application/json' };
        await fetch(`/api/v1${route}`, { method: 'POST', headers, body });
      },
      [route, JSON.stringify(body)] as const,
    );
  const at = (name: string) => readFileSync(join(folder, 'workspaces', ferry, name), 'utf8');
  // A copy of the page is used, which leaves the one that the other tests share under its name.
  await post('/files/copy-item', { sourcePath: 'harbour/Spring fair/Plan', destPath: ferry });
  const away = await open('ben', 'Ferry');
  // Its title fills a line by now, and End leads to the end of a line.
  await writeAtEnd(away, 'h2', ' by');
  // The first word has to be on disk before the cut, so that only " boat" is still on its way when
  // the page is renamed.
  await soon(() => at('index.html')).toContain(' by</h2>');
  await away.context.setOffline(true);
  await writeAtEnd(away, 'h2', ' boat');
  // The order matters: the rename frees the name index.html, and the next request takes it for
  // another page.
  await post('/items/rename', { path: `${ferry}/index.html`, newName: 'First.html' });
  await post('/files', { folderPath: ferry, fileName: 'index.html', content: '<h1>Another</h1>' });
  await away.context.setOffline(false);
  await soon(() => at('First.html')).toContain(' by boat</h2>');
  // The address in Ben's window follows the rename, and the words typed afterwards go to the
  // renamed page as well.
  await soon(() => decodeURIComponent(away.page.url())).toContain('First');
  await writeAtEnd(away, 'h2', ', and on');
  await soon(() => at('First.html')).toContain(' by boat, and on</h2>');
  expect(at('index.html')).not.toContain('boat');
  await away.context.close();
});

// Ada replaces the whole text while Ben holds words she has not seen, so the result must be put
// together line by line.
test('both write in one text file, and one is cut off while the other renames it: it holds the lines of both, once', async () => {
  const at = (name: string) => readFileSync(join(folder, 'workspaces/harbour/Spring fair', name), 'utf8');
  writeFileSync(join(folder, 'workspaces/harbour/Spring fair/list.txt'), 'Tables\nChairs\n');
  // The helper above leads to an index.html and waits for a document frame. A text file is opened
  // by hand instead.
  const context = await browser.newContext();
  await context.addInitScript(settle, SETTLED);
  const page = await context.newPage();
  await page.goto(`${service.appOrigin}/sign-in/ben?next=/app/harbour/Spring%20fair/list.txt`);
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  const field = page.getByRole('textbox', { name: 'list.txt' });
  // The text ends with a line break, so its end is an empty third line, and "Lamps" becomes that
  // line.
  await field.press('Control+End');
  await page.keyboard.type('Lamps');
  await soon(() => at('list.txt')).toBe('Tables\nChairs\nLamps');
  await context.setOffline(true);
  await page.keyboard.type(' and wires');
  await ada.page.evaluate(async () => {
    const post = (route: string, body: object) =>
      fetch(`/api/v1${route}`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(body),
      });
    const path = 'harbour/Spring fair/list.txt';
    // Her text starts from the saved "Lamps". It changes the first line and adds a fourth, while
    // Ben's unsent words belong to the third.
    await post(`/files/${encodeURI(path)}`, { content: 'Ten tables\nChairs\nLamps\nFlags' });
    // The rename comes second because the text before it is still sent to the old path.
    await post('/items/rename', { path, newName: 'To bring.txt' });
  });
  // The first try without a connection fails.
  await page.getByText('Not saved yet').waitFor();
  await context.setOffline(false);
  // Lines one and four are Ada's, and line three is Ben's. No line stands there in both its old
  // and its new form.
  await soon(() => at('To bring.txt')).toBe('Ten tables\nChairs\nLamps and wires\nFlags');
  // Ben types on without a click, so his caret must still be behind "wires" after the texts were
  // joined.
  await page.keyboard.type(', too');
  await soon(() => at('To bring.txt')).toBe('Ten tables\nChairs\nLamps and wires, too\nFlags');
  // Reading the old name must fail: a late save from Ben may not bring the file back.
  expect(() => at('list.txt')).toThrow();
  await context.close();
});

// The next key waits until the other screen has the one before: "xxx" must be there before the
// fourth x. A key held back until another follows would stop the loop.
test('every key reaches the other screen by itself', async () => {
  await writeAtEnd(ada, 'h2', ' ');
  for (let keys = 1; keys <= 9; keys++) {
    await ada.page.keyboard.type('x');
    await soon(() => ben.frame.locator('h2').first().textContent()).toContain('x'.repeat(keys));
  }
});

// Ada begins a paragraph, Ben writes in it, and she takes her part back. Only her own words may
// go.
test.each([
  ['', 'Ben begins'],
  ['Ada begins', ' and Ben goes on'],
])('an undo leaves what the other has written in the new paragraph "%s"', async (begun, more) => {
  await writeAtEnd(ada, 'h2', `\n${begun}`);
  const line = ada.frame.locator('h2 + *').first();
  // The paragraph is found on Ben's side by its id, so both surely mean the same one. The id may
  // come a moment after the paragraph, hence the wait.
  await soon(() => line.getAttribute('data-lumivex-ele-id')).toBeTruthy();
  const id = await line.getAttribute('data-lumivex-ele-id');
  const there = ben.frame.locator(`[data-lumivex-ele-id="${id}"]`);
  await soon(() => there.allTextContents()).toEqual([expect.stringContaining(begun)]);
  await there.click();
  await ben.page.keyboard.press('End');
  await ben.page.keyboard.type(more);
  await soon(() => line.textContent()).toContain(more.trim());
  // Ada presses undo twice, and neither press may reach what Ben wrote, though his words are the
  // latest in the paragraph.
  for (let steps = 0; steps < 2; steps++) await ada.page.keyboard.press('Control+z');
  await soon(async () => (await blocks(ben)).join()).not.toContain('Ada begins');
  // Both sides are read anew in each try, since either may still be changing.
  await soon(async () => (await blocks(ada)).join('|') === (await blocks(ben)).join('|')).toBe(true);
  expect((await blocks(ada)).filter((text) => text.includes(more.trim()))).toHaveLength(1);
});

test('one goes back to an earlier version while the other writes: both have it, with what is written since', async () => {
  // Posts to the snapshots of the folder from within Ada's page and gives back the answer as an
  // object.
  const ask = (path: string, body: object) =>
    ada.page.evaluate(
      async ([url, sent]) => {
        const headers = { 'Content-Type': 'application/json' };
        return (await fetch(url!, { method: 'POST', headers, body: sent! })).json();
      },
      [`/api/v1/workspaces/_/folders/harbour%2FSpring%20fair/snapshots${path}`, JSON.stringify(body)],
    );
  // The heading is read before the snapshot is made, to be compared with what stands there after
  // the restore.
  const heading = await ada.frame.locator('h1').first().textContent();
  const { id } = await ask('', { label: 'Before' });
  await writeAtEnd(ada, 'h1', ' or in June');
  // The later words must be saved first, so that the restore has something on disk to take back.
  await soon(stored).toContain('or in June');
  await writeAtEnd(ben, 'h2', ' with all');
  const below = ({ frame }: Writer) => frame.locator('h2').first().textContent();
  await soon(() => below(ada)).toContain('with all');
  // Ada's keyboard is in the menu and not in the text while the earlier version arrives.
  await ada.page.keyboard.press('Alt+/');
  await ada.page.getByTestId('menu-search').getByRole('combobox').waitFor();
  // This is not awaited yet. Eighteen letters at 150 milliseconds take about 2.7 seconds, and the
  // restore happens in the middle of them.
  const typing = ben.page.keyboard.type(' who come and help', { delay: 150 });
  const filePath = 'harbour/Spring fair/Plan/index.html';
  expect(await ask(`/${id}/restore-file`, { filePath })).toMatchObject({ restored: 1 });
  await typing;
  for (const writer of [ada, ben]) {
    // The heading has lost " or in June" for both, while the line that Ben was writing keeps its
    // end.
    await soon(() => writer.frame.locator('h1').first().textContent()).toBe(heading);
    await soon(() => below(writer)).toMatch(/help$/);
  }
  expect(await blocks(ben)).toEqual(await blocks(ada));
  await soon(stored).toContain('help');
});

test('what both write below the data of a sheet stands side by side, once', async () => {
  const budget = join(folder, 'workspaces/harbour/Spring fair/Budget/index.html');
  const writers = await Promise.all([open('ada', 'Budget'), open('ben', 'Budget')]);
  // Finds the cell first and gives back a function that does the writing. Both can then start
  // together, however long either sheet took to appear. The first child of the row is passed over,
  // so column 1 is the second one.
  const fill = async (writer: Writer, column: number, word: string) => {
    const cell = writer.frame.locator(`tbody tr:nth-child(11) > :is(td, th):nth-child(${column + 1})`).first();
    await cell.waitFor();
    return async () => {
      await cell.click();
      // Enter moves down a row, so one click is enough for four rows in the same column.
      for (const row of [11, 12, 13, 14]) {
        await writer.page.keyboard.type(`${word}${row}`, { delay: 40 });
        await writer.page.keyboard.press('Enter');
      }
    };
  };
  const hands = [await fill(writers[0]!, 1, 'ada'), await fill(writers[1]!, 2, 'ben')];
  await Promise.all(hands.map((write) => write()));
  // Splitting at "<tr" leaves the text before the first row at index 0, so index 11 is the
  // eleventh row. Empty cells vanish, and "ada11 ben11" remains. Any further row below the
  // fourteenth would make the list too long.
  const rows = () =>
    readFileSync(budget, 'utf8')
      .split('</table>')[0]!
      .split('<tr')
      .map((row) =>
        row
          .replace(/^[^>]*>|<[^>]*>/g, ' ')
          .match(/\S+/g)
          ?.join(' '),
      )
      .slice(11);
  await soon(rows).toEqual([11, 12, 13, 14].map((row) => `ada${row} ben${row}`));
  const shown = ({ frame }: Writer) =>
    frame
      .locator('tbody tr:nth-child(14) > :is(td, th)')
      .evaluateAll((cells) => cells.slice(1, 3).map((cell) => cell.textContent));
  for (const writer of writers) await soon(() => shown(writer)).toEqual(['ada14', 'ben14']);
});

test('what one writes in a long sheet while the other sorts it stands in its row, once', async () => {
  const place = join(folder, 'workspaces/harbour/Spring fair/Takings');
  // The third column has no value twice, because 7919 and 1000 share no divisor: rows 0, 1 and 2
  // have 0, 919 and 838. The last column stays empty for Ben.
  const rows = Array.from({ length: 700 }, (_, at) => [`Stall ${at}`, 'Food', String((at * 7919) % 1000), '']);
  const markup = rows.map((row) => `<tr>${row.map((text) => `<td>${text}</td>`).join('')}</tr>`).join('\n');
  mkdirSync(place);
  writeFileSync(
    join(place, 'index.html'),
    `<!doctype html>\n<title>Takings</title>\n<article data-lx-visual="sheet@v1" data-lx-sheet><section data-lx-sheet-tab data-lx-sheet-tab-title="A"><table data-lx-grid=""><tbody>${markup}</tbody></table></section></article>`,
  );
  const [one, other] = await Promise.all([open('ada', 'Takings'), open('ben', 'Takings')]);
  /** Her page is busy then, and hears of nothing before it has sorted. */
  const sort = async (order: string, busyFor: number) => {
    await one.frame.locator('tbody td:nth-of-type(3):visible').nth(2).click();
    // The timer lets this call return before the loop starts. Waiting for the loop here would end
    // the busy time before the sorting is asked for.
    await one.frame.locator('body').evaluate((_, ms) => {
      setTimeout(() => {
        const end = performance.now() + ms;
        while (performance.now() < end);
      });
    }, busyFor);
    await one.page.getByTestId('sheet-bar').getByRole('button', { name: 'Sort' }).click();
    await one.page.getByRole('menuitem', { name: order }).click();
  };
  // A row becomes one string, such as "Stall 1|Food|919|", in the order on disk.
  const saved = () =>
    readFileSync(join(place, 'index.html'), 'utf8')
      .split('<tr')
      .slice(1)
      .map((row) => Array.from(row.matchAll(/<td[^>]*>([^<]*)/g), ([, text]) => text).join('|'));
  // Rows marked as padding or spacers are left out, and only the first four cells count, to match
  // the form of the saved rows.
  const shown = ({ frame }: Writer) =>
    frame.locator('tbody tr:not([data-lxp-pad]):not([data-lxp-spacer])').evaluateAll((all) =>
      all.map((row) =>
        [...row.querySelectorAll('td')]
          .slice(0, 4)
          .map((cell) => cell.textContent)
          .join('|'),
      ),
    );
  // The words must be in the file, and both screens must equal it, order of rows included.
  const isEverywhere = async (words: string) => {
    const pages = [saved(), await shown(one), await shown(other)].map((list) => list.join('\n'));
    return pages[0]!.includes(words) && pages.every((page) => page === pages[0]);
  };
  // The first round sorts at once, and the second keeps Ada's page busy for 15 seconds first, so
  // that Ben's words are written before she hears of them.
  for (const [round, [order, busyFor]] of Object.entries({ 'Z to A': 0, 'A to Z': 15_000 }).entries()) {
    const row = other.frame.locator('tbody tr:has(td):visible').nth(4 + round);
    // The name is read before the sorting, because afterwards the same position belongs to another
    // row.
    const name = await row.locator('td').first().textContent();
    await row.locator('td').nth(3).click();
    const words = `ben${round}`;
    await Promise.all([sort(order, busyFor), other.page.keyboard.type(`${words}\n`, { delay: 150 })]);
    // The expected rows are kept by name, so the second round also checks that the words from the
    // first are still in their row.
    rows.find(([known]) => known === name)![3] = words;
    await expect.poll(() => isEverywhere(words), { timeout: busyFor + 30_000 }).toBe(true);
    // Both sides are sorted, so only the contents count: no row lost, doubled or mixed with
    // another.
    expect(saved().sort()).toEqual(rows.map((row) => row.join('|')).sort());
  }
});
