// The versions along a line of time. The arrows go from one to the next, Home and End to the ends.

import type { KeyboardEvent, ReactNode } from 'react';
import { editedAt } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type ScrubberPoint, stepPoint } from './scrubber-layout.ts';

export interface VersionScrubberProps {
  points: readonly ScrubberPoint[];
  selected: string | null;
  isRtl: boolean;
  onSelect(id: string): void;
}

export function VersionScrubber({ points, selected, isRtl, onSelect }: VersionScrubberProps): ReactNode {
  const { t, locale } = useTranslation();
  const place = points.findIndex(({ id }) => id === selected);
  const onKeyDown = (event: KeyboardEvent): void => {
    const point = pointForKey(event.key, points, selected, isRtl);
    if (!point) return;
    event.preventDefault();
    onSelect(point.id);
  };
  return (
    <div
      className="vh-scrubber"
      role="slider"
      tabIndex={0}
      aria-label={t('versionHistory.scrubber')}
      aria-valuemin={1}
      aria-valuemax={points.length}
      aria-valuenow={place + 1}
      aria-valuetext={place < 0 ? undefined : editedAt(points[place]!.at, locale)}
      onKeyDown={onKeyDown}
    >
      {points.map(({ id, at, pos, dayStart }) => (
        <button
          key={id}
          type="button"
          tabIndex={-1}
          aria-hidden="true"
          title={editedAt(at, locale)}
          data-chosen={id === selected || undefined}
          data-day={dayStart || undefined}
          style={{ insetInlineStart: `${pos * 100}%` }}
          onClick={() => onSelect(id)}
        />
      ))}
    </div>
  );
}

function pointForKey(
  key: string,
  points: readonly ScrubberPoint[],
  selected: string | null,
  isRtl: boolean,
): ScrubberPoint | undefined {
  if (key === 'Home') return points[0];
  if (key === 'End') return points.at(-1);
  if (key !== 'ArrowLeft' && key !== 'ArrowRight') return undefined;
  return stepPoint(points, selected, (key === 'ArrowLeft') === isRtl ? 1 : -1);
}
