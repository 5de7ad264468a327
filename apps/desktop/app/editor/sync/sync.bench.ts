// What a keystroke in a page of 2 MB costs on its way to the other person: here, where it becomes a small change, and
// there, where it becomes the page's text again.
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from './room-text.ts';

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
];

async function typeTogether() {
  const page = longPage();
  const service = new Y.Doc();
  service.getText(SHARED_TEXT).insert(0, page);
  const state = Y.encodeStateAsUpdate(service);
  const changes: Uint8Array[] = [];
  const line = { send: (change: Uint8Array) => changes.push(change), isSending: () => false, changed() {} };
  const [here, there] = [new RoomText(line), new RoomText({ ...line, send() {} })];
  for (const side of [here, there]) {
    side.open();
    side.applyRoomState(state);
  }
  const at = page.indexOf('Of tree 5000') + 12;
  // Written in one piece, as the shell writes its pages.
  const texts = Array.from({ length: KEYS }, (_, key) =>
    [page.slice(0, at), 'x'.repeat(key + 1), page.slice(at)].join(''),
  );
  const plain = new Y.Doc();
  Y.applyUpdate(plain, state);
  return {
    sending: {
      ours: each(texts, (text) => here.updateContent(text)),
      reference: each(texts, (_text, key) => service.getText(SHARED_TEXT).insert(at + key, 'x')),
    },
    taking: {
      ours: each(changes, (change) => there.applyUpdate([change])),
      reference: each(changes, (change) => Y.applyUpdate(plain, change)),
    },
  };
}

function each<T>(items: T[], work: (item: T, place: number) => void): number {
  const began = performance.now();
  items.forEach(work);
  return (performance.now() - began) / items.length;
}

function longPage(): string {
  const words =
    'The apples of this tree are ripe, and whoever passes by may take as many as they can carry home. ';
  const paragraphs = Array.from(
    { length: 10_000 },
    (_, n) => `<p data-lumivex-ele-id="p${n}">Of tree ${n}: ${words}It stands by the north wall.</p>`,
  );
  return `<!doctype html>\n<title>Trees</title>\n${paragraphs.join('\n')}\n`;
}
