/*
 * Checks the hint rules without a panel: what in a text looks like a file's name or a person,
 * which hint is picked, what the stored memory counts, and what can be read of the host. The
 * memory is handled as a value: a note function takes one and returns the next, which the test
 * then hands to pickHint. Time is a given number there, so a period ends by adding minutes, not by
 * waiting. The tests that stub a global undo it at their end.
 */
import { expect, test, vi } from 'vitest';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { looksLikeFileName } from './file-name.ts';
import {
  changeHints,
  type HintStore,
  noteDismissed,
  noteSearch,
  noteShown,
  parseStore,
} from './hint-memory.ts';
import { hintParts, markerOf } from './hint-parts.ts';
import { saysEveryone, spanOf, typedWords } from './names-in-text.ts';
import { anyHintLeft, type HintSituation, pickHint } from './pick-hint.ts';
import { readSlow } from './slow-caps.ts';
import type { HintDef } from './table.ts';

// Near pairs mark the borders: “photo12” passes and “photo 1” doesn't, “harbour-lease-2024” passes
// and “harbour-lease” doesn't. The row with 57 letters is 61 characters long with its ending and
// fails, though “lease.pdf” passes, so length counts too.
test.each([
  ['IMG_2041', true],
  ['screenshot 2024', true],
  ['Screen Shot', false],
  ['signed lease', false],
  ['my signed lease.pdf', true],
  ['lease.pdf', true],
  ['photo12', true],
  ['photo 1', false],
  ['harbour-lease-2024', true],
  ['harbour-lease', false],
  ['a-1-2', false],
  ['lease_signed', true],
  [`${'x'.repeat(57)}.pdf`, false],
  ['', false],
])('“%s” looks like the name of a file: %s', (text, isName) => {
  expect(looksLikeFileName(text)).toBe(isName);
});

// A bare first name in the middle of a text needs a word beside it that points to a person, so
// “lease Ben harbour” gives null. “May” is also a month: it counts only alone or with the surname.
test.each([
  ['lease from Ben', 'Ben Sato', 'from Ben'],
  ['ask Ben Sato for the lease', 'Ben Sato', 'ask Ben Sato'],
  ['Ben Sato', 'Ben Sato', 'Ben Sato'],
  ['lease Ben signed', 'Ben Sato', 'Ben signed'],
  ['lease from our Ben', 'Ben Sato', 'from our Ben'],
  ['ben’s lease', 'Ben Sato', 'ben’s'],
  ['Ben', 'Ben Sato', 'Ben'],
  ['lease Ben harbour', 'Ben Sato', null],
  ['photos from May', 'May Lindqvist', null],
  ['photos from May Lindqvist', 'May Lindqvist', 'from May Lindqvist'],
  ['May', 'May Lindqvist', 'May'],
])('“%s” asks %s: %s', (text, name, said) => {
  // The span is cut from the text as typed, so this also proves that folding doesn't shift the
  // offsets: “ben’s” comes back with its curved apostrophe.
  const span = spanOf(typedWords(text), { name });
  expect(span && text.slice(span.from, span.to)).toBe(said);
});

// The team's name has to be whole (“ask harbour” isn't enough), and an “@” rules the hint out
// whatever follows it.
test.each([
  ['everyone', true],
  ['does anyone have the keys', true],
  ['ask Harbour Studio for the plan', true],
  ['ask harbour for the plan', false],
  ['谁有合同', true],
  ['team photos', false],
  ['@ben ask everyone', false],
])('“%s” asks the whole team: %s', (text, isSo) => {
  expect(saysEveryone(text, { name: 'Harbour Studio' })).toBe(isSo);
  // Without a team there is nobody to ask, so even “everyone” gives false.
  expect(saysEveryone(text, null)).toBe(false);
});

