// The end of what a gallery shows so far. It goes on by itself while the person comes near, up to a point.
import { type ReactNode, useEffect, useRef } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import './picker.css';

/** From so many designs on, the person asks for more. */
export const AUTO_LOAD_UNTIL = 96;

export interface GalleryEndProps {
  shown: number;
  total: number;
  hasMore: boolean;
  busy: boolean;
  /** It asks for more by itself. */
  auto: boolean;
  onMore(): void;
}

export function GalleryEnd({ shown, total, hasMore, busy, auto, onMore }: GalleryEndProps): ReactNode {
  const { t } = useTranslation();
  const place = useRef<HTMLDivElement>(null);
  useNear(place, 900, auto && hasMore, shown, onMore);
  const all = Math.max(total, shown);
  return (
    <div className="tk-end" ref={place} data-testid="template-browse-end">
      <p aria-live="polite" data-testid="template-browse-count">
        {t('templateGallery.showing', {
          shown: (locale: string) => formatNumber(shown, locale),
          total: (locale: string) => formatNumber(all, locale),
        })}
      </p>
      <span className="tk-share" aria-hidden="true">
        <i style={{ inlineSize: `${all > 0 ? (100 * shown) / all : 100}%` }} />
      </span>
      {hasMore && (
        <Button look="outline" disabled={busy} testId="template-browse-more" onClick={onMore}>
          {t(busy ? 'templateGallery.looking' : 'templateGallery.showMore')}
        </Button>
      )}
    </div>
  );
}

export interface LoadMoreSentinelProps {
  onReach(): void;
  busy: boolean;
  label: string;
  className?: string;
}

/** Asks once for each load. */
export function LoadMoreSentinel({ onReach, busy, label, className = '' }: LoadMoreSentinelProps): ReactNode {
  const place = useRef<HTMLDivElement>(null);
  const hasAsked = useRef(false);
  const wasBusy = useRef(busy);
  if (wasBusy.current && !busy) hasAsked.current = false;
  wasBusy.current = busy;
  useNear(place, 400, !busy, onReach, () => {
    if (hasAsked.current) return;
    hasAsked.current = true;
    onReach();
  });
  return (
    <div className={`tk-more ${className}`.trim()} ref={place} data-testid="template-kit-load-more">
      {busy && label}
    </div>
  );
}

/** Hears when the place comes within `margin` px of what can be seen. Another `key` begins anew. */
function useNear(
  place: { current: HTMLElement | null },
  margin: number,
  isOn: boolean,
  key: unknown,
  hear: () => void,
): void {
  const latest = useRef(hear);
  latest.current = hear;
  // biome-ignore lint/correctness/useExhaustiveDependencies: what has been added may leave the place as near as it was.
  useEffect(() => {
    if (!isOn || !place.current || typeof IntersectionObserver === 'undefined') return;
    const watch = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && latest.current(),
      {
        rootMargin: `${margin}px 0px`,
        scrollMargin: `${margin}px 0px`,
      } as IntersectionObserverInit,
    );
    watch.observe(place.current);
    return () => watch.disconnect();
  }, [place, margin, isOn, key]);
}
