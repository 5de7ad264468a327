/*
 * Checks how an ask and the rows found for it turn into what is shown: how many rows, which
 * narrowing question, and which value is chosen in advance. The asks for breadth go through the
 * real request parser, so a change there can fail them too. The test of narrowing follows one
 * path, in which the question that is derived from the rows supplies the answer that then filters
 * the same rows.
 */
import { expect, test } from 'vitest';
import type { FindRow } from '../records/find-row.ts';
import { parseRequestV2 } from '../request/parse-request-v2.ts';
import { askBreadth } from './breadth.ts';
import { type CutRequest, type CutRow, confidentCut, steadyCut } from './cut.ts';
import { deriveFindHelp, findHelpWanted } from './find-help.ts';
import { narrowRows } from './narrow.ts';
import { preselectAnswer } from './preselect.ts';
import { receivedByPath } from './received.ts';
import { askKinds, kindOf, screenOf } from './row-kinds.ts';

/**
 * Months count from zero, so 9 is October. A fixed time keeps the results independent of the day
 * on which the tests run.
 */
const NOW = Date.UTC(2026, 9, 15);

/**
 * Beside a 0.9 a score has to reach 0.7, which is 0.9 less the scoreDrop of 0.2, so this one falls
 * out. Among its like the best stays below the scoreLive of 0.5, and no row counts by score.
 */
const far = { score: 0.1 };
const near = { score: 0.9 };
const cued = { cues: true };

// Nine near rows give a head of 8, the anyMax, but without certainty the 6 closest are shown
// instead. A group of 5 is applied after the cap of 3 for one thing and so lifts it. Where the
// first row has cues, a good score alone doesn't lengthen the head.
test.each<[string, CutRow[], CutRequest, string]>([
  ['nothing', [], { breadth: 'any' }, '0 confident'],
  ['rows that all match badly', Array(9).fill(far), { breadth: 'any', topSure: true }, '6 closest'],
  ['rows of which none is sure', Array(9).fill(near), { breadth: 'any' }, '6 closest'],
  [
    'sure rows up to the first far one',
    [near, near, far, near],
    { breadth: 'any', topSure: true },
    '2 confident',
  ],
  [
    'sure rows anywhere',
    [near, near, far, near],
    { breadth: 'any', topSure: true, anywhere: true },
    '3 confident',
  ],
  ['one thing', Array(9).fill(near), { breadth: 'one', topSure: true }, '3 confident'],
  ['one thing that is a group', Array(9).fill(far), { breadth: 'one', group: 5 }, '5 confident'],
  ['rows with cues', [cued, cued, near, near], { breadth: 'many', topSure: true }, '2 confident'],
  [
    'rows that are sure together',
    [
      { ...near, p: 0.5 },
      { ...near, p: 0.4 },
    ],
    { breadth: 'any', sureMass: 0.85 },
    '2 confident',
  ],
  [
    'a tuned scale',
    [near, { score: 0.8 }],
    { breadth: 'any', topSure: true, tune: { scoreDrop: 0 } },
    '1 confident',
  ],
])('of %s', (_, rows, request, expected) => {
  const { shown, how } = confidentCut(rows, request);
  expect(`${shown} ${how}`).toBe(expected);
});

test('what was on the screen stays while a search is refined', () => {
  const before = { q: 'a', refs: ['1', '2', '3', '4', '5'], cut: { shown: 5, how: 'closest' } as const };
  const after = {
    q: 'a',
    refs: ['9', '8', '7', '3', '6'],
    cut: { shown: 2, how: 'confident', sure: true } as const,
  };
  // Row "3" was on the screen and now stands fourth, so the 2 grows to 4; "6" is new and adds
  // nothing. The other fields come from the new cut.
  expect(steadyCut(before, after)).toEqual({ shown: 4, how: 'confident', sure: true });
  expect(steadyCut(before, { ...after, q: 'b' }).shown).toBe(2);
  expect(steadyCut(null, after)).toBe(after.cut);
});

test.each([
  ['photos of all my dogs', 'many'],
  ['the photo of all my dogs', 'any'],
  ['the latest photo of Ann', 'one'],
  ['all invoices', 'many'],
  ['the biggest of all invoices', 'one'],
  ["what's our EIN", 'one'],
  ['passport and lease', 'many'],
  ['beach', 'any'],
])('"%s" asks for %s', (text, breadth) => {
  expect(askBreadth(text, parseRequestV2(text, { now: new Date(NOW) }))).toBe(breadth);
});

