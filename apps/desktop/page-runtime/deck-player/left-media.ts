/** Browsers go on playing what nobody can see any more: a film would sound over the next slides. */
import { EMBED_RUNTIME_ATTR } from '#shared/page/editor-marks.ts';
import { isVideoPlatformUrl } from '#shared/page/video-platforms.ts';

export function hushMedia(left: Element): void {
  for (const media of left.querySelectorAll<HTMLMediaElement>('video, audio')) media.pause();
  // A player of another site is loaded anew, and waits to be pressed.
  for (const frame of playersIn(left)) load(frame, frame.src.replace('autoplay=1', 'autoplay=0'));
}

/** What plays by itself does so again when somebody comes back to it. */
export function playOwnMedia(shown: Element): void {
  for (const media of shown.querySelectorAll<HTMLMediaElement>(':is(video, audio)[autoplay]')) {
    media.play().catch(() => {});
  }
  for (const frame of playersIn(shown)) if (!frame.hasAttribute(EMBED_RUNTIME_ATTR)) load(frame, frame.src);
}

function playersIn(slide: Element): HTMLIFrameElement[] {
  return [...slide.querySelectorAll('iframe')].filter(
    ({ src }) => src.includes('autoplay=1') && isVideoPlatformUrl(src),
  );
}

/** The frame keeps its own address: the slide may be open for editing, and is saved as it stands. */
function load(frame: HTMLIFrameElement, address: string): void {
  frame.contentWindow?.location.replace(address);
}
