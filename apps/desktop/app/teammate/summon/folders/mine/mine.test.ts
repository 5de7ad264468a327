/*
 * Checks, without a browser, how folder records turn into what the list shows: where a folder
 * lies, its status, who may ask, and the lines about reading and recordings. The builders rule and
 * own make records that are completely read, and a test overrides only the fields it is about.
 * Most cases stand in tables of input and expected result, chosen at the edges where one result
 * gives way to another. Texts are compared by key or by data, so a change of wording doesn't break
 * them.
 */
import { expect, test } from 'vitest';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { SpeechState } from '#shared/teammate/records/listening.ts';
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';
import { folderHome, myFolderRows, statusOf, whoOf } from './folder-rows.ts';
import { readingLine } from './reading-line.ts';
import { aboutTime, speechLine } from './speech-line.ts';

/**
 * What both kinds of record need for a folder at rest. It is spread first in the builders, so a
 * test can still override each field.
 */
const READ = { indexing: false, lastIndexedAt: null, error: null };
/**
 * By default everything is read, 10 of 10, and every team may ask, because workspaceIds is
 * missing. The name is the last part of the path, split at forward slashes only.
 */
const rule = (path: string, more: Partial<FolderRule> = {}): FolderRule => ({
  ...READ,
  path,
  name: path.split('/').at(-1)!,
  mode: 'ask',
  audience: 'team',
  indexed: 10,
  total: 10,
  ...more,
});
const own = (path: string, more: Partial<OwnFolder> = {}): OwnFolder => ({
  ...READ,
  path,
  name: path.split('/').at(-1)!,
  indexed: 10,
  total: 10,
  ...more,
});

// The three paths that give null get there in different ways: only a drive above, nothing above,
// and no separator at all.
test.each([
  ['/home/ada/Documents', 'home'],
  ['/home/ada/Documents/Clients', 'Documents'],
  ['C:\\Users\\ada\\Desktop\\Offers', 'Desktop'],
  ['/srv/data/papers', 'data'],
  ['D:\\Projects', null],
  ['/browser', null],
  ['Papers', null],
])('%s lies in %s', (path, where) => {
  const found = folderHome(path);
  expect(found && (found.kind === 'home' ? 'home' : found.name)).toBe(where);
});

// The cases with several fields set check which one wins: 'Blue stick' is away although it is also
// reading and has an error. While reading, 199 of 200 is 99.5 and is cut to 99, and 200 of 200 is
// held at 99 as well, because 100 would look finished. A total of 0 gives null instead of a
// division by zero.
test.each<[told: Partial<FolderRule>, status: object]>([
  [
    { away: 'Blue stick', indexing: true, error: 'EIO' },
    { kind: 'away', drive: 'Blue stick' },
  ],
  [{ access: { state: 'denied', name: 'Desktop' }, indexed: 0 }, { kind: 'osDenied' }],
  [
    { indexing: true, indexed: 199, total: 200 },
    { kind: 'reading', pct: 99 },
  ],
  [
    { indexing: true, indexed: 200, total: 200 },
    { kind: 'reading', pct: 99 },
  ],
  [
    { indexing: true, indexed: 0, total: 0 },
    { kind: 'reading', pct: null },
  ],
  [
    { error: 'EPERM', indexed: 3, total: 3 },
    { kind: 'ready', files: 3, leftOut: 0 },
  ],
  [{ error: 'EPERM', indexed: 0, total: 0 }, { kind: 'error' }],
  [{ seen: 30 }, { kind: 'ready', files: 10, leftOut: 20 }],
])('%o says %o', (told, status) => {
  expect(statusOf(rule('/a', told))).toEqual(status);
});

