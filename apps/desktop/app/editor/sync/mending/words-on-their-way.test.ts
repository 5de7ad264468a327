/*
 * Lets two people share one text without a server: each gets a RoomText whose outgoing changes
 * pile up in a list, and the test decides when the other takes them. So a move, a word typed into
 * the moved paragraph and a join of its neighbours can cross each other. At the end both pages
 * have to agree, with each word there once.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from '../room-text.ts';

const paragraph = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
const [ONE, TWO, SIX] = [paragraph('1', 'one'), paragraph('2', 'two'), paragraph('6', 'six and seven')];
const PAGE = `<main>\n${ONE}\n${TWO}\n${SIX}\n</main>`;

/** Everybody's changes wait in `sent` until somebody else takes them. */
function openFor(state: Uint8Array) {
  const sent: Uint8Array[] = [];
  const person = { page: PAGE, sent, text: null as unknown as RoomText };
  person.text = new RoomText({
    send: (change) => sent.push(change),
    isSending: () => false,
    changed: (now) => {
      person.page = now;
    },
  });
  person.text.open();
  person.text.applyRoomState(state);
  return {
    ...person,
    // The spread above has copied the page of that moment, so the current one is read from person.
    now: () => person.page,
    write(from: string, to: string) {
      person.page = person.page.replace(from, to);
      person.text.updateContent(person.page);
    },
  };
}

test('whoever moves a paragraph in which somebody writes, and joins the two beside it, finds each word once', () => {
  const doc = new Y.Doc();
  doc.getText(SHARED_TEXT).insert(0, PAGE);
  const state = Y.encodeStateAsUpdate(doc);
  const [ada, ben] = [openFor(state), openFor(state)];
  ada.write(`${TWO}\n${SIX}`, `${SIX}\n${TWO}`);
  ben.write('two</p>', 'two more</p>');
  ada.text.applyUpdate(ben.sent.splice(0));
  // His word stands bare where the paragraph was.
  ada.write(`</p>\n more${SIX}`, 'six and seven</p>\n more');
  // Just the first waiting change arrives here and the rest in a second call, so Ben meets them as
  // two steps.
  ben.text.applyUpdate(ada.sent.splice(0, 1));
  ben.text.applyUpdate(ada.sent.splice(0));
  ada.text.applyUpdate(ben.sent.splice(0));
  expect(ada.now()).toBe(ben.now());
  expect(ada.now().replace(/\s+(?=<)/g, '')).toBe(
    `<main>${paragraph('1', 'onesix and seven')}${paragraph('2', 'two more')}</main>`,
  );
});
