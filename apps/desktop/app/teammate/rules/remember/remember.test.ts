/*
 * Checks the path from a file sent by hand to a grant: whether a card offers one, what input the
 * chosen scope gives, and how long a refusal keeps the question away. It also follows a spoken
 * rule through parsing to grants and to its title, and checks how sentences are cut and how use is
 * summed up. The card cases share one set of facts that would lead to an offer, and each row
 * changes only what it is about. The texts come from the real English translations, so a change of
 * wording there can fail these tests.
 */
import { expect, test, vi } from 'vitest';
import type { RememberHint } from '#shared/teammate/records/offers.ts';
import { translate } from '../../../core/words/translate.ts';
import type { AutoSend, StandingRule } from '../client/types.ts';
import { normaliseDraft } from '../reading/normalise.ts';
import { parseRule } from '../reading/parse-rule.ts';
import { isQuiet, type NoThanksPrefs, readNoThanks } from './no-thanks.ts';
import { usageLine } from './notice.ts';
import { type CardFacts, rememberCard, rememberInput } from './remember-card.ts';
import { grantsFromSaid, saidGrantTitle } from './said-grants.ts';
import { SLOT_MARKS, slotted } from './slotted.ts';

/**
 * Spreading an absent `given` yields an empty object, so keys without values work too.
 */
const t = (key: string, given?: object) => translate('en', key, { ...given });
const DAY = 86_400_000;

/**
 * `team` is false, so the offer carries no team even though the facts name a workspace.
 */
const hint: RememberHint = { folder: 'Leases', folderRoot: '/home/Leases', team: false, family: 'lease' };
const facts: CardFacts = {
  targetId: 't1',
  deviceId: 'mac',
  hint,
  requester: { userId: 'ben', name: 'Ben Okafor' },
  workspace: { id: 'w1', name: 'Studio', autoSendAllowed: true, canChange: false },
  self: false,
  firm: false,
};
/**
 * It matches the hint in computer, folder, person and family. `to` has no workspace, so the grant
 * holds whichever team the file was asked from.
 */
const grant = {
  deviceId: 'mac',
  folder: '/home/Leases',
  folderName: 'Leases',
  to: { kind: 'person', userId: 'ben' },
  family: 'lease',
  madeFrom: 'card',
} as const;
/**
 * Overrides replace whole fields: a row that changes the grant must spread `grant` itself. The
 * cast allows a rule with only the fields that the card reads.
 */
const rule = (more: Partial<StandingRule> = {}) => ({ id: 'r1', on: true, grant, ...more }) as StandingRule;
/**
 * Merges into the workspace, because spreading a partial one over the facts would lose its id and
 * name.
 */
const team = (more: Partial<NonNullable<CardFacts['workspace']>>) => ({
  workspace: { ...facts.workspace!, ...more },
});

// A stopped rule is filtered out before any matching. A grant without a family covers every kind
// in its folder. A `covered` id that no rule has falls back to comparing grants, and with none
// left the offer stands, whereas 'folder' needs no rule at all. A team that forbids sending gives
// no card unless the person can change that.
test.each<[string, Partial<CardFacts>, StandingRule[], string]>([
  ['a lease that was sent by hand', {}, [], 'offer'],
  ['one that no rule could send', { hint: undefined }, [], 'none'],
  ['one for oneself', { self: true }, [], 'none'],
  ['one for a firm', { firm: true }, [], 'none'],
  ['one of a computer that isn’t known', { deviceId: '' }, [], 'none'],
  ['one that goes by a grant already', {}, [rule()], 'covered'],
  ['by one that was stopped', {}, [rule({ on: false })], 'offer'],
  ['by one for other papers', {}, [rule({ grant: { ...grant, family: 'invoice' } })], 'offer'],
  ['by one for all of the folder', {}, [rule({ grant: { ...grant, family: undefined } as never })], 'covered'],
  [
    'by one for somebody else',
    {},
    [rule({ grant: { ...grant, to: { kind: 'person', userId: 'x' } } })],
    'offer',
  ],
  [
    'by one of another team',
    {},
    [rule({ grant: { ...grant, to: { ...grant.to, workspaceId: 'w2' } } })],
    'offer',
  ],
  ['by a rule that is gone', { hint: { ...hint, covered: 'gone' } }, [], 'offer'],
  ['by the folder’s own switch', { hint: { ...hint, covered: 'folder' } }, [], 'covered'],
  ['at a team that allows it to nobody', team({ autoSendAllowed: false }), [], 'none'],
  ['where the person can change that', team({ autoSendAllowed: false, canChange: true }), [], 'offer'],
])('whether a rule is offered for %s', (_name, more, rules, kind) => {
  expect(rememberCard({ ...facts, ...more }, rules).kind).toBe(kind);
});

test('the least that is offered is this person and this kind', () => {
  const card = rememberCard(facts, []);
  // Fails early with a clear reason, and narrows the type so that `rememberInput` takes the card.
  if (card.kind !== 'offer') throw new Error('no offer');
  // The workspace comes from the facts and ties the grant to requests made in that team.
  expect(rememberInput(card, { to: 'person', what: 'kind' })).toMatchObject({
    folder: '/home/Leases',
    to: { kind: 'person', userId: 'ben', workspaceId: 'w1' },
    family: 'lease',
  });
  // Nobody has offered the team: a choice that isn't there reaches the person alone.
  expect(rememberInput(card, { to: 'team', what: 'all' })).toMatchObject({
    to: { kind: 'person' },
    family: null,
  });
});

