import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from './room-text.ts';

const PAGE = '<article><p>one</p><p>two</p><p>six</p></article>';

/** All windows number the elements of a page alike. */
function withIds(page: string): string {
  let id = 0;
  return page.replace(/<\w+/g, (tag) => `${tag} data-lumivex-ele-id="${++id}"`);
}

test.each([
  ['types', (page: string) => page.replace('two', 'two new'), '<p 3>two new</p><p 2>one</p><p 4>six</p>'],
  ['joins it', (page: string) => page.replace('</p><p 4>', ''), '<p 3>twosix</p><p 2>one</p>'],
  ['does nothing', (page: string) => page, '<p 3>two</p><p 2>one</p><p 4>six</p>'],
])('a page without ids begins with a moved paragraph, while another %s', (_, change, end) => {
  const named = withIds(PAGE);
  const short = (page: string) => page.replace(/ data-lumivex-ele-id="(\d+)"/g, ' $1');
  const long = (page: string) => page.replace(/<(\w+) (\d+)/g, '<$1 data-lumivex-ele-id="$2"');
  const [one, two] = named.match(/<p.*?<\/p>/g) as [string, string];
  const moved = named.replace(one + two, two + one);
  const service = new Y.Doc();
  service.getText(SHARED_TEXT).insert(0, PAGE);
  const sent: Uint8Array[][] = [[], []];
  const texts = sent.map((updates) => {
    const text = new RoomText({
      send: (update) => updates.push(update),
      isSending: () => false,
      withIds,
      changed() {},
    });
    text.open();
    text.seedContent(PAGE);
    text.applyRoomState(Y.encodeStateAsUpdate(service));
    return text;
  });
  const changed = long(change(short(named)));
  texts[0]!.updateContent(moved);
  if (changed !== named) texts[1]!.updateContent(changed);
  const [first, second] = sent.map((updates) => [...updates]) as [Uint8Array[], Uint8Array[]];
  texts[0]!.applyUpdate(second);
  texts[1]!.applyUpdate(first);
  for (const update of sent.flat()) Y.applyUpdate(service, update);
  expect(short(service.getText(SHARED_TEXT).toString())).toBe(`<article 1>${end}</article>`);
});
