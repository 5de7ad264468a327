// What a pasted address is: a film of a known provider, a file that plays or shows by itself, or just a page.

export type MediaAddress =
  | { kind: 'none' | 'invalid' }
  | { kind: 'youtube'; id: string }
  | { kind: 'vimeo'; id: string; embedSrc: string }
  | { kind: 'video' | 'audio' | 'image'; src: string }
  | { kind: 'link'; src: string; host: string };

/** The address of a YouTube player frame. */
export const YT = /^(?:https?:)?\/\/(?:www\.)?youtube(?:-nocookie)?\.com\/embed\//i;

/** The player frames of other providers that are known to work inside a page. */
export const EMBED_PROVIDERS =
  /^(?:https?:)?\/\/(?:player\.vimeo\.com\/video|(?:www\.)?dailymotion\.com\/embed|(?:www\.)?loom\.com\/embed|fast\.wistia\.(?:net|com)\/embed|player\.twitch\.tv|w\.soundcloud\.com\/player|open\.spotify\.com\/embed|embed\.ted\.com)\b/i;

export function classifyMediaUrl(pasted: string): MediaAddress {
  const text = pasted.trim();
  if (!text) return { kind: 'none' };
  if (!URL.canParse(text, document.baseURI)) return { kind: 'invalid' };
  const { protocol, pathname, hostname } = new URL(text, document.baseURI);
  if (protocol !== 'http:' && protocol !== 'https:') return { kind: 'invalid' };

  const youtube = YOUTUBE_PAGE.exec(text)?.[1];
  if (youtube) return { kind: 'youtube', id: youtube };
  const vimeo = VIMEO_PAGE.exec(text)?.[1];
  if (vimeo) return { kind: 'vimeo', id: vimeo, embedSrc: `https://player.vimeo.com/video/${vimeo}` };
  const kind = FILE_KINDS.find(([, ending]) => ending.test(pathname))?.[0];
  return kind ? { kind, src: text } : { kind: 'link', src: text, host: hostname.replace(/^www\./, '') };
}

/** The id in any form of address that saved pages hold; a broken one gives null. */
export function youtubeIdIn(address: string | null): string | null {
  return /(?:\/embed\/|[?&]v=|youtu\.be\/)([\w-]{6,})/.exec(address ?? '')?.[1] ?? null;
}

export function youtubePlayer(id: string): string {
  return `https://www.youtube.com/embed/${id}`;
}

const YOUTUBE_PAGE =
  /(?:youtube(?:-nocookie)?\.com\/(?:watch\?(?:[^#\s]*&)?v=|embed\/|shorts\/)|youtu\.be\/)([\w-]{6,})/i;
const VIMEO_PAGE = /vimeo\.com\/(?:video\/)?(\d+)/i;

const FILE_KINDS = [
  ['video', /\.(?:mp4|webm|ogv|mov|m4v)$/i],
  ['audio', /\.(?:mp3|ogg|oga|wav|m4a|aac|flac|opus)$/i],
  ['image', /\.(?:jpe?g|png|webp|gif|svg|avif|bmp)$/i],
] as const;