// The clock is set to 0 below, so past times are negative: `7 * -DAY` is a week ago. A refusal of
// the same scope still holds after 7 days and no longer after 31. Three refusals in a row quiet
// other scopes as well, still after 13 days but not after 15; two in a row don't.
test.each<[string, NoThanksPrefs, boolean]>([
  ['refused last week', { scopes: { a: 7 * -DAY }, streak: 1, lastAt: 7 * -DAY }, true],
  ['refused in spring', { scopes: { a: 31 * -DAY }, streak: 1, lastAt: 31 * -DAY }, false],
  ['others refused', { scopes: { b: -DAY }, streak: 2, lastAt: -DAY }, false],
  ['three others in a row', { scopes: {}, streak: 3, lastAt: 13 * -DAY }, true],
  ['and two weeks later', { scopes: {}, streak: 3, lastAt: 15 * -DAY }, false],
])('nobody is asked again soon: %s', (_name, prefs, quiet) => {
  expect(isQuiet('a', prefs, 0)).toBe(quiet);
});

test('only what can be read of the refusals counts', () => {
  // Stands in for the browser's storage with the one method that reading needs. Each call puts its
  // own text in place.
  const kept = (text: string) => {
    vi.stubGlobal('localStorage', { getItem: () => text });
    return readNoThanks();
  };
  const none = { scopes: {}, streak: 0, lastAt: 0 };
  // Bad entries are dropped one by one: "x" is no time and goes, while 5 stays. A streak of 2.5
  // counts as 0, and so does the missing `lastAt`.
  expect(kept('{"scopes":{"a":"x","b":5},"streak":2.5}')).toEqual({ ...none, scopes: { b: 5 } });
  // A wrong shape, broken JSON and a bare null all read as no refusals, without throwing.
  expect([kept('{"scopes":7}'), kept('{'), kept('null')]).toEqual([none, none, none]);
  vi.unstubAllGlobals();
});

/**
 * The parser knows folders by name; `folderPaths` then turns a name into the path that a grant is
 * kept under.
 */
const ctx = {
  people: [{ id: 'ben', name: 'Ben Okafor' }],
  folders: ['Taxes', 'Leases'],
  folderPaths: ['Taxes', 'Leases'].map((name) => ({ name, path: `/home/${name}`, teams: [], mode: 'ask' })),
};
/**
 * Runs the same steps for each sentence and keeps only folder and family, so the tables stay
 * short.
 */
const grants = (words: string) =>
  parseRule(words, ctx).drafts.flatMap((draft) =>
    grantsFromSaid(normaliseDraft(draft), ctx.folderPaths).map(({ folder, family }) => [folder, family]),
  );

// Each folder is paired with each kind. Naming no kind gives a family of null, so "everything" in
// two folders makes two grants.
test.each<[string, ReturnType<typeof grants>]>([
  ['Ben can have invoices from Taxes without asking', [['/home/Taxes', 'invoice']]],
  [
    'Ben can have everything in Taxes and Leases without asking',
    [
      ['/home/Taxes', null],
      ['/home/Leases', null],
    ],
  ],
  // Without a folder, for several people, or with something that can't be held to, it is no grant.
  ['Ben can have invoices without asking', []],
  ['My team can have invoices from Taxes without asking', []],
  ['Ben can have everything in Taxes without asking unless it’s from May', []],
  ['Send my medical letters from Leases to Ben without asking', []],
])('%s', (words, expected) => {
  expect(grants(words)).toEqual(expected);
});

test('a grant is said in one sentence', () => {
  // The full name "Ben Okafor" comes out as "Ben" in the title, since the title takes only the
  // first name.
  const [draft] = parseRule('Ben can have invoices from Taxes without asking', ctx).drafts;
  const title = saidGrantTitle(t, 'en', normaliseDraft(draft!), (words) => words.join(', '));
  expect(title).toBe('Ben can get invoices from Taxes without asking');
});

test('a sentence is cut at its places', () => {
  // The marks survive the split because its pattern captures them. Two marks between three pieces
  // of text give five parts, in the order of the sentence.
  expect(slotted(`Can ${SLOT_MARKS.who} get ${SLOT_MARKS.what}?`)).toEqual([
    { text: 'Can ' },
    { slot: 'who' },
    { text: ' get ' },
    { slot: 'what' },
    { text: '?' },
  ]);
});

test('what was taken back was never sent', () => {
  // Only the three fields that `usageLine` reads are filled in, hence the cast.
  const sent = (title: string, at: number, state: AutoSend['state'] = 'sent') =>
    ({ title, at, state }) as AutoSend;
  expect(usageLine(t, 'en', [sent('a.pdf', 1, 'withdrawn')])).toBe('Nothing has gone by this yet');
  // c.pdf is the newest at 3 but was withdrawn, so two files count and b.pdf, at 2, is the last.
  expect(usageLine(t, 'en', [sent('b.pdf', 2), sent('a.pdf', 1), sent('c.pdf', 3, 'withdrawn')])).toBe(
    'Has sent 2 files, last b.pdf',
  );
});
