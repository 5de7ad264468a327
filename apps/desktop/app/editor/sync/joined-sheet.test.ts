import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from './room-text.ts';

const NUMBER = ' data-lx-grid-num=""';
const OPENED = `<section data-lx-sheet-tab=""><table data-lx-grid=""><tbody>\n${`<tr>${'<td>1</td>'.repeat(9)}</tr>\n`.repeat(9)}</tbody></table></section>`;
/** Of a long sheet, only the rows have ids. */
const withIds = (text: string) =>
  text.replace(/<(?:section|table|tbody|tr)\b/g, (tag, at) => `${tag} data-lumivex-ele-id="e${at}"`);
const NAMED = withIds(OPENED);
const MARKED = NAMED.replaceAll('<td', `<td${NUMBER}`);

// A sheet of another program has no marks on its numbers. Each window that opens it puts them there.
test.each([
  ['nobody has opened it before', OPENED, MARKED],
  ['its rows have been named', NAMED, MARKED],
  ['its numbers are marked', MARKED, MARKED],
  ['two have just marked them, and not mended that yet', MARKED.replaceAll(NUMBER, NUMBER + NUMBER), MARKED],
  ['somebody has typed there', MARKED.replace('>1<', '>12<'), MARKED.replace('>1<', '>12<')],
])('whoever opens a long sheet doubles none of its cells and rows where %s', (_, inRoom, wanted) => {
  const doc = new Y.Doc();
  doc.getText(SHARED_TEXT).insert(0, inRoom);
  const text = new RoomText({
    send: (update) => Y.applyUpdate(doc, update),
    isSending: () => false,
    changed: () => {},
    withIds: (page) => (page === OPENED ? NAMED : page),
  });
  text.open();
  text.seedContent(OPENED);
  text.updateContent(MARKED);
  text.applyRoomState(Y.encodeStateAsUpdate(doc));
  expect(doc.getText(SHARED_TEXT).toString()).toBe(wanted);
});
