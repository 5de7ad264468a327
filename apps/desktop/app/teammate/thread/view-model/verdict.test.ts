/*
 * Checks how the reasons that a file was found by become a strength, and how the strengths, scores
 * and words of all rows become a verdict, a first tick, a short list and the words a row lacks.
 * Rows are written as short strings that `reasons` parses and `row` wraps. The tables go from one
 * row's strength up to whole lists, so a changed strength can also move the verdicts and ticks
 * further down.
 */
import { expect, test } from 'vitest';
import type { WhyEntry } from '#shared/asks/records/find-row.ts';
import { parseRequest } from '#shared/asks/request/parse-request.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { entityWords, wordsOf } from './ask-words.ts';
import { rowStrength } from './row-strength.ts';
import { closestRows, dockVerdict, initialTicks, missingWords } from './verdict.ts';

/** "name:lease,signed content:2024 shows!:cat": a reason each; "!" is certain. */
function reasons(said: string): WhyEntry[] {
  // Spaces part the reasons and commas their words, so no word can hold a space. "name:" gives a
  // reason with empty terms, which is not the same as no reason.
  return said
    .split(' ')
    .filter(Boolean)
    .map((reason) => {
      const [k = '', words = ''] = reason.split(':');
      const list = words.split(',').filter(Boolean);
      // "shows!:dog" has the key "shows!", so the key is matched by its start and written back as
      // plain "shows". Without the "!", spreading `false` adds no `sure` at all.
      if (k.startsWith('shows')) return { k: 'shows', labels: list, ...(k.endsWith('!') && { sure: true }) };
      return { k, terms: list };
    });
}

/**
 * An empty `why` is left out, so the row counts as found without any reason. The name is also the
 * ref, which is why ticks can be compared with names.
 */
function row(name: string, why = '', more: Partial<OfferCandidate> = {}): OfferCandidate {
  return { ref: name, name, ...(why && { why: reasons(why) }), ...more };
}

// The strongest reason counts, not the sum: the last row has 1, 2.25 and 2, and stays at 2.25. A
// second, different word adds to the strength, while a repeated one in the content adds only 0.25.
test.each<[why: string, strength: number, kindIsEvidence?: true]>([
  ['', 0],
  ['name:', 0],
  ['name:pdf', 1],
  ['name:pdf', 2, true],
  ['name:lease', 2],
  ['name:lease,signed', 2.25],
  ['name:kestrel', 3],
  ['content:', 1],
  ['content:lease', 1],
  ['content:lease,lease', 1.25],
  ['content:lease,signed', 2.25],
  ['content:kestrel', 2],
  ['content:draft', 0],
  ['content:draft,lease,signed', 2.25],
  ['shows:dog', 2],
  ['shows!:dog', 3],
  ['image-text:photo', 1],
  ['image-text:photo', 3, true],
  ['image-text:', 3],
  ['people:', 2],
  ['within:', 2],
  ['part:', 2],
  ['taken:', 0],
  ['name:pdf content:lease,signed people:', 2.25],
])('a row found by "%s" has the strength %d', (why, strength, kindIsEvidence) => {
  // "draft" is passed as a word that tells no file apart, so finding it in the content adds
  // nothing.
  expect(rowStrength(row('a', why), new Set(['draft']), kindIsEvidence)).toBe(strength);
});

// "kitchen roof plan" against Kitchen_roof.pdf holds 2 of 3 words, more than half, hence "unsure".
// Plan.pdf has "plan" but lacks the entity "Kestrel", and a missing entity alone is enough for
// "none".
test.each<[ask: string, verdict: string, rows: OfferCandidate[], forPick?: true]>([
  ['the lease', 'none', []],
  ['the signed lease', 'found', [row('Lease.pdf', 'name:lease')]],
  ['all PDFs', 'found', [row('a.pdf', 'name:pdf')]],
  // It has a word of the ask, and so has every letter.
  ['the kitchen plan', 'none', [row('Letter.pdf', 'content:plan')]],
  ['the kitchen plan', 'unsure', [row('Letter.pdf', 'content: content:plan')]],
  ['the kitchen plan', 'none', [row('Letter.pdf', 'content:')]],
  // What no reason says, the name may: every word of the ask, or most.
  ['the kitchen roof plan', 'unsure', [row('Kitchen_roof.pdf', 'content:')]],
  // Found some other way; the paper may be called so in another language.
  ['the kitchen plan', 'none', [row('Skizze.pdf', '', { score: 0.5 })]],
  ['the kitchen plan', 'found', [row('Skizze.pdf', '', { score: 0.8 })]],
  ['hợp đồng thuê nhà', 'found', [row('Lease.pdf', '', { score: 0.5 })]],
  ['the plan from Kestrel', 'none', [row('Plan.pdf', '', { score: 0.5 })]],
])('for "%s" the verdict is %s', (ask, verdict, rows, forPick) => {
  // A row without `forPick` passes undefined, which falls back to false.
  expect(dockVerdict(rows, parseRequest(ask), { forPick })).toBe(verdict);
});