const NOW = 1_700_000_000_000;
const MINUTE = 60_000;
const def = (id: string, more: Partial<HintDef> = {}): HintDef => ({
  id,
  layer: 'line',
  surfaces: ['overlay'],
  words: id,
  // An empty object is enough for a hint to be shown. Typing “-” makes a hint stop fitting.
  trigger: ({ text }) => (text.includes('-') ? null : {}),
  ...more,
});
/**
 * Passes all the early refusals of pickHint, so a test changes just the one field that it is
 * about.
 */
const situation = (more: Partial<HintSituation> = {}): HintSituation => ({
  layer: 'line',
  surface: 'overlay',
  text: 'lease',
  caps: { mine: true },
  firstRun: false,
  otherLine: false,
  asks: false,
  rows: 3,
  films: false,
  person: null,
  team: null,
  summonKey: null,
  ...more,
});
/**
 * Three searches are the fewest with which pickHint shows anything.
 */
const known = (more: Partial<HintStore> = {}): HintStore => ({ ...parseStore(null), searches: 3, ...more });

test('few hints are shown, none again and again, and none that isn’t wanted', () => {
  // “c” is ruled out by the capability “mine”, which the situation has, so the order of trying is
  // in effect a, b, d, e.
  const defs = [def('a'), def('b', { general: true }), def('c', { lacks: ['mine'] }), def('d'), def('e')];
  const pick = (memory: HintStore, onScreen: string | null = null, now = NOW, more = {}) =>
    pickHint(situation(more), memory, now, onScreen, defs)?.id ?? null;
  let memory = known();
  expect(pick(known({ searches: 2 }))).toBeNull();
  expect(
    [{ firstRun: true }, { otherLine: true }, { text: ' ' }, { asks: true }].map((more) =>
      pick(memory, null, NOW, more),
    ),
  ).toEqual([null, null, null, null]);
  expect(pick(memory)).toBe('a');
  memory = noteShown(memory, 'a', NOW);
  // The same object comes back: a hint already noted in this period isn't counted a second time.
  expect(noteShown(memory, 'a', NOW + 1)).toBe(memory);
  // "b" only begins a period.
  expect([pick(memory), pick(memory, 'a')]).toEqual(['d', 'a']);
  memory = noteShown(memory, 'd', NOW);
  // With “a” and “d” the period is full at two. Only the hint on the screen may stay, and it goes
  // as well once its trigger says null.
  expect([pick(memory), pick(memory, 'd'), pick(memory, 'd', NOW, { text: '-' })]).toEqual([null, 'd', null]);
  // After 31 minutes a new period has begun, and “a” has been shown once of the three times
  // allowed.
  expect(pick(memory, null, NOW + 31 * MINUTE)).toBe('a');
  // “a” has used up its three shows and “b” was dismissed, which leaves “d” and “e”.
  const worn = known({ hints: { a: { shows: 3 }, b: { shows: 1, dismissed: true } } });
  expect(pick(worn)).toBe('d');
  // A dismissal silences the other hints, too: 40 minutes later neither “b” nor “d” nor “e” comes.
  expect(pick(noteDismissed(memory, 'a', NOW), null, NOW + 40 * MINUTE)).toBeNull();
  const done = known({ dismissals: 3 });
  expect([
    pick(done),
    anyHintLeft('overlay', null, done, defs),
    anyHintLeft('home', null, known(), defs),
  ]).toEqual([null, false, false]);
  expect(anyHintLeft('overlay', { mine: true }, worn, defs)).toBe(true);
});

test('a search counts once, however slowly it is typed', () => {
  const search = (memory: HintStore, text: string, prevText: string | null, rows = 0) =>
    noteSearch(memory, { text, prevText, rows, home: false, dated: false, moment: false }, NOW);
  let memory = search(parseStore(null), 'lea', null);
  // “lease” goes on from “lea”, so it is still the first search and the first miss.
  memory = search(memory, 'lease', 'lea');
  expect([memory.searches, memory.misses]).toEqual([1, 1]);
  memory = search(memory, 'offer', 'lease');
  expect([memory.searches, memory.misses]).toEqual([2, 2]);
  // Two files found set the misses and their time back to 0, and a search in so many words marks
  // “describe” as used.
  memory = search(memory, 'the signed lease of harbour', 'offer', 2);
  expect([memory.searches, memory.misses, memory.missAt, memory.used]).toEqual([3, 0, 0, { describe: NOW }]);
});

