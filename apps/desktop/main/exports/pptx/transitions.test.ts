/*
 * Checks that a transition is written twice, once for programs that know the newer markup and once
 * as a fallback for the others. The cases give the raw words of a slide and the short form of both
 * halves; what isn't a transition has to give null.
 */
import { expect, test } from 'vitest';
import { transitionXml } from './transitions.ts';

// 500 ms is still "fast", 600 is "med" and 751 is just past the limit of "slow".
test.each([
  ['push 1.2s', 'p14', 'slow 1200 <p:push dir="l"/>', 'slow <p:push dir="l"/>'],
  ['slide-left 0.5s', 'p14', 'fast 500 <p:push dir="r"/>', 'fast <p:push dir="r"/>'],
  ['flip', 'p14', 'med 600 <p14:flip dir="r"/>', 'med <p:fade/>'],
  ['magic 751ms', 'p159', 'slow 751 <p159:morph option="byObject"/>', 'slow <p:fade/>'],
])('%s', (raw, needs, newer, classic) => {
  const xml = transitionXml(raw, new Map())!;
  const [, required, choice, fallback] =
    /Requires="(\w+)">(.*)<\/mc:Choice><mc:Fallback>(.*)<\/mc:Fallback>/.exec(xml)!;
  const short = (transition: string) =>
    transition.replace(
      /<p:transition spd="(\w+)"(?: p14:dur="(\d+)")?>(.*)<\/p:transition>/,
      (_, ...[speed, ms, look]) => [speed, ms, look].filter(Boolean).join(' '),
    );
  expect([required, short(choice!), short(fallback!)]).toEqual([needs, newer, classic]);
  // `p14` is declared even where `p159` is required, because the duration is written with it.
  for (const prefix of ['p14', needs]) expect(xml).toContain(`xmlns:${prefix}=`);
});

// "constructor" is a name that plain objects inherit, so looking it up carelessly would find
// something.
test.each([null, '', 'none', 'none 2s', 'explode', 'constructor'])('%s is no transition', (raw) => {
  expect(transitionXml(raw, new Map())).toBeNull();
});

test('a sound is heard in both, where the file has it', () => {
  const sounds = new Map([['chime', 'rId4'] as const]);
  expect(transitionXml('fade sound:chime', sounds)!.match(/r:embed="rId4" name="chime.wav"/g)).toHaveLength(2);
  expect(transitionXml('fade sound:pop', sounds)).not.toContain('sndAc');
});
