// The phone's newest photos, where files are picked by hand. Only those are picked that the person has seen and tapped.
import { Images } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { FilePicture } from '../../thread/docks/pieces/file-picture.tsx';
import { nativeBridge, type PhoneBridge } from '../native/capabilities.ts';
import { pickRecent } from '../native/phone-files.ts';
import './photos-at-hand.css';

export interface PhotosAtHandProps {
  /**
   * Compared by identity: it must hold the very `File` objects that `onToggle` gave, or none is
   * shown as pressed.
   */
  picked: readonly File[];
  disabled: boolean;
  /** Picks it, or leaves it out again. */
  onToggle(photo: File): void;
  bridge?: PhoneBridge;
}

/**
 * Shows a button until `look` brings photos, then a list of toggles in its place. The fetched
 * files are kept here, while what is picked belongs to the parent, which has to pass it back in.
 */
export function PhotosAtHand({
  picked,
  disabled,
  onToggle,
  bridge = nativeBridge,
}: PhotosAtHandProps): ReactNode {
  const { t } = useTranslation();
  const [isLooking, setLooking] = useState(false);
  // Null means that nobody has looked yet, an empty list that there was nothing; only the latter
  // shows the message.
  const [photos, setPhotos] = useState<readonly File[] | null>(null);
  // Stands below the hooks, as React needs them in the same order at each render.
  if (!bridge.has('files.pickRecent')) return null;

  async function look(): Promise<void> {
    setLooking(true);
    setPhotos(await pickRecent('photo', bridge));
    setLooking(false);
  }

  // An empty answer keeps the button, so one can look again. The status line is there even without
  // words, because screen readers announce what changes inside a region they already know.
  if (!photos?.length) {
    return (
      <>
        <Button
          look="outline"
          className="tp-photos-door"
          busy={isLooking}
          disabled={disabled}
          testId="photos-at-hand"
          onClick={() => void look()}
        >
          <Images size={16} aria-hidden="true" />
          {t('teammatePhone.atHand.show')}
        </Button>
        <p role="status" className="tp-no-photos">
          {photos && !isLooking && t('teammatePhone.atHand.none')}
        </p>
      </>
    );
  }
  // The index will do as a key: once photos are here the button is gone, so the list is neither
  // reordered nor replaced.
  return (
    <ul className="tp-at-hand" aria-label={t('teammatePhone.atHand.show')}>
      {photos.map((photo, at) => (
        <li key={at}>
          <button
            type="button"
            aria-pressed={picked.includes(photo)}
            aria-label={photo.name}
            disabled={disabled}
            data-testid="photo-at-hand"
            onClick={() => onToggle(photo)}
          >
            <FilePicture file={photo} />
          </button>
        </li>
      ))}
    </ul>
  );
}
