/** Whether a click on a player is meant for its controls: then it plays, and is not selected. */

/** Bounds in pixels, and the share of the video's size, of the zone around its centre where a click plays it. */
export const MEDIA_PLAY_ZONE_MIN = 48;
export const MEDIA_PLAY_ZONE_MAX = 160;
export const MEDIA_PLAY_ZONE_FRAC = 0.3;
/** Height of the browser's own control bar. */
export const VIDEO_CONTROL_BAR_H = 48;

type Point = Pick<MouseEvent, 'clientX' | 'clientY'>;

export function isMediaControlClick(media: Element, click: Point): boolean {
  const box = media.getBoundingClientRect();
  if (box.width < 4 || box.height < 4) return false;
  if (media instanceof HTMLAudioElement) return click.clientX <= box.left + box.height;
  if (!(media instanceof HTMLVideoElement) || !media.controls) return false;
  const bar = Math.min(VIDEO_CONTROL_BAR_H, 0.34 * box.height);
  return click.clientY >= box.bottom - bar || inCentredPlayRect(box, click);
}

export function inCentredPlayRect(box: DOMRectReadOnly, click: Point): boolean {
  if (box.width < 4 || box.height < 4) return false;
  const away = (at: number, from: number, size: number) => Math.abs(at - (from + size / 2)) <= zone(size) / 2;
  return away(click.clientX, box.left, box.width) && away(click.clientY, box.top, box.height);
}

function zone(size: number): number {
  return Math.min(MEDIA_PLAY_ZONE_MAX, Math.max(MEDIA_PLAY_ZONE_MIN, size * MEDIA_PLAY_ZONE_FRAC));
}
