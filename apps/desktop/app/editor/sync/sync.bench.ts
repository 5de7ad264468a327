// What a keystroke in a page of 2 MB costs on its way to the other person: here, where it becomes a small change, and
// there, where it becomes the page's text again, mostly while that person is writing, too.
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from './room-text.ts';

/**
 * Every typing measure writes this many keys, one after the other, and gives the mean time of one.
 */
const KEYS = 100;

export const measures = [
  {
    name: 'a keystroke in a 2 MB page made into a shared change, against the shared text alone, ms',
    run: async () => ({ ...(await typeTogether()).sending, aim: { under: 4 } }),
  },
  {
    name: 'the same keystroke taken in on the other side, against the shared text alone, ms',
    run: async () => ({ ...(await typeTogether()).taking, aim: { under: 4 } }),
  },
  {
    name: 'the same keystroke taken in by somebody who is writing, too, ms',
    // Nobody really writes here. The receiving side is only told, through `isSending`, that
    // changes of its own are on their way.
    run: async () => ({ ...(await typeTogether({ isWriting: true })).taking, aim: { under: 4 } }),
  },
  {
    name: 'the same in a sheet of 10,000 rows, ms',
    run: async () => ({
      ...(await typeTogether({ isWriting: true, isSheet: true })).taking,
      aim: { under: 4 },
    }),
  },
  {
    name: 'an Enter in that page taken in on the other side, ms',
    run: async () => ({ ...(await typeTogether({ key: ENTER })).taking, aim: { under: 6 } }),
  },
  {
    name: 'a new column in a sheet of 50,000 rows made into a shared change and taken in, ms',
    run: async () => widenTogether(),
  },
  {
    name: 'ten thousand lines that somebody joins into one made into a shared change and taken in, ms',
    run: async () => {
      const page = longPage();
      // Takes out the end of each paragraph together with the start tag of the next, at 9,999
      // seams, so one paragraph with the id p0 is left.
      return changeTogether(page, page.replace(/<\/p>\n<p [^<>]*>/g, ' '));
    },
  },
];

/** Each row has been changed before, as by the names that it gets when the page is opened. */
function widenTogether() {
  const row = (n: number) => `<tr><td>Of tree ${n}</td><td>${n}</td></tr>`;
  const bare = `<table><tbody>${Array.from({ length: 50_000 }, (_, n) => row(n)).join('')}</tbody></table>`;
  let rows = 0;
  // The callback runs once for each row, so the ids go from r0 to r49999.
  const named = bare.replace(/<tr/g, () => `<tr data-lumivex-ele-id="r${rows++}"`);
  // The pattern matches only the end tag of a row, and `$&` puts that back behind the new empty
  // cell.
  return changeTogether(bare, named.replace(/<.tr>/g, '<td></td>$&'), named);
}

/** The reference opens the page for both. */
function changeTogether(bare: string, wanted: string, named = bare) {
  const service = new Y.Doc();
  service.getText(SHARED_TEXT).insert(0, bare);
  const changes: Uint8Array[] = [];
  const line = { send: (change: Uint8Array) => changes.push(change), isSending: () => false, changed() {} };
  // What the second side would send goes nowhere, so `changes` holds only what the first one made.
  const sides = [new RoomText(line), new RoomText({ ...line, send() {} })] as const;
  const state = Y.encodeStateAsUpdate(service);
  const reference = each(sides, (side) => {
    side.open();
    side.applyRoomState(state);
  });
  const change = (text: string) => {
    sides[0].updateContent(text);
    // `splice(0)` empties the list as it hands it over, so the next call doesn't apply the same
    // changes again.
    sides[1].applyUpdate(changes.splice(0));
  };
  // Not timed: it brings both sides to the named text first, so that only the step to `wanted` is
  // measured.
  change(named);
  const ours = each([wanted], change);
  // `each` gives the mean for one side, so the time for opening both is that times two.
  return { ours, reference: reference * sides.length, aim: { under: 3000 } };
}

/**
 * Closes the paragraph at the caret and opens another with an id of its own. What stood behind the
 * caret ends up in the last new one.
 */
const ENTER = (at: number) => `</p>\n<p data-lumivex-ele-id="new${at}">`;

async function typeTogether({ key = (_: number): string => 'x', isWriting = false, isSheet = false } = {}) {
  const page = isSheet ? longSheet() : longPage();
  const service = new Y.Doc();
  service.getText(SHARED_TEXT).insert(0, page);
  // Taken before any key is typed, because the reference later types into `service` itself, while
  // `plain` and both sides have to start from the untouched page.
  const state = Y.encodeStateAsUpdate(service);
  const changes: Uint8Array[] = [];
  const line = { send: (change: Uint8Array) => changes.push(change), isSending: () => false, changed() {} };
  const [here, there] = [new RoomText(line), new RoomText({ ...line, isSending: () => isWriting, send() {} })];
  for (const side of [here, there]) {
    side.open();
    side.applyRoomState(state);
  }
  // The phrase is 12 characters long, so the caret stands right behind the number. Both long pages
  // must contain it: otherwise `indexOf` gives -1 and the keys would land at 11, in the head of
  // the page.
  const at = page.indexOf('Of tree 5000') + 12;
  // Written in one piece, as the shell writes its pages.
  const written = Array.from({ length: KEYS + 1 }, (_, keys) =>
    Array.from({ length: keys }, (_, n) => key(n)).join(''),
  );
  const texts = written.slice(1).map((letters) => [page.slice(0, at), letters, page.slice(at)].join(''));
  const plain = new Y.Doc();
  Y.applyUpdate(plain, state);
  // The order counts: `sending.ours` fills `changes`, which both halves of `taking` then go
  // through. The reference inserts key n behind the keys before it, whose length is that of
  // `written[n]`, because an Enter is longer than one character.
  return {
    sending: {
      ours: each(texts, (text) => here.updateContent(text)),
      reference: each(texts, (_text, n) =>
        service.getText(SHARED_TEXT).insert(at + written[n]!.length, key(n)),
      ),
    },
    taking: {
      ours: each(changes, (change) => there.applyUpdate([change])),
      reference: each(changes, (change) => Y.applyUpdate(plain, change)),
    },
  };
}

/**
 * The mean milliseconds for one item. The work has to be synchronous, and the list must not be
 * empty, as the time is divided by its length.
 */
function each<T>(items: readonly T[], work: (item: T, place: number) => void): number {
  const began = performance.now();
  items.forEach(work);
  return (performance.now() - began) / items.length;
}

/**
 * About 175 characters in each of 10,000 paragraphs, so a little under 2 MB.
 */
function longPage(): string {
  const words =
    'The apples of this tree are ripe, and whoever passes by may take as many as they can carry home. ';
  const paragraphs = Array.from(
    { length: 10_000 },
    (_, n) => `<p data-lumivex-ele-id="p${n}">Of tree ${n}: ${words}It stands by the north wall.</p>`,
  );
  return `<!doctype html>\n<title>Trees</title>\n${paragraphs.join('\n')}\n`;
}

function longSheet(): string {
  const rows = Array.from(
    { length: 10_000 },
    (_, n) =>
      `<tr data-lumivex-ele-id="r${n}"><td>Of tree ${n}: apples</td><td>It stands by the north wall</td><td>${n}</td></tr>`,
  );
  return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${rows.join('\n')}</tbody></table></section>`;
}
