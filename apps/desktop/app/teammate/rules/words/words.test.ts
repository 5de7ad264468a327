/*
 * Checks the sentences and the pacing of rule suggestions as plain functions, without a page.
 * Drafts built by one helper go through the wording functions with the English translator, and the
 * expected text is written out in full. Pacing is fed a fixed clock and remembered nudges, so each
 * case turns on hours and days counted back from one moment. The last tests follow team
 * permissions and starter rules, where the result is what still sends, waits or is left to
 * suggest. Reading the remembered nudges is the one place that needs a stubbed storage.
 */
import { expect, test, vi } from 'vitest';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { RULE_NUDGES_KEY } from '../../../core/session/kept-of-person.ts';
import { type TextParameters, translate } from '../../../core/words/translate.ts';
import type { RuleSuggestion, StandingRule } from '../client/types.ts';
import type { RuleDraft, RuleWho } from '../reading/rule-draft.ts';
import { activityLine, previewHeadline, ruleCountLine } from './count-words.ts';
import { batchSuggestions, markShown, readNudgePrefs } from './pacing.ts';
import { coveredPhrase, ruleTitle, whatPhrase, whoPhrase } from './rule-words.ts';
import { starterRemaining } from './starter-left.ts';
import { heldLines, starterHoldDetail } from './suggestion-words.ts';
import { autoFolders, teamAutoState } from './team-state.ts';

const t = (key: string, parameters?: TextParameters): string => translate('en', key, parameters);
const HOUR = 3_600_000;
const DAY = 24 * HOUR;
/**
 * A thousand days after zero, so that taking off 23 hours or 8 days still gives a positive time.
 */
const NOW = 1000 * DAY;

const BEN: RuleWho = { kind: 'people', ids: ['u1', 'u2'], names: ['Ben Okafor', 'Chiara Rossi'] };

function draft(
  effect: RuleDraft['effect'],
  what: Partial<RuleDraft['what']>,
  who: RuleWho = { kind: 'anyone' },
): RuleDraft {
  // The lists start empty and `what` overrides them, so a test names just the lists it cares
  // about.
  const all = { topics: [], folders: [], kinds: [], keywords: [], ...what };
  return { words: '', effect, who, what: all, hard: effect === 'lock' };
}

test('a rule is one sentence, and one that sends promises no more than all of its lists allow', () => {
  const title = (...said: Parameters<typeof draft>) => ruleTitle(t, 'en', draft(...said));
  // For a rule that sends, topics are joined with “and” but folders narrow them: “only in Taxes or
  // Work”. Reading it as invoices plus everything in Taxes would promise too much.
  expect(title('auto', { topics: ['invoices', 'contracts'], folders: ['Taxes', 'Work'] }, BEN)).toBe(
    'Ben and Chiara can get invoices and contracts without asking, only in Taxes or Work',
  );
  expect(title('auto', { folders: ['Taxes'] }, { kind: 'team' })).toBe(
    'Your team can get everything in Taxes without asking',
  );
  // A rule that holds back adds its lists up instead: contracts anywhere, and also everything in
  // Work.
  expect(title('hold', { topics: ['contracts'], folders: ['Work'] })).toBe(
    'Always ask me before contracts and everything in Work can go',
  );
  expect(title('lock', {}, BEN)).toBe('Never send anything to Ben and Chiara');
  // A person whose name is empty is still somebody, so the sentence starts with “Someone” and not
  // with a gap.
  const unknown: RuleWho = { kind: 'people', ids: ['u3'], names: [''] };
  expect(title('auto', { keywords: ['lease'] }, unknown)).toMatch(/^Someone can get files/);
  const what = { topics: ['receipts'], kinds: ['photo'], keywords: ['Acme'] };
  expect(coveredPhrase(t, 'en', draft('auto', what))).toBe(
    'receipts, only photos, only with “Acme” in the name',
  );
  // A kind that has no words of its own is shown as it is written.
  expect(whatPhrase(t, 'en', draft('auto', { kinds: ['scroll'] }))).toBe('scroll');
});

test('two teams are named, more are counted', () => {
  const who = (...teams: string[]) => whoPhrase(t, 'en', { kind: 'team' }, teams);
  expect([who(), who('Studio', 'Home'), who('a', 'b', 'c')]).toEqual([
    'your team',
    'Studio and Home',
    'your 3 teams',
  ]);
});

