/*
 * Checks which names and keys the path rules accept, the exact reason for a refusal, and that
 * paths split and join without loss. Two tables hold most cases; key refusals pass through one
 * helper that turns the thrown error into text, so paths and refusals share a column. Rows at a
 * limit are built from the exported limits and move with them.
 */
import { expect, test } from 'vitest';
import {
  baseName,
  basenameOf,
  childRel,
  keyFromRel,
  LocalPathError,
  MAX_DEPTH,
  MAX_KEY,
  MAX_NAME_BYTES,
  nameProblem,
  parentRel,
  relFromKey,
} from './local-key.ts';

/** The relative path that a key names, or the reason why it is refused. */
function read(key: unknown): string {
  try {
    return relFromKey(key);
  } catch (error) {
    // Any other error fails the test here, so a crash can't pass for a refusal.
    expect(error).toBeInstanceOf(LocalPathError);
    return `refused: ${(error as Error).message}`;
  }
}

// Length counts UTF-8 bytes after composing: 100 times "e" plus an accent is 300 bytes as typed
// but 200 composed, which just fits. The last row has 2 + 199 = 201 bytes.
test.each([
  ['Plan.html', null],
  [' leading blank', null],
  ['e\u0301t\u00e9.html', null],
  ['com.html', null],
  ['x'.repeat(MAX_NAME_BYTES), null],
  ['é'.repeat(MAX_NAME_BYTES / 2), null],
  ['e\u0301'.repeat(MAX_NAME_BYTES / 2), null],
  [7, 'not a name'],
  [' \t', 'empty'],
  ['..', 'dot segment'],
  ['.lumivex', 'starts with a dot'],
  ['a/b', 'has a character files cannot have'],
  ['a\\b', 'has a character files cannot have'],
  ['a\0', 'has a character files cannot have'],
  ['half \ud83d', 'has a character files cannot have'],
  ['end.', 'ends in a space or a dot'],
  ['end ', 'ends in a space or a dot'],
  ['NUL.html', 'a reserved name'],
  ['com1', 'a reserved name'],
  [`é${'x'.repeat(MAX_NAME_BYTES - 1)}`, 'too long'],
])('the name %j: %s', (name, problem) => {
  expect(nameProblem(name)).toBe(problem);
});

// Key length is measured before outer slashes go: "~local/a" has 8 characters, so 2040 more
// slashes reach 2048 and pass, and one more is refused.
test.each([
  ['~local', ''],
  ['/~local//', ''],
  ['~local/Notes/plan.html/', 'Notes/plan.html'],
  ['~local/cafe\u0301', 'caf\u00e9'],
  [null, 'refused: not a path'],
  ['acme/plan.html', 'refused: not a local workspace path'],
  ['~locals/plan.html', 'refused: not a local workspace path'],
  ['~local/a//b', 'refused: empty'],
  ['~local/./b', 'refused: dot segment'],
  ['~local/../b', 'refused: dot segment'],
  ['~local/.lumivex/comments', 'refused: starts with a dot'],
  [`~local/a${'/'.repeat(MAX_KEY - 8)}`, 'a'],
  [`~local/a${'/'.repeat(MAX_KEY - 7)}`, 'refused: path too long'],
  [`~local${'/a'.repeat(MAX_DEPTH)}`, Array(MAX_DEPTH).fill('a').join('/')],
  [`~local${'/a'.repeat(MAX_DEPTH + 1)}`, 'refused: path too deep'],
])('the key %j names %j', (key, rel) => {
  expect(read(key)).toBe(rel);
});

test('a path and its parts belong together', () => {
  for (const [folder, name] of [
    ['', 'a.html'],
    ['Notes/Old', 'a.html'],
  ] as const) {
    const rel = childRel(folder, name);
    expect([parentRel(rel), baseName(rel), relFromKey(keyFromRel(rel))]).toEqual([folder, name, rel]);
  }
  expect(['C:\\Files\\a.html', '/home/me/a.html', 'a.html'].map(basenameOf)).toEqual(Array(3).fill('a.html'));
});

test('a workspace can show some hidden names, and only those', () => {
  const rules = { slug: 'acme', shownDotNames: ['.trash'] };
  expect(relFromKey('acme/.trash/a.html', rules)).toBe('.trash/a.html');
  // The text given to `toThrow` need only occur in the message.
  expect(() => relFromKey('acme/.lumivex/a', rules)).toThrow('starts with a dot');
});
