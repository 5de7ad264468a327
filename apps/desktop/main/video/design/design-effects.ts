// What a model may choose from when it designs the motion of a film's slides.
import { MOTION_EFFECTS, type MotionEffect } from '#shared/motion/effects.ts';

export type DesignEffect = MotionEffect;

export const DESIGN_EFFECTS: readonly DesignEffect[] = MOTION_EFFECTS.filter(({ kind }) => kind !== 'exit');
export const EFFECT: ReadonlyMap<string, DesignEffect> = new Map(
  DESIGN_EFFECTS.map((effect) => [effect.id, effect]),
);
export const DESIGN_TRANSITIONS: readonly string[] = ['fade', 'slide-right', 'wipe', 'zoom'];
