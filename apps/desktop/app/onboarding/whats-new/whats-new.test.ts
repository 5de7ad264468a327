// Who is told what is new, and when.
import { expect, test } from 'vitest';
import { NEW_ACCOUNT_WINDOW_MS } from '../tips/facts.ts';
import {
  ANNOUNCEMENTS,
  type Announcement,
  cardsFor,
  isAnnouncementFor,
  type NewsReader,
  RETURNING_MIN_AGE_MS,
} from './announcements.ts';
import { type GateFacts, whatsNewGate } from './gate.ts';
import { readLocalSeen, writeLocalSeen } from './local-seen.ts';

/**
 * Checks the rules behind the news without drawing anything: whom an announcement is for, which of
 * its cards are left, what the gate answers, and what a device remembers. The time is handed in as
 * data: `NOW` stands still and `before` dates an account from it, so limits are tried to the
 * millisecond. The gate's tests begin with `READY`, which passes, and spoil some of its facts. The
 * last test alone runs over the real `ANNOUNCEMENTS`, so a card added there can change what it
 * expects.
 */
const NOW = Date.parse('2026-06-01T12:00:00Z');
const before = (ms: number) => new Date(NOW - ms).toISOString();

test.each<[string, Partial<Announcement>, Partial<NewsReader> | null, boolean]>([
  ['a feature that it needs is off', { requires: ['chat', 'video'] }, null, false],
  ['all that it needs is there', { requires: ['chat'] }, null, true],
  ['another one has told the same', { coveredBy: ['old'] }, { seen: ['old'] }, false],
  ['they have seen it themselves', { coveredBy: ['old'] }, { seen: ['old', 'news'] }, true],
  [
    'they came a moment too late to return',
    { audience: 'returning' },
    { createdAt: before(RETURNING_MIN_AGE_MS - 1) },
    false,
  ],
  ['they return', { audience: 'returning' }, { createdAt: before(RETURNING_MIN_AGE_MS) }, true],
  ['nobody knows since when they are here', { audience: 'returning' }, { createdAt: 'long ago' }, true],
])('%s', (_, news, reader, isFor) => {
  const announcement = { id: 'news', cards: [], ...news };
  // A null reader stays null, and then only the features decide. Otherwise the row overrides an
  // empty `seen`. Since the announcement's own id is `news`, having seen `['old', 'news']`
  // outweighs `coveredBy`, while `['old']` alone doesn't.
  const read = reader && { seen: [], now: NOW, ...reader };
  expect(isAnnouncementFor(announcement, { chat: true }, read)).toBe(isFor);
});

test('cards that show nothing new here are left out', () => {
  const [edit, chat, video] = [
    { id: 'edit', words: 'edit', tryIt: 'show-editing', skipIfSeen: 'old' },
    { id: 'chat', words: 'chat', tryIt: 'chat-ask', needs: 'chat' },
    { id: 'video', words: 'video', tryIt: 'video-make', needs: 'video' },
  ] as const;
  const news: Announcement = { id: 'news', cards: [edit, chat, video] };
  // `toBe` asks for the very same object, not for an equal one. Without features handed in, even
  // the cards that need some stay.
  expect(cardsFor(news, null)).toBe(news);
  // What was seen may arrive as something other than a list. The string `'old'` counts as nothing
  // seen, so the first card stays.
  expect(cardsFor(news, 'old', { chat: true, video: true })).toBe(news);
  // The number in the list does no harm. `edit` goes because `old` was seen, `video` because its
  // feature is missing, and `chat` is left.
  expect(cardsFor(news, ['old', 3], { chat: true }).cards).toEqual([chat]);
  expect(cardsFor(news, ['old'], {}).cards).toEqual([]);
});

/**
 * All that the gate needs to say `show`. The account is exactly as old as the window for new ones,
 * which is just enough: one millisecond less gives `new-account` below.
 */
const READY: GateFacts = {
  announcementId: 'news:pages',
  automated: false,
  user: { id: 'ada', seenAnnouncements: [], createdAt: before(NEW_ACCOUNT_WINDOW_MS) },
  flagsKnown: true,
  locallySeen: false,
  shownThisSession: false,
  tourRanThisSession: false,
  tipShownThisSession: false,
  introRanThisSession: false,
  signedInThisSession: true,
  now: NOW,
  tourPending: false,
  introPending: false,
  busy: false,
  visible: true,
};
const ada = READY.user!;