test('numbers stand in sentences', () => {
  const tick = { scanned: 9, total: 9, matched: 1, categories: [], samples: [], done: true, asksLookedAt: 30 };
  // The number comes back apart from the text on either side of it. Here 1 file matched and 30
  // asks were looked at, so `pre` is empty, `n` is 1 and the rest of the sentence is in `post`.
  const { pre, post, n } = previewHeadline(t, 'en', { effect: 'auto' }, tick);
  expect([pre, n, post]).toEqual(['', 1, ' of the last 30 asks would have been answered by itself']);
  // A text without a place for the number goes whole into `pre`, and a missing tick counts as 0.
  const plain = previewHeadline(() => 'No number', 'en', { effect: 'hold' }, null);
  expect(plain).toEqual({ pre: 'No number', post: '', n: 0 });
  const line = (count: number, asks?: number) =>
    ruleCountLine(t, 'en', { effect: 'auto', count, ...(asks && { asks }) });
  // Nothing is said for a count of 0. With 3 matches in 2 asks the total is raised to 3, since “3
  // of the last 2” would make no sense.
  expect([line(0), line(3, 2)]).toEqual(['', 'Fits 3 of the last 3 asks']);
  expect(activityLine(t, 'en', { autoSent: 2, held: 0, askedYou: 1 })).toBe(
    'Today: 2 files went by themselves · you were asked 1 time',
  );
  // The largest count comes first: 4 medical papers. IDs and payslips tie at 3, and IDs lead
  // although `pay` stands first in the object.
  expect(starterHoldDetail(t, 'en', { pay: 3, id: 3, medical: 4 })).toContain(
    '4 medical papers, 3 IDs, and 3 payslips',
  );
  expect([heldLines(t, 'Ben Okafor').declined, heldLines(t, ' ').declined]).toEqual([
    'Ben didn’t get it',
    'It wasn’t sent',
  ]);
});

// Polish puts 3 in a plural class that English doesn't have. The borrowed English text must still
// come out with “files”.
test('languages without a text of their own read English', () => {
  expect(ruleCountLine((key, more) => translate('pl', key, more), 'pl', { effect: 'hold', count: 3 })).toBe(
    'Keeps 3 files',
  );
});

const suggestion = (
  id: string,
  kind: RuleSuggestion['kind'],
  more: Partial<RuleSuggestion> = {},
): RuleSuggestion => ({
  id,
  kind,
  at: 0,
  draft: draft('auto', {}),
  evidence: {},
  ...more,
});
/**
 * Deliberately not in the expected order: the results below run loosen, make-rule, tighten. The
 * starter is in neither the nudge nor the digest.
 */
const SUGGESTED = [
  suggestion('t', 'tighten'),
  suggestion('m', 'make-rule'),
  suggestion('s', 'starter'),
  suggestion('l', 'loosen'),
];
const TIGHTENED = suggestion('a', 'tighten', { applied: true });

// Each row gives the suggestions, what is remembered, the expected nudge and the expected digest.
// A nudge 23 hours ago blocks a new one even if its suggestion is gone, while one that still
// exists stays up. A digest from 3 days ago blocks the next and one from 8 days ago doesn't.
// Within the same day the digest keeps what it showed: of `t` and `x`, `t` is left.
test.each([
  ['the first time, the most urgent alone and the rest together', SUGGESTED, {}, 'l', 'm t'],
  [
    'nudged 23 hours ago with something that is gone',
    SUGGESTED,
    { lastNudgeAt: NOW - 23 * HOUR, nudgeId: 'x' },
    '',
    'l m t',
  ],
  ['the same nudge all day', SUGGESTED, { lastNudgeAt: NOW - HOUR, nudgeId: 'm' }, 'm', 'l t'],
  ['something was tightened: no nudge', [...SUGGESTED, TIGHTENED], {}, '', 'l m t'],
  ['a digest 3 days ago', SUGGESTED, { lastDigestAt: NOW - 3 * DAY }, 'l', ''],
  ['a digest 8 days ago', SUGGESTED, { lastDigestAt: NOW - 8 * DAY }, 'l', 'm t'],
  ['a digest 2 hours ago', SUGGESTED, { lastDigestAt: NOW - 2 * HOUR, digestIds: ['t', 'x'] }, 'l', 't'],
])('%s', (_, suggestions, prefs, nudge, digest) => {
  const paced = batchSuggestions(suggestions, { ...prefs, now: NOW });
  expect([paced.nudge?.id ?? '', paced.digest.map(({ id }) => id).join(' ')]).toEqual([nudge, digest]);
  expect(paced.applied).toEqual(suggestions.filter(({ applied }) => applied));
});

