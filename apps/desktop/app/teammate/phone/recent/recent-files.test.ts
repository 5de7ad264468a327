/*
 * Checks how a file's kind is told from its name and type, and which of the received files make it
 * into the row. `box` builds matching asks and file slots, which the tests then leave alone or
 * spoil one by one.
 */
import { expect, test } from 'vitest';
import type { FileSlot } from '../../model/model-state.ts';
import { ago, receivedFile, sentAsk, sentTarget } from '../../thread/scripted/records.ts';
import { kindOf, recentFiles } from './recent-files.ts';

test.each([
  ['TABLE.CSV', '', 'sheet'],
  ['x', 'text/csv', 'sheet'],
  ['x.bin', 'IMAGE/png', 'image'],
  ['clip.mov', '', 'video'],
  ['a.pdf', 'text/plain', 'pdf'],
  ['talk.key', '', 'deck'],
  ['x', 'application/vnd.openxmlformats-officedocument.presentationml', 'deck'],
  ['notes.md', '', 'doc'],
  ['x', 'application/msword', 'doc'],
  ['all.zip', 'application/zip', 'other'],
  ['no ending', '', 'other'],
])('%s (%s) is a %s', (name, type, kind) => {
  // Rows where name and type disagree pin the order of the checks: "a.pdf" with "text/plain" is a
  // pdf, because that check runs before the one for text.
  expect(kindOf(name, type)).toBe(kind);
});

/** Asks whose files are here, the first one the oldest; each is a file's name. */
function box(...names: string[]) {
  const files: Record<string, FileSlot> = {};
  const sent = names.map((name, at) => {
    const target = sentTarget(`t${at}`, { decidedAt: ago(60 - at) });
    // Slots are found by delivery id, so the key has to be that of the target.
    files[target.delivery!.id] = { state: 'ready', file: receivedFile(target.delivery!.id, name) };
    return sentAsk(`a${at}`, name, { targets: [target] });
  });
  return { sent, files };
}

test('the newest three are shown, the same file once', () => {
  // "b" comes as a1 and as a4. The newer a4 stays and a1 is dropped, which leaves a4, a3, a2 and
  // a0; the default limit cuts off a0.
  const { sent, files } = box('a', 'b', 'c', 'd', 'b');
  expect(recentFiles(sent, files).map(({ askId }) => askId)).toEqual(['a4', 'a3', 'a2']);
  expect(recentFiles(sent, files, 9).map(({ name }) => name)).toEqual(['b', 'd', 'c', 'a']);
  expect(recentFiles(sent, files, -1)).toEqual([]);
});

test('what is still on its way, a value, and what was taken back aren’t files', () => {
  const { sent, files } = box('a', 'b', 'c');
  const [first, second, third] = sent.map(({ targets }) => targets[0]!);
  files[first!.delivery!.id] = { state: 'receiving' };
  const answered = files[second!.delivery!.id] as Extract<FileSlot, { state: 'ready' }>;
  // Just the presence of an answer counts, so an empty object will do.
  answered.file = { ...answered.file, answer: {} as never };
  third!.status = 'declined';
  expect(recentFiles(sent, files)).toEqual([]);
});
