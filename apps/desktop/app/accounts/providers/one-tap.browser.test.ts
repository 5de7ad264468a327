import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startOneTap } from './one-tap.ts';

let tap: (answer: { credential?: string }) => void;
let config: object;
let refusal: object | null;
const library = {
  initialize: vi.fn((settings: { callback: typeof tap }) => {
    tap = settings.callback;
  }),
  prompt: vi.fn(),
  cancel: vi.fn(),
};
const asked = vi.fn();
const answer = { token: 't', user: { id: 'ada' } };

beforeEach(() => {
  vi.clearAllMocks();
  config = { enabled: true, clientId: 'client', nonce: 'once' };
  refusal = null;
  window.google = { accounts: { id: library as never } };
  vi.stubGlobal('fetch', async (_address: string, { method }: RequestInit = {}) => {
    if (method !== 'POST') return Response.json(config);
    asked();
    return refusal ? Response.json(refusal, { status: 401 }) : Response.json(answer);
  });
});
afterEach(() => vi.unstubAllGlobals());

function caller() {
  const calls = { onPicked: vi.fn(), onError: vi.fn(), onResult: vi.fn() };
  return { calls, start: () => startOneTap({ apiBase: '/api', context: 'signin', terms: false, ...calls }) };
}

test('without a nonce it stays off, and its end does nothing', async () => {
  config = { enabled: true, clientId: 'client' };
  (await caller().start())();
  expect(library.prompt).not.toHaveBeenCalled();
});

test('a refused account can be picked again, in a new session; a second answer to one prompt is ignored', async () => {
  const first = caller();
  await first.start();
  refusal = { message: 'Not you' };
  tap({ credential: 'a' });
  await vi.waitFor(() => expect(first.calls.onError).toHaveBeenCalledWith('Not you'));
  refusal = null;
  await first.start();
  expect(library.initialize).toHaveBeenCalledTimes(2);
  tap({ credential: 'b' });
  tap({ credential: 'b' });
  await vi.waitFor(() => expect(first.calls.onResult).toHaveBeenCalledWith(answer));
  expect(first.calls.onPicked).toHaveBeenCalledTimes(2);
});

test('whoever stops after another has begun leaves the other’s prompt open', async () => {
  const [one, other] = [caller(), caller()];
  const stopOne = await one.start();
  const stopOther = await other.start();
  stopOne();
  expect(library.cancel).not.toHaveBeenCalled();
  stopOther();
  expect(library.cancel).toHaveBeenCalledOnce();
});

test('what a guest has typed is saved before they are in their account', async () => {
  const { calls } = caller();
  const saved = Promise.withResolvers<void>();
  const saveFirst = () => saved.promise;
  await startOneTap({ apiBase: '/api', context: 'signin', terms: false, saveFirst, ...calls });
  tap({ credential: 'c' });
  await vi.waitFor(() => expect(calls.onPicked).toHaveBeenCalled());
  expect(asked).not.toHaveBeenCalled();
  saved.resolve();
  await vi.waitFor(() => expect(calls.onResult).toHaveBeenCalledWith(answer));
});
