// Links bring people in. Somebody follows one that isn't for them, asks its owner, and is let in; both hear of it from the
// bell. An invitation or a join code opens a workspace, a shared folder makes an account, and a class's link opens a page.
import { writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

/**
 * One service serves all the tests here, and what one test changes stays for the next: Ada's bell
 * still holds Ben's request when Chiara's arrives.
 */
let service: SampleService;

beforeAll(async () => {
  service = await startSampleService();
  writeFileSync(service.fileOf('ada/Garden.html'), '<!DOCTYPE html><h1>Ada’s garden</h1>');
  // A page of the same name in the asker's own workspace is not the one that the link names.
  writeFileSync(service.fileOf('ben/Garden.html'), '<!DOCTYPE html><h1>Ben’s garden</h1>');
}, 90_000);
afterAll(() => service?.end());

/** As the page's person. */
function call(page: Page, route: string, body?: object) {
  // The request is made inside the page, so it carries that person's cookies, and the address
  // without a host is taken from the page's own origin. The page must therefore stand at the
  // service already; '/terms' will do. Without a body it is a GET. An empty object becomes the
  // text '{}', which counts as true, so it is a POST: that is why a denial passes {}.
  return page.evaluate(
    async ([address, json]) => {
      // This function runs in the browser and can't see the variables around it. The address and
      // the body reach it as an argument.
      const headers = { 'Content-Type': 'application/json' };
      const answer = await fetch(address!, json ? { method: 'POST', body: json, headers } : {});
      return { status: answer.status, body: await answer.json() };
    },
    [`/api/v1${route}`, body && JSON.stringify(body)],
  );
}

/**
 * A name given as plain text matches a part of the button's label too, so the news may be followed
 * by more words, such as a time.
 */
async function followNews(page: Page, news: string): Promise<void> {
  await page.getByTestId('notifications').click();
  await page.getByTestId('notification-panel').getByRole('button', { name: news }).click();
}

test('a request reaches the owner, and the answer opens the page', async () => {
  const ben = await service.open('ben', '/app/ada/Garden.html');
  await ben.getByRole('radio', { name: 'Edit' }).check();
  await ben.getByLabel('Message (optional)').fill('For the seed order');
  await ben.getByRole('button', { name: 'Ask for access' }).click();
  await ben.getByText('Your request is on its way').waitFor();
  // The second look after a reload shows that the request is more than a state of the open page.
  await ben.reload();
  await ben.getByText('Your request is on its way').waitFor();

  const ada = await service.open('ada', '/app/ada/?view=files');
  await followNews(ada, 'Ben Okafor asks for access to Garden');
  const request = ada.getByTestId('access-request');
  await request.getByText('For the seed order').waitFor();
  // The role that Ben chose is already marked, so Share can be pressed without choosing, and he
  // gets the right to edit.
  expect(await request.getByRole('radio', { name: 'Edit' }).isChecked()).toBe(true);
  await request.getByRole('button', { name: 'Share' }).click();
  await request.getByText('Ben Okafor can now view and edit.').waitFor();

  await followNews(ben, 'Ada Lindqvist gave you access to Garden');
  // Ben has a Garden of his own. Seeing Ada's words, in a frame that edits, proves both that the
  // right page opened and that he got the role.
  await ben.frameLocator('iframe[src*="mode=edit"]').getByText('Ada’s garden').waitFor();
});

test('only the owner decides, a refusal gives nothing, and nobody asks without end', async () => {
  const chiara = await service.open('chiara', '/app/chiara/?view=files');
  const ada = await service.open('ada', '/app/ada/?view=files');
  // Chiara asks through the route instead of the form, which makes it cheap to ask several times.
  // She wants to view, no more.
  const ask = (name: string) =>
    call(chiara, '/access-requests', { link: `${service.appOrigin}/app/ada/${name}.html`, role: 'VIEWER' });

  await ask('Garden');
  // The first entry is taken for Chiara's request, although Ben's came to Ada earlier. This holds
  // as long as the list begins with the newest.
  const request = `/access-requests/${(await call(ada, '/notifications')).body[0].resourceId}`;
  // More than Chiara asked for: editing instead of viewing, and the whole workspace. If either
  // approval below took effect, she would gain a lot.
  const everything = { role: 'EDITOR', scope: 'workspace' };
  // To somebody who is not the owner, the request is answered as not found.
  expect((await call(chiara, `${request}/approve`, everything)).status).toBe(404);
  await call(ada, `${request}/deny`, {});
  // An approval after the denial changes nothing. The answer still gives the status DENIED, and
  // the file itself stays closed with 403.
  expect((await call(ada, `${request}/approve`, everything)).body.status).toBe('DENIED');
  expect((await call(chiara, '/files/ada/Garden.html')).status).toBe(403);

  // Going through a text gives its letters, so she asks for a.html, b.html and so on to e.html.
  // With Garden that makes six requests, and the seventh, sent from the form, meets the limit.
  for (const name of 'abcde') await ask(name);
  await chiara.goto(`${service.appOrigin}/app/ada/Garden.html`);
  await chiara.getByLabel('Message (optional)').fill('Please');
  await chiara.getByRole('button', { name: 'Ask for access' }).click();
  await chiara.getByText('You have sent many requests').waitFor();
  // A refused request leaves the message in its field, so nobody has to write it again.
  expect(await chiara.getByLabel('Message (optional)').inputValue()).toBe('Please');
});

test('an invitation opens its workspace, and Back skips it', async () => {
  const chiara = await service.open('chiara', '/invite?token=invite-sample');
  await chiara.getByRole('button', { name: 'Accept' }).click();
  await chiara.getByText('Welcome to Harbour Studio').waitFor();
  await chiara.getByRole('main').getByText('Spring fair').waitFor();
  expect(new URL(chiara.url()).pathname).toMatch(/^\/app\/harbour\/?$/);
  // If the invitation had kept its place in the history, Back would lead to a link that is already
  // spent.
  await chiara.goBack();
  expect(chiara.url()).not.toContain('/invite');

  // Her new role came with it, and the invitation is spent.
  expect(
    (await call(await service.open('ada', '/terms'), '/workspaces/ws-harbour/members')).body,
  ).toContainEqual(expect.objectContaining({ id: 'chiara', role: 'EDITOR' }));
  // The same link in Ben's hands: one acceptance uses it up for everybody else.
  const again = await service.open('ben', '/invite?token=invite-sample');
  await again.getByText('This invitation has been accepted already.').waitFor();
});

test('a code for one person waits for an admin, lets one in, and no one after them', async () => {
  const [ada, emil] = [await service.open('ada', '/terms'), await service.open('emil', '/terms')];
  // These two settings make the test: without autoAccept the code leads to a request that waits
  // for Ada, and maxUses of 1 closes it after Emil. The answer is a list, from which the one code
  // is taken.
  const wish = { role: 'EDITOR', count: 1, label: 'Photos', maxUses: 1, autoAccept: false };
  const [{ code }] = (await call(ada, '/workspaces/ws-harbour/invite-link', wish)).body;
  await emil.goto(`${service.appOrigin}/join/${code}`);
  await emil.getByRole('button', { name: 'Ask to join' }).click();
  await emil.getByText('Your request is on its way').waitFor();

  const [request] = (await call(ada, '/workspaces/ws-harbour/join-requests')).body;
  await call(ada, `/workspaces/ws-harbour/join-requests/${request.id}/approve`, {});
  // Emil's page is loaded anew after the approval, and then offers the way in.
  await emil.reload();
  await emil.getByRole('link', { name: 'Open Harbour Studio' }).click();
  await emil.getByRole('main').getByText('Spring fair').waitFor();

  const stranger = await service.open('ada', '/terms');
  // Without cookies nobody is signed in any more, so the page stands for a stranger. The code has
  // had its one use and is refused before any question of an account.
  await stranger.context().clearCookies();
  await stranger.goto(`${service.appOrigin}/join/${code}`);
  await stranger.getByText('This join link has been used already.').waitFor();
});

test('a shared folder opens with a new account, and a pupil’s name opens the page of their class', async () => {
  const page = await service.open('ada', '/terms');
  await page.context().clearCookies();
  await page.goto(`${service.appOrigin}/share-invite?token=share-sample`);
  await page.getByLabel('Your name').fill('Mira Holt');
  // Five characters, where eight are asked for. 'long enough' has eleven and passes. The name is
  // not typed a second time, so it has to outlast the refusal.
  await page.getByLabel('A password').fill('short');
  await page.keyboard.press('Enter');
  await page.getByRole('alert').getByText('at least 8 characters').waitFor();
  await page.getByLabel('A password').fill('long enough');
  await page.keyboard.press('Enter');
  await page.locator('[data-drive-row][aria-label="About us"]').waitFor();

  // Still the browser of the new account. The link ends at another host, the one for Ben's pages,
  // so the host is checked and not the path.
  await page.goto(`${service.appOrigin}/a/coast-7`);
  await page.getByRole('button', { name: 'Emma Larsen' }).click();
  await page.getByText('What does a limpet do').waitFor();
  expect(new URL(page.url()).host).toContain('ben.sites.');
});

test('a folder is shared by name and by a link; what people may do there changes, and ends', async () => {
  const list = '/app/ada/Reading%20list/index.html';
  const ada = await service.open('ada', list);
  const frame = 'iframe[src*="mode=edit"]';
  await ada.frameLocator(frame).getByText('A history of knots').waitFor();
  await ada.getByRole('button', { name: 'Share', exact: true }).first().click();
  const dialog = ada.getByTestId('share-dialog');
  await ada.getByTestId('share-who').fill('chiara');
  await dialog.getByRole('option', { name: 'Chiara Rossi' }).click();
  // Choosing the option only picks the person; this key adds her. Her row with a role of its own
  // is the sign that it worked.
  await ada.keyboard.press('Enter');
  await dialog.getByLabel('What Chiara Rossi may do').waitFor();

  const chiara = await service.open('chiara', '/app/chiara/?view=files');
  await followNews(chiara, 'Ada Lindqvist gave you access to Reading list');
  await chiara.getByRole('main').getByRole('heading', { name: 'Reading list' }).waitFor();
  await chiara.goto(service.appOrigin + list);
  // The click puts the cursor into the line, and End moves it behind the last word. The added
  // words then appear in Ada's open page, which is not loaded again.
  await chiara.frameLocator(frame).getByText('A history of knots').click();
  await chiara.keyboard.press('End');
  await chiara.keyboard.type(' and bends');
  await ada.frameLocator(frame).getByText('A history of knots and bends').waitFor();

  await dialog.getByLabel('What Chiara Rossi may do').selectOption('Can view');
  await ada.getByRole('button', { name: 'Only view' }).click();
  // A changed role counts once it is saved. Chiara reloads after the notice, or she could still be
  // served under her old role.
  await ada.getByTestId('share-save').click();
  await ada.getByText('Your changes are saved').waitFor();
  await chiara.reload();
  await chiara.getByText('You have view-only access').first().waitFor();
  await dialog.getByRole('button', { name: 'Remove Chiara Rossi' }).click();
  await ada.getByTestId('share-save').click();
  // Waiting for her row to go keeps her next visit from coming too early.
  await dialog.getByLabel('What Chiara Rossi may do').waitFor({ state: 'detached' });
  await chiara.goto(service.appOrigin + list);
  await chiara.getByRole('button', { name: 'Ask for access' }).waitFor();

  await ada.getByTestId('share-by-link').click();
  await ada.getByTestId('make-link').click();
  // The field shows the address without its scheme, so that is put in front before it can be
  // followed.
  const link = `http://${await ada.getByTestId('share-link').locator('output').textContent()}`;
  await chiara.goto(link);
  await chiara.getByRole('button', { name: 'Open' }).click();
  // Chiara was removed above, so it is the link alone that lets her in again.
  await chiara.waitForURL(/Reading%20list\/index\.html/);
  await ada.getByTestId('link-off').click();
  await ada.getByTestId('make-link').waitFor();
});
