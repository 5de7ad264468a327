/*
 * Lets somebody type in front of a line while the text of the file, with another wording of that
 * line, comes into the same document. The new letters have to stand before the wording that is
 * brought back, and both people have to see the same page.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { FILE_AUTHORS, SHARED_TEXT } from '#shared/service/sync-events.ts';
import { splicesBetween } from '#shared/text/markup-splices.ts';
import { meet } from '../test-people.ts';

const page = (line: string) => `<p data-lumivex-ele-id="a">${line}</p>`;

/** The file has another text now: what is new goes before what it replaces. */
function bringBack(doc: Y.Doc, now: string): void {
  const file = new Y.Doc();
  // Yjs marks each insertion with the number of its document, so this has to be raised before the
  // first one.
  file.clientID += FILE_AUTHORS;
  Y.applyUpdate(file, Y.encodeStateAsUpdate(doc));
  const text = file.getText(SHARED_TEXT);
  for (const { index, deleteCount, insert } of splicesBetween(text.toString(), now)) {
    text.insert(index, insert);
    // The insertion has moved the old text back by its own length, so the deletion begins behind
    // it.
    text.delete(index + insert.length, deleteCount);
  }
  Y.applyUpdate(doc, Y.encodeStateAsUpdate(file));
}

test.each([
  ['ello world', 'Hello world', 'NewHello world'],
  ['world', 'Hello world', 'NewHello world'],
  ['Something else', 'Hello world', 'NewHello world'],
  ['Hello world', 'Hello', 'NewHello'],
  // Here it was a word of its own.
  [' world', 'Hello world', 'New Hello world'],
  ['', 'Hello world', 'New Hello world'],
])('a word typed in front of "%s" while "%s" is brought back makes it "%s"', (was, back, both) => {
  const { doc, people, exchange, shared } = meet(['ada', 'ben'], page(was));
  for (const typed of ['N', 'Ne', 'New']) people[0]!.write(page(typed + was));
  bringBack(doc, page(back));
  exchange();
  expect(shared()).toBe(page(both));
  expect(people.map((person) => person.page)).toEqual([page(both), page(both)]);
});
