/** Browsers go on playing what nobody can see any more: a film would sound over the next slides. */
import { isVideoPlatformUrl } from '#shared/page/video-platforms.ts';

export function hushMedia(left: Element): void {
  for (const media of left.querySelectorAll<HTMLMediaElement>('video, audio')) media.pause();
  for (const frame of left.querySelectorAll('iframe')) {
    if (!frame.src.includes('autoplay=1') || !isVideoPlatformUrl(frame.src)) continue;
    // A player of another site is loaded anew, and waits to be pressed.
    frame.src = frame.src.replace('autoplay=1', 'autoplay=0');
  }
}

/** What plays by itself does so again when somebody comes back to it. */
export function playOwnMedia(shown: Element): void {
  for (const media of shown.querySelectorAll<HTMLMediaElement>(':is(video, audio)[autoplay]')) {
    media.play().catch(() => {});
  }
}
