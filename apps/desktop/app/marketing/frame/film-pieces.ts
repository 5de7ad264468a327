// The film about the program, as the service names it: where each cut plays, and where there are more.

/** For a window that lies on its side, and for one that stands. */
export const FILM_CUTS = ['wide', 'tall'] as const;

export type FilmCut = (typeof FILM_CUTS)[number];

/** The name of a channel follows. */
export const YOUTUBE_CHANNEL_URL = 'https://www.youtube.com/';

/** It sets no cookies before the film plays. No other site is ever framed. */
const EMBED = 'https://www.youtube-nocookie.com/embed/';

/** The address to frame for a cut: an id on the platform, or a path of this site. Null for anything else. */
export function filmEmbedUrl(cut: string): string | null {
  if (/^[\w-]{6,20}$/.test(cut)) return `${EMBED}${cut}?autoplay=1&rel=0&playsinline=1`;
  return /^\/[\w-]/.test(cut) ? cut : null;
}

export function channelUrl(channel: string): string | null {
  return /^@?[\w.-]{1,80}$/.test(channel) ? YOUTUBE_CHANNEL_URL + channel : null;
}

/** "1:04". */
export function formatFilmLength(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
