/*
 * Drives the shell's session code in a browser, with its real storage, address bar and IndexedDB,
 * while requests and file writes are stubbed where a test needs them. The cases follow a person
 * through guest days, the invitation gate, a change of workspace, signing out and the return from
 * a provider's page. The stores are module state that outlives a test, so hooks or closing lines
 * put several of them back. Much of the tested work goes on after the call returns, which is why
 * many expectations poll.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { branding, setBranding } from '../../core/account/branding.ts';
import { hasPriorRealSession, KNOWN_ACCOUNT_KEY, markRealAuth } from '../../core/account/prior-session.ts';
import { currentNotices, showToast } from '../../core/kit/notices/notices.ts';
import { hasWordsForOthers } from '../../core/session/kept-of-person.ts';
import { type CurrentUser, session } from '../../core/session/session.ts';
import { detectLocale, storeLocale } from '../../core/words/translate.ts';
import {
  activeWorkspace,
  allWorkspaces,
  type WorkspaceSummary,
} from '../../core/workspace/active-workspace.ts';
import { LAST_WORKSPACE_KEY } from '../../core/workspace/workspace-item.ts';
import { PENDING_PROMPT_KEY } from '../../create/onboarding/feed-stash.ts';
import { loadDrafts } from '../../drive/files/drafts/page-draft.ts';
import { openPageCopy } from '../open-page/changes/page-copy.ts';
import { closeOpenFile } from '../open-page/close-page.ts';
import { setLivePage } from '../open-page/live-page.ts';
import { type OpenFile, openFile } from '../open-page/open-file.ts';
import { pageEdited } from '../open-page/saving/autosave.ts';
import { place } from '../place/place.ts';
import { onWorkspaceDeleted, switchToWorkspace } from '../workspaces/switch-workspace.ts';
import { forgetPerson } from './forget-person.ts';
import { askToSignUp, signUpAsk } from './guests/sign-up-ask.ts';
import { installPeople } from './install-people.ts';
import { installInvitationGate, invitationGateState } from './invitation-gate.ts';
import { languageRows } from './language-menu.tsx';
import { keepUser, lastPersonId, USER_CACHE_KEY } from './last-session.ts';
import { goOnAs } from './outer-oauth-return.tsx';

/**
 * The address of the test page itself. Tests move the address without loading anything, and the
 * hook below brings it back.
 */
const home = location.pathname + location.search;
/**
 * Without `isGuest` this is somebody with an account; guests are made by spreading it and adding
 * the mark.
 */
const mia: CurrentUser = { id: 'mia', displayName: 'Mia', email: 'mia@a.test' };
/**
 * `more` is spread last and so wins over the defaults: `workspace('mia', { kind: 'PERSONAL' })`
 * has the id `ws-mia` and isn't `STANDARD`.
 */
const workspace = (slug: string, more: Partial<WorkspaceSummary> = {}): WorkspaceSummary => ({
  id: `ws-${slug}`,
  slug,
  name: slug,
  publicId: slug,
  role: 'OWNER',
  kind: 'STANDARD',
  color: '#111',
  avatarUrl: null,
  publicUnpublishedAt: null,
  ...more,
});

// Emptied before each test, so that keys from an earlier one can't decide its outcome.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  history.replaceState(null, '', home);
});

// The last column lists the requests that are expected: one that saves the language for an
// account, none for a guest.
test.each([
  ['somebody with an account', mia, [['PATCH', '/api/v1/account/profile', '{"locale":"de"}']]],
  ['a guest', { ...mia, isGuest: true }, []],
])('a language is kept in the account of %s', async (_, user, kept) => {
  const asked: unknown[] = [];
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    // Wrapping the body in a `Response` reads it as text whatever kind of body it is; the address
    // is cut down to its path, so the host doesn't matter.
    asked.push([method, new URL(address, location.href).pathname, await new Response(body).text()]);
    return Response.json({});
  });
  session.set({ user, authChecked: true });
  const setLocale = vi.fn();
  const row = languageRows({ t: String, locale: 'en', setLocale } as never).find(
    ({ id }) => id === 'language-de',
  )!;
  (row as { onSelect(): void }).onSelect();
  expect(setLocale).toHaveBeenCalledWith('de');
  await expect.poll(() => asked).toEqual(kept);
  session.set({ user: null, authChecked: true });
});

