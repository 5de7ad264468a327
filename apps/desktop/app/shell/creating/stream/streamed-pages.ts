// The pages of the run that the generation stream shows, worked out of its reply while that arrives.
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { createStore } from '../../../core/store.ts';
import { composeEditPreview } from '../../../generation/replies/edit-preview.ts';
import { pageSoFar, replyFiles } from '../../../generation/replies/reply-files.ts';
import type { StreamPage } from '../../../generation/stream/page-order.ts';
import { createFlow, setFlow } from '../flow/flow-state.ts';

export interface StreamedPage extends StreamPage {
  /** As it looks now. */
  html: string;
}

export const streamedPages = createStore<readonly StreamedPage[]>([]);

export interface RunPlace {
  folderPath: string;
  /** The page that the run makes; the reply may call it something else. */
  filePath?: string;
  /** The folder holds nothing but what the run makes. */
  madeFolder?: boolean;
}

/** A long page takes this long to be put together. */
const COMPOSE_EVERY_MS = 100;

/** `pages` are those that the run may change, as they are before it. Nothing is worked out while nobody watches. */
export function streamReply(
  place: RunPlace,
  pages: readonly { name: string; html: string }[] = [],
): { hear(reply: string): void; end(landed: boolean): void } {
  let newest = '';
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;
  const isWatched = () => createFlow.get().run !== null;
  const compose = (): void => {
    timer = undefined;
    if (isWatched()) streamedPages.update((shown) => pagesOf(newest, place, pages, shown));
  };
  if (isWatched()) {
    setFlow({ run: { ...createFlow.get().run!, folder: place.folderPath } });
    streamedPages.set([]);
  }
  return {
    hear(reply) {
      newest = reply;
      if (!isOver) timer ??= setTimeout(compose, COMPOSE_EVERY_MS);
    },
    end(landed) {
      isOver = true;
      clearTimeout(timer);
      compose();
      streamedPages.update((shown) =>
        shown.map((page, at) => {
          // Another page may have had that name: the new one has got a free one then.
          const isThere =
            page.kind === 'edit' || place.madeFolder || (at === 0 && place.filePath !== undefined);
          return { ...page, done: landed, failed: !landed, saved: landed && isThere };
        }),
      );
    },
  };
}

export function pagesOf(
  reply: string,
  place: RunPlace,
  bases: readonly { name: string; html: string }[],
  shown: readonly StreamedPage[],
): StreamedPage[] {
  const loneName = bases.length === 1 ? bases[0]!.name : 'index.html';
  const files = replyFiles(reply, loneName).filter(({ name }) => isHtmlName(name));
  return files.map(({ name, content }, at) => {
    const path = at === 0 && place.filePath ? leafOf(place.filePath) : name;
    const before = shown[at];
    const done = at < files.length - 1;
    if (before?.path === path && before.length === content.length) return { ...before, done };
    const base = bases.find((page) => page.name === name)?.html;
    return {
      path,
      kind: base === undefined ? 'create' : 'edit',
      length: content.length,
      lastAt: Date.now(),
      done,
      html: base === undefined ? pageSoFar(content) : composeEditPreview(base, content),
    };
  });
}
