// The design of something that is being built: while the build waits, designs are looked for that fit the request, and the person
// chooses one of them. Whatever goes wrong, the build goes on without one.
import { flushSync } from 'react-dom';
import type { DesignKit, KitShelf } from '#shared/service/designs.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { detectLocale } from '../../../core/words/translate.ts';
import type { KitPickerState } from '../../../create/gallery/gallery-state.ts';
import {
  readShelf,
  SHELF_PAGE,
  sendShelfRequest,
  shelfRequest,
} from '../../../create/gallery/shelf-request.ts';
import { pickDirections } from '../../../create/reel/directions.ts';
import { reelFeed } from '../../../create/reel/feed.ts';
import { handOverDirections } from '../../../create/reel/handover.ts';
import { createFlow, galleryOffer, setFlow } from '../flow/flow-state.ts';
import { awaitDesign, gallery, tellDesign } from './design-gallery.ts';
import { askAboutDesign, folderDesignQuestion, hasDesign } from './folder-design.ts';

export interface DesignStep {
  /** Where the build is. */
  folderPath: string;
  /** The person's own words. */
  prompt: string;
  /** What the previews are called. */
  title: string;
  visualFormat?: string;
}

const DESIGNED = ['document', 'presentation', 'webpage', 'form'];
const log = createLogger('template-kit');

/** The kinds that are designed. A sheet is not, and neither are pictures and sound. */
export function isDesigned(visualFormat = 'document'): boolean {
  return DESIGNED.includes(visualFormat);
}

/** The search is on the stream from its first moment, before it is known where the build will be. */
export function showDesignSearch(title: string, visualFormat?: string): void {
  setFlow({ kitSearch: { samples: [], title, visualFormat } });
}

/** Settles when there is something to choose from, or nothing to wait for any longer. */
export async function beginDesignStep(about: DesignStep): Promise<void> {
  const { folderPath, prompt, title, visualFormat } = about;
  const step = ++steps;
  const isOver = () => step !== steps || createFlow.get().kitSearch === null;
  awaitDesign(folderPath);
  showDesignSearch(title, visualFormat);
  if ((await hasDesign(folderPath)) && !isOver() && (await askAboutDesign(folderPath)) !== 'new') return;
  if (isOver()) return;
  const endSearch = gallery.beginSearch(visualFormat);
  const found = await searchDesigns(about).catch((error): Partial<KitShelf> => {
    log.warn('[template-kit] search failed', String(error).slice(0, 120));
    return {};
  });
  const { results = [], facets = {}, matchCount = results.length, hasMore = false, searchText = '' } = found;
  if (!isOver() && results.length > 0) await landReel(results, searchText);
  endSearch();
  if (isOver()) return;
  if (results.length === 0) return tellDesign(folderPath, null, 'no design');
  const language = detectLocale();
  const kitPicker: KitPickerState = {
    folderPath,
    prompt,
    searchText,
    language,
    visualFormat,
    title,
    results,
    facets,
    selectedFacets: {},
    matchCount,
    hasMore,
    popular: false,
    onChosen: (choice) => void tellDesign(folderPath, choice),
  };
  const choose = () => isOver() || flushSync(() => setFlow({ kitSearch: null, kitPicker }));
  if (!(await handOverDirections(choose))) choose();
}

/** The run has ended, whatever was chosen by then. */
export function endDesignStep(): void {
  steps++;
  gallery.cancel();
  galleryOffer.set(null);
  folderDesignQuestion.set(null);
  const { kitSearch, kitPicker } = createFlow.get();
  if (kitSearch || kitPicker) setFlow({ kitSearch: null, kitPicker: null });
}

/** Nobody waits longer for a service that doesn't answer: the build goes on without a design. */
const SEARCH_CAP_MS = 15_000;
const LANDING_CAP_MS = 4000;
let steps = 0;

/** The sheets come to rest on what will be proposed. */
async function landReel(results: readonly DesignKit[], reading: string): Promise<void> {
  const { kitSearch } = createFlow.get();
  setFlow({ kitSearch: kitSearch && { ...kitSearch, reading } });
  reelFeed.setLanding(reelFeed.get().run, pickDirections(results));
  await reelFeed.waitLanded(LANDING_CAP_MS);
}

async function searchDesigns({ prompt, visualFormat }: DesignStep): Promise<Partial<KitShelf>> {
  const language = detectLocale();
  const source = { kind: 'search', prompt, visualFormat, language, uiLanguage: language } as const;
  const request = shelfRequest(source, {}, '', 0, SHELF_PAGE);
  return readShelf(await sendShelfRequest(request, AbortSignal.timeout(SEARCH_CAP_MS)));
}
