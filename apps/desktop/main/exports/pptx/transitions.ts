// How one slide gives way to the next, for programs that know the newer transitions, and for all others.
import type { MotionSound } from '#shared/motion/effects.ts';
import { parseMotionTransition } from '#shared/motion/transitions.ts';

/** The relation of each sound's file to the slide. */
export type SlideSounds = ReadonlyMap<MotionSound, string>;

/** Null when the slide is simply there. */
export function transitionXml(raw: string | null, sounds: SlideSounds): string | null {
  const transition = parseMotionTransition(raw);
  const look = transition && LOOKS[transition.effect];
  if (!look) return null;
  const { duration } = transition;
  const [classic, newer = classic] = look;
  const file = transition.sound && sounds.get(transition.sound);
  const sound = file
    ? `<p:sndAc><p:stSnd><p:snd r:embed="${file}" name="${transition.sound}.wav"/></p:stSnd></p:sndAc>`
    : '';
  const speed = `spd="${duration <= 500 ? 'fast' : duration <= 750 ? 'med' : 'slow'}"`;
  const needs = transition.effect === 'morph' ? 'p159' : 'p14';
  const names = (needs === 'p159' ? ` xmlns:p159="${POWERPOINT}/2015/09/main"` : '').concat(
    ` xmlns:p14="${POWERPOINT}/2010/main"`,
  );
  return (
    '<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006">' +
    `<mc:Choice${names} Requires="${needs}">` +
    `<p:transition ${speed} p14:dur="${duration}">${newer}${sound}</p:transition></mc:Choice>` +
    `<mc:Fallback><p:transition ${speed}>${classic}${sound}</p:transition></mc:Fallback></mc:AlternateContent>`
  );
}

const POWERPOINT = 'http://schemas.microsoft.com/office/powerpoint';

/** As every program knows it, and as newer ones do where that is another. */
const LOOKS: Readonly<Record<string, readonly [classic: string, newer?: string]>> = {
  fade: ['<p:fade/>'],
  dissolve: ['<p:dissolve/>'],
  'slide-right': ['<p:push dir="l"/>'],
  'slide-left': ['<p:push dir="r"/>'],
  zoom: ['<p:zoom/>'],
  blur: ['<p:fade/>'],
  wipe: ['<p:wipe dir="r"/>'],
  iris: ['<p:circle/>'],
  flip: ['<p:fade/>', '<p14:flip dir="r"/>'],
  cube: ['<p:fade/>', '<p14:prism/>'],
  gallery: ['<p:fade/>', '<p14:gallery dir="l"/>'],
  morph: ['<p:fade/>', '<p159:morph option="byObject"/>'],
};
