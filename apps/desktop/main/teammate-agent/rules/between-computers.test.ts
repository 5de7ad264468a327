import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { EngineRule } from '#shared/teammate/standing/engine-records.ts';
import { changedHere, followed, heardHere, saidToOthers } from './between-computers.ts';

const DESK = join('/home', 'ada');
const LAPTOP = join('/Users', 'Ada Lindqvist');

const said = (folders: string[]): EngineRule => ({
  id: 'r',
  effect: 'lock',
  words: 'Never send anything from Clients',
  topics: [],
  families: [],
  folders,
  fileTypes: [],
  keywords: [],
  people: [],
  scope: { kind: 'anyone' },
  source: 'said',
  enabled: true,
  createdAt: 7,
});

test('a folder is kept back at its place of each computer, whatever it is called on the other one', () => {
  const onDesk = said([join(DESK, 'Papers', 'Clients'), '/work/Offers']);
  const onLaptop = heardHere('r', saidToOthers(onDesk, DESK), undefined, LAPTOP)!;
  expect(onLaptop).toMatchObject({
    folders: ['/work/Offers', join(LAPTOP, 'Papers', 'Clients')],
    isFromElsewhere: true,
    createdAt: 7,
  });

  const [from, to] = [onLaptop.folders[1]!, join(LAPTOP, 'Papers', 'Clients 2026')];
  const renamed = { ...onLaptop, ...followed(onLaptop, { from, to, isReplaced: false }, LAPTOP) };
  expect(renamed.folders).toContain(to);
  // No news for the desk, nor does its next word change the name here.
  expect(saidToOthers(renamed, LAPTOP)).toEqual(saidToOthers(onDesk, DESK));
  const off = saidToOthers({ ...onDesk, enabled: false }, DESK);
  const now = heardHere('r', off, renamed, LAPTOP)!;
  expect([now.enabled, now.folders.includes(to), now.folders.includes(from)]).toEqual([false, true, false]);
  expect(heardHere('r', { ...off, enabled: true }, onDesk, DESK)).not.toHaveProperty('isFromElsewhere');
});

test('whoever changes a rule at the other computer, which shares no such folder, keeps back the same folder', () => {
  const onDesk = said([join(DESK, 'Papers', 'Clients')]);
  const onLaptop = heardHere('r', saidToOthers(onDesk, DESK), undefined, LAPTOP)!;
  // As a window writes it.
  const changed = changedHere({ ...said(['Clients']), words: 'Never send Clients' }, onLaptop);
  expect(changed).toMatchObject({ folders: onLaptop.folders, isFromElsewhere: true });
  const back = heardHere('r', saidToOthers(changed, LAPTOP), onDesk, DESK)!;
  expect([back.words, back.folders]).toEqual(['Never send Clients', onDesk.folders]);
});

test('no note makes a rule that sends', () => {
  const sends = { ...said([join(DESK, 'Papers')]), effect: 'auto', scope: { kind: 'team' } };
  expect(heardHere('r', sends, undefined, DESK)).toBeNull();
  expect(heardHere('r', { effect: 'lock', folders: 7 }, undefined, DESK)).toBeNull();
});
