/*
 * Runs the folder-rule functions on small rules held in memory and compares their results with
 * fixed values. It goes from plain to composed: the normal form of paths, the rule that governs a
 * file, the verdict on an ask, permissions, the kind of paper, then what the screens show and how
 * rules are changed. Every test starts from the `rule` helper and overrides just the fields it is
 * about. The last tests chain calls, feeding the outcome of one change into the next, so there the
 * order of the calls matters.
 */
import { expect, test } from 'vitest';
import type { FolderRule } from '../records/folder-rule.ts';
import { type AccessContext, accessOf, addOutcome, sendsKey, whoCanAsk } from './access.ts';
import { type AccessChange, accessPatch } from './access-patch.ts';
import { applyRulePatch, withoutSharing } from './apply-rule-patch.ts';
import { decide, inAudience, ruleForPath, whyHeld } from './decide.ts';
import { type Grant, type GrantSituation, grantCovers } from './grants.ts';
import { onboardSendMadeAfter, onboardSendPlan } from './onboard-plan.ts';
import { reliableFamily } from './reliable-family.ts';
import { normalizeRulePath, normalizeSlow } from './rule-path.ts';

/**
 * Shared on "ask", for everyone of team t1, with no `autoTeams`, so nothing goes unasked by
 * default. `more` is spread last and wins over each default. The path doubles as the name, which
 * lets a test tell which rule was found.
 */
function rule(path: string, more: Partial<FolderRule> = {}): FolderRule {
  const read = { indexed: 0, total: 0, indexing: false, lastIndexedAt: null, error: null };
  return { path, name: path, mode: 'ask', audience: 'team', workspaceIds: ['t1'], ...read, ...more };
}

// A drive counts only with a slash or nothing after its colon, so "c:x" stays as written. With a
// root, ".." at the top is dropped: "/../a" gives "/a". Without one it is kept: in "a/../../b" the
// first ".." removes "a", the second has nothing left to remove, and "../b" remains.
test.each([
  ['c:\\Users\\me\\..\\x', 'C:/Users/x'],
  ['c:', 'C:/'],
  ['c:x', 'c:x'],
  ['/a/./b//c/', '/a/b/c'],
  ['/../a', '/a'],
  ['a/../../b', '../b'],
  ['../../b', '../../b'],
  ['\\\\server\\share\\', '//server/share'],
  ['/a..b/.c/...', '/a..b/.c/...'],
  ['/', '/'],
  ['', ''],
  [undefined, ''],
])('the normal form of %s is %s', (path, normal) => {
  // The quick check in `normalizeRulePath` must agree with the slow way, and normalizing a normal
  // path again must change nothing. Folders are compared by this form, so a path with two forms
  // would lose its rule.
  expect([normalizeSlow(path), normalizeRulePath(path), normalizeRulePath(normal)]).toEqual([
    normal,
    normal,
    normal,
  ]);
});

test('a file has the rule of the innermost folder, and of two rules for one folder the stricter', () => {
  // Lengths are compared after normalizing: "/data/private/" counts 13 characters without its last
  // slash and beats "/data" with 5. The two "/twice" rules tie, so strictness decides: 0 for the
  // one that grants t1, 1 for the other, whatever their order in the list.
  const rules = [
    rule('/data'),
    rule('/data/private/', { mode: 'never' }),
    rule('C:/data'),
    rule('/twice', { autoTeams: ['t1'] }),
    rule('/twice', { name: 'stricter' }),
  ];
  const governing = (path: string) => ruleForPath(rules, path)?.name;
  expect(governing('/data/a.pdf')).toBe('/data');
  expect(governing('/data/private/a.pdf')).toBe('/data/private/');
  expect(governing('/data/private/../a.pdf')).toBe('/data');
  // "/database" begins with the same letters but isn't inside: the folder is compared with a slash
  // added, as "/data/".
  expect(governing('/database/a.pdf')).toBeUndefined();
  expect(governing('/Data/a.pdf')).toBeUndefined();
  // Case is ignored for Windows paths alone, so "Data" finds "data" here but not in the line
  // above.
  expect(governing('c:\\Data\\a.pdf')).toBe('C:/data');
  expect(governing('/twice/a.pdf')).toBe('stricter');
});

const asks = { requesterId: 'ada', workspaceId: 't1' };
/**
 * Meets every condition for sending except a confidence, which the rows add. Each row then changes
 * as little as possible, so its reason comes from that change.
 */
const sends = { ...asks, rule: rule('/f', { autoTeams: ['t1'] }), autoSendAllowed: true, sensitive: false };