// A hint that isn't in the table is dropped from a period. A lone “current” hint is read as a
// period with that one hint, and a store with another “v” yields no period.
test.each<[stored: unknown, period: unknown]>([
  [
    { v: 1, session: { at: 5, shown: ['date', 'gone'] } },
    { at: 5, shown: ['date'] },
  ],
  [
    { v: 1, current: { id: 'date', at: 5 } },
    { at: 5, shown: ['date'] },
  ],
  [{ v: 1, current: { id: 'gone', at: 5 } }, null],
  [{ v: 2, session: { at: 5, shown: ['date'] } }, null],
])('of what is stored, %j, the hints shown lately are %j', (stored, period) => {
  expect(parseStore(JSON.stringify(stored)).session).toEqual(period);
});

test('of the rest, only what can be read is kept', () => {
  // Each field falls back on its own: “many” and the string “3” become 0, while the number 7 for
  // “date” stays.
  const hints = { date: { shows: '3', dismissed: 'yes' }, gone: { shows: 1 } };
  const stored = { v: 1, searches: 'many', hints, used: { date: 7, video: 0, gone: 7 } };
  expect(parseStore(JSON.stringify(stored))).toMatchObject({
    searches: 0,
    hints: { date: { shows: 0 } },
    used: { date: 7 },
  });
  // Broken JSON counts as an empty store and doesn't throw.
  expect(parseStore('{')).toEqual(parseStore(null));
});

test('a browser that keeps nothing is asked once', () => {
  const setItem = vi.fn(() => {
    throw new Error('full');
  });
  vi.stubGlobal('localStorage', { getItem: () => null, setItem });
  const more = () => changeHints((memory) => ({ ...memory, copies: memory.copies + 1 })).copies;
  // The array is filled from left to right, so the calls of setItem are counted after both
  // changes. The count reaches 2 although getItem gives null: the memory lives on in the page.
  expect([more(), more(), setItem.mock.calls.length]).toEqual([1, 2, 1]);
  expect(changeHints((memory) => memory).copies).toBe(2);
  vi.unstubAllGlobals();
});

test('what can’t be read counts as not there', async () => {
  const listen = { get: () => Promise.reject(new Error('off')) };
  // The revoked agent doesn't count, the second one does.
  const myDevices = async () => [{ kind: 'agent', revokedAt: '2026' }, { kind: 'agent' }];
  const host = { listen, myDevices } as unknown as TeammateHost;
  expect(await readSlow(host, true)).toEqual({
    videos: false,
    computers: true,
    summonKey: null,
    firstRun: false,
  });
  vi.stubGlobal('window', {
    lxTeammateSummon: { state: () => ({ way: 'chord', caps: ['Ctrl', 'K'], os: 'win' }) },
  });
  // With “mine” the devices aren't asked for at all, so the same list now gives false.
  expect(await readSlow({ ...host, mine: {} } as TeammateHost, true)).toMatchObject({
    computers: false,
    summonKey: 'Ctrl+K',
  });
  vi.unstubAllGlobals();
});

test('keys stand where the translation puts them', () => {
  // The markers carry an index into the keys, so B comes first here although it is second in the
  // list.
  const text = `Press ${markerOf(1)} or ${markerOf(0)}.`;
  expect(
    hintParts(text, ['A', 'B'])
      .map(({ text: said, isKey }) => (isKey ? `[${said}]` : said))
      .join(''),
  ).toBe('Press [B] or [A].');
  // A number without a key still yields a part, with empty text, as only empty plain text is
  // filtered out.
  expect(hintParts(markerOf(4), [])).toEqual([{ text: '', isKey: true }]);
});
