// How large a result is: its words keep their size, its picture gives way first.

export interface HeroSize {
  /** What the whole result is drawn at. */
  fit: number;
  /** Its picture is cut. */
  cropped: boolean;
}

export interface MeasuredHero {
  /** Width over height of the picture. */
  aspect: number;
  /** Sets the size of the picture, and answers the height of the whole. */
  measure(width: number, mediaHeight: number): number;
}

const LEAST_WIDTH = 320;
const LEAST_FIT = 0.5;
const TRIES = 3;

export function fitHero({ aspect, measure }: MeasuredHero, avail: number, maxW: number): HeroSize {
  const least = Math.min(LEAST_WIDTH, maxW);
  let width = 0;
  let media = 0;
  let height = 0;
  const set = (w: number, mediaHeight = Math.round(w / aspect)): void => {
    [width, media] = [w, mediaHeight];
    height = measure(width, media);
  };
  set(maxW);
  for (let tried = 0; tried < TRIES && height > avail && width > least; tried++) {
    set(Math.max(least, Math.min(maxW, (avail - (height - media)) * aspect)));
  }
  const cropped = height > avail;
  if (cropped) set(width, Math.round(Math.max(width / aspect / 2, avail - (height - media))));
  return { fit: Math.max(LEAST_FIT, Math.min(1, avail / Math.max(1, height))), cropped };
}
