/*
 * Two windows change the same table without having heard of each other: one types in the middle
 * row while the other takes that row away, alone or with a neighbour. Their updates go into a
 * shared Yjs document and to each other until neither has more to send. The table then has to hold
 * the typed row again, with what was typed in its own columns and the other cells empty.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from './room-text.ts';

/** Rows are written as "1|2 / 3|4". Those of short sheets have ids. */
function sheet(rows: string, hasIds: boolean): string {
  const mark = (name: string) => (hasIds ? ` data-lumivex-ele-id="${name}"` : '');
  const written = rows.split(' / ').map((row) => {
    // The first character of a row is its name, so `4x|5|6x` keeps the id 4 and its cells 4-0, 4-1
    // and 4-2, whatever is typed behind it.
    const [name] = row;
    const cells = row.split('|').map((cell, at) => `<td${mark(`${name}-${at}`)}>${cell}</td>`);
    return `<tr${mark(name!)}>${cells.join('')}</tr>`;
  });
  return `<table data-lumivex-ele-id="t"><tbody>${written.join('\n')}</tbody></table>`;
}

function rowsOf(html: string): string {
  const rows = Array.from(html.matchAll(/<tr[^>]*>(.*?)<\/tr>/g), ([, cells]) =>
    Array.from(cells!.matchAll(/<td[^>]*>(.*?)<\/td>/g), ([, cell]) => cell).join('|'),
  );
  return rows.join(' / ');
}

test.each(
  [true, false].flatMap((hasIds) => [
    { hasIds, typed: '4|5x|6', left: '1|2|3 / 7|8|9', end: '1|2|3 / |5x| / 7|8|9' },
    { hasIds, typed: '4|5|6x', left: '1|2|3 / 7|8|9', end: '1|2|3 / ||6x / 7|8|9' },
    { hasIds, typed: '4|5x|6', left: '1|2|3', end: '1|2|3 / |5x|' },
    { hasIds, typed: '4x|5|6x', left: '7|8|9', end: '4x||6x / 7|8|9' },
  ]),
)('what is typed in a row that goes stays in its column: $typed beside $left, ids: $hasIds', (story) => {
  const { hasIds, typed, left, end } = story;
  const doc = new Y.Doc();
  doc.getText(SHARED_TEXT).insert(0, sheet('1|2|3 / 4|5|6 / 7|8|9', hasIds));
  const sent: Uint8Array[][] = [[], []];
  const [ada, ben] = sent.map((out) => {
    const text = new RoomText({ send: (update) => out.push(update), isSending: () => false, changed() {} });
    text.open();
    text.applyRoomState(Y.encodeStateAsUpdate(doc));
    return text;
  }) as [RoomText, RoomText];
  ada.updateContent(sheet(`1|2|3 / ${typed} / 7|8|9`, hasIds));
  ben.updateContent(sheet(left, hasIds));
  // Both outboxes are emptied before anything is delivered, so the first edits cross. Hearing of
  // the other's edit can make a window send again, hence the loop.
  while (sent.some((out) => out.length)) {
    const [ofAda, ofBen] = sent.map((out) => out.splice(0)) as [Uint8Array[], Uint8Array[]];
    for (const update of [...ofAda, ...ofBen]) Y.applyUpdate(doc, update);
    if (ofBen.length) ada.applyUpdate(ofBen);
    if (ofAda.length) ben.applyUpdate(ofAda);
  }
  expect(rowsOf(doc.getText(SHARED_TEXT).toString())).toBe(end);
});
