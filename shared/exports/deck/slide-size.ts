// How large a slide is, on the screen and in the file, and where a strip of a page stands on it.

/** In inches, as presentation programs have it today. */
export const SLIDE_W_IN = 40 / 3;
export const SLIDE_H_IN = 7.5;

/** The same in CSS pixels of the page that it is taken from. */
export const CANVAS_W_PX = 1280;
export const CANVAS_H_PX = 720;

export const MAX_SLIDES = 200;

export interface Placement {
  /** Inches for each pixel. */
  scale: number;
  x: number;
  y: number;
  w: number;
  h: number;
}

/** As large as the slide allows, and in its middle. */
export function placeBand(bandWidthPx: number, bandHeightPx: number): Placement {
  const width = Math.max(bandWidthPx, 1);
  const height = Math.max(bandHeightPx, 1);
  const scale = Math.min(SLIDE_W_IN / width, SLIDE_H_IN / height);
  const [w, h] = [width * scale, height * scale];
  return { scale, x: (SLIDE_W_IN - w) / 2, y: (SLIDE_H_IN - h) / 2, w, h };
}
