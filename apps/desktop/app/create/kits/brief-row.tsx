// How a request was read, in a few words, or that it is being read.
import type { CSSProperties, ReactNode } from 'react';
import type { FacetTag } from '#shared/service/designs.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { facetValueText } from '../picker/labels.ts';
import './kits.css';

export interface BriefRowProps {
  /**
   * At most one for each axis, since the axis is the key of its list item.
   */
  tags: readonly FacetTag[];
  /** The reading is awaited. */
  pending?: boolean;
  /**
   * Enough by itself to keep the row, which then has no list.
   */
  aside?: ReactNode;
  labelTestId?: string;
  /** Shown when there is nothing else to show. */
  lede?: ReactNode;
}

/**
 * The widths are also the keys of the placeholders, so they must differ from one another.
 */
const WAITING_WIDTHS = [64, 52, 88, 72, 132];
const TAG_STEP_MS = 85;
const WAITING_STEP_MS = 140;

/**
 * Tags and a pending reading share one list: placeholders stand in it until the first tag is
 * there, and tags that have come stay visible while aria-busy still says that more is awaited.
 */
export function BriefRow({ tags, pending = false, aside, labelTestId, lede }: BriefRowProps): ReactNode {
  const { t, locale } = useTranslation();
  // Filtered before anything is counted: in German, a request with nothing but a palette tag is
  // treated as having no tags, and may show the lede.
  const shown = tagsFor(tags, locale);
  if (shown.length === 0 && !pending && !aside && !lede) return null;
  const isRead = shown.length > 0 || pending;
  // Staggers the entrances by position: the third tag starts after 170 ms, the third placeholder
  // after 280 ms.
  const delay = (ms: number) => ({ animationDelay: `${ms}ms` });
  return (
    <div className="kd-brief">
      {!isRead && lede && <p>{lede}</p>}
      {isRead && (
        <>
          <span className="kd-read" data-testid={labelTestId}>
            {t('templateSearch.readAs')}
          </span>
          <ul aria-label={t('templateSearch.readAs')} aria-busy={pending}>
            {shown.map(({ axis, value }, at) => (
              <li key={axis} className={`kd-tag kd-tag-${axis}`} style={delay(at * TAG_STEP_MS)}>
                {facetValueText(t, axis, value)}
              </li>
            ))}
            {shown.length === 0 &&
              WAITING_WIDTHS.map((width, at) => (
                <li
                  key={width}
                  className="kd-waiting"
                  aria-hidden="true"
                  style={{ ...delay(at * WAITING_STEP_MS), '--kd-w': `${width}px` } as CSSProperties}
                />
              ))}
            {pending && <li className="ds-hidden-text">{t('templateSearch.reading')}</li>}
          </ul>
        </>
      )}
      {aside && <div className="kd-aside">{aside}</div>}
    </div>
  );
}

/** A palette is described in free English words. */
function tagsFor(tags: readonly FacetTag[], locale: string): readonly FacetTag[] {
  // Covers 'en' as well as 'en-GB'. In other languages the English words would stand among
  // translated ones.
  return locale.startsWith('en') ? tags : tags.filter(({ axis }) => axis !== 'palette');
}
