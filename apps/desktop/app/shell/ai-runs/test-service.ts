// For tests of the runs: a workspace in memory, and an AI that says what the test tells it to, when it does.
import { expect, vi } from 'vitest';
import { isInside, leafOf, parentOf } from '#shared/files/drive-path.ts';
import type { AiRequest, AiStreamEvent, GenMarker } from '#shared/service/generation.ts';
import { fileCalls } from '#shared/shell/file-calls.ts';

export interface TestReply {
  request: AiRequest;
  say(text: string): void;
  /** They arrive together. */
  send(...events: AiStreamEvent[]): void;
  /** Ends the stream without the word that the reply is whole. */
  breakOff(): void;
}

export interface TestService {
  files: Map<string, string>;
  marker: GenMarker;
  /** The next request to the AI, once it has come. */
  asked(): Promise<TestReply>;
  /** Answers the next request with this whole reply. */
  answer(text: string): Promise<TestReply>;
}

/** Stands in for `fetch` and the bridge object, until `vi.unstubAllGlobals`. A file's revision is its text. */
export function serveForTest(first: Record<string, string> = {}): TestService {
  const files = new Map(Object.entries(first));
  const replies: TestReply[] = [];
  const service: TestService = {
    files,
    marker: { status: null },
    asked: () => vi.waitFor(() => replies.shift() ?? expect.fail('nothing was asked')),
    async answer(text) {
      const reply = await service.asked();
      reply.send({ type: 'chunk', text }, { type: 'end' });
      return reply;
    },
  };

  /** A number is the status of a refusal. */
  function answer(method: string, route: string, body: Record<string, string> = {}): object | number {
    const path = decodeURIComponent(route.replace(/^\/(?:files|items)\//, ''));
    const inside = (folder = '') => [...files.keys()].filter((file) => isInside(file, folder));
    if (route.startsWith('/ai/gen/marker')) return service.marker;
    if (route === '/folders') return { folderPath: `${body.parentPath}/${body.name}` };
    if (route === '/folders/import') {
      const tree = inside(body.path).map((file) => ({ type: 'file', name: file.slice(body.path!.length + 1) }));
      return tree.length > 0 ? { tree } : 404;
    }
    if (route === '/files') {
      const wanted = `${body.folderPath}/${body.fileName}`;
      const filePath = files.has(wanted) ? `${parentOf(wanted)}/another ${leafOf(wanted)}` : wanted;
      files.set(filePath, body.content!);
      return { filePath };
    }
    if (method === 'DELETE') return { removed: inside(path).map((file) => files.delete(file)) };
    if (!files.has(path)) return 404;
    if (method === 'POST' && body.revision && body.revision !== files.get(path)) return 409;
    if (method === 'POST') files.set(path, body.content!);
    return { content: files.get(path), revision: files.get(path), permissions: { write: true } };
  }

  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit = {}) => {
    const route = address.replace('/api/v1', '');
    const sent = body ? await new Response(body).json() : undefined;
    if (route === '/ai/stream') return new Response(replyStream(sent, replies));
    const data = answer(method, route, sent);
    return typeof data === 'number' ? new Response(null, { status: data }) : Response.json(data);
  });
  vi.stubGlobal(
    'veskarune',
    fileCalls(async (method, route, body) => {
      const data = answer(method, route, body as Record<string, string>);
      return typeof data === 'number'
        ? { ok: false, status: data, data: null }
        : { ok: true, status: 200, data };
    }),
  );
  return service;
}

function replyStream(request: AiRequest, replies: TestReply[]): ReadableStream<Uint8Array> {
  return new ReadableStream({
    start(stream) {
      const lineOf = (event: AiStreamEvent) => `data: ${JSON.stringify(event)}\n\n`;
      const send = (...events: AiStreamEvent[]) =>
        stream.enqueue(new TextEncoder().encode(events.map(lineOf).join('')));
      replies.push({
        request,
        send,
        say: (text) => send({ type: 'chunk', text }),
        breakOff: () => stream.close(),
      });
    },
  });
}

/** The notices that the device would show to somebody who looks at something else, by their titles. */
export function hearNotices(): string[] {
  const told: string[] = [];
  vi.stubGlobal(
    'Notification',
    class {
      static permission = 'granted';
      constructor(title: string) {
        told.push(title);
      }
    },
  );
  vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  return told;
}
