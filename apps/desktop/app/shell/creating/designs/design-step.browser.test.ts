import { afterEach, expect, test, vi } from 'vitest';
import { reelFeed } from '../../../create/reel/feed.ts';
import { clearStatus } from '../../ai-runs/run-status.ts';
import { showWorking } from '../../ai-runs/run-steps.ts';
import { tellOfPathMove } from '../../files/path-moves.ts';
import { createFlow, galleryOffer, NO_FLOW, setFlow } from '../flow/flow-state.ts';
import { designTold, parked, tellDesign } from './design-gallery.ts';
import { beginDesignStep, endDesignStep } from './design-step.ts';
import { folderDesignQuestion, onChoose } from './folder-design.ts';
import { choiceAfterParking } from './parked-choice.ts';

const ABOUT = { folderPath: 'ws/Fair', prompt: 'A plan', title: 'A plan', visualFormat: 'document' };
const KITS = ['a', 'b', 'c'].map((slug) => ({ slug, displayName: slug, previewUrl: `/${slug}` }));

let told: unknown[];
/**
 * File name to HTML. While it is empty the folder has no design to ask about, and a step goes
 * straight to the search.
 */
let pages: Record<string, string> = {};
vi.stubGlobal('veskarune', {
  importFolder: async () => ({
    success: true,
    tree: Object.keys(pages).map((name) => ({ name, type: 'file' })),
  }),
  readFile: async (path: string) => ({ success: true, content: pages[path.split('/').at(-1)!] }),
});
const fetchIt = window.fetch;
function serve(search: () => Promise<Response>): void {
  told = [];
  // Choices posted to the kit address are kept in `told`. The 404 for the `cv` preview marks that
  // slug as one the gallery lacks; other previews answer 200.
  window.fetch = async (address, { body }: RequestInit = {}) => {
    if (String(address).endsWith('/templates/search')) return search();
    if (String(address).endsWith('/template-kit')) told.push(JSON.parse(String(body)));
    return new Response('{"ok":true,"results":[]}', {
      status: String(address).includes('/cv/preview') ? 404 : 200,
    });
  };
}
afterEach(() => {
  // Raises the step count, so a step still waiting finds itself over and writes nothing into the
  // next test.
  endDesignStep();
  createFlow.set(NO_FLOW);
  window.fetch = fetchIt;
  pages = {};
  vi.restoreAllMocks();
});

// Both cases end in the same place, because a search that throws is caught and treated as an empty
// shelf.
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
  // No reel is drawn here to report that it has come to rest; without this the step would wait out
  // its landing cap of 4000 ms.
  reelFeed.markLanded();
  await step;
  const { kitPicker, kitSearch } = createFlow.get();
  expect(kitSearch).toBeNull();
  expect(kitPicker).toMatchObject({ results: KITS, title: 'A plan', searchText: 'business' });
  kitPicker!.onChosen({ slug: 'b', chosenTheme: { colour: 'pink' } });
  // `onChosen` returns nothing to await, so the result is polled for.
  await expect.poll(() => told).toEqual([{ folderPath: 'ws/Fair', slug: 'b', theme: { colour: 'pink' } }]);
  await expect.poll(() => createFlow.get().kitPicker).toBeNull();
  // Another try asks for none, whatever the folder is called by then.
  tellOfPathMove('ws/Fair', 'ws/Market');
  expect(designTold('ws/Market')?.slug).toBe('b');
});

test('a design that is chosen after the folder has got another name is known there', async () => {
  serve(async () => Response.json({ results: [] }));
  const step = beginDesignStep(ABOUT);
  // The step took up the folder synchronously, before its first wait, so it hears of this move and
  // files the choice under the new name.
  tellOfPathMove('ws/Fair', 'ws/Bazaar');
  await step;
  // Null says that no design was told, undefined that nothing was told for that name.
  expect([designTold('ws/Bazaar'), designTold('ws/Fair')]).toEqual([null, undefined]);
});

test('a design that is chosen just as the build stops waiting is for that build, before its run here has heard of it', async () => {
  window.fetch = async () => Response.json({ ok: false, reason: 'parked' });
  const takenUp = vi.fn();
  parked.resumeWithPick = takenUp;
  showWorking('At work');
  await tellDesign('ws/Fair', { slug: 'b' });
  // The waiting run takes this choice itself, so `resumeWithPick` stays uncalled.
  expect(await choiceAfterParking('ws/Fair')).toMatchObject({ slug: 'b' });

  await tellDesign('ws/Fair', { slug: 'c' });
  expect(takenUp).not.toHaveBeenCalled();
  // Nobody picks up the second choice. It is held while the run shows as working, and handed to
  // `resumeWithPick` once the status is cleared.
  clearStatus();
  await expect.poll(() => takenUp.mock.calls).toMatchObject([['ws/Fair', { slug: 'c' }]]);
});

test('a search that ends after its flow opens nothing', async () => {
  const answer = Promise.withResolvers<Response>();
  serve(() => answer.promise);
  const step = beginDesignStep(ABOUT);
  endDesignStep();
  // With a search in the flow again, only the step number tells the old step that it is over.
  setFlow({ kitSearch: { samples: [], title: 'Another one' } });
  answer.resolve(Response.json({ results: KITS }));
  await step;
  expect(createFlow.get().kitPicker).toBeNull();
  expect(told).toEqual([]);
});

const worn = (slug: string) => `<head><style data-lx-doc-design="${slug}">p {}</style></head>`;

test('beside pages with a design, the new one gets theirs, or another', async () => {
  serve(async () => Response.json({ enabled: true, results: [] }));
  pages = { 'index.html': '<p>Plain</p>', 'Plan.html': worn('report') };
  const isAsked = () => folderDesignQuestion.get()?.answer === null;
  const keeping = beginDesignStep(ABOUT);
  await expect.poll(isAsked).toBe(true);
  onChoose('reuse');
  await keeping;
  // Any answer but `new` ends the step before a search is made.
  expect(told).toEqual([{ folderPath: 'ws/Fair', slug: null, note: 'reuse' }]);
  endDesignStep();

  const choosing = beginDesignStep(ABOUT);
  await expect.poll(isAsked).toBe(true);
  onChoose('new');
  await choosing;
  expect(told.at(-1)).toEqual({ folderPath: 'ws/Fair', slug: null, note: 'no design' });

  const left = beginDesignStep(ABOUT);
  await expect.poll(isAsked).toBe(true);
  // Ending the step withdraws the open question, which lets `left` settle without a third choice
  // being told.
  endDesignStep();
  await left;
  expect(told).toHaveLength(2);
});

test('a design that the gallery does not have is not offered for new pages', async () => {
  serve(async () => Response.json({ enabled: true, results: [] }));
  pages = { 'index.html': worn('cv') };
  // Were the question put, nobody would answer it and this wait would not end.
  await beginDesignStep(ABOUT);
  expect(folderDesignQuestion.get()).toBeNull();
});
