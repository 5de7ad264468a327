// Who speaks in films that are made on this computer, and how large such a film may be.
import type { VideoLimits } from '#shared/motion/video/video-routes.ts';

/** What speaks here. The file that it answers belongs to whoever asked. */
export interface VideoSpeech {
  /** The family of voices that it speaks with. */
  family: string;
  speak(
    text: string,
    lang: string,
    family: string,
    voice: string,
    options?: { signal?: AbortSignal },
  ): Promise<{ path: string }>;
}

export const CAST: readonly string[] = ['woman-1', 'man-1', 'woman-2', 'man-2'];

export const DEVICE_LIMITS: Pick<VideoLimits, 'maxSeconds' | 'maxScenes' | 'maxMovingSeconds'> = {
  maxSeconds: 1200,
  maxScenes: 100,
  maxMovingSeconds: 300,
};

export interface DeviceVoice {
  lang: string;
  family: string;
  voice: string;
}

/** Null for a language or a role that there isn't. "fil" is another language than "fi". */
export function voiceFor(
  lang: string,
  role: string,
  { family }: Pick<VideoSpeech, 'family'>,
): DeviceVoice | null {
  const spoken = /^([a-z]{2,3})(?=[-_]|$)/i.exec(lang.trim())?.[1];
  return spoken && CAST.includes(role) ? { lang: spoken.toLowerCase(), family, voice: role } : null;
}

/** What speaks here has failed because it doesn't know the language. */
export function isWithoutVoice(error: unknown): boolean {
  const { code } = Object(error) as { code?: unknown };
  return code === 'unsupported_language' || code === 'missing_models';
}
