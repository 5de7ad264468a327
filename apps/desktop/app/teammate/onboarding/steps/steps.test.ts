/*
 * Checks the logic behind the first-run steps without rendering anything: which places begin
 * ticked, what a drop or a folder pick leads to, what is said about sending, which searches are
 * offered and how a device is labelled. The choice of places runs as a chain: `initialChoice`
 * makes a choice, `togglePlace` and `addPicked` each return a next one, and `startPlan` turns the
 * last into what is read and dropped.
 */
import { expect, test } from 'vitest';
import type { FolderRule, FolderSuggestion } from '#shared/teammate/records/folder-rule.ts';
import { addPicked, initialChoice, outside, startPlan, togglePlace } from './choose/place-choice.ts';
import { labelOf } from './devices/device-label.ts';
import { prePick, summarizeDrop } from './places/pre-pick.ts';
import { wordsOfFiles } from './ready/own-words.ts';
import { sampleQueries } from './ready/try-search.ts';
import { pickableFolders, type SendingTeam, sendingNote } from './sending/sending-plan.ts';

const at = (place: string, path = place): FolderSuggestion => ({ path, name: path, place });
const home = { path: '/h/Lumivex', name: 'Lumivex', place: 'workspace' };
/**
 * The empty name and the slash at the end belong together: 'Papers' can then come only from the
 * last part of the path.
 */
const papers = { path: '/h/Papers/', name: '' };

test.each<[string, FolderSuggestion[], string[]]>([
  [
    'four of five that people work in',
    ['work', 'documents', 'clients', 'contracts', 'invoices'].map((p) => at(p)),
    ['contracts', 'invoices', 'clients', 'work'],
  ],
  ['the desktop alone', [at('music'), at('desktop')], ['desktop']],
  ['nothing', [at('music'), { path: 'x', name: 'x' }], []],
])('ticked from the start: %s', (_, suggestions, paths) => {
  // Order counts here: 'contracts' was offered fourth and comes first, and 'documents' is the one
  // of five left out. A suggestion without a place is never ticked.
  expect(prePick(suggestions)).toEqual(paths);
});

test('what was dropped in vain is told once, the likeliest reason first', () => {
  const codes = ['BLOCKED_FOLDER', 'NOT_A_FOLDER', 'NO_FOLDER_PICKER', 'CANCELLED'];
  const results = codes.map((code) => ({ ok: false, code }));
  const one = { shared: 0, blocked: 1, notFolders: 1, failed: 1 };
  // Four codes give a sum of three, because 'CANCELLED' is counted nowhere; the last check below
  // shows it alone with `failed: 0`.
  expect(summarizeDrop(results)).toEqual({ ...one, explain: 'blocked-root' });
  expect(summarizeDrop(results.slice(1)).explain).toBe('not-a-folder');
  expect(summarizeDrop([{ ok: true }, results[3]!])).toMatchObject({ shared: 1, failed: 0, explain: null });
});

test('places are read as they are ticked, and no more those that were unticked', () => {
  const offered = [at('pictures', '/h/Pictures'), at('documents', '/h/Documents')];
  const first = initialChoice(offered, [home], false);
  // `at` uses the path as the name, hence the paths here. The kept folder leads, and documents
  // precede pictures although offered after them.
  expect(first.options.map(({ name, from }) => `${name} ${from}`)).toEqual([
    'Lumivex kept',
    '/h/Documents preset',
    '/h/Pictures preset',
  ]);
  const chosen = togglePlace(togglePlace(first, home.path), '/h/Pictures');
  // Both were unticked, but only the kept folder lands in `drop`; Pictures was merely offered, so
  // there is nothing to give up.
  expect(startPlan(chosen, [home])).toMatchObject({ photos: false, drop: [home.path], wide: false });
  expect(startPlan(chosen, [home]).read.map(({ path }) => path)).toEqual(['/h/Documents']);
  // Reading the whole disk overrides the unticked folder: `drop` becomes empty.
  expect(startPlan({ ...chosen, whole: true }, [home])).toMatchObject({ fullDisk: true, drop: [] });
  expect(initialChoice(offered, [], true).on).toEqual([]);
});