test('what was shown is kept once a day', () => {
  const shown = { nudge: { id: 'l' }, digest: [{ id: 'm' }] };
  const kept = markShown({}, shown, NOW);
  expect(kept).toEqual({ lastNudgeAt: NOW, nudgeId: 'l', lastDigestAt: NOW, digestIds: ['m'] });
  // An hour later the same things are shown, so there is nothing new to write and the answer is
  // null.
  expect(markShown(kept!, shown, NOW + HOUR)).toBeNull();
});

test('kept suggestions are read with care', () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const ids = Array.from({ length: 60 }, (_, at) => `id${at}`);
  // The time is no number and is dropped, while the valid `nudgeId` beside it is kept. In the
  // list, the 7 goes before the cut to 50, so `id0` to `id49` remain.
  stored.set(RULE_NUDGES_KEY, JSON.stringify({ lastNudgeAt: 'now', nudgeId: 'l', digestIds: [7, ...ids] }));
  const prefs = readNudgePrefs();
  expect(prefs).toEqual({ nudgeId: 'l', digestIds: ids.slice(0, 50) });
  // The same object, not an equal one, as long as the stored text is the same. The broken text
  // that follows must therefore be read afresh.
  expect(readNudgePrefs()).toBe(prefs);
  stored.set(RULE_NUDGES_KEY, '{');
  expect(readNudgePrefs()).toEqual({});
  vi.unstubAllGlobals();
});

/**
 * Without the second argument the field is absent, which is not the same as `false`: the tests
 * expect “unknown” for the one and “off” for the other.
 */
const team = (id: string, autoSendAllowed?: boolean, personal = false) => ({
  id,
  name: id,
  personal,
  canChange: true,
  ...(autoSendAllowed !== undefined && { autoSendAllowed }),
});

test('a team that lets nothing go keeps its rules waiting', () => {
  const kind = (teams: ReturnType<typeof team>[], current = 'a') => teamAutoState(teams, current).kind;
  expect([kind([]), kind([team('me', true, true)]), kind([team('a')])]).toEqual([
    'unknown',
    'no-team',
    'unknown',
  ]);
  expect(teamAutoState([team('a', false), team('b', true)], 'a')).toMatchObject({ kind: 'off', teamId: 'a' });
  const folder = (autoTeams: string[]) =>
    ({ mode: 'ask', workspaceIds: ['a', 'b', 'new'], autoTeams }) as FolderRule;
  // Team `a` lets nothing go and `b` does. The first folder waits for `a`, the second still sends
  // through `b`, the third counts as sending for a team that isn't in the list, and the last has
  // no team that sends. That makes 2.
  const folders = [folder(['a']), folder(['a', 'b']), folder(['new']), folder([])];
  const { sending, waiting } = autoFolders(folders, [team('a', false), team('b', true)]);
  expect([sending, waiting]).toEqual([2, expect.objectContaining({ teamId: 'a' })]);
  // Asked for team `a` alone, the folders of other teams no longer count, so 2 becomes 0.
  expect(autoFolders(folders, [team('a', false)], 'a').sending).toBe(0);
});

test('of the first rules, only what nothing covers yet is suggested', () => {
  const lines = [
    { ...draft('auto', { topics: ['invoices'] }, { kind: 'team' }), count: 3 },
    { ...draft('hold', { topics: ['health', 'personal'] }), count: 1 },
  ];
  const starter = suggestion('s', 'starter', { lines, draft: lines[0]! });
  const rule = (said: RuleDraft) =>
    ({ ...said, id: 'r', on: true, origin: 'said', createdAt: 0 }) as StandingRule;
  const left = (...rules: RuleDraft[]) =>
    starterRemaining(starter, rules.map(rule))?.lines?.map(({ effect }) => effect);
  // Without any rules the very same suggestion comes back, not a copy.
  expect(starterRemaining(starter, [])).toBe(starter);
  expect(left(draft('auto', { topics: ['invoices', 'receipts'] }, { kind: 'team' }))).toEqual(['hold']);
  // In one folder only, or for one person only, isn't all of it.
  expect(left(draft('auto', { topics: ['invoices'], folders: ['Taxes'] }, { kind: 'team' }))).toEqual([
    'auto',
    'hold',
  ]);
  expect(left(draft('auto', { topics: ['invoices'] }, BEN))).toEqual(['auto', 'hold']);
  // A hold rule with empty lists, for anyone, covers every topic. Together with the rule for
  // invoices both lines are covered and no suggestion is left.
  expect(left(lines[0]!, draft('hold', {}))).toBeUndefined();
  // Lines that fit no file aren't worth suggesting, even when no rule covers them.
  expect(starterRemaining({ ...starter, lines: lines.map((line) => ({ ...line, count: 0 })) }, [])).toBeNull();
});
