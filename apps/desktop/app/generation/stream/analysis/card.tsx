// What Vyr reads before it changes the pages of a folder: one page after the other, from top to bottom, and the pictures.
import { FileText, Image as ImageIcon } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import { useNow } from '../../../core/kit/use-now.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { previewBaseHref } from '../../../editor/streaming/stream-preview.ts';
import { formatEtaShort } from '../../status/clocks.ts';
import { CardHeadline } from '../headline.tsx';
import { prettyName } from '../viewer/focus.ts';
import { PageSheet } from '../viewer/page-sheet.tsx';
import './analysis.css';
import type { AnalyzeItem } from './items.ts';
import { readingStops, readThrough } from './reading.ts';

/** The width at which a page is laid out to be read. */
const PAGE_W = 1280;
/**
 * The longest that one item may stay, whether or not it reports that it has been read.
 */
const MAX_READ_MS = 30_000;
const HOLD_MS = 900;
const IMAGE_HOLD_MS = 2200;
const LIST_WINDOW = 11;
/** How long it takes when the service doesn't say. */
const PLAN_EDIT_FALLBACK_MS = 25_000;
const TICK_MS = 500;
/** Having read everything once is half of the work. */
const READ_SHARE = 50;

const log = createLogger('ReadingPageFrame');

interface AnalyzeFolderCardProps {
  items: readonly AnalyzeItem[];
  startedAt: number;
  estimateMs: number | null;
}

