// What can be measured of a file: how long it plays, how many pages or points it has, when and with what it was made.
import { imageSize } from '#shared/exports/model/image-size.ts';
import type { ClipFacts } from './clip-facts.ts';
import { pictureFacts } from './picture-facts.ts';

export interface MediaFacts extends ClipFacts {
  pages?: number;
  /** Width times height. */
  pixels?: number;
}

const PICTURES = /\.(?:jpe?g|png)$/i;
const CLIPS = /\.(?:mp4|m4v|mov|webm|mkv|mp3|m4a|aac|wav|ogg|oga|opus|flac|ts)$/i;

/** `bytes` is null for a file that is too large to be read whole. */
export async function mediaFacts(path: string, bytes: Uint8Array | null): Promise<MediaFacts> {
  if (CLIPS.test(path)) {
    const { clipFacts } = await import('./clip-facts.ts');
    return clipFacts(path);
  }
  if (!bytes || !PICTURES.test(path)) return {};
  const size = imageSize(bytes);
  return { ...pictureFacts(bytes), ...(size && { pixels: size.width * size.height }) };
}
