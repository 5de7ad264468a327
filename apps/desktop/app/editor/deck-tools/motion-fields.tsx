// The choices that the motion panel is made of.
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { effectKindOf, familyOf } from '#shared/motion/effects.ts';
import { MOTION_MAX_MS, MOTION_MIN_MS } from '#shared/motion/words.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { DirArrow, EffectPicker, effectName } from './effect-picker.tsx';

/**
 * Also the order of the buttons. The words become the end of an effect's id, as in 'fly-in-left'.
 */
const SIDES = ['left', 'right', 'top', 'bottom'] as const;

/**
 * Hands the id to its child as an argument; the child must put it on its control, or the label
 * names nothing.
 */
export function Field(props: { label: string; children(id: string): ReactNode }): ReactNode {
  const id = useId();
  return (
    <div className="mo-field">
      <label htmlFor={id}>{props.label}</label>
      {props.children(id)}
    </div>
  );
}

/** The effect that was chosen. It opens the others, and its side can be changed beside it. */
export function EffectField({ value, onPick }: { value: string; onPick(effect: string): void }): ReactNode {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  // Undefined for an effect that has no sides, and then the row of side buttons is left out.
  const family = familyOf(value);
  // An exit is described by where it goes, others by where they come from; legend and arrows both
  // follow this.
  const out = effectKindOf(value) === 'exit';
  return (
    <>
      <button
        type="button"
        className="mo-effect ds-field"
        aria-expanded={isOpen}
        onClick={() => setOpen((was) => !was)}
      >
        <span>{t('deckMotion.effect')}</span>
        <span>{effectName(t, value)}</span>
        <ChevronDown size={16} aria-hidden="true" />
      </button>
      {isOpen && (
        <div className="mo-effects">
          <EffectPicker
            value={value}
            t={t}
            onPick={(effect) => {
              // Closes even when the same effect comes back, as it does from the tile of the
              // current family; that isn't reported as a change.
              setOpen(false);
              if (effect !== value) onPick(effect);
            }}
          />
        </div>
      )}
      {family && (
        <fieldset className="mo-sides">
          <legend>{t(out ? 'deckMotion.directionOut' : 'deckMotion.direction')}</legend>
          {SIDES.map((side) => (
            <IconButton
              key={side}
              label={t(`deckMotion.side.${side}`)}
              aria-pressed={value === `${family}-${side}`}
              onClick={() => onPick(`${family}-${side}`)}
            >
              <DirArrow dir={side} out={out} />
            </IconButton>
          ))}
        </fieldset>
      )}
    </>
  );
}

/** Told when the slider comes to rest, so that one pull is one change. */
export function LengthField({ ms, onChange }: { ms: number; onChange(ms: number): void }): ReactNode {
  const { t, locale } = useTranslation();
  // Where the slider stands during a pull, while `ms` is still the value that the owner knows.
  const [shown, setShown] = useState(ms);
  // Follows a value that changes from outside, such as another item's length. It also replaces a
  // position that hasn't been handed on yet.
  useEffect(() => setShown(ms), [ms]);
  // In the reader's own notation: 1250 ms becomes 1.25 in English, and 800 ms becomes 0.8.
  const seconds = (shown / 1000).toLocaleString(locale, { maximumFractionDigits: 2 });
  // Pointer, keyboard and blur all end here, so one pull may call it more than once. After a pull
  // from 500 to 800 the pointer reports 800; once that has come back as `ms`, the blur finds no
  // difference and stays silent.
  const settle = () => {
    if (shown !== ms) onChange(shown);
  };
  return (
    <Field label={t('deckMotion.length')}>
      {(id) => (
        <span className="mo-length">
          <input
            id={id}
            type="range"
            min={MOTION_MIN_MS}
            max={MOTION_MAX_MS}
            step={100}
            value={shown}
            aria-valuetext={t('deckMotion.seconds', { count: seconds })}
            onChange={(event) => setShown(event.target.valueAsNumber)}
            onPointerUp={settle}
            onKeyUp={settle}
            onBlur={settle}
          />
          <output htmlFor={id}>{t('deckMotion.seconds', { count: seconds })}</output>
        </span>
      )}
    </Field>
  );
}