test('a guest who has made an account in another window has one here, too', async () => {
  vi.stubGlobal('fetch', async () => Response.json({}));
  const guest = { ...mia, email: null, isGuest: true };
  session.set({ user: guest, authChecked: true });
  const end = installPeople();
  askToSignUp('publish', { action: () => {} });
  // Browsers send `storage` events to the other windows, never to the one that wrote. The test
  // therefore writes the kept user itself and sends the event by hand, as if another window had
  // done it.
  const hear = (user: CurrentUser) => {
    keepUser(user);
    window.dispatchEvent(new StorageEvent('storage', { key: USER_CACHE_KEY }));
  };
  // Only the last of the three has both the guest's id and no guest mark. The first is still a
  // guest and the second is another person, so neither is a reason to turn this guest into an
  // account.
  hear({ ...guest, displayName: 'Somebody' });
  hear({ ...mia, id: 'ben', isGuest: false });
  hear({ ...mia, isGuest: false });
  await expect.poll(() => session.get().user).toEqual({ ...mia, isGuest: false });
  // The ask that was opened above is withdrawn as well, as there is no guest left to ask.
  expect(signUpAsk.get()).toBeNull();
  end();
  session.set({ user: null, authChecked: true });
  // Undefined stands for "not decided yet", which the gate's tests below expect to start from.
  invitationGateState.set(undefined);
});

describe('the invitation gate', () => {
  // Read while the tests are being collected, before any of them changes the branding, so the hook
  // can restore it.
  const standard = branding();
  // Does nothing until a gate is installed, so the hook can call it even if a test fails earlier.
  let end = () => {};
  afterEach(() => {
    end();
    setBranding(standard);
    invitationGateState.set(undefined);
  });

  // A field that is left out means nobody signed in, no code typed, no known account or no request
  // expected. The number of `answers` is also the number of requests that the gate has to make.
  interface Case {
    path?: string;
    user?: CurrentUser;
    passed?: boolean;
    known?: boolean;
    /** What the service answers each time; null for no usable answer. */
    answers?: ({ enabled?: boolean; verified?: boolean } | null)[];
  }

  // Cases without `answers` have to be settled without asking the service. A known device is let
  // in that way, but not at `/signup`, where it is asked about like any other. One unusable answer
  // leads to a second request, and two of them leave the gate shut.
  test.each<[string, Case, string]>([
    ['a guest', { user: { ...mia, isGuest: true } }, 'verified'],
    ['a tab that has typed a code', { passed: true }, 'verified'],
    ['a device with an account', { known: true }, 'verified'],
    [
      'a device with an account, signing up',
      { known: true, path: '/signup', answers: [{ enabled: true }] },
      'blocked',
    ],
    ['whom the service knows', { answers: [{ enabled: true, verified: true }] }, 'verified'],
    ['anybody where the service says nothing', { answers: [{}] }, 'disabled'],
    ['a second try', { answers: [null, { enabled: true, verified: true }] }, 'verified'],
    ['no answer at all', { answers: [null, null] }, 'blocked'],
  ])('%s: %j', async (_who, { path, user, passed, known, answers = [] }, state) => {
    // A null answer is sent as a proper response whose JSON is null, not as a failed request.
    const asked = vi
      .spyOn(window, 'fetch')
      .mockImplementation(async () => Response.json(answers.shift() ?? null));
    // Counted now, because each request takes an answer off the list and it would be empty by the
    // end.
    const count = answers.length;
    if (path) history.replaceState(null, '', path);
    if (passed) sessionStorage.setItem('lx_gate_passed', '1');
    if (known) markRealAuth('mia@a.test');
    setBranding({ ...standard, invitationOnlyMode: true });
    // The gate is installed while the sign-in check is still open and must decide nothing yet. The
    // change of the session two lines on is what sets it going.
    session.set({ user: null, authChecked: false });
    end = installInvitationGate();
    expect(invitationGateState.get()).toBeUndefined();
    session.set({ user: user ?? null, authChecked: true });
    await expect.poll(invitationGateState.get).toBe(state);
    expect(asked).toHaveBeenCalledTimes(count);
  });

  test('an answer that comes after a sign-in changes nothing', async () => {
    // Holds the answer back until the person has signed in, which fixes the order that this test
    // is about.
    const late = Promise.withResolvers<Response>();
    vi.spyOn(window, 'fetch').mockReturnValue(late.promise);
    setBranding({ ...standard, invitationOnlyMode: true });
    session.set({ user: null, authChecked: true });
    end = installInvitationGate();
    session.set({ user: mia, authChecked: true });
    late.resolve(Response.json({ enabled: true }));
    // A poll would pass at once, since the state is already right. The pause gives the late answer
    // time to change it, if it could.
    await new Promise((resolve) => setTimeout(resolve, 30));
    expect(invitationGateState.get()).toBe('verified');
  });
});