// The order of the checks in `whyHeld` shows in rows with two obstacles: with the team's switch
// off and a sensitive file, "admin-off" is told first. What is missing counts against sending: an
// undefined `sensitive` is held like true, and no confidence is held like a low one. The bar
// itself passes, 0.9 against 0.9. A firm's ask is settled by `connectionIds` alone, so ada's grant
// doesn't help it.
test.each([
  ['sure, and at the bar', { ...sends, confidence: 0.9 }, 'send', null],
  ['below the bar', { ...sends, confidence: 0.89 }, 'offer', 'unsure'],
  ['below its own bar', { ...sends, confidence: 0.9, minConfidence: 0.95 }, 'offer', 'unsure'],
  ['no confidence', { ...sends, detail: { close: true } }, 'offer', 'close-call'],
  ['never checked', { ...sends, confidence: 1, sensitive: undefined }, 'offer', 'sensitive'],
  ['never read', { ...sends, confidence: 1, sensitive: true, detail: { unread: true } }, 'offer', 'unread'],
  ['the team says no', { ...sends, autoSendAllowed: false, sensitive: true }, 'offer', 'admin-off'],
  ['no grant', { ...sends, rule: rule('/f'), confidence: 1 }, 'offer', 'ask'],
  [
    'a grant for a team that has left the rule',
    { ...sends, rule: rule('/f', { workspaceIds: ['t1'], autoTeams: ['t2'] }), confidence: 1 },
    'offer',
    'ask',
  ],
  [
    'an older rule',
    { ...sends, rule: rule('/f', { mode: 'auto', autoTeams: ['t1'] }), confidence: 1 },
    'offer',
    'legacy',
  ],
  ['my own devices', { ...sends, self: true, confidence: 1 }, 'offer', 'ask'],
  [
    'a firm that may ask',
    { ...sends, rule: rule('/f', { connectionIds: ['c1'] }), connectionId: 'c1' },
    'offer',
    'ask',
  ],
  ['a firm that may not', { ...sends, connectionId: 'c1', confidence: 1 }, 'skip', 'skip'],
  ['kept out', { ...sends, rule: rule('/f', { mode: 'never' }), self: true }, 'skip', 'skip'],
  ['another team', { ...sends, workspaceId: 't2', confidence: 1 }, 'skip', 'skip'],
  ['no rule', { ...asks, confidence: 1 }, 'skip', 'skip'],
] as const)('%s', (_, input, verdict, why) => {
  expect([decide(input), whyHeld(input)]).toEqual([verdict, why]);
});

test('a rule admits its people, in its teams', () => {
  const named = rule('/f', { audience: { people: ['ada'] } });
  expect(inAudience(named, 'ada', 't1')).toBe(true);
  expect(inAudience(named, 'ben', 't1')).toBe(false);
  expect(inAudience(named, 'ada', 't2')).toBe(false);
  expect(inAudience(rule('/f', { workspaceIds: [] }), 'ada', 't1')).toBe(false);
  // Takes the list of teams out altogether. A missing list admits even the unknown t9, while the
  // empty list above admits nobody; the two must not be mixed up.
  const { workspaceIds: _, ...everyTeam } = rule('/f');
  expect(inAudience(everyTeam, 'ada', 't9')).toBe(true);
  expect(inAudience(everyTeam, '', 't9')).toBe(false);
});

test('a permission covers what it names, and nothing of a folder further in', () => {
  const folders = [rule('/f'), rule('/f/inner')];
  // The folder is written "/f/" and the rule "/f"; they match since both are normalized before
  // they are compared.
  const toAda: Grant = { deviceId: 'd1', folder: '/f/', to: { kind: 'person', userId: 'ada' } };
  const toTeam: Grant = { ...toAda, to: { kind: 'team', workspaceId: 't1' } };
  const asked: GrantSituation = { ...asks, scope: 'person', deviceId: 'd1', folders, path: '/f/a.pdf' };
  const covers = (grant: Grant, more: Partial<GrantSituation> = {}) =>
    grantCovers(grant, { ...asked, ...more });
  expect(covers(toAda)).toBe(true);
  // The file lies under "/f" too, but "/f/inner" has a rule of its own, and that one governs.
  expect(covers(toAda, { path: '/f/inner/a.pdf' })).toBe(false);
  expect(covers(toAda, { requesterId: 'ben' })).toBe(false);
  expect(covers(toAda, { scope: 'self' })).toBe(false);
  expect(covers(toAda, { deviceId: 'd2' })).toBe(false);
  expect(covers({ ...toAda, to: { kind: 'person', userId: 'ada', workspaceId: 't2' } })).toBe(false);
  // The ask names no kind of paper, so a permission limited to leases can't cover it.
  expect(covers({ ...toAda, family: 'lease' })).toBe(false);
  expect(covers({ ...toAda, family: 'lease' }, { family: 'lease' })).toBe(true);
  // Team and folder match, yet a permission for a team needs an ask of scope "team", and `asked`
  // has "person".
  expect(covers(toTeam)).toBe(false);
  expect(covers(toTeam, { scope: 'team' })).toBe(true);
});

