/*
 * Mounts the publishing sheets in a browser page and lets them talk to a stubbed fetch. `answers`
 * decides what the service says, and `asked` keeps the requests in order. Both are filled anew
 * before each test, so a test may change an answer halfway to play a service whose state has moved
 * on. Buttons are pressed by their words, and since their effects come later than the click,
 * outcomes on the page, in the notices and in window events are polled for.
 */
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { GIVE_TO_CLASS_EVENT, PUBLISH_CHANGED_EVENT } from '../../core/window-events.ts';
import { PublishOverlay, type PublishOverlayProps } from './publish-overlay.tsx';
import { RootFilePublishOverlay } from './root-file-publish-overlay.tsx';

const DRAFT = { status: 'DRAFT', url: null, token: null, visibility: 'public', analyticsEnabled: true };
/**
 * The folder's path without its first part, "ws", and with the slash encoded so that it stays one
 * segment of the route.
 */
const FOLDER = '/workspaces/w/folders/Fair%2FPlan';
let root: Root;
let asked: string[];
/** By method and route; a number is a refusal. */
let answers: Record<string, unknown>;

beforeEach(() => {
  asked = [];
  answers = {
    [`GET ${FOLDER}/publish/status?file=index.html`]: DRAFT,
    [`GET ${FOLDER}/publish/status`]: DRAFT,
    [`POST ${FOLDER}/publish/validate-file`]: { errors: [], warnings: [] },
    'GET /files/ws/Fair/Plan/index.html': { content: '<h1>[Your name]</h1><form><input name="a"></form>' },
    [`POST ${FOLDER}/publish/file`]: { url: 'http://site/_/tok/Plan/', token: 'tok', entryPageId: 'p1' },
  };
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit = {}) => {
    const route = `${method} ${address.replace(/^.*\/api\/v1/, '')}`;
    // A body is read through Response, whatever its type, and put after the route, so one string
    // shows both.
    const sent = body ? ` ${await new Response(body).text()}` : '';
    asked.push(route + sent);
    // A route that isn't listed is refused with 404, so a test gets a failing request by leaving
    // it out.
    const answer = answers[route] ?? 404;
    return typeof answer === 'number'
      ? Response.json({ message: answers.message }, { status: answer })
      : Response.json(answer);
  });
  root = createRoot(document.body.appendChild(document.createElement('div')));
});
afterEach(() => {
  flushSync(() => root.unmount());
  // Toasts live outside the React tree: unmounting leaves them, and the next test would read them
  // too.
  for (const { id } of currentNotices().toasts) dismissToast(id);
  vi.unstubAllGlobals();
});

/**
 * Returns once Publish is enabled, which takes an answered status, so a test can press it straight
 * away.
 */
async function open(more: Partial<PublishOverlayProps> = {}, host: Partial<PublishOverlayProps['host']> = {}) {
  const onClose = vi.fn();
  const props = { folderPath: 'ws/Fair/Plan', folderName: 'Plan', filePath: 'index.html', onClose, ...more };
  const all = { workspaceId: 'w', save: async () => true, folderId: async () => null, ...host };
  flushSync(() => root.render(<PublishOverlay {...props} host={all} />));
  await vi.waitFor(() => expect(button('Publish')).not.toBeUndefined());
  return onClose;
}

const sheet = () => document.querySelector('[data-testid="publish-overlay"]')!;
/**
 * Only an enabled button with exactly these words counts; a disabled one gives undefined.
 */
const button = (text: string) =>
  [...document.querySelectorAll('button')].find((one) => one.textContent === text && !one.disabled);
/**
 * While the button is missing, the click throws, and waitFor tries again.
 */
const press = (text: string) => vi.waitFor(() => button(text)!.click());
const sure = () => vi.waitFor(() => currentNotices().questions[0]!.answer(''));
const soon = <T,>(read: () => T) => expect.poll(read);
const said = () => currentNotices().toasts.map(({ message }) => message);

test('what can’t be saved isn’t published; then it is, for those with the link, and everybody hears of it', async () => {
  const changed = vi.fn();
  window.addEventListener(PUBLISH_CHANGED_EVENT, changed);
  let isSaved = false;
  await open({ startVisibility: 'unlisted' }, { save: async () => isSaved });
  await vi.waitFor(() => expect(sheet().textContent).toContain('[Your name]'));
  await press('Publish');
  await soon(() => sheet().textContent).toContain('nothing was published');
  expect(asked.join()).not.toContain('publish/file');
  isSaved = true;
  await press('Publish');
  await soon(() => sheet().querySelector('a')?.href).toBe('http://site/_/tok/Plan/');
  expect(asked).toContain(
    `POST ${FOLDER}/publish/file {"file":"index.html","visibility":"unlisted","feedListed":false}`,
  );
  // Two presses but one event: the attempt that couldn't be saved changed nothing on the web.
  expect(changed).toHaveBeenCalledTimes(1);

  answers[`POST ${FOLDER}/publish/reset-link`] = 500;
  await press('Reset link');
  await sure();
  await soon(() => sheet().textContent).toContain('The current one still works.');
  // The answer holds only a token, so the sheet has to build the new address itself, with "new" in
  // the place of "tok".
  answers[`POST ${FOLDER}/publish/reset-link`] = { token: 'new' };
  await press('Reset link');
  await sure();
  await soon(() => sheet().querySelector('a')!.href).toBe('http://site/_/new/Plan/');

  // Several messages from the service are shown as one, joined by commas. The link has to stay,
  // because the page is still live.
  answers[`POST ${FOLDER}/publish/unpublish-file`] = 409;
  answers.message = ['Not now', 'Not here'];
  await press('Unpublish');
  await sure();
  await soon(said).toEqual(['Not now, Not here']);
  expect(sheet().querySelector('a')).not.toBeNull();
  window.removeEventListener(PUBLISH_CHANGED_EVENT, changed);
});

