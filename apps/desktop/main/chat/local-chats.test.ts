import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DeviceTurn } from '#shared/chat/device-turn.ts';
import type { ApiCall } from '../local-api/api-call.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { LocalChats } from './local-chats.ts';

let root: string;
let chats: LocalChats;
const identity = () => ({ user: null, cloudWorkspaces: [], localName: 'Mine', seenAnnouncements: [] });
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-chat-'));
  chats = new LocalChats({ store: new LocalStore(root, { moveToTrash: async () => {} }), identity, log() {} });
});
afterEach(() => rmSync(root, { recursive: true, force: true, maxRetries: 3 }));

async function ask<T = Record<string, never>>(
  method: string,
  path: string,
  body: object = {},
  fromDevice = false,
): Promise<T> {
  const call = { method, path, frame: null, fromDevice, json: () => body } as unknown as ApiCall;
  const answer = await chats.route(call);
  return answer && JSON.parse(answer.body as string);
}
const step = <T>(path: string, body: object) => ask<T>('POST', `/chat/device/${path}`, body, true);

test('a message begins a turn, in which the model reads and makes files, and the reply stays', async () => {
  writeFileSync(join(root, 'Ferry.md'), '# Times\nThe last boat leaves at nine.');
  const { attachment } = await ask<{ attachment: { id: string } }>('POST', '/chat/attachments', {
    ...{ fileName: 'fees.txt', dataBase64: Buffer.from('12 EUR').toString('base64') },
  });
  const begun = { content: 'When does it leave? Write it into a Word document', attachments: [attachment.id] };
  const turn = await step<DeviceTurn>('begin', begun);
  expect(turn).toMatchObject({ making: 'Word (.docx)', events: [{ type: 'start' }] });
  expect(turn.history[0]!.content).toMatch(/^<attached_files>\n<file name="fees\.txt"[^>]*>\n12 EUR\n/);
  await expect(step('begin', { threadId: turn.threadId, content: 'And?' })).rejects.toMatchObject({
    status: 409,
  });

  const call = (name: string, input: object) =>
    step<{ content: string; events: object[] }>(`${turn.turnId}/tool`, { name, input });
  expect((await call('search_knowledge_base', { query: 'last boat' })).content).toContain('leaves at nine');
  expect((await call('read_chat_file', { name: 'Fees.txt' })).content).toBe('fees.txt\n1: 12 EUR');
  expect(await call('delete_all', {})).toMatchObject({ isError: true });
  expect((await call('make', { filename: 'times.md', content: 'At nine' })).events).toMatchObject([
    { type: 'artifact', artifact: { name: 'times.md', saved: false } },
  ]);
  const { events } = await step<{ events: object[] }>(`${turn.turnId}/finish`, {
    text: 'At nine.',
    replies: ['And back?'],
    status: 'complete',
  });
  expect(events).toMatchObject([{ type: 'done', message: { content: 'At nine.', replies: ['And back?'] } }]);
  await expect(step(`${turn.turnId}/tool`, { name: 'make' })).rejects.toMatchObject({ status: 404 });

  const thread = await ask<{ messages: object[]; artifacts: { id: string; kind: string }[] }>(
    'GET',
    `/chat/threads/${turn.threadId}`,
  );
  expect(thread.messages).toMatchObject([{ role: 'user' }, { status: 'complete', content: 'At nine.' }]);
  const made = thread.artifacts.find(({ kind }) => kind === 'file')!;
  expect(await ask('POST', `/chat/artifacts/${made.id}/save`, { destPath: '~local' })).toMatchObject({
    artifact: { path: '~local/times.md', saved: true },
  });
});

test('what isn’t a chat’s is left to others, and a window takes no steps of a turn', async () => {
  expect(await ask('GET', '/files')).toBeNull();
  expect(await ask('GET', `/uploads/lup_${'a'.repeat(24)}/status`)).toBeNull();
  await expect(ask('POST', '/chat/device/begin', { content: 'x' })).rejects.toMatchObject({ status: 404 });
  await expect(step('begin', { content: ' ' })).rejects.toThrow('empty');
  const call = { method: 'GET', path: '/chat/threads', frame: {}, json: () => ({}) } as unknown as ApiCall;
  await expect(chats.route(call)).rejects.toMatchObject({ status: 403 });
});
