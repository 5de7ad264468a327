/*
 * Checks the steps by which the unwanted parts of an ask are read: where a lead begins and how
 * many tokens it takes, which words then count as left out, and what remains of the query.
 * Brackets in the first table mark the word at which negLead is asked. The switch for the newer
 * words outlives a single test, so it is turned on again after each.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { askTokens } from '../../time/tokens.ts';
import { setAskSprint } from '../ask-sprint.ts';
import { exceptRes } from './except-words.ts';
import { negLead } from './neg-lead.ts';
import { negWords, withoutNegated } from './neg-words.ts';

/** The lead at the word that stands in brackets. */
const leadOf = (ask: string): number => {
  // The text before the bracket is split alone, and its token count is the index: "photos [not]
  // from 2023" has one token there, so `at` is 1.
  const at = askTokens(ask.slice(0, ask.indexOf('['))).length;
  return negLead(askTokens(ask.replace(/[[\]]/g, '')), at);
};

afterEach(() => setAskSprint(true));

describe('where something is left out', () => {
  // "[not] mine" gives 0 because no token comes before it, and "nó" gives 0 because its raw form
  // isn't "no".
  test.each([
    ['[not] the scans', 1],
    ['[not] mine', 0],
    ['photos [not] from 2023', 1],
    ['the contract that does [not] open', 0],
    ['photos from may [not] april', 0],
    ['photos from may [not] the blurry', 1],
    ['contracts [not] signed', 1],
    ['photos [not] screenshots', 1],
    ['the one that [is] not final', 2],
    ["the one that [isn't] final", 1],
    ['anything [other] than pdfs', 2],
    ['photos [minus] selfies', 1],
    ['photos [apart] from selfies', 2],
    ['photos, [no] screenshots', 1],
    ['they said [no] deal', 0],
    ['tìm [nó] ảnh', 0],
    ['ảnh [không] phải selfie', 2],
    ['ảnh [không] đẹp', 0],
    ['hóa đơn, [trừ] điện', 1],
    ['hóa đơn [ngoại] trừ điện', 2],
  ])('%s', (ask, length) => {
    expect(leadOf(ask)).toBe(length);
  });

  test('the newer words can be switched off', () => {
    setAskSprint(false);
    expect(leadOf('photos [minus] selfies')).toBe(0);
    expect(leadOf('photos [apart] from selfies')).toBe(0);
  });
});

describe('what is left out', () => {
  // The fourth of four words is dropped, as negWords keeps three.
  test.each([
    ['2023年', true, ['2023']],
    ['the year 2023', false, ['2023']],
    ['the scans', false, ['scans']],
    ['の写真を', true, ['写真']],
    ['blurry dark tilted crooked', false, ['blurry', 'dark', 'tilted']],
    ['the ones from those', false, []],
  ])('%s', (part, loose, words) => {
    expect(negWords(part, loose)).toEqual(words);
  });

  test('the query goes on without it', () => {
    expect(withoutNegated('beach photos without selfies', { not: [['selfies']] })).toBe('beach photos');
    // In text without spaces, the thing and its marker are cut from inside the word, and the empty
    // rest is dropped.
    expect(withoutNegated('写真 截图以外', { not: [['截图']] })).toBe('写真');
    expect(withoutNegated('not a thing', { not: [] })).toBe('not a thing');
  });

  test('markers of languages with spaces are whole words', () => {
    const spanish = exceptRes().find(({ id }) => id === 'es')!;
    expect('fotos sin filtro'.match(spanish.before!)).toEqual(['sin']);
    expect('fotos de mi sincera'.match(spanish.before!)).toBeNull();
    expect(exceptRes().map(({ id }) => id)).not.toContain('en');
  });
});
