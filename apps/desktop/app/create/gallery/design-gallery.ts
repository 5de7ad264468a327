// The designs that are offered for something that is being made: the popular ones, or those that a search finds for the person's
// request. It fills the picker's shelf, narrows it and adds to it, and tells the build what was picked. Only the newest question
// is answered: whatever comes late from an earlier one is dropped.
import type { DesignKit, ThemeChoice } from '#shared/service/designs.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { Store } from '../../core/store.ts';
import { detectLocale, translateStandalone as t } from '../../core/words/translate.ts';
import { reelFeed } from '../reel/feed.ts';
import { recordFlowAction } from '../run-log/run-log.ts';
import type { KitChoice, KitPickerState, KitSearchState, SelectedFacets } from './gallery-state.ts';
import { recordKitChoice } from './record-choice.ts';
import { gatherSamples, readSample, type SampleWish } from './samples.ts';
import { readShelf, SHELF_PAGE, type ShelfSource, sendShelfRequest, shelfRequest } from './shelf-request.ts';

/** Operations of the shell, which keeps the picker and the search. */
export interface GalleryHost {
  picker: Pick<Store<KitPickerState | null>, 'get' | 'update'>;
  search: Pick<Store<KitSearchState | null>, 'get' | 'update'>;
  /** The generation stream is on screen. */
  streamOpen(): boolean;
  /** Takes up a build that stopped waiting while the person chose. */
  resumeParked(folderPath: string, choice: KitChoice | null): void;
  /** Loads the picker's screen ahead. */
  warmPicker(): Promise<unknown>;
  /** Brings the first designs onto the reel. */
  castReel(run: number, about: { audienceHint?: string; visualFormat?: string }): void;
}

export interface OfferOptions {
  language?: string;
  visualFormat?: string;
  /** The person browses designs by hand. */
  manual?: boolean;
  browse?: boolean;
  withBlank?: boolean;
  /** What the previews are called, when that is known. */
  title?: string;
  /** Null: no design, or none could be offered. */
  onChosen(choice: KitChoice | null): void;
}

export interface DesignGallery {
  /** Opens the picker on the popular designs. */
  offerPopular(folderPath: string, options: OfferOptions): Promise<void>;
  /** A build waits for the pick: whoever cancels the gallery stops it. */
  awaitChoice(folderPath: string): void;
  /** Null: the build gets no design. */
  recordChoice(
    folderPath: string,
    slug: string | null,
    about?: { revision?: number; theme?: ThemeChoice | null; note?: string },
  ): Promise<void>;
  refine(selected: SelectedFacets): Promise<void>;
  loadMore(): Promise<void>;
  /** A search has begun. Answers how to end it. */
  beginSearch(visualFormat?: string): () => void;
  gatherSamples(wish: SampleWish, signal: AbortSignal): Promise<void>;
  /** Answers the folder of the build that waited for the pick, if one did. */
  cancel(): string | null;
}

const log = createLogger('template-kit');
const reelLog = createLogger('design-reel');

/** Designs that the library has, once known. */
let librarySize = 0;

