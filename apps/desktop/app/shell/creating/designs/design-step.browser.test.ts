import { afterEach, expect, test, vi } from 'vitest';
import { reelFeed } from '../../../create/reel/feed.ts';
import { createFlow, galleryOffer, NO_FLOW, setFlow } from '../flow/flow-state.ts';
import { beginDesignStep, endDesignStep } from './design-step.ts';

const ABOUT = { folderPath: 'ws/Fair', prompt: 'A plan', title: 'A plan', visualFormat: 'document' };
const KITS = ['a', 'b', 'c'].map((slug) => ({ slug, displayName: slug, previewUrl: `/${slug}` }));

let told: unknown[];
function serve(search: () => Promise<Response>): void {
  told = [];
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    if (address.endsWith('/templates/search')) return search();
    if (address.endsWith('/template-kit')) told.push(JSON.parse(String(body)));
    return Response.json({ ok: true, results: [] });
  });
}
afterEach(() => {
  endDesignStep();
  createFlow.set(NO_FLOW);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test.each([
  ['finds nothing', async () => Response.json({ enabled: true, results: [] })],
  ['fails', async () => new Response('', { status: 500 })],
])('the build goes on without a design when the search %s', async (_what, search) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  serve(search);
  await beginDesignStep(ABOUT);
  expect(told).toEqual([{ folderPath: 'ws/Fair', slug: null, note: 'no design' }]);
  expect([createFlow.get().kitSearch, createFlow.get().kitPicker, galleryOffer.get()]).toEqual([
    null,
    null,
    null,
  ]);
});

test('what was found is there to choose from, and the choice is told', async () => {
  serve(async () => Response.json({ results: KITS, searchText: 'business' }));
  const step = beginDesignStep(ABOUT);
  await expect.poll(() => reelFeed.get().landing).toEqual(KITS);
  reelFeed.markLanded();
  await step;
  const { kitPicker, kitSearch } = createFlow.get();
  expect(kitSearch).toBeNull();
  expect(kitPicker).toMatchObject({ results: KITS, title: 'A plan', searchText: 'business' });
  kitPicker!.onChosen({ slug: 'b', chosenTheme: { colour: 'pink' } });
  await expect.poll(() => told).toEqual([{ folderPath: 'ws/Fair', slug: 'b', theme: { colour: 'pink' } }]);
  expect(createFlow.get().kitPicker).toBeNull();
});

test('a search that ends after its flow opens nothing', async () => {
  const answer = Promise.withResolvers<Response>();
  serve(() => answer.promise);
  const step = beginDesignStep(ABOUT);
  endDesignStep();
  setFlow({ kitSearch: { samples: [], title: 'Another one' } });
  answer.resolve(Response.json({ results: KITS }));
  await step;
  expect(createFlow.get().kitPicker).toBeNull();
  expect(told).toEqual([]);
});
