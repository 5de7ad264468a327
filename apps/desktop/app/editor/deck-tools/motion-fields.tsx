// The choices that the motion panel is made of.
import { type ReactNode, useEffect, useId, useState } from 'react';
import type { BoxKind } from '#shared/motion/deck-motion.ts';
import { EFFECT_IDS, familyOf, MOTION_GROUPS, motionEffect } from '#shared/motion/effects.ts';
import { MOTION_MAX_MS, MOTION_MIN_MS } from '#shared/motion/words.ts';
import { useTranslation } from '../../core/words/provider.tsx';

const SIDES = ['left', 'right', 'top', 'bottom'] as const;

/** What each kind of box can carry, of the effects that need something. */
const HAS: Record<BoxKind, readonly string[]> = {
  text: ['text', 'number'],
  shape: ['drawing'],
  line: ['drawing'],
  chart: ['drawing'],
  picture: [],
  box: [],
};

export function Field(props: { label: string; children(id: string): ReactNode }): ReactNode {
  const id = useId();
  return (
    <div className="mo-field">
      <label htmlFor={id}>{props.label}</label>
      {props.children(id)}
    </div>
  );
}

/** Effects that differ only in their side are one choice, followed by the side. Without a value, one is asked for. */
export function EffectField(props: {
  label: string;
  value?: string;
  kind: BoxKind;
  onPick(effect: string): void;
}): ReactNode {
  const { label, value = '', kind, onPick } = props;
  const { t } = useTranslation();
  const family = familyOf(value);
  const isFitting = (id: string) => {
    const needs = motionEffect(id)?.needs;
    return !needs || id === value || HAS[kind].includes(needs);
  };
  /** In a family, the side that was chosen stays. */
  const offered = (id: string) => (family && familyOf(id) === family ? value : id);
  const pick = (id: string) => {
    const side = family && value.slice(family.length);
    const sameSide = `${familyOf(id)}${side}`;
    onPick(side && EFFECT_IDS.has(sameSide) ? sameSide : id);
  };
  return (
    <>
      <Field label={label}>
        {(id) => (
          <select
            id={id}
            className="ds-field"
            value={value}
            onChange={(event) => event.target.value && pick(event.target.value)}
          >
            {!value && <option value="">{t('deckMotion.add')}</option>}
            {MOTION_GROUPS.map((group) => (
              <optgroup key={group.kind} label={t(`deckMotion.group.${group.kind}`)}>
                {group.ids.filter(isFitting).map((effect) => (
                  <option key={effect} value={offered(effect)}>
                    {effectName(t, effect)}
                  </option>
                ))}
              </optgroup>
            ))}
          </select>
        )}
      </Field>
      {family && (
        <Field
          label={t(motionEffect(value)?.kind === 'exit' ? 'deckMotion.directionOut' : 'deckMotion.direction')}
        >
          {(id) => (
            <select id={id} className="ds-field" value={value} onChange={(event) => onPick(event.target.value)}>
              {SIDES.map((side) => (
                <option key={side} value={`${family}-${side}`}>
                  {t(`deckMotion.side.${side}`)}
                </option>
              ))}
            </select>
          )}
        </Field>
      )}
    </>
  );
}

export function effectName(t: (key: string) => string, id: string): string {
  const family = familyOf(id);
  return t(family ? `deckMotion.family.${family}` : `deckMotion.fx.${id}`);
}

/** Told when the slider comes to rest, so that one pull is one change. */
export function LengthField({ ms, onChange }: { ms: number; onChange(ms: number): void }): ReactNode {
  const { t, locale } = useTranslation();
  const [shown, setShown] = useState(ms);
  useEffect(() => setShown(ms), [ms]);
  const seconds = (shown / 1000).toLocaleString(locale, { maximumFractionDigits: 2 });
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
