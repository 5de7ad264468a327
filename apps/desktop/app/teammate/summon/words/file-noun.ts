/*
 * Sorts files into images, videos and the rest by their kind, and finds the one noun that fits a
 * whole set of them.
 */
import type { FindRow } from '#shared/asks/records/find-row.ts';

export type FileNoun = 'files' | 'photos' | 'videos' | 'media';
export type MediaGroup = 'image' | 'video' | 'file';

export function mediaGroup({ kind = '' }: Pick<FindRow, 'kind'>): MediaGroup {
  if (/image|photo|heic/i.test(kind)) return 'image';
  return /video|movie/i.test(kind) ? 'video' : 'file';
}

/** What files of these groups are called together. */
export function nounOf(groups: readonly MediaGroup[]): FileNoun {
  // A single plain file makes the whole set "files"; so "media" is left for images mixed with
  // videos.
  if (groups.length === 0 || groups.includes('file')) return 'files';
  if (groups.every((group) => group === groups[0])) return groups[0] === 'image' ? 'photos' : 'videos';
  return 'media';
}
