import { afterEach, beforeEach, expect, test, vi } from 'vitest';

let asked: string[];
let answers: Record<string, [status: number, body: unknown] | undefined>;

beforeEach(() => {
  asked = [];
  vi.stubGlobal('fetch', async (address: string) => {
    const route = address.split('/').at(-1)!;
    asked.push(route);
    // A route without an entry gets status 0 and throws a TypeError, as `fetch` does when the
    // network fails.
    const [status, body] = answers[route] ?? [0, null];
    if (!status) throw new TypeError();
    return new Response(JSON.stringify(body), { status });
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});
const load = () => import('./app-offer.ts');

test('a phone’s browser is told its platform, a computer’s none', async () => {
  const { phonePlatform } = await load();
  expect(phonePlatform('Mozilla/5.0 (iPad; CPU OS 17)')).toBe('ios');
  expect(phonePlatform('Mozilla/5.0 (Linux; Android 15)')).toBe('android');
  expect(phonePlatform('Mozilla/5.0 (X11; Linux x86_64)')).toBeNull();
});

test('the configuration is asked for once', async () => {
  const { appOffer } = await load();
  answers = {};
  expect(await appOffer()).toBeNull();
  expect(asked).toEqual([]);
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android');
  answers = { config: [200, { android: { storeUrl: 'https://store.test/' } }] };
  // Both calls start before the first has its answer, so they must share one promise: a single
  // "config" is noted.
  const offers = await Promise.all([appOffer(), appOffer()]);
  expect(offers[1]).toEqual({ platform: 'android', storeUrl: 'https://store.test/' });
  expect(asked).toEqual(['config']);
});

test('without a link into the app, the service learns of the wish before the store opens', async () => {
  const { openTheApp } = await load();
  const gone: string[] = [];
  // `asked` is read at the moment of leaving, so each entry shows which requests came before it.
  // "app-intent" has no answer here and fails, yet the store still opens.
  const open = () =>
    openTheApp({ platform: 'ios', storeUrl: 'store' }, (to) => void gone.push(`${asked} ${to}`));
  answers = { 'open-link': [404, {}] };
  await open();
  answers = { 'open-link': [200, { url: 'app://here' }] };
  asked = [];
  await open();
  expect(gone).toEqual(['open-link,app-intent store', 'open-link app://here']);
});