export function designGallery(host: GalleryHost): DesignGallery {
  let offers = 0;
  let choosing: string | null = null;
  /** Grows with each shelf that takes another's place. */
  let shelf = 0;
  const changePicker = (change: (now: KitPickerState) => KitPickerState) =>
    host.picker.update((now) => now && change(now));

  const sourceOf = ({
    popular,
    prompt,
    searchText,
    language,
    visualFormat,
    manual,
  }: KitPickerState): ShelfSource => ({
    kind: popular ? 'popular' : 'search',
    language,
    uiLanguage: detectLocale(),
    visualFormat,
    manual,
    prompt,
    searchText,
  });

  return {
    async offerPopular(folderPath, options) {
      const { language, visualFormat, manual, browse, withBlank, onChosen } = options;
      const number = ++offers;
      const giveUp = () => {
        if (browse) showToast(t('templatePicker.noneAvailable'), { kind: 'info' });
        onChosen(null);
      };
      try {
        const source: ShelfSource = {
          kind: 'popular',
          language,
          uiLanguage: detectLocale(),
          visualFormat,
          manual,
        };
        const answer = await sendShelfRequest(shelfRequest(source, {}, '', 0, SHELF_PAGE));
        const found = answer.ok ? await readShelf(answer) : {};
        if (number !== offers) return;
        const { enabled, results, matchCount = 0, hasMore = false, facets = {} } = found;
        if (enabled !== true || !results?.length) {
          log.warn('[template-kit] popular gallery unavailable', answer.status);
          return giveUp();
        }
        shelf++;
        host.picker.update(() => ({
          folderPath,
          prompt: '',
          searchText: '',
          language,
          visualFormat,
          manual,
          results,
          facets,
          selectedFacets: {},
          matchCount,
          hasMore,
          popular: true,
          title: options.title || placeholderTitle(visualFormat),
          onChosen,
          withBlank,
          browse,
        }));
      } catch (error) {
        if (number !== offers) return;
        log.warn('[template-kit] popular gallery failed', String(error).slice(0, 120));
        giveUp();
      }
    },

    awaitChoice(folderPath) {
      choosing = folderPath;
    },

    async recordChoice(folderPath, slug, { revision, theme, note } = {}) {
      if (choosing === folderPath) choosing = null;
      const pick = { folderPath, slug, ...(revision && { revision }), ...(theme && { theme }) };
      await recordKitChoice({ ...pick, ...(note && { note }) }, host.resumeParked);
    },

    async refine(selectedFacets) {
      const picker = host.picker.get();
      if (!picker) return;
      const asked = ++shelf;
      changePicker((now) => ({ ...now, selectedFacets, busy: true, loadingMore: false }));
      try {
        const source = sourceOf(picker);
        const request = shelfRequest({ ...source, kind: 'search' }, selectedFacets, '', 0, SHELF_PAGE);
        const found = await readShelf(await sendShelfRequest(request));
        if (asked !== shelf) return;
        changePicker((now) => ({
          ...now,
          results: found.results ?? [],
          facets: found.facets ?? now.facets,
          selectedFacets: found.selectedFacets ?? selectedFacets,
          matchCount: found.matchCount ?? now.matchCount,
          hasMore: found.hasMore === true,
          busy: false,
        }));
      } catch (error) {
        log.warn('[template-kit] refine failed — keeping the current shelf', String(error).slice(0, 120));
        if (asked === shelf) changePicker((now) => ({ ...now, busy: false }));
      }
    },

    async loadMore() {
      const picker = host.picker.get();
      if (!picker || picker.loadingMore || !picker.hasMore) return;
      const asked = shelf;
      const shown = picker.results.length;
      recordFlowAction('gallery_more', { shown });
      changePicker((now) => ({ ...now, loadingMore: true }));
      let added: DesignKit[] = [];
      let hasMore = false;
      try {
        const request = shelfRequest(sourceOf(picker), picker.selectedFacets, '', shown, SHELF_PAGE);
        const found = await readShelf(await sendShelfRequest(request));
        const known = new Set(picker.results.map(({ slug }) => slug));
        added = (found.results ?? []).filter(({ slug }) => !known.has(slug));
        hasMore = found.hasMore === true && added.length > 0;
      } catch (error) {
        log.warn('[template-kit] load more failed', String(error).slice(0, 120));
      }
      if (asked !== shelf) return;
      changePicker((now) => ({ ...now, results: [...now.results, ...added], hasMore, loadingMore: false }));
    },

    beginSearch(visualFormat) {
      const run = reelFeed.reset();
      const { audienceHint } = host.search.get() ?? {};
      if (host.streamOpen()) {
        host
          .warmPicker()
          .catch((error) =>
            reelLog.warn('[design-reel] picker chunk warm-up failed', String(error).slice(0, 120)),
          );
        host.castReel(run, { audienceHint, visualFormat });
      }
      let isOn = true;
      const tell = (library: number) =>
        host.search.update((now) => (now && now.library === undefined ? { ...now, library } : now));
      if (librarySize > 0) tell(librarySize);
      else {
        readSample({ limit: 1 }).then(
          (answer) => {
            librarySize = answer?.totalKits ?? 0;
            if (isOn && librarySize > 0) tell(librarySize);
          },
          (error) => log.warn('[template-kit] library size unavailable', String(error).slice(0, 120)),
        );
      }
      return () => {
        isOn = false;
      };
    },

    gatherSamples: (wish, signal) =>
      gatherSamples(
        wish,
        (add) => {
          host.search.update((now) => now && add(now));
          return host.search.get();
        },
        signal,
      ),

    cancel() {
      offers++;
      shelf++;
      const waiting = choosing;
      choosing = null;
      return waiting;
    },
  };
}

function placeholderTitle(visualFormat = ''): string {
  const kind = /^(?:presentation|webpage|form)/.exec(visualFormat)?.[0] ?? 'document';
  return t(`templatePicker.sampleTitle.${kind}`);
}
