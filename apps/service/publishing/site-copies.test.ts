/*
 * Publishes a real file from a temporary folder while it is being saved, and checks that each copy
 * is named by the SHA-256 of its own bytes. The replaced `readFile` runs one queued step after
 * each read, which puts a save between hashing and copying.
 */
import { createHash } from 'node:crypto';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { SiteCopies } from './site-copies.ts';

/** What somebody does right after a file was read. */
const meanwhile = vi.hoisted(() => ({ steps: [] as (() => void)[] }));
vi.mock(import('node:fs/promises'), async (original) => {
  const files = await original();
  const readFile = async (path: string) => {
    const bytes = await files.readFile(path);
    // The caller gets the old bytes although the disk has new ones; with an empty queue nothing
    // happens.
    meanwhile.steps.shift()?.();
    return bytes;
  };
  return { ...files, readFile: readFile as typeof files.readFile };
});

test('a page that is saved while it is published has the name of what is shown, and others keep theirs', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-copies-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const [page, place] = [join(root, 'a.html'), join(root, 'published')];
  writeFileSync(page, 'one');
  const earlier = await new SiteCopies(root, place).take('a.html');
  meanwhile.steps = [() => writeFileSync(page, 'one, two'), () => writeFileSync(page, 'one, two, three')];
  // A new instance remembers no hashes, so it must read the file, and that sets off the first
  // step.
  const now = await new SiteCopies(root, place).take('a.html');
  expect(readdirSync(place).sort()).toEqual([earlier, now].sort());
  const digest = (hash: string) =>
    createHash('sha256')
      .update(readFileSync(join(place, hash)))
      .digest('hex');
  expect([earlier, now].map(digest)).toEqual([earlier, now]);
});