export function AnalyzeFolderCard({ items, startedAt, estimateMs }: AnalyzeFolderCardProps): ReactNode {
  const { t } = useTranslation();
  // Counts on without wrapping round. The remainder by the number of items names the current one,
  // and the quotient the full rounds. As the key it also mounts a lone item afresh, so that it is
  // read again.
  const [at, setAt] = useState(0);
  const advancing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const cap = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Clears both timers before it sets a new one, so several calls for the same item still move on
  // by one step only.
  const advance = useCallback((delayMs: number) => {
    clearTimeout(advancing.current);
    clearTimeout(cap.current);
    advancing.current = setTimeout(() => setAt((now) => now + 1), delayMs);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each item has its own time.
  useEffect(() => {
    if (items.length === 0) return;
    // Should an item never report back, this timer moves on in its place. It starts anew with each
    // item, and also when the number of items changes.
    cap.current = setTimeout(() => advance(0), MAX_READ_MS);
    return () => clearTimeout(cap.current);
  }, [at, items.length, advance]);
  // The pause before the next item outlives the effect above, so it needs its own clean-up on
  // unmount.
  useEffect(() => () => clearTimeout(advancing.current), []);

  const count = items.length;
  // With four items, at 2 gives no full round and a floor of 25 percent. From at 4 on the floor
  // stays at 50, because a finished round counts as the whole reading share.
  const turns = count ? Math.floor(at / count) : 0;
  const item = items[count ? at % count : 0];
  // The expected time is shared out evenly: 60 seconds over four items give 15 each, while a
  // single item is cut to 30. The maximum with 1 avoids a division by zero for an empty list.
  const budget = Math.min(MAX_READ_MS, (estimateMs ?? PLAN_EDIT_FALLBACK_MS) / Math.max(1, count));
  return (
    <>
      <CardHeadline text={t('genStream.analyze.title')} animate />
      <AnalyzeProgress
        startedAt={startedAt}
        estimateMs={estimateMs}
        floor={count ? Math.min(1, turns || (at % count) / count) * READ_SHARE : 0}
      />
      <div className="gac" data-empty={count === 0 || undefined}>
        <div className="gac-reading">
          {item?.kind === 'page' && (
            <ReadingPage key={at} item={item} budgetMs={budget} onRead={() => advance(HOLD_MS)} />
          )}
          {item?.kind === 'image' && (
            <ImageView
              key={at}
              src={fileSrcUrl(item.path)}
              alt={item.name}
              onShown={() => advance(IMAGE_HOLD_MS)}
            />
          )}
        </div>
        <ItemList items={items} current={count ? at % count : 0} isReadOnce={turns > 0} />
      </div>
    </>
  );
}

function ReadingPage(props: { item: AnalyzeItem; budgetMs: number; onRead(): void }): ReactNode {
  const { path, name } = props.item;
  const { t } = useTranslation();
  const [html, setHtml] = useState('');
  // Holds the latest callback. The parent passes a new function on every render, and reading must
  // not start again because of that.
  const read = useRef(props.onRead);
  const stop = useRef(() => {});
  read.current = props.onRead;
  useEffect(() => {
    let isGone = false;
    // A page that can't be read, or is empty, counts as read, so the card goes on after the usual
    // hold and doesn't wait for the 30 seconds.
    const failed = (reason: unknown) => {
      log.warn('[gen-analyze] page not read', String(reason).slice(0, 120));
      if (!isGone) read.current();
    };
    window.veskarune.readFile(path).then(({ success, content, status }) => {
      // The answer may come after the card has moved on; it must then neither set state nor
      // advance the next item.
      if (isGone) return;
      if (success && content) setHtml(content);
      else failed(status ?? 'empty');
    }, failed);
    return () => {
      isGone = true;
      // Looked up only at clean-up, because the function that breaks off the reading is put there
      // later, by begin.
      stop.current();
    };
  }, [path]);
  // Runs once the sheet has painted, since the stops are measured from the layout. A frame without
  // a reachable document is passed over as read.
  const begin = (frame: HTMLIFrameElement) => {
    const page = frame.contentDocument;
    if (!page?.scrollingElement) return read.current();
    const stops = readingStops(page, frame.clientHeight);
    stop.current = readThrough(page.scrollingElement, stops, props.budgetMs, () => read.current());
  };
  return (
    <PageSheet
      html={html}
      baseHref={previewBaseHref(path, location.origin)}
      title={t('genStream.page', { name })}
      pageWidth={PAGE_W}
      onFirstPaint={begin}
    />
  );
}

/** A picture that can't be loaded holds nobody up. */
export function ImageView({ src, alt, onShown }: { src: string; alt: string; onShown(): void }): ReactNode {
  const [state, setState] = useState('loading');
  // Makes one handler each for success and failure. Both call onShown, so in the card a broken
  // picture is held as long as a good one.
  const settle = (next: string) => () => {
    setState(next);
    onShown();
  };
  return (
    <img
      className="gac-picture"
      src={src}
      alt={alt}
      draggable={false}
      data-state={state}
      onLoad={settle('shown')}
      onError={settle('failed')}
    />
  );
}

export function AnalyzeProgress(props: {
  startedAt: number;
  estimateMs: number | null;
  /** Percent that are done for certain. */
  floor?: number;
}): ReactNode {
  const { t } = useTranslation();
  const now = useNow(TICK_MS);
  const elapsed = Math.max(0, now - props.startedAt);
  // An estimate of zero or less is replaced as well, because the next line divides by it.
  const expected = props.estimateMs && props.estimateMs > 0 ? props.estimateMs : PLAN_EDIT_FALLBACK_MS;
  const timed = Math.round((elapsed / expected) * 100);
  // The larger of time and floor counts: 10 of 25 seconds are 40 percent, but a floor of 50 shows
  // 50. The bar starts at 1 and waits at 95, however long the work takes.
  const percent = Math.min(95, Math.max(1, timed, Math.round(props.floor ?? 0)));
  // This is the time that has passed, not the time left.
  const time = formatEtaShort(elapsed / 1000);
  return (
    <div className="gac-progress">
      <div
        role="progressbar"
        aria-label={t('genStream.analyze.progress')}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent}
        aria-valuetext={time}
      >
        <span style={{ inlineSize: `${percent}%` }} />
      </div>
      <time>{time}</time>
    </div>
  );
}

function ItemList(props: { items: readonly AnalyzeItem[]; current: number; isReadOnce: boolean }): ReactNode {
  const { t } = useTranslation();
  const { items, current } = props;
  // Keeps the current item in the middle where it can. Of 30 items, number 20 gives a window from
  // 15 to 25; number 28 would start at 23 but is held at 19, so that the window stays full. Short
  // lists start at 0.
  const first = Math.max(0, Math.min(current - Math.floor(LIST_WINDOW / 2), items.length - LIST_WINDOW));
  return (
    <ol className="gac-list" aria-label={t('genStream.analyze.list')}>
      {items.slice(first, first + LIST_WINDOW).map(({ path, name, kind }, place) => {
        const at = first + place;
        const Icon = kind === 'page' ? FileText : ImageIcon;
        // From the second round on every item but the current one stays "read", also those further
        // down.
        const state = at === current ? 'now' : at < current || props.isReadOnce ? 'read' : 'next';
        return (
          <li key={path} data-state={state} aria-current={at === current || undefined}>
            <Icon size={16} aria-hidden="true" />
            <span dir="auto">{kind === 'page' ? prettyName(name) || t('genStream.mainPage') : name}</span>
          </li>
        );
      })}
    </ol>
  );
}
