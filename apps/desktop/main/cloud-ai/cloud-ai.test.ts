/*
 * Runs the cloud AI modules against one local HTTP server that stands in for the routing service
 * and for the makers. The server answers by path, headers and body, and notes each request in
 * `asked`, so a test can check both the text that came back and what was sent for it. Before each
 * test a fresh folder, key store and server are made; a test then changes `pieces`, `ending` or
 * `routingStatus` to steer the next answers. `reply` drives a whole send, from the choice of key
 * and route to the streamed text.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AI_PROVIDERS, type AIProvider } from '#shared/device-ai/providers.ts';
import { standInHost } from '../../platform/stand-in-host.ts';
import { createCallRoutes } from './call-route.ts';
import { createKeyStore, type KeyStore } from './key-store.ts';
import { createProviderKeys } from './providers.ts';
import { buildSystemPrompt, createSendMessage } from './send-message.ts';

/**
 * One request as the server received it. The newest is `asked.at(-1)`, and the body is undefined
 * when none was sent.
 */
interface Asked {
  path: string;
  headers: Record<string, unknown>;
  // biome-ignore lint/suspicious/noExplicitAny: each maker has its own form.
  body: any;
}

/**
 * Shared by the tests and the server's handler, and set anew in `beforeEach`. The handler reads
 * them at each request, so a change made in the middle of a test holds from the next request on.
 */
let folder: string;
let keys: KeyStore;
let server: Server;
let address: string;
let asked: Asked[];
/** What the makers' pieces say, why the last one is the last, and the status of the service's routing. */
let pieces: string[];
let ending: string | undefined;
let routingStatus: number;
/**
 * The routing table that the service hands out: one known call, with a second model for long
 * input.
 */
const calls = {
  'page.fix': { vendor: 'openai', model: 'big', longContextModel: 'long', longContextThresholdTokens: 800 },
};