test('who may ask is told by the names that are known', () => {
  const [teams, firms] = [[{ id: 'a', name: 'Studio' }], [{ id: 'f', name: 'Tax & Co' }]];
  const who = (more: Partial<FolderRule>) => whoOf(rule('/a', more), teams, firms);
  // No team is known by the id 'gone', so nobody is left who could be named, and the folder counts
  // as the person's own.
  expect(who({ workspaceIds: ['gone'] })).toEqual({ kind: 'you' });
  expect(who({ workspaceIds: ['gone'], connectionIds: ['f', 'x'] })).toEqual({
    kind: 'firms',
    firms: ['Tax & Co'],
  });
  expect(who({ workspaceIds: ['a'], audience: { people: ['ben'] } })).toMatchObject({
    teams: ['Studio'],
    some: true,
  });
  expect(who({})).toEqual({ kind: 'every-team', some: false, firms: [] });
});

test('a folder stands once, and one that is kept out of sharing is the person’s own', () => {
  // Private is contradictory on purpose: its rule says 'never' while the own folder below says
  // shared. The rule must win. Photos has no rule, so there the flag is believed.
  const rules = [rule('/a/Offers'), rule('/a/Private', { mode: 'never' })];
  const mine = [own('/a/Offers'), own('/a/Private', { shared: true }), own('/a/Photos', { shared: true })];
  expect(myFolderRows(rules, mine).map(({ name, shared, mine: isMine }) => [name, shared, isMine])).toEqual([
    ['Offers', true, true],
    ['Private', false, true],
    ['Photos', true, true],
  ]);
});

test('one line over all shared folders', () => {
  // Two folders in different places carry the same name. The count adds the 10 files read in each,
  // and the name appears once in cappedIn.
  const photos = (path: string, seen: number) => rule(`${path}/Photos`, { seen });
  expect(readingLine([photos('/a', 40), photos('/b', 60)])).toEqual({
    kind: 'ready',
    count: 20,
    leftOut: 50,
    cappedIn: ['Photos'],
  });
  expect(readingLine([rule('/a', { mode: 'never' })])).toEqual({ kind: 'none' });
  // The first folder has read 4 of a stated 2, so its total is lifted to 4. With the 10 of the
  // second that makes 14 of 14, and the line still says 'reading' because one folder isn't done.
  const reading = [rule('/a', { indexing: true, indexed: 4, total: 2 }), rule('/b')];
  expect(readingLine(reading)).toEqual({ kind: 'reading', done: 14, total: 14 });
  expect(readingLine([rule('/a', { indexed: 0, error: 'EPERM' })])).toEqual({ kind: 'failed' });
});

// Less than a minute is raised to 1. Hours begin at 90 minutes and are rounded: 90 is 1.5 hours
// and becomes 2, while 149 is just under 2.5 and stays 2.
test.each([
  [0.2, '1 minute'],
  [89, '89 minutes'],
  [90, '2 hours'],
  [149, '2 hours'],
])('%d minutes are about %s', (minutes, words) => {
  expect(aboutTime(minutes, 'en')).toBe(words);
});

// The share 0.509 is shown as 50, so the percentage is cut and not rounded up. A reason for
// waiting that has no text, like 'mood', gives no line at all. live is true only while something
// is moving, not while it waits or is paused.
test.each<[speech: SpeechState | undefined, key: string | null, live?: boolean]>([
  [{ state: 'downloading', pct: 0.509 }, 'speechGettingPct 50', true],
  [{ state: 'waiting', why: 'metered' }, 'speechWaitMetered', false],
  [{ state: 'waiting', why: 'mood' }, null],
  [{ state: 'reading', waiting: 'busy', left: 3 }, 'speechPausedBusy', false],
  [{ state: 'reading', left: 3 }, 'left 3', true],
  [{ state: 'unavailable', why: 'old' }, 'speechNotBuilt', false],
  [undefined, null],
])('recordings: %o', (speech, key, live) => {
  // Stands in for the translation by joining the last part of the key with the values, so one
  // string shows both which text was chosen and what was filled in.
  const t = (name: string, words = {}) => [name.split('.').at(-1), ...Object.values(words)].join(' ');
  expect(speechLine(speech, t)).toEqual(key && { text: key, live });
});
