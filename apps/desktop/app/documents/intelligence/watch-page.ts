// Reads the open page again whenever the person pauses, and keeps what is proposed about it.
import { type OutlinePart, readPageParts } from '#shared/documents/dom/read-page.ts';
import type { PageIntelItem, PageIntelJobId } from '#shared/documents/intelligence/items.ts';
import { isBlankPageText } from '#shared/documents/intelligence/outline-text.ts';
import type { PageReading } from '#shared/documents/intelligence/routes.ts';
import { onSourceDocChanged } from '../../page-copy/source-document.ts';
import { askJob } from './ask-job.ts';
import { type AskedJob, dueJobs, QUIET_MS } from './due-jobs.ts';
import { isLinkedAlready } from './linked-groups.ts';
import { layoutOf, pageKindOf, shareOut, withEquationsAsTex } from './reading.ts';

export interface WatchedPage {
  filePath: string;
  /** The shell's copy; null until it is there. */
  readPage(): Document | null;
  /** The language that proposals are made in. */
  locale(): string;
  /** The slide on stage, counted from 0, and how many there are. */
  place(): { active: number; count: number } | null;
  changed(): PageReading['changed'];
}

export interface PageWatch {
  /** The page has followed a proposal: what else there is to say is asked at once. */
  askAgain(): void;
  end(): void;
}

const MOST_FIXED = 3;
/** Characters of a page that are sent. */
const TEXT_MAX = 12_000;
const FIRST_LOOK_MS = 1500;
const RETRY_FIRST_MS = 30_000;
const RETRY_MOST_MS = 5 * 60_000;

/** `hear` gets all that is proposed at the moment, and the page's reading at each look. */
export function watchPage(
  page: WatchedPage,
  hear: (items: PageIntelItem[]) => void,
  onReading: (reading: PageReading) => void,
): PageWatch {
  const asked: Partial<Record<PageIntelJobId, AskedJob>> = {};
  const found = new Map<PageIntelJobId, PageIntelItem[]>();
  const retries = new Map<PageIntelJobId, { at: number; wait: number }>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastEditAt = 0;
  let isFresh = false;
  let isAsking = false;
  let isEnded = false;

  const lookIn = (ms: number) => {
    clearTimeout(timer);
    if (!isEnded) timer = setTimeout(() => void look(), ms);
  };
  const tell = () => hear([...found.values()].flat());

  async function look(): Promise<void> {
    const doc = page.readPage();
    if (isAsking || isEnded) return;
    if (!doc) return lookIn(QUIET_MS);
    const startedAt = Date.now();
    const reading = readingOf(page, doc);
    onReading(reading);
    const jobs: PageIntelJobId[] = isBlankPageText(reading.text)
      ? ['start']
      : ['next-step', 'semantic-check', 'look'];
    for (const job of found.keys()) if (!jobs.includes(job)) found.delete(job);
    const layout = layoutOf(reading.text);
    const said = JSON.stringify(reading);
    const state = { now: startedAt, asked, reading: said, content: reading.text, lastEditAt, layout };
    const seen = asked.look?.slide;
    const slideChanged = seen !== undefined && seen !== reading.slide;
    const { due, nextInMs } = dueJobs(jobs, { ...state, fresh: isFresh, slideChanged });
    isFresh = false;
    isAsking = true;
    for (const job of due) {
      const retry = retries.get(job);
      if (retry && retry.at > Date.now()) continue;
      const outcome = await askJob(job, { ...reading, ...offeredBeside(job, found) });
      if (isEnded) return;
      if (outcome === 'stop') {
        found.clear();
        tell();
        return end();
      }
      if (outcome === 'retry') {
        const wait = Math.min(retry ? retry.wait * 2 : RETRY_FIRST_MS, RETRY_MOST_MS);
        retries.set(job, { at: Date.now() + wait, wait });
        continue;
      }
      retries.delete(job);
      asked[job] = { at: startedAt, reading: said, content: reading.text, layout, slide: reading.slide };
      found.set(
        job,
        outcome.filter((item) => !isLinkedAlready(item, doc)),
      );
      tell();
    }
    isAsking = false;
    if (lastEditAt > startedAt || isFresh) return lookIn(isFresh ? 0 : QUIET_MS);
    // What is no longer asked for has nothing to wait for.
    const waits = due.flatMap((job) => retries.get(job) ?? []).map(({ at }) => at - Date.now());
    const next = Math.min(nextInMs ?? Number.POSITIVE_INFINITY, ...waits);
    if (Number.isFinite(next)) lookIn(Math.max(0, next));
  }

  const endListening = onSourceDocChanged(() => {
    lastEditAt = Date.now();
    if (!isAsking) lookIn(QUIET_MS);
  });
  function end(): void {
    isEnded = true;
    clearTimeout(timer);
    endListening();
  }
  lookIn(FIRST_LOOK_MS);
  return {
    askAgain() {
      isFresh = true;
      if (!isAsking) lookIn(FIRST_LOOK_MS);
    },
    end,
  };
}

/** What the person is offered by the other jobs: an idea that only repeats it is none. */
export function offeredBeside(
  job: PageIntelJobId,
  found: ReadonlyMap<PageIntelJobId, readonly PageIntelItem[]>,
): Pick<PageReading, 'fixed'> {
  const others = [...found].filter(([other]) => other !== job).flatMap(([, items]) => items);
  const fixed = others.flatMap(({ change }) => change?.prompt || []).slice(0, MOST_FIXED);
  return fixed.length ? { fixed } : {};
}

export function readingOf(page: WatchedPage, doc: Document): PageReading {
  const kind = pageKindOf(doc);
  const place = kind === 'deck' ? page.place() : null;
  const changed = page.changed();
  const parts: OutlinePart[] = readPageParts(withEquationsAsTex(doc), TEXT_MAX);
  return {
    pagePath: page.filePath,
    kind,
    title: doc.title.trim(),
    text: shareOut(parts, TEXT_MAX).join('\n'),
    locale: page.locale(),
    ...(place && { slide: place.active + 1, slides: place.count }),
    ...(doc.querySelector('[data-lx-visual^="sheet@" i]') && { sheet: true }),
    ...(changed?.length && { changed }),
  };
}