// A title may settle a name that says nothing, as with "scan 0017", but one that contradicts the
// name gives null. Its first line with text is read, so the leading line break does no harm.
// Plurals give null, in the name as in the title, since they stand for more than one paper.
test.each([
  ['Invoice 2024-03.pdf', 'INVOICE\nNo. 17', 'invoice'],
  ['Invoice 2024-03.pdf', 'Lease agreement', null],
  ['invoice_template.docx', '', null],
  ['invoices.zip', '', null],
  ['scan 0017.pdf', '\n  Lease agreement\nbetween', 'lease'],
  ['scan 0017.pdf', 'How to write an invoice', null],
  ['passport.pdf', '', null],
  ['notes.txt', 'Nothing in particular', null],
  ['Notes.txt', 'Invoices to be paid', null],
  ['Invoices 2026.pdf', 'Invoice', null],
])('the kind of paper of %s, titled %j: %s', (name, title, family) => {
  expect(reliableFamily(name, title)).toBe(family);
});

const context: AccessContext = {
  teams: [
    { id: 't1', name: 'Harbour', autoSendAllowed: true },
    { id: 't2', name: 'Studio', autoSendAllowed: false, canChange: true },
  ],
  firms: [{ id: 'c1', name: 'Rossi' }],
};

test('the screens see who can ask, and what goes unasked', () => {
  // c9 isn't among the firms of the context, yet it must still be listed. t2 is granted while its
  // switch is off, hence "own-held" and not "own".
  const folder = rule('/f', { workspaceIds: ['t1', 't2'], autoTeams: ['t1', 't2'], connectionIds: ['c9'] });
  const view = accessOf(folder, context);
  expect(view).toMatchObject({
    teams: [
      { teamId: 't1', who: 'everyone', sends: 'own' },
      { teamId: 't2', sends: 'own-held' },
    ],
    firms: ['c9'],
    onlyMe: false,
  });
  expect(sendsKey(view.teams[1]!, context.teams[1])).toEqual({
    key: 'teammate.share.auto.rowOffAdmin',
    params: { team: 'Studio' },
  });
  expect(accessOf(rule('/f', { workspaceIds: [] }), context).onlyMe).toBe(true);
  expect(accessOf(rule('/f', { mode: 'never' }), context).keptOut).toBe(true);
  // t1 can ask in "/f" and "/g" but is granted only in "/f", so 2 folders and 1 that sends. The
  // grant of t2 counts as held. "/h" is kept out and adds to no row.
  const rows = whoCanAsk([folder, rule('/g'), rule('/h', { mode: 'never' })], context);
  expect(rows.map(({ id, folders, sendOwn, held }) => [id, folders, sendOwn, held])).toEqual([
    ['t1', 2, 1, 0],
    ['t2', 1, 0, 1],
    ['c9', 1, 0, 0],
  ]);
});

test('what came of adding a folder is told for one team, or for all', () => {
  expect(addOutcome(null, rule('/f'), 't1')).toBe('added');
  expect(addOutcome(rule('/f'), rule('/f'), 't1')).toBe('already');
  expect(addOutcome(rule('/f', { mode: 'never' }), rule('/f'))).toBe('widened');
  expect(addOutcome(null, rule('/f'), 't2')).toBe('not-shared');
});

/**
 * The explicit undefined overrides the helper's t1, which makes this a rule for every team.
 */
const everyTeam = rule('/f', { workspaceIds: undefined as never });

