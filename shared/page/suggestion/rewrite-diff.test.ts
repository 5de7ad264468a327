/*
 * Holds the comparison of an old and a rewritten line to expected pieces and edits, then to an
 * outside measure. rewriteDiff says which words are kept, and rewriteEdits turns that into
 * stretches of the old line to replace. The last test needs a `diff` program on the machine, and
 * compares its count of added words with that of rewriteDiff.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { MAX_WORDS, rewriteDiff, rewriteEdits } from './rewrite-diff.ts';

/** New pieces in brackets. */
const shown = (old: string, now: string) =>
  rewriteDiff(old, now)
    .map(({ text, kept }) => (kept ? text : `[${text}]`))
    .join('');

// In the first case the space behind "The" is new because the word behind it is. The last old line
// has one word more than MAX_WORDS, so not even its "a" is kept.
test.each([
  ['The rivver rise', 'The river rises', 'The[ ][river][ ][rises]'],
  ['It is late', 'It is already late ', 'It is[ ][already] late[ ]'],
  ['I don’t knw', "I don't know it's", "I don’t[ ][know][ ][it's]"],
  ['', 'New', '[New]'],
  ['a '.repeat(MAX_WORDS + 1), 'a', '[a]'],
])('of "%s" and "%s"', (old, now, pieces) => expect(shown(old, now)).toBe(pieces));

test.each([
  ['The rivver rise in spring', 'The river rises in spring.', ['rivver rise>river rises', 'spring>spring.']],
  ['It is late', 'It is already late', ['>already ']],
  ['It is already late', 'It is late', ['already >']],
  ['the cat and the dog', 'A cat and the dog', ['the>A']],
  ['It  is\nlate', 'It is late', []],
  ['Late', 'Tard', ['Late>Tard']],
  ['Le chat « Minou » dort', 'Le « chat » Minou dort', ['>« ', '«>»', '» >']],
])('"%s" becomes "%s" by as little as can be', (old, now, changes) => {
  const edits = rewriteEdits(old, now);
  expect(edits.map(({ start, end, text }) => `${old.slice(start, end)}>${text}`)).toEqual(changes);
  // The edits go in from the last to the first, because their places are counted in the old line
  // and an earlier change would shift the later ones.
  const made = edits.reduceRight(
    (line, { start, end, text }) => line.slice(0, start) + text + line.slice(end),
    old,
  );
  // White space is evened out first, since the old line's own stays: 'It  is\nlate' needs no edit
  // at all.
  expect(made.replace(/\s+/g, ' ')).toBe(now);
});

test('as many words are kept as the fewest changes leave', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-diff-'));
  const [one, other] = [join(folder, 'a'), join(folder, 'b')];
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    // The fixed seed gives the same lines in every run.
    return seed % below;
  };
  // At most 30 words, well below MAX_WORDS, above which nothing would be kept.
  const line = () => Array.from({ length: 1 + random(30) }, () => 'abcdef'[random(6)]!);
  try {
    for (let round = 0; round < 40; round++) {
      const [old, now] = [line(), line()];
      writeFileSync(one, `${old.join('\n')}\n`);
      writeFileSync(other, `${now.join('\n')}\n`);
      const added =
        spawnSync('diff', ['--minimal', one, other], { encoding: 'utf8' }).stdout.match(/^>/gm) ?? [];
      const fresh = rewriteDiff(old.join(' '), now.join(' ')).filter(({ text, kept }) => text.trim() && !kept);
      // Only the numbers are compared, since different words can be kept in equally long rows.
      expect(fresh.length, `${old.join('')} ${now.join('')}`).toBe(added.length);
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
});
