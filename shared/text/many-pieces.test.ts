/*
 * Checks that cutting pieces ahead of a large change can't be noticed from outside. Two copies of
 * one document take in the same changes, one through Y.applyUpdate and one through applyChange,
 * and their text, state and events must agree. A second test calls cutText alone and expects the
 * same text and the same encoded state afterwards.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { applyChange, cutText } from './many-pieces.ts';

/**
 * Has to stay above the 1000 cuts from which applyChange cuts ahead by itself.
 */
const ROWS = 1500;
const ROW = '<tr><td>wörds 🙂</td></tr>';

function sheet(): Y.Doc {
  const doc = new Y.Doc();
  doc.getText().insert(0, ROW.repeat(ROWS));
  return doc;
}

function copyOf(doc: Y.Doc): Y.Doc {
  const copy = new Y.Doc();
  Y.applyUpdate(copy, Y.encodeStateAsUpdate(doc));
  return copy;
}

/** In each row, from the last one on. */
function inEachRow(doc: Y.Doc, change: (text: Y.Text, start: number) => void): Uint8Array {
  const before = Y.encodeStateVector(doc);
  const text = doc.getText();
  const starts = [...text.toString().matchAll(/<tr/g)].map(({ index }) => index);
  doc.transact(() => {
    // The starts are found once, before the first change. Going backwards keeps those still to
    // come valid, as a change moves only what stands behind it.
    for (const start of starts.reverse()) change(text, start);
  });
  return Y.encodeStateAsUpdate(doc, before);
}

test('a change of thousands of places gives the same document as without cutting ahead, also when it comes twice', () => {
  const ada = sheet();
  const [plain, ahead] = [copyOf(ada), copyOf(ada)];
  const own = copyOf(ada);
  const bens = inEachRow(own, (text, start) => text.insert(start + 3, ' id="ben"'));
  const changes = [
    inEachRow(ada, (text, start) => text.insert(start + 3, ' id="ada"')),
    inEachRow(ada, (text, start) => text.delete(start + 18, 3)),
    bens,
    inEachRow(ada, (text, start) => text.insert(start + 13, '<td></td>')),
    bens,
  ];
  const told: unknown[] = [];
  ahead
    .getText()
    .observe(({ delta, transaction }) => told.push([delta, transaction.origin, transaction.local]));
  const due: unknown[] = [];
  plain.getText().observe(({ delta, transaction }) => due.push([delta, transaction.origin, transaction.local]));
  for (const change of changes) {
    Y.applyUpdate(plain, change, 'room');
    applyChange(ahead, change, 'room');
  }
  expect(told).toEqual(due);
  // Five changes, but four events: the second copy of Ben's brings nothing new.
  expect(told).toHaveLength(4);
  expect(ahead.getText().toString()).toBe(plain.getText().toString());
  expect(Y.encodeStateAsUpdate(ahead)).toEqual(Y.encodeStateAsUpdate(plain));
});

test('cutting a text at thousands of places changes nothing in it', () => {
  const doc = sheet();
  // Takes "<td>" out of the rows, so that the walk in cutText also meets deleted pieces, which
  // don't count towards a place.
  inEachRow(doc, (text, start) => text.delete(start + 4, 4));
  const text = doc.getText();
  const before = [text.toString(), Y.encodeStateAsUpdate(doc)];
  const places = [...text.toString().matchAll(/<\/tr>/g)].map(({ index }) => index);
  doc.transact(() => cutText(text, [...places, text.length].reverse()));
  expect([text.toString(), Y.encodeStateAsUpdate(doc)]).toEqual(before);
  text.insert(places[7]!, 'here');
  expect(text.toString().slice(places[7]! - 5, places[7]! + 9)).toBe('</td>here</tr>');
});
