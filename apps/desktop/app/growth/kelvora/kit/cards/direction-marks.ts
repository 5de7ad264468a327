// How an observation bears on a belief, as a sign with a name: colour alone says nothing to many.
import type { Direction } from '#shared/service/growth/kelvora.ts';
import { labelOf } from '../../model/labels.ts';
import type { Mark } from './card.tsx';

const GLYPHS: Readonly<Record<Direction, string>> = { SUPPORTS: '+', WEAKENS: '−', MIXED: '±', NEUTRAL: '=' };

export function directionMark(direction: Direction): Mark {
  const tone = `kl-light-dir-${direction.toLowerCase()}`;
  return { glyph: GLYPHS[direction], tone, name: labelOf(direction) };
}