test('a folder that was just picked is read, and picked once', () => {
  const before = initialChoice([], [home], true);
  const kept = addPicked(togglePlace(before, home.path), home);
  // A kept folder is already an option, so picking it leaves one tick and no entry in `picked`.
  expect([kept.on, kept.picked]).toEqual([[home.path], undefined]);
  const twice = addPicked(addPicked(before, papers), papers);
  expect(twice.picked).toEqual([papers.path]);
  expect(twice.options.at(-1)).toMatchObject({ name: 'Papers', from: 'picked', place: 'other' });
});

const team: SendingTeam = { id: 't', name: 'Harbour', kind: 'STANDARD' };
const teams: SendingTeam[] = [team, { id: 'p', name: 'Me', kind: 'PERSONAL' }];

test('files may go by themselves only from folders that name a team', () => {
  const folder = (path: string, workspaceIds?: string[], mode: FolderRule['mode'] = 'ask') => ({
    path,
    name: '',
    mode,
    ...(workspaceIds && { workspaceIds }),
  });
  const folders = [
    folder('/a/Leases/', ['t', 'p']),
    folder('/b', ['p']),
    folder('/c'),
    folder('/d', ['t'], 'never'),
  ];
  // '/b' names just a personal team, '/c' none, and '/d' is set to 'never'. 'Me' is missing from
  // the first folder's teams for the same reason as '/b'.
  expect(pickableFolders(folders, teams)).toEqual([{ path: '/a/Leases/', name: 'Leases', teams: ['Harbour'] }]);
});

test('what is said about a team that has to allow it', () => {
  const plan = { waitingTeams: ['t'], allowTeams: ['t'] };
  const said = (
    choice: 'auto' | 'ask',
    given: Partial<typeof plan>,
    folders = [{ path: '', name: '', teams: [] }],
  ) => sendingNote(choice, { waitingTeams: [], allowTeams: [], ...given }, folders, teams);
  // With the team in both lists, waiting wins over allowing.
  expect([said('auto', plan), said('auto', { allowTeams: ['t'] })]).toEqual([
    { kind: 'team-wait', team: 'Harbour' },
    { kind: 'team-on', team: 'Harbour' },
  ]);
  // Having no folder matters only for 'auto'; 'ask' says nothing, even with a team waiting.
  expect([said('auto', {}, []), said('auto', {}), said('ask', plan, [])]).toEqual([
    { kind: 'no-team' },
    null,
    null,
  ]);
});

test('what others can ask for is not among the folders that only their owner looks for', () => {
  const places = ['/home/ada/Taxes', '/home/ada/Taxes/2026', '/home/ada/Taxes old'].map((path) => ({
    path,
    name: '',
  }));
  // 'Taxes old' begins with the same letters but isn't inside 'Taxes', so a bare prefix comparison
  // would wrongly drop it.
  expect(outside(['/home/ada/Taxes'], places).map(({ path }) => path)).toEqual(['/home/ada/Taxes old']);
});

test('words to try are said once, and an unknown text is none', () => {
  const t = (key: string) => (key === 'tmo.ready.sampleWords' ? 'Lease, lease , tax,,' : key);
  // The parts are trimmed, empty ones and repeats in another case fall away, and 'invoice' fills
  // the third place.
  expect(sampleQueries(t, 3)).toEqual(['Lease', 'tax', 'invoice']);
  expect(sampleQueries((key) => key)).toHaveLength(10);
  const files = [
    { name: '2026-03_Offer_Harbour_Studio_v2.html' },
    { name: 'Invoice 2026.pdf' },
    { name: 'Invoice 2025.pdf' },
    { name: 'IMG_2041.jpg' },
    { name: 'Payslip Mary.pdf', sensitive: ['salary' as const] },
  ];
  // Date, version and ending are cut from the first name, and both invoices shrink to one word.
  // The image name and the file marked sensitive give nothing.
  expect(wordsOfFiles(files)).toEqual(['Offer Harbour Studio', 'Invoice']);
});

test.each([
  ['darwin', 'client', 'device'],
  ['darwin', 'agent', 'mac'],
  ['ios', 'client', 'iphone'],
  ['web', 'client', 'browser'],
  ['beos', 'agent', 'computer'],
  ['beos', 'client', 'phone'],
  ['beos', '', 'device'],
])('a device of %s that is %s is drawn as %s', (platform, kind, label) => {
  expect(labelOf(platform, kind)).toBe(label);
});