test('what the text of every file says tells none apart, but a file with all words of the ask is found', () => {
  const said = 'content:kitchen,plan';
  const rows = [row('a.pdf', said), row('b.pdf', said), row('c.pdf', said)];
  expect(dockVerdict(rows)).toBe('none');
  // The cover of the ask weighs each row by itself, without discounting words that the others
  // share, so both words in one file suffice. A choice made for the person needs more, and gets
  // "unsure".
  expect(dockVerdict(rows, parseRequest('the kitchen plan'))).toBe('found');
  expect(dockVerdict(rows, parseRequest('the kitchen plan'), { forPick: true })).toBe('unsure');
});

// With equal strengths the lead in score decides: 0.8 to 0.71 is 0.09 and ticks nothing, 0.8 to
// 0.7 reaches the gap of 0.1. Only the first row can be ticked, even where the second is stronger.
test.each<[what: string, ticks: string[], rows: OfferCandidate[]]>([
  ['the only one', ['a'], [row('a', 'name:lease')]],
  ['the stronger one', ['a'], [row('a', 'name:lease,signed'), row('b', 'name:lease')]],
  ['none of two', [], [row('a', 'name:lease', { score: 0.8 }), row('b', 'name:lease', { score: 0.71 })]],
  ['the better score', ['a'], [row('a', 'name:lease', { score: 0.8 }), row('b', 'name:lease', { score: 0.7 })]],
  ['not the second', [], [row('a', 'name:lease'), row('b', 'name:kestrel')]],
  ['no weak one', [], [row('a', 'content:lease'), row('b', 'name:lease')]],
  ['one without reasons', ['a'], [row('a', '', { score: 0.9 }), row('b', '', { score: 0.5 })]],
])('ticked at first: %s', (_, ticks, rows) => {
  expect(initialTicks(rows)).toEqual(ticks);
});

test('where nothing fits, private files and those without any reason are left out', () => {
  const weak = row('weak', 'content:lease');
  const held = row('held', 'content:lease', { sensitive: ['tax-id'] });
  const strong = row('strong', 'name:lease', { sensitive: ['tax-id'] });
  const picture = row('picture', 'taken:', { kind: 'image' });
  // "held" is weak and sensitive, so it goes; "strong" is sensitive too, but passes the floor. The
  // picture has strength 0 and is lifted to 1 only when the ask wants pictures.
  const shown = (ask: string) =>
    closestRows([weak, held, strong, picture], parseRequest(ask)).map(({ ref }) => ref);
  expect(shown('the lease')).toEqual(['weak', 'strong']);
  expect(shown('photos of the lease')).toEqual(['weak', 'strong', 'picture']);
  // Where no row has a reason there is nothing to choose by, and the whole list comes back.
  expect(closestRows([row('a'), row('b')])).toHaveLength(2);
});

test('a row lacks the words of the ask that another one has, as they were typed', () => {
  const rows = [
    row('Invoice Kestrel.pdf', 'name:invoice'),
    row('Rechnung.pdf', 'content:signed', { folder: 'Co-op' }),
  ];
  // "signed" comes twice but is told once, as first typed. "co-op" is skipped for its hyphen, and
  // "roof" because no row has it.
  const ask = { query: 'Signed co-op Invoices of Kestrel, signed, roof', lang: 'en' } as const;
  expect(missingWords(rows[0]!, rows, ask)).toEqual(['Signed']);
  expect(missingWords(rows[1]!, rows, ask)).toEqual(['Invoices', 'Kestrel']);
  expect(missingWords(rows[1]!, rows)).toEqual([]);
});

test('words are the same in their forms, in every script', () => {
  expect(wordsOf('Companies_2024’s Rechnungen.PDF')).toEqual(wordsOf('company 2024 rechnung pdf'));
  expect(wordsOf('先月の請求書.pdf')).toContain('請求');
  // A capital alone doesn't make an entity: Kitchen isn't one, and Kestrel stops being one where
  // every word has a capital. This matters because an absent entity can turn a verdict to "none".
  expect(entityWords('lease Kestrel INV42 Kitchen')).toEqual(['kestrel', 'inv42']);
  expect(entityWords('Lease Kestrel')).toEqual([]);
});
