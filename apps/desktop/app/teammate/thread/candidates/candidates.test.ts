/*
 * Checks three pure decisions by tables and small records: which button an empty share dock
 * offers, why nothing shared can answer an ask, and for whom a sent gift still waits. The records
 * are built on shared samples, and each case changes only the part that matters.
 */
import { expect, test } from 'vitest';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { BEN, CHIARA, COMPUTER, device, HERE, person, receivedAsk, WORKSPACE } from '../scripted/records.ts';
import { giftWait, giftWaitFor } from './gift-wait.ts';
import { noneDockCta, noneShared } from './none-shared.ts';

const [one, two] = [{ name: 'Contracts' }, { name: 'Plans' }];

// The columns are the mode, the chosen folders, `hasAny` and the expected button. One chosen
// folder is called by name, none or several are not, and "elsewhere" has no button whatever is
// chosen.
test.each([
  ['elsewhere', [one], true, null],
  ['team', [], false, { key: 'teammate.share.none.choose', opensSheet: true }],
  ['setup', [], true, { key: 'teammate.share.none.ctaSetup', vars: { count: 0 } }],
  ['setup', [one], true, { key: 'teammate.share.none.ctaSetupOne', vars: { folder: 'Contracts' } }],
  ['team', [one], true, { key: 'teammate.share.none.ctaOne', vars: { folder: 'Contracts' } }],
  ['team', [one, two], true, { key: 'teammate.share.none.cta' }],
] as const)('where the mode is %s and %o are chosen', (mode, chosen, hasAny, cta) => {
  // `toEqual` passes over keys that are undefined, so a missing `vars` or `opensSheet` needn't be
  // spelled out.
  expect(noneDockCta(mode, chosen, hasAny)).toEqual(cta);
});

/**
 * A folder that is fully read and open to the whole team; `more` comes last, so it can override
 * any of that.
 */
function folder(workspaceIds: string[], more: Partial<FolderRule> = {}): FolderRule {
  const read = { indexed: 1, total: 1, indexing: false, lastIndexedAt: null, error: null };
  return {
    path: '/home/ada/Plans',
    name: 'Plans',
    mode: 'ask',
    audience: 'team',
    workspaceIds,
    ...read,
    ...more,
  };
}

const ASK = receivedAsk('plan', 'the floor plan');
const HERE_ONLY = [device(COMPUTER, 'Ada’s computer')];

// Each row gives the folders, the person's devices and the mode expected for a team's ask. Null
// means that something shared can answer it, so there is nothing to say.
test.each([
  ['no folder is shared', [], HERE_ONLY, 'setup'],
  ['another computer may share some', [], [...HERE_ONLY, device('device-old', 'Old computer')], 'elsewhere'],
  ['only another team can ask', [folder(['ws-other'])], HERE_ONLY, 'team'],
  ['the team can ask', [folder([WORKSPACE])], HERE_ONLY, null],
  [
    'somebody else of the team can ask',
    [folder([WORKSPACE], { audience: { people: ['dana'] } })],
    HERE_ONLY,
    'team',
  ],
])('where %s', (_, folders, myDevices, mode) => {
  const state = { folders, myDevices, device: { id: COMPUTER, name: '', platform: '' } };
  const caps = { shareFolders: true, searchesHere: true, savesToDisk: false, startAtLogin: false };
  expect(noneShared(ASK, state, caps)).toBe(mode);
  // A browser can't tell what the person's computers share.
  expect(noneShared(ASK, state, { ...caps, shareFolders: false })).toBeNull();
  // An ask with the scope "self" gets null in every row, even where no folder is shared.
  expect(noneShared({ ...ASK, scope: 'self' }, state, caps)).toBeNull();
  // What a team can ask, a firm can't.
  const firm = { ...ASK, connection: { id: 'firm', firmName: 'Harbour Studio', role: null } };
  // Every row runs this, so a folder that is open to the team, which gives null above, still gives
  // "firm" here.
  expect(noneShared(firm, state, caps)).toBe('firm');
  // No workspace at all: the connection's id alone opens the folder, and it has to match the one
  // in `firm`.
  const open = folder([], { connectionIds: ['firm'] });
  expect(noneShared(firm, { ...state, folders: [open] }, caps)).toBeNull();
  // The same folders and devices give null once the device in use is `HERE` and not `COMPUTER`.
  expect(noneShared(ASK, { ...state, device: { id: HERE, name: '', platform: '' } }, caps)).toBeNull();
});

test('a gift waits for those whom it can’t reach now', () => {
  // Emil is offline and has only a browser, so he has to open the app; Chiara's case below is a
  // computer that is off.
  const browser = { id: HERE, kind: 'client', platform: 'web', name: 'Chrome', publicKey: '' } as const;
  const emil = person('emil', 'Emil Berg', { online: false, devices: [browser] });
  const people = [BEN, CHIARA, emil];
  // Ben can be reached, and an id that isn't among the people is passed over and not counted as
  // waiting.
  expect(giftWait(['ben', 'nobody'], people)).toEqual({ k: 'none' });
  // Chiara is named twice but waits once; counted twice, she would give "some" with 2 and no name.
  expect(giftWait(['ben', 'chiara', 'chiara'], people)).toEqual({ k: 'on', name: 'Chiara Conti' });
  expect(giftWait(['emil'], people)).toEqual({ k: 'open', name: 'Emil Berg' });
  expect(giftWait(['chiara', 'emil'], people)).toEqual({ k: 'some', count: 2 });
  // `targets` goes by the position of the recipients. Chiara's has arrived; Emil has none yet,
  // which counts as still waiting, so he alone is left and is called by name.
  const gift = {
    expiresAt: '2026-01-02T00:00:00Z',
    recipients: ['chiara', 'emil'],
    targets: ['there', undefined],
    isAway: (target: string) => target !== 'there',
  };
  expect(giftWaitFor(gift, people, Date.parse('2026-01-01'))).toEqual({ k: 'open', name: 'Emil Berg' });
  // The very moment of expiry already counts as expired, so nobody is waited for any more.
  expect(giftWaitFor(gift, people, Date.parse('2026-01-02'))).toEqual({ k: 'none' });
});
