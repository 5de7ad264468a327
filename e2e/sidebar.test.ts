// People find their way by the sidebar: its places, its tree beside the drive and beside a page, their workspaces.
import { existsSync, readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
});
afterAll(() => service.end());

const HARBOUR = '/app/harbour/?view=files';
/**
 * The exact name keeps "Plan" from matching a longer name that contains it.
 */
const item = (page: Page, name: string) => page.getByRole('treeitem', { name, exact: true });
const row = (page: Page, name: string) => page.locator(`[data-drive-row][aria-label="${name}"]`);
const heading = (page: Page, name: string) => page.getByRole('main').getByRole('heading', { name, level: 1 });

test('three letters and Enter open a page; the tree stays beside it, and going on loses no word', async () => {
  const page = await service.open('ada', HARBOUR);
  await item(page, 'Spring fair').waitFor();
  await page.getByTestId('tree-search').fill('pla');
  // Enter takes the first result. Waiting for the marked letters makes sure that the list already
  // answers what was typed.
  await page.getByRole('option').first().locator('mark', { hasText: 'Pla' }).waitFor();
  await page.keyboard.press('Enter');
  await (await documentFrame(page)).getByText('Forty stalls').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' and one for tea');
  // The page is left straight after the last key, without waiting for a save. That is how the test
  // finds out whether going on loses words.
  await item(page, 'Opening hours').click();
  await page.waitForURL(/Opening%20hours/);
  await item(page, 'Plan').click();
  // Both parts of the address are asked for, so that a frame still showing "Opening hours" can't
  // match.
  await page.frameLocator('iframe[src*="Plan"][src*="mode=edit"]').getByText('and one for tea').waitFor();

  await page.getByTestId('tree-search').fill('net loft');
  await page.getByRole('option', { name: 'Plan' }).waitFor();

  await page.goto(`${service.appOrigin}${HARBOUR}`);
  await page.getByTestId('drive-search').fill('net loft');
  // The name of the result begins with the title and goes on with the passage found, so this picks
  // a hit in the text of the page.
  await page.getByRole('option', { name: /^Plan.*the old net loft/ }).click();
  const find = page.getByTestId('find-bar');
  await find.getByRole('status').filter({ hasText: '1' }).waitFor();
  // The words of the search have to come along into the page's own find bar, with its count
  // already there.
  expect(await find.getByRole('textbox').first().inputValue()).toBe('net loft');
  await page.close();
});

test('a page is dragged to the top with its star, deleted, and brought back', async () => {
  const page = await service.open('ada', HARBOUR, { viewport: { width: 1280, height: 1200 } });
  await item(page, 'Spring fair').click();
  await item(page, 'Budget').click({ button: 'right' });
  await page.getByTestId('menu-star').click();
  const zone = page.locator('[data-section="mydrive"]');
  // Behind the last row there is room to drop on.
  await zone.hover();
  // The wheel scrolls what lies under the pointer, which is why the zone is hovered first.
  await page.mouse.wheel(0, 500);
  // The target is measured from the zone's upper left corner, after scrolling. In a zone 400
  // pixels high, y is 390, ten pixels above its lower edge.
  await item(page, 'Budget').dragTo(zone, {
    targetPosition: { x: 100, y: (await zone.boundingBox())!.height - 10 },
  });
  await page.getByText('It is in Harbour Studio now').waitFor();
  await page.getByTestId('place-starred').click();
  // This one row proves two things: the path shows the page directly under the workspace, and its
  // place in the starred list shows that the star survived the move.
  await page.locator('[data-drive-row][data-path="harbour/Budget/index.html"]').waitFor();

  const file = service.fileOf('harbour/Budget/index.html');
  // Read before the deletion, as the measure for what Undo brings back.
  const text = readFileSync(file, 'utf8');
  await page.locator('[data-tree-path="harbour/Budget"]').click({ button: 'right' });
  await page.getByTestId('menu-trash').click();
  await page.getByTestId('delete').getByRole('button', { name: 'Move to trash' }).click();
  await expect.poll(() => existsSync(file)).toBe(false);
  await page.getByRole('button', { name: 'Undo' }).click();
  // The tree shows the page again before the file is read; read straight after the click, the file
  // might not be back yet.
  await item(page, 'Budget').waitFor();
  expect(readFileSync(file, 'utf8')).toBe(text);
  await page.close();
});

test('a workspace is made under a free address, and a page in it', async () => {
  const page = await service.open('ben', HARBOUR);
  await page.getByTestId('workspace-switcher').click();
  await page.getByTestId('menu-new-workspace').click();
  const dialog = page.getByTestId('create-workspace');
  await expect.poll(() => dialog.getByLabel('Name').evaluate((field) => field.matches(':focus'))).toBe(true);
  await dialog.getByLabel('Name').fill('Harbour');
  // The workspace opened above already has the address "harbour", so the same name is offered with
  // a number.
  await dialog.getByText('harbour-2').waitFor();
  await dialog.getByRole('button', { name: 'Change the address' }).click();
  await dialog.getByLabel('Address').fill('harbour');
  await page.keyboard.press('Enter');
  // An address somebody types is refused when it is taken, and the dialog stays open for another.
  await dialog.getByText('This address is taken').waitFor();
  // The typed words become "choir-friends" in the address, as the last check shows, while the name
  // stays "Harbour".
  await dialog.getByLabel('Address').fill('Choir & friends');
  await page.keyboard.press('Enter');
  await dialog.getByText('Your workspace is ready').waitFor();
  // The dialog has to be gone before the sidebar behind it is clicked.
  await dialog.waitFor({ state: 'detached' });
  await heading(page, 'Harbour').waitFor();
  await page.getByTestId('rail-new').click();
  await page.getByTestId('menu-new-doc').click();
  await documentFrame(page);
  expect(page.url()).toContain('/app/choir-friends/Untitled');
  await page.close();
});

test('on a phone the drawer leads to what others share, which opens again by its address', async () => {
  // `tap` throws in a context without touch, so `hasTouch` is needed as well as the narrow window.
  const page = await service.open('ada', HARBOUR, { viewport: { width: 390, height: 800 }, hasTouch: true });
  await page.getByTestId('sidebar-toggle').tap();
  await page.getByTestId('place-shared').tap();
  await row(page, 'Press kit').tap();
  await row(page, 'About us').waitFor();
  await page.reload();
  await row(page, 'About us').tap();
  // A locator is looked up anew at each use, so this one still works after the reload.
  const words = page.frameLocator('main iframe').getByText('posters, maps and fairs');
  await words.waitFor();
  await page.reload();
  await words.waitFor();

  const mayRead = async (path: string) => (await service.ask(page, `/files/${path}`)).ok;
  // `%2F` is a slash only once it is decoded. Resolved, this path leads to the very page Ada has
  // just read, and still it has to be refused because it climbs with `..` on the way.
  expect(await mayRead('chiara/Press%20kit%2F..%2FPress%20kit/About%20us/index.html')).toBe(false);
  await page.close();
});
