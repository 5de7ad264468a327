/*
 * Plays random edits of two people on one page of paragraphs and merges them with mergePages. Each
 * seed gives a base, from which changed makes both versions, while one set gathers the words that
 * either has deleted. Seeds where the merge gives null are passed over, so at least one has to
 * succeed.
 */
import { expect, test } from 'vitest';
import { type Random, randomFrom, seedsToPlay, toldAgainBy } from '../../../scripts/seeded-random.ts';
import { mergePages } from './merge-pages.ts';

interface Paragraph {
  id: string;
  words: string[];
}

test('whatever two people write, move, put in and delete, each word stands once, and none comes back', () => {
  let together = 0;
  for (const seed of seedsToPlay(400)) {
    const random = randomFrom(seed);
    const base = Array.from({ length: 4 + random(5) }, (_, at) => ({
      id: `p${at}`,
      words: [`a${at}q`, `b${at}q`],
    }));
    const gone = new Set<string>();
    const [mine, theirs] = [changed(base, 'm', random, gone), changed(base, 't', random, gone)];
    const both = mergePages(page(base), page(mine), page(theirs));
    if (both === null) continue;
    together++;
    const written = new Set([...mine, ...theirs].flatMap(({ words }) => words)).difference(gone);
    // Words end in q, so the pattern finds them and no ids or tags. Both lists are sorted: a word
    // that is lost or doubled shows, its place doesn't.
    expect(both.match(/\w+q/g)?.sort() ?? [], toldAgainBy(seed)).toEqual([...written].sort());
  }
  expect(together).toBeGreaterThan(0);
});

function page(paragraphs: readonly Paragraph[]): string {
  const written = paragraphs.map(({ id, words }) => `<p data-lumivex-ele-id="${id}">${words.join(' ')}</p>`);
  return `<body data-lumivex-ele-id="b">\n${written.join('\n')}\n</body>`;
}

function changed(
  base: readonly Paragraph[],
  who: string,
  random: Random,
  gone: Set<string>,
): readonly Paragraph[] {
  // The word lists are changed in place, so without a deep copy one person's edits would reach the
  // base and the other.
  const now = structuredClone([...base]);
  for (let acts = 1 + random(3); acts > 0; acts--) {
    const at = random(now.length);
    const act = random(5);
    if (act === 0) now[at]!.words.splice(random(3), 0, `${who}${acts}q`);
    else if (act === 1) now.splice(at, 0, { id: `${who}${acts}`, words: [`${who}${acts}q`] });
    else if (act === 2) for (const word of now.splice(at, 1)[0]!.words) gone.add(word);
    else now.splice(random(now.length), 0, ...now.splice(at, 1));
  }
  return now;
}