test.each([
  ['screenshots and pictures', 'screenshot'],
  ['images', 'photo screenshot'],
  ['a video and images', 'video'],
  ['ảnh chụp màn hình', 'screenshot'],
  ['hình ảnh', 'photo screenshot'],
  ['tấm ảnh cưới', 'photo'],
  ['lease', undefined],
])('%s are %s', (text, kinds) => {
  expect(askKinds(text)?.join(' ')).toBe(kinds);
});

// The first case ties at two words each for web and chat, and web wins because it is listed
// earlier. A single "reply" stays below the least score of 2, so that text is a doc only once it
// has 25 words.
test.each([
  ['reply google search typing', 'web'],
  ['one reply', null],
  [`reply ${'word '.repeat(25)}`, 'doc'],
  ['const a = 1; return a;', 'code'],
  ['metal1 and poly layers', 'design'],
  ['1 2 3 4 5 6 total', 'sheet'],
])('a screenshot of "%s" shows %s', (snippet, screen) => {
  expect(screenOf({ name: 'Screenshot 1.png', kind: 'image', snippet })).toBe(screen);
});

const photo = (ref: string, ...tags: string[]): FindRow => ({
  ref,
  name: `${ref}.jpg`,
  kind: 'image',
  look: { tags },
});
/**
 * Three rows show a city, two a beach, and "c" has no tags, so its scene is unknown.
 */
const rows = [
  photo('a', 'beach'),
  photo('b', 'sea'),
  photo('c'),
  photo('d', 'street'),
  photo('e', 'city'),
  photo('f', 'building'),
];

test('a question parts the rows, and its answer narrows them', () => {
  expect(findHelpWanted(rows)).toBe(true);
  expect(findHelpWanted([{ ...rows[0]!, confirmed: true }, ...rows.slice(1)])).toBe(false);
  // Only the scene parts these rows. Its score is 3/6 × (1 − 4/6) + 2/6 × (1 − 3/6) = 1/3, and
  // times the ease of 0.9 that is 0.3, above the least of 0.2.
  const question = deriveFindHelp(rows, { now: NOW, ask: 'ann' })!;
  expect(question.options).toEqual([
    { id: 'city', key: 'scene.city', refs: ['d', 'e', 'f'] },
    { id: 'beach', key: 'scene.beach', refs: ['a', 'b'] },
  ]);
  expect(question.refs).toHaveLength(6);
  // The word "beach" settles the scene, and no other facet has two values to choose from.
  expect(deriveFindHelp(rows, { now: NOW, ask: 'ann at the beach' })).toBeNull();
  expect(deriveFindHelp(rows, { now: NOW, ask: 'ann', answered: ['scene'] })).toBeNull();
  const answer = { facet: question.facet, source: question.source, option: question.options[1]! };
  // A derived answer keeps "c" at the end, since its scene may still fit; an engine's answer keeps
  // just the rows it lists.
  expect(narrowRows(rows, [answer], NOW).map(({ ref }) => ref)).toEqual(['a', 'b', 'c']);
  expect(narrowRows(rows, [{ ...answer, source: 'engine' }], NOW).map(({ ref }) => ref)).toEqual(['a', 'b']);
  expect(kindOf({ name: 'Ảnh chụp màn hình 1.png' })).toBe('screenshot');
});

test('a value is chosen in advance only without any doubt', () => {
  // Each doubt is laid over this value. A partyMatch of "none" is a doubt only because the party
  // stays set.
  const sure = { partyMatch: 'full', party: 'Acme' };
  const doubts = [
    { conflict: true },
    { partyMatch: 'partial' },
    { branch: 'x' },
    { checks: [1] },
    { partyMatch: 'none' },
  ];
  expect(preselectAnswer([sure])).toBe(sure);
  expect(preselectAnswer([sure, sure])).toBeNull();
  for (const doubt of [...doubts, { requesterKnown: true, sensitive: true }]) {
    expect(preselectAnswer([{ ...sure, ...doubt }]), JSON.stringify(doubt)).toBeNull();
  }
});

// The last part of a path is taken as the file's name, so a path that ends in "downloads" doesn't
// lie in that folder. An extra folder has to match up to a slash, which keeps "Inbox2" out of
// "inbox".
test.each<[string, string[], boolean]>([
  ['/home/ann/Downloads/a.pdf', [], true],
  ['C:\\Users\\ann\\WhatsApp\\Media\\a.jpg', [], true],
  ['/home/ann/downloads', [], false],
  ['/home/ann/Inbox/a.pdf', ['/Home/Ann/Inbox/'], true],
  ['/home/ann/Inbox2/a.pdf', ['/home/ann/inbox', ''], false],
])('%s was received: %s', (path, extra, received) => {
  expect(receivedByPath(path, extra)).toBe(received);
});
