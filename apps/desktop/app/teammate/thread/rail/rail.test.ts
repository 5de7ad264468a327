import { expect, test } from 'vitest';
import type { Translate } from '../../../core/words/translate.ts';
import { ago, BEN, receivedAsk, sentAsk, sentTarget, target } from '../scripted/records.ts';
import type { TeammateThread } from '../view-model/thread.ts';
import { folderList } from './folder-list.ts';
import { chatOrder, railView } from './rail-view.ts';
import { type RailWords, railTime, rowName, subLine } from './rail-words.ts';
import { sharingWords } from './sharing-words.ts';

/** "arrived Ben": the end of the key, and what was filled in. */
const t: Translate = (key, given = {}) =>
  [
    key.replace(/^teammate\w*\.(?:thread\.|main\.)?(?:rail\.)?/, ''),
    ...Object.values(given).map((value) => (typeof value === 'function' ? value('en') : value)),
  ].join(' ');

/**
 * Only "self" before the colon changes the kind; every other prefix gives a person, so a test for
 * a team or a client has to pass its kind in more, which is spread last and wins. What follows the
 * colon becomes the userId, and the bare key "self" has none.
 */
function thread(key: string, more: Partial<TeammateThread> = {}): TeammateThread {
  const [kind, userId] = key.split(':');
  const isSelf = kind === 'self';
  return {
    key,
    kind: isSelf ? 'self' : 'person',
    section: isSelf ? 'computers' : 'people',
    name: 'Ben Okafor',
    ...(userId && { userId }),
    received: [],
    sent: [],
    open: 0,
    lastAt: 0,
    ...more,
  };
}

/** However late it is while the tests run, the same day goes on for a while. */
const NOON = new Date().setHours(12, 0, 0, 0);

const words: RailWords = {
  t,
  locale: 'en',
  now: NOON,
  deviceId: 'here',
  thisComputer: false,
  computerLine: 'shares Plans',
  // The known ids are reached through sentTarget('known') and receivedAsk('known') in the table
  // below; any other id has no name, as with a file that isn't there yet.
  fileName: (id) => (id === 'delivery-known' ? 'Lease.pdf' : undefined),
  sentName: (id) => (id === 'known-target' ? 'Plan.pdf' : undefined),
};

test('whoever waits stands on top, the newest first', () => {
  // The thread with the latest time, 9, has nothing open and so goes last; the two that wait are
  // sorted by time, 5 before 2.
  const some = [
    thread('a:1', { lastAt: 9 }),
    thread('b:2', { open: 1, lastAt: 2 }),
    thread('c:3', { open: 2, lastAt: 5 }),
  ];
  expect(chatOrder(some).map(({ key }) => key)).toEqual(['c:3', 'b:2', 'a:1']);
});

test('a changed key goes before a new device, and what has no thread stands above all', () => {
  const notice = (userId: string, deviceId: string, more = {}) => ({
    userId,
    deviceId,
    own: false,
    needsConfirm: true,
    ...more,
  });
  // Each entry meets another rule. Ben's device must not replace his safety warning, and Zoe,
  // warned of twice, gets one row. The notice for "nobody" is dropped, being neither the person's
  // own nor tied to a thread, and "quiet" is skipped as it needs no confirming.
  const news = {
    warnings: [{ userId: 'ben' }, { userId: 'zoe' }, { userId: 'zoe' }],
    notices: [
      notice('ben', 'mac'),
      notice('cleo', 'pad'),
      notice('nobody', 'tv'),
      notice('me', 'phone', { own: true, name: 'Phone' }),
      notice('me', 'quiet', { own: true, needsConfirm: false }),
    ],
  };
  const people = [thread('p:ben'), thread('p:cleo')];
  const view = railView([...people, thread('self')], news);
  expect(view.attention).toMatchObject({
    'p:ben': { k: 'safety' },
    'p:cleo': { k: 'their-device' },
    self: { k: 'own-device', device: 'Phone' },
  });
  expect(view.top).toEqual([{ k: 'safety', userId: 'zoe' }]);
  // Without the person's own thread the notice has no row to sit on and moves above the threads.
  // It comes last because warnings are entered before notices.
  expect(railView(people, news).top.at(-1)).toEqual({ k: 'own-device', device: 'Phone', deviceId: 'phone' });
});

const sent = (...targets: ReturnType<typeof target>[]) => ({ sent: [sentAsk('a', 'x', { targets })] });
const connection = { id: 'c', status: 'ACTIVE', label: 'Haas', role: null } as NonNullable<
  TeammateThread['connection']
>;
const declined = target('t', { status: 'declined', decidedAt: ago(1) });

/**
 * The last minute of the same local day as NOON, so it lies ahead and still counts as today. The
 * ISO form is in UTC but names the same instant.
 */
const tonight = new Date(new Date(NOON).setHours(23, 59)).toISOString();
const LATER = { status: 'APPROVED', scheduled: { at: tonight, ready: true } } as const;

