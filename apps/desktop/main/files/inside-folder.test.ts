/*
 * Checks which relative paths are refused for their spelling alone and which odd names pass,
 * against a workspace that has a file lying just outside it.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { findInside, resolveInside } from './inside-folder.ts';

const around = mkdtempSync(join(tmpdir(), 'lx-inside-'));
const root = join(around, 'workspace');
mkdirSync(join(root, 'a'), { recursive: true });
writeFileSync(join(around, 'secret.txt'), 'secret');
afterAll(() => rmSync(around, { recursive: true }));

// The text is judged before the disk is looked at, so a missing "none" changes nothing. "./a"
// would stay inside and is refused all the same, and a backslash separates on Linux, too.
test.each(['..', '../secret.txt', 'a/../../secret.txt', 'none/../../secret.txt', './a', 'a/.', 'a\\..\\x'])(
  '%s leads nowhere, whoever asks',
  (rel) => {
    expect(() => findInside(root, rel)).toThrow('dot segment');
    expect(() => resolveInside(root, rel)).toThrow('dot segment');
  },
);

test('names with dots in them are names', () => {
  for (const name of ['a..b', '..a', 'a..', '.hidden', 'a/...'])
    expect(resolveInside(root, name)).toBe(join(root, name));
});
