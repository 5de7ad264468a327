// What people of a team do with its files on the service: readers are told what they may do, a folder can be for one person
// alone, deleted pages come back where they were, pages keep their pictures, a picture that is being changed is not left by mistake, and folders come from
// repositories.
import { copyFileSync, existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

const FAIR = 'harbour/Spring fair';
/**
 * Resolved from the place of this module, so it does not matter in which folder the tests are
 * started.
 */
const PICTURE = fileURLToPath(new URL('../docs/lumivex.png', import.meta.url));

let service: SampleService;
beforeAll(async () => {
  service = await startSampleService();
  // Without the recursive option this throws if the folder exists already, so the sample files
  // must not bring an Archive of their own.
  mkdirSync(service.fileOf('harbour/Archive'));
  mkdirSync(service.fileOf(`${FAIR}/media`), { recursive: true });
  copyFileSync(PICTURE, service.fileOf(`${FAIR}/media/quay.png`));
  copyFileSync(PICTURE, service.fileOf(`${FAIR}/stalls.png`));
  // The picture is named by a path relative to the page. The dragging test rests on that: if the
  // page moved without its media folder, the picture would be missing.
  writeFileSync(
    service.fileOf(`${FAIR}/Quay.html`),
    '<!doctype html><p>The quay</p><img src="media/quay.png">',
  );
}, 60_000);
afterAll(() => service.end());

/**
 * The label has to match in full, so "Plan" does not find a longer name that begins with it. A
 * name with a double quote in it would break the selector.
 */
const row = (page: Page, name: string) => page.locator(`[data-drive-row][aria-label="${name}"]`);

test('whoever may only read is told so, and is offered no change', async () => {
  const viewport = { width: 1400, height: 800 };
  // encodeURI turns the space into %20 and leaves the slashes, which gives
  // /app/harbour/Spring%20fair/Plan/index.html.
  const chiara = await service.open('chiara', `/app/${encodeURI(FAIR)}/Plan/index.html`, { viewport });
  await chiara.getByText('You have view-only access').waitFor();
  // count() answers at once, and a page that is still loading would have no save state either. The
  // notice above is awaited first for that reason.
  expect(await chiara.getByTestId('save-state').count()).toBe(0);

  await chiara.goto(`${service.appOrigin}/app/${encodeURI(FAIR)}/stalls.png`);
  await chiara.getByText('You have view-only access').waitFor();
  await chiara.getByRole('button', { name: 'Download' }).waitFor();
  // The Download button shows that the tools of the picture are there, so the absence of the
  // editing ones means something.
  expect(await chiara.getByRole('button', { name: /Edit picture|Redraw/ }).count()).toBe(0);

  await chiara.goto(`${service.appOrigin}/app/harbour/?view=files`);
  await row(chiara, 'Spring fair').click({ button: 'right' });
  await chiara.getByText('More', { exact: true }).click();
  await chiara.getByText('Details').click();
  await chiara.getByText('You and others').waitFor();
});

test('a new folder is its maker’s alone until it is shared, and the others aren’t told of it', async () => {
  // Both people are signed in side by side. The exclamation marks below are for the type checker,
  // which cannot tell that the array has two entries.
  const [ada, ben] = await Promise.all(
    ['ada', 'ben'].map((person) => service.open(person, '/app/harbour/?view=files')),
  );
  await row(ben!, 'Spring fair').waitFor();
  await ada!.getByRole('main').getByRole('button', { name: 'New', exact: true }).last().click();
  await ada!.getByRole('menuitem', { name: 'New folder' }).click();
  await ada!.getByLabel('Name', { exact: true }).fill('Surprise for Ben');
  await ada!.getByRole('button', { name: 'Create folder' }).click();
  await row(ada!, 'Surprise for Ben').waitFor();
  await ben!.reload();
  // A row that Ben is known to see is awaited after the reload, so the count below is taken from a
  // filled list and not from an empty one.
  await row(ben!, 'Spring fair').waitFor();
  // Matches part of a text and searches the whole page, so a message that names the folder would
  // fail the test as well as a row.
  expect(await ben!.getByText('Surprise').count()).toBe(0);
});

test('deleted pages come back to their folder by a click on their rows', async () => {
  const ada = await service.open('ada', '/app/harbour/?view=files&at=Spring+fair');
  const pages = ['Plan', 'Budget'];
  // Held with Control or Meta, the second click adds to the selection, so one press of Delete
  // takes both pages.
  for (const name of pages) await row(ada, name).click({ modifiers: ['ControlOrMeta'] });
  await ada.keyboard.press('Delete');
  await ada.getByTestId('delete').getByRole('button', { name: 'Move to trash' }).click();
  await ada.getByText('2 items are in the trash').waitFor();
  await ada.getByRole('button', { name: 'Trash', exact: true }).click();
  for (const name of pages) {
    await row(ada, name).click();
    await ada.getByText('It goes back to Spring fair.').waitFor();
    await ada.getByRole('button', { name: 'Bring it back' }).click();
    // The row has to be gone before the next one is clicked. Otherwise the sentence and the button
    // of the first page could be taken for those of the second.
    await row(ada, name).waitFor({ state: 'detached' });
  }
  expect(pages.map((name) => existsSync(service.fileOf(`${FAIR}/${name}/index.html`)))).toEqual([true, true]);
});

test('a page that is dragged to another folder shows its picture there', async () => {
  const ada = await service.open('ada', '/app/harbour/?view=files&at=Spring+fair');
  await row(ada, 'Quay').dragTo(ada.getByRole('treeitem', { name: 'Archive' }));
  await ada.getByText('It is in Archive now').waitFor();
  // Quay.html asks for media/quay.png beside itself, so the picture must have come along to the
  // same relative place.
  expect(existsSync(service.fileOf('harbour/Archive/media/quay.png'))).toBe(true);
  await ada.goto(`${service.appOrigin}/app/harbour/Archive/Quay.html`);
  const picture = ada.frameLocator('iframe').locator('img');
  // The natural width is 0 until the image has loaded, and it stays 0 when the file cannot be
  // found. An img element alone would prove nothing.
  const width = () => picture.evaluate((image: HTMLImageElement) => image.naturalWidth);
  await expect.poll(width).toBeGreaterThan(0);
});

test('a turned picture is not left without a question, by whichever way out', async () => {
  // Kept in its encoded form, because the pathname it is compared with has %20 for the space too.
  const address = `/app/${encodeURI(FAIR)}/stalls.png`;
  const ada = await service.open('ada', '/app/harbour/?view=files&at=Spring+fair');
  await row(ada, 'stalls.png').click();
  await ada.getByRole('button', { name: 'Edit picture' }).click();
  await ada.getByRole('button', { name: 'Adjust' }).click();
  await ada.getByRole('button', { name: 'Turn right' }).click();
  // One refused attempt to leave: the question comes, Cancel answers it, and the change is still
  // unsaved. The address is polled because going back may move it for a moment before it is put
  // right.
  const stay = async () => {
    await ada.getByRole('button', { name: 'Discard' }).waitFor();
    await ada.getByRole('button', { name: 'Cancel' }).click();
    await ada.getByText('Not saved yet').waitFor();
    await expect.poll(() => new URL(ada.url()).pathname).toBe(address);
  };
  await ada.getByTitle('All your pages').click();
  await stay();
  // The picture was opened from the file list, so there is an earlier entry in the history for
  // Back to lead to.
  await ada.goBack();
  await stay();
  // The same way out as at first, now answered with Discard, which has to let go and show the
  // list.
  await ada.getByTitle('All your pages').click();
  await ada.getByRole('button', { name: 'Discard' }).click();
  await row(ada, 'Spring fair').waitFor();
});

test('a repository is imported through the sign-in window of GitHub, and its folder is committed and pulled', async () => {
  const ben = await service.open('ben', '/app/harbour/?view=files');
  await ben.getByRole('button', { name: 'New', exact: true }).click();
  await ben.getByRole('menuitem', { name: 'Import from GitHub' }).click();
  // The wait begins before the click that opens the window, or the event could be missed. It is
  // not awaited here, since the click would then never come.
  const opening = ben.context().waitForEvent('page');
  await ben.getByTestId('github-connect').click();
  await (await opening).getByText('Go on as').click();
  await ben.getByText('harbour-studio/tide-table').click();
  await ben.getByTestId('github-import').click();

  const folder = ben.getByRole('treeitem', { name: 'tide-table' });
  await folder.click({ button: 'right' });
  await ben.getByRole('menuitem', { name: 'Commit to GitHub' }).click();
  await ben.getByTestId('github-commit-send').click();
  await ben.getByText('It is on GitHub now.').waitFor();
  await ben.getByRole('button', { name: 'Done' }).click();
  await folder.click({ button: 'right' });
  await ben.getByRole('menuitem', { name: 'Pull from GitHub' }).click();
  // The box in the dialog is ticked before the pull is sent.
  await ben.getByTestId('github-pull').getByRole('checkbox').check();
  await ben.getByTestId('github-pull-send').click();
  await ben.getByText('Everything here is the same as on GitHub.').waitFor();
});