// Each entry gives the expected words, what differs from an empty thread, and a key where it isn't
// Ben's. Neighbours often differ in one fact: a declined ask with decidedAt reads "declined" and
// without it "over", and the label Haas is shown unless the thread has that name too.
test.each<[said: string, more: Partial<TeammateThread>, key?: string]>([
  ['noApp', {}],
  ['askFor', { person: BEN }],
  ['invitedYou Ben', { pinned: true }],
  ['waiting Ben', sent(target('t'))],
  ['waitingSelf', sent(target('t')), 'self'],
  ['waitingTeam', { ...sent(target('t')), kind: 'team' }],
  ['arrived Ben', sent(sentTarget('t'))],
  ['Lease.pdf', sent(sentTarget('known'))],
  ['couldnt Ben', sent(declined)],
  ['couldntTeam', { ...sent(declined), kind: 'team' }],
  [`${'ä'.repeat(59)}`, { open: 1, received: [receivedAsk('a', `${'ä'.repeat(59)}🙂`)] }],
  ['sent', { received: [receivedAsk('a', 'x', { target: { status: 'SENT' } })] }],
  ['sentFile Plan.pdf', { received: [receivedAsk('known', 'x', { target: { status: 'SENT' } })] }],
  ['sentAuto', { received: [receivedAsk('a', 'x', { target: { status: 'SENT', auto: true } })] }],
  ['later.goes Ben later.when.today 11:59 PM', { received: [receivedAsk('a', 'x', { target: LATER })] }],
  ['declined', { received: [receivedAsk('a', 'x', { target: { status: 'DECLINED', decidedAt: ago(1) } })] }],
  ['over', { received: [receivedAsk('a', 'x', { target: { status: 'DECLINED' } })] }],
  ['team', { kind: 'team' }],
  ['self', {}, 'self'],
  ['selfAgent', { askingDeviceId: 'phone' }, 'self:phone'],
  ['pending', { kind: 'client', connection: { ...connection, status: 'PENDING' } }],
  ['Haas', { kind: 'client', connection }],
  ['client', { kind: 'client', connection, name: 'Haas' }],
  ['firm', { kind: 'firm', connection }],
  ['conn.yourRole.named Accountant', { kind: 'firm', connection: { ...connection, role: 'Accountant' } }],
])('a row says "%s"', (said, more, key = 'person:ben') => {
  // No attention is passed, since it would win over every case in the table.
  expect(subLine(thread(key, more), undefined, words)).toBe(said);
});

test('one’s own computers and the team have names of their own', () => {
  const named = (key: string, more: Partial<TeammateThread>, here = {}) =>
    rowName(thread(key, more), { ...words, ...here });
  expect(named('self', { name: 'Mac' })).toBe('myNamed Mac Mac');
  expect(named('self', { name: 'Mac' }, { thisComputer: true })).toBe('myComputers');
  expect(named('self:x', { name: '', askingDeviceId: 'x' })).toBe('myDevice otherDevice otherDevice');
  expect(named('team:a', { kind: 'team', name: 'Harbour' })).toBe('everyoneAt Harbour');
  expect(named('team:a', { kind: 'team', name: '' })).toBe('everyone');
  expect(subLine(thread('self'), undefined, { ...words, thisComputer: true })).toBe('shares Plans');
});

test('a time is a clock today, then a weekday, then a date', () => {
  const now = new Date(2026, 2, 12, 18, 30).getTime();
  // Some versions of Intl put a narrow no-break space before PM, so all white space is made plain
  // first.
  const hours = (count: number) => railTime(now - count * 3_600_000, now, 'en').replace(/\s/g, ' ');
  // Both 143 and 144 hours back fall on Friday, 6 March. The first is still under six days and
  // gets the weekday; the second is exactly six days and gets the date.
  expect([hours(1), hours(24), hours(143), hours(144)]).toEqual(['5:30 PM', 'Wed', 'Fri', 'Mar 6']);
});

test('what is shared is said in a sentence', () => {
  // Two names make a finished phrase with "and". Once more follow, the names are joined by commas
  // alone, because the sentence goes on with the number left over.
  expect(folderList(['A', 'B'], 'en')).toEqual({ folders: 'A and B', more: 0 });
  expect(folderList(['A', 'B', 'C', 'D'], 'en')).toEqual({ folders: 'A, B', more: 2 });
  // What is given in more changes the state, while teamId is separate so that null can stand for a
  // person without a team.
  const say = (teamNames: string[], more = {}, teamId: string | null = 'a') =>
    sharingWords(
      { state: { paused: false, folders: [], ...more } },
      { teamId, teamName: 'Harbour', teamNames },
      t,
      'en',
    );
  expect(say(['A'], { paused: true })).toBe('share.home.paused');
  expect(say(['A'])).toBe('sharingNames Harbour A');
  expect(say(['A', 'B', 'C'])).toBe('sharingMore Harbour A, B 1');
  expect(say([])).toBe('sharingNothing Harbour');
  expect(say([], {}, null)).toBe('sharingNone');
});
