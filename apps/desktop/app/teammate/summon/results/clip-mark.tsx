// Marks a film or a sound in a list, with its length.
import { AudioLines, Play } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import './clip-mark.css';

export type ClipRow = Pick<FindRow, 'kind' | 'name' | 'durS'>;

export interface ClipMarkProps {
  row: ClipRow;
  /** Its row says the length already. */
  silent?: boolean;
  testId?: string;
}

/** A longer text makes the mark wider. */
const LONG_TEXT = 4;

/**
 * Draws nothing for a row that is neither film nor sound. With `silent` the mark is hidden from
 * screen readers, which would otherwise hear the length twice. "0:42" has four characters and
 * keeps the normal width; "12:05" has five and counts as long.
 */
export function ClipMark({ row, silent, testId }: ClipMarkProps): ReactNode {
  const { t } = useTranslation();
  const kind = clipKindOf(row);
  if (!kind) return null;
  const length = rowLength(row);
  const Icon = kind === 'video' ? Play : AudioLines;
  return (
    <span
      className="sm-clip"
      data-kind={kind}
      data-long={length.length > LONG_TEXT || undefined}
      data-testid={testId}
      {...(silent ? { 'aria-hidden': true } : { role: 'img', 'aria-label': clipSpoken(t, row) })}
    >
      <Icon size={10} aria-hidden="true" />
      {length && <span dir="ltr">{length}</span>}
    </span>
  );
}

/** Null for a row that is no clip. */
export function clipKindOf({ kind, name }: ClipRow): 'video' | 'audio' | null {
  // The name is passed along with the kind, so the family can depend on both.
  const family = kindFamily(kind, name);
  return family === 'video' || family === 'audio' ? family : null;
}

/** "0:42" or "1:02:05"; empty where nobody knows it. */
export function rowLength({ durS }: ClipRow): string {
  // Covers a missing length, zero, NaN, infinity and negative numbers.
  if (!durS || !Number.isFinite(durS) || durS < 0) return '';
  // Rounded before it is split, so 59.6 becomes "1:00" and never "0:60". Anything shorter than a
  // second shows as "0:01".
  const whole = Math.max(1, Math.round(durS));
  // 3725 seconds give 1 hour, 62 % 60 = 2 minutes and 5 seconds: "1:02:05".
  const [hours, minutes, seconds] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60];
  const two = (figure: number): string => String(figure).padStart(2, '0');
  // The first figure isn't padded, and hours appear only when there are some.
  return hours ? `${hours}:${two(minutes)}:${two(seconds)}` : `${minutes}:${two(seconds)}`;
}

/**
 * Whatever isn't a video is worded as a sound, so the row has to be known as a clip first, as
 * `ClipMark` makes sure.
 */
export function clipSpoken(t: Translate, row: ClipRow): string {
  const length = rowLength(row);
  const kind = clipKindOf(row) === 'video' ? 'video' : 'sound';
  return length ? t(`teammate.clip.${kind}Length`, { length }) : t(`teammate.clip.${kind}`);
}
