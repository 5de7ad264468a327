// One photo or video of the phone, as small as three fit beside one another.
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { type Readable, useStore } from '../../../core/store.ts';
import { formatDate } from '../../../core/words/dates.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { PhoneHit } from '../native/photo-records.ts';

/** Base64 by the photo's id. */
export type Thumbs = Readonly<Record<string, string>>;

export interface PhotoTileProps {
  hit: PhoneHit;
  thumbs: Readable<Thumbs>;
  /** Left out while nothing is being picked. */
  isPicked?: boolean;
  onPress(hit: PhoneHit): void;
}

/**
 * isPicked has three states: left out, the tile is a plain button without aria-pressed; false or
 * true makes it a toggle for screen readers.
 */
export function PhotoTile({ hit, thumbs, isPicked, onPress }: PhotoTileProps): ReactNode {
  const { t, locale } = useTranslation();
  // Takes only this tile's entry from the shared thumbnails. Until it arrives the button is drawn
  // without an image and can already be pressed.
  const picture = useStore(thumbs, (all) => all[hit.id]);
  const { id, kind, takenAt, screenshot, duration } = hit;
  // Video is tested first, so the screenshot flag matters only for what isn't a video.
  const what = kind === 'video' ? 'video' : screenshot ? 'screenshot' : 'photo';
  // Without a date this is empty and is filtered out of the label, which then has no trailing
  // comma.
  const date = takenAt === null ? '' : formatDate(takenAt, locale);
  return (
    <li>
      <button
        type="button"
        className="ph-tile"
        data-photo={id}
        data-testid="phone-photo"
        aria-pressed={isPicked}
        aria-label={[t(`teammatePhoneMedia.tile.${what}`), date].filter(Boolean).join(', ')}
        onClick={() => onPress(hit)}
      >
        {picture && <img src={`data:image/jpeg;base64,${picture}`} alt="" draggable={false} />}
        {duration !== undefined && <span className="ph-length">{clock(duration)}</span>}
        {isPicked && (
          <span className="ph-check">
            <Check size={14} aria-hidden="true" />
          </span>
        )}
      </button>
    </li>
  );
}

/**
 * Rounds before splitting, so 59.6 becomes 1:00 and not 0:60. Anything shorter than a second shows
 * as 0:01, and 3725 gives 62 minutes, written 1:02:05.
 */
function clock(seconds: number): string {
  const whole = Math.max(1, Math.round(seconds));
  const two = (part: number): string => String(part).padStart(2, '0');
  const minutes = Math.floor(whole / 60);
  if (minutes < 60) return `${minutes}:${two(whole % 60)}`;
  return `${Math.floor(minutes / 60)}:${two(minutes % 60)}:${two(whole % 60)}`;
}
