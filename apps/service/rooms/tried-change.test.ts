// A change that the shared document would work on for minutes is refused, and keeps nobody on any page waiting.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io, type Socket } from 'socket.io-client';
import { afterAll, beforeAll, expect, test } from 'vitest';
import * as Y from 'yjs';
import {
  type ServiceToShell,
  SHARED_TEXT,
  type ShellToService,
  SYNC_NAMESPACE,
} from '#shared/service/sync-events.ts';
import { cutText } from '#shared/text/many-pieces.ts';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { type Service, startService } from '../service.ts';
import { crowdedStart } from './test-crowded-start.ts';
import { tryChange } from './tried-change.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-tried-change-'));
/**
 * Each letter of the crowded change names another right neighbour, from 0 to 19,999, so the page
 * needs as many letters. At five bytes or more for each, the change passes 100,000 bytes and is
 * long enough to be tried.
 */
const LETTERS = 20_000;
let service: Service;
let own: string;
let token: string;
const lines: Socket[] = [];

beforeAll(async () => {
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail() {} });
  const guest = await ask('POST', '/auth/guest');
  // Until this is set, `ask` sends no Authorization header, so the guest has to come first.
  token = guest.token;
  own = guest.user.id;
  await ask('POST', '/files', { folderPath: own, fileName: 'Page.html', content: 'x'.repeat(LETTERS) });
});
afterAll(async () => {
  for (const line of lines) line.disconnect();
  await service.close();
  // Only after the close, which still writes pages to their files.
  rmSync(folder, { recursive: true, force: true });
});

async function ask(method: string, path: string, body?: object) {
  const headers = { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) };
  const sent = { method, headers, body: JSON.stringify(body) };
  return (await fetch(`${service.origin}/api/v1${path}`, sent)).json();
}

/** A window on the page, with the document that it was sent. */
async function open() {
  const { ticket } = await ask('GET', '/auth/ws-ticket');
  const { id } = await ask('GET', `/pages/resolve?filePath=${own}/Page.html`);
  const options = { auth: { ticket }, forceNew: true };
  const line: Socket<ServiceToShell, ShellToService> = io(service.origin + SYNC_NAMESPACE, options);
  lines.push(line);
  const doc = new Y.Doc();
  // The listener below is added in the same turn, so the answer can't come before it.
  line.emit('page:join', { pageId: id });
  await new Promise<void>((resolve) =>
    line.once('yjs:sync', ({ update }) => {
      Y.applyUpdate(doc, Uint8Array.fromBase64(update));
      resolve();
    }),
  );
  // The service acknowledges a change only once it is stored. A refused one gets no answer, so it
  // rejects here after 20 seconds.
  const send = (update: Uint8Array) =>
    line.timeout(20_000).emitWithAck('yjs:update', { update: update.toBase64() });
  const write = (words: string) => {
    // Taken before the insert, so that only the new words are sent.
    const before = Y.encodeStateVector(doc);
    doc.getText(SHARED_TEXT).insert(0, words);
    return send(Y.encodeStateAsUpdate(doc, before));
  };
  return { doc, send, write };
}

test('thousands of letters that all say they begin a page are refused, and a long text goes in', async () => {
  const [stranger, other] = [await open(), await open()];
  // Not awaited yet: the other window has to write while this change is being tried.
  const refused = expect(stranger.send(crowdedStart(stranger.doc, LETTERS))).rejects.toThrow('timed out');
  // What comes behind them would have no place.
  const behind = expect(stranger.write('Behind')).rejects.toThrow('timed out');
  const before = workedMs();
  await other.write('Meanwhile. ');
  // 100,000 letters are tried in a thread too, but they are one piece and pass.
  await other.write('long '.repeat(20_000));
  await other.write('Short. ');
  expect(workedMs() - before).toBeLessThan(3000);
  await Promise.all([refused, behind]);
  const text = () => readFileSync(join(folder, 'workspaces', own, 'Page.html'), 'utf8');
  expect(text().slice(0, 12)).toBe('Short. long ');
  expect(text()).toContain('Meanwhile. xxx');
  // Whoever comes back has a place again.
  await (await open()).write('Back. ');
  expect(text().slice(0, 6)).toBe('Back. ');
});

test('a new column in a sheet of a hundred thousand rows is no such change, also where each row has been changed before', async () => {
  const doc = new Y.Doc();
  const text = doc.getText(SHARED_TEXT);
  text.insert(0, `<tr>${'<td>1234.5</td>'.repeat(4)}</tr>`.repeat(100_000));
  // Places are found before anything is inserted, so each moves on by what the rows before it got.
  // With 69 letters a row and 8 inserted, row 2 has its place at 141 and is written at 157.
  const inEachRow = (place: RegExp, insert: string) =>
    doc.transact(() => {
      const places = Array.from(text.toString().matchAll(place), ({ index }) => index);
      cutText(text, places);
      for (const [row, at] of places.entries()) text.insert(at + row * insert.length, insert);
    });
  inEachRow(/(?<=<tr)/g, ' id="e1"');
  // Both are taken between the two passes: the update below then holds the new column alone.
  const [state, before] = [Y.encodeStateAsUpdate(doc), Y.encodeStateVector(doc)];
  inEachRow(/(?=<.tr>)/g, '<td></td>');
  // A refusal rejects and fails the test. The column has at least 900,000 bytes, which allows 3200
  // ms or more, up to the cap of 5000.
  await tryChange(state, Y.encodeStateAsUpdate(doc, before));
});
