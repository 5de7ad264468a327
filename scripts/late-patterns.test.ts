import { expect, test, vi } from 'vitest';
import { withLatePatterns } from './late-patterns.ts';

/** What the module's `use` answers, and how many patterns were made before it was called. */
function run(module: string): { before: number; answers: unknown[] } {
  const made = vi.fn(RegExp);
  const use = new Function('RegExp', `${module}; return use`)(made) as () => unknown;
  return { before: made.mock.calls.length, answers: [use(), use()] };
}

test.each([
  [
    'of the module',
    String.raw`const WORD = /^[\p{L}\p{N}]+$/u; const use = () => [WORD.test('né'), WORD.test('-')]`,
  ],
  ['of a function', String.raw`function use() { return ['a', 'é', '-'].map((one) => /\p{L}/u.test(one)) }`],
  [
    'for a whole text',
    String.raw`const use = () => 'ab cé'.replace(/\p{L}+/gu, (word) => word.replace(/\p{L}$/gu, '.'))`,
  ],
  [
    'that keeps its place',
    String.raw`function use() { const each = /\p{L}/gu; each.exec('abc'); return each.exec('abc').index }`,
  ],
  ['that goes on where it was', String.raw`const EACH = /\p{L}/gu; const use = () => EACH.exec('abc').index`],
  [
    'made of others',
    String.raw`const LETTER = /\p{L}/u; const TWO = new RegExp('^' + LETTER.source + '{2}$', 'u'); const use = () => TWO.test('né')`,
  ],
  [
    'under names that others have',
    String.raw`const WORD = /\p{L}/u; const use = () => { const all = { WORD, other: { WORD: 1 } }; return [all.WORD.source, all.other.WORD] }`,
  ],
])('a pattern %s is made at its first use, and finds the same', (_, module) => {
  const late = run(withLatePatterns(module));
  expect(late.before).toBe(0);
  expect(late.answers).toEqual(run(module).answers);
});
