// The recorded voice of an explainer. While a clip plays it is the clock, so that picture and words can't drift apart.
import type { SceneTime } from '#shared/motion/explainer/timing.ts';
import { mediaAddress } from './visuals.ts';

export interface Narration {
  /** Plays the scene's clip from here, and answers where it is; null when there is none to go by. */
  follow(time: SceneTime, seconds: number, speed: number, isMuted: boolean): number | null;
  pause(): void;
  end(): void;
}

/** So far may clip and picture part before the clip is moved. */
const DRIFT = 0.35;

export function createNarration(timeline: readonly SceneTime[], base: string): Narration {
  const clips = new Map<string, HTMLAudioElement | null>();
  let current: HTMLAudioElement | null = null;
  /** The browser lets nothing sound yet. */
  let isBlocked = false;

  function clipOf({ sc }: SceneTime): HTMLAudioElement | null {
    if (!sc.audio || sc.audio === 'live') return null;
    let clip = clips.get(sc.audio);
    if (clip === undefined) {
      const address = mediaAddress(sc.audio, base);
      clip = address ? new Audio(address) : null;
      if (clip) clip.preload = 'auto';
      clips.set(sc.audio, clip);
    }
    return clip;
  }

  function pause(): void {
    current?.pause();
    current = null;
  }

  return {
    follow(time, seconds, speed, isMuted) {
      const clip = clipOf(time);
      const next = timeline[timeline.indexOf(time) + 1];
      if (next) clipOf(next);
      const place = seconds - time.start - time.lead;
      if (!clip || clip.error || isBlocked || place < 0 || place >= time.speech) {
        pause();
        return null;
      }
      if (current !== clip) pause();
      clip.muted = isMuted;
      clip.playbackRate = speed;
      if (current !== clip || Math.abs(clip.currentTime - place) > DRIFT) clip.currentTime = place;
      if (current !== clip) {
        current = clip;
        clip.play().catch((error: Error) => {
          if (error.name === 'NotAllowedError') isBlocked = true;
        });
      }
      const isSounding = !clip.paused && !clip.ended && clip.readyState >= 3;
      return isSounding ? time.start + time.lead + clip.currentTime : null;
    },
    pause() {
      pause();
      isBlocked = false;
    },
    end() {
      pause();
      for (const clip of clips.values()) clip?.removeAttribute('src');
      clips.clear();
    },
  };
}
