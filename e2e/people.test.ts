// Who is at the program: people sign in and out, and newcomers begin without an account.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page, type Route } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../apps/service/service.ts';
import { DIST } from '../scripts/folders.ts';
import { TEST_BROWSER } from '../scripts/test-browser.ts';
import { documentFrame } from './program.ts';
import { signInWithPassword } from './sign-in.ts';

const home = mkdtempSync(join(tmpdir(), 'lx-people-'));
/**
 * What the service sends, oldest first. The addresses are dropped, so typeCode relies on the last
 * entry being the one just asked for.
 */
const mails: string[] = [];
let service: Service;
let browser: Browser;

beforeAll(async () => {
  // Port 0 lets the system choose a free port; the tests take the address from service.appOrigin.
  service = await startService({
    port: 0,
    folder: home,
    built: DIST,
    desktopPort: 1,
    sendMail: (_address, text) => mails.push(text),
  });
  browser = await chromium.launch(TEST_BROWSER);
}, 60_000);

// The folder goes last, after the browser and the service that work with it have ended. The
// question marks let this run after a start that failed halfway.
afterAll(async () => {
  await browser?.close();
  await service?.close();
  rmSync(home, { recursive: true, force: true });
});

/**
 * A new context has its own cookies and storage, so whoever comes in here is a stranger to the
 * service. A second window of the same person is made with page.context().newPage() instead.
 */
async function open(path: string): Promise<Page> {
  const page = await (await browser.newContext()).newPage();
  await page.goto(service.appOrigin + path);
  return page;
}

async function signIn(page: Page, name: string): Promise<void> {
  await signInWithPassword(page, name);
  await page.getByTestId('account').waitFor();
}

/**
 * Returns right after the click and doesn't wait for the end of the session, because a question
 * about unsaved words may come first.
 */
async function signOut(page: Page): Promise<void> {
  await page.getByTestId('account').click();
  await page.getByTestId('menu-sign-out').click();
}