test.each<[string, Partial<GateFacts>]>([
  ['never bad-id', { announcementId: 'what is new' }],
  ['never automated', { automated: true }],
  ['never no-user', { user: null }],
  ['never guest', { user: { ...ada, isGuest: true, seenAnnouncements: undefined } }],
  ['wait loading-flags', { flagsKnown: false }],
  ['never seen', { locallySeen: true }],
  ['wait loading-profile', { user: { ...ada, seenAnnouncements: undefined } }],
  ['never seen', { user: { ...ada, seenAnnouncements: ['news:pages'] } }],
  ['never shown-this-session', { shownThisSession: true }],
  ['never tour-ran', { tourRanThisSession: true }],
  ['never tip-ran', { tipShownThisSession: true }],
  ['never intro-ran', { introRanThisSession: true }],
  ['never new-account', { user: { ...ada, createdAt: before(NEW_ACCOUNT_WINDOW_MS - 1) } }],
  ['wait tour-pending', { tourPending: true }],
  ['wait intro-pending', { introPending: true }],
  ['wait busy', { busy: true }],
  ['wait hidden', { visible: false }],
  ['show', {}],
])('%s', (answer, facts) => {
  // `show` comes without a reason, so joining leaves a space at its end, which `trim` takes off.
  const { verdict, reason } = whatsNewGate({ ...READY, ...facts });
  expect([verdict, reason].join(' ').trim()).toBe(answer);
});

test('what can never come isn’t waited for, and what is loading comes before what is going on', () => {
  // Five obstacles at once. Each call below removes the one that was named before it, so the list
  // of reasons is the order in which the gate checks.
  const all = { flagsKnown: false, busy: true, visible: false, tourPending: true, shownThisSession: true };
  const reasonOf = (facts: Partial<GateFacts>) => whatsNewGate({ ...READY, ...all, ...facts }).reason;
  expect([
    reasonOf({ user: { ...ada, isGuest: true } }),
    reasonOf({}),
    reasonOf({ flagsKnown: true, user: { ...ada, seenAnnouncements: undefined } }),
    reasonOf({ flagsKnown: true }),
    reasonOf({ flagsKnown: true, shownThisSession: false }),
  ]).toEqual(['guest', 'loading-flags', 'loading-profile', 'shown-this-session', 'tour-pending']);
});

test('a device keeps the newest twenty of each person, and leaves the others alone', () => {
  let text = JSON.stringify({ ben: ['kept'], ada: ['not an id!', 7, 'first'] });
  // Reading drops what isn't an id, such as `'not an id!'` and 7. Text that can't be parsed, or
  // nobody signed in, gives an empty list instead of an error.
  expect([readLocalSeen(text, 'ada'), readLocalSeen('{', 'ada'), readLocalSeen(text, null)]).toEqual([
    ['first'],
    [],
    [],
  ]);
  // Each id is written twice and must be kept once. With `first` from before there would be 21, so
  // that oldest one falls out and `n0` to `n19` stay.
  for (let at = 0; at < 20; at++) text = writeLocalSeen(writeLocalSeen(text, 'ada', `n${at}`), 'ada', `n${at}`);
  expect(readLocalSeen(text, 'ada')).toEqual(Array.from({ length: 20 }, (_, at) => `n${at}`));
  expect(readLocalSeen(text, 'ben')).toEqual(['kept']);
  // A list is valid JSON, but not what is kept here. Writing starts anew instead of failing.
  expect(writeLocalSeen('[1]', 'ada', 'n')).toBe('{"ada":["n"]}');
});

test('without a model and without a service, only what a page can do by itself is news', () => {
  // No features and no reader: cards that need a feature fall away, and so do announcements that
  // require one.
  const shown = ANNOUNCEMENTS.flatMap((news) =>
    isAnnouncementFor(news, {}) ? cardsFor(news, [], {}).cards.map(({ id }) => id) : [],
  );
  expect(shown).toEqual(['edit']);
});