test.each([undefined, 'public'] as const)(
  'a page that a colleague limits meanwhile stays so, unless the person has chosen: %s',
  async (chosen) => {
    await open({ startVisibility: chosen });
    // The sheet was opened on a public draft. With nothing chosen, the request has to carry
    // "unlisted", so the status must be read again at publishing; a chosen "public" wins over it.
    answers[`GET ${FOLDER}/publish/status?file=index.html`] = { ...DRAFT, visibility: 'unlisted' };
    await press('Publish');
    await soon(() => asked.find((one) => one.includes('publish/file'))).toContain(
      `"visibility":"${chosen ?? 'unlisted'}"`,
    );
  },
);

test('the sheet closes before the page is given to a class', async () => {
  const onClose = await open();
  const given = vi.fn();
  window.addEventListener(GIVE_TO_CLASS_EVENT, (event) => given((event as CustomEvent).detail), { once: true });
  await press('Publish');
  await press('Give to a class');
  // "p1" occurs only in the answer to publishing, so the page's id has to come from there.
  const request = { filePath: 'ws/Fair/Plan/index.html', pageId: 'p1', title: 'Plan', source: 'published' };
  await soon(() => given.mock.calls).toEqual([[request]]);
  // Vitest counts calls across all mocks, so the two numbers can be compared.
  expect(onClose.mock.invocationCallOrder[0]).toBeLessThan(given.mock.invocationCallOrder[0]!);
});

test('a switch goes back when it can’t be saved, and a folder without an id is asked nothing', async () => {
  await open({ filePath: undefined });
  const [comments, visits] = sheet().querySelectorAll<HTMLInputElement>('[role="switch"]');
  await userEvent.click(comments!);
  // No answer is listed for the PATCH, so it fails with 404 and the switch must return to off. The
  // one for visits starts on, from `analyticsEnabled`, and must return to on.
  await vi.waitFor(() => expect([comments!.checked, comments!.disabled]).toEqual([false, false]));
  expect(asked).toContain(`PATCH ${FOLDER} {"settings":{"commentingEnabled":true}}`);
  await userEvent.click(visits!);
  await vi.waitFor(() => expect([visits!.checked, visits!.disabled]).toEqual([true, false]));
  expect(asked.join()).not.toContain('/analytics/');
  expect(said()).toEqual(['Could not update the comments setting', 'Could not update analytics setting']);
});

test('a table that only lies in the folder is seen before it goes out', async () => {
  const files = [
    { path: 'members.csv', size: 9, isUnlinked: true },
    { path: 'index.html', size: 9 },
  ];
  answers[`GET ${FOLDER}/publish/files`] = { files };
  await open({ filePath: undefined });
  // One unlinked file is enough to open the list. Name and remark stand in neighbouring elements
  // without a space, hence the joined words.
  await soon(() => sheet().querySelector('details[open] li')?.textContent).toContain(
    'members.csvNo page leads',
  );
});

test('the name that is asked for may move the pages: what was typed is saved before', async () => {
  answers['GET /auth/me'] = { nameToConfirm: true, displayName: 'Ada' };
  answers['PATCH /account/profile'] = {};
  const whileMoving = async <T,>(change: () => Promise<T>) => {
    // The mark goes into the same list as the requests, so the order of the two can be checked.
    asked.push('saved');
    return change();
  };
  await open({}, { whileMoving });
  await press('That’s right');
  const steps = () => asked.flatMap((one) => /^(?:saved|PATCH)/.exec(one) ?? []);
  await soon(steps).toEqual(['saved', 'PATCH']);
});

test('a page at the top can be taken back although nobody could say whether it is live', async () => {
  const route = '/workspaces/ws/publish-root/file';
  // Replaces all the usual answers: asking for the status fails, while taking the page back works.
  answers = { [`GET ${route}?file=p.html`]: 500, [`DELETE ${route}`]: { success: true } };
  const props = { wsSlug: 'ws', file: 'p.html', save: async () => true, onClose() {} };
  flushSync(() => root.render(<RootFilePublishOverlay {...props} />));
  await press('Unpublish');
  await soon(said).toHaveLength(1);
  expect(asked.at(-1)).toBe(`DELETE ${route} {"file":"p.html"}`);
  expect(button('Unpublish')).toBeUndefined();
});
