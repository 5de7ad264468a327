import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { MAX_WORDS, rewriteDiff } from './rewrite-diff.ts';

/** New pieces in brackets. */
const shown = (old: string, now: string) =>
  rewriteDiff(old, now)
    .map(({ text, kept }) => (kept ? text : `[${text}]`))
    .join('');

test.each([
  ['The rivver rise', 'The river rises', 'The[ ][river][ ][rises]'],
  ['It is late', 'It is already late ', 'It is[ ][already] late[ ]'],
  ['', 'New', '[New]'],
  ['a '.repeat(MAX_WORDS + 1), 'a', '[a]'],
])('of "%s" and "%s"', (old, now, pieces) => expect(shown(old, now)).toBe(pieces));

test('as many words are kept as the fewest changes leave', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-diff-'));
  const [one, other] = [join(folder, 'a'), join(folder, 'b')];
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  const line = () => Array.from({ length: 1 + random(30) }, () => 'abcdef'[random(6)]!);
  try {
    for (let round = 0; round < 40; round++) {
      const [old, now] = [line(), line()];
      writeFileSync(one, `${old.join('\n')}\n`);
      writeFileSync(other, `${now.join('\n')}\n`);
      const added =
        spawnSync('diff', ['--minimal', one, other], { encoding: 'utf8' }).stdout.match(/^>/gm) ?? [];
      const fresh = rewriteDiff(old.join(' '), now.join(' ')).filter(({ text, kept }) => text.trim() && !kept);
      expect(fresh.length, `${old.join('')} ${now.join('')}`).toBe(added.length);
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
});