describe('another workspace', () => {
  const [team, own, other] = [workspace('team'), workspace('mia', { kind: 'PERSONAL' }), workspace('other')];
  const disk: Record<string, string> = {};

  beforeEach(async () => {
    vi.stubGlobal('veskarune', {
      async writeFile(path: string, content: string) {
        disk[path] = content;
        return { success: true };
      },
    });
    await loadDrafts();
    // The person's own workspace stands last on purpose: after the deletion `other` comes first,
    // so the test shows that the kind decides and not the place in the list.
    allWorkspaces.set([team, other, own]);
    activeWorkspace.set(team);
  });
  // Throws the open page away, so that its edits don't reach into the next test.
  afterEach(() => closeOpenFile({ discard: true }));

  test('the words of the page that was open are in its file, and the new workspace is on screen', async () => {
    const file: OpenFile = {
      opening: 1,
      openedAt: 0,
      filePath: 'team/a.html',
      fileName: 'a.html',
      content: '<p>Hello</p>',
      isDirty: false,
      permissions: { write: true },
      effectiveRole: 'OWNER',
      isSystemGenerated: false,
    };
    const page = openPageCopy(file, null);
    setLivePage(page);
    openFile.set(file);
    // Nothing is awaited between this edit and the switch, so the switch begins with words that
    // aren't in the file yet.
    page.take('<p>Hello, world</p>', 'test');
    pageEdited(page);

    // `slide=2` belongs to the page that is left behind; the address expected below no longer has
    // it.
    history.replaceState(null, '', '/app/team/a.html?slide=2');
    await switchToWorkspace(other);
    expect(openFile.get()).toBeNull();
    // The page is closed as soon as the switch has ended, but the write may land later, so it is
    // polled for.
    await expect.poll(() => disk['team/a.html']).toContain('Hello, world');
    expect(activeWorkspace.get()).toBe(other);
    expect(place.get().driveDest).toBe('files');
    expect(location.pathname + location.search).toBe('/app/other/?view=files');
    expect(localStorage.getItem(LAST_WORKSPACE_KEY)).toBe(other.id);
  });

  test('a request that waits keeps the address of its flow', async () => {
    history.replaceState(null, '', '/app/team/?onboarding=AI-prompt&category=art');
    // The waiting prompt makes the difference: with it the query survives and only the slug
    // changes, while the test above ends in the file list.
    sessionStorage.setItem(PENDING_PROMPT_KEY, 'A poster');
    await switchToWorkspace(other);
    expect(location.pathname + location.search).toBe('/app/other/?onboarding=AI-prompt&category=art');
    expect(place.get().driveDest).toBeNull();
  });

  test('after a deletion, people are in their own', async () => {
    await onWorkspaceDeleted(team.id);
    expect(activeWorkspace.get()).toBe(own);
    expect(allWorkspaces.get()).toEqual([other, own]);
  });

  test('whoever asks last is in that workspace', async () => {
    // Both calls start in the same turn, so the second begins before the first has ended.
    await Promise.all([switchToWorkspace(own), switchToWorkspace(other)]);
    expect(activeWorkspace.get()).toBe(other);
  });
});

