/*
 * Drives the subscription and the own-key reply together against a stubbed desktop bridge. The
 * test holds each `ai:sendMessage` open until it ends it by hand, so it decides what overlaps. One
 * list gathers what the three listeners hear, in order, and is compared at the end.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { AiRequest } from '#shared/service/generation.ts';
import type { AIStreamHearer } from '#shared/shell/desktop-bridge.ts';
import { isElectron } from '../../core/host/host.ts';
import { aiStream } from './ai-stream.ts';

vi.mock('../../core/host/host.ts', { spy: true });

const about = (elements: { cssSelector: string; outerHTML: string }[]): AiRequest => ({
  callId: 'chat.element-edit',
  messages: [{ role: 'user', content: 'Shorter' }],
  context: { elements },
});
const ONE = about([{ cssSelector: 'p', outerHTML: '<p>Old</p>' }]);

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('with a key of one’s own, the change of an element is asked there, and one reply after the other', async () => {
  vi.mocked(isElectron).mockReturnValue(true);
  // Chunks go to every hearer registered at that moment and name no request, as on the real
  // bridge.
  const hearers = new Set<AIStreamHearer>();
  const asked: { provider: string; end(answer: object): void }[] = [];
  const list = { keySource: 'BYOK', providers: [{ provider: 'openai', status: 'Connected' }] };
  vi.stubGlobal('veskarune', {
    onAIStream(hear: AIStreamHearer) {
      hearers.add(hear);
      return () => hearers.delete(hear);
    },
    invoke: async (channel: string, request: { provider: string }) =>
      channel === 'ai:listProviders' ? list : new Promise((end) => asked.push({ ...request, end })),
  });
  const service = vi.fn(async () => Response.json({ message: 'The service' }, { status: 500 }));
  vi.stubGlobal('fetch', service);
  const say = (text: string) => {
    for (const hear of hearers) hear.onChunk(text);
  };
  const heard: string[] = [];
  const listen = (name: string) =>
    aiStream.subscribe({
      onChunk: (text) => heard.push(`${name} ${text}`),
      onEnd: ({ confirmed }) => heard.push(`${name} ended ${confirmed}`),
      onError: (error) => heard.push(`${name} ${(error as Error).message}`),
    });

  const stopFirst = listen('first');
  const first = aiStream.send(ONE);
  // The provider is looked up asynchronously before the request goes out, so the hearer is
  // registered only by now.
  await expect.poll(() => asked.length).toBe(1);
  say('a');
  stopFirst();
  listen('second');
  const second = aiStream.send(ONE);
  // The second request still waits for the first to end. Only the first one's hearer is
  // registered, and its signal is aborted, so "b" reaches nobody.
  say('b');
  asked[0]!.end({ success: true });
  expect(await first).toEqual({ success: false, error: 'aborted' });
  await expect.poll(() => asked.length).toBe(2);
  say('c');
  asked[1]!.end({ success: true });
  expect(await second).toEqual({ success: true });
  expect(asked[1]).toMatchObject({
    provider: 'openai',
    context: { cssSelector: 'p', elementHtml: '<p>Old</p>' },
  });
  expect(service).not.toHaveBeenCalled();

  // Without exactly one element the request does not fit the own key, so it goes to the service,
  // whose 500 arrives as an error.
  listen('third');
  await aiStream.send(about([]));
  expect(heard).toEqual(['first a', 'second c', 'second ended true', 'third The service']);
});
