/*
 * Checks with tables of cases what the mark shows for a given state, which words its titles turn
 * into, and how times and names are written. The view is handed its time, so a fixed T serves as
 * the clock and no timer has to be faked. Cases for the view spread their differences over REST
 * and compare just the fields they name, while the other tables compare the whole result.
 */
import { expect, test } from 'vitest';
import { safeWho } from './safe-who.ts';
import { companionSeconds, companionTitleKey } from './titles.ts';
import {
  COMPANION_FRAME_MS,
  COMPANION_LOOK_GIVE_UP_MS,
  type CompanionState,
  type CompanionTitle,
  type CompanionView,
  companionView,
} from './view.ts';

const T = 1_000_000;
/**
 * Signed in with nothing going on, so a case states just what differs from it.
 */
const REST: CompanionState = {
  signedIn: true,
  paused: false,
  needs: {},
  looking: null,
  sending: null,
  moment: null,
  foundUntil: null,
  fillAt: null,
  reducedMotion: false,
};
const looking = (ms: number) => ({ looking: { since: T - ms } });
const sent: CompanionTitle = { kind: 'sent', who: 'Ben' };

// A look of 9,950 ms is shown as 9,900 and changes at 10,000, which is T + 50; one of 12,345 ms is
// shown as 12,000 and changes at 13,000, which is T + 655. When the icon has played for 70 ms, its
// frame 1 would end at T + 50, but the look's next tenth comes sooner, at T + 30.
test.for<[name: string, Partial<CompanionState>, Partial<CompanionView>]>([
  ['nothing', {}, { icon: 'idle', title: null, badge: 0, nextAt: null }],
  ['signed out', { signedIn: false, needs: { a: 1 } }, { icon: 'signed-out', badge: 0, title: null }],
  [
    'paused',
    { paused: true, needs: { a: 1 }, ...looking(5) },
    { icon: 'paused', badge: 1, title: null, frame: null },
  ],
  ['a look that begins', looking(0), { title: { kind: 'looking', ms: null }, nextAt: T + 100 }],
  ['a short look', looking(9_950), { title: { kind: 'looking', ms: 9_900 }, nextAt: T + 50 }],
  ['a long look', looking(12_345), { title: { kind: 'looking', ms: 12_000 }, nextAt: T + 655 }],
  ['a lost look', looking(COMPANION_LOOK_GIVE_UP_MS), { title: null, nextAt: null, icon: 'idle' }],
  ['the icon that plays', { ...looking(70), fillAt: T - 70 }, { icon: 'looking', frame: 1, nextAt: T + 30 }],
  [
    'the icon that has played',
    { ...looking(900), fillAt: T - 8 * COMPANION_FRAME_MS },
    { icon: 'idle', frame: null },
  ],
  [
    'less motion',
    { ...looking(70), fillAt: T - 70, reducedMotion: true, needs: { a: 1 } },
    { icon: 'waiting', frame: null },
  ],
  ['found', { ...looking(70), fillAt: T, foundUntil: T + 20 }, { icon: 'found', frame: null, nextAt: T + 20 }],
  [
    'a moment over a send',
    { moment: { until: T + 9, title: sent }, sending: { since: T, pct: 4 } },
    { title: sent, nextAt: T + 9 },
  ],
  [
    'a send over a look',
    { ...looking(5), sending: { since: T, pct: 4 } },
    { title: { kind: 'sending', pct: 4 } },
  ],
])('%s', ([, state, view]) => {
  expect(companionView({ ...REST, ...state }, T)).toMatchObject(view);
});

// The odd numbers test the limits: 150 asks are held at 99, and 100.6 rounds to 101 before it is
// held at 100.
test.for<[CompanionTitle, key: string, params: object]>([
  [{ kind: 'asking', who: 'Ben' }, 'asking', { who: 'Ben' }],
  [{ kind: 'asking', who: null }, 'askingAnon', {}],
  [{ kind: 'asking-many', count: 150 }, 'askingMany', { count: '99' }],
  [{ kind: 'looking', ms: null }, 'lookingStart', {}],
  [{ kind: 'looking', ms: 9_999 }, 'looking', { s: '9.9' }],
  [{ kind: 'sending', pct: null }, 'sendingStart', {}],
  [{ kind: 'sending', pct: 100.6 }, 'sending', { pct: '100' }],
  [{ kind: 'sending', pct: -3 }, 'sending', { pct: '0' }],
  [{ kind: 'from', who: null }, 'fromAnon', {}],
])('%o is said by "%s"', ([title, key, params]) => {
  expect(companionTitleKey(title)).toEqual({ key, params });
});

test.for<[locale: string, ms: number, text: string]>([
  ['en', 9_999, '9.9'],
  ['en', 10_000, '10'],
  ['de', 9_999, '9,9'],
  ['en', 1_234_000, '1234'],
  ['no such', 900, '0.9'],
])('in %s, %i ms are "%s"', ([locale, ms, text]) => {
  expect(companionSeconds(locale)(ms)).toBe(text);
});

// A name is cut to its first word and loses a leading direction override. One word of 20 letters
// is shortened to 16, but one of 25 is refused outright.
test.for<[name: unknown, who: string | null]>([
  ['Ben Fischer', 'Ben'],
  ['  Anne-Marie', 'Anne-Marie'],
  ['O’Neill', 'O’Neill'],
  ['\u202eneB', 'neB'],
  ['李 小龍', '李'],
  ['-Ben', null],
  ['ben@example.com', null],
  ['7', null],
  ['', null],
  [null, null],
  ['a'.repeat(25), null],
  ['a'.repeat(20), 'a'.repeat(16)],
])('%o is called %o', ([name, who]) => {
  expect(safeWho(name)).toBe(who);
});