/** Everything that this browser holds and shows for the service. */
async function allThatIsKept(page: Page): Promise<string> {
  const kept = await page.evaluate(async () => {
    // Turns a request of IndexedDB, which answers by events, into a promise.
    const read = <T>(request: IDBRequest<T>): Promise<T> =>
      new Promise((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const records: unknown[] = [];
    for (const { name } of await indexedDB.databases()) {
      const database = await read(indexedDB.open(name!));
      for (const store of database.objectStoreNames) {
        // Each store is read in a transaction of its own, since a transaction ends by itself once
        // nothing more is asked of it.
        records.push(await read(database.transaction(store).objectStore(store).getAll()));
      }
      // An open connection could hold up the program when it deletes the database, and the poll in
      // the test comes through here again and again.
      database.close();
    }
    const caches_ = await Promise.all(
      (await caches.keys()).map(async (name) => (await caches.open(name)).keys()),
    );
    // Spreading copies the stored entries into plain objects, which can be written as JSON. Of the
    // cached files just their number is kept.
    return [{ ...localStorage }, { ...sessionStorage }, document.cookie, records, caches_.flat().length];
  });
  // The address, the title and the visible text count as well, since a name could remain in any of
  // them.
  return JSON.stringify([kept, page.url(), await page.title(), await page.innerText('body')]);
}

test('unsaved words are not lost without a question, and the next person finds nothing of the last one', async () => {
  const page = await open('/app');
  await signIn(page, 'ada');
  // The browser forgets what it has fetched beyond its first 250 files.
  await page.addInitScript(() => performance.setResourceTimingBufferSize(5000));
  await page.goto(`${service.appOrigin}/app/ada/Reading%20list/index.html`);
  const frame = await documentFrame(page);
  // By then the program has fetched ahead what signing out needs. Frames change their process while they load, and the
  // browser's driver then waits for ever for a quiet network.
  const fetched = () => page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  await expect.poll(async () => (await fetched()).join()).toContain('sign-in-page');
  let asked = Date.now();
  // Each request sets the clock anew, so the poll below ends once a whole second has passed
  // without one.
  page.on('request', () => {
    asked = Date.now();
  });
  await expect.poll(() => Date.now() - asked).toBeGreaterThan(1000);
  // Without a network the word typed next can't reach the service, and so it is still unsaved when
  // signing out.
  await page.context().setOffline(true);
  await frame.locator('[contenteditable="true"]').first().click();
  await page.keyboard.type('Marmalade ');

  await signOut(page);
  await page.getByTestId('logout-unsaved').getByRole('button', { name: 'Cancel' }).click();
  expect(await frame.locator('body').innerText()).toContain('Marmalade');

  await signOut(page);
  await page.getByRole('button', { name: 'Sign out anyway' }).click();
  await page.getByLabel('Email address').waitFor();
  const ofAda = /Ada|ada@|\bada\b|Lindqvist|Reading|Marmalade|harbour/;
  // Clearing goes on for a while after the sign-in form has appeared, and the browser is still
  // offline during it.
  await expect.poll(() => allThatIsKept(page)).not.toMatch(ofAda);

  // The service still knows the browser by its cookie: no other window may get in with it.
  await page.context().setOffline(false);
  // The same context means the same cookies as in the first window.
  const other = await page.context().newPage();
  await other.goto(`${service.appOrigin}/app`);
  await other.getByLabel('Email address').waitFor();
  await other.close();

  await signIn(page, 'ben');
  await page.getByTestId('chat-field').waitFor();
  await page.locator('[data-mode-tile="files"]').click();
  await page.getByRole('main').getByText('Spring fair').waitFor();
  // Unlike the pattern above, this one lets harbour pass, because by now the browser holds what
  // Ben may see.
  expect(await allThatIsKept(page)).not.toMatch(/Ada|ada@|\bada\b|Lindqvist|Reading|Marmalade/);
});

test('whoever signs in before the service has said that nobody is there is let in', async () => {
  const page = await (await browser.newContext()).newPage();
  // Both waits are set up before the page is opened, so that no event is missed. The first answer
  // to /auth/me is held back until the login was answered and the import of folders has begun;
  // then it says 401, too late to be true.
  const hasSignedIn = page
    .waitForResponse(/\/auth\/login$/)
    .then(() => page.waitForRequest(/\/folders\/import$/));
  const sayNobody = (route: Route) => hasSignedIn.then(() => route.fulfill({ status: 401, json: {} }));
  // This holds for one request; later ones go to the service.
  await page.route('**/auth/me', sayNobody, { times: 1 });
  await page.goto(`${service.appOrigin}/app`);
  await signIn(page, 'ada');
});

test('a newcomer makes the first page freely, and an account before the second', async () => {
  const page = await open('/app?onboarding=templates');
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  // Used twice: the first time a document opens, the second time the form for an account stands in
  // the way.
  const makePage = async () => {
    await page.getByRole('button', { name: 'New', exact: true }).click();
    await page.getByRole('menuitem', { name: 'New document' }).click();
  };
  await makePage();
  await documentFrame(page);
  await page.getByTitle('All your pages').click();
  await makePage();
  await page.getByLabel('Email address').fill('mia.berg@example.test');
  await page.getByRole('button', { name: 'Continue', exact: true }).click();
  // Five digits are one too few. The form has to say so and stay usable for the right code.
  await page.getByRole('textbox', { name: 'Code' }).fill('12345');
  await page.getByRole('button', { name: 'Continue', exact: true }).click();
  await page.getByText('Enter the 6-digit confirmation code').waitFor();
  await page.getByRole('textbox', { name: 'Code' }).fill(/\d{6}/.exec(mails.at(-1)!)![0]);
  await page.getByRole('button', { name: 'Continue', exact: true }).click();
  await page.getByLabel('Your name').fill('Maja Berg');
  await page.getByRole('button', { name: 'Continue', exact: true }).click();
  // The page that was asked for before the sign-up opens now, without a second press on New.
  await documentFrame(page);
  await page.getByTitle('All your pages').click();
  // The heading takes the first name from the field, Maja, and not the mia of the address.
  await page.getByRole('heading', { name: 'Maja’s pages' }).waitFor();
  // One is the page made as a guest, which has moved into the account, and the other is the one
  // that made the account necessary.
  await expect.poll(() => page.getByRole('row').filter({ hasText: 'Untitled document' }).count()).toBe(2);
});

test('a guest who logs in takes the page along, to its last word', async () => {
  const page = await open('/app?onboarding=templates');
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await page.getByRole('menuitem', { name: 'New document' }).click();
  await (await documentFrame(page)).locator('[contenteditable="true"]').first().click();
  await page.keyboard.type('Marmalade');
  // Whoever thinks better of leaving writes on.
  await page.getByTestId('account').click();
  await page.getByTestId('menu-sign-out').click();
  await page.getByText('Leave your pages behind?').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  // Nothing is clicked before this, so closing the question has to give the focus back to the
  // text. The last line of the test looks for both words together.
  await page.keyboard.type(' jam');
  await page.getByRole('button', { name: 'Keep my work' }).click();
  await page.getByRole('button', { name: 'I have an account' }).click();
  await page.getByLabel('Email address').fill('chiara@lumivex.test');
  await page.keyboard.press('Enter');
  await typeCode(page);
  // Chiara has an account already, so no name is asked for, and the page opens among her own.
  await page.waitForURL(/\/app\/chiara\//);
  await (await documentFrame(page)).getByText('Marmalade jam').waitFor();
});

test('a guest who makes an account by phone gives it their name, where they are and on the sign-up page', async () => {
  // The steps are the same from both starting points; what differs is where the guest stands when
  // they begin.
  const signUp = async (page: Page, number: string, name: string) => {
    const press = (label: string) => page.getByRole('button', { name: label, exact: true }).click();
    await press('Continue by phone');
    await page.getByLabel('Phone number').fill(number);
    await press('Text me a code');
    await typeCode(page);
    await page.getByLabel('Your name').fill(name);
    await press('Continue');
    await page.getByTitle('All your pages').click();
    await page.getByRole('heading', { name: `${name.split(' ')[0]}’s pages` }).waitFor();
  };
  const begin = async (): Promise<Page> => {
    const page = await open('/app?onboarding=templates');
    await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
    return page;
  };
  const inside = await begin();
  await inside.getByRole('button', { name: 'Keep my work' }).click();
  await signUp(inside, '07400 123457', 'Ola Lind');

  // This guest goes to the sign-up page in the same browser context, so what was begun as a guest
  // is still stored there.
  const outside = await begin();
  await outside.goto(`${service.appOrigin}/signup`);
  await signUp(outside, '07400 123458', 'Pia Rey');
});

test('people sign up in spite of a slip, and come in again by a new password, by phone and through another account', async () => {
  // An address that starts with two slashes names another host. The check in leave expects the
  // person in /app all the same.
  const page = await open('/signup?next=//example.com');
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  // Ends the session behind the program's back: cookies and the stored session go, but nobody
  // signs out through the menu. It waits for the account first, so that signing in is complete
  // before anything is cleared.
  const leave = async () => {
    await page.getByTestId('account').waitFor();
    expect(page.url()).toMatch(/\/app\b/);
    await page.context().clearCookies();
    await page.evaluate(() => localStorage.removeItem('lx_session'));
  };
  await page.getByLabel('Email address').fill('nora@gmial.com');
  // The slip is in the domain, gmial for gmail; pressing the suggestion puts the right address
  // into the field.
  await press('Did you mean nora@gmail.com?');
  await page.getByLabel('Password', { exact: true }).fill('blue-harbour');
  await press('Continue');
  await page.getByText('nora@gmail.com').first().waitFor();
  await press('Change the address');
  await page.getByLabel('Your email address').fill('nora.quay@example.test');
  await press('Use this address');
  // A code had been asked for with the first address too. Waiting until the new one is shown makes
  // sure that the newest mail is the one for it.
  await page.getByText('nora.quay@example.test').first().waitFor();
  await typeCode(page);
  await page.getByLabel('Your name').fill('Nora Quay');
  await press('Continue');
  await leave();

  await page.goto(`${service.appOrigin}/login`);
  await press('Use my password');
  await press('Forgot your password?');
  await page.getByLabel('Email address').fill('nora.quay@example.test');
  await press('Email me a code');
  // Both passwords have to be filled in before the code, because typeCode ends with Enter, which
  // sends the form.
  await page.getByLabel('New password', { exact: true }).fill('green-harbour');
  await page.getByLabel('New password again').fill('green-harbour');
  await typeCode(page);
  await page.getByText('Your password is changed').waitFor();
  await press('Sign in');
  await page.getByLabel('Password', { exact: true }).fill('green-harbour');
  await page.getByTestId('auth-submit').click();
  await leave();

  await page.goto(`${service.appOrigin}/login`);
  await press('Continue by phone');
  await page.getByLabel('Phone number').fill('07400 123456');
  await press('Text me a code');
  // The number is shown in its international form: the 0 at the front of 07400 123456 has become
  // +44.
  await page.getByText('+447400123456').waitFor();
  await typeCode(page);
  await page.getByLabel('Your name').fill('Nora by phone');
  await press('Continue');
  await leave();

  // The window may be on a way of its own already, for it notices that the session has ended.
  await expect.poll(() => page.goto(`${service.appOrigin}/login`).then(Boolean, () => false)).toBe(true);
  // The wait begins before the press, or a quick popup could be missed.
  const opened = page.waitForEvent('popup');
  await press('Continue with Google');
  // Pressed, the window may be gone before the press has ended.
  await (await opened)
    .getByRole('link', { name: 'Ben Okafor' })
    .click()
    .catch(() => {});
  await page.getByTestId('account').waitFor();
});

/** The code of the newest mail, which is there once it is asked for. */
async function typeCode(page: Page): Promise<void> {
  const field = page.getByRole('textbox', { name: 'Code' });
  await field.waitFor();
  // Takes the first six digits in a row. With no mail, or none with a code in it, the test fails
  // here.
  await field.fill(/\d{6}/.exec(mails.at(-1)!)![0]);
  await page.keyboard.press('Enter');
}