beforeEach(async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  folder = mkdtempSync(join(tmpdir(), 'lx-cloud-ai-'));
  keys = createKeyStore(folder, standInHost().secrets);
  asked = [];
  pieces = ['Hel', 'lo ', 'you!'];
  ending = undefined;
  routingStatus = 200;
  server = createServer(async (request, response) => {
    let text = '';
    for await (const piece of request) text += piece;
    const body = text ? JSON.parse(text) : undefined;
    const path = request.url ?? '';
    asked.push({ path, headers: request.headers, body });
    const json = (value: object, status = 200) => {
      response.writeHead(status, { 'content-type': 'application/json' });
      response.end(JSON.stringify(value));
    };
    // This must come before the check of the key: a routing request carries the account's token,
    // which does not contain "good", and would otherwise get 401.
    if (path === '/api/v1/ai/routing') return json({ calls }, routingStatus);
    // The clients put the key in different headers, so all headers are searched at once.
    const isGood = JSON.stringify(request.headers).includes('good');
    if (!isGood) return json({ error: { message: 'bad key' } }, 401);
    // Google's client asks for a stream by the path, not by a field in the body.
    const isStreamed = body?.stream || path.includes('streamGenerateContent');
    if (!isStreamed) {
      // One answer serves the key tests of all makers, as each client reads just the fields it
      // knows. Google's test needs the text, since `accepts` looks for a string there.
      const candidates = [{ content: { role: 'model', parts: [{ text: 'Hello' }] } }];
      return json({ id: 'msg_1', candidates, data: [], object: 'list' });
    }
    response.writeHead(200, { 'content-type': 'text/event-stream' });
    for (const text of pieces) {
      const delta = { type: 'content_block_delta', index: 0, delta: { type: 'text_delta', text } };
      const all = {
        ...delta,
        choices: [{ index: 0, delta: { content: text } }],
        candidates: [{ content: { role: 'model', parts: [{ text }] } }],
      };
      // Fields set to undefined vanish in `JSON.stringify`, so outside the "messages" path only
      // `choices` and `candidates` carry the text.
      const whole = path.includes('messages') ? delta : { ...all, delta: undefined, type: undefined };
      const name = path.includes('messages') ? 'event: content_block_delta\n' : '';
      response.write(`${name}data: ${JSON.stringify(whole)}\n\n`);
    }
    if (ending && path.includes('messages')) {
      const last = { type: 'message_delta', delta: { stop_reason: ending }, usage: {} };
      response.write(`event: message_delta\ndata: ${JSON.stringify(last)}\n\n`);
    } else if (ending) {
      // One closing event again serves two forms: `finish_reason` within `choices` and
      // `finishReason` within `candidates`.
      const choices = [{ index: 0, delta: {}, finish_reason: ending }];
      const candidates = [{ content: { role: 'model', parts: [{ text: '' }] }, finishReason: ending }];
      response.write(`data: ${JSON.stringify({ choices, candidates })}\n\n`);
    }
    response.end();
  });
  // Port 0 lets the system pick a free one, so the address can be read only once the server
  // listens.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterEach(() => {
  vi.restoreAllMocks();
  server.close();
  // `close` alone only stops new connections; streams and kept-alive connections could still hold
  // the server open.
  server.closeAllConnections();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Every maker gets the same address; the server tells them apart by path and body.
 */
const addresses = () => Object.fromEntries(AI_PROVIDERS.map((provider) => [provider, address]));
/**
 * An empty `env` is passed on purpose of the default: without it `createProviderKeys` would read
 * `process.env`, and the results would depend on the computer.
 */
const providerKeys = (env = {}) => createProviderKeys({ keys, env, addresses: addresses() });
const callRoutes = (state = {}) =>
  createCallRoutes({ apiBase: address, isPrivate: () => false, isOnline: () => true, ...state });

/**
 * Sends once and gathers the reply to its end. Routes are built anew in each call, so no routing
 * is carried over from an earlier one. A failure in mid-stream rejects the whole, even if texts
 * came before it.
 */
async function reply(
  provider: string,
  messages: unknown[],
  routing: Parameters<ReturnType<typeof createSendMessage>>[3] = null,
  env = {},
) {
  const send = createSendMessage({
    providers: providerKeys(env),
    routes: callRoutes(),
    addresses: addresses(),
  });
  const counts: number[] = [];
  const texts: string[] = [];
  // Notes the count and then throws, so each test that uses `reply` also shows that `sendMessage`
  // swallows such errors.
  const progress = (tokens: number) => {
    counts.push(tokens);
    throw new Error('a failing count stops nothing');
  };
  for await (const text of send(provider, messages, { pageTitle: 'Plan' }, routing, progress)) texts.push(text);
  return { texts, counts };
}

test('a key is kept sealed and read back; what can’t be opened counts as none', async () => {
  // Both stores start at once. Each change reads the file and writes it back whole, so one key
  // would be lost if the store did not queue them.
  await Promise.all([keys.storeApiKey('openai', 'sk-one'), keys.storeApiKey('google', 'g-two')]);
  expect([await keys.getApiKey('openai'), await keys.getApiKey('google')]).toEqual(['sk-one', 'g-two']);
  expect(await keys.getApiKey('anthropic')).toBeUndefined();
  const path = join(folder, 'ai-providers.json');
  expect(readFileSync(path, 'utf8')).not.toContain('sk-one');
  const broken = createKeyStore(folder, {
    available: async () => true,
    seal: async () => new Uint8Array(),
    open: () => Promise.reject(new Error('another key')),
  });
  expect(await broken.getApiKey('openai')).toBeUndefined();
  // Text that breaks off is a `SyntaxError` to the store, which then reads as empty instead of
  // failing.
  writeFileSync(path, '{"keys":');
  expect(await keys.getApiKey('openai')).toBeUndefined();
  const none = createKeyStore(folder, { ...standInHost().secrets, available: async () => false });
  await expect(none.storeApiKey('openai', 'x')).rejects.toThrow('Encryption is not available on this system');
});

test('which keys are used depends on where they are to come from', async () => {
  await keys.storeApiKey('google', 'own');
  // The blank Google key is trimmed away and counts as not set, which is why the stored "own" is
  // used for Google below.
  const bundled = providerKeys({ LX_AI_KEY_OPENAI: 'ours', LX_AI_KEY_GOOGLE: ' ' });
  const statuses = async () => (await bundled.listProviders()).providers.map(({ status }) => status);
  expect(await statuses()).toEqual(['Disconnected', 'Connected', 'Connected']);
  expect([await bundled.resolveApiKey('openai'), await bundled.resolveApiKey('google')]).toEqual([
    'ours',
    'own',
  ]);
  await expect(bundled.resolveApiKey('anthropic')).rejects.toThrow('AI provider Anthropic is not available.');
  // From here the bundled keys no longer count: OpenAI turns from connected to disconnected, while
  // Google keeps its stored key.
  await keys.setKeySource('BYOK');
  expect(await statuses()).toEqual(['Disconnected', 'Disconnected', 'Connected']);
  await expect(bundled.resolveApiKey('openai')).rejects.toThrow('No API key configured for OpenAI. Go to');
});

test.each(AI_PROVIDERS)(
  '%s tells a good key from a bad one, and streams its reply',
  async (provider: AIProvider) => {
    const { validateApiKey } = providerKeys();
    // The server answers 401 to "bad"; the client throws, and `validateApiKey` turns that into
    // false.
    expect([await validateApiKey(provider, 'good'), await validateApiKey(provider, 'bad')]).toEqual([
      true,
      false,
    ]);
    expect(await validateApiKey('other', 'good')).toBe(false);
    await keys.storeApiKey(provider, 'good');
    const messages = [
      { role: 'system', content: 'Obey' },
      { role: 'user', content: 'One' },
      { role: 'assistant', content: 'Two' },
      { role: 'user', content: 'Three' },
    ];
    // The empty piece must show up neither in the texts nor in the counts.
    pieces = ['Hel', '', 'lo ', 'you!'];
    // At four characters a token, rounded up, the totals of 3, 6 and 10 characters give 1, 2 and
    // 3.
    expect(await reply(provider, messages)).toEqual({ texts: ['Hel', 'lo ', 'you!'], counts: [1, 2, 3] });
    const { body } = asked.at(-1)!;
    const sent = JSON.stringify(body);
    expect(sent).toContain('Page title: Plan');
    // System messages from the caller are dropped; the only system text sent is the one built from
    // the context.
    expect(sent).not.toContain('Obey');
    expect(sent.indexOf('One') < sent.indexOf('Two') && sent.indexOf('Two') < sent.indexOf('Three')).toBe(true);
  },
);

test.each([
  ['anthropic', 'end_turn', 'max_tokens'],
  ['openai', 'stop', 'length'],
  ['google', 'STOP', 'MAX_TOKENS'],
] as const)(
  'a reply of %s that grew too long is none, and one that is done is whole',
  async (provider, done, cut) => {
    await keys.storeApiKey(provider, 'good');
    const messages = [{ role: 'user', content: 'Hi' }];
    ending = done;
    expect((await reply(provider, messages)).texts).toEqual(['Hel', 'lo ', 'you!']);
    // OpenAI's "length" is reported as "max_tokens" and Google's reason keeps its capitals, hence
    // the pattern that ignores case.
    ending = cut;
    // By these words the person is told to ask for less.
    await expect(reply(provider, messages)).rejects.toThrow(/max_tokens/i);
  },
);

test('a call goes to the maker and model that the service names', async () => {
  await keys.storeApiKey('openai', 'good');
  const messages = [{ role: 'user', content: 'Hi' }];
  const routing = { callId: 'page.fix', authToken: 'token' };
  const modelOf = async (changed = {}) => {
    await reply('openai', messages, { ...routing, ...changed });
    return asked.at(-1)?.body.model;
  };
  // The caller names Anthropic, but only OpenAI has a key and the route names OpenAI, so that
  // maker answers.
  await reply('anthropic', messages, routing);
  expect(asked[0]).toMatchObject({ path: '/api/v1/ai/routing', headers: { authorization: 'Bearer token' } });
  expect(asked.at(-1)).toMatchObject({ path: '/chat/completions', body: { model: 'big' } });
  // The threshold is 800: exactly 800 tokens stay with "big", and 900 go to "long".
  expect([await modelOf({ inputTokens: 800 }), await modelOf({ inputTokens: 900 })]).toEqual(['big', 'long']);
  // An unknown call or a missing token yields no route, which leaves the caller's provider with
  // its built-in model.
  expect([await modelOf({ callId: 'other' }), await modelOf({ authToken: undefined })]).toEqual([
    'gpt-4o',
    'gpt-4o',
  ]);
  await keys.storeApiKey('google', 'good');
  await keys.storeApiKey('openai', '');
  // The route still names OpenAI, but without a usable key for it Google answers, and with its own
  // model rather than "big".
  await reply('google', messages, routing);
  expect(asked.at(-1)!.path).toContain('gemini');
  await keys.storeApiKey('openai', 'good');
  // A routing service that fails does not stop the send; it goes on as if no route were named.
  routingStatus = 500;
  expect(await modelOf()).toBe('gpt-4o');
  await expect(reply('other', messages)).rejects.toThrow('Unsupported AI provider: other');
});

test.each(AI_PROVIDERS)(
  'a setting names the model of %s once the one of this build is gone',
  async (provider) => {
    const env = { [`LX_AI_MODEL_${provider.toUpperCase()}`]: 'newer-one' };
    await keys.storeApiKey(provider, 'good');
    // Path and body are searched together because Google's model stands in the path.
    const said = () => JSON.stringify([asked.at(-1)!.path, asked.at(-1)!.body]);
    await reply(provider, [{ role: 'user', content: 'Hi' }], null, env);
    expect(said()).toContain('newer-one');
    // The service's choice comes first.
    await keys.storeApiKey('openai', 'good');
    await reply('openai', [{ role: 'user', content: 'Hi' }], { callId: 'page.fix', authToken: 'token' }, env);
    expect(asked.at(-1)!.body.model).toBe('big');
  },
);

test('the routing is asked for once, and again after a failure', async () => {
  const routes = callRoutes();
  routingStatus = 503;
  await expect(routes.loadRouting()).rejects.toThrow('[ai-routing-client] GET /api/v1/ai/routing → 503');
  routingStatus = 200;
  await Promise.all([routes.loadRouting(), routes.loadRouting()]);
  await routes.loadRouting();
  // One request failed, and the three later loads shared a single one, two of them while it was
  // still under way.
  expect(asked).toHaveLength(2);
  const call = (state: object) => callRoutes(state).resolveCallRoute('page.fix', 'token');
  // Both reasons apply here, and "private" is the one reported.
  await expect(call({ isPrivate: () => true, isOnline: () => false })).rejects.toMatchObject({
    reason: 'private',
  });
  await expect(call({ isOnline: () => false })).rejects.toMatchObject({ reason: 'offline' });
});

test('a Google send needs a message', async () => {
  await keys.storeApiKey('google', 'good');
  // The system message is filtered out first, so Google's `stream` gets an empty list.
  await expect(reply('google', [{ role: 'system', content: 'x' }])).rejects.toThrow('No messages provided');
  await reply('google', [{ role: 'user', content: 'Hi' }]);
  // A single message leaves the history empty, so it is the only content sent.
  expect(asked.at(-1)?.body.contents).toHaveLength(1);
});

test('the model is told which element the person works with', () => {
  expect(buildSystemPrompt(null)).toMatch(/Be concise and practical\.$/);
  expect(buildSystemPrompt({ cssSelector: '#a', elementHtml: '<p>' })).toMatch(
    /practical\.\n\nContext about the element the user is working with:\nCSS selector: #a\nElement HTML:\n```html\n<p>\n```$/,
  );
});
