// Draws a picture of an explainer again. Nobody draws here: the new picture is the old one in other colours.
import type { ExplainerScene } from '#shared/motion/explainer/script.ts';
import { paletteOf } from '#shared/motion/explainer/themes.ts';

export interface Redrawn {
  svg: string | null;
  model3d: object | null;
}

export const REDRAW_STAGES = ['drawing', 'checking'] as const;

/** Null for a scene without a picture of its own. */
export function redrawn({ visual }: ExplainerScene, theme: string): Redrawn | null {
  if (visual?.kind !== 'diagram') return null;
  const { colors } = paletteOf(theme);
  const turned = (text: string) => {
    const used = [...new Set(text.match(/#[0-9a-f]{6}\b/gi))];
    const next = new Map(used.map((colour, at) => [colour, used[(at + 1) % used.length]!]));
    return text.replace(/#[0-9a-f]{6}\b/gi, (colour) => (used.length > 1 ? next.get(colour)! : colors[1]!));
  };
  return {
    svg: visual.svg ? turned(visual.svg) : null,
    model3d: visual.model3d ? (JSON.parse(turned(JSON.stringify(visual.model3d))) as object) : null,
  };
}
