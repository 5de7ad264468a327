// The sound that goes with a movement.
import { Volume2, VolumeX } from 'lucide-react';
import type { ReactNode } from 'react';
import { isMotionSound, MOTION_SOUNDS, type MotionSound } from '#shared/motion/effects.ts';
import type { Translate } from '../../core/words/translate.ts';

export interface SoundPickProps {
  value: MotionSound | null;
  t: Translate;
  onChange(sound: MotionSound | null): void;
}

export function SoundPick({ value, t, onChange }: SoundPickProps): ReactNode {
  // Needs a capital letter, as JSX would take a lowercase name for an HTML tag.
  const Speaker = value ? Volume2 : VolumeX;
  // The select deals in strings only, so null is turned into the value of the first option and
  // back. isMotionSound narrows the chosen string to a MotionSound; whatever it rejects reaches
  // onChange as null.
  return (
    <span className="mo-sound">
      <Speaker size={16} aria-hidden="true" />
      <select
        className="ds-field"
        aria-label={t('deckMotion.sound')}
        value={value ?? ''}
        onChange={({ target }) => onChange(isMotionSound(target.value) ? target.value : null)}
      >
        <option value="">{t('deckMotion.sound.none')}</option>
        {MOTION_SOUNDS.map((sound) => (
          <option key={sound} value={sound}>
            {t(`deckMotion.sound.${sound}`)}
          </option>
        ))}
      </select>
    </span>
  );
}
