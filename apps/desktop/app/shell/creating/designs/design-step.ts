// The design of something that is being built: while the build waits, designs are looked for that fit the request, and the person
// chooses one of them. Whatever goes wrong, the build goes on without one.
import type { KitShelf } from '#shared/service/designs.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { detectLocale } from '../../../core/words/translate.ts';
import {
  readShelf,
  SHELF_PAGE,
  sendShelfRequest,
  shelfRequest,
} from '../../../create/gallery/shelf-request.ts';
import { createFlow, setFlow } from '../flow/flow-state.ts';
import { awaitDesign, tellDesign } from './design-gallery.ts';

export interface DesignStep {
  /** Where the build is. */
  folderPath: string;
  /** The person's own words. */
  prompt: string;
  /** What the previews are called. */
  title: string;
  visualFormat?: string;
}

/** Until the service waits for designs, none. */
const DESIGNED: string[] = [];
const log = createLogger('template-kit');

/** The kinds that are designed. A sheet is not, and neither are pictures and sound. */
export function isDesigned(visualFormat = 'document'): boolean {
  return DESIGNED.includes(visualFormat);
}

export async function beginDesignStep(about: DesignStep): Promise<void> {
  const { folderPath, prompt, title, visualFormat } = about;
  awaitDesign(folderPath);
  setFlow({ kitSearch: { samples: [] } });
  const search = createFlow.get().kitSearch;
  const found = await searchDesigns(about).catch((error): Partial<KitShelf> => {
    log.warn('[template-kit] search failed', String(error).slice(0, 120));
    return {};
  });
  const isOver = createFlow.get().kitSearch === null && search !== null;
  if (isOver) return;
  const { results = [], facets = {}, matchCount = results.length, hasMore = false, searchText = '' } = found;
  if (results.length === 0) return tellDesign(folderPath, null, 'no design');
  const language = detectLocale();
  setFlow({
    kitSearch: null,
    kitPicker: {
      ...{ folderPath, prompt, searchText, language, visualFormat, title },
      ...{ results, facets, selectedFacets: {}, matchCount, hasMore, popular: false },
      onChosen: (choice) => void tellDesign(folderPath, choice),
    },
  });
}

async function searchDesigns({ prompt, visualFormat }: DesignStep): Promise<Partial<KitShelf>> {
  const language = detectLocale();
  const source = { kind: 'search', prompt, visualFormat, language, uiLanguage: language } as const;
  return readShelf(await sendShelfRequest(shelfRequest(source, {}, '', 0, SHELF_PAGE)));
}
