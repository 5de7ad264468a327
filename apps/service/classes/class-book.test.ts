/*
 * Writes a class book that still holds what students did, then lets one of them open both pages.
 * The book's bytes must not change by that, yet a workspace opened anew on the same folder must
 * know who has opened what. Each check opens a new workspace because classBookOf keeps one book in
 * memory for each workspace object, and only a new object reads the files.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import { writeKept } from '../workspaces/kept-record.ts';
import { openWorkspace } from '../workspaces/sample-workspaces.ts';
import { classBookOf, keepClassBook, newClass, newGivenPage, progressOf } from './class-book.ts';
import { newTicket } from './tickets.ts';

test('a student who opens a page has only that page’s file written, and all is there after a new start', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-class-book-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const facts = { id: 'ws-quay', slug: 'quay', name: 'Quay', kind: 'STANDARD' as const, roles: {} };
  const start = () => openWorkspace(folder, facts);
  const book = join(folder, 'quay', APP_DIR, 'classes.json');
  const made = newClass('7b', ['Mia', 'Leo']);
  const [mia, leo] = made.members;
  // From before each page had a file of its own.
  const pages = ['Old', 'New'].map((title) => newGivenPage({ classId: made.id, rel: `${title}.html`, title }));
  // Mia has opened Old alone. With Leo opening both, Old gives [true, true] and New gives [false,
  // true], in the order of the members.
  pages[0]!.opened[mia!.id] = '2026-03-02T08:00:00.000Z';
  writeKept(book, { classes: [made], given: pages });

  const first = await start();
  const before = readFileSync(book, 'utf8');
  for (const given of classBookOf(first).given) newTicket(first, given, leo!);
  expect(readFileSync(book, 'utf8')).toBe(before);
  const opened = async () => {
    const workspace = await start();
    return classBookOf(workspace).given.map((given) =>
      progressOf(workspace, given).map(({ openedAt }) => openedAt !== null),
    );
  };
  const all = [
    [true, true],
    [false, true],
  ];
  expect(await opened()).toEqual(all);
  // Writing the book now leaves out the use of pages that have their own file. Mia's date is gone
  // from the book, and the check after it shows that the page's file has taken it over.
  keepClassBook(first);
  expect(await opened()).toEqual(all);
  expect(readFileSync(book, 'utf8')).not.toContain('2026-03-02');
});
