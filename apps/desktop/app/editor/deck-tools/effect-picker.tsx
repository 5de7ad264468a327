// The effects to choose from, each of which shows what it does under the pointer.
import { ArrowRight } from 'lucide-react';
import { type ReactNode, useMemo, useRef } from 'react';
import { type MotionFrame, miniEffect } from '#shared/motion/effect-frames.ts';
import { effectKindOf, familyOf, isNewEffect, MOTION_GROUPS } from '#shared/motion/effects.ts';
import type { Translate } from '../../core/words/translate.ts';
import './effect-picker.css';

/**
 * A chip whose effect isn't listed here stays without text.
 */
const CHIP_WORDS: Readonly<Record<string, string>> = { 'count-up': '42', typewriter: 'Aa' };
/** An arrow to the right, turned. */
const TURNS = { right: 0, bottom: 90, left: 180, top: 270 } as const;
/**
 * Needed for arrivals: a box that comes from the left travels to the right.
 */
const OPPOSITE = { left: 'right', right: 'left', top: 'bottom', bottom: 'top' } as const;

export type Direction = keyof typeof TURNS;

export interface HoverPlay {
  /** Without frames an element stands still. */
  play(moves: readonly (readonly [Element, readonly MotionFrame[]])[], ms: number, easing: string): void;
  reset(): void;
}

/**
 * Plays frames on elements and remembers which ones it touched, so that `reset` can still them
 * without being told. `play` doesn't reset the others: the caller does that when the pointer or
 * the focus leaves.
 */
export function useHoverPlay(): HoverPlay {
  const played = useRef(new Set<Element>());
  // With no dependencies, `play` and `reset` stay the same functions from one render to the next,
  // and share the one set in the ref.
  return useMemo(() => {
    const still = (element: Element) => {
      for (const animation of element.getAnimations()) animation.cancel();
    };
    return {
      play(moves, ms, easing) {
        // Asked at each play, so a changed system setting counts from the next hover on.
        if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
        for (const [element, frames] of moves) {
          // Hover and focus can both start the same chip. Without this, a second animation would
          // be laid over the first, which holds its last frame.
          still(element);
          if (frames.length === 0) continue;
          played.current.add(element);
          try {
            // The fill keeps the last frame in place after the time is up, until the animation is
            // cancelled.
            element.animate([...frames], { duration: ms, easing, fill: 'both' });
          } catch {
            // A browser that doesn't know a style shows the chip as it is.
          }
        }
      },
      reset() {
        played.current.forEach(still);
        played.current.clear();
      },
    };
  }, []);
}

export interface EffectPickerProps {
  /** Empty for none. */
  value: string;
  t: Translate;
  onPick(effect: string): void;
}

/** Effects that differ only in their side are one tile; the side that was chosen stays. */
export function EffectPicker({ value, t, onPick }: EffectPickerProps): ReactNode {
  const family = familyOf(value);
  // Without the check for undefined, a chosen effect that has no family would light up all others
  // that have none. With 'fly-in-top' chosen, the tile of that family is pressed and a click on it
  // picks 'fly-in-top' again, whatever side the tile's own id has.
  const isOfFamily = (id: string) => family !== undefined && familyOf(id) === family;
  return MOTION_GROUPS.map(({ kind, ids }) => (
    <section key={kind} className="fx-group">
      <h4>{t(`deckMotion.group.${kind}`)}</h4>
      <div className="fx-tiles">
        {ids.map((id) => (
          <EffectTile
            key={id}
            id={id}
            on={id === value || isOfFamily(id)}
            label={effectName(t, id)}
            onPick={() => onPick(isOfFamily(id) ? value : id)}
          />
        ))}
      </div>
    </section>
  ));
}

export interface EffectTileProps {
  id: string;
  on: boolean;
  label: string;
  onPick(): void;
}

/**
 * Focus plays the effect just as the pointer does, so it can be seen from the keyboard too. The
 * frames are worked out when it is shown, not when the tile is rendered.
 */
export function EffectTile({ id, on, label, onPick }: EffectTileProps): ReactNode {
  const chip = useRef<HTMLSpanElement>(null);
  const { play, reset } = useHoverPlay();
  const show = () => {
    const { frames, ms, easing } = miniEffect(id);
    if (chip.current) play([[chip.current, frames]], ms, easing);
  };
  return (
    <button
      type="button"
      className="fx-tile"
      data-effect={id}
      aria-pressed={on}
      title={label}
      onPointerEnter={show}
      onPointerLeave={reset}
      onFocus={show}
      onBlur={reset}
      onClick={onPick}
    >
      <span className="fx-stage" aria-hidden="true">
        <span ref={chip} className="fx-chip" data-kind={effectKindOf(id) ?? ''}>
          {CHIP_WORDS[id]}
        </span>
      </span>
      <span className="fx-label">
        <span>{label}</span>
        {isNewEffect(id) && <span aria-hidden="true">✦</span>}
      </span>
    </button>
  );
}

/** The way in which the box travels: it leaves towards its side, and comes from it. */
export function DirArrow({ dir, out }: { dir: Direction; out: boolean }): ReactNode {
  // For 'left', an exit turns the arrow by 180 degrees and it points left; an entrance looks up
  // 'right' and stays at 0.
  const turn = TURNS[out ? dir : OPPOSITE[dir]];
  return <ArrowRight size={16} aria-hidden="true" style={{ transform: `rotate(${turn}deg)` }} />;
}

/**
 * Effects of one family share a name without the side: 'fly-in-top' gives
 * 'deckMotion.family.fly-in', while 'pulse' gives 'deckMotion.fx.pulse'.
 */
export function effectName(t: Translate, id: string): string {
  const family = familyOf(id);
  return t(family ? `deckMotion.family.${family}` : `deckMotion.fx.${id}`);
}