// Null means that nothing has to change. A folder that was kept out starts afresh with the added
// team: neither t1 nor the firm c1 comes back. To take one team from a rule without a list, the
// others must be written out, which is what `allTeams` is for. A grant on such a rule is never
// added; leftover ones are cleared.
test.each([
  [rule('/f'), { kind: 'stop' }, 'remove'],
  [rule('/f'), { kind: 'addTeam', teamId: 't2' }, { workspaceIds: ['t1', 't2'] }],
  [rule('/f'), { kind: 'addTeam', teamId: 't1' }, null],
  [everyTeam, { kind: 'addTeam', teamId: 't2' }, null],
  [
    rule('/f', { mode: 'never', connectionIds: ['c1'] }),
    { kind: 'addTeam', teamId: 't2' },
    { workspaceIds: ['t2'], mode: 'ask', connectionIds: [] },
  ],
  [everyTeam, { kind: 'removeTeam', teamId: 't1', allTeams: ['t1', 't2'] }, { workspaceIds: ['t2'] }],
  [rule('/f'), { kind: 'removeTeam', teamId: 't2', allTeams: ['t1', 't2'] }, null],
  [rule('/f'), { kind: 'grant', teamId: 't1', on: true }, { autoTeams: ['t1'] }],
  [rule('/f'), { kind: 'grant', teamId: 't2', on: true }, null],
  [rule('/f', { autoTeams: ['t1'] }), { kind: 'grant', teamId: 't1', on: false }, { autoTeams: [] }],
  [{ ...everyTeam, autoTeams: ['t1'] }, { kind: 'grant', teamId: 't1', on: true }, { autoTeams: [] }],
  [everyTeam, { kind: 'grant', teamId: 't1', on: true }, null],
  [rule('/f'), { kind: 'firm', connectionId: 'c1', on: true }, { connectionIds: ['c1'] }],
  [rule('/f'), { kind: 'firm', connectionId: 'c1', on: false }, null],
] satisfies [FolderRule, AccessChange, unknown][])('%o changed by %o', (folder, change, patch) => {
  expect(accessPatch(folder, change)).toEqual(patch);
});

test('what goes unasked ends with the sharing, also when the folder is shared again', () => {
  const folder = rule('/f', { workspaceIds: ['t1', 't2'], autoTeams: ['t1', 't2'] });
  expect(applyRulePatch(folder, { workspaceIds: ['t2'] }).autoTeams).toEqual(['t2']);
  // "never" empties `autoTeams` at once. If the list were merely ignored while the folder is kept
  // out, t1 would be back in it after the next patch.
  const keptOut = applyRulePatch(folder, { mode: 'never' });
  expect(applyRulePatch(keptOut, { mode: 'ask', workspaceIds: ['t1'] }).autoTeams).toEqual([]);
});

test('a folder in a shared one is kept out once it isn’t shared any more', () => {
  const rules = [rule('/f'), rule('/f/inner', { autoTeams: ['t1'] }), rule('/g')];
  expect(withoutSharing(rules, '/g').map(({ path }) => path)).toEqual(['/f', '/f/inner']);
  // Were the inner rule simply removed, "/f" would govern the file and the verdict would be
  // "offer". "/g" lies in no other folder, so its rule can go.
  expect(decide({ ...asks, rule: ruleForPath(withoutSharing(rules, '/f/inner/'), '/f/inner/a') })).toBe('skip');
});

test('the first run takes back only what it has allowed', () => {
  const teams = [
    { id: 't1', kind: 'STANDARD', autoSendAllowed: true },
    { id: 't2', kind: 'STANDARD', autoSendAllowed: false, canChange: true },
    { id: 't3', kind: 'STANDARD', autoSendAllowed: false },
    { id: 'me', kind: 'PERSONAL', autoSendAllowed: true },
  ] as const;
  // Five teams for five cases: t1 is granted already, t2 can be switched on, t3 needs an admin,
  // "me" is personal and "gone" is unknown. "/old" isn't picked, but its mode "auto" is turned
  // into "ask" all the same.
  const before = [
    rule('/f', { workspaceIds: ['t1', 't2', 't3', 'me', 'gone'], autoTeams: ['t1'] }),
    rule('/old', { mode: 'auto' }),
  ];
  const plan = onboardSendPlan(before, 'auto', teams, ['/f'], {});
  expect(plan).toEqual({
    folders: [
      { path: '/f', autoTeams: ['t1', 't2'] },
      { path: '/old', autoTeams: [], mode: 'ask' },
    ],
    allowTeams: ['t2'],
    waitingTeams: ['t3'],
  });
  // Only t2 is remembered, because t1 was granted before the plan. That is why the later "ask"
  // leaves t1 in place.
  const made = onboardSendMadeAfter({}, plan, before);
  expect(made).toEqual({ '/f': ['t2'] });
  const after = [{ ...before[0]!, autoTeams: ['t1', 't2'] }];
  const back = onboardSendPlan(after, 'ask', teams, ['/f'], made);
  expect(back.folders).toEqual([{ path: '/f', autoTeams: ['t1'] }]);
  // Once t2 is taken back nothing is left for "/f", and its entry goes instead of staying as an
  // empty list.
  expect(onboardSendMadeAfter(made, back, after)).toEqual({});
});