test('what was kept of somebody’s work is gone for the next person; unsent words wait for who has not signed out', () => {
  const [words, others] = ['lx.analysisWords:mia:/ds/1', 'lx.analysisWords:ben:/ds/1'];
  const post = 'lx_post_words:mia:ws-1';
  const declined = 'lx_legacy_form_declined:/mia/Form.html';
  const ofWork = ['lx_save_folders', 'lx_motion_export:mia/Heart.html', 'lx_left', declined];
  for (const key of [words, others, post, ...ofWork]) localStorage.setItem(key, '{}');
  // Looks only at the families of keys written above, so that other keys can't disturb the
  // comparison. `_le` covers both `lx_left` and `lx_legacy_form_declined`.
  const left = () =>
    Object.keys(localStorage).filter((key) => /^lx(?:\.analysis|_post_w|_save_f|_motion_e|_le)/.test(key));
  // With `keepDrafts` the four keys in `ofWork` go, while the unsent words of both people stay.
  forgetPerson({ keepDrafts: true });
  expect(left().sort()).toEqual([others, words, post]);
  // Mia counts because of the `lx_post_words` entry. Ben has only an `lx.analysisWords` entry, and
  // that kind doesn't count here.
  expect([hasWordsForOthers('mia'), hasWordsForOthers('ben')]).toEqual([true, false]);
  // The second call goes without `keepDrafts` and with mia in the session: mia's words are dropped
  // and ben's stay.
  session.set({ user: mia, authChecked: true });
  // These notices never run out by themselves, so one that is missing below was taken away.
  const message = { durationMs: Number.POSITIVE_INFINITY };
  showToast('Signed out', message);
  showToast('Mia’s mail wasn’t sent', { ...message, action: { label: 'Open it', onClick: () => {} } });
  forgetPerson();
  expect(left()).toEqual([others]);
  const { toasts } = currentNotices();
  expect([toasts.at(-1)?.message, toasts.filter(({ action }) => action)]).toEqual(['Signed out', []]);
});

test('signing out drops the databases of the person, and no other', async () => {
  const make = (name: string) =>
    new Promise<void>((resolve) => {
      // Opening a name that doesn't exist creates the database. It is closed again at once,
      // because an open connection would hold up its deletion.
      const opening = indexedDB.open(name);
      opening.onsuccess = () => {
        opening.result.close();
        resolve();
      };
    });
  await Promise.all(['yjs-page', 'veskarune-x', 'somebody-else'].map(make));
  localStorage.setItem('lx.tm.sent.v3.mia', '1');
  markRealAuth('mia@a.test');
  forgetPerson();
  const names = async () => (await indexedDB.databases()).map(({ name }) => name);
  // Databases are deleted in the background, so their names can still be listed for a moment.
  await expect.poll(names).not.toContain('yjs-page');
  expect(await names()).not.toContain('veskarune-x');
  expect(await names()).toContain('somebody-else');
  // Clearing the two storages doesn't touch IndexedDB, so this one has to be removed by hand.
  indexedDB.deleteDatabase('somebody-else');
  expect(localStorage.getItem('lx.tm.sent.v3.mia')).toBeNull();
  // That an account was used on this device outlasts signing out; the gate's tests let a device in
  // by the same mark.
  expect([hasPriorRealSession(), localStorage.getItem(KNOWN_ACCOUNT_KEY)]).toEqual([true, '1']);
});

test.each([
  ['speaks the language of the account', { user: { ...mia, locale: 'fr' } }, 'fr'],
  [
    'stays as it is for an account that has just been made',
    { user: { ...mia, locale: 'en' }, isNewUser: true },
    'de',
  ],
  ['stays as it is for a guest', { user: { ...mia, locale: 'en', isGuest: true } }, 'de'],
  ['stays as it is when the account names none', { user: mia }, 'de'],
])('after a sign-in that loads another page, the app %s', (_which, answer, language) => {
  // German is the language beforehand, and no account in the table names it. A result of `de`
  // therefore means that the sign-in left the language alone.
  storeLocale('de');
  goOnAs({ token: 't', ...answer }, '/app');
  expect(detectLocale()).toBe(language);
  storeLocale('en');
});

// Only the second address is rewritten: `/app/guest-1/` with nothing but a query becomes
// `/app/mia/`. The address of a page below the guest's slug is passed on as it came, and ben's
// isn't touched by the renames at all.
test.each([
  ['a page of the guest', true, '/app/guest-1/Jam/index.html', '/app/guest-1/Jam/index.html'],
  ['the guest’s files', true, '/app/guest-1/?view=files', '/app/mia/?view=files'],
  ['the files of somebody else with an account', false, '/app/ben/?view=files', '/app/ben/?view=files'],
])('back from a provider’s page, on the way to %s', (_which, isGuest, next, goesTo) => {
  // Puts somebody else down as the last person here, a guest or not, before mia comes back signed
  // in.
  keepUser({ ...mia, id: 'before', isGuest });
  const workspaceSlugRenames = [{ oldSlug: 'guest-1/Jam', newSlug: 'mia/Jam' }];
  expect(goOnAs({ token: 't', user: mia, workspaceSlugRenames }, next)).toBe(goesTo);
  // Whatever a person with an account has left here is forgotten at the next start.
  expect(lastPersonId()).toBe(isGuest ? 'mia' : 'before');
});
