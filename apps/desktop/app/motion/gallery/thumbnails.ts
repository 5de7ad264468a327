// The small pictures of the gallery's tiles. Each item's candidates are tried in turn, once as long as the gallery is open.
import { useCallback, useEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import type { MediaItem } from './media-item.ts';

export type ThumbState = { state: 'none' | 'pending' | 'broken' } | { state: 'ok'; src: string };

const PENDING: ThumbState = { state: 'pending' };
const YOUTUBE = /^(?:m\.)?youtube(?:-nocookie)?\.com$/;
const log = createLogger('media-gallery');

/**
 * Gives the addresses in the order they are tried: the item's own thumbnail, then a YouTube still
 * for a video or the picture itself for an image. The Set drops repeats, so an image whose
 * thumbnailUrl equals its url is tried once.
 */
export function thumbCandidates({ type, url, thumbnailUrl }: MediaItem): string[] {
  const still = type === 'video' ? youtubeThumbUrl(url) : null;
  const own = type === 'image' ? url : null;
  return [
    ...new Set([thumbnailUrl, still, own].filter((address) => address != null && address !== '')),
  ] as string[];
}

/** Null for what is no video of that platform. */
export function youtubeThumbUrl(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { hostname, pathname, searchParams } = new URL(address);
  const host = hostname.replace(/^www\./, '');
  const [first, second] = pathname.split('/').filter(Boolean);
  const embedded = first === 'embed' ? second : undefined;
  // "youtu.be/abc", "youtube.com/watch?v=abc" and "youtube.com/embed/abc" all give "abc".
  const id = host === 'youtu.be' ? first : YOUTUBE.test(host) ? (searchParams.get('v') ?? embedded) : undefined;
  return id ? `https://img.youtube.com/vi/${encodeURIComponent(id)}/mqdefault.jpg` : null;
}

export function useThumbProbe(items: readonly MediaItem[]): { stateOf(url: string): ThumbState } {
  // The map is changed in place and outlives each render, so React notices nothing by itself;
  // redraw has to follow a change.
  const states = useRef(new Map<string, ThumbState>()).current;
  const isShown = useIsShown();
  const [, redraw] = useState(0);
  useEffect(() => {
    const known = states.size;
    for (const item of items) {
      // An address that has an entry isn't probed again, not even a broken one. The entry is
      // written before the probe starts, so a longer list begins no second probe for the same
      // item.
      if (states.has(item.url)) continue;
      const candidates = thumbCandidates(item);
      states.set(item.url, candidates.length > 0 ? PENDING : { state: 'none' });
      if (candidates.length === 0) continue;
      void firstThatLoads(candidates).then((src) => {
        if (!src) log.debug('[thumb-probe] no source loaded', item.type, candidates.length);
        states.set(item.url, src ? { state: 'ok', src } : { state: 'broken' });
        if (isShown()) redraw((count) => count + 1);
      });
    }
    // Entries are made after the render that asked for them. This redraw lets 'none' replace the
    // pending answer that stateOf gives for unknown addresses.
    if (states.size > known) redraw((count) => count + 1);
  }, [items, states, isShown]);
  return { stateOf: useCallback((url) => states.get(url) ?? PENDING, [states]) };
}

async function firstThatLoads(candidates: readonly string[]): Promise<string | null> {
  // One after another: a later candidate is requested only when the earlier ones have failed.
  for (const candidate of candidates) {
    const src = apiResourceUrl(candidate);
    if (await loads(src)) return src;
  }
  return null;
}

function loads(src: string): Promise<boolean> {
  return new Promise((resolve) => {
    const picture = new Image();
    picture.referrerPolicy = 'no-referrer';
    picture.decoding = 'async';
    picture.onload = () => resolve(picture.naturalWidth > 0);
    picture.onerror = () => resolve(false);
    // Setting src starts the loading, so the referrer policy and both handlers have to be in place
    // before it.
    picture.src = src;
  });
}
